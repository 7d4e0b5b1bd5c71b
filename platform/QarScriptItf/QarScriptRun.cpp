/*
 * Runs the instructions of a parsed script. Run prepares shared variables and arguments and passes
 * a subroutine to Execute, which enters it and lets Continue step through the instructions until
 * the outermost call returns. Values lie in one vector, places_, where a call has a window that
 * begins at first_; the window of a called subroutine begins at the arguments that its caller laid
 * out. An error leaves Continue as an exception, failed_ tells its instruction, and Recover finds
 * where to go on, if anywhere. The count of calls and the flag for broken limits are shared by
 * nested runs.
 */
#include "QarScriptRun.h"

#include "QarScriptError.h"
#include "QarScriptMembers.h"
#include "QarScriptMistake.h"
#include "QarScriptNumbers.h"
#include "QarScriptValues.h"
#include "QarUserStop.h"
#include "QarZebSpelling.h"

#include <algorithm>
#include <cmath>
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
// Whether they had too many calls or too much text: no script may go on then, or they would never end.
bool isBeyondLimits = false;
// The limit for the places of all calls in a run. Only a huge text needs more.
constexpr std::size_t mostPlaces = 1 << 22;

bool IsPlain(const any& value)
{
    constexpr VARTYPE others[] = {VT_DISPATCH, VT_ARRAY, VT_EMPTY, VT_NULL};
    return std::ranges::find(others, value->vt) == std::end(others);
}

// HandBack asks this before it converts, because no error may come from there.
bool IsTruthValue(const any& value)
{
    bool truth = false;
    return SUCCEEDED(ReadVariant(*value, truth));
}

// As the type that a variable is declared with, where operators go by it.
any AsDeclared(const any& value, QarScriptType type)
{
    any plain = QarScriptValueOf(value);
    double number = 0;
    if (type == QarScriptType::Text) return QarScriptToText(plain);
    const bool isNumber = type == QarScriptType::Real || type == QarScriptType::Integer;
    // A text that reads as a number counts as one: "2" + "3" from two variables declared as reals
    // gives 5, where plain texts would be joined. Other texts stay as they are.
    return isNumber && plain->vt == VT_BSTR && SUCCEEDED(ReadVariant(*plain, number)) ? any(number) : plain;
}

// The short way for plain numbers. False sends the caller the long way, as for a variable with an
// object, which must not simply be overwritten here.
bool AssignNumber(any& variable, const any& value)
{
    return variable->vt != VT_DISPATCH && QarScriptCopyNumber(value, variable);
}

bool IsLogical(Operator operation)
{
    return operation == Operator::And || operation == Operator::Or || operation == Operator::Xor;
}

[[noreturn]] void FailMissing(const QarScriptCode::Text& code, const QarUnicodeString& name)
{
    // The names of the script and of the builtins are compared next, so that a similar one can be
    // suggested in the message.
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
    // Subtracting 0 makes a number of a text, so a first value of "1" counts as 1.
    for (any* value = state; value < state + 3; ++value) *value = QarScriptCalculate(Operator::Subtract, *value, 0);
    // With a step of 0 the variable would never move towards the limit.
    if (QarScriptToReal(state[2]) == 0) QarScriptError::Fail("ZeroStep");
}

void Step(any& variable, const any* state)
{
    // The script may have put something other than a number into the variable during the pass;
    // then the general calculation and assignment decide.
    if (!QarScriptCalculateNumbers(Operator::Add, variable, state[2], variable))
        QarScriptAssign(variable, QarScriptCalculate(Operator::Add, variable, state[2]));
}

// Steps that add up to the limit may go beyond it by a rounding error. Its size follows from the step, since nothing is
// close to a limit of 0 by its own size.
[[gnu::noinline]] bool IsWithinAbout(const any& value, const any& limit, const any& step)
{
    // Counting from 0 to 0.3 by 0.1 ends at 0.30000000000000004, about 6e-17 beyond the limit.
    // That is less than 1e-6 * 0.1, so the last pass still takes place. With a negative step the
    // difference is turned round, so that `beyond` is positive past the limit in both directions.
    const double number = QarScriptToReal(value), last = QarScriptToReal(limit), by = QarScriptToReal(step);
    const double beyond = by > 0 ? number - last : last - number;
    return beyond <= 0 || beyond < 1e-6 * std::abs(by);
}

