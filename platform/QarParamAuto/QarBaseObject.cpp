/*
 * Answers what scripts ask of any feature by fetching the object behind the extension with
 * GetImpl(0) on each call and asking it for the interface needed. An object without that interface
 * gives E_FAIL.
 */
#include "QarBaseObject.h"

#include "AutoInit.h"
#include "QarIAlias.h"
#include "QarIBaseAccess.h"
#include "QarISpecObject.h"
#include "QarStatusOf.h"

HRESULT QarBaseObject::get_Application(QarBaseDispatch*& application)
{
    return QarStatusOf(application, [&] {
        application = AutoInit::GetApplication();
        return S_OK;
    });
}

HRESULT QarBaseObject::get_Parent(QarBaseDispatch*& parent)
{
    return QarStatusOf(parent, [&] {
        const QarISpecObject_var feature = GetImpl(0);
        // Fathers that have no automation object are passed over, so the script gets the nearest
        // one it can use. Running out of fathers leaves null and E_FAIL.
        QarISpecObject_var above = feature ? feature->GetFather() : feature;
        while (above && !QarAutomationObjectOf(above)) above = above->GetFather();
        parent = QarGive(QarAutomationObjectOf(above));
        return parent ? S_OK : E_FAIL;
    });
}

HRESULT QarBaseObject::get_Name(BSTR& name)
{
    return QarStatusOf(name, [&] {
        const QarIAlias_var named = GetImpl(0);
        name = named ? named->GetAlias().ConvertToBSTR() : nullptr;
        return named ? S_OK : E_FAIL;
    });
}

HRESULT QarBaseObject::put_Name(BSTR name)
{
    return QarStatusOf([&] {
        const QarIAlias_var named = GetImpl(0);
        QarUnicodeString text;
        // A text that can't be read leaves the alias as it was.
        if (!named || FAILED(text.BuildFromBSTR(name))) return E_FAIL;
        named->SetAlias(text);
        return S_OK;
    });
}

HRESULT QarBaseObject::GetItem(BSTR, QarBaseDispatch*& item)
{
    item = nullptr;
    return E_NOTIMPL;
}
