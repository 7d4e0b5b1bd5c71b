#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

// Files *.cases show what a language does, one line a case:
//
//     # a comment
//     2*3 => 6
//     2/0 => error 1: zero
//     Message("Done") => 1, shows: Done
//
// The last " => " counts, and "\n" is a line end. An error is given by its line, 0 for none, and a part of its text; it
// is told once. What the user is shown is given by a part of it, too; a case that tells of nothing shows nothing.
struct CaseLine {
    std::string location; // file:line
    std::string text;
    std::optional<std::string> expected; // none in a line that is no case
    std::string shown;
};

struct Outcome {
    std::string value, error, shown;
};

// Those of the test's own folder.
std::vector<std::filesystem::path> CaseFiles();
// Without comments and empty lines.
std::vector<CaseLine> ReadCaseFile(const std::filesystem::path& path);
void ExpectOutcome(const CaseLine& test, const Outcome& outcome);
