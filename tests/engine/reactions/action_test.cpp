/*
 * Tests how actions run, fail, call each other and change. Most tests add an action to a document
 * with the parameters x and y, run it through Call, which joins the errors into one string, and
 * then compare the two values. The same path is used after undo, saving and copying, and for
 * actions that change or delete themselves while they run. Undo takes back what was done since the
 * last closed step, so the places where steps are closed matter.
 */
#include "KnownDocument.h"
#include "OwnProcess.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIBuild.h"
#include "QarIJuxAction.h"
#include "QarIJuxGarbageCollector.h"
#include "QarISpecAttrAccess.h"
#include "QarISynchronize.h"
#include "QarIZebFeature.h"
#include "QarIZebFunction.h"
#include "QarIZebFunctionFactory.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebContext.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebServices.h"
#include "QarZebSpecKeys.h"
#include "QarZebStopEvaluationError.h"
#include "ScriptSetting.h"

#include <gtest/gtest.h>

// Programs with arguments, which run when they are called.
namespace
{
QarIZebParm_var Real(double value) { return QarParmDictionary::GetVolatileFactory()->CreateReal("", value); }

// What went wrong, or "".
std::string Call(const QarIZebFunction_var& action, QarListValQarBaseUnknown_var values = {})
{
    // The scope is opened before the run and lives until the errors have been read. Each message
    // is followed by "; ", so the expected strings end with it.
    const QarErrorScope errors(QarErrorScope::Forget);
    action->Run(&values, NULL_var, nullptr);
    std::string text;
    for (const QarJUXError* error : QarDuvErrorManager::Instance()->ErrorList("QarJUXError"))
        text += std::string(error->ToString().CastToCharPtr()) + "; ";
    return text;
}

std::string Show(const QarIZebRelation_var& relation)
{
    return QarIZebRelationExp_var(relation)->Body(QarZeb::True, NULL_var).CastToCharPtr();
}

// Its update always fails.
class Unreachable : public virtual QarIBuild, public virtual QarISynchronize
{
    QAR_CLASS(Unreachable, QarBaseUnknown, QarIBuild, QarISynchronize)
  public:
    HRESULT Build() override { return E_FAIL; }
    HRESULT SynchronizeStatus(int&) override { return E_FAIL; }
    HRESULT Synchronize() override { return E_FAIL; }
    HRESULT GetLastSynchronizedTime(QarTime&) override { return E_FAIL; }
    HRESULT GetReferenceTime(QarTime&) override { return E_FAIL; }
};
QAR_EXTENSION(Unreachable, "TestUnreachable");

// As another library keeps values of other documents.
class QarZebParmExternalLink : public Unreachable
{
    // Behaves just as its base does. Only the class and its registered name differ, so a
    // difference in what a run reports comes from these alone.
    QAR_CLASS(QarZebParmExternalLink, Unreachable, QarIBuild, QarISynchronize)
};
QAR_EXTENSION(QarZebParmExternalLink, "TestExternalLink");

class Action : public testing::Test, protected KnownDocument
{
  protected:
    // x and y are made before this body runs. Closing the step here keeps them out of reach of a
    // test's first Undo.
    Action() { Get().CloseUndoStep(); }

    // Lists count from 1.
    QarIZebRelation_var First() { return Relations()[1]; }
    void Undo()
    {
        Get().CloseUndoStep();
        EXPECT_TRUE(Get().Undo());
    }

    QarIZebParm_var x = AddReal("x", 1), y = AddReal("y", 0);
};
} // namespace

TEST_F(Action, ComputesWithTheValuesOfEachCall)
{
    const QarIZebRelation_var action = AddAction("factor : #In Real, x : #In Real", "y = y + factor*x");
    EXPECT_EQ(Show(action), "y = y + factor*x");
    EXPECT_EQ(QarIZebFeature_var(action)->GetType(), QarZebContext::ActionType);
    EXPECT_EQ(ValueOf(y), 0) << "not by itself";
    // y = 0 + 2*5 = 10. With the document's own x, which is 1, it would be 2.
    EXPECT_EQ(Call(action, {Real(2), Real(5)}), "");
    EXPECT_EQ(ValueOf(y), 10) << "the argument hides the parameter x";
    // Arguments go by position: the document's x, 1, is passed as `factor`, so y grows by 1*1.
    EXPECT_EQ(Call(action, {x, Real(1)}), "");
    EXPECT_EQ(ValueOf(y), 11);
    EXPECT_EQ(Call(action, {Real(1), Real(1), Real(5)}), "");
    EXPECT_EQ(ValueOf(y), 12) << "one more than it takes";

    const QarIZebRelation_var writer = AddAction("result : #Out Real", "result = 7");
    EXPECT_EQ(Call(writer, {y}), "");
    EXPECT_EQ(ValueOf(y), 7);
}