bool IsWithin(const any& value, const any* state)
{
    const any &limit = state[1], &step = state[2];
    // Three whole numbers are compared exactly, without the tolerance. The step can't be 0 here,
    // since BeginCount refuses that, so what isn't positive counts down.
    if (value->vt != VT_I4 || limit->vt != VT_I4 || step->vt != VT_I4) return IsWithinAbout(value, limit, step);
    return step->lVal > 0 ? value->lVal <= limit->lVal : value->lVal >= limit->lVal;
}

// Null for what stands in no statement, such as the end of the subroutine.
const QarScriptInstruction* EndOfStatement(const QarScriptCode::Subroutine& subroutine,
                                           const QarScriptInstruction* instruction)
{
    // The first match is taken as the innermost, so the list must have inner statements before
    // those around them. A statement from 4 to 7 holds the instructions 4, 5 and 6, and the result
    // is instruction 7.
    const int number = static_cast<int>(instruction - subroutine.instructions.data());
    const auto innermost = std::ranges::find_if(subroutine.statements, [&](const auto& statement) {
        return statement.first <= number && number < statement.end;
    });
    return innermost == subroutine.statements.end() ? nullptr : subroutine.instructions.data() + innermost->end;
}
} // namespace

QarScriptRun::QarScriptRun(const QarScriptCode::Text& code, const std::vector<QarScriptPublished>& published,
                           const std::vector<int>& awaited)
    : code_(code), published_(published), awaited_(awaited), callsAround_(calls)
{
    // The names are looked up as they stand among the shared names and the variables of the code,
    // so their letter case has to be settled first.
    for (QarScriptPublished& object : published_) object.name.ToLower();
}

QarScriptRun::~QarScriptRun()
{
    // Set back rather than counted down, because an error can leave calls that were entered and
    // not ended.
    calls = callsAround_;
    // While a script around this one still runs, the flag stays set and stops that one too. The
    // end of the outermost run clears it.
    isBeyondLimits &= calls > 0;
}

void QarScriptRun::Run(const QarScriptCode::Subroutine& subroutine, std::span<const any> arguments)
{
    // A published object takes the place of a shared variable with its name; the others begin with
    // the first value of their type.
    for (const auto& [name, type] : code_.shared) {
        const auto object = std::ranges::find(published_, name, &QarScriptPublished::name);
        shared_.push_back(object == published_.end() ? QarScriptFirstValue(type) : any(object->object));
    }
    // Comes before the arguments are laid out, since it uses the same places from 1 on, and Leave
    // empties them.
    if (!shared_.empty()) Execute(code_.outside);

    // Place 0 stands where a caller would have the place for the result, so the outermost window
    // begins at 1. The vector may already be larger from the code outside.
    places_.resize(std::max(places_.size(), arguments.size() + 1)); // one for the result
    std::ranges::copy(arguments, places_.begin() + 1);
    // A copy of the arguments as they came, since the subroutine may change its places and Leave
    // empties them.
    if (!awaited_.empty()) given_.assign(arguments.begin(), arguments.end());
    Execute(subroutine);
    TellOfNoEffect(subroutine);
}

void QarScriptRun::Execute(const QarScriptCode::Subroutine& subroutine)
{
    QarUserStop::Obey();
    // Set before Enter, so that an error there finds a line to report. It is also where the loop
    // below begins.
    failed_ = subroutine.instructions.data();
    try {
        // Stands outside the inner try: an error on entering the outermost subroutine doesn't get
        // to Recover.
        Enter(subroutine, 1);
        for (const QarScriptInstruction* next = failed_; next;) {
            try {
                Continue(next);
                next = nullptr;
            } catch (const QarScriptError::ThrowSmartPtr& error) {
                // A line that was set nearer to the mistake is kept.
                if (!error->GetErrorLine()) error->SetErrorLine(failed_->line);
                next = Recover(*error.operator->());
                if (!next) throw;
            }
        }
    } catch (const std::length_error&) { // of all texts together
        isBeyondLimits = true;
        QarScriptError::Fail("Overflow", {}, failed_->line);
    } catch (const std::bad_alloc&) {
        // Running out of memory is reported as an error of the script, with its line, but doesn't
        // set the flag for broken limits.
        const auto error = QarMake<QarScriptError>(QarError::Caught()->GetNLSMessage());
        error->SetErrorLine(failed_->line);
        throw QarScriptError::ThrowSmartPtr(error);
    }
}

