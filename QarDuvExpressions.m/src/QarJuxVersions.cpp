/*
 * Tells whether the parser is loose. Cleaner mode overrides the setting with 0.
 */
#include "QarJuxVersions.h"

#include "QarZebSwitches.h"

int QarJuxVersions::GetLooseParser()
{
    if (looseParser_ == -1) {
        const int forced = QarZebEnvironmentNumber("ZEB_STRICT_PARSE_FORCED");
        // Strict is the opposite of loose: 0 gives 1, and 1 gives 0. Anything else leaves -1, and
        // the next call reads the variable again.
        if (forced == 0 || forced == 1) looseParser_ = !forced;
    }
    return cleanerMode_ ? 0 : looseParser_;
}
