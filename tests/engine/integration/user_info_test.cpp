/*
 * Checks the comments and links that users attach to features, through the interface for user
 * information. One test looks up under which attribute the comment of a stored feature ends up,
 * the other reads and writes through a proxy in one document whose target lies in another.
 */
#include "QarDocumentServices.h"
#include "QarIAllowUserInfo.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarZebSpecKeys.h"
#include "TestDocument.h"
#include "TestRelation.h"

#include <gtest/gtest.h>

namespace
{
class RelationOfADocument : public TestRelation
{
    QAR_CLASS(RelationOfADocument, TestRelation)
  public:
    RelationOfADocument() : TestRelation("") {}
};
// Ties the class to the late type that the second case below creates.
QAR_EXTENSION(RelationOfADocument, "TestRelationOfADocument");
} // namespace

TEST(UserInfo, CommentsHaveTheirPlace)
{
    const struct {
        const char *lateType, *base, *attribute;
    } cases[] = {
        {"Literal", nullptr, QARZEB_SPECATTR_paramcomment},
        {"TestRelationOfADocument", "RelationExp", QARZEB_SPECATTR_relcomment},
        {"RelationSet", nullptr, "_Comment"},
    };
    for (const auto& [lateType, base, attribute] : cases) {
        const QarISpecObject_var feature = MakeStored(lateType, base, "");
        // All the features get this attribute, also those that keep their comment elsewhere, so a
        // comment that went to the wrong place would show.
        feature->AddAttribute(QARZEB_SPECATTR_relcomment, TCText);
        const QarIAllowUserInfo_var info = feature;
        const QarISpecAttrAccess_var access = feature;
        ASSERT_TRUE(info) << lateType;
        EXPECT_EQ(info->GetComment(), "");
        // Reading an empty comment must not create the attribute for it.
        EXPECT_FALSE(access->GetKey(QARZEB_SPECATTR_paramcomment) || access->GetKey("_Comment")) << "added by reading";
        info->SetComment("spare");
        EXPECT_EQ(info->GetComment(), "spare");
        EXPECT_EQ(access->GetString(access->GetKey(attribute)), "spare") << lateType;
    }
}

TEST(UserInfo, OfAProxyIsThatOfItsTarget)
{
    QarDocument *part = QarDocumentServices::New("QarPart"), *product = QarDocumentServices::New("QarProduct");
    const QarIZebParm_var width = QarIZebParmFactory_var(part->Containers().front())->CreateLength("Width", 0.01);
    const QarIAllowUserInfo_var shown = QarJuxServices::CreateProxyFromParameter(product->Root(), width), own = width;
    own->SetComment("spare");
    EXPECT_EQ(shown->GetComment(), "spare");
    shown->SetComment("used");
    shown->SetURL("file:a", "A", 0);
    EXPECT_EQ(own->GetComment(), "used");
    EXPECT_EQ(own->GetURL("A"), "file:a");

    // The target is gone with its document. The proxy still gives the last comment it knew, and a
    // write has no effect.
    QarDocumentServices::Remove(part);
    shown->SetComment("lost");
    EXPECT_EQ(shown->GetComment(), "used") << "nobody can change what isn't there";
}
