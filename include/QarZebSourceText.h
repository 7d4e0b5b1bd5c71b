#pragma once

#include "QarIZebTerm.h"
#include "QarZebEvalContext.h"

class QarZebFctExpr;
class QarZebFvar;
class QarZebTerm;

// What the user wrote, for messages. Functions see the values of their arguments alone; the context, which may be null,
// knows the call.

// The current call and its operands; null when there is none.
const QarZebFctExpr* QarZebCallIn(const QarZebEvalContext* context);
const QarListValQarBaseUnknown_var* QarZebOperandsIn(const QarZebEvalContext* context);
// The whole text of a relation, which the call stands in. Null elsewhere.
QarIZebTerm_var QarZebTextIn(const QarZebEvalContext* context);
// Whether the current call is the whole text of a relation, as in a formula that gives what the call does.
bool QarZebIsWholeText(const QarZebEvalContext* context);
// The operand whose value lies in the parameter; null for an item of a list.
QarIZebTerm_var QarZebOperandWith(const QarIZebParm_var& value, const QarZebEvalContext* context);
// The same if it is a variable of the text itself, such as a local one: no parameter of a document. Null for all else.
QarZebFvar* QarZebOwnVariableWith(const QarIZebParm_var& value, const QarZebEvalContext* context);
// The text of a node, with the names that the user knows.
QarUnicodeString QarZebSourceOf(const QarIZebTerm& node, const QarZebEvalContext* context);
// How the text that is being written refers to a parameter whose name means something else there. Empty for others.
QarUnicodeString QarZebReferenceInSource(const QarZebFvar& variable);
// The variable as that text has to write it.
QarUnicodeString QarZebWrittenName(const QarZebFvar& variable, const QarIParmPublisher_var& publisher);
// The same as it can be typed, and as a factor: in brackets where it needs them.
QarUnicodeString QarZebTypedSourceOf(QarZebTerm& node, const QarZebEvalContext* context);
QarUnicodeString QarZebFactorOf(QarZebTerm& node, const QarZebEvalContext* context);
// The source with Masses[1] for Masses.GetItem(1), unless the text of the relation has the latter: where a message
// names a part of that text, it stands there.
QarUnicodeString QarZebWithIndexes(const QarUnicodeString& source, const QarZebEvalContext* context);
// The source as the text of the relation has it, perhaps with other blanks.
QarUnicodeString QarZebAsInText(const QarUnicodeString& source, const QarZebEvalContext* context);
// Whether a node needs brackets as a factor.
bool QarZebNeedsBrackets(QarZebTerm& node);
// The same, but a name alone stands without the back quotes that it may need in a text.
QarUnicodeString QarZebNameOf(QarIZebTerm& node, const QarZebEvalContext* context);
// The same for the operand with that value; the parameter's name when there is no such operand.
QarUnicodeString QarZebNameOf(const QarIZebParm_var& value, const QarZebEvalContext* context);
