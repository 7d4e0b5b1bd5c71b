/*
 * Checks that broken workbook files lead to values or WorkbookErrors, and that a killed save
 * leaves a whole file. MakeSample writes a workbook with many kinds of cells; tests then damage
 * single parts or raw bytes of it, and Use reads, changes, saves and reopens the result. Random
 * damage comes from a seed, so it can be repeated. Use saves to the same path, so each round has
 * to put the file back first.
 */
#include "KilledProcess.h"
#include "KnownWorkbook.h"
#include "RandomSeries.h"
#include "WorkbookError.h"

#include <fstream>
#include <iterator>
#include <random>
#include <zip.h>

namespace
{
std::string Content(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
} // namespace

class DamagedWorkbook : public KnownWorkbook
{
  protected:
    // MakeSample must give each of these parts some content, as random places are taken modulo its
    // length.
    static constexpr const char* parts[] = {"[Content_Types].xml",        "_rels/.rels",         "xl/workbook.xml",
                                            "xl/_rels/workbook.xml.rels", "xl/worksheets/0.xml", "xl/worksheets/1.xml",
                                            "xl/sharedStrings.xml",       "xl/styles.xml"};

    void MakeSample()
    {
        // B3 has no formula of its own, but refers by si to the shared one of B2.
        const char* shared = "<f t=\"shared\" si=\"0\"/><v>1</v>";
        // The 0 in A1 is an index into the shared strings, which are added below, and so means
        // "one".
        Make({{"Data",
               {{"A1", "<v>0</v>", "t=\"s\" s=\"1\""},
                {"B1", "<is><r><t>two</t></r></is>", "t=\"inlineStr\""},
                {"A2", "<v>2.5</v>"},
                {"B2", "<f t=\"shared\" ref=\"B2:B3\" si=\"0\">A2*Width</f><v>1</v>"},
                {"A3", "<v>1</v>", "t=\"b\""},
                {"B3", shared}},
               "<dimension ref=\"A1:B3\"/><cols><col min=\"1\" max=\"2\" style=\"1\"/></cols>"},
              {"Sums",
               {{"A1", "<f>SUM(Data!A:A)</f><v>1</v>"},
                {"B1", "<f t=\"array\" ref=\"B1:B2\">Data!A2:A3*2</f><v>1</v>"},
                {"B2", "<v>1</v>"}}}},
             "<definedNames><definedName name=\"Width\">Data!$A$2</definedName></definedNames>");
        WorkbookPackage package(path);
        package.Add("xl/sharedStrings.xml", "sharedStrings+xml", "<sst><si><t>one</t></si></sst>");
        package.Link("xl/workbook.xml", "xl/sharedStrings.xml", "/sharedStrings");
        package.Add(
            "xl/styles.xml", "styles+xml",
            "<styleSheet><cellXfs count=\"2\"><xf numFmtId=\"0\"/><xf numFmtId=\"49\"/></cellXfs></styleSheet>");
        package.Link("xl/workbook.xml", "xl/styles.xml", "/styles");
        package.Save(path);
    }

    // With any bytes.
    void ReplacePart(const char* name, const std::string& bytes)
    {
        // Works on the zip archive itself, since a WorkbookPackage keeps a part as parsed XML,
        // where broken text has no place.
        zip_t* file = zip_open(path.c_str(), 0, nullptr);
        ASSERT_TRUE(file);
        ASSERT_GE(zip_file_add(file, name, zip_source_buffer(file, bytes.data(), bytes.size(), 0), ZIP_FL_OVERWRITE),
                  0);
        // The source only points to bytes, and zip_close is what reads them, so they must live
        // until here.
        ASSERT_EQ(zip_close(file), 0);
    }