// Calls

void QarScriptRun::Enter(const QarScriptCode::Subroutine& subroutine, std::size_t first)
{
    const std::size_t end = first + subroutine.places;
    // Nothing is undone when this fails: Recover gives up once the flag is set, and the destructor
    // restores `calls`.
    if (++calls > QarScriptCode::deepest || end > mostPlaces) {
        isBeyondLimits = true;
        QarScriptError::Fail("TooDeep");
    }
    // Only grows. The values may move to other memory, so pointers and references into places_
    // don't hold across this line.
    places_.resize(std::max(places_.size(), end));
    subroutine_ = &subroutine;
    first_ = first;
    // A call begins without a handler of its own. That of the caller waits in callers_.
    handler_ = {};

    // The arguments come first in the window and are already filled by the caller, so they are
    // left alone here. Behind them variables are emptied up to firstResult, then get the first
    // value of their declared type.
    any* places = places_.data() + first;
    std::fill(places + subroutine.arguments, places + subroutine.firstResult, any());
    for (const auto& [place, type] : subroutine.types)
        if (place >= subroutine.arguments) places[place] = QarScriptFirstValue(type);
    // An argument with the name of a published object keeps what the caller gave; another variable
    // of that name gets the object.
    for (const auto& [name, object] : published_) {
        const auto variable = subroutine.variables.find(name);
        if (variable != subroutine.variables.end() && variable->second >= subroutine.arguments)
            places[variable->second] = object;
    }
    if (!code_.isExplicit) return;
    // Has to follow the published objects: a variable that one of them filled is no longer empty
    // and isn't refused.
    for (const auto& [place, unset] : subroutine.unset)
        if (places[place]->vt == VT_EMPTY) FailUnset(unset, unset.line);
    for (const QarUnicodeString& names : subroutine.declarations) Warn("NotDeclared", {names});
}

const QarScriptInstruction* QarScriptRun::Leave()
{
    // Must come first: it reads the places of the ending call and the entry of its caller, which
    // the lines below clear and remove.
    if (!callers_.empty()) HandBack();
    --calls;
    // Lets go of the objects and texts of the call now, not at the end of the run, and leaves
    // nothing for the next call that uses these places.
    std::fill_n(places_.data() + first_, subroutine_->places, any());
    if (callers_.empty()) return nullptr;

    const Caller& caller = callers_.back();
    subroutine_ = caller.subroutine;
    first_ = caller.first;
    handler_ = caller.handler;
    // Copied, because `caller` refers to the entry that pop_back destroys.
    const QarScriptInstruction* const next = caller.next;
    callers_.pop_back();
    return next;
}

void QarScriptRun::HandBack()
{
    const Caller& caller = callers_.back();
    // The instructions behind a call tell which arguments return to which variables. They are read
    // here while the call ends; Continue passes over them afterwards.
    for (const QarScriptInstruction* back = caller.next; back->action == Action::HandBack; ++back) {
        const Argument& argument = subroutine_->declared[back->Argument()];
        any& value = places_[first_ + back->Argument()];
        const auto [receiver, type] = FindReceiver(caller, *back);
        if (!receiver) continue;
        // A negative `left` marks an argument whose change isn't stored. A warning follows if the
        // subroutine declares it ByRef and the value did change.
        if (back->left < 0) {
            // A variable that holds a published object keeps it; others receive the value, which
            // can be moved because Leave empties its place next.
            if (argument.passing == Argument::ByRef && !IsUnchanged(*receiver, value))
                Warn("ChangeLost", {subroutine_->name + " " + code_.names[back->right]});
        } else if (!QarScriptObjectIn(*receiver) || !IsPublished(*caller.subroutine, back->target)) {
            *receiver = std::move(value);
            // No error here: the call has ended, perhaps with one. What doesn't fit fails where it is used.
            if (type != QarScriptType::Truth || IsTruthValue(*receiver))
                Convert(*receiver, type, code_.names[back->right]);
        }
    }
}

