/*
 * Follows a law, a relation with formal parameters, through its life: making, undo, saving,
 * deletion of its parameters, calls as a function and texts that fail. The fixture holds a part
 * with x = 3, k = 2 and y = 0, and makes laws with x and y as the formal parameters, so that k
 * stays a plain input. Call runs a law on parameters outside the document. The later tests turn a
 * law into the composite that the geometric modeler evaluates, which needs a TestGeometry in
 * scope, and check its break points, its derivatives and when it becomes void.
 */
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarIZebArg.h"
#include "QarIZebFeature.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebExprServices.h"
#include "QarZebLaw.h"
#include "QarZebLawEval.h"
#include "QarZebSpecKeys.h"
#include "SumRelation.h"
#include "TestFolder.h"
#include "TestGeometry.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>

namespace
{
using Parameters = QarListValQarBaseUnknown_var;

// Comes from the factory of the dictionary and not from the container, so calls add nothing to the
// document under test.
QarIZebParm_var Number(double value) { return QarParmDictionary::GetVolatileFactory()->CreateReal("", value); }

std::string Show(const QarIZebRelation_var& law)
{
    return QarIZebRelationExp_var(law)->Body(QarZeb::True, NULL_var).CastToCharPtr();
}
std::string Describe(const QarIZebRelation_var& law)
{
    return QarIZebFunction_var(law)->GetDescription()->Show().CastToCharPtr();
}

// Passes one argument for each formal parameter, in their order: the variable, then the result,
// which starts at 0 and is read after the run.
double Call(const QarIZebRelation_var& law, double variable)
{
    const QarIZebParm_var result = Number(0);
    Parameters arguments = {Number(variable), result};
    QarIZebFunction_var(law)->Run(&arguments, NULL_var, nullptr);
    return ValueOf(result);
}
QarIZebParm_var AsParameter(const QarBaseUnknown_var& object)
{
    QarIZebParm_var parameter;
    QarZebRelation::ParameterFromSpec(object, parameter);
    return parameter;
}

// A curve that the suite brings along, with corners of its own.
class TestCurve : public virtual QarIZebLaw, public virtual QarIZebFeature
{
    QAR_CLASS(TestCurve, QarBaseUnknown, QarIZebLaw, QarIZebFeature)
  public:
    static constexpr const char* lateType = "TestCurve";

    // With this type an expression takes the curve as a law.
    QarIZebType_var GetType() override { return QarZebContext::LawType; }
    QarIZebFunction_var GetFunction() override { return NULL_var; }
    void GetDomain(double&, double&) override {}
    QarCompositeLaw* ComputesCompositeLaw() override { return law_; }
    Parameters* GetFormalParameters() override { return new Parameters; }
    void AddFormalParameter(const QarIZebParm_var&) override {}
    void RemoveFormalParameter(const QarIZebParm_var&) override {}

    void SetCorners(std::vector<double> points)
    {
        // There are corners but no functions between them. That is enough where a text merely
        // compares the curve with NULL and only the break points are asked for.
        law_ = QarMake<TestCompositeLaw>(std::move(points), std::vector<std::unique_ptr<QarMathFunctionX>>());
    }

  private:
    // Keeps the composite alive, as ComputesCompositeLaw hands it out as a plain pointer.
    QarVar<QarCompositeLaw> law_;
};
QAR_EXTENSION(TestCurve, TestCurve::lateType);

class Law : public testing::Test, protected TestFolder
{
  protected:
    // The members are initialised before this body, so x, k and y exist before undo is on, and the
    // first undo of a test can't take them away.
    Law() { document_->EnableUndo(1); }
    ~Law() override { QarDocumentServices::Remove(document_); }

    QarIContainer_var Container() const { return document_->Containers().front(); }
    QarIZebParm_var Add(const char* name, double value)
    {
        const QarIZebParm_var parameter = QarIZebParmFactory_var(Container())->CreateReal(name, value);
        document_->GetLiteralsRoot()->Append(parameter);
        return parameter;
    }
    QarIZebParm_var Find(const char* name) const { return document_->Names().Find(name).front(); }
    // The text names the parameters a1, a2 and so on unless `named`.
    QarIZebRelation_var Make(const char* body, Parameters parameters, bool named = true)
    {
        Parameters formal = {x, y};
        const QarIZebRelationFactory_var factory = Container();
        const QarIZebRelation_var law = factory->CreateLaw("", "why", "", &parameters, &formal, body,
                                                           document_->GetLiteralsRoot(), QarZeb::Boolean(named));
        // The factory may give no law for a text that it refuses, and the caller then gets null.
        if (law) document_->GetLiteralsRoot()->Append(law);
        return law;
    }
    QarIZebRelation_var Make(const char* body) { return Make(body, {x, k, y}); }
    void Undo()
    {
        // Without closing the step first, the latest changes would not yet form one that can be
        // undone.
        document_->CloseUndoStep();
        EXPECT_TRUE(document_->Undo());
    }

