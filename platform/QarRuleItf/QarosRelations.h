#pragma once

#include "QarosCollection.h"
#include "QarosDesignTable.h"
#include "QarosLaw.h"

// Interfaces of other products. No object of this library answers them.
QAR_INTERFACE(QarosOptimizations, QarBaseDispatch);
QAR_INTERFACE(QarosSetOfEquation, QarosRelation);
QAR_INTERFACE(QarosFeatureGenerator, QarBaseDispatch);
QAR_INTERFACE(QarosQuery, QarBaseDispatch);

class QarosOptimizations : public virtual QarBaseDispatch
{
    QAR_INTERFACE_CLASS(QarosOptimizations)
};
class QarosSetOfEquation : public virtual QarosRelation
{
    QAR_INTERFACE_CLASS(QarosSetOfEquation)
};
class QarosFeatureGenerator : public virtual QarBaseDispatch
{
    QAR_INTERFACE_CLASS(QarosFeatureGenerator)
};
class QarosQuery : public virtual QarBaseDispatch
{
    QAR_INTERFACE_CLASS(QarosQuery)
};

QAR_INTERFACE(QarosRelations, QarosCollection);

// The relations of a document, or of a part of it, as scripts see them.
//
// What is created is active and lies where the collection looks. A name that is taken already is told. Its text may
// name all that is visible there. A text that doesn't parse gives S_OK, too: the error manager hears of it.
class QarosRelations : public virtual QarosCollection
{
    QAR_INTERFACE_CLASS(QarosRelations)

    virtual HRESULT CreateFormula(BSTR name, BSTR comment, QarosParameter* output, BSTR body,
                                  QarosFormula*& formula) = 0;
    // A rule.
    virtual HRESULT CreateProgram(BSTR name, BSTR comment, BSTR body, QarosProgram*& program) = 0;
    virtual HRESULT CreateCheck(BSTR name, BSTR comment, BSTR body, QarosCheck*& check) = 0;
    // A file that doesn't exist is made. Its ending tells the kind of sheet.
    virtual HRESULT CreateDesignTable(BSTR name, BSTR comment, const short& copyMode, BSTR path,
                                      QarosDesignTable*& table) = 0;
    // With a configuration in each column of the sheet.
    virtual HRESULT CreateHorizontalDesignTable(BSTR name, BSTR comment, short copyMode, BSTR path,
                                                QarosDesignTable*& table) = 0;
    virtual HRESULT CreateLaw(BSTR name, BSTR comment, BSTR body, QarosLaw*& law) = 0;
    // By position or name. A relation that the script already has can be given itself, since another one may have its
    // name.
    virtual HRESULT Item(const VARIANT& index, QarosRelation*& relation) = 0;
    virtual HRESULT Remove(const VARIANT& index) = 0;
    virtual HRESULT CreateRuleBase(BSTR name, QarosRelation*& ruleBase) = 0;
    virtual HRESULT get_Optimizations(QarosOptimizations*& optimizations) = 0;
    // The relations of one object.
    virtual HRESULT SubList(QarosBase* object, short recursive, QarosRelations*& relations) = 0;
    virtual HRESULT CreateSetOfEquations(BSTR name, BSTR comment, BSTR body, QarosSetOfEquation*& set) = 0;
    virtual HRESULT CreateConstraintsSatisfaction(BSTR name, BSTR comment, BSTR body, QarosSetOfEquation*& set) = 0;
    virtual HRESULT CreateSetOfRelations(QarosBase*& parent) = 0;
    virtual HRESULT GenerateXMLReportForChecks(BSTR path) = 0;
    virtual HRESULT get_FeatureGenerator(QarosFeatureGenerator*& generator) = 0;
};
