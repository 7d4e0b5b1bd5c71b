#pragma once

#include "QarIZebType.h"
#include "QarListVal.h"
#include "QarZebCellText.h"

#include <optional>
#include <unordered_map>
#include <vector>

class QarIZebSheet;

// The cells below the name of one column. Each has the column's unit; one with a range or a default counts as
// empty.
struct QarZebSheetValues {
    std::vector<double> numbers; // 0 for what is none
    bool areNumbers = true;
    bool areEmpty = true;
    bool haveRanges = false;
    bool isFirstOpen = false; // the first cell sets no value

    // Whether a parameter of that type takes each of them.
    bool Fit(const QarIZebType_var& type) const;
    // The first row whose value or default value it doesn't take; 0 for none.
    int FindMisfit(const QarIZebType_var& type) const;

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

    // False for a name that is there already.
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

    // Read once. `revision`: of the sheet; with another one the cells are read again.
    const QarZebSheetValues& ValuesOf(int column, QarIZebSheet& sheet, unsigned revision) const;

  private:
    QarListValQarUnicodeString names_;
    std::vector<Column> columns_;
    std::unordered_map<QarUnicodeString, int> places_;
    mutable std::unordered_map<int, QarZebSheetValues> values_;
    mutable unsigned revision_ = 0;
    std::optional<QarUnicodeString> refused_;
};
