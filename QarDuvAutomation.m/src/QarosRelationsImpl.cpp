#include "QarosRelationsImpl.h"

QarosRelationsImpl::QarosRelationsImpl(const QarIParmPublisher_var& publisher, bool recursive)
    : publisher_(publisher), isRecursive_(recursive)
{
}

HRESULT QarosRelationsImpl::get_Application(QarBaseDispatch*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::get_Parent(QarBaseDispatch*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::GetItem(BSTR, QarBaseDispatch*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::get_Name(BSTR&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::get_Count(int&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::get__NewEnum(IUnknown*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateFormula(BSTR, BSTR, QarosParameter*, BSTR, QarosFormula*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateProgram(BSTR, BSTR, BSTR, QarosProgram*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateCheck(BSTR, BSTR, BSTR, QarosCheck*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateDesignTable(BSTR, BSTR, const short&, BSTR, QarosDesignTable*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateHorizontalDesignTable(BSTR, BSTR, short, BSTR, QarosDesignTable*&)
{
    return E_NOTIMPL;
}
HRESULT QarosRelationsImpl::CreateLaw(BSTR, BSTR, BSTR, QarosLaw*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::Item(const VARIANT&, QarosRelation*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::Remove(const VARIANT&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateRuleBase(BSTR, QarosRelation*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::get_Optimizations(QarosOptimizations*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::SubList(QarosBase*, short, QarosRelations*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateSetOfEquations(BSTR, BSTR, BSTR, QarosSetOfEquation*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateConstraintsSatisfaction(BSTR, BSTR, BSTR, QarosSetOfEquation*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateSetOfRelations(QarosBase*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::GenerateXMLReportForChecks(BSTR) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::get_FeatureGenerator(QarosFeatureGenerator*&) { return E_NOTIMPL; }
