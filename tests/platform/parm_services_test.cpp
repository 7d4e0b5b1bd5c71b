/*
 * Checks the services that find a document's literals root, find or create its current sets, keep
 * objects in feature attributes, and turn text into parameters, pointers and references. Minimal
 * extensions are registered first, so that features of the three set types answer to the set and
 * publisher interfaces. The fixture gives each test two new documents, and its features go into
 * the first container of the first one. Attaching a feature to the root or to a set is a separate
 * step, which several tests check through GetFather.
 */
#include "QarDocumentServices.h"
#include "QarIRelativeParameter.h"
#include "QarIZebInst.h"
#include "QarIZebOptimizationSet.h"
#include "QarIZebParmFactory.h"
#include "QarJUXPointerServices.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebBasicAdapter.h"
#include "QarZebParmFunctions.h"
#include "QarZebParmServices.h"
#include "QarZebSpecKeys.h"

#include <gtest/gtest.h>

#include <memory>

using Services = QarZebParmServices;

namespace
{
// What the engine makes of the sets.
class TestSetChildren : public QarZebBasicAdapter
{
    QAR_CLASS(TestSetChildren, QarZebBasicAdapter, QarIParmPublisher)
};
QAR_EXTENSION(TestSetChildren, "ParameterSet", "RelationSet", "OptOptimizationSet");

class TestSet : public virtual QarIZebParameterSet, public virtual QarIZebRelationSet
{
    QAR_CLASS(TestSet, QarBaseUnknown, QarIZebParameterSet, QarIZebRelationSet)
  public:
    QarUnicodeString Name() const override { return ""; }
    void Rename(const QarUnicodeString&) override {}
    QarUnicodeString Show() const override { return ""; }
    QarIZebType_var Type() const override { return NULL_var; }
    QarUnicodeString Comment() const override { return ""; }
    void SetComment(const QarUnicodeString&) override {}
    UserAccessMode UserAccess() const override { return AccessFull; }
    void SetUserAccess(UserAccessMode) override {}
    QarListValQarBaseUnknown_var* ListParameters() override { return nullptr; }
    QarListValQarBaseUnknown_var* ListRelations() override { return nullptr; }
};
QAR_EXTENSION(TestSet, "ParameterSet", "RelationSet");
// One extension serves both late types, so each interface needs a condition. Without them a
// RelationSet would also answer as a parameter set, and a search for one kind could return the
// other.
QAR_CONDITION(TestSet, QarIZebParameterSet,
              [](const QarBaseUnknown_var& set) { return set->IsAKindOf("ParameterSet"); });
QAR_CONDITION(TestSet, QarIZebRelationSet, [](const QarBaseUnknown_var& set) { return set->IsAKindOf("RelationSet"); });

class TestOptimizationSet : public virtual QarIZebOptimizationSet
{
    QAR_CLASS(TestOptimizationSet, QarBaseUnknown, QarIZebOptimizationSet)
  public:
    QarListValQarISpecObject_var* ListOptimizations() override { return nullptr; }
};
QAR_EXTENSION(TestOptimizationSet, "OptOptimizationSet");

class ParmServices : public testing::Test
{
  protected:
    // The documents are raw pointers and have to be removed here. The handles container and root
    // are members, so they are released after this body, when both documents are already gone.
    ~ParmServices() override
    {
        QarDocumentServices::Remove(document);
        QarDocumentServices::Remove(other);
    }

    QarISpecObject_var Make(const char* lateType, const char* name = "") const
    {
        return QarStartUps::Find(lateType)->Instanciate(name, container);
    }

    // Members are initialised in the order of declaration: container and root read document and
    // must stay below it.
    QarDocument* document = QarDocumentServices::New("QarPart");
    QarDocument* other = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    const QarIParmPublisher_var root = document->GetLiteralsRoot();
};
} // namespace

TEST_F(ParmServices, RootAndFactoryOfADocument)
{
    // The second feature is in no container, so its root can only come from the second argument.
    // With null there as well, the result is null.
    const QarISpecObject_var feature = Make("Literal"),
                             outside = QarStartUps::Find("Literal")->Instanciate("", NULL_var);
    EXPECT_TRUE(Services::GetLocalLiteralsRoot(feature, NULL_var) == root);
    EXPECT_TRUE(Services::GetLocalLiteralsRoot(outside, container) == root);
    EXPECT_FALSE(Services::GetLocalLiteralsRoot(outside, NULL_var));
    EXPECT_EQ(Services::GetDocument(feature), document);

    EXPECT_TRUE(Services::GetFactory(root, "Relations") == container);
    const QarIContainer_var relations = &document->AddContainer("Relations");
    EXPECT_TRUE(Services::GetFactory(root, "Relations") == relations);
}

