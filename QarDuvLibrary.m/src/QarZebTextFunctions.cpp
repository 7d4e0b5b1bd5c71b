/*
 * Holds the text functions and text methods of the language and registers both. A function takes a
 * list of arguments counted from 1 and a result parameter, and is registered from the braced list
 * at the end. A method takes a QarZebOperationCall and has a row in the table `methods`, which
 * serves the registration as well as QarZebTextMethods. Replaced and built texts reach the result
 * through QarZebGiveText, which bounds their length. ToDimension hands its quantity to the context
 * instead of to the call's result.
 */
#include "QarDuvEvaluationError.h"
#include "QarEnvironment.h"
#include "QarErrorScope.h"
#include "QarIList.h"
#include "QarIZebFunctionFactory.h"
#include "QarIZebParmFactory.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarPieces.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebContext.h"
#include "QarZebEvaluatorBase.h"
#include "QarZebFindSlip.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebOperation.h"
#include "QarZebScriptScreen.h"
#include "QarZebShowArgument.h"
#include "QarZebTextOperations.h"

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

QarUnicodeString Text(const Arguments* arguments, int i) { return QarZebArguments(arguments).Text(i); }

// Works on a local copy, so the replacement happens before anything reaches the result. The new
// text can be far longer than its sources, hence QarZebGiveText: past the limit it raises an error
// and doesn't valuate the result.
void ReplaceSubText(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarDuvEvalUnsetError::Generate(arguments, context, "ReplaceSubText");
    QarUnicodeString text = Text(arguments, 1);
    text.ReplaceSubString(Text(arguments, 2), Text(arguments, 3));
    QarZebGiveText(*result, text, context);
}

// Blanks around a piece don't count.
void SplitString(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarDuvEvalUnsetError::Generate(arguments, context, "SplitString");
    const QarIZebParmFactory_var factory = QarParmDictionary::GetVolatileFactory();
    const QarIZebParm_var pieces = factory->CreateList("ListOfObjects");
    // Another interface of the same object as `pieces`: what is added through `list` is in the
    // value handed over at the end.
    const QarIList_var list = pieces;
    for (const QarUnicodeString& piece : QarPieces(Text(arguments, 1), Text(arguments, 2))) {
        const QarUnicodeString text = piece.Strip(1, ' ');
        // Pieces that are empty or all blanks give no item. With the separator ";" the text "a;
        // ;b" gives two items, "a" and "b", so an item's position needn't be that of its piece.
        if (!text.GetLengthInChar()) continue;
        const QarIZebParm_var item = factory->CreateString(text, text);
        list->SetItem(0, item);
    }
    result->Valuate(pieces->Value());
}

void ToUpper(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarDuvEvalUnsetError::Generate(arguments, context, "ToUpper");
    QarUnicodeString text = Text(arguments, 1);
    text.ToUpper();
    result->Valuate(text);
}

void ToLower(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarDuvEvalUnsetError::Generate(arguments, context, "ToLower");
    QarUnicodeString text = Text(arguments, 1);
    text.ToLower();
    result->Valuate(text);
}

// The message's own parameters come from the arguments after catalog and key.
void BuildMessageNLS(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    // Without a context or without both catalog and key the result stays as it was.
    if (!context || arguments->Size() < 2) return;
    QarMsgCatalog catalog;
    catalog.LoadMsgCatalog(Text(arguments, 1).CastToCharPtr());
    const QarMessage message = catalog.GetCatalogMsg(Text(arguments, 2).CastToCharPtr());
    std::vector<QarUnicodeString> parameters;
    for (int i = 3; i < 3 + message.GetNbParameters(); ++i)
        parameters.push_back(i <= arguments->Size() ? QarZebShowArgument((*arguments)[i], context) : "???");
    QarZebGiveText(*result, message.BuildMessage(parameters.data()), context);
}

void GetEnvVariableValue(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    // The environment is asked for the variable only if QarZebMayReadVariable accepts its name.
    const QarUnicodeString name = Text(arguments, 1);
    result->Valuate(QarZebMayReadVariable(name) ? QarUnicodeString(QarGetEnv(name.CastToCharPtr())) : "");
}

// Methods

void Search(const QarZebOperationCall& call)
{
    // Argument 1 is the text that the method is called on, so the arguments listed in the method's
    // row start at 2. Without a value for the text or for what is sought, the answer is -1.
    if (!call.HasValues(2)) return call.result.Valuate(-1);
    // The direction turns only when the fourth argument has a value and that is false. Left out or
    // unset, it means forward, which Boolean alone couldn't tell from false.
    const bool isBackward = call.Value(4) && !call.Boolean(4);
    call.result.Valuate(call.Text(1).SearchSubString(call.Text(2), call.Integer(3), isBackward ? 2 : 1));
}

void Extract(const QarZebOperationCall& call)
{
    if (!call.HasValues(3)) return call.result.Valuate(QarUnicodeString());
    // A negative length counts as 0: -3 becomes 0, while 5 stays 5. The start is passed on as
    // given.
    call.result.Valuate(call.Text(1).SubString(call.Integer(2), std::max(call.Integer(3), 0)));
}

// Counts characters, not bytes.
void Length(const QarZebOperationCall& call) { call.result.Valuate(call.Text(1).GetLengthInChar()); }

