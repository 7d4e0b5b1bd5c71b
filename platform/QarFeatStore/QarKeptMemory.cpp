/*
 * Estimates the bytes that one change holds beyond its own size. std::visit picks the overload of
 * Kept for the change's state, and the MemoryOf functions add up texts, list entries and, for a
 * feature, its names and own attributes. Entries without text add nothing by themselves, as their
 * size belongs to whatever contains them.
 */
#include "QarKeptMemory.h"

#include "QarSpecObject.h"

namespace
{
std::size_t MemoryOf(const QarUnicodeString& text)
{
    constexpr std::size_t besides = 64; // the characters
    // Empty texts count 0; one of ten UTF-16 units counts 64 + 10 * 2 = 84.
    return text.GetLengthInChar() ? besides + text.Units().size() * sizeof(char16_t) : 0;
}

std::size_t MemoryOf(const QarSpecEntry& entry)
{
    const auto* text = std::get_if<QarUnicodeString>(&entry);
    return text ? MemoryOf(*text) : 0;
}

std::size_t MemoryOf(const QarSpecValue& value)
{
    std::size_t memory = 0;
    value.ForEach([&](const QarSpecEntry& entry) { memory += MemoryOf(entry); });
    // A single entry lies within the value, whose size is counted by its holder; list entries are
    // added here.
    return memory + (value.GetList() ? value.Size() * sizeof(QarSpecEntry) : 0);
}

std::size_t MemoryOf(const QarSpecObject& feature)
{
    std::size_t memory = sizeof(feature) + MemoryOf(feature.GetName()) + MemoryOf(feature.GivenName());
    for (const QarSpecObject::Attribute& attribute : feature.OwnAttributes())
        memory += sizeof(attribute) + MemoryOf(attribute.value);
    return memory;
}

// Needs an overload for each alternative of the state, or std::visit won't compile.
struct Kept {
    const QarSpecObject& feature;

    std::size_t operator()(const QarSpecChange::Value& change) const { return MemoryOf(change.value); }
    std::size_t operator()(const QarSpecChange::Entry& change) const { return MemoryOf(change.entry); }
    std::size_t operator()(const QarSpecChange::ListEdit& change) const { return MemoryOf(change.entry); }
    std::size_t operator()(const QarSpecChange::Declaration&) const { return 0; }
    std::size_t operator()(const QarSpecChange::Name& change) const { return MemoryOf(change.text); }
    std::size_t operator()(const QarSpecChange::DisplayName& change) const { return MemoryOf(change.text); }
    std::size_t operator()(const QarSpecChange::Father&) const { return 0; }
    std::size_t operator()(const QarSpecChange::Property& change) const { return MemoryOf(change.name); }
    std::size_t operator()(const QarSpecChange::Existence& change) const
    {
        // sizeof doesn't evaluate front(), so an empty list is fine here.
        const std::size_t references = change.references.size() * sizeof(change.references.front());
        return references + (change.container ? MemoryOf(feature) : 0);
    }
};
} // namespace

std::size_t QarKeptMemory(const QarSpecObject& feature, const QarSpecChange& change)
{
    return std::visit(Kept{feature}, change.state);
}
