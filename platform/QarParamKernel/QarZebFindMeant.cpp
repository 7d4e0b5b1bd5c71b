#include "QarZebFindMeant.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebSpelling.h"

#include <algorithm>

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
    // Those that only stand above others, or for the lack of a value.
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

// What writes units in other languages, and in this one. Only behind "N" can a product be told: "m*m" isn't "mm".
constexpr struct {
    const char *foreign, *own;
} notations[] = {
    {" / ", "_"}, {"/", "_"}, {"^", ""}, {"**", ""}, {"²", "2"}, {"³", "3"}, {"N*", "N"}, {"N·", "N"}, {"N ", "N"},
};
} // namespace

QarUnicodeString QarZebFindMeantUnit(const QarUnicodeString& written)
{
    constexpr int longest = 24;
    const QarTypeRegistry& registry = QarTypeRegistry::Get();
    if (written.GetLengthInChar() > longest || registry.FindUnit(written)) return {};
    for (const auto& [foreign, own] : unitNames)
        if (written.Units() == foreign) return own;
    QarUnicodeString symbol = written;
    for (const auto& [foreign, own] : notations) symbol.ReplaceAll(foreign, own);
    if (registry.FindUnit(symbol)) return symbol;
    if (symbol.GetLengthInChar() < 2) return {}; // rather a name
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
