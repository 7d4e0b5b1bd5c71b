/*
 * Checks what holds for a relation between parameters whatever its text says: when it is
 * evaluated, which errors it reports, how it joins the update of its part, and how its text is
 * replaced or upgraded. Each test builds its own KnownDocument with parameters and relations,
 * changes an input and reads the output. Some tests flip global switches in QarJuxServices, which
 * outlive the document, so they set them back before they end. Errors that are provoked on purpose
 * are mostly kept in a QarErrorScope, which forgets them.
 */
#include "KnownDocument.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIContainer.h"
#include "QarIJuxActivable.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebFunctionFactory.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarRelationEndEvalListener.h"
#include "QarStartUps.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebRaiseExc.h"
#include "QarZebRelationFeat.h"
#include "QarZebRelationKeys.h"
#include "QarZebValueServices.h"

#include <gtest/gtest.h>

// What all relations with a text have in common, whatever it says.

namespace
{
// Evaluates the relation inside its own evaluation, until that is refused.
class Repeating : public QarRelationEndEvalListener
{
    QAR_CLASS(Repeating, QarRelationEndEvalListener)
  public:
    // Runs at the end of an evaluation and starts the next one from there, so the evaluations nest
    // instead of following each other. Each round hangs in a new listener for the next one and
    // marks the relation as not updated. Once Evaluate returns false, wasRefused makes later calls
    // return at once, so the count stays as it is.
    void EndOfEvaluation(const QarIZebRelation_var& relation) override
    {
        if (wasRefused) return;
        ++evaluations;
        QarCast<QarZebRelation>(relation)->AddListener(QarGive(QarMake<Repeating>()));
        relation->SetNotUpdated(NULL_var);
        if (!relation->Evaluate()) wasRefused = true;
    }

    // Static, because each round makes a new listener, and these have to share the flag and the
    // count.
    static inline bool wasRefused = false;
    static inline int evaluations = 0;
};

std::string LastMessage()
{
    const auto messages = QarZebValueServices::DelayedMessages();
    return messages.empty() ? "" : messages.back().text.CastToCharPtr();
}
} // namespace

TEST(ExpressionRelation, IsNotEvaluatedInsideItselfForever)
{
    KnownDocument document;
    const QarIZebRelation_var rule = document.AddRule("if 1 > 2 { }");
    // A relation that isn't synchronous waits, so the series starts with the explicit call to
    // Evaluate.
    rule->SetSynchronous(QarZeb::False);
    QarCast<QarZebRelation>(rule)->AddListener(QarGive(QarMake<Repeating>()));
    rule->SetNotUpdated(NULL_var);
    // The outermost evaluation still succeeds although one deep inside it is refused. The listener
    // counts 1 and evaluates again, and so on, until it has counted 20 and its own Evaluate
    // returns false.
    EXPECT_TRUE(rule->Evaluate());
    EXPECT_EQ(Repeating::evaluations, 20);
    EXPECT_EQ(LastMessage(), "The relation depends on itself");
}

TEST(ExpressionRelation, IsOnlyParsedWhenThatIsForced)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 1), b = document.AddReal("b", 0), c = document.AddReal("c", 0);
    const QarIZebRelationExp_var formula = document.AddFormula(b, "a"), rule = document.AddRule("c = a");
    const QarErrorScope errors(QarErrorScope::Forget);
    // The switch isn't tied to this document, so it has to be off again before the test ends.
    QarJuxServices::EnableParseForced();
    a->Valuate(2.0);
    EXPECT_TRUE(formula->Evaluate());
    EXPECT_TRUE(rule->Evaluate());
    // The formula has followed a to 2. The rule has reported success without running its text: c
    // still has the 1 from when the rule was added and a was 1.
    EXPECT_EQ(ValueOf(b), 2);
    EXPECT_EQ(ValueOf(c), 1);
    QarListValQarBaseUnknown_var none;
    // The text is incomplete, so Modify fails for both. It was called with an empty list of
    // parameters, and that isn't without effect: the rule has none left afterwards, while the
    // formula still has two.
    for (const QarIZebRelationExp_var& relation : {formula, rule})
        EXPECT_FALSE(relation->Modify(&none, "c = ", document.Get().GetLiteralsRoot(), QarZeb::True));
    QarJuxServices::DisableParseForced();
    EXPECT_EQ(formula->Parameters()->Size(), 2);
    EXPECT_EQ(rule->Parameters()->Size(), 0);
}

