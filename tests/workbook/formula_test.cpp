/*
 * Checks how formulas are moved and which of their stored results survive a write to another cell.
 * The tests of results build a workbook, write cells through the fixture and read the formulas
 * back: "none" means that the stored result was dropped, a number that it was kept. Nothing is
 * computed, so a formula that may depend on the written cell, or can't be resolved, has to lose
 * its result.
 */
#include "FormulaReferences.h"
#include "KnownWorkbook.h"
#include "WorkbookError.h"

using WorkbookFormulas = KnownWorkbook;

TEST(Formulas, MoveWithTheirCells)
{
    // Some parts only look like cells and must stay: the function LOG10, the number 1E5, sheet
    // names, string literals and column names of tables.
    const struct {
        const char *formula, *moved;
    } cases[] = {
        {"A1*$B1+C$1/$D$1", "B3*$B3+D$1/$D$1"},
        {"SUM(A1:B2,A:B,1:2,$A:$B)", "SUM(B3:C4,B:C,3:4,$A:$B)"},
        {"'A1'!A1&\"A1\"&A1!A1", "'A1'!B3&\"A1\"&A1!B3"},
        {"SUM(A1:A3!A1)", "SUM(A1:A3!B3)"},
        {"LOG10(A1)+ATAN2(1E5,Width1.A1)", "LOG10(B3)+ATAN2(1E5,Width1.A1)"},
        {"Table1[[#This Row],[A1]]+A1", "Table1[[#This Row],[A1]]+B3"},
        {"#N/A+#REF!+XFD1048575", "#N/A+#REF!+A1"},
        {"IF(TRUE,A1,\"\"\"A1\")", "IF(TRUE,B3,\"\"\"A1\")"},
    };
    // Two rows down and one column right, so A1 becomes B3, while a part with $ stays. At the
    // edges counting starts again: XFD1048575 would land in row 1048577 of 1048576 and one column
    // past the last, XFD, which gives A1.
    for (const auto& [formula, moved] : cases) EXPECT_EQ(MovedFormula(formula, 2, 1), moved);
}

