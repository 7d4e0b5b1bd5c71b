/*
 * Translates spreadsheet calls that look at lists into text of the own language. One way gives a
 * text to put in place of the call, built from places in a list, filters, or nested min and max.
 * The other gives a query: what is calculated, from which lists, and under which conditions. Both
 * compare the function name in small letters and build their result from the arguments as they are
 * written. An empty result means that the call has no such form, so a helper that returns nothing
 * makes the whole translation give up.
 */
#include "QarZebForeignLookup.h"

#include "ExpressionGrammar.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarZebMajordome.h"
#include "QarZebMendText.h"
#include "QarZebPartOfText.h"
#include "QarZebValueServices.h"
#include "QarZebWithUnit.h"

#include <algorithm>

using Lookup = QarZebForeignLookup;
using Text = QarUnicodeString;
using View = std::u16string_view;

// The names and the arguments are only referred to, so both have to outlive this object. The
// function name is a copy, which can be changed here.
Lookup::QarZebForeignLookup(QarZebMajordome& names, const Text& function, const std::vector<Text>& arguments)
    : names_(names), function_(function), arguments_(arguments)
{
    function_.ToLower();
}

// The number of arguments has to fit exactly for the lookups: index with three of them falls
// through to the empty text at the end.
Text Lookup::Own() const
{
    const auto itemOf = [&](const Text& list, const Text& place) { return QarZebListText(names_, list).At(place); };
    const auto calls = [&](const char* function, std::size_t count) {
        return function_ == function && arguments_.size() == count;
    };
    if (calls("index", 2)) return itemOf(arguments_[0], arguments_[1]);
    // The place is looked for in the second argument, but the item is taken from the third. These
    // two calls differ only in the comparison: "==" wants the value itself, "<=" the last item
    // that isn't above it.
    if (calls("xlookup", 3)) return itemOf(arguments_[2], PlaceOf(arguments_[0], arguments_[1], "=="));
    if (calls("lookup", 3)) return itemOf(arguments_[2], PlaceOf(arguments_[0], arguments_[1], "<="));
    if (calls("match", 2) || calls("match", 3)) return PlaceOfMatch();
    return function_ == "min" || function_ == "max" ? Extreme() : Text();
}

// Places

// A list that the text writes, with the unit of the quantity that is looked for in it: {6; 8; 10} for a length
static Text WithUnitOf(const Text& value, const Text& list, QarZebMajordome& names)
{
    // Without a measured value, a written list or a single usual unit, the list stays as it is,
    // since there would be no unit to add or more than one to choose from.
    const QarIZebMagnitude_var measured = QarZebPartOfText(names, value).type;
    const QarZebWords words(list);
    const bool isWritten = words.IsOfKind(QarZebWords::First, {LBRACE, '['}) || words.Is(QarZebWords::First, u"list");
    if (!measured || !isWritten || QarZebUsualUnits(measured).size() > 1) return list;
    std::vector<QarZebTextChange> units;
    // Only a number right before a separator or closing bracket gets the unit. In {6; 8mm}, looked
    // at for a length in mm, the 6 becomes 6mm, while the 8 has its unit behind it and is left
    // alone.
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i)
        if (words.IsNumber(i) && words.IsOfKind(i + 1, {',', ';', ')', ']', RBRACE}))
            units.push_back({words[i].Behind(), 0, measured->Unit()->Symbol()});
    return QarZebChangeText(list, units);
}

// In a list that is ordered, as many items come before the one behind the value.
Text Lookup::PlaceOf(const Text& value, const Text& list, const char* comparison) const
{
    // For 7 in {6; 8; 10}, the filter "#1 <= 7" leaves one item, so the place is 1 and the item
    // there is 6. With ">=" the list has to fall: {10; 8; 6} gives 2. A value below the first item
    // of a rising list gives 0.
    const QarZebListText all(names_, WithUnitOf(value, list, names_));
    if (Text(comparison) == "==") return all.PlaceOf(value);
    const QarZebListText before = all.Filter("#1", Text("#1 ") + comparison + " " + value);
    return before ? before.Own() + ".Size()" : Text();
}

