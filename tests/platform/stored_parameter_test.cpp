/*
 * Exercises parameters that live as features in a document: undo, saving, reading odd data, update
 * marks, relations, deletion and copying. A fixture gives every test its own document, whose first
 * container makes the features and parameters. Description turns the state of a parameter into one
 * string, so whole states can be compared before and after a step. A listener runs code of the
 * test in the middle of a change, where the order of marking and telling can be seen.
 */
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarIParmTolerance.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarSpecUpdate.h"
#include "QarStartUps.h"
#include "QarZebContext.h"
#include "TestDriver.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <memory>

namespace
{
// The members depend on each other in their order: the container comes from the document and the
// factory from the container. The destructor removes whatever document points to at the end, which
// may be one that a test opened in place of the first.
class StoredParameter : public testing::Test
{
  protected:
    ~StoredParameter() override { QarDocumentServices::Remove(document); }

    QarISpecObject_var MakeFeature(const char* startUp) const
    {
        return QarStartUps::Find(startUp)->Instanciate("", container);
    }
    // The list name decides the direction: "relparamin" makes the relation depend on the
    // parameter, "relparamout" makes the parameter depend on the relation.
    static void Connect(const QarISpecObject_var& relation, const char* list, const QarIZebParm_var& parameter)
    {
        const QarISpecAttrAccess_var access = relation;
        EXPECT_EQ(access->SetSpecObject(access->GetKey(list), parameter), S_OK);
    }

    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    const QarIZebParmFactory_var factory = container;
};

QAR_EXTENSION(TestDriver, "RelationSymetric");

// Passes an event on to a function and drops its details. The function often captures locals of
// the test by reference, so the listener must not be told anything after they are gone.
class Listener : public QarEventSubscriber
{
    QAR_CLASS(Listener, QarEventSubscriber)
  public:
    Listener(const QarIZebParm_var& parameter, const char* event, std::function<void()> reaction) : reaction_(reaction)
    {
        // The reaction is stored before the callback is registered, so an event finds it in place.
        AddCallback(parameter, event, &Listener::React);
    }

  private:
    void React(const char*, void*, QarNotification*, void*, int) { reaction_(); }

    std::function<void()> reaction_;
};

// All that a parameter keeps.
std::string Description(const QarIZebParm_var& parameter)
{
    QarUnicodeString text = parameter->Name() + " " + parameter->InternalRole() + " " + parameter->Type()->Name() +
                            " " + parameter->Content() + " " + parameter->Family();
    // %g keeps six significant digits: 1.0000001 would read the same as 1, so changes have to be
    // larger than that to be seen.
    const auto add = [&](double number) { text += " " + QarUnicodeString::BuildFromNum(number, "%g"); };
    add(parameter->UserAccess());
    add(parameter->IsConst());
    add(parameter->IsHidden());
    add(parameter->Visibility());
    const QarIParmTolerance_var tolerance = parameter;
    add(tolerance->Exist());
    add(tolerance->GetMinimumTolerance());
    add(tolerance->GetMaximumTolerance());
    const QarIParmManipulator_var limits = parameter->CreateManipulator();
    double low, high;
    int hasLow, hasHigh;
    limits->GetRange(low, hasLow, high, hasHigh);
    for (const double number : {low, double(hasLow), high, double(hasHigh), double(limits->GetFirstNumber()),
                                double(limits->GetSecondNumber())})
        add(number);
    QarRawColldouble numbers;
    QarListValQarUnicodeString texts;
    limits->GetAuthorizedValues(numbers);
    limits->GetAuthorizedValues(texts);
    for (const QarRawColldouble& list : {numbers, *limits->GetFirstValues(), *limits->GetSecondValues()}) {
        // The size goes first to keep neighbouring lists apart: {1} and {} give "1 1 0", {} and
        // {1} give "0 1 1".
        add(list.Size());
        for (const double number : list) add(number);
    }
    for (const QarUnicodeString& authorized : texts) text += " " + authorized;
    return text.CastToCharPtr();
}
} // namespace

