/*
 * Runs a text on the items of a list, for the methods Compute and Apply. The text is compiled once
 * for a call and then run with one item after the other. QarZebCompute picks an operation that
 * suits the type of its target, joins the values that the text gives and puts the total into the
 * target; QarZebApply runs the text for its effects alone. Errors are raised in the context of the
 * call, and some of them let the loop go on with the next item.
 */
#include "QarZebListComputations.h"

#include "QarDuvEvaluationError.h"
#include "QarDuvList.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebCompiledText.h"
#include "QarZebExprServices.h"
#include "QarZebMaySet.h"
#include "QarZebOperatorUnits.h"
#include "QarZebTextOperations.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace
{
// wayOut is put behind the message, for a hint such as the type that was probably meant.
void Raise(const char* key, std::initializer_list<QarUnicodeString> parameters, const QarZebEvalContext* context,
           const QarUnicodeString& wayOut = "")
{
    QarDuvEvaluationError::RaiseInContext(
        QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName, key, parameters) + wayOut,
        context);
}

// Compute

struct Operation {
    const char *name, *label; // the label is for messages
    double (*join)(double total, double value);
};

// The addition has to stay first, since FindOperation allows texts the first entry and no other.
// Of a number and a NaN, fmin and fmax return the number.
constexpr Operation Operations[] = {
    {"+", "the addition", [](double total, double value) { return total + value; }},
    {"min", "the minimum", [](double total, double value) { return std::fmin(total, value); }},
    {"max", "the maximum", [](double total, double value) { return std::fmax(total, value); }},
};

// Numbers and quantities have all operations, texts are only joined. Null after an error.
const Operation* FindOperation(const QarUnicodeString& name, const QarIZebType_var& type,
                               const QarZebEvalContext* context)
{
    // By the base type, quantities such as a length count as numbers too.
    const bool isText = type->IsaString(), isNumber = type->BaseType() == QarParmDictionary::RealType;
    const auto* operation = std::ranges::find(Operations, name, &Operation::name);
    if (!isText && !isNumber)
        Raise("BadReturnedTypeInCompute", {type->Name()}, context);
    else if (operation == std::end(Operations))
        Raise("BadOperatorInCompute", {name}, context);
    else if (isText && operation != Operations)
        Raise("BadOperatorInComputeForString", {name}, context);
    else
        return operation;
    return nullptr;
}

// An item without value adds nothing, which the user has to know.
bool HasValue(const QarIZebParm_var& value, const QarUnicodeString& text, const QarZebEvalContext* context)
{
    if (value && value->IsSet()) return true;
    QarDuvEvalUnsetError(context, QarGetNlsString("QarParamKernel", "UnsetParameter", {text})).Throw();
    return false;
}

// A call uses one of the two, by the type of its target; the other keeps its initial value.
struct Total {
    double number = 0;
    QarUnicodeString text;
};

// Joins the values that the text gives for the items. Items without value are left out. Gives 0 and an empty text when
// the list is empty or the text can't be used; nothing when no item has a value, when their units don't fit, or when
// the text gets too long.
std::optional<Total> Compute(const Operation& operation, const QarIZebParm_var& target,
                             const QarListValQarBaseUnknown_var& items, const QarUnicodeString& typeName,
                             const QarUnicodeString& text, const QarZebEvalContext* context)
{
    // Returned from before the loop, the empty Total ends the call with 0 or an empty text. Inside
    // the loop it is dropped, and the next item follows.
    const auto raise = [&](const char* key, std::initializer_list<QarUnicodeString> parameters,
                           const QarUnicodeString& wayOut = "") {
        Raise(key, parameters, context, wayOut);
        return Total();
    };
    const bool isText = target->Type()->IsaString();
    const QarIZebType_var& valueType = isText ? QarParmDictionary::StringType : QarParmDictionary::RealType;
    // Without a type name the items themselves are taken to be texts or numbers, whichever the
    // target is.
    const QarIType_var type = typeName.GetLengthInChar() ? QarParmDictionary::FindType(typeName) : valueType;
    if (!items.Size()) return raise("ListEmpty", {});
    if (!type) return raise("ErrorInComputeWrongType", {operation.label, typeName}, QarZebTellMeantType(typeName));
    const QarZebCompiledText expression(QarZebCompiledText::Expression, type, valueType, text);
    if (!expression.Evaluator()) {
        const QarUnicodeString message =
            QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName,
                            "ErrorInComputeCanNotBeEvaluated", {operation.label});
        QarDuvEvaluationError::RaiseInContext(message + "\n" + expression.Error(), context);
        return Total();
    }

    // Stays without value until an item gives one. That tells a list whose items all lack a value
    // from a total of 0.
    std::optional<Total> total;
    for (int i = 1; i <= items.Size(); ++i) {
        if (!items[i] || items[i]->IsNull()) {
            raise("ListItemNULL", {QarNumberText(i)});
        } else if (!QarZebExprServices::IsaKindOfObject(items[i], type)) {
            raise("ErrorInComputeWrongTypeInItems", {operation.label, QarNumberText(i), type->Name()});
        } else if (expression.RunOn(QarZebExprServices::AsParameter(items[i]), NULL_var, context)) {
            const QarIZebParm_var value = expression.Evaluator()->Result();
            if (!HasValue(value, text, context)) continue;
            // One value whose unit doesn't fit gives up the whole total, also what was joined
            // before it.
            if (!QarZebTakesUnit(target, value, context)) return std::nullopt;
            const QarIZebInst_var given = value->Value();
            const bool isFirst = !total;
            // The first value becomes the total instead of being joined to the initial 0. For 3
            // and 5, "min" gives 3 this way, where a start from 0 would give 0.
            if (isFirst) total.emplace();
            if (isText)
                total->text += given->AsString();
            else
                total->number = isFirst ? given->AsReal() : operation.join(total->number, given->AsReal());
            // Checked after each joined value, so a growing text stops at the item that makes it
            // too long. For numbers the text stays empty.
            if (QarZebIsTooLong(total->text.Units(), context)) return std::nullopt;
        }
    }
    return total;
}
} // namespace

