#include "QarZebFindMeant.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebSpelling.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <unicode/uchar.h>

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
using View = std::u16string_view;

constexpr struct {
    View foreign;
    const char* own;
} unitNames[] = {
    {u"°", "deg"},     {u"degree", "deg"}, {u"degrees", "deg"}, {u"°C", "degC"}, {u"°F", "degF"}, {u"µm", "micron"},
    {u"μm", "micron"}, {u"um", "micron"},  {u"µs", "us"},       {u"μs", "us"},   {u"Ω", "Ohm"},   {u"kΩ", "kOhm"},
    {u"MΩ", "MOhm"},   {u"inch", "in"},    {u"\"", "in"},       {u"'", "ft"},    {u"sec", "s"},
};

QarIZebUnit_var FindUnit(View name)
{
    const QarTypeRegistry& registry = QarTypeRegistry::Get();
    const QarUnicodeString written(name);
    if (const QarIZebUnit_var unit = registry.FindUnit(written)) return unit;
    for (const auto& [foreign, own] : unitNames)
        if (name == foreign) return registry.FindUnit(own);
    QarZebSpelling spelling(written);
    for (const QarIZebMagnitude_var magnitude : registry.Magnitudes())
        for (const QarIZebUnit_var unit : *magnitude->Units()) spelling.Compare(unit->Symbol());
    return registry.FindUnit(spelling.Found());
}

// Reads a product of powers of units, and looks for the unit that is worth the same.
class UnitProduct
{
  public:
    explicit UnitProduct(View text) : rest_(text) {}
    QarUnicodeString Find();

  private:
    bool ReadFactor(bool isBelow);
    std::optional<int> ReadPower();
    // Whether another factor follows, and on which side of the bar.
    std::optional<bool> ReadSign();
    bool Skip(View sign);
    bool IsWorthTheSame(const QarIZebUnit_var& unit) const;

    View rest_;
    QarUnicodeString symbol_; // in the notation of the language
    double factor_ = 1;
    QarIZebMKSUnit_var measured_ = QarZebMKSUnit::Plain();
};

bool UnitProduct::Skip(View sign)
{
    if (!rest_.starts_with(sign)) return false;
    rest_.remove_prefix(sign.size());
    return true;
}

std::optional<int> UnitProduct::ReadPower()
{
    if (Skip(u"²")) return 2;
    if (Skip(u"³")) return 3;
    const bool hasSign = Skip(u"^") || Skip(u"**");
    const bool hasDigit = !rest_.empty() && rest_.front() >= u'1' && rest_.front() <= u'9';
    if (!hasDigit) return hasSign ? std::nullopt : std::optional(1);
    const int power = rest_.front() - u'0';
    rest_.remove_prefix(1);
    return power;
}

bool UnitProduct::ReadFactor(bool isBelow)
{
    const auto isInName = [](char16_t c) { return u_isalpha(c) || c == u'°' || c == u'%'; };
    const std::size_t length = std::ranges::find_if_not(rest_, isInName) - rest_.begin();
    const QarIZebUnit_var unit = FindUnit(rest_.substr(0, length));
    if (!unit) return false;
    rest_.remove_prefix(length);
    const std::optional<int> power = ReadPower();
    if (!power) return false;

    symbol_ += unit->Symbol();
    if (*power > 1) symbol_ += QarZebContext::ItoA(*power);
    const double worth = unit->ConvertToMKS(1) - unit->ConvertToMKS(0);
    factor_ *= std::pow(worth, isBelow ? -*power : *power);
    QarIZebMKSUnit_var measured;
    unit->Magnitude()->MKS()->Power(*power, measured);
    return isBelow ? measured_->Divide(measured, measured_) : measured_->Multiply(measured, measured_);
}

std::optional<bool> UnitProduct::ReadSign()
{
    while (Skip(u" ")) continue;
    const bool isBelow = Skip(u"/") || Skip(u"_");
    if (!isBelow) Skip(u"*") || Skip(u"·") || Skip(u".");
    while (Skip(u" ")) continue;
    if (isBelow) symbol_ += "_";
    return rest_.empty() ? std::nullopt : std::optional(isBelow);
}

bool UnitProduct::IsWorthTheSame(const QarIZebUnit_var& unit) const
{
    const bool isSameFactor = std::abs(unit->ConvertToMKS(1) / factor_ - 1) < 1e-9;
    return isSameFactor && measured_->IsEqual(unit->Magnitude()->MKS());
}

QarUnicodeString UnitProduct::Find()
{
    const QarTypeRegistry& registry = QarTypeRegistry::Get();
    std::optional<bool> isBelow = false;
    int factors = 0;
    for (; isBelow; isBelow = ReadSign(), ++factors)
        if (!ReadFactor(*isBelow)) return {};
    const QarIZebUnit_var sameName = registry.FindUnit(symbol_);
    if (sameName && (factors == 1 || IsWorthTheSame(sameName))) return symbol_;
    const QarIZebMagnitude_var magnitude = registry.FindType(measured_->Name());
    if (!magnitude) return {};
    for (const QarIZebUnit_var unit : *magnitude->Units())
        if (IsWorthTheSame(unit)) return unit->Symbol();
    return {};
}
} // namespace

QarUnicodeString QarZebFindMeantUnit(const QarUnicodeString& written)
{
    constexpr std::size_t longest = 24;
    const View text = written.Units();
    if (text.empty() || text.size() > longest) return {};
    const QarIZebUnit_var unit = FindUnit(text);
    const QarUnicodeString symbol = unit ? unit->Symbol() : UnitProduct(text).Find();
    return symbol == written ? QarUnicodeString() : symbol;
}
