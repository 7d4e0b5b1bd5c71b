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
#include "QarZebEngine.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebRelationFeatureFactory.h"
#include "TimeOfEach.h"
#include "WorkbookProgram.h"

#include <filesystem>
#include <fstream>
#include <string>
#include <unistd.h>

// Design tables of 50 columns on files of 1,000 and 10,000 rows, as text and as workbook. What reads or writes the file
// grows with it; choosing a row doesn't.
namespace
{
constexpr int columns = 50;
constexpr const char* endings[] = {".txt", ".xlsx"};

std::string NameOf(int column) { return "Width" + std::to_string(column); }

// A document with a parameter for each column, and the file.
class Scene
{
  public:
    explicit Scene(benchmark::State& state)
        : file_(std::filesystem::temp_directory_path() /
                ("table" + std::to_string(getpid()) + endings[state.range(1)])),
          document_(QarDocumentServices::New("QarPart"))
    {
        if (!QarZebRelationFeatureFactory::nbinit_) QarZebEngine::Init(NULL_var);
        state.SetLabel(endings[state.range(1)]);
        document_->EnableUndo(0);
        for (int column = 1; column <= columns; ++column) {
            parameters_.Append(Parameters()->CreateLength(NameOf(column).c_str(), 0.001));
            document_->GetLiteralsRoot()->Append(parameters_[column]);
        }
        WriteFile(static_cast<int>(state.range(0)));
    }
    Scene(const Scene&) = delete;
    ~Scene()
    {
        QarDocumentServices::Remove(document_);
        std::filesystem::remove(file_);
    }

    QarIDesignTable_var MakeTable()
    {
        const QarIDesignTable_var table = Relations()->CreateDesignTable("", "", file_.c_str(), 1, 0);
        document_->GetLiteralsRoot()->Append(table);
        return table;
    }
    int Bind(const QarIDesignTable_var& table)
    {
        return table->AutomaticAssociations(document_->GetLiteralsRoot(), NULL_var, &parameters_);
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
    QarIZebParmFactory_var Parameters() const { return document_->Containers().front(); }
    QarIZebRelationFactory_var Relations() const { return document_->Containers().front(); }

    void WriteFile(int rows) const
    {
        const std::filesystem::path text = std::filesystem::path(file_).replace_extension(".txt");
        std::ofstream out(text);
        for (int row = 0; row <= rows; ++row)
            for (int column = 1; column <= columns; ++column) {
                if (row)
                    out << row * columns + column + 0.5;
                else
                    out << NameOf(column) << " (mm)";
                out << (column < columns ? '\t' : '\n');
            }
        out.close();
        if (text == file_) return;
        const QarIZebSheet_var sheet = Relations()->CreateSheet(text.c_str(), 0);
        sheet->UpdateLocalCopy(0, 0);
        sheet->ExportContentToFile(file_.c_str(), 1);
        std::filesystem::remove(text);
    }

    const std::filesystem::path file_;
    QarDocument* const document_;
    QarListValQarBaseUnknown_var parameters_;
};

const std::vector<std::vector<std::int64_t>> sizes = {{1000, 10000}, {0, 1}};

void OpenAndBind(benchmark::State& state)
{
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
    Scene scene(state);
    for (auto _ : state) {
        const QarIDesignTable_var table = scene.MakeTable();
        if (!table || scene.Bind(table) != columns) return state.SkipWithError("not bound");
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
    if (!table || scene.Bind(table) != columns) return state.SkipWithError("not bound");
    int row = 0;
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
    if (!table || scene.Bind(table) != columns) return state.SkipWithError("not bound");
    table->SetConfigurationsFilter(scene.MakeCheck("Width1 < 10m"));
    int row = 0;
    for (auto _ : state) table->SetCurrentConfiguration(++row % 100 + 1);
}
BENCHMARK(ChooseFilteredRow)->Args({1000, 0})->Unit(benchmark::kMicrosecond);

void AppendRow(benchmark::State& state)
{
    const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
    Scene scene(state);
    const QarIDesignTable_var table = scene.MakeTable();
    if (!table || scene.Bind(table) != columns) return state.SkipWithError("not bound");
    for (auto _ : state)
        if (!table->AddRowWithParmValues(1)) return state.SkipWithError("not written");
    ShowTimeOfEach(state);
}
BENCHMARK(AppendRow)->ArgsProduct(sizes)->Unit(benchmark::kMillisecond);
} // namespace
