/*
 * Checks the list of delayed messages in QarZebValueServices and the way from there, and from the
 * message boxes, to the user handler. Add puts messages into the list, Waiting reads their texts
 * without emptying it, and ShowDelayedMessages passes them to the registered handler, here a
 * TestUser that notes them. The list is shared, so tests that compare it as a whole count on
 * finding it empty at their start.
 */
#include "QarDocumentServices.h"
#include "QarMessageBoxes.h"
#include "QarSwitchGuard.h"
#include "QarUserHandler.h"

#include <gtest/gtest.h>

namespace
{
// A message with flag 1 replaces a waiting one with the same key and identity; with flag 0 it
// stands beside it. A result of 1 reports that the check is satisfied.
void Add(const char* text, int flag, const char* key, std::int64_t identity, int result = 0)
{
    QarZebValueServices::AddDelayedMessage(NULL_var, "Check.1", text, "Check", "W", flag, key, identity, result);
}

// Notes what is shown, answers the next answer.
class TestUser : public QarUserHandler
{
  public:
    // The handler is a single pointer for the whole program, so a second TestUser would replace
    // the first, and the end of either leaves none registered.
    TestUser() { QarUserHandler::Set(this); }
    ~TestUser() override { QarUserHandler::Set(nullptr); }

    int Show(const QarShown& box) override
    {
        shown += std::string(box.kind.CastToCharPtr()) + "|" + box.title.CastToCharPtr() + "|" +
                 box.text.CastToCharPtr() + ";";
        // Runs after the box is noted, so what it adds can't come before that box in shown.
        if (onShow) onShow();
        return answer;
    }

    std::string shown;
    int answer = Yes;
    void (*onShow)() = nullptr;
};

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
    // Takes the place of "first" but goes to the end of the list. Its result of 1 doesn't keep it
    // from waiting; that matters when the messages are shown.
    Add("last", 1, "key", 7, 1);
    EXPECT_EQ(Waiting(), "other key;other object;unflagged;last;");
}

namespace
{
// All of them have the same address, one after the other.
class Successor : public QarBaseUnknown
{
    QAR_CLASS(Successor, QarBaseUnknown)
  public:
    // Every object gets the same static storage, so there may be only one at a time, and delete
    // has nothing to free.
    static void* operator new(std::size_t)
    {
        alignas(std::max_align_t) static std::byte place[sizeof(Successor)];
        return place;
    }
    static void operator delete(void*) {}
};
} // namespace

// A host may open and close many documents before it shows what waits.
TEST(DelayedMessage, OfAnObjectThatIsGoneStaysWhenAnotherHasItsAddress)
{
    // Within a round the second text replaces "former", as the object is the same. The object ends
    // with the round, and the next one at its address must not replace the message that it left.
    for (const char* last : {"of the first", "of the second"}) {
        const auto object = QarMake<Successor>();
        for (const char* text : {"former", last})
            QarZebValueServices::AddDelayedMessage(NULL_var, "", text, "", "W", 1, "key", object, 0);
    }
    EXPECT_EQ(Waiting(), "of the first;of the second;");
}

TEST(DelayedMessage, NoneWaitsWhileMessagesAreOff)
{
    {
        const QarSwitchGuard quiet(QarJUXMessages, 0);
        {
            const QarSwitchGuard loud(QarJUXMessages, 1);
            // The inner guard turns messages on again for its block. When it ends, the outer
            // setting is back and "lost" is dropped.
            Add("inner", 0, "", 0);
        }
        Add("lost", 0, "", 0);
    }
    Add("after", 0, "", 0);
    EXPECT_EQ(Waiting(), "inner;after;");
}