    // Whatever the file holds gives values or errors.
    void Use()
    {
        // Exceptions other than WorkbookError are not caught and fail the test.
        const auto attempt = [](const auto& use) {
            try {
                use();
            } catch (const WorkbookError& error) {
                EXPECT_NE(std::string(error.what()), "");
            }
        };
        // The outer attempt is for opening and saving. The inner ones let the work go on after a
        // single cell has failed.
        attempt([&] {
            WorkbookFile workbook(path, false);
            // One row and one column beyond the sample's A1:B3, so that absent cells are read too.
            for (int sheet = 1; sheet <= 2; ++sheet)
                for (int row = 1; row <= 4; ++row)
                    for (int column = 1; column <= 3; ++column) attempt([&] { workbook.Text(sheet, {row, column}); });
            // A1 and B2 exist, B2 as the head of the shared formula; the sample has no row 5.
            for (const CellPlace place : {CellPlace{1, 1}, CellPlace{2, 2}, CellPlace{5, 1}}) {
                attempt([&] { workbook.SetTextFormat(1, place); });
                attempt([&] { workbook.Enter(1, place, "5"); });
            }
            workbook.Save();
            // Reads what Save has just written, so a save that breaks the file shows.
            WorkbookFile(path, true).Text(1, {2, 2});
        });
    }
};

TEST_F(DamagedWorkbook, GivesValuesOrErrorsWhateverItsPartsHold)
{
    MakeSample();
    const std::string sample = Content(path);
    std::vector<std::string> contents;
    for (const char* part : parts) contents.push_back(Part(part));
    const std::string pieces[] = {
        "<",   ">",       "/",           "\"",           "&",      "0",   "-1", "99999999999", "A1",
        "XFD", "1048576", "A1:XFD9",     "<c r=\"A1\">", "</row>", "'",   "[",  "!",           ":",
        "<f>", "</f>",    "t=\"array\"", "si=\"0\"",     "x:",     "\xFF"};
    ForEachSeed({10, 10}, {1000, 10}, [&](unsigned seed, int rounds) {
        std::mt19937 random(seed);
        const auto below = [&](std::size_t end) { return random() % end; };
        for (; rounds; --rounds) {
            // The temporary stream closes at the end of this statement, so ReplacePart finds the
            // whole file.
            std::ofstream(path, std::ios::binary) << sample;
            const std::size_t part = below(std::size(parts));
            std::string changed = contents[part];
            // Makes one to four changes: about a third copy up to 39 characters to another place,
            // the others put a piece over up to 3 characters.
            for (std::size_t i = below(4); i < 4; ++i) {
                const std::size_t place = below(changed.size()), length = below(40);
                if (below(3) == 0)
                    changed.insert(below(changed.size()), changed.substr(place, length));
                else
                    changed.replace(place, below(4), pieces[below(std::size(pieces))]);
            }
            SCOPED_TRACE(changed);
            ReplacePart(parts[part], changed);
            Use();
            // An ASSERT in ReplacePart leaves only that function, so this check is what ends the
            // rounds.
            if (HasFailure()) return;
        }
    });
}

TEST_F(DamagedWorkbook, GivesValuesOrErrorsWhateverItsBytesAre)
{
    MakeSample();
    const std::string sample = Content(path);
    ForEachSeed({10, 10}, {1000, 10}, [&](unsigned seed, int rounds) {
        std::mt19937 random(seed);
        for (; rounds; --rounds) {
            std::string changed = sample;
            // i starts at 0 to 2, so one to three bytes are set.
            for (int i = random() % 3; i < 3; ++i) changed[random() % changed.size()] = static_cast<char>(random());
            if (random() % 5 == 0) changed.resize(random() % changed.size());
            std::ofstream(path, std::ios::binary) << changed;
            Use();
            if (HasFailure()) return;
        }
    });
}

TEST_F(DamagedWorkbook, CannotTakeAllMemoryOrStack)
{
    const auto repeat = [](const std::string& text, int count) {
        std::string all;
        for (; count > 0; --count) all += text;
        return all;
    };
    const auto sheet = [](const std::string& cells) {
        return "<worksheet><sheetData>" + cells + "</sheetData></worksheet>";
    };
    const std::string cell = "<row r=\"1\"><c r=\"A1\">", end = "</c></row>";
    // In order: too much text, elements nested 100000 deep, a formula with 100000 open
    // parentheses, and a row with the largest 32-bit number before one without a number. An empty
    // message means that writing has to succeed.
    const struct {
        std::string content;
        const char* message; // of the error, when A1 is written
    } cases[] = {
        {std::string(35'000'000, '<'), "holds too much"},
        {sheet(cell + "<v>" + repeat("<a>", 100'000) + repeat("</a>", 100'000) + "</v>" + end), "nested too deeply"},
        {sheet(cell + "<f>" + repeat("A2!", 100'000) + repeat("(", 100'000) + "</f>" + end), ""},
        {sheet("<row r=\"2147483647\"/><row/>"), "damaged"},
    };
    for (const auto& [content, message] : cases) {
        MakeSample();
        ReplacePart("xl/worksheets/0.xml", content);
        std::string error;
        try {
            Write({{"A1", "5"}});
        } catch (const WorkbookError& reason) {
            error = reason.what();
        }
        EXPECT_EQ(error.empty(), !*message) << error;
        EXPECT_NE(error.find(message), std::string::npos) << error;
    }
}

TEST_F(DamagedWorkbook, NeverComesFromASaveThatIsKilled)
{
    std::vector<Cell> cells;
    std::vector<std::string> places;
    // All places are made before c_str is taken, because a growing vector may move its strings and
    // Cell keeps only the pointer.
    for (int row = 1; row <= 5000; ++row) places.push_back(CellPlace{row, 2}.Text());
    for (const std::string& place : places) cells.push_back({place.c_str(), "<v>1</v>"});
    Make({{"Data", cells}});
    Write({{"A1", "1"}});
    std::mt19937 random(1);
    for (int round = AreTestsLong() ? 500 : 5, saved = 1; round > 0; --round) {
        // Counts up in the process that is killed. saved keeps its value here, so a larger number
        // in A1 proves at least one finished save.
        const auto save = [&] {
            Write({{"A1", std::to_string(++saved).c_str()}});
            return true;
        };
        ASSERT_NO_FATAL_FAILURE(KillWhileSaving(save, random() % 50000));
        // An error message gives 0, so an unreadable file fails the next check.
        const int found = std::atoi(Read("A1").c_str());
        EXPECT_GT(found, saved);
        // The last row shows that the sheet is complete to its end.
        EXPECT_EQ(Read("B5000"), "1");
        saved = found;
    }
}
