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
} // namespace

// Derived interfaces stand before their bases, in whatever order libraries declare them.
void QarAutomationTable::Add(const std::string& name, int kinds, int count, Call call) const
{
    std::vector<Member>& members = AllMembers()[{name.begin(), name.end()}];
    const auto isBase = [this](const Member& other) { return derivesFrom_(other.table->id_); };
    members.insert(std::ranges::find_if(members, isBase), {this, kinds, count, std::move(call)});
}

const std::vector<QarAutomationTable::Member>& QarAutomationTable::FindMembers(const QarUnicodeString& name)
{
    static const auto& none = *new std::vector<Member>;
    const auto found = AllMembers().find(name.Units());
    return found == AllMembers().end() ? none : found->second;
}
