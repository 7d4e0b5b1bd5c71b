/*
 * Checks how a family keeps its children in one attribute and how other code walks over them. Make
 * stores a feature with a list, one reference or nothing under "parts", and TestFamily hands the
 * key of that attribute to QarZebDescendants, whose behaviour the tests see through
 * QarIDescendants and QarIParmPublisher. Names joins the names of a result into one string such as
 * "cadb", so a single comparison covers both content and order. Places count from 1. The count of
 * advices is static and shared by all instances, so it has to be set to 0 before it is read.
 */
#include "QarContainerLog.h"
#include "QarISpecAttribute.h"
#include "QarVisitorAdapter.h"
#include "QarZebDescendants.h"
#include "QarZebInstanceAdapter.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <string>

namespace
{
// Its children are in "parts", if its feature has that.
class TestFamily : public QarZebDescendants
{
    QAR_CLASS(TestFamily, QarZebDescendants, QarIDescendants, QarIParmPublisher, QarIZebNaming)
  public:
    // The key is looked up at each call on the feature behind this object, so one class serves a
    // list, a single reference and a missing attribute alike.
    QarISpecAttrKey_var CompAttrKey() override { return QarISpecAttrAccess_var(GetImpl(0))->GetKey("parts"); }
};

class TestFamilyInstance : public QarZebInstanceAdapter
{
    QAR_CLASS(TestFamilyInstance, QarZebInstanceAdapter, QarIInstance)
  public:
    void AdviseModification() override { ++advised; }
    static inline int advised = 0;
};

// The two extra late types get the children but not the counting instance class, which is tied to
// "TestFamily" alone.
QAR_EXTENSION(TestFamily, "TestFamily", "TestParameterFamily", "TestRelationFamily");
QAR_EXTENSION(TestFamilyInstance, "TestFamily");

// TCList gives a list of components, TCComponent one reference, and 0 leaves the attribute out.
// Only the list passes an element type.
QarISpecObject_var Make(const char* name, int kind = TCList, const char* lateType = "TestFamily",
                        const char* base = nullptr)
{
    const QarISpecObject_var feature = MakeStored(lateType, base, name);
    if (kind) feature->AddAttribute("parts", kind, kind == TCList ? TCComponent : 0);
    return feature;
}

std::string Names(const QarListValQarISpecObject_var& features)
{
    std::string names;
    for (const QarISpecObject_var& feature : features) names += feature->GetName().CastToCharPtr();
    return names;
}

std::string Children(const QarIDescendants_var& family)
{
    QarListValQarISpecObject_var children;
    family->GetDirectChildren(nullptr, children);
    return Names(children);
}
} // namespace

TEST(Descendants, StandInTheOrderThatTheUserGives)
{
    const QarISpecObject_var a = Make("a"), b = Make("b"), c = Make("c"), d = Make("d");
    const QarIDescendants_var family = Make("family");
    // AddChild puts a child before the one that stands at the given place, so an empty family has
    // no valid place and Append has to start it.
    family->AddChild(a, 1);
    EXPECT_EQ(Children(family), "") << "nobody stands there yet";
    TestFamilyInstance::advised = 0;
    family->Append(a);
    family->Append(b);
    family->Append(NULL_var);
    EXPECT_EQ(TestFamilyInstance::advised, 2);
    // With a and b inside, 3 is one past the end and is refused. The same number works below, once
    // c has made three children.
    for (const int outside : {-1, 0, 3}) family->AddChild(c, outside);
    EXPECT_EQ(Children(family), "ab");
    family->AddChild(c, 1);
    family->AddChild(d, 3);
    EXPECT_EQ(Children(family), "cadb");
    EXPECT_EQ(TestFamilyInstance::advised, 4);
    // Place 0 means the front here, though AddChild refuses it: b leaves the end of "cadb", which
    // gives "bcad".
    family->ChangePosition(b, 0);
    EXPECT_EQ(Children(family), "bcad");
    EXPECT_EQ(family->GetPosition(a), 3);
    EXPECT_EQ(family->GetPosition(Make("stranger")), 0);
    family->RemoveChild(c);
    EXPECT_EQ(Children(family), "bad");
    // Removal also deletes the feature, so the handle c reads as null. The move and the removal
    // together raise the count by just one.
    EXPECT_TRUE(c->IsNull());
    EXPECT_EQ(TestFamilyInstance::advised, 5);
}

