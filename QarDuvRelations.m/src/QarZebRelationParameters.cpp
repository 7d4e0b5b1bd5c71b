#include "QarZebRelationParameters.h"

#include "QarDuvList.h"
#include "QarFiles.h"
#include "QarIProxyObject.h"
#include "QarISpecAttrTechno.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarIZebLaw.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarSession.h"
#include "QarZebExprServices.h"
#include "QarZebParmFunctions.h"
#include "QarZebParmTechno.h"
#include "QarZebProxy.h"
#include "QarZebRelation.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <unordered_set>

namespace fs = std::filesystem;

QarIZebParm_var QarZebBehindLink(const QarIZebParm_var& parameter)
{
    // Null stays null, and a parameter that is no link comes back itself, so comparing the result
    // with the argument tells whether it was a link.
    const auto* link = parameter ? QarCast<QarZebParmTechno>(parameter->GetImpl()) : nullptr;
    return link ? link->GetFinalParameter() : parameter;
}

// What was read

void QarZebRelationParameters::List::Empty()
{
    parameters.RemoveAll();
    positions_.clear();
    published_.reset();
    // No count of entries equals -1, so the next check reads the list anew.
    entries_ = -1;
    holdsAt_ = never;
    isComplete_ = false;
}

void QarZebRelationParameters::List::NotePosition(int position)
{
    // Must be called before the parameter is appended, since the place is that of the next one.
    const int place = AsStored().Size() + 1;
    // As long as places and positions agree, nothing is stored. If entries 1, 2 and 4 yield
    // parameters and 3 doesn't, the first two leave positions_ empty, and the third fills in 1 and
    // 2 before it adds 4.
    if (positions_.empty() && position == place) return;
    while (static_cast<int>(positions_.size()) < place - 1)
        positions_.push_back(static_cast<int>(positions_.size()) + 1);
    positions_.push_back(position);
}

void QarZebRelationParameters::List::Drop(int place)
{
    // The positions are written out first, as they may be implied so far. Without place 2, 1 to 3
    // become 1 and 3, and the later entry keeps its position in the feature.
    for (int i = static_cast<int>(positions_.size()) + 1; i <= parameters.Size(); ++i) positions_.push_back(i);
    positions_.erase(positions_.begin() + place - 1);
    // The three lists share their places, so an entry leaves all of them. It needs a list that has
    // publications.
    for (QarListValQarBaseUnknown_var* list : {&parameters, &published_->stored, &published_->publications})
        list->RemovePosition(place);
    holdsAt_ = never;
    // From now on a change in the session is enough to have the list read again.
    isComplete_ = false;
}

void QarZebRelationParameters::Forget()
{
    in_.Empty();
    out_.Empty();
    all_.RemoveAll();
    allAsStored_.RemoveAll();
    haveFeatures_ = false;
}

// Reading

static bool IsList(const QarIZebParm_var& parameter)
{
    return parameter && parameter->Type()->IsaKindOf(QarParmDictionary::ListType);
}

QarZebRelationParameters::List& QarZebRelationParameters::ReadIfChanged(List& list) const
{
    // Taken before reading: if the reading itself changes attributes, the noted version is old
    // already and the list is checked again.
    const unsigned version = feature_ ? feature_->VersionOfAttributes() : never;
    if (!IsUnchanged(list)) ReadAnew(list);
    // Only then does the version of the attributes say enough. A missing parameter may turn up, or
    // one from elsewhere may change, without any change to this feature.
    const bool changesOnlyWithThem = list.isComplete_ && areWatched_ && !mayBeElsewhere_;
    list.holdsAt_ = changesOnlyWithThem ? version : never;
    return list;
}

bool QarZebRelationParameters::IsUnchanged(const List& list) const
{
    const bool dependsOnSession = !list.isComplete_ || mayBeElsewhere_;
    // The count is the cheapest sign of a change. It can't show a replaced entry, which is why
    // Replace empties the list itself.
    if (list.entries_ != CountEntries(ModeOf(list))) return false;
    if (dependsOnSession && list.session_ != QarSession::GetPtrSession()->Changes()) return false;
    // If nobody reports parameters that vanish, each one has to be looked at.
    return areWatched_ || std::ranges::none_of(list.parameters, &QarBaseUnknown::IsNull);
}

