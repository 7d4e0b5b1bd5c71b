#include "QarosParametersImpl.h"

QarosParametersImpl::QarosParametersImpl(const QarIParmPublisher_var& root, unsigned char recursive)
    : root_(root), isRecursive_(recursive)
{
}

HRESULT QarosParametersImpl::get_Application(QarBaseDispatch*&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::get_Parent(QarBaseDispatch*&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::GetItem(BSTR, QarBaseDispatch*&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::get_Name(BSTR&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::get_Count(int&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::get__NewEnum(IUnknown*&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::Item(const VARIANT&, QarosParameter*&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::CreateInteger(BSTR, int, QarosParameter*&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::CreateString(BSTR, BSTR, QarosParameter*&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::CreateBoolean(BSTR, short, QarosParameter*&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::CreateReal(BSTR, double, QarosParameter*&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::CreateDimension(BSTR, BSTR, double, QarosParameter*&) { return E_NOTIMPL; }
HRESULT QarosParametersImpl::CreateList(BSTR, QarosParameter*&) { return E_NOTIMPL; }
