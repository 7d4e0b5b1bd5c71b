#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarNameForms.h"
#include "QarZebSpelling.h"

#include <functional>

// Parameters at any depth. Paths are as texts write them, without back quotes.

// The one to which the names of what lies between lead. Null when there is none.
QarIZebParm_var QarZebFollowPath(const QarIParmPublisher_var& publisher, const QarUnicodeString& path);
// Also by the path that the top of a document gives it, in which a name of the user stands alone. Null when several
// have it.
QarIZebParm_var QarZebFindByPath(const QarIParmPublisher_var& top, const QarUnicodeString& path);
// For whoever looks elsewhere, too, before names in another form count.
QarIZebParm_var QarZebFindByPath(const QarIParmPublisher_var& top, const QarUnicodeString& path, QarNameForm form);
// Only the one to which no way leads, so that QarZebReferenceTo numbers it: "Width (2)". Null for any other name.
QarIZebParm_var QarZebFindNumbered(const QarIParmPublisher_var& top, const QarUnicodeString& name);

// One of the relation's own by its name, such as "Activity". Null when there is none. A check has its message,
// "warning", only once somebody wants to write it.
QarIZebParm_var QarZebOwnParameter(const QarISpecObject_var& relation, const QarUnicodeString& name);
// The check that has, or would get, the message of that path, "Check.1\\warning". Null for any other path, and for an
// optimisation constraint, which has no message.
QarISpecObject_var QarZebOwnerOfMessage(const QarIParmPublisher_var& top, const QarUnicodeString& path);
// The message of a check by its path, "Check.1\\warning". Null for any other path.
QarIZebParm_var QarZebMakeMessage(const QarIParmPublisher_var& top, const QarUnicodeString& path);

// Whether a new parameter of that name would hide another one, which has it as its path, such as "Formula.1\\Activity".
// The message of a check counts before it is made.
bool QarZebHidesParameter(const QarIParmPublisher_var& top, const QarUnicodeString& name);
// Whether several parameters of the document are called so.
bool QarZebIsShared(const QarUnicodeString& name, const QarIParmPublisher_var& top);
// Whether a reader who looks for that name at the publisher, written without back quotes, finds another parameter of
// the document than this one, or can't tell which is meant. False for parameters of other documents.
bool QarZebMeansAnother(const QarUnicodeString& name, const QarISpecObject_var& parameter,
                        const QarIParmPublisher_var& publisher);

// How texts write the way from the publisher to the parameter: "?Plate\Width" or "..\Width". It holds when others have
// the same name, too. Where no way leads to a parameter of the document, its name gets a number that nothing else has:
// "`Width (2)`". Empty for parameters of other documents.
QarUnicodeString QarZebReferenceTo(const QarISpecObject_var& parameter, const QarIParmPublisher_var& publisher);
// Of the characters before the name itself: "?", or "..\" once or more. 0 for a name that is no way.
int QarZebLengthOfLead(std::u16string_view reference);

// Compares a wrong name with those in the document that can stand in its place.
void QarZebCompareNames(const QarIParmPublisher_var& top, QarZebSpelling& wrong,
                        const std::function<bool(const QarUnicodeString& name)>& canStand);
