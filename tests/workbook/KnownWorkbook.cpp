/*
 * Builds small workbooks from lists of sheets and cells as a package of XML parts, and reads or
 * changes them through WorkbookFile. Make writes the file at path, and the other methods open that
 * same file anew on each call, so Make has to come first.
 */
#include "KnownWorkbook.h"

#include "WorkbookError.h"
#include "XmlElements.h"

#include <sstream>

void KnownWorkbook::Make(const std::vector<Sheet>& sheets, const std::string& after)
{
    constexpr const char* main = " xmlns=\"http://schemas.openxmlformats.org/spreadsheetml/2006/main\"";
    WorkbookPackage package;
    std::string list;
    for (const Sheet& sheet : sheets) {
        std::string data;
        int row = 0;
        for (const Cell& cell : sheet.cells) {
            // A row opens when the row number changes, so A1, B1, A2 give two rows. Cells out of
            // order would open the same row twice.
            if (const int next = CellPlace::Read(cell.place).row; next != std::exchange(row, next))
                data += (data.empty() ? "<row r=\"" : "</row><row r=\"") + std::to_string(next) + "\">";
            data += std::string("<c r=\"") + cell.place + "\" " + cell.attributes + ">" + cell.content + "</c>";
        }
        // row is still 0 when there are no cells, and then no row is open.
        if (row) data += "</row>";
        // Part names count sheets from 0, and AddTable relies on 0.xml; Read and Write count
        // sheets from 1.
        const std::string part = std::string("xl/worksheets/") + std::to_string(&sheet - sheets.data()) + ".xml";
        package.Add(part, "worksheet+xml",
                    std::string("<worksheet") + main + ">" + sheet.before + "<sheetData>" + data + "</sheetData>" +
                        "</worksheet>");
        list += std::string("<sheet name=\"") + sheet.name + "\" sheetId=\"1\" r:id=\"" +
                package.Link("xl/workbook.xml", part, "/worksheet") + "\"/>";
    }
    package.Add("xl/workbook.xml", "sheet.main+xml",
                std::string("<workbook") + main + "><sheets>" + list + "</sheets>" + after + "</workbook>");
    package.Link("", "xl/workbook.xml", "/officeDocument");
    package.Save(path);
}

void KnownWorkbook::AddTable(const std::string& xml)
{
    WorkbookPackage package(path);
    package.Add("xl/tables/table1.xml", "table+xml", xml);
    package.Link("xl/worksheets/0.xml", "xl/tables/table1.xml", "/table");
    package.Save(path);
}

std::string KnownWorkbook::Part(const std::string& name)
{
    WorkbookPackage package(path);
    const WorkbookPackage::Part* part = package.Find(name);
    if (!part) return {};
    std::ostringstream text;
    part->xml.save(text, "", pugi::format_raw | pugi::format_no_declaration);
    return text.str();
}

std::string KnownWorkbook::Read(const char* place, int sheet)
{
    try {
        return WorkbookFile(path, true).Text(sheet, CellPlace::Read(place)).CastToCharPtr();
    } catch (const WorkbookError& error) {
        const std::string message = error.what();
        // Only this one message is shortened; others reach the test in full.
        return message.find("has no stored result") == message.npos ? message : "none";
    }
}

void KnownWorkbook::Write(const std::vector<std::pair<const char*, const char*>>& cells)
{
    // Saved once after all entries; an error in one of them skips Save.
    WorkbookFile workbook(path, false);
    for (const auto& [place, text] : cells) workbook.Enter(1, CellPlace::Read(place), text);
    workbook.Save();
}
