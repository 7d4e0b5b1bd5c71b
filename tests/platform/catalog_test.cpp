/*
 * Checks how catalogs are found and read, and how their texts are built from parameters. Tests
 * that need a catalog write it into the fixture's folder, which the search path names, and then
 * ask for texts by catalog name and key. The catalog names differ from test to test, so what one
 * test loads can't answer for another.
 */
#include "EnvironmentVariable.h"
#include "QarMsgCatalog.h"
#include "QarRscCatalog.h"
#include "TestFolder.h"

#include <fstream>
#include <gtest/gtest.h>

namespace
{
class Catalog : public testing::Test, protected TestFolder
{
  protected:
    void Write(const char* file, const char* text) { std::ofstream(folder / file) << text; }

    // The first folder holds no catalogs, so one is found only if the search goes on after the
    // semicolon.
    const EnvironmentVariable path{"QarMsgCatalogPath", ("/nowhere;" + folder.string()).c_str()};
};
} // namespace

TEST_F(Catalog, TextsKeepTheirBlanksAndEscapes)
{
    // The byte order mark is a literal of its own, since \xBF would otherwise take the F of First
    // as another hexadecimal digit.
    Write("TestTexts.QarNls", "\xEF\xBB\xBF"
                              "First = \"after a byte order mark\"\n"
                              "  # a comment = \"none\"\n"
                              "  Prefix.Line = \"Line {1}: \"\n"
                              "Escaped=\"say \\\"{1}\\\"\\n a\\\\b = c\"  \n"
                              "no entry\n"
                              "Greek = \"Δ\"\n");
    EXPECT_EQ(QarGetNlsString("TestTexts", "Prefix.Line", {"3"}), "Line 3: ");
    EXPECT_EQ(QarGetNlsString("TestTexts", "Escaped", {"x"}), "say \"x\"\n a\\b = c");
    EXPECT_EQ(QarGetNlsString("TestTexts", "Greek").GetLengthInChar(), 1);
    EXPECT_EQ(QarGetNlsString("TestTexts", "First"), "after a byte order mark");
    EXPECT_EQ(QarGetNlsString("TestTexts", "# a comment"), "");
    EXPECT_EQ(QarMsgCatalog::BuildMessage("TestTexts", "Missing", nullptr, 0, "default"), "default");
}

TEST_F(Catalog, ParametersAreTextAndNeverReadAgain)
{
    const QarUnicodeString parameters[] = {"{2}", "b"};
    // With two parameters, "{1}{3}." turns {1} into the text {2}, which then stays as it is, and
    // drops {3}; the highest number is still 3. A negative count sets no limit.
    const struct {
        const char* text;
        int count;
        const char* built;
        int highest;
    } cases[] = {
        {"{1}{2}", 2, "{2}b", 2}, {"{2}-{1}-{2}", 2, "b-{2}-b", 2}, {"{1}{3}.", 2, "{2}.", 3}, {"{2}", 1, "", 2},
        {"{2}", -1, "b", 2},      {"{} {x} {1", 2, "{} {x} {1", 0}, {"{{1}}", 2, "{{2}}", 1},  {"{0}", 2, "{0}", 0},
    };
    for (const auto& row : cases) {
        const QarMessage message((QarUnicodeString(row.text)));
        EXPECT_EQ(message.BuildMessage(parameters, row.count), row.built) << row.text;
        EXPECT_EQ(message.GetNbParameters(), row.highest) << row.text;
    }
}

TEST_F(Catalog, OnlyPlainNamesAreLookedUp)
{
    Write("Secret.QarNls", "Key = \"text\"\n");
    const std::string inside = folder.filename().string() + "/Secret";
    // With the parent folder as search path, the first name would lead to an existing file if it
    // were simply appended.
    path.Set(folder.parent_path().c_str());
    for (const std::string& name : {inside, "./" + inside, (folder / "Secret").string(), std::string()}) {
        QarMsgCatalog catalog;
        EXPECT_EQ(catalog.LoadMsgCatalog(name.c_str()), 0) << name;
    }
}

TEST_F(Catalog, ResourcesTellTheEndOfASeries)
{
    // An empty text still returns 1 and a missing key 0, so a caller can count up from Item.1
    // until the first 0.
    Write("TestSeries.QarRsc", "Item.1 = \"a\"\nItem.2 = \"\"\n");
    QarUnicodeString text;
    EXPECT_EQ(QarRscCatalog::BuildResource("TestSeries", "Item.1", text), 1);
    EXPECT_EQ(text, "a");
    EXPECT_EQ(QarRscCatalog::BuildResource("TestSeries", "Item.2", text), 1);
    EXPECT_EQ(QarRscCatalog::BuildResource("TestSeries", "Item.3", text), 0);
    EXPECT_EQ(QarRscCatalog::LoadRscCatalog("TestSeries", "/nowhere"), 0);
    QarUnicodeString backslashes = folder.c_str();
    backslashes.ReplaceAll("/", "\\");
    EXPECT_EQ(QarRscCatalog::LoadRscCatalog("TestSeries", backslashes), 1);
}
