/*
 * Decides whether the body of a law fits its formal parameters, and refuses by throwing an error.
 * The overload for a parsed text sorts the term's parameters into inputs and outputs by the modes
 * in its signature. The other then judges names, the output and the variable, in that order.
 */
#include "QarZebCheckLaw.h"

#include "QarIZebArg.h"
#include "QarIZebSignature.h"
#include "QarZebLanguageErrors.h"
#include "QarZebRelation.h"

#include <algorithm>

static bool Refuse(QarZebParseException&& error)
{
    // The false result lets callers refuse in one statement should Throw come back.
    error.Throw();
    return false;
}

bool QarZebCheckLaw(const QarListValQarBaseUnknown_var& inputs, const QarListValQarBaseUnknown_var& outputs,
                    const QarListValQarBaseUnknown_var& formal)
{
    for (const QarIZebParm_var parameter : formal)
        for (const auto* used : {&inputs, &outputs})
            for (const QarIZebParm_var other : *used)
                if (other->Name() == parameter->Name() && !QarZebRelation::AreSame(other, parameter))
                    return Refuse(QarZebLawBadFormalName(parameter->Name()));

    // Texts are read with parameters of other documents, laws use their proxies.
    const auto isAmong = [](const QarListValQarBaseUnknown_var& parameters, const QarBaseUnknown_var& parameter) {
        return std::ranges::any_of(
            parameters, [&](const QarBaseUnknown_var& other) { return QarZebRelation::AreSame(other, parameter); });
    };
    if (outputs.Size() != 1 || !isAmong(formal, outputs[1])) return Refuse(QarZebNotFormalLawOutput());

    const auto isVariable = [&](const QarBaseUnknown_var& parameter) {
        // A parameter can be both read and written, so the output is left out here and can't count
        // as the variable.
        return !QarZebRelation::AreSame(parameter, outputs[1]) && isAmong(inputs, parameter);
    };
    // With the formal parameters x and y, y = a*x passes with a count of 1; were a formal too, the
    // count of 2 would be refused.
    return std::ranges::count_if(formal, isVariable) == 1 || Refuse(QarZebBadLawNbFormal());
}

void QarZebCheckLaw(QarZebParsedBody& text, const QarListValQarBaseUnknown_var& formal)
{
    if (!text.term) return;
    const QarListValQarBaseUnknown_var& arguments = *text.term->Signature()->Prototype();
    QarListValQarBaseUnknown_var inputs, outputs;
    for (int i = 1; i <= arguments.Size(); ++i) {
        const int mode = QarIZebArg_var(arguments[i])->GetMode();
        if (mode & QarIZebArg::In) inputs.Append(text.parameters[i]);
        if (mode & QarIZebArg::Out) outputs.Append(text.parameters[i]);
    }
    // A refusal that did not throw shows in the missing term.
    if (!QarZebCheckLaw(inputs, outputs, formal)) text.term = NULL_var;
}
