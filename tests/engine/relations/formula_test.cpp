/*
 * Exercises formulas and rules in real documents: their values, texts, undo, files, copies,
 * messages and the features that they make. Most tests build parameters in a KnownDocument, add a
 * relation, change an input with Valuate and read the output. Heard collects the errors told
 * meanwhile, and Drill is a function that makes features for the tests of these. Functions are
 * registered in a dictionary shared by the process, so tests with Drill declare it first, and
 * those that empty the dictionary run in a process of their own.
 */
#include "KnownDocument.h"
#include "OwnProcess.h"
#include "QarApplicationFrame.h"
#include "QarCallbackManager.h"
#include "QarContainerLog.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIAddTypeLibrary.h"
#include "QarIContainer.h"
#include "QarIGraphicProperties.h"
#include "QarIInputDescription.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarIRelationAggregation.h"
#include "QarISpecEvents.h"
#include "QarIZebExpression.h"
#include "QarIZebFunctionFactory.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSignature.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarUserHandler.h"
#include "QarZebDictionary.h"
#include "QarZebEquationContext.h"
#include "QarZebEvalContext.h"
#include "QarZebExprFactory.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebInstanceAdapter.h"
#include "QarZebMethodDictionary.h"
#include "QarZebRelationFeat.h"
#include "QarZebSpecKeys.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebStream.h"
#include "QarZebValueServices.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

// Formulas and rules in documents.

namespace
{
// All parameters of the document are candidates, so the new text may name ones that the relation
// didn't use before. The relation is activated only when the text was accepted.
QarZeb::Boolean Modify(KnownDocument& document, const QarIZebRelationExp_var& relation, const char* body)
{
    QarListValQarBaseUnknown_var candidates = document.Parameters();
    const QarZeb::Boolean isDone = relation->Modify(&candidates, body, document.Get().GetLiteralsRoot(), QarZeb::True);
    if (isDone) relation->Activate();
    return isDone;
}

std::string Text(const QarIZebRelation_var& relation) { return relation->Show().CastToCharPtr(); }

// What is told meanwhile.
class Heard
{
  public:
    std::string Take()
    {
        std::string all;
        for (const QarJUXError* error : QarDuvErrorManager::Instance()->ErrorList("QarJUXError"))
            all += std::string(error->ToString().CastToCharPtr()) + "\n";
        // Forgets what was just read, so that the next call returns only newer errors.
        QarDuvErrorManager::Instance()->ErrorSettle("QarJUXError", QarErrorScope::Forget);
        return all;
    }

  private:
    // Catches errors for as long as the object lives and drops the rest at its end. Tests that
    // hold a const Heard only want the messages kept away.
    QarErrorScope errors_{QarErrorScope::Forget};
};

class Agreeing : public QarUserHandler
{
  public:
    Agreeing() { QarUserHandler::Set(this); }
    // Leaves no handler at all rather than the one before, so two of these shouldn't overlap.
    ~Agreeing() override { QarUserHandler::Set(nullptr); }

    // Agrees to whatever is asked, and counts it.
    int Show(const QarShown&) override { return ++questions, Yes; }

    int questions = 0;
};
} // namespace

// The numbers: 2*0.001 + 0.002 is 0.004, and with a at 0.002 it is 0.006.
TEST(Formula, FollowsItsInputs)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddLength("a", 0.001), b = document.AddLength("b", 0.002),
                          c = document.AddLength("c", 0);
    const QarIZebRelation_var formula = document.AddFormula(c, "2*a + b");
    EXPECT_EQ(formula->Name(), "Formula.1");
    EXPECT_NEAR(ValueOf(c), 0.004, 1e-12);
    a->Valuate(0.002);
    EXPECT_NEAR(ValueOf(c), 0.006, 1e-12);
    EXPECT_EQ(Text(formula), "2*a + b");
    b->Rename("inner width");
    // The text follows the new name, in backquotes because of its space, and must be readable
    // again as it is shown.
    EXPECT_EQ(Text(formula), "2*a + `inner width`");
    EXPECT_TRUE(Modify(document, formula, Text(formula).c_str()));
    EXPECT_NEAR(ValueOf(c), 0.006, 1e-12);
}

