/*
 * Supports swapping a parameter in a relation: one method tells whether a new parameter fits where
 * the old one is used, the other puts a placeholder in its place.
 */
#include "QarIList.h"
#include "QarIZebRelationExp.h"
#include "QarIZebSignature.h"
#include "QarJuxServices.h"
#include "QarZebPlaceholder.h"
#include "QarZebRelation.h"

// What takes the place of a parameter in a relation.

int QarJuxServices::CheckExpressionForReplace(const QarIZebRelationExp_var& relation,
                                              const QarIZebParm_var& newParameter, const QarIZebParm_var& oldParameter)
{
    const QarIZebSignature_var signature = relation ? relation->Signature() : QarIZebSignature_var();
    const QarZebRelation_var implementation = relation;
    if (!signature || !implementation || !newParameter || !oldParameter) return 0;
    if (implementation->HasFeaturesInside()) implementation->EmptyLists();
    const QarBaseUnknown_var oldObject = QarZebExprServices::ObjectIn(oldParameter);
    int input = 0, output = 0;
    // The relation keeps its inputs and outputs in separate lists, so each has its own counter.
    // For the modes In, Out, In the third argument is bound to input 2. An argument that is both
    // advances both counters, and the output is the one compared.
    for (const QarIZebArg_var argument : *signature->Prototype()) {
        QarIZebParm_var bound;
        const auto bind = [&](const QarListValQarBaseUnknown_var& parameters, int& place) {
            if (place < parameters.Size()) bound = parameters[++place];
        };
        if (argument->GetMode() & QarIZebArg::In) bind(*implementation->InParameters(), input);
        if (argument->GetMode() & QarIZebArg::Out) bind(*implementation->OutParameters(), output);
        // Two parameters also match when the same object lies behind them. The first match
        // decides; without one the answer is 0.
        if (bound && (bound == oldParameter || (oldObject && QarZebExprServices::ObjectIn(bound) == oldObject)))
            return newParameter->Type()->IsaKindOf(argument->Type());
    }
    return 0;
}

QarIZebParm_var QarJuxServices::CreateCloneForRelation(const QarIZebRelation_var& relation,
                                                       const QarIZebParm_var& parameter)
{
    const QarIZebParm_var clone = QarZebMakeFixedPlaceholder(relation, parameter);
    if (clone) QarZebPutPlaceholder(relation, parameter, clone);
    return clone;
}
