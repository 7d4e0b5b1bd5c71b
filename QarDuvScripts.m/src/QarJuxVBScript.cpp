/*
 * Runs a VBScript subroutine whose texts are read through virtual getters, so that a derived class
 * can keep them elsewhere and still use the same Run. Run joins entry point, arguments and
 * statements into one program text, loads it into a script store in memory, binds the parameters
 * and executes it. An object keeps one program name for its whole life and refuses a second run
 * while one is under way. Once the program is made, a run leaves in error_ why it failed, or null
 * when it succeeded.
 */
#include "QarJuxVBScript.h"

#include "AutoInit.h"
#include "QarAfrRepCreation.h"
#include "QarApplicationFrame.h"
#include "QarJuxScriptServices.h"
#include "QarJuxServices.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarNotificationClass.h"
#include "QarScriptError.h"
#include "QarScriptReferences.h"
#include "QarScriptUtilities.h"
#include "QarZebParseException.h"
#include "QarZebSetting.h"

// Programs of different scripts lie side by side in one store and are found by name, so two
// objects must not share one. The first gets QarJuxVBScript1, the next QarJuxVBScript2.
static QarUnicodeString MakeUniqueName()
{
    static int number = 0;
    return "QarJuxVBScript" + QarNumberText(++number);
}

QarJuxVBScript::QarJuxVBScript() : uniqueName_(MakeUniqueName()) {}

// Texts

HRESULT QarJuxVBScript::GetScriptText(QarUnicodeString& text) { return text = text_, S_OK; }
HRESULT QarJuxVBScript::SetScriptText(const QarUnicodeString& text) { return text_ = text, S_OK; }
HRESULT QarJuxVBScript::GetEntryPoint(QarUnicodeString& name) { return name = entryPoint_, S_OK; }
HRESULT QarJuxVBScript::SetEntryPoint(const QarUnicodeString& name) { return entryPoint_ = name, S_OK; }
HRESULT QarJuxVBScript::GetArgumentsString(QarUnicodeString& arguments) { return arguments = arguments_, S_OK; }
HRESULT QarJuxVBScript::SetArgumentsString(const QarUnicodeString& arguments) { return arguments_ = arguments, S_OK; }

HRESULT QarJuxVBScript::GetCompleteScriptText(QarUnicodeString& text)
{
    QarUnicodeString name, arguments, statements;
    if (FAILED(GetEntryPoint(name)) || FAILED(GetArgumentsString(arguments)) || FAILED(GetScriptText(statements)))
        return E_FAIL;
    text = "Sub " + name + " (" + arguments + ")\n" + statements;
    return S_OK;
}

// Arguments

HRESULT QarJuxVBScript::GetParameters(VARIANT*& values, int& count)
{
    count = static_cast<int>(parameters_.size());
    // Without parameters the array is null. Otherwise it comes from new[] and isn't kept here, so
    // the caller has to release it.
    values = count ? new VARIANT[count] : nullptr;
    for (int i = 0; i < count; ++i) ConvertAnyToVariant(parameters_[i], values[i]);
    return S_OK;
}

HRESULT QarJuxVBScript::SetParameters(VARIANT* values, int count)
{
    std::vector<any> parameters;
    // A null array counts as no values, whatever the count says.
    for (int i = 0; values && i < count; ++i) parameters.emplace_back(values[i]);
    SetArguments(std::move(parameters));
    return S_OK;
}

// Why a run failed

namespace
{
class QarJuxVBScriptError : public virtual QarIJuxVBScriptError
{
    QAR_CLASS(QarJuxVBScriptError, QarBaseUnknown, QarIJuxVBScriptError)
  public:
    explicit QarJuxVBScriptError(const QarVar<QarError>& error)
    {
        if (error) reason_ = error->GetNLSDiagnostic();
        // The line is known only for a QarScriptError; for another error, or none, it stays 0.
        if (const auto* located = QarCast<QarScriptError>(error)) line_ = located->GetErrorLine();
    }

    int GetLine() override { return line_; }
    int GetColumn() override { return 0; }
    QarUnicodeString GetSource() override { return {}; }
    QarUnicodeString GetLineText() override { return {}; }
    QarUnicodeString GetDescription() override { return reason_; }
    QarUnicodeString GetHelpFile() override { return {}; }
    int GetErrorLine() override { return line_; }
    HRESULT ShowWarning(const QarUnicodeString& name) override
    {
        const int line = line_ - 1; // of the script's own text, which has no heading
        QarShowWarning(QarZebParseException::errmsg({reason_, line, QarZeb::False}),
                       QarGetNlsString("QarJuxVBScriptError", "ErrorInScript", {name}), "Warning");
        return S_OK;
    }

  private:
    QarUnicodeString reason_;
    int line_ = 0;
};
} // namespace

// Before the first failure and after a run that succeeded there is nothing to give: error is then
// null and the result E_FAIL.
HRESULT QarJuxVBScript::GetErrorInfo(QarIJuxVBScriptError*& error)
{
    error = QarGive(error_);
    return error ? S_OK : E_FAIL;
}

