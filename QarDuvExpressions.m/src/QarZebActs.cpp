/*
 * Decides whether a call does something besides giving a value, from the traits, notation and
 * result type of its prototype. The order of the tests matters, as the first that applies settles
 * it.
 */
#include "QarZebActs.h"

#include "QarParmDictionary.h"
#include "QarZebExprAttr.h"

bool QarZebActs(const QarZebFctExpr& call)
{
    // Comes first, so this trait outweighs an attribute that the call writes.
    if (call.Prototype()->Has(QarZebTrait::ChangesObject)) return false;
    if (QarZebExprAttr::WrittenBy(call)) return true;
    const QarIZebSignature::Mode notation = call.Prototype()->Notation();
    if (notation != QarIZebSignature::FunctionMode && notation != QarIZebSignature::MethodMode) return false;
    if (call.Prototype()->Has(QarZebTrait::Acts)) return true;
    return call.ValueType() == QarParmDictionary::VoidType &&
           !(call.Prototype()->Name() == "Compute"); // whose last argument gets it
}
