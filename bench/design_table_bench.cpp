/*
 * Measures design tables whose columns are bound to length parameters of a document. Scene builds
 * the document, its parameters and the table's file, and cleans them up; the benchmarks make a
 * table from it, bind it, and then time one operation such as choosing a row or appending one. Day
 * strings the operations of a working session together, and WorkWithTable times each of its steps
 * separately. A benchmark stops with an error when an operation doesn't give what is expected, so
 * that a fast failure isn't taken for a fast result.
 */
#include "QarDTEvaluators.h"
#include "QarDocumentServices.h"
#include "QarIDesignTable.h"
#include "QarIParmPublisher.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSheet.h"
#include "QarParmDictionary.h"
#include "QarZebDesignTable.h"
#include "QarZebEvalContextSimple.h"
#include "StartEngine.h"
#include "TimeOfEach.h"
#include "WorkbookProgram.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <string>
#include <unistd.h>

// Design tables on files of 1,000 and 10,000 rows, as text and as workbook, and of as many columns. What reads or
// writes the file grows with it, and what gives all parameters their values with the columns; nothing grows faster.
namespace
{
// The second range of a benchmark is an index into this: 0 for text, 1 for workbook.
constexpr const char* endings[] = {".txt", ".xlsx"};

struct Size {
    int rows, columns;
};
// The number of columns where only the rows vary. Bind must report just as many associations.
constexpr int few = 50;

// Parameters, column headings and the later calls that bind or unbind a column all take the name
// from here; automatic association depends on their agreement.
std::string NameOf(int column) { return "Width" + std::to_string(column); }

// A document with a parameter for each column, and the file.
class Scene
{
  public:
    // The process number in the file name keeps runs side by side from using the same file.
    Scene(const Size& size, const char* ending)
        : size_(size),
          file_(std::filesystem::temp_directory_path() / ("table" + std::to_string(getpid()) + ending)),
          document_(QarDocumentServices::New("QarPart"))
    {
        StartEngine();
        // No undo while the scene is built. Day turns it on afterwards for its steps.
        document_->EnableUndo(0);
        // Counts from 1, as the list does: parameters_[column] is the parameter appended in the
        // line before.
        for (int column = 1; column <= size.columns; ++column) {
            parameters_.Append(Parameters()->CreateLength(NameOf(column).c_str(), 0.001));
            document_->GetLiteralsRoot()->Append(parameters_[column]);
        }
        // Needs document_, whose factory makes the sheet that writes a workbook.
        WriteFile();
    }
    // With as many rows as the first range tells, in the kind of file that the second one does.
    explicit Scene(benchmark::State& state) : Scene({static_cast<int>(state.range(0)), few}, endings[state.range(1)])
    {
        state.SetLabel(endings[state.range(1)]);
    }
    // A copy would remove the same document and files a second time.
    Scene(const Scene&) = delete;
    // The stored file exists only after Save; removing a path that doesn't exist is no error for
    // std::filesystem::remove.
    ~Scene()
    {
        QarDocumentServices::Remove(document_);
        std::filesystem::remove(file_);
        std::filesystem::remove(stored_);
    }

    // Callers test the result for null before they bind it.
    QarIDesignTable_var MakeTable()
    {
        const QarIDesignTable_var table = Relations()->CreateDesignTable("", "", file_.c_str(), 1, 0);
        document_->GetLiteralsRoot()->Append(table);
        return table;
    }
    // Gives the number of associations made, which callers compare with the number of columns.
    int Bind(const QarIDesignTable_var& table)
    {
        return table->AutomaticAssociations(document_->GetLiteralsRoot(), NULL_var, &parameters_);
    }
    // For a new parameter.
    bool AddColumn(const QarIDesignTable_var& table)
    {
        // No heading in the file has this name, so the table has to gain a column. The parameter
        // doesn't go into parameters_, which keeps matching the columns of the file.
        const QarIZebParm_var parameter = Parameters()->CreateLength("Height", 0.002);
        document_->GetLiteralsRoot()->Append(parameter);
        // The method belongs to the implementation class, not to the interface, hence the way
        // through GetImpl.
        return SUCCEEDED(QarCast<QarZebDesignTable>(table->GetImpl())
                             ->AddColumnForParameter(parameter, document_->GetLiteralsRoot()));
    }

