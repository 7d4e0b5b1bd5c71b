#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"

// Fails, with a reason for the script, when another parameter that the user made there has the name, or any has it as
// its path: texts would find only one of them. A relation or other knowledge object of that name is told to the user.
HRESULT QarCheckNameIsFree(const QarIParmPublisher_var& place, const QarUnicodeString& name,
                           const QarIZebParm_var& parameter);

// Whether a parameter, or any relation or other knowledge object below the root of a document, has the name.
bool QarIsNameTaken(const QarUnicodeString& name, const QarIParmPublisher_var& root);
// Warns the user of a second object of that name.
void QarTellIfNameIsTaken(const QarUnicodeString& name, const QarIParmPublisher_var& root);
