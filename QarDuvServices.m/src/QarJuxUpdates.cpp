#include "QarDocumentServices.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarIParmRestore.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebMorlanObjectFinder.h"
#include "QarJuxServices.h"
#include "QarMfErrUpdate.h"
#include "QarMsgCatalog.h"
#include "QarZebSpecKeys.h"

#include <memory>
#include <vector>

// Updating

int QarJuxServices::AreKnowledgeObjectUpTodate(const QarISpecObject_var& feature)
{
    const QarISpecAttrAccess_var access = feature;
    const QarISpecAttrKey_var key = access ? access->GetKey("_AttrForLiterals") : QarISpecAttrKey_var();
    if (!key) return 1;
    const std::unique_ptr<const QarListValQarISpecObject_var> children(access->GetSpecObjects(key));
    if (!children) return 1;
    QarISpecObject_var set; // the last one when none is the external set
    for (const QarISpecObject_var& child : *children) {
        set = child;
        if (set->GetName() == QARZEB_SPEC_ExternalParameterSet) break;
    }
    return !set || set->IsUpToDate();
}

int QarJuxServices::IsTemporarilyBroken(const QarIInstance_var& instance)
{
    const QarISpecObject_var feature = instance;
    const QarIZebMorlanObjectFinder_var changes = feature ? feature->GetFeatContainer() : QarIContainer_var();
    int broken = 0;
    return changes && SUCCEEDED(changes->IsTemporarilyBroken(instance, broken)) ? broken : 0;
}

int QarJuxServices::Update(const QarISpecObject_var& feature, QarUnicodeString* message)
{
    if (!feature || feature->IsUpToDate()) return 1;
    try {
        feature->Update();
        return 1;
    } catch (const QarMfErrUpdate::ThrowSmartPtr& error) {
        if (message) *message = error->GetDiagnostic();
    } catch (const QarError::ThrowSmartPtr& error) {
        if (message) *message = error->GetNLSMessage();
    } catch (...) {
    }
    return 0;
}

// Loading
namespace
{
void Restore(const QarBaseUnknown_var& object)
{
    const QarIParmRestore_var restored = object;
    if (!restored) return;
    const QarErrorScope errors(QarErrorScope::HandOn);
    const auto report = [&](const QarUnicodeString& text) {
        QarDuvError(text, object, QarJUXErrorSeverity::Error, "", " ").Throw();
    };
    try {
        restored->Restore();
    } catch (const QarError::ThrowSmartPtr& error) {
        if (!error->IsReported()) report(error->GetNLSMessage());
    } catch (...) { // from an object of another library
        report(QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName,
                               QarDuvEvaluationError::KeyUnknownError));
    }
}

[[maybe_unused]] const bool handedOver = [] {
    QarDocumentServices::SetRestoreHook(&QarJuxServices::RestoreLiteralForInit);
    return true;
}();
} // namespace

void QarJuxServices::RestoreLiteralForInit(const _SEQUENCE_QarBaseUnknown_ptr& objects)
{
    std::vector<QarBaseUnknown_var> tables, reactions;
    for (unsigned i = 0; i < objects.length(); ++i) {
        const QarBaseUnknown_var object = objects[i];
        if (!object) continue;
        if (object->FindInterface(IID_QarIDesignTable)) {
            tables.push_back(object);
            continue;
        }
        ::Restore(object);
        if (object->FindInterface(IID_QarIJuxReaction)) reactions.push_back(object);
    }
    for (const QarBaseUnknown_var& table : tables) ::Restore(table);
    for (const QarBaseUnknown_var& reaction : reactions) ::Restore(reaction);
}
