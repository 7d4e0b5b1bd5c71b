/*
 * Follows a relation through its life: activation and its refusals, evaluation, deleted inputs,
 * restoring after a load, and its part in an update. The fixture makes one part with the lengths
 * a, b and c worth 1, 2 and 3, and builds sums over them that a test activates when it needs them.
 * Results are checked by value, by the relation that a parameter names as its driver, and by the
 * errors recorded in QarDuvErrorManager. Tests of loaded documents activate a relation unheard and
 * then call Restore, which has to settle what Activate would have refused.
 */
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarIRelativeParameter.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarJUXDuvLoopDetected.h"
#include "QarJuxServices.h"
#include "QarRelationEndEvalListener.h"
#include "QarStartUps.h"
#include "QarZebInst.h"
#include "QarZebRelation.h"
#include "QarZebRelationKeys.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"
#include "SumRelation.h"
#include "TestDriver.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

namespace
{
class Relation : public testing::Test
{
  protected:
    // Removes the document while a, b and c still hold their parameters, as members are destroyed
    // after this body.
    ~Relation() override { QarDocumentServices::Remove(document); }

    QarIZebParm_var Length(const char* name, double value = 0) { return MakeLength(*document, name, value); }
    QarIZebRelation_var Sum(const char* name, std::initializer_list<QarIZebParm_var> inputs,
                            const QarIZebParm_var& output)
    {
        return MakeSum(*document, name, inputs, output);
    }
    QarISpecObject_var Feature(const char* name)
    {
        const QarISpecObject_var feature =
            QarStartUps::Find("UdfFeature")->Instanciate(name, document->Containers().front());
        // Puts the feature into the tree of the document, from whose root the deletion tests
        // remove it later.
        document->GetLiteralsRoot()->Append(feature);
        return feature;
    }
    // As a loaded document has it.
    static void ActivateUnheard(const QarIZebRelation_var& relation)
    {
        const QarIParmEvents_var activity = relation->ActivityFacet();
        // With sending off, nothing objects to a loop or a second driver during Activate. Sending
        // has to be on again before the test goes on to Restore.
        activity->DefineSendBehavior(0);
        relation->Activate();
        activity->DefineSendBehavior(1);
    }
    static std::string Alias(const QarIZebParm_var& parameter) { return parameter->Name().CastToCharPtr(); }

    // Declared ahead of the lengths, because members are initialised in this order and Length()
    // writes into the document.
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIZebParm_var a = Length("a", 1), b = Length("b", 2), c = Length("c", 3);
};
} // namespace

TEST_F(Relation, IsRefusedWithASentence)
{
    using Error = QarJUXDuvLoopDetected;
    // A driver that isn't a relation, which is why the row for the measured dimension has no
    // reason to name.
    const auto other = QarMake<TestDriver>();
    // Has to be active before the rows are tried: Second wants b as well, and Back would close the
    // circle from a to b to a.
    Sum("First", {a}, b)->Activate();
    const QarIZebParm_var measured = Length("measured", 7);
    measured->SetRelation(other, QarZeb::False);
    // Used after the loop; until then it stays idle, so that c has no driver while the rows run.
    const QarIZebRelation_var selfish = Sum("Selfish", {a}, c);
    const struct {
        QarIZebRelation_var relation;
        Error::KindOfLoop kind;
        const char *reason, *text;
        QarIZebParm_var taken;
    } cases[] = {
        {Sum("Second", {c}, b), Error::Conflict, "First", "\"Second\" can't be active: \"First\" computes", b},
        {Sum("Back", {b}, a), Error::Loop, "First", "\"Back\" can't be active: it depends on \"First\"", NULL_var},
        {Sum("Itself", {c}, c), Error::Loop, "Itself", "\"Itself\" can't be active: it depends on its own result",
         NULL_var},
        {Sum("Third", {a}, measured), Error::MeasuredConstraint, nullptr, "a measured dimension", measured},
    };
    for (const auto& [relation, kind, reason, text, taken] : cases) {
        SCOPED_TRACE(relation->Name().CastToCharPtr());
        // One scope for each row, so that an error of one row isn't counted in the next, where
        // exactly one is expected.
        const QarErrorScope errors(QarErrorScope::Forget);
        relation->Activate();
        EXPECT_FALSE(relation->IsActivated());
        const auto recorded = QarDuvErrorManager::Instance()->ErrorList(Error::ClassName());
        // front() below needs an element, so a missing error ends the test here.
        ASSERT_EQ(recorded.size(), 1u);
        const auto& error = *QarCast<Error>(recorded.front());
        EXPECT_EQ(error.Kind(), kind);
        EXPECT_EQ(error.Reason() ? std::string(error.Reason()->Name().CastToCharPtr()) : "", reason ? reason : "");
        // Looks for a piece of the sentence, as the rows give just its beginning or a phrase from
        // it.
        EXPECT_NE(std::string(error.ToString().CastToCharPtr()).find(text), std::string::npos)
            << error.ToString().CastToCharPtr();
        // Lists the parameter that had a driver already. For a loop there is none, and the list
        // has to be empty.
        const QarListValQarBaseUnknown_var expected =
            taken ? QarListValQarBaseUnknown_var{taken} : QarListValQarBaseUnknown_var();
        EXPECT_TRUE(error.GetAlreadyValuatedParameters() == expected);
    }
    // The refused activation must not have taken the dimension from its driver.
    EXPECT_TRUE(measured->Relation() == other);

    // Now the relation would compute its own activity and so switch itself on or off; that is
    // refused as well.
    selfish->ClearParameters();
    selfish->Add(selfish->ActivityFacet(), QarIZebArg::Out);
    const QarErrorScope errors(QarErrorScope::Forget);
    selfish->Activate();
    EXPECT_FALSE(selfish->IsActivated());
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount(Error::ClassName()), 1);
}

