#include "QarScriptRun.h"

#include "QarAutomationTable.h"
#include "QarScriptError.h"
#include "QarScriptMeasure.h"
#include "QarScriptMembers.h"
#include "QarScriptMistake.h"
#include "QarScriptNumbers.h"
#include "QarScriptValues.h"
#include "QarUserStop.h"
#include "QarZebSpelling.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <new>
#include <stdexcept>

namespace
{
using Action = QarScriptAction;
using Operator = QarScriptOperator;
using Argument = QarScriptCode::Subroutine::Argument;
using Unset = QarScriptCode::Subroutine::Unset;

// The number of calls under way in all scripts: an object that one script calls may start the next.
int calls = 0;
// The limit for the places of all calls in a run. Only a huge text needs more.
constexpr std::size_t mostPlaces = 1 << 22;

bool IsObject(const any& value) { return value->vt == VT_DISPATCH && value->pdispVal; }
bool IsPlain(const any& value) { return value->vt != VT_DISPATCH && value->vt != VT_EMPTY && value->vt != VT_NULL; }

bool AreEqual(const any& left, const any& right)
{
    if (!IsPlain(left) || !IsPlain(right)) return left->vt == right->vt;
    return QarScriptIsTrue(QarScriptCalculate(Operator::Equal, left, right));
}

// Goes back from a result to the instruction that has left it. This stands before the reader, since expressions have no
// jumps inside.
const QarScriptInstruction* FindSource(const QarScriptInstruction* reader, int result)
{
    do --reader;
    while (reader->target != result);
    return reader;
}

// For all values but two numbers.
void CalculateOthers(Operator operation, const any& left, const any& right, any& result)
{
    if (operation == Operator::Join && &left == &result)
        QarScriptAppend(result, right);
    else
        result = QarScriptCalculate(operation, left, right);
}

bool AssignNumber(any& variable, const any& value)
{
    return variable->vt != VT_DISPATCH && QarScriptCopyNumber(value, variable);
}

// Of HandBack, in brackets or not.
int ArgumentOf(const QarScriptInstruction& back) { return std::max(back.left, ~back.left); }

// Whether the instruction needs the value in that place. Members need an object there.
bool NeedsValue(const QarScriptInstruction& now, int place)
{
    using enum Action;
    constexpr Action readers[] = {Calculate, Invert, Copy, TakeText, ValueOf, Assign, JumpIf, JumpUnless};
    if (now.action == Calculate && now.right == place) return true;
    return now.left == place && std::ranges::find(readers, now.action) != std::end(readers);
}

// Whether something needs the new value of the variable: behind the assignment, or before it in the next round of a
// loop.
bool IsNeeded(const QarScriptCode::Subroutine& subroutine, const QarScriptInstruction* assignment)
{
    const std::vector<QarScriptInstruction>& all = subroutine.instructions;
    const std::size_t behind = assignment - all.data() + 1;
    std::size_t first = behind;
    for (std::size_t i = behind; i < all.size(); ++i) {
        const bool isJump = all[i].action >= Action::Jump && all[i].action <= Action::JumpUnless;
        if (isJump || all[i].action == Action::Count)
            first = std::min<std::size_t>(first, isJump ? all[i].target : all[i].right);
    }
    return std::any_of(all.begin() + first, all.end(),
                       [&](const QarScriptInstruction& now) { return NeedsValue(now, assignment->target); });
}

bool CanSetValue(const any& object)
{
    return IsObject(object) && QarAutomationTable::Find(*object->pdispVal, "Value", DISPATCH_PROPERTYPUT).first;
}

bool IsMisspelt(const Unset& unset) { return unset.meant.GetLengthInChar() > 0; }
const char* KeyOf(const Unset& unset) { return IsMisspelt(unset) ? "OtherName" : "NothingSets"; }

[[noreturn]] void FailUnset(const Unset& unset, int line = 0)
{
    QarScriptError::Fail(KeyOf(unset), {unset.name, unset.meant}, line);
}

bool IsLogical(Operator operation)
{
    return operation == Operator::And || operation == Operator::Or || operation == Operator::Xor;
}

bool IsComparison(Operator operation) { return operation >= Operator::Equal && operation <= Operator::GreaterEqual; }

void NeedObject(const any& value, const QarUnicodeString& name, bool isVariable)
{
    if (IsObject(value)) return;
    if (isVariable) QarScriptMistake::RefuseForeign(name);
    QarScriptError::Fail(isVariable ? "NoObjectInVariable" : "ObjectRequired", {name});
}

[[noreturn]] void FailMissing(const QarScriptCode::Text& code, const QarUnicodeString& name)
{
    QarScriptMistake::RefuseForeign(name);
    QarZebSpelling spelling(name);
    for (const QarScriptCode::Subroutine& subroutine : code.subroutines) spelling.Compare(subroutine.name);
    for (const QarUnicodeString& function : QarScriptBuiltinNames()) spelling.Compare(function);
    const QarUnicodeString meant = spelling.Found();
    QarScriptError::Fail(meant.GetLengthInChar() ? "OtherName" : "NoSuchSub", {name, meant});
}

// The state of a counting loop: the first value, the limit and the step, as numbers. "+" could also join texts.
void BeginCount(any* state)
{
    for (any* value = state; value < state + 3; ++value) *value = QarScriptCalculate(Operator::Subtract, *value, 0);
    if (QarScriptToReal(state[2]) == 0) QarScriptError::Fail("ZeroStep");
}

void Step(any& variable, const any* state)
{
    if (!QarScriptCalculateNumbers(Operator::Add, variable, state[2], variable))
        QarScriptAssign(variable, QarScriptCalculate(Operator::Add, variable, state[2]));
}

bool IsWithin(const any& value, const any* state)
{
    const any &limit = state[1], &step = state[2];
    const bool isUp = step->vt == VT_I4 ? step->lVal > 0 : step->dblVal > 0;
    if (value->vt == VT_I4 && limit->vt == VT_I4) return isUp ? value->lVal <= limit->lVal : value->lVal >= limit->lVal;
    const double number = QarScriptToReal(value), last = QarScriptToReal(limit);
    return isUp ? number <= last : number >= last;
}
} // namespace

