#pragma once

#include "QarDocument.h"
#include "QarIZebParm.h"

#include <memory>
#include <string>
#include <vector>

// A design table with a sheet, as a cases file shows it: lines of cells between "|", the first with the column names.
class SheetText
{
  public:
    explicit SheetText(std::string name) : name_(std::move(name)) {}

    void AddRow(const std::string& line);
    // Has the sheet as its value. The table lies in that document.
    QarIZebParm_var Make(QarDocument& document) const;

  private:
    std::string name_;
    std::vector<QarListValQarUnicodeString> rows_;
};
