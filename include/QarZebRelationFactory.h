#pragma once

#include "QarExtensionAdapter.h"
#include "QarIJuxInteractiveFunctionFactory.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebFunction.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebTerm.h"
#include "QarZebParsedBody.h"

class QarZebMajordomeParm;

// Makes the knowledge objects of a document in the container that it extends. It places none of them: the caller does.
class QarZebRelationFactory : public QarExtensionAdapter,
                              public virtual QarIZebRelationFactory,
                              public virtual QarIZebExpressionFactory,
                              public virtual QarIJuxInteractiveFunctionFactory
{
    QAR_CLASS(QarZebRelationFactory, QarExtensionAdapter, QarIZebRelationFactory, QarIZebExpressionFactory,
              QarIJuxInteractiveFunctionFactory)
  public:
    // That of the container; null without one.
    static QarZebRelationFactory* Of(const QarBaseUnknown_var& container);

    void Init() override;
    void End() override;

    // Expressions. A body that doesn't parse is kept as it is.

    QarIZebExpression_var CreateOptConstraint(const QarUnicodeString& name, const QarUnicodeString& comment,
                                              const QarUnicodeString& declaration,
                                              const QarUnicodeString& body) override;
    QarIZebExpression_var CreateConstraint(const QarUnicodeString& name, const QarUnicodeString& comment,
                                           const QarUnicodeString& declaration, const QarUnicodeString& body) override;
    QarIZebExpression_var CreateProgram(const QarUnicodeString& name, const QarUnicodeString& comment,
                                        const QarUnicodeString& declaration, const QarUnicodeString& body) override;
    QarIZebExpression_var CreateFunctionalExpression(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                     const QarUnicodeString& declaration,
                                                     const QarUnicodeString& body) override;
    QarIZebExpression_var CopyExpression(const QarIZebExpression_var& expression) override;
    // From a text that was parsed already, or without one yet. Kind: one of the types of expressions in QarZebContext.
    QarIZebExpression_var CreateExpression(const QarIZebType_var& kind, const QarIZebTerm_var& term);

    // Relations that hold an expression

    QarIZebRelationExp_var CreateRelation(const QarUnicodeString& name, const QarUnicodeString& comment,
                                          const QarUnicodeString& unused, QarListValQarBaseUnknown_var* parameters,
                                          const QarIZebType_var& kind, const QarIZebExpression_var& expression,
                                          QarZeb::Boolean synchronous, QarZeb::Boolean update) override;
    QarIZebRelation_var CreateFormula(const QarUnicodeString& name, const QarUnicodeString& comment,
                                      const QarUnicodeString& unused, const QarIZebParm_var& output,
                                      QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                      const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) override;
    // The body may also name the inputs, by names of their own.
    QarIZebRelation_var
    CreateFormulaWithArgsLoopInput(const QarUnicodeString& name, const QarUnicodeString& comment,
                                   const QarUnicodeString& unused, const QarIZebParm_var& output,
                                   QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                   const QarListValQarBaseUnknown_var* inputs, const QarListValQarUnicodeString& names,
                                   const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named);
    QarIZebRelation_var
    CreateFormulaWithArgsVBScript(const QarUnicodeString& name, const QarUnicodeString& comment,
                                  const QarUnicodeString& unused, const QarIZebParm_var& output,
                                  QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                  const QarListValQarISpecObject_var& inputs, const QarListValQarUnicodeString& names,
                                  const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named);
    QarIZebRelation_var CreateCheck(const QarUnicodeString& name, const QarUnicodeString& comment,
                                    const QarUnicodeString& unused, QarListValQarBaseUnknown_var* candidates,
                                    const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                                    const QarZeb::Boolean& named) override;
    // A rule.
    QarIZebRelation_var CreateProgram(const QarUnicodeString& name, const QarUnicodeString& comment,
                                      const QarUnicodeString& unused, QarListValQarBaseUnknown_var* candidates,
                                      const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                                      const QarZeb::Boolean& named) override;
    QarIZebRelation_var
    CreateOptimizationConstraint(const QarUnicodeString& name, const QarUnicodeString& comment, double precision,
                                 int priority, QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                 const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) override;
    // From a text that was read already, as below.
    QarIZebRelation_var CreateOptimizationConstraint(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                     double precision, int priority, const QarZebParsedBody& text);
    QarIZebRelation_var CreateLaw(const QarUnicodeString& name, const QarUnicodeString& comment,
                                  const QarUnicodeString& unused, QarListValQarBaseUnknown_var* candidates,
                                  QarListValQarBaseUnknown_var* formalParameters, const QarUnicodeString& body,
                                  const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) override;
    QarIZebRelation_var Copy(const QarIZebRelation_var& relation) override;

    // Relations between parameters

    QarIZebRelation_var CreateSymetricalRelation(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                 const QarUnicodeString& unused, const QarIZebParm_var& input,
                                                 const QarIZebParm_var& output, double coefficient,
                                                 double offset) override;
    QarIZebRelation_var CreateEquivalentDimensions(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                   const QarUnicodeString& unused) override;
    void CreateEquality(const QarIZebParm_var& output, const QarIZebParm_var& input) override;

    // Design tables

    QarIDesignTable_var CreateDesignTable(const QarUnicodeString& name, const QarUnicodeString& comment,
                                          const QarUnicodeString& path, int verticalColumns, int inModel) override;
    QarIZebSheet_var CreateSheet(const QarUnicodeString& path, int kind) override;
    // Those of the container, which enter and leave it themselves. Never null.
    QarListValQarBaseUnknown_var* GetListOfDesignTables() { return &designTables_; }

    // Parameters and sets

    // Null without value.
    QarIZebParm_var CreateParameter(const QarUnicodeString& name, const QarIZebInst_var& value,
                                    QarZeb::Boolean unusedFlag) override;
    QarIList_var CreateList(const QarUnicodeString& name) override;
    QarIParmPublisher_var CreateRelationSet(const QarUnicodeString& name) override;
    QarIParmPublisher_var CreateParameterSet(const QarUnicodeString& name) override;
    QarIParmPublisher_var CreateOptimizationSet() override;

    // Scripts

    // With the subroutine "main", which has these arguments and statements. The text ends with "End Sub".
    QarIZebFunction_var CreateJuxMacro(const QarUnicodeString& arguments, const QarUnicodeString& text) override;
    // One that does nothing yet.
    QarISpecObject_var CreateJuxMacro() override { return CreateJuxMacro("", "\nEnd Sub"); }

    // Actions and reactions

    // The body also names the arguments of the signature.
    QarIZebRelation_var CreateAction(const QarUnicodeString& name, const QarUnicodeString& comment,
                                     const QarUnicodeString& unused, const QarIZebSignature_var& signature,
                                     QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                     const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) override;
    // From a text that was read already. Methods are actions with a start-up of their own.
    QarIZebRelation_var CreateAction(const QarUnicodeString& name, const QarUnicodeString& comment,
                                     const QarIZebSignature_var& signature, const QarZebParsedBody& text,
                                     const QarISpecObject_var& startup = NULL_var);
    // An active one without event, sources and action.
    QarISpecObject_var CreateReaction() override;

    // Methods and loops

    // A program as that of an action.
    QarIZebRelation_var CreateMethod(const QarUnicodeString& name, const QarUnicodeString& comment,
                                     const QarUnicodeString& unused, const QarIZebSignature_var& signature,
                                     QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                     const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named);
    QarIZebExpression_var CreateInteractiveFunction(const QarUnicodeString& name) override;
    // The loop has no name, whichever is given. Null as long as no product brings loops.
    static QarILoop_var CreateGenerativeLoop(QarIContainer_var& container, const QarUnicodeString& name);

    // From a text that was read already. One that doesn't parse gives a relation without text; a law keeps it. Without
    // start-up, that of the text's kind.
    QarIZebRelationExp_var CreateRelation(const QarUnicodeString& name, const QarUnicodeString& comment,
                                          QarZebParsedBody text, const QarISpecObject_var& startup = NULL_var);
    // What all relations with an expression have in common. The start-up tells their kind.
    QarIZebRelationExp_var CreateRelation(const QarISpecObject_var& startup, const QarUnicodeString& name,
                                          const QarUnicodeString& comment, const QarIZebExpression_var& expression,
                                          QarListValQarBaseUnknown_var& parameters, QarZeb::Boolean synchronous);
    QarIZebRelationExp_var CreateInactiveRelation(const QarISpecObject_var& startup, const QarUnicodeString& name,
                                                  const QarUnicodeString& comment,
                                                  const QarIZebExpression_var& expression,
                                                  QarListValQarBaseUnknown_var& parameters,
                                                  QarZeb::Boolean synchronous);

  private:
    // Raises an error once its document is closed.
    QarIContainer_var GetContainer() const;

    // From a text that is still to be parsed. The output is what a formula computes, else null.
    QarIZebRelationExp_var CreateFromText(const QarIZebType_var& type, const QarUnicodeString& name,
                                          const QarUnicodeString& comment, const QarIZebParm_var& output,
                                          QarZebMajordomeParm& names, const QarUnicodeString& body,
                                          const QarZeb::Boolean& named);

    QarISpecObject_var Instanciate(const char* lateType, const QarUnicodeString& name) const;
    // A relation that nobody holds yet. An empty name, or the one that it would get by itself, becomes the automatic
    // name in the user's language.
    QarISpecObject_var InstanciateNamed(const QarISpecObject_var& startup, const QarUnicodeString& name) const;

    QarListValQarBaseUnknown_var designTables_;
};