void ToString(const QarZebOperationCall& call)
{
    // Passes the parameter itself, not its value, since QarZebShowArgument needs it to find the
    // unit of a computed quantity.
    call.result.Valuate(call.HasValues(1) ? QarZebShowArgument(call.Parameter(1), call.context) : QarUnicodeString());
}

// The text isn't of the type that a method gives.
void Refuse(const QarUnicodeString& text, const QarIZebType_var& wanted, const QarZebEvalContext* context)
{
    // ToReal and ToDimension share this message. What differs is the addition from QarZebFindSlip,
    // which depends on the wanted type.
    QarDuvEvaluationError::RaiseInContext(
        QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "StringNotAReal", {text}) +
            QarZebFindSlip(wanted, text),
        context);
}

void ToReal(const QarZebOperationCall& call)
{
    // An unset text gives 0 without an error, unlike a text that is set but can't be read as a
    // number.
    if (!call.HasValues(1)) return call.result.Valuate(0);
    const QarUnicodeString text = call.Text(1);
    double value = 0;
    if (!QarZebContext::AtoR(text, value)) Refuse(text, QarParmDictionary::RealType, call.context);
    call.result.Valuate(value);
}

// Null when the text gives no such quantity. The errors that it has as a text of the language mean nothing to those who
// only see it as a value.
QarIZebInst_var ReadQuantity(QarIZebFunctionFactory& language, const QarUnicodeString& text,
                             const QarIZebMagnitude_var& magnitude)
{
    // Has to stay a named object, so that it lives until ParseAndEval has returned. ToDimension
    // then reports a null value through Refuse, after this scope has ended.
    const QarErrorScope errors(QarErrorScope::Forget);
    return language.ParseAndEval(text, magnitude);
}

void ToDimension(const QarZebOperationCall& call)
{
    if (!call.HasValues(2)) return call.result.Valuate(0);
    const QarIZebFunctionFactory_var language = QarZebGlobalFunctions::GetFunctionFactory();
    if (!language) return;
    const QarUnicodeString text = call.Text(1);
    const QarIZebMagnitude_var magnitude = QarZebFindMagnitude(call.Text(2), call.context);
    // QarZebFindMagnitude has already raised the error for an unknown name, so nothing is added
    // here.
    if (!magnitude) return;
    const QarIZebInst_var value = ReadQuantity(*language, text, magnitude);
    // The quantity goes to the context as a new parameter of the magnitude just found, because
    // that magnitude can come from a computed name. Without a context a readable text gives no
    // result.
    if (!value)
        Refuse(text, magnitude, call.context);
    else if (call.context)
        call.context->ValuateResult(QarParmDictionary::GetVolatileFactory()->CreateDimension(magnitude, "", value));
}

// Pointers to the type variables rather than copies: an address is a constant, so the constinit
// table below can be built before the types themselves have been set.
constexpr const QarIZebType_var *text = &QarParmDictionary::StringType, *integer = &QarParmDictionary::IntegerType,
                                *real = &QarParmDictionary::RealType, *boolean = &QarParmDictionary::BooleanType,
                                *dimension = &QarParmDictionary::DimensionType;
using Unit = QarZebUnitCheck;

// In order of registration.
constinit const QarZebOperation methods[] = {
    {24, "Search", {text, {integer, "index"}, {boolean, "Forward"}}, integer, &Search, &Unit::Counting, text, 2},
    {25, "Extract", {integer, integer}, text, &Extract, nullptr, text},
    {26, "Length", {}, integer, &Length, &Unit::Counting, text},
    {27, "ToString", {real}, text, {&ToString, {}, true}},
    {29, "ToReal", {}, real, &ToReal, &Unit::Counting, text},
    {30, "ToDimension", {text}, dimension, &ToDimension, &Unit::Reading, text},
};
} // namespace

// The table lasts as long as the program, so the span can be kept.
std::span<const QarZebOperation> QarZebTextMethods() { return methods; }

void QarZebAddTextFunctions()
{
    constexpr auto Function = QarIZebSignature::FunctionMode;
    // Lets a call of BuildMessageNLS repeat its last argument, which is why that function reads
    // any number of arguments from the third on.
    constexpr auto Repeats = QarZebTrait::RepeatsLast;
    const QarUnicodeString package = "QarPackageMethodString";
    const QarIZebType_var &text = QarParmDictionary::StringType, &list = QarParmDictionary::ListType,
                          &any = QarZebContext::AtomType;
    const std::vector<QarZebBuiltinArgument> message = {
        {"MessageCatalog", text}, {"MessageKey", text}, {"argument", any}};

    // The rows carry their own signature, function and unit rule, so a new method needs a row in
    // the table and no change here.
    for (const QarZebOperation& method : methods)
        QarZebAddFunction(package, method, QarMake<QarZebEvaluatorBase>(method), AnyQuality);
    QarZebAddBuiltins(package,
                      {{"ReplaceSubText", Function, {{"v1", text}, {"v2", text}, {"v2", text}}, text, &ReplaceSubText},
                       {"SplitString", Function, {{"o", text}, {"s", text}}, list, &SplitString},
                       {"ToUpper", Function, {{"v1", text}}, text, &ToUpper},
                       {"ToLower", Function, {{"v1", text}}, text, &ToLower},
                       {"BuildMessageNLS", Function, message, text, &BuildMessageNLS, {}, Repeats},
                       {"GetEnvVariableValue", Function, {{"VarName", text}}, text, &GetEnvVariableValue}});
}