const char* QarJuxVBScript::GetScriptStartNotification() const
{
    return QarNotificationClass("QarJuxVBScriptScriptStartNotificationEvt");
}
const char* QarJuxVBScript::GetScriptStopNotification() const
{
    return QarNotificationClass("QarJuxVBScriptScriptStopNotificationEvt");
}
const char* QarJuxVBScript::GetScriptErrorNotification() const
{
    return QarNotificationClass("QarJuxVBScriptScriptErrorNotificationEvt");
}

// Running

// A new program under that name, or the one that is still there, with the text.
static HRESULT MakeProgram(const QarUnicodeString& name, const QarUnicodeString& text, QarIScriptProgram_var& program)
{
    QarIScriptReference_var memory;
    QarIScriptServices_var services;
    QarIScriptEngine_var engine;
    QarIScriptStore_var store;
    int number = 0;
    HRESULT status = QarScriptMemoryRef::CreateReference("QarJuxVBScript", memory);
    if (SUCCEEDED(status)) status = GetScriptServices(services);
    if (SUCCEEDED(status)) status = services->GetEngine(engine);
    // A search that finds nothing isn't a failure yet. Its result is not kept, and only the
    // attempt to make the store, or below the program, decides the status.
    if (SUCCEEDED(status) && FAILED(engine->FindStore(memory, store))) status = engine->MakeStore(memory, store);
    if (SUCCEEDED(status) && FAILED(store->FindProgram(name, program)))
        status = store->MakeProgram(name, QarIScriptStore::Module, program);
    if (SUCCEEDED(status)) status = store->GetNumber(name, number);
    return SUCCEEDED(status) ? store->Load(number, text) : status;
}

static HRESULT Bind(const QarIScriptProgram_var& program, const QarUnicodeString& subroutine,
                    const std::vector<any>& parameters, QarIScriptExecution_var& execution)
{
    QarIScriptFunction_var function;
    const HRESULT status = QarScriptUtilities::FindFunction(program, subroutine, function);
    if (FAILED(status)) return status;
    std::vector<VARIANT> arguments; // the program copies them
    for (const any& parameter : parameters) arguments.push_back(*parameter);
    return program->CreateExecution(function, arguments.data(), static_cast<int>(arguments.size()), 1, execution);
}

// Changed objects are shown anew when the script has ended, however it ends.
static HRESULT Execute(const QarIScriptExecution_var& execution)
{
    struct Ending {
        ~Ending()
        {
            execution->Close();
            QarAfrForceRepCreation();
        }
        const QarIScriptExecution_var& execution;
    };
    QarAfrRepCreation(0);
    // Stands before Prepare, so that the execution is also closed when Prepare fails or something
    // throws.
    const Ending ending{execution};
    const HRESULT status = execution->Prepare(0);
    return SUCCEEDED(status) ? execution->Run() : status;
}

HRESULT QarJuxVBScript::Run(int)
{
    int isEnabled = 1;
    QarJuxServices::IsVBExecutionEnable(isEnabled);
    QarUnicodeString text, subroutine;
    // Leaving here, or when the program can't be made, keeps error_ as it was. A caller must
    // therefore compare it with the former error to know whether it belongs to this run.
    if (isRunning_ || !isEnabled) return E_FAIL;
    if (FAILED(GetCompleteScriptText(text)) || FAILED(GetEntryPoint(subroutine))) return E_FAIL;
    // Such a text isn't run at all here, whereas a macro in QarMacroFunctions.cpp is then executed
    // by its reference.
    if (QarLetsUserPick(text)) {
        QarShowWarning(QarGetNlsString("QarJuxVBScript", "Restriction"), "", "Warning");
        return E_FAIL;
    }
    // Must stand before running: locals end in reverse order, so isRunning_ is reset while this
    // object still exists.
    const QarBaseUnknown_var self = this; // the script may delete its own feature
    const QarZebSetting running(isRunning_, true);
    QarApplicationFrame::SetBusyCursor();
    QarIScriptProgram_var program;
    HRESULT status = MakeProgram(uniqueName_, text, program);
    if (FAILED(status)) return status;
    // The script can refer to the application as Qaros. Without an application it runs all the
    // same, but lacks that name.
    if (const QarBaseDispatch_var application = QarTake(AutoInit::GetApplication()))
        program->Publish(application, "Qaros");

    QarIScriptExecution_var execution;
    status = Bind(program, subroutine, parameters_, execution);
    // The awaited positions have to be known before the script runs. A failure in one of these
    // steps skips those after it and ends up in error_.
    if (SUCCEEDED(status)) status = execution->Await(awaited_);
    if (SUCCEEDED(status)) status = Execute(execution);
    // Cleared first, so that a successful run doesn't leave the error of an earlier one.
    error_ = NULL_var;
    if (FAILED(status)) error_ = QarMake<QarJuxVBScriptError>(QarTake(QarError::QarGetLastError(status)));
    return status;
}
