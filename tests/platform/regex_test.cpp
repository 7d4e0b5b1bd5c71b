/*
 * Searches short texts for patterns from a table, expecting 1 where the pattern occurs anywhere
 * and 0 where it doesn't, then searches texts of 30000 characters that invite endless retries.
 */
#include "QarOmxRegex.h"

#include <gtest/gtest.h>

TEST(Regex, FindsAPatternAnywhere)
{
    // In these patterns a slash gives the next character its special or literal meaning, as in /s
    // or /(, while a backslash stands for itself: "a\\b" finds the same three characters.
    const struct {
        const char *pattern, *text;
        int found;
    } cases[] = {
        {"(([/./>])/s*run/s*/()", "a.  run\t(1)", 1},
        {"(([/./>])/s*run/s*/()", "a>run(", 1},
        {"(([/./>])/s*run/s*/()", "a run(1)", 0},
        {"(let/s+(/w+)/s*/(/s*script/s*/))", "x = 1\nlet s_1(script)\n", 1},
        {"(let/s+(/w+)/s*/(/s*script/s*/))", "let (script)", 0},
        {"a|b", "xb", 1},
        {"a|b", "\xE2\x82\xAC", 0},
        {"a\\b", "a\\b", 1},
        {"", "", 1},
    };
    for (const auto& expected : cases)
        EXPECT_EQ(QarOmxRegex(expected.pattern).Search(expected.text), expected.found)
            << expected.pattern << " in " << expected.text;
}

// Each would take minutes or overflow the stack if a search began anew, or called itself, at each character.
TEST(Regex, LongTextsTakeLittleTime)
{
    const QarOmxRegex regex("(/s*run/s*/()");
    // No piece has a parenthesis, so the first search fails after every start was tried; " run run
    // r" even fails late, after a nearly complete match.
    for (const char* piece : {"          ", " run run r", "xxxxxxxxxx"}) {
        QarUnicodeString text;
        for (int i = 0; i < 3000; ++i) text += piece;
        EXPECT_EQ(regex.Search(text), 0);
        EXPECT_EQ(regex.Search(text + "run("), 1);
    }
}
