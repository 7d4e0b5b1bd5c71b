/*
 * Puts a design table through random steps and tests after each one that document, file and table
 * still agree. Step makes one change, such as rewriting the file, undoing, reopening or choosing a
 * row, then returns the disagreements gathered in fault_, while steps_ keeps the story of the
 * whole series. The choices come from one generator, so the same seed repeats the same choices.
 */
#include "DocumentText.h"
#include "QarDocumentServices.h"
#include "QarIDesignTable.h"
#include "QarIZebInst.h"
#include "QarIZebRelationFactory.h"
#include "QarZebValueServices.h"
#include "RandomSeries.h"
#include "TestSheet.h"

#include <cmath>
#include <sstream>

// A design table, while its file and its document change in any order.

namespace
{
class RandomTable : protected TestFolder
{
  public:
    explicit RandomTable(unsigned seed) : random_(seed)
    {
        for (const char* name : {"A", "B", "C", "D"}) document_.AddLength(name, 0.001);
        document_.AddFormula(document_.AddLength("Area", 0), "A*2");
        // Switching undo off and on drops the steps so far, so no undo can reach back before the
        // parameters; the table made next can be undone, though.
        document_.Get().EnableUndo(0); // the parameters stay
        document_.Get().EnableUndo(1);
        Write({"A", "B", "C", "D"}, 2);
        const QarIZebRelationFactory_var factory = document_.Get().Containers().front();
        const QarIDesignTable_var table = factory->CreateDesignTable("", "", path_, 1, 0);
        document_.Get().GetLiteralsRoot()->Append(table);
        const QarListValQarBaseUnknown_var parameters = document_.Parameters();
        table->AutomaticAssociations(document_.Get().GetLiteralsRoot(), NULL_var, &parameters);
        table->SetCurrentConfiguration(1);
        // Odd seeds add a filter. Area is twice A, so it lets through rows with A below 30 mm.
        if (seed % 2) table->SetConfigurationsFilter(document_.AddCheck("Area < 60mm"));
        document_.Get().CloseUndoStep();
    }

    void ChooseFrom(unsigned seed) { random_.seed(seed); }

    // Empty when all is as it should be.
    std::string Step()
    {
        fault_.clear();
        const QarIDesignTable_var table = Table();
        // 0 and 1 both rewrite the file, so that happens in about a quarter of the steps. 5 to 7
        // need a table and change nothing when undo has taken it away.
        const int choice = Below(8);
        if (choice < 2) {
            std::vector<std::string> names = {"A", "B", "C", "D", "E", "F", "G"};
            std::shuffle(names.begin(), names.end(), random_);
            // Leaves 0 to 6 columns; E, F and G have no parameter of that name.
            names.resize(Below(7));
            Write(names, Below(6));
        } else if (choice == 2) {
            TestUndo();
        } else if (choice == 3) {
            Note("redo");
            document_.Get().Redo();
        } else if (choice == 4) {
            Note("save and open again");
            QarDocumentServices::SaveAs(&document_.Get(), Path("box.part"));
            document_.Reopen(Path("box.part"));
        } else if (table && choice == 5) {
            const int row = Below(5);
            Note("row " + std::to_string(row));
            table->SetCurrentConfiguration(row);
        } else if (table && choice == 6) {
            const bool isCopied = Below(2);
            Note(isCopied ? "copied" : "not copied");
            table->Sheet()->SetCopyMode(isCopied ? QarZeb::True : QarZeb::False);
        } else if (table) {
            Note("read the file");
            // Parameters are compared with cells only when reading reports no error, since the
            // file may hold x for a number.
            if (table->ManageSheetModifications(QarZeb::False) == QarIDesignTable::DTNoError) TestValues(*table);
        }
        if (choice != 2 && choice != 3) document_.Get().CloseUndoStep();
        QarZebValueServices::ShowDelayedMessages();
        // The formula must have followed A whatever the step was; the tolerance allows for
        // rounding.
        if (std::abs(ValueOf("Area") - 2 * ValueOf("A")) > 1e-9) fault_ += "Area is old\n";
        if (const QarIDesignTable_var left = Table()) TestFilter(*left);
        return fault_;
    }
    const std::string& Steps() const { return steps_; }