QarScriptRun::QarScriptRun(const QarScriptCode::Text& code, const std::vector<QarScriptPublished>& published,
                           const std::vector<int>& awaited)
    : code_(code), published_(published), awaited_(awaited), callsAround_(calls)
{
    for (QarScriptPublished& object : published_) object.name.ToLower();
}

QarScriptRun::~QarScriptRun() { calls = callsAround_; }

void QarScriptRun::Run(const QarScriptCode::Subroutine& subroutine, std::span<const any> arguments)
{
    places_.resize(1); // for the result
    places_.insert(places_.end(), arguments.begin(), arguments.end());
    if (!awaited_.empty()) given_.assign(arguments.begin(), arguments.end());
    Execute(subroutine);
    TellOfNoEffect(subroutine);
}

void QarScriptRun::TellOfNoEffect(const QarScriptCode::Subroutine& script)
{
    using enum Action;
    const auto reachesOutside = [](const QarScriptCode::Subroutine& subroutine) {
        constexpr Action others[] = {GetMember, PutMember, CallBuiltin, AssignObject};
        return std::ranges::find_first_of(subroutine.instructions, others, {}, &QarScriptInstruction::action) !=
               subroutine.instructions.end();
    };
    const auto maySetArgument = [&](const QarScriptInstruction& now) {
        constexpr Action setters[] = {Assign, BeginCount, NextItem};
        return now.action == CallSubroutine ||
               (now.target < script.arguments && std::ranges::find(setters, now.action) != std::end(setters));
    };
    if (script.givesResult || std::ranges::any_of(code_.subroutines, reachesOutside)) return;
    if (script.arguments && std::ranges::any_of(script.instructions, maySetArgument)) return;
    const QarScriptCode::Subroutine* called = nullptr;
    for (const QarScriptInstruction& now : script.instructions) {
        if (now.action == CallSubroutine) called = &code_.subroutines[now.left];
        const bool isSet = now.action == Assign || (called && called->HandsBack(now));
        if (isSet) Warn("NothingChanged", {code_.names[now.right]});
    }
}

void QarScriptRun::Enter(const QarScriptCode::Subroutine& subroutine, std::size_t first)
{
    const std::size_t end = first + subroutine.places;
    if (++calls > QarScriptCode::deepest || end > mostPlaces) QarScriptError::Fail("TooDeep");
    places_.resize(std::max(places_.size(), end));
    subroutine_ = &subroutine;
    first_ = first;

    any* places = places_.data() + first;
    std::fill(places + subroutine.arguments, places + subroutine.variables.size(), any());
    for (const auto& [name, object] : published_) {
        const auto variable = subroutine.variables.find(name);
        if (variable != subroutine.variables.end() && variable->second >= subroutine.arguments)
            places[variable->second] = object;
    }
    if (code_.isExplicit)
        for (const auto& [place, unset] : subroutine.unset)
            if (places[place]->vt == VT_EMPTY) FailUnset(unset, unset.line);
}

