/*
 * Makes design tables and the sheets behind them. CreateDesignTable builds the table feature first
 * and then, if there is a path, gets a sheet from CreateSheet, attaches it and lets the table deal
 * with its content. CreateSheet picks the kind of sheet, makes a missing file and ties the two
 * together through Assign; CreateSheetAndFile does so through a factory and creates the file
 * itself. When a tested step fails, the feature made so far is deleted and the caller gets null or
 * an error.
 */
#include "QarErrorScope.h"
#include "QarFiles.h"
#include "QarFolderLock.h"
#include "QarIDesignTable.h"
#include "QarIParmRestore.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarIZebSheet.h"
#include "QarJuxServices.h"
#include "QarLinkableNames.h"
#include "QarOleLink.h"
#include "QarZebContext.h"
#include "QarZebCreateSheetError.h"
#include "QarZebRelationFactory.h"
#include "QarZebScriptScreen.h"
#include "QarZebSheetKind.h"
#include "QarZebSpecKeys.h"

// The factory's operations that make design tables and the sheets behind them.

QarZebSheetKind::Kind QarZebSheetKind::Of(const QarUnicodeString& ending)
{
    const QarWorkbookKind workbook = QarWorkbookKindOf(ending);
    if (workbook == QarWorkbookKind::Excel) return Excel;
    // What is neither Excel nor Lotus is treated as text.
    return workbook == QarWorkbookKind::Lotus ? Lotus : Text;
}

namespace
{
using SheetKind = QarZebSheetKind;

SheetKind::Kind KindOf(const QarUnicodeString& path) { return SheetKind::Of(GetFileExtensionName(path)); }

const QarIZebType_var& StartUpOf(int kind)
{
    if (kind == SheetKind::Excel) return QarZebContext::DTSheetType;
    return kind == SheetKind::Lotus ? QarZebContext::DTLotusSheetType : QarZebContext::DTTextSheetType;
}

// Others may be making it, too.
bool MakeMissingFile(QarIZebSheet& sheet, const QarUnicodeString& path)
{
    const auto isThere = [&] { return SUCCEEDED(QarFileAccess(path, 0)); };
    if (isThere()) return true;
    if (!QarZebMayWriteFile(path)) return false;
    const QarFolderLock folder(path);
    // Looked at again under the lock: the file may have appeared since the first look, and
    // creating it then could overwrite the work of another.
    return isThere() || sheet.CreateSourceFile(path);
}

// False for a workbook that no program reads.
bool Assign(const QarIZebSheet_var& sheet, const QarUnicodeString& path)
{
    const QarIZebOleSheet_var workbook = sheet;
    // A sheet that is no workbook needs only the path and reports success; a workbook needs a link
    // object in its own container.
    if (!workbook) return sheet->SetSourceFilePath(path), true;
    const QarIContainer_var container = QarISpecObject_var(sheet)->GetFeatContainer();
    const QarISpecObject_var link = QarCreateOleLinkedObject(path, container, "QarOleSite", "Literals.feat", 1, 0);
    if (link) workbook->SetOleSource(link);
    return link != NULL_var;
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
    // A sheet in the model takes precedence over a path, and without either the table is returned
    // with no sheet.
    if (inModel) table->SetSheet(CreateSheet("", SheetKind::InModel));
    if (inModel || !path.GetLengthInChar()) return table;

    const QarErrorScope errors(QarErrorScope::HandOn);
    const QarIZebSheet_var sheet = CreateSheet(path, SheetKind::ByFile);
    try {
        if (sheet) {
            table->SetSheet(sheet);
            sheet->SetOrientation(verticalColumns);
            if (table->ManageSheetModifications(QarZeb::False) == QarIDesignTable::DTNoError) return table;
        }
    } catch (...) { // the user has stopped it
        // Deleted before the error goes on, so no half-made table stays behind.
        QarDelete(feature);
        throw;
    }
    QarDelete(feature);
    return NULL_var;
}

QarIZebSheet_var QarZebRelationFactory::CreateSheet(const QarUnicodeString& path, int wanted)
{
    const QarIContainer_var container = GetContainer();
    const auto make = [&](const QarIZebType_var& startUp) {
        return QarISpecObject_var(startUp)->Instanciate("", container);
    };
    if (wanted == SheetKind::InModel) {
        const QarIZebSheet_var sheet = make(QarZebContext::DTModelSheetType);
        QarISpecAttrAccess_var(sheet)->SetInteger(QARZEB_SPECKEY_copymode, 1);
        return sheet;
    }
    QarUnicodeString file;
    QarGetRealPath(path, file);
    if (!file.GetLengthInChar()) {
        // ByFile needs a path to tell the kind, so without one it gives null; the three named
        // kinds give a sheet with no source.
        if (wanted != SheetKind::Excel && wanted != SheetKind::Text && wanted != SheetKind::Lotus) return NULL_var;
        const QarISpecObject_var feature = make(StartUpOf(wanted));
        feature->SetUpToDate(1);
        return feature;
    }

    // With a path the ending decides and wanted is no longer looked at: asking for Text with a
    // file that has an Excel ending gives an Excel sheet.
    const QarIZebSheet_var sheet = make(StartUpOf(KindOf(file)));
    if (!MakeMissingFile(*sheet, file)) {
        QarDelete(sheet);
        return NULL_var;
    }
    QarZebTrustFile(sheet, file);
    if (!Assign(sheet, file)) {
        QarDelete(sheet);
        // The sheet is deleted first, because Throw may not return.
        QarZebCreateSheetError(container, QarZebCreateSheetError::NoProgram).Throw();
        return NULL_var;
    }
    sheet->SetCopyMode(QarZeb::False);
    QarIParmRestore_var(sheet)->Restore();
    QarISpecObject_var(sheet)->SetUpToDate(1);
    sheet->CompareAndUpdateFileDate();
    return sheet;
}

QarIZebSheet_var QarJuxServices::CreateSheetAndFile(const QarIZebParmFactory_var& factory, const QarUnicodeString& path)
{
    // The empty path asks for a bare sheet of the kind that the ending calls for. The file is then
    // created before Assign, so that a link has something to point to.
    const QarIZebSheet_var sheet = factory ? factory->CreateSheet("", KindOf(path)) : QarIZebSheet_var();
    if (sheet && sheet->CreateSourceFile(path) && Assign(sheet, path)) return sheet;
    QarDelete(sheet);
    return NULL_var;
}
