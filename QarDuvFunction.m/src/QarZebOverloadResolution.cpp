#include "QarZebOverloadResolution.h"

#include "QarIZebFunction.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebSignatureFromExprTree.h"
#include "QarZebSwitches.h"

#include <algorithm>

namespace
{
QarIZebType_var TypeOf(const QarListValQarBaseUnknown_var& arguments, int i)
{
    return QarIZebArg_var(arguments[i])->Type();
}

bool IsRunnable(const QarIZebSignature_var& signature)
{
    const QarIZebFunction_var function = signature;
    return function && function->IsRunnable();
}

// Old texts are read as they were written: only the fifth argument could be an output.
bool IsOutput(const QarIZebArg& declared, int i)
{
    return declared.GetMode() != QarIZebArg::In && (QarZebExprServices::LanguageVersion > 1 || i == 5);
}
} // namespace

QarZebOverloadResolution::QarZebOverloadResolution(const QarZebCall& call, bool lazy,
                                                   QarZebSignatureFromExprTree* operands)
    : call_(call), lazy_(lazy), operands_(operands)
{
}

bool QarZebOverloadResolution::Try(const QarIZebSignature_var& candidate)
{
    if (!candidate || (!lazy_ && !IsRunnable(candidate)) || !IsUsable(candidate)) return false;
    const bool isExact =
        call_.arguments.empty() ||
        (candidate->PrototypeSize() && TypeOf(*candidate->Prototype(), 1) == Given(1) && !MayCut(*candidate));
    if (isExact || !chosen_ || IsBetter(*candidate)) Choose(candidate);
    return isExact;
}

void QarZebOverloadResolution::Choose(const QarIZebSignature_var& candidate)
{
    chosen_ = candidate;
    chosenTakesList_ = takesList_;
}

// Whether the candidate takes an integer where the operand may be any number, and so might lose its decimals.
bool QarZebOverloadResolution::MayCut(const QarIZebSignature& candidate) const
{
    for (int i = 1; i <= std::min(GivenCount(), candidate.PrototypeSize()); ++i)
        if (Given(i) == QarZebContext::UndefinedType && TypeOf(*candidate.Prototype(), i)->IsaInteger()) return true;
    return false;
}

// Items of lists have no known type. For these, an operator that adds numbers is better than one that joins texts. The
// first such operand on which the two signatures differ decides.
bool QarZebOverloadResolution::IsBetter(const QarIZebSignature& candidate) const
{
    if (call_.notation != QarIZebSignature::OperatorMode) return false;
    const int count = std::min({GivenCount(), chosen_->PrototypeSize(), candidate.PrototypeSize()});
    for (int i = 1; i <= count; ++i) {
        if (!(Given(i) == QarZebContext::UndefinedType)) continue;
        const QarIZebType_var before = TypeOf(*chosen_->Prototype(), i), now = TypeOf(*candidate.Prototype(), i);
        if (before->IsaString() && now->IsaReal()) return true;
        if (before->IsaReal() && now->IsaString()) return false;
    }
    return false;
}

bool QarZebOverloadResolution::IsSameCallable(const QarIZebSignature& candidate) const
{
    const QarIZebArg_var result = candidate.ReturnedArg();
    return result && candidate.Notation() == call_.notation && result->Type()->IsaKindOf(call_.result);
}

bool QarZebOverloadResolution::IsUsable(const QarIZebSignature_var& candidate)
{
    if (!IsSameCallable(*candidate)) return false;
    double score = 0;
    if (TakesArguments(*candidate, score)) return true;
    if (!nearest_ || score > nearestScore_) {
        nearest_ = candidate;
        nearestScore_ = score;
    }
    return false;
}

// The score tells how near a candidate comes that doesn't fit: the position of its last argument that does. Below that,
// a method of the object with another number of arguments gets 0.75, the right number 0.5, a greater one 0.25.
bool QarZebOverloadResolution::TakesArguments(const QarIZebSignature& candidate, double& score)
{
    const QarListValQarBaseUnknown_var& declared = *candidate.Prototype();
    const int given = GivenCount(), count = declared.Size();
    const bool repeats = candidate.HasVariableArgNb() && given >= count;
    takesList_ = false;

    if (!QarZebMethodDictionary::TakesCount(candidate, given)) {
        const bool isMethod = call_.notation == QarIZebSignature::MethodMode && count;
        if (isMethod && TakesArgument(*QarIZebArg_var(declared[1]), 1, false))
            score = 0.75;
        else if (given < count)
            score = 0.25;
        return false;
    }
    if (!repeats) score = 0.5;
    if (!count) return true; // takes whatever it gets
    for (int i = 1; i <= given; ++i) {
        const int position = std::min(i, count);
        const bool mayBeList = repeats && i == count && given == count;
        if (!TakesArgument(*QarIZebArg_var(declared[position]), i, mayBeList)) return false;
        score = position;
    }
    return true;
}

// `mayBeList`: one list may stand for all repetitions of the argument.
bool QarZebOverloadResolution::TakesArgument(const QarIZebArg& declared, int i, bool mayBeList)
{
    const QarIZebType_var given = Given(i), type = declared.Type();
    const bool isOpen = IsOpen(given);
    if (IsOutput(declared, i))
        return isOpen ? operands_->CanBeValuatedBy(i, type) : QarZebExprServices::CanBeValuatedBy(given, type);

    const auto accepts = [&](const QarIZebType_var& wanted) {
        return isOpen ? operands_->IsSupporting(i, wanted) : QarZebExprServices::FulfillArgumentType(given, wanted);
    };
    if (accepts(type)) return true;
    takesList_ = mayBeList && accepts(QarParmDictionary::ListType);
    return takesList_ || (!isOpen && QarZebExprServices::AreCompatibleTypes(given->Name(), type->Name()));
}

// Whether the operand is a variable that gets its type from its use.
bool QarZebOverloadResolution::IsOpen(const QarIZebType_var& given) const
{
    return operands_ && !QarZebEnhancedParser && given == QarZebContext::UndeterminedType;
}

void QarZebOverloadResolution::SettleOpenVariables() const
{
    if (!operands_ || !chosen_ || !chosen_->PrototypeSize()) return;
    const QarListValQarBaseUnknown_var& declared = *chosen_->Prototype();
    for (int i = 1; i <= GivenCount(); ++i) {
        if (!IsOpen(Given(i))) continue;
        const QarIZebArg_var argument = declared[std::min(i, declared.Size())];
        const bool isList = chosenTakesList_ && i == declared.Size();
        const QarIZebType_var type = IsOutput(*argument, i) ? QarZebContext::UndeterminedType
                                     : isList               ? QarParmDictionary::ListType
                                                            : argument->Type();
        operands_->SetExpectedType(operands_->GetFvar(i), type);
    }
}