void QarScriptRun::Leave(any result)
{
    if (callers_.empty())
        TellOfLostChanges();
    else
        HandBack();
    --calls;
    places_[first_ - 1] = std::move(result);
    std::fill_n(places_.data() + first_, subroutine_->places, any());
}

void QarScriptRun::HandBack()
{
    const Caller& caller = callers_.back();
    for (const QarScriptInstruction* back = caller.next; back->action == Action::HandBack; ++back) {
        const int place = ArgumentOf(*back);
        const Argument& argument = subroutine_->declared[place];
        any &variable = places_[caller.first + back->target], &value = places_[first_ + place];
        if (!argument.IsHandedBack()) continue;
        if (back->left < 0) {
            if (argument.passing == Argument::ByRef && !AreEqual(variable, value))
                Warn("ChangeLost", {subroutine_->name + " " + code_.names[back->right]});
        } else if (!IsObject(variable) || !IsPublished(*caller.subroutine, back->target))
            variable = std::move(value);
    }
}

bool QarScriptRun::IsPublished(const QarScriptCode::Subroutine& subroutine, int variable) const
{
    return std::ranges::any_of(published_, [&](const QarScriptPublished& published) {
        const auto found = subroutine.variables.find(published.name);
        return found != subroutine.variables.end() && found->second == variable;
    });
}

void QarScriptRun::Assign(const QarScriptInstruction* now, any value, const QarUnicodeString& name)
{
    any& variable = places_[first_ + now->target];
    if (IsObject(variable)) {
        bool isNeeded = false;
        const Argument* copy = FindCopy(*subroutine_, now, callers_.size(), isNeeded);
        if (copy && !isNeeded && CanSetValue(variable)) Warn("ParameterKept", {copy->name});
        if (copy) variable = any();
    }
    QarScriptAssign(variable, std::move(value), name);
}

const Argument* QarScriptRun::FindCopy(const QarScriptCode::Subroutine& subroutine, const QarScriptInstruction* setter,
                                       std::size_t depth, bool& isNeeded) const
{
    if (setter->target >= subroutine.arguments) return nullptr;
    const Argument& argument = subroutine.declared[setter->target];
    const Argument* copy = argument.IsCopy() ? &argument : nullptr;
    if (argument.passing != Argument::ByVal && depth > 0) {
        const Caller& caller = callers_[depth - 1];
        const QarScriptInstruction* back = caller.next;
        while (back->action == Action::HandBack && ArgumentOf(*back) != setter->target) ++back;
        if (back->action == Action::HandBack) copy = FindCopy(*caller.subroutine, back, depth - 1, isNeeded);
    }
    isNeeded |= copy && IsNeeded(subroutine, setter);
    return copy;
}

void QarScriptRun::TellOfLostChanges()
{
    for (const int i : awaited_) {
        const Argument& argument = subroutine_->declared[i];
        if (argument.IsHandedBack() && !AreEqual(given_[i], places_[first_ + i]))
            Warn("ChangeAwaited", {argument.name});
    }
}

const Unset* QarScriptRun::FindUnset(int variable) const
{
    const auto unset = subroutine_->unset.find(variable);
    const bool isUnset = unset != subroutine_->unset.end() && places_[first_ + variable]->vt == VT_EMPTY;
    return isUnset ? &unset->second : nullptr;
}

void QarScriptRun::TellWhyEmpty(const QarScriptInstruction* reader, int operand, Use use)
{
    while (operand >= static_cast<int>(subroutine_->variables.size())) {
        reader = FindSource(reader, operand);
        if (reader->action == Action::CallSubroutine) {
            const QarScriptCode::Subroutine& called = code_.subroutines[reader->left];
            if (called.givesResult) return;
            if (use == Use::Outside) QarScriptError::Fail("NoResult", {called.name});
            return Warn("NoResult", {called.name});
        }
        if (reader->action != Action::Copy && reader->action != Action::ValueOf) return;
        operand = reader->left;
    }
    const Unset* unset = FindUnset(operand);
    if (!unset || use == Use::Condition) return; // such as `If debug Then`
    if (use == Use::Outside) FailUnset(*unset);
    Warn(KeyOf(*unset), {unset->name, unset->meant});
}

