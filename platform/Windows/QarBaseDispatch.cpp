/*
 * Answers calls by name: the automation table yields the member and the object's interface for it,
 * and the member's wrapper converts the arguments and runs the operation.
 */
#include "QarBaseDispatch.h"

#include "QarAutomationTable.h"
#include "QarFailFor.h"
#include "QarMsgCatalog.h"
#include "QarStatusOf.h"

namespace
{
HRESULT Call(const QarBaseDispatch& object, const QarUnicodeString& name, int kind, const VARIANT* arguments, int count,
             VARIANT* result)
{
    const auto [member, interface] = QarAutomationTable::Find(object, name, kind);
    if (!member) return DISP_E_MEMBERNOTFOUND;
    // Counts must match exactly; no argument is optional.
    if (count != member->count) return DISP_E_BADPARAMCOUNT;
    any given;
    const HRESULT status = member->call(interface, arguments, given);
    // Hands the value over to the caller; after a failure his result stays untouched.
    if (SUCCEEDED(status) && result) *result = given.Detach();
    return status;
}
} // namespace

HRESULT QarBaseDispatch::InvokeByName(const QarUnicodeString& name, int kind, const VARIANT* arguments, int count,
                                      VARIANT* result)
{
    if (IsNull()) return QarFailFor(DISP_E_EXCEPTION, QarGetNlsString("QarScriptError", "ObjectDeleted"));
    return QarStatusOf([&] { return Call(*this, name, kind, arguments, count, result); });
}