TEST(DelayedMessage, TheUserSeesThemOnceWithTheNameOfTheirObject)
{
    // The name goes before the title unless the title starts with it already, or with its last
    // part: "Rule.1 : Information" stays as it is for Set.1\Rule.1. A blank title, or one that
    // only repeats the text, gives way to the name alone.
    struct {
        const char *objectName, *title, *kind, *shown;
    } const cases[] = {
        {"Table.1", "Out of range", "I", "Information|Table.1: Out of range|text;"},
        {"Table.1", "Table.1 failed", "W", "Warning|Table.1 failed|text;"},
        {"Set.1\\Rule.1", "Rule.1 : Information", "I", "Information|Rule.1 : Information|text;"},
        {"Set.1\\Rule.1", "Information", "I", "Information|Set.1\\Rule.1: Information|text;"},
        {"Table.1", " ", "E", "Error|Table.1|text;"},
        {"Table.1", "text", "E", "Error|Table.1|text;"},
        {"", "Check.1", "W", "Warning|Check.1|text;"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.shown);
        TestUser user;
        QarZebValueServices::AddDelayedMessage(NULL_var, test.objectName, "text", test.title, test.kind, 0, "", 0, 0);
        QarZebValueServices::ShowDelayedMessages();
        // The second call has to add nothing, as showing takes the messages off the list.
        QarZebValueServices::ShowDelayedMessages();
        EXPECT_EQ(user.shown, test.shown);
    }
}

TEST(DelayedMessage, ASatisfiedCheckTakesItsWarningBack)
{
    TestUser user;
    Add("too long", 1, "key", 7);
    // Replaces the warning by a satisfied one, which is then left out of what is shown. The next
    // warning with the same key must appear again.
    Add("too long", 1, "key", 7, 1);
    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(user.shown, "");
    Add("too long", 1, "key", 7);
    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(user.shown, "Warning|Check.1: Check|too long;");
}

TEST(DelayedMessage, OneThatShowingCausesWaits)
{
    TestUser user;
    // Runs for both boxes, so "caused" is added twice. The second replaces the first, and what
    // remains waits for the next call instead of prolonging this one.
    user.onShow = [] { Add("caused", 1, "key", 7); };
    Add("first", 1, "key", 7);
    Add("second", 0, "", 0);
    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(user.shown, "Warning|Check.1: Check|first;Warning|Check.1: Check|second;");
    EXPECT_EQ(Waiting(), "caused;");
}

// A host may never show them.
TEST(DelayedMessage, OfVeryManyTheLastWaitAndTheUserHearsOfTheOthers)
{
    constexpr int sent = 30'000;
    // Each message has a key of its own, so none replaces another and only the limit shortens the
    // list.
    for (int i = 1; i <= sent; ++i) Add(std::to_string(i).c_str(), 1, std::to_string(i).c_str(), 7);
    const std::size_t waiting = QarZebValueServices::DelayedMessages().size();
    EXPECT_LT(waiting, sent / 2);
    EXPECT_EQ(QarZebValueServices::DelayedMessages().back().text, std::to_string(sent).c_str());
    Add("news", 1, "1", 7); // that one is gone
    TestUser user;
    QarZebValueServices::ShowDelayedMessages();
    // "news" finds no message to replace and pushes out one more. If 1000 waited, 30001 - 1000 =
    // 29001 would be left out, and the first box has to name that number.
    const std::string leftOut = std::to_string(sent + 1 - waiting);
    EXPECT_NE(user.shown.substr(0, user.shown.find(';')).find(leftOut), std::string::npos) << user.shown.substr(0, 200);
}

TEST(MessageBox, EndsAtTheUser)
{
    TestUser user;
    QarShowError("text", "title", "Error");
    QarShowWarning("text", "title", "Warning");
    QarShowInformation("text", "title", "Information");
    EXPECT_EQ(user.shown, "Error|title|text;Warning|title|text;Information|title|text;");

    user.shown.clear();
    // The answer of the handler has to come back unchanged from both kinds of question.
    user.answer = 7;
    EXPECT_EQ(QarAskQuestion("text", "title", ""), 7);
    EXPECT_EQ(QarAskQuestionWithCancel("text", "title", ""), 7);
    EXPECT_EQ(user.shown, "Question|title|text;QuestionCancel|title|text;");
}

TEST(DelayedMessage, MayWaitLongerThanItsDocumentIsOpen)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    QarZebValueServices::AddDelayedMessage(container, "Check.1", "text", "", "W", 1, "", 0, 0);
    // The message outlives the document of its container, so showing it has to do with the name
    // that was given along.
    QarDocumentServices::Remove(document);
    TestUser user;
    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(user.shown, "Warning|Check.1|text;");
}
