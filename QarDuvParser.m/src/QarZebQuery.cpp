#include "QarZebQuery.h"

#include "ExpressionGrammar.h"
#include "QarZebMajordome.h"
#include "QarZebMendText.h"
#include "QarZebValueServices.h"

#include <algorithm>

using Text = QarUnicodeString;

namespace
{
class Writer
{
  public:
    Writer(const QarZebQuery& query, QarZebMajordome& names, const QarZebWords& words);

    // Empty where lists have no methods for it.
    Text ByMethods() const;
    // With the statement around it, from where that begins. Empty outside of rules.
    std::pair<std::size_t, Text> ByLoop(std::size_t begin, std::size_t end) const;

  private:
    bool Is(const char* function) const { return query_.function == function; }
    Text Answer(const Text& values) const;
    Text ForItemsAt(const Text& place, const Text& part) const;
    Text FreeName(const Text& wanted) const;
    bool IsRepeated(std::size_t word) const;
    std::size_t StatementAround(std::size_t word) const;

    QarZebQuery query_; // for the items themselves where it only counts them
    QarZebMajordome& names_;
    const QarZebWords& words_;
    std::vector<QarZebListText> lists_;
};

Writer::Writer(const QarZebQuery& query, QarZebMajordome& names, const QarZebWords& words)
    : query_(query), names_(names), words_(words)
{
    for (const auto& item : query.items) lists_.emplace_back(names, item.list);
    const Text& item = query.items[0].name;
    const bool isNumber = query.value == "1", addsTruths = Is("sum") && lists_[0].IsTruth(item, query.value);
    if (!(Is("all") || Is("any") || addsTruths || (Is("sum") && isNumber))) return;
    if (Is("sum")) query_.function = "count";
    if (!isNumber && query.condition.GetLengthInChar()) lists_.clear(); // all of some
    if (!isNumber) query_.condition = query.value;
    query_.value = item;
}

Text Writer::ByMethods() const
{
    if (lists_.size() != 1) return {};
    const Text& item = query_.items[0].name;
    const QarZebListText& all = lists_[0];
    const QarZebListText some = query_.condition.GetLengthInChar() ? all.Filter(item, query_.condition) : all,
                         values = query_.value == item ? some : some.Extract(item, query_.value);
    if (!values) return {};
    return Is("min") || Is("max") ? values.Extreme(query_.function) : Answer(values.Own());
}

Text Writer::Answer(const Text& values) const
{
    constexpr struct {
        const char *function, *method;
    } methods[] = {{"list", ""},
                   {"tuple", ""},
                   {"sum", ".Sum()"},
                   {"count", ".Size()"},
                   {"any", ".Size() > 0"},
                   {"next", ".GetItem(1)"},
                   {"min", ".Sort(\"<\", \"Real\", \"\", \"\").GetItem(1)"},
                   {"max", ".Sort(\">\", \"Real\", \"\", \"\").GetItem(1)"}};
    if (Is("all")) return values + ".Size() == " + lists_[0].Own() + ".Size()";
    if (Is("average")) return values + ".Sum()/" + values + ".Size()";
    const auto* found = std::ranges::find_if(methods, [&](const auto& row) { return Is(row.function); });
    return found == std::end(methods) ? query_.function + "(" + values + ")" : values + found->method;
}

// Loops

Text Writer::ForItemsAt(const Text& place, const Text& part) const
{
    const QarZebWords words(part);
    std::vector<QarZebTextChange> changes;
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i)
        for (std::size_t k = 0; k < lists_.size(); ++k)
            if (words.Text(i, i + 1) == query_.items[k].name && words[i - 1].kind != MEMBER)
                changes.push_back({words[i].position, words[i].length, lists_[k].At(place)});
    return QarZebChangeText(part, changes);
}

Text Writer::FreeName(const Text& wanted) const
{
    const auto isTaken = [&](const Text& name) {
        for (std::size_t i = QarZebWords::First; i < words_.End(); ++i)
            if (words_.Text(i, i + 1) == name) return true;
        return !!names_.FindHolder(name);
    };
    Text name = wanted;
    for (int number = 2; isTaken(name); ++number) name = wanted + QarNumberText(number);
    return name;
}

// Where the list would still have the values of the last run.
bool Writer::IsRepeated(std::size_t word) const
{
    for (std::size_t i = words_.BracketAround(word); words_[i].kind; i = words_.BracketAround(i)) {
        std::size_t head = i;
        while (words_[head].kind && !words_.IsOfKind(head, {FOR, IF, ELSE})) --head;
        if (words_[i].kind == LBRACE && words_[head].kind == FOR) return true;
    }
    return false;
}

// 0 when that isn't certain.
std::size_t Writer::StatementAround(std::size_t word) const
{
    std::size_t block = word;
    do block = words_.BracketAround(block);
    while (words_.IsOfKind(block, {'(', '['}));
    const auto holdsWord = [&](std::size_t value) { return value == word || words_.EndOfValue(value) > word; };
    if (IsRepeated(word)) return 0;
    for (std::size_t i = word; --i > QarZebWords::First;) {
        if (words_.BracketAround(i) != block) continue;
        if (words_[i].kind == ASSIGNED_NAME) return holdsWord(i + 2) && words_[i - 1].kind != LET ? i : 0;
        if (words_[i].kind == IF) return holdsWord(i + 1) && words_[i - 1].kind != ELSE ? i : 0;
    }
    return 0;
}

std::pair<std::size_t, Text> Writer::ByLoop(std::size_t begin, std::size_t end) const
{
    const bool isRule = words_.IsOfKind(QarZebWords::First, {RULE_MODE, RULE_EDIT_MODE});
    const std::size_t statement = isRule && !lists_.empty() ? StatementAround(begin) : 0;
    if (!statement) return {};
    const Text values = FreeName("values"), i = FreeName("i");
    Text condition = query_.condition;
    for (std::size_t k = 0; k < lists_.size(); ++k) {
        if (!lists_[k]) return {};
        condition = lists_[k].WithUnits(query_.items[k].name, condition);
    }
    const bool hasCondition = condition.GetLengthInChar();
    if (!hasCondition && query_.condition.GetLengthInChar()) return {};
    const Text append = values + ".Append(" + ForItemsAt(i, query_.value) + ")",
               step = hasCondition ? "if " + ForItemsAt(i, condition) + " { " + append + " }" : append;
    const Text loop = "let " + values + " (List) let " + i + " = 1 for " + i + " while " + i +
                      " <= " + lists_[0].Own() + ".Size() { " + step + " } ";
    const int first = words_[statement].position;
    return {statement, loop + names_.Text().SubString(first, words_[begin].position - first) +
                           words_.Replacing(begin, end, Answer(values))};
}
} // namespace

QarZebWayOut QarZebQuery::Instead(QarZebMajordome& names, const QarZebWords& words, std::size_t begin,
                                  std::size_t end) const
{
    if (items.empty() || !value.GetLengthInChar()) return {};
    const Writer writer(*this, names, words);
    if (const Text own = writer.ByMethods(); own.GetLengthInChar())
        return words.Instead(begin, end, words.Replacing(begin, end, own));
    const auto [statement, own] = writer.ByLoop(begin, end);
    return own.GetLengthInChar() ? words.Instead(statement, end, own) : QarZebWayOut();
}
