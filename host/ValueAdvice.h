#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"

#include <string>

// For somebody who wrote "NAME = TEXT" or "NAME: TYPE = TEXT". All are empty when the text doesn't tell what was meant.

// The commands that compute the parameter from the text; `isForFormula`: by a formula, for which the parameter is made
// anew.
std::string HowToCompute(const QarUnicodeString& assignment, const QarISpecObject_var& root, bool isForFormula = false);
// The command that gives an existing parameter this text: by the formula that computes it, if there is one.
std::string HowToChange(const QarUnicodeString& assignment, const QarIZebRelation_var& formula,
                        const QarISpecObject_var& root);
// The unit that a number without one gets. Empty for a value with its own, and where everybody expects it.
QarUnicodeString UnitMeant(const QarIZebType_var& type, const QarUnicodeString& value);
// The end of a message about a value that isn't taken.
std::string AdviceOnValue(const QarUnicodeString& assignment, const QarISpecObject_var& root);
