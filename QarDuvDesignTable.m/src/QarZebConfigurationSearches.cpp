/*
 * Each evaluator packs its arguments into a QarZebSheetCall for FindConfiguration, with a
 * comparison of its own or none. The groups of arguments become Conditions; Search starts from all
 * configurations, lets Filter drop those that fail a condition, and lets KeepNearest narrow the
 * rest. The first one left is the answer, or 0 if none is. The two CheckMagnitude functions walk
 * the same groups, but only compare the units of bounds and columns. Configuration i stands in row
 * i + 1 of the sheet.
 */
#include "QarDTEvaluators.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebSheet.h"
#include "QarZebSheetCall.h"
#include "QarZebSheetColumns.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

// The search for the configuration that fulfils conditions on columns, and comes nearest to their bounds.

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

enum Comparison { Equal, Different, Less, Greater, NotGreater, NotLess };

constexpr std::pair<const char*, Comparison> operators[] = {
    {"==", Equal}, {"!=", Different}, {"<", Less}, {">", Greater}, {"<=", NotGreater}, {">=", NotLess},
};

std::optional<Comparison> FindComparison(const QarUnicodeString& sign)
{
    for (const auto& [text, comparison] : operators)
        if (sign == text) return comparison;
    return std::nullopt;
}

bool NeedsOrder(Comparison comparison) { return comparison != Equal && comparison != Different; }

// As the operators of the language compare.
bool Holds(double cell, Comparison comparison, double bound)
{
    using Services = QarZebValueServices;
    switch (comparison) {
    case Equal:
        return Services::AreEqual(cell, bound);
    case Different:
        return !Services::AreEqual(cell, bound);
    case Less:
        return Services::IsLess(cell, bound);
    case Greater:
        return Services::IsLess(bound, cell);
    case NotGreater:
        return Services::IsNotGreater(cell, bound);
    case NotLess:
        return Services::IsNotGreater(bound, cell);
    }
    return false;
}

struct Condition {
    int column;
    Comparison comparison;
    QarIZebParm_var bound;

    bool HasNumber() const { return bound->Type()->IsaReal(); }
    bool IsOrdered() const { return NeedsOrder(comparison); }
    bool ComparesNumbers(const QarZebDesignTable& table) const
    {
        // An ordered comparison with a number always works on numbers. For == and != the table
        // decides, and otherwise texts are compared.
        return HasNumber() && (IsOrdered() || table.ComparesNumbers(bound, column));
    }
    const QarZebSheetValues& CellsIn(const QarZebDesignTable& table) const { return *table.ValuesLike(bound, column); }
};

using Numbers = std::vector<int>; // of configurations, from 1, in their order

void Filter(Numbers& candidates, const Condition& condition, const QarZebDesignTable& table)
{
    const QarIZebInst_var bound = condition.bound->Value();
    QarZebSheet& sheet = *QarCast<QarZebSheet>(table.Sheet()->GetImpl());
    if (condition.ComparesNumbers(table)) {
        const std::vector<double>& cells = condition.CellsIn(table).numbers;
        const double number = bound->AsReal();
        // The numbers are indexed from 0 and configurations from 1, so configuration 1 reads
        // cells[0]; its text stands in row 2.
        std::erase_if(candidates, [&](int i) {
            const double cell = cells[i - 1];
            if (!std::isnan(cell)) return !Holds(cell, condition.comparison, number);
            // An empty cell differs from any number. Nobody knows what a word such as "tbd" stands for.
            const bool isWord = QarZebCellText(sheet.Cell(i + 1, condition.column)).IsPlainValue();
            return isWord || condition.comparison != Different;
        });
        return;
    }
    const QarIZebType_var type = condition.bound->Type();
    const QarUnicodeString text = bound->AsString();
    std::erase_if(candidates, [&](int i) {
        // Drops a cell when "same text" and "Equal is asked for" disagree. Equal thus keeps the
        // same texts, and any other comparison keeps the texts that differ.
        return (sheet.CellAs(type, i + 1, condition.column) == text) != (condition.comparison == Equal);
    });
}

