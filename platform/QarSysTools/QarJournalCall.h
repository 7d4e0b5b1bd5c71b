#pragma once

#include "QarIExecLogEnv.h"
#include "any.h"

#include <type_traits>

// A call of an automation object that changes something. It enters the journal once it has succeeded:
//
//     QarJournalCall call(QarosRelation::ClassName(), this, "Rename", name);
//     ...
//     return call.End(S_OK);
//
// Until then the journal is held back: a replay of the call does again what happens inside. Make it before the change:
// the journal keeps the names that the objects have then. A property is changed by "put_Hidden" and the like, and truth
// values are bool. A creator has the name as first argument, and the journal the one that the object got.
class QarJournalCall
{
  public:
    template <class... Arguments>
    QarJournalCall(const char* interfaceName, const QarBaseUnknown_var& target, const char* method,
                   const Arguments&... arguments)
        : item_(Begin())
    {
        if (!item_) [[likely]]
            return;
        item_->SetTarget(interfaceName, target);
        (Add(arguments), ...);
        method_ = method;
    }

    // Hands the status on. `made`: what the call returns.
    HRESULT End(HRESULT status, const QarBaseUnknown_var& made = NULL_var)
    {
        if (item_ && SUCCEEDED(status)) [[unlikely]]
            Write(made);
        return status;
    }
    // Gives the caller what the call has made, as the interface that it returns. Null, and a failure, when it doesn't
    // answer that.
    template <class Interface>
    HRESULT Return(const QarBaseUnknown_var& made, Interface*& result)
    {
        result = QarGive(QarVar<Interface>(made));
        return End(result ? S_OK : E_FAIL, made);
    }

  private:
    static QarICallTrac2_var Begin() { return QarTake(QarIExecLogEnv::QueryActiveLog2()); }
    template <class Argument>
    void Add(const Argument& argument)
    {
        if constexpr (std::is_arithmetic_v<Argument> || std::is_same_v<Argument, QarUnicodeString>)
            item_->SetArgument(++count_, *any(argument));
        else
            item_->SetArgument(++count_, argument);
    }
    void Write(const QarBaseUnknown_var& made);

    const QarICallTrac2_var item_;
    const QarJournalPause pause_;
    const char* method_ = nullptr;
    int count_ = 0;
};