TEST(ExpressionRelation, ThatWaitsForUpdatesIsEvaluatedWhenItIsSwitchedOn)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 1), b = document.AddReal("b", 0);
    const QarIZebRelation_var rule = document.AddRule("b = 2*a");
    // Reads b right after the change, so the result tells whether the rule has followed without an
    // update.
    const auto change = [&](double value) {
        a->Valuate(value);
        return ValueOf(b);
    };
    rule->SetSynchronous(QarZeb::False);
    // b still has the 2*1 from when the rule was added. The update then makes it 2*2.
    EXPECT_EQ(change(2), 2);
    document.Get().Update();
    EXPECT_EQ(ValueOf(b), 4);
    const QarIJuxActivable_var activity = rule;
    EXPECT_EQ(activity->SetActivationStatus(0), S_OK);
    // Switched off, the rule misses the 3. Switching it on evaluates it to 2*3 = 6 with no update
    // in between, although it isn't synchronous.
    EXPECT_EQ(change(3), 4);
    EXPECT_EQ(activity->SetActivationStatus(1), S_OK);
    EXPECT_EQ(ValueOf(b), 6);

    rule->SetSynchronous(QarZeb::True);
    EXPECT_TRUE(rule->IsUpdated());
    // The global switch prevails over the rule's own setting, which is still True. Switching it on
    // again marks the rule as not updated even though no input has changed, and the next update
    // settles that.
    QarJuxServices::EnableRelSynchronicity(0);
    EXPECT_FALSE(rule->IsSynchronous());
    QarJuxServices::EnableRelSynchronicity(1);
    EXPECT_FALSE(rule->IsUpdated());
    document.Get().Update();
    EXPECT_TRUE(rule->IsUpdated());
}

TEST(ExpressionRelation, MayLeaveItsErrorsUntold)
{
    KnownDocument document;
    // Counts the errors of one evaluation alone: the return value is taken before the scope ends,
    // which then forgets them. The parameter is looked up by name each time, since reopening the
    // document replaces its objects.
    const auto evaluate = [&](double value) {
        const QarErrorScope errors(QarErrorScope::Forget);
        document.Find("a")->Valuate(value);
        return QarDuvErrorManager::Instance()->ErrorCount("QarJUXError");
    };
    document.AddReal("a", 4);
    const QarIZebParm_var b = document.AddReal("b", 0);
    QarIZebRelationExp_var formula = document.AddFormula(b, "1 + sqrt(a)");
    formula->CatchEvaluationError(1);
    EXPECT_EQ(formula->IsEvaluationErrorCatched(), 1);
    EXPECT_EQ(evaluate(-4), 1);

    // The second turn repeats this with a formula that was read from the file. With 9 the result
    // is 1 + 3 = 4; with -9 the evaluation fails silently and b keeps that 4.
    for (int turn = 0; turn < 2; ++turn) {
        formula->CatchEvaluationError(0);
        EXPECT_EQ(evaluate(9), 0);
        EXPECT_EQ(ValueOf(document.Find("b")), 4);
        EXPECT_EQ(evaluate(-9), 0);
        EXPECT_EQ(ValueOf(document.Find("b")), 4);
        document.SaveAndReopen();
        formula = document.Find("b")->Relation();
        EXPECT_EQ(formula->IsEvaluationErrorCatched(), 0);
    }
    // The errors were only untold, not gone: once they are caught again, the same failure counts
    // as one.
    formula->CatchEvaluationError(1);
    EXPECT_EQ(evaluate(-4), 1);
}

