/*
 * Gives objects their paths and keeps them for reuse. GetName has PathFrom ask Find for an entry,
 * and Find builds the chain of fathers first, since each path continues the beginning that the
 * father hands down. An entry is valid only as long as its version equals that of QarKnownNames.
 * Depending on the mode, kept entries go at the next idle moment or at a reset.
 */
#include "QarJuxNamingManager.h"

#include "QarApplication.h"
#include "QarEnvironment.h"
#include "QarIJuxCustomNaming.h"
#include "QarIJuxHideFeatures.h"
#include "QarILinkableObject.h"
#include "QarISpecObject.h"
#include "QarISpecVisible.h"
#include "QarISpecVisibleChild.h"
#include "QarIZebParm.h"
#include "QarJuxLocalName.h"
#include "QarKnownNames.h"
#include "QarScriptReplay.h"
#include "QarZebParmServices.h"
#include "QarZebValueServices.h"

QAR_EXTENSION(QarJuxNamingManager, "QarZebRuse");

namespace
{
bool AsksForVisible()
{
    static const bool isOn = QarGetEnv("NAMINGWITHSPECVISIBLE");
    return isOn;
}

QarISpecObject_var FatherOf(const QarBaseUnknown_var& object)
{
    const QarISpecObject_var feature = object;
    return feature ? feature->GetFather() : feature;
}

// Below which the object appears in paths.
QarBaseUnknown_var FatherInPaths(const QarBaseUnknown_var& object)
{
    const QarIJuxCustomNaming_var custom = object;
    // A custom father, such as the owner of a cluster, takes precedence over the one in the
    // specification tree.
    const QarBaseUnknown_var father =
        custom && custom->UsesCustomFather() ? custom->GetCustomFather() : QarBaseUnknown_var(FatherOf(object));
    const QarISpecVisible_var hidden = AsksForVisible() ? father : QarBaseUnknown_var();
    const QarBaseUnknown_var visible = hidden ? hidden->GetVisibleParent(object) : QarISpecObject_var();
    return visible ? visible : father;
}

// HidesFeature alone decides where it is available. Otherwise a failed query counts as not hidden.
bool Hides(const QarBaseUnknown_var& father, const QarBaseUnknown_var& object)
{
    if (const QarIJuxHideFeatures_var hiding = father) return hiding->HidesFeature(object);
    const QarISpecVisibleChild_var showing = father;
    int isHidden = 0;
    return showing && SUCCEEDED(showing->IsChildHidden(object, isHidden)) && isHidden;
}

bool MayHide(const QarBaseUnknown_var& father)
{
    return QarIJuxHideFeatures_var(father) || (AsksForVisible() && QarISpecVisibleChild_var(father));
}

QarUnicodeString Joined(const QarUnicodeString& beginning, const QarUnicodeString& rest)
{
    // No separator next to an empty part: "A" and "B" give "A\B", but an empty beginning and "B"
    // give "B".
    return beginning.GetLengthInChar() && rest.GetLengthInChar() ? beginning + "\\" + rest : beginning + rest;
}

QarUnicodeString WithoutBeginning(const QarUnicodeString& path, const QarUnicodeString& beginning)
{
    const std::u16string_view whole = path.Units(), first = beginning.Units();
    // The beginning must end at a separator: "Part" is cut from "Part\Length" but not from
    // "Part1\Length".
    const bool hasIt = !first.empty() && whole.starts_with(first) && whole.substr(first.size()).starts_with(u'\\');
    return hasIt ? QarUnicodeString(whole.substr(first.size() + 1)) : path;
}

QarDocument* DocumentOf(const QarBaseUnknown_var& object) { return QarZebParmServices::GetDocument(object); }
} // namespace

// Keeping names needs an application whose idle moment can clear them, so without one, or in a
// replay, nothing is kept.
QarJuxNamingManager::QarJuxNamingManager()
    : mode_(QarApplication::MainApplication() && !QarScriptIsReplaying() ? KeepUntilIdle : KeepNothing)
{
}

// Names

QarUnicodeString QarJuxNamingManager::GetName(const QarBaseUnknown_var& object, const QarBaseUnknown_var& context,
                                              int validate, int qualify, QarUnicodeString* rootName)
{
    if (!object) return {};
    // A direct child needs only its local name, which saves building entries. If the root name is
    // wanted, the chain must be climbed anyway.
    const bool isChild = context && FatherOf(object) == context && !rootName;
    const QarUnicodeString path = isChild ? QarJuxLocalName(object) : PathFrom(context, object, qualify, rootName);
    if (!KeepsNames()) ResetCache();
    return validate ? QarZebValueServices::AsWritten(path) : path;
}

QarUnicodeString QarJuxNamingManager::PathFrom(const QarBaseUnknown_var& context, const QarBaseUnknown_var& object,
                                               bool isQualified, QarUnicodeString* rootName)
{
    const EntryPtr entry = Find(object);
    const Entry& top = entry->Top();
    const bool isFromTop = top.object == context;
    const auto nameOfTop = [&] { return isFromTop || top.isVolatile ? QarUnicodeString() : top.Path(); };
    // Without a context the caller's string is left untouched.
    if (rootName && context) *rootName = nameOfTop();
    const QarUnicodeString path = entry->Path();
    if (isFromTop || !entry->father) return path;
    if (!context || DocumentOf(context) == DocumentOf(top.object)) {
        // In the same document a named parameter is known by its name alone, with nothing to cut
        // off.
        if (entry->standsAlone) return path;
        // Below "Set", the path "Set\Length" becomes "Length". A context that isn't above the
        // object falls through to the qualified form.
        if (const Entry* above = entry->FindAbove(context)) return WithoutBeginning(path, above->beginningBelow);
    }
    return isQualified ? Joined(nameOfTop(), path) : path;
}

