#pragma once

#include "QarBaseCollection.h"
#include "QarIAutomationResolution.h"
#include "QarIParmPublisher.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarZebParsedBody.h"
#include "QarosRelations.h"

// The relations below a publisher.
class QarosRelationsImpl : public QarBaseCollection,
                           public virtual QarosRelations,
                           public virtual QarIAutomationResolution
{
    QAR_CLASS(QarosRelationsImpl, QarBaseCollection, QarosRelations, QarIAutomationResolution)
  public:
    // `recursive`: also those of the publishers below it. An instance of a product has those of the product.
    QarosRelationsImpl(const QarIParmPublisher_var& publisher, bool recursive);

    HRESULT get_Parent(QarBaseDispatch*& parent) override;
    // Also a relation set that lies directly below the publisher.
    HRESULT GetItem(BSTR name, QarBaseDispatch*& item) override;
    HRESULT get_Name(BSTR& name) override;
    HRESULT get_Count(int& count) override;
    HRESULT get__NewEnum(IUnknown*& items) override;

    HRESULT Item(const VARIANT& index, QarosRelation*& relation) override;
    HRESULT Remove(const VARIANT& index) override;
    HRESULT SubList(QarosBase* object, short recursive, QarosRelations*& relations) override;
    HRESULT get_Optimizations(QarosOptimizations*& optimizations) override;
    HRESULT get_FeatureGenerator(QarosFeatureGenerator*& generator) override;
    HRESULT get_Query(QarosQuery*& query);
    HRESULT GenerateXMLReportForChecks(BSTR path) override;
    HRESULT GetResolution(QarIScriptMethodCall*& call, QarBaseDispatch*) override;

    HRESULT CreateFormula(BSTR name, BSTR comment, QarosParameter* output, BSTR body, QarosFormula*& formula) override;
    HRESULT CreateProgram(BSTR name, BSTR comment, BSTR body, QarosProgram*& program) override;
    HRESULT CreateCheck(BSTR name, BSTR comment, BSTR body, QarosCheck*& check) override;
    HRESULT CreateLaw(BSTR name, BSTR comment, BSTR body, QarosLaw*& law) override;
    // Formulas, rules, checks and laws from texts that were read already, as the scripts' calls make them, with which
    // they enter the journal. Null without factory.
    QarIZebRelationExp_var Make(const QarZebParsedBody& text, const QarUnicodeString& name = "",
                                const QarUnicodeString& comment = "");
    HRESULT CreateDesignTable(BSTR name, BSTR comment, const short& copyMode, BSTR path,
                              QarosDesignTable*& table) override;
    HRESULT CreateHorizontalDesignTable(BSTR name, BSTR comment, short copyMode, BSTR path,
                                        QarosDesignTable*& table) override;
    HRESULT CreateRuleBase(BSTR name, QarosRelation*& ruleBase) override;
    HRESULT CreateSetOfEquations(BSTR name, BSTR comment, BSTR body, QarosSetOfEquation*& set) override;
    HRESULT CreateConstraintsSatisfaction(BSTR name, BSTR comment, BSTR body, QarosSetOfEquation*& set) override;
    HRESULT CreateSetOfRelations(QarosBase*& parent) override;

  private:
    struct TableDefinition;

    const QarListValQarBaseUnknown_var& Relations();
    // By name or position, or the relation itself.
    HRESULT Find(const VARIANT& index, QarBaseUnknown_var& relation);
    // Null when there is none.
    QarBaseUnknown_var FindByName(const QarUnicodeString& name);
    // One that lies below the publisher.
    bool Has(const QarISpecObject_var& relation) const;

    // What a script gave as the place of relations; a document stands for its parameter root. Null for anything else.
    static QarIParmPublisher_var PlaceIn(const QarBaseUnknown_var& object);
    // The parameter root of the document.
    QarIParmPublisher_var Root() const;
    // Scripts reach the relations of a drawing only through its document.
    bool IsInDrawing() const;
    // Null without publisher.
    QarIZebRelationFactory_var Factory() const;
    // What a script wrote. The output is that of a formula.
    template <class Interface>
    HRESULT MakeFromText(const QarIZebType_var& kind, BSTR name, BSTR comment, const QarIZebParm_var& output, BSTR body,
                         Interface*& made);
    // Null for a file that can't be read or made.
    QarIDesignTable_var MakeTable(const TableDefinition& definition);
    // Gives a new relation its place. An empty name becomes an automatic one.
    void Append(const QarISpecObject_var& relation, const QarUnicodeString& name);
    // The last one in its father: nothing else has changed in the document.
    void Keep(const QarISpecObject_var& relation);

    QarIParmPublisher_var publisher_;
    bool isRecursive_;
    QarListValQarBaseUnknown_var relations_;
    std::uint64_t version_ = 0; // of QarKnownPlaces, when they were listed
};
