#include "QarFeatureNames.h"

#include "QarContainer.h"
#include "QarMsgCatalog.h"

#include <algorithm>

namespace
{
constexpr std::size_t mostDigits = 9; // as many as an int holds
constexpr int end = 1'000'000'000;

// A name like "Formula.3". Others have no number.
struct NumberedName {
    std::u16string_view kind;
    int number = 0;

    explicit NumberedName(const QarUnicodeString& name)
    {
        const std::u16string_view text = name.Units();
        const std::size_t begin = text.find_last_not_of(u"0123456789") + 1;
        const std::u16string_view digits = text.substr(begin);
        if (!begin || text[begin - 1] != '.' || digits.size() > mostDigits) return;
        kind = text.substr(0, begin - 1);
        for (const char16_t digit : digits) number = 10 * number + (digit - '0');
    }
};

constexpr auto place = [](const QarSpecObject* feature) { return feature->PlaceInContainer(); };

// One above the highest number in use. If that is the last one possible, the next free one below that follows one in
// use.
int NextNumber(const std::map<int, int>& uses)
{
    int above = end;
    for (auto use = uses.rbegin(); use != uses.rend(); above = use++->first)
        if (use->first + 1 < above) return use->first + 1;
    return 1;
}
} // namespace

QarFeatureNames* QarFeatureNames::Around(const QarSpecObject* feature)
{
    return feature && feature->Container() ? &feature->Container()->Names() : nullptr;
}

QarUnicodeString QarFeatureNames::Kind(const QarSpecObject& feature)
{
    const QarUnicodeString kind = QarGetNlsString("QarFeatureNames", feature.IsA());
    return kind.GetLengthInChar() ? kind : feature.GetType();
}

std::map<int, int>& QarFeatureNames::NumbersOf(std::u16string_view kind)
{
    const auto known = numbers_.find(kind);
    return known == numbers_.end() ? numbers_[std::u16string(kind)] : known->second;
}

const std::vector<QarSpecObject*>& QarFeatureNames::Find(const QarUnicodeString& name)
{
    static const std::vector<QarSpecObject*> none;
    Make();
    const auto found = byName_.find(name);
    return found == byName_.end() ? none : found->second;
}

QarUnicodeString QarFeatureNames::NextName(const QarUnicodeString& kind)
{
    Make();
    const int number = NextNumber(NumbersOf(kind.Units()));
    return kind + "." + QarNumberText(number);
}

QarUnicodeString QarFeatureNames::FreeName(const QarUnicodeString& name)
{
    constexpr int second = 2;

    if (Find(name).empty()) return name;
    return name + "." + QarNumberText(std::max(second, NextNumber(NumbersOf(name.Units()))));
}

void QarFeatureNames::Make()
{
    if (isMade_) return;
    byName_.clear(); // not empty when the last attempt ran out of memory
    forms_ = {};
    numbers_.clear();
    std::size_t count = 0;
    for (const QarVar<QarContainer>& container : containers_) container->ForEach([&](const auto&) { ++count; });
    byName_.reserve(count);
    for (const QarVar<QarContainer>& container : containers_)
        container->ForEach([&](QarSpecObject& feature) { Enter(feature); });
    isMade_ = true;
}

void QarFeatureNames::Enter(QarSpecObject& feature)
{
    const QarUnicodeString name = feature.GetDisplayName();
    if (!name.GetLengthInChar()) return;
    std::vector<QarSpecObject*>& sameName = byName_[name];
    if (sameName.empty()) forms_.Add(name);
    sameName.insert(std::ranges::upper_bound(sameName, feature.PlaceInContainer(), {}, place), &feature);
    if (const NumberedName numbered(name); numbered.number) ++NumbersOf(numbered.kind)[numbered.number];
}

void QarFeatureNames::Leave(QarSpecObject& feature)
{
    const QarUnicodeString name = feature.GetDisplayName();
    const auto found = byName_.find(name);
    if (found == byName_.end()) return;
    std::vector<QarSpecObject*>& sameName = found->second;
    const auto first = std::ranges::lower_bound(sameName, feature.PlaceInContainer(), {}, place);
    sameName.erase(std::find(first, sameName.end(), &feature)); // features of other containers may have the same place
    if (sameName.empty()) {
        forms_.Remove(name);
        byName_.erase(found);
    }
    if (const NumberedName numbered(name); numbered.number) {
        std::map<int, int>& uses = NumbersOf(numbered.kind);
        if (--uses[numbered.number] == 0) uses.erase(numbered.number);
    }
}
