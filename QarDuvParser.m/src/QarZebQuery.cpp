/*
 * Rewrites a question about list items as a chain of list methods or, where that can't be done, as
 * a loop that collects the values first. Writer brings counting questions into one form when it is
 * built, and both ways then work on that form. Both end in Answer, except that the methods find
 * min and max through Extreme.
 */
#include "QarZebQuery.h"

#include "ExpressionGrammar.h"
#include "QarZebMajordome.h"
#include "QarZebMendText.h"
#include "QarZebStatementAround.h"

#include <algorithm>

using Text = QarUnicodeString;

namespace
{
class Writer
{
  public:
    Writer(const QarZebQuery& query, QarZebMajordome& names);

    // Empty where lists have no methods for it.
    Text ByMethods() const;
    QarZebWayOut ByLoop(const QarZebStatementAround& statement) const;

  private:
    bool Is(const char* function) const { return query_.function == function; }
    Text Answer(const Text& values) const;

    QarZebQuery query_; // for the items themselves where it only counts them
    std::vector<QarZebListText> lists_;
};

Writer::Writer(const QarZebQuery& query, QarZebMajordome& names) : query_(query)
{
    for (const auto& item : query.items) lists_.emplace_back(names, item.list);
    const Text& item = query.items[0].name;
    // A sum of 1 for each item counts them, and so does a sum of truths. Both are handled like
    // "all" and "any" below; other queries stay as they came.
    const bool isNumber = query.value == "1", addsTruths = Is("sum") && lists_[0].IsTruth(item, query.value);
    if (!(Is("all") || Is("any") || addsTruths || (Is("sum") && isNumber))) return;
    if (Is("sum")) query_.function = "count";
    // "all" compares with the size of the whole list, which would be wrong for a part of it.
    // Without lists, ByMethods and ByLoop both return nothing.
    if (!isNumber && query.condition.GetLengthInChar()) lists_.clear(); // all of some
    // The tested value becomes the filter, and the item itself the value: all(m > 1kg for m in
    // Masses) keeps the m with m > 1kg and compares sizes.
    if (!isNumber) query_.condition = query.value;
    query_.value = item;
}

Text Writer::ByMethods() const
{
    // Several lists side by side are left to the loop.
    if (lists_.size() != 1) return {};
    const Text& item = query_.items[0].name;
    const QarZebListText& all = lists_[0];
    // Filters before it extracts, because the condition speaks of the items, which Extract
    // replaces by their values. Either step is left out when it would change nothing.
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
    // An empty list gives 0 == 0, so "all" holds for it.
    if (Is("all")) return values + ".Size() == " + lists_[0].Own() + ".Size()";
    if (Is("average")) return values + ".Sum()/" + values + ".Size()";
    const auto* found = std::ranges::find_if(methods, [&](const auto& row) { return Is(row.function); });
    // A function without a row is written as a call around the values; "list" and "tuple" add
    // nothing to them.
    return found == std::end(methods) ? query_.function + "(" + values + ")" : values + found->method;
}

// Loops

QarZebWayOut Writer::ByLoop(const QarZebStatementAround& statement) const
{
    if (!statement || lists_.empty() || !std::ranges::all_of(lists_, &QarZebListText::operator bool)) return {};
    Text condition = query_.condition;
    // Each list treats the name of its own item, and its result goes on to the next one.
    for (std::size_t k = 0; k < lists_.size(); ++k) condition = lists_[k].WithUnits(query_.items[k].name, condition);
    const bool hasCondition = condition.GetLengthInChar();
    // A condition that got lost on the way must not become a loop without a test, which would
    // append every item.
    if (!hasCondition && query_.condition.GetLengthInChar()) return {};
    const Text values = statement.FreeName("values"), i = statement.FreeName("i"),
               append = values + ".Append(" + QarZebQuery::AtPlace(i, query_.items, lists_, query_.value) + ")",
               step = hasCondition
                          ? "if " + QarZebQuery::AtPlace(i, query_.items, lists_, condition) + " { " + append + " }"
                          : append;
    // The loop runs from 1 to the size of the first list and reads the other lists at the same
    // place. The answer is then asked of the collected values.
    return statement.Instead("let " + values + " (List) let " + i + " = 1 for " + i + " while " + i +
                                 " <= " + lists_[0].Own() + ".Size() { " + step + " }",
                             Answer(values));
}
} // namespace

Text QarZebQuery::AtPlace(const Text& place, const std::vector<Item>& items, const std::vector<QarZebListText>& lists,
                          const Text& part)
{
    const QarZebWords words(part);
    std::vector<QarZebTextChange> changes;
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i)
        for (std::size_t k = 0; k < lists.size(); ++k)
            if (words.Text(i, i + 1) == items[k].name && words[i - 1].kind != MEMBER)
                changes.push_back({words[i].position, words[i].length, lists[k].At(place)});
    // The changes are applied together, since their positions count in the unchanged part.
    return QarZebChangeText(part, changes);
}

QarZebWayOut QarZebQuery::Instead(QarZebMajordome& names, const QarZebWords& words, std::size_t begin,
                                  std::size_t end) const
{
    // Writer takes the first item without asking, so a query without items must end here.
    if (items.empty() || !value.GetLengthInChar()) return {};
    const Writer writer(*this, names);
    const Text own = writer.ByMethods();
    if (!own.GetLengthInChar()) return writer.ByLoop({names, words, begin, end});
    return words.Instead(begin, end, words.Replacing(begin, end, own));
}
