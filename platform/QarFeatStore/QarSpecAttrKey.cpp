/*
 * Interns attribute keys: equal name, kind and element kind give the same object, so that keys can
 * be compared by address.
 */
#include "QarSpecAttrKey.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <vector>

QarISpecAttrKey_var QarSpecAttrKey::Get(const QarUnicodeString& name, int kind, int elementKind)
{
    // Never destroyed, so that keys stay usable while other statics are torn down at exit.
    static auto& keys = *new std::unordered_map<QarUnicodeString, std::vector<QarSpecAttrKey*>>;
    std::vector<QarSpecAttrKey*>& sameName = keys[name];
    for (QarSpecAttrKey* key : sameName)
        if (key->kind_ == kind && key->elementKind_ == elementKind) return key;
    return sameName.emplace_back(new QarSpecAttrKey(name, kind, elementKind));
}

bool QarSpecAttrKey::HoldsOwn(const QarISpecAttrKey& key)
{
    static constexpr std::u16string_view names[] = {
        u"relexpr",    u"relactive",    u"intermede",   u"result",     u"sever",
        u"warning",    u"satisfaction", u"distance",    u"eqdimvalue", u"sheet",
        u"excelsheet", u"ListSize",     u"SharedItems", u"request",    u"OperationResult",
    };
    // No name is listed twice, so the count is 0 or 1.
    return std::ranges::count(names, key.GetName().Units());
}
