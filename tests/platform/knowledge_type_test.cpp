/*
 * Checks when the types of the knowledge engine become available and that each is the same object
 * as its start-up. TestKnowledgeType plays the engine: QAR_EXTENSION attaches it to a start-up by
 * name, and a later lookup fills the static handles of QarZebContext. The first test depends on
 * that order and therefore needs a process in which nothing has been looked up before.
 */
#include "OwnProcess.h"
#include "QarISpecObject.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebContext.h"
#include "QarZebVolatileType.h"

#include <gtest/gtest.h>

namespace
{
// What the engine answers for start-ups.
class TestKnowledgeType : public QarZebVolatileType
{
    QAR_CLASS(TestKnowledgeType, QarZebVolatileType)
  public:
    TestKnowledgeType() : QarZebVolatileType("") {}
    // The name is asked from the class behind GetImpl(0) at each call, so one class can answer for
    // several start-ups.
    QarUnicodeString Name() const override { return GetImpl(0)->IsA(); }
};

// A null type counts as a failure, even if the start-up could not be found either and both handles
// were null.
bool Is(const QarIZebType_var& type, const char* lateType) { return type && type == QarStartUps::Find(lateType); }
} // namespace

TEST(KnowledgeType, ComesWithTheLibraryThatAnswersIt)
{
    if (HasRunInOwnProcess()) return; // a library that has loaded stays
    QarParmDictionary::FindType("Real");
    EXPECT_FALSE(QarZebContext::RelationExpFctType);

    QAR_EXTENSION(TestKnowledgeType, "RelationExp");
    // Attaching the extension alone fills nothing; the handles are set by the lookup that follows.
    EXPECT_FALSE(QarZebContext::RelationExpFctType);
    EXPECT_TRUE(Is(QarParmDictionary::FindType("RelationExpFct"), "RelationExpFct"));
    EXPECT_TRUE(Is(QarZebContext::RelationExpFctType, "RelationExpFct"));
    EXPECT_TRUE(Is(QarZebContext::LawType, "ZebLaw"));
    EXPECT_FALSE(QarZebContext::DesignTableType);

    QAR_EXTENSION(TestKnowledgeType, "DesignTable");
    // Asking for the factory is enough to fetch types that have become available since the last
    // lookup.
    QarParmDictionary::GetVolatileFactory();
    EXPECT_TRUE(Is(QarZebContext::DesignTableType, "DesignTable"));
}

TEST(KnowledgeType, TypesOfTextsAndListsAreTheirStartUps)
{
    const struct {
        const QarIZebType_var& type;
        const char *name, *lateType;
    } cases[] = {
        {QarParmDictionary::ListType, "List", "ListType"},
        {QarZebContext::ValuationType, "Formula", "Expression"},
        {QarZebContext::ProgramType, "Program", "Program"},
        {QarZebContext::ConstraintType, "Check", "Check"},
        {QarZebContext::OptConstraintExpType, "OptConstraintExpType", "OptimizationConstraintExp"},
    };
    // The name shown and the name of the start-up may differ: the type called "Formula" is the
    // start-up "Expression".
    for (const auto& [type, name, lateType] : cases) {
        SCOPED_TRACE(name);
        const QarISpecObject_var startUp = type;
        ASSERT_TRUE(startUp);
        EXPECT_EQ(startUp->GetType(), lateType);
        EXPECT_TRUE(QarIZebType_var(startUp) == type);
        EXPECT_EQ(QarIZebType_var(startUp)->Name(), name);
        EXPECT_FALSE(QarIZebType_var(startUp->Instanciate("", NULL_var))) << "a feature is no type";
    }
    EXPECT_FALSE(QarZebContext::ConstraintType->IsaKindOf(QarZebContext::ValuationType))
        << "though the late types derive from each other";
    EXPECT_FALSE(QarIZebType_var(QarStartUps::Find("juxMethod")));
}
