#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarZebEngine.h"
#include "QarZebImportServices.h"
#include "QarZebRelationFeatureFactory.h"
#include "TimeOfEach.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

// Text files of 1,000 and 10,000 rows: parameters, of which each but the first is computed from the next one, and then
// the same names once more, with other values.
namespace
{
class ImportedFile
{
  public:
    ImportedFile(int rows, const char* value, bool hasFormulas)
        : path_(std::filesystem::temp_directory_path() / ("import" + std::to_string(getpid()) + value + ".txt"))
    {
        std::ofstream out(path_);
        for (int row = 1; row <= rows; ++row) {
            out << "Width" << row << '\t' << value;
            if (hasFormulas && row < rows) out << "\tWidth" << row + 1 << " + 1mm";
            out << '\n';
        }
    }
    ImportedFile(const ImportedFile&) = delete;
    ~ImportedFile() { std::filesystem::remove(path_); }

    bool Import(QarDocument& document) const
    {
        QarListValQarBaseUnknown_var roots = {document.GetLiteralsRoot()};
        QarZebImportServices import;
        if (!import.CreateParmAndFormulasFromFile(path_.c_str(), &roots, QarIZebParm::ParmUser)) return false;
        import.ApplyAllModifications();
        return import.Misfits().empty();
    }

  private:
    const std::filesystem::path path_;
};

void ImportRows(benchmark::State& state, bool isSecond)
{
    if (!QarZebRelationFeatureFactory::nbinit_) QarZebEngine::Init(NULL_var);
    const int rows = static_cast<int>(state.range(0));
    const ImportedFile first(rows, "1mm", !isSecond), second(rows, "2mm", false);
    for (auto _ : state) {
        state.PauseTiming();
        QarDocument* document = QarDocumentServices::New("QarPart");
        document->EnableUndo(1);
        if (isSecond) first.Import(*document);
        state.ResumeTiming();
        if (!(isSecond ? second : first).Import(*document)) return state.SkipWithError("not imported");
        document->CloseUndoStep();
        state.PauseTiming();
        QarDocumentServices::Remove(document);
        state.ResumeTiming();
    }
    ShowTimeOfEach(state);
}
BENCHMARK_CAPTURE(ImportRows, WithFormulas, false)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ImportRows, OfPresentParameters, true)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
} // namespace
