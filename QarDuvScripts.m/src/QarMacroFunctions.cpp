/*
 * Starts macros kept in files or documents, and shows or hides objects, on behalf of texts that
 * call these functions. RunMacro finds out where the macro is kept, looks up its program and runs
 * it. It returns a failure only when the macro can't be found; an error during the run is shown in
 * a panel and counts as done. The two launching functions rely on this to report a missing macro
 * and nothing else.
 */
#include "QarMacroFunctions.h"

#include "AutoInit.h"
#include "QarApplicationFrame.h"
#include "QarDuvEvaluationError.h"
#include "QarIGraphicProperties.h"
#include "QarIVisProperties.h"
#include "QarIZebNaming.h"
#include "QarIZebRelation.h"
#include "QarJuxScriptServices.h"
#include "QarJuxServices.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarScriptReferences.h"
#include "QarScriptUtilities.h"
#include "QarStoredPlace.h"
#include "QarZebArguments.h"
#include "QarZebParmServices.h"
#include "QarZebScriptScreen.h"

#include <algorithm>

// Where a macro is kept, and its name there
namespace
{
// Find needs both members. LocateInFile sets them from a path, while for a document RunMacro gives
// the name and makes the reference itself.
struct Macro {
    QarUnicodeString name;
    QarIScriptReference_var place;

    HRESULT LocateInFile(QarUnicodeString path);
    HRESULT Find(QarIScriptProgram_var& program) const;
};

HRESULT Macro::LocateInFile(QarUnicodeString path)
{
    path.ReplaceAll("/", "\\");
    // The name follows this separator: "C:/Tools/Start.vbs" becomes "C:\Tools\Start.vbs" with end
    // at 8, which gives the folder "C:\Tools" and the name "Start.vbs". A path without a separator
    // fails.
    const int end = path.SearchSubString("\\", path.GetLengthInChar(), 2);
    if (end < 0) return E_FAIL;
    name = path.SubString(end + 1, -1);
    // Lowered only for the comparison, since the program is later looked up by the name as it was
    // written.
    QarUnicodeString lowerCase = name;
    lowerCase.ToLower();
    if (lowerCase.SearchSubString("qarvba") < 0)
        return QarScriptDirectoryRef::CreateReference(path.SubString(0, std::max(end, 1)), place);

    constexpr int ending = 7; // ".qarvba"
    // "Tools.qarvba" has 12 characters and leaves "Tools"; the ending alone has 7 and leaves no
    // name to look for. Here the reference is made to the file itself, not to its folder.
    if (name.GetLengthInChar() <= ending) return E_FAIL;
    name.Remove(name.GetLengthInChar() - ending, ending);
    return QarScriptQarVBARef::CreateReference(path, place);
}

HRESULT Macro::Find(QarIScriptProgram_var& program) const
{
    QarIScriptServices_var services;
    QarIScriptEngine_var engine;
    QarIScriptStore_var store;
    HRESULT status = GetScriptServices(services);
    if (SUCCEEDED(status)) status = services->GetEngine(engine);
    // Unlike MakeProgram for scripts, this makes nothing that is missing: a store or program that
    // isn't found is a failure.
    if (SUCCEEDED(status)) status = engine->FindStore(place, store);
    return SUCCEEDED(status) ? store->FindProgram(name, program) : status;
}

// Running

HRESULT Run(const QarIScriptProgram_var& program)
{
    if (const QarVar<QarBaseDispatch> application = QarTake(AutoInit::GetApplication()))
        program->Publish(application, "Qaros");
    QarUnicodeString text;
    // When the text can't be read, the macro is still run in the ordinary way below.
    if (SUCCEEDED(program->GetText(text)) && QarLetsUserPick(text)) {
        QarIScriptReference_var reference;
        const HRESULT status = program->GetReference(reference);
        return SUCCEEDED(status) ? QarScriptUtilities::ExecuteReference(reference, 1, 1) : status;
    }
    QarIScriptExecution_var execution;
    HRESULT status = program->CreateExecution(NULL_var, nullptr, 0, 1, execution);
    if (SUCCEEDED(status)) status = execution->Prepare(0);
    if (SUCCEEDED(status)) status = execution->Run();
    // Closed after a failed Prepare or Run too. It is null when CreateExecution gave none.
    if (execution) execution->Close();
    return status;
}
} // namespace

