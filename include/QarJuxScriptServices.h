#pragma once

#include "QarIJuxVBScript.h"
#include "QarIZebParm.h"
#include "QarZebEvalContext.h"
#include "any.h"

#include <optional>

// Arguments of scripts, and what calls scripts from texts.

// A new array, or null for 0. It has for each text the number, truth value or text that this stands for. Where the text
// is empty, it has the automation object of the object at the same place, if there is one.
VARIANT* BuildVariantArgumentsList(int count, const QarListValQarBaseUnknown_var& objects,
                                   const QarListValQarUnicodeString& texts);
// Clears and frees such an array.
void CleanVariants(VARIANT* values, int count);
// Hands such a list to the script, unless it is empty.
void FillArguments(const QarIJuxVBScript_var& script, int count, QarListValQarUnicodeString* texts,
                   QarListValQarBaseUnknown_var* objects);
// What a script gets for an argument in a text: the parameter of a document itself, so that it can change it, else the
// value. Nothing for an object that scripts can't see.
std::optional<any> QarArgumentForScript(const QarIZebParm_var& parameter);
// The names between the commas. 0 when one is empty: those before it are there.
int ExtractArguments(const QarUnicodeString& text, QarListValQarUnicodeString& names);
// The automation object by which scripts see the object, with one reference for the caller. Null if there is none.
QarBaseDispatch* GetBaseDispatch(const QarBaseUnknown_var& object);

// Whether the text of a script asks the user to pick elements.
bool QarLetsUserPick(const QarUnicodeString& text);

// Runs the script or action that the first argument names, with the others. Yields no value.
void _RunWithArgs_(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                   const QarZebEvalContext* context);