QarScriptRun::Receiver QarScriptRun::FindReceiver(const Caller& caller, const QarScriptInstruction& back)
{
    // A target behind the variables means an item that KeepItem noted: the array in that place and
    // the index in the next one.
    const bool isItem = back.target >= static_cast<int>(caller.subroutine->variables.size());
    if (!isItem) return {&Variable(caller.first, back.target), back.leftType};
    QarScriptArray* array = QarScriptArray::In(Variable(caller.first, back.target));
    const std::size_t item = Variable(caller.first, back.target + 1)->lVal;
    // The call may have made the array smaller: index 5 of an array that now has 3 items has no
    // receiver.
    if (!array || item >= array->Items().size()) return {};
    return {&array->Items()[item], array->Type()};
}

bool QarScriptRun::IsUnchanged(const any& former, const any& now)
{
    // Objects, arrays, empty and null are compared by their type alone, since an operator could
    // fail on them.
    if (!IsPlain(former) || !IsPlain(now)) return former->vt == now->vt;
    return QarScriptIsTrue(QarScriptCalculate(Operator::Equal, former, now));
}

bool QarScriptRun::IsPublished(const QarScriptCode::Subroutine& subroutine, int variable) const
{
    return std::ranges::any_of(published_, [&](const QarScriptPublished& published) {
        const auto found = subroutine.variables.find(published.name);
        return found != subroutine.variables.end() && found->second == variable;
    });
}

// Errors that the script handles

const QarScriptInstruction* QarScriptRun::Recover(const QarScriptError& error)
{
    // A script that handled this error could call itself again without end.
    if (isBeyondLimits) return nullptr;
    // Comes before the search for a handler, so that a stop by the user isn't left to the script.
    QarUserStop::Obey();
    // Ends calls until one has a handler. Leave gives the instruction behind the call, so the one
    // before it, the call itself, becomes the place of the failure in the caller. The outermost
    // call isn't ended here; its error goes on to Execute.
    while (!handler_.IsReady()) {
        if (callers_.empty()) return nullptr;
        failed_ = Leave() - 1;
    }
    // Kept for GetError. The calls without a handler have ended by now, so their changes to
    // arguments have been handed back.
    errorNumber_ = error.GetNumber();
    errorText_ = error.GetNLSDiagnostic();
    const QarScriptInstruction* behind = EndOfStatement(*subroutine_, failed_);
    // Without a statement around the failure there is nowhere to go on, and null lets Execute
    // throw the error again. Otherwise the script continues behind the failed statement, or at its
    // handler, which can return there with ResumeNext.
    if (!behind || handler_.target == QarScriptCode::Subroutine::IsLeftOut) return behind;
    handler_.behind = behind;
    return subroutine_->instructions.data() + handler_.target;
}

// Variables

void QarScriptRun::Assign(const QarScriptInstruction* now, any value, const QarUnicodeString& name)
{
    any& variable = Variable(now->target);
    if (QarScriptObjectIn(variable)) {
        bool isNeeded = false;
        // For a parameter that counts as a copy, the object must not receive the value. Emptying
        // the variable first makes QarScriptAssign meet an empty variable instead of the object.
        const Argument* copy = FindCopy(*subroutine_, now, callers_.size(), isNeeded);
        if (copy && !isNeeded && QarScriptCanSetValue(variable)) Warn("ParameterKept", {copy->name});
        if (copy) variable = any();
    }
    QarScriptAssign(variable, std::move(value), name);
}

void QarScriptRun::Convert(any& value, QarScriptType type, const QarUnicodeString& name)
{
    if (!IsPlain(value)) return;
    // A number becomes true or false here, while texts and others take the same way through
    // QarScriptIsTrue, which decides what they mean.
    if (type == QarScriptType::Truth && value->vt != VT_BOOL) value = QarScriptIsTrue(value);
    // For whole numbers only reals are rounded. A text stays a text, even in a variable declared
    // as Integer.
    if (type != QarScriptType::Integer || value->vt != VT_R8) return;
    const any former = value;
    int nearest = 0;
    const HRESULT status = ReadVariant(*former, nearest);
    // A real that doesn't fit an int stays a real without its fraction: 3000000000.4 becomes
    // 3000000000. The warning is given only when reading as an int reports that it rounded.
    value = FAILED(status) ? any(std::nearbyint(former->dblVal)) : any(nearest);
    if (status == DISP_S_ROUNDED) Warn("FractionLost", {name, QarScriptToText(former), QarNumberText(nearest)});
}

