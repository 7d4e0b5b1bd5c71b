#include "DirectSession.h"
#include "DocumentRelations.h"
#include "QarIDesignTable.h"
#include "QarIZebRelationExp.h"
#include "TestFolder.h"

#include <fstream>
#include <gtest/gtest.h>
#include <string>
#include <vector>

// A row is judged by what the filter would find if that row were chosen, whichever is.
TEST(TableFilter, CountsTheChecksThatFailInEachRow)
{
    const std::string search = R"(Relations.Query("OrvelCheck", "x.Result == false").Size())",
                      formula = "formula Failed = " + search;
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
        const TestFolder folder;
        const QarUnicodeString file = folder.Path("widths.txt");
        std::ofstream(file.CastToCharPtr()) << "Width\n10mm\n30mm\n20mm\n60mm\n";
        DirectSession session(folder.Path("plate.qar"));
        const auto run = [&](const std::string& command) {
            session.Run(command);
            EXPECT_TRUE(session.Complaints().empty() || session.Complaints().find("out of date") != std::string::npos)
                << command << "\n"
                << session.Complaints();
        };
        for (const char* command : {"parameter Width = 10mm", "parameter Most = 25mm", "parameter Area: Area",
                                    "formula Area = Width*Width", "parameter Failed = 0", "check Area < Most*Most"})
            run(command);
        run(("table " + file).CastToCharPtr());
        for (const std::string& command : commands) run(command);
        const DocumentRelations relations(CurrentDocument().Root());
        const QarIDesignTable_var table = relations.Find("Design table.1");
        table->SetConfigurationsFilter(relations.Find("Check.2"));
        const auto rejected = [&](bool isAnew) {
            std::string rows;
            for (const int row : *table->GetInvalidConfigurations(isAnew)) rows += std::to_string(row) + " ";
            return rows;
        };
        for (const int row : {1, 2, 3, 4, 1}) {
            run("set Design table.1\\Configuration = " + std::to_string(row));
            EXPECT_EQ(rejected(true), "2 4 ") << row;
            run("update");
            EXPECT_EQ(rejected(true), "2 4 ") << row;
        }
        run("set Most = 15mm");
        EXPECT_EQ(rejected(false), "2 3 4 ");
        run("set Most = 35mm");
        run("update");
        EXPECT_EQ(rejected(false), "4 ");
        run("undo");
        EXPECT_EQ(rejected(false), "2 3 4 ");
    }
}
