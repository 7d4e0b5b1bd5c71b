/*
 * Translates expressions into actions for writer_, whose operands and results are numbered places.
 * ReadExpression() takes one operand and hands it to ReadOperators(), which goes on as long as the
 * operators bind strongly enough. Names, members, items and calls are gathered by ReadAccess(),
 * which leaves the last link unwritten; ValueOf() and Call() write it when its value is wanted. A
 * result belongs in the place that was next when its reading began, so that place is noted before
 * anything is read. What a name means depends on shared_ and code_.numbers, which have to be
 * complete before.
 */
#include "QarScriptParser.h"

#include "QarIsUtf8.h"
#include "QarScriptError.h"

#include <algorithm>
#include <charconv>

// Expressions: what a name, a member or an operator with its operands becomes.
namespace
{
using Word = QarScriptWord;

// From weakest to strongest: the order is what counts, since the values are compared and 1 is
// added to them. Moving a name changes how scripts are read.
enum Strength { Xor, Or, And, Not, Compare, Join, Add, Remainder, DivideInteger, Multiply, Negate, Power };

struct Operator {
    Word::Kind word;
    QarScriptOperator operation;
    int strength;
};
// `*` and `/` share a strength and so are calculated from left to right. Not and the sign aren't
// here because they stand before their operand, where ReadOperand() meets them.
constexpr Operator operators[] = {
    {Word::Power, QarScriptOperator::Power, Power},
    {Word::Times, QarScriptOperator::Multiply, Multiply},
    {Word::Divide, QarScriptOperator::Divide, Multiply},
    {Word::DivideInteger, QarScriptOperator::DivideInteger, DivideInteger},
    {Word::Mod, QarScriptOperator::Remainder, Remainder},
    {Word::Plus, QarScriptOperator::Add, Add},
    {Word::Minus, QarScriptOperator::Subtract, Add},
    {Word::Join, QarScriptOperator::Join, Join},
    {Word::Equal, QarScriptOperator::Equal, Compare},
    {Word::Unequal, QarScriptOperator::Unequal, Compare},
    {Word::Less, QarScriptOperator::Less, Compare},
    {Word::Greater, QarScriptOperator::Greater, Compare},
    {Word::LessEqual, QarScriptOperator::LessEqual, Compare},
    {Word::GreaterEqual, QarScriptOperator::GreaterEqual, Compare},
    {Word::Is, QarScriptOperator::Is, Compare},
    {Word::And, QarScriptOperator::And, And},
    {Word::Or, QarScriptOperator::Or, Or},
    {Word::Xor, QarScriptOperator::Xor, Xor},
};

const Operator* FindOperator(Word::Kind word)
{
    const auto* found = std::ranges::find(operators, word, &Operator::word);
    return found == std::end(operators) ? nullptr : found;
}
} // namespace

// Names

bool QarScriptParser::IsVariable(const Word& name) const
{
    // A name that is set somewhere counts as a variable even before the writer has it. If the text
    // has a subroutine of that name, being set isn't enough.
    const bool isSet = set_.contains(name.name) && !code_.numbers.contains(name.name);
    return isSet || writer_.IsVariable(name.name) || shared_.contains(name.name);
}

bool QarScriptParser::IsConstant(const QarUnicodeString& name) const
{
    // A variable of the subroutine hides a shared one of the same name, so a shared constant
    // doesn't keep the subroutine from setting its own variable.
    if (writer_.IsVariable(name)) return constants_.contains(name);
    const auto shared = shared_.find(name);
    return shared != shared_.end() && shared->second.isConstant;
}

bool QarScriptParser::IsFunction(const Word& word) const
{
    return code_.numbers.contains(word.name) || QarFindScriptBuiltin(word.name);
}

const QarScriptBuiltin* QarScriptParser::Builtin(const Word& word) const
{
    return code_.numbers.contains(word.name) ? nullptr : QarFindScriptBuiltin(word.name);
}

QarScriptParser::Operand QarScriptParser::Variable(const Word& name)
{
    const auto shared = writer_.IsVariable(name.name) ? shared_.end() : shared_.find(name.name);
    // Statements outside subroutines are held to the order of the text: there, `x = y` above `Dim
    // y` fails, whereas a subroutine may use what is declared further down.
    const bool isTooEarly =
        subroutine_ == &code_.outside && shared != shared_.end() && shared->second.declaration > position_;
    if (isTooEarly) QarScriptError::Fail("DeclaredBelow", {name.text});
    const int variable = shared == shared_.end() ? writer_.ReadVariable(name) : shared->second.place;
    return {variable, &name, TypeOf(variable)};
}

