/*
 * Runs formulas whose text calls a law with Evaluate, and checks the value, the units and the
 * errors that come out. The fixture adds parameters to a known document, turns a law into a
 * parameter that a text can name, and has Compute build a formula and return its shown result or
 * its last error as text. Since a law also follows its own parameters, the tests check besides
 * that a call with another value leaves those untouched.
 */
#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebRelation.h"

#include <gtest/gtest.h>

// Laws that texts call as functions.
namespace
{
using Parameters = QarListValQarBaseUnknown_var;

class LawCall : public testing::Test
{
  protected:
    // Of the document, with a value in storage units.
    QarIZebParm_var Add(const char* type, const char* name, double value)
    {
        const QarIZebParmFactory_var factory = document.Get().Containers().front();
        const QarIZebParm_var parameter = factory->CreateParm(QarParmDictionary::FindType(type), name);
        // For a length 0.01 means 10mm, whatever unit is shown.
        parameter->Valuate(value);
        document.Get().GetLiteralsRoot()->Append(parameter);
        return parameter;
    }
    // The texts name the parameters a1, a2 and so on.
    QarIZebParm_var AddLaw(const char* body, const QarIZebParm_var& variable, const QarIZebParm_var& result,
                           const Parameters& more = {})
    {
        // The position in the candidates gives the name: a1 is the variable, a2 the result, and
        // the further ones start at a3. Only the first two are formal, so a caller supplies just
        // the variable.
        Parameters formal = {variable, result}, candidates = formal;
        for (const QarBaseUnknown_var& each : more) candidates.Append(each);
        const QarIZebRelation_var law =
            Factory()->CreateLaw("", "", "", &candidates, &formal, body, NULL_var, QarZeb::False);
        document.Get().GetLiteralsRoot()->Append(law);
        QarIZebParm_var parameter;
        QarZebRelation::ParameterFromSpec(law, parameter);
        return parameter;
    }
    // What the formula computes, or the error.
    std::string Compute(const char* type, const char* body, Parameters parameters)
    {
        // Must live until the failures are read below, and then drops them, so that errors of one
        // formula don't reach the next call.
        const QarErrorScope errors(QarErrorScope::Forget);
        const QarIZebParm_var output = Add(type, "", 0);
        // Otherwise a formula that computes nothing would show the 0 it was made with, like a real
        // result.
        output->Unset();
        const QarIZebRelationExp_var formula =
            Factory()->CreateFormula("", "", "", output, &parameters, body, NULL_var, QarZeb::False);
        // Units are checked only on request, and a misfit then joins the errors read below.
        formula->CheckMagnitude();
        const auto failures = QarDuvErrorManager::Instance()->ErrorList("QarJUXError");
        return (failures.empty() ? output->Show() : failures.back()->ToString()).CastToCharPtr();
    }
    QarIZebRelationFactory_var Factory() const { return document.Get().Containers().front(); }

    KnownDocument document;
};
} // namespace

TEST_F(LawCall, GivesItsResultAndLeavesTheLawAsItIs)
{
    // In the outer law a3 is the first one, so a call with 10 gives 2*10 + 1 = 21.
    const QarIZebParm_var x = Add("Real", "x", 3), y = Add("Real", "y", 0), twice = AddLaw("a2 = 2*a1", x, y),
                          outer = AddLaw("a2 = a3.Evaluate(a1) + 1", Add("Real", "u", 1), Add("Real", "v", 0), {twice});
    EXPECT_EQ(Compute("Real", "a1.Evaluate(21)", {twice}), "42");
    // The inner call gives 20, x adds 3, and the outer call doubles 23 to 46.
    EXPECT_EQ(Compute("Real", "a1.Evaluate(a1.Evaluate(10) + a2)", {twice, x}), "46");
    EXPECT_EQ(Compute("Real", "a1.Evaluate(10)", {outer}), "21");
    // Still 2*3, from the law's own x, after calls with 21, 10 and 23.
    EXPECT_EQ(y->Show(), "6");
}

TEST_F(LawCall, TakesAnotherValueAlsoForAParameterOfAnotherDocument)
{
    QarDocument* product = QarDocumentServices::New("QarProduct");
    const QarIZebParm_var x = Add("Real", "x", 3), y = Add("Real", "y", 0);
    Parameters formal{x, y}, candidates = formal;
    const QarIZebRelationFactory_var factory = product->Containers().front();
    // The law lies in the product while its variable and result lie in the part, and the formula
    // that calls it is in the part, too.
    const QarIZebRelation_var law =
        factory->CreateLaw("", "", "", &candidates, &formal, "a2 = 2*a1", NULL_var, QarZeb::False);
    product->GetLiteralsRoot()->Append(law);
    EXPECT_EQ(y->Show(), "6");
    QarIZebParm_var reference;
    QarZebRelation::ParameterFromSpec(law, reference);
    EXPECT_EQ(Compute("Real", "a1.Evaluate(21)", {reference}), "42");
    EXPECT_EQ(y->Show(), "6");
    // Comes last since the formula above reads the law, which goes with the product.
    QarDocumentServices::Remove(product);
}

