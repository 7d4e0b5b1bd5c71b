/*
 * Times sheets at three jobs: reading a tab-separated text file, taking rows one by one, and
 * giving out and taking back their cells as one text. BenchSheet supplies a document and a file in
 * the temporary directory and removes both at its end; Make creates a sheet of the chosen kind
 * from that path. The first two benchmarks make and remove a sheet in each iteration, so that
 * counts in their times, while the third keeps one sheet throughout.
 */
#include "QarDocumentServices.h"
#include "QarIInstance.h"
#include "QarIValue.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSheet.h"
#include "QarParmDictionary.h"
#include "StartEngine.h"
#include "TimeOfEach.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

// Sheets of 1,000 and 10,000 rows with 50 columns. The time of a cell that is read, and of a row that is added, stays
// the same.
namespace
{
constexpr int columns = 50;

class BenchSheet
{
  public:
    explicit BenchSheet(int rows, int kind) : kind_(kind)
    {
        StartEngine();
        document_->EnableUndo(0);
        // Closed when the constructor ends, so the rows are written out before Make can hand the
        // path on.
        std::ofstream file(path_);
        // Row 0 holds headers, the later ones numbers below 997.3. Column 2 has Column 2.6 in row
        // 0 and 3.3 in row 1, from (7 + 26) % 9973 / 10. With no rows, the file stays empty.
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column)
                file << (row ? "" : "Column ") << (row * 7 + column * 13) % 9973 / 10.0
                     << (column + 1 < columns ? '\t' : '\n');
    }
    ~BenchSheet()
    {
        QarDocumentServices::Remove(document_);
        std::filesystem::remove(path_);
    }
    QarIZebSheet_var Make() const
    {
        const QarIZebRelationFactory_var factory = document_->Containers().front();
        return factory->CreateSheet(path_.c_str(), kind_);
    }

  private:
    const int kind_;
    // The process number keeps two running programs apart. Within one, two living BenchSheets
    // would share the file, so they have to follow one another.
    const std::string path_ = std::filesystem::temp_directory_path() / ("sheet" + std::to_string(getpid()) + ".txt");
    QarDocument* document_ = QarDocumentServices::New("QarPart");
};

void ReadTextSheet(benchmark::State& state)
{
    constexpr int text = 2;
    const int rows = static_cast<int>(state.range(0));
    const BenchSheet bench(rows, text);
    for (auto _ : state) {
        const QarIZebSheet_var sheet = bench.Make();
        sheet->UpdateLocalCopy(0, 0);
        // The header line counts as a row here: the file has this many lines with it.
        if (sheet->Rows() != rows || sheet->Columns() != columns) state.SkipWithError("not all was read");
        LifeCycleObject_var(sheet)->remove(0);
    }
    ShowTimeOfEach(state, static_cast<double>(rows) * columns * static_cast<double>(state.iterations()));
}
BENCHMARK(ReadTextSheet)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void AddRowsToModelSheet(benchmark::State& state)
{
    constexpr int inModel = 4;
    const int rows = static_cast<int>(state.range(0));
    const BenchSheet bench(0, inModel);
    QarListValQarUnicodeString cells;
    for (int column = 0; column < columns; ++column) cells.Append("12.5");
    for (auto _ : state) {
        const QarIZebModelSheet_var sheet = bench.Make();
        for (int row = 0; row < rows; ++row) sheet->PutRow(cells, 0);
        LifeCycleObject_var(sheet)->remove(0);
    }
    ShowTimeOfEach(state);
}
BENCHMARK(AddRowsToModelSheet)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

// The cells that the document has, as one text that is read and written back.
void ExchangeSheetCopy(benchmark::State& state)
{
    constexpr int text = 2;
    const int rows = static_cast<int>(state.range(0));
    const BenchSheet bench(rows, text);
    const QarIZebSheet_var sheet = bench.Make();
    const QarIInstance_var object = sheet;
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    sheet->UpdateLocalCopy(0, 0);
    sheet->SetCopyMode(QarZeb::True);
    // Differs from the cells that were read, so that writing those back changes the sheet again,
    // and an iteration ends with what it began with.
    const QarIValue_var other = values->CreateString("", "Column\t");
    for (auto _ : state) {
        const QarIValue_var cells = QarTake(object->GetValue("SheetCopy"));
        if (FAILED(object->SetValue("SheetCopy", other)) || FAILED(object->SetValue("SheetCopy", cells)))
            state.SkipWithError("not written");
    }
    ShowTimeOfEach(state, static_cast<double>(rows) * columns * static_cast<double>(state.iterations()));
}
BENCHMARK(ExchangeSheetCopy)->Arg(20)->Arg(2000)->Unit(benchmark::kMillisecond);
} // namespace