// A proxy that is asked for the first time may tell of a change. Whoever hears of it may read the list meanwhile.
void QarZebRelationParameters::ReadAnew(List& list) const
{
    List read;
    // Count and session are noted before the entries are read, so that a change during the reading
    // shows up at the next check.
    read.entries_ = CountEntries(ModeOf(list));
    read.session_ = QarSession::GetPtrSession()->Changes();
    read.isComplete_ = true;
    for (int position = 1; position <= read.entries_; ++position) ReadEntry(read, ModeOf(list), position);
    list = std::move(read);
    ++readings_;
    // Both are built from inputs and outputs together, so a change in either list makes them
    // stale.
    all_.RemoveAll();
    allAsStored_.RemoveAll();
}

void QarZebRelationParameters::ReadEntry(List& list, Mode mode, int position) const
{
    QarBaseUnknown_var stored, shown;
    QarJuxServices::GetParameter(stored, feature_, KeyOf(mode), position);
    if (const QarVar<QarSpecObject> gone = GoneAt(mode, position)) {
        const QarVar<QarSpecObject> standIn = StandInFor(gone);
        list.hasStandIns_ |= !!standIn;
        if (standIn) stored = standIn;
    }
    const QarIZebParm_var own = stored, published = QarZebBehindLink(own);
    const bool isLink = published != own;
    if (own)
        shown = published;
    else
        QarJuxServices::GetParameterFromPublication(shown, stored);
    if (QarIZebKnowledgeMorlanLink_var(shown)) shown = QarJuxServices::getParmFromSemanticLink(shown, feature_);
    QarIZebParm_var parameter;
    const QarZeb::Boolean isParameter = QarZebRelation::ParameterFromSpec(shown, parameter);
    haveFeatures_ |= shown && !isParameter;
    // One entry without a parameter makes the whole list incomplete, and it is then checked
    // against the session as well.
    list.isComplete_ &= !!parameter;
    if (!parameter) return;

    // At the first link the entries before it are copied into both lists: none of them is a link,
    // so each is its own stored form and its own publication.
    if (isLink && !list.published_) list.published_.reset(new List::Published{list.parameters, list.parameters});
    list.NotePosition(position);
    list.parameters.Append(parameter);
    if (!list.published_) return;
    // An entry that is no link is added to both lists, too, so that a place means the same entry
    // in all three.
    QarBaseUnknown_var publication = parameter;
    if (isLink) QarJuxServices::GetParameterPublication(publication, feature_, KeyOf(mode), position);
    list.published_->stored.Append(isLink ? stored : QarBaseUnknown_var(parameter));
    list.published_->publications.Append(publication);
}

QarVar<QarSpecObject> QarZebRelationParameters::GoneAt(Mode mode, int position) const
{
    const auto isGone = [](const QarVar<QarSpecObject>& used) {
        return used && (used->IsNull() || used->WillBeRemoved());
    };
    const QarVar<QarSpecObject> used = feature_->Referred(KeyOf(mode), position);
    // Null means that nothing is gone, whether the entry is empty or its feature is there.
    if (!used || isGone(used)) return used;
    const QarVar<QarSpecObject> target = used->Referred(QarZebProxy::TargetKey());
    // A list that is present but whose target is gone counts as gone, and the target is returned,
    // since that is what a copy stands for. For other proxies this isn't reported.
    return isGone(target) && IsList(used) ? target : QarVar<QarSpecObject>();
}

QarVar<QarSpecObject> QarZebRelationParameters::StandInFor(const QarVar<QarSpecObject>& deleted) const
{
    // From the last child back, so the latest wins if several stand for the same feature.
    for (int child = feature_->GetListSize(QARZEB_SPECKEY_relcomp); child; --child) {
        const QarVar<QarSpecObject> found = feature_->Referred(QARZEB_SPECKEY_relcomp, child);
        if (found && found->Referred(QARZEB_SPECKEY_standsfor) == deleted) return found;
    }
    return NULL_var;
}

QarIZebParm_var QarZebRelationParameters::At(const List& list, int position) const
{
    int place = position;
    if (!list.positions_.empty()) {
        // Positions are noted in ascending order, which the binary search relies on. With 1, 2, 4,
        // position 4 gives place 3, and position 3 gives null.
        const auto found = std::ranges::lower_bound(list.positions_, position);
        if (found == list.positions_.end() || *found != position) return NULL_var;
        place = static_cast<int>(found - list.positions_.begin()) + 1;
    }
    return place >= 1 && place <= list.parameters.Size() ? list.parameters[place] : QarBaseUnknown_var();
}

