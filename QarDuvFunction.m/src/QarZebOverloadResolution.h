#pragma once

#include "QarZebMethodDictionary.h"

// The search for the signature that fits a call, over candidates of its name that are shown one by one.
class QarZebOverloadResolution
{
  public:
    // `lazy` takes candidates that can't run, too. The operands may be null.
    QarZebOverloadResolution(const QarZebCall& call, bool lazy, QarZebSignatureFromExprTree* operands);

    // True when no later candidate can be better.
    bool Try(const QarIZebSignature_var& candidate);
    template <class Candidates>
    bool TryAll(const Candidates& candidates)
    {
        for (const auto& candidate : candidates)
            if (Try(candidate)) return true;
        return false;
    }

    const QarIZebSignature_var& Chosen() const { return chosen_; }
    // The best of the candidates that don't fit, for messages.
    const QarIZebSignature_var& Nearest() const { return nearest_; }
    // Whether the chosen one gets a list in place of repeated arguments.
    bool TakesListForRepeated() const { return chosenTakesList_; }
    // Gives variables without type the types that the chosen signature asks for. Only at the end, or these would decide
    // which of the next candidates fit.
    void SettleOpenVariables() const;

  private:
    void Choose(const QarIZebSignature_var& candidate);
    bool MayCut(const QarIZebSignature& candidate) const;
    bool IsBetter(const QarIZebSignature& candidate) const;

    bool IsUsable(const QarIZebSignature_var& candidate);
    bool IsSameCallable(const QarIZebSignature& candidate) const;
    bool TakesArguments(const QarIZebSignature& candidate, double& score);
    bool TakesArgument(const QarIZebArg& declared, int i, bool mayBeList);
    bool IsOpen(const QarIZebType_var& given) const;
    int GivenCount() const { return static_cast<int>(call_.arguments.size()); }
    const QarIZebType_var& Given(int i) const { return call_.arguments[i - 1]; }

    const QarZebCall& call_;
    bool lazy_;
    QarZebSignatureFromExprTree* operands_;
    QarIZebSignature_var chosen_, nearest_;
    double nearestScore_ = 0;
    bool takesList_ = false; // the candidate that is being tried
    bool chosenTakesList_ = false;
};
