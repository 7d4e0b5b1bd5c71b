#include "QarZebPartOfText.h"

#include "QarAscii.h"
#include "QarErrorScope.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebMajordome.h"
#include "QarZebTermFactory.h"
#include "QarZebTypeToKeep.h"
#include "QarZebWords.h"

#include <algorithm>

using Text = QarUnicodeString;

namespace
{
class NamesOfWhole final : public QarZebMajordome
{
  public:
    explicit NamesOfWhole(QarZebMajordome& whole) : whole_(whole) {}

    QarIZebFvar_var FindParameter(const QarUnicodeString& name, int position, int decoded) override
    {
        QarUnicodeString key = name;
        if (!decoded) DecodeParameterName(name, position, key);
        const QarIZebFvar_var holder = whole_.FindHolder(key);
        return holder ? holder : QarZebMajordome::FindParameter(key, position, 1);
    }

  private:
    QarZebMajordome& whole_;
};
} // namespace

QarIZebType_var QarZebTypeOfPart(const Text& part, QarZebMajordome& names)
{
    static bool isReading = false;
    if (isReading) return {}; // it has a mistake itself, and nobody hears of its advice
    const QarZebSetting reading(isReading, true);
    const QarErrorScope errors(QarErrorScope::Forget);
    NamesOfWhole namesOfPart(names);
    QarZEBExpressionParseContext context(QarZebTermFactory::myFactory_, namesOfPart);
    QarIZebTerm_var term;
    return context.ParseEdit("#ExpEd", part, term) ? QarZebTypeToKeep(term, names) : QarIZebType_var();
}

// Such as 5 and 2.5
static bool IsNumber(const Text& text)
{
    const auto isOfNumber = [](char16_t sign) { return QarIsDigit(sign) || sign == u'.'; };
    return text.GetLengthInChar() && std::ranges::all_of(text.Units(), isOfNumber);
}

Text QarZebDivisorWithUnit(const Text& divisor, const Text& dividend, QarZebMajordome& names)
{
    const QarIZebMagnitude_var measured = QarZebTypeOfPart(dividend, names);
    if (!measured) return divisor;
    const Text unit = measured->Unit()->Symbol();
    if (IsNumber(divisor)) return divisor + unit;
    const QarIZebType_var type = QarZebTypeOfPart(divisor, names);
    const bool isPlain = type && type->IsaReal() && !QarIZebMagnitude_var(type);
    if (!isPlain || measured == QarParmDictionary::AngleType) return divisor; // an angle may be divided by 2*PI
    return "(" + QarZebBesideText(divisor) + "*1" + unit + ")";
}