TEST(Descendants, MayBeOneOrNone)
{
    const QarISpecObject_var only = Make("only"), other = Make("other");
    const QarIDescendants_var single = Make("single", TCComponent), childless = Make("childless", 0);
    for (const QarIDescendants_var& family : {single, childless}) {
        family->Append(only);
        family->AddChild(other, 1);
        family->ChangePosition(only, 1);
    }
    EXPECT_EQ(Children(single), "only");
    // With a single reference the place is 1 even for other, which did not get in.
    EXPECT_EQ(single->GetPosition(other), 1);
    EXPECT_EQ(Children(childless), "");
    EXPECT_EQ(childless->GetPosition(only), 0);
}

TEST(Descendants, OfSetsRecordTheirMoves)
{
    // This has to refer to the live log, because the entries checked below are made later, in the
    // loop.
    const auto& changes =
        QarCast<QarContainerLog>(QarIZebMorlanObjectFinder_var(TestContainer())->GetImpl())->Entries();
    const struct {
        const char *lateType, *base, *label;
        bool isOfChild;
    } cases[] = {
        {"TestParameterFamily", "ParameterSet", "QarZebDescendants::ChangePosition (parametre)", false},
        {"TestRelationFamily", "RelationSet", "QarZebDescendants::ChangePosition (relation)", true},
    };
    for (const auto& row : cases) {
        const QarISpecObject_var family = Make("family", TCList, row.lateType, row.base), child = Make("child");
        const QarIDescendants_var children = family;
        children->Append(child);
        // The only child is in front already, yet the move still leaves an entry. It names the
        // family for a parameter set and the moved child for a relation set.
        children->ChangePosition(child, 0);
        ASSERT_FALSE(changes.empty());
        EXPECT_EQ(changes.back().label, row.label);
        EXPECT_TRUE(changes.back().object == (row.isOfChild ? child : family));
    }
}

namespace
{
class Walk : public QarVisitorAdapter
{
    QAR_CLASS(Walk, QarVisitorAdapter)
  public:
    explicit Walk(const char* last = "") : last_(last) {}
    HRESULT Visit(QarBaseUnknown* object) override
    {
        const QarISpecObject_var feature = object;
        // Appended before the result is decided, so the feature that stops the walk is in the list
        // too.
        visited.Append(feature);
        return feature->GetName() == last_ ? E_FAIL : S_OK;
    }
    QarListValQarISpecObject_var visited;

  private:
    // Only the pointer is kept, so the text must outlive the walk.
    const char* last_;
};
} // namespace

// a: b, c
// d: e
TEST(Descendants, AreListedDepthFirstAndVisitedLevelByLevel)
{
    const QarISpecObject_var root = Make("root"), a = Make("a"), d = Make("d"), e = MakeStored("Literal", nullptr, "e");
    QarIDescendants_var(root)->Append(a);
    QarIDescendants_var(root)->Append(d);
    for (const char* name : {"b", "c"}) QarIDescendants_var(a)->Append(Make(name));
    QarIDescendants_var(d)->Append(e);

    // root is in the list beforehand to show that GetAllChildren appends. The direct children a
    // and d come before b, c and e.
    QarListValQarISpecObject_var listed = {root};
    QarIDescendants_var(root)->GetAllChildren(nullptr, listed);
    EXPECT_EQ(Names(listed), "rootadbce");

    const QarIParmPublisher_var publisher = root;
    const struct {
        const char *last, *visited;
        int recursive;
    } cases[] = {{"", "adbce", 1}, {"", "ad", 0}, {"a", "a", 1}};
    for (const auto& row : cases) {
        Walk walk(row.last);
        publisher->VisitChildren(&walk, row.recursive);
        EXPECT_EQ(Names(walk.visited), row.visited);
    }

    QarListValQarBaseUnknown_var parameters;
    // Three calls that find nothing share one list and one size check: e is a grandchild, no
    // feature has the second interface, and a null publisher has no children.
    QarZebMigrateServices::GetDirectChildrenByIntfName(publisher, "QarIZebParm", parameters);
    QarZebMigrateServices::GetAllChildrenByIntfName(publisher, "QarINoInterface", parameters);
    QarZebMigrateServices::GetAllChildrenByIntfName(NULL_var, "QarIZebParm", parameters);
    EXPECT_EQ(parameters.Size(), 0);
    QarZebMigrateServices::GetAllChildrenByIntfName(publisher, "QarIZebParm", parameters);
    ASSERT_EQ(parameters.Size(), 1);
    EXPECT_TRUE(parameters[1] == e);
}
