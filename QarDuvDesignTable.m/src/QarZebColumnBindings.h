#pragma once

#include "QarIZebParm.h"
#include "QarListVal.h"
#include "QarNameForms.h"
#include "QarUnicodeString.h"

#include <unordered_map>
#include <vector>

// A column and the parameter that it drives.
struct QarZebColumnBinding {
    QarUnicodeString column;
    QarIZebParm_var parameter;
    int entry; // in the lists that the table stores, from 1
};

// All bindings of a table, found by column or by parameter. Parameters that are out of reach, as in a document that
// isn't open, are left out.
class QarZebColumnBindings
{
  public:
    using Binding = QarZebColumnBinding;

    void Append(const Binding& binding);
    void Rename(const QarUnicodeString& column, const QarUnicodeString& successor);

    const std::vector<Binding>& All() const { return all_; }
    // The columns of All, in the same order.
    const QarListValQarUnicodeString& Columns() const { return columns_; }
    // The first binding of the column, or of the parameter; null for none.
    const Binding* OfColumn(const QarUnicodeString& column) const;
    const Binding* OfParameter(const QarIZebParm_var& parameter) const;

  private:
    std::vector<Binding> all_;
    QarListValQarUnicodeString columns_;
    std::unordered_map<QarUnicodeString, std::size_t> byColumn_;
    QarNameForms forms_; // of the columns
    std::unordered_map<const QarBaseUnknown*, std::size_t> byParameter_;
};