// There are three steps: the parameter, the formula and its second text. The first undo brings
// back "2*a" and 0.002, the second takes the formula away.
TEST(Formula, ComesBackWithItsTextAndValues)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddLength("a", 0.001), c = document.AddLength("c", 0);
    document.Get().CloseUndoStep();
    const QarIZebRelation_var formula = document.AddFormula(c, "2*a");
    document.Get().CloseUndoStep();
    EXPECT_TRUE(Modify(document, formula, "3*a"));
    document.Get().CloseUndoStep();
    EXPECT_NEAR(ValueOf(c), 0.003, 1e-12);

    ASSERT_TRUE(document.Get().Undo());
    EXPECT_EQ(Text(formula), "2*a");
    EXPECT_NEAR(ValueOf(c), 0.002, 1e-12);
    ASSERT_TRUE(document.Get().Undo());
    EXPECT_FALSE(c->Relation());
    EXPECT_EQ(ValueOf(c), 0);
    ASSERT_TRUE(document.Get().Redo());
    // Stops the test here if the formula hasn't come back, since its text is read through this
    // pointer below.
    ASSERT_TRUE(c->Relation());
    ASSERT_TRUE(document.Get().Redo());
    EXPECT_EQ(std::string(c->Relation()->Show().CastToCharPtr()), "3*a");
    // The formula that came back by redo must still listen to its input: 3*0.01 is 0.03.
    a->Valuate(0.01);
    EXPECT_NEAR(ValueOf(c), 0.03, 1e-12);
}

TEST(Formula, GetsAnotherTextWhenTheFirstWasUndone)
{
    KnownDocument document;
    const QarIZebParm_var c = document.AddReal("c", 0);
    // The feature is made by hand, since AddFormula would give it a text at once. It has only its
    // output until Modify is called.
    const QarISpecObject_var feature =
        QarStartUps::Find("RelationExpFct")->Instanciate("", QarIContainer_var(document.Get().Containers().front()));
    document.Get().GetLiteralsRoot()->Append(feature);
    const QarIZebRelationExp_var formula = feature;
    formula->Add(c, QarIZebArg::Out);
    // Keeps the making of the feature apart, so that the undo below takes back the text alone.
    document.Get().CloseUndoStep();
    EXPECT_TRUE(Modify(document, formula, "1 + 1"));
    document.Get().Undo();
    EXPECT_FALSE(formula->Expression());
    EXPECT_TRUE(Modify(document, formula, "2 + 1"));
    EXPECT_EQ(Text(formula), "2 + 1");
}

// 10/2 is 5. Dividing by 0 must leave b without a value rather than with the old 5, and the
// message must name the formula. A valid input then mends it without a message.
TEST(Formula, UnsetsItsOutputWhenItFails)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 2), b = document.AddReal("b", 1);
    document.AddFormula(b, "10/a");
    EXPECT_EQ(ValueOf(b), 5);
    Heard heard;
    a->Valuate(0.0);
    EXPECT_FALSE(b->IsSet());
    const std::string told = heard.Take();
    EXPECT_NE(told.find("Formula.1"), std::string::npos) << told;
    a->Valuate(4.0);
    EXPECT_EQ(ValueOf(b), 2.5);
    EXPECT_EQ(heard.Take(), "");
}

TEST(Formula, HasItsValueAlsoWhenWhatReadsItFails)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 2), b = document.AddReal("b", 1), c = document.AddReal("c", 0);
    // This formula waits for the update, where its own success and the failure of 1/b come
    // together. The failure must not unset b, which is 0 rightly.
    document.AddFormula(b, "a")->SetSynchronous(QarZeb::False);
    document.AddFormula(c, "1/b");
    Heard heard;
    a->Valuate(0.0);
    document.Get().Update();
    EXPECT_TRUE(b->IsSet());
    EXPECT_EQ(ValueOf(b), 0);
    EXPECT_FALSE(c->IsSet());
}

TEST(Formula, KeepsADeletedInputUntilItsTextDoesWithout)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 2), b = document.AddReal("b", 3), c = document.AddReal("c", 0);
    const QarIZebRelation_var formula = document.AddFormula(c, "a*b");
    document.Get().CloseUndoStep();
    document.Get().Root()->Remove(a);
    document.Get().CloseUndoStep();
    const std::string text = Text(formula);
    // The deleted input is shown with an underscore before its name; it still gives its value of
    // 2, so b at 5 makes 10.
    EXPECT_NE(text.find("_a*b"), std::string::npos) << text;
    EXPECT_TRUE(formula->IsActivated());
    b->Valuate(5.0);
    EXPECT_EQ(ValueOf(c), 10);
    document.Get().CloseUndoStep();
    // The text with the deleted input must be accepted again, though that parameter is no longer
    // in the document.
    EXPECT_TRUE(Modify(document, formula, text.c_str())) << text;
    EXPECT_EQ(ValueOf(c), 10);
    // Nothing refers to the deleted input any more, so the formula must give it up.
    EXPECT_TRUE(Modify(document, formula, "b + 1"));
    QarListValQarISpecObject_var own;
    QarIParmPublisher_var(formula)->GetDirectChildren(QarIZebParm::ClassName(), own);
    EXPECT_EQ(own.Size(), 1); // its activity
    document.Get().CloseUndoStep();
    // One undo for both new texts, one for b at 5 and one for the removal. The original a is an
    // input again, so b at 4 makes 8.
    for (int i = 0; i < 3; ++i) document.Get().Undo();
    EXPECT_EQ(Text(formula), "a*b");
    b->Valuate(4.0);
    EXPECT_EQ(ValueOf(c), 8);
}

