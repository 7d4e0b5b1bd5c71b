#include "QarScriptMembers.h"

#include "IEnumVARIANT.h"
#include "QarScriptError.h"
#include "QarScriptValues.h"

namespace
{
const QarUnicodeString valueName = "Value", itemName = "Item", itemsName = "_NewEnum";

HRESULT Invoke(QarBaseDispatch& object, const QarUnicodeString& name, int kind, std::span<const any> arguments,
               any& result)
{
    static_assert(sizeof(any) == sizeof(VARIANT));
    return object.InvokeByName(name, kind, arguments.empty() ? nullptr : &*arguments.front(),
                               static_cast<int>(arguments.size()), result.Out());
}

QarBaseDispatch* ObjectIn(const any& value) { return value->vt == VT_DISPATCH ? value->pdispVal : nullptr; }

// What a property without arguments gives. Those behind it are meant for that: `document.Parameters("Width")`.
QarBaseDispatch_var CollectionIn(QarBaseDispatch& object, const QarUnicodeString& name)
{
    any collection;
    return SUCCEEDED(Invoke(object, name, DISPATCH_PROPERTYGET, {}, collection)) ? ObjectIn(collection) : nullptr;
}
} // namespace

any QarScriptGetMember(QarBaseDispatch& object, const QarUnicodeString& name, std::span<const any> arguments)
{
    any result;
    const HRESULT status = Invoke(object, name, DISPATCH_METHOD | DISPATCH_PROPERTYGET, arguments, result);
    if (SUCCEEDED(status)) return result;
    if (status == DISP_E_BADPARAMCOUNT && !arguments.empty())
        if (const QarBaseDispatch_var collection = CollectionIn(object, name))
            return QarScriptGetMember(*collection, itemName, arguments);
    QarScriptError::FailMember(name, status, arguments.size());
}

void QarScriptPutMember(QarBaseDispatch& object, const QarUnicodeString& name, std::span<const any> arguments)
{
    any result;
    const HRESULT status = Invoke(object, name, DISPATCH_PROPERTYPUT, arguments, result);
    if (SUCCEEDED(status)) return;
    const auto indexes = arguments.first(arguments.size() - 1);
    if (status == DISP_E_MEMBERNOTFOUND && !indexes.empty())
        if (const QarBaseDispatch_var collection = CollectionIn(object, name)) {
            const any item = QarScriptGetMember(*collection, itemName, indexes);
            if (!ObjectIn(item)) QarScriptError::Fail("ObjectRequired", {name});
            return QarScriptPutMember(*ObjectIn(item), valueName, arguments.last(1));
        }
    QarScriptError::FailMember(name, status, indexes.size());
}

void QarScriptAssign(any& variable, any value)
{
    if (value->vt == VT_DISPATCH) value = QarScriptValueOf(value);
    if (QarBaseDispatch* object = ObjectIn(variable)) {
        any result;
        const HRESULT status = Invoke(*object, valueName, DISPATCH_PROPERTYPUT, {&value, 1}, result);
        if (SUCCEEDED(status)) return;
        if (status != DISP_E_MEMBERNOTFOUND) QarScriptError::FailMember(valueName, status);
    }
    variable = std::move(value);
}

any QarScriptBeginItems(const any& collection)
{
    any items;
    const HRESULT status = Invoke(*collection->pdispVal, itemsName, DISPATCH_PROPERTYGET, {}, items);
    if (FAILED(status) && status != DISP_E_MEMBERNOTFOUND) QarScriptError::FailMember(itemsName, status);
    const IEnumVARIANT_var found = ObjectIn(items);
    if (!found) QarScriptError::Fail("TypeMismatch");
    return found;
}

bool QarScriptNextItem(const any& items, any& item)
{
    const HRESULT status = IEnumVARIANT_var(items->pdispVal)->Next(1, item.Out(), nullptr);
    if (FAILED(status)) QarScriptError::FailMember(itemsName, status);
    return status == S_OK;
}
