#pragma once

#include "QarZebFctExpr.h"

#include <functional>

// The unit check of a whole text, in the order in which it runs. A local variable of type Real measures what was
// assigned to it last. Branches may leave different things in it: what follows is then checked for each of them.
//
// When the text runs, such a variable is a plain number, whether the text was checked or not.
bool QarZebCheckUnits(QarZebTerm& body, const QarZebEvalContext* context);

// What the action in the parameter declares for its calls. Null for anything else.
QarIZebSignature_var QarZebDeclarationIn(const QarIZebParm_var& parameter);
// The same for a variable, which a text that is being made doesn't know yet.
using QarZebDeclarationOfAction = std::function<QarIZebSignature_var(const QarIZebTerm_var& variable)>;

// The first call that gives an action something else than its arguments measure, which is reported; null if there is
// none.
const QarZebFctExpr* QarZebFindMisfitCall(QarZebTerm& body, const QarZebDeclarationOfAction& declarationOf);
