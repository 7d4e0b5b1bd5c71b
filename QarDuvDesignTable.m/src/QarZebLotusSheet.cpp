/*
 * Reads, writes and creates Lotus 1-2-3 workbooks by driving the program through OLE automation.
 * InitSource starts it and attaches the application, document and sheet, which the cell methods
 * then use until UnInitSource or the destructor quits it. Failures of the automation calls arrive
 * as CException and are mostly turned into False or an empty text.
 */
#include "QarZebLotusSheet.h"

#include "QarAutomationServer.h"
#include "QarEnvironment.h"
#include "QarFileId.h"
#include "QarLinkableNames.h"
#include "QarOleLink.h"
#include "QarZebOleServices.h"

QAR_EXTENSION(QarZebLotusSheet, "DTLotusSheet");

// Members of the program's objects.
namespace Lotus
{
// The calls use these numbers directly, without looking up names, so they have to match the
// program's own.
enum Member : DISPID {
    ApplicationOfDocument = 0x1009200,
    OpenWorkbook = 0x1001501,
    QuitApplication = 0x1006103,
    Worksheets = 0x1007C27,
    WorksheetAt = 0x100AD02,
    InsertWorksheets = 0x1140501,
    SaveDocument = 0x1007D03,
    SaveDocumentAs = 0x1007D04,
    CloseDocument = 0x100A900,
    BeforeCells = 0x1181707,
    Cells = 0x118170D,
    CellBeyond = 0x1301D01,
    CellBefore = 0x1301D00,
    CellText = 0x1181410,
    CellContent = 0x118140F
};
}

namespace
{
// False also when the program isn't registered on this computer.
bool MakeDocument(COleDispatchDriver& driver)
{
    CLSID program;
    return SUCCEEDED(CLSIDFromProgID(u"Lotus123.Workbook.98", program)) && driver.CreateDispatch(program);
}

void Close(const COleDispatchDriver& document, bool isSaved)
{
    document.InvokeHelper(Lotus::CloseDocument, DISPATCH_METHOD, {isSaved});
}

// As the system's code page has it.
QarUnicodeString Narrowed(const QarUnicodeString& text) { return text.CastToCharPtr(); }
} // namespace

// Quits here too, so that no program is left running if UnInitSource was not called.
QarZebLotusSheet::~QarZebLotusSheet() { QuitProgram(); }

bool QarZebLotusSheet::IsOwnKind(const QarUnicodeString& path) const
{
    return QarWorkbookKindOf(GetFileExtensionName(path)) == QarWorkbookKind::Lotus;
}

// The workbook

QarZeb::Boolean QarZebLotusSheet::InitSource(unsigned char)
{
    // Ends an earlier session first, so that a repeated call doesn't lose hold of a running
    // program. The same call below releases what a failed start has attached.
    QuitProgram();
    if (!HasReadableSource()) return QarZeb::False;
    DeactivateCallback();
    try {
        isOpen_ = OpenWorksheet(Narrowed(QarFileId::RealPath(GetSourceFilePath())));
    } catch (const CException&) {
    }
    if (isOpen_) return QarZeb::True;
    QuitProgram();
    return QarZeb::False;
}

// A new document is made only to get at its application, which then opens the file. The empty one
// is closed, unsaved, whether or not that worked.
bool QarZebLotusSheet::OpenWorksheet(const QarUnicodeString& path)
{
    COleDispatchDriver empty; // only leads to the program
    if (!MakeDocument(empty) || !AttachObject(application_, empty.GetProperty(Lotus::ApplicationOfDocument)))
        return false;
    const bool isThere = AttachObject(
        document_, application_.InvokeHelper(Lotus::OpenWorkbook, DISPATCH_METHOD,
                                             {path, "", "1-2-3 Workbook (123;WK*)", "", false, true, true}));
    Close(empty, false);
    return isThere && AttachObject(sheets_, document_.GetProperty(Lotus::Worksheets)) &&
           AttachObject(sheet_, sheets_.InvokeHelper(Lotus::WorksheetAt, DISPATCH_METHOD, {GetSheetIndex() - 1}));
}