void QarScriptRun::NeedObject(const QarScriptInstruction* now, const QarUnicodeString& name)
{
    const any& value = Value(now->left);
    // Returns quietly for an object. The rest looks for the message that fits best, from the
    // particular to the general, so the order of the checks matters.
    if (QarScriptObjectIn(value)) return;
    // Places from 0 up to the number of variables are local variables. Those behind are results of
    // expressions, which have no name of their own that the user could correct.
    const bool isLocal = now->left >= 0 && now->left < static_cast<int>(subroutine_->variables.size());
    const bool isVariable = isLocal || code_.IsShared(now->left);
    if (value->vt == VT_EMPTY) {
        if (const Unset* unset = FindUnset(now->left); unset && unset->IsMisspelt()) FailUnset(*unset);
        // An unset name with positions behind it was probably meant as a function, so the message
        // speaks of a missing one.
        const bool isFunction = now->action == Action::GetItem && FindUnset(now->left);
        if (isFunction) FailMissing(code_, name);
        const bool hasPositions = now->action == Action::GetItem || now->action == Action::PutItem;
        if (isVariable && hasPositions) QarScriptError::Fail("NoPlacesYet", {name});
    }
    if (QarScriptArray::In(value)) QarScriptError::FailValue(value, "AnObject");
    if (isVariable) QarScriptMistake::RefuseForeign(name);
    QarScriptError::Fail(isVariable ? "NoObjectInVariable" : "ObjectRequired", {name});
}

// Operands and operators

void QarScriptRun::CheckAll(const QarScriptInstruction* now, int first, int count, Use use)
{
    for (int place = first; place < first + count; ++place) Check(now, place, use);
}

std::span<const any> QarScriptRun::Arguments(const QarScriptInstruction* now, Use use)
{
    // The arguments stand behind the place of the result: with target 7 and 2 arguments they are 8
    // and 9. The span holds until places_ grows.
    CheckAll(now, now->target + 1, now->right, use);
    return {places_.data() + first_ + now->target + 1, static_cast<std::size_t>(now->right)};
}

void QarScriptRun::Calculate(const QarScriptInstruction* now)
{
    const any &left = Value(now->left), &right = Value(now->right);
    const Operator operation = now->operation;
    // The operands are checked before the calculation, so that a particular message comes before
    // the general one of the operator.
    for (const int operand : {now->left, now->right})
        Check(now, operand, IsLogical(operation) ? Use::Condition : Use::Inside);
    if (QarScriptCompares(operation)) {
        WarnOfUnit(left, right);
        WarnOfUnit(right, left);
    }
    if (operation == Operator::DivideInteger || operation == Operator::Remainder)
        for (const any* operand : {&left, &right}) WarnOfRounding(operation, *operand);

    any& result = places_[first_ + now->target];
    // When the result goes to the place of the left operand, the text is extended there. A long
    // chain of joins then doesn't build a new text at each step.
    if (operation == Operator::Join && &left == &result)
        QarScriptAppend(result, right);
    else if (now->leftType != QarScriptType::Any || now->rightType != QarScriptType::Any)
        result = QarScriptCalculate(operation, AsDeclared(left, now->leftType), AsDeclared(right, now->rightType));
    else
        result = QarScriptCalculate(operation, left, right);
}

// Items

static const QarUnicodeString itemMember = "Item";

any QarScriptRun::GetItem(const QarScriptInstruction* now, const any& holder)
{
    const std::span<const any> positions(places_.data() + first_ + now->target + 1, now->right);
    // An array is asked directly. Otherwise the holder must be an object, and its member "Item"
    // gets the positions.
    if (QarScriptArray* array = QarScriptArray::In(holder)) return array->Items()[array->Find(positions)];
    NeedObject(now, code_.names[now->name]);
    return QarScriptGetMember(*holder->pdispVal, itemMember, positions);
}