    // Declared before the parameters, which are added to it while they are initialised.
    QarDocument* document_ = QarDocumentServices::New("QarPart");
    QarIZebParm_var x = Add("x", 3), k = Add("k", 2), y = Add("y", 0);
};

// Null when the law gives no composite, as is the case without a geometry.
TestCompositeLaw* Composite(const QarIZebLaw_var& law)
{
    return QarCast<TestCompositeLaw>(law->ComputesCompositeLaw());
}
} // namespace

TEST_F(Law, ComputesItsResultThroughTheLifeOfADocument)
{
    Make("y = k*x");
    EXPECT_EQ(ValueOf(y), 6);
    Undo();
    EXPECT_FALSE(y->Relation());
    document_->Redo();
    // Asks y again, as the law was taken away and brought back in between.
    const QarIZebRelation_var law = y->Relation();
    ASSERT_TRUE(law);
    EXPECT_EQ(law->Name(), "Law.1");
    EXPECT_EQ(law->Comment(), "why");
    x->Valuate(4.0);
    EXPECT_EQ(ValueOf(y), 8);
    Undo();
    EXPECT_EQ(ValueOf(y), 6);
    document_->Redo();
    EXPECT_EQ(ValueOf(y), 8);
    k->Rename("slope");
    EXPECT_EQ(Show(law), "y = slope*x");

    ASSERT_EQ(QarDocumentServices::SaveAs(document_, Path("part.qar")), S_OK);
    QarDocumentServices::Remove(document_);
    // The handles x, k and y belong to the document that was removed, so from here on parameters
    // are found by name. Undo has to be enabled again for the new document, too.
    document_ = QarDocumentServices::Open(Path("part.qar"));
    document_->EnableUndo(1);
    const QarIZebRelation_var loaded = Find("y")->Relation();
    ASSERT_TRUE(loaded);
    EXPECT_EQ(Describe(loaded), "Law.1 (x: Real, y: out Real): VoidType");
    Find("x")->Valuate(5.0);
    EXPECT_EQ(ValueOf(Find("y")), 10);
}

TEST_F(Law, StaysAFunctionWhenItsVariableOrItsResultIsDeleted)
{
    const QarIZebRelation_var law = Make("y = k*x");
    const std::string before = Describe(law);
    for (const char* formal : {"x", "y"}) {
        // Puts the deletion in a step of its own, so that the Undo below restores the parameter
        // and nothing else.
        document_->CloseUndoStep();
        const QarISpecObject_var deleted = Find(formal);
        deleted->Remove(deleted);
        EXPECT_TRUE(law->IsActivated());
        EXPECT_NE(Describe(law), before);
        // The law still takes a variable and gives a result though one of them is gone: 2*7 = 14.
        EXPECT_EQ(Call(law, 7), 14);
        Undo();
        EXPECT_EQ(Describe(law), before);
    }
    Find("x")->Valuate(4.0);
    EXPECT_EQ(ValueOf(Find("y")), 8);
}

TEST_F(Law, ForgetsADeletedVariableWithItsNextText)
{
    const QarIZebRelationExp_var law = Make("y = k*x");
    QarISpecObject_var(x)->Remove(x);
    const auto children = [&] { return QarISpecAttrAccess_var(law)->GetListSize(QARZEB_SPECKEY_relcomp); };
    const int before = children();
    // The new text reads no x and the candidates don't offer it, so one component goes and the
    // description lists only the result.
    Parameters candidates = {k, y};
    EXPECT_TRUE(law->Modify(&candidates, "y = k + 1", document_->GetLiteralsRoot(), QarZeb::True));
    EXPECT_EQ(children(), before - 1);
    EXPECT_EQ(Describe(law), "Law.1 (y: out Real): VoidType");
}

