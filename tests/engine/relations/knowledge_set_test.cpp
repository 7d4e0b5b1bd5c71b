/*
 * Checks the sets that group parameters, relations, optimisations and macros in a document: what
 * they list, what they record and when they ask to be drawn anew. A fixture opens a new part, and
 * its helpers make an object by late type and append it to a father, which triggers the behaviour
 * under test. Two effects are then read back: the container log through LastChange, and the global
 * string seen, to which small extension classes add a word when they are called. Both carry over
 * from one step of a test to the next, so the order of changes and checks matters.
 */
#include "LifeCycleObject.h"
#include "QarContainerLog.h"
#include "QarDocumentServices.h"
#include "QarIExternalParmRestore.h"
#include "QarIParmRestore.h"
#include "QarIRedrawEvent.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarIZebLocalSet.h"
#include "QarIZebOptimizationSet.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarRecord.h"
#include "QarStartUps.h"
#include "QarZebRaiseExc.h"
#include "QarZebServices.h"
#include "QarZebSpecKeys.h"
#include "TestDocument.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <memory>

// Empty interfaces stand in for those of the same names: only their presence is asked.
namespace Sets
{
QAR_INTERFACE(QarIDesignTable);
class QarIDesignTable : public virtual QarBaseUnknown
{
};
QAR_INTERFACE(QarIExternalLink);
class QarIExternalLink : public virtual QarBaseUnknown
{
};
QAR_INTERFACE(QarIOptOptimization);
class QarIOptOptimization : public virtual QarBaseUnknown
{
};

class TestDesignTable : public virtual QarIDesignTable
{
    QAR_CLASS(TestDesignTable, QarBaseUnknown, QarIDesignTable)
};
class TestExternalLink : public virtual QarIExternalLink
{
    QAR_CLASS(TestExternalLink, QarBaseUnknown, QarIExternalLink)
};
class TestOptimization : public virtual QarIOptOptimization
{
    QAR_CLASS(TestOptimization, QarBaseUnknown, QarIOptOptimization)
};
// The late type has the name of the class, so Make("TestDesignTable") gives an object that answers
// to the empty interface, which is what the sets filter by.
QAR_EXTENSION(TestDesignTable, "TestDesignTable");
QAR_EXTENSION(TestExternalLink, "TestExternalLink");
QAR_EXTENSION(TestOptimization, "TestOptimization");

// Global because the extensions are created by the engine and know nothing of the fixture. The
// words of TestNode end in a space, so several calls read as a sequence, such as "drawn gone ".
std::string seen;

class TestNode : public virtual QarIRedrawEvent
{
    QAR_CLASS(TestNode, QarBaseUnknown, QarIRedrawEvent)
  public:
    void Redraw() override { seen += "drawn "; }
    void RedrawChildren() override { seen += "child "; }
    void RedrawRemoval() override { seen += "gone "; }
};
// One class serves the sets and the script alike, so seen tells what was asked and in which order,
// but not which node was asked.
QAR_EXTENSION(TestNode, "ParameterSet", "RelationSet", "OptOptimizationSet", "JuxMacrosSet", "juxVBScript");

class TestFollower : public virtual QarIExternalParmRestore
{
    QAR_CLASS(TestFollower, QarBaseUnknown, QarIExternalParmRestore)
  public:
    // Leaves a trace for a parameter that is restored, except for one named "lost", which fails
    // instead. With a "lost" placed before another parameter, a test can see whether the failure
    // stops the ones after it.
    void Restore() override
    {
        // The extension asks its own object for the parameter interface, so the name is that of
        // the parameter it is attached to.
        const QarUnicodeString name = QarIZebParm_var(this)->Name();
        if (name == "lost") QarZebRaiseExc::RaiseUnderlyingError();
        seen += name.CastToCharPtr();
    }
};
QAR_EXTENSION(TestFollower, "Literal");

class KnowledgeSet : public testing::Test
{
  protected:
    // The string outlives a test, so words of the test before would otherwise show up in this one.
    KnowledgeSet() { seen = ""; }
    ~KnowledgeSet() override { QarDocumentServices::Remove(document); }

