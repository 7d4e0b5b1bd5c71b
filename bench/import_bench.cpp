#include "DocumentCommands.h"
#include "Quietly.h"
#include "TimeOfEach.h"
#include "WorkbookFile.h"
#include "WorkbookProgram.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <numeric>
#include <random>
#include <unistd.h>

// Files of 1,000 and 10,000 rows, as a user imports them. Each row but one is computed from another: a running total
// from the row before, others from the next one or any. Then the same names once more, with other formulas or with
// none. The time of a row stays the same.
namespace
{
enum Order { FromFormer, FromNext, FromAny };

class ImportedFile
{
  public:
    // The step is what each row adds to another; without one, it has a value only.
    ImportedFile(const std::string& name, int rows, Order order, const std::string& step)
        : path_(std::filesystem::temp_directory_path() / (std::to_string(getpid()) + name))
    {
        std::vector<int> totals(rows);
        std::iota(totals.begin(), totals.end(), 0);
        if (order == FromNext) std::ranges::reverse(totals);
        if (order == FromAny) std::ranges::shuffle(totals, std::mt19937(1));
        cells_ = {{"Half", "1mm", "Unit/2"}, {"Unit", "1mm", "3*1mm"}}; // the first one waits while others are made
        for (const int total : totals) {
            const bool isComputed = total && !step.empty();
            cells_.push_back({NameOf(total), "1mm", isComputed ? NameOf(total - 1) + " + " + step : ""});
        }
        if (path_.extension() == ".txt")
            WriteText();
        else
            WriteWorkbook();
    }
    ImportedFile(const ImportedFile&) = delete;
    ~ImportedFile() { std::filesystem::remove(path_); }

    void Import(DocumentCommands& document) const { document.Run(("import " + path_.string()).c_str()); }

  private:
    static std::string NameOf(int total) { return "Total" + std::to_string(total); }
    void WriteText() const
    {
        std::ofstream out(path_);
        for (const auto& [name, value, formula] : cells_) out << name << '\t' << value << '\t' << formula << '\n';
    }
    void WriteWorkbook() const
    {
        WorkbookFile workbook(1);
        for (int row = 1; row <= static_cast<int>(cells_.size()); ++row)
            for (int column = 1; column <= 3; ++column)
                workbook.SetValue(1, {row, column}, cells_[row - 1][column - 1].c_str());
        workbook.SaveAs(path_, false);
    }

    const std::filesystem::path path_;
    std::vector<std::array<std::string, 3>> cells_;
};

void ImportNew(benchmark::State& state, const char* name)
{
    const Quietly quietly;
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
    const ImportedFile file(name, static_cast<int>(state.range(0)), static_cast<Order>(state.range(1)), "1mm");
    for (auto _ : state) {
        DocumentCommands document("");
        file.Import(document);
    }
    ShowTimeOfEach(state);
}
BENCHMARK_CAPTURE(ImportNew, Text, "new.txt")
    ->ArgsProduct({{1000, 10000}, {FromFormer, FromNext, FromAny}})
    ->ArgNames({"", "order"})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ImportNew, Workbook, "new.xlsx")
    ->ArgsProduct({{1000, 10000}, {FromFormer}})
    ->ArgNames({"", "order"})
    ->Unit(benchmark::kMillisecond);

void ImportAgain(benchmark::State& state, const char* step)
{
    const Quietly quietly;
    const int rows = static_cast<int>(state.range(0));
    const auto order = static_cast<Order>(state.range(1));
    const ImportedFile first("first.txt", rows, order, "1mm"), second("second.txt", rows, order, step);
    for (auto _ : state) {
        state.PauseTiming();
        {
            DocumentCommands document("");
            first.Import(document);
            state.ResumeTiming();
            second.Import(document);
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
    ShowTimeOfEach(state);
}
BENCHMARK_CAPTURE(ImportAgain, OtherFormulas, "2mm")
    ->ArgsProduct({{1000, 10000}, {FromFormer, FromNext, FromAny}})
    ->ArgNames({"", "order"})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ImportAgain, Values, "")
    ->ArgsProduct({{1000, 10000}, {FromFormer, FromNext, FromAny}})
    ->ArgNames({"", "order"})
    ->Unit(benchmark::kMillisecond);
} // namespace
