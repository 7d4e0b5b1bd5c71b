#include "QarZebWords.h"

#include <gtest/gtest.h>

// Advice looks at the words beside one, which may be the first or last.
TEST(Words, AreEmptyAroundTheText)
{
    const QarUnicodeString text = "a + 1";
    const QarZebWords words(text);
    for (std::size_t distance = 0; distance < 50; ++distance) {
        EXPECT_EQ(words[words.End() + distance].kind, 0) << distance;
        EXPECT_EQ(words[QarZebWords::First - 1 - distance].kind, 0) << distance;
    }
    EXPECT_EQ(words.Text(words.End() - 1, words.End() + 3), "1");
}
