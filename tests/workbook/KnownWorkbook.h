#pragma once

#include "TestFolder.h"
#include "WorkbookFile.h"

#include <string>
#include <vector>

// Makes workbooks as other programs store them, and looks at what became of them.
class KnownWorkbook : public testing::Test, protected TestFolder
{
  protected:
    struct Cell {
        const char* place;
        std::string content; // XML
        const char* attributes = "";
    };
    struct Sheet {
        const char* name;
        std::vector<Cell> cells; // by rows
        std::string before = ""; // XML in front of the cells
    };

    // `after` is XML behind the list of sheets.
    void Make(const std::vector<Sheet>& sheets, const std::string& after = "");
    // On the first sheet.
    void AddTable(const std::string& xml);
    // The XML of a part; empty when there is none.
    std::string Part(const std::string& name);

    // Of a cell such as "B2" on the first sheet: as text, the message of an error, or "none" for a formula without
    // result.
    std::string Read(const char* place, int sheet = 1);
    // In one opening.
    void Write(const std::vector<std::pair<const char*, const char*>>& cells);

    const std::string path = folder / "known.xlsx";
};
