#include "QarZebFindMeant.h"

#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebFindMeantUnit.h"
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
    const QarIZebMagnitude_var measured = QarZebFindMeantMagnitude(written);
    return measured ? measured->Name() : QarUnicodeString();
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