void QarScriptRun::PutItem(const QarScriptInstruction* now, const any& holder)
{
    // The value comes last, behind the positions: with 3 arguments the first two are positions.
    const std::span<any> arguments(places_.data() + first_ + now->target + 1, now->right);
    any& value = arguments.back();
    if (QarScriptArray* array = QarScriptArray::In(holder)) {
        any& item = array->Items()[array->Find(arguments.first(arguments.size() - 1))];
        if (value->vt == VT_DISPATCH) // with "Set"
            item = std::move(value);
        else if (!AssignNumber(item, value))
            QarScriptAssign(item, std::move(value));
        // An item follows the type of its array, as a variable follows its declaration.
        return Convert(item, array->Type(), code_.names[now->name]);
    }
    NeedObject(now, code_.names[now->name]);
    QarScriptPutMember(*holder->pdispVal, itemMember, arguments);
}

void QarScriptRun::KeepItem(const QarScriptInstruction* now, const any& holder)
{
    // Finds the item before the call, so that its result returns to the same item even if the call
    // changes the variables in the positions. The number of positions comes from the next
    // instruction. A holder without an array leaves an empty place, in which FindReceiver finds
    // nothing.
    any* const places = places_.data() + first_;
    const QarScriptArray* array = QarScriptArray::In(holder);
    places[now->target] = array ? holder : any();
    const std::span<const any> positions(places + now->right + 1, now[1].right);
    places[now->target + 1] = array ? static_cast<int>(array->Find(positions)) : 0;
}

void QarScriptRun::Resize(const QarScriptInstruction* now)
{
    any& variable = Variable(now->target);
    QarScriptArray* array = QarScriptArray::In(variable);
    if (array && now->action == Action::DeclareArray) return; // a declaration in a loop counts once
    std::vector<QarScriptArray::Bounds> dimensions;
    // Two places for each dimension: with 2 dimensions, places 0 and 1 hold the bounds of the
    // first, 2 and 3 those of the second.
    const any* positions = places_.data() + first_ + now->left;
    for (int i = 0; i < now->right; ++i)
        dimensions.push_back({QarScriptToInteger(positions[2 * i]), QarScriptToInteger(positions[2 * i + 1])});
    // An array that exists is resized in place, and the flag tells whether its contents stay. Only
    // a new one takes its type from the instruction.
    if (array)
        array->Resize(std::move(dimensions), now->action == Action::ResizeKeeping);
    else
        variable = QarScriptArray::Make(std::move(dimensions), now->leftType);
}

void QarScriptRun::BeginItems(const QarScriptInstruction* now)
{
    // Two places hold the state of the loop: the array with the index of the next item, or in the
    // first place what QarScriptBeginItems makes of the object.
    any* state = &places_[first_ + now->left];
    if (QarScriptArray::In(*state)) {
        state[1] = 0;
        return;
    }
    if (IsPlain(*state)) QarScriptError::FailValue(*state, "ACollection");
    NeedObject(now, code_.names[now->right]);
    *state = QarScriptBeginItems(*state);
}

bool QarScriptRun::NextItem(const QarScriptInstruction* now)
{
    any* state = &places_[first_ + now->left];
    any item;
    if (QarScriptArray* array = QarScriptArray::In(*state)) {
        const std::size_t next = state[1]->lVal;
        // Compared with the present size, so a loop ends early if its body shrinks the array. At
        // the end the variable isn't touched and keeps its last item.
        if (next >= array->Items().size()) return false;
        item = array->Items()[next];
        state[1] = static_cast<int>(next) + 1;
    } else if (!QarScriptNextItem(*state, item))
        return false;
    Variable(now->target) = QarScriptArray::Separate(std::move(item));
    return true;
}