    // Also of late types that only the tests know.
    QarISpecObject_var Make(const char* lateType, const char* name = "") const
    {
        // The start-up is reached through a stored object of that type. The new object lies in the
        // container but has no father until it is appended.
        return MakeStored(lateType, nullptr, "")->GetStartUp()->Instanciate(name, container);
    }
    QarISpecObject_var MakeIn(const QarIParmPublisher_var& father, const char* lateType, const char* name = "") const
    {
        const QarISpecObject_var made = Make(lateType, name);
        father->Append(made);
        return made;
    }
    QarIZebParm_var MakeLength(const QarIParmPublisher_var& father, const char* name) const
    {
        const QarIZebParm_var length = QarIZebParmFactory_var(container)->CreateLength(name, 1);
        father->Append(length);
        return length;
    }
    // What was recorded last, and nothing when the last change was recorded before.
    std::string LastChange()
    {
        const QarIZebMorlanObjectFinder_var log = container;
        const auto& entries = QarCast<QarContainerLog>(log->GetImpl())->Entries();
        const std::size_t before = std::exchange(recorded, entries.size());
        return entries.size() == before ? "" : entries.back().label.CastToCharPtr();
    }

    // Must stay the first member: container and root are initialised from it, in the order of
    // declaration.
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    const QarIParmPublisher_var root = document->GetLiteralsRoot();
    std::size_t recorded = 0;
};
} // namespace Sets

using namespace Sets;

TEST_F(KnowledgeSet, ParameterSetsBelongToTheirFatherUnlessThatIsAWholeDocument)
{
    const QarISpecObject_var set = MakeIn(root, "ParameterSet"), inner = MakeIn(set, "ParameterSet"),
                             alone = Make("ParameterSet");
    EXPECT_FALSE(QarIZebLocalSet_var(set));
    EXPECT_TRUE(QarIZebLocalSet_var(inner));
    EXPECT_FALSE(QarIZebLocalSet_var(alone));
    // The set for external parameters is the exception: it counts as local although its father is
    // the root, where an ordinary set does not.
    EXPECT_TRUE(QarIZebLocalSet_var(MakeIn(root, "ParameterSet", QARZEB_SPEC_ExternalParameterSet)));
}

TEST_F(KnowledgeSet, ParameterSetListsParametersAtAnyDepthAndTellsOfItsChanges)
{
    const QarIParmPublisher_var set = MakeIn(root, "ParameterSet", "outer");
    const QarIParmPublisher_var inner = MakeIn(set, "ParameterSet", "inner");
    EXPECT_EQ(LastChange(), "Ajout dans parameterset");
    const QarIZebParm_var deep = MakeLength(inner, "deep"), width = MakeLength(set, "width");
    std::unique_ptr<const QarListValQarBaseUnknown_var> all(QarIZebParameterSet_var(set)->ListParameters());
    // The set's own parameter comes before that of the inner set, although the inner set was
    // appended first and deep was made before width.
    EXPECT_EQ(*all, (QarListValQarBaseUnknown_var{width, deep}));

    // Skips the entries left by the two lengths, so that the next check sees only the removal.
    LastChange();
    set->RemoveChild(deep);
    EXPECT_EQ(LastChange(), "") << "no child of this set";
    set->RemoveChild(width);
    EXPECT_EQ(LastChange(), "Suppression dans parameterset");
    EXPECT_TRUE(width->IsNull());

    // With 1 the removal belongs to a closing document: nothing is recorded or drawn, and the set
    // is still there for the real removal with 0. As seen is still empty here, none of the
    // additions above asked for a drawing either.
    LifeCycleObject_var(inner)->remove(1);
    EXPECT_EQ(LastChange() + seen, "") << "the document closes";
    LifeCycleObject_var(inner)->remove(0);
    EXPECT_EQ(LastChange(), "Suppression parameterset");
    EXPECT_EQ(seen, "gone ");
    EXPECT_TRUE(inner->IsNull());
}

TEST_F(KnowledgeSet, ProductsFollowTheirExternalParametersAfterALoad)
{
    const TestFolder test;
    const QarUnicodeString path = test.Path("product.qar");
    QarDocument* product = QarDocumentServices::New("QarProduct");
    // Each set gets "lost" first and then a parameter with the name of the set, so seen shows
    // whose parameters were restored.
    for (const char* name : {"own", QARZEB_SPEC_ExternalParameterSet}) {
        const QarIContainer_var place = product->Containers().front();
        const QarISpecObject_var set = QarStartUps::Find("ParameterSet")->Instanciate(name, place);
        product->GetLiteralsRoot()->Append(set);
        for (const char* parameter : {"lost", name})
            QarIParmPublisher_var(set)->Append(QarIZebParmFactory_var(place)->CreateLength(parameter, 1));
    }
    ASSERT_EQ(QarDocumentServices::SaveAs(product, path), S_OK);
    // The product has to be closed before it is opened again, so that the restoring is due to a
    // load.
    QarDocumentServices::Remove(product);

    product = QarDocumentServices::Open(path);
    // Of four parameters only one leaves its name: those in "own" are not restored, and the
    // failure of "lost" in the external set does not keep the next one from its turn.
    EXPECT_EQ(seen, QARZEB_SPEC_ExternalParameterSet);
    const QarISpecObject_var whole = product->GetLiteralsRoot();
    QarListValQarISpecObject_var sets;
    QarIParmPublisher_var(whole)->GetDirectChildren("QarIZebParameterSet", sets);
    ASSERT_EQ(sets.Size(), 2);
    // Tells whether the root goes out of date with the set. Both are first marked up to date, so
    // only the last call can change the answer.
    const auto waitsFor = [&](const QarISpecObject_var& set) {
        whole->SetUpToDate(1);
        set->SetUpToDate(1);
        set->SetUpToDate(0);
        return !whole->IsUpToDate();
    };
    // Lists count from 1: the first set is "own", the second the external one, in the order of
    // appending.
    EXPECT_FALSE(waitsFor(sets[1]));
    EXPECT_TRUE(waitsFor(sets[2]));
    QarDocumentServices::Remove(product);
}

