/*
 * Times the reading of a workbook through automation calls, and the saving of one after a single
 * change. LargeWorkbook writes a file of the wanted size and removes it at its end, so it has to
 * outlive whatever works on its path. ReadWorkbook goes down from the application to one cell
 * after another by numbered calls, while SaveWorkbook uses a WorkbookFile directly.
 */
#include "COleDispatchDriver.h"
#include "TimeOfEach.h"
#include "WorkbookFile.h"
#include "WorkbookProgram.h"

#include <filesystem>
#include <unistd.h>

// Workbooks with 1,000 and 10,000 rows of 50 columns, read cell by cell as a sheet does it, and saved after one of them
// was written. The time of each cell stays the same.
namespace
{
constexpr int columns = 50;

// A tenth of the cells are texts, another tenth formulas.
class LargeWorkbook
{
  public:
    explicit LargeWorkbook(int rows)
    {
        WorkbookFile workbook(1);
        for (int row = 1; row <= rows; ++row) {
            for (int column = 1; column <= columns; ++column) {
                const CellPlace place{row, column};
                // Columns 1, 11, 21, 31 and 41 hold their own place as text. Columns 2, 12, 22, 32
                // and 42 refer to column 4 of their row, which is a number, such as 4.3 in row 3;
                // in row 1 they are numbers themselves.
                if (column % 10 == 1)
                    workbook.SetValue(1, place, place.Text().c_str());
                else if (column % 10 == 2 && row > 1)
                    workbook.SetFormula(1, place, CellPlace{row, 4}.Text().c_str());
                else
                    workbook.SetValue(1, place, row * 0.1 + column);
            }
        }
        workbook.SaveAs(path, false);
    }
    LargeWorkbook(const LargeWorkbook&) = delete;
    ~LargeWorkbook() { std::filesystem::remove(path); }

    const std::string path = std::filesystem::temp_directory_path() / ("bench" + std::to_string(getpid()) + ".xlsx");
};

// The object has to hold a dispatch pointer, as that member is read unchecked. Detach gives it up,
// so that the driver gets the reference and the end of object doesn't release it.
void Attach(COleDispatchDriver& driver, any object) { driver.AttachDispatch(object.Detach().pdispVal); }

void ReadWorkbook(benchmark::State& state)
{
    const int rows = static_cast<int>(state.range(0));
    const LargeWorkbook large(rows);
    const QarAutomationServer program = QarRegisterWorkbookProgram();
    for (auto _ : state) {
        // Made anew in each iteration, so creating the application and opening the file count too,
        // spread over the cells. They end in reverse order, cell first and application last.
        COleDispatchDriver application, workbooks, workbook, sheets, sheet, cells, cell;
        application.CreateDispatch(program.Id());
        Attach(workbooks, application.GetProperty(572));
        Attach(workbook, workbooks.InvokeHelper(682, DISPATCH_METHOD, {large.path.c_str(), any::Null(), true}));
        Attach(sheets, workbook.GetProperty(485));
        Attach(sheet, sheets.InvokeHelper(170, DISPATCH_PROPERTYGET, {1}));
        Attach(cells, sheet.GetProperty(238));
        for (int row = 1; row <= rows; ++row) {
            for (int column = 1; column <= columns; ++column) {
                Attach(cell, cells.InvokeHelper(170, DISPATCH_PROPERTYGET, {row, column}));
                if (column % 10 != 2) benchmark::DoNotOptimize(cell.GetProperty(138)); // formulas have no results here
            }
        }
    }
    ShowTimeOfEach(state, static_cast<double>(state.iterations()) * rows * columns);
}
BENCHMARK(ReadWorkbook)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void SaveWorkbook(benchmark::State& state)
{
    const LargeWorkbook large(static_cast<int>(state.range(0)));
    WorkbookFile workbook(large.path, false);
    int value = 0;
    for (auto _ : state) {
        // Another number each time, so that there is a change to save.
        workbook.SetValue(1, {2, 4}, ++value);
        workbook.Save();
    }
    ShowTimeOfEach(state, static_cast<double>(state.iterations() * state.range(0)) * columns);
}
BENCHMARK(SaveWorkbook)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
} // namespace
