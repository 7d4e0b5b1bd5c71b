#pragma once

#include "QarIZebMKSUnit.h"
#include "QarZebFctExpr.h"

#include <functional>

// Sees a text while its terms have the units that they have at that place.
class QarZebUnitObserver
{
  public:
    // An assignment, condition or other call, or the whole value of a formula. May come several times.
    virtual void See(QarZebTerm& calculation) = 0;
    // What such a variable measures in a loop over the list. Null when that stays open.
    virtual QarIZebMKSUnit_var UnitInLoop(QarZebFvar& variable, QarZebTerm& list) = 0;

  protected:
    ~QarZebUnitObserver() = default;
};

// The unit check of a whole text, in the order in which it runs. A local variable of type Real measures what was
// assigned to it last. Branches may leave different things in it: what follows is then checked for each of them.
//
// When the text runs, such a variable is a plain number, whether the text was checked or not.
bool QarZebCheckUnits(QarZebTerm& body, const QarZebEvalContext* context, QarZebUnitObserver* observer = nullptr);

// What the action in the parameter declares for its calls. Null for anything else.
QarIZebSignature_var QarZebDeclarationIn(const QarIZebParm_var& parameter);
// The same for a variable, which a text that is being made doesn't know yet.
using QarZebDeclarationOfAction = std::function<QarIZebSignature_var(const QarIZebTerm_var& variable)>;

// The first call that gives an action something else than its arguments measure, which is reported; null if there is
// none.
const QarZebFctExpr* QarZebFindMisfitCall(QarZebTerm& body, const QarZebDeclarationOfAction& declarationOf);