void QarZebLotusSheet::UnInitSource()
{
    Restore();
    // Has to be asked before QuitProgram, which clears isOpen_. The pause is needed only if a
    // program was running.
    if (!isOpen_) return;
    QuitProgram();
    QarSleep(500);
}

// Can be called in any state, also when nothing or only a part is attached. Changes that weren't
// saved before are dropped.
void QarZebLotusSheet::QuitProgram()
{
    isOpen_ = false;
    try {
        if (document_.GetDispatch()) Close(document_, false);
        if (application_.GetDispatch()) application_.InvokeHelper(Lotus::QuitApplication, DISPATCH_METHOD, {true});
    } catch (const CException&) {
        // It is gone already.
    }
    // Stands after the try block, so the drivers are released even if the program no longer
    // answers. The innermost object goes first.
    for (COleDispatchDriver* driver : {&sheet_, &sheets_, &document_, &application_}) driver->ReleaseDispatch();
}

// Saves under the present name and closes the document. Releasing it keeps QuitProgram from
// closing it again; after a failure it stays attached and is closed there unsaved.
bool QarZebLotusSheet::SaveSource()
{
    try {
        document_.InvokeHelper(Lotus::SaveDocument, DISPATCH_METHOD);
        Close(document_, true);
        document_.ReleaseDispatch();
        return true;
    } catch (const CException&) {
        return false;
    }
}

// Makes a workbook that has the sheet to be used, in a document of its own and without touching
// the attached one.
QarZeb::Boolean QarZebLotusSheet::CreateSourceFile(const QarUnicodeString& path)
{
    COleDispatchDriver document, application;
    if (!IsOwnKind(path) || !MakeDocument(document)) return QarZeb::False;
    try {
        // The new workbook's own sheet counts as one: for sheet 3, two more are inserted.
        const int more = GetSheetIndex() - 1;
        COleDispatchDriver inserted;
        if (more > 0 && !AttachObject(inserted, document.InvokeHelper(Lotus::InsertWorksheets, DISPATCH_METHOD,
                                                                      {"$After", more, short{1}}))) {
            Close(document, false);
            return QarZeb::False;
        }
        document.InvokeHelper(Lotus::SaveDocumentAs, DISPATCH_METHOD,
                              {Narrowed(path), "", "Lotus 1-2-3 9 Workbook (123)", false, "", false});
        AttachObject(application, document.GetProperty(Lotus::ApplicationOfDocument)); // outlives the document
        Close(document, false);
    } catch (const CException&) {
        return QarZeb::False;
    }
    // The file may appear only some time after the call, so success depends on finding it.
    QarSleep(1500);
    return WaitForFile(path) ? QarZeb::True : QarZeb::False;
}

// Cells

void QarZebLotusSheet::ReachCell(int line, int cell, COleDispatchDriver& result) const
{
    COleDispatchDriver cells, beyond;
    sheet_.InvokeHelper(Lotus::BeforeCells, DISPATCH_METHOD);
    AttachObject(cells, sheet_.InvokeHelper(Lotus::Cells, DISPATCH_METHOD));
    AttachObject(beyond, cells.InvokeHelper(Lotus::CellBeyond, DISPATCH_METHOD, {line + 1, cell + 1, 0}));
    AttachObject(result, beyond.InvokeHelper(Lotus::CellBefore, DISPATCH_METHOD, {line - 1, cell - 1, 0}));
}

// A failed call gives an empty text, just as an empty cell does.
QarUnicodeString QarZebLotusSheet::SourceCell(int line, int cell)
{
    QarUnicodeString text;
    try {
        COleDispatchDriver driver;
        ReachCell(line, cell, driver);
        ReadVariant(*driver.GetProperty(Lotus::CellText), text);
    } catch (const CException&) {
        return {};
    }
    return Narrowed(text);
}

// The type isn't used: the value goes to the program as text, whatever the parameter is.
bool QarZebLotusSheet::WriteSourceCell(int line, int cell, const QarUnicodeString& value, const QarIZebType_var&)
{
    try {
        COleDispatchDriver driver;
        ReachCell(line, cell, driver);
        driver.SetProperty(Lotus::CellContent, value);
        return true;
    } catch (const CException&) {
        return false;
    }
}
