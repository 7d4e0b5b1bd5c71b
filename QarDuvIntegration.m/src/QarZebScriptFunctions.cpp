/*
 * Registers the built-in functions that start scripts, macros and actions, and holds the evaluator
 * of CallJUXVB. That evaluator turns pairs of arguments into a vector of values and a string of
 * names, hands both to a QarJuxVBScript with MySub as its entry point, and runs it. In check mode
 * the script also gets a boolean to answer with, and this answer becomes the result.
 */
#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarIBaseAccess.h"
#include "QarIZebParmFactory.h"
#include "QarJuxScriptServices.h"
#include "QarJuxVBScript.h"
#include "QarMacroFunctions.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebContext.h"
#include "QarZebPackageFunctions.h"
#include "QarZebScriptScreen.h"
#include "QarZebSourceText.h"

namespace
{
// The arguments are the text of the script, a word for the mode, and then pairs: a value, and the name that it has in
// the script.
void CallJUXVBEv(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                 const QarZebEvalContext* context)
{
    // The text and the mode make two, and each value brings its name, so the count has to be even.
    // If it is odd, or no script may start, the result isn't valuated.
    if (arguments->Size() % 2 || !QarZebMayStartScript(context)) return;
    const QarZebArguments given(arguments);
    // Starts as false, so a check whose script never sets returnValue gives false.
    const QarIZebParm_var answer = QarParmDictionary::GetVolatileFactory()->CreateBoolean("", QarZeb::False);
    const bool isCheck = given.Text(2) == "Check";
    std::vector<any> values;
    std::vector<int> awaited;
    QarUnicodeString names;
    // Names and values grow together, so the n-th name belongs to the n-th value. The names end up
    // as "returnValue, a, b" in check mode and as "a, b" otherwise.
    const auto give = [&](const any& value, const QarUnicodeString& name) {
        names += (values.empty() ? "" : ", ") + name;
        values.push_back(value);
    };
    if (isCheck) give(QarAutomationObjectOf(answer), "returnValue");
    // Arguments count from 1, so the pairs begin at 3. With six arguments, the values are 3 and 5
    // and their names 4 and 6.
    for (int i = 3; i < arguments->Size(); i += 2) {
        const std::optional<any> value = QarArgumentForScript(given.Parameter(i));
        if (!value)
            return QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName,
                                                         "VBNotSupported", {QarAliasOf(given.Object(i))}, context);
        // Has to come before give, as the size is then the index that this value is about to get.
        // In check mode the first pair has index 1, because returnValue has 0.
        if (QarZebOwnVariableWith(given.Parameter(i), context)) awaited.push_back(static_cast<int>(values.size()));
        give(*value, given.Text(i + 1));
    }

    const QarVar<QarJuxVBScript> script = QarMake<QarJuxVBScript>();
    script->SetScriptText(given.Text(1));
    script->SetEntryPoint("MySub");
    script->SetArgumentsString(names);
    script->SetArguments(std::move(values), std::move(awaited));
    script->Run(0);
    if (script->LastError()) script->LastError()->ShowWarning(" of verdan rule machin");
    // Outside check mode the result is true and doesn't depend on the script.
    result->Valuate(QarZeb::Boolean(!isCheck || answer->Value()->AsBoolean()));
}
} // namespace

void QarZebAddScriptFunctions()
{
    constexpr auto Function = QarIZebSignature::FunctionMode, Method = QarIZebSignature::MethodMode;
    constexpr auto Dialog = DialogQuality;
    constexpr auto Repeats = QarZebTrait::RepeatsLast, Hidden = QarZebTrait::Hidden, Runs = QarZebTrait::RunsText,
                   Acts = QarZebTrait::Acts;
    const QarIZebType_var &text = QarParmDictionary::StringType, &boolean = QarParmDictionary::BooleanType,
                          &nothing = QarParmDictionary::VoidType, &any = QarZebContext::ObjectType;
    const QarZebBuiltinArgument body{"VBBody", text}, parameters{"Parameters", any}, given{"valueOrFeature", any},
        macro{"macro", QarParmDictionary::FindType("VBScript")},
        action{"action", QarParmDictionary::FindType("OrvelAction")};

    // Only one argument is declared after the body; RepeatsLast lets the further values and names
    // follow.
    QarZebAddBuiltins(
        "QarPackageMethodString",
        {{"CallJUXVB", Function, {body, parameters}, boolean, &CallJUXVBEv, Dialog, Repeats | Hidden | Runs | Acts}});
    // Run stands here twice with the same evaluator, so that it exists for macros and for actions.
    QarZebAddBuiltins("QarPackageMethodMessage",
                      {{"LaunchMacroFromFile", Function, {{"file", text}}, nothing, &LaunchMacroEv, Dialog, Runs},
                       {"LaunchMacroFromDoc", Function, {{"name", text}}, nothing, &LaunchMacroFromDocEv, Dialog, Runs},
                       {"Run", Method, {macro, given}, nothing, &_RunWithArgs_, Dialog, Repeats | Runs},
                       {"Run", Method, {action, given}, nothing, &_RunWithArgs_, Dialog, Repeats | Runs}});
}
