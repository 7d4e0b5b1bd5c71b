/*
 * Turns a script text into functions and executions that a host can hold and start. Looking up a
 * name gives a function object that keeps an entry, the code together with one of its subroutines.
 * Creating an execution takes that entry and a list of arguments, and running it hands both to the
 * code, along with the objects published on the program. Script errors raised on the way end in
 * Try, which leaves them as the last error.
 */
#include "QarScriptProgram.h"

#include "QarScriptError.h"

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

// Does the action. A QarScriptError becomes the last error, with the status E_FAIL; all others pass through.
template <class Action>
HRESULT Try(const QarScriptProgram& program, Action action)
{
    try {
        action();
        return S_OK;
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        // The program's name is added here, before the error is stored.
        error->SetProgram(program.Name());
        QarError::QarSetLastError(E_FAIL, error.operator->());
        return E_FAIL;
    }
}

class QarScriptExecution : public virtual QarIScriptExecution
{
    QAR_CLASS(QarScriptExecution, QarBaseUnknown, QarIScriptExecution)
  public:
    // Without an entry, Run looks for the main subroutine of the program.
    QarScriptExecution(const QarVar<QarScriptProgram>& program, const QarScriptEntry& entry, std::vector<any> arguments)
        : program_(program), entry_(entry), arguments_(std::move(arguments))
    {
    }

    HRESULT Prepare(int) override { return S_OK; }
    HRESULT Run() override;
    HRESULT Close() override { return arguments_.clear(), S_OK; }
    HRESULT Await(const std::vector<int>& arguments) override { return awaited_ = arguments, S_OK; }

  private:
    const QarVar<QarScriptProgram> program_;
    const QarScriptEntry entry_;
    std::vector<any> arguments_;
    std::vector<int> awaited_;
};

HRESULT QarScriptExecution::Run()
{
    const QarVar<QarScriptProgram> program = program_; // the script may drop this execution
    return Try(*program, [&] {
        // The main subroutine is looked up only now, inside Try, so a script without one makes Run
        // return E_FAIL, not the creation of the execution.
        const QarScriptEntry entry = entry_.code ? entry_ : program->Main();
        entry.code->Run(*entry.subroutine, arguments_, program->Published(), awaited_);
    });
}
} // namespace

std::shared_ptr<const QarScriptCode> QarScriptProgram::Code() const
{
    if (isFile_) QarScriptCode::CheckEncoding(text_);
    return QarScriptCode::Recall(text_);
}

HRESULT QarScriptProgram::FindFunction(const QarUnicodeString& name, QarIScriptFunction_var& function) const
{
    return Try(*this, [&] {
        const auto code = Code();
        const auto* subroutine = code->Find(name);
        if (!subroutine) QarScriptError::Fail("NoSuchSub", {name});
        function = QarMake<QarScriptFunction>(QarScriptEntry{code, subroutine});
    });
}

QarScriptEntry QarScriptProgram::Main() const
{
    const auto code = Code();
    const QarScriptEntry entry{code, code->Main()};
    if (!entry.subroutine) QarScriptError::Fail("NoSuchSub", {"main"});
    return entry;
}

HRESULT QarScriptProgram::Publish(QarBaseDispatch* object, const QarUnicodeString& name)
{
    // A name is published once at most: after "a", "b" and again "a", the list holds "b" and then
    // the new "a".
    std::erase_if(published_, [&](const QarScriptPublished& former) { return former.name == name; });
    published_.push_back({name, object});
    return S_OK;
}

HRESULT QarScriptProgram::CreateExecution(const QarIScriptFunction_var& function, const VARIANT* arguments, int count,
                                          int, QarIScriptExecution_var& execution)
{
    // Cleared first, so that a failure below leaves the caller with no execution instead of a
    // former one.
    execution = NULL_var;
    QarScriptEntry entry;
    if (const auto* found = QarCast<QarScriptFunction>(function)) entry = found->Entry();
    return Try(*this, [&] {
        // Without an entry the subroutine isn't known yet, so the count can't be checked here.
        if (entry.code) QarScriptCode::CheckCount(*entry.subroutine, count);
        std::vector<any> copies;
        for (int i = 0; i < count; ++i) copies.emplace_back(arguments[i]);
        execution = QarMake<QarScriptExecution>(this, entry, std::move(copies));
    });
}