QarListValQarBaseUnknown_var* QarZebRelationParameters::All() const
{
    // Must come before the test of all_, because bringing the lists up to date may empty it.
    const QarListValQarBaseUnknown_var &in = In().parameters, &out = Out().parameters;
    if (all_.Size() || (!in.Size() && !out.Size())) return &all_;
    QarListValQarBaseUnknown_var outputs = out;
    outputs.RemoveDuplicates();
    std::unordered_set<const QarBaseUnknown*> known;
    for (const QarBaseUnknown_var& output : outputs) known.insert(output->Identity());
    // A parameter that is both input and output is listed among the outputs only. Inputs a, b, a
    // and outputs b, c give a, a, b, c: repeated inputs stay.
    for (const QarBaseUnknown_var& input : in)
        if (!known.contains(input->Identity())) all_.Append(input);
    for (const QarBaseUnknown_var& output : outputs) all_.Append(output);
    return &all_;
}

QarListValQarBaseUnknown_var* QarZebRelationParameters::AllAsStored() const
{
    // As in All, the lists come first, since reading them clears the result that is tested next.
    const QarListValQarBaseUnknown_var &in = In().AsStored(), &out = Out().AsStored();
    if (allAsStored_.Size()) return &allAsStored_;
    allAsStored_ = in;
    for (const QarBaseUnknown_var& output : out) allAsStored_.Append(output);
    // Here repeated inputs go as well, unlike in All.
    allAsStored_.RemoveDuplicates();
    return &allAsStored_;
}

bool QarZebRelationParameters::HaveDeletedFeatures() const
{
    const auto isDeleted = [](const QarIZebParm_var& parameter) {
        QarBaseUnknown_var object;
        QarJuxServices::UnderlyingSpec(parameter, object);
        return QarJuxServices::IsaDeletedFeature(object) != 0;
    };
    return HaveFeatures() &&
           (std::ranges::any_of(in_.parameters, isDeleted) || std::ranges::any_of(out_.parameters, isDeleted));
}

// Parameters that aren't there

static bool IsAbsentList(const QarIZebParm_var& parameter) { return QarIsUnloaded(parameter) && IsList(parameter); }

bool QarZebRelationParameters::CanBeUsed() const
{
    // An absent parameter counts against the relation here only if it is a list. Laws are asked
    // last, and only if some entry was no plain parameter.
    return AreComplete() && std::ranges::none_of(in_.parameters, IsAbsentList) &&
           std::ranges::none_of(out_.parameters, IsAbsentList) && (!haveFeatures_ || CanLawsBeCalled());
}

bool QarZebRelationParameters::CanLawsBeCalled() const
{
    // Laws may take each other as inputs. The one that is being asked already answers true, which
    // ends the circle and leaves the verdict to the others.
    if (areLawsAsked_) return true;
    const QarZebSetting asking(areLawsAsked_, true);
    return std::ranges::none_of(in_.parameters, [](const QarIZebParm_var& parameter) {
        const QarZebRelation_var law = QarIZebLaw_var(QarZebExprServices::ObjectIn(parameter));
        return law && !law->CanUseParameters();
    });
}

namespace
{
// Features that somebody refers to although they aren't there.
class AbsentFeatures
{
  public:
    AbsentFeatures() = default;
    // Those that the relation needs, if there is one.
    explicit AbsentFeatures(const QarSpecObject* relation)
    {
        if (relation) LookIntoRelation(*relation);
    }

