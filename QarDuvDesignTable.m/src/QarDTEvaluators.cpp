#include "QarDTEvaluators.h"

#include "QarIContainer.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarISpecObject.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebNaming.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationSet.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarNameForms.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebOperatorUnits.h"
#include "QarZebRelationFactory.h"
#include "QarZebSheetCall.h"
#include "QarZebSheetColumns.h"

#include <limits>

// How the functions on sheets find their table, and those that read one cell.

QarUnicodeString QarZebSheetCallText(const QarString& key, std::initializer_list<QarUnicodeString> parameters)
{
    return QarGetNlsString("QarRixDTEvaluators", key, parameters);
}

void QarZebSheetCallWarning(const char* key, const QarUnicodeString& parameter, const QarUnicodeString& title)
{
    QarShowWarning(QarZebSheetCallText(key, {parameter}), title, "Warning");
}

// The table

QarIDesignTable_var QarZebSheetCall::Table(int warn) const
{
    const QarZebArguments given(arguments);
    const QarIZebParm_var first = given.Parameter(1);
    if (first && first->Type() == QarParmDictionary::StringType) return GetDesignTable(given.Text(1), context, warn);
    const QarISpecObject_var sheet = QarIZebSheet_var(given.Object(1));
    return sheet ? sheet->GetFather() : QarISpecObject_var();
}

QarUnicodeString QarZebSheetCall::RelationName() const
{
    const QarIZebNaming_var relation = context->Relation();
    return relation ? relation->Name() : QarUnicodeString();
}

QarIZebParm_var QarZebSheetCall::WithUnit(int position) const
{
    const QarIZebParm_var value = QarZebArguments(arguments).Parameter(position);
    QarZebFindUnit(value, context);
    return QarZebExprServices::CopyOf(value, QarParmDictionary::GetVolatileFactory());
}

QarIZebType_var QarZebSheetCall::TypeOfColumn(int column) const
{
    const QarIDesignTable_var table = Table(0);
    return table ? table->ColumnSupposedType(column) : QarIZebType_var();
}

const QarZebSheetValues* QarZebSheetCall::CellsIn(int column) const
{
    const QarIDesignTable_var table = Table(0);
    return table ? QarCast<QarZebDesignTable>(table->GetImpl())->ValuesOf(column) : nullptr;
}

bool QarZebSheetCall::HasUnitOf(const QarIZebType_var& type, int position) const
{
    const QarIZebMKS_var value = QarZebArguments(arguments).Parameter(position);
    return !type || !value || QarZebCheckUnit(value, type->MKS(), QarZebUnitAdvice::Counting, context);
}

bool QarZebSheetCall::HasUnitOfColumn(int column, int position, bool hasOrder) const
{
    const QarZebSheetValues* cells = CellsIn(column);
    return !cells || (cells->MayBeCodes() && !hasOrder) || HasUnitOf(cells->quantity, position);
}

namespace
{
// Those that the container knows.
const QarListValQarBaseUnknown_var& TablesOf(const QarIContainer_var& container)
{
    const QarIZebRelationFactory_var factory = container;
    return *QarCast<QarZebRelationFactory>(factory->GetImpl())->GetListOfDesignTables();
}

// The first one of that name.
QarIDesignTable_var Find(const QarUnicodeString& name, const QarListValQarBaseUnknown_var& tables, bool tellsOfOthers)
{
    return QarFindInForms(name, [&](QarNameForm form) {
        QarIDesignTable_var found;
        for (const QarIZebNaming_var table : tables) {
            if (!table || !QarIsSameName(table->Name(), name, form)) continue;
            if (!found) {
                found = table;
                continue;
            }
            if (tellsOfOthers) QarZebSheetCallWarning("DuplicateDT", name, QarZebSheetCallText("DuplicateDTHd"));
            break;
        }
        return found;
    });
}

QarListValQarBaseUnknown_var TablesBeside(const QarISpecObject_var& relation)
{
    QarListValQarISpecObject_var features;
    const QarIZebRelationSet_var set = relation->GetFather();
    if (const QarIParmPublisher_var publisher = set)
        publisher->GetDirectChildren(QarIDesignTable::ClassName(), features);
    QarListValQarBaseUnknown_var tables;
    for (const QarISpecObject_var& feature : features) tables.Append(feature);
    return tables;
}
} // namespace

QarIDesignTable_var GetDesignTable(const QarUnicodeString& name, const QarZebEvalContext* context, int warn)
{
    const QarISpecObject_var relation = context ? context->Relation() : QarIZebRelation_var();
    const QarIContainer_var container = relation ? relation->GetFeatContainer() : QarIContainer_var();
    if (!container) return NULL_var;
    if (const QarIDesignTable_var known = Find(name, TablesOf(container), true)) return known;
    const QarIDesignTable_var table = Find(name, TablesBeside(relation), warn);
    const QarIZebSheet_var sheet = table ? table->Sheet() : QarIZebSheet_var();
    if (sheet && !sheet->Rows() && !sheet->Columns()) QarIParmRestore_var(table)->Restore();
    if (!table && warn) QarZebSheetCallWarning("NoDT", name, QarZebSheetCallText("NoDTHd"));
    return table;
}

// Cells

// The names stand above the first configuration. 0 for a number without row.
static int RowOf(int configuration) { return configuration < std::numeric_limits<int>::max() ? configuration + 1 : 0; }

void GetCellNumericalEv(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                        const QarZebEvalContext* context)
{
    const QarZebSheetCall call{"CellAsReal", arguments, result, context};
    call.Answer(3, [](const QarZebDesignTable& table, const QarZebArguments& given) {
        return table.CellAsDouble(RowOf(given.Integer(2)), given.Integer(3));
    });
}

static QarUnicodeString TextOfCell(const QarZebDesignTable& table, const QarZebArguments& given)
{
    return table.CellWithColumnType(RowOf(given.Integer(2)), given.Integer(3));
}

void GetCellBooleanEv(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                      const QarZebEvalContext* context)
{
    const QarZebSheetCall call{"CellAsBoolean", arguments, result, context};
    call.Answer(3, [](const QarZebDesignTable& table, const QarZebArguments& given) {
        return QarZeb::Boolean(TextOfCell(table, given) == "true");
    });
}

void GetCellStringEv(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                     const QarZebEvalContext* context)
{
    QarZebSheetCall{"CellAsString", arguments, result, context}.Answer(3, &TextOfCell);
}
