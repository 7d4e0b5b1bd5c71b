/*
 * Makes a design table in a document: fills a sheet, appends the table's feature below the root,
 * connects both and activates the relation.
 */
#include "KnownTable.h"

#include "QarIParmRestore.h"
#include "QarStartUps.h"
#include "QarZebSpecKeys.h"

KnownTable::KnownTable(KnownDocument& document, const Rows& rows) : document_(document)
{
    const QarIContainer_var container = document.Get().Containers().front();
    const QarIZebModelSheet_var sheet = QarStartUps::Find("DTModelSheet")->Instanciate("", container);
    // The order is kept, so the row of column names has to be the first.
    for (const std::vector<const char*>& row : rows) {
        QarListValQarUnicodeString cells;
        for (const char* cell : row) cells.Append(cell);
        sheet->PutRow(cells, 0);
    }
    const QarISpecObject_var feature = QarStartUps::Find("DesignTable")->Instanciate("Sizes", container);
    document.Get().GetLiteralsRoot()->Append(feature);
    table_ = feature;
    table_->ConfigurationParameter();
    table_->SetSheet(sheet);
    QarIParmRestore_var(feature)->Restore();
    Relation()->Activate();
}

int KnownTable::Bind() const
{
    // Takes the parameters that the document has now; those added later need another call.
    const QarListValQarBaseUnknown_var parameters = document_.Parameters();
    return table_->AutomaticAssociations(document_.Get().GetLiteralsRoot(), NULL_var, &parameters);
}
