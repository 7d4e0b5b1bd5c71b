/*
 * Checks how a stored feature answers when it is used as a type. MakeStored gives a feature of a
 * late type, which is then compared with the types that QarParmDictionary finds by name. The tests
 * go from comparing pairs of types, through the identity of a feature with its start-up, to the
 * chain of super types and the answer to a null type.
 */
#include "QarIType.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebContext.h"
#include "QarZebRaiseExc.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <string>

TEST(KnowledgeObjectType, IsAKindOfWhatItsLateTypeDerivesFrom)
{
    // Derivation counts in one direction: ZebLaw is a kind of RelationExpPg, but RelationExpPg is
    // no kind of ZebLaw. ListType is the same as List because its start-up goes by that name.
    const struct {
        const char *lateType, *type;
        bool isSame, isKind;
    } cases[] = {
        {"RelationExpFct", "RelationExpFct", true, true},
        {"ZebLaw", "RelationExpPg", false, true},
        {"RelationExpPg", "ZebLaw", false, false},
        {"RelationExpCtr", "RelationExpPg", false, false},
        {"DTTextSheet", "DTSheet", false, true},
        {"Behaviour", "Behaviour", true, true},
        {"ParameterSet", "Feature", false, true},
        {"ParameterSet", "RelationSet", false, false},
        {"RelationSet", "Object", false, false},
        {"juxReaction", "Real", false, false},
        {"ListType", "List", true, true},
        {"ListType", "Feature", false, true},
        {"ListType", "ParameterSet", false, false},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(std::string(row.lateType) + " as " + row.type);
        const QarIZebType_var own = MakeStored(row.lateType, nullptr, "mine"),
                              asked = QarParmDictionary::FindType(row.type);
        ASSERT_TRUE(own && asked);
        EXPECT_EQ(own->Isa(asked), row.isSame);
        // The same question is put by type, by name and through the general type interface, and
        // the answers have to agree.
        EXPECT_EQ(own->IsaKindOf(asked), row.isKind);
        EXPECT_EQ(own->IsaKindOf(row.type), row.isKind);
        EXPECT_EQ(QarIType_var(own)->IsaSortOf(asked), row.isKind);
    }
}

TEST(KnowledgeObjectType, IsTheStartUpInTheDictionary)
{
    const QarISpecObject_var relation = MakeStored("RelationExpFct", nullptr, "Volume");
    EXPECT_TRUE(QarZebContext::RelationExpFctType == relation->GetStartUp());
    EXPECT_TRUE(QarParmDictionary::FindType("RelationExpFct") == relation->GetStartUp());
    EXPECT_TRUE(QarParmDictionary::ListType == QarStartUps::Find("ListType"));
    EXPECT_EQ(QarParmDictionary::ListType->Name(), "List") << "the start-up of lists stays the kernel's type";

    const QarIZebType_var type = relation;
    EXPECT_EQ(type->Name(), "RelationExpFct");
    EXPECT_EQ(type->Show(), "RelationExpFct");
    EXPECT_EQ(type->UserName(), "Volume");
    EXPECT_TRUE(type->GetValueType() == relation);
    EXPECT_FALSE(type->MKS()->IsKnown());
}

TEST(KnowledgeObjectType, EndsAtFeature)
{
    // The walk stops at Feature or at the end of the chain. The last expectation tells the two
    // apart, since the variable is null in the second case.
    QarIType_var type = MakeStored("ZebLaw", nullptr, "");
    std::string names;
    for (; type && !(type == QarParmDictionary::FeatureType); type = QarTake(type->SuperType()))
        names += std::string(type->Name().CastToCharPtr()) + " ";
    EXPECT_EQ(names, "ZebLaw RelationExpPg RelationExp Relation ");
    EXPECT_TRUE(type);
}

TEST(KnowledgeObjectType, IsComparedWithTypesOnly)
{
    const QarIZebType_var type = QarZebContext::RelationSetType, none;
    EXPECT_THROW(type->Isa(none), QarZebNullPtrAccess::ThrowSmartPtr);
    EXPECT_THROW(type->IsaKindOf(none), QarZebNullPtrAccess::ThrowSmartPtr);
    EXPECT_THROW(QarIType_var(type)->IsaSortOf(NULL_var), QarZebNullPtrAccess::ThrowSmartPtr);
    // An unknown name is a plain no, while a null type throws.
    EXPECT_FALSE(type->IsaKindOf("no type"));
}
