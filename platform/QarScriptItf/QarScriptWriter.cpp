/*
 * Collects the instructions of a subroutine and hands out numbers for its variables, kept values,
 * results and constants. Begin must come before anything is written, and End has to follow the
 * last instruction, since only then the preliminary places become final. Constants, builtins and
 * names are shared by all subroutines of the text, so their numbers go on from one to the next.
 */
#include "QarScriptWriter.h"

#include <algorithm>

namespace
{
// The places of what is kept and of results follow those of the variables, whose number is known only at the end. Until
// then, they are counted from here.
constexpr int firstKept = 1 << 29, firstResult = 1 << 30;
} // namespace

void QarScriptWriter::Begin(QarScriptCode::Subroutine& subroutine)
{
    subroutine_ = &subroutine;
    nextPlace_ = endOfPlaces_ = firstResult;
    nextKept_ = firstKept;
}

void QarScriptWriter::End()
{
    // With 3 variables and 2 kept places, results begin at 5: firstKept + 1 becomes 4, and
    // firstResult becomes 5. Constants, variables and targets of jumps are smaller than firstKept
    // and stay as they are.
    const int variables = static_cast<int>(subroutine_->variables.size()), results = variables + nextKept_ - firstKept;
    const auto settle = [&](int& operand) {
        if (operand >= firstResult)
            operand += results - firstResult;
        else if (operand >= firstKept)
            operand += variables - firstKept;
    };
    for (QarScriptInstruction& instruction : subroutine_->instructions) {
        settle(instruction.target);
        settle(instruction.left);
        settle(instruction.right);
    }
    subroutine_->firstResult = results;
    subroutine_->places = endOfPlaces_ - firstResult + results;
}

int QarScriptWriter::Write(Action action, int target, int left, int right)
{
    subroutine_->instructions.push_back({action, {}, {}, {}, line, target, left, right, 0});
    return Here() - 1;
}

int QarScriptWriter::PlaceOf(const QarUnicodeString& name)
{
    const int next = static_cast<int>(subroutine_->variables.size());
    return subroutine_->variables.try_emplace(name, next).first->second;
}

int QarScriptWriter::Variable(const QarScriptWord& name)
{
    // Asked before PlaceOf, which adds the name.
    const bool isNew = !IsVariable(name.name);
    const int variable = PlaceOf(name.name);
    // A name that was only read so far is set after all, so it moves from the unset names to the
    // undeclared ones.
    if (subroutine_->unset.erase(variable) || isNew) subroutine_->undeclared[variable] = name.text;
    return variable;
}

int QarScriptWriter::Declare(const QarScriptWord& name, QarScriptType type)
{
    const int variable = PlaceOf(name.name);
    subroutine_->unset.erase(variable);
    subroutine_->undeclared.erase(variable);
    if (type != QarScriptType::Any) subroutine_->types[variable] = type;
    return variable;
}

int QarScriptWriter::ReadVariable(const QarScriptWord& name)
{
    const bool isNew = !IsVariable(name.name);
    const int variable = PlaceOf(name.name);
    // A name that is known already was set, declared or noted before, so the line of its first
    // reading remains.
    if (isNew) subroutine_->unset.insert({variable, {name.text, {}, name.line}});
    return variable;
}

int QarScriptWriter::Constant(const any& value)
{
    text_.constants.push_back(value);
    // The first constant gets -1, the second -2, which no place can have.
    return -static_cast<int>(text_.constants.size()); // ~ of its number
}

int QarScriptWriter::Builtin(const QarScriptBuiltin& function)
{
    text_.builtins.push_back(&function);
    return static_cast<int>(text_.builtins.size()) - 1;
}

int QarScriptWriter::Name(const QarUnicodeString& name)
{
    const auto [found, isNew] = names_.try_emplace(name, static_cast<int>(text_.names.size()));
    if (isNew) text_.names.push_back(name);
    return found->second;
}

int QarScriptWriter::Keep(int count)
{
    const int first = nextKept_;
    // Kept places aren't given back before the next Begin.
    nextKept_ += count;
    return first;
}

int QarScriptWriter::TakePlace()
{
    // Remembers the most places in use at once: after taking three, giving them back and taking
    // one, it still counts three.
    endOfPlaces_ = std::max(endOfPlaces_, nextPlace_ + 1);
    return nextPlace_++;
}
