/*
 * Parses a fragment on its own to learn how this language writes it and which type it has. The
 * constructor reads the text with the names around it and perhaps one more, lets QarZebMendText
 * rework what fails with the same reader, and takes the types from the resulting term.
 * QarZebDivisorWithUnit builds on this: it reads the dividend for its unit and, where the divisor
 * is no bare number, the divisor too.
 */
#include "QarZebPartOfText.h"

#include "QarAscii.h"
#include "QarErrorScope.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebMajordome.h"
#include "QarZebMendText.h"
#include "QarZebSetting.h"
#include "QarZebTermFactory.h"
#include "QarZebTypeToKeep.h"
#include "QarZebWords.h"

#include <algorithm>

using Text = QarUnicodeString;

namespace
{
// Puts one variable in front of the names of another majordome, which it holds by reference and
// which must outlive it.
class PartNames final : public QarZebMajordome
{
  public:
    PartNames(QarZebMajordome& around, const QarIZebFvar_var& variable) : around_(around)
    {
        if (variable) AddLocalParam(variable);
    }

    QarIZebFvar_var FindParameter(const QarUnicodeString& name, int position, int decoded) override
    {
        QarUnicodeString key = name;
        if (!decoded) DecodeParameterName(name, position, key);
        // The key is decoded by now, hence the 1. The own variable hides one of the same name
        // outside, which is asked only when this finds nothing.
        const QarIZebFvar_var own = QarZebMajordome::FindParameter(key, position, 1);
        return own ? own : around_.FindParameter(key, 0, 1);
    }
    QarIZebFvar_var FindHolder(const QarUnicodeString& name) override { return around_.FindHolder(name); }
    QarIZebParm_var ParameterOf(const QarIZebTerm_var& term) override { return around_.ParameterOf(term); }
    QarIZebType_var VariableType(const QarIZebFvar_var& variable) override { return around_.VariableType(variable); }

  private:
    QarZebMajordome& around_;
};
} // namespace

QarZebPartOfText::QarZebPartOfText(QarZebMajordome& names, const QarUnicodeString& text,
                                   const QarIZebFvar_var& variable)
{
    // Advice on a part may ask for parts of that, each several times.
    constexpr int deepest = 2, longestPart = 200;
    static int depth = 0;
    // With two constructors under way inside one another, a third returns here and leaves `own`
    // empty and both types null, as for a text of more than 200 characters.
    if (depth == deepest || text.GetLengthInChar() > longestPart) return;
    const QarZebSetting deeper(depth, depth + 1);
    const QarErrorScope errors(QarErrorScope::Forget);
    PartNames known(names, variable);
    QarIZebTerm_var value;
    const auto read = [&](const QarUnicodeString& part) -> QarZebParseError* {
        QarZEBExpressionParseContext context(QarZebTermFactory::myFactory_, known);
        // The context ends with this call, so its error is cloned for the caller to own. Null
        // means that the part was read and `value` holds its term.
        return context.ParseEdit("#ExpEd", part, value) ? nullptr : context.GetParseError()->Clone();
    };
    const std::unique_ptr<const QarZebParseError> mistake(read(text));
    own = mistake ? QarZebMendText(text, read) : text;
    if (!own.GetLengthInChar()) return;
    type = QarZebTypeToKeep(value, known);
    if (IsList()) itemsType = QarZebTypeOfItems(value, known);
}

bool QarZebPartOfText::IsList() const { return type && type->IsaKindOf(QarZebContext::ListType); }

// Divisors

// Such as 5 and 2.5
static bool IsNumber(const Text& text)
{
    const auto isOfNumber = [](char16_t sign) { return QarIsDigit(sign) || sign == u'.'; };
    // The length is tested because all_of holds for an empty text. 2.5 passes, while -5 and 1e3
    // don't.
    return text.GetLengthInChar() && std::ranges::all_of(text.Units(), isOfNumber);
}

Text QarZebDivisorWithUnit(const Text& divisor, const Text& dividend, QarZebMajordome& names)
{
    const QarIZebMagnitude_var measured = QarZebPartOfText(names, dividend).type;
    // Null also when the dividend can't be read: the divisor then stays as it is.
    if (!measured) return divisor;
    const Text unit = measured->Unit()->Symbol();
    if (IsNumber(divisor)) return divisor + unit;
    const QarIZebType_var type = QarZebPartOfText(names, divisor).type;
    const bool isPlain = type && type->IsaReal() && !QarIZebMagnitude_var(type);
    if (!isPlain || measured == QarParmDictionary::AngleType) return divisor; // an angle may be divided by 2*PI
    // The parentheses keep the product together as divisor: with mm, n becomes (n*1mm), since
    // L/n*1mm would multiply by the unit.
    return "(" + QarZebBesideText(divisor) + "*1" + unit + ")";
}
