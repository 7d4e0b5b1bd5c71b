#include "QarScriptMembers.h"

#include "IEnumVARIANT.h"
#include "QarAutomationTable.h"
#include "QarDuvError.h"
#include "QarDuvErrorManager.h"
#include "QarMsgCatalog.h"
#include "QarScriptArray.h"
#include "QarScriptError.h"
#include "QarScriptFailedCall.h"
#include "QarScriptValues.h"
#include "QarZebParseException.h"
#include "QarosBase.h"
#include "QarosNameOf.h"

namespace
{
const QarUnicodeString valueName = "Value", itemName = "Item", itemsName = "_NewEnum";

// Adds the call to mistakes in texts, such as that of a formula. The call may succeed in spite of them, so they are
// told only later.
void NameCallInMistakes(const QarUnicodeString& name, std::span<const any> arguments)
{
    if (arguments.empty()) return;
    for (QarJUXError* mistake : QarDuvErrorManager::Instance()->ErrorList(QarZebParseException::ClassName()))
        QarCast<QarZebParseException>(mistake)->SetMessage(
            QarGetNlsString("QarScriptError", "MistakeInText",
                            {name, QarScriptError::ShowArguments(arguments), mistake->GetNLSMessage()}));
}

// Warns that a property has rounded its new value. `Value` is called by the name of its object.
void TellOfRounding(QarBaseDispatch& object, const QarUnicodeString& name, std::span<const any> arguments)
{
    const QarUnicodeString ofObject = name == valueName ? QarosNameOf(QarosBase_var(&object)) : QarUnicodeString();
    const QarUnicodeString text =
        QarGetNlsString("QarScriptError", "Rounded",
                        {ofObject.GetLengthInChar() ? ofObject : name, QarScriptError::ShowArguments(arguments)});
    QarDuvError(text, NULL_var, QarJUXErrorSeverity::Warning, "Rounded", "").Throw();
}

// Calls the member. Of failures, the caller only gets those of a member that is missing or takes another number of
// arguments; others are raised.
HRESULT Invoke(QarBaseDispatch& object, const QarUnicodeString& name, int kind, std::span<const any> arguments,
               any& result)
{
    static_assert(sizeof(any) == sizeof(VARIANT));
    for (const any& argument : arguments)
        if (QarScriptArray::In(argument)) QarScriptError::Fail("ArrayRefused", {name});
    const QarErrorScope errors(QarErrorScope::HandOn, QarErrorScope::Evaluation());
    QarError::QarCleanLastError(); // of an earlier call, which isn't the reason
    const HRESULT status = object.InvokeByName(name, kind, arguments.empty() ? nullptr : &*arguments.front(),
                                               static_cast<int>(arguments.size()), result.Out());
    NameCallInMistakes(name, arguments);
    if (status == DISP_S_ROUNDED) TellOfRounding(object, name, arguments);
    if (SUCCEEDED(status) || status == DISP_E_MEMBERNOTFOUND || status == DISP_E_BADPARAMCOUNT) return status;
    QarScriptFailedCall{object, name, kind, arguments, status, QarTake(QarError::QarGetLastError(status))}.Tell();
}
} // namespace

any QarScriptGetMember(QarBaseDispatch& object, const QarUnicodeString& name, std::span<const any> arguments)
{
    constexpr int kind = DISPATCH_METHOD | DISPATCH_PROPERTYGET;
    any result;
    const HRESULT status = Invoke(object, name, kind, arguments, result);
    if (SUCCEEDED(status)) return result;

    // The arguments may belong to what the property gives: `document.Parameters("Width")`.
    any owner;
    if (status == DISP_E_BADPARAMCOUNT && !arguments.empty() &&
        SUCCEEDED(Invoke(object, name, DISPATCH_PROPERTYGET, {}, owner)) && QarScriptObjectIn(owner))
        return QarScriptGetMember(*QarScriptObjectIn(owner), itemName, arguments);
    QarScriptFailedCall{object, name, kind, arguments, status}.Tell();
}

void QarScriptPutMember(QarBaseDispatch& object, const QarUnicodeString& name, std::span<const any> arguments)
{
    any result;
    const auto indexes = arguments.first(arguments.size() - 1);
    const HRESULT status = Invoke(object, name, DISPATCH_PROPERTYPUT, arguments, result);
    if (SUCCEEDED(status)) return;
    if (status != DISP_E_MEMBERNOTFOUND || indexes.empty())
        QarScriptFailedCall{object, name, DISPATCH_PROPERTYPUT, arguments, status}.Tell();

    // The value may be meant for the object there: `document.Parameters("Width") = 5`.
    const any item = QarScriptGetMember(object, name, indexes);
    if (!QarScriptObjectIn(item)) QarScriptError::Fail("ObjectRequired", {name});
    QarScriptPutMember(*QarScriptObjectIn(item), valueName, arguments.last(1));
}

any QarScriptValueFor(const QarUnicodeString& target, const any& value)
{
    if (value->vt != VT_DISPATCH) return QarScriptValueOf(value);
    any plain;
    const HRESULT status = ReadVariant(*value, plain);
    if (status == DISP_E_TYPEMISMATCH) QarScriptError::Fail("SetMissing", {target});
    return SUCCEEDED(status) ? plain : QarScriptValueOf(value);
}

bool QarScriptCanSetValue(const any& object)
{
    return QarScriptObjectIn(object) &&
           QarAutomationTable::Find(*object->pdispVal, valueName, DISPATCH_PROPERTYPUT).first;
}

void QarScriptAssign(any& variable, any value, const QarUnicodeString& name)
{
    QarBaseDispatch* object = QarScriptObjectIn(variable);
    // With "Set", the object in the variable would get no value.
    if (value->vt == VT_DISPATCH) value = object ? QarScriptValueOf(value) : QarScriptValueFor(name, value);
    if (object) {
        any result;
        const HRESULT status = Invoke(*object, valueName, DISPATCH_PROPERTYPUT, {&value, 1}, result);
        if (SUCCEEDED(status)) return;
        if (status != DISP_E_MEMBERNOTFOUND)
            QarScriptFailedCall{*object, valueName, DISPATCH_PROPERTYPUT, {&value, 1}, status}.Tell();
    }
    variable = QarScriptArray::Separate(std::move(value));
}

any QarScriptBeginItems(const any& collection)
{
    any items;
    Invoke(*collection->pdispVal, itemsName, DISPATCH_PROPERTYGET, {}, items);
    const IEnumVARIANT_var found = QarScriptObjectIn(items);
    if (!found) QarScriptError::FailValue(collection, "ACollection");
    return found;
}

bool QarScriptNextItem(const any& items, any& item)
{
    const HRESULT status = IEnumVARIANT_var(items->pdispVal)->Next(1, item.Out(), nullptr);
    if (FAILED(status)) QarScriptError::FailMember(itemsName, status);
    return status == S_OK;
}