// A1 is written; B1 depends on it, C1 doesn't.
TEST_F(WorkbookFormulas, LoseTheirResultWhenItMayDependOnAWrittenCell)
{
    const struct {
        const char* formula;
        bool isLost;
    } cases[] = {
        {"A1*2", true},
        {"$a$1", true},
        {"B1", true},
        {"C1", false},
        {"A2+1", false},
        {"SUM(A2:A99)", false},
        {"SUM(A1:A99)", true},
        {"SUM(A99:A1)", true},
        {"SUM(C:D)", false},
        {"SUM(B:D)", true},
        {"SUM(1:1)", true},
        {"SUM(2:9)", false},
        {"SUM(C1:D700)", false},
        {"Data!A1", true},
        {"'DATA'!A1", true},
        {"'Other ''s'!A1", false},
        {"'Other ''s'!B1", true}, // by way of the first sheet
        {"SUM(Data:Last!A1)", true},
        {"Missing!A1", true},
        {"[1]Data!A1", true},
        {"Width", true},
        {"width*2", true},
        {"Depth", false},
        {"Twice", true}, // of another name
        {"Left", true},  // relative to the formula
        {"Unknown", true},
        {"Table1[Size]", true},
        {"Table1[[#This Row],[Size]]*2", false},
        {"E1", true}, // which has the same formula beside A1
        {"OFFSET(C1,1,1)", true},
        {"INDIRECT(\"A\"&1)", true},
        {"SUM(C1:INDEX(C:C,2))", true},
        {"\"A1\"", false},
        {"#REF!+1.5E3", false},
        {"ROUND(C1,2)=TRUE", false},
    };
    // B1 leads to A1, so a formula that names B1 depends on it indirectly; C1 leads to C2, which
    // isn't written. E1 stands in the row of A1, so its formula about its own row is lost, though
    // the same one further down is kept.
    std::vector<Cell> cells = {{"A1", "<v>1</v>"},
                               {"B1", "<f>A1</f><v>1</v>"},
                               {"C1", "<f>C2</f><v>1</v>"},
                               {"E1", "<f>Table1[[#This Row],[Size]]*2</f><v>1</v>"}};
    // Filled completely before c_str() is taken below, because a growing vector moves its strings
    // and would leave such pointers dangling.
    std::vector<std::string> places;
    // Column Z from row 10 on lies outside the ranges that the cases name, such as B:D and 2:9, so
    // the formulas don't refer to each other.
    for (int row = 10; places.size() < std::size(cases); ++row) places.push_back(CellPlace{row, 26}.Text());
    for (std::size_t i = 0; i < places.size(); ++i) {
        std::string formula;
        for (const char c : std::string(cases[i].formula)) formula += c == '&' ? "&amp;" : std::string(1, c);
        cells.push_back({places[i].c_str(), "<f>" + formula + "</f><v>1</v>"});
    }
    // Left names C1 without $, so it may mean another cell for each formula; as a fixed cell, C1
    // would let the result stay.
    Make({{"Data", cells}, {"Other 's", {{"A1", "<f>1</f><v>1</v>"}, {"B1", "<f>Data!A1</f><v>1</v>"}}}, {"Last", {}}},
         "<definedNames><definedName name=\"Width\">Data!$A$1</definedName><definedName "
         "name=\"Depth\">Data!$C$1</definedName><definedName name=\"Twice\">Width*2</definedName><definedName "
         "name=\"Left\">Data!C1</definedName></definedNames>");
    Write({{"A1", "5"}});
    for (std::size_t i = 0; i < places.size(); ++i)
        EXPECT_EQ(Read(places[i].c_str()), cases[i].isLost ? "none" : "1") << cases[i].formula;
    // Since results were dropped, the saved workbook asks the next program to compute everything
    // when it opens the file.
    EXPECT_NE(Part("xl/workbook.xml").find("<calcPr fullCalcOnLoad=\"1\"/>"), std::string::npos);
}

// A3 is written, in the table of A1:B3 on the sheet "Data".
TEST_F(WorkbookFormulas, DependOnTheTableThatTheyName)
{
    const struct {
        const char* formula;
        bool isLost;
    } cases[] = {{"SUM(Sizes[Width])", true},
                 {"SUM(sizes[[#All],[Width]])", true},
                 {"SUM(Others[Width])", false},
                 {"SUMIF(Sizes[Width],1,Data!A2)", true},
                 {"SUMIF(Others[Width],1,Data!A1)", true}, // where its column begins isn't known
                 {"SUMIF(Widths,1,Data!A1)", true},
                 {"SUMIF(Others,1,Data!A1)", true},
                 {"ROWS(Sizes)", true},
                 {"ROWS(Others)", false},
                 {"SUMIF(A1:A9,1,Others[Width])", true},
                 {"SUM(Missing[Width])", true}};
    for (const auto& [formula, isLost] : cases) {
        // These formulas mean the cell in their own row, so writing A3 must cost B3 its result but
        // not B2.
        const std::string result = "</f><v>1</v>", ownRow = "<f>Sizes[[#This Row],[Width]]*2" + result;
        Make({{"Data", {{"A2", "<v>1</v>"}, {"B2", ownRow}, {"A3", "<v>1</v>"}, {"B3", ownRow}}},
              {"Other", {{"D2", "<f>" + (formula + result)}}}},
             "<definedNames><definedName name=\"Widths\">Others[Width]</definedName></definedNames>");
        AddTable("<table displayName=\"Sizes\" ref=\"A1:B3\"/>");
        WorkbookPackage package(path);
        package.Add("xl/tables/table2.xml", "table+xml", "<table displayName=\"Others\" ref=\"A1:B2\"/>");
        package.Link("xl/worksheets/1.xml", "xl/tables/table2.xml", "/table");
        package.Save(path);
        Write({{"A3", "5"}});
        EXPECT_EQ(Read("D2", 2), isLost ? "none" : "1") << formula;
        EXPECT_EQ(Read("B2") + " " + Read("B3"), "1 none") << formula;
    }
}

