#pragma once

#include "QarIParmValuator.h"
#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarZebSpecKeys.h"

#include <array>

// Who computes a parameter, and so who may set it. But for the last question, nothing of this is asked when a parameter
// takes a value: whoever sets one for a user, a script or the text of an action asks first.

// Of the parameters in which checks and constraints tell of their last evaluation. These aren't among the outputs.
inline const std::array QarZebResultKeys = {&QARZEB_SPECKEY_result, &QARZEB_SPECKEY_satisfaction,
                                            &QARZEB_SPECKEY_distance};
// The relation or constraint that drives the parameter, or whose result it is. Null when nothing computes it.
QarIParmValuator_var QarZebDriverOf(const QarIZebParm& parameter);
// The driver that nobody else may interfere with. Null, too, for a value that a design table leaves to others.
QarIParmValuator_var QarZebSoleWriterOf(const QarIZebParm& parameter);
// Why the text that runs now, or the user, may not set the parameter: it has a sole writer. Empty when they may, as
// what the writer itself runs may, and a reaction to the parameter, which corrects the value.
QarUnicodeString QarZebWhyNotToSet(const QarIZebParm& parameter);
// Throws that reason, which ends the script. Null may be set.
void QarZebRequireSettable(const QarIZebParm_var& parameter);

// The parameter may be the activity of a relation. False when the value would switch that on, but something is in its
// way. Then the parameter isn't to be set, or all that reads it would run for nothing: the relation becomes active as
// soon as the text that runs has cleared the way, or the user hears why it can't be.
bool QarZebMaySwitch(const QarIZebParm& parameter, const QarIZebInst_var& value);
// What the engine hands over when it loads.
void QarZebSetSwitchHook(bool (*maySwitch)(const QarISpecObject_var& relation, bool isToBeOn));

// Whether whoever sets the parameter now may give it another text, or a list of texts. Parameters ask it themselves,
// since a text can be run.
bool QarZebMayTakeText(const QarIZebParm& parameter);
// What the engine hands over when it loads. Asked only while a text runs.
void QarZebSetTextHook(bool (*mayTakeText)(const QarIZebParm_var& parameter));
