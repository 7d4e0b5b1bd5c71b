#include "QarZebPlaceholder.h"

#include "LifeCycleObject.h"
#include "QarContainer.h"
#include "QarDuvList.h"
#include "QarFeatureNames.h"
#include "QarIList.h"
#include "QarISpecObject.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarSpecUpdate.h"
#include "QarZebChildren.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebList.h"
#include "QarZebListOperations.h"
#include "QarZebParmServices.h"
#include "QarZebRelation.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <unordered_map>

namespace
{
// Null for one that no document keeps.
QarDuvList* StoredList(const QarIList_var& list) { return QarCast<QarDuvList>(list->GetImpl()); }

QarIZebParm_var CopyOfList(const QarIZebParm_var& original, const QarIContainer_var& container)
{
    const QarIZebParm_var copy = QarIZebRelationFactory_var(container)->CreateList("");
    const QarDocument* document = QarZebParmServices::GetDocument(container);
    if (QarZebParmServices::GetDocument(original) == document)
        StoredList(copy)->CopyAll(*StoredList(original));
    else
        copy->ValuateObject(QarZebLastingCopy(original, document));
    return copy;
}

// Copies the value or, without one, the type. If no parameter can be made of that type, the old one referred to an
// object, and the copy refers to none.
QarIZebParm_var Copy(const QarIZebParm_var& parameter, const QarIContainer_var& container)
{
    const QarIZebRelationFactory_var factory = container;
    if (!factory) return NULL_var;
    if (const QarIList_var original = parameter) {
        QarDuvList* deleted = StoredList(original);
        QarIZebParm_var* shared = deleted ? deleted->CopyForReaders(container) : nullptr;
        if (!shared) return CopyOfList(parameter, container);
        if (!*shared || (*shared)->IsNull()) *shared = CopyOfList(parameter, container);
        const QarIList_var list = factory->CreateList("");
        StoredList(list)->Share(*shared);
        return list;
    }
    if (parameter->IsSet()) return factory->CreateParameter("", parameter->Value(), QarZeb::False);
    const QarIZebParm_var unset = QarIZebParmFactory_var(container)->CreateParm(parameter->Type(), "");
    return unset ? unset : factory->CreateParameter("", QarMake<QarZebInst>(QarBaseUnknown_var()), QarZeb::False);
}

// A free name: other placeholders may stand for objects of the same name.
QarUnicodeString NameFor(const QarUnicodeString& deleted, const QarIContainer_var& container)
{
    const QarUnicodeString prefix = QarGetNlsString("QarMethodName", "DeletedPrefix");
    const QarUnicodeString name = deleted.Units().starts_with(prefix.Units()) ? deleted : prefix + deleted;
    return QarCast<QarContainer>(container->GetImpl(0))->Names().FreeName(name);
}

QarUnicodeString NameOf(const QarIZebParm_var& parameter)
{
    const QarISpecObject_var list = QarIList_var(parameter);
    return list ? list->GetDisplayName() : parameter->Name();
}

// Not what goes with its list, or was only made for a while.
bool MayStayItem(const QarBaseUnknown_var& item, const QarDocument* user)
{
    return !QarZebIsListValue(item) && QarZebParmServices::GetDocument(item) && QarDuvList::CanHold(user, item);
}

// Copies each list once, however many others hold it.
class LastingCopies
{
  public:
    explicit LastingCopies(const QarDocument* user) : user_(user) {}

    QarIZebParm_var Of(const QarIZebParm_var& parameter)
    {
        if (const QarIList_var list = parameter) return Of(*list, parameter->Name());
        const QarIZebParmFactory_var factory = QarParmDictionary::GetVolatileFactory();
        const QarIZebParm_var copy = parameter->IsSet() ? QarZebExprServices::CopyOf(parameter, factory)
                                                        : factory->CreateParm(parameter->Type(), "");
        if (copy) copy->Rename(parameter->Name());
        return copy;
    }

  private:
    struct Copied {
        QarBaseUnknown_var list; // held, since another one could be made in its place
        QarIZebParm_var copy;
    };

    static constexpr int deepest = 1000; // as documents can have them