// D5 is written. Spreadsheet programs give some last ranges the size of another one.
TEST_F(WorkbookFormulas, LoseTheirResultWhenTheirLastRangeIsTooShortToNameTheCell)
{
    // The last range begins where it is written but takes its size from the first: with the four
    // rows of A2:A5, D2 means D2:D5 and reaches D5; with A2:A4 it ends at D4. A1:B4 has two
    // columns, so C2 means C2:D5. For LOOKUP the result's own direction counts: A5:B5 with four
    // values means A5:D5. SUMIFS stretches nothing.
    const struct {
        const char* formula;
        bool isLost;
    } cases[] = {
        {"SUMIF(A2:A5,\"b\",D2)", true},
        {"SUMIF(A2:A4,\"b\",D2)", false},
        {"SUMIF(A2:A5,\"b\",C2)", false},
        {"SUMIF(A2:A5,\"b\")", false},
        {"sumif($A$2:$A$5,MAX(1,2),$D$3:$D$2)", true},
        {"AVERAGEIF(A1:B4,\"b\",C2)", true},
        {"SUMIF(A:A,\"b\",D:D)", true},
        {"SUMIF(A:A,\"b\",D1)", true},
        {"SUMIF(A:A,\"b\",C1)", false},
        {"SUMIF(Other!A2:A5,\"b\",Data!D2)", true},
        {"SUMIF(A2:A5,\"b\",Other!D2)", false},
        {"SUMIF(Kinds,\"b\",First)", true},
        {"SUMIF(A2:A4,\"b\",First)", false},
        {"SUMIF(Kinds,\"b\",Other!D2)", false},
        {"SUMIF(A2:A5,\"b\",INDEX(C2:E2,2))", true},
        {"ROUND(SUMIF(A2:A5,\"b\",C2)+SUM(D2),D3)", false},
        {"LOOKUP(4,A2:A5,D2:D3)", true},
        {"LOOKUP(4,A1:D1,D2:D3)", true},
        {"LOOKUP(2,1/(A2:A5=\"b\"),C2:C5)", false},
        {"LOOKUP(4,A2:A5,A5:B5)", true},
        {"SUMIFS(D2,A2:A5,\"b\")", false},
    };
    std::vector<Cell> cells = {{"D5", "<v>1</v>"}};
    std::vector<std::string> places;
    for (int row = 10; places.size() < std::size(cases); ++row) places.push_back(CellPlace{row, 26}.Text());
    for (std::size_t i = 0; i < places.size(); ++i)
        cells.push_back({places[i].c_str(), std::string("<f>") + cases[i].formula + "</f><v>1</v>"});
    // Z99 uses this formula moved one row down. Z98 has the three rows $A$95:A97 and sums D2:D4;
    // Z99 has the four rows $A$95:A98 and sums D2:D5, so it loses its result.
    cells.push_back({"Z98", "<f t=\"shared\" ref=\"Z98:Z99\" si=\"0\">SUMIF($A$95:A97,5,$D$2)</f><v>1</v>"});
    cells.push_back({"Z99", "<f t=\"shared\" si=\"0\"/><v>1</v>"});
    Make({{"Data", cells}, {"Other", {}}},
         "<definedNames><definedName name=\"Kinds\">Data!$A$2:$A$5</definedName><definedName "
         "name=\"First\">Data!$D$2</definedName></definedNames>");
    Write({{"D5", "5"}});
    for (std::size_t i = 0; i < places.size(); ++i)
        EXPECT_EQ(Read(places[i].c_str()), cases[i].isLost ? "none" : "1") << cases[i].formula;
    EXPECT_EQ(Read("Z98"), "1");
    EXPECT_EQ(Read("Z99"), "none");
}

