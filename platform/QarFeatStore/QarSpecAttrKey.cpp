#include "QarSpecAttrKey.h"

#include <unordered_map>
#include <vector>

QarISpecAttrKey_var QarSpecAttrKey::Get(const QarUnicodeString& name, int kind, int elementKind)
{
    static auto& keys = *new std::unordered_map<QarUnicodeString, std::vector<QarSpecAttrKey*>>;
    std::vector<QarSpecAttrKey*>& sameName = keys[name];
    for (QarSpecAttrKey* key : sameName)
        if (key->kind_ == kind && key->elementKind_ == elementKind) return key;
    return sameName.emplace_back(new QarSpecAttrKey(name, kind, elementKind));
}
