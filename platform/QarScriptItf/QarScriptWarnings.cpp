/*
 * Finds out, from the instructions and places of a running script, why a value is empty, whether a
 * unit or a fraction gets lost, and whether changes reach anybody. Most checks go backwards from
 * the instruction at hand to the one that made its operand, or outwards through the callers. What
 * they find either ends the run as a script error or goes through Warn, which keeps in told_ what
 * the user knows already.
 */
#include "QarScriptError.h"
#include "QarScriptMeasure.h"
#include "QarScriptMembers.h"
#include "QarScriptRun.h"
#include "QarScriptValues.h"
#include "QarZebValueServices.h"

#include <algorithm>

// What a run tells the user: names that nothing sets, and new values that nobody gets.
namespace
{
using Action = QarScriptAction;
using Operator = QarScriptOperator;
using Argument = QarScriptCode::Subroutine::Argument;
using Unset = QarScriptCode::Subroutine::Unset;

// Goes back from a result to the instruction that has left it. This stands before the reader, since expressions have no
// jumps inside.
const QarScriptInstruction* FindSource(const QarScriptInstruction* reader, int result)
{
    // The nearest earlier writer counts, as places for results are used again and again. There is
    // no check for the beginning, so the result must have been written by an instruction before
    // the reader.
    do --reader;
    while (reader->target != result);
    return reader;
}

// Whether the instruction needs the value in that place. Members need an object there.
bool NeedsValue(const QarScriptInstruction& now, int place)
{
    using enum Action;
    constexpr Action readers[] = {Calculate, CalculateByTypes, Invert, Copy, ValueOf, Assign, JumpIf, JumpUnless};
    // Only calculations have a place in right that counts here. An assignment, for one, has the
    // number of a name there, which could equal the place by chance.
    if ((now.action == Calculate || now.action == CalculateByTypes) && now.right == place) return true;
    return now.left == place && std::ranges::find(readers, now.action) != std::end(readers);
}

// Whether something needs the new value of the variable: behind the assignment, or before it in the next round of a
// loop.
bool IsNeeded(const QarScriptCode::Subroutine& subroutine, const QarScriptInstruction* assignment)
{
    const std::vector<QarScriptInstruction>& all = subroutine.instructions;
    // With the assignment at 5, the search begins at 6. If a jump at 9 leads back to 2, it begins
    // at 2 instead, since the next round may read the value there. Jumps forward change nothing,
    // because the smallest number wins.
    const std::size_t behind = assignment - all.data() + 1;
    std::size_t first = behind;
    for (std::size_t i = behind; i < all.size(); ++i) {
        // This relies on the order of the actions: the jumps have to stay together, from Jump to
        // JumpUnless. Count keeps the instruction it goes back to in right, not in target.
        const bool isJump = all[i].action >= Action::Jump && all[i].action <= Action::JumpUnless;
        if (isJump || all[i].action == Action::Count)
            first = std::min<std::size_t>(first, isJump ? all[i].target : all[i].right);
    }
    return std::any_of(all.begin() + first, all.end(),
                       [&](const QarScriptInstruction& now) { return NeedsValue(now, assignment->target); });
}

} // namespace

void QarScriptRun::Warn(const char* key, std::initializer_list<QarUnicodeString> names)
{
    // The key and the first name decide what counts as told, so names must not be empty. The same
    // key with another first name is told again.
    if (!told_.emplace(key, *names.begin()).second) return;
    // Delayed messages are told once, though a text may run the script a thousand times.
    const QarUnicodeString text = QarMake<QarScriptError>(key, names)->GetNLSDiagnostic();
    QarZebValueServices::AddDelayedMessage(NULL_var, "", text, "", "W", 1, text, NULL_var, 0);
}

// Names that nothing sets

void QarScriptRun::FailUnset(const Unset& unset, int line)
{
    QarScriptError::Fail(unset.Key(), {unset.name, unset.meant}, line);
}

const Unset* QarScriptRun::FindUnset(int variable) const
{
    const auto unset = subroutine_->unset.find(variable);
    // A name that nothing sets may still have got a value while running, so its place is looked at
    // too. The places of the current subroutine begin at first_.
    const bool isUnset = unset != subroutine_->unset.end() && places_[first_ + variable]->vt == VT_EMPTY;
    return isUnset ? &unset->second : nullptr;
}

void QarScriptRun::TellWhyEmpty(const QarScriptInstruction* reader, int operand, Use use)
{
    // Places behind the variables hold results or kept values, which are traced to their source.
    // Constants have negative numbers, so they end the loop at once and are not found among the
    // unset names.
    while (operand >= static_cast<int>(subroutine_->variables.size())) {
        reader = FindSource(reader, operand);
        if (reader->action == Action::CallSubroutine) {
            const QarScriptCode::Subroutine& called = code_.subroutines[reader->left];
            // A subroutine that gives a result may well give an empty one, so there is nothing to
            // explain.
            if (called.givesResult) return;
            if (use == Use::Outside) QarScriptError::Fail("NoResult", {called.name});
            return Warn("NoResult", {called.name});
        }
        // Only these two pass on a value as it came, so the search goes on with their operand. An
        // empty value from another action has no name to blame.
        if (reader->action != Action::Copy && reader->action != Action::ValueOf) return;
        operand = reader->left;
    }
    const Unset* unset = FindUnset(operand);
    if (!unset || use == Use::Condition) return; // such as `If debug Then`
    if (use == Use::Outside) FailUnset(*unset);
    Warn(unset->Key(), {unset->name, unset->meant});
}

