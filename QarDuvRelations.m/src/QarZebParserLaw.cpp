#include "QarZebParserLaw.h"

#include "QarIZebLaw.h"
#include "QarIZebParm.h"
#include "QarZebLanguageErrors.h"

#include <algorithm>

static std::unique_ptr<QarZebParseError> Refuse(QarZebParseException&& error)
{
    error.Throw();
    return std::unique_ptr<QarZebParseError>(error.GetParseError()->Clone());
}

std::unique_ptr<QarZebParseError> QarZebCheckLaw(const QarListValQarBaseUnknown_var& inputs,
                                                 const QarListValQarBaseUnknown_var& outputs,
                                                 const QarListValQarBaseUnknown_var& formal)
{
    for (const QarIZebParm_var parameter : formal)
        for (const auto* used : {&inputs, &outputs})
            for (const QarIZebParm_var other : *used)
                if (other != parameter && other->Name() == parameter->Name())
                    return Refuse(QarZebLawBadFormalName(parameter->Name()));

    if (outputs.Size() != 1 || !formal.Locate(outputs[1])) return Refuse(QarZebNotFormalLawOutput());

    const auto isVariable = [&](const QarBaseUnknown_var& parameter) {
        return parameter != outputs[1] && inputs.Locate(parameter);
    };
    return std::ranges::count_if(formal, isVariable) == 1 ? nullptr : Refuse(QarZebBadLawNbFormal());
}

QarZeb::Boolean QarZebParserLaw::Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var* candidates)
{
    if (!QarZebParserRelation::Validate(text, candidates)) return QarZeb::False;
    return valid_ = !QarZebCheckLaw(*relation_->InParameters(), *relation_->OutParameters(),
                                    QarFormalParametersOf(relation_));
}
