#include "QarBaseDispatch.h"

#include "CException.h"
#include "QarAutomationTable.h"
#include "QarError.h"
#include "QarFailFor.h"
#include "QarMsgCatalog.h"

#include <stdexcept>

namespace
{
HRESULT Call(const QarBaseDispatch& object, const QarUnicodeString& name, int kind, const VARIANT* arguments, int count,
             VARIANT* result)
{
    const auto [member, interface] = QarAutomationTable::Find(object, name, kind);
    if (!member) return DISP_E_MEMBERNOTFOUND;
    if (count != member->count) return DISP_E_BADPARAMCOUNT;
    any given;
    const HRESULT status = member->call(interface, arguments, given);
    if (SUCCEEDED(status) && result) *result = given.Detach();
    return status;
}
} // namespace

HRESULT QarBaseDispatch::InvokeByName(const QarUnicodeString& name, int kind, const VARIANT* arguments, int count,
                                      VARIANT* result)
{
    if (IsNull()) return QarFailFor(DISP_E_EXCEPTION, QarGetNlsString("QarScriptError", "ObjectDeleted"));
    try {
        return Call(*this, name, kind, arguments, count, result);
    } catch (const CException& error) {
        return QarFailFor(DISP_E_EXCEPTION, error.GetErrorMessage());
    } catch (const std::runtime_error& error) {
        return QarFailFor(DISP_E_EXCEPTION, error.what());
    } catch (...) {
        const QarVar<QarError> error = QarError::Caught();
        // Ends everything that runs, scripts too. The class is the engine's.
        if (error->IsAKindOf("QarZebStopEvaluationError")) throw;
        QarError::QarSetLastError(DISP_E_EXCEPTION, error);
        return DISP_E_EXCEPTION;
    }
}