// As elsewhere, units that don't fit are told, and the numbers are taken as they are stored.
TEST_F(LawCall, HasTheUnitsOfTheLaw)
{
    const QarIZebParm_var side = Add("Length", "side", 0.01),
                          square = AddLaw("a2 = a1*a1", side, Add("Area", "area", 0));
    // Twice 0.01m is 0.02m, whose square is 0.0004m2. The next line divides 0.0001m2 by 0.01m and
    // gets a length again.
    EXPECT_EQ(Compute("Area", "a1.Evaluate(2*a2)", {square, side}), "0.0004m2");
    EXPECT_EQ(Compute("Length", "a1.Evaluate(a2)/a2", {square, side}), "10mm");
    // Here the argument doesn't fit the variable of the law; in the check after it, the result
    // doesn't fit the output of the formula.
    EXPECT_EQ(Compute("Area", "a1.Evaluate(30deg)", {square}),
              "Line 1: The units don't fit: Angle and Length. The text is used all the same, as if 5rad were 5m.");
    EXPECT_EQ(Compute("Length", "a1.Evaluate(a2)", {square, side}),
              "Line 1: The units don't fit: Area and Length. The text is used all the same, as if 5m2 were 5m.");
}

TEST_F(LawCall, HasNoValueWithoutOneOfTheLaw)
{
    // The text has no branch for 0.5 and above, so the law sets nothing there.
    const QarIZebParm_var x = Add("Real", "x", 0.25),
                          law = AddLaw("if a1 < 0.5 a2 = 2*a1", Add("Real", "u", 0), Add("Real", "v", 0)),
                          output = Add("Real", "output", 0);
    Parameters parameters = {law, x};
    Factory()->CreateFormula("", "", "", output, &parameters, "a1.Evaluate(a2)", NULL_var, QarZeb::False);
    EXPECT_EQ(output->Show(), "0.5");
    const QarErrorScope errors(QarErrorScope::Forget);
    x->Valuate(0.75);
    // The 0.5 from before must not remain: the output is unset until the law gives a value again,
    // as it does for 0.125.
    EXPECT_FALSE(output->IsSet());
    x->Valuate(0.125);
    EXPECT_EQ(output->Show(), "0.25");
    x->Unset();
    EXPECT_FALSE(output->IsSet());
}

// A call sets nothing of the document, and computes nothing from what is there.
TEST_F(LawCall, NeedsAPlaceForTheVariableAndTheResult)
{
    const QarIZebParm_var travel = Add("Length", "Travel", 0.01), load = Add("Force", "Load", 0),
                          limit = Add("Force", "Limit", 0);
    const char* const refusal =
        "The evaluation failed. Law.1\nA law needs exactly one input and one output among its formal parameters.";
    // Only travel is an input and only load an output, so a single one or none of them is refused.
    // The fifth law doesn't read its variable and is still called; the sixth also sets a3, which
    // isn't formal and doesn't disturb the result. With 25mm, 2N_mm gives 50N.
    struct {
        Parameters formal;
        const char *body, *called;
    } laws[] = {
        {{travel, load}, "a2 = 2N_mm*a1", "50N"}, {{travel}, "a2 = 2N_mm*a1", refusal},
        {{load}, "a2 = 2N_mm*a1", refusal},       {{}, "a2 = 2N_mm*a1", refusal},
        {{travel, load}, "a2 = 5N", "5N"},        {{travel, load}, "a2 = 2N_mm*a1 a3 = 80N", "50N"},
    };
    for (auto& [formal, body, called] : laws) {
        SCOPED_TRACE(std::string(body) + " " + std::to_string(formal.Size()));
        Parameters candidates = {travel, load, limit};
        const QarIZebRelation_var law =
            Factory()->CreateLaw("", "", "", &candidates, &formal, body, NULL_var, QarZeb::False);
        document.Get().GetLiteralsRoot()->Append(law);
        QarIZebParm_var reference;
        QarZebRelation::ParameterFromSpec(law, reference);
        // Taken after the law was made, since the law itself sets the load from the travel of
        // 10mm.
        const QarUnicodeString before = load->Show();
        EXPECT_EQ(Compute("Force", "a1.Evaluate(25mm)", {reference}), called);
        EXPECT_EQ(load->Show(), before);
        // The refusals name Law.1 in several rows, so the law of one row must be gone before the
        // next is made.
        QarDelete(law);
    }
}
