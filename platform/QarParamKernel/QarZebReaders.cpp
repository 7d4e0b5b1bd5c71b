#include "QarZebReaders.h"

#include "QarSpecObject.h"
#include "QarZebRunningText.h"
#include "QarZebSpecKeys.h"

static void (*followHook)(const QarSpecObject& changed, bool isForCallers) = nullptr;

void QarZebSetReadersHook(void (*follow)(const QarSpecObject& changed, bool isForCallers)) { followHook = follow; }

void QarZebTellReaders(const QarISpecObject_var& feature) { QarZebTellReaders(QarSpecObject::Of(feature)); }
void QarZebMarkReaders(const QarISpecObject_var& feature) { QarZebMarkReaders(QarSpecObject::Of(feature)); }

static bool HasReaders(const QarSpecObject* feature)
{
    if (!feature) return false;
    const QarIncomingReferences& references = feature->References();
    for (std::size_t i = 0; i < references.Size(); ++i)
        if (references[i].owner && references[i].key == QARZEB_SPECKEY_relparamin) return true;
    return false;
}

static void Tell(const QarSpecObject* feature, bool isForCallers)
{
    if (HasReaders(feature)) followHook ? followHook(*feature, isForCallers) : QarZebMarkReaders(feature);
}

void QarZebTellReaders(const QarSpecObject* feature) { Tell(feature, false); }
void QarZebTellCallers(const QarISpecObject_var& feature) { Tell(QarSpecObject::Of(feature), true); }

void QarZebMarkReaders(const QarSpecObject* feature)
{
    if (!feature) return;
    feature->References().ForEach([](const QarIncomingReferences::Reference& reference) {
        const bool isReader = reference.key == QARZEB_SPECKEY_relparamin;
        if (isReader && !QarZebRunningText::Changes(*reference.owner)) reference.owner->SetUpToDate(0);
    });
}