TEST_F(Relation, OfATemplateIsSwitchedOffWhenItClosesALoop)
{
    const QarIZebRelation_var first = Sum("First", {a}, b), back = Sum("Back", {b}, a);
    first->Activate();
    // Activated unheard, or the loop would be refused right here and the restore would have
    // nothing to settle.
    ActivateUnheard(back);
    // The restore has to run between these two calls. Then the relation that closes the loop is
    // switched off, the other stays active, and the sentence waits among the delayed messages.
    QarJuxServices::TemplateInstantiation(2);
    QarIParmRestore_var(back)->Restore();
    QarJuxServices::TemplateInstantiation(-1);
    EXPECT_TRUE(first->IsActivated());
    EXPECT_FALSE(back->IsActivated());
    // Looks at the last message, since the list isn't emptied before the test.
    const auto messages = QarZebValueServices::DelayedMessages();
    ASSERT_FALSE(messages.empty());
    EXPECT_STREQ(messages.back().text.CastToCharPtr(),
                 "\"Back\" can't be active: it depends on \"First\", which depends on it.");
}

// Nobody knows whether one reads what the other writes there.
TEST_F(Relation, MayLeadBackToItselfThroughAnObject)
{
    QarIZebParm_var hole;
    QarZebRelation::ParameterFromSpec(Feature("Hole"), hole);
    const QarIZebRelation_var writes = Sum("Writes", {a}, hole), reads = Sum("Reads", {hole}, a);
    // With a length in place of the hole this would be refused as a loop. Both orders are tried,
    // because the second activation is the one that closes the circle.
    for (const auto& [first, second] : {std::pair(writes, reads), {reads, writes}}) {
        first->Activate();
        second->Activate();
        EXPECT_TRUE(first->IsActivated());
        EXPECT_TRUE(second->IsActivated());
        // Switches both off, so that the other order starts with neither active.
        first->Desactivate();
        second->Desactivate();
    }
}