int QarScriptParser::Target(const Word& name)
{
    if (IsConstant(name.name)) QarScriptError::Fail("ConstantSet", {name.text});
    const auto shared = writer_.IsVariable(name.name) ? shared_.end() : shared_.find(name.name);
    return shared == shared_.end() ? writer_.Variable(name) : shared->second.place;
}

QarScriptParser::Type QarScriptParser::TypeOf(int variable) const
{
    if (code_.IsShared(variable)) return code_.shared[variable - QarScriptCode::Text::firstShared].type;
    const auto type = subroutine_->types.find(variable);
    return type == subroutine_->types.end() ? Type::Any : type->second;
}

// Behind a statement that gives the variable a value: some types hold less than others.
void QarScriptParser::WriteConversion(int variable, const QarUnicodeString& name)
{
    const Type type = TypeOf(variable);
    // For the other types no action is written, so the value isn't changed here.
    if (type == Type::Integer || type == Type::Truth)
        writer_.At(writer_.Write(Action::Convert, variable, 0, writer_.Name(name))).leftType = type;
}

// Members, items and calls

// At the beginning of a statement inside `With`, a point behind a blank begins the first argument: `MsgBox .Name`. So
// it does elsewhere behind a function that needs one, since that has no members.
QarScriptParser::Access QarScriptParser::ReadAccess(bool beginsStatement)
{
    // Each link is written when the next one comes, since that needs its value. The last is
    // returned unwritten, so that the caller can still decide what to do with it:
    // ReadItemToHandOver() keeps track of an item before its value is read.
    Access access = BeginAccess();
    for (;;) {
        const bool beginsArgument = beginsStatement && Current().isApart && (!withs_.empty() || NeedsArgument(access));
        if (IsWholeArray(access)) {
            position_ += 2;
        } else if (Is(Word::Open)) {
            // In `f(1)(2)` the second parenthesis belongs to the result of the first, so the call
            // becomes the holder of an item. For a variable, the first parenthesis does so
            // already.
            if (access.hasArguments || HasItems(access)) access = ItemOf(access);
            const Nesting nesting(parentheses_);
            Expect(Word::Open);
            if (!Is(Word::Close)) ReadArguments(access);
            // Also set for `f()`, where the count stays 0: ValueOf() must see a call there.
            access.hasArguments = true;
            Expect(Word::Close);
        } else if (!beginsArgument && Skip(Word::Dot))
            access = MemberOf(access, Expect(Word::Name));
        else
            return access;
    }
}

QarScriptParser::Access QarScriptParser::BeginAccess()
{
    const int place = writer_.NextPlace();
    if (Skip(Word::Dot)) {
        const Word& member = Expect(Word::Name);
        // An entry without a place stands for the error, whose members ReadError() knows. The test
        // for an empty list must come before back().
        if (!withs_.empty() && !withs_.back()) return ReadError(member);
        // The member's result will replace what lies in the place, so the object of `With` is
        // copied and stays as it is for the next member.
        if (withs_.empty())
            WriteFailure("NoWith", "." + member.text);
        else
            writer_.Write(Action::Copy, place, *withs_.back());
        writer_.LeaveResult(place);
        return {Access::Member, &member, place};
    }
    const Word& name = Expect(Word::Name);
    const bool isText = Current().text == "$" && !Current().isApart && QarFindScriptBuiltin(name.name);
    if (isText && Next().kind == Word::Open) ++position_; // `Left$` is `Left`
    if (IsError(name)) return ReadError(Skip(Word::Dot) ? Expect(Word::Name) : name);
    return {Access::Name, &name, place};
}

bool QarScriptParser::IsError(const Word& name) const
{
    // A script may use the name for a variable or subroutine of its own, which then comes first.
    return name.name == "err" && !IsVariable(name) && !IsFunction(name);
}

// `Err`, which is `Err.Number`, and what else it tells.
QarScriptParser::Access QarScriptParser::ReadError(const Word& part)
{
    constexpr std::u16string_view parts[] = {u"err", u"number", u"description", u"clear"};
    if (part.name == "raise")
        WriteFailure("NoRaise", "Exit " + QarShowScriptWord(kind_));
    else if (!std::ranges::count(parts, part.name.Units()))
        QarScriptError::FailName("NoSuchMember", part.text, "Members", {"Clear", "Description", "Number"});
    return {Access::Error, &part, writer_.NextPlace()};
}

