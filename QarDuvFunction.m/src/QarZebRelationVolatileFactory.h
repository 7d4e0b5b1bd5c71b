/*
 * Declares a factory that serves two interfaces, one for expressions and one for relations, and
 * does real work in five operations. The remaining overrides come from a macro and do nothing but
 * raise, so a caller that holds either interface learns of an unsupported operation by an error
 * and not by a null result. To support one of them, its macro line is replaced by a normal
 * declaration and a body in the source file.
 */
#pragma once

#include "QarCallbackManager.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarZebRaiseExc.h"

// The engine's half of the kernel's volatile factory that makes lists and expressions in memory. Everything that lives
// in a document raises the not-yet-implemented error; the factory of a container makes it.
class QarZebRelationVolatileFactory : public QarEventSubscriber,
                                      public virtual QarIZebExpressionFactory,
                                      public virtual QarIZebRelationFactory
{
    // Names the same base and interfaces as the class head, so the two have to change together.
    QAR_CLASS(QarZebRelationVolatileFactory, QarEventSubscriber, QarIZebExpressionFactory, QarIZebRelationFactory)
  public:
    QarIList_var CreateList(const QarUnicodeString& name) override;
    // The three text-based operations share one order of parameters: name, comment, declaration,
    // body. As all are strings, a caller that swaps two still compiles.
    QarIZebExpression_var CreateConstraint(const QarUnicodeString& name, const QarUnicodeString& comment,
                                           const QarUnicodeString& declaration, const QarUnicodeString& body) override;
    // This overload with four texts makes an expression. The longer one further down, with
    // parameters and a publisher, returns a relation and raises.
    QarIZebExpression_var CreateProgram(const QarUnicodeString& name, const QarUnicodeString& comment,
                                        const QarUnicodeString& declaration, const QarUnicodeString& body) override;
    QarIZebExpression_var CreateFunctionalExpression(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                     const QarUnicodeString& declaration,
                                                     const QarUnicodeString& body) override;
    // May return null, namely for an expression of a foreign class, so the result needs a test
    // before use.
    QarIZebExpression_var CopyExpression(const QarIZebExpression_var& expression) override;

// Arguments brings its own parentheses, which keeps the commas inside from splitting the macro
// call. The body needs no return, as the raise ends it. Because of override, a signature that no
// longer matches its interface fails to compile instead of adding an unrelated function.
#define QAR_NOT_HERE(Result, Operation, Arguments)                                                                     \
    Result Operation Arguments override { QarZebRaiseExc::RaiseNotYetImplemented(); }

    using Text = QarUnicodeString;
    using Parameters = QarListValQarBaseUnknown_var;
    using Flag = QarZeb::Boolean;

    // The parameters have no names because no body reads them. Their types must match the
    // interfaces to the letter: the flag comes by value in some operations and by const reference
    // in others.
    QAR_NOT_HERE(QarIZebExpression_var, CreateOptConstraint, (const Text&, const Text&, const Text&, const Text&))
    QAR_NOT_HERE(QarIZebRelation_var, CreateProgram,
                 (const Text&, const Text&, const Text&, Parameters*, const Text&, const QarIParmPublisher_var&,
                  const Flag&))
    QAR_NOT_HERE(QarIZebRelationExp_var, CreateRelation,
                 (const Text&, const Text&, const Text&, Parameters*, const QarIZebType_var&,
                  const QarIZebExpression_var&, Flag, Flag))
    QAR_NOT_HERE(QarIZebParm_var, CreateParameter, (const Text&, const QarIZebInst_var&, Flag))
    QAR_NOT_HERE(QarIParmPublisher_var, CreateRelationSet, (const Text&))
    QAR_NOT_HERE(QarIParmPublisher_var, CreateParameterSet, (const Text&))
    QAR_NOT_HERE(QarIParmPublisher_var, CreateOptimizationSet, ())
    QAR_NOT_HERE(QarIZebRelation_var, CreateFormula,
                 (const Text&, const Text&, const Text&, const QarIZebParm_var&, Parameters*, const Text&,
                  const QarIParmPublisher_var&, const Flag&))
    QAR_NOT_HERE(QarIZebRelation_var, CreateCheck,
                 (const Text&, const Text&, const Text&, Parameters*, const Text&, const QarIParmPublisher_var&,
                  const Flag&))
    QAR_NOT_HERE(QarIZebRelation_var, CreateEquivalentDimensions, (const Text&, const Text&, const Text&))
    QAR_NOT_HERE(QarIZebRelation_var, CreateSymetricalRelation,
                 (const Text&, const Text&, const Text&, const QarIZebParm_var&, const QarIZebParm_var&, double,
                  double))
    QAR_NOT_HERE(QarIDesignTable_var, CreateDesignTable, (const Text&, const Text&, const Text&, int, int))
    QAR_NOT_HERE(QarIZebSheet_var, CreateSheet, (const Text&, int))
    QAR_NOT_HERE(QarIZebRelation_var, CreateOptimizationConstraint,
                 (const Text&, const Text&, double, int, Parameters*, const Text&, const QarIParmPublisher_var&,
                  const Flag&))
    QAR_NOT_HERE(QarIZebRelation_var, CreateLaw,
                 (const Text&, const Text&, const Text&, Parameters*, Parameters*, const Text&,
                  const QarIParmPublisher_var&, const Flag&))
    QAR_NOT_HERE(QarIZebRelation_var, Copy, (const QarIZebRelation_var&))
    QAR_NOT_HERE(void, Init, ())
    QAR_NOT_HERE(void, End, ())
    QAR_NOT_HERE(QarIZebFunction_var, CreateJuxMacro, (const Text&, const Text&))
    QAR_NOT_HERE(QarISpecObject_var, CreateJuxMacro, ())
    QAR_NOT_HERE(void, CreateEquality, (const QarIZebParm_var&, const QarIZebParm_var&))
    QAR_NOT_HERE(QarIZebRelation_var, CreateAction,
                 (const Text&, const Text&, const Text&, const QarIZebSignature_var&, Parameters*, const Text&,
                  const QarIParmPublisher_var&, const Flag&))
    QAR_NOT_HERE(QarISpecObject_var, CreateReaction, ())

#undef QAR_NOT_HERE
};
