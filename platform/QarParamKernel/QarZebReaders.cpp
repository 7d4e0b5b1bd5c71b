#include "QarZebReaders.h"

#include "QarEventTable.h"
#include "QarSpecObject.h"
#include "QarZebFoundObjects.h"
#include "QarZebRunningText.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <iterator>
#include <utility>

static void (*followHook)(const QarSpecObject& changed, QarZebNews news) = nullptr;

void QarZebSetReadersHook(void (*follow)(const QarSpecObject& changed, QarZebNews news)) { followHook = follow; }

void QarZebTellReaders(const QarISpecObject_var& feature, QarZebNews news)
{
    QarZebTellReaders(QarSpecObject::Of(feature), news);
}
void QarZebMarkReaders(const QarISpecObject_var& feature) { QarZebMarkReaders(QarSpecObject::Of(feature)); }

static bool HasReaders(const QarSpecObject* feature)
{
    if (!feature) return false;
    const QarIncomingReferences& references = feature->References();
    if (references.Size() && QarEventTable::IsHeard(feature, QarZebNewsEvent)) return true;
    for (std::size_t i = 0; i < references.Size(); ++i)
        if (references[i].owner && references[i].key == QARZEB_SPECKEY_relparamin) return true;
    return false;
}

void QarZebTellReaders(const QarSpecObject* feature, QarZebNews news)
{
    if (HasReaders(feature)) followHook ? followHook(*feature, news) : QarZebMarkReaders(feature);
    QarZebFoundObjects::MarkFinders(feature);
}

QarZebNews QarZebNewsOf(const QarUnicodeString& attribute)
{
    static constexpr std::pair<const char*, QarZebNews> attributes[] = {{"Name", QarZebNews::Name},
                                                                        {"UserInfoComment", QarZebNews::Comment},
                                                                        {"Show", QarZebNews::Hidden},
                                                                        {"Hidden", QarZebNews::Hidden},
                                                                        {"Constant", QarZebNews::Constant}};
    const auto found = std::ranges::find_if(attributes, [&](const auto& each) { return attribute == each.first; });
    return found == std::end(attributes) ? QarZebNews::Content : found->second;
}

void QarZebMarkReaders(const QarSpecObject* feature)
{
    if (!feature) return;
    feature->References().ForEach([](const QarIncomingReferences::Reference& reference) {
        const bool isReader = reference.key == QARZEB_SPECKEY_relparamin;
        if (isReader && !QarZebRunningText::Changes(*reference.owner)) reference.owner->SetUpToDate(0);
    });
    QarZebFoundObjects::MarkFinders(feature);
}
