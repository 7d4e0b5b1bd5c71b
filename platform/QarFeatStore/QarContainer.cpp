#include "QarContainer.h"

#include "QarFeatureNames.h"
#include "QarKnownPlaces.h"
#include "QarMetaClass.h"
#include "QarSpecUpdate.h"
#include "QarTypeRegistry.h"

#include <algorithm>
#include <ranges>

namespace
{
// What is bound to this type serves all containers.
constexpr const char* anyContainer = "QarFeatCont";

[[maybe_unused]] const bool areDeclared = [] {
    for (const char* type :
         {"QarPrtCont", "QarProdCont", "QarJuxProxyCont", "MechCnxCont", "BehaviorExtensions_Container", "FuncExtCont"})
        QarMetaClass::Declare(type, anyContainer);
    return true;
}();
} // namespace

bool QarContainer::DeclareType(const char* name)
{
    const QarMetaClass* known = QarMetaClass::Find(name);
    return (known ? known : QarMetaClass::Declare(name, anyContainer))->IsAKindOf(anyContainer);
}

QarContainer::QarContainer(QarDocument* document, const QarUnicodeString& name, QarFeatureNames& names,
                           QarAbsentFeatures& absent)
    : document_(document), names_(names), absent_(absent)
{
    QarTypeRegistry::Get(); // types may have come with a library
    DeclareType(name.CastToCharPtr());
    SetLateType(QarMetaClass::Find(name.CastToCharPtr()));
}

const char* QarContainer::IsA() const { return GetMetaObject()->GetName(); }

void QarContainer::ListMembers(const char* interfaceName, QarListValQarBaseUnknown_var& members) const
{
    const IID id(interfaceName);
    ForEach([&](QarSpecObject& feature) {
        if (feature.FindInterface(id)) members.Append(&feature);
    });
}

void QarContainer::Enter(QarSpecObject& feature)
{
    if (feature.placeInContainer_ < 0) {
        feature.placeInContainer_ = static_cast<int>(members_.size());
        members_.emplace_back();
    }
    members_[feature.placeInContainer_] = &feature;
    feature.container_ = this;
    feature.NoteDocumentLinks();
    if (feature.absentFrom_) feature.absentFrom_->Remove(feature);
    names_.Add(feature); // which may get another name as soon as it lives
    if (feature.IsNull()) feature.ReviveComponent();
    feature.willBeRemoved_ = feature.isBeingRemoved_ = feature.wasDeleted_ = false;
    if (!QarSpecUpdate::IsUpToDate(feature)) QarSpecUpdate::List(feature);
}

void QarContainer::Leave(QarSpecObject& feature)
{
    const QarVar<QarSpecObject> held = &feature;
    names_.Remove(feature);
    feature.NoteDocumentLinks();
    members_[feature.placeInContainer_] = NULL_var;
    feature.container_ = nullptr;
    absent_.Add(feature);
    feature.EndComponent();
}

HRESULT QarContainer::ExtractBoundary(const QarListValQarBaseUnknown_var& objects,
                                      QarListValQarBaseUnknown_var& boundary)
{
    for (const QarBaseUnknown_var& object : objects)
        if (const QarSpecObject* feature = QarSpecObject::Of(object); feature && feature->Container() == this)
            boundary.Append(object);
    return S_OK;
}

HRESULT QarContainer::Remove(const QarListValQarBaseUnknown_var& boundary)
{
    for (const QarBaseUnknown_var& object : boundary)
        if (QarSpecObject* feature = QarSpecObject::Of(object)) feature->AnnounceRemoval();
    for (const QarBaseUnknown_var& object : boundary)
        if (QarSpecObject* feature = QarSpecObject::Of(object)) feature->Delete();
    return S_OK;
}

void QarContainer::Close()
{
    ForEach([](QarSpecObject& feature) {
        try {
            if (const LifeCycleObject_var whole = &feature) whole->remove(1);
        } catch (...) {
            // The document closes all the same, and the other features must hear of it, too.
        }
    });
}

void QarContainer::Discard()
{
    QarSpecUpdate::SetWaitingMarks(); // a feature is held as long as its mark waits
    marked_.clear();
    leftBehind_.clear();
    QarKnownPlaces::ChangeMany();
    std::erase_if(members_, [](const QarVar<QarSpecObject>& feature) { return !feature; });
    for (const QarVar<QarSpecObject>& feature : members_) {
        feature->container_ = nullptr;
        feature->goesWithContainer_ = true;
        feature->EndComponent();
    }
    for (const QarVar<QarSpecObject>& feature : members_) feature->EmptyWithContainer();
    // The features refer to nothing any more. One that has further references beside this list's is held from outside.
    const auto going = std::ranges::partition(members_, [](const auto& feature) { return feature->IsShared(); });
    const std::ranges::subrange held(members_.begin(), going.begin());
    for (const QarVar<QarSpecObject>& feature : held) feature->ForgetContainer();
    for (const QarVar<QarSpecObject>& feature : held) {
        feature->goesWithContainer_ = false;
        absent_.Add(*feature);
    }
    members_.clear();
    EndComponent();
}
