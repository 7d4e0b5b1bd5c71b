#include "Evaluation.h"

#include "ParameterArgument.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarZebParseErrors.h"
#include "QarZebValueServices.h"

#include <string_view>

namespace
{
QarUnicodeString Trimmed(const QarUnicodeString& text)
{
    const std::u16string_view units = text.Units();
    const std::size_t first = units.find_first_not_of(u" \t\r\n");
    if (first == units.npos) return {};
    return QarUnicodeString(units.substr(first, units.find_last_not_of(u" \t\r\n") + 1 - first));
}

template <class ParseError>
[[noreturn]] void RaiseParseError(const QarUnicodeString& text)
{
    QarError::Throw(new ParseError(text, 1), __FILE__, __LINE__);
}

QarIZebParm_var FindParameter(const CommandLine& line, const QarUnicodeString& name)
{
    for (const QarIZebParm_var& parameter : line.parameters)
        if (parameter->Name() == name) return parameter;
    RaiseParseError<QarZebNonExistingVariable>(name);
}

// A text that is one value or one parameter's name.
QarIZebParm_var EvaluateWord(const CommandLine& line)
{
    const QarUnicodeString text = Trimmed(line.text);
    const TypedText value = TypedText::Of(text);
    const bool isQuoted = value.text != text;
    if (isQuoted || value.type != QarParmDictionary::StringType) return value.MakeParameter("");

    const QarUnicodeString name = QarZebValueServices::SuppressBackQuote(text);
    QarUnicodeString quoted;
    if (name == text && !QarZebValueServices::ValidPathname(text, quoted)) RaiseParseError<QarZebNotParsable>("");
    return FindParameter(line, name);
}
} // namespace

QarIZebParm_var Evaluate(const CommandLine& line)
{
    if (line.mode == CommandLine::Rule)
        QarError::Throw((new QarError)->Setup("Rules can't be run yet.", 0), __FILE__, __LINE__);
    const QarIZebParm_var result = EvaluateWord(line);
    if (line.mode == CommandLine::Check && !result->Type()->IsaBoolean()) {
        QarError::Throw((new QarError)->Setup("The text is no condition.", 0), __FILE__, __LINE__);
    }
    return result;
}
