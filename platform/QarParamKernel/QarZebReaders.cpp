#include "QarZebReaders.h"

#include "QarEventTable.h"
#include "QarSpecObject.h"
#include "QarSpecUpdate.h"
#include "QarZebFoundObjects.h"
#include "QarZebRunningText.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <iterator>

// While this is null, TellThoseWhoUse marks the readers instead. Setting null again goes back to
// that.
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
    // Listeners to the event count only for a feature that something refers to: who holds it in a
    // list has a reference to it.
    if (references.Size() && QarEventTable::IsHeard(feature, QarZebNewsEvent)) return true;
    for (std::size_t i = 0; i < references.Size(); ++i)
        if (references[i].owner && references[i].key == QARZEB_SPECKEY_relparamin) return true;
    return false;
}

// Others may read the details of a parameter that is published: they don't refer to it.
static void TellThoseWhoUse(const QarSpecObject* object, QarZebNews news)
{
    // The details have the bits 1 to 16, so even all of them together make 31, below Content with
    // 32. Name and Limits give 17 and are a detail; Name and Content give 33 and are not.
    const bool isDetail = object && news < QarZebNews::Content;
    if (isDetail || HasReaders(object)) followHook ? followHook(*object, news) : QarZebMarkReaders(object);
}

void QarZebTellReaders(const QarSpecObject* feature, QarZebNews news)
{
    QarZebFoundObjects::MarkFinders(feature); // before some of them follow at once
    TellThoseWhoUse(feature, news);
    if (!feature || news >= QarZebNews::Content) return; // lists tell of that by themselves
    for (const QarSpecObject* standIn : QarSpecUpdate::StandInsFor({feature})) TellThoseWhoUse(standIn, news);
}

namespace
{
struct Attribute {
    const char* name;
    QarZebNews news;
    const QarISpecAttrKey_var* parameter = nullptr; // in which relations keep it
};

template <class Test>
const Attribute* FindAttribute(Test isMeant)
{
    static const Attribute attributes[] = {{"Name", QarZebNews::Name},
                                           {"UserInfoComment", QarZebNews::Comment},
                                           {"Show", QarZebNews::Hidden},
                                           {"Hidden", QarZebNews::Hidden},
                                           {"Constant", QarZebNews::Constant},
                                           {"InferiorRange", QarZebNews::Limits},
                                           {"SuperiorRange", QarZebNews::Limits},
                                           {"AuthorizedValues", QarZebNews::Limits},
                                           {"ToleranceMin", QarZebNews::Limits},
                                           {"ToleranceMax", QarZebNews::Limits},
                                           {"Activity", QarZebNews::Activity, &QARZEB_SPECKEY_relactive},
                                           {"Result", QarZebNews::Result, &QARZEB_SPECKEY_result},
                                           {"Severity", QarZebNews::Severity, &QARZEB_SPECKEY_sever},
                                           {"Warning", QarZebNews::Warning, &QARZEB_SPECKEY_warning}};
    // An attribute that is looked up by its key matches one entry at most, as the four keys
    // differ. By name, too, each entry is unique, though "Show" and "Hidden" give the same news.
    const auto* const found = std::ranges::find_if(attributes, isMeant);
    return found == std::end(attributes) ? nullptr : found;
}
} // namespace

// "ToleranceMin" gives Limits. A name that the table doesn't have gives Content, the news for
// anything else.
QarZebNews QarZebNewsOf(const QarUnicodeString& attribute)
{
    const Attribute* known = FindAttribute([&](const Attribute& each) { return attribute == each.name; });
    return known ? known->news : QarZebNews::Content;
}

// Being in the table isn't enough: "Name" has no key there and gives false, and "Activity" gives
// true only when the object refers to a parameter under relactive.
bool QarZebTellsApart(const QarSpecObject& object, const QarUnicodeString& attribute)
{
    return FindAttribute([&](const Attribute& each) {
        return each.parameter && attribute == each.name && object.Referred(*each.parameter);
    });
}

void QarZebTellReadersOfOwner(const QarSpecObject& parameter)
{
    const QarSpecObject* owner = parameter.Father();
    if (!owner) return;
    QarZebNews news = QarZebNews::Content;
    // Without readers the kind of news makes no difference, so the search is spared and Content
    // goes on, which still marks the finders. With readers, a parameter that the owner holds under
    // the key sever is told as Severity.
    if (HasReaders(owner))
        if (const Attribute* known = FindAttribute([&](const Attribute& each) {
                return each.parameter && owner->Referred(*each.parameter) == &parameter;
            }))
            news = known->news;
    QarZebTellReaders(owner, news);
}

void QarZebMarkReaders(const QarSpecObject* feature)
{
    if (!feature) return;
    feature->References().ForEach([](const QarIncomingReferences::Reference& reference) {
        const bool isReader = reference.key == QARZEB_SPECKEY_relparamin;
        // A relation whose own running text makes the change is left out. Otherwise its own
        // writing would put it out of date again.
        if (isReader && !QarZebRunningText::Changes(*reference.owner)) reference.owner->SetUpToDate(0);
    });
    QarZebFoundObjects::MarkFinders(feature);
}
