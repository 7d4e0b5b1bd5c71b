#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// For what a text sets by other ways than its own outputs: those of an action, parameters behind pointers and
// attributes, lists that it edits. False, with an error, when something else computes the parameter. Null may be set.
bool QarZebMaySet(const QarIZebParm_var& parameter, const QarZebEvalContext* context);
// The same for an attribute of an object. True for a read-only one: the object itself refuses the value and tells why.
bool QarZebMaySetAttribute(const QarIZebParm_var& attribute, const QarZebEvalContext* context);
