#include "QarZebParserLaw.h"

#include "QarIZebLaw.h"
#include "QarIZebParm.h"
#include "QarZebLanguageErrors.h"

#include <algorithm>

static bool Refuse(QarZebParseException&& error)
{
    error.Throw();
    return false;
}

// Its formal parameters stand for variable and result; whoever calls it puts others in their places.
static bool IsFunctionOfOneVariable(const QarIZebRelation_var& law, const QarListValQarBaseUnknown_var& formal)
{
    for (const QarIZebParm_var parameter : formal)
        for (const QarIZebParm_var used : *law->Parameters())
            if (used != parameter && used->Name() == parameter->Name())
                return Refuse(QarZebLawBadFormalName(parameter->Name()));

    const QarListValQarBaseUnknown_var &inputs = *law->InParameters(), &outputs = *law->OutParameters();
    if (outputs.Size() != 1 || !formal.Locate(outputs[1])) return Refuse(QarZebNotFormalLawOutput());

    const auto isVariable = [&](const QarBaseUnknown_var& parameter) {
        return parameter != outputs[1] && inputs.Locate(parameter);
    };
    return std::ranges::count_if(formal, isVariable) == 1 || Refuse(QarZebBadLawNbFormal());
}

QarZeb::Boolean QarZebParserLaw::Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var* candidates)
{
    if (!QarZebParserRelation::Validate(text, candidates)) return QarZeb::False;
    return valid_ = IsFunctionOfOneVariable(relation_, QarFormalParametersOf(relation_));
}