// A template stores whether its relations take part in the update, but not the part's list of them.
TEST(ExpressionRelation, OfATemplateTakesPartInTheUpdateOfThePart)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 1);
    const QarISpecObject_var hole =
        QarStartUps::Find("UdfFeature")->Instanciate("Hole", QarIContainer_var(document.Get().Containers().front()));
    document.Get().GetLiteralsRoot()->Append(hole);
    // This rule follows at once, so it is refused. The one below also reads the Hole, and for it
    // the same call succeeds.
    EXPECT_EQ(QarIZebRelationExp_var(document.AddRule("a = 2"))->IntegrateToUpdate(1), E_FAIL) << "follows at once";
    const QarIZebRelationExp_var rule = document.AddRule("if Hole <> NULL { a = 3 }", {hole});
    // Restores the rule with or without a template being instantiated, and tells whether the
    // part's update leads to it. The mode is global, so it goes back to -1 right after the
    // restore.
    const auto restore = [&](int instantiation) {
        QarJuxServices::TemplateInstantiation(instantiation);
        QarIParmRestore_var(rule)->Restore();
        QarJuxServices::TemplateInstantiation(-1);
        return QarJuxServices::HasInLinkToRelationForUpdate(rule);
    };
    // Written past IntegrateToUpdate, so that the attribute and the part's list can disagree, as
    // they do in a new instance of a template.
    QarISpecAttrAccess_var(rule)->SetBoolean(QARZEB_SPEZEBY_relIntegratedToUpdate, 0);
    EXPECT_FALSE(restore(1));
    EXPECT_EQ(rule->IntegrateToUpdate(1), S_OK);
    EXPECT_TRUE(rule->IsIntegratedToUpdate());
    EXPECT_EQ(rule->IntegrateToUpdate(0), S_OK);
    EXPECT_FALSE(rule->IsIntegratedToUpdate());

    // Now the attribute says yes while the list lacks the rule. A plain restore leaves it at that;
    // one during an instantiation puts the rule into the list.
    QarISpecAttrAccess_var(rule)->SetBoolean(QARZEB_SPEZEBY_relIntegratedToUpdate, 1);
    EXPECT_FALSE(restore(0));
    EXPECT_TRUE(restore(1));
}

// Also one that another relation switches on.
TEST(ExpressionRelation, ComesBeforeThoseThatReadWhatItWasGivenWhileItWasOff)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 0), b = document.AddReal("b", 0), c = document.AddReal("c", 0);
    const QarIList_var list = QarIZebParmFactory_var(document.Get().Containers().front())->CreateList("L");
    document.Get().GetLiteralsRoot()->Append(list);
    document.AddRule("L.Append(a + c)");
    const QarIZebRelation_var formula = document.AddFormula(b, "a");
    // The formula is off while a is at most 1, so neither 0 nor 0.5 reaches its output.
    document.AddRule("`Formula.1\\Activity` = a > 1", {formula->ActivityFacet()});
    a->Valuate(0.5);
    EXPECT_FALSE(formula->IsActivated());
    // The output becomes c while the formula is off. From now on it has to come before the rule
    // that reads c.
    formula->Replace(b, c);
    const int size = list->GetSize();
    // This one change has to switch the formula on, give c its 5 and then append once: 5 + 5 = 10.
    // Had the appending rule run first, it would have added 5 + 0 = 5. Items count from 1, so the
    // newest is at size + 1.
    a->Valuate(5.0);
    EXPECT_TRUE(formula->IsActivated());
    ASSERT_EQ(list->GetSize(), size + 1);
    EXPECT_EQ(ValueOf(QarTake(list->GetItem(size + 1))), 10);
}