// Makes each change a step of its own, keeps a description after every one, then walks back and
// forth through them. Both parameters are described each time, so a step that touches the wrong
// one is noticed too.
TEST_F(StoredParameter, UndoTakesBackAllThatCanBeSet)
{
    const QarIZebParm_var real = factory->CreateReal("Speed", 30), text = factory->CreateString("Material", "steel");
    const QarIParmTolerance_var tolerance = real;
    const QarIParmManipulator_var limits = real->CreateManipulator(), texts = text->CreateManipulator();
    // The order matters, as each change has to alter the description that the former ones left.
    // The text, for instance, is emptied before it is unset, which tells an empty value from none.
    const std::function<void()> changes[] = {
        [&] { real->Valuate(2.5); },
        [&] { text->Valuate(QarUnicodeString("")); },
        [&] { text->Unset(); },
        [&] { real->Rename("v"); },
        [&] { real->SetInternalRole("Velocity"); },
        [&] { real->Rename("Velocity"); },
        [&] { real->SetUserAccess(QarIZebParm::ParmRead); },
        [&] { real->SetConst(QarZeb::True); },
        [&] { real->SetHidden(QarZeb::True); },
        [&] { real->SetVisibility(3); },
        [&] { real->SetFamily("Constants"); },
        [&] { QarIZebMKS_var(real)->SetMKS(QarParmDictionary::FindMagnitude("Speed")->MKS()); },
        [&] { tolerance->SetMinimumTolerance(0); },
        [&] { tolerance->SetMaximumTolerance(0.1); },
        [&] { limits->SetRange(1, 1, 0, 0); },
        [&] { limits->SetFirstNumber(0); },
        [&] { limits->SetSecondNumber(7); },
        [&] { limits->AddFirstValue(1); },
        [&] { limits->AddSecondValue(2); },
        [&] {
            limits->SetAuthorizedValues(QarRawColldouble{2.5, 3});
        },
        [&] {
            texts->SetAuthorizedValues(QarListValQarUnicodeString{"steel", "wood"});
        },
        [&] { limits->ResetAuthorizedValues(); },
    };
    const auto describe = [&] { return Description(real) + "\n" + Description(text); };
    std::vector<std::string> states{describe()};
    // Undo starts after the parameters were made, so their creation is no step and can't be taken
    // back below.
    document->EnableUndo(1);
    for (const auto& change : changes) {
        change();
        document->CloseUndoStep();
        states.push_back(describe());
        // A setter without a visible effect would make the later comparisons worthless.
        EXPECT_NE(states.back(), states[states.size() - 2]);
    }
    // states[i] is what i changes led to. With 22 changes there are 23 states; i starts at 22, is
    // lowered before each pass, and so runs from 21 down to 0, the state before the first change.
    for (std::size_t i = states.size() - 1; i-- > 0;) {
        EXPECT_TRUE(document->Undo());
        EXPECT_EQ(describe(), states[i]);
    }
    // Every step is used up, so this must report that nothing was left.
    EXPECT_FALSE(document->Undo());
    for (std::size_t i = 1; i < states.size(); ++i) {
        EXPECT_TRUE(document->Redo());
        EXPECT_EQ(describe(), states[i]);
    }
}

TEST_F(StoredParameter, ComesBackFromAFile)
{
    const QarIZebParm_var real = factory->CreateReal("Speed", 0.1),
                          warning = factory->CreateParm(QarParmDictionary::FindType("Severity"), "Warning");
    real->Rename("v");
    real->SetUserAccess(QarIZebParm::ParmUser);
    QarIZebMKS_var(real)->SetMKS(QarParmDictionary::FindMagnitude("Speed")->MKS());
    QarIParmTolerance_var(real)->SetMinimumTolerance(0.25);
    real->CreateManipulator()->SetRange(0, 1, 5, 0);
    real->CreateManipulator()->AddFirstValue(3);
    warning->Valuate(QarUnicodeString("Warning"));
    // Plain strings outlive the document, which is removed before the comparison.
    const std::string descriptions[] = {Description(real), Description(warning)};

    const TestFolder test;
    const QarUnicodeString path = test.Path("stored.qar");
    ASSERT_EQ(QarDocumentServices::SaveAs(document, path), S_OK);
    // The document is closed before the file is opened, so what is found below has been read and
    // isn't left over in memory.
    QarDocumentServices::Remove(document);
    document = QarDocumentServices::Open(path);
    ASSERT_TRUE(document);
    // The lookup uses the new name, which must have been saved along with the value.
    EXPECT_EQ(Description(document->Names().Find("v").front()), descriptions[0]);
    EXPECT_EQ(Description(document->Names().Find("Warning").front()), descriptions[1]);
}

