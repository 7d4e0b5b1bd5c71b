#include "QarJuxVersions.h"

#include "QarEnvironment.h"
#include "QarZebContext.h"

int QarJuxVersions::GetLooseParser()
{
    if (looseParser_ == -1) {
        QarUnicodeString value;
        const bool isSet = QarGetEnvValue("ZEB_STRICT_PARSE_FORCED", &value) == 0;
        const int forced = isSet ? QarZebContext::AtoI(value) : 0;
        if (forced == 0 || forced == 1) looseParser_ = !forced;
    }
    return cleanerMode_ ? 0 : looseParser_;
}