TEST(Formula, GoesWithItsOutput)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 2), c = document.AddReal("c", 0);
    document.AddFormula(c, "a");
    document.Get().CloseUndoStep();
    // A handle to the feature itself, through which the output is read once the undo has brought
    // it back.
    const QarISpecObject_var output = c;
    document.Get().Root()->Remove(c);
    document.Get().CloseUndoStep();
    EXPECT_EQ(document.Relations().Size(), 0);
    document.Get().Undo();
    EXPECT_EQ(document.Relations().Size(), 1);
    a->Valuate(7.0);
    EXPECT_EQ(ValueOf(output), 7);
}

TEST(Formula, IsFoundAgainInItsFile)
{
    const TestFolder folder;
    KnownDocument document;
    document.AddFormula(document.AddReal("c", 0), "2 * 3");
    const QarIZebParm_var a = document.AddReal("a", 2);
    document.AddFormula(document.AddReal("d", 0), "a * c");
    ASSERT_EQ(QarDocumentServices::SaveAs(&document.Get(), folder.Path("known.qar")), S_OK);
    // Happens after saving, so a value of 12 further down can only come from the file: 2 times 6,
    // not 100 times 6.
    a->Valuate(100.0);

    document.Reopen(folder.Path("known.qar"));
    EXPECT_EQ(ValueOf(document.Find("d")), 12);
    // The parameters are looked up by name again, as the reopened document has new ones. 3 times 6
    // is 18.
    document.Find("a")->Valuate(3.0);
    EXPECT_EQ(ValueOf(document.Find("d")), 18);
    EXPECT_EQ(std::string(document.Find("d")->Relation()->Show().CastToCharPtr()), "a * c");
}

// Both write to c, and only one may be active. The copy is made inactive with a message that names
// the original, and it can take over without one when the original is off.
TEST(Formula, ACopyGivesWayToTheOriginal)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 2), c = document.AddReal("c", 0);
    const QarIZebRelation_var formula = document.AddFormula(c, "a + 1");
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    Heard heard;
    const QarIZebRelation_var copy = factory->Copy(formula);
    ASSERT_TRUE(copy);
    EXPECT_NE(heard.Take().find("Formula.1"), std::string::npos);
    EXPECT_FALSE(copy->IsActivated());
    EXPECT_TRUE(formula->IsActivated());
    EXPECT_EQ(Text(copy), "a + 1");
    formula->Desactivate();
    copy->Activate();
    a->Valuate(5.0);
    EXPECT_EQ(ValueOf(c), 6);
    EXPECT_EQ(heard.Take(), "");
}

namespace
{
// Keeps the relations of its parameters itself.
class Aggregate : public virtual QarIRelationAggregation
{
    QAR_CLASS(Aggregate, QarBaseUnknown, QarIRelationAggregation)
  public:
    // Answers with the object that it extends, which is a parameter set and so can take relations.
    QarIParmPublisher_var GetRelationPublisher() override { return QarBaseUnknown_var(this); }
};
QAR_EXTENSION(Aggregate, "TestAggregate");
} // namespace

TEST(Formula, ACopyGoesWhereTheFatherOfItsOutputKeepsRelations)
{
    KnownDocument document;
    const QarIContainer_var container = document.Get().Containers().front();
    // Declares a new type derived from ParameterSet, so that the extension applies to this feature
    // and not to other sets.
    const QarISpecObject_var aggregate =
        QarStartUps::Declare("TestAggregate", "ParameterSet")->Instanciate("", container);
    document.Get().GetLiteralsRoot()->Append(aggregate);
    const QarIZebParm_var a = document.AddReal("a", 2), inside = QarIZebParmFactory_var(container)->CreateReal("b", 0);
    QarIParmPublisher_var(aggregate)->Append(inside);
    // One output has the aggregate as its father, the other one doesn't, so the copy must land in
    // the aggregate in the first case only.
    for (const auto& [output, isInside] : {std::pair(inside, true), {document.AddReal("c", 0), false}}) {
        const QarIZebRelation_var formula = document.AddFormula(output, "a + 1");
        formula->Desactivate();
        const QarISpecObject_var copy = QarIZebRelationFactory_var(container)->Copy(formula);
        EXPECT_EQ(copy->GetFather() == aggregate, isInside);
    }
}