// Drops no entry itself; Find notices outdated ones by their version.
void QarJuxNamingManager::MarkToRecompute(const QarBaseUnknown_var& object)
{
    if (object) QarKnownNames::Change(*object);
}

// Places

const QarJuxNamingManager::Entry* QarJuxNamingManager::Entry::FindAbove(const QarBaseUnknown_var& above) const
{
    // The search starts at the father, so an object is never found above itself.
    const Entry* entry = father.get();
    while (entry && !(entry->object == above)) entry = entry->father.get();
    return entry;
}

QarUnicodeString QarJuxNamingManager::Entry::WritePath() const
{
    const QarUnicodeString name = QarJuxLocalName(object, hider);
    return father && !standsAlone ? Joined(father->beginningBelow, name) : name;
}

QarJuxNamingManager::EntryPtr QarJuxNamingManager::Find(const QarBaseUnknown_var& object)
{
    const auto kept = entries_.find(object->Identity());
    // An outdated entry isn't repaired but replaced by a new one, fathers included where they are
    // outdated too.
    if (kept != entries_.end() && kept->second->version == QarKnownNames::Version()) return kept->second;

    const auto entry = std::make_shared<Entry>();
    entry->object = object;
    // Taken before any name is read, so a change during the building makes this entry outdated
    // instead of seemingly current.
    entry->version = QarKnownNames::Version();
    if (KeepsNames()) QarKnownNames::Note(*object);
    const QarIJuxCustomNaming_var custom = object;
    entry->isVolatile = custom && custom->IsVolatile();
    if (const QarBaseUnknown_var father = FatherInPaths(object)) PlaceBelow(Find(father), *entry);
    Keep(entry);
    return entry;
}

// The order matters: WritePath reads hider and standsAlone, so both must be set before
// beginningBelow is. An object without father never comes here, which is why PathFrom adds the
// name of the top separately.
void QarJuxNamingManager::PlaceBelow(const EntryPtr& father, Entry& entry)
{
    entry.father = father;
    const QarIJuxHideFeatures_var hiding = AsksForVisible() ? QarBaseUnknown_var() : father->object;
    // The hider is inherited from above unless the father itself hides this object and so takes
    // over. With no hider above, the father becomes one if it can hide at all.
    if (father->hider && !(hiding && hiding->HidesFeature(entry.object)))
        entry.hider = father->hider;
    else if (MayHide(father->object))
        entry.hider = father->object;
    if (entry.hider && Hides(entry.hider, entry.object)) entry.isVolatile = true;

    const QarIZebParm_var parameter = entry.object;
    entry.standsAlone = parameter && parameter->IsNamed();
    // Below "Set", a visible "Group" hands down "Set\Group", while a volatile one hands down just
    // "Set" and so vanishes from the paths of its children.
    entry.beginningBelow = entry.isVolatile ? father->beginningBelow : entry.WritePath();
}

// What is kept

bool QarJuxNamingManager::KeepsNames() const
{
    // Asked anew each time, because a replay may begin after the mode was chosen.
    return mode_ != KeepNothing && !QarScriptIsReplaying() && QarGetExitCode(nullptr) == -1;
}

// Volatile parameters come and go.
void QarJuxNamingManager::Keep(const EntryPtr& entry)
{
    if (!KeepsNames() || entry->isVolatile || (!entry->father && QarIZebParm_var(entry->object))) return;
    // Only the first entry after a reset subscribes; later ones are covered by the same idle
    // moment.
    if (entries_.empty()) AwaitIdle();
    entries_[entry->object->Identity()] = entry;
    // Of two objects with the same path, the one kept last is found by name.
    objects_[entry->Path()] = entry->object;
}

// Knows only objects whose paths are kept. "Part\Set\Length" is tried as it is and then as
// "Set\Length", since kept paths lack the name of the top.
QarBaseUnknown_var QarJuxNamingManager::FindObjectByName(const QarUnicodeString& name)
{
    const std::u16string_view whole = name.Units();
    const std::size_t first = whole.find(u'\\');
    const QarUnicodeString withoutFirst(first == whole.npos ? whole : whole.substr(first + 1));
    for (const QarUnicodeString& path : {name, withoutFirst}) {
        const auto found = objects_.find(path);
        const QarBaseUnknown_var object = found == objects_.end() ? QarBaseUnknown_var() : found->second;
        // The path is checked again because the object may have been renamed. Find may change
        // objects_, so the object was copied out of it beforehand.
        if (object && Find(object)->Path() == path) return object;
    }
    return NULL_var;
}

void QarJuxNamingManager::ResetCache()
{
    // An object that goes with them may ask for names.
    const auto entries = std::exchange(entries_, {});
    const auto objects = std::exchange(objects_, {});
}

void QarJuxNamingManager::SetMode(int mode)
{
    // Must be set first, as AwaitIdle reads it to decide whether to subscribe.
    mode_ = mode;
    AwaitIdle();
    if (mode == KeepNothing) ResetCache();
}

void QarJuxNamingManager::AwaitIdle()
{
    QarApplication* application = QarApplication::MainApplication();
    if (!application) return;
    // Removing the old subscription first keeps repeated calls from piling up several.
    application->RemoveSubscribe(QarApplication::IdleMoment, this);
    if (mode_ == KeepUntilReset || mode_ == KeepNothing) return;
    application->Subscribe(QarApplication::IdleMoment, this, nullptr, [](QarCommand* command, int kind, void*) {
        // Ends the subscription before the reset, so each one fires once; the next entry kept
        // starts another.
        QarApplication::MainApplication()->RemoveSubscribe(kind, command);
        QarCast<QarJuxNamingManager>(command)->ResetCache();
    });
}