// Refuses a word of another language, but only with "Option Explicit": there, a name that nothing sets fails before the
// script runs, and this error tells more. Other scripts may have the word in a branch that never runs.
void QarScriptParser::RefuseForeign(const QarUnicodeString& name) const
{
    if (code_.isExplicit) QarScriptMistake::RefuseForeign(name, writer_.line);
}

bool QarScriptParser::NeedsArgument(const Access& access) const
{
    if (access.kind != Access::Name || access.hasArguments || IsVariable(*access.word)) return false;
    const QarScriptBuiltin* function = Builtin(*access.word);
    return function && function->least;
}

// Whether the parenthesis behind a name begins the position of an item. A function calls itself by its name.
bool QarScriptParser::HasItems(const Access& access) const
{
    // Unknown names have items too: `x(1)` is then an array that hasn't been set. The name of the
    // function being read is left out, or `F(n - 1)` inside F would ask its result for an item.
    if (access.kind != Access::Name) return false;
    const bool isOwnName = kind_ == Word::Function && name_ && access.word->name == name_->name;
    return !isOwnName && (IsVariable(*access.word) || !IsFunction(*access.word));
}

void QarScriptParser::ExplainUnset(int variable, const char* reason)
{
    const auto unset = subroutine_->unset.find(variable);
    if (unset != subroutine_->unset.end()) unset->second.reason = reason;
}

// Whether `()` stands there behind an array, which changes nothing: `Sort a()`.
bool QarScriptParser::IsWholeArray(const Access& access) const
{
    const bool isEmpty = Is(Word::Open) && Next().kind == Word::Close;
    // With a name that is also a function, `()` isn't skipped, since it may be a call.
    return isEmpty && HasItems(access) && IsVariable(*access.word) && !IsFunction(*access.word);
}

QarScriptParser::Access QarScriptParser::ItemOf(const Access& access)
{
    const bool isOfVariable = access.kind == Access::Name && !access.hasArguments;
    const bool isUnknown = isOfVariable && !IsVariable(*access.word);
    if (isUnknown) RefuseForeign(access.word->text);
    const Operand holder = isOfVariable ? Variable(*access.word) : ValueOf(access);
    if (isUnknown) ExplainUnset(holder.place, "NoSuchSub");
    writer_.LeaveResult(access.place); // for the item, also where no positions follow
    // The last value marks a name that is both variable and function, for which Call() writes
    // TryItem and the call.
    return {Access::Item, access.word, access.place, holder, isOfVariable && IsFunction(*access.word)};
}

QarScriptParser::Access QarScriptParser::MemberOf(const Access& access, const Word& name)
{
    const Word& holder = *access.word;
    const bool isUnset = access.kind == Access::Name && !IsVariable(holder) && !code_.numbers.contains(holder.name);
    const QarUnicodeString whole = holder.text + "." + name.text;
    const bool isForeign = isUnset && QarScriptMistake::IsForeign(whole);
    if (isUnset && !QarFindScriptBuiltin(holder.name)) RefuseForeign(isForeign ? whole : holder.text);
    const Operand object = ValueOf(access);
    writer_.Write(Action::NeedObject, access.place, object.place, writer_.Name(isForeign ? whole : object.word->text));
    writer_.LeaveResult(access.place);
    return {Access::Member, &name, access.place};
}

QarScriptParser::Operand QarScriptParser::ValueOf(const Access& access)
{
    const Word& word = *access.word;
    if (access.kind != Access::Name || access.hasArguments) return Call(access);
    // The order settles which meaning wins: variables and subroutines of the text come before
    // constants, and those before builtins. A builtin that needs arguments but has none is read as
    // a variable.
    if (IsVariable(word)) return Variable(word);
    if (code_.numbers.contains(word.name)) return Call(access);
    if (const any* constant = QarFindScriptConstant(word.name)) return {writer_.Constant(*constant), &word};
    const QarScriptBuiltin* function = QarFindScriptBuiltin(word.name);
    return function && !function->least ? Call(access) : Variable(word);
}

