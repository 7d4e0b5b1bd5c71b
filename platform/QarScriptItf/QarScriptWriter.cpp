#include "QarScriptWriter.h"

#include <algorithm>

namespace
{
// The places of results follow those of the variables, whose number is known only at the end. Until then, they are
// counted from here.
constexpr int firstResult = 1 << 30;
} // namespace

void QarScriptWriter::Begin(QarScriptCode::Subroutine& subroutine)
{
    subroutine_ = &subroutine;
    nextPlace_ = endOfPlaces_ = firstResult;
}

void QarScriptWriter::End()
{
    const int variables = static_cast<int>(subroutine_->variables.size());
    const auto settle = [&](int& operand) {
        if (operand >= firstResult) operand += variables - firstResult;
    };
    for (QarScriptInstruction& instruction : subroutine_->instructions) {
        settle(instruction.target);
        settle(instruction.left);
        settle(instruction.right);
    }
    subroutine_->places = endOfPlaces_ - firstResult + variables;
}

int QarScriptWriter::Write(Action action, int target, int left, int right)
{
    subroutine_->instructions.push_back({action, {}, line, target, left, right});
    return Here() - 1;
}

void QarScriptWriter::WriteCalculation(QarScriptOperator operation, int target, int left, int right)
{
    At(Write(Action::Calculate, target, left, right)).operation = operation;
}

int QarScriptWriter::Variable(const QarUnicodeString& name)
{
    const int next = static_cast<int>(subroutine_->variables.size());
    const int variable = subroutine_->variables.try_emplace(name, next).first->second;
    subroutine_->unset.erase(variable);
    if (variable < subroutine_->arguments) subroutine_->declared[variable].isSet = true;
    return variable;
}

int QarScriptWriter::ReadVariable(const QarScriptWord& name)
{
    if (IsVariable(name.name)) return subroutine_->variables.at(name.name);
    const int variable = Variable(name.name);
    subroutine_->unset.insert({variable, {name.text, {}, name.line}});
    return variable;
}

int QarScriptWriter::Constant(const any& value)
{
    text_.constants.push_back(value);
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

int QarScriptWriter::TakePlace()
{
    endOfPlaces_ = std::max(endOfPlaces_, nextPlace_ + 1);
    return nextPlace_++;
}