TEST_F(Action, RefusesValuesThatDontFit)
{
    const QarIZebParmFactory_var factory = QarParmDictionary::GetVolatileFactory();
    // x = 5 serves as a witness: as long as x is still 1, no statement has run.
    const QarIZebRelation_var action = AddAction("by : #In Real", "x = 5 y = by");
    action->Rename("Act");
    const std::string cause = "A value of type String doesn't fit the argument, which has the type Real.; ";
    EXPECT_EQ(Call(action, {factory->CreateString("", "2")}), "The evaluation failed. Act\n" + cause);
    const QarIZebRelation_var caller = AddAction("", "\nAct.Run(\"2\")", {action});
    EXPECT_EQ(Call(caller), "Line 2: The evaluation failed. Action.1\n" + cause);
    EXPECT_EQ(Call(action), "The evaluation failed. Act\n\"Act\" got 0 arguments instead of 1.; ");
    EXPECT_EQ(ValueOf(x), 1) << "nothing runs";
    EXPECT_EQ(Call(action, {factory->CreateInteger("", 3)}), "");
    EXPECT_EQ(ValueOf(y), 3);
    const QarIZebRelation_var weigh = AddAction("load : #In Mass", "y = load/1kg");
    // A plain Real is accepted for a Mass, and 4/1kg gives 4. A length is refused, and y keeps the
    // 4.
    EXPECT_EQ(Call(weigh, {factory->CreateReal("", 4)}), "") << "computed quantities are plain numbers";
    EXPECT_NE(Call(weigh, {factory->CreateLength("", 5)}), "");
    EXPECT_EQ(ValueOf(y), 4);
    // The last run of this action got 3. y is set to 7 first, so a 3 afterwards could only come
    // from a leftover argument.
    y->Valuate(7.0);
    Call(action, {NULL_var});
    EXPECT_NE(ValueOf(y), 3) << "the value of the call before";
}

TEST_F(Action, LeavesItsParametersToOthers)
{
    const QarIZebRelation_var action = AddAction("", "y = x + 1");
    // Activating has no effect on an action: y doesn't follow x, and y belongs to no relation.
    action->Activate();
    x->Valuate(5.0);
    EXPECT_EQ(ValueOf(y), 0);
    EXPECT_FALSE(action->IsActivated());
    EXPECT_FALSE(y->Relation());
    // x = 2*y and y = x + 1 would form a loop if the action counted as a relation of y. The
    // formula first sets x to 0, the call then makes y 0 + 1 = 1, and x follows to 2.
    const QarIZebRelation_var formula = AddFormula(x, "2*y");
    EXPECT_TRUE(formula->IsActivated()) << "the action closes no loop";
    EXPECT_EQ(Call(action), "");
    EXPECT_EQ(ValueOf(y), 1);
    EXPECT_EQ(ValueOf(x), 2) << "relations follow at once";
}

TEST_F(Action, LivesAsItsDocumentDoes)
{
    const QarIZebParm_var gone = AddReal("gone", 3);
    const QarIZebFunction_var action = AddAction("by : #In Real", "y = gone + by");
    // Takes back the parameter `gone` and the action together, and calling the action through its
    // old handle then does nothing.
    Undo();
    EXPECT_EQ(Relations().Size(), 0);
    EXPECT_EQ(Call(action, {Real(1)}), "") << "there is none";
    Get().Redo();
    EXPECT_EQ(Call(First(), {Real(1)}), "");
    EXPECT_EQ(ValueOf(y), 4);
    // Takes back only the run: y is 0 again, but the action is still there.
    Undo();
    EXPECT_EQ(ValueOf(y), 0);
    SaveAndReopen();
    // From here on, the action and the parameters are looked up anew, not reached through handles
    // from before the reopening.
    EXPECT_EQ(Show(First()), "y = gone + by");
    EXPECT_EQ(Call(First(), {Real(2)}), "");
    EXPECT_EQ(ValueOf(Find("y")), 5);

    const QarISpecObject_var original = First(), copy = original->Instanciate("", original->GetFeatContainer());
    ASSERT_TRUE(copy);
    EXPECT_EQ(Show(copy), "y = gone + by");
    EXPECT_EQ(Call(copy, {Real(3)}), "");
    EXPECT_EQ(ValueOf(Find("y")), 6);

    const QarIZebRelationFactory_var factory = original->GetFeatContainer();
    const QarIZebRelation_var made = factory->Copy(original);
    ASSERT_TRUE(made);
    EXPECT_EQ(Show(made), "y = gone + by");
    EXPECT_EQ(Call(made, {Real(4)}), "");
    EXPECT_EQ(ValueOf(Find("y")), 7);

    // The text now shows the parameter as deleted, but a run still has its last value: 3 + 2 = 5.
    QarZebServices::DeleteObject(Find("gone"));
    EXPECT_NE(Show(First()).find("Deleted"), std::string::npos) << Show(First());
    EXPECT_EQ(Call(First(), {Real(2)}), "");
    EXPECT_EQ(ValueOf(Find("y")), 5) << "with the last value";
    EXPECT_TRUE(factory->Copy(First())) << "which a copy has, too";
    Undo();
    EXPECT_EQ(Show(First()), "y = gone + by");
}