    // Null for one around it: lists may hold each other.
    QarIZebParm_var Of(const QarIList& list, const QarUnicodeString& name)
    {
        const auto [known, isNew] = lists_.try_emplace(list.Identity(), Copied{&list, NULL_var});
        if (!isNew || depth_ >= deepest) return known->second.copy;
        const QarZebSetting inside(depth_, depth_ + 1);
        const auto copy = QarMake<QarZebList>(name);
        for (int i = 1; i <= list.GetSize(); ++i) {
            const QarBaseUnknown_var item = QarTake(list.GetItem(i));
            const QarIZebParm_var value = MayStayItem(item, user_) ? NULL_var : item;
            const QarBaseUnknown_var kept = value ? QarBaseUnknown_var(Of(value)) : item;
            if (kept || !QarIList_var(value)) copy->SetItem(0, kept);
        }
        return lists_.at(list.Identity()).copy = copy;
    }

    const QarDocument* const user_;
    int depth_ = 0;
    std::unordered_map<const QarBaseUnknown*, Copied> lists_;
};

std::ptrdiff_t CountUses(const QarIZebRelation_var& relation, const QarIZebParm_var& parameter)
{
    const auto isIt = [&](const QarBaseUnknown_var& other) { return QarZebRelation::AreSame(other, parameter); };
    return std::ranges::count_if(*relation->InParameters(), isIt) +
           std::ranges::count_if(*relation->OutParameters(), isIt);
}
} // namespace

QarIZebParm_var QarZebLastingCopy(const QarIZebParm_var& parameter, const QarDocument* user)
{
    return LastingCopies(user).Of(parameter);
}

void QarZebReplaceEverywhere(const QarIZebRelation_var& relation, const QarIZebParm_var& old,
                             const QarIZebParm_var& replacement)
{
    const auto places = [&] { return CountUses(relation, old); };
    // Repeats the replacement as long as fewer places are left each time. Who hears of it may take it back.
    for (auto left = places(), before = left + 1; left && left < before && !replacement->IsNull();) {
        relation->Replace(old, replacement);
        before = std::exchange(left, places());
    }
}

QarIZebParm_var QarZebMakePlaceholder(const QarIZebRelation_var& relation, const QarIZebParm_var& deleted)
{
    const QarISpecObject_var feature = relation;
    const QarIZebParm_var copy = feature && deleted ? Copy(deleted, feature->GetFeatContainer()) : QarIZebParm_var();
    if (copy) copy->Rename(NameFor(NameOf(deleted), feature->GetFeatContainer()));
    return copy;
}

QarIZebParm_var QarZebMakeFixedPlaceholder(const QarIZebRelation_var& relation, const QarIZebParm_var& deleted)
{
    const QarIZebParm_var copy = QarZebMakePlaceholder(relation, deleted);
    if (copy) copy->SetUserAccess(QarIList_var(deleted) ? QarIZebParm::ParmInvisible : QarIZebParm::ParmRead);
    return copy;
}

QarIZebParm_var QarZebMakePlaceholderOfFeature(const QarIZebRelation_var& relation, const QarISpecObject_var& deleted,
                                               const QarIZebType_var& type)
{
    const QarIContainer_var container = QarISpecObject_var(relation)->GetFeatContainer();
    const QarIZebParmFactory_var factory = container;
    if (!factory) return NULL_var;
    const QarUnicodeString name = NameFor(deleted->GetDisplayName(), container);
    const QarIZebParm_var placeholder = factory->CreateParm(type, name);
    if (!placeholder) return NULL_var;
    placeholder->Rename(name); // so that texts show it without its path
    QarZebParmServices::SetVariableName(placeholder, name);
    return placeholder;
}

void QarZebPutPlaceholder(const QarIZebRelation_var& relation, const QarIZebParm_var& deleted,
                          const QarIZebParm_var& placeholder)
{
    const QarZebRelation_var follower = relation;
    if (!follower) return; // who heard of the deletion has closed the document
    const auto keep = [&] { QarZebChildren(relation, QARZEB_SPECKEY_relcomp).AppendQuietly(placeholder); };
    QarSpecObject* const feature = QarSpecObject::Of(relation);
    const bool hasFollowed = relation->IsUpdated(), hasFailed = feature && QarSpecUpdate::HasFailed(*feature);
    try {
        follower->TakeCopy([&] { QarZebReplaceEverywhere(relation, deleted, placeholder); });
    } catch (...) {
        // One that the relation uses already stays: its deletion would ask for the next one.
        if (CountUses(relation, placeholder))
            keep();
        else
            QarDelete(placeholder);
        throw;
    }
    if (placeholder->IsNull()) return; // somebody has taken all back
    // The relation goes on as before, with the same value.
    keep();
    if (feature && hasFollowed) QarSpecUpdate::TakeAsFollowed(*feature);
    if (hasFailed) QarSpecUpdate::TakeAsFailed(*feature);
    follower->FollowMissedChange();
}
