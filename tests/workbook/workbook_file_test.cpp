/*
 * Checks what cells show when they are read, what becomes of typed text, which cells refuse to be
 * written and how unusable files are reported. A test builds a small workbook, at times replaces
 * or adds parts through WorkbookPackage, then uses the fixture's Read and Write or a WorkbookFile.
 * Read returns the message of an error as its text, so tables of cases can hold errors next to
 * values, whereas WorkbookFile itself throws. Changes made in a WorkbookFile reach the disk when
 * it is saved.
 */
#include "IsDateFormat.h"
#include "KnownWorkbook.h"
#include "WorkbookError.h"

#include <fstream>
#include <sys/stat.h>

using WorkbookCells = KnownWorkbook;

TEST_F(WorkbookCells, AreReadAsTheyAreShownButNumbersInFullWithoutRemainsOfACalculation)
{
    // Far digits left by binary calculation go: 434.99999999999994 reads as 435. The 16 digits of
    // 1234567890123456 stay, so this is no plain cut after 15. In texts, _x000A_ stands for a line
    // break and _x005F_ for an underscore, so _x005F_x000A_ gives the literal _x000A_. An empty v
    // is a result for a formula of type str but none for a number.
    const struct {
        const char *attributes, *content, *text;
    } cases[] = {
        {"", "<v>0.1</v>", "0.1"},
        {"s=\"3\"", "<v>0.30000000000000004</v>", "0.3"},
        {"", "<v>434.99999999999994</v>", "435"},
        {"", "<v>-7.999999999999999</v>", "-8"},
        {"", "<v>0.123456789012345</v>", "0.123456789012345"},
        {"", "<v>1234567890123456</v>", "1.234567890123456e+15"},
        {"t=\"n\"", "<v>1.5E+3</v>", "1500"},
        {"", "<v>12345678901</v>", "12345678901"},
        {"", "<v>45000.5</v>", "45000.5"}, // a date
        {"t=\"b\"", "<v>1</v>", "TRUE"},
        {"t=\"b\"", "<v>0</v>", "FALSE"},
        {"t=\"e\"", "<v>#DIV/0!</v>", "#DIV/0!"},
        {"t=\"str\"", "<f>\"a\"</f><v>a &amp; b</v>", "a & b"},
        {"t=\"str\"", "<f>\"\"</f><v></v>", ""},
        {"t=\"inlineStr\"", "<is><t> Wid</t></is>", " Wid"},
        {"t=\"inlineStr\"", "<is><r><rPr/><t>Wid</t></r><r><t>th</t></r><rPh sb=\"0\" eb=\"1\"><t>no</t></rPh></is>",
         "Width"},
        {"t=\"inlineStr\"", "<is><t>two_x000A_lines_x005F_x000A_</t></is>", "two\nlines_x000A_"},
        {"t=\"s\"", "<v>7</v>", "The workbook is damaged: the text of cell A1 is missing."},
        {"", "", ""},
        {"", "<f>1+1</f>", "none"},
        {"", "<f>1+1</f><v/>", "none"},
        {"t=\"str\"", "<f>1+1</f>", "none"}, // as some libraries write every formula
    };
    for (const auto& [attributes, content, text] : cases) {
        Make({{"Data", {{"A1", content, attributes}}}});
        EXPECT_EQ(Read("A1"), text) << content;
    }
}

TEST_F(WorkbookCells, WithoutResultAreAnErrorForTheFirstOneInEachRowAndColumn)
{
    const char* formula = "<f>1</f>";
    Make({{"Data", {{"A1", formula}, {"B1", formula}, {"C1", "<v>3</v>"}, {"A2", formula}, {"B2", formula}}}});
    for (int opening = 0; opening < 2; ++opening) {
        WorkbookFile workbook(path, true);
        // A cell is an error if it is the first one without result in its row or its column: B1 is
        // new in column B, A2 in row 2. A1 stays an error when it is asked for again. B2 then
        // reads as empty, since its row was reported with A2 and its column with B1.
        for (const CellPlace place : {CellPlace{1, 1}, CellPlace{1, 2}, CellPlace{2, 1}, CellPlace{1, 1}})
            EXPECT_THROW(workbook.Text(1, place), WorkbookError);
        EXPECT_EQ(workbook.Text(1, {2, 2}), "");
        EXPECT_EQ(workbook.Text(1, {1, 3}), "3");
    }
}