TEST_F(KnowledgeSet, RelationSetListsDesignTablesLast)
{
    const QarIParmPublisher_var set = MakeIn(root, "RelationSet");
    const QarISpecObject_var formula = MakeIn(set, "RelationExpFct"), table = MakeIn(set, "TestDesignTable"),
                             reaction = MakeIn(set, "juxReaction"), rule = MakeIn(set, "RelationExpPg");
    const std::unique_ptr<const QarListValQarBaseUnknown_var> relations(QarIZebRelationSet_var(set)->ListRelations());
    // The table moves behind the rule although it was appended second, and the reaction is left
    // out since it is no relation for this list.
    EXPECT_EQ(*relations, (QarListValQarBaseUnknown_var{formula, rule, table}));
}

TEST_F(KnowledgeSet, RelationSetIsDrawnAnewUnlessActionsAreRecorded)
{
    const QarIParmPublisher_var set = MakeIn(root, "RelationSet");
    // While actions are captured or replayed the set is not drawn, but the addition is still
    // recorded. A nested optimisation set is the reverse: drawn, with no entry in the log.
    const struct {
        QarRecord::State state;
        const char *child, *seen, *label;
    } cases[] = {
        {QarRecord::Idle, "DesignTable", "drawn ", "Ajout dans relationset"},
        {QarRecord::Capture, "DesignTable", "", "Ajout dans relationset"},
        {QarRecord::Replay, "juxReaction", "", "Ajout dans relationset"},
        {QarRecord::Idle, "OptOptimizationSet", "drawn ", ""},
    };
    QarRecord record;
    for (const auto& row : cases) {
        record.SetState(row.state);
        seen = "";
        const QarISpecObject_var child = MakeIn(set, row.child);
        EXPECT_EQ(seen, row.seen) << row.child;
        EXPECT_EQ(LastChange(), row.label) << row.child;
        EXPECT_EQ(child->GetFather(), set);
    }
    seen = "";
    QarListValQarISpecObject_var children;
    set->GetDirectChildren(nullptr, children);
    QarZebServices::RemoveFromRelationSet(children[1], 0);
    EXPECT_TRUE(children[1]->IsNull());
    EXPECT_EQ(seen, "drawn ");
    // A table without a father must leave things as they are. The check below would show a second
    // "drawn " if it did not.
    QarZebServices::RemoveFromRelationSet(Make("DesignTable"), 0);

    LifeCycleObject_var(set)->remove(0);
    EXPECT_EQ(seen, "drawn gone ");
}

TEST_F(KnowledgeSet, RelationsOfAnInstantiatedTemplateAreInputsOfTheirSet)
{
    const QarISpecObject_var instance = MakeIn(root, "UdfFeature");
    instance->AddAttribute("inside", TCList, TCComponent);
    const QarISpecAttrAccess_var access = instance;
    // Restores the set first, because the quality of the component attribute is settled there, and
    // then reads it.
    const auto quality = [](const QarISpecObject_var& set) {
        QarIParmRestore_var(set)->Restore();
        return QarISpecAttrAccess_var(set)->GetQuality(QARZEB_SPECKEY_comp);
    };
    const QarISpecObject_var inside = Make("RelationSet"), outside = MakeIn(root, "RelationSet");
    // This set gets no father through Append; it belongs to the instance through the component
    // list, which is what sets it apart from the one under the root.
    access->SetSpecObject(access->GetKey("inside"), inside);
    EXPECT_EQ(quality(inside), 0);
    QarJuxServices::TemplateInstantiation(0);
    EXPECT_EQ(quality(inside), 1);
    EXPECT_EQ(quality(outside), 0);
    // The mode is set by a static function and outlives the document, so it must not stay at 0 for
    // the tests that follow.
    QarJuxServices::TemplateInstantiation(-1);
}