TEST_F(Relation, KeepsTheRightsOfTheUserInOneNumber)
{
    // In these rows 20 goes with hidden, 10 more with constant, and the rest is the mode: 35 is 20
    // + 10 + 5, 45 is 20 + 10 + 15, and 20 leaves mode 0.
    const struct {
        int number;
        bool isHidden, isConstant;
        int mode;
    } cases[] = {
        {3, false, false, 3}, {7, false, false, 7}, {35, true, true, 5}, {45, true, true, 15}, {20, true, false, 0}};
    for (const auto& [number, isHidden, isConstant, mode] : cases) {
        SCOPED_TRACE(number);
        const QarZebRights rights = QarZebRights::FromNumber(number);
        EXPECT_EQ(rights.isHidden, isHidden);
        EXPECT_EQ(rights.isConstant, isConstant);
        EXPECT_EQ(rights.mode, mode);
        // The way back has to give the same number, or rights would change by being read and
        // stored again.
        EXPECT_EQ(rights.Number(), number);
    }

    const QarIZebRelation_var sum = Sum("Sum", {a}, b);
    const QarISpecAttrAccess_var access = sum;
    // Not constant is what holds without the attribute, so setting it must not write one.
    sum->SetConst(QarZeb::False);
    EXPECT_FALSE(access->HasAttribute(QARZEB_SPECKEY_Rrights));
    sum->SetUserAccess(QarIZebNaming::AccessInternal);
    EXPECT_EQ(sum->ActivityFacet()->UserAccess(), QarIZebParm::ParmNormal);
    sum->SetHidden(QarZeb::True);
    EXPECT_FALSE(sum->IsHidden()) << "only what the user may change can be hidden";
    // Constant brings 10 and the mode 2, which makes 12. The 20 for hidden is missing, as
    // SetHidden had no effect.
    sum->SetConst(QarZeb::True);
    EXPECT_EQ(access->GetInteger(QARZEB_SPECKEY_Rrights), 12);
}

TEST_F(Relation, FollowsItsParametersAlsoWhenTheirChangeHasFailed)
{
    const QarIZebRelation_var sum = Sum("Sum", {a}, b);
    sum->Activate();
    const auto change = [&] {
        // The lists are complete before the exception comes. a stands in them twice, so that the
        // new result, 5 + 5 = 10, differs from the 5 that the old list would give.
        sum->ClearParameters();
        for (int i = 0; i < 2; ++i) sum->Add(a, QarIZebArg::In);
        sum->Add(b, QarIZebArg::Out);
        throw std::runtime_error("of the host");
    };
    // The exception has to come through Rework, and the relation must still listen to its new
    // inputs; otherwise b wouldn't follow the change of a below.
    EXPECT_THROW(QarZebRelation_var(sum)->Rework(change), std::runtime_error);
    a->Valuate(5.0);
    EXPECT_EQ(ValueOf(b), 10);
}

TEST_F(Relation, TellsItsListenersOfOneEvaluation)
{
    // Logs the name of the relation and, while others_ isn't 0, adds one more listener and
    // evaluates again from within the call. So the set of listeners changes while it is being
    // served.
    struct Listener : QarRelationEndEvalListener {
        explicit Listener(std::vector<std::string>& log, int others = 0) : log_(log), others_(others) {}
        void EndOfEvaluation(const QarIZebRelation_var& relation) override
        {
            log_.push_back(relation->Name().CastToCharPtr());
            if (!others_) return;
            QarZebRelation_var(relation)->AddListener(new Listener(log_, others_ - 1));
            relation->Evaluate(); // calls that one
        }
        // A reference, so that the nested listeners write into the same log, which has to outlive
        // them.
        std::vector<std::string>& log_;
        int others_;
    };
    std::vector<std::string> log;
    const QarIZebRelation_var sum = Sum("Sum", {a}, b);
    sum->Activate();
    // The change to 5 gives three entries, from the listeners with 2, 1 and 0. The change to 6
    // adds none, as each listener is told once and then dropped.
    QarZebRelation_var(sum)->AddListener(new Listener(log, 2));
    a->Valuate(5.0);
    a->Valuate(6.0);
    EXPECT_EQ(log, std::vector<std::string>(3, "Sum"));
}

TEST_F(Relation, KeepsAValueInPlaceOfADeletedInput)
{
    // a stands twice, so its deletion has to fill two places, and both get the same copy.
    const QarIZebRelation_var sum = Sum("Sum", {a, b, a}, c);
    sum->Activate();
    document->EnableUndo(1);
    a->Rename("Width");
    // Separates the rename from the removal, so that the undo below brings a back as Width and not
    // under its first name.
    document->CloseUndoStep();
    document->Root()->Remove(a);
    ASSERT_EQ(sum->InParameters()->Size(), 3);
    const QarIZebParm_var copy = (*sum->InParameters())[1];
    EXPECT_EQ(Alias(copy), "DeletedInput_Width");
    EXPECT_TRUE((*sum->InParameters())[3] == copy);
    EXPECT_TRUE(QarISpecObject_var(copy)->GetFather() == sum);
    // The copy keeps the value 1 that a had, so c becomes 1 + 10 + 1 = 12.
    b->Valuate(10.0);
    EXPECT_EQ(ValueOf(c), 12);

    // Ends the step with the removal and the new value of b, which the undo then takes back
    // together.
    document->CloseUndoStep();
    document->Undo();
    EXPECT_EQ(Alias((*sum->InParameters())[1]), "Width");
    // With a back in both places, c is 1 + 20 + 1 = 22, which shows that the sum listens again
    // after the undo.
    b->Valuate(20.0);
    EXPECT_EQ(ValueOf(c), 22);

    document->Root()->Remove(c);
    EXPECT_TRUE(sum->IsNull()) << "a formula goes with what it computes";
}

