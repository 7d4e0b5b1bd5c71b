#include "QarZebOverloadResolution.h"

#include "QarIZebFunction.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebSignatureFromExprTree.h"
#include "QarZebSwitches.h"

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
} // namespace

QarZebOverloadResolution::QarZebOverloadResolution(const QarIZebSignature_var& call, bool lazy,
                                                   QarZebSignatureFromExprTree* operands)
    : call_(call), arguments_(*call->Prototype()), lazy_(lazy), operands_(operands)
{
}

bool QarZebOverloadResolution::Try(const QarIZebSignature_var& candidate)
{
    if (!candidate || (!lazy_ && !IsRunnable(candidate)) || !IsUsable(candidate)) return false;
    if (!arguments_.Size()) {
        chosen_ = candidate;
        return true;
    }
    if (!candidate->PrototypeSize()) return false;
    const bool isExact = TypeOf(*candidate->Prototype(), 1) == TypeOf(arguments_, 1);
    if (isExact || !chosen_ || IsBetter(*candidate)) chosen_ = candidate;
    return isExact;
}

// An item of a list may be anything: an operator then counts rather than joins texts.
bool QarZebOverloadResolution::IsBetter(const QarIZebSignature& candidate) const
{
    if (call_->Notation() != QarIZebSignature::OperatorMode) return false;
    for (int i = 1; i <= arguments_.Size(); ++i)
        if (TypeOf(arguments_, i) == QarZebContext::UndefinedType && TypeOf(*chosen_->Prototype(), i)->IsaString() &&
            TypeOf(*candidate.Prototype(), i)->IsaReal())
            return true;
    return false;
}

bool QarZebOverloadResolution::IsSameCallable(const QarIZebSignature& candidate) const
{
    const QarIZebArg_var result = candidate.ReturnedArg(), wanted = call_->ReturnedArg();
    return result && wanted && candidate.Notation() == call_->Notation() && candidate.Name() == call_->Name() &&
           result->Type()->IsaKindOf(wanted->Type());
}

bool QarZebOverloadResolution::IsUsable(const QarIZebSignature_var& candidate)
{
    if (!IsSameCallable(*candidate)) return false;
    expected_.clear();
    double score = 0;
    if (!TakesArguments(*candidate, score)) {
        if (!nearest_ || score > nearestScore_) {
            nearest_ = candidate;
            nearestScore_ = score;
        }
        return false;
    }
    for (const ExpectedType& expected : expected_) operands_->SetExpectedType(expected.variable, expected.type);
    return true;
}

// The score is the last argument that fits, or 0.5 when the number of arguments does.
bool QarZebOverloadResolution::TakesArguments(const QarIZebSignature& candidate, double& score)
{
    const QarListValQarBaseUnknown_var& declared = *candidate.Prototype();
    const int given = arguments_.Size(), count = declared.Size();
    const bool isVariable = candidate.HasVariableArgNb(), repeats = isVariable && given >= count;
    const int rank = candidate.RankOfOptionalArguments();
    const int firstOptional = rank || !isVariable ? rank : count;

    if (!repeats) {
        const bool fits = firstOptional ? given >= firstOptional - 1 && given <= count : given == count;
        if (!fits) return false;
        score = 0.5;
    }
    if (!count) return true; // takes whatever it gets
    for (int i = 1; i <= given; ++i) {
        const int position = std::min(i, count);
        const bool mayBeList = repeats && i == count && given == count;
        if (!TakesArgument(*QarIZebArg_var(declared[position]), i, mayBeList)) return false;
        score = position;
    }
    return true;
}

bool QarZebOverloadResolution::TakesArgument(const QarIZebArg& declared, int i, bool mayBeList)
{
    const QarIZebType_var given = TypeOf(arguments_, i), type = declared.Type();
    // Old texts are read as they were written: only the fifth argument could be an output.
    const bool isOutput = declared.GetMode() != QarIZebArg::In && (QarZebExprServices::LanguageVersion > 1 || i == 5);
    if (!isOutput) return TakesValue(given, type, i, mayBeList);

    const bool isOpen = !QarZebEnhancedParser && operands_ && given == QarZebContext::UndeterminedType;
    if (!isOpen) return QarZebExprServices::CanBeValuatedBy(given, type);
    if (!operands_->CanBeValuatedBy(i, type)) return false;
    expected_.push_back({operands_->GetFvar(i), QarZebContext::UndeterminedType});
    return true;
}

// `mayBeList`: one list may stand for all repetitions of the argument.
bool QarZebOverloadResolution::TakesValue(const QarIZebType_var& given, const QarIZebType_var& declared, int i,
                                          bool mayBeList)
{
    const bool isOpen = !QarZebEnhancedParser && operands_ && given == QarZebContext::UndeterminedType;
    const auto fits = [&](const QarIZebType_var& type) -> bool {
        if (!isOpen) return QarZebExprServices::FulfillArgumentType(given, type);
        if (!operands_->IsSupporting(i, type)) return false;
        expected_.push_back({operands_->GetFvar(i), type});
        return true;
    };
    if (fits(declared)) return true;
    if (mayBeList && fits(QarParmDictionary::ListType)) {
        tookList_ = true;
        return true;
    }
    return !isOpen && QarZebExprServices::AreCompatibleTypes(given->Name(), declared->Name());
}
