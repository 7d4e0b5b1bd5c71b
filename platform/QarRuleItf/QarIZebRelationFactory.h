#pragma once

#include "QarKnowledgeInterfaces.h"

// Makes every knowledge object from its texts, and starts and ends the engine. Every container of features answers it,
// and the kernel's volatile factory, which makes only expressions and lists.
//
// `candidates`: the parameters that the body may use; QarParmDictionary::VisibleParms lists all. For an object, such as
// a law, it is what CreateObjectReference of the volatile QarIZebParmFactory gives. `named`: True when it names them by
// their names, False for a1, a2 and so on. With True a body that doesn't parse still gives a relation, with False null;
// the QarErrorScope around the call knows why (QarZebParseException), and nobody shows it. `unused` is a text that
// nobody reads.
//
// Delete a relation whose body didn't parse: as a formula, it still keeps others from computing its output. IsBroken
// tells it, or the empty Body of a rule. Whether the units fit, only QarIZebRelationExp::CheckMagnitude tells.
//
// What is made works at once, but has no place yet: QarIParmPublisher::Append gives it one. It stays in the document
// until QarDelete, whoever holds it.
class QarIZebRelationFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebRelationFactory)

    virtual QarIZebExpression_var CreateOptConstraint(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                      const QarUnicodeString& declaration,
                                                      const QarUnicodeString& body) = 0;
    // A check's expression.
    virtual QarIZebExpression_var CreateConstraint(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                   const QarUnicodeString& declaration,
                                                   const QarUnicodeString& body) = 0;
    // A rule.
    virtual QarIZebRelation_var CreateProgram(const QarUnicodeString& name, const QarUnicodeString& comment,
                                              const QarUnicodeString& unused, QarListValQarBaseUnknown_var* candidates,
                                              const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                                              const QarZeb::Boolean& named) = 0;
    virtual QarIZebExpression_var CreateProgram(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                const QarUnicodeString& declaration, const QarUnicodeString& body) = 0;
    // A formula's expression.
    virtual QarIZebExpression_var CreateFunctionalExpression(const QarUnicodeString& name,
                                                             const QarUnicodeString& comment,
                                                             const QarUnicodeString& declaration,
                                                             const QarUnicodeString& body) = 0;
    virtual QarIZebRelationExp_var CreateRelation(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                  const QarUnicodeString& unused,
                                                  QarListValQarBaseUnknown_var* parameters, const QarIZebType_var& kind,
                                                  const QarIZebExpression_var& expression, QarZeb::Boolean synchronous,
                                                  QarZeb::Boolean update) = 0;
    virtual QarIZebParm_var CreateParameter(const QarUnicodeString& name, const QarIZebInst_var& value,
                                            QarZeb::Boolean unusedFlag) = 0;
    virtual QarIParmPublisher_var CreateRelationSet(const QarUnicodeString& name) = 0;
    virtual QarIParmPublisher_var CreateParameterSet(const QarUnicodeString& name) = 0;
    virtual QarIParmPublisher_var CreateOptimizationSet() = 0;
    virtual QarIZebRelation_var CreateFormula(const QarUnicodeString& name, const QarUnicodeString& comment,
                                              const QarUnicodeString& unused, const QarIZebParm_var& output,
                                              QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                              const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) = 0;
    virtual QarIZebRelation_var CreateCheck(const QarUnicodeString& name, const QarUnicodeString& comment,
                                            const QarUnicodeString& unused, QarListValQarBaseUnknown_var* candidates,
                                            const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                                            const QarZeb::Boolean& named) = 0;
    virtual QarIZebRelation_var CreateEquivalentDimensions(const QarUnicodeString& name,
                                                           const QarUnicodeString& comment,
                                                           const QarUnicodeString& unused) = 0;
    virtual QarIZebRelation_var CreateSymetricalRelation(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                         const QarUnicodeString& unused, const QarIZebParm_var& input,
                                                         const QarIZebParm_var& output, double coefficient,
                                                         double offset) = 0;
    // Null on failure.
    virtual QarIDesignTable_var CreateDesignTable(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                  const QarUnicodeString& path, int verticalColumns, int inModel) = 0;
    // Path may be empty. 0 by the file, 1 Excel, 2 text, 3 Lotus, 4 in the model. Null on failure.
    virtual QarIZebSheet_var CreateSheet(const QarUnicodeString& path, int kind) = 0;
    virtual QarIZebRelation_var
    CreateOptimizationConstraint(const QarUnicodeString& name, const QarUnicodeString& comment, double precision,
                                 int priority, QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                 const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) = 0;
    // Both lists may be null.
    virtual QarIZebRelation_var CreateLaw(const QarUnicodeString& name, const QarUnicodeString& comment,
                                          const QarUnicodeString& unused, QarListValQarBaseUnknown_var* candidates,
                                          QarListValQarBaseUnknown_var* formalParameters, const QarUnicodeString& body,
                                          const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) = 0;
    // Null on failure.
    virtual QarIZebRelation_var Copy(const QarIZebRelation_var& relation) = 0;
    // Starts the engine. The host calls it once, before the first knowledge object.
    virtual void Init() = 0;
    virtual void End() = 0;
    virtual QarIZebFunction_var CreateJuxMacro(const QarUnicodeString& arguments, const QarUnicodeString& script) = 0;
    virtual QarISpecObject_var CreateJuxMacro() = 0;
    virtual void CreateEquality(const QarIZebParm_var& output, const QarIZebParm_var& input) = 0;
    virtual QarIList_var CreateList(const QarUnicodeString& name) = 0;
    // Without signature it never runs, nor does a reaction with it. QarIJuxAction::ModifyAction reads one from a text.
    virtual QarIZebRelation_var CreateAction(const QarUnicodeString& name, const QarUnicodeString& comment,
                                             const QarUnicodeString& unused, const QarIZebSignature_var& signature,
                                             QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                             const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) = 0;
    virtual QarISpecObject_var CreateReaction() = 0;
    // Null for null.
    virtual QarIZebExpression_var CopyExpression(const QarIZebExpression_var& expression) = 0;
};