    void Look(QarSpecObject& feature)
    {
        // An absent list is judged by its target, not by the proxy itself.
        if (IsAbsentList(&feature)) return LookInto(feature, QarZebProxy::TargetKey());
        // Noted before its items are visited, so a list that contains itself is looked into once.
        // The same holds for laws below.
        if (QarDuvList::LacksItems(&feature) && lists_.insert(&feature).second)
            LookInto(feature, QarDuvList::Key().items);
        if (feature.FindInterface(IID_QarIZebLaw) && laws_.insert(&feature).second) LookIntoRelation(feature);
        const QarAbsentFeatures* document = feature.AbsentFrom();
        // An original for which the relation has a copy isn't needed, so its absence is no
        // obstacle.
        if (!document || copied_.contains(&feature)) return;
        // Three cases: the feature is missing, its document has a path but is closed, or the
        // document has no path since it was not saved. Only the first can also count as lost.
        const bool isMissing = QarSession::GetPtrSession()->IsMissing(feature);
        isAnyLost_ |= isMissing && !feature.GetReference();
        if (isMissing)
            isAnyMissing_ = true;
        else if (document->Path().GetLengthInChar())
            closed_.insert(QarUnicodeString(fs::path(QarNativePath(document->Path())).filename().c_str()));
        else
            isAnyUnsaved_ = true;
    }
    void LookIntoRelation(const QarSpecObject& relation)
    {
        // The copies are noted before the entries are looked at; otherwise their originals would
        // be reported as absent.
        for (int child = relation.GetListSize(QARZEB_SPECKEY_relcomp); child; --child) {
            const QarVar<QarSpecObject> copy = relation.Referred(QARZEB_SPECKEY_relcomp, child),
                                        original = copy ? copy->Referred(QARZEB_SPECKEY_standsfor) : NULL_var;
            copied_.insert(original);
        }
        for (const QarIZebArg::Mode mode : {QarIZebArg::In, QarIZebArg::Out})
            LookInto(relation, QarZebRelationParameters::KeyOf(mode));
    }
    void LookInto(const QarSpecObject& owner, const QarISpecAttrKey_var& key)
    {
        for (const QarSpecObject::Attribute& attribute : owner.OwnAttributes())
            if (attribute.key == key) attribute.value.ForEachFeature([&](QarSpecObject& feature) { Look(feature); });
    }
    bool IsAnyLost() const { return isAnyLost_; }
    QarUnicodeString WhatToDo() const
    {
        const char* catalog = "QarDuvEvaluationErrors";
        // Only the gravest obstacle is told: a missing parameter before an unsaved document, and
        // that before closed ones. An empty text means that no obstacle was found.
        if (isAnyMissing_) return QarGetNlsString(catalog, "MissingParameter");
        if (isAnyUnsaved_) return QarGetNlsString(catalog, "UnsavedDocument");
        if (closed_.empty()) return {};
        QarUnicodeString names;
        // The set has each name once and sorted, so two files give "a", "b" even if many
        // parameters come from them.
        for (const QarUnicodeString& name : closed_) names += (names.GetLengthInChar() ? ", \"" : "\"") + name + "\"";
        return QarGetNlsString(catalog, "ClosedDocument", {names});
    }

  private:
    std::set<QarUnicodeString> closed_;           // names of files
    std::set<const QarSpecObject*> laws_, lists_; // that it has looked into
    std::set<const QarSpecObject*> copied_;       // for which a copy stands in
    bool isAnyMissing_ = false, isAnyLost_ = false, isAnyUnsaved_ = false;
};
} // namespace

bool QarZebRelationParameters::AreAnyLost() const { return AbsentFeatures(feature_).IsAnyLost(); }

QarUnicodeString QarZebRelationParameters::WhyUnusable() const { return AbsentFeatures(feature_).WhatToDo(); }

QarUnicodeString QarZebRelationParameters::WhyUnusable(const QarListValQarBaseUnknown_var& given)
{
    AbsentFeatures absent;
    // Parameters without a feature behind them are skipped, as they can't be absent from a
    // document.
    for (const QarIZebParm_var parameter : given)
        if (const QarISpecObject_var feature = QarZebRelation::FeatureBehind(parameter))
            absent.Look(*QarSpecObject::Of(feature));
    return absent.WhatToDo();
}

// Publications

QarIZebParm_var QarZebRelationParameters::AsStored(const QarIZebParm_var& parameter) const
{
    // Only a list with links can hold another stored form. Inputs are searched before outputs, and
    // a parameter found in neither is returned as it is.
    for (List* list : {&In(), &Out()})
        if (const int place = list->published_ ? list->parameters.Locate(parameter) : 0) return list->AsStored()[place];
    return parameter;
}

QarBaseUnknown_var QarZebRelationParameters::PublicationOf(const QarIZebParm_var& parameter) const
{
    for (const List* list : {&In(), &Out()})
        if (const int place = list->published_ ? list->parameters.Locate(parameter) : 0;
            place && QarZeb_IsTechno(list->published_->stored[place]))
            return list->published_->publications[place];
    return NULL_var;
}

