#include "QarSwitchGuard.h"

#include <gtest/gtest.h>

namespace
{
void Add(const char* text, int flag, const char* key, std::int64_t identity, int result = 0)
{
    QarZebValueServices::AddDelayedMessage(NULL_var, "Check.1", text, "Check", "W", flag, key, identity, result);
}

std::string Waiting()
{
    std::string texts;
    for (const QarDelayedMessage& message : QarZebValueServices::DelayedMessages())
        texts += message.text.CastToCharPtr() + std::string(";");
    return texts;
}
} // namespace

TEST(DelayedMessage, OfAnObjectAndKeyOnlyTheLastCounts)
{
    Add("first", 1, "key", 7);
    Add("other key", 1, "other", 7);
    Add("other object", 1, "key", 8);
    Add("unflagged", 0, "key", 7);
    Add("last", 1, "key", 7, 1);
    EXPECT_EQ(Waiting(), "other key;other object;unflagged;last;");
}

TEST(DelayedMessage, NoneWaitsWhileMessagesAreOff)
{
    {
        const QarSwitchGuard quiet(QarJUXMessages, 0);
        {
            const QarSwitchGuard loud(QarJUXMessages, 1);
            Add("inner", 0, "", 0);
        }
        Add("lost", 0, "", 0);
    }
    Add("after", 0, "", 0);
    EXPECT_EQ(Waiting(), "inner;after;");
}
