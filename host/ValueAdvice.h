#pragma once

#include "QarISpecObject.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParm.h"
#include "QarIZebRelationExp.h"
#include "RelationText.h"

#include <string>

// Whether "set" takes values for it: it isn't read-only, and nothing computes it.
bool CanBeSet(const QarIZebParm_var& parameter);

// The commands that do what a user meant who wrote "NAME = TEXT" or "NAME: TYPE = TEXT" in any command, each in quotes.
// They may delete a parameter and make it anew. Empty when the text doesn't tell what was meant.

// For a text that is no value but a formula. A new list is filled by `fill`, or else by a formula.
std::string HowToCompute(const QarUnicodeString& assignment, const QarISpecObject_var& root, const char* fill = "set ");
// For a rule instead of a formula for that parameter, which goes. Empty when something else drives the parameter.
std::string HowToWriteRule(const QarIZebParm_var& computed, const QarUnicodeString& rule);
// Where that gives nothing: why no parameter can take what the text computes, as the end of a message.
std::string WhyNotToCompute(const QarUnicodeString& assignment, const QarISpecObject_var& root);
// The same for any text, also for a value.
std::string HowToWrite(const QarUnicodeString& assignment, const QarISpecObject_var& root);

// For a parameter that a design table drives: the command that chooses the only row with the value. Empty for none.
std::string HowToChooseRowWith(const QarIZebParm_var& parameter, const QarUnicodeString& value,
                               const QarISpecObject_var& root);

// For a parameter that can't keep a value which a text gives it: "NAME: TYPE = VALUE" of one that could, and the
// commands that make it anew. Empty when these would lose something.
QarUnicodeString DeclarationOfFit(const QarZebUnfitParameter& unfit);
std::string HowToRetype(const RefusedValue& refused, const QarISpecObject_var& root);

// For whoever has written the text of a relation: when it is a rule that can't be active, since it corrects its own
// results, the reactions that do the same.
void TellHowToReact(const QarIZebRelationExp_var& relation, const QarISpecObject_var& root);

// The commands that make or modify a check, where the text behind its condition says what its failure means. The first
// one begins like that. Empty where there is no such text.
std::string HowToWarn(const std::string& command, const QarUnicodeString& check, const QarUnicodeString& body,
                      const QarISpecObject_var& root);

// The command that gives a relation or action its present text again, in which names then mean what they do by now.
// Empty when no command reaches it, and for a relation that is off, which would be switched on.
std::string HowToReadAgain(const QarIZebRelationExp_var& relation, const QarISpecObject_var& root);

// The unit that a number without one gets. Empty where everybody expects it, and for types without units.
QarUnicodeString UnexpectedUnit(const QarIZebType_var& type);
bool IsBareNumber(const QarUnicodeString& value);
// A bare number as such a quantity takes it.
std::string WithOwnUnit(const QarUnicodeString& number, const QarIZebMagnitude_var& quantity);
// Tells whoever has given such a number, as the value of that name or as "this".
void TellOfUnit(const QarIZebParm_var& parameter, const QarUnicodeString& value, const QarUnicodeString& name = "");
// Tells that the point in a number such as 1.250mm is taken for a decimal one. The place names its cell.
void TellOfPoint(const QarUnicodeString& value, const std::string& place);