TEST_F(Action, TellsWhichOneFailedAndWhere)
{
    const QarIZebRelation_var action = AddAction("by : #In Real", "x = 2\ny = x/by\nx = 3");
    EXPECT_EQ(Call(action, {Real(0)}), "Line 2: The evaluation failed. Action.1\nDivision by zero.; ");
    action->Rename("Divide");
    const QarIZebRelation_var caller = AddAction("", "x = 0\n\nDivide.Run(0)\nx = 4", {action});
    EXPECT_EQ(Call(caller), "Line 2: The evaluation failed. Divide\nDivision by zero.; ");
    EXPECT_EQ(ValueOf(x), 4) << "as in a rule, the other statements run";
}

TEST_F(Action, TellsOfInputsThatAreOutOfDateUnlessTheirDocumentIsClosed)
{
    const std::pair<const char*, bool> rows[] = {{"TestUnreachable", true}, {"TestExternalLink", false}};
    for (const auto& [lateType, isTold] : rows) {
        const QarISpecObject_var input =
            QarStartUps::Declare(lateType, "juxVBScript")->Instanciate("Input", Get().Containers().front());
        QarIAlias_var(input)->SetAlias("Input");
        const QarIZebRelation_var action =
            AddAction("result : #Out Real", "if Input.Name == \"Input\" { result = 7 }", {input});
        // Marks the input as out of date, so the run tries to update it, which fails for both
        // classes.
        input->SetUpToDate(0);
        // Set back for each row, so that the 7 has to come from this run.
        y->Valuate(0.0);
        EXPECT_EQ(Call(action, {y}), isTold ? "An object could not be updated: Input could not be updated.; " : "")
            << lateType;
        EXPECT_EQ(ValueOf(y), 7) << "it runs in any case";
    }
}

TEST_F(Action, MayCallItselfButNotWithoutEnd)
{
    const QarIZebRelation_var sum =
        AddAction("self : #In OrvelAction, n : #In Real", "let twice (Real) let me (OrvelAction) me = self twice = 2*n "
                                                          "if n > 1 me.Run(me, n - 1) y = y + n x = x + twice");
    x->Valuate(0.0);
    // y adds up 20 + 19 + ... + 1 = 210, and x twice that. Both additions stand behind the inner
    // call, so `n` and `twice` must still have their own values after it. If the runs shared them,
    // the innermost ones would be added each time.
    EXPECT_EQ(Call(sum, {sum, Real(20)}), "");
    EXPECT_EQ(ValueOf(y), 210);
    EXPECT_EQ(ValueOf(x), 420) << "each run has variables of its own";
    const QarIZebRelation_var endless =
        AddAction("self : #In OrvelAction", "let i (Integer) i = 0 y = y + 1 for i while i < 50 { self.Run(self) }");
    y->Valuate(0.0);
    EXPECT_EQ(Call(endless, {endless}),
              "Line 1: The evaluation failed. Action.2\nThe text runs itself again and again.; ");
    // y counts the runs that began. The loop in each run would allow further calls, but none may
    // start once the error has come.
    EXPECT_EQ(ValueOf(y), 50);
}

// By what it writes, also where no text calls it.
TEST_F(Action, MayRunAnewBeforeItHasEnded)
{
    const QarIZebRelation_var action = AddAction("n : #In Real", "let before (Real) before = n x = n y = y + before");
    action->Rename("Act");
    AddRule("if x > 10 Act.Run(x/10)", {action});
    // x = 100 sets off the rule while the first run is still at work. The rule calls Act with 10,
    // which makes y 10, and the first run then adds its own 100. If `before` were shared, it would
    // hold 10 by then.
    EXPECT_EQ(Call(action, {Real(100)}), "");
    EXPECT_EQ(ValueOf(y), 110);
}