TEST_F(WorkbookCells, HaveNoResultWhereALibraryHasWrittenZeroForAllFormulas)
{
    const char* asksForComputing = "<calcPr fullCalcOnLoad=\"1\"/>";
    // Zeros count as missing results when the workbook asks for computing and no formula on any
    // sheet has another result; the 7 on the second sheet shows that results were computed.
    // Without the request, zeros are taken as they are. B1 holds a plain 0, which stays a value.
    const struct {
        const char *after, *otherResult, *text;
    } cases[] = {{asksForComputing, "0", "none"},
                 {asksForComputing, "0.0", "none"},
                 {asksForComputing, "7", "0"},
                 {"", "0", "0"}};
    for (const auto& [after, otherResult, text] : cases) {
        Make({{"Data", {{"A1", "<f>B1*2</f><v>0</v>"}, {"B1", "<v>0</v>"}}},
              {"More",
               {{"A1", std::string("<f t=\"array\" ref=\"A1:A2\">3+4</f><v>") + otherResult + "</v>"},
                {"A2", "<v>0</v>"}}}},
             after);
        EXPECT_EQ(Read("A1") + " " + Read("B1"), std::string(text) + " 0") << after << otherResult;
        // A2 has no formula of its own but lies in the array A1:A2, so its 0 is judged as a
        // result, too.
        EXPECT_EQ(Read("A2", 2), text) << after << otherResult;
        Write({{"C1", "=1"}});
        EXPECT_EQ(Read("A1") + " " + Read("A2", 2) + " " + Read("C1"), std::string(text) + " " + text + " none")
            << after << otherResult;
    }
}

TEST_F(WorkbookCells, KeepWhatIsTypedIntoThem)
{
    const std::string longest(32767, 'a');
    // An apostrophe in front makes the rest a text and is not shown. Input that is no number,
    // truth value or formula becomes a text as well, such as nan or a single =. Control characters
    // and text that looks like an escape, _x0041_, have to come back unchanged.
    const struct {
        const char* typed;
        const char* xml; // of the cell's content
        const char* text;
    } cases[] = {
        {"2.50", "><v>2.5</v>", "2.5"},
        {"true", " t=\"b\"><v>1</v>", "TRUE"},
        {"'2.5", "inlineStr", "2.5"},
        {"'=A1", "inlineStr", "=A1"},
        {"=A1*2", "><f>A1*2</f>", "none"},
        {"=", "inlineStr", "="},
        {"<a> & \"b\" ", "inlineStr", "<a> & \"b\" "},
        {" \t\n", "inlineStr", " \t\n"},
        {"a\r\x01_x0041_\xF0\x9F\x98\x80", "inlineStr", "a\r\x01_x0041_\xF0\x9F\x98\x80"},
        {"nan", "inlineStr", "nan"},
        {longest.c_str(), "inlineStr", longest.c_str()},
        {"", "<c r=\"C3\"/>", ""},
    };
    for (const auto& [typed, xml, text] : cases) {
        // A1 and B4 lie before and after C3, so the new row has to go between theirs and leave
        // both as they are.
        Make({{"Data", {{"A1", "<v>1</v>"}, {"B4", "<v>1</v>"}}}});
        Write({{"C3", typed}});
        EXPECT_EQ(Read("C3"), text);
        EXPECT_NE(Part("xl/worksheets/0.xml").find(xml), std::string::npos) << Part("xl/worksheets/0.xml");
        EXPECT_EQ(Read("A1") + Read("B4"), "11");
    }
}

TEST_F(WorkbookCells, WithTextFormatHoldTexts)
{
    Make({{"Data", {{"A1", "<v>1</v>"}, {"B1", "<v>1</v>"}}}});
    for (int opening = 0; opening < 3; ++opening) {
        WorkbookFile workbook(path, false);
        for (const CellPlace place : {CellPlace{1, 1}, CellPlace{1, 2}, CellPlace{2 + opening, 1}}) {
            workbook.SetTextFormat(1, place);
            // Entered after the format is set, because the format decides whether "=1" is a text
            // or a formula.
            workbook.Enter(1, place, "=1");
        }
        workbook.Save();
    }
    EXPECT_EQ(Read("A1"), "=1");
    EXPECT_EQ(Read("A4"), "=1");
    const std::string styles = Part("xl/styles.xml");
    // One default and one text format: the latter is found again instead of being added for each
    // cell and opening.
    EXPECT_NE(styles.find("<cellXfs count=\"2\">"), std::string::npos) << styles;
}