// Only the parameters change: the text stays "10*" followed by the name of the new input, which
// gives 20 for b and 10 for a.
TEST(Formula, TakesOtherParametersForTheSameText)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 1), b = document.AddReal("b", 2), c = document.AddReal("c", 0);
    const QarIZebRelationExp_var formula = document.AddFormula(c, "10*a");
    // A null expression keeps the one in use. Both entries are taken before the loop starts, so
    // the second is the expression as AddFormula made it.
    for (const QarIZebExpression_var& same : {QarIZebExpression_var(), formula->Expression()}) {
        for (const QarIZebParm_var& input : {b, a}) {
            // The order matters: first the input, then the output.
            QarListValQarBaseUnknown_var parameters{input, c};
            formula->Update(same, &parameters, QarZeb::False);
            formula->Activate();
            EXPECT_EQ(Text(formula), "10*" + std::string(input->Name().CastToCharPtr()));
            EXPECT_EQ(ValueOf(c), 10 * ValueOf(input));
        }
    }
}

TEST(Formula, LeavesNothingBehindWhenItsParametersDontFit)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 2), c = document.AddReal("c", 0);
    const QarIZebRelation_var formula = document.AddFormula(c, "a + 1");
    const QarIContainer_var container = document.Get().Containers().front();
    const QarIZebRelationFactory_var factory = container;
    // Counts the features in the container, so that a half-made relation is noticed even if it
    // hangs nowhere in the tree.
    const auto count = [&] {
        QarListValQarBaseUnknown_var features;
        container->ListMembers(QarISpecObject::ClassName(), features);
        return features.Size();
    };
    // The formula now has fewer parameters than its text needs, so copying it must give null, tell
    // of it and leave no feature.
    formula->Suppress(a);
    const int before = count();
    Heard heard;
    EXPECT_FALSE(factory->Copy(formula));
    EXPECT_NE(heard.Take(), "");
    EXPECT_EQ(count(), before);

    const QarIZebExpression_var expression = QarIZebRelationExp_var(formula)->Expression();
    // Creating a relation without a list of parameters throws instead of returning null, and must
    // clean up as well.
    EXPECT_THROW(
        factory->CreateRelation("", "", "", nullptr, expression->Type(), expression, QarZeb::True, QarZeb::False),
        QarError::ThrowSmartPtr);
    EXPECT_EQ(count(), before);
}

TEST(Formula, IsTracedWhileItIsEvaluated)
{
    KnownDocument document;
    const QarIZebRelation_var formula = document.AddFormula(document.AddReal("a", 0), "1");
    QarUnicodeString trace;
    QarZebOStream::Capture(&trace);
    QarZebExprFactory::ExprFactory->EvaluationTrace(2);
    formula->Evaluate();
    // Tracing and capturing are global, so both are switched off again; the capture also holds the
    // address of the local trace.
    QarZebExprFactory::ExprFactory->EvaluationTrace(0);
    QarZebOStream::Capture(nullptr);
    EXPECT_EQ(trace, "=> DEBUT Evaluation formula of Relation : Formula.1\n"
                     "=> FIN Evaluation formula of Relation : Formula.1\n");
}

namespace
{
// A formula that data management knows.
class TestManagedFormula : public QarZebInstanceAdapter
{
    QAR_CLASS(TestManagedFormula, QarZebInstanceAdapter, QarIInstance)
};
QAR_EXTENSION(TestManagedFormula, "TestManagedFormula");
} // namespace

TEST(Formula, WaitsWhileDataManagementHasItBroken)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 1), b = document.AddReal("b", 0);
    const QarIZebRelation_var formula = document.AddFormula("TestManagedFormula", b, "2*a");
    EXPECT_EQ(ValueOf(b), 2);
    const QarIZebMorlanObjectFinder_var finder = document.Get().Containers().front();
    // The mark is set in the log of the container, which is reached through the implementation
    // behind the finder.
    const auto setBroken = [&](int isBroken) {
        QarCast<QarContainerLog>(finder->GetImpl())->SetTemporarilyBroken(QarIInstance_var(formula), isBroken);
    };
    setBroken(1);
    // Gets rid of messages left from before, so that the count below is that of this test alone.
    QarZebValueServices::ShowDelayedMessages();
    a->Valuate(2.0);
    EXPECT_TRUE(formula->IsBroken());
    // While broken, the formula keeps the old 2 and leaves one message. Once mended, the next
    // update catches up with a at 2 and gives 4.
    EXPECT_EQ(ValueOf(b), 2);
    EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), 1u);
    setBroken(0);
    document.Get().Update();
    EXPECT_EQ(ValueOf(b), 4);
}