QarScriptParser::Operand QarScriptParser::Call(const Access& access)
{
    writer_.LeaveResult(access.place);
    const Operand result{access.place, access.word};
    switch (access.kind) {
    case Access::Member:
        writer_.Write(Action::GetMember, access.place, writer_.Name(access.word->text), access.count);
        return result;
    case Access::Error:
        // `Err` and `Err.Number` both ask for the number; the description alone makes the last
        // operand 1.
        if (access.word->name == "clear")
            writer_.Write(Action::PutError, 0, writer_.Constant(0));
        else
            writer_.Write(Action::GetError, access.place, access.word->name == "description");
        return result;
    case Access::Item:
        WriteItem(access.mayBeCall ? Action::TryItem : Action::GetItem, access, access.count);
        // An item has the type declared for its array: with `Dim a(3) As String`, a(1) counts as
        // Text.
        if (!access.mayBeCall) return {access.place, access.word, access.holder.type};
        break;
    case Access::Name:
        break;
    }
    // TryItem comes here as well: the call is written behind it, with the same place and
    // arguments.
    WriteFunctionCall(access);
    const auto found = code_.numbers.find(access.word->name);
    return {access.place, access.word,
            found == code_.numbers.end() ? Type::Any : code_.subroutines[found->second].type};
}

void QarScriptParser::WriteItem(Action action, const Access& item, int count)
{
    writer_.At(writer_.Write(action, item.place, item.holder.place, count)).name = writer_.Name(item.word->text);
}

void QarScriptParser::WriteFunctionCall(const Access& access)
{
    if (const auto found = code_.numbers.find(access.word->name); found != code_.numbers.end()) {
        writer_.Write(Action::CallSubroutine, access.place, found->second, access.count);
        WriteReferences(access, found->second);
    } else if (const QarScriptBuiltin* builtin = QarFindScriptBuiltin(access.word->name)) {
        writer_.Write(Action::CallBuiltin, access.place, writer_.Builtin(*builtin), access.count);
        if (firstPosition_ && access.word->name == "array")
            writer_.Write(Action::BeginWith, access.place, firstPosition_);
    } else {
        Mistake().RefuseDeclaration();
        if (access.count) RefuseForeign(access.word->text);
        writer_.Write(Action::FailMissing, 0, writer_.Name(access.word->text));
    }
}

// Whether the text has the subroutine that is called.
bool QarScriptParser::IsOfText(const Access& access) const
{
    return access.kind != Access::Member && code_.numbers.contains(access.word->name);
}

void QarScriptParser::ReadArguments(Access& access)
{
    // Keeps the place of the result apart from the arguments, which follow it one by one: with the
    // result in 7, two arguments lie in 8 and 9. The actions are given just the place and the
    // count. If an object lies there already, nothing is taken.
    if (writer_.NextPlace() == access.place) writer_.TakePlace();
    const bool isOfText = IsOfText(access);
    do {
        const std::size_t first = position_;
        const int place = writer_.NextPlace();
        if (IsLeftOut(access))
            Place({writer_.Constant(any()), &Current()}, place);
        else if (isOfText && Is(Word::Name))
            ReadItemToHandOver(access);
        else
            ReadArgument();
        const bool isInBrackets = words_[first].kind == Word::Open;
        // `f (a)` hands over a value and not the variable. The parenthesis at the beginning also
        // keeps VariableSince() from finding a name, so nothing is handed back.
        if (isOfText && isInBrackets) writer_.Write(Action::Separate, -1, place);
        if (const Word* variable = VariableSince(first)) access.references.push_back({access.count, variable});
        ++access.count;
    } while (Skip(Word::Comma));
}

// The variable that an argument is, if it is nothing else.
const QarScriptWord* QarScriptParser::VariableSince(std::size_t first) const
{
    const Word& name = words_[first];
    // One word is the variable itself, three are `a()`, the whole array. `a + 1` has three words
    // too, so the parentheses are checked.
    const bool hasBrackets = words_[first + 1].kind == Word::Open && Before().kind == Word::Close && !IsFunction(name);
    const bool isAlone = position_ == first + 1 || (position_ == first + 3 && hasBrackets);
    return isAlone && name.kind == Word::Name && IsVariable(name) && !IsConstant(name.name) ? &name : nullptr;
}

// Whether nothing stands between the commas there, which makes the next argument empty. Functions ask for some.
bool QarScriptParser::IsLeftOut(const Access& access) const
{
    // `f(, 1)` begins with a comma, `f(1, )` ends behind one. A builtin that needs 1 argument may
    // have its second left out but not its first; a subroutine of the text needs them all written.
    if (!Is(Word::Comma) && !(Is(Word::Close) && Before().kind == Word::Comma)) return false;
    if (access.kind == Access::Member) return true;
    const QarScriptBuiltin* function = Builtin(*access.word);
    return function && access.count >= function->least;
}

