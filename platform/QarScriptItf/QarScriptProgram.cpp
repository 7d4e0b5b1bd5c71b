#include "QarScriptProgram.h"

#include "QarMsgCatalog.h"
#include "QarReadScript.h"
#include "QarScriptError.h"
#include "QarScriptUtilities.h"
#include "QarUserHandler.h"

#include <algorithm>

namespace
{
class QarScriptFunction : public virtual QarIScriptFunction
{
    QAR_CLASS(QarScriptFunction, QarBaseUnknown, QarIScriptFunction)
  public:
    explicit QarScriptFunction(const QarScriptEntry& entry) : entry_(entry) {}
    const QarScriptEntry& Entry() const { return entry_; }

  private:
    const QarScriptEntry entry_;
};

// A script error is left for the caller; everything else passes.
template <class Action>
HRESULT Try(const QarScriptProgram& program, Action action)
{
    try {
        action();
        return S_OK;
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        error->SetProgram(program.Name());
        QarError::QarSetLastError(E_FAIL, error.operator->());
        return E_FAIL;
    }
}

class QarScriptExecution : public virtual QarIScriptExecution
{
    QAR_CLASS(QarScriptExecution, QarBaseUnknown, QarIScriptExecution)
  public:
    // Without an entry it is found when the execution runs.
    QarScriptExecution(const QarVar<QarScriptProgram>& program, const QarScriptEntry& entry, std::vector<any> arguments)
        : program_(program), entry_(entry), arguments_(std::move(arguments))
    {
    }

    HRESULT Prepare(int) override { return S_OK; }
    HRESULT Run() override;
    HRESULT Close() override { return arguments_.clear(), S_OK; }

  private:
    const QarVar<QarScriptProgram> program_;
    const QarScriptEntry entry_;
    std::vector<any> arguments_;
};

HRESULT QarScriptExecution::Run()
{
    // Whatever the script does to its owner, to this execution or to the program, these stay until it ends.
    const QarVar<QarScriptProgram> program = program_;
    const std::vector<any> arguments = arguments_;
    const std::vector<QarScriptPublished> published = program->Published();
    return Try(*program, [&] {
        const QarScriptEntry entry = entry_.code ? entry_ : program->Main();
        entry.code->Run(*entry.subroutine, arguments, published);
    });
}
} // namespace

// Programs

QarScriptEntry QarScriptProgram::Find(const QarUnicodeString& subroutine) const
{
    const auto code = QarReadScript(text_);
    const QarScriptEntry entry{code, code->Find(subroutine)};
    if (!entry.subroutine) QarScriptError::Fail("NoSuchSub", {subroutine});
    return entry;
}

QarScriptEntry QarScriptProgram::Main() const
{
    const auto code = QarReadScript(text_);
    const QarScriptEntry entry{code, code->Main()};
    if (!entry.subroutine) QarScriptError::Fail("NoSuchSub", {"main"});
    return entry;
}

HRESULT QarScriptProgram::Publish(QarBaseDispatch* object, const QarUnicodeString& name)
{
    std::erase_if(published_, [&](const QarScriptPublished& former) { return former.name == name; });
    published_.push_back({name, object});
    return S_OK;
}

HRESULT QarScriptProgram::CreateExecution(const QarIScriptFunction_var& function, const VARIANT* arguments, int count,
                                          int, QarIScriptExecution_var& execution)
{
    execution = NULL_var;
    QarScriptEntry entry;
    if (const auto* found = QarCast<QarScriptFunction>(function)) entry = found->Entry();
    return Try(*this, [&] {
        if (entry.code) QarScriptCode::CheckCount(*entry.subroutine, count);
        std::vector<any> copies;
        for (int i = 0; i < count; ++i) copies.emplace_back(arguments[i]);
        execution = QarMake<QarScriptExecution>(this, entry, std::move(copies));
    });
}

// What callers do with them

HRESULT QarScriptUtilities::FindFunction(const QarIScriptProgram_var& program, const QarUnicodeString& name,
                                         QarIScriptFunction_var& function)
{
    function = NULL_var;
    const auto* searched = QarCast<QarScriptProgram>(program);
    if (!searched) return E_INVALIDARG;
    return Try(*searched, [&] { function = QarMake<QarScriptFunction>(searched->Find(name)); });
}

HRESULT QarScriptUtilities::ExecuteReference(const QarIScriptReference_var& reference, int, int)
{
    const QarIScriptProgram_var program = reference;
    if (!program) return E_INVALIDARG;
    QarIScriptExecution_var execution;
    const HRESULT status = program->CreateExecution(NULL_var, nullptr, 0, 1, execution);
    return SUCCEEDED(status) ? execution->Run() : status;
}

void QarScriptUtilities::RunErrorPanel(HRESULT status, QarDialog*)
{
    const QarVar<QarError> error = QarTake(QarError::QarGetLastError(status));
    if (!error) return;
    const auto* failure = QarCast<QarScriptError>(error);
    QarShown panel{"ErrorPanel", "", error->GetNLSDiagnostic()};
    if (failure) panel.title = QarGetNlsString("QarJuxVBScriptError", "ErrorInScript", {failure->GetProgram()});
    if (failure && failure->GetErrorLine())
        panel.text = QarGetNlsString("QarParamKernel", "ParseErrorLine",
                                     {QarUnicodeString::BuildFromNum(failure->GetErrorLine(), "%d"), panel.text});
    QarUserHandler::Get().Show(panel);
}
