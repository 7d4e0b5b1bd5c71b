#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarSequence.h"
#include "QarZebEvalContext.h"

class QarDocument;

// Documents come from other people, and their texts can start scripts, which may do anything. Those of a loaded
// document only run if the user's setting or answer allows it; what is typed into a new one always may.
//
// For a text that runs, all have to be allowed that take part: itself, and everybody for whom it runs
// (QarZebRunningText).

// Whether the feature's texts, or the script that the feature is, may run scripts. May ask the user. Nothing runs for
// what lies in no document, as a relation that has deleted itself.
void IsScriptExecutionAllowed(const QarBaseUnknown_var& feature, unsigned char& allowed);

// Whether the text that runs in that context may start scripts. One without relation, such as a typed value, starts
// none.
bool QarZebMayStartScript(const QarZebEvalContext* context);
// Whether the text that runs now may start this script. Relations of the script's own document need no further
// permission than their own.
bool QarZebMayRunScript(const QarBaseUnknown_var& script);
// Whether the text that runs now may change what the object is and does, or delete it with all below it. If these are
// scripts, or may start some in their document, only texts that may start scripts themselves may do that. Deleting
// counts, too: a call would then find another script of that name. Nothing is changed in other documents until the
// text's own one is allowed. The user is told of a refusal, so that the text raises no error for it.
bool QarZebMayChangeProgram(const QarBaseUnknown_var& object);
// Whether the text that runs now may give the object that value as an attribute, such as a comment. Not if it is a text
// for another document that could find and run it there.
bool QarZebMayGiveText(const QarBaseUnknown_var& object, const QarIZebParm_var& value);

// Files. Until the user allows a document, its texts write none. Its tables and texts read sheets, which are told by
// their names, and files that the user has named himself; his own commands write into these, too, unless a sheet may be
// a script or a build file by what it holds.

// The file was named for the object's document: it is the user's choice, unless a text that runs and isn't allowed has
// named it. That holds until the document closes.
void QarZebTrustFile(const QarBaseUnknown_var& object, const QarUnicodeString& path);
// Whether the file that the object names may be read now.
bool QarZebMayReadFile(const QarISpecObject_var& object, const QarUnicodeString& path);
// Whether it may be written now. The user may be asked, and hosts hear of a refusal.
bool QarZebMayWriteFile(const QarISpecObject_var& object, const QarUnicodeString& path);
// The same for a file that no document names.
bool QarZebMayWriteFile(const QarUnicodeString& path);
// Variables of the environment hold secrets, too.
bool QarZebMayReadVariable(const QarUnicodeString& name);

// From now on, the document's texts count as loaded under the user's present setting.
void QarZebScreenDocument(QarDocument& document);
// The same for the document of these objects, as other libraries load them in their own ways. Makes records of those
// whose texts can start scripts, so that the user sees them before they try.
void QarZebScreenObjects(const _SEQUENCE_QarBaseUnknown_ptr& objects);