// A load of 5 takes the second branch, 12 the first. Outputs are read-only just as long as the
// rule is active.
TEST(Rule, WritesWhatItsTextSays)
{
    KnownDocument document;
    const QarIZebParm_var load = document.AddReal("load", 5), thickness = document.AddReal("thickness", 0),
                          holes = document.AddReal("holes", 0);
    const QarIZebRelation_var rule =
        document.AddRule("if load > 10 { thickness = 5 holes = 4 } else { thickness = 3 holes = 2 }");
    EXPECT_EQ(rule->Name(), "Rule.1");
    EXPECT_EQ(ValueOf(thickness), 3);
    load->Valuate(12.0);
    EXPECT_EQ(ValueOf(thickness), 5);
    EXPECT_EQ(ValueOf(holes), 4);
    EXPECT_TRUE(thickness->IsReadOnly());
    rule->Desactivate();
    EXPECT_FALSE(thickness->IsReadOnly());
    // The value written by hand must be replaced, so activating has to evaluate even though no
    // input has changed.
    thickness->Valuate(1.0);
    rule->Activate();
    EXPECT_EQ(ValueOf(thickness), 5);
}

TEST(Rule, WritesToWhatReplacesAParameterThatItReads)
{
    KnownDocument document;
    const QarIZebParm_var sum = document.AddReal("sum", 1), total = document.AddReal("total", 5);
    // The rule reads what it writes, which is told as an error; it is kept away here.
    const Heard loops;
    const QarIZebRelation_var rule = document.AddRule("sum = sum + 1");
    rule->Replace(sum, total);
    EXPECT_EQ(QarIZebRelationExp_var(rule)->Body(QarZeb::True, NULL_var), "total = total + 1");
    rule->Activate();
    EXPECT_FALSE(rule->IsActivated()) << "it still depends on itself";
    // The rule has never run: otherwise it would have made 2 of the 1.
    EXPECT_EQ(ValueOf(sum), 1);
}

namespace
{
// A function of another library: makes a feature, or takes the one that the relation made before, and gives the number.
// Without depth there is none; the user stops it when that is negative. Deep ones are always made anew.
void Drill(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    // Arguments are counted from 1.
    const double depth = ValueOf((*arguments)[1]);
    if (depth < 0) (new QarZebStopEvaluationError(1))->raise();
    // Set before the return below, so that a depth of 0 is still a result, only one without a
    // feature.
    result->Valuate(depth);
    if (depth == 0) return;
    // Asks for the feature kept at the same call of the last evaluation; it is null the first
    // time.
    QarISpecObject_var hole = context->Ask();
    if (!hole || depth > 10) hole = QarStartUps::Find("ParameterSet")->Instanciate("Hole", context->Container());
    // A reused feature must be kept again too, since the relation holds on only to those of its
    // last evaluation.
    context->Keep(hole);
}

// Registers Drill with one Real input. Tests call it themselves, because the dictionary may lack
// it in the process that they run in.
void DeclareDrill()
{
    const QarIZebFunctionFactory_var factory = QarZebGlobalFunctions::GetFunctionFactory();
    const QarIZebType_var& real = QarParmDictionary::RealType;
    factory->CreateFunction("Drill", real, &Drill, nullptr, QarIZebSignature::FunctionMode)
        ->AddArgument(factory->CreateArg("depth", "Real", QarIZebArg::In));
}

// Offers the same function as a library that is loaded on demand: Add is what declares it.
class DrillLibrary : public virtual QarIAddTypeLibrary
{
    QAR_CLASS(DrillLibrary, QarBaseUnknown, QarIAddTypeLibrary)
  public:
    void Add() override { DeclareDrill(); }
};

// Counts from 1 in the order of the calls in the text, and gives null where the last evaluation
// made none.
QarISpecObject_var HoleOf(const QarIZebRelation_var& relation, int i = 1)
{
    return QarISpecAttrAccess_var(relation)->GetSpecObject(QARZEB_SPECKEY_intermede, i);
}
} // namespace