TEST_F(WorkbookCells, CanHaveTextFormatWhereTheWorkbookHadNoStyles)
{
    constexpr const char* fonts = "<fonts><font/></fonts>";
    // Cells without a format of their own use the first one, so a default has to stand before the
    // text format, or A1 would count as text. The list also belongs between fonts and dxfs, as the
    // order of these elements is fixed.
    for (const std::string styles : {"", "<cellXfs/>"}) {
        Make({{"Data", {{"A1", "<v>1</v>"}}}});
        WorkbookPackage package(path);
        package.Add("xl/styles.xml", "styles+xml", "<styleSheet>" + (fonts + styles) + "<dxfs/></styleSheet>");
        package.Link("xl/workbook.xml", "xl/styles.xml", "/styles");
        package.Save(path);
        WorkbookFile workbook(path, false);
        workbook.Enter(1, {2, 1}, "1.50");
        workbook.SetTextFormat(1, {3, 1});
        workbook.Enter(1, {3, 1}, "1.50");
        workbook.Save();
        EXPECT_EQ(Read("A1") + " " + Read("A2") + " " + Read("A3"), "1 1.5 1.50");
        const std::string saved = Part("xl/styles.xml");
        EXPECT_NE(saved.find("<fonts><font/></fonts><cellXfs count=\"2\"><xf/><xf "), std::string::npos) << saved;
    }
}

TEST_F(WorkbookCells, BeyondTheSheetAreEmptyAndCannotBeWritten)
{
    Make({{"Data", {}}});
    WorkbookFile workbook(path, false);
    EXPECT_EQ(workbook.Text(1, {mostRows + 1, 1}), "");
    EXPECT_THROW(workbook.Enter(1, {mostRows + 1, 1}, "1"), WorkbookError);
    EXPECT_THROW(workbook.Enter(1, {1, 0}, "1"), WorkbookError);
    // One character more than the 32767 that a cell can hold.
    EXPECT_THROW(workbook.Enter(1, {1, 1}, std::string(32768, 'a').c_str()), WorkbookError);
    EXPECT_THROW(workbook.Enter(1, {1, 1}, "half a character: \xFF"), WorkbookError);
    EXPECT_THROW(workbook.Text(2, {1, 1}), WorkbookError);
}

TEST_F(WorkbookCells, OfNewRowsLookLikeTheirColumn)
{
    Make(
        {{"Data", {{"B2", "<v>1</v>"}}, "<dimension ref=\"B2\"/><cols><col min=\"2\" max=\"3\" style=\"7\"/></cols>"}});
    // Row 4 is written last but has to stand before row 5 in the file. The style of B:C goes to
    // the new C4 and C5 but not to D5, and the dimension grows from B2 to B2:D5.
    Write({{"C5", "1"}, {"D5", "1"}, {"C4", "1"}});
    const std::string xml = Part("xl/worksheets/0.xml");
    for (const char* part :
         {"<dimension ref=\"B2:D5\"/>", "<row r=\"4\"><c r=\"C4\" s=\"7\"><v>1</v></c></row><row r=\"5\">",
          "<c r=\"C5\" s=\"7\"><v>1</v></c><c r=\"D5\"><v>1</v></c></row>"})
        EXPECT_NE(xml.find(part), std::string::npos) << part << "\n" << xml;
}