TEST_F(ParmServices, NewObjectsGoToASetThatTheDocumentHasOnce)
{
    const QarISpecObject_var first = Make("RelationExpFct"), second = Make("RelationExpFct"), width = Make("Literal");
    // Neither may be taken for a current set: the first has the right type but another name, the
    // second is the set for external parameters. The getters still return null and create nothing.
    root->Append(Make("RelationSet", "mine"));
    root->Append(Make("ParameterSet", QARZEB_SPEC_ExternalParameterSet));
    EXPECT_FALSE(Services::GetCurrentRelationSet(root));

    // No place is given, so the set is made below the root of the document that first is in. The
    // second call passes the set itself and must reuse it, not nest another one inside.
    Services::AddToCurrentRelationSet(first, NULL_var);
    const QarISpecObject_var relations = Services::GetCurrentRelationSet(root);
    ASSERT_TRUE(relations);
    EXPECT_TRUE(relations->GetFather() == root);
    EXPECT_EQ(relations->GetName(), QARZEB_SPEC_RelationSet);
    Services::AddToCurrentRelationSet(second, relations);
    EXPECT_TRUE(first->GetFather() == relations && second->GetFather() == relations);
    EXPECT_FALSE(Services::GetCurrentRelationSet(other->GetLiteralsRoot()));

    EXPECT_FALSE(Services::GetCurrentParameterSet(root));
    Services::AddToCurrentParameterSet(NULL_var, root);
    const QarISpecObject_var parameters = Services::GetCurrentParameterSet(root);
    ASSERT_TRUE(parameters);
    Services::AddToCurrentParameterSet(width, root);
    EXPECT_TRUE(width->GetFather() == parameters);
    // Removal deletes the parameter itself, not just its place in the set. An object in the
    // relation set is left alone by the same call.
    Services::RemoveFromParameterSet(width, 0);
    EXPECT_TRUE(width->IsNull());
    Services::RemoveFromParameterSet(first, 0);
    EXPECT_FALSE(first->IsNull());

    const QarISpecObject_var optimizations = Make("OptOptimizationSet"), rules = Make("QarJUXRuleBase", "RuleBase");
    EXPECT_FALSE(Services::GetCurrentOptimizationSet(root));
    EXPECT_FALSE(Services::GetCurrentRuleBase(root));
    Services::AddToCurrentRelationSet(optimizations, root);
    Services::AddToCurrentRelationSet(rules, root);
    EXPECT_TRUE(Services::GetCurrentOptimizationSet(root) == optimizations);
    EXPECT_TRUE(Services::GetCurrentRuleBase(root) == rules);
}

TEST_F(ParmServices, IntermediatesKeepTheirNameInTheText)
{
    const QarISpecObject_var feature = Make("Literal");
    EXPECT_EQ(Services::GetVariableName(feature), "");
    Services::SetVariableName(feature, "a1");
    Services::SetVariableName(feature, "a2");
    EXPECT_EQ(Services::GetVariableName(feature), "a2");
}

TEST_F(ParmServices, AttributesHoldFeaturesAndParametersThatAreNone)
{
    const QarISpecAttrAccess_var formula = Make("RelationExpFct");
    const QarISpecAttrKey_var& key = QARZEB_SPECKEY_relparamin;
    const QarISpecObject_var feature = Make("Literal"), next = Make("Literal");
    const QarIZebParm_var volatileOne = QarParmDictionary::GetVolatileFactory()->CreateInteger("", 1);
    EXPECT_FALSE(QarZeb_ListSpecObjects(formula, key, IID_QarBaseUnknown));
    // Positions count from 1, and 0 appends. The list becomes {feature}, then {feature,
    // volatileOne}, and replacing position 1 leaves {next, volatileOne}.
    EXPECT_EQ(QarZeb_SetSpecObject(formula, key, feature, 0), S_OK);
    EXPECT_EQ(QarZeb_SetSpecObject(formula, key, volatileOne, 0), S_OK);
    EXPECT_EQ(QarZeb_ReplaceSpecObject(formula, key, next, 1), S_OK);
    // Zero means append only when setting. Replacing needs an existing position, here 1 or 2, so 0
    // and 3 both fail.
    for (const int position : {0, 3}) EXPECT_TRUE(FAILED(QarZeb_ReplaceSpecObject(formula, key, feature, position)));

    QarBaseUnknown_var object;
    EXPECT_EQ(QarZeb_GetSpecObject(formula, key, object, 2), S_OK);
    EXPECT_TRUE(object == volatileOne);
    // A failed read also clears the handle, which still held volatileOne from the read before.
    EXPECT_TRUE(FAILED(QarZeb_GetSpecObject(formula, key, object, 3)));
    EXPECT_FALSE(object);
    // The caller owns the returned lists. The interface filters them: the volatile integer is no
    // QarISpecObject, so the second list has only next.
    const std::unique_ptr<QarListValQarBaseUnknown_var> all(QarZeb_ListSpecObjects(formula, key, IID_QarBaseUnknown)),
        features(QarZeb_ListSpecObjects(formula, key, IID_QarISpecObject));
    EXPECT_TRUE(*all == (QarListValQarBaseUnknown_var{next, volatileOne}));
    EXPECT_TRUE(*features == QarListValQarBaseUnknown_var{next});
}