// The lists aren't read anew: other links may still have the old path, and would not be found.
bool QarZebRelationParameters::ChangePaths(const QarBaseUnknown_var& publication,
                                           const std::function<QarUnicodeString(const QarUnicodeString&)>& change)
{
    const QarISpecAttrTechno_var links = feature_;
    if (!links) return false;
    bool isAnyChanged = false;
    for (const Mode mode : {QarIZebArg::In, QarIZebArg::Out}) {
        // A list that has publications is taken as it stands, even if it is out of date; the other
        // is brought up to date first.
        List& list = ListOf(mode).published_ ? ListOf(mode) : Of(mode);
        int place = 0;
        // The same publication may be used by several entries, so the search goes on behind the
        // last hit until it returns 0.
        while ((place = list.PlaceOfPublication(publication, place + 1))) {
            // The text belongs to the entry in the feature, so the position is needed and not the
            // place.
            const int position = list.PositionOf(place);
            QarUnicodeString path;
            links->GetLinkText(KeyOf(mode), path, position);
            const QarUnicodeString changed = change(path);
            if (changed == path) continue;
            links->SetLinkText(KeyOf(mode), position, changed);
            QarBaseUnknown_var renamed;
            // The stored object is fetched again after the text has changed, so that the list
            // agrees with the feature without being read anew.
            QarJuxServices::GetParameter(renamed, feature_, KeyOf(mode), position);
            if (renamed) list.published_->stored[place] = renamed;
            isAnyChanged = true;
        }
    }
    // all_ may stay, since only the stored forms have changed and not the parameters they lead to.
    if (isAnyChanged) allAsStored_.RemoveAll();
    return isAnyChanged;
}

void QarZebRelationParameters::Drop(Mode mode, int place)
{
    // Only the list that was read loses the entry; the feature keeps it. The count of readings
    // still grows, as the list has changed.
    ListOf(mode).Drop(place);
    ++readings_;
}

// The entries

const QarISpecAttrKey_var& QarZebRelationParameters::KeyOf(Mode mode)
{
    return mode == QarIZebArg::In ? QARZEB_SPECKEY_relparamin : QARZEB_SPECKEY_relparamout;
}

std::vector<int> QarZebRelationParameters::EntriesOf(Mode mode, const QarBaseUnknown_var& object) const
{
    // The answer holds positions in the feature, counted from 1, and is empty if no entry refers
    // to the object. An object used twice gives two.
    List& list = Of(mode);
    const QarListValQarBaseUnknown_var& parameters = list.AsStored();
    std::vector<int> positions;
    for (int place = 1; place <= parameters.Size(); ++place) {
        QarBaseUnknown_var behind;
        QarJuxServices::UnderlyingSpec(parameters[place], behind);
        if (behind == object) positions.push_back(list.PositionOf(place));
    }
    return positions;
}

int QarZebRelationParameters::Locate(Mode mode, const QarIZebParm_var& parameter) const
{
    const List& list = Of(mode);
    // Both sides are compared by what they mean, so a different object for the same parameter is
    // found as well. The first hit counts, and 0 means none.
    const auto found = std::ranges::find(list.parameters, QarZebRelation::Meant(parameter), &QarZebRelation::Meant);
    if (found == list.parameters.end()) return 0;
    return list.PositionOf(static_cast<int>(found - list.parameters.begin()) + 1);
}

// The entries that were read stay known: only the new one is read.
void QarZebRelationParameters::Append(Mode mode, const QarBaseUnknown_var& stored)
{
    List& list = ListOf(mode);
    // Must be asked before the entry is added, since that changes the count. A list that is
    // incomplete or out of date isn't extended.
    const bool isRead = list.entries_ == CountEntries(mode) && list.isComplete_;
    QarZeb_SetSpecObject(feature_, KeyOf(mode), stored, 0);
    all_.RemoveAll();
    allAsStored_.RemoveAll();
    // The count noted in the list no longer fits the feature, so the next check reads all entries.
    if (!isRead) return;
    // Raising the count along with the entry keeps the list valid. After three entries, the fourth
    // is read at position 4 and the other three are left alone.
    ReadEntry(list, mode, ++list.entries_);
    ++readings_;
    ++appended_;
}

void QarZebRelationParameters::Replace(Mode mode, int position, const QarBaseUnknown_var& stored)
{
    QarZeb_ReplaceSpecObject(feature_, KeyOf(mode), stored, position);
    // The number of entries is the same as before, so the check by count would keep the old
    // parameter.
    ListOf(mode).Empty();
}

void QarZebRelationParameters::Remove(Mode mode, int position)
{
    feature_->RemoveElement(KeyOf(mode), position);
    // Emptied at once: if another entry were added before the next check, the count would be the
    // old one again and the removal would go unnoticed.
    ListOf(mode).Empty();
}
