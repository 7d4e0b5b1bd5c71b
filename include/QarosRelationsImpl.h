#pragma once

#include "QarIParmPublisher.h"
#include "QarosRelations.h"

// The relations below a publisher.
class QarosRelationsImpl : public virtual QarosRelations
{
    QAR_CLASS(QarosRelationsImpl, QarBaseUnknown, QarosRelations)
  public:
    // `recursive`: also those of the publishers below it.
    QarosRelationsImpl(const QarIParmPublisher_var& publisher, bool recursive);

    HRESULT get_Application(QarBaseDispatch*& application) override;
    HRESULT get_Parent(QarBaseDispatch*& parent) override;
    HRESULT GetItem(BSTR name, QarBaseDispatch*& item) override;
    HRESULT get_Name(BSTR& name) override;
    HRESULT get_Count(int& count) override;
    HRESULT get__NewEnum(IUnknown*& items) override;

    HRESULT CreateFormula(BSTR name, BSTR comment, QarosParameter* output, BSTR body, QarosFormula*& formula) override;
    HRESULT CreateProgram(BSTR name, BSTR comment, BSTR body, QarosProgram*& program) override;
    HRESULT CreateCheck(BSTR name, BSTR comment, BSTR body, QarosCheck*& check) override;
    HRESULT CreateDesignTable(BSTR name, BSTR comment, const short& copyMode, BSTR path,
                              QarosDesignTable*& table) override;
    HRESULT CreateHorizontalDesignTable(BSTR name, BSTR comment, short copyMode, BSTR path,
                                        QarosDesignTable*& table) override;
    HRESULT CreateLaw(BSTR name, BSTR comment, BSTR body, QarosLaw*& law) override;
    HRESULT Item(const VARIANT& index, QarosRelation*& relation) override;
    HRESULT Remove(const VARIANT& index) override;
    HRESULT CreateRuleBase(BSTR name, QarosRelation*& ruleBase) override;
    HRESULT get_Optimizations(QarosOptimizations*& optimizations) override;
    HRESULT SubList(QarosBase* object, short recursive, QarosRelations*& relations) override;
    HRESULT CreateSetOfEquations(BSTR name, BSTR comment, BSTR body, QarosSetOfEquation*& set) override;
    HRESULT CreateConstraintsSatisfaction(BSTR name, BSTR comment, BSTR body, QarosSetOfEquation*& set) override;
    HRESULT CreateSetOfRelations(QarosBase*& parent) override;
    HRESULT GenerateXMLReportForChecks(BSTR path) override;
    HRESULT get_FeatureGenerator(QarosFeatureGenerator*& generator) override;

  private:
    QarIParmPublisher_var publisher_;
    bool isRecursive_;
};
