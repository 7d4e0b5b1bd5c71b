/*
 * Keeps one QarMetaClass for each name in a single registry, and finds which extensions answer an
 * interface for a type and those above it. Registrations fill the tree and the bindings; the first
 * query for an interface walks up the tree, and its result stays in a table of that metaclass.
 * What may change results goes through Forget, which empties the tables, so that later queries
 * walk again.
 */
#include "QarMetaClass.h"

#include "QarTextHash.h"

#include <algorithm>
#include <deque>
#include <map>
#include <set>
#include <unordered_map>

// All late types and classes. Made by the first static object that registers something, and never destroyed: handles in
// static storage ask for interfaces before `main` and after it.
struct QarMetaClassRegistry {
    std::unordered_map<std::string, QarMetaClass*, QarTextHash, std::equal_to<>> byName;
    std::vector<const QarClassInfo*> classes; // in order of registration
    // Deques, as the records point to each other and callers hold them. A chain is valid until
    // another class registers.
    std::map<std::string, std::deque<QarClassRecord>> records;
    std::deque<QarMetaClass::Extensions> answers; // kept: a query may be under way
    std::set<std::uint64_t> conditional;          // interfaces
    bool answered = false;

    static QarMetaClassRegistry& Get()
    {
        static auto* registry = new QarMetaClassRegistry;
        return *registry;
    }

    QarMetaClass& Named(const char* name)
    {
        const auto known = byName.find(std::string_view(name));
        if (known != byName.end()) return *known->second;
        return *byName.emplace(name, new QarMetaClass(name)).first->second;
    }

    // What queries have found so far may change when something is registered.
    void Forget()
    {
        ++QarMetaClass::version_;
        if (!std::exchange(answered, false)) return;
        for (auto& [name, meta] : byName) {
            meta->answers_ = QarMetaClass::Answers(1);
            meta->used_ = 0;
        }
    }

    void Register(const QarClassInfo& info)
    {
        if (info.meta) return;
        QarMetaClass& meta = Named(info.name);
        info.meta = &meta;
        meta.class_ = &info;
        if (info.base) {
            // So bases stand before their derived classes in `classes`. A base that Declare has
            // set already stays.
            Register(*info.base);
            if (!meta.base_) meta.SetBase(*info.base->meta);
        }
        classes.push_back(&info);
        records.clear();
        Forget();
    }
};

QarMetaClass* QarClassInfo::Register() const
{
    QarMetaClassRegistry::Get().Register(*this);
    return meta;
}

QarExtensionRegistration::QarExtensionRegistration(const QarClassInfo& info, std::initializer_list<const char*> types)
{
    QarMetaClassRegistry& registry = QarMetaClassRegistry::Get();
    registry.Register(info);
    for (const char* type : types) registry.Named(type).bound_.push_back(&info);
    ++QarMetaClass::bindings_;
    registry.Forget();
}

QarMetaClass* QarMetaClass::Declare(const char* lateType, const char* base)
{
    QarMetaClassRegistry& registry = QarMetaClassRegistry::Get();
    QarMetaClass& meta = registry.Named(lateType);
    if (!base || !*base) return &meta;
    // Unlike Register, this replaces a base set before. Repeating the same one keeps the tables.
    if (QarMetaClass& above = registry.Named(base); meta.base_ != &above) {
        meta.SetBase(above);
        registry.Forget();
    }
    return &meta;
}

QarMetaClass* QarMetaClass::Find(const char* name)
{
    const auto& byName = QarMetaClassRegistry::Get().byName;
    const auto found = byName.find(std::string_view(name ? name : ""));
    return found == byName.end() ? nullptr : found->second;
}

QarClassRecord* QarMetaClass::ListOfSupportedClass(const char* interfaceName)
{
    QarMetaClassRegistry& registry = QarMetaClassRegistry::Get();
    auto [entry, isNew] = registry.records.try_emplace(interfaceName);
    std::deque<QarClassRecord>& records = entry->second;
    if (isNew) {
        const IID id(interfaceName);
        for (const QarClassInfo* info : registry.classes) {
            if (!info->names(id)) continue;
            records.push_back({info->name, nullptr});
            if (records.size() > 1) records[records.size() - 2].next = &records.back();
        }
    }
    return records.empty() ? nullptr : &records.front();
}

// Late types and classes share their names, and together they could make a loop.
void QarMetaClass::SetBase(QarMetaClass& base)
{
    // With A above B, making B the base of A is silently ignored, as is making a type its own
    // base.
    if (!base.IsAKindOf(this)) base_ = &base;
}

int QarMetaClass::IsAKindOf(const QarMetaClass* other) const
{
    for (const QarMetaClass* meta = this; meta; meta = meta->base_)
        if (meta == other) return 1;
    return 0;
}

int QarMetaClass::IsAKindOf(const char* name) const
{
    for (const QarMetaClass* meta = this; meta; meta = meta->base_)
        if (meta->name_ == name) return 1;
    return 0;
}

const QarMetaClass::Extensions& QarMetaClass::Answer(const IID& id)
{
    static const auto& none = *new Extensions;
    Extensions found;
    FillExtensions(id, found);
    QarMetaClassRegistry& registry = QarMetaClassRegistry::Get();
    registry.answered = true;
    // The table stays at most half full, so that Slot meets a free place to stop at: the ninth
    // entry turns 16 places into 32. Growing comes before Slot, whose reference it would
    // invalidate.
    if (2 * ++used_ > answers_.size()) Grow();
    Known& known = Slot(id.Number());
    // A null pointer marks a free slot, so an empty result points to `none`.
    known = {id.Number(), found.empty() ? &none : &registry.answers.emplace_back(std::move(found))};
    return *known.extensions;
}

void QarMetaClass::KeepPlace(const IID& id, const Place& place, unsigned version)
{
    // With the same version, no table was emptied since the query began. FindExtensions must have
    // filled the slot for this interface, or the place would land in a free one.
    if (version != version_ || QarMetaClassRegistry::Get().conditional.contains(id.Number())) return;
    Slot(id.Number()).place = place;
}

void QarMetaClass::NoteCondition(const IID& id)
{
    QarMetaClassRegistry::Get().conditional.insert(id.Number());
    // Drops the places kept before the condition was known; KeepPlace refuses new ones.
    QarMetaClassRegistry::Get().Forget();
}

void QarMetaClass::FillExtensions(const IID& id, Extensions& found) const
{
    std::set<std::string> groups;
    for (const QarMetaClass* meta = this; meta; meta = meta->base_) {
        std::vector<const char*> own;
        for (const QarClassInfo* info : meta->bound_) {
            // An extension hides those of its group that are bound further up, even if it doesn't
            // answer the interface itself. Two at the same type don't hide each other, which is
            // why `own` joins the groups only after the loop.
            if (info->group && groups.contains(info->group)) continue;
            if (info->group) own.push_back(info->group);
            if (info->Answers(id) && std::ranges::find(found, info) == found.end()) found.push_back(info);
        }
        groups.insert(own.begin(), own.end());
    }
}

void QarMetaClass::Grow()
{
    // Sizes are powers of two, as Slot masks with size - 1. After the swap `former` has the old
    // entries, which get new places by the larger size.
    Answers former(std::max<std::size_t>(16, 2 * answers_.size()));
    former.swap(answers_);
    for (const Known& known : former)
        if (known.extensions) Slot(known.interface) = known;
}