Text Lookup::PlaceOfMatch() const
{
    // A missing order counts as 1, a rising list. The order is compared as text, so whatever isn't
    // 0, false or -1 is also treated as rising.
    const Text order = arguments_.size() == 3 ? arguments_[2] : Text("1");
    const bool isExact = order == "0" || QarZebWords(order).Is(QarZebWords::First, u"false");
    return PlaceOf(arguments_[0], arguments_[1], isExact ? "==" : order == "-1" ? ">=" : "<=");
}

// Here a list comes behind a single value, and nothing else. Empty without any list.
Text Lookup::Extreme() const
{
    // Sorts the arguments into single values and lists, then wraps them from the inside out. The
    // items of a written List(1, 2) count as single values, so that they need no list at all.
    std::vector<Text> values, lists;
    bool hasList = false;
    for (const Text& argument : arguments_) {
        const QarZebPartOfText part(names_, argument);
        const QarZebWords words(part.own);
        const std::size_t bracket = QarZebWords::First + 1;
        const bool isWritten = words.Is(QarZebWords::First, u"list") && words.EndOfBracket(bracket) == words.End();
        if (!part.own.GetLengthInChar()) return {};
        if (isWritten)
            std::ranges::copy(words.Arguments(bracket), std::back_inserter(values));
        else
            (part.IsList() ? lists : values).push_back(part.own);
        hasList = hasList || part.IsList();
    }
    // Without any list, the call is already in a form that the language has, and nothing is to be
    // replaced.
    if (!hasList || (values.empty() && lists.empty())) return {}; // max(List())
    if (values.empty()) {
        const QarZebListText first(names_, lists[0]);
        // A lone list that isn't just a name is asked for its extreme directly. Otherwise the
        // first item of the first list serves as the single value that has to come ahead;
        // comparing it with its own list again changes nothing.
        const bool isName = QarZebWords(lists[0]).End() == QarZebWords::First + 1;
        if (!isName && lists.size() == 1) return first.Extreme(function_);
        values.push_back(first.At("1"));
    }
    Text own;
    for (const Text& value : values) own += (own.GetLengthInChar() ? ", " : "") + value;
    if (values.size() > 1) own = function_ + "(" + own + ")";
    // Each list takes the result so far as its single value: 5mm with the lists A and B becomes
    // max(max(5mm, A), B).
    for (const Text& list : lists) own = function_ + "(" + own + ", " + list + ")";
    return own;
}

// Criteria

// #1 > 3mm for ">3mm" and ">" + Need
static Text Condition(const Text& item, const Text& criterion)
{
    // Gives an empty text for a criterion that can't be expressed. One that isn't a string, such
    // as 3mm, is compared for equality.
    const QarZebWords words(criterion);
    const std::size_t first = QarZebWords::First;
    if (words[first].kind != STRING) return item + " == " + criterion;
    const Text inside = words.Text(first, first + 1);
    View text = inside.Units().substr(1, inside.GetLengthInChar() - 2);
    constexpr struct {
        View written;
        const char* own;
    } comparisons[] = {{u">=", " >= "}, {u"<=", " <= "}, {u"<>", " <> "}, {u">", " > "},
                       {u"<", " < "},   {u"=", " == "},  {u"", " == "}};
    const auto* comparison =
        std::ranges::find_if(comparisons, [&](const auto& row) { return text.starts_with(row.written); });
    text.remove_prefix(comparison->written.size());
    const Text lead = item + comparison->own;
    // A sum is understood only if the string holds nothing but the comparison, as in ">" + Need.
    // With ">5" + Need, digits would have to be joined to a text.
    if (words[first + 1].kind == '+') return text.empty() ? lead + words.Text(first + 2, words.End()) : Text();
    Text value(text);
    // Looks for exactly three digits behind the first comma. "1,234" has its comma at 1 and its
    // digits end at 5, so it is ambiguous and refused, while "3,5" goes on and becomes 3.5.
    const std::size_t comma = std::min(text.find(u','), text.size()),
                      behind = std::min(text.find_first_not_of(u"0123456789", comma + 1), text.size());
    if (comma < text.size() && behind == comma + 4) return {}; // which may separate thousands
    value.ReplaceAll(",", ".");
    if (!QarZebValueServices::TypeOfValue(value)->IsaString()) return lead + value;
    // A wildcard can't be kept, because "==" would compare it as an ordinary character. The quoted
    // text comes from the original, so its commas stay.
    const bool hasWildcard = text.find_first_of(u"*?~") != View::npos;
    return hasWildcard ? Text() : lead + "\"" + Text(text) + "\"";
}

