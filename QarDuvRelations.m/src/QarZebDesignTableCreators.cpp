#include "QarErrorScope.h"
#include "QarFiles.h"
#include "QarIDesignTable.h"
#include "QarIJuxActivable.h"
#include "QarIParmRestore.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebParm.h"
#include "QarIZebSheet.h"
#include "QarLinkableNames.h"
#include "QarOleLink.h"
#include "QarZebContext.h"
#include "QarZebCreateSheetError.h"
#include "QarZebRelationFactory.h"
#include "QarZebSpecKeys.h"

#include <cstdio>

// The factory's operations that make design tables and the sheets behind them.

namespace
{
enum SheetKind { ByFile = 0, ExcelFile = 1, TextFile = 2, LotusFile = 3, InModel = 4 };

SheetKind KindOf(const QarUnicodeString& path)
{
    const QarWorkbookKind kind = QarWorkbookKindOf(GetFileExtensionName(path));
    if (kind == QarWorkbookKind::Excel) return ExcelFile;
    return kind == QarWorkbookKind::Lotus ? LotusFile : TextFile;
}

const QarIZebType_var& StartUpOf(SheetKind kind)
{
    if (kind == ExcelFile) return QarZebContext::DTSheetType;
    return kind == LotusFile ? QarZebContext::DTLotusSheetType : QarZebContext::DTTextSheetType;
}
} // namespace

QarIDesignTable_var QarZebRelationFactory::CreateDesignTable(const QarUnicodeString& name,
                                                             const QarUnicodeString& comment,
                                                             const QarUnicodeString& path, int verticalColumns,
                                                             int inModel)
{
    const QarISpecObject_var feature = InstanciateNamed(QarZebContext::DesignTableType, name);
    QarISpecAttrAccess_var(feature)->SetString(QARZEB_SPECKEY_relcomment, comment);
    const QarIDesignTable_var table = feature;
    table->ConfigurationParameter();
    QarIParmRestore_var(feature)->Restore();
    QarIZebRelation_var(feature)->Activate();
    if (inModel) table->SetSheet(CreateSheet("", InModel));
    if (inModel || !path.GetLengthInChar()) return table;

    const QarErrorScope errors(QarErrorScope::HandOn);
    const QarIZebSheet_var sheet = CreateSheet(path, ByFile);
    if (sheet) {
        table->SetSheet(sheet);
        sheet->SetOrientation(verticalColumns);
        if (table->ManageSheetModifications(QarZeb::False) == QarIDesignTable::DTNoError) return table;
    }
    QarDelete(feature);
    return NULL_var;
}

QarIZebSheet_var QarZebRelationFactory::CreateSheet(const QarUnicodeString& path, int wanted)
{
    const QarIContainer_var container = GetImpl(0);
    const auto make = [&](const QarIZebType_var& startUp) {
        return QarISpecObject_var(startUp)->Instanciate("", container);
    };
    if (wanted == InModel) {
        const QarIZebSheet_var sheet = make(QarZebContext::DTModelSheetType);
        QarISpecAttrAccess_var(sheet)->SetInteger(QARZEB_SPECKEY_copymode, 1);
        return sheet;
    }
    QarUnicodeString file;
    QarGetRealPath(path, file);
    if (!file.GetLengthInChar()) {
        if (wanted != ExcelFile && wanted != TextFile && wanted != LotusFile) return NULL_var;
        const QarISpecObject_var feature = make(StartUpOf(static_cast<SheetKind>(wanted)));
        feature->SetUpToDate(1);
        return feature;
    }

    const bool isMissing = FAILED(QarFileAccess(file, 0));
    const QarIZebSheet_var sheet = make(StartUpOf(KindOf(file)));
    if (isMissing && !sheet->CreateSourceFile(file)) {
        QarDelete(sheet);
        return NULL_var;
    }
    if (const QarIZebOleSheet_var workbook = sheet) {
        const QarISpecObject_var link = QarCreateOleLinkedObject(path, container, "QarOleSite", "Literals.feat", 1, 0);
        if (!link) {
            QarDelete(sheet);
            QarZebCreateSheetError(container, QarZebCreateSheetError::NoProgram).Throw();
            return NULL_var;
        }
        workbook->SetOleSource(link);
    } else {
        sheet->SetSourceFilePath(file);
    }
    sheet->SetCopyMode(QarZeb::False);
    QarIParmRestore_var(sheet)->Restore();
    QarISpecObject_var(sheet)->SetUpToDate(1);
    sheet->CompareAndUpdateFileDate();
    return sheet;
}
