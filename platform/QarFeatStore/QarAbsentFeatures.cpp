#include "QarAbsentFeatures.h"

#include "QarSpecObject.h"

namespace
{
// By path.
std::unordered_map<QarUnicodeString, QarAbsentFeatures*>& Known()
{
    static auto* known = new std::unordered_map<QarUnicodeString, QarAbsentFeatures*>; // features may die after `main`
    return *known;
}
} // namespace

QarVar<QarAbsentFeatures> QarAbsentFeatures::Of(const QarUnicodeString& path)
{
    if (const auto found = Known().find(path); found != Known().end()) return found->second;
    const auto made = QarMake<QarAbsentFeatures>();
    made->SetPath(path);
    return made;
}

QarAbsentFeatures::~QarAbsentFeatures() { Forget(); }

void QarAbsentFeatures::Forget()
{
    if (const auto found = Known().find(path_); found != Known().end() && found->second == this) Known().erase(found);
}

void QarAbsentFeatures::SetPath(const QarUnicodeString& path)
{
    Forget();
    path_ = path;
    const QarVar<QarAbsentFeatures> former = std::exchange(Known()[path], this);
    if (!former) return;
    for (const auto& [uuid, feature] : features_) former->GiveWay(*feature);
    for (const auto& [uuid, feature] : std::exchange(former->features_, {})) Add(*feature);
}

void QarAbsentFeatures::Add(QarSpecObject& feature)
{
    feature.absentFrom_ = this;
    features_.emplace(*feature.GetUuid(), &feature);
}

void QarAbsentFeatures::Remove(QarSpecObject& feature)
{
    const QarVar<QarAbsentFeatures> held = std::move(feature.absentFrom_);
    const auto found = features_.find(*feature.GetUuid());
    if (found != features_.end() && found->second == &feature) features_.erase(found);
}

QarVar<QarSpecObject> QarAbsentFeatures::Find(const QarUuid& uuid) const
{
    const auto found = features_.find(uuid);
    return found == features_.end() ? NULL_var : QarVar<QarSpecObject>(found->second);
}

QarVar<QarSpecObject> QarAbsentFeatures::Get(const QarUuid& uuid)
{
    if (const QarVar<QarSpecObject> known = Find(uuid)) return known;
    const auto made = QarMake<QarSpecObject>(QarSpecObject::MetaObject());
    made->uuid_ = uuid;
    made->EndComponent();
    Add(*made);
    return made;
}

bool QarAbsentFeatures::GiveWay(QarSpecObject& feature)
{
    const auto found = features_.find(*feature.GetUuid());
    if (found == features_.end()) return false;
    const QarVar<QarSpecObject> absent = found->second;
    features_.erase(found);
    feature.TakeReferencesTo(*absent);
    return true;
}