// Reads an argument of a subroutine of the text. An item of an array takes what the argument has at the end.
void QarScriptParser::ReadItemToHandOver(Access& function)
{
    const int place = writer_.NextPlace();
    const Access access = ReadAccess();
    const bool isAlone = Is(Word::Comma) || Is(Word::Close) || EndsStatement();
    if (isAlone && access.kind == Access::Item && !access.mayBeCall) {
        // This has to come before ValueOf(), which puts the item's value over its place and gives
        // up the positions that KeepItem needs.
        const int kept = writer_.Keep(2);
        writer_.Write(Action::KeepItem, kept, access.holder.place, access.place);
        function.references.push_back({function.count, access.word, kept});
    }
    // An argument may go on behind the item, as in `a(1) + 2`; strength 0 takes any operator.
    Place(ReadOperators(ValueOf(access), 0, place), place);
}

// Behind a call: which variables and items take what it does with their arguments.
void QarScriptParser::WriteReferences(const Access& access, int called)
{
    const std::vector<bool>& isHandedBack = setNames_[called].isHandedBack;
    for (const auto& [argument, word, item] : access.references) {
        const bool isSet = argument < static_cast<int>(isHandedBack.size()) && isHandedBack[argument];
        if (!isSet || (item && access.isInBrackets)) continue;
        const int target = item ? *item : access.isInBrackets ? Variable(*word).place : Target(*word);
        // `~` marks the case in brackets and keeps the number: 0 becomes -1 and 2 becomes -3. A
        // minus would lose the 0.
        const int back = writer_.Write(Action::HandBack, target, access.isInBrackets ? ~argument : argument,
                                       writer_.Name(word->text));
        if (!item) writer_.At(back).leftType = TypeOf(target);
    }
}

void QarScriptParser::ReadArgument()
{
    const int place = writer_.NextPlace();
    Place(ReadExpression(), place);
}

// Puts a result where it is needed, unless it is there.
void QarScriptParser::Place(const Operand& value, int place, Action action)
{
    // A constant or a variable has a place of its own and is copied; a calculated value may lie in
    // the right one already. Actions other than Copy change the value and are written in any case.
    if (value.place != place || action != Action::Copy) writer_.Write(action, place, value.place);
    writer_.LeaveResult(place);
}

void QarScriptParser::PlaceObject(const Operand& value, int place, Action need)
{
    writer_.Write(need, place, value.place, writer_.Name(value.word->text));
    writer_.LeaveResult(place);
}

QarScriptParser::Operand QarScriptParser::ReadExpression(int leastStrength)
{
    const int place = writer_.NextPlace();
    return ReadOperators(ReadOperand(), leastStrength, place);
}

// Reads the operators behind a value, with their right operands. Their result is left at the place.
QarScriptParser::Operand QarScriptParser::ReadOperators(Operand left, int leastStrength, int place)
{
    // In `2 + 3 * 4` the right operand is read with the strength of Add plus 1; `*` is stronger,
    // so 12 is calculated first, then 14. In `9 - 3 - 2` the second minus is too weak for the
    // right operand, which gives 6 - 2 = 4. `2 ^ 3 ^ 2` goes from left to right as well and gives
    // 64.
    for (const Operator* next; (next = FindOperator(Current().kind)) && next->strength >= leastStrength;) {
        ++position_;
        const Operand right = ReadExpression(next->strength + 1);
        left = Calculate(next->operation, left, right, place);
    }
    return left;
}

QarScriptParser::Operand QarScriptParser::Calculate(QarScriptOperator operation, const Operand& left,
                                                    const Operand& right, int place)
{
    // Adding and comparing differ for texts and numbers, so the declared types go along with the
    // action.
    const bool goesByTypes = operation == QarScriptOperator::Add || QarScriptCompares(operation);
    const bool isOfTexts = goesByTypes && (left.type == Type::Text || right.type == Type::Text);
    const int calculation =
        writer_.Write(isOfTexts ? Action::CalculateByTypes : Action::Calculate, place, left.place, right.place);
    writer_.At(calculation).operation = operation;
    if (goesByTypes) {
        writer_.At(calculation).leftType = left.type;
        writer_.At(calculation).rightType = right.type;
    }
    writer_.LeaveResult(place);
    return {place, left.word};
}

