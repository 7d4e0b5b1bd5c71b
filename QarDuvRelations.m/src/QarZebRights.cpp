#include "QarZebRights.h"

#include "QarISpecAttribute.h"
#include "QarZebReaders.h"
#include "QarZebRelationKeys.h"

int QarZebReadRights(const QarISpecAttrAccess_var& feature)
{
    const bool isStored = feature && feature->HasValue(QARZEB_SPECKEY_Rrights);
    return isStored ? feature->GetInteger(QARZEB_SPECKEY_Rrights) : QarZebRights().Number();
}

static QarZebNews NewsOf(const QarZebRights& former, const QarZebRights& present)
{
    if (former.mode != present.mode) return QarZebNews::Content;
    return former.isConstant == present.isConstant ? QarZebNews::Hidden : QarZebNews::Constant;
}

bool QarZebWriteRights(const QarISpecObject_var& feature, int number)
{
    const QarISpecAttrAccess_var attributes = feature;
    const int former = QarZebReadRights(attributes);
    if (!attributes->HasAttribute(QARZEB_SPECKEY_Rrights)) {
        if (number == QarZebRights().Number()) return false;
        feature->AddAttribute(QARZEB_SPECATTR_Rrights, TCInteger);
    }
    attributes->SetInteger(QARZEB_SPECKEY_Rrights, number);
    QarZebTellReaders(feature, NewsOf(QarZebRights::FromNumber(former), QarZebRights::FromNumber(number)));
    return true;
}