TEST(ExpressionRelation, TakesOverTheTextOfAnExpression)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 2), b = document.AddReal("b", 0), c = document.AddReal("c", 0);
    const QarIZebExpressionFactory_var texts = document.Get().Containers().front();
    const QarIZebRelationExp_var rule = document.AddRule("b = a");
    // Gives the rule a text with declared names, which stand for the parameters in the order of
    // the list. The rule takes over the content of the expression and leaves it null.
    const auto update = [&](const char* declaration, const char* body, QarListValQarBaseUnknown_var parameters) {
        const QarIZebExpression_var next = texts->CreateProgram("", "", declaration, body);
        rule->Update(next, &parameters, QarZeb::False);
        rule->Activate();
        EXPECT_TRUE(next->IsNull());
    };
    document.Get().CloseUndoStep();
    // x stands for a and y for c, so the body reads c = 3*a, which is 3*2 = 6. b is no longer an
    // output and has lost its relation.
    update("(x: #In Real, y: #Out Real): #Void", "y = 3*x", {a, c});
    EXPECT_EQ(rule->Body(QarZeb::True, NULL_var), "c = 3*a");
    EXPECT_EQ(ValueOf(c), 6);
    EXPECT_FALSE(b->Relation());
    // b is a Real, but y is declared as a Length. The exception leaves the rule as it was, with
    // its former text and still active.
    const auto misfit = [&] { update("(x: #In Real, y: #Out Length): #Void", "y = x*1m", {a, b}); };
    EXPECT_THROW(misfit(), QarZebWrongTypesArg::ThrowSmartPtr);
    EXPECT_EQ(rule->Body(QarZeb::True, NULL_var), "c = 3*a");
    EXPECT_TRUE(rule->IsActivated());

    document.Get().CloseUndoStep();
    // One step takes back both the text and the output: the rule writes to b again.
    document.Get().Undo();
    a->Valuate(5.0);
    EXPECT_EQ(rule->Body(QarZeb::True, NULL_var), "b = a");
    EXPECT_EQ(ValueOf(b), 5);
}

TEST(ExpressionRelation, CanBeUpgradedOnceItsFunctionsAreThere)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 2), b = document.AddReal("b", 0), c = document.AddReal("c", 0);
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    const QarIZebExpressionFactory_var texts = factory;
    const QarErrorScope errors(QarErrorScope::Forget);
    // The parameters come in the order of the declaration. The formula's text declares just x, so
    // its output follows last.
    const auto relate = [&](const QarIZebExpression_var& text, QarListValQarBaseUnknown_var parameters) {
        return QarIZebRelationExp_var(
            factory->CreateRelation("", "", "", &parameters, text->Type(), text, QarZeb::True, QarZeb::False));
    };
    const QarIZebRelationExp_var formula =
                                     relate(texts->CreateFunctionalExpression("", "", "(x: #In Real): Real", "Late(x)"),
                                            {a, b}),
                                 rule = relate(texts->CreateProgram(
                                                   "", "", "(x: #In Real, y: #Out Real): #Void",
                                                   "let i = 1 let i = 2 y = Late(x)"), // would be refused as a new text
                                               {a, c});
    // While Late is unknown there is nothing to upgrade to: no need is reported, and trying fails
    // but keeps the text, which Show gives with a in place of x.
    for (const QarIZebRelationExp_var& relation : {formula, rule}) {
        auto& own = *QarCast<QarZebRelationFeat>(relation);
        EXPECT_FALSE(own.NeedAnUpgrade());
        EXPECT_EQ(own.UpgradeExpression(), E_FAIL);
    }
    EXPECT_EQ(formula->Show(), "Late(a)");

    const QarIZebFunctionFactory_var functions = QarZebGlobalFunctions::GetFunctionFactory();
    const auto twice = [](QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                          const QarZebEvalContext*) { result->Valuate(2 * ValueOf((*arguments)[1])); };
    // Has to come after the relations are created, since they must have met the name while it was
    // unknown.
    functions->CreateFunction("Late", QarParmDictionary::RealType, twice, nullptr, QarIZebSignature::FunctionMode)
        ->AddArgument(functions->CreateArg("x", "Real", QarIZebArg::In));
    // With the function there, both ask for an upgrade until they have had it. It also leaves them
    // active, and both outputs become 2*2 = 4.
    for (const QarIZebRelationExp_var& relation : {formula, rule}) {
        auto& own = *QarCast<QarZebRelationFeat>(relation);
        EXPECT_TRUE(own.NeedAnUpgrade());
        EXPECT_EQ(own.UpgradeExpression(), S_OK);
        EXPECT_FALSE(own.NeedAnUpgrade());
        EXPECT_TRUE(relation->IsActivated());
    }
    EXPECT_EQ(ValueOf(b), 4);
    EXPECT_EQ(ValueOf(c), 4);
}