void QarScriptRun::Warn(const char* key, std::initializer_list<QarUnicodeString> names)
{
    if (!told_.emplace(key, *names.begin()).second) return;
    // Delayed messages are told once, though a text may run the script a thousand times.
    const QarUnicodeString text = QarMake<QarScriptError>(key, names)->GetNLSDiagnostic();
    QarZebValueServices::AddDelayedMessage(NULL_var, "", text, "", "W", 1, text, NULL_var, 0);
}

void QarScriptRun::WarnOfUnit(const any& text, const any& other)
{
    if (other->vt == VT_BSTR) return;
    const auto measure = QarScriptMeasure::Read(text);
    if (!measure) return;
    const any value = QarScriptValueOf(other);
    if (value->vt == VT_I4 || value->vt == VT_R8)
        Warn("UnitInNumbers", {QarScriptError::ShowArguments({&text, 1}), QarScriptLiteral(measure->stored)});
}

void QarScriptRun::WarnOfRounding(Operator operation, const any& operand)
{
    const any number = IsObject(operand) ? QarScriptValueOf(operand) : any(0);
    int nearest = 0;
    if (ReadVariant(*number, nearest) != DISP_S_ROUNDED) return;
    const bool isRest = operation == Operator::Remainder;
    Warn("OperandRounded", {isRest ? "Mod" : "\\", QarScriptLiteral(QarScriptToReal(number)), QarNumberText(nearest),
                            isRest ? "(a - b * Int(a / b))" : "Int(a / b)"});
}

