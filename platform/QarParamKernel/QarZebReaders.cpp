#include "QarZebReaders.h"

#include "QarSpecObject.h"
#include "QarZebRunningText.h"
#include "QarZebSpecKeys.h"

static void (*followHook)(const QarSpecObject& changed) = nullptr;

void QarZebSetReadersHook(void (*follow)(const QarSpecObject& changed)) { followHook = follow; }

void QarZebTellReaders(const QarISpecObject_var& feature) { QarZebTellReaders(QarSpecObject::Of(feature)); }
void QarZebMarkReaders(const QarISpecObject_var& feature) { QarZebMarkReaders(QarSpecObject::Of(feature)); }

void QarZebTellReaders(const QarSpecObject* feature)
{
    if (!feature || feature->References().IsEmpty()) return;
    followHook ? followHook(*feature) : QarZebMarkReaders(feature);
}

void QarZebMarkReaders(const QarSpecObject* feature)
{
    if (!feature || feature->References().IsEmpty()) return;
    feature->References().ForEach([](const QarIncomingReferences::Reference& reference) {
        const bool isReader = reference.key == QARZEB_SPECKEY_relparamin;
        if (isReader && !QarZebRunningText::Changes(*reference.owner)) reference.owner->SetUpToDate(0);
    });
}
