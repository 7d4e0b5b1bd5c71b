#include "QarListLevels.h"

#include "QarDocument.h"
#include "QarDocumentFile.h"
#include "QarSpecAttrKey.h"

#include <unordered_map>
#include <utility>
#include <vector>

void QarCheckListLevels(const QarDocument& document)
{
    constexpr int most = 1000;
    static const QarISpecAttrKey_var items = QarSpecAttrKey::Get("Values", TCList, TCReference);

    std::unordered_map<const QarSpecObject*, int> listsInside; // of each list, those whose level isn't known yet
    for (const QarVar<QarContainer>& container : document.Containers())
        container->ForEach([&](const QarSpecObject& feature) {
            if (feature.GetListSize(items)) listsInside.emplace(&feature, 0);
        });
    const auto forEachAround = [&](const QarSpecObject& list, auto visit) {
        list.References().ForEach([&](const QarIncomingReferences::Reference& reference) {
            const auto around = reference.key == items ? listsInside.find(reference.owner) : listsInside.end();
            if (around != listsInside.end()) visit(*around, reference.count);
        });
    };
    for (const auto& [list, inside] : listsInside)
        forEachAround(*list, [](auto& around, int places) { around.second += places; });

    std::vector<const QarSpecObject*> level;
    for (const auto& [list, inside] : listsInside)
        if (!inside) level.push_back(list);
    for (int depth = 1; !level.empty(); ++depth) {
        if (depth > most) QarDocumentFile::Fail("ListsTooDeep", {QarNumberText(most)});
        for (const QarSpecObject* list : std::exchange(level, {}))
            forEachAround(*list, [&](auto& around, int places) {
                if (!(around.second -= places)) level.push_back(around.first);
            });
    }
}
