#pragma once

#include "QarIType.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"
#include "QarZebEvalContext.h"
#include "QarZebFunctions.h"

#include <type_traits>

// Attributes of objects, found by name while an expression runs.
namespace QarZebObjectAttributes
{
// Bodies of the methods of the same names. The object is the first argument, the attribute's name the second.
using Body = std::remove_pointer_t<QarZebEvaluationFunction>;
Body AttributeType, ListAttributeNames, HasAttribute;
Body GetAttributeInteger, GetAttributeReal, GetAttributeString, GetAttributeBoolean, GetAttributeObject;
Body SetAttributeInteger, SetAttributeReal, SetAttributeString, SetAttributeBoolean, SetAttributeDimension,
    SetAttributeObject;

// Errors of the context's relation. They return while an error scope is open.
void RaiseReadAttributeBadKind(const QarBaseUnknown_var& object, const QarUnicodeString& attribute,
                               const QarIZebType_var& expected, const QarIZebType_var& actual,
                               const QarZebEvalContext* context);
void RaiseInexistingAttribute(const QarBaseUnknown_var& object, const QarUnicodeString& attribute,
                              const QarZebEvalContext* context);
void RaiseSetValueOnParmWithFormula(const QarIZebParm_var& parameter, const QarZebEvalContext* context);
} // namespace QarZebObjectAttributes