// Values

void QarScriptRun::WarnOfUnit(const any& text, const any& other)
{
    // Two texts are compared as texts, where a unit does no harm.
    if (other->vt == VT_BSTR) return;
    const auto measure = QarScriptMeasure::Read(text);
    if (!measure) return;
    const any value = QarScriptValueOf(other);
    if (value->vt == VT_I4 || value->vt == VT_R8)
        Warn("UnitInNumbers", {QarScriptError::ShowArguments({&text, 1}), QarScriptLiteral(measure->stored)});
}

void QarScriptRun::WarnOfRounding(Operator operation, const any& operand)
{
    // Only the values of objects are looked at. Any other operand is replaced by 0, which is never
    // rounded, so the next check ends the call.
    const any number = QarScriptObjectIn(operand) ? QarScriptValueOf(operand) : any(0);
    int nearest = 0;
    if (ReadVariant(*number, nearest) != DISP_S_ROUNDED) return;
    const auto [sign, instead] = QarScriptWithFractions(operation);
    Warn("OperandRounded", {sign, QarScriptToText(number), QarNumberText(nearest), instead});
}

void QarScriptRun::WarnOfItem(const QarScriptInstruction* now)
{
    const any &last = Variable(now->target), &item = Variable(now->left);
    // The first test keeps two variables without objects from counting as the same item.
    const bool isLast = QarScriptObjectIn(last) && QarScriptObjectIn(last) == QarScriptObjectIn(item);
    if (isLast) Warn("LastItem", {code_.names[now->right]});
}

// Changes that are lost

void QarScriptRun::TellOfNoEffect(const QarScriptCode::Subroutine& script)
{
    using enum Action;
    const auto reachesOutside = [&](const QarScriptInstruction& now) {
        constexpr Action others[] = {GetMember, PutMember, GetItem, PutItem, AssignObject, NextItem};
        // The action is tested first, since left is the number of a builtin only in such a call.
        const bool isMessage =
            now.action == CallBuiltin && std::string_view(code_.builtins[now.left]->name) == "MsgBox";
        return isMessage || std::ranges::find(others, now.action) != std::end(others);
    };
    const auto hasEffect = [&](const QarScriptCode::Subroutine& subroutine) {
        return std::ranges::any_of(subroutine.instructions, reachesOutside);
    };
    const auto maySetArgument = [](const QarScriptCode::Subroutine& subroutine) {
        constexpr Action setters[] = {Assign, BeginCount};
        return std::ranges::any_of(subroutine.instructions, [&](const QarScriptInstruction& now) {
            return subroutine.IsArgument(now.target) && std::ranges::find(setters, now.action) != std::end(setters);
        });
    };
    // One instruction that reaches outside, in whichever subroutine, silences the warning for the
    // whole script, even if that instruction is never run.
    if (script.givesResult || std::ranges::any_of(code_.subroutines, hasEffect)) return;
    if (script.arguments && std::ranges::any_of(code_.subroutines, maySetArgument)) return;
    for (const QarScriptInstruction& now : script.instructions) {
        const bool isHandedBack = now.action == HandBack && now.left >= 0;
        const bool isVariable = now.target < static_cast<int>(script.variables.size());
        // A variable that is assigned in several lines is still named once, because Warn remembers
        // the name.
        if (now.action == Assign || (isHandedBack && isVariable)) Warn("NothingChanged", {code_.names[now.right]});
    }
}

const Argument* QarScriptRun::FindCopy(const QarScriptCode::Subroutine& subroutine, const QarScriptInstruction* setter,
                                       std::size_t depth, bool& isNeeded) const
{
    if (!subroutine.IsArgument(setter->target)) return nullptr;
    const Argument& argument = subroutine.declared[setter->target];
    // This is the answer if the change ends here. If the caller takes the argument back, the
    // search there replaces it, even by none.
    const Argument* copy = argument.IsCopy() ? &argument : nullptr;
    if (argument.passing != Argument::ByVal && depth > 0) {
        const Caller& caller = callers_[depth - 1];
        // The instructions that hand back arguments follow the call directly, so the search stops
        // at the first other one. With depth 2, the caller is callers_[1], and the next step looks
        // at callers_[0].
        const QarScriptInstruction* back = caller.next;
        while (back->action == Action::HandBack && back->Argument() != setter->target) ++back;
        if (back->action == Action::HandBack) copy = FindCopy(*caller.subroutine, back, depth - 1, isNeeded);
    }
    // Adds up over all levels and is never reset here, so it has to be false at the start. One
    // level that reads the new value is enough.
    isNeeded |= copy && IsNeeded(subroutine, setter);
    return copy;
}

void QarScriptRun::TellOfLostChanges()
{
    if (given_.empty()) return;
    for (const int i : awaited_) {
        const Argument& argument = subroutine_->declared[i];
        // Compares the value at the call with the one in the place now, so an argument that was
        // set to what it had before is not told.
        if (argument.isHandedBack && !IsUnchanged(given_[i], places_[first_ + i]))
            Warn("ChangeAwaited", {argument.name});
    }
}
