/*
 * Checks how naming objects take and give back names and comments, both for features stored in a
 * document and for an object that is only in memory. Small test extensions are bound to test
 * features by QAR_EXTENSION, and the tests reach them through QarIZebNaming. Two side channels
 * tell what a call did: the labels in the container's log, read by Recorded(), and a static
 * counter of refreshes. Both outlive a single call, so a test brings them to a known state just
 * before the step that it measures.
 */
#include "QarContainerLog.h"
#include "QarIRelationEvents.h"
#include "QarISpecAttribute.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarZebContext.h"
#include "QarZebExpressionVol.h"
#include "QarZebNaming.h"
#include "QarZebSpecKeys.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <string>

namespace
{
class TestNamed : public QarZebNaming, public virtual QarIRelationEvents
{
    QAR_CLASS(TestNamed, QarZebNaming, QarIZebNaming, QarIRelationEvents)
  public:
    // The three subscription overrides pass straight on to QarZebNaming, so that a call through
    // either base ends in the same implementation.
    int AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method, const char* tag,
                        void* data) override
    {
        return QarZebNaming::AddSubscription(publisher, event, method, tag, data);
    }
    int RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                              void* data) override
    {
        return QarZebNaming::RemoveSubscriptionsOn(publisher, event, tag, data);
    }
    int RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag) override
    {
        return QarZebNaming::RemoveInterfaceSubscriptions(publisher, tag);
    }
    const char* GetChangeVisuNotification() const override { return "Changed"; }
    void SendChangeVisuNotification() override { ++refreshed; }
    const char* GetEvaluateNotification() const override { return "Evaluated"; }
    const char* GetDeleteNotification() const override { return "Deleted"; }

    // Shared by all instances, those of TestCommented too. A test sets it to 0 after making its
    // feature, so that only the step under test counts.
    static inline int refreshed = 0;
};

class TestCommented : public TestNamed
{
    QAR_CLASS(TestCommented, TestNamed)
  protected:
    // The only difference from TestNamed: without this key SetComment() changes nothing and logs
    // nothing, even if the feature has the attribute.
    QarISpecAttrKey_var CommentAttrKey() const override { return QARZEB_SPECKEY_relcomment; }
};

class TestVolatileTexts : public QarZebExpressionVol
{
    QAR_CLASS(TestVolatileTexts, QarZebExpressionVol)
  public:
    TestVolatileTexts() : QarZebExpressionVol("f", "", "", "of the texts") {}
};

QAR_EXTENSION(TestNamed, "TestNamedSet", "TestNamedParameter", "TestVolatileTexts");
QAR_EXTENSION(TestCommented, "TestCommentedSet");

// Labels of what was recorded since the last call.
std::string Recorded()
{
    static std::size_t known = 0;
    const auto& changes =
        QarCast<QarContainerLog>(QarIZebMorlanObjectFinder_var(TestContainer())->GetImpl())->Entries();
    std::string labels;
    for (; known < changes.size(); ++known) labels += changes[known].label.CastToCharPtr() + std::string(" ");
    // A new document can have a shorter log. With known at 5 and 2 entries the loop adds nothing,
    // and known must fall to 2, or the next 3 entries would be missed. For the same reason a test
    // calls this once, ignoring the result, before the step it checks.
    known = changes.size(); // each test has a document of its own
    return labels;
}
} // namespace

TEST(Naming, ANameHasNoQuotes)
{
    const QarIZebNaming_var object = MakeStored("TestNamedSet", nullptr, "Set");
    EXPECT_EQ(object->Name(), "Set");
    Recorded();
    TestNamed::refreshed = 0;
    // All the backquotes go, also the doubled one inside, which doesn't become a single one.
    object->Rename("`Wall ``thickness`");
    EXPECT_EQ(object->Name(), "Wall thickness");
    EXPECT_EQ(object->Show(), "Wall thickness");
    EXPECT_EQ(Recorded(), "QarZebNaming::SetNameInternal ");
    EXPECT_EQ(TestNamed::refreshed, 1);
}

TEST(Naming, AParameterIsRenamedAsParameter)
{
    const QarISpecObject_var feature = MakeStored("TestNamedParameter", "Literal", "a");
    // Without this the test could pass on a plain feature and never reach the renaming of a
    // parameter.
    ASSERT_TRUE(QarIZebParm_var(feature));
    QarIZebNaming_var(feature)->Rename("b");
    EXPECT_EQ(feature->GetDisplayName(), "b");
    EXPECT_EQ(QarIZebNaming_var(feature)->Name(), "b");
}

TEST(Naming, ACommentNeedsItsPlace)
{
    const QarIZebNaming_var without = MakeStored("TestNamedSet", nullptr, ""),
                            with = MakeStored("TestCommentedSet", nullptr, "");
    // Both get the attribute, so that only their comment keys tell them apart. The call of
    // Recorded() after it discards what this logs.
    for (const QarISpecObject_var feature : {without, with}) feature->AddAttribute(QARZEB_SPECATTR_relcomment, TCText);
    Recorded();
    without->SetComment("why");
    EXPECT_EQ(without->Comment(), "");
    EXPECT_EQ(Recorded(), "");
    with->SetComment("why");
    EXPECT_EQ(with->Comment(), "why");
    EXPECT_EQ(Recorded(), "QarZebNaming::SetCommentInternal ");
}

TEST(Naming, AnObjectInMemoryHasTheNameOfItsTexts)
{
    const QarIZebNaming_var object = QarMake<TestVolatileTexts>();
    object->Rename("`g`");
    object->SetComment("refused");
    EXPECT_EQ(object->Name(), "g");
    EXPECT_EQ(object->Comment(), "of the texts");
    EXPECT_TRUE(object->Type() == QarZebContext::ValuationType);
}

// Whoever holds it may still ask, such as an error of its last evaluation.
TEST(Naming, ADeletedObjectHasNoName)
{
    const QarISpecObject_var feature = MakeStored("TestCommentedSet", nullptr, "Set");
    feature->AddAttribute(QARZEB_SPECATTR_relcomment, TCText);
    const QarIZebNaming_var object = feature;
    // A real comment first, so that the empty one at the end can only come from the deletion.
    object->SetComment("why");
    feature->Remove(feature);
    object->Rename("b");
    object->SetComment("because");
    EXPECT_EQ(object->Name(), "");
    EXPECT_EQ(object->Comment(), "");
    EXPECT_FALSE(object->Type());
}
