/*
 * Holds the catalogs, the rows of catalog_keys.txt and the strings in the sources against one
 * another, so that a text, a row or a use without its counterpart fails a test. AskedFor reads the
 * rows once; the tests compare them with the catalogs in both directions and then with what
 * KeysInCode finds. The last two tests look at the texts themselves: the blanks at their ends, the
 * characters they mustn't contain and the names that must differ.
 */
#include "KeysInCode.h"
#include "QarMsgCatalog.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <map>
#include <set>
#include <sstream>
#include <vector>

namespace
{
using Key = std::pair<std::string, std::string>; // catalog and key

struct Row {
    // The highest parameter number that the text may use; it may use fewer.
    int parameters = 0;
    std::vector<std::string> parts; // of a key that the code puts together; "-" and why when nobody asks for it
};

// tests/platform/catalog_keys.txt
const std::map<Key, Row>& AskedFor()
{
    static const auto keys = [] {
        std::map<Key, Row> rows;
        std::ifstream file(CATALOG_KEYS);
        for (std::string line; std::getline(file, line);) {
            std::istringstream row(line);
            std::string catalog, key;
            int parameters = 0;
            // Comments and lines without a catalog, a key and a number are passed over. The words
            // after the number become the parts, so "Some Key.1 2 Key. x" gives 2 parameters and
            // the parts "Key." and "x".
            if (line.starts_with('#') || !(row >> catalog >> key >> parameters)) continue;
            const std::vector<std::string> parts{std::istream_iterator<std::string>(row), {}};
            rows[{catalog, key}] = {parameters, parts};
        }
        return rows;
    }();
    return keys;
}

constexpr const char* missingRow = ": tests/platform/catalog_keys.txt needs a row for each key, too";

std::string Text(const std::string& catalog, const std::string& key)
{
    // The characters are copied into a std::string while the temporary they come from still lives.
    return QarGetNlsString(catalog.c_str(), key.c_str()).CastToCharPtr();
}
} // namespace

TEST(CatalogTexts, EveryKeyThatIsAskedForHasAText)
{
    // Without rows the loop would check nothing and pass.
    ASSERT_FALSE(AskedFor().empty());
    for (const auto& [row, asked] : AskedFor()) {
        const auto& [catalog, key] = row;
        QarMsgCatalog messages;
        EXPECT_TRUE(messages.LoadMsgCatalog(catalog.c_str())) << catalog;
        const QarMessage message = messages.GetCatalogMsg(key.c_str());
        EXPECT_FALSE(Text(catalog, key).empty()) << catalog << " " << key;
        EXPECT_LE(message.GetNbParameters(), asked.parameters) << catalog << " " << key;
    }
}

TEST(CatalogTexts, NobodyWritesTextsThatAreNeverAskedFor)
{
    for (const auto& file : std::filesystem::directory_iterator(RESOURCES)) {
        const std::string catalog = file.path().stem();
        std::ifstream lines(file.path());
        for (std::string line; std::getline(lines, line);) {
            if (line.empty() || line.starts_with('#')) continue;
            // The key runs from the first column to the first blank, so an indented entry would
            // give an empty key and fail.
            const std::string key = line.substr(0, line.find(' '));
            EXPECT_TRUE(AskedFor().contains({catalog, key})) << catalog << " " << key << missingRow;
        }
    }
}

TEST(CatalogTexts, CodeAsksForThemAndForNoOthers)
{
    const KeysInCode code(SOURCES);
    std::set<std::string> keys, others = {"Trace"}; // which stands beside functions that have titles
    for (const auto& [row, asked] : AskedFor()) {
        const auto& [catalog, key] = row;
        // There are three kinds of row: without parts the whole key must stand in the code, with
        // "-" it mustn't, and otherwise each part must.
        const bool isUnused = !asked.parts.empty() && asked.parts.front() == "-";
        if (asked.parts.empty() || isUnused)
            EXPECT_EQ(code.Has(key), !isUnused) << catalog << " " << key;
        else
            for (const std::string& part : asked.parts) EXPECT_TRUE(code.Has(part)) << catalog << " " << key;
        if (catalog != "QarFeatureNames") keys.insert(key); // whose keys are types
        others.insert(asked.parts.begin(), asked.parts.end());
        others.insert(catalog);
    }
    // A string that Unknown reports is accepted if it is a part, a catalog's name or Trace.
    for (const std::string& text : code.Unknown(keys))
        EXPECT_TRUE(others.contains(text)) << "No catalog has " << text << missingRow;
    for (const auto& [catalog, key] : code.BesideCatalog())
        EXPECT_TRUE(AskedFor().contains({catalog, key})) << catalog << " " << key << missingRow;
}

// What follows or precedes these texts stands directly beside them.
TEST(CatalogTexts, PartsOfMessagesBringTheirSeparators)
{
    const struct {
        const char* catalog;
        const char* key;
        // ComingFrom and DueTo follow other text directly, so they need a blank in front as well
        // as behind.
        bool beginsWithBlank;
    } cases[] = {
        {"QarDuvEvaluationErrors", "OutOfBounds", false},
        {"QarDuvEvaluationErrorsVelora", "LineNumber", false},
        {"QarJuxEvaluationErrors", "SyntaxError", false},
        {"QarJuxGeneralMessages", "EvaluationError.Title", false},
        {"QarJuxGeneralMessages", "EvaluationError.ComingFrom", true},
        {"QarJuxGeneralMessages", "EvaluationError.DueTo", true},
        {"QarZebDebugInfo", "ExprValue", false},
        {"QarZebDebugInfo", "ExprType", false},
        {"QarZebDebugInfo", "ExprIteration", false},
        {"QarZebDebugInfo", "ExprCondition", false},
        {"QarZebDebugInfo", "ExpressionEvaluation", false},
        {"QarZebDebugInfo", "ExpressionFinEvaluation", false},
    };
    for (const auto& row : cases) {
        const std::string text = Text(row.catalog, row.key);
        EXPECT_TRUE(text.ends_with(' ')) << row.key;
        EXPECT_EQ(text.starts_with(' '), row.beginsWithBlank) << row.key;
    }
    // This one ends in a quotation mark, so what follows it stands inside the quotes.
    EXPECT_TRUE(Text("QarZebDebugInfo", "ExprBloc").ends_with('"'));
}

TEST(CatalogTexts, FitWhereTheyAreShown)
{
    std::set<std::string> setNames;
    for (const auto& [row, asked] : AskedFor()) {
        const auto& [catalog, key] = row;
        const std::string text = Text(catalog, key);
        const std::string_view forbidden = catalog == "QarZebDebugInfo" || catalog == "QarJuxDebugBehaviorsReport"
                                               ? "<>&"                             // in a page of HTML
                                           : catalog == "QarMethodName"   ? " \\`" // words and parts of paths
                                           : catalog == "QarFeatureNames" ? ".\\`" // begins a name like Formula.1
                                                                          : "";
        EXPECT_EQ(text.find_first_of(forbidden), text.npos) << catalog << " " << key;
    }
    // The insertion reports false for a text that is already there, so the three names must differ
    // from one another.
    for (const char* set : {"Parameters", "Relations", "ExternalParameters"})
        EXPECT_TRUE(setNames.insert(Text("QarMethodName", set)).second) << set;
}