TEST_F(Relation, KeepsTheObjectOfADeletedReference)
{
    const QarISpecObject_var hole = Feature("Hole");
    // The second turn has a reference to no object: its copy has to exist all the same and give
    // null.
    for (const QarBaseUnknown_var& object : {QarBaseUnknown_var(hole), QarBaseUnknown_var()}) {
        const QarIZebRelationFactory_var factory = document->Containers().front();
        const QarIZebParm_var reference = factory->CreateParameter("", QarMake<QarZebInst>(object), QarZeb::False);
        document->GetLiteralsRoot()->Append(reference);
        const QarZebRelation_var sum = Sum("Sum", {reference}, c);
        // Deletes the parameter that refers to the hole, not the hole, so the copy can go on
        // naming the same object.
        document->Root()->Remove(reference);
        const QarIZebParm_var copy = (*sum->InParameters())[1];
        ASSERT_TRUE(copy);
        EXPECT_TRUE(copy->Value()->AsObject() == object);
        EXPECT_FALSE(sum->HasDeletedFeaturesInside()) << "the object is still there";
    }
}

TEST_F(Relation, KeepsAPlaceForADeletedFeature)
{
    const QarISpecObject_var hole = Feature("Hole"), slot = Feature("Slot");
    const QarIZebRelation_var sum = Sum("Sum", {a}, c);
    // Behind a at 1, the hole comes to stand at 2 and 4 and the slot at 3.
    for (const QarISpecObject_var& feature : {hole, slot, hole}) {
        QarIZebParm_var standIn;
        QarZebRelation::ParameterFromSpec(feature, standIn);
        sum->Add(standIn, QarIZebArg::In);
    }
    const QarZebRelation_var relation = sum;
    EXPECT_TRUE(relation->HasFeaturesInside());
    EXPECT_FALSE(relation->HasDeletedFeaturesInside());

    document->Root()->Remove(hole);
    EXPECT_TRUE(relation->HasDeletedFeaturesInside());
    const QarISpecAttrAccess_var access = sum;
    ASSERT_EQ(access->GetListSize(QARZEB_SPECKEY_relparamin), 4);
    // The hole's two places share one placeholder and the slot stays at 3, so the deletion shifts
    // no position.
    const QarISpecObject_var place = access->GetSpecObject(QARZEB_SPECKEY_relparamin, 2);
    EXPECT_EQ(place->GetName(), "DeletedInput_Hole");
    EXPECT_TRUE(access->GetSpecObject(QARZEB_SPECKEY_relparamin, 3) == slot);
    EXPECT_TRUE(access->GetSpecObject(QARZEB_SPECKEY_relparamin, 4) == place);
}