TEST_F(WorkbookFormulas, KeepTheirResultsWhenNothingDependsOnAWrittenCell)
{
    Make({{"Data", {{"A1", "<v>1</v>"}, {"B1", "<f>C1</f><v>1</v>"}}}});
    const std::string before = Part("xl/workbook.xml");
    Write({{"A1", "5"}});
    EXPECT_EQ(Read("B1"), "1");
    // No result was dropped, so the workbook doesn't get the request to compute everything either.
    EXPECT_EQ(Part("xl/workbook.xml"), before);
}

TEST_F(WorkbookFormulas, ThatAreSharedStayRightWhenTheFirstCellIsWritten)
{
    const char* next = "<f t=\"shared\" si=\"0\"/><v>1</v>";
    Make({{"Data",
           {{"B1", "<f t=\"shared\" ref=\"B1:B4\" si=\"0\">A1*$A$9</f><v>1</v>"},
            {"B2", next},
            {"B3", next},
            {"B4", next}}}});
    // B1 carries the formula of the group and B2 is next in line. When both go, B3 must take it
    // over: moved by two rows, A1 becomes A3, $A$9 stays, and the range shrinks to B3:B4.
    Write({{"B2", "5"}, {"B1", "4"}});
    EXPECT_EQ(Read("B1") + Read("B2") + Read("B3") + Read("B4"), "4511");
    const std::string xml = Part("xl/worksheets/0.xml");
    EXPECT_NE(xml.find("<c r=\"B3\"><f t=\"shared\" si=\"0\" ref=\"B3:B4\">A3*$A$9</f>"), std::string::npos) << xml;
    // What the others refer to follows from the first one.
    Write({{"A4", "5"}});
    EXPECT_EQ(Read("B3"), "1");
    EXPECT_EQ(Read("B4"), "none");
}

TEST_F(WorkbookFormulas, OfAnArrayStayWhole)
{
    Make({{"Data",
           {{"A1", "<v>1</v>"},
            {"B1", "<f t=\"array\" ref=\"B1:B2\">A1:A2*2</f><v>2</v>"},
            {"C1", "<f>B2</f><v>2</v>"},
            {"D1", "<f t=\"array\" ref=\"D1\">SUM(A2:A3)</f><v>2</v>"},
            {"B2", "<v>2</v>"}}}});
    EXPECT_THROW(Write({{"B1", "5"}}), WorkbookError);
    EXPECT_THROW(Write({{"B2", "5"}}), WorkbookError);
    Write({{"A1", "5"}});
    // C1 doesn't name A1; it loses its result by way of B2, which belongs to the array.
    for (const char* place : {"B1", "B2", "C1"}) EXPECT_EQ(Read(place), "none") << place;
    EXPECT_EQ(Read("D1"), "2");
    // An array of a single cell can be replaced, as nothing of it is left over.
    Write({{"D1", "5"}});
    EXPECT_EQ(Read("D1"), "5");
}

TEST_F(WorkbookFormulas, AreNotInTheCalculationChainOnceTheyAreGone)
{
    const auto make = [&] {
        Make({{"Data", {{"A1", "<v>1</v>"}, {"B1", "<f>A1</f><v>1</v>"}}}});
        WorkbookPackage package(path);
        package.Add("xl/calcChain.xml", "calcChain+xml", "<calcChain><c r=\"B1\" i=\"1\"/></calcChain>");
        package.Link("xl/workbook.xml", "xl/calcChain.xml", "/calcChain");
        package.Save(path);
    };
    make();
    // B1 loses its result here but keeps its formula, so its entry in the chain has to stay.
    Write({{"A1", "5"}});
    EXPECT_NE(Part("xl/calcChain.xml"), "");
    // Now the only formula is gone and the chain would be empty, so the part goes along with its
    // content type and its relationship.
    Write({{"B1", "5"}});
    for (const char* part : {"xl/calcChain.xml", "[Content_Types].xml", "xl/_rels/workbook.xml.rels"})
        EXPECT_EQ(Part(part).find("calcChain"), std::string::npos) << part;
}
