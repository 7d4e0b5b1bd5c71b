/*
 * Checks services for stored knowledge objects: deleting one with its parts, finding the user
 * feature above one, and taking in a parameter. The tests build small trees with Make and AddChild
 * and then look at fathers, lists and IsNull. TestLasting is the part that refuses to go, for the
 * cases where a deletion must be told as failed.
 */
#include "LifeCycleObject.h"
#include "QarDocument.h"
#include "QarIParmPublisher.h"
#include "QarZebParmServices.h"
#include "QarZebServices.h"
#include "QarZebUsrFactory.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

namespace
{
// Stays, whoever deletes it.
class TestLasting : public virtual LifeCycleObject
{
    QAR_CLASS(TestLasting, QarBaseUnknown, LifeCycleObject)
  public:
    // Tells success without removing anything, so DeleteObject can't go by this answer and has to
    // see whether the object is gone.
    HRESULT remove(int) override { return S_OK; }
};
QAR_EXTENSION(TestLasting, "TestLasting");

QarISpecObject_var Make(const char* lateType) { return MakeStored(lateType, nullptr, ""); }
} // namespace

TEST(KnowledgeObject, IsDeletedWithItsParts)
{
    // The order matters, as each part needs its father made before it. The father holds child and
    // lasting, and child holds part.
    const QarISpecObject_var father = Make("TestPart"), child = AddChild(father, "parts", Make("TestPart")),
                             part = AddChild(child, "parts", Make("TestPart")),
                             lasting = AddChild(father, "parts", Make("TestLasting"));
    EXPECT_EQ(QarZebServices::DeleteObject(child), S_OK);
    EXPECT_TRUE(child->IsNull() && part->IsNull());
    const QarISpecAttrAccess_var parts = father;
    // Only lasting is left: the deleted child has also gone from the father's list, and not just
    // become null there.
    EXPECT_EQ(parts->GetListSize(parts->GetKey("parts")), 1);

    // A failed deletion must leave the object in its place, so it still has its father.
    EXPECT_EQ(QarZebServices::DeleteObject(lasting), E_FAIL);
    EXPECT_FALSE(lasting->IsNull());
    EXPECT_TRUE(lasting->GetFather() == father);
    EXPECT_EQ(QarZebServices::DeleteObject(Make("TestLasting")), E_FAIL);
    const QarISpecObject_var root = QarZebParmServices::GetDocument(TestContainer())->Root();
    EXPECT_EQ(QarZebServices::DeleteObject(root), E_FAIL) << "the document couldn't be saved any more";
    EXPECT_FALSE(root->IsNull());

    // The part that stays doesn't keep its father from being deleted, though deleting it directly
    // fails.
    EXPECT_EQ(QarZebServices::DeleteObject(father), S_OK);
    EXPECT_TRUE(father->IsNull());
    // One that was never stored, one that is deleted already and a null one: for these there is
    // nothing to delete, and the answer is E_FAIL.
    const QarBaseUnknown_var unstored = QarZebUsrFactory::Current()->CreateReal("a", 1);
    for (const QarBaseUnknown_var& object : {unstored, QarBaseUnknown_var(father), QarBaseUnknown_var()})
        EXPECT_EQ(QarZebServices::DeleteObject(object), E_FAIL);
}

TEST(KnowledgeObject, BelongsToTheInstanceOfAUserFeatureAboveIt)
{
    const QarISpecObject_var user = Make("UdfFeature"), set = AddChild(user, "parts", Make("ParameterSet"));
    // Two levels below the user feature, so the search has to go on past the direct father.
    const QarISpecObject_var width = AddChild(set, "paramcomp", Make("Literal"));
    QarBaseUnknown_var instance;
    EXPECT_TRUE(QarZebServices::IsSpecUnderUdF(width, instance));
    EXPECT_TRUE(instance == user);
    EXPECT_TRUE(QarZebServices::IsSpecUnderUdF(set));
    const QarBaseUnknown_var unstored = QarZebUsrFactory::Current()->CreateReal("a", 1);
    // The user feature isn't below itself, so it gives false like an unstored and a null object.
    for (const QarBaseUnknown_var& object : {QarBaseUnknown_var(user), unstored, QarBaseUnknown_var()})
        EXPECT_FALSE(QarZebServices::IsSpecUnderUdF(object));
}

TEST(KnowledgeObject, ScriptsAndBehavioursPublishParameters)
{
    for (const char* lateType : {"juxVBScript", "Behaviour"}) {
        const QarISpecObject_var parameter = Make("Literal");
        const QarIParmPublisher_var publisher = Make(lateType);
        // The handle is null if the type doesn't publish parameters, and must be checked before
        // Append is called through it.
        ASSERT_TRUE(publisher) << lateType;
        publisher->Append(parameter);
        EXPECT_TRUE(parameter->GetFather() == publisher) << lateType;
    }
}