void QarZebCompute(QarListValQarBaseUnknown_var* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const QarZebArguments arguments(list);
    const QarIZebParm_var target = arguments.Parameter(5);
    // The target needs no value yet, so it is taken out of a copy before the arguments are
    // checked. The list of the call keeps all five.
    QarListValQarBaseUnknown_var given = *list;
    given.RemovePosition(5);
    if (QarDuvEvalUnsetError::Generate(&given, context, "Compute")) return;
    const Operation* operation = FindOperation(arguments.Text(2), target->Type(), context);
    if (!operation || !QarZebMaySet(target, context)) return;
    // An empty text is replaced by "x" below, the item itself: "+" on the numbers 2 and 3 then
    // gives 5.
    const QarUnicodeString text = arguments.Text(4);
    const std::optional<Total> total = Compute(*operation, target, arguments.Items(1), arguments.Text(3),
                                               text.GetLengthInChar() ? text : "x", context);
    // A target without value shows that there is no total, while a text that can't be used leaves
    // 0 or an empty text.
    if (!total)
        target->Unset();
    else if (target->Type()->IsaString())
        target->Valuate(total->text);
    else
        target->Valuate(total->number);
}

void QarZebApply(QarListValQarBaseUnknown_var* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, "Apply")) return;
    const QarZebArguments arguments(list);
    if (const QarIList_var given = arguments.Object(1))
        if (auto* stored = QarCast<QarDuvList>(given->GetImpl())) stored->KeepOwnItems(); // the text may change them
    const QarListValQarBaseUnknown_var items = arguments.Items(1);
    const QarUnicodeString typeName = arguments.Text(2), text = arguments.Text(3);
    if (!items.Size()) return Raise("ListEmpty", {}, context);
    // An empty text does nothing and is no error, but an empty list has been told before.
    if (!text.GetLengthInChar()) return;
    // Shows the user the text itself, with the cause on the line below.
    const auto refuse = [&](const QarUnicodeString& cause) {
        QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName,
                                              "ErrorInApplyAccess", {text + "\n" + cause}, context);
    };
    const QarIType_var type = QarParmDictionary::FindType(typeName);
    if (!type)
        return refuse(QarGetNlsString("QarJuxParseErrors", "QarZebNonExistingType", {typeName}) +
                      QarZebTellMeantType(typeName));
    // A program is run for what it does, so it gets no type of value, unlike the expression in
    // Compute.
    const QarZebCompiledText program(QarZebCompiledText::Program, type, NULL_var, text);
    if (!program.Evaluator()) return refuse(program.Error());
    // An item that is null is told and passed over, while one of another type ends the loop
    // without an error. If the third of five items has another type, the text has run on the first
    // two, and what it did to them stays.
    for (int i = 1; i <= items.Size(); ++i) {
        if (!items[i] || items[i]->IsNull())
            Raise("ListItemNULL", {QarNumberText(i)}, context);
        else if (QarZebExprServices::IsaKindOfObject(items[i], type))
            program.RunOn(QarZebExprServices::AsParameter(items[i]), NULL_var, context);
        else
            return;
    }
}
