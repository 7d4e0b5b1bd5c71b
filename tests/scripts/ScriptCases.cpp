/*
 * Finds the *.cases files and splits their lines into statements, expected result and shown text.
 * Empty lines and those that start with # are skipped, and a line without an arrow is a test
 * failure but does not stop the reading.
 */
#include "ScriptCases.h"

#include <fstream>
#include <gtest/gtest.h>

namespace
{
std::string WithLineEnds(std::string text)
{
    for (std::size_t i = 0; (i = text.find("\\n", i)) != text.npos; ++i) text.replace(i, 2, 1, '\n');
    return text;
}
} // namespace

std::vector<std::filesystem::path> ScriptCaseFiles()
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(CASES_FOLDER))
        if (entry.path().extension() == ".cases") files.push_back(entry.path());
    return files;
}

std::vector<ScriptCase> ReadScriptCases(const std::filesystem::path& path)
{
    constexpr std::string_view arrow = " => ", shows = ", shows: ";
    std::vector<ScriptCase> cases;
    std::ifstream file(path);
    std::string line;
    // Skipped lines count too, so that the location fits the file.
    for (int number = 1; std::getline(file, line); ++number) {
        if (line.empty() || line.starts_with('#')) continue;
        ScriptCase next{path.filename().string() + ":" + std::to_string(number), "", "", ""};
        // The last arrow counts, so statements may hold one themselves.
        const std::size_t end = line.rfind(arrow);
        if (end == line.npos) {
            ADD_FAILURE() << next.location << ": no \" => \"";
            continue;
        }
        next.statements = WithLineEnds(line.substr(0, end));
        next.expected = WithLineEnds(line.substr(end + arrow.size()));
        if (const std::size_t comma = next.expected.find(shows); comma != line.npos) {
            // Has to be copied before resize cuts it off: "1, shows: Done" becomes "1" and "Done".
            next.shown = next.expected.substr(comma + shows.size());
            next.expected.resize(comma);
        }
        cases.push_back(next);
    }
    return cases;
}
