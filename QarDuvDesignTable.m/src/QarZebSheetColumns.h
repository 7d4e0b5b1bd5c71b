#pragma once

#include "QarIZebMagnitude.h"
#include "QarIZebType.h"
#include "QarListVal.h"
#include "QarZebCellText.h"
#include "QarZebNameIndex.h"

#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

class QarZebSheet;

// The cells below the name of one column, as a parameter of one type takes them. They have the column's unit, if its
// name tells one. A cell with a range or a default value counts as empty.
struct QarZebSheetValues {
    QarIZebType_var type;          // null: not known
    QarIZebMagnitude_var quantity; // what the units in the column measure; null for nothing, and for several quantities
    std::vector<double> numbers;   // in storage units; NaN for an empty cell, another quantity, and what is no number
    bool areNumbers = true;        // of any quantity
    bool haveBareNumbers = false, haveMeasures = false; // numbers without unit, and with one
    bool areEmpty = true;
    bool haveRanges = false;
    bool isFirstOpen = false; // the first cell sets no value

    // Whether a plain number is looked for as a text: the column has words, and its numbers measure nothing in common.
    // It may have article codes, such as "X1", "10A" and "12".
    bool MayBeCodes() const { return !areNumbers && haveBareNumbers == haveMeasures; }
    // The number in the row of that configuration; 0 for none.
    double NumberOf(int configuration) const;
    // Whether a parameter of that type takes the value of each cell.
    bool Fit(const QarIZebType_var& type) const;
    // The first row with a value or default value that `type` doesn't take; 0 for none.
    int FindMisfit() const;

    // One text for all that a type takes or refuses alike, such as all whole numbers in mm, and the first row with such
    // a text.
    struct Sample {
        QarUnicodeString text;
        int row;
    };
    std::vector<Sample> samples, defaults;
};

// The columns of a sheet as a design table uses them: their names, and their cells read as values.
class QarZebSheetColumns
{
  public:
    struct Column {
        explicit Column(const QarUnicodeString& header);

        // Whether what stands as unit is none, as in "Label (de)"; and makes that a part of the name.
        bool HasUnknownUnit() const;
        void KeepBrackets();
        // "mm"; empty where that is no unit.
        QarUnicodeString UnitOfCells() const { return HasUnknownUnit() ? QarUnicodeString() : symbol; }

        QarUnicodeString name;
        QarUnicodeString unit;   // "(mm)", as it stands behind the name; empty without one
        QarUnicodeString symbol; // "mm"
        QarZebCellText limits;   // in the header
        QarUnicodeString nameWithUnit;
    };

    QarZebSheetColumns() = default;
    // Brackets that hold no unit belong to the name if another column would have the same one without them, or if it is
    // `bound` with them. Columns end before the first one that still has the name of another, written in the same way.
    QarZebSheetColumns(const QarListValQarUnicodeString& headers, const QarListValQarUnicodeString& bound);

    bool AreUnique() const { return !refused_; }
    // The name that two columns have.
    QarUnicodeString RefusedName() const { return refused_.value_or(""); }

    const QarListValQarUnicodeString& Names() const { return names_; }
    int Size() const { return names_.Size(); }
    // From 1; 0 for none. Also by a name with such brackets.
    int Find(const QarUnicodeString& name) const;
    // The one that is meant by a name that no column has. Empty for none.
    QarUnicodeString FindMeant(const QarUnicodeString& name) const;
    const Column& operator[](int column) const { return columns_[column - 1]; }

    // Read once, and again when the sheet has changed.
    const QarZebSheetValues& ValuesOf(int column, const QarIZebType_var& type, QarZebSheet& sheet) const;

  private:
    QarZebSheetValues Read(int column, const QarIZebType_var& type, QarZebSheet& sheet) const;

    QarListValQarUnicodeString names_;
    std::vector<Column> columns_;
    QarZebNameIndex places_;
    std::unordered_map<QarUnicodeString, int> withBrackets_; // the places of those that lack them in their names
    mutable std::map<std::pair<int, const QarBaseUnknown*>, QarZebSheetValues> values_; // by column and type
    mutable unsigned revision_ = 0; // the sheet's, when these were read
    std::optional<QarUnicodeString> refused_;
};
