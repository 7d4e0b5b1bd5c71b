#pragma once

#include "QarIZebMKSUnit.h"
#include "QarZebEvalContext.h"
#include "QarZebTreeWalk.h"

#include <optional>

// What a part of a text is meant to measure, by all that stands around it: the call in W + ceil(L) is a length, and a
// number in 5 > ceil(L). All give null where nobody knows.

// Asked during a walk through a value, which is meant to have a unit itself.
class QarZebMeantUnits
{
  public:
    // The walk stays the caller's.
    QarZebMeantUnits(const QarZebTreeWalk& walk, const QarIZebMKSUnit_var& ofValue) : walk_(walk), ofValue_(ofValue) {}

    // Of the last term.
    QarIZebMKSUnit_var Find();

  private:
    struct Known {
        const QarZebTerm* node;
        QarIZebMKSUnit_var unit;
    };

    const QarZebTreeWalk& walk_;
    const QarIZebMKSUnit_var ofValue_;
    std::vector<Known> known_; // on the way to the last term for which somebody has asked
};

// A local variable or argument, by the first use that tells it. A quantity tells more than a number.
QarIZebMKSUnit_var QarZebMeantUnit(const QarZebFvar& variable, const QarZebTerm& text);
// The current call, in the text of a relation.
QarIZebMKSUnit_var QarZebMeantUnit(const QarZebEvalContext* context);

// The place of a call that is a factor in a value.
struct QarZebPlaceInProduct {
    QarIZebMKSUnit_var ofFactor, ofProduct; // as they are meant; null where nobody knows
    bool isDivisor;

    static std::optional<QarZebPlaceInProduct> Find(const QarZebFctExpr& call, const QarZebTerm& value,
                                                    const QarIZebMKSUnit_var& ofValue);
};

// Whether the number converts between radians and degrees, as that in A*180/PI.
bool QarZebConvertsAngle(const QarZebTerm& number);