TEST_F(ParmServices, CreatedParametersBelongToThePublisher)
{
    const QarIZebParm_var width = Services::BasicParameterCreation("Length", "Width", "5mm", root);
    ASSERT_TRUE(width);
    EXPECT_EQ(width->Show(), "5mm");
    EXPECT_TRUE(QarISpecObject_var(width)->GetFather() == root);
    // Empty text makes a parameter without a value, whereas an unknown type or a missing publisher
    // makes none at all.
    EXPECT_FALSE(Services::BasicParameterCreation("Real", "x", "", root)->IsSet());
    EXPECT_FALSE(Services::BasicParameterCreation("Nothing", "x", "", root));
    EXPECT_FALSE(Services::BasicParameterCreation("Real", "x", "", NULL_var));
}

TEST_F(ParmServices, PointersHoldAnyObjectOfTheDocument)
{
    const QarISpecObject_var formula = Make("RelationExpFct");
    QarIZebParm_var pointer;
    EXPECT_EQ(QarJUXPointerServices::CreatePointerCont(container, "p", 24, "ObjectType", NULL_var, pointer), S_OK);
    ASSERT_TRUE(pointer);
    // A pointer made from a null object exists but is unset. It gets its object later by
    // ValuateObject, or right at creation as q does.
    EXPECT_FALSE(pointer->IsSet());
    pointer->ValuateObject(formula);
    EXPECT_TRUE(pointer->Value()->AsObject() == formula);
    QarJUXPointerServices::CreatePointerCont(container, "q", 24, "ObjectType", formula, pointer);
    EXPECT_TRUE(pointer->Value()->AsObject() == formula);
    EXPECT_TRUE(FAILED(QarJUXPointerServices::CreatePointerCont(NULL_var, "p", 24, "ObjectType", NULL_var, pointer)));
}

TEST_F(ParmServices, ReferencesCountFromAPublisher)
{
    const QarISpecObject_var hole = Make("RelationSet", "Hole.1"), slot = Make("RelationSet", "Slot.1");
    const QarIZebParmFactory_var factory = container;
    const auto add = [&](const QarIParmPublisher_var& father, const char* name) {
        father->Append(factory->CreateInteger(name, 1));
    };
    root->Append(hole);
    root->Append(slot);
    add(root, "a");
    add(hole, "my radius");
    add(slot, "b");
    Services::AddToCurrentParameterSet(factory->CreateInteger("in the set", 1), root);

    const struct {
        QarIParmPublisher_var context;
        const char *key, *found;
    } cases[] = {
        {hole, "?my radius", "my radius"},
        {hole, "my radius", "my radius"},
        {hole, "?a", ""},
        {hole, "..\\a", "a"},
        {hole, "..\\in the set", "in the set"},
        {hole, "..\\Slot.1\\b", "b"},
        {hole, "..\\..\\a", ""},
        {root, "Hole.1\\my radius", "my radius"},
        {root, "Hole.2\\my radius", ""},
        {root, "Hole.1", ""},
        {root, "", ""},
        {NULL_var, "a", ""},
    };
    for (const auto& [context, key, found] : cases) {
        const QarIRelativeParameter_var reference = factory->CreateRelativeParameter(key);
        reference->SetContext(context);
        const QarIZebParm_var parameter = reference->GetParameter();
        EXPECT_EQ(parameter ? parameter->Name() : "", found) << key;
        EXPECT_TRUE(QarISpecObject_var(reference)->GetFeatContainer() == container) << "stored";
    }
}

TEST_F(ParmServices, AskingForAReferenceIsNoStepOfUndo)
{
    document->EnableUndo(1);
    const QarISpecObject_var a = QarIZebParmFactory_var(container)->CreateInteger("a", 1);
    root->Append(a);
    document->CloseUndoStep();
    document->Undo();
    const auto ask = [&] {
        const QarISpecObject_var reference = QarIZebParmFactory_var(container)->CreateRelativeParameter("?a");
        reference->Remove(reference);
    };
    ask();
    // If making and removing the reference were recorded, closing here would add a step and the
    // redo would be lost.
    document->CloseUndoStep();
    EXPECT_TRUE(document->Redo()) << "what was undone can still be made again";
    ask();
    // This has to undo the creation of a, although a reference was made and removed in between.
    // The next undo then finds no step left.
    EXPECT_TRUE(document->Undo());
    EXPECT_FALSE(a->GetFeatContainer()) << "the step that made it";
    EXPECT_FALSE(document->Undo());
}