QarScriptParser::Operand QarScriptParser::ReadOperand()
{
    switch (Current().kind) {
    case Word::Name:
    case Word::Dot:
        return ValueOf(ReadAccess());
    // Between two values `&` joins them, but where a value begins it introduces a hexadecimal
    // number.
    case Word::Join:
        return ReadHexadecimal();
    case Word::Constant:
        ++position_;
        return {writer_.Constant(Before().value), &Before()};
    case Word::Minus:
        return ReadNegation();
    case Word::Not:
        return ReadInversion();
    default: {
        if (!Is(Word::Open)) Mistake().FailWithout(Word::Constant);
        const Nesting nesting(parentheses_);
        Expect(Word::Open);
        const Operand value = ReadExpression();
        Expect(Word::Close);
        return value;
    }
    }
}

// Writes `0 - value`. Just `^` binds stronger than the sign: `-2 ^ 2` is 0 - 4, and `-2 * 3` is (0
// - 2) * 3.
QarScriptParser::Operand QarScriptParser::ReadNegation()
{
    const Nesting nesting(parentheses_);
    Expect(Word::Minus);
    const int place = writer_.NextPlace();
    const Operand value = ReadExpression(Negate + 1);
    return Calculate(QarScriptOperator::Subtract, {writer_.Constant(0), value.word}, value, place);
}

// `Not a = b` inverts the comparison, while in `Not a And b` the And is too weak and applies to
// the inverted a.
QarScriptParser::Operand QarScriptParser::ReadInversion()
{
    const Nesting nesting(parentheses_);
    Expect(Word::Not);
    const int place = writer_.NextPlace();
    Place(ReadExpression(Not + 1), place, Action::Invert);
    return {place, &Before()};
}

// `text = text & …`, where the rest can go behind the text that is there: a copy would take ever longer in a loop.
// Nothing in the rest may use the variable, or bind weaker than "&".
bool QarScriptParser::IsGrowingText(const Word& variable) const
{
    if (Current().name != variable.name || Next().kind != Word::Join) return false;
    // A subroutine called in the rest could change a shared variable, so for those a call rules
    // the short way out.
    const bool isShared = !writer_.IsVariable(variable.name);
    int open = 0;
    for (std::size_t i = position_ + 1; !EndsStatement(i); ++i) {
        const Word& word = words_[i];
        if (word.name == variable.name || (isShared && code_.numbers.contains(word.name))) return false;
        // Inside parentheses any operator will do: `text & (a = b)` grows, but `text & a = b` is a
        // comparison.
        open += (word.kind == Word::Open) - (word.kind == Word::Close);
        const Operator* operation = open ? nullptr : FindOperator(word.kind);
        if (operation && operation->strength < Join) return false;
    }
    return true;
}

QarScriptParser::Operand QarScriptParser::ReadGrowingText(const Word& variable)
{
    const Operand text = Variable(variable);
    position_ += 2;
    const int place = writer_.NextPlace();
    // The strength of Join itself lets the whole rest be joined first: with `text & a & b`, a & b
    // is appended at once.
    const Operand more = ReadExpression(Join);
    writer_.Write(Action::Append, text.place, more.place);
    return Calculate(QarScriptOperator::Join, text, more, place);
}

std::optional<QarScriptOperator> QarScriptParser::ReadComparison()
{
    const Operator* next = FindOperator(Current().kind);
    // Without a comparison, position_ stays where it is.
    if (!next || !QarScriptCompares(next->operation)) return {};
    ++position_;
    return next->operation;
}

// `&H1F`, where a value begins.
QarScriptParser::Operand QarScriptParser::ReadHexadecimal()
{
    const Word& digits = Next();
    const std::string_view text = digits.kind == Word::Name && !digits.isApart ? QarBytesOf(digits.name) : "";
    unsigned value = 0;
    const char* const end = text.data() + text.size();
    // `&H1F` has its digits in the word h1f and gives 31. The comparison demands that the word was
    // read to its end and that the number fits: h1g stops early, and more than 32 bits overflow.
    // Both are refused.
    const bool isNumber = text.starts_with("h") && text.size() > 1 &&
                          std::from_chars(text.data() + 1, end, value, 16) == std::from_chars_result{end, {}};
    if (!isNumber) Mistake().FailWithout(Word::Constant);
    position_ += 2;
    // `&HFFFFFFFF` fills the unsigned number and becomes -1.
    return {writer_.Constant(static_cast<int>(value)), &digits};
}
