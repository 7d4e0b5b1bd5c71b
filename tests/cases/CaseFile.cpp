/*
 * Reads case files and checks with GoogleTest what came out of each case. ReadCaseFile splits a
 * line from its end into text, expected result and shown message; ExpectOutcome compares these
 * with an outcome and leaves errors to ExpectError.
 */
#include "CaseFile.h"

#include <fstream>
#include <gtest/gtest.h>

namespace
{
std::string WithLineEnds(std::string text)
{
    for (std::size_t i = 0; (i = text.find("\\n", i)) != text.npos; ++i) text.replace(i, 2, 1, '\n');
    return text;
}

// What stands behind the mark, which goes, too.
std::optional<std::string> CutAt(std::string& text, std::string_view mark)
{
    const std::size_t end = text.rfind(mark);
    if (end == text.npos) return {};
    const std::string rest = text.substr(end + mark.size());
    text.resize(end);
    return rest;
}

// "error 2: text"
void ExpectError(const CaseLine& test, const std::string& error)
{
    const std::size_t colon = test.expected->find(": ");
    // The 6 skips "error ". In "error 2: text" the colon is at 7, so the line is "2", and the text
    // starts at 9.
    const std::string line = test.expected->substr(6, colon - 6), text = test.expected->substr(colon + 2);
    EXPECT_NE(error, "") << test.location << ": no error";
    EXPECT_NE(error.find(text), error.npos) << test.location << ": " << error;
    const std::string lineText = line == "0" ? "Line " : "Line " + line + ":";
    EXPECT_EQ(error.find(lineText) != error.npos, line != "0") << test.location << ": " << error;
    // Told once means that the first and the last find are the same; without any, both are npos.
    EXPECT_EQ(error.find("Line "), error.rfind("Line ")) << test.location << ": " << error;
}
} // namespace

std::vector<std::filesystem::path> CaseFiles()
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(CASES_FOLDER))
        if (entry.path().extension() == ".cases") files.push_back(entry.path());
    return files;
}

std::vector<CaseLine> ReadCaseFile(const std::filesystem::path& path)
{
    std::vector<CaseLine> lines;
    std::ifstream file(path);
    std::string text;
    for (int number = 1; std::getline(file, text); ++number) {
        if (text.empty() || text.starts_with('#')) continue;
        CaseLine line{path.filename().string() + ":" + std::to_string(number), WithLineEnds(text), {}, ""};
        line.expected = CutAt(line.text, " => ");
        // Cut only from what stands behind " => ", so the case's own text may contain ", shows: ".
        // The line `Message("Done") => 1, shows: Done` leaves "1" as expected and "Done" as shown.
        if (line.expected) line.shown = CutAt(*line.expected, ", shows: ").value_or("");
        lines.push_back(line);
    }
    return lines;
}

void ExpectOutcome(const CaseLine& test, const Outcome& outcome)
{
    if (!test.expected) {
        ADD_FAILURE() << test.location << ": no \" => \"";
    } else if (test.expected->starts_with("error ")) {
        ExpectError(test, outcome.error);
    } else {
        EXPECT_EQ(outcome.error, "") << test.location;
        EXPECT_EQ(outcome.value, *test.expected) << test.location;
    }
    // Checked after errors, too. With nothing expected, anything shown is a failure.
    const bool isShown =
        test.shown.empty() ? outcome.shown.empty() : outcome.shown.find(test.shown) != std::string::npos;
    EXPECT_TRUE(isShown) << test.location << ": " << outcome.shown;
}
