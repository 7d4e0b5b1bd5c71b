#include "QarDocumentServices.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarIParmRestore.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"

#include <vector>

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
        Restore(object);
        if (object->FindInterface(IID_QarIJuxReaction)) reactions.push_back(object);
    }
    for (const QarBaseUnknown_var& table : tables) Restore(table);
    for (const QarBaseUnknown_var& reaction : reactions) Restore(reaction);
}