TEST_F(KnowledgeSet, OptimisationSetListsOptimisations)
{
    const QarIParmPublisher_var set = MakeIn(root, "OptOptimizationSet");
    MakeLength(set, "width");
    EXPECT_EQ(LastChange(), "");
    MakeIn(set, "ConstraintSatisfaction");
    EXPECT_EQ(LastChange(), "Ajout Optimization ou ConstraintSatisfaction dans optimizationset");
    // Both additions ask for the children to be drawn, though only the second was recorded.
    EXPECT_EQ(seen, "child child ");
    const QarISpecObject_var optimisation = MakeIn(set, "TestOptimization");
    const std::unique_ptr<const QarListValQarISpecObject_var> found(
        QarIZebOptimizationSet_var(set)->ListOptimizations());
    EXPECT_EQ(*found, QarListValQarISpecObject_var{optimisation});
}

TEST_F(KnowledgeSet, ExternalParametersHaveOneSet)
{
    const QarISpecObject_var mine = MakeIn(root, "ParameterSet", "mine");
    const QarISpecObject_var width = QarIZebParmFactory_var(container)->CreateLength("width", 1),
                             height = QarIZebParmFactory_var(container)->CreateLength("height", 1);
    // Without a place the set is made under the root of the document, and the ordinary set "mine"
    // is passed over. The second call, with the root given, must find that same set again.
    QarJuxServices::AddToCurrentExternalParameterSet(width, NULL_var);
    const QarISpecObject_var set = width->GetFather();
    ASSERT_TRUE(set);
    EXPECT_EQ(set->GetName(), QARZEB_SPEC_ExternalParameterSet);
    EXPECT_EQ(set->GetFather(), root);
    QarJuxServices::AddToCurrentExternalParameterSet(height, root);
    EXPECT_EQ(height->GetFather(), set);

    const QarIParmPublisher_var inner = mine;
    QarJuxServices::AddToCurrentExternalParameterSet(NULL_var, inner);
    QarListValQarISpecObject_var sets;
    inner->GetDirectChildren("QarIZebParameterSet", sets);
    EXPECT_EQ(sets.Size(), 1) << "made, with nothing in it";
    // With neither a parameter nor a place the call has nothing to work on and must simply return.
    QarJuxServices::AddToCurrentExternalParameterSet(NULL_var, NULL_var);
}

TEST_F(KnowledgeSet, ContextualParametersAreExternalOnesWithSuchALink)
{
    const QarIParmPublisher_var set = MakeIn(root, "ParameterSet", QARZEB_SPEC_ExternalParameterSet);
    const QarISpecObject_var linked = MakeIn(set, "TestExternalLink"), unset = MakeIn(set, "TestExternalLink");
    MakeIn(set, "TestExternalLink");
    // Three cases side by side: a link that is set, one that is there but empty, and the third
    // object, which has no such attribute at all. Only the first counts.
    for (const QarISpecObject_var& parameter : {linked, unset}) parameter->AddAttribute("ContextualLink", TCReference);
    QarISpecAttrAccess_var(linked)->SetSpecObject(QARZEB_SPECKEY_ContextualLink, Make("ListType"));
    // Starts with a wrong entry to show that the call replaces the list instead of adding to it.
    QarListValQarBaseUnknown_var found{unset};
    EXPECT_EQ(QarJuxServices::ListContextualParameters(found, root), S_OK);
    EXPECT_EQ(found, QarListValQarBaseUnknown_var{linked});
    // Given the external set itself, the search looks for such a set beneath it, finds none and
    // succeeds with an empty list. Only a null place is a failure.
    EXPECT_EQ(QarJuxServices::ListContextualParameters(found, set), S_OK);
    EXPECT_EQ(found.Size(), 0);
    EXPECT_EQ(QarJuxServices::ListContextualParameters(found, NULL_var), E_FAIL);
}

TEST_F(KnowledgeSet, MacrosSetAndScriptsTellOfTheirChanges)
{
    const QarIParmPublisher_var set = MakeIn(root, "JuxMacrosSet");
    MakeIn(set, "Literal");
    EXPECT_EQ(LastChange(), "") << "no script";
    const LifeCycleObject_var script = MakeIn(set, "juxVBScript");
    EXPECT_EQ(LastChange(), "Creation vbscript");
    script->remove(1);
    EXPECT_EQ(LastChange() + seen, "") << "the document closes";
    script->remove(0);
    EXPECT_EQ(LastChange(), "VBScript deleted");
    // Reads and clears in one step, so the check after the removal of the set sees only its own
    // "gone ".
    EXPECT_EQ(std::exchange(seen, ""), "drawn child gone ");
    LifeCycleObject_var(set)->remove(0);
    EXPECT_EQ(LastChange() + seen, "gone ");
}
