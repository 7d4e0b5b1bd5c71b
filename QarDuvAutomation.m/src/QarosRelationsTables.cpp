#include "QarCheckNameIsFree.h"
#include "QarFailFor.h"
#include "QarIDesignTable.h"
#include "QarIZebSheet.h"
#include "QarJournalCall.h"
#include "QarStatusOf.h"
#include "QarStoredPlace.h"
#include "QarZebParmServices.h"
#include "QarZebSheet.h"
#include "QarosRelationsImpl.h"

// The collection's operations that make design tables.

struct QarosRelationsImpl::TableDefinition {
    BSTR name, comment;
    QarUnicodeString path;
    bool keepsCopy, hasVerticalColumns;
};

QarIDesignTable_var QarosRelationsImpl::MakeTable(const TableDefinition& definition)
{
    const QarIZebRelationFactory_var factory = Factory();
    QarUnicodeString name, comment;
    if (!factory || FAILED(name.BuildFromBSTR(definition.name)) || FAILED(comment.BuildFromBSTR(definition.comment)))
        return NULL_var;
    const bool hasSheet = definition.path.GetLengthInChar(); // the factory would make a table without one
    const QarUnicodeString path =
        QarStoredPlace::FindNamed(definition.path, QarZebParmServices::GetDocument(publisher_));
    const QarIDesignTable_var table =
        hasSheet ? factory->CreateDesignTable(name, comment, path, definition.hasVerticalColumns, 0) : NULL_var;
    if (!table) {
        QarFailFor(E_FAIL, QarZebSheet::WhyNoSheet(definition.path));
        return NULL_var;
    }
    table->Sheet()->SetCopyMode(definition.keepsCopy ? QarZeb::True : QarZeb::False);
    QarTellIfNameIsTaken(name, Root());
    Append(table, name);
    return table;
}

HRESULT QarosRelationsImpl::CreateDesignTable(BSTR name, BSTR comment, const short& copyMode, BSTR path,
                                              QarosDesignTable*& table)
{
    return QarStatusOf(table, [&] {
        const bool keepsCopy = copyMode != 0;
        QarJournalCall call(QarosRelations::ClassName(), this, "CreateDesignTable", name, comment, keepsCopy, path);
        return call.Return(MakeTable({name, comment, QarUnicodeString(QarUnitsOf(path)), keepsCopy, true}), table);
    });
}

HRESULT QarosRelationsImpl::CreateHorizontalDesignTable(BSTR name, BSTR comment, short copyMode, BSTR path,
                                                        QarosDesignTable*& table)
{
    return QarStatusOf(table, [&] {
        const bool keepsCopy = copyMode != 0;
        QarJournalCall call(QarosRelations::ClassName(), this, "CreateHorizontalDesignTable", name, comment, keepsCopy,
                            path);
        return call.Return(MakeTable({name, comment, QarUnicodeString(QarUnitsOf(path)), keepsCopy, false}), table);
    });
}
