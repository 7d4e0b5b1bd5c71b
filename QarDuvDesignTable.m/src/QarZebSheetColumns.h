#pragma once

#include "QarIZebMagnitude.h"
#include "QarIZebType.h"
#include "QarListVal.h"
#include "QarZebCellText.h"
#include "QarZebNameIndex.h"

#include <map>
#include <optional>
#include <vector>

class QarZebSheet;

// The cells below the name of one column, as a parameter of that type takes them. Each has the column's unit; one with
// a range or a default counts as empty.
struct QarZebSheetValues {
    QarIZebType_var type;          // null: not known
    QarIZebMagnitude_var quantity; // that the units in the column tell; null for none, and for several
    std::vector<double> numbers;   // in storage units; NaN for an empty cell, another quantity, and what is no number
    bool areNumbers = true;        // of any quantity
    bool areEmpty = true;
    bool haveRanges = false;
    bool isFirstOpen = false; // the first cell sets no value

    // 0 for none.
    double NumberOf(int configuration) const;
    // Whether a parameter of that type takes each of them.
    bool Fit(const QarIZebType_var& type) const;
    // The first row whose value or default value the own type doesn't take; 0 for none.
    int FindMisfit() const;

    // A text that stands for all that are read alike, in the first row that has one.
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

        QarUnicodeString name;
        QarUnicodeString unit;   // "(mm)", as it stands behind the name; empty without one
        QarUnicodeString symbol; // "mm"
        QarZebCellText limits;   // in the header
    };

    // False for a name that is there already, written just so.
    bool Append(const Column& column);
    // No name was refused.
    bool AreUnique() const { return !refused_; }
    // The first one that was.
    QarUnicodeString RefusedName() const { return refused_.value_or(""); }

    const QarListValQarUnicodeString& Names() const { return names_; }
    int Size() const { return names_.Size(); }
    // From 1; 0 for none.
    int Find(const QarUnicodeString& name) const;
    const Column& operator[](int column) const { return columns_[column - 1]; }

    // Read once, and again when the sheet has changed.
    const QarZebSheetValues& ValuesOf(int column, const QarIZebType_var& type, QarZebSheet& sheet) const;

  private:
    QarZebSheetValues Read(int column, const QarIZebType_var& type, QarZebSheet& sheet) const;

    QarListValQarUnicodeString names_;
    std::vector<Column> columns_;
    QarZebNameIndex places_;
    mutable std::map<std::pair<int, const QarBaseUnknown*>, QarZebSheetValues> values_; // by column and type
    mutable unsigned revision_ = 0;                                                     // of the sheet
    std::optional<QarUnicodeString> refused_;
};
