/*
 * Builds the constant NULL and finds a parameter's shown name: its own, else its object's alias.
 */
#include "QarZebParmSpec.h"

#include "QarIAlias.h"
#include "QarZebContext.h"

QarZebParmSpec::QarZebParmSpec(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean flag,
                               QarZeb::Boolean null)
    : QarZebParm(null ? QarZebContext::UndefinedType : type, name, flag, NULL_var, QarZeb::False)
{
    if (null) ValuateObject(NULL_var);
}

QarUnicodeString QarZebParmSpec::Name() const
{
    const bool hasOwnName = IsNamed() || InternalRole().GetLengthInChar();
    // Left empty when there is an own name, so that this case too ends in the base's Name.
    const QarUnicodeString name = hasOwnName ? QarUnicodeString() : QarAliasOf(AsObject());
    return name.GetLengthInChar() ? name : QarZebParm::Name();
}