TEST_F(WorkbookCells, OfTextRowsAndColumnsKeepWhatIsTypedEvenWhenTheyAreNew)
{
    Make({{"Data", {{"A1", "<v>1</v>"}}, "<cols><col min=\"3\" max=\"3\" style=\"1\"/></cols>"}});
    WorkbookPackage package(path);
    package.Add(
        "xl/styles.xml", "styles+xml",
        "<styleSheet><numFmts><numFmt numFmtId=\"164\" formatCode=\"0.0\"/><numFmt numFmtId=\"170\" "
        "formatCode=\"@\"/></numFmts><cellXfs><xf numFmtId=\"164\"/><xf numFmtId=\"170\"/></cellXfs></styleSheet>");
    package.Link("xl/workbook.xml", "xl/styles.xml", "/styles");
    // A row's format counts when customFormat is set with it. Style 1 has the number format 170,
    // which is "@", so row 2 is a text row before it has any cells.
    pugi::xml_node row =
        package.Get("xl/worksheets/0.xml").xml.document_element().child("sheetData").append_child("row");
    for (const auto& [name, value] : {std::pair("r", 2), {"s", 1}, {"customFormat", 1}})
        row.append_attribute(name).set_value(value);
    package.Get("xl/worksheets/0.xml").isChanged = true;
    package.Save(path);
    // A2 takes the text format from its row and C5 from its column, so 12E4 and =1 stay as typed;
    // B5 has neither and becomes a number.
    Write({{"A2", "12E4"}, {"C5", "=1"}, {"B5", "1.50"}});
    EXPECT_EQ(Read("A2") + " " + Read("C5") + " " + Read("B5"), "12E4 =1 1.5");

    WorkbookFile workbook(path, false);
    workbook.SetGeneralFormat(1, {5, 3});
    workbook.Enter(1, {5, 3}, "1.50");
    EXPECT_EQ(workbook.Text(1, {5, 3}), "1.5");
}

TEST_F(WorkbookCells, OfOtherProgramsMayHavePrefixesAndNoPlaces)
{
    Make({{"Data", {}}});
    // Without r, a cell's place follows from counting: the empty first cell of the second row is
    // A2, which puts the 4 into B2. New cells need the prefix x as well, or they would not belong
    // to the namespace of the sheet.
    WorkbookPackage package(path);
    package.Add(
        "xl/worksheets/0.xml", "",
        "<x:worksheet xmlns:x=\"http://schemas.openxmlformats.org/spreadsheetml/2006/main\"><x:sheetData><x:row>"
        "<x:c><x:v>1</x:v></x:c><x:c><x:v>2</x:v></x:c></x:row><x:row><x:c/><x:c><x:v>4</x:v></x:c></x:row>"
        "</x:sheetData></x:worksheet>");
    package.Save(path);
    Write({{"C1", "3"}, {"A2", "5"}});
    EXPECT_EQ(Read("A1") + Read("B1") + Read("C1") + Read("A2") + Read("B2"), "12354");
    EXPECT_NE(Part("xl/worksheets/0.xml").find("<x:c r=\"C1\"><x:v>3</x:v></x:c></x:row>"), std::string::npos);
}

// Formulas use these names, and a file in which both differ counts as damaged.
TEST_F(WorkbookCells, ThatNameColumnsOfATableCannotBeWritten)
{
    Make({{"Data", {{"B2", "<is><t>Size</t></is>", "t=\"inlineStr\""}}}});
    AddTable("<table ref=\"B2:C9\"/>");
    EXPECT_THROW(Write({{"C2", "Width"}}), WorkbookError);
    // C3 lies below the header row of B2:C9 and D2 beside the table, so neither names a column.
    Write({{"C3", "3"}, {"D2", "Width"}});
    EXPECT_EQ(Read("B2") + Read("C3") + Read("D2"), "Size3Width");
}

TEST(DateFormats, AreToldFromOthers)
{
    for (const char* format : {"yyyy\\-mm\\-dd", "h:mm AM/PM", "[$-409]d. mmm", "[Red]mm:ss", "\"am \"D.M."})
        EXPECT_TRUE(IsDateFormat(format)) << format;
    // Here the letters are quoted, escaped, part of a colour or currency, or follow _ or *, where
    // they are no date code. Hours or seconds in brackets, as in [h], measure a duration, not a
    // time of day. The last three end before their quote, bracket or escape is complete.
    for (const char* format : {"General", "@", "0.00E+00", "# ##0,00\\ \\d", "0.0 \"mm\"", "[Magenta]0", "_d0*s",
                               "[h]:mm", "[H]:MM", "[SS]", "#,##0 [$USD]", "\"day", "[d", "\\"})
        EXPECT_FALSE(IsDateFormat(format)) << format;
}

