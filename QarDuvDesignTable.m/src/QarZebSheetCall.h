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

    // To which the first argument leads.
    QarIDesignTable_var Table(int warn) const;
    QarUnicodeString RelationName() const;
    // An argument with its unit, also when it is computed.
    QarIZebParm_var WithUnit(int position) const;

    // What the cells of a column suggest. Null when only the run knows the table.
    QarIZebType_var TypeOfColumn(int column) const;
    // Whether an argument has the unit of that type; null has any. If not, that is reported.
    bool HasUnitOf(const QarIZebType_var& type, int position) const;
    // The same for one that is searched in a column. Cells without unit are in that of the argument.
    bool HasUnitOfColumn(int column, int position) const;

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
        if (const Found found = find(*implementation, given)) result->Valuate(*found);
    }
};