void QarScriptRun::Execute(const QarScriptCode::Subroutine& subroutine)
{
    const QarScriptInstruction* now = subroutine.instructions.data();
    QarUserStop::Obey();
    try {
        Enter(subroutine, 1);
        for (const QarScriptInstruction* next = now;;) {
            now = next++;
            any* const places = places_.data() + first_;
            const auto at = [&](int operand) -> const any& {
                return operand < 0 ? code_.constants[~operand] : places[operand];
            };
            // Results inside an expression are used only once, so `take` may move them.
            const auto isVariable = [&](int operand) {
                return operand >= 0 && operand < static_cast<int>(subroutine_->variables.size());
            };
            const auto take = [&](int operand) {
                return operand < 0 || isVariable(operand) ? at(operand) : std::move(places[operand]);
            };
            const auto check = [&](int operand, Use use) {
                if (at(operand)->vt == VT_EMPTY) TellWhyEmpty(now, operand, use);
            };
            const auto isTrue = [&](int operand) {
                const any& condition = at(operand);
                if (condition->vt == VT_BOOL) return condition->boolVal != VARIANT_FALSE;
                check(operand, Use::Condition);
                return QarScriptIsTrue(condition);
            };
            const auto checkAll = [&](int first, int count, Use use) {
                for (int place = first; place < first + count; ++place) check(place, use);
            };
            const auto arguments = [&](Use use) {
                checkAll(now->target + 1, now->right, use);
                return std::span<const any>(places + now->target + 1, now->right);
            };
            const auto jump = [&](int to) {
                QarUserStop::Obey();
                next = subroutine_->instructions.data() + to;
            };

            switch (now->action) {
            case Action::Calculate:
                if (QarScriptCalculateNumbers(now->operation, at(now->left), at(now->right), places[now->target]))
                    break;
                for (const int operand : {now->left, now->right})
                    check(operand, IsLogical(now->operation) ? Use::Condition : Use::Inside);
                if (IsComparison(now->operation)) {
                    WarnOfUnit(at(now->left), at(now->right));
                    WarnOfUnit(at(now->right), at(now->left));
                }
                if (now->operation == Operator::DivideInteger || now->operation == Operator::Remainder)
                    for (const int operand : {now->left, now->right}) WarnOfRounding(now->operation, at(operand));
                CalculateOthers(now->operation, at(now->left), at(now->right), places[now->target]);
                break;
            case Action::Invert:
                check(now->left, Use::Condition);
                places[now->target] = QarScriptInvert(at(now->left));
                break;
            case Action::Copy:
                places[now->target] = take(now->left);
                break;
            case Action::TakeText:
                places[now->target] = at(now->left)->vt == VT_BSTR ? std::move(places[now->left]) : at(now->left);
                break;
            case Action::ValueOf:
                places[now->target] = QarScriptValueFor(code_.names[now->right], at(now->left));
                break;
            case Action::Assign:
                if (AssignNumber(places[now->target], at(now->left))) break;
                check(now->left, IsObject(places[now->target]) ? Use::Outside : Use::Inside);
                Assign(now, take(now->left), code_.names[now->right]);
                break;
            case Action::AssignObject: {
                check(now->left, Use::Outside);
                any object = take(now->left);
                if (object->vt == VT_EMPTY) object = any(static_cast<QarBaseDispatch*>(nullptr)); // nothing was found
                if (object->vt != VT_DISPATCH) QarScriptError::Fail("SetRefused", {code_.names[now->right]});
                places[now->target] = std::move(object);
                break;
            }

            case Action::NeedElements:
            case Action::NeedObject:
                if (at(now->left)->vt == VT_EMPTY) {
                    if (const Unset* unset = FindUnset(now->left); unset && IsMisspelt(*unset)) FailUnset(*unset);
                    if (now->action == Action::NeedElements) FailMissing(code_, code_.names[now->right]);
                }
                NeedObject(at(now->left), code_.names[now->right], isVariable(now->left));
                places[now->target] = take(now->left);
                break;
            case Action::GetMember:
                places[now->target] =
                    QarScriptGetMember(*places[now->target]->pdispVal, code_.names[now->left], arguments(Use::Outside));
                break;
            case Action::PutMember:
                QarScriptPutMember(*places[now->target]->pdispVal, code_.names[now->left], arguments(Use::Outside));
                break;
            case Action::CallBuiltin: {
                const QarScriptBuiltin& builtin = *code_.builtins[now->left];
                if (now->right < builtin.least || now->right > builtin.most)
                    QarScriptError::FailCount(builtin.name, now->right, builtin.least, builtin.most);
                places[now->target] = builtin.call(arguments(Use::Inside));
                break;
            }
            case Action::CallSubroutine: {
                const QarScriptCode::Subroutine& subroutine = code_.subroutines[now->left];
                const int expected = subroutine.arguments;
                if (now->right != expected) QarScriptError::FailCount(subroutine.name, now->right, expected, expected);
                checkAll(now->target + 1, expected, Use::Inside);
                callers_.push_back({subroutine_, next, first_});
                Enter(subroutine, first_ + now->target + 1);
                jump(0);
                break;
            }
            case Action::HandBack:
                break; // done when the call has ended
            case Action::FailMissing:
                FailMissing(code_, code_.names[now->left]);
            case Action::WarnOfUnit:
                if (QarScriptHasOtherUnit(at(now->left - 1), at(now->left)))
                    Warn("ParameterInValuate", {code_.names[now->right]});
                break;
            case Action::Return:
                Leave(take(now->left));
                if (callers_.empty()) return;
                subroutine_ = callers_.back().subroutine;
                next = callers_.back().next;
                first_ = callers_.back().first;
                callers_.pop_back();
                break;

            case Action::Jump:
                jump(now->target);
                break;
            case Action::JumpIf:
                if (isTrue(now->left)) jump(now->target);
                break;
            case Action::JumpUnless:
                if (!isTrue(now->left)) jump(now->target);
                break;

            case Action::BeginCount:
                checkAll(now->left, 3, Use::Inside);
                BeginCount(places + now->left);
                Assign(now, places[now->left]);
                if (!IsWithin(places[now->target], places + now->left)) jump(now->right);
                break;
            case Action::Count:
                Step(places[now->target], places + now->left);
                if (IsWithin(places[now->target], places + now->left)) jump(now->right);
                break;
            case Action::BeginItems:
                places[now->left] = QarScriptBeginItems(places[now->left]);
                break;
            case Action::NextItem: {
                any item;
                if (QarScriptNextItem(places[now->left], item))
                    places[now->target] = std::move(item);
                else
                    jump(now->right);
                break;
            }
            }
        }
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        if (!error->GetErrorLine()) error->SetErrorLine(now->line);
        throw;
    } catch (const std::length_error&) { // of all texts together
        QarScriptError::Fail("Overflow", {}, now->line);
    } catch (const std::bad_alloc&) {
        const auto error = QarMake<QarScriptError>(QarError::Caught()->GetNLSMessage());
        error->SetErrorLine(now->line);
        throw QarScriptError::ThrowSmartPtr(error);
    }
}
