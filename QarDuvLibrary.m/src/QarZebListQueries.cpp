/*
 * Runs a small program on the items of a list and builds a new list from what it computes. Extract
 * and Sort both pack their arguments into a Query and hand it to ValuesOf, which compiles the text
 * once and runs it on one item after the other. Extract collects the values themselves, while Sort
 * uses them as keys to reorder the items. Errors go out through Raise, and ValuesOf then returns
 * what it has so far, so a vector shorter than the list tells its caller that something failed.
 */
#include "QarZebListQueries.h"

#include "QarDuvEvaluationError.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarUserStop.h"
#include "QarZebArguments.h"
#include "QarZebCompiledText.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebStream.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace
{
void Raise(const char* key, const QarUnicodeString& parameter, const QarZebEvalContext* context)
{
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName, key, {parameter},
                                          context);
}

struct Function {
    const char *name, *unknownType, *unknownValueType, *badText;
};
constexpr Function ForExtract{"Extract", "ExtractError1", "ExtractError2", "ErrorInExtract"},
    ForSort{"Sort", "SortError1", "SortError2", "ErrorInSort"};

// What a list is asked.
struct Query {
    QarUnicodeString type, valueType, text;
};

void Trace(const char* event, const Function& function, int position, const QarIZebParm_var& item,
           const QarIZebParm_var& value = NULL_var)
{
    if (!QarZebExprFactory::IsTracingNodes()) return;
    QarZebOStream::out << ">> " << event << " of " << function.name << " on the " << position
                       << " nth element of the list " << item->Show();
    if (value) QarZebOStream::out << " : " << value->Show();
    QarZebOStream::out << myendl;
}

// The value of each item, null where the item has another type. Fewer after an error.
std::vector<QarIZebParm_var> ValuesOf(const QarListValQarBaseUnknown_var& items, const Query& query,
                                      const Function& function, const QarZebEvalContext* context)
{
    std::vector<QarIZebParm_var> values;
    // Gives back the values gathered so far: a null third item leaves two entries.
    const auto raise = [&](const char* key, const QarUnicodeString& parameter) {
        Raise(key, parameter, context);
        return values;
    };
    // The empty result is as long as the empty list, so Sort does not take it for a failure and
    // returns an empty list.
    if (!items.Size()) return raise("ListEmpty", "");
    const QarIType_var type = FindTypeByName(query.type, function.unknownType, context);
    if (!type) return values;
    const QarIType_var valueType = FindTypeByName(query.valueType, function.unknownValueType, context);
    if (!valueType) return values;
    // Sort has put "y=x" in place of an empty text before it calls, so only Extract can get here.
    if (!query.text.GetLengthInChar()) return raise("ExtractError3", "");
    const QarZebCompiledText program(QarZebCompiledText::Program, type, valueType, query.text);
    if (!program.Evaluator()) return raise(function.badText, query.text + "\n" + program.Error());

    for (int i = 1; i <= items.Size(); ++i) {
        if (!items[i] || items[i]->IsNull()) return raise("ListItemNULL", QarNumberText(i));
        // The null entry goes in before the type is tested. So values[i - 1] belongs to items[i]
        // even when the item is skipped, and InOrder relies on that.
        values.emplace_back();
        if (!QarZebExprServices::IsaKindOfObject(items[i], type)) continue;
        // Each item gets its own y, because the vector keeps the handle after the round.
        const QarIZebParm_var x = QarZebExprServices::AsParameter(items[i]),
                              y = QarParmDictionary::GetVolatileFactory()->CreateParm(valueType, "");
        Trace("Execution", function, i, x);
        program.RunOn(x, y, context);
        Trace("Result", function, i, x, y);
        values.back() = y;
    }
    return values;
}