TEST(Formula, UsesTheFeaturesThatItHasMadeAgain)
{
    DeclareDrill();
    KnownDocument document;
    const QarIZebParm_var depth = document.AddReal("depth", 1), drilled = document.AddReal("drilled", 0);
    const QarIZebRelation_var formula = document.AddFormula(drilled, "Drill(depth)");
    const QarISpecObject_var hole = HoleOf(formula);
    ASSERT_TRUE(hole);
    EXPECT_EQ(ValueOf(drilled), 1);
    depth->Valuate(2.0);
    EXPECT_EQ(ValueOf(drilled), 2);
    // The same object, not an equal one: others may refer to the feature, so a new depth must not
    // replace it.
    EXPECT_EQ(HoleOf(formula), hole);

    // The link to the feature has to be in the file too, or the next evaluation would drill a
    // second hole.
    document.SaveAndReopen();
    const QarIZebRelation_var loaded = document.Find("drilled")->Relation();
    const QarISpecObject_var loadedHole = HoleOf(loaded);
    ASSERT_TRUE(loadedHole);
    document.Find("depth")->Valuate(3.0);
    EXPECT_EQ(ValueOf(document.Find("drilled")), 3);
    EXPECT_EQ(HoleOf(loaded), loadedHole);
}

TEST(Formula, KnowsTheFeaturesOfItsLastEvaluation)
{
    DeclareDrill();
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 1), b = document.AddReal("b", 1), c = document.AddReal("c", 0);
    const QarIZebRelation_var formula = document.AddFormula(c, "Drill(a) + Drill(b)");
    const QarISpecObject_var first = HoleOf(formula), second = HoleOf(formula, 2);
    ASSERT_TRUE(second);

    // Above 10 a new feature is made, and it must take the place of the second one instead of
    // becoming a third.
    b->Valuate(20.0);
    const QarISpecObject_var deep = HoleOf(formula, 2);
    EXPECT_EQ(HoleOf(formula), first);
    EXPECT_TRUE(deep && !(deep == second) && !HoleOf(formula, 3));
    // The second call now makes nothing, so its feature has to go while the first stays the same.
    // With b at 2 there are two again, and 1 + 2 is 3.
    b->Valuate(0.0);
    EXPECT_TRUE(HoleOf(formula) == first && !HoleOf(formula, 2));
    b->Valuate(2.0);
    EXPECT_TRUE(HoleOf(formula) == first && HoleOf(formula, 2) && !HoleOf(formula, 3));
    EXPECT_EQ(ValueOf(c), 3);
}

// A negative depth raises the stop inside the function. The output is unset then, and the formula
// must still follow the next change.
TEST(Formula, HasNoValueWhenItIsStopped)
{
    DeclareDrill();
    KnownDocument document;
    const QarIZebParm_var depth = document.AddReal("depth", 1), drilled = document.AddReal("drilled", 0);
    document.AddFormula(drilled, "Drill(depth)");
    const Heard heard;
    depth->Valuate(-1.0);
    EXPECT_FALSE(drilled->IsSet());
    depth->Valuate(3.0);
    EXPECT_EQ(ValueOf(drilled), 3);
}

TEST(Formula, AsksOnceForTheLibrariesThatItsTextNeeds)
{
    // The test empties the shared dictionary and sets an environment variable, which would disturb
    // other tests.
    if (HasRunInOwnProcess()) return;
    QarZebDictionary& kernel = *QarZebEquationContext::GetDictionary();
    kernel.LoadLibraryWhithoutInitMethods("DrillLibrary");
    const TestFolder folder;
    KnownDocument document;
    document.AddFormula(document.AddReal("drilled", 0), "Drill(2)");
    const QarIZebParm_var depth = document.AddReal("depth", 1);
    // A second formula with the same function, so that a question for each formula would show as a
    // count of 2.
    document.AddFormula(document.AddReal("other", 0), "Drill(depth)");
    ASSERT_EQ(QarDocumentServices::SaveAs(&document.Get(), folder.Path("known.qar")), S_OK);

    // In another session, which doesn't have the library yet.
    QarZebMethodDictionary::GetMethodDictionary()->Init(NULL_var);
    // Brings back the built-in methods only; Drill is unknown again.
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    // Names the library without loading it, so that it can be asked for.
    QarZebDictionary::AddLibrary("DrillLibrary");
    setenv("OldLoadLibraryQuestion", "1", 1);
    Heard heard;
    document.Reopen(folder.Path("known.qar"));
    document.Find("depth")->Valuate(2.0);
    // There is no user to ask here, so the library stays out: the formula keeps its 1 and an error
    // is told.
    EXPECT_EQ(ValueOf(document.Find("other")), 1) << "as it was saved";
    EXPECT_NE(heard.Take(), "");

    // Now there is an application and a user who agrees. One question must do for both formulas,
    // which then evaluate without errors.
    const QarApplicationFrame frame;
    Agreeing user;
    document.Reopen(folder.Path("known.qar"));
    EXPECT_EQ(user.questions, 1);
    document.Find("depth")->Valuate(3.0);
    EXPECT_EQ(ValueOf(document.Find("other")), 3);
    EXPECT_EQ(heard.Take(), "");
}

