#pragma once

#include "QarIJuxAction.h"
#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIZebSignature.h"

// Actions as the user writes them: programs that run when they are asked to, or, as part of a reaction, each time a
// parameter has changed. Nothing is made or changed by a text with a mistake, which throws Refused.

// For the arguments of an action: "x : #In Length, y : #Out Real".
QarIZebSignature_var ReadSignature(const QarUnicodeString& arguments);
QarISpecObject_var MakeAction(const QarUnicodeString& name, const QarUnicodeString& arguments,
                              const QarUnicodeString& body, const QarISpecObject_var& root);
// Reacts once it has its place and is restored.
QarISpecObject_var MakeReaction(const QarIZebParm_var& parameter, const QarUnicodeString& body,
                                const QarISpecObject_var& root);

// The feature itself if it is an action, or the action that it runs if it is a reaction. Else null.
QarIJuxAction_var ActionOf(const QarISpecObject_var& feature);
void ModifyAction(const QarIJuxAction_var& action, const QarUnicodeString& body, const QarISpecObject_var& root);
void RunAction(const QarIJuxAction_var& action, QarListValQarBaseUnknown_var& values);
// "run NAME(ARGUMENTS)", also for a script.
std::string HowToRun(const QarISpecObject_var& program);

// "NAME(ARGUMENTS): BODY", and for a reaction "REACTION: NAME = BODY". A script that this runs has its name, too.
QarUnicodeString ShowAction(const QarISpecObject_var& feature, const QarISpecObject_var& root);
