#include "QarAutomationTable.h"

#include "QarSmallLetter.h"

#include <algorithm>
#include <unordered_map>

namespace
{
struct AnyCase {
    using is_transparent = void;

    std::size_t operator()(std::u16string_view name) const
    {
        std::size_t hash = 0xcbf29ce484222325u; // FNV-1a
        for (const char16_t character : name) hash = (hash ^ QarSmallLetter(character)) * 0x100000001b3u;
        return hash;
    }
    bool operator()(std::u16string_view a, std::u16string_view b) const
    {
        return std::ranges::equal(a, b, {}, &QarSmallLetter, &QarSmallLetter);
    }
};

using Members = std::unordered_map<std::u16string, std::vector<QarAutomationTable::Member>, AnyCase, AnyCase>;

Members& AllMembers()
{
    static auto& members = *new Members;
    return members;
}

std::vector<QarAutomationTable*>& Tables()
{
    static auto& tables = *new std::vector<QarAutomationTable*>;
    return tables;
}

// Derived interfaces stand before their bases, in whatever order libraries declare them.
template <class Entry, class TableOf>
void Insert(std::vector<Entry>& entries, Entry entry, TableOf tableOf)
{
    const auto isBase = [&](const Entry& other) {
        return std::invoke(tableOf, entry)->DerivesFrom(*std::invoke(tableOf, other));
    };
    const auto place = std::ranges::find_if(entries, isBase);
    entries.insert(place, std::move(entry));
}
} // namespace

void QarAutomationTable::Register()
{
    const auto insert = [](QarAutomationTable& base, const QarAutomationTable& table) {
        if (table.DerivesFrom(base)) Insert(base.derived_, &table, std::identity());
    };
    for (QarAutomationTable* other : Tables()) {
        insert(*other, *this);
        insert(*this, *other);
    }
    Tables().push_back(this);
}

void QarAutomationTable::Add(const std::string& name, int kinds, int count, Call call) const
{
    Insert(AllMembers()[{name.begin(), name.end()}], {this, kinds, count, std::move(call)}, &Member::table);
}

const std::vector<QarAutomationTable::Member>& QarAutomationTable::FindMembers(const QarUnicodeString& name)
{
    static const auto& none = *new std::vector<Member>;
    const auto found = AllMembers().find(name.Units());
    return found == AllMembers().end() ? none : found->second;
}

void* QarAutomationTable::FindIn(const QarBaseUnknown& object) const
{
    void* found = object.FindInterface(id_);
    if (!found) return nullptr;
    for (const QarAutomationTable* table : derived_)
        if (void* closer = object.FindInterface(table->id_)) return table->seeAs_(closer, id_);
    return found;
}