TEST_F(Action, MayChangeItsTextWhileItRuns)
{
    const QarIZebRelation_var action =
        AddAction("self : #In OrvelAction, n : #In Real",
                  "y = y + n self.SetAttributeString(\"Body\", \"a1 = a1 + 100*n\") "
                  "self.SetAttributeString(\"Signature\", \"(self : #In OrvelAction, n : #In Real) : #Void\") "
                  "self.Run(self, n) y = y + n");
    // The first run adds 1, the new text adds 100*1, and the first run then goes on with its old
    // text and adds 1 again: 102. In the new text a1 stands for the first parameter, y.
    EXPECT_EQ(Call(action, {action, Real(1)}), "");
    EXPECT_EQ(ValueOf(y), 102);
    EXPECT_EQ(Show(action), "y = y + 100*n");
}

// Raises the error that stops an evaluation, instead of giving a value.
static void GiveUp(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*)
{
    (new QarZebStopEvaluationError(1))->raise();
}

TEST_F(Action, EndsWithAllItsCallersWhenTheEvaluationIsStopped)
{
    const QarIZebFunctionFactory_var functions = QarZebGlobalFunctions::GetFunctionFactory();
    functions->CreateFunction("GiveUp", QarParmDictionary::RealType, &GiveUp, nullptr, QarIZebSignature::FunctionMode);
    const QarIZebRelation_var inner = AddAction("", "y = 1 y = GiveUp() y = 2");
    inner->Rename("Act");
    const QarIZebRelation_var outer = AddAction("", "Act.Run() x = 9", {inner});
    // A stop is not reported as an error, so the string is empty. Unlike after a failed statement,
    // the callers don't go on: y stays 1 and x = 9 is never reached. The loop would show anything
    // that a stopped run leaves behind for the next one.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Call(outer), "");
    EXPECT_EQ(ValueOf(y), 1);
    EXPECT_EQ(ValueOf(x), 1);
    EXPECT_FALSE(QarErrorScope::IsAnyOpen());
}

TEST_F(Action, RunsFromARule)
{
    const QarIZebRelation_var action = AddAction("to : #Out Real, by : #In Real", "to = to + by");
    action->Rename("Add");
    const QarIZebRelation_var rule = AddRule("if x > 1 Add.Run(y, 2*x)", {action});
    x->Valuate(3.0);
    // 0 + 2*3 = 6, and with x = 4 after reopening 6 + 2*4 = 14. At first x is 1, so adding the
    // rule doesn't run the action.
    EXPECT_EQ(ValueOf(y), 6);
    SaveAndReopen();
    Find("x")->Valuate(4.0);
    EXPECT_EQ(ValueOf(Find("y")), 14);
}

// An action of a loaded document that starts a script, and another one that calls it.
class LoadedAction : public Action
{
  protected:
    static void Allow(const QarBaseUnknown_var& feature)
    {
        QarJuxScriptSecurityManager::GetObjectW()->GetRecord(feature)->EnableInsecureFeatures();
    }

    void ExpectScriptsOnlyWhenBothAreAllowed(int first, int second)
    {
        const ScriptSetting refuse(3);
        AddScript("Count", "p", "p = p + 1");
        const QarIZebRelation_var action = AddAction("on : #In Real", "x = on Count.Run(y)");
        action->Rename("Act");
        EXPECT_EQ(Call(action, {Real(2)}), "");
        EXPECT_EQ(ValueOf(y), 1) << "typed into a new document";
        AddAction("", "Act.Run(3)", {action});

        SaveAndReopen();
        const QarListValQarBaseUnknown_var actions = Relations();
        // actions[1] is Act, which starts the script, and actions[2] is the action that calls it.
        // With only one of them allowed, x becomes 3 but the script doesn't run, so y stays 1;
        // with both, it becomes 2.
        const QarIZebFunction_var caller = actions[2];
        Allow(actions[first]);
        Call(caller);
        EXPECT_EQ(ValueOf(Find("x")), 3) << "all else runs";
        EXPECT_EQ(ValueOf(Find("y")), 1);
        Allow(actions[second]);
        Call(caller);
        EXPECT_EQ(ValueOf(Find("y")), 2);
    }
};

// Allows the caller first and then Act; the next test takes the opposite order.
TEST_F(LoadedAction, StartsNoScriptUnasked) { ExpectScriptsOnlyWhenBothAreAllowed(2, 1); }

