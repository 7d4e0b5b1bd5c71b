#pragma once

#include "QarZebEvaluatorFct.h"
#include "QarZebFunctions.h"

// The control forms of the language: what runs them, and what writes them back as text. The method dictionary joins
// both into signatures.

// Both operands have their values already.
QarIZebInst_var _and_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context);
QarIZebInst_var _or_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context);
// True unless the first operand is true and the second is not.
QarIZebInst_var _if_then_d_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context);
// With two or three operands.
QarIZebInst_var _if_then_else_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context);
QarIZebInst_var _do_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context);
// A block, whose statements have run already.
QarIZebInst_var _fexec_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context);
// Operands: variable, list, body.
QarIZebInst_var _for_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context);
// Operands: counter, condition, body. The counter goes up by one unless the body has changed it.
QarIZebInst_var _forwhile_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context);

QarZebStream& _show_block_(const QarIZebSignature_var& signature, const QarIZebTerm_var& term, QarZebStream& stream);
QarZebStream& _show_if_then_d_(const QarIZebSignature_var& signature, const QarIZebTerm_var& term,
                               QarZebStream& stream);
QarZebStream& _show_if_then_(const QarIZebSignature_var& signature, const QarIZebTerm_var& term, QarZebStream& stream);
QarZebStream& _show_ifthenelse_(const QarIZebSignature_var& signature, const QarIZebTerm_var& term,
                                QarZebStream& stream);
QarZebStream& _show_elseif_(const QarIZebSignature_var& signature, const QarIZebTerm_var& term, QarZebStream& stream);
QarZebStream& _show_elseifelse_(const QarIZebSignature_var& signature, const QarIZebTerm_var& term,
                                QarZebStream& stream);
QarZebStream& _show_else_(const QarIZebSignature_var& signature, const QarIZebTerm_var& term, QarZebStream& stream);
QarZebStream& _show_for_(const QarIZebSignature_var& signature, const QarIZebTerm_var& term, QarZebStream& stream);
QarZebStream& _show_forwhile_(const QarIZebSignature_var& signature, const QarIZebTerm_var& term, QarZebStream& stream);

// Reads or writes the attribute that the context names. Arguments: the object, and the value that is read or written.
void _zebattrval_(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                  const QarZebEvalContext* context);
