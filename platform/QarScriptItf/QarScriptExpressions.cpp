#include "QarScriptParser.h"

#include <algorithm>

// Expressions: what a name, a member or an operator with its operands becomes.
namespace
{
using Word = QarScriptWord;

enum Strength { Xor, Or, And, Not, Compare, Join, Add, Remainder, DivideInteger, Multiply, Negate, Power };

struct Operator {
    Word::Kind word;
    QarScriptOperator operation;
    int strength;
};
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

// What `list(1)` means when no function has that name.
const Word defaultMember{Word::Name, 0, "Item", "item"};
} // namespace

QarScriptParser::Access QarScriptParser::ReadAccess()
{
    Access access{false, &Expect(Word::Name), writer_.NextPlace()};
    for (;;) {
        if (Is(Word::Open)) {
            if (access.hasArguments || (!access.isMember && !IsFunction(*access.word)))
                access = MemberOf(access, defaultMember, Action::NeedElements);
            const Nesting nesting(parentheses_);
            Expect(Word::Open);
            if (!Is(Word::Close)) ReadArguments(access);
            access.hasArguments = true;
            Expect(Word::Close);
        } else if (Skip(Word::Dot))
            access = MemberOf(access, Expect(Word::Name), Action::NeedObject);
        else
            return access;
    }
}

// Refuses a word of another language, but only with "Option Explicit": there, a name that nothing sets fails before the
// script runs, and this error tells more. Other scripts may have the word in a branch that never runs.
void QarScriptParser::RefuseForeign(const Word& name) const
{
    if (code_.isExplicit) QarScriptMistake::RefuseForeign(name.text, name.line);
}

QarScriptParser::Access QarScriptParser::MemberOf(const Access& access, const Word& name, Action need)
{
    const bool isUnknown = !access.isMember && !writer_.IsVariable(access.word->name) && !IsFunction(*access.word);
    if (isUnknown) RefuseForeign(*access.word);
    PlaceObject(ValueOf(access), access.place, need);
    return {true, &name, access.place};
}

bool QarScriptParser::IsFunction(const Word& word) const
{
    return code_.numbers.contains(word.name) || QarFindScriptBuiltin(word.name);
}

QarScriptParser::Operand QarScriptParser::ValueOf(const Access& access)
{
    const Word& word = *access.word;
    if (access.isMember || access.hasArguments) return Call(access);
    const any* constant = writer_.IsVariable(word.name) ? nullptr : QarFindScriptConstant(word.name);
    if (constant) return {writer_.Constant(*constant), &word};
    return writer_.IsVariable(word.name) || !IsFunction(word) ? Operand{writer_.ReadVariable(word), &word}
                                                              : Call(access);
}

QarScriptParser::Operand QarScriptParser::Call(const Access& access)
{
    writer_.LeaveResult(access.place);
    if (access.isMember)
        writer_.Write(Action::GetMember, access.place, writer_.Name(access.word->text), access.count);
    else if (const auto found = code_.numbers.find(access.word->name); found != code_.numbers.end()) {
        writer_.Write(Action::CallSubroutine, access.place, found->second, access.count);
        WriteReferences(access);
    } else if (const QarScriptBuiltin* builtin = QarFindScriptBuiltin(access.word->name))
        writer_.Write(Action::CallBuiltin, access.place, writer_.Builtin(*builtin), access.count);
    else {
        Mistake().RefuseDeclaration();
        RefuseForeign(*access.word);
        writer_.Write(Action::FailMissing, 0, writer_.Name(access.word->text));
    }
    return {access.place, access.word};
}

void QarScriptParser::ReadArguments(Access& access)
{
    if (writer_.NextPlace() == access.place) writer_.TakePlace();
    do {
        const std::size_t first = position_;
        ReadArgument();
        const bool isVariable = position_ == first + 1 && writer_.IsVariable(Before().name);
        if (isVariable) access.variables.emplace_back(access.count, &Before());
        ++access.count;
    } while (Skip(Word::Comma));
}

// Behind a call: which variables take what it does with their arguments.
void QarScriptParser::WriteReferences(const Access& access)
{
    for (const auto& [argument, variable] : access.variables)
        writer_.Write(Action::HandBack, writer_.ReadVariable(*variable), access.isInBrackets ? ~argument : argument,
                      writer_.Name(variable->text));
}

void QarScriptParser::ReadArgument()
{
    const int place = writer_.NextPlace();
    Place(ReadExpression(), place);
}

// Puts a result where it is needed, unless it is there.
void QarScriptParser::Place(const Operand& value, int place, Action action)
{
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
    writer_.WriteCalculation(operation, place, left.place, right.place);
    writer_.LeaveResult(place);
    return {place, left.word};
}

QarScriptParser::Operand QarScriptParser::ReadOperand()
{
    switch (Current().kind) {
    case Word::Name:
        return ValueOf(ReadAccess());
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

QarScriptParser::Operand QarScriptParser::ReadNegation()
{
    const Nesting nesting(parentheses_);
    Expect(Word::Minus);
    const int place = writer_.NextPlace();
    const Operand value = ReadExpression(Negate + 1);
    return Calculate(QarScriptOperator::Subtract, {writer_.Constant(0), value.word}, value, place);
}

QarScriptParser::Operand QarScriptParser::ReadInversion()
{
    const Nesting nesting(parentheses_);
    Expect(Word::Not);
    const int place = writer_.NextPlace();
    Place(ReadExpression(Not + 1), place, Action::Invert);
    return {place, &Before()};
}