// Keeps those whose cell is nearest to the bound: all of them, or the first one where the bound itself is excluded.
void KeepNearest(Numbers& candidates, const Condition& condition, const QarZebDesignTable& table)
{
    // Equality has no nearer or farther cell, and texts have no distance, so such conditions
    // narrow nothing here.
    if (!condition.HasNumber() || !condition.IsOrdered()) return;
    const bool isUpperBound = condition.comparison == Less || condition.comparison == NotGreater;
    const bool keepsAll = condition.comparison == NotGreater || condition.comparison == NotLess;
    const QarZebSheetValues& cells = condition.CellsIn(table);
    const auto cell = [&](int i) { return cells.NumberOf(i); };
    // Needs at least one candidate, which Search ensures. Filter has already dropped cells without
    // a number for ordered comparisons, so no NaN can upset the search for the extreme.
    const double nearest = cell(isUpperBound ? *std::ranges::max_element(candidates, {}, cell)
                                             : *std::ranges::min_element(candidates, {}, cell));
    std::erase_if(candidates, [&](int i) { return !QarZebValueServices::AreEqual(cell(i), nearest); });
    // With cells 4, 9 and 9 and the bound 10, "<=" keeps configurations 2 and 3 for the next
    // condition to decide, while "<" keeps just 2.
    if (!keepsAll) candidates.resize(1);
}

int Search(const std::vector<Condition>& conditions, const QarZebDesignTable& table)
{
    // The first row is no configuration: 5 rows give the candidates 1 to 4. An empty sheet would
    // give -1, hence the lower limit of 0.
    Numbers candidates(std::max(table.Sheet()->Rows() - 1, 0));
    std::iota(candidates.begin(), candidates.end(), 1);
    // All conditions filter before any of them looks for the nearest cell. Otherwise a near
    // configuration that fails a later condition could push out one that fulfils them all.
    for (const Condition& condition : conditions) Filter(candidates, condition, table);
    // The order of the conditions matters: the first one picks its nearest cells, and later ones
    // only choose among the configurations that it left.
    for (const Condition& condition : conditions)
        if (candidates.size() > 1) KeepNearest(candidates, condition, table);
    return candidates.empty() ? 0 : candidates.front();
}

// Reading the arguments

void WarnOfColumn(const QarUnicodeString& name, const QarZebDesignTable& table, const char* function)
{
    // When the table can tell which column was meant, the warning names it as well.
    const QarUnicodeString meant = table.MeantColumn(name);
    const char* key = meant.GetLengthInChar() ? "OtherColumnName" : "ColumnName";
    QarShowWarning(QarZebSheetCallText(key, {name, meant}), QarZebSheetCallText("ColumnNameHd", {function}), "Warning");
}

// 0, with a warning, when there is no such column.
int ReadColumn(const QarZebSheetCall& call, int position, const QarZebDesignTable& table)
{
    const QarZebArguments given(call.arguments);
    // The type is checked before the text is read, so an argument that isn't a string gets its own
    // warning instead of one about an unknown column.
    if (given.Parameter(position)->Type() != QarParmDictionary::StringType) {
        QarZebSheetCallWarning("StringType", QarNumberText(position),
                               QarZebSheetCallText("StringTypeHd", {call.function}));
        return 0;
    }
    const QarUnicodeString name = given.Text(position);
    const int column = table.FindColumn(name);
    if (!column) WarnOfColumn(name, table, call.function);
    return column;
}

std::optional<Comparison> ReadComparison(const QarZebSheetCall& call, int position)
{
    const QarIZebParm_var given = QarZebArguments(call.arguments).Parameter(position);
    // A string that is no known operator falls through to the same warning as an argument of
    // another type.
    if (given->Type() == QarParmDictionary::StringType)
        if (const auto comparison = FindComparison(given->Show())) return comparison;
    QarZebSheetCallWarning("StringType2", QarNumberText(position),
                           QarZebSheetCallText("StringTypeHd", {call.function}));
    return std::nullopt;
}

