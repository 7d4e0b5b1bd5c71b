/*
 * Provides the built-in functions that convert values or tell their kind, as a table with the
 * name, the least and most arguments and the function. The conversions pass their argument to the
 * shared QarScriptTo functions. The questions look at the kind of the value, and IsEmpty and
 * IsNull first look through an object to the value it gives.
 */
#include "QarScriptArray.h"
#include "QarScriptFunctions.h"
#include "QarScriptValues.h"

#include <limits>

// Functions that convert a value, or ask what it is.
namespace
{
using Arguments = std::span<const any>;

// Has a name because two entries of the table use it.
any ToReal(Arguments arguments) { return QarScriptToReal(arguments[0]); }
any ToInteger(Arguments arguments) { return QarScriptToInteger(arguments[0]); }

// Parameters are asked for their value: one without any is empty. Other objects are just objects.
VARTYPE KindOf(const any& argument)
{
    any value;
    // If the object gives no value, its own kind counts, so IsEmpty and IsNull are false for it.
    const bool hasValue = argument->vt == VT_DISPATCH && SUCCEEDED(ReadVariant(*argument, value));
    return hasValue ? value->vt : argument->vt;
}

const char* NameOfArray(QarScriptType itemType)
{
    // Arrays that hold anything and arrays of objects are both named by the default.
    switch (itemType) {
    case QarScriptType::Integer:
        return "Integer()";
    case QarScriptType::Real:
        return "Double()";
    case QarScriptType::Text:
        return "String()";
    case QarScriptType::Truth:
        return "Boolean()";
    default:
        return "Variant()";
    }
}

// By the names of VB, whose integers are short ones where they can.
const char* NameOfType(const any& value)
{
    using Short = std::numeric_limits<short>;
    // 32767 is an "Integer" and 32768 a "Long", though both are stored alike. Arrays need their
    // own case, since they too are held in pdispVal and would end up as "Object". What reaches the
    // default must be an object, because pdispVal is read there.
    switch (value->vt) {
    case VT_EMPTY:
        return "Empty";
    case VT_NULL:
        return "Null";
    case VT_I4:
        return value->lVal >= Short::min() && value->lVal <= Short::max() ? "Integer" : "Long";
    case VT_I2:
        return "Integer";
    case VT_R8:
        return "Double";
    case VT_BSTR:
        return "String";
    case VT_BOOL:
        return "Boolean";
    case VT_ARRAY:
        return NameOfArray(QarScriptArray::In(value)->Type());
    default:
        return value->pdispVal ? "Object" : "Nothing";
    }
}

// IIf gets both values ready and only picks one, so a mistake in the other isn't avoided by the
// condition.
constexpr QarScriptBuiltin functions[] = {
    {"CStr", 1, 1, [](Arguments a) -> any { return QarScriptToText(a[0]); }},
    {"CDbl", 1, 1, &ToReal},
    {"CSng", 1, 1, &ToReal}, // with all digits: parameters would show what is lost
    {"CLng", 1, 1, &ToInteger},
    {"CInt", 1, 1, &ToInteger},
    {"CBool", 1, 1, [](Arguments a) -> any { return QarScriptIsTrue(a[0]); }},
    {"IIf", 3, 3, [](Arguments a) { return QarScriptIsTrue(a[0]) ? a[1] : a[2]; }},

    {"IsNumeric", 1, 1,
     [](Arguments a) -> any {
         // Needed only as a target: what counts is whether ReadVariant can make a number of the
         // value.
         double number = 0;
         return SUCCEEDED(ReadVariant(*a[0], number));
     },
     true},
    {"IsEmpty", 1, 1, [](Arguments a) -> any { return KindOf(a[0]) == VT_EMPTY; }, true},
    {"IsNull", 1, 1, [](Arguments a) -> any { return KindOf(a[0]) == VT_NULL; }, true},
    {"IsObject", 1, 1, [](Arguments a) -> any { return a[0]->vt == VT_DISPATCH; }, true},
    {"IsArray", 1, 1, [](Arguments a) -> any { return a[0]->vt == VT_ARRAY; }, true},
    {"TypeName", 1, 1, [](Arguments a) -> any { return NameOfType(a[0]); }, true},
};
} // namespace

// The table lasts as long as the program, so the span stays valid.
std::span<const QarScriptBuiltin> QarScriptConversions() { return functions; }
