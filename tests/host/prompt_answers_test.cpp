/*
 * Gives the prompt commands whose checking or running could take very long, and demands both a
 * quick answer and the right complaint. Each test sets up its document, measures one or more
 * commands with TimeOf and then reads what the session has to complain about.
 */
#include "DirectSession.h"
#include "TestFolder.h"

#include <chrono>
#include <gtest/gtest.h>

// Mistakes are told at once, however much the text holds and runs.

using Seconds = std::chrono::duration<double>;

namespace
{
struct PromptAnswers : testing::Test {
    // Measures the command alone; its complaints stay in the session for the test to read.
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
    // Each turn adds one faulty int(Width), so a single rule holds 3000 mistakes.
    for (int i = 0; i < 3000; ++i) text += "Width = " + std::to_string(i) + "*1mm + int(Width)*1mm ";
    EXPECT_LT(TimeOf("rule " + text), limit);
    EXPECT_NE(session.Complaints().find("int(Width/1mm)"), std::string::npos) << session.Complaints();
}

// The condition keeps them from doing so.
TEST_F(PromptAnswers, ComeForActionsThatWouldRunOneAnotherVeryOften)
{
    session.Run("parameter Width = 5mm");
    session.Run("parameter Area: Area");
    session.Run("action Run0(x : #In Real, n : #In Integer) = Area = x**n");
    // Each action runs the one before it twice, so Run22 would reach Run0 2^22 = 4194304 times.
    // With n = 2 the result is an Area and fits; with n = 3 it is a Volume, which must be noticed
    // although n > 5 is false.
    for (int i = 1; i <= 22; ++i) {
        const std::string inner = "Run" + std::to_string(i - 1) + ".Run";
        session.Run("action Run" + std::to_string(i) + "(x : #In Real, n : #In Integer) = if n > 5 { " + inner +
                    "(x, n) " + inner + "(2*x, n) }");
    }
    EXPECT_LT(TimeOf("run Run22(Width, 2)"), limit);
    EXPECT_EQ(session.Complaints(), "");
    session.Run("run Run22(Width, 3)");
    EXPECT_NE(session.Complaints().find("Volume and Area"), std::string::npos) << session.Complaints();
}

TEST_F(PromptAnswers, ComeForALoopThatFailsAgainAndAgain)
{
    session.Run("parameter N: Real");
    session.Run("action Fail(i : #In Integer) = N = sqrt(0 - i) N = 1 N = 2 N = 3 N = 4");
    session.Run("action Go(n : #In Integer) = let i = 1 for i while i <= n { Fail.Run(i) }");
    Seconds inParts{0};
    for (int i = 0; i < 10; ++i) inParts += TimeOf("run Go(5000)");
    // Both sides have 50000 failures. If the time grew with the square of the length, the single
    // run would take ten times as long as the parts; the extra second covers very short times.
    EXPECT_LT(TimeOf("run Go(50000)"), 4 * inParts + Seconds(1));
    EXPECT_NE(session.Complaints().find("sqrt"), std::string::npos) << session.Complaints();
}
