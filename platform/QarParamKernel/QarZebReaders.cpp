#include "QarZebReaders.h"

#include "QarSpecObject.h"
#include "QarZebRunningText.h"
#include "QarZebSpecKeys.h"

void QarZebMarkReaders(const QarISpecObject_var& feature) { QarZebMarkReaders(QarSpecObject::Of(feature)); }

void QarZebMarkReaders(const QarSpecObject* feature)
{
    if (!feature || feature->References().IsEmpty()) return;
    feature->References().ForEach([](const QarIncomingReferences::Reference& reference) {
        const bool isReader = reference.key == QARZEB_SPECKEY_relparamin;
        if (isReader && !QarZebRunningText::Changes(*reference.owner)) reference.owner->SetUpToDate(0);
    });
}