TEST_F(WorkbookCells, WithDateFormatAreReadAsDates)
{
    // 45351 and 43889 are the same day because the two date systems lie 1462 days apart. 59 and 61
    // are neighbours in the calendar, as the numbers count a 29 February 1900 that never was. The
    // fraction is the time, 0.75 being 18:00, and 0.5 alone reads as a time without a date.
    // Numbers below 0 or after 9999-12-31 stay numbers, as do those whose format is no date.
    const struct {
        const char *format, *settings, *number, *text;
    } cases[] = {
        {"14", "", "45351", "2024-02-29"},
        {"22", "", "45351.75", "2024-02-29 18:00:00"},
        {"164", "", "45351", "2024-02-29"},
        {"164", "date1904=\"1\"", "43889", "2024-02-29"},
        {"14", "", "59", "1900-02-28"},
        {"14", "", "61", "1900-03-01"},
        {"14", "", "2958465", "9999-12-31"},
        {"20", "", "0.5", "12:00:00"},
        {"14", "", "-3", "-3"},
        {"14", "", "2958466", "2958466"},
        {"9", "", "0.25", "0.25"},
        {"165", "", "2.5", "2.5"},
    };
    for (const auto& [format, settings, number, text] : cases) {
        Make({{"Data", {{"A1", std::string("<v>") + number + "</v>", "s=\"1\""}}}},
             std::string("<workbookPr ") + settings + "/>");
        WorkbookPackage package(path);
        package.Add("xl/styles.xml", "styles+xml",
                    std::string("<styleSheet><numFmts><numFmt numFmtId=\"164\" formatCode=\"d. mmmm yyyy\"/><numFmt "
                                "numFmtId=\"165\" formatCode=\"0.0 &quot;mm&quot;\"/></numFmts><cellXfs><xf/><xf "
                                "numFmtId=\"") +
                        format + "\"/></cellXfs></styleSheet>");
        package.Link("xl/workbook.xml", "xl/styles.xml", "/styles");
        package.Save(path);
        EXPECT_EQ(Read("A1"), text) << format << " " << number;
    }
}

// Calc and Gnumeric show them so, too.
TEST_F(WorkbookCells, WithoutOwnFormatHaveThatOfTheirRowOrColumn)
{
    // C1 has its own format 0, which goes before the date format of its column. B1 has none in
    // cell, row or column and counts as General, not as the first format of the list, which is a
    // percent format.
    Make({{"Data",
           {{"A1", "<v>45351</v>"}, {"B1", "<v>45351</v>"}, {"C1", "<v>45351</v>", "s=\"0\""}},
           "<cols><col min=\"1\" max=\"1\" style=\"1\"/><col min=\"3\" max=\"3\" style=\"1\"/></cols>"}});
    WorkbookPackage package(path);
    package.Add("xl/styles.xml", "styles+xml",
                "<styleSheet><cellXfs><xf numFmtId=\"9\"/><xf numFmtId=\"14\"/></cellXfs></styleSheet>");
    package.Link("xl/workbook.xml", "xl/styles.xml", "/styles");
    package.Save(path);
    EXPECT_EQ(Read("A1") + " " + Read("B1") + " " + Read("C1"), "2024-02-29 45351 45351");
    WorkbookFile workbook(path, true);
    EXPECT_EQ(workbook.NumberFormat(1, {1, 1}), "mm-dd-yy");
    EXPECT_EQ(workbook.NumberFormat(1, {1, 2}), "General");
    EXPECT_EQ(workbook.NumberFormat(1, {1, 3}), "0%");
}

// Formulas and filters of the table would miss them.
TEST_F(WorkbookCells, WrittenDirectlyBelowATableBecomeARowOfIt)
{
    // B4 may be written here, but C4 is still locked, so the table doesn't take the row.
    constexpr const char* unlocked = "<sheetProtection sheet=\"1\"/>"
                                     "<protectedRanges><protectedRange sqref=\"B4\"/></protectedRanges>";
    // The table takes the row when something is written right below it, within its columns, the
    // row is free there and no totals row ends the table. A merged range prevents this if it
    // touches B4:C4, as C4:D5 does; A3:A5, D3:E6 and B5:C6 surround these cells without touching
    // them.
    const struct {
        const char *attributes, *neighbour, *place, *typed, *range, *before = "";
    } cases[] = {
        {"", "D4", "B4", "1", "B2:C4"},
        {"", "D4", "C4", "=1+1", "B2:C4"},
        {"", "D4", "B4", "", "B2:C3"},
        {"", "D4", "B5", "1", "B2:C3"},
        {"", "D4", "A4", "1", "B2:C3"},
        {"", "C4", "B4", "1", "B2:C3"}, // it is somebody else's row
        {" totalsRowCount=\"1\"", "D4", "B4", "1", "B2:C3"},
        {"", "D4", "B4", "1", "B2:C3", unlocked},
        {"", "D4", "B4", "1", "B2:C3", "<mergeCells><mergeCell ref=\"C4:D5\"/></mergeCells>"},
        {"", "D4", "B4", "1", "B2:C4",
         "<mergeCells><mergeCell ref=\"A3:A5\"/><mergeCell ref=\"D3:E6\"/><mergeCell ref=\"B5:C6\"/></mergeCells>"},
    };
    for (const auto& [attributes, neighbour, place, typed, range, before] : cases) {
        const auto table = [&](const char* cells) {
            const std::string reference = std::string(" ref=\"") + cells + "\"";
            return "<table" + reference + attributes + "><autoFilter" + reference + "/></table>";
        };
        Make({{"Data", {{neighbour, "<v>1</v>"}}, before}});
        AddTable(table("B2:C3"));
        Write({{place, typed}});
        EXPECT_TRUE(Part("xl/tables/table1.xml").ends_with(table(range))) << place << typed;
    }
}