namespace
{
// The lists of a call, each once.
class Items
{
  public:
    // The same list text gives the same name, so a list that is both tested and summed up is one
    // item of the query, not two.
    Text NameFor(const Text& list)
    {
        const auto known = std::ranges::find(all_, list, &QarZebQuery::Item::list);
        if (known != all_.end()) return known->name;
        all_.push_back({"#" + QarNumberText(static_cast<int>(all_.size()) + 1), list}); // as no user can call his
        return all_.back().name;
    }
    const std::vector<QarZebQuery::Item>& All() const { return all_; }

  private:
    std::vector<QarZebQuery::Item> all_;
};
} // namespace

std::optional<QarZebQuery> Lookup::Query() const
{
    constexpr struct {
        const char *foreign, *function;
        bool beginsWithValues; // SUMIFS(Masses; Types; "Bolt"), but SUMIF(Types; "Bolt"; Masses)
    } functions[] = {{"countif", "count", false}, {"countifs", "count", false},    {"sumif", "sum", false},
                     {"sumifs", "sum", true},     {"averageif", "average", false}, {"averageifs", "average", true},
                     {"minifs", "min", true},     {"maxifs", "max", true}};
    Items items;
    // SUMPRODUCT(Counts; Masses) asks for the sum of #1*#2, and SUMSQ(Walls) for the sum of #1**2.
    // Neither has a condition.
    if (function_ == "sumproduct" || (function_ == "sumsq" && arguments_.size() == 1)) {
        Text product;
        for (const Text& list : arguments_) product += (product.GetLengthInChar() ? "*" : "") + items.NameFor(list);
        return QarZebQuery{"sum", function_ == "sumsq" ? product + "**2" : product, items.All(), ""};
    }
    const auto* called = std::ranges::find_if(functions, [&](const auto& row) { return function_ == row.foreign; });
    if (called == std::end(functions) || arguments_.size() < 2) return {};
    Text conditions;
    // Pairs of a list and its criterion begin at 1 if the values come first, otherwise at 0. A
    // last argument without a partner is left out, which is how the Masses in SUMIF(Types; "Bolt";
    // Masses) stay out of the conditions.
    for (std::size_t i = called->beginsWithValues; i + 1 < arguments_.size(); i += 2) {
        const Text condition = Condition(items.NameFor(arguments_[i]), arguments_[i + 1]);
        // Leaving out just this condition would let too many items through, so the whole query is
        // given up.
        if (!condition.GetLengthInChar()) return {};
        conditions += (conditions.GetLengthInChar() ? " and " : "") + condition;
    }
    // Without a third argument, the tested list itself is calculated: SUMIF(Walls; ">3mm") sums up
    // #1 where #1 > 3mm.
    const bool isLast = !called->beginsWithValues && arguments_.size() == 3;
    const Text value = items.NameFor(arguments_[isLast ? 2 : 0]);
    return QarZebQuery{called->function, value, items.All(), conditions};
}