void QarScriptRun::Continue(const QarScriptInstruction* next)
{
    const QarScriptInstruction* now = next;
    try {
        for (;;) {
            // `next` moves on before the instruction runs, so jumps, calls and returns just
            // replace it, and `now` still tells what failed.
            now = next++;
            // Taken anew for each instruction, since a call may move the places and changes
            // first_.
            any* const places = places_.data() + first_;
            switch (now->action) {
            case Action::Calculate:
                // Numbers are done here at once; whatever this refuses goes on to Calculate with
                // its checks and warnings.
                if (QarScriptCalculateNumbers(now->operation, Value(now->left), Value(now->right), places[now->target]))
                    break;
                [[fallthrough]];
            case Action::CalculateByTypes:
                Calculate(now);
                break;
            case Action::Invert:
                Check(now, now->left, Use::Condition);
                places[now->target] = QarScriptInvert(Value(now->left));
                break;
            case Action::Copy:
                if (!QarScriptCopyNumber(Value(now->left), places[now->target])) places[now->target] = Take(now->left);
                break;
            case Action::ValueOf:
                if (QarScriptCopyNumber(Value(now->left), Variable(now->target))) break;
                Variable(now->target) = Value(now->left)->vt == VT_DISPATCH
                                            ? QarScriptValueFor(code_.names[now->right], Value(now->left))
                                            : Take(now->left);
                break;

            case Action::Append:
                // Only a variable with a text is extended in place, and then the next two
                // instructions are passed over. Otherwise nothing happens here and those two do
                // the work.
                if (Variable(now->target)->vt != VT_BSTR) break;
                Check(now, now->left, Use::Inside);
                QarScriptAppend(Variable(now->target), Value(now->left));
                next += 2;
                break;
            case Action::Assign:
                if (AssignNumber(Variable(now->target), Value(now->left))) break;
                // A variable with an object may pass the value on to that object, so the value is
                // checked as one that leaves the script.
                Check(now, now->left, QarScriptObjectIn(Variable(now->target)) ? Use::Outside : Use::Inside);
                Assign(now, Take(now->left), code_.names[now->right]);
                break;
            case Action::AssignObject: {
                Check(now, now->left, Use::Outside);
                any object = Take(now->left);
                if (object->vt == VT_EMPTY) object = any(static_cast<QarBaseDispatch*>(nullptr)); // nothing was found
                if (object->vt != VT_DISPATCH) QarScriptError::Fail("SetRefused", {code_.names[now->right]});
                Variable(now->target) = std::move(object);
                break;
            }
            case Action::Convert:
                Convert(Variable(now->target), now->leftType, code_.names[now->right]);
                break;
            case Action::Separate:
                places[now->left] = QarScriptArray::Separate(std::move(places[now->left]));
                break;

            case Action::NeedObject:
                if (!QarScriptObjectIn(Value(now->left))) NeedObject(now, code_.names[now->right]);
                places[now->target] = Take(now->left);
                break;
            case Action::GetMember:
                // NeedObject must have put the object in this place before, since its type isn't
                // checked again. The result then replaces the object.
                places[now->target] = QarScriptGetMember(*places[now->target]->pdispVal, code_.names[now->left],
                                                         Arguments(now, Use::Outside));
                break;
            case Action::PutMember:
                QarScriptPutMember(*places[now->target]->pdispVal, code_.names[now->left],
                                   Arguments(now, Use::Outside));
                break;
            case Action::TryItem:
                // A name with parentheses can mean an item or a call. An array gives an item; an
                // object does so unless a subroutine call comes next. In the other cases the next
                // instruction makes the call.
                if (!QarScriptArray::In(Value(now->left)) &&
                    (next->action == Action::CallSubroutine || !QarScriptObjectIn(Value(now->left))))
                    break;
                ++next; // the call
                [[fallthrough]];
            case Action::GetItem:
                // Called for its checks; GetItem takes the positions from the places itself.
                Arguments(now, QarScriptArray::In(Value(now->left)) ? Use::Inside : Use::Outside);
                places[now->target] = GetItem(now, Value(now->left));
                break;
            case Action::PutItem:
                Arguments(now, QarScriptArray::In(Value(now->left)) ? Use::Inside : Use::Outside);
                PutItem(now, Value(now->left));
                break;
            case Action::KeepItem:
                KeepItem(now, Value(now->left));
                break;

            case Action::CallBuiltin: {
                const QarScriptBuiltin& builtin = *code_.builtins[now->left];
                if (now->right < builtin.least || now->right > builtin.most)
                    QarScriptError::FailCount(builtin.name, now->right, builtin.least, builtin.most);
                const std::span<const any> given(places + now->target + 1, now->right);
                // A builtin that asks about its arguments gets them unchecked, so that it can
                // answer even for values that Check would refuse.
                places[now->target] = builtin.call(builtin.asks ? given : Arguments(now, Use::Inside));
                break;
            }
            case Action::CallSubroutine: {
                const QarScriptCode::Subroutine& subroutine = code_.subroutines[now->left];
                const int expected = subroutine.arguments;
                if (now->right != expected) QarScriptError::FailCount(subroutine.name, now->right, expected, expected);
                CheckAll(now, now->target + 1, expected, Use::Inside);
                // Saved before Enter, which overwrites the subroutine, the window and the handler.
                callers_.emplace_back(subroutine_, next, first_, handler_);
                // With first_ 1 and target 7 the arguments begin at place 9, which becomes the new
                // first_. The result later goes to first_ - 1, place 8, which is the caller's
                // target.
                Enter(subroutine, first_ + now->target + 1);
                next = JumpTo(0);
                break;
            }
            case Action::HandBack:
                break; // done when the call has ended
            case Action::FailMissing:
                if (now->right) QarScriptError::FailForReason(code_.names[now->left]);
                FailMissing(code_, code_.names[now->left]);
            case Action::WarnOfUnit:
                if (QarScriptHasOtherUnit(Value(now->left - 1), Value(now->left)))
                    Warn("ParameterInValuate", {code_.names[now->right]});
                break;
            case Action::WarnOfItem:
                WarnOfItem(now);
                break;
            case Action::Return: {
                // The result and its place are taken before Leave, which empties the window and
                // sets first_ back to that of the caller.
                any result = Take(now->left);
                const std::size_t place = first_ - 1;
                // Has to be told while the places of the outermost call still hold their last
                // values.
                if (callers_.empty()) TellOfLostChanges();
                next = Leave();
                // The outermost call has no caller to receive the result, and the run of
                // instructions ends here.
                if (!next) return;
                places_[place] = std::move(result);
                break;
            }

            case Action::Jump:
                next = JumpTo(now->target);
                break;
            case Action::JumpIf:
                if (IsTrue(now, now->left)) next = JumpTo(now->target);
                break;
            case Action::JumpUnless:
                if (!IsTrue(now, now->left)) next = JumpTo(now->target);
                break;

            case Action::BeginCount:
                // The three places are the first value, the limit and the step. If the first value
                // is already beyond the limit, the loop is left out by a jump behind it.
                CheckAll(now, now->left, 3, Use::Inside);
                BeginCount(places + now->left);
                Assign(now, places[now->left]);
                if (!IsWithin(Variable(now->target), places + now->left)) next = JumpTo(now->right);
                break;
            case Action::Count: {
                any& variable = Variable(now->target);
                // Steps before it compares: a loop from 1 to 3 leaves the variable at 4. Here
                // `right` leads back to the body, whereas in BeginCount it leads out of the loop.
                Step(variable, places + now->left);
                if (IsWithin(variable, places + now->left)) next = JumpTo(now->right);
                break;
            }
            case Action::BeginItems:
                Check(now, now->left, Use::Outside);
                BeginItems(now);
                break;
            case Action::NextItem:
                if (!NextItem(now)) next = JumpTo(now->right);
                break;

            case Action::DeclareArray:
            case Action::Resize:
            case Action::ResizeKeeping:
                Resize(now);
                break;
            case Action::Erase:
                // The items return to the first value of their type, while the array keeps its
                // size.
                if (QarScriptArray* array = QarScriptArray::In(Variable(now->target)))
                    std::ranges::fill(array->Items(), QarScriptFirstValue(array->Type()));
                else
                    QarScriptError::FailValue(Variable(now->target), "AnArray");
                break;
            case Action::BeginWith:
                if (QarScriptArray* array = QarScriptArray::In(places[now->target])) array->BeginWith(now->left);
                break;

            case Action::OnError:
                handler_.target = now->target;
                // A new handler also forgets the last error. When errors are to end the script
                // again, its number and text stay readable.
                if (handler_.target != QarScriptCode::Subroutine::EndsScript) errorNumber_ = 0, errorText_ = {};
                break;
            case Action::ResumeNext:
                if (!handler_.behind) QarScriptError::Fail("NothingToResume");
                // Cleared as it is used: a second ResumeNext without a new error in between fails
                // with "NothingToResume".
                next = std::exchange(handler_.behind, nullptr);
                break;
            case Action::GetError:
                places[now->target] = now->left ? any(errorText_) : any(errorNumber_);
                break;
            case Action::PutError:
                errorNumber_ = QarScriptToInteger(Value(now->left));
                // The text belonged to the former number.
                errorText_ = {};
                break;
            }
        }
    } catch (...) {
        // `next` may already point elsewhere, so `now` is noted. Execute takes the line from it
        // and Recover the statement.
        failed_ = now;
        throw;
    }
}