TEST_F(Relation, TakesPartInTheUpdateOfItsPart)
{
    const QarIZebRelation_var plain = Sum("Plain", {a}, b), sum = Sum("Sum", {a}, c);
    EXPECT_EQ(plain->IntegrateToUpdateProcess(1), E_FAIL) << "it follows its inputs at once";
    QarIZebParm_var hole;
    QarZebRelation::ParameterFromSpec(Feature("Hole"), hole);
    // The feature makes the difference: with it among the inputs the integration is accepted,
    // while plain, which has only a length, fails.
    sum->Add(hole, QarIZebArg::In);
    const QarISpecAttrAccess_var access = sum;
    // Cleared by hand, so that the check below can tell whether AddInLinkToRelationForUpdate has
    // written it.
    access->SetBoolean(QARZEB_SPEZEBY_relIntegratedToUpdate, 0);
    // Done twice to show that the list keeps a single entry.
    for (int turn = 0; turn < 2; ++turn) {
        EXPECT_EQ(sum->IntegrateToUpdateProcess(1), S_OK);
        QarJuxServices::AddInLinkToRelationForUpdate(sum);
    }
    const QarISpecAttrAccess_var root = document->GetLiteralsRoot();
    const QarISpecAttrKey_var list = root->GetKey("relsToUpdate");
    EXPECT_EQ(root->GetListSize(list), 1);
    EXPECT_TRUE(sum->IsIntegratedToUpdateProcess());
    EXPECT_FALSE(access->GetBoolean(QARZEB_SPEZEBY_relIntegratedToUpdate)) << "it was there already";

    QarJuxServices::RemoveInLinkToRelationForUpdate(sum);
    EXPECT_FALSE(QarJuxServices::HasInLinkToRelationForUpdate(sum));
    // After the removal the link is really added, and this time the attribute is set.
    QarJuxServices::AddInLinkToRelationForUpdate(sum);
    EXPECT_TRUE(access->GetBoolean(QARZEB_SPEZEBY_relIntegratedToUpdate));
}

TEST_F(Relation, OfASupportTakesTheOutputFromTheOneBefore)
{
    const QarIZebRelation_var before = Sum("RetainerSupportFormula.1", {a}, c),
                              next = Sum("My AdaptiveSupportFormula", {b}, c);
    // Both sums compute c, which is a conflict for ordinary names. For these the restored one
    // takes c over and the earlier one is switched off, whatever stands before or behind the
    // phrase in the name.
    before->Activate();
    ActivateUnheard(next);
    QarIParmRestore_var(next)->Restore();
    EXPECT_FALSE(before->IsActivated());
    EXPECT_TRUE(next->IsActivated());
    EXPECT_TRUE(c->Relation() == next);
}

TEST_F(Relation, OfASupportMayGiveWhatLimitsExclude)
{
    // Both sums have the same inputs and limits; other has an ordinary name and serves as the
    // comparison.
    const QarIZebParm_var d = Length("d");
    const QarIZebRelation_var support = Sum("AdaptiveSupportFormula.1", {a, b}, c), other = Sum("Other", {a, b}, d);
    // The range admits 3, the result of 1 + 2, and excludes 7, the result once a is 5. That is why
    // c still has 3 after the change.
    for (const QarIZebParm_var& output : {c, d}) output->CreateManipulator()->SetRange(0, 1, 4000, 1);
    for (const QarIZebRelation_var& relation : {support, other}) relation->Activate();
    const QarErrorScope errors(QarErrorScope::Forget);
    a->Valuate(5.0);
    EXPECT_EQ(ValueOf(c), 3);
    // Restored between these two calls, the support may give 7 past its range, while d stays at 3.
    QarJuxServices::TemplateInstantiation(0);
    for (const QarIZebRelation_var& relation : {support, other}) QarIParmRestore_var(relation)->Restore();
    QarJuxServices::TemplateInstantiation(-1);
    EXPECT_EQ(ValueOf(c), 7);
    EXPECT_EQ(ValueOf(d), 3);
    // 6 + 2 would give 8, but outside the two calls the range holds for the support too, so c
    // keeps 7.
    a->Valuate(6.0);
    EXPECT_EQ(ValueOf(c), 7) << "the limits are back";
}

TEST_F(Relation, FindsRelativeParametersFromItsOutputAlsoWhenLoaded)
{
    // Holds the name a and not the parameter, so it needs a context to find it.
    const QarIRelativeParameter_var reference =
        QarIZebParmFactory_var(document->Containers().front())->CreateRelativeParameter("a");
    QarIZebParm_var standIn;
    QarZebRelation::ParameterFromSpec(reference, standIn);
    // The sum gives the reference its context, taken from the output c, and the name then leads to
    // a.
    const QarIZebRelation_var sum = Sum("Sum", {standIn}, c);
    EXPECT_TRUE(reference->GetParameter() == a);
    reference->SetContext(NULL_var); // which isn't stored
    // Restore has to set the context again; without it the name would lead nowhere after a load.
    QarIParmRestore_var(sum)->Restore();
    EXPECT_TRUE(reference->GetParameter() == a);
}
