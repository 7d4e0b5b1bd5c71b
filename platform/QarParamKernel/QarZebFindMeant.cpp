#include "QarZebFindMeant.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebSpelling.h"

#include <algorithm>
#include <vector>

// Types

namespace
{
constexpr struct {
    const char *foreign, *own; // in small letters; as it is written here
} typeNames[] = {
    {"number", "Real"}, {"decimal", "Real"}, {"double", "Real"},  {"float", "Real"},
    {"int", "Integer"}, {"text", "String"},  {"bool", "Boolean"},
};

bool HasValues(const QarIZebType_var& type)
{
    // Types that only group others, or stand for the lack of a value.
    const auto without = {QarZebContext::ObjectType, QarZebContext::AtomType, QarZebContext::UndefinedType,
                          QarParmDictionary::VoidType};
    const bool isOfValues = type->IsaKindOf(QarZebContext::ObjectType) || type->IsaKindOf(QarZebContext::FeatureType);
    return isOfValues && std::ranges::find(without, type) == without.end();
}
} // namespace

QarUnicodeString QarZebFindMeantType(const QarUnicodeString& written)
{
    QarZebSpelling spelling(written);
    for (const auto& [name, type] : QarTypeRegistry::Get().Types())
        if (HasValues(type)) spelling.Compare(type->Name());
    if (spelling.Found().GetLengthInChar()) return spelling.Found();
    QarUnicodeString lowered = written;
    lowered.ToLower();
    for (const auto& [foreign, own] : typeNames)
        if (lowered == foreign) return own;
    const QarUnicodeString symbol = QarZebFindMeantUnit(written);
    const QarIZebUnit_var unit = QarTypeRegistry::Get().FindUnit(symbol.GetLengthInChar() ? symbol : written);
    return unit ? unit->Magnitude()->Name() : QarUnicodeString();
}

// Units

namespace
{
constexpr struct {
    std::u16string_view foreign;
    const char* own;
} unitNames[] = {
    {u"°", "deg"},     {u"degree", "deg"}, {u"degrees", "deg"}, {u"°C", "degC"}, {u"°F", "degF"}, {u"µm", "micron"},
    {u"μm", "micron"}, {u"um", "micron"},  {u"µs", "us"},       {u"μs", "us"},   {u"Ω", "Ohm"},   {u"kΩ", "kOhm"},
    {u"MΩ", "MOhm"},   {u"inch", "in"},    {u"\"", "in"},       {u"'", "ft"},    {u"sec", "s"},
};

// How parts of units are written elsewhere, and here. The sign of a product is only left out behind "N", as in "N*m":
// "m*m" isn't "mm".
constexpr struct {
    const char *foreign, *own;
} notations[] = {
    {" / ", "_"}, {"/", "_"}, {"^", ""}, {"**", ""}, {"²", "2"}, {"³", "3"}, {"N*", "N"}, {"N·", "N"}, {"N ", "N"},
};

constexpr int longestUnit = 24;

QarUnicodeString InOwnNotation(QarUnicodeString symbol)
{
    for (const auto& [foreign, own] : notations) symbol.ReplaceAll(foreign, own);
    return symbol;
}

// The symbol that the unit has as a factor of a product; empty when it can't be one. Coefficients count differences of
// temperature, so degC becomes K.
QarUnicodeString AsFactor(std::u16string_view symbol)
{
    const QarIZebUnit_var unit = QarTypeRegistry::Get().FindUnit(QarUnicodeString(symbol));
    if (!unit || unit->ConvertToMKS(0) == 0) return unit ? unit->Symbol() : QarUnicodeString();
    return unit->ConvertToMKS(1) - unit->ConvertToMKS(0) == 1 ? "K" : "";
}

// "m2K4" as {m2, K**4}. The longest units count: "mmK" has millimetres. Empty when it isn't made of units.
std::vector<QarUnicodeString> Factors(std::u16string_view product)
{
    for (std::size_t length = product.size(); length > 0; --length) {
        const std::u16string_view unit = product.substr(0, length);
        const bool isPower = unit.size() > 1 && unit.back() >= u'2' && unit.back() <= u'9';
        QarUnicodeString factor = AsFactor(unit);
        if (!factor.GetLengthInChar() && isPower) {
            factor = AsFactor(unit.substr(0, length - 1));
            if (factor.GetLengthInChar()) factor += "**" + QarUnicodeString(unit.substr(length - 1));
        }
        if (!factor.GetLengthInChar()) continue;
        std::vector<QarUnicodeString> factors = {factor};
        if (length == product.size()) return factors;
        const std::vector<QarUnicodeString> others = Factors(product.substr(length));
        if (others.empty()) continue;
        factors.insert(factors.end(), others.begin(), others.end());
        return factors;
    }
    return {};
}

QarUnicodeString Joined(const std::vector<QarUnicodeString>& factors)
{
    QarUnicodeString product;
    for (const QarUnicodeString& factor : factors) product += (product.GetLengthInChar() ? "*1" : "") + factor;
    return product;
}
} // namespace

QarUnicodeString QarZebFindMeantQuotient(const QarUnicodeString& written)
{
    if (written.GetLengthInChar() > longestUnit) return {};
    QarUnicodeString symbol = InOwnNotation(written);
    for (const char* sign : {"(", ")", "*", "·", " "}) symbol.ReplaceAll(sign, "");
    const std::u16string_view whole = symbol.Units();
    const std::size_t per = whole.find(u'_');
    if (per == whole.npos) return {};
    const std::vector<QarUnicodeString> above = Factors(whole.substr(0, per)), below = Factors(whole.substr(per + 1));
    if (above.empty() || below.empty()) return {};
    return Joined(above) + (below.size() > 1 ? "/(1" + Joined(below) + ")" : "/1" + Joined(below));
}

QarUnicodeString QarZebFindMeantUnit(const QarUnicodeString& written)
{
    const QarTypeRegistry& registry = QarTypeRegistry::Get();
    if (written.GetLengthInChar() > longestUnit || registry.FindUnit(written)) return {};
    for (const auto& [foreign, own] : unitNames)
        if (written.Units() == foreign) return own;
    const QarUnicodeString symbol = InOwnNotation(written);
    if (registry.FindUnit(symbol)) return symbol;
    if (symbol.GetLengthInChar() < 2) return {}; // a single letter is rather a name
    QarZebSpelling spelling(symbol);
    for (const QarIZebMagnitude_var magnitude : registry.Magnitudes())
        for (const QarIZebUnit_var unit : *magnitude->Units()) spelling.Compare(unit->Symbol());
    return spelling.Found();
}

// Signs

const char* QarZebFindMeantSign(std::u16string_view written)
{
    constexpr struct {
        std::u16string_view foreign;
        const char* own;
    } signs[] = {
        {u"≠", "<>"}, {u"≤", "<="}, {u"≥", ">="}, {u"×", "*"},  {u"·", "*"},  {u"÷", "/"},
        {u"–", "-"},  {u"−", "-"},  {u"“", "\""}, {u"”", "\""}, {u"„", "\""},
    };
    const auto* found = std::ranges::find(signs, written, [](const auto& sign) { return sign.foreign; });
    return found == std::end(signs) ? nullptr : found->own;
}