// Spreadsheet programs neither show their values nor keep them.
TEST_F(WorkbookCells, ThatAreMergedWithOthersCannotBeWritten)
{
    Make({{"Data",
           {{"A1", "<v>1</v>"}},
           "<mergeCells><mergeCell ref=\"F1:G1\"/><mergeCell ref=\"A2:B3\"/></mergeCells>"}});
    for (const char* hidden : {"B2", "A3", "B3", "G1"}) EXPECT_THROW(Write({{hidden, "5"}}), WorkbookError) << hidden;
    Write({{"A2", "2"}, {"C3", "3"}});
    EXPECT_EQ(Read("A1") + Read("A2") + Read("C3"), "123");
}

// As in spreadsheet programs. New cells look like their row or column, which may leave them unlocked.
TEST_F(WorkbookCells, ThatAreLockedCannotBeWrittenWhileTheirWorksheetIsProtected)
{
    constexpr const char* places[] = {"A1", "B1", "A2", "B2", "A3", "C9", "D9"};
    // A range that asks for nothing opens its cells, here A1 and D8:E9. Those for A3 each ask for
    // a password or name permitted users, so A3 stays locked.
    const std::string ranges =
        "<sheetProtection sheet=\"true\"/><protectedRanges><protectedRange sqref=\"A1 D8:E9\"/>"
        "<protectedRange password=\"CC1A\" sqref=\"A3\"/>"
        "<protectedRange algorithmName=\"SHA-512\" hashValue=\"aGFzaA==\" sqref=\"A3\"/>"
        "<protectedRange securityDescriptor=\"O:WDG:WD\" sqref=\"A3\"/><protectedRange sqref=\"A3\">"
        "<securityDescriptor>O:WDG:WD</securityDescriptor></protectedRange></protectedRanges>";
    // Cells are locked by default, so under protection those with style 1 are writable: B1 by its
    // own, A2 by its row, C9 by its column. B2 has its own style 0 and stays locked within the
    // unlocked row 2. With sheet="0" the password alone protects nothing.
    const struct {
        std::string protection;
        const char *defaultStyle, *writable;
    } cases[] = {
        {"", "<xf/>", "A1 B1 A2 B2 A3 C9 D9 "},
        {"<sheetProtection sheet=\"0\" password=\"CC1A\"/>", "<xf/>", "A1 B1 A2 B2 A3 C9 D9 "},
        {"<sheetProtection sheet=\"1\"/>", "<xf/>", "B1 A2 C9 "},
        {"<sheetProtection sheet=\"1\"/>", "<xf><protection locked=\"false\"/></xf>", "A1 B1 A2 B2 A3 C9 D9 "},
        {ranges, "<xf/>", "A1 B1 A2 C9 D9 "},
    };
    for (const auto& [protection, defaultStyle, writable] : cases) {
        Make({{"Data", {}}, {"Notes", {}}});
        WorkbookPackage package(path);
        package.Add("xl/worksheets/0.xml", "",
                    "<worksheet><cols><col min=\"3\" max=\"3\" style=\"1\"/></cols><sheetData>"
                    "<row r=\"1\"><c r=\"A1\"/><c r=\"B1\" s=\"1\"><f>1+1</f></c></row>"
                    "<row r=\"2\" s=\"1\" customFormat=\"1\"><c r=\"B2\" s=\"0\"/></row></sheetData>" +
                        protection + "</worksheet>");
        package.Add("xl/styles.xml", "styles+xml",
                    std::string("<styleSheet><cellXfs>") + defaultStyle +
                        "<xf><protection locked=\"0\"/></xf></cellXfs></styleSheet>");
        package.Link("xl/workbook.xml", "xl/styles.xml", "/styles");
        package.Save(path);
        std::string written;
        for (const std::string place : places) {
            // Opened anew for each place and not saved, so one attempt can't affect the next.
            WorkbookFile workbook(path, false);
            workbook.SetTextFormat(2, CellPlace::Read(place));
            workbook.Enter(2, CellPlace::Read(place), "=5");
            try {
                workbook.Enter(1, CellPlace::Read(place), "=5");
                // The text format must take over the unlocked state of the cell, or the second
                // Enter would be refused.
                workbook.SetTextFormat(1, CellPlace::Read(place));
                workbook.Enter(1, CellPlace::Read(place), "5");
                written += place + " ";
            } catch (const WorkbookError& error) {
                EXPECT_NE(std::string(error.what()).find("\"Data\" is protected"), std::string::npos) << error.what();
                EXPECT_THROW(workbook.SetTextFormat(1, CellPlace::Read(place)), WorkbookError);
            }
        }
        EXPECT_EQ(written, writable) << protection;
    }
}

