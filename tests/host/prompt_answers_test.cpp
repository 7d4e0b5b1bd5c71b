#include "DirectSession.h"
#include "TestFolder.h"

#include <chrono>
#include <gtest/gtest.h>

// Mistakes are told at once, however much the text holds and runs.

using Seconds = std::chrono::duration<double>;

namespace
{
struct PromptAnswers : testing::Test {
    Seconds TimeOf(const std::string& command)
    {
        const auto start = std::chrono::steady_clock::now();
        session.Run(command);
        return std::chrono::steady_clock::now() - start;
    }

    const Engine engine;
    const TestFolder folder;
    DirectSession session{folder.Path("box.qar")};
    const Seconds limit{10}; // far less, but not minutes
};
} // namespace

TEST_F(PromptAnswers, ComeForThousandsOfUnits)
{
    session.Run("parameter Width = 5mm");
    std::string text;
    for (int i = 0; i < 3000; ++i) text += "Width = " + std::to_string(i) + "*1mm + int(Width)*1mm ";
    EXPECT_LT(TimeOf("rule " + text), limit);
    EXPECT_NE(session.Complaints().find("int(Width/1mm)"), std::string::npos) << session.Complaints();
}
