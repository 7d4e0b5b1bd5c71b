#pragma once

#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebExpression.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"

// What the factory of a container can't make yet: each of these gives null. A creator that comes is written in
// QarZebRelationFactory and leaves this list, and the class goes with the last.
class QarZebMissingCreators : public virtual QarIZebRelationFactory
{
  public:
#define QAR_MISSING(Result, Operation, Arguments)                                                                      \
    Result Operation Arguments override { return NULL_var; }

    using Text = QarUnicodeString;
    using Parameters = QarListValQarBaseUnknown_var;
    using Flag = QarZeb::Boolean;

    QAR_MISSING(QarIZebRelation_var, CreateAction,
                (const Text&, const Text&, const Text&, const QarIZebSignature_var&, Parameters*, const Text&,
                 const QarIParmPublisher_var&, const Flag&))
    QAR_MISSING(QarISpecObject_var, CreateReaction, ())

#undef QAR_MISSING
};
