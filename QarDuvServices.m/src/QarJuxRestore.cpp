#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIParmRestore.h"
#include "QarJuxServices.h"
#include "QarOneChange.h"
#include "QarZebRelationFeat.h"
#include "QarZebReportFailure.h"
#include "QarZebScriptScreen.h"

#include <utility>
#include <vector>

namespace
{
// The document goes on to open, whatever is wrong with one object.
template <class Action>
void Attempt(const QarBaseUnknown_var& object, Action action)
{
    try {
        action();
    } catch (...) {
        QarZebReportFailure(object);
    }
}

void Restore(const QarBaseUnknown_var& object)
{
    const QarIParmRestore_var restored = object;
    if (!restored) return;
    const QarErrorScope errors(QarErrorScope::HandOn);
    Attempt(object, [&] { restored->Restore(); });
}

std::vector<QarZebRelation_var>& RestoredRelations()
{
    static auto& restored = *new std::vector<QarZebRelation_var>;
    return restored;
}

// Design tables come after what they drive. Reactions, which may react to them, are restored once more at the end.
void RestoreAll(const _SEQUENCE_QarBaseUnknown_ptr& objects)
{
    std::vector<QarBaseUnknown_var> tables, reactions;
    for (unsigned i = 0; i < objects.length(); ++i) {
        const QarBaseUnknown_var object = objects[i];
        if (!object) continue;
        if (object->FindInterface(IID_QarIDesignTable)) {
            tables.push_back(object);
            continue;
        }
        Restore(object);
        if (object->FindInterface(IID_QarIJuxReaction)) reactions.push_back(object);
    }
    for (const QarBaseUnknown_var& table : tables) Restore(table);
    for (const QarBaseUnknown_var& reaction : reactions) Restore(reaction);
}

// Other rows and cells in the files of tables may have mended what had failed.
void TellMistakesOnceFilesAreFollowed()
{
    QarZebRelation::RunOnceRestored();
    for (const QarZebRelation_var& restored : std::exchange(RestoredRelations(), {})) {
        auto* relation = QarCast<QarZebRelationFeat>(restored);
        if (relation) Attempt(restored, [&] { relation->TellMistakesAgain(); });
    }
}

[[maybe_unused]] const bool handedOver = [] {
    QarDocumentServices::SetReadHook(&QarZebScreenDocument);
    QarDocumentServices::SetRestoreHook(&QarJuxServices::RestoreLiteralForInit);
    QarDocumentServices::SetRestoredHook(&TellMistakesOnceFilesAreFollowed);
    return true;
}();
} // namespace

void QarJuxServices::RestoreLiteralForInit(const _SEQUENCE_QarBaseUnknown_ptr& objects)
{
    QarZebScreenObjects(objects); // a restored relation may evaluate at once
    const QarRestoration restoration;
    RestoreAll(objects);
    for (unsigned i = 0; i < objects.length(); ++i)
        if (const QarZebRelation_var relation = objects[i]) RestoredRelations().push_back(relation);
}
