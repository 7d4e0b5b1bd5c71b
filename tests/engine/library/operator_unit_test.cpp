/*
 * Tests how units are worked out and checked before a term is evaluated. Check runs CheckMagnitude
 * on a term and turns the outcome into one text, either the name of the resulting unit or the
 * first error, so that a table can hold both kinds of row. One test also evaluates, because there
 * the unit depends on a text that changes between two runs.
 */
#include "BuiltinCall.h"
#include "QarDuvErrorManager.h"
#include "QarIZebMKS.h"

using namespace Tree;

namespace
{
QarIZebTerm_var Length() { return Quantity("Length", 2); }
QarIZebTerm_var Angle() { return Quantity("Angle", 2); }
QarIZebTerm_var Number(double value = 2) { return Constant(value); }
// An operand of undefined type, for which the check can't tell a unit and must not report an error
// either.
QarIZebTerm_var Unknown() { return Local("any", QarZebContext::UndefinedType); }

// Name of the unit that the check gives, or the error that it hands over.
std::string Check(const QarIZebTerm_var& call)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    const bool fits = call->CheckMagnitude(&context);
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarJUXError");
    // The returned value and the error list have to agree: a check that fails without an error, or
    // passes with one, is wrong in itself.
    EXPECT_EQ(fits, errors.empty());
    if (!errors.empty()) return errors[0]->ToString().CastToCharPtr();
    const QarIZebMKSUnit_var unit = QarIZebMKS_var(call->Result())->GetMKS();
    return unit->IsKnown() ? unit->Name().CastToCharPtr() : "unknown";
}
} // namespace

TEST(OperatorUnits, OfResults)
{
    // Where both sides have the same dimension, as Moment and Energy do, the left one names the
    // result. An unknown side takes the unit of the other in a sum but leaves a product unknown.
    // Powers multiply exponents: Length to -2 and then to -0.5 gives -2 * -0.5 = 1, a Length
    // again. The unit depends on the value of the exponent, so an unset one gives "unknown".
    const struct {
        QarIZebTerm_var call;
        const char* unit;
    } cases[] = {
        {Binary("+", Length(), Length()), "Length"},
        {Binary("-", Quantity("Moment", 1), Quantity("Energy", 1)), "Moment"},
        {Binary("+", Unknown(), Length()), "Length"},
        {Minus(Angle()), "Angle"},
        {Binary("*", Length(), Length()), "Area"},
        {Binary("*", Number(), Length()), "Length"},
        {Binary("*", Unknown(), Length()), "unknown"},
        {Binary("/", Length(), Length()), "Nothing"},
        {Binary("/", Length(), Quantity("Time", 1)), "Speed"},
        {Binary("**", Length(), Constant(3)), "Volume"},
        {Binary("**", Quantity("Area", 4), Number(0.5)), "Length"},
        {Binary("**", Quantity("Time", 4), Number(-1)), "Frequency"},
        {Binary("**", Binary("**", Length(), Number(-2)), Number(-0.5)), "Length"},
        {Binary("**", Length(), Number(0)), "Nothing"},
        {Binary("**", Quantity("Volume", 8), Binary("/", Number(1), Number(3))), "Length"}, // has no value yet
        {Binary("**", Length(), Local("unset", QarParmDictionary::RealType)), "unknown"},
        {Binary("**", Number(), Number(2.5)), "Nothing"},
    };
    for (const auto& [call, unit] : cases) EXPECT_EQ(Check(call), unit) << call->Show().CastToCharPtr();
}

// Width = "12".ToDimension(Kind)
TEST(OperatorUnits, OfANameThatMayChange)
{
    const QarIZebParm_var kind = Values().CreateString("Kind", "Length");
    const QarIZebTerm_var text = Of(Values().CreateString("", "12")),
                          body = Builtin(QarIZebSignature::MethodMode, "ToDimension", {text, Of(kind)}),
                          formula =
                              Nodes().CreateProcedure(Signatures().CreateFunction("", QarParmDictionary::LengthType),
                                                      body, QarZebContext::ValuationType);
    // The unit of the body hangs on the text in kind, which may change later, so the check has to
    // let the formula pass.
    EXPECT_TRUE(formula->CheckMagnitude(nullptr));
    Evaluate(formula);
    EXPECT_EQ(body->Result()->Show(), "12mm");

    const QarErrorScope scope(QarErrorScope::Forget);
    kind->Valuate("Angle");
    EXPECT_TRUE(formula->CheckMagnitude(nullptr));
    Evaluate(formula);
    // Passing the check was no promise: "12" is now read as an angle, which a length can't take,
    // so the evaluation reports it and the former 12mm is gone.
    EXPECT_FALSE(body->Result()->IsSet());
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarDuvEvaluationError"), 1);
}

TEST(OperatorUnits, ThatDontFit)
{
    const auto target = [](const char* type) { return Local("target", QarParmDictionary::FindType(type)); };
    // Rows with "unknown" are those that fit, as comparisons and assignments yield no known unit.
    // A plain number may be assigned to a length but not subtracted from one. An exponent must
    // lead to whole powers of the base units: Length to 0.5 would need half a length. The extreme
    // exponents must neither pass as 0, which would give "Nothing", nor overflow.
    const struct {
        QarIZebTerm_var call;
        const char* error;
    } cases[] = {
        {Binary("+", Length(), Angle()), "The units can't be combined: Length + Angle."},
        {Binary("-", Length(), Number()),
         "The units can't be combined: Length - plain number. A number needs its unit, as in 5mm."},
        {Binary("<", Length(), Angle()), "The units can't be combined: Length  <  Angle."},
        {Binary("==", Length(), Unknown()), "unknown"},
        {Binary("=", target("Length"), Angle()), "The units don't fit: Angle and Length."},
        {Binary("=", target("Length"), Number()), "unknown"},
        {Binary("**", Length(), Number(0.5)), "The units don't fit: Length and plain number."},
        {Binary("**", Length(), Number(2.5)), "The units don't fit: Length and plain number."},
        {Binary("**", Length(), Number(1e-300)), "The units don't fit: Length and plain number."},
        {Binary("**", Length(), Number(1e300)), "The units don't fit: Length and plain number."},
        {Binary("**", Number(), Length()), "The units don't fit: Length and plain number."},
    };
    for (const auto& [call, error] : cases) EXPECT_EQ(Check(call), error) << call->Show().CastToCharPtr();
}
