#pragma once

#include "QarISpecObject.h"
#include "QarIZebRelation.h"

#include <string>

// For somebody who wrote "NAME = TEXT" or "NAME: TYPE = TEXT" where TEXT should be a plain value. All are empty when
// the text doesn't tell what was meant.

// The commands that compute the parameter from the text.
std::string HowToCompute(const QarUnicodeString& assignment, const QarISpecObject_var& root);
// The command that gives an existing parameter this text: by the formula that computes it, if there is one.
std::string HowToChange(const QarUnicodeString& assignment, const QarIZebRelation_var& formula,
                        const QarISpecObject_var& root);
// The end of a message about a value that isn't taken.
std::string AdviceOnValue(const QarUnicodeString& assignment, const QarISpecObject_var& root);