TEST_F(LoadedAction, StartsNoneForACallerThatMayNotEither)
{
    // setenv changes the environment of the whole process, so this test needs one of its own.
    if (HasRunInOwnProcess()) return;
    setenv("OVM_IsolateActionContext", "", 1); // where the caller's own context doesn't tell
    ExpectScriptsOnlyWhenBothAreAllowed(1, 2);
}

TEST_F(Action, MayDeleteItselfWhileItRuns)
{
    const QarIZebFunction_var action = AddAction("self : #In Feature", "x = 2 self.Delete() x = x + 3");
    // Closes the step in which the action was added, so that the later Undo brings back the
    // deleted action instead of removing its creation, too.
    Get().CloseUndoStep();
    EXPECT_EQ(Call(action, {action}), "");
    EXPECT_TRUE(action->IsNull());
    // The run goes on to its end after the deletion: 2 + 3 = 5.
    EXPECT_EQ(ValueOf(x), 5);
    EXPECT_EQ(Call(action, {x}), "") << "there is nothing left to run";
    Undo();
    EXPECT_EQ(ValueOf(x), 1);
    EXPECT_EQ(Call(First(), {First()}), "");
    EXPECT_EQ(ValueOf(x), 5);
}

TEST_F(Action, DeletesWhatARunHasCollected)
{
    const QarIZebRelation_var action = AddAction("", "x = 2");
    const QarIJuxGarbageCollector_var collector = action;
    const QarIZebParm_var forgotten = AddReal("forgotten", 0), removed = AddReal("removed", 0),
                          collected = AddReal("collected", 0);
    collector->AddObject(forgotten);
    // Drops the objects from the collection without deleting them.
    collector->ClearAll();
    // `collected` is added twice but must be deleted and listed once. Taking out `forgotten`,
    // which isn't in the collection any more, must do no harm.
    for (const QarIZebParm_var& object : {collected, removed, collected}) collector->AddObject(object);
    collector->RemoveObject(removed);
    collector->RemoveObject(forgotten);
    QarListValQarBaseUnknown_var deleted;
    collector->DeleteObjects(&deleted);
    EXPECT_EQ(deleted.Size(), 1);
    EXPECT_TRUE(collected->IsNull());
    EXPECT_FALSE(forgotten->IsNull() || removed->IsNull());
    // Added before the run starts. The run begins with an empty collection, so it must not delete
    // this object at its end.
    collector->AddObject(forgotten);
    EXPECT_EQ(Call(action), "");
    EXPECT_FALSE(forgotten->IsNull()) << "of what was before the run, it knows nothing";
}

TEST_F(Action, ChangesItsArgumentsAndItsTextTogether)
{
    const QarIZebRelation_var relation = AddAction("a : #In Real", "y = a");
    Get().CloseUndoStep();
    const QarIJuxAction_var action = relation;
    QarListValQarBaseUnknown_var candidates = Parameters();
    const auto modify = [&](const char* signature, const char* body) {
        const QarErrorScope errors(QarErrorScope::Forget);
        return action->ModifyAction(&candidates, signature, body, Get().GetLiteralsRoot(), QarZeb::True);
    };
    EXPECT_TRUE(modify("(b : #In Real, a : #In Real) : #Void", "y = a - b"));
    // The new order holds: b is 1 and a is 5, so y = 5 - 1 = 4.
    EXPECT_EQ(Call(relation, {Real(1), Real(5)}), "");
    EXPECT_EQ(ValueOf(y), 4);
    EXPECT_FALSE(modify("(b : #In", "y = 1"));
    // Here the arguments are fine and the text is not. Had the new order been kept, the next call
    // would give 1 - 6 = -5 instead of 6 - 1 = 5.
    EXPECT_FALSE(modify("(a : #In Real, b : #In Real) : #Void", "y = a -"));
    EXPECT_EQ(Show(relation), "y = a - b");
    EXPECT_EQ(Call(relation, {Real(1), Real(6)}), "");
    EXPECT_EQ(ValueOf(y), 5) << "neither was changed";
    // Takes back the arguments together with the text, so one value is enough again.
    Undo();
    EXPECT_EQ(Show(relation), "y = a");
    EXPECT_EQ(Call(relation, {Real(7)}), "");
    EXPECT_EQ(ValueOf(y), 7);

    // Writes the attribute directly, past the checks of ModifyAction, so the run itself has to
    // find and report the unreadable arguments.
    QarISpecAttrAccess_var(relation)->SetString(QARZEB_SPECKEY_signature, "(a : #In"); // as in a damaged file
    EXPECT_EQ(Call(relation, {Real(8)}), "The evaluation failed. Action.1\nArguments can't be read; ");
}