    QarDocument& Document() const { return *document_; }
    QarIZebParm_var Parameter(int column) const { return parameters_[column]; }
    bool Save() const { return SUCCEEDED(QarDocumentServices::SaveAs(document_, stored_.c_str())); }
    // As it was saved. Gives its table.
    QarIDesignTable_var Reopen()
    {
        // Lets go of the old document's parameters before that document is removed. The list stays
        // empty afterwards, so Parameter, Bind and MakeCheck are for the time before this call.
        parameters_.RemoveAll();
        QarDocumentServices::Remove(document_);
        document_ = QarDocumentServices::Open(stored_.c_str());
        QarListValQarISpecObject_var tables;
        document_->GetLiteralsRoot()->GetDirectChildren(QarIDesignTable::ClassName(), tables);
        // Lists count from 1, so this is the first table found under the root.
        return tables[1];
    }

    QarIZebRelationExp_var MakeCheck(const char* condition)
    {
        const QarIParmPublisher_var root = document_->GetLiteralsRoot();
        const QarIZebRelation_var check =
            Relations()->CreateCheck("", "", "", &parameters_, condition, root, QarZeb::True);
        root->Append(check);
        return check;
    }

  private:
    // Both factories are taken from the document's first container at each call, so they follow
    // document_ when Reopen replaces it.
    QarIZebParmFactory_var Parameters() const { return document_->Containers().front(); }
    QarIZebRelationFactory_var Relations() const { return document_->Containers().front(); }

    // Writes the text in any case. A workbook is made from that text through a sheet, and the text
    // is deleted afterwards.
    void WriteFile() const
    {
        const auto [rows, columns] = size_;
        // For a text scene this is file_ itself, which the comparison below relies on to stop
        // before the export.
        const std::filesystem::path text = std::filesystem::path(file_).replace_extension(".txt");
        std::ofstream out(text);
        // Row 0 is the heading, so the file has one line more than there are rows.
        for (int row = 0; row <= rows; ++row)
            for (int column = 1; column <= columns; ++column) {
                // Values rise through the file without repeating in a column: with 50 columns, row
                // 1 starts with 51.5 and row 2 with 101.5. The stream writes six digits, so
                // 500001.5 in row 10,000 becomes 500002, still far from its neighbours in the
                // column, which are 50 apart.
                if (row)
                    out << row * columns + column + 0.5;
                else
                    out << NameOf(column) << " (mm)";
                out << (column < columns ? '\t' : '\n');
            }
        // Puts the whole text on disk before the sheet reads it.
        out.close();
        if (text == file_) return;
        const QarIZebSheet_var sheet = Relations()->CreateSheet(text.c_str(), 0);
        sheet->UpdateLocalCopy(0, 0);
        sheet->ExportContentToFile(file_.c_str(), 1);
        std::filesystem::remove(text);
    }