// A file may come from somewhere else, or need a library that isn't there.
TEST_F(StoredParameter, ReadsNothingIntoWhatMakesNoSense)
{
    // Type and number are stored separately and may not fit each other. 1e300 is beyond any int
    // and 4 is no Severity, so both show as unset; 7 still counts as true, as any number but 0
    // would.
    const struct {
        const char* type;
        double number;
        const char* shown;
    } cases[] = {
        {"Integer", 1e300, "<unset>"},
        {"Boolean", 7, "true"},
        {"Severity", 4, "<unset>"},
        {"Severity", NAN, "<unset>"},
        {"TypeOfTomorrow", 5, "<unset>"},
        {"Feature", 5, "<unset>"},
        {"", 5, "<unset>"},
    };
    for (const auto& [type, number, shown] : cases) {
        const QarISpecAttrAccess_var feature = MakeFeature("Literal");
        const QarISpecAttrKey_var typeKey = feature->GetKey("type");
        // Writing the attributes directly goes round the setters of the parameter, which is how a
        // file can bring in such a pair.
        feature->SetString(typeKey, type);
        feature->SetReal(feature->GetKey("value"), number);
        const QarIZebParm_var parameter = feature;
        EXPECT_EQ(parameter->Content(), shown) << type;
        // A type that is unknown here may be known elsewhere, so reading the parameter must not
        // overwrite its name.
        EXPECT_EQ(feature->GetString(typeKey), type) << "will be saved as it was";
    }
}

TEST_F(StoredParameter, ANewValueMarksWhatDependsOnItBeforeItIsTold)
{
    const QarIZebParm_var input = factory->CreateReal("input", 1), output = factory->CreateReal("output", 2);
    const QarISpecObject_var relation = MakeFeature("RelationExpFct"), feature = input, result = output;
    Connect(relation, "relparamin", input);
    Connect(relation, "relparamout", output);
    // The marks below mean something only if input, relation and output are all up to date at the
    // start.
    EXPECT_EQ(document->Update(), S_OK);
    ASSERT_TRUE(feature->IsUpToDate() && relation->IsUpToDate() && result->IsUpToDate());

    const int stamp = feature->GetUpdateStamp();
    int calls = 0;
    // The reaction runs inside Valuate, so it sees the state at the moment of telling: the input
    // has a newer stamp and is up to date itself, while the relation and its output are already
    // marked.
    const QarBaseUnknown_var listener =
        QarMake<Listener>(input, QarIParmEvents_var(input)->GetChangeValueNotification(), [&] {
            ++calls;
            EXPECT_GT(feature->GetUpdateStamp(), stamp);
            EXPECT_TRUE(feature->IsUpToDate());
            EXPECT_FALSE(relation->IsUpToDate());
            EXPECT_FALSE(result->IsUpToDate());
        });
    input->Valuate(3);
    // Rules out that the checks in the reaction passed because it wasn't called.
    EXPECT_EQ(calls, 1);
    // A value set by hand doesn't satisfy the relation that is still outdated.
    output->Valuate(4);
    EXPECT_FALSE(result->IsUpToDate()) << "still waits for its driver";
}

// A relation that follows by itself isn't marked when its input changes, but when its state is
// next asked for. Undo and redo must come out the same, whether or not somebody asked in between.
TEST_F(StoredParameter, WhoFollowsByItselfIsMarkedOnceSomebodyAsks)
{
    const QarIZebParm_var input = factory->CreateReal("input", 1), output = factory->CreateReal("output", 2);
    const QarISpecObject_var relation = MakeFeature("RelationExpFct"), result = output;
    Connect(relation, "relparamin", input);
    Connect(relation, "relparamout", output);
    QarSpecObject& follower = *QarSpecObject::Of(relation);
    QarSpecUpdate::LetMarksWait(follower);
    document->EnableUndo(1);
    document->Update();

    input->Valuate(3);
    // This question is what sets the waiting mark.
    EXPECT_TRUE(QarSpecUpdate::IsOutdated(follower));
    // The relation is done without having changed its output, so the output must not stay
    // outdated.
    relation->SetUpToDate(1); // it has followed
    EXPECT_TRUE(result->IsUpToDate()) << "whose value is still the same";
    document->CloseUndoStep();

    input->Valuate(4);
    // Here the output is asked first, and the mark that waits at the relation has to reach it all
    // the same.
    EXPECT_FALSE(result->IsUpToDate());
    EXPECT_FALSE(relation->IsUpToDate());
    document->Undo();
    EXPECT_TRUE(relation->IsUpToDate() && result->IsUpToDate());

    input->Valuate(5);
    // The step is closed while the mark still waits. It has to belong to this step nevertheless,
    // or Redo would bring back the new value without the marks.
    document->CloseUndoStep(); // before anybody has asked
    document->Undo();
    EXPECT_TRUE(relation->IsUpToDate() && result->IsUpToDate());
    document->Redo();
    EXPECT_FALSE(relation->IsUpToDate() || result->IsUpToDate());
}

