#include "QarDuvEvaluationError.h"
#include "QarParmDictionary.h"
#include "QarZebBuiltins.h"
#include "QarZebContext.h"
#include "QarZebSearchFunctions.h"

#include <algorithm>

namespace
{
template <std::size_t Size>
struct FunctionName {
    constexpr FunctionName(const char (&name)[Size]) { std::ranges::copy(name, text); }
    char text[Size] = {};
};

// Stands for a function that has no body yet.
template <FunctionName name>
void IsMissing(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const QarUnicodeString quoted = QarUnicodeString("\"") + name.text + "\"";
    QarDuvEvaluationError::RaiseInContext("The function " + quoted + " of lists is not available yet.", context);
}
} // namespace

void QarZebAddListFunctions()
{
    constexpr auto Function = QarIZebSignature::FunctionMode, Method = QarIZebSignature::MethodMode,
                   Operator = QarIZebSignature::OperatorMode;
    const QarIZebType_var &integer = QarParmDictionary::IntegerType, &text = QarParmDictionary::StringType,
                          &list = QarParmDictionary::ListType, &nothing = QarParmDictionary::VoidType,
                          &object = QarZebContext::ObjectType, &any = QarZebContext::UndefinedType;
    const QarZebBuiltinArgument self{"List", list}, item{"Object", object}, index{"Index", integer}, type{"Type", text},
        typeOutput{"TypeOutput", text}, expression{"Expression", text};

    QarZebAddBuiltins(
        "QarPackageMethodList",
        {
            {"+", Operator, {{"List1", list}, {"List2", list}}, list, &IsMissing<"+">},
            {"Size", Method, {self}, integer, &IsMissing<"Size">},
            {"AddItem", Method, {self, item, index}, nothing, &IsMissing<"AddItem">, ObjectQuality},
            {"InsertItem", Method, {self, item, index}, nothing, &IsMissing<"InsertItem">, ObjectQuality},
            {"Append", Method, {self, item}, nothing, &IsMissing<"Append">, ObjectQuality},
            {"SetItem", Method, {self, item, index}, nothing, &IsMissing<"SetItem">, ObjectQuality},
            {"RemoveItem", Method, {self, index}, nothing, &IsMissing<"RemoveItem">, ObjectQuality},
            {"RemoveAll", Method, {self}, nothing, &IsMissing<"RemoveAll">, ObjectQuality},
            {"RemoveDuplicates", Method, {self}, nothing, &IsMissing<"RemoveDuplicates">, ObjectQuality},
            {"GetItem", Method, {self, index}, any, &IsMissing<"GetItem">},
            {"ReorderItem",
             Method,
             {self, {"Current", integer}, {"Target", integer}},
             any,
             &IsMissing<"ReorderItem">,
             ObjectQuality},
            {"Copy", Function, {self}, list, &IsMissing<"Copy">, MakesListQuality},
            {"List",
             Function,
             {{"Next", object}},
             list,
             &IsMissing<"List">,
             MakesListQuality,
             QarZebNativeBuiltin::RepeatsLast},
            {"Sum", Method, {self}, QarParmDictionary::RealType, &IsMissing<"Sum">},
            {"IndexOf", Method, {self, {"Element", object}, {"StartIndex", integer}}, integer, &IsMissing<"IndexOf">},
            {"Compute",
             Method,
             {self, {"Operation", text}, type, expression, {"Result", any, QarIZebArg::Out}},
             nothing,
             &IsMissing<"Compute">,
             ObjectQuality},
            {"Apply", Method, {self, type, expression}, nothing, &IsMissing<"Apply">, ObjectQuality},
            {"Filter", Method, {self, type, {"Condition", text}}, list, &QarZebFilter, ObjectQuality},
            {"Extract", Method, {self, type, typeOutput, expression}, list, &IsMissing<"Extract">, ObjectQuality},
            {"Sort",
             Method,
             {self, {"Operator", text}, type, typeOutput, expression},
             list,
             &IsMissing<"Sort">,
             ObjectQuality},
        });
}
