/*
 * Reads and writes the rights number of a feature, and tells the texts that read the object what
 * has changed for them. A feature without a stored number has the default rights, so the attribute
 * is added only once other rights are set.
 */
#include "QarZebRights.h"

#include "QarISpecAttribute.h"
#include "QarZebReaders.h"
#include "QarZebRelationKeys.h"

int QarZebReadRights(const QarISpecAttrAccess_var& feature)
{
    const bool isStored = feature && feature->HasValue(QARZEB_SPECKEY_Rrights);
    return isStored ? feature->GetInteger(QARZEB_SPECKEY_Rrights) : QarZebRights().Number();
}

// Texts can only ask whether the object is hidden or constant.
static void TellReaders(const QarISpecObject_var& feature, const QarZebRights& former, const QarZebRights& present)
{
    const auto isShown = [](const QarZebRights& rights) {
        // No access counts as hidden, so going from no access to hidden tells nobody.
        return !rights.isHidden && rights.mode != QarIZebNaming::AccessNone;
    };
    if (isShown(former) != isShown(present)) QarZebTellReaders(feature, QarZebNews::Hidden);
    if (former.isConstant != present.isConstant) QarZebTellReaders(feature, QarZebNews::Constant);
}

bool QarZebWriteRights(const QarISpecObject_var& feature, int number)
{
    const QarISpecAttrAccess_var attributes = feature;
    // The former number has to be read before it is overwritten, or TellReaders would find no
    // difference.
    const int former = QarZebReadRights(attributes);
    if (!attributes->HasAttribute(QARZEB_SPECKEY_Rrights)) {
        // False tells QarZebRelation::SetUAV that nothing changed, so it sends no notification.
        if (number == QarZebRights().Number()) return false;
        feature->AddAttribute(QARZEB_SPECATTR_Rrights, TCInteger);
    }
    attributes->SetInteger(QARZEB_SPECKEY_Rrights, number);
    TellReaders(feature, QarZebRights::FromNumber(former), QarZebRights::FromNumber(number));
    return true;
}
