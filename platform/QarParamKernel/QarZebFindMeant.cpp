#include "QarZebFindMeant.h"

#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebSpelling.h"

#include <algorithm>

namespace
{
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
    return spelling.Found();
}