TEST(Formula, MayBeDeletedByWhoeverHearsOfItsResult)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 1), b = document.AddReal("b", 0);
    // The callback can't capture anything, so it reaches the formula through this static.
    static QarIZebRelationExp_var formula;
    formula = document.AddFormula(b, "2*a");
    // Moves b away from 2, so that the evaluation changes it and the callback is called. The
    // callback is added only later, so it doesn't hear this change.
    b->Valuate(0.0);
    QarISpecObject_var(formula)->SetUpToDate(0);
    const auto deletes = [](const char*, void*, QarNotification*, void*, int) { QarDelete(formula); };
    AddCallback(nullptr, b, QarIParmEvents_var(b)->GetChangeValueNotification(), +deletes);
    // The formula is deleted in the middle of this call, yet the call has to return, and the
    // result already written stays.
    EXPECT_FALSE(formula->CheckMagnitude());
    EXPECT_EQ(ValueOf(b), 2);
    // The static outlives the document, so the handle is given up here.
    formula = NULL_var;
}

TEST(Formula, FollowsAgainOnceItsLibraryIsThere)
{
    if (HasRunInOwnProcess()) return;
    DeclareDrill();
    const TestFolder folder;
    KnownDocument document;
    document.AddReal("depth", 1);
    document.AddFormula(document.AddReal("drilled", 0), "Drill(depth)");
    document.AddFormula(document.AddReal("twice", 0), "2*Drill(depth)");
    ASSERT_EQ(QarDocumentServices::SaveAs(&document.Get(), folder.Path("known.qar")), S_OK);
    // The file is opened without Drill in the dictionary. The formulas can't evaluate then and
    // keep their saved values.
    QarZebMethodDictionary::GetMethodDictionary()->Init(NULL_var);
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    document.Reopen(folder.Path("known.qar"));
    const Heard heard;
    document.Find("depth")->Valuate(2.0);
    EXPECT_EQ(ValueOf(document.Find("drilled")), 1) << "as it was saved";

    DeclareDrill();
    // One update is enough to pick up the declared function, for both texts: with depth at 3 they
    // give 3 and 6.
    document.Get().Update();
    EXPECT_EQ(ValueOf(document.Find("drilled")), 2);
    document.Find("depth")->Valuate(3.0);
    EXPECT_EQ(ValueOf(document.Find("drilled")), 3);
    EXPECT_EQ(ValueOf(document.Find("twice")), 6);
}

TEST(Rule, ThatComesBackFollowsWhatHasChangedInAnotherDocument)
{
    KnownDocument part, assembly;
    const QarIZebParm_var a = part.AddReal("a", 2), b = assembly.AddReal("b", 0);
    // The text names the candidates by position: a1 is a, of the part, and a2 is b, of the
    // assembly.
    QarListValQarBaseUnknown_var candidates = {a, b};
    const QarIZebRelationFactory_var factory = assembly.Get().Containers().front();
    const QarISpecObject_var rule =
        factory->CreateProgram("", "", "", &candidates, "a2 = a1 + 1", NULL_var, QarZeb::False);
    assembly.Get().GetLiteralsRoot()->Append(rule);
    assembly.Get().Update();
    assembly.Get().CloseUndoStep();
    assembly.Get().Root()->Remove(rule);
    assembly.Get().CloseUndoStep();
    // The rule is out of the document at this moment and can't follow. Bringing it back must not
    // bring back its old result of 3: 7 + 1 is 8.
    a->Valuate(7.0);
    part.Get().Update();
    assembly.Get().Update();
    ASSERT_TRUE(assembly.Get().Undo());
    assembly.Get().Update();
    EXPECT_EQ(ValueOf(b), 8);
}

// Unlike a formula, a rule keeps none of the features made while it runs: the number stays, the
// hole doesn't.
TEST(Rule, DeletesTheFeaturesThatItHasMade)
{
    DeclareDrill();
    KnownDocument document;
    document.AddReal("depth", 1);
    const QarIZebParm_var drilled = document.AddReal("drilled", 0);
    const QarIZebRelation_var rule = document.AddRule("drilled = Drill(depth)");
    EXPECT_EQ(ValueOf(drilled), 1);
    EXPECT_FALSE(HoleOf(rule));
}

