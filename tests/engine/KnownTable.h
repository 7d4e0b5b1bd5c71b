#pragma once

#include "KnownDocument.h"
#include "QarIDesignTable.h"
#include "QarIZebSheet.h"

#include <initializer_list>
#include <vector>

// An active design table of a document, with a sheet that only the document has. The rows are given with their column
// names first.
class KnownTable
{
  public:
    using Rows = std::vector<std::vector<const char*>>;

    KnownTable(KnownDocument& document, const Rows& rows);

    QarIDesignTable* operator->() const { return table_; }
    operator const QarIDesignTable_var&() const { return table_; }
    QarIZebRelation_var Relation() const { return table_; }
    QarIZebModelSheet_var Sheet() const { return table_->Sheet(); }
    // Binds all parameters that are named like a column.
    int Bind() const;

  private:
    KnownDocument& document_;
    QarIDesignTable_var table_;
};
