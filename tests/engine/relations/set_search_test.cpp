/*
 * Checks what a set reports as its children to a search. The fixture has a document with the
 * parameters Material and Width and builds sets below its root; ChildrenOf asks a set through
 * QarISearch and copies the answer.
 */
#include "KnownDocument.h"
#include "QarIAlias.h"
#include "QarISearch.h"
#include "QarIZebRelationFactory.h"
#include "QarStartUps.h"
#include "QarZebSpecKeys.h"

#include <gtest/gtest.h>

#include <memory>

namespace
{
class SetSearch : public testing::Test
{
  protected:
    QarIParmPublisher_var MakeSet(const char* lateType, const char* name, const QarIParmPublisher_var& father)
    {
        const QarISpecObject_var set =
            QarStartUps::Find(lateType)->Instanciate(name, document.Get().Containers().front());
        father->Append(set);
        return set;
    }

    KnownDocument document;
    const QarIParmPublisher_var root = document.Get().Root();
    const QarIZebParm_var material = document.AddReal("Material", 1), width = document.AddLength("Width", 1);
};

QarListValQarBaseUnknown_var ChildrenOf(const QarIParmPublisher_var& set)
{
    // Given a null pointer, the callee makes the list and the caller has to delete it, which the
    // unique_ptr does after the copy.
    QarListValQarBaseUnknown_var* children = nullptr;
    EXPECT_EQ(QarISearch_var(set)->GetChildren(set, children), S_OK);
    return *std::unique_ptr<QarListValQarBaseUnknown_var>(children);
}
} // namespace

TEST_F(SetSearch, FindsTheMaterialBesideTheParametersOfThePart)
{
    const QarIParmPublisher_var parameters = MakeSet("ParameterSet", "Sizes", root),
                                inner = MakeSet("ParameterSet", "Inner", parameters),
                                relations = MakeSet("RelationSet", "Relations", root),
                                external = MakeSet("ParameterSet", QARZEB_SPEC_ExternalParameterSet, root);
    // The set directly below the root lists Material beside its own child, but not Width. The set
    // inside it, the relation set and the external one don't list Material. The extra parentheses
    // keep the comma in the braces from splitting the macro's arguments.
    EXPECT_EQ(ChildrenOf(parameters), (QarListValQarBaseUnknown_var{inner, material}));
    EXPECT_EQ(ChildrenOf(inner), QarListValQarBaseUnknown_var());
    EXPECT_EQ(ChildrenOf(relations), QarListValQarBaseUnknown_var());
    EXPECT_EQ(ChildrenOf(external), QarListValQarBaseUnknown_var());
    material->SetHidden(QarZeb::True);
    EXPECT_EQ(ChildrenOf(parameters), QarListValQarBaseUnknown_var{inner});
}

TEST_F(SetSearch, FindsTheRelationsOfASet)
{
    const QarIZebRelation_var formula = document.AddFormula(width, "2m");
    const QarIParmPublisher_var relations = MakeSet("RelationSet", "Relations", root);
    relations->Append(formula);
    // The pointer isn't null here, so the callee fills this local list and there is nothing to
    // delete.
    QarListValQarBaseUnknown_var list = {width}, *children = &list;
    EXPECT_EQ(QarISearch_var(relations)->GetChildren(relations, children), S_OK);
    EXPECT_EQ(list, (QarListValQarBaseUnknown_var{width, formula})) << "appended to what the caller has";
}
