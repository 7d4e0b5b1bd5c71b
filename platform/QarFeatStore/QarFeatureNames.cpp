#include "QarFeatureNames.h"

#include "QarContainer.h"
#include "QarMsgCatalog.h"

QarUnicodeString QarFeatureNames::Kind(const QarSpecObject& feature)
{
    const QarUnicodeString kind = QarGetNlsString("QarFeatureNames", feature.IsA());
    return kind.GetLengthInChar() ? kind : feature.GetType();
}

// That of a name like "Formula.3"; 0 for other names.
int QarFeatureNames::Numbers::In(const QarUnicodeString& name) const
{
    constexpr std::size_t longest = 9; // digits that fit
    const std::u16string_view text = name.Units(), beginning = kind.Units();
    if (!text.starts_with(beginning) || text[beginning.size()] != '.') return 0;
    const std::u16string_view digits = text.substr(beginning.size() + 1);
    int number = 0;
    for (const char16_t digit : digits) {
        if (digit < '0' || digit > '9' || digits.size() > longest) return 0;
        number = 10 * number + (digit - '0');
    }
    return number;
}

QarFeatureNames::Numbers& QarFeatureNames::NumbersOf(const QarSpecObject& feature)
{
    const QarSpecObject* startUp = feature.startUp_;
    Numbers& numbers = numbers_[startUp ? startUp : &feature];
    if (!numbers.kind.GetLengthInChar()) numbers.kind = Kind(feature);
    return numbers;
}

const std::vector<QarSpecObject*>& QarFeatureNames::Find(const QarUnicodeString& name)
{
    static const std::vector<QarSpecObject*> none;
    Make();
    const auto found = byName_.find(name);
    return found == byName_.end() ? none : found->second;
}

QarUnicodeString QarFeatureNames::NextName(const QarSpecObject& feature)
{
    Make();
    const auto& [kind, uses] = NumbersOf(feature);
    const int number = uses.empty() ? 1 : uses.rbegin()->first + 1;
    return kind + "." + QarUnicodeString::BuildFromNum(number, "%d");
}

void QarFeatureNames::Make()
{
    if (isMade_) return;
    byName_.clear(); // there is something when the last attempt had too little memory
    numbers_.clear();
    for (const QarVar<QarContainer>& container : containers_)
        container->ForEach([&](QarSpecObject& feature) { Enter(feature); });
    isMade_ = true;
}

void QarFeatureNames::Enter(QarSpecObject& feature)
{
    const QarUnicodeString name = feature.GetDisplayName();
    if (!name.GetLengthInChar()) return;
    std::vector<QarSpecObject*>& sameName = byName_[name];
    feature.placeInNames_ = static_cast<int>(sameName.size());
    sameName.push_back(&feature);
    Numbers& numbers = NumbersOf(feature);
    if (const int number = numbers.In(name)) ++numbers.uses[number];
}

void QarFeatureNames::Leave(QarSpecObject& feature)
{
    const QarUnicodeString name = feature.GetDisplayName();
    const auto found = byName_.find(name);
    if (found == byName_.end()) return;
    std::vector<QarSpecObject*>& sameName = found->second;
    sameName.back()->placeInNames_ = feature.placeInNames_;
    sameName[feature.placeInNames_] = sameName.back();
    sameName.pop_back();
    if (sameName.empty()) byName_.erase(found);
    Numbers& numbers = NumbersOf(feature);
    if (const int number = numbers.In(name))
        if (const auto uses = numbers.uses.find(number); --uses->second == 0) numbers.uses.erase(uses);
}
