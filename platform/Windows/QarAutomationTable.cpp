/*
 * Holds one process-wide map from member names to the operations that interfaces declare under
 * them. Add keeps the entries of a name in order, which lets Find stop at the first one whose kind
 * fits and whose interface the object answers.
 */
#include "QarAutomationTable.h"

#include "QarAscii.h"

#include <algorithm>
#include <unordered_map>

namespace
{
struct AnyCase {
    using is_transparent = void;

    std::size_t operator()(std::u16string_view name) const
    {
        std::size_t hash = 0xcbf29ce484222325u; // FNV-1a
        // Folds letters just as the comparison does, since names that compare equal must have
        // equal hashes.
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
    // Never deleted, so calls while the process ends still find it.
    static auto& members = *new Members;
    return members;
}
} // namespace

// Derived interfaces stand before their bases, in whatever order libraries declare them.
void QarAutomationTable::Add(const std::string& name, int kinds, int count, Call call) const
{
    std::vector<Member>& members = AllMembers()[{name.begin(), name.end()}];
    const auto isBase = [this](const Member& other) { return derivesFrom_(other.table->id_); };
    // A derived interface goes in front of the first entry of a base; without one, it goes to the
    // end. The same interface counts as a base, so its later entries come first.
    members.insert(std::ranges::find_if(members, isBase), {this, kinds, count, std::move(call)});
}

std::pair<const QarAutomationTable::Member*, void*> QarAutomationTable::Find(const QarBaseUnknown& object,
                                                                             const QarUnicodeString& name, int kinds)
{
    const auto named = AllMembers().find(name.Units());
    if (named == AllMembers().end()) return {};
    for (const Member& member : named->second)
        if (void* interface = member.kinds & kinds ? member.table->FindIn(object) : nullptr)
            return {&member, interface};
    return {};
}

std::vector<QarUnicodeString> QarAutomationTable::FindNames(const QarBaseUnknown& object, int kinds)
{
    std::vector<QarUnicodeString> names;
    for (const auto& [name, members] : AllMembers()) {
        // Leaves out names such as get_Severity, which Get adds beside the plain one.
        const bool isRecorded = name.find(u'_') != name.npos;
        const QarUnicodeString shown{std::u16string_view(name)};
        // The map covers all interfaces, so each name is tried on this object.
        if (!isRecorded && Find(object, shown, kinds).first) names.push_back(shown);
    }
    std::ranges::sort(names, {}, &QarUnicodeString::Units);
    return names;
}