  private:
    void Note(const std::string& step) { steps_ += step + "\n"; }
    int Below(int limit) { return static_cast<int>(random_() % limit); }
    double ValueOf(const char* name) { return document_.Find(name)->Value()->AsReal(); }

    QarIDesignTable_var Table()
    {
        // Looked up anew for each step, since undo may remove the table and reopening replaces its
        // object.
        for (const QarIDesignTable_var table : document_.Relations())
            if (table) return table;
        return NULL_var;
    }

    // Now and then a cell is no number.
    void Write(const std::vector<std::string>& names, int rows)
    {
        std::ostringstream text;
        for (const std::string& name : names) text << name << " (mm)\t";
        for (int row = 0; row < rows; ++row) {
            text << "\n";
            for (std::size_t i = 0; i < names.size(); ++i)
                text << (Below(15) ? std::to_string(Below(90)) : "x") << "\t";
        }
        Note("the file becomes\n" + text.str());
        WriteFile(path_, text.str().c_str());
        // The date grows by one per write, so two versions written within the same second still
        // differ in date.
        SetFileDate(path_, ++date_);
    }

    void TestFilter(QarIDesignTable& table)
    {
        table.GetInvalidConfigurations(0); // reads the file, if nobody has done so yet
        // Taken after the first call, so that what reading the file changes isn't blamed on trying
        // the rows, which must leave the document as it was and a possible redo possible.
        const std::string text = DocumentText(document_.Get());
        const bool canRedo = document_.Get().CanRedo();
        table.GetInvalidConfigurations(1);
        Compare("trying all rows", text);
        document_.Get().CloseUndoStep();
        if (canRedo && !document_.Get().CanRedo()) fault_ += "nothing can be done again\n";
    }

    void TestUndo()
    {
        const std::string text = DocumentText(document_.Get());
        if (!document_.Get().Undo()) return;
        Note("undo");
        const std::string undone = DocumentText(document_.Get());
        document_.Get().Redo();
        Compare("undo and redo", text);
        // Ends with the step undone, so later steps go on from there and may redo it.
        document_.Get().Undo();
        Compare("undo, redo and undo", undone);
    }
    void Compare(const char* what, const std::string& expected)
    {
        const std::string text = DocumentText(document_.Get());
        if (text != expected) fault_ += std::string(what) + " gives\n" + text + "instead of\n" + expected;
    }

    // Each column that is bound exists, and drives its parameter.
    void TestValues(QarIDesignTable& table)
    {
        if (!table.ColumnNames()->Size()) return;
        const int row = table.ConfigurationRow();
        for (QarUnicodeString name : *table.Associations()) {
            const std::string title = name.CastToCharPtr();
            const int column = table.ColumnNames()->Locate(name);
            const QarIZebParm_var parameter = table.ColumnParameter(0, &name);
            if (!column) fault_ += "no column " + title + "\n";
            if (parameter->Relation() != QarIZebRelation_var(&table)) fault_ += title + " isn't driven\n";
            if (!column || row < 1 || row >= table.Sheet()->Rows()) continue;
            const QarUnicodeString cell = table.Sheet()->Cell(row + 1, column) + "mm";
            if (parameter->Show() != cell)
                fault_ +=
                    title + " = " + parameter->Show().CastToCharPtr() + " instead of " + cell.CastToCharPtr() + "\n";
        }
    }

    std::mt19937 random_;
    const QarUnicodeString path_ = Path("sizes.txt");
    int date_ = 1000000;
    KnownDocument document_;
    std::string steps_, fault_;
};
} // namespace

TEST(RandomDesignTable, FollowsItsFileThroughAnyChanges) { RunRandomSeries<RandomTable>({10, 60}, {1000, 60}); }
