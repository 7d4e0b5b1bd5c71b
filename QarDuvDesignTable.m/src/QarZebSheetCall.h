#pragma once

#include "QarDuvEvaluationError.h"
#include "QarZebArguments.h"
#include "QarZebDesignTable.h"

#include <optional>

// What the functions on sheets tell the user.
QarUnicodeString QarZebSheetCallText(const QarString& key, std::initializer_list<QarUnicodeString> parameters = {});
void QarZebSheetCallWarning(const char* key, const QarUnicodeString& parameter, const QarUnicodeString& title);

// A call of one of the functions on the sheet of a design table.
struct QarZebSheetCall {
    const char* function;
    QarListValQarBaseUnknown_var* arguments;
    const QarIZebParm_var& result;
    const QarZebEvalContext* context;

    // The table that the first argument names, or the one whose sheet it is.
    QarIDesignTable_var Table(int warn) const;
    QarUnicodeString RelationName() const;
    // An argument with its unit, also when it is computed.
    QarIZebParm_var WithUnit(int position) const;

    // The type that the cells of a column suggest. Null also when the table is known only at run time.
    QarIZebType_var TypeOfColumn(int column) const;
    // Those cells. Null where the type is, and for a column that is missing.
    const QarZebSheetValues* CellsIn(int column) const;
    // Whether the unit of an argument suits the type; for null, any unit does. Reports one that doesn't.
    bool HasUnitOf(const QarIZebType_var& type, int position) const;
    // The same for a value that is searched in a column. Where the cells have no unit, any suits.
    bool HasUnitOfColumn(int column, int position, bool hasOrder) const;

    // The result becomes what `find` gives for the table, whose sheet is read; an empty value without table. Nothing
    // happens with another number of arguments, or when `find` gives nothing.
    template <class Find>
    void Answer(int count, const Find& find) const
    {
        if (!arguments || !context || arguments->Size() != count) return;
        const QarZebArguments given(arguments);
        using Found = decltype(std::optional(find(std::declval<QarZebDesignTable&>(), given)));
        const QarIDesignTable_var table = Table(1);
        auto* implementation = table ? QarCast<QarZebDesignTable>(table->GetImpl()) : nullptr;
        if (!implementation) return result->Valuate(typename Found::value_type());
        if (QarDuvEvalUnsetError::Generate(arguments, context, function)) return;
        implementation->Load();
        if (!implementation->HasCells()) return implementation->RaiseUnread(context);
        if (const Found found = find(*implementation, given)) result->Valuate(*found);
    }
};
