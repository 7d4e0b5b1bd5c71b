/*
 * Gives a relation factory fallback answers for operations of its interface that it doesn't carry
 * out. Calls end in one of three ways: the creators built with the macro return null,
 * CreateEquality does nothing, and CreateDesignTable and CreateSheet raise an error through
 * Refuse. A caller therefore has to test the result of the first group, while the last group
 * doesn't return to it. The class keeps no state, so the order of calls doesn't matter. It
 * inherits the interface virtually, so a factory that combines it with other classes deriving
 * virtually from that interface still has one shared base.
 */
#pragma once

#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebExpression.h"
#include "QarIZebFunction.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarZebRaiseExc.h"

// What the factory of a container can't make yet: each of these gives null. A creator that comes is written in
// QarZebRelationFactory and leaves this list, and the class goes with the last.
class QarZebMissingCreators : public virtual QarIZebRelationFactory
{
  public:
// Arguments is written with its own parentheses, which keep the commas between the parameter types
// from splitting it into several macro arguments. The parameters stay unnamed because the body
// doesn't use them. NULL_var has to convert to the Result given.
#define QAR_MISSING(Result, Operation, Arguments)                                                                      \
    Result Operation Arguments override { return NULL_var; }

    using Text = QarUnicodeString;
    using Parameters = QarListValQarBaseUnknown_var;
    using Flag = QarZeb::Boolean;

    // Since the macro adds override, an entry must repeat the signature of the interface exactly,
    // or it won't compile. That includes small differences, such as Flag by value in
    // CreateRelation but by const reference in CreateProgram. CreateProgram and CreateJuxMacro
    // each stand here twice as overloads, so taking out one entry leaves the other in force.
    QAR_MISSING(QarIZebExpression_var, CreateOptConstraint, (const Text&, const Text&, const Text&, const Text&))
    QAR_MISSING(QarIZebExpression_var, CreateConstraint, (const Text&, const Text&, const Text&, const Text&))
    QAR_MISSING(QarIZebRelation_var, CreateProgram,
                (const Text&, const Text&, const Text&, Parameters*, const Text&, const QarIParmPublisher_var&,
                 const Flag&))
    QAR_MISSING(QarIZebExpression_var, CreateProgram, (const Text&, const Text&, const Text&, const Text&))
    QAR_MISSING(QarIZebExpression_var, CreateFunctionalExpression, (const Text&, const Text&, const Text&, const Text&))
    QAR_MISSING(QarIZebRelationExp_var, CreateRelation,
                (const Text&, const Text&, const Text&, Parameters*, const QarIZebType_var&,
                 const QarIZebExpression_var&, Flag, Flag))
    QAR_MISSING(QarIZebRelation_var, CreateFormula,
                (const Text&, const Text&, const Text&, const QarIZebParm_var&, Parameters*, const Text&,
                 const QarIParmPublisher_var&, const Flag&))
    QAR_MISSING(QarIZebRelation_var, CreateCheck,
                (const Text&, const Text&, const Text&, Parameters*, const Text&, const QarIParmPublisher_var&,
                 const Flag&))
    QAR_MISSING(QarIZebRelation_var, CreateEquivalentDimensions, (const Text&, const Text&, const Text&))
    QAR_MISSING(QarIZebRelation_var, CreateSymetricalRelation,
                (const Text&, const Text&, const Text&, const QarIZebParm_var&, const QarIZebParm_var&, double, double))
    QAR_MISSING(QarIZebRelation_var, CreateOptimizationConstraint,
                (const Text&, const Text&, double, int, Parameters*, const Text&, const QarIParmPublisher_var&,
                 const Flag&))
    QAR_MISSING(QarIZebRelation_var, CreateLaw,
                (const Text&, const Text&, const Text&, Parameters*, Parameters*, const Text&,
                 const QarIParmPublisher_var&, const Flag&))
    QAR_MISSING(QarIZebRelation_var, Copy, (const QarIZebRelation_var&))
    QAR_MISSING(QarIZebFunction_var, CreateJuxMacro, (const Text&, const Text&))
    QAR_MISSING(QarISpecObject_var, CreateJuxMacro, ())
    QAR_MISSING(QarIList_var, CreateList, (const Text&))
    QAR_MISSING(QarIZebRelation_var, CreateAction,
                (const Text&, const Text&, const Text&, const QarIZebSignature_var&, Parameters*, const Text&,
                 const QarIParmPublisher_var&, const Flag&))
    QAR_MISSING(QarISpecObject_var, CreateReaction, ())
    QAR_MISSING(QarIZebExpression_var, CopyExpression, (const QarIZebExpression_var&))

#undef QAR_MISSING

    void CreateEquality(const QarIZebParm_var&, const QarIZebParm_var&) override {}

    // These raise the not-yet-implemented error, since what they make has no interface yet.
    QarIDesignTable_var CreateDesignTable(const Text&, const Text&, const Text&, int, int) override { Refuse(); }
    QarIZebSheet_var CreateSheet(const Text&, int) override { Refuse(); }

  private:
    // Being noreturn, this lets functions with a result end in a call to it without a return
    // statement. It must not come back to them: returning from a noreturn function is undefined
    // behaviour.
    [[noreturn]] static void Refuse()
    {
        // Has to come before the raise, because nothing after the raise is reached.
        QarZebRaiseExc::Locate();
        QarZebRaiseExc::RaiseNotYetImplemented();
    }
};
