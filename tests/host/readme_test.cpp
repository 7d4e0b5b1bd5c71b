#include "Shell.h"

#include <fstream>
#include <gtest/gtest.h>
#include <sstream>
#include <vector>

namespace
{
struct Example {
    std::string command, shown;
};

// They are indented. "$ " begins an example, whose command goes on in the next line when it ends with "\".
std::vector<Example> ExamplesOf(const char* file)
{
    const std::string indent = "    ", prompt = indent + "$ ";
    std::vector<Example> examples;
    bool isExample = false, isCommand = false;
    std::ifstream text(file);
    for (std::string line; std::getline(text, line);) {
        const bool isNext = line.starts_with(prompt);
        if (isNext) examples.emplace_back();
        isExample = isNext || (isExample && line.starts_with(indent));
        if (!isExample) continue;
        std::string& part = isNext || isCommand ? examples.back().command : examples.back().shown;
        part += line.substr(isNext ? prompt.size() : indent.size()) + "\n";
        isCommand = &part == &examples.back().command && line.ends_with('\\');
    }
    return examples;
}
} // namespace

// In one folder, as somebody types them who reads it from the top.
TEST(Readme, ShowsWhatItsExamplesPrint)
{
    const std::vector<Example> examples = ExamplesOf(PROJECT "/README.md");
    ASSERT_FALSE(examples.empty());

    constexpr char end = '\x1E'; // of what an example prints
    std::string commands = "ln -s \"$(command -v qareval)\" run; exec 2>&1\n";
    for (const Example& example : examples) commands += example.command + "printf '\\036'\n";
    std::istringstream output(RunCommand(commands + ":").output);
    for (const auto& [command, shown] : examples) {
        std::string printed;
        std::getline(output, printed, end);
        EXPECT_EQ(printed, shown) << "$ " << command;
    }
}