// What Sort compares. Only items with a value have a rank.
struct Ranked {
    Ranked(const QarBaseUnknown_var& object, const QarIZebParm_var& value)
        : item(object), hasRank(value && value->IsSet())
    {
        if (!hasRank) return;
        isText = value->Type()->IsaString();
        if (isText)
            text = value->Value()->AsString();
        else
            number = value->Value()->AsReal();
        // NaN is neither below nor above a number, which would break the ordering that the sort
        // needs. A text leaves number at 0 and keeps its rank.
        hasRank = !std::isnan(number);
    }
    // Needs a rank on both sides and the same kind of value, as only this side's isText is looked
    // at. ValuesOf creates all values with one type.
    bool IsBelow(const Ranked& other) const
    {
        return isText ? text.SortCompare(other.text) < 0 : number < other.number;
    }

    QarBaseUnknown_var item;
    bool hasRank, isText = false;
    double number = 0;
    QarUnicodeString text;
};

// A missing or unset value passes, since it gets no rank and is never compared.
bool HasOrder(const QarIZebParm_var& value)
{
    return !value || !value->IsSet() || QarZebInst::KindOf(value->Value()->Type()) != QarZebInst::Kind::Object;
}

// Reads one value for each item, so the caller must have checked that the sizes match.
QarListValQarBaseUnknown_var InOrder(const QarListValQarBaseUnknown_var& items,
                                     const std::vector<QarIZebParm_var>& values, bool isAscending)
{
    std::vector<Ranked> ranked;
    for (int i = 1; i <= items.Size(); ++i) ranked.emplace_back(items[i], values[i - 1]);
    std::ranges::stable_sort(ranked, [&](const Ranked& a, const Ranked& b) {
        QarUserStop::Obey(); // long texts take their time
        // Items with a rank come first in both directions, and two without one count as equal.
        // Values 3, none, 1 become 1, 3, none for "<" and 3, 1, none for ">".
        if (!a.hasRank || !b.hasRank) return a.hasRank && !b.hasRank;
        // Swapping the sides keeps equal items equal. Negating the test would put each of them
        // before the other.
        return isAscending ? a.IsBelow(b) : b.IsBelow(a);
    });
    QarListValQarBaseUnknown_var sorted;
    for (const Ranked& next : ranked) sorted.Append(next.item);
    return sorted;
}

QarListValQarBaseUnknown_var Extract(QarListValQarBaseUnknown_var* list, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, ForExtract.name)) return {};
    const QarZebArguments arguments(list);
    const Query query{arguments.Text(2), arguments.Text(3), arguments.Text(4)};
    QarListValQarBaseUnknown_var extracted;
    // Null entries are items of another type and are left out. A value that the text has left
    // unset is still appended.
    for (const QarIZebParm_var& value : ValuesOf(arguments.Items(1), query, ForExtract, context))
        if (value) extracted.Append(value);
    return extracted;
}

QarListValQarBaseUnknown_var Sort(QarListValQarBaseUnknown_var* list, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, ForSort.name)) return {};
    const QarZebArguments arguments(list);
    const QarUnicodeString order = arguments.Text(2);
    if (order != "<" && order != ">") {
        Raise("SortError3", order, context);
        return {};
    }
    Query query{arguments.Text(3), arguments.Text(4), arguments.Text(5)};
    // Without a text the items are compared by themselves, and their own type serves as the value
    // type unless another is given.
    if (!query.text.GetLengthInChar()) {
        query.text = "y=x";
        if (!query.valueType.GetLengthInChar()) query.valueType = query.type;
    }
    const QarListValQarBaseUnknown_var items = arguments.Items(1);
    const std::vector<QarIZebParm_var> values = ValuesOf(items, query, ForSort, context);
    // An error has been raised already, and InOrder would read past the end of the values.
    if (static_cast<int>(values.size()) != items.Size()) return {};
    const auto object = std::ranges::find_if_not(values, HasOrder);
    if (object == values.end()) return InOrder(items, values, order == "<");
    Raise("SortError4", (*object)->Type()->Name(), context);
    return {};
}
} // namespace

void QarZebExtract(QarListValQarBaseUnknown_var* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarZebReturnList(Extract(list, context), result);
}

void QarZebSort(QarListValQarBaseUnknown_var* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarZebReturnList(Sort(list, context), result);
}
