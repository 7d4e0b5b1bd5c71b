/*
 * Drives the registered automation server through numbered dispatch calls, as a client without its
 * headers would, and checks the replies and the package on disk. The fixture creates the
 * application once for each test and keeps the drivers for the workbook, its first sheet's cells
 * and one cell as shared state. Open fills them, so it has to precede Cell and Text. One test
 * makes, saves, edits and reopens a workbook, the other provokes errors and compares their
 * messages.
 */
#include "COleDispatchDriver.h"
#include "KnownWorkbook.h"
#include "WorkbookProgram.h"

// Workbooks as a sheet of the engine drives them.
class WorkbookProgram : public KnownWorkbook
{
  protected:
    static constexpr int method = DISPATCH_METHOD, get = DISPATCH_PROPERTYGET;

    WorkbookProgram()
    {
        CLSID id;
        EXPECT_EQ(CLSIDFromProgID(u"Excel.Application", id), S_OK);
        EXPECT_TRUE(application.CreateDispatch(id));
        for (const DISPID option : {1212, 382, 347}) application.SetProperty(option, false);
        Attach(workbooks, application.GetProperty(572));
    }

    static void Attach(COleDispatchDriver& driver, any object)
    {
        // A failed check returns from this helper only: the driver keeps its old object and the
        // test goes on.
        ASSERT_EQ(object->vt, VT_DISPATCH);
        // Detach gives the reference away, so the driver alone releases it.
        driver.AttachDispatch(object.Detach().pdispVal);
    }
    void Open(bool isReadOnly)
    {
        Attach(workbook, workbooks.InvokeHelper(682, method, {name, any::Null(), isReadOnly, any::Null()}));
        COleDispatchDriver sheets, sheet;
        Attach(sheets, workbook.GetProperty(485));
        Attach(sheet, sheets.InvokeHelper(170, get, {short(1)}));
        Attach(cells, sheet.GetProperty(238));
    }
    // Points the one shared driver at another cell. Until the next call, `cell` stays at that
    // place, which the tests use to go on with it.
    COleDispatchDriver& Cell(int row, int column)
    {
        Attach(cell, cells.InvokeHelper(170, get, {row, column}));
        return cell;
    }
    std::string Text(int row, int column)
    {
        QarUnicodeString text;
        EXPECT_EQ(ReadVariant(*Cell(row, column).GetProperty(138), text), S_OK);
        return text.CastToCharPtr();
    }
    // A call that succeeds gives "none", so a missing error shows up as a failed comparison. Other
    // kinds of exceptions pass through.
    template <class Call>
    static std::string ErrorOf(Call call)
    {
        try {
            call();
        } catch (const COleDispatchException& error) {
            return error.GetErrorMessage().CastToCharPtr();
        }
        return "none";
    }

    const QarUnicodeString name = path.c_str();
    // Members are initialized before the constructor's body runs, so the server is registered
    // before its class is looked up. It also outlives the drivers declared below it.
    const QarAutomationServer program = QarRegisterWorkbookProgram();
    COleDispatchDriver application, workbooks, workbook, cells, cell;
};

TEST_F(WorkbookProgram, MakesWritesAndReadsAWorkbook)
{
    const any none;
    COleDispatchDriver sheets, sheet;
    application.SetProperty(993, 1);
    Attach(workbook, workbooks.InvokeHelper(181, method, {none}));
    Attach(sheets, workbook.GetProperty(485));
    sheets.InvokeHelper(181, method, {none, none, 2, none});
    Attach(sheet, sheets.InvokeHelper(170, get, {short(3)}));
    const auto saveAs = [&](const any& format) {
        sheet.InvokeHelper(284, method, {name, format, none, none, false, false, false, none, none});
    };
    EXPECT_NE(ErrorOf([&] { saveAs(56); }).find(".xlsx"), std::string::npos);
    // A refused format must not leave a file behind.
    EXPECT_FALSE(std::filesystem::exists(path));
    saveAs(52);
    EXPECT_NE(Part("[Content_Types].xml").find("macroEnabled"), std::string::npos);
    // Saving again without a format has to replace the macro type that 52 wrote under the same
    // name.
    saveAs(none);
    EXPECT_EQ(Part("[Content_Types].xml").find("macroEnabled"), std::string::npos);
    EXPECT_EQ(Read("A1", 3), "");
    sheets.InvokeHelper(181, method, {none, none, 2'000'000'000, none}); // a mistaken number takes no hours
    EXPECT_EQ(ErrorOf([&] { sheets.InvokeHelper(170, get, {300}); }), "The workbook has no sheet 300.");

    Open(false);
    EXPECT_EQ(workbook.GetProperty(296)->boolVal, VARIANT_FALSE);
    // The format has to come before the value: A1 then keeps "1e3" as typed, while A2, without it,
    // becomes the number 1000.
    Cell(1, 1).SetProperty(193, "@");
    cell.SetProperty(261, "1e3");
    Cell(2, 1).SetProperty(261, "1e3");
    COleDispatchDriver columns;
    Attach(columns, Cell(1, 1).GetProperty(241));
    Attach(columns, columns.GetProperty(246));
    columns.InvokeHelper(237, method);
    workbook.InvokeHelper(283, method);
    workbook.InvokeHelper(277, method, {false, none, none});

    Open(true);
    EXPECT_EQ(workbook.GetProperty(296)->boolVal, VARIANT_TRUE);
    EXPECT_EQ(Text(1, 1), "1e3");
    EXPECT_EQ(Text(2, 1), "1000");
    // Text has just left `cell` at A2.
    EXPECT_EQ(cell.GetProperty(6)->dblVal, 1000);
    EXPECT_EQ(Text(3, 1), "");
}

TEST_F(WorkbookProgram, TellsItsErrors)
{
    EXPECT_NE(ErrorOf([&] { Open(true); }).find("No such file"), std::string::npos);
    Make({{"Data", {{"A1", "<v>1</v>"}}}});
    Open(true);
    COleDispatchDriver sheets;
    Attach(sheets, workbook.GetProperty(485));
    EXPECT_EQ(ErrorOf([&] { sheets.InvokeHelper(170, get, {short(2)}); }), "The workbook has no sheet 2.");
    EXPECT_THROW(sheets.GetProperty(1), COleException);
    EXPECT_EQ(Text(1, 1), "1");
    application.InvokeHelper(302, method);
    // The driver still holds its cell, which outlives the workbook and has to answer with an
    // error.
    EXPECT_EQ(ErrorOf([&] { cell.GetProperty(138); }), "The workbook is closed.");

    // The same cell twice in a row counts as damage.
    Make({{"Data", {{"B1", "<v>1</v>"}, {"B1", "<v>1</v>"}}}});
    EXPECT_NE(ErrorOf([&] { Open(true); }).find("damaged at row 1"), std::string::npos);
}
