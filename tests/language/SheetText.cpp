#include "SheetText.h"

#include "ParameterText.h"
#include "QarIContainer.h"
#include "QarIDesignTable.h"
#include "QarIParmRestore.h"
#include "QarIZebParmFactory.h"
#include "QarIZebSheet.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebContext.h"

void SheetText::AddRow(const std::string& line)
{
    QarListValQarUnicodeString cells;
    for (std::size_t start = 1, end; (end = line.find('|', start)) != line.npos; start = end + 1)
        cells.Append(Trimmed(QarUnicodeString(std::string_view(line).substr(start, end - start)).Units()));
    rows_.push_back(cells);
}

QarIZebParm_var SheetText::Make(QarDocument& document) const
{
    const QarIContainer_var container = document.Containers().front();
    const QarIZebModelSheet_var sheet = QarStartUps::Find("DTModelSheet")->Instanciate("", container);
    for (const QarListValQarUnicodeString& row : rows_) sheet->PutRow(row, 0);
    const QarISpecObject_var table = QarStartUps::Find("DesignTable")->Instanciate("", container);
    QarIDesignTable_var(table)->SetSheet(sheet);
    QarIParmRestore_var(table)->Restore();
    const QarIZebParm_var parameter =
        QarParmDictionary::GetVolatileFactory()->CreateParm(QarZebContext::DTSheetType, name_.c_str());
    parameter->ValuateObject(sheet);
    return parameter;
}
