#pragma once

#include "Worksheet.h"

#include <string>
#include <vector>

struct NamedTable {
    std::string name;
    CellRange cells;
};

struct NamedWorksheet {
    std::string name;
    Worksheet* cells = nullptr; // null for a chart
    std::vector<NamedTable> tables = {};
};

struct WrittenCell {
    int sheet = 0; // index in the list of worksheets
    CellPlace place;
};

// Takes away the stored results of all formulas that may depend on a written cell, directly or through others. Formulas
// aren't computed here, and programs that read the file may trust its results. `definedNames` may be null. True when
// there were some.
bool DropStaleResults(const std::vector<NamedWorksheet>& sheets, pugi::xml_node definedNames,
                      const std::vector<WrittenCell>& written);