TEST_F(StoredParameter, KnowsItsRelations)
{
    const QarIZebParm_var parameter = factory->CreateReal("x", 1);
    // Without relations there is no list at all, so callers must check for null before they read
    // it.
    EXPECT_FALSE(parameter->ImpactedRelations(1));
    const QarISpecObject_var first = MakeFeature("RelationExpFct"), second = MakeFeature("RelationSymetric"),
                             other = MakeFeature("RelationSymetric");
    Connect(first, "relparamin", parameter);
    Connect(second, "relparamin", parameter);
    // This relation writes the parameter and doesn't read it, so it is missing from the list of
    // impacted ones.
    Connect(other, "relparamout", parameter);
    // The caller owns the list, and each call makes a new one; the first keeps its content when
    // relations change.
    std::unique_ptr<QarListValQarBaseUnknown_var> relations(parameter->ImpactedRelations(1));
    ASSERT_TRUE(relations);
    EXPECT_EQ(*relations, (QarListValQarBaseUnknown_var{first, second}));
    first->Remove(first);
    relations.reset(parameter->ImpactedRelations(1));
    EXPECT_EQ(*relations, QarListValQarBaseUnknown_var{second});

    document->EnableUndo(1);
    parameter->SetRelation(other, QarZeb::True);
    EXPECT_TRUE(parameter->IsReadOnly());
    document->CloseUndoStep();
    // This change is left in an open step. The first Undo takes back just that and the second the
    // closed step before it.
    parameter->SetRelation(NULL_var, QarZeb::True);
    EXPECT_FALSE(parameter->Relation());
    document->Undo();
    EXPECT_EQ(parameter->Relation(), other);
    document->Undo();
    EXPECT_FALSE(parameter->Relation());
}

// The parameter must still be readable while its deletion is told, be unreachable through its
// feature afterwards, and return whole with Undo.
TEST_F(StoredParameter, TellsOfItsDeletionAndComesBack)
{
    document->EnableUndo(1);
    QarIZebParm_var parameter = factory->CreateLength("Width", 0.05);
    const QarISpecObject_var feature = parameter;
    std::string shown;
    const QarBaseUnknown_var listener =
        QarMake<Listener>(parameter, QarIParmEvents_var(parameter)->GetDeleteNotification(),
                          [&] { shown += QarIZebParm_var(feature)->Show().CastToCharPtr(); });
    // Keeps the creation out of the step that is undone below, so Undo brings back the parameter
    // instead of taking back its birth as well.
    document->CloseUndoStep();
    feature->Remove(feature);
    EXPECT_EQ(shown, "50mm");
    EXPECT_FALSE(QarIZebParm_var(feature));
    // The old handle outlives the feature. Calls through it must leave no trace, which the name
    // and value after Undo confirm.
    parameter->Valuate(1.0); // whoever still has it does no harm
    parameter->Rename("Height");
    EXPECT_TRUE(document->Undo());
    // The handle is fetched anew from the feature, as the old one belongs to the deleted state.
    parameter = feature;
    EXPECT_EQ(parameter->Name() + " " + parameter->Show(), "Width 50mm");
}

TEST_F(StoredParameter, CopiesKeepNamesAndValues)
{
    const QarISpecObject_var set = MakeFeature("ParameterSet");
    const QarIZebParm_var parameter = factory->CreateLength("Value", 0.05);
    parameter->Rename("Width");
    Connect(set, "paramcomp", parameter);
    const QarISpecAttrAccess_var copy = set->Instanciate("copy", container);
    // Elements of the list count from 1. The copied set must hold a parameter of its own, not a
    // link to the first one, which the change below would then reach.
    const QarIZebParm_var copied = copy->GetSpecObject(copy->GetKey("paramcomp"), 1);
    EXPECT_EQ(Description(copied), Description(parameter));
    copied->Valuate(1.0);
    EXPECT_EQ(parameter->Show(), "50mm");
}

TEST_F(StoredParameter, EveryContainerMakesThem)
{
    for (const char* name : {"QarProdCont", "QarJuxProxyCont"}) {
        const QarIZebParmFactory_var other = &document->AddContainer(name);
        ASSERT_TRUE(other) << name;
        // The feature has to lie in the container whose factory was asked, not in the first one of
        // the document.
        EXPECT_STREQ(QarISpecObject_var(other->CreateReal("x", 1))->GetFeatContainer()->IsA(), name);
    }
}

TEST_F(StoredParameter, OfAFeatureTypeIsAPlaceholder)
{
    // A parameter of the feature type has no value of its own: it stays unset and notes the type
    // name under "deletedType".
    const QarIZebParm_var parameter = factory->CreateParm(QarParmDictionary::FeatureType, "deletedPad");
    const QarISpecAttrAccess_var feature = parameter;
    EXPECT_EQ(feature->GetString(feature->GetKey("deletedType")), "Feature");
    EXPECT_FALSE(parameter->IsSet());
    EXPECT_EQ(parameter->Type(), QarParmDictionary::FeatureType);
    // The general object type is refused with a null result.
    EXPECT_FALSE(factory->CreateParm(QarZebContext::ObjectType, "object"));
}