HRESULT RunMacro(const QarUnicodeString& name, const QarUnicodeString& file, QarDocument* document)
{
    int isOn = 1;
    QarJuxServices::IsVBExecutionEnable(isOn);
    // S_FALSE is no failure for FAILED, so the callers stay silent when execution is switched off.
    if (!isOn) return S_FALSE;

    Macro macro{name, {}};
    const bool isInFile = file.GetLengthInChar();
    if (!isInFile && !document) return E_FAIL;
    // A file goes before a document, and LocateInFile then replaces the name that was passed in.
    HRESULT status = isInFile ? macro.LocateInFile(file) : QarScriptDocumentRef::CreateReference(document, macro.place);
    QarIScriptProgram_var program;
    if (SUCCEEDED(status)) status = macro.Find(program);
    if (FAILED(status)) return status;

    status = Run(program);
    // The user is told here, and S_OK keeps the callers from adding that the macro doesn't exist.
    if (FAILED(status)) QarScriptUtilities::RunErrorPanel(status, QarApplicationFrame::MainWindow());
    return S_OK;
}

// What texts call

static QarUnicodeString Text(const char* key, const QarUnicodeString& parameter)
{
    return QarGetNlsString("QarRixDTEvaluators", key, {parameter});
}

void LaunchMacroEv(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    constexpr const char* function = "LaunchMacroFromFile";
    const QarZebArguments given(arguments);
    if (!given.Parameter(1) || QarDuvEvalUnsetError::Generate(arguments, context, function)) return;
    if (!QarZebMayStartScript(context)) return;
    const QarUnicodeString file = given.Text(1);
    // Without a folder the name goes on as it is; LocateInFile finds no separator in it and fails,
    // which leads to the warning below.
    const bool hasFolder = file.Units().find_first_of(u"/\\") != std::u16string_view::npos; // a name alone isn't found
    const QarDocument* document = QarZebParmServices::GetDocument(context->Relation());
    QarApplicationFrame::SetBusyCursor();
    if (FAILED(RunMacro("", hasFolder ? QarStoredPlace::FindNamed(file, document) : file, nullptr)))
        QarShowWarning(Text("FileDontExist", file), function, "Warning");
}

void LaunchMacroFromDocEv(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&,
                          const QarZebEvalContext* context)
{
    constexpr const char* function = "LaunchMacroFromDoc";
    if (QarDuvEvalUnsetError::Generate(arguments, context, function) || !QarZebMayStartScript(context)) return;
    const QarIZebNaming_var relation = context->Relation();
    QarDocument* document = QarZebParmServices::GetDocument(relation);
    // Without a document there is nowhere to look, and the call ends without a message.
    if (!document) return;
    QarApplicationFrame::SetBusyCursor();
    // The empty file name makes RunMacro look in the document.
    if (FAILED(RunMacro(QarZebArguments(arguments).Text(1), "", document)))
        QarShowError(Text("MacroDontExist", relation->Name()), function, "Error");
}

void ShowEv(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&, const QarZebEvalContext*)
{
    const auto refuse = [](const char* text) { QarShowError(text, "Erreur", "Error"); };
    const QarZebArguments given(arguments);
    const QarBaseUnknown_var object = given.Object(1);
    if (!object) return refuse("Pas de feature derriere le param-tre");
    const QarIVisProperties_var looks = object;
    if (!looks) return refuse("Pas d'adh-sion - QarIVisuProperties");
    // Checked before anything is written, so that no object changes without its views being told.
    const QarIModelEvents_var views = object;
    if (!views) return refuse("Pas d'adh-sion - QarIModelEvents");

    constexpr int show = 7, wholeObject = 0;
    constexpr int shown = 0, hidden = 1;
    const bool isToBeHidden = !given.Boolean(2);
    QarVisPropertiesValues values;
    looks->ReadProperties(values, show, wholeObject);
    // Nothing is written or sent when the object is already as wanted. With a second argument of
    // false, isToBeHidden is true, and an object already hidden makes both sides equal.
    if ((values.GetShow() == hidden) == isToBeHidden) return;
    // Emptied, so that nothing else that was read is written back with the new state.
    values = {};
    values.SetShow(isToBeHidden ? hidden : shown);
    looks->WriteProperties(values, show, wholeObject);
    // Sent after the writing, so that views which read the object again find its new state.
    views->Dispatch(QarModifyShowAttribut(object, values.GetShow()));
}
