/*
 * Checks what scripts see of relations, tables and lists: whether they are hidden or constant,
 * what lies above them and to which application they belong. Calls return a status and hand their
 * result back through an argument, so the tests check both, and they compare with the object's own
 * interfaces to see that nothing else has changed.
 */
#include "KnownTable.h"
#include "QarApplication.h"
#include "QarIContainer.h"
#include "QarIList.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebParmFactory.h"
#include "QarZebParmServices.h"
#include "QarZebRelationKeys.h"
#include "QarosKnowledgeObject.h"

#include <gtest/gtest.h>

namespace
{
short IsHidden(const QarosKnowledgeObject_var& object)
{
    // 1 is neither VARIANT_TRUE, which is -1, nor VARIANT_FALSE, so a getter that leaves the
    // argument alone fails the comparison.
    short hidden = 1;
    EXPECT_EQ(object->get_Hidden(hidden), S_OK);
    return hidden;
}
short IsConstant(const QarosKnowledgeObject_var& object)
{
    short constant = 1;
    EXPECT_EQ(object->get_IsConst(constant), S_OK);
    return constant;
}

// The application as scripts see it.
class Application : public QarApplication, public virtual QarBaseDispatch
{
    QAR_CLASS(Application, QarApplication, QarBaseDispatch)
};
} // namespace

TEST(KnowledgeAutomation, HidesAndFixesWithoutTouchingOtherRights)
{
    KnownDocument document;
    const QarIZebRelation_var check = document.AddCheck("1 < 2");
    const QarosKnowledgeObject_var object = check;
    const QarISpecAttrAccess_var attributes = check;
    // Showing what was never hidden must not store any rights.
    EXPECT_EQ(object->put_Hidden(VARIANT_FALSE), S_OK);
    EXPECT_FALSE(attributes->HasAttribute(QARZEB_SPECKEY_Rrights)) << "it is like a new one";
    // A plain 1 counts as true as well, not just VARIANT_TRUE.
    EXPECT_EQ(object->put_Hidden(1), S_OK);
    EXPECT_EQ(attributes->GetInteger(QARZEB_SPECKEY_Rrights), 23);

    // Access, constancy and visibility are set one after the other, and showing the relation again
    // must leave the first two alone.
    check->SetUserAccess(QarIZebNaming::AccessRead);
    EXPECT_EQ(object->put_IsConst(VARIANT_TRUE), S_OK);
    EXPECT_EQ(object->put_Hidden(VARIANT_FALSE), S_OK);
    EXPECT_EQ(IsHidden(object), VARIANT_FALSE);
    EXPECT_EQ(IsConstant(object), VARIANT_TRUE);
    EXPECT_EQ(check->UserAccess(), QarIZebNaming::AccessRead);
}

TEST(KnowledgeAutomation, FixesATableWithItsConfiguration)
{
    KnownDocument document;
    const KnownTable table(document, {{"width"}, {"3"}});
    const QarosKnowledgeObject_var object = table.Relation();
    for (const short constant : {VARIANT_TRUE, VARIANT_FALSE}) {
        EXPECT_EQ(object->put_IsConst(constant), S_OK);
        // The parameter that holds the configuration follows its table both ways. The comparison
        // with 0 is needed as VARIANT_TRUE isn't 1.
        EXPECT_EQ(table->ConfigurationParameter()->IsConst(), constant != 0);
    }
}

TEST(KnowledgeAutomation, KnowsListsWhoseTypeIsLocked)
{
    KnownDocument document;
    const QarIList_var list = QarIZebParmFactory_var(document.Get().Containers().front())->CreateList("Holes");
    list->SetListType("Length");
    // The lock concerns the type of the items, so hiding the list still works and leaves the lock
    // in place.
    list->LockListType();
    EXPECT_EQ(IsHidden(list), VARIANT_FALSE);
    EXPECT_EQ(IsConstant(list), VARIANT_FALSE);
    EXPECT_EQ(QarosKnowledgeObject_var(list)->put_Hidden(VARIANT_TRUE), S_OK);
    EXPECT_EQ(IsHidden(list), VARIANT_TRUE);
    EXPECT_TRUE(list->IsListTypeLocked());
}

TEST(KnowledgeAutomation, LeadsToWhatIsAbove)
{
    KnownDocument document;
    const QarosBase_var object = document.AddCheck("1 < 2");
    QarBaseDispatch* found = nullptr;
    EXPECT_EQ(object->get_Parent(found), E_FAIL) << "scripts don't know the root";
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    // Now a relation set lies between the check and the root, and that is a parent scripts can
    // get.
    QarZebParmServices::AddToCurrentRelationSet(object, root);
    EXPECT_EQ(object->get_Parent(found), S_OK);
    EXPECT_TRUE(QarTake(found) == QarZebParmServices::GetCurrentRelationSet(root));

    EXPECT_EQ(object->get_Application(found), E_FAIL);
    // The application is found as soon as one exists, so the failure above relies on no other
    // being alive in this process.
    const auto application = QarMake<Application>();
    EXPECT_EQ(object->get_Application(found), S_OK);
    EXPECT_TRUE(QarTake(found) == application);
}