void RaiseBadNumberOfArguments(const QarZebSheetCall& call)
{
    // Without a context no error is raised; the caller returns in both cases before it answers.
    if (call.context)
        QarDuvEvaluationError::RaiseInContext("QarJuxParseErrors", "QarZebBadNbArg2",
                                              {QarGetNlsString("QarMethodName", "Method"), call.function},
                                              call.context);
}

// The arguments are groups of a column, an operator unless the function has one, and a bound.
void FindConfiguration(const QarZebSheetCall& call, std::optional<Comparison> own)
{
    const int groupSize = own ? 2 : 3, size = call.arguments ? call.arguments->Size() : 0;
    // The first argument stands before the groups, so with an operator 4, 7 or 10 arguments are
    // right, and without one 3, 5 or 7. The first test also refuses a single argument, which has
    // no group and would pass the remainder test.
    if (size <= groupSize || (size - 1) % groupSize) return RaiseBadNumberOfArguments(call);
    call.Answer(size, [&](const QarZebDesignTable& table, const QarZebArguments&) -> std::optional<int> {
        if (!table.Sheet()) return std::nullopt;
        std::vector<Condition> conditions;
        for (int i = 2; i <= size; i += groupSize) {
            const int column = ReadColumn(call, i, table);
            // The operator isn't read after a bad column, so the user gets one warning for the
            // group and not two.
            const auto comparison = own || !column ? own : ReadComparison(call, i + 1);
            if (!column || !comparison) return 0;
            // The bound is the last of its group: for the group at 2 it is argument 4 with an
            // operator, and argument 3 without one.
            Condition condition{column, *comparison, call.WithUnit(i + groupSize - 1)};
            const bool lacksOrder = !condition.HasNumber() && condition.IsOrdered();
            // Texts can't be ordered. A function with its own comparison then looks for the same
            // text, while an operator that the user wrote is kept and brings a warning.
            if (lacksOrder && own)
                condition.comparison = Equal;
            else if (lacksOrder)
                QarZebSheetCallWarning("NoOrder", "", QarZebSheetCallText("StringTypeHd", {call.function}));
            conditions.push_back(condition);
        }
        return Search(conditions, table);
    });
}

bool HaveBoundsUnitsOfColumns(const QarZebSheetCall& call, int groupSize)
{
    const QarIDesignTable_var found = call.Table(0);
    const auto* table = found ? QarCast<QarZebDesignTable>(found->GetImpl()) : nullptr;
    const QarZebArguments given(call.arguments);
    // Ends at the first position without a parameter. When no table is found nothing is compared,
    // and the check passes.
    for (int i = 2; table && given.Parameter(i); i += groupSize) {
        // Functions without an operator argument always need an order. An operator that can't be
        // recognized is treated as Less, and so as one that needs an order too.
        const bool hasOrder = groupSize == 2 || NeedsOrder(FindComparison(given.Text(i + 1)).value_or(Less));
        if (!call.HasUnitOfColumn(table->FindColumn(given.Text(i)), i + groupSize - 1, hasOrder)) return false;
    }
    return true;
}
} // namespace

void CloserConfigEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    FindConfiguration({"CloserConfig", arguments, result, context}, std::nullopt);
}

void CloserInfConfigEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    // The nearest from below, the bound included: for cells 10, 20 and 30 and the bound 25 the
    // answer is configuration 2.
    FindConfiguration({"CloserInfConfig", arguments, result, context}, NotGreater);
}

void CloserSupConfigEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    // The nearest from above, the bound included: the same cells and bound give configuration 3.
    FindConfiguration({"CloserSupConfig", arguments, result, context}, NotLess);
}

QarZeb::Boolean CheckMagnitudeConfig(Arguments* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context)
{
    // Groups of three: column, operator and bound. This has to agree with the group size that
    // FindConfiguration uses for CloserConfig.
    return HaveBoundsUnitsOfColumns({"", arguments, result, context}, 3);
}

QarZeb::Boolean CheckMagnitudeInfSupConfig(Arguments* arguments, const QarIZebParm_var& result,
                                           const QarZebEvalContext* context)
{
    // Groups of two, as these functions take no operator; the bound directly follows its column.
    return HaveBoundsUnitsOfColumns({"", arguments, result, context}, 2);
}
