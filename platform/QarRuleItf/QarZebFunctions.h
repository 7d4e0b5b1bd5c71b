#pragma once

#include "QarKnowledgeInterfaces.h"

// Body of a native function of the language. One parameter for each operand, in order; the list is the caller's. Result
// and context may be null. Failures leave as errors.
using QarZebEvaluationFunction = void (*)(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                          const QarZebEvalContext* context);

// Unit check of that function; may give the result its unit. A null function counts as true.
using QarZebMagnitudeFunction = QarZeb::Boolean (*)(QarListValQarBaseUnknown_var* arguments,
                                                    const QarIZebParm_var& result, const QarZebEvalContext* context);

// Writes a call as source text and returns the stream.
using QarZebPrinterFunction = QarZebStream& (*)(const QarIZebSignature_var& signature, const QarIZebTerm_var& term,
                                                QarZebStream& stream);

// Information word of a signature or expression, joined with OR and stored in documents.
inline constexpr unsigned int QarZebSigInfoInternal = 0;  // built in; every word starts with it
inline constexpr unsigned int QarZebSigInfoExternal = 1;  // calls functions of other libraries
inline constexpr unsigned int QarZebSigInfoConsuming = 2; // slow
inline constexpr unsigned int QarZebSigInfoInvalid = 4;   // does not parse