// A result that the text reads, too, is no variable.
TEST_F(Law, IsCalledWithOtherParametersAndStaysAsItIs)
{
    // In a call the result starts at the caller's 0, so the third text gives 0 + 2*5 = 10. On the
    // law's own parameters y is 100 at the start, which makes 100 + 2*3 = 106. The second text
    // sets y to k first, so its start value doesn't count.
    const struct {
        const char* body;
        double ofFive, own;
    } cases[] = {
        {"y = k*x", 10, 6},
        {"y = k if x > 0 y = y*x", 10, 6},
        {"y = y + k*x", 10, 106},
    };
    for (const auto& row : cases) {
        const QarIZebRelation_var law = Make(row.body);
        // An active law would compute y again; inactive, it leaves the 100 in place for the checks
        // below.
        law->Desactivate();
        y->Valuate(100.0);
        EXPECT_EQ(Call(law, 5), row.ofFive) << row.body;
        EXPECT_EQ(ValueOf(y), 100) << row.body;
        EXPECT_FALSE(law->IsUpdated()) << row.body;
        // Without arguments the law runs on its own parameters, even while it is inactive.
        QarIZebFunction_var(law)->Run(nullptr, NULL_var, nullptr);
        EXPECT_EQ(ValueOf(y), row.own) << row.body;
    }
}

TEST_F(Law, TellsWhyACallFails)
{
    const QarIZebRelation_var law = Make("y = sqrt(x)");
    const QarErrorScope errors(QarErrorScope::Forget);
    // The law was made with x = 3, where the root exists, so this call is the only failure that is
    // counted.
    Call(law, -1);
    const auto failures = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    ASSERT_EQ(failures.size(), 1);
    EXPECT_STREQ(failures[0]->ToString().CastToCharPtr(),
                 "Line 1: The evaluation failed. Law.1\nThe argument lies outside the domain of the function sqrt");
}

TEST_F(Law, KeepsATextThatDoesNotParseOnlyWhenItIsGivenNames)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    // With positional names a broken text yields no law at all, while one with real names is kept,
    // active, with its text as written, and can be corrected later.
    EXPECT_FALSE(Make("a3 = a2*", {x, k, y}, false));
    const QarIZebRelationExp_var law = Make("y = k*");
    ASSERT_TRUE(law);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"), 2) << "one for each text";
    EXPECT_TRUE(law->IsActivated());
    EXPECT_EQ(Show(law), "y = k*");
    // A text that was never parsed can't be run, and the call reports that as an error of
    // evaluation.
    Call(law, 5);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarDuvEvaluationError"), 1);

    Parameters candidates = {x, k, y};
    EXPECT_TRUE(law->Modify(&candidates, "y = k*x", document_->GetLiteralsRoot(), QarZeb::True));
    EXPECT_EQ(Call(law, 5), 10) << "the formal parameters were kept";
}

// For the geometric modeler, which takes values as they are shown

TEST_F(Law, GivesTheModelerValuesAndDerivatives)
{
    using Function = QarMathFunctionX;
    // The points next to the ends and on them test the differences at the border: 0.00005 and
    // 0.99995 leave little room on one side. In the last two rows the root, multiplied by 0, adds
    // nothing to the value but fails outside the interval, so the derivatives must come from
    // points inside it.
    const struct {
        const char* body;
        double t, value, first, second;
    } cases[] = {
        {"y = k*x + 1", 0, 1, 2, 0},
        {"y = k*x + 1", 1, 3, 2, 0},
        {"y = x*x*x", 0.00005, 0, 0, 0.0003},
        {"y = x*x*x", 0.5, 0.125, 0.75, 3},
        {"y = x*x*x", 0.99995, 0.99985, 2.9997, 5.9997},
        // Not defined beyond the ends.
        {"y = x*x + sqrt(x)*0", 0, 0, 0, 2},
        {"y = x*x*x + sqrt(1 - x)*0", 1, 1, 3, 6},
    };
    const TestGeometry geometry;
    for (const auto& row : cases) {
        const QarIZebRelation_var law = Make(row.body);
        const TestCompositeLaw* composite = Composite(law);
        ASSERT_TRUE(composite);
        EXPECT_EQ(composite->BreakPoints(), (std::vector<double>{0, 1}));
        EXPECT_NEAR(composite->At(row.t), row.value, 1e-5) << row.body << " at " << row.t;
        EXPECT_NEAR(composite->At(row.t, &Function::EvalFirstDeriv), row.first, 1e-5) << row.body << " at " << row.t;
        // The second derivative gets a wider tolerance than the value and the first one.
        EXPECT_NEAR(composite->At(row.t, &Function::EvalSecondDeriv), row.second, 1e-3) << row.body << " at " << row.t;
        document_->GetLiteralsRoot()->RemoveChild(law);
    }
}

