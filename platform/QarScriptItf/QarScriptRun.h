#pragma once

#include "QarScriptInstructions.h"
#include "QarScriptValues.h"
#include "QarUserStop.h"

#include <set>

class QarScriptError;

// One run of a script, with all calls inside it. Others may run meanwhile, started by the objects that it calls.
class QarScriptRun
{
  public:
    QarScriptRun(const QarScriptCode::Text& code, const std::vector<QarScriptPublished>& published,
                 const std::vector<int>& awaited);
    QarScriptRun(const QarScriptRun&) = delete;
    ~QarScriptRun();

    void Run(const QarScriptCode::Subroutine& subroutine, std::span<const any> arguments);

  private:
    // What a value is needed for: a condition, something else in the script, or an object outside of it.
    enum class Use { Condition, Inside, Outside };
    // Where a call goes on with what fails in it, by "On Error".
    struct Handler {
        int target = QarScriptCode::Subroutine::EndsScript;
        const QarScriptInstruction* behind = nullptr; // the failed statement, until "Resume Next"

        bool IsReady() const { return target != QarScriptCode::Subroutine::EndsScript && !behind; }
    };
    // A call that waits for the one inside it.
    struct Caller {
        const QarScriptCode::Subroutine* subroutine;
        const QarScriptInstruction* next;
        std::size_t first;
        Handler handler;
    };

    void Execute(const QarScriptCode::Subroutine& subroutine);
    // Until the first call has returned, or something fails: then `failed_` is the instruction.
    void Continue(const QarScriptInstruction* next);
    // The arguments are there, from the place `first` of all on.
    void Enter(const QarScriptCode::Subroutine& subroutine, std::size_t first);
    // Frees the places of the call, and goes back to its caller. Gives the next instruction there.
    const QarScriptInstruction* Leave();
    // The instruction with which the script goes on behind an error. Null when that ends it.
    const QarScriptInstruction* Recover(const QarScriptError& error);

    any& Variable(std::size_t first, int variable)
    {
        return variable < 0 ? shared_[variable - QarScriptCode::Text::firstShared] : places_[first + variable];
    }
    any& Variable(int variable) { return Variable(first_, variable); }
    const any& Fixed(int operand) const
    {
        return code_.IsShared(operand) ? shared_[operand - QarScriptCode::Text::firstShared]
                                       : code_.constants[~operand];
    }

    const any& Value(int operand) const { return operand < 0 ? Fixed(operand) : places_[first_ + operand]; }
    // Results inside an expression are used only once: they are moved.
    any Take(int operand)
    {
        if (operand < subroutine_->firstResult) return Value(operand);
        return std::move(places_[first_ + operand]);
    }
    void Check(const QarScriptInstruction* now, int operand, Use use)
    {
        if (Value(operand)->vt == VT_EMPTY) TellWhyEmpty(now, operand, use);
    }
    void CheckAll(const QarScriptInstruction* now, int first, int count, Use use);
    std::span<const any> Arguments(const QarScriptInstruction* now, Use use);
    bool IsTrue(const QarScriptInstruction* now, int operand)
    {
        const any& condition = Value(operand);
        if (condition->vt == VT_BOOL) return condition->boolVal != VARIANT_FALSE;
        Check(now, operand, Use::Condition);
        return QarScriptIsTrue(condition);
    }
    const QarScriptInstruction* JumpTo(int instruction) const
    {
        QarUserStop::Obey();
        return subroutine_->instructions.data() + instruction;
    }

    // For all values but two numbers.
    void Calculate(const QarScriptInstruction* now);
    void Convert(any& value, QarScriptType type, const QarUnicodeString& name);
    any GetItem(const QarScriptInstruction* now, const any& holder);
    void PutItem(const QarScriptInstruction* now, const any& holder);
    void KeepItem(const QarScriptInstruction* now, const any& holder);
    void Resize(const QarScriptInstruction* now);
    void BeginItems(const QarScriptInstruction* now);
    bool NextItem(const QarScriptInstruction* now);
    // Fails unless there is one, or what else has items.
    void NeedObject(const QarScriptInstruction* now, const QarUnicodeString& name);

    // Tells of the variables of a script that does nothing else than to set them: parameters were meant.
    void TellOfNoEffect(const QarScriptCode::Subroutine& script);
    // At the end of a call, gives the variables of the caller what their arguments have then.
    void HandBack();
    // What takes an argument back: a variable or an item that was kept. Null for an item that is gone.
    struct Receiver {
        any* value = nullptr;
        QarScriptType type{};
    };
    Receiver FindReceiver(const Caller& caller, const QarScriptInstruction& back);
    static bool IsUnchanged(const any& former, const any& now);
    // By the rules of an assignment. An argument by value takes the value, and leaves an object alone that was there.
    void Assign(const QarScriptInstruction* now, any value, const QarUnicodeString& name = {});
    // The argument by value that is set there, in the call inside so many others: itself, or as the variable that was
    // handed over. Else null. Tells whether something needs its new value.
    const QarScriptCode::Subroutine::Argument* FindCopy(const QarScriptCode::Subroutine& subroutine,
                                                        const QarScriptInstruction* setter, std::size_t depth,
                                                        bool& isNeeded) const;
    // Whether the variable stands for a published object.
    bool IsPublished(const QarScriptCode::Subroutine& subroutine, int variable) const;
    // At the end of the script, tells which new values its caller doesn't get.
    void TellOfLostChanges();

    [[noreturn]] static void FailUnset(const QarScriptCode::Subroutine::Unset& unset, int line = 0);
    // The name behind a variable that is empty since nothing sets it, else null.
    const QarScriptCode::Subroutine::Unset* FindUnset(int variable) const;
    // The instruction `reader` found an operand empty. If nothing in the script could have filled it, that is an error
    // where it would change something outside. Else the script goes on, and the user is told.
    void TellWhyEmpty(const QarScriptInstruction* reader, int operand, Use use);
    // If a text with a unit is compared with a number, which has none.
    void WarnOfUnit(const any& text, const any& other);
    // If a variable sets something in the last item of a loop that has found nothing.
    void WarnOfItem(const QarScriptInstruction* now);
    // If "\" or "Mod" rounds that operand, a parameter, as they would most sizes in metres.
    void WarnOfRounding(QarScriptOperator operation, const any& operand);
    // Once for each name, which comes first in the message.
    void Warn(const char* key, std::initializer_list<QarUnicodeString> names);

    const QarScriptCode::Text& code_;
    std::vector<QarScriptPublished> published_; // names in small letters
    const std::vector<int> awaited_;            // arguments of the script
    std::vector<any> given_;                    // if any is awaited: the first values of all
    const int callsAround_;

    std::vector<any> places_; // of all calls
    std::vector<any> shared_; // variables of all subroutines
    std::vector<Caller> callers_;
    std::set<std::pair<std::string_view, QarUnicodeString>> told_; // warnings by their keys and names
    const QarScriptCode::Subroutine* subroutine_ = nullptr;
    std::size_t first_ = 0; // place of the current call
    Handler handler_;       // of the current call
    const QarScriptInstruction* failed_ = nullptr;

    // The last error, for the script.
    int errorNumber_ = 0;
    QarUnicodeString errorText_;
};
