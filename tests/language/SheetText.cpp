/*
 * Gathers rows of text, then writes them to the sheet of a new design table and gives that sheet
 * as the value of a volatile parameter. Rows keep the order of the AddRow calls, so the column
 * names have to come first.
 */
#include "SheetText.h"

#include "ParameterText.h"
#include "QarIDesignTable.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSheet.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"

void SheetText::AddRow(const std::string& line)
{
    QarListValQarUnicodeString cells;
    // Begins behind the first bar: "| 20 | hex |" gives "20" and "hex". What follows the last bar
    // is dropped.
    for (std::size_t start = 1, end; (end = line.find('|', start)) != line.npos; start = end + 1)
        cells.Append(Trimmed(QarUnicodeString(std::string_view(line).substr(start, end - start)).Units()));
    rows_.push_back(cells);
}

QarIZebParm_var SheetText::Make(QarDocument& document) const
{
    const QarIZebRelationFactory_var factory = document.Containers().front();
    const QarIDesignTable_var table = factory->CreateDesignTable("", "", "", 1, 1);
    const QarIZebModelSheet_var sheet = table->Sheet();
    for (const QarListValQarUnicodeString& row : rows_) sheet->PutRow(row, 0);
    table->ManageSheetModifications(QarZeb::False);
    const QarIZebParm_var parameter =
        QarParmDictionary::GetVolatileFactory()->CreateParm(QarZebContext::DTSheetType, name_.c_str());
    parameter->ValuateObject(sheet);
    return parameter;
}