    const Size size_;
    // Must stay in this order, since stored_ is derived from file_ and members are initialized as
    // they are declared.
    const std::filesystem::path file_, stored_ = file_.string() + ".qar";
    QarDocument* document_;
    QarListValQarBaseUnknown_var parameters_;
};

// ArgsProduct combines them to four runs: both numbers of rows, each as text and as workbook.
const std::vector<std::vector<std::int64_t>> sizes = {{1000, 10000}, {0, 1}};

void OpenAndBind(benchmark::State& state)
{
    // Declared before the scene, so that it is there when the scene exports its workbook and is
    // destroyed after the scene.
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
    Scene scene(state);
    for (auto _ : state) {
        const QarIDesignTable_var table = scene.MakeTable();
        if (!table || scene.Bind(table) != few) return state.SkipWithError("not bound");
        // Removing the table isn't measured, but needed: each iteration must start in a document
        // without one.
        state.PauseTiming();
        LifeCycleObject_var(table)->remove(0);
        state.ResumeTiming();
    }
    ShowTimeOfEach(state);
}
BENCHMARK(OpenAndBind)->ArgsProduct(sizes)->Unit(benchmark::kMillisecond);

void ChooseRow(benchmark::State& state)
{
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
    Scene scene(state);
    const QarIDesignTable_var table = scene.MakeTable();
    if (!table || scene.Bind(table) != few) return state.SkipWithError("not bound");
    int row = 0;
    // Goes through rows 2 to 1,000, then 1, and round again. Two calls in succession name
    // different rows, so each has values to change. With 10,000 rows it still stays within the
    // first 1,000.
    for (auto _ : state) table->SetCurrentConfiguration(++row % 1000 + 1);
}
BENCHMARK(ChooseRow)->ArgsProduct(sizes)->Unit(benchmark::kMicrosecond);

// As a formula does: the value stands in the last row.
void LocateInColumn(benchmark::State& state)
{
    Scene scene(state);
    const QarIDesignTable_var table = scene.MakeTable();
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    const int rows = static_cast<int>(state.range(0));
    // The search value is read back from the sheet, so rounding in the file can't make it miss.
    // The cell's row is one more than the number of rows because the heading comes first; the
    // function counts without it, so for 1,000 rows the value stands in sheet row 1,001 and the
    // result must be 1,000.
    QarListValQarBaseUnknown_var arguments = {values->CreateObjectReference(table->Sheet()),
                                              values->CreateInteger("", 1),
                                              values->CreateLength("", table->CellAsDouble(rows + 1, 1))};
    const QarIZebParm_var result = values->CreateInteger("", 0);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    for (auto _ : state) {
        LocateValueInColumnEv(&arguments, result, &context);
        if (result->Value()->AsInteger() != rows) return state.SkipWithError("not found");
    }
}
BENCHMARK(LocateInColumn)->ArgsProduct({{1000, 10000}, {0}})->Unit(benchmark::kMicrosecond);

// The filter has tried all rows before; it reads the chosen one only.
void ChooseFilteredRow(benchmark::State& state)
{
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
    Scene scene(state);
    const QarIDesignTable_var table = scene.MakeTable();
    if (!table || scene.Bind(table) != few) return state.SkipWithError("not bound");
    // Width1 is 50 times the row plus 1.5mm, so rows 1 to 199 pass (9951.5mm) and row 200 fails
    // (10001.5mm).
    table->SetConfigurationsFilter(scene.MakeCheck("Width1 < 10m"));
    int row = 0;
    // Stays within rows 1 to 100, which all satisfy the filter.
    for (auto _ : state) table->SetCurrentConfiguration(++row % 100 + 1);
}
BENCHMARK(ChooseFilteredRow)->Args({1000, 0})->Unit(benchmark::kMicrosecond);

void TryFilteredRows(benchmark::State& state)
{
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
    Scene scene(state);
    const QarIDesignTable_var table = scene.MakeTable();
    if (!table || scene.Bind(table) != few) return state.SkipWithError("not bound");
    // Of the 1,000 rows, 801 fail this condition, so there is something to report.
    table->SetConfigurationsFilter(scene.MakeCheck("Width1 < 10m"));
    for (auto _ : state) table->GetInvalidConfigurations(1);
}
BENCHMARK(TryFilteredRows)->Args({1000, 0})->Unit(benchmark::kMicrosecond);

void AppendRow(benchmark::State& state)
{
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
    Scene scene(state);
    const QarIDesignTable_var table = scene.MakeTable();
    if (!table || scene.Bind(table) != few) return state.SkipWithError("not bound");
    // Each iteration leaves its row in the table, so the file grows a little during the run.
    for (auto _ : state)
        if (!table->AddRowWithParmValues(1)) return state.SkipWithError("not written");
    ShowTimeOfEach(state);
}
BENCHMARK(AppendRow)->ArgsProduct(sizes)->Unit(benchmark::kMillisecond);

// What a user does with a table, one after the other. The counters are the milliseconds that each step takes.
class Day
{
  public:
    // Undo starts when the scene is complete, so the steps can't take back its construction.
    explicit Day(const Size& size) : last_(size.columns), scene_(size, ".txt") { scene_.Document().EnableUndo(1); }

    // The name is the key of a counter and the message on failure. It has to be unique: two steps
    // with one name would add their times to the same counter.
    struct Step {
        const char* name;
        bool (Day::*run)();
    };
    static const Step steps[];
    // Called after each step, so that an undo takes back one step and not everything since the
    // beginning.
    void CloseStep() { scene_.Document().CloseUndoStep(); }

