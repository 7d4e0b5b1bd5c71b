/*
 * Computes the quantity that a text states and fits it to a wanted magnitude. ParseAndEval parses
 * with a context that refuses attributes, methods and functions that do more than compute, then
 * evaluates the term, checks its units and compares its dimension with the one asked for. The
 * result is null when the text doesn't parse or gives no finite real value.
 */
#include "QarDuvErrorManager.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebMajordomeArg.h"
#include "QarZebOnlyComputes.h"
#include "QarZebParseErrors.h"
#include "QarZebTermFactory.h"
#include "QarZebUnitAdvice.h"
#include "QarZebUnitErrors.h"
#include "QarZebUsrFactory.h"

#include <clocale>
#include <cmath>

// The term factory: the quantity that a text gives.

namespace
{
using Context = QarZEBExpressionParseContext;

// Reads the calculation of a quantity in a text value. Such a text may come from anywhere, so calls that have an effect
// are refused.
class QuantityContext : public Context
{
  public:
    using Context::Context;

    QarIZebTerm_var MakeExprAttribute(const QarIZebTerm_var&, const QarUnicodeString& name) override { Refuse(name); }
    QarIZebTerm_var MakeExprMethod(const QarIZebTerm_var&, const QarUnicodeString& name) override { Refuse(name); }
    QarIZebTerm_var MakeExprFunction(const QarUnicodeString& name) override
    {
        // The base class resolves the call first, because the decision needs its signature. A
        // refused call ends the parse before its node is returned.
        const QarIZebTerm_var call = Context::MakeExprFunction(name);
        if (!QarZebOnlyComputes(call->Signature())) Refuse(name);
        return call;
    }

  private:
    [[noreturn]] void Refuse(const QarUnicodeString& name)
    {
        ParseFailed(new QarZebNonExistingVariable(name, Lineno()));
    }
};
} // namespace

QarIZebInst_var QarZebTermFactory::ParseAndEval(const QarUnicodeString& text,
                                                const QarIZebMagnitude_var& magnitude) const
{
    QarUnicodeString pointed = text;
    // Where the locale writes decimals with a comma, 2,5mm is read as 2.5mm. The change is made in
    // a copy.
    if (*std::localeconv()->decimal_point == ',') pointed.ReplaceAll(",", ".");
    const QarErrorScope errors(QarErrorScope::HandOn);
    QarZebMajordomeArg majordome;
    QuantityContext context(*this, majordome);
    QarIZebTerm_var body;
    if (!context.ParseEdit("#ExpEd", pointed, body)) return NULL_var;

    const QarZebEvalContextSimple evaluation(QarZebEvalContext::SourceExpression);
    body->Eval(&evaluation);
    body->CheckMagnitude(&evaluation);
    const QarIZebInst_var value = body->Result()->Value();
    // Null is tested before the type is asked. Infinity and NaN, which floating-point division by
    // zero can give, count as no quantity.
    const bool isQuantity = value && value->Type()->IsaReal() && std::isfinite(value->AsReal());
    // A value alone isn't enough: an error counted by now makes the result null too.
    if (!isQuantity || QarDuvErrorManager::Instance()->ErrorCount("QarJUXError")) return NULL_var;
    if (!magnitude) return value;

    const QarIZebMKSUnit_var measured = QarIZebMKS_var(body->Result())->GetMKS();
    // The measure alone can't tell a plain number, since units may cancel out as in 10mm/2mm. So
    // the text must have no dimension either.
    const bool isPlain = !context.HasDimension() && measured->IsEqual(QarParmDictionary::RealType->MKS());
    // A plain number counts in the unit of the magnitude: 5 becomes 0.005 where that is mm and MKS
    // counts in metres.
    if (isPlain) return QarZebUsrFactory::Current()->Bind(magnitude->Unit()->ConvertToMKS(value->AsReal()));
    // A text with units of its own needs no conversion once the dimensions agree. Any other, such
    // as 5kg for a length, is reported with advice.
    if (measured->IsEqual(magnitude->MKS())) return value;
    const QarUnicodeString advice =
        QarZebUnitAdvice::ForValue(body->Node(), magnitude->MKS(), QarZebUnitAdvice::Counting, &evaluation);
    QarZebAssignMKS(measured->Name(), magnitude->MKS()->Name(), advice).Throw();
    return NULL_var;
}
