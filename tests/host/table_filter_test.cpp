/*
 * Tests a design table whose rows are filtered by a check that counts failed checks, so that a row
 * can be judged only by what the document would be with it. Plate builds the document by typed
 * commands, chooses rows the same way and asks the table which rows its filter rejects. The tests
 * compare these rows, the results of the checks and the out-of-date state around updates.
 */
#include "DirectSession.h"
#include "DocumentRelations.h"
#include "QarIDesignTable.h"
#include "QarIZebRelationExp.h"
#include "QarZebOutOfDate.h"
#include "TestFolder.h"

#include <fstream>
#include <gtest/gtest.h>
#include <string>
#include <vector>

// Filters that depend on checks which they find. Hosts set them.

namespace
{
// Counts the checks whose result is false, Check.2 among them once it fails. The second string is
// built from the first, so their order matters.
const std::string search = R"(Relations.Query("OrvelCheck", "x.Result == false").Size())",
                  formula = "formula Failed = " + search;

// A plate whose width comes from a table, and a check that it is small enough.
class Plate
{
  public:
    explicit Plate(const std::vector<std::string>& commands)
    {
        const QarUnicodeString file = folder_.Path("widths.txt");
        // The temporary stream closes at the end of this statement, so the rows are written before
        // the table reads them.
        std::ofstream(file.CastToCharPtr()) << "Width\n10mm\n30mm\n20mm\n60mm\n";
        for (const char* command : {"parameter Width = 10mm", "parameter Most = 25mm", "parameter Area: Area",
                                    "formula Area = Width*Width", "parameter Failed = 0", "check Area < Most*Most"})
            Run(command);
        Run(("table " + file).CastToCharPtr());
        for (const std::string& command : commands) Run(command);
    }

    std::string Run(const std::string& command)
    {
        const std::string answer = session_.Run(command);
        const std::string& told = session_.Complaints();
        EXPECT_TRUE(told.empty() || told.find("out of date") != told.npos) << command << "\n" << told;
        return answer;
    }
    void Choose(int row) { Run("set Design table.1\\Configuration = " + std::to_string(row)); }
    QarIDesignTable_var Table() const { return Find("Design table.1"); }
    void Filter() const { Table()->SetConfigurationsFilter(Find("Check.2")); }
    std::string Rejected(bool isAnew) const
    {
        std::string rows;
        for (const int row : *Table()->GetInvalidConfigurations(isAnew)) rows += std::to_string(row) + " ";
        return rows;
    }

  private:
    static QarISpecObject_var Find(const char* relation)
    {
        return DocumentRelations(CurrentDocument().Root()).Find(relation);
    }

    // Stands before session_, which needs its path when made and is destroyed first.
    const TestFolder folder_;
    DirectSession session_{folder_.Path("plate.qar")};
};
} // namespace

TEST(TableFilter, JudgesEachRowByWhatItWouldFindThere)
{
    // Check.2 is the filter in each case and must reject the same rows. With Most at 25mm, 10 and
    // 20mm pass while 30 and 60mm fail, hence "2 4 ". At 15mm just row 1 passes, at 35mm just row
    // 4 fails. The last case switches its filter off, and it still judges.
    const std::vector<std::string> cases[] = {
        {"check " + search + " == 0"},
        {formula, "check Failed == 0"},
        {formula, "parameter Twice = 0", "formula Twice = 2*Failed", "check Twice == 0", "check Failed == 0"},
        {"rule if " + search + " > 0 { Failed = 1 } else { Failed = 0 }", "check Failed == 0"},
        {formula, "check Failed == 0", R"(set Check.2\Activity = false)"},
    };
    const Engine engine;
    for (const std::vector<std::string>& commands : cases) {
        SCOPED_TRACE(testing::PrintToString(commands));
        Plate plate(commands);
        plate.Filter();
        for (const int row : {1, 2, 3, 4, 1}) {
            plate.Choose(row);
            EXPECT_EQ(plate.Rejected(true), "2 4 ") << row;
            plate.Run("update");
            EXPECT_EQ(plate.Rejected(true), "2 4 ") << row;
        }
        plate.Run("set Most = 15mm");
        EXPECT_EQ(plate.Rejected(false), "2 3 4 ");
        plate.Run("set Most = 35mm");
        plate.Run("update");
        EXPECT_EQ(plate.Rejected(false), "4 ");
        // One undo has to lead back to 15mm, though an update came after the change.
        plate.Run("undo");
        EXPECT_EQ(plate.Rejected(false), "2 3 4 ");
    }
}

TEST(TableFilter, ChangesNoResultWhenAnUpdateChoosesTheRow)
{
    const Engine engine;
    for (const bool isFiltered : {false, true}) {
        Plate plate({formula, "check Failed == 0"});
        if (isFiltered) plate.Filter();
        QarIZebRelation_var(plate.Table())->SetSynchronous(QarZeb::False);
        for (const int row : {1, 2, 3, 4, 1}) {
            plate.Choose(row);
            plate.Run("update");
            // Rows 1 and 3 are 10 and 20mm wide, below Most. From row 2 to row 3, the earlier
            // failure of Check.2 itself must not keep Failed above 0.
            const bool isSmall = row % 2;
            EXPECT_EQ(plate.Run("print Check.1") + plate.Run("print Check.2"),
                      isSmall ? "Check.1 = true\nCheck.2 = true\n" : "Check.1 = false\nCheck.2 = false\n")
                << row << isFiltered;
        }
    }
}

TEST(TableFilter, LeavesAnUpdatedDocumentAsItIs)
{
    const Engine engine;
    Plate plate({formula, "check Failed == 0"});
    plate.Filter();
    plate.Choose(2);
    plate.Run("update");
    ASSERT_FALSE(QarZebFindOutOfDate(CurrentDocument()).Size());
    EXPECT_EQ(plate.Rejected(true), "2 4 ");
    EXPECT_FALSE(QarZebFindOutOfDate(CurrentDocument()).Size());
}

// The row depends on the search that the filter makes for each row, too.
TEST(TableFilter, MayBeJudgedWithinAnUpdate)
{
    const Engine engine;
    Plate plate({formula, "check " + search + " < 50"});
    plate.Filter();
    plate.Run("formula Design table.1\\Configuration = 1 + Failed");
    plate.Run("update");
    // Now 100mm2 is not below 25mm2, so Failed becomes 1 and row 2 is chosen. Its 30mm fail too,
    // so Failed stays 1 and the row settles.
    plate.Run("set Most = 5mm");
    plate.Run("update");
    EXPECT_EQ(plate.Run("print Failed") + plate.Run("print Width"), "Failed = 1\nWidth = 30mm\n");
}