  private:
    // All steps return true for success. Calls that answer with zero on success are negated, the
    // others are not.
    bool Make() { return !!(table_ = scene_.MakeTable()); }
    bool Bind() { return scene_.Bind(table_) == last_; }
    bool ChooseRow() { return !table_->SetCurrentConfiguration(2); }
    bool Undo() { return scene_.Document().Undo(); }
    bool Redo() { return scene_.Document().Redo(); }
    // Row 3 of the sheet is the second row of values, below the heading, and so the row that
    // ChooseRow picked.
    bool EditCell() { return table_->Sheet()->SetCell(3, last_, "7", QarZeb::True, QarZeb::True); }
    bool Synchronize() { return !table_->ManageSheetModifications(QarZeb::False); }
    bool AppendRow() { return table_->AddRowWithParmValues(1); }
    bool Unbind() { return table_->RemoveAssociation(NameOf(last_).c_str()); }
    // Restores the association that Unbind removed, so the two belong together in this order.
    bool BindAgain() { return !table_->AddAssociation(NameOf(last_).c_str(), scene_.Parameter(last_)); }
    bool AddColumn() { return scene_.AddColumn(table_); }
    // Counts on AddColumn having run: with 10 columns there are 11 associations by then, and
    // deleting the parameter of the last original column leaves 10.
    bool DeleteParameter()
    {
        LifeCycleObject_var(scene_.Parameter(last_))->remove(0);
        return table_->Associations()->Size() == last_;
    }
    bool Save() { return scene_.Save(); }
    // The table from before belongs to the removed document, so table_ must take the reopened one
    // before the next step.
    bool Open() { return !!(table_ = scene_.Reopen()); }
    bool Delete() { return SUCCEEDED(LifeCycleObject_var(table_)->remove(0)); }

    const int last_;
    // Declared before table_, so the table's pointer is released before the scene removes the
    // document.
    Scene scene_;
    QarIDesignTable_var table_;
};

// The order matters: undo and redo act on the chosen row, undoDelete brings back the parameter
// just deleted, and the steps after open use nothing but the reopened table.
const Day::Step Day::steps[] = {{"make", &Day::Make},        {"bind", &Day::Bind},
                                {"row", &Day::ChooseRow},    {"undo", &Day::Undo},
                                {"redo", &Day::Redo},        {"cell", &Day::EditCell},
                                {"sync", &Day::Synchronize}, {"append", &Day::AppendRow},
                                {"unbind", &Day::Unbind},    {"bindOne", &Day::BindAgain},
                                {"column", &Day::AddColumn}, {"deleteParameter", &Day::DeleteParameter},
                                {"undoDelete", &Day::Undo},  {"save", &Day::Save},
                                {"open", &Day::Open},        {"rowAfterwards", &Day::ChooseRow},
                                {"delete", &Day::Delete}};

void WorkWithTable(benchmark::State& state)
{
    using Clock = std::chrono::steady_clock;

    for (auto _ : state) {
        // Each iteration has its own session. Building and cleaning up the scene is part of the
        // benchmark's total time, but not of the counters.
        Day day({static_cast<int>(state.range(0)), static_cast<int>(state.range(1))});
        for (const Day::Step& step : Day::steps) {
            const auto start = Clock::now();
            if (!(day.*step.run)()) return state.SkipWithError(step.name);
            day.CloseStep();
            // Taken after CloseStep, so closing the undo step belongs to the time of the step.
            const std::chrono::duration<double, std::milli> time = Clock::now() - start;
            benchmark::Counter& sum = state.counters[step.name];
            // The counter holds a sum, which the library divides by the iterations when it
            // reports: steps of 3 and 5 milliseconds in two iterations are shown as 4. It is built
            // anew each time to carry that flag.
            sum = benchmark::Counter(sum + time.count(), benchmark::Counter::kAvgIterations);
        }
    }
}
// Rows first, then columns. One of them stays at 10 while the other grows, which shows what a
// step's time depends on.
BENCHMARK(WorkWithTable)
    ->Args({10, 1000})
    ->Args({10, 10000})
    ->Args({1000, 10})
    ->Args({10000, 10})
    ->Unit(benchmark::kMillisecond);
} // namespace