namespace
{
// What a hole is drilled into. It is hidden with the hole, as in a part.
class Plate : public virtual QarIGraphicProperties, public virtual QarIModelEvents
{
    QAR_CLASS(Plate, QarBaseUnknown, QarIGraphicProperties, QarIModelEvents)
  public:
    int GetShow() override { return isShown; }
    void SetShow(int show) override { isShown = show; }
    void Dispatch(const QarNotification& notification) override
    {
        // The notification counts the other way round from isShown: a value other than 0 means
        // hidden.
        told += QarCast<QarModifyShowAttribut>(&notification)->GetShow() ? "hidden " : "shown ";
    }

    int isShown = 1;
    std::string told;
};

// Extends all parameter sets, so the hole that Drill makes has the plate as an input. Other sets
// do too, but without a plate it does nothing.
class DrilledPlate : public virtual QarIInputDescription
{
    QAR_CLASS(DrilledPlate, QarBaseUnknown, QarIInputDescription)
  public:
    void ListInputs(QarListValQarBaseUnknown_var& inputs) override
    {
        if (!plate) return;
        inputs.Append(plate);
        // Deleting the hole hides the plate, which is the side effect that the rule has to make
        // good.
        AddCallback(
            nullptr, GetImpl(0), QarISpecEvents_var(this)->GetDeleteNotification(),
            +[](const char*, void*, QarNotification*, void*, int) { plate->isShown = 0; });
    }

    // Static, because the extension is made along with its set and the callback captures nothing;
    // the test sets it from outside.
    static inline QarVar<Plate> plate;
};
QAR_EXTENSION(DrilledPlate, "ParameterSet");
} // namespace

// The rule deletes its hole after running, which hides the plate. It must then be as it was, shown
// or hidden, and views must be told that state exactly once.
TEST(Rule, LeavesWhatItsFeaturesUsedAsItWas)
{
    DeclareDrill();
    for (const int isShown : {1, 0}) {
        KnownDocument document;
        document.AddReal("depth", 1);
        document.AddReal("drilled", 0);
        DrilledPlate::plate = QarMake<Plate>();
        DrilledPlate::plate->isShown = isShown;
        document.AddRule("drilled = Drill(depth)");
        EXPECT_EQ(DrilledPlate::plate->isShown, isShown);
        EXPECT_EQ(DrilledPlate::plate->told, isShown ? "shown " : "hidden ");
    }
    // Without this the sets of later tests would still get the plate as an input.
    DrilledPlate::plate = NULL_var;
}

TEST(Rule, MayBeDeletedByWhoeverHearsOfItsResult)
{
    DeclareDrill();
    for (const bool isFormula : {false, true}) {
        KnownDocument document;
        const QarIZebParm_var depth = document.AddReal("depth", 1), drilled = document.AddReal("drilled", 0);
        static QarISpecObject_var relation;
        relation =
            isFormula ? document.AddFormula(drilled, "Drill(depth)") : document.AddRule("drilled = Drill(depth)");
        const auto react = [](const char*, void*, QarNotification*, void*, int) {
            // The handle is emptied before the removal, so that another notification during it
            // finds nothing left to delete.
            if (const QarISpecObject_var deleted = std::exchange(relation, NULL_var)) deleted->Remove(deleted);
        };
        AddCallback(nullptr, drilled, QarIParmEvents_var(drilled)->GetChangeValueNotification(), +react);
        // Changes the output from 1 to 0, and so has the relation removed while it is still
        // writing its result. The 0 must stay.
        depth->Valuate(0.0);
        EXPECT_FALSE(relation);
        EXPECT_FALSE(drilled->Relation());
        EXPECT_EQ(ValueOf(drilled), 0);
    }
}

TEST(RelationWithoutText, TellsOnceWhatIsWrongWithTheTextGiven)
{
    KnownDocument document;
    document.AddReal("a", 1);
    Heard heard;
    // The relation is made before the messages are taken, so they belong to it alone. Take ends
    // each error with a line break, so one break means one error of one line.
    const auto isToldOnce = [&](const QarIZebRelation_var& relation) {
        const std::string told = heard.Take();
        return relation && told.starts_with("Line 1: ") && std::ranges::count(told, '\n') == 1;
    };
    // The relation must exist in spite of its unusable text, and the same holds for a rule, a
    // check and a constraint.
    EXPECT_TRUE(isToldOnce(document.AddFormula(document.AddReal("b", 0), "a*")));
    EXPECT_TRUE(isToldOnce(document.AddRule("a = ")));
    EXPECT_TRUE(isToldOnce(document.AddCheck("a >")));
    EXPECT_TRUE(isToldOnce(document.AddConstraint("a >", 0)));
}
