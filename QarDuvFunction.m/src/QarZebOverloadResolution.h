#pragma once

#include "QarIZebFvar.h"
#include "QarIZebSignature.h"
#include "QarIZebType.h"

#include <vector>

class QarZebSignatureFromExprTree;

// The search for the signature that fits a call, over candidates that are shown one by one.
class QarZebOverloadResolution
{
  public:
    // `lazy` takes candidates that can't run, too. The operands may be null.
    QarZebOverloadResolution(const QarIZebSignature_var& call, bool lazy, QarZebSignatureFromExprTree* operands);

    // True when no later candidate can be better.
    bool Try(const QarIZebSignature_var& candidate);
    template <class Candidates>
    bool TryAll(const Candidates& candidates)
    {
        for (const auto& candidate : candidates)
            if (Try(candidate)) return true;
        return false;
    }

    QarIZebSignature_var Chosen() const { return chosen_; }
    // The misfit that came furthest.
    QarIZebSignature_var Nearest() const { return nearest_; }
    bool TookListForRepeated() const { return tookList_; }

  private:
    // What a variable without type is going to be if the candidate is taken.
    struct ExpectedType {
        QarIZebFvar_var variable;
        QarIZebType_var type;
    };

    bool IsSameCallable(const QarIZebSignature& candidate) const;
    bool IsUsable(const QarIZebSignature_var& candidate);
    bool TakesArguments(const QarIZebSignature& candidate, double& score);
    bool TakesArgument(const QarIZebArg& declared, int i, bool mayBeList);
    bool TakesValue(const QarIZebType_var& given, const QarIZebType_var& declared, int i, bool mayBeList);
    bool IsBetter(const QarIZebSignature& candidate) const;

    const QarIZebSignature_var& call_;
    const QarListValQarBaseUnknown_var& arguments_; // those of the call
    bool lazy_;
    QarZebSignatureFromExprTree* operands_;
    QarIZebSignature_var chosen_, nearest_;
    double nearestScore_ = 0;
    bool tookList_ = false;
    std::vector<ExpectedType> expected_; // by the candidate that is being tried
};