using WorkbookOnDisk = KnownWorkbook;

TEST_F(WorkbookOnDisk, IsRefusedWithAReasonWhenItCannotBeRead)
{
    using namespace std::string_literals;
    // The suffix s keeps the null characters; without it, the string would end at the first one.
    // The space before the first E ends the escape \xE0, which would otherwise take in the E as a
    // further digit.
    const struct {
        std::string content;
        const char* message;
    } cases[] = {
        {"\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", "is an .xls workbook"},
        {"\xD0\xCF\x11\xE0 E\0n\0c\0r\0y\0p\0t\0e\0d\0P\0a\0c\0k\0a\0g\0e\0"s, "has a password"},
        {"", "is empty"},
        {"Width,Height\n", "is plain text"},
        {"\xFF\xFEW\0i\0"s, "is plain text"},
        {"\xEF\xBB\xBF\n<html>", "is a web page"},
        {"\x89PNG\r\n\0"s, "is no workbook"},
    };
    for (const auto& [content, message] : cases) {
        // The unnamed stream is closed at the end of the statement, so the content is in the file
        // before Read opens it.
        std::ofstream(path, std::ios::binary) << content;
        EXPECT_NE(Read("A1").find(message), std::string::npos) << Read("A1");
    }
    std::filesystem::remove(path);
    EXPECT_NE(Read("A1").find("No such file"), std::string::npos);
    // Opening a pipe for reading normally waits for a writer, and none comes here, so the pipe has
    // to be refused without waiting.
    mkfifo(path.c_str(), 0600);
    EXPECT_NE(Read("A1").find("can't be read"), std::string::npos);
}

TEST_F(WorkbookOnDisk, TellsThatItsEndIsMissingWhereverItWasCutOff)
{
    Make({{"Data", {}}});
    // Each round cuts one more byte off the same file, so one workbook serves for all lengths.
    for (std::uintmax_t size = std::filesystem::file_size(path) - 1; size >= 2; --size) { // it begins with "PK"
        std::filesystem::resize_file(path, size);
        EXPECT_NE(Read("A1").find("end of the workbook is missing"), std::string::npos) << size << ": " << Read("A1");
    }
}

TEST_F(WorkbookOnDisk, CannotBeSavedWhenOpenForReading)
{
    Make({{"Data", {}}});
    WorkbookFile workbook(path, true);
    // Entering works in memory; the refusal comes with Save, and A1 in the file stays empty.
    workbook.Enter(1, {1, 1}, "1");
    EXPECT_TRUE(workbook.IsReadOnly());
    EXPECT_THROW(workbook.Save(), WorkbookError);
    EXPECT_EQ(Read("A1"), "");
}

TEST_F(WorkbookOnDisk, StaysUsableAfterASave)
{
    WorkbookFile workbook(2);
    workbook.SaveAs(path, false);
    workbook.Enter(2, {1, 1}, "1");
    workbook.Save();
    // This sheet is changed after a save that stored the other one, and the file must hold both
    // values in the end.
    workbook.Enter(1, {1, 1}, "2");
    workbook.Save();
    EXPECT_EQ(Read("A1", 1) + Read("A1", 2), "21");
}
