#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIZebSignature.h"
#include "QarIZebType.h"

// Reads the text of a relation of that kind before anything is made or changed, and gives the parameters that it may
// use: those of the document that it names, and those that the relation has already. What else the document holds costs
// nothing. The output is that of a formula. Throws Refused.
QarListValQarBaseUnknown_var ReadRelation(const QarIZebType_var& kind, const QarUnicodeString& text,
                                          const QarISpecObject_var& root, const QarIZebParm_var& output = NULL_var,
                                          const QarListValQarBaseUnknown_var& present = {});
// The same for a law, which has to compute the result from the variable.
void ReadLaw(const QarIZebParm_var& variable, const QarIZebParm_var& result, const QarUnicodeString& text,
             const QarISpecObject_var& root);
// The same for an action, which also names the arguments of its signature.
QarListValQarBaseUnknown_var ReadAction(const QarIZebSignature_var& signature, const QarUnicodeString& text,
                                        const QarISpecObject_var& root,
                                        const QarListValQarBaseUnknown_var& present = {});
