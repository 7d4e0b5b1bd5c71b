#include "QarZebReaders.h"

#include "QarSpecObject.h"
#include "QarZebRunningRelation.h"
#include "QarZebSpecKeys.h"

void QarZebMarkReaders(const QarISpecObject_var& feature) { QarZebMarkReaders(QarSpecObject::Of(feature)); }

void QarZebMarkReaders(const QarSpecObject* feature)
{
    if (!feature || feature->References().IsEmpty()) return;
    feature->References().ForEach([](const QarIncomingReferences::Reference& reference) {
        const bool isReader = reference.key == QARZEB_SPECKEY_relparamin && !reference.owner->IsNull();
        if (isReader && reference.owner->Identity() != QarZebRunningRelation::Current())
            reference.owner->SetUpToDate(0);
    });
}
