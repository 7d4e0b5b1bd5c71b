/*
 * Declares two methods of pointers: one makes a pointer lead to another object, the other sets the
 * value of the parameter a pointer leads to. Both read their operands through QarZebArguments and
 * do nothing when one they need is missing. Finding an object by path is left to PathAccess, and
 * the check of units to QarZebTakesUnit.
 */
#include "QarZebBuiltins.h"

#include "QarIParmPublisher.h"
#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebMaySet.h"
#include "QarZebOperatorUnits.h"
#include "QarZebSearchFunctions.h"

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

// Lets the pointer lead to the object of another pointer, or to what lies at a path. It stays when nothing lies there.
void ValuatePointer(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext*)
{
    const QarZebArguments arguments(list);
    const QarIZebParm_var pointer = arguments.Parameter(1), start = arguments.Parameter(2);
    const QarBaseUnknown_var held = arguments.Object(2);
    const QarUnicodeString path = arguments.Text(3);
    if (!pointer || !start) return;
    // Without a path, a pointer as start is copied, and this happens even when it leads to
    // nothing: the first pointer is then given null too.
    if (!path.GetLengthInChar() && QarZebExprServices::IsPointer(start->Type())) return pointer->ValuateObject(held);
    const QarIParmPublisher_var publisher = held;
    // The path begins at the object that the start holds if that one has children to search, else
    // at the start parameter itself. With an empty path PathAccess returns that beginning
    // unchanged.
    const QarBaseUnknown_var found = PathAccess(publisher ? held : QarBaseUnknown_var(start), path, arguments.Text(4));
    if (found) pointer->ValuateObject(found);
}

// Assigns the value to the parameter to which the pointer leads.
void SetValue(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const QarZebArguments arguments(list);
    const QarIZebParm_var pointed = arguments.Object(1), value = arguments.Parameter(2);
    // Whether the parameter may be set at all is decided before units are compared, so a forbidden
    // target raises no error about units.
    if (!pointed || !value || !QarZebMaySet(pointed, context)) return;
    if (QarZebTakesUnit(pointed, value, context)) pointed->Valuate(value->Value());
}
} // namespace

void QarZebAddPointerFunctions()
{
    constexpr auto Method = QarIZebSignature::MethodMode;
    const QarIZebType_var &text = QarParmDictionary::StringType, &nothing = QarParmDictionary::VoidType;
    const QarZebBuiltinArgument pointer{"iThis", QarZebExprServices::PointerType},
        valuePointer{"iThis", QarZebExprServices::ValuePointerType}, start{"iStartObject", QarZebContext::ObjectType},
        path{"iBind", text}, type{"type", text}, value{"Value", QarZebContext::AtomType};
    QarZebAddBuiltins("QarPackageMethodPointer",
                      {{"ValuatePointer", Method, {pointer, start, path, type}, nothing, &ValuatePointer},
                       {"SetValue", Method, {valuePointer, value}, nothing, &SetValue}});
}