TEST_F(Law, BreaksWhereTheLawsThatItReadsDo)
{
    const TestGeometry geometry;
    const auto addCurve = [&](std::vector<double> corners) {
        const QarISpecObject_var curve =
            QarStartUps::Declare(TestCurve::lateType, nullptr)->Instanciate("", Container());
        const QarIZebLaw_var law = curve;
        QarCast<TestCurve>(law)->SetCorners(std::move(corners));
        return AsParameter(curve);
    };
    // The last condition only makes the text read both curves; it doesn't hold, so the value stays
    // 2*a1 below 0.5 and 1 from there on.
    const QarIZebRelation_var law = Make("a2 = 1 if a1 < 0.5 a2 = 2*a1 if a3 == NULL or a4 == NULL a2 = 0",
                                         {x, y, addCurve({0, 0.5, 1}), addCurve({0, 0.25, 0.5, 1})}, false);
    ASSERT_TRUE(law);
    const TestCompositeLaw* composite = Composite(law);
    // The corners of both curves are merged in order, and those they share, such as 0.5, appear
    // once.
    EXPECT_EQ(composite->BreakPoints(), (std::vector<double>{0, 0.25, 0.5, 1}));
    EXPECT_TRUE(QarZebExprServices::IsaKindOf(AsParameter(law), QarZebContext::LawType));
    EXPECT_NEAR(composite->At(0.49999, &QarMathFunctionX::EvalFirstDeriv), 2, 1e-6);
    // At the corner itself the piece that begins there counts: the slope is 0, while just before
    // it is 2.
    EXPECT_NEAR(composite->At(0.5, &QarMathFunctionX::EvalFirstDeriv), 0, 1e-6);
}

TEST_F(Law, FollowsALawThatFollowsIt)
{
    const TestGeometry geometry;
    const QarIZebRelation_var law = Make("y = k*x"),
                              other = Make("a2 = a1 if a3 == NULL a2 = 0", {x, k, AsParameter(law)}, false);
    // Closes the circle: each law now reads the other. Collecting break points must still come to
    // an end, with just the two ends of the interval.
    law->Add(AsParameter(other), QarIZebArg::In);
    EXPECT_EQ(Composite(law)->BreakPoints().size(), 2);
    EXPECT_EQ(Composite(other)->BreakPoints().size(), 2);
}

TEST_F(Law, GivesNoValueThatCameBefore)
{
    const QarIZebRelation_var law = Make("if x < 0.5 y = k*x");
    QarZebLawEval piece(law, 0, 1);
    EXPECT_EQ(piece.Eval(0.25), 0.5);
    // No branch sets y at 0.75, so the answer is 0 and not the 0.5 of the call before. The same
    // holds below once k has no value, and after the law is removed while the piece still refers
    // to it.
    EXPECT_EQ(piece.Eval(0.75), 0);
    k->Unset();
    EXPECT_EQ(piece.Eval(0.25), 0);
    QarISpecObject_var(law)->Remove(law);
    EXPECT_EQ(piece.Eval(0.25), 0);
}

TEST_F(Law, IsMadeAnewForTheModelerAfterEachChange)
{
    const QarIZebRelationExp_var law = Make("y = k*x");
    EXPECT_FALSE(Composite(law)) << "no geometry";
    const TestGeometry geometry;
    const QarVar<TestCompositeLaw> first = Composite(law);
    // As long as nothing changes, the same composite is handed out again.
    EXPECT_EQ(first, Composite(law));
    Parameters candidates;
    // The rows build on one another: "undone" takes back the adding of x, the step closed just
    // before it. After "variable removed" and after "undone" the law has no variable, and the next
    // row still expects a composite from it.
    const struct {
        const char* what;
        std::function<void()> make;
    } changes[] = {
        {"input", [&] { k->Valuate(5.0); }},
        {"text", [&] { law->Modify(&candidates, "y = k*x + 1", document_->GetLiteralsRoot(), QarZeb::True); }},
        {"input while it is inactive", [&] { k->Valuate(6.0), document_->Update(); }},
        {"variable removed", [&] { QarIZebLaw_var(law)->RemoveFormalParameter(x); }},
        {"variable added", [&] { QarIZebLaw_var(law)->AddFormalParameter(x); }},
        {"undone", [&] { document_->Undo(); }},
        {"deleted", [&] { document_->GetLiteralsRoot()->RemoveChild(law); }},
    };
    for (const auto& change : changes) {
        document_->CloseUndoStep();
        // Holds a reference of its own, so that the old composite can still be asked after the
        // change whether it has become void.
        const QarVar<TestCompositeLaw> composite = Composite(law);
        ASSERT_TRUE(composite);
        EXPECT_FALSE(composite->IsNull());
        change.make();
        EXPECT_TRUE(composite->IsNull()) << change.what;
    }
}
