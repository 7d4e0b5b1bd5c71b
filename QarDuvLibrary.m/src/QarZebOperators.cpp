/*
 * Holds the table of operators with their bodies, and declares them to the system. Operators on
 * numbers are lambdas that give NaN where no result exists, after which a refusal such as
 * RefusePower reports why. Joining texts, comparing any values and assigning work on the call
 * itself, because they need the operands' terms or the context. QarZebAddOperators declares the
 * rows that name their types, then adds comparisons and assignments for pairs of types, whose rows
 * name none. QarZebAssign also keeps a local variable from holding an old value after a refused
 * one.
 */
#include "QarDuvEvaluationError.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebEvaluatorBase.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebFvar.h"
#include "QarZebMethodFactory.h"
#include "QarZebOperation.h"
#include "QarZebParmBase.h"
#include "QarZebShowArgument.h"
#include "QarZebSignature.h"
#include "QarZebSourceText.h"
#include "QarZebTextOperations.h"
#include "QarZebUsrFactory.h"
#include "QarZebValueServices.h"

#include <cmath>
#include <limits>

namespace
{
// Numbers

constexpr double noNumber = std::numeric_limits<double>::quiet_NaN();

// The difference of reals that count as equal is 0.
constexpr auto AreEqual = QarZebValueServices::AreEqual;
// The table has no function for greater: for reals, a > b is IsLess(b, a), and a >= b is
// IsNotGreater(b, a). Integers are compared exactly instead.
constexpr auto IsLess = QarZebValueServices::IsLess, IsNotGreater = QarZebValueServices::IsNotGreater;

// Why a power doesn't exist: key and English text of the message.
struct PowerError {
    const char *key, *text;
};

// Null when it exists.
const PowerError* PowerErrorOf(double base, double exponent)
{
    static constexpr PowerError
        zeroToNegativeInteger = {"OperatorPowErrorCase1",
                                 "Error in ** operator (base taken to a specified power): the base has to be different "
                                 "from zero if the exponent is a negative integer."},
        negativeToReal = {"OperatorPowErrorCase2", "Error in ** operator (base taken to a specified power): the base "
                                                   "has to be positive if the exponent is a positive real."},
        notPositiveToNegativeReal = {"OperatorPowErrorCase3",
                                     "Error in ** operator (base taken to a specified power): the base has to be "
                                     "positive (excluding 0) if the exponent is a negative real."};
    // A positive base has a power for every exponent, so the cases below deal with zero and
    // negative bases only.
    if (base > 0) return nullptr;
    // With a whole exponent only zero to a negative one fails: 0 ** -2 is an error, while (-2) **
    // 3 is -8 and 0 ** 0 passes.
    if (exponent == std::floor(exponent)) return exponent < 0 && base == 0 ? &zeroToNegativeInteger : nullptr;
    // For a positive fraction, (-8) ** 0.5 is an error but 0 ** 0.5 is 0.
    if (exponent > 0) return base < 0 ? &negativeToReal : nullptr;
    // What is left is a negative fraction with a base of zero or less, such as 0 ** -0.5.
    return &notPositiveToNegativeReal;
}

// Squares and cubes are what formulas are full of, and the library's function takes long.
constexpr auto power = [](double base, double exponent) {
    // NaN carries no reason. It only makes RunOnNumbers call RefusePower, which finds the reason
    // again, so that no message is built for powers that exist.
    if (PowerErrorOf(base, exponent)) return noNumber;
    if (exponent == 2) return base * base;
    if (exponent == 3) return base * base * base;
    if (exponent == 4) return base * base * (base * base);
    return std::pow(base, exponent);
};

bool RefusePower(const QarZebOperationCall& call)
{
    // Without an error here the NaN came from an operand. Returning false then lets it through as
    // the result.
    const PowerError* error = PowerErrorOf(call.Real(1), call.Real(2));
    if (!error) return false;
    const QarUnicodeString text = QarMsgCatalog::BuildMessage(
        QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName, error->key, nullptr, 0, error->text);
    QarDuvEvaluationError::RaiseInContext(text, call.context);
    return true;
}

// The tolerance is so small that tiny divisors still divide: 1 / 1e-50 gives 1e50.
bool CountsAsZero(double x) { return QarZebValueServices::AbsoluteCompare(x, 0, 1e-99) != 0; }

constexpr auto quotient = [](double a, double b) { return CountsAsZero(b) ? noNumber : a / b; };

// An evaluation that goes on after the error gets a huge number of the right sign.
bool RefuseDivision(const QarZebOperationCall& call)
{
    // A NaN with a usable divisor isn't a division by zero, and is no error here.
    if (!CountsAsZero(call.Real(2))) return false;
    constexpr double huge = 1e9;
    // So 5 / 0 gives 1e9, -5 / 0 gives -1e9, and 0 / 0 gives 0.
    const double dividend = call.Real(1);
    if (CountsAsZero(dividend))
        call.result.Valuate(0);
    else
        call.result.Valuate(dividend > 0 ? huge : -huge);
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "DividedBy0", {},
                                          call.context);
    // True keeps RunOnNumbers from writing the NaN over the number given above.
    return true;
}

// Texts

// Takes the value from the first operand if it is a sum itself. Else a long sum would keep all its beginnings.
void ForgetBeginning(const QarZebOperationCall& call)
{
    // In a + b + c, read as (a + b) + c, the first operand is the call that joined a and b. Its
    // text is now part of the longer one and can go. This must come after the joining, which still
    // reads that text.
    const QarIZebTerm_var first = QarZebOperandWith(call.Parameter(1), call.context);
    const QarZebFctExpr* beginning = first ? first->Node().AsCall() : nullptr;
    // Other operands, such as variables and calls of other functions, keep their values, since
    // they may be read again.
    if (beginning && beginning->Name() == "+") first->Result()->Unset();
}

// Whether an operand without value is a local text variable. That counts as an empty text, since texts grow in loops.
bool IsTextToCome(const QarZebOperationCall& call, int i)
{
    const QarIZebTerm_var operand = QarZebOperandWith(call.Parameter(i), call.context);
    const QarZebFvar* variable = operand ? operand->Node().AsVariable() : nullptr;
    // Constants and arguments don't count as local here, so without a value they still leave the
    // sum without one.
    const bool isLocal = variable && !variable->IsConst() && !variable->Argument();
    return isLocal && variable->ValueType()->IsaString();
}

QarIZebInst_var JoinedText(const QarZebOperationCall& call, int i)
{
    const QarIZebInst_var value = call.Value(i);
    // Null remains when the operand has no value and isn't such a variable; the callers then give
    // no text.
    return value || !IsTextToCome(call, i) ? value : QarZebUsrFactory::Current()->Bind(QarUnicodeString());
}

void JoinTexts(const QarZebOperationCall& call)
{
    const QarIZebInst_var first = JoinedText(call, 1), second = JoinedText(call, 2);
    // One operand that stays null is enough to leave the result untouched.
    if (first && second) QarZebGiveText(call.result, first->AsString() + second->AsString(), call.context);
    ForgetBeginning(call);
}

void JoinTextAndReal(const QarZebOperationCall& call)
{
    const QarIZebInst_var text = JoinedText(call, 1);
    // Only the text may count as empty. A number without value gives no result, even next to a
    // text that has one.
    if (text && call.Value(2))
        QarZebGiveText(call.result, text->AsString() + QarZebShowArgument(call.Parameter(2), call.context),
                       call.context);
    ForgetBeginning(call);
}

// Any values

// The source of an assignment. Null after a failed calculation: the target gets no value then.
QarIZebParm_var Source(const QarIZebParm_var& operand, const QarZebEvalContext* context)
{
    // The cast is not checked, so a context that reaches this point has to be a
    // QarZebEvalContextSimple or null. Without a context, no failure can be known and the operand
    // is used as it is.
    const auto* simple = static_cast<const QarZebEvalContextSimple*>(context);
    // The source is operand 2 of an assignment, hence the number.
    return simple && simple->HasOperandFailed(2) ? QarIZebParm_var() : operand;
}

// Operands without value equal each other, and a local text variable without value equals an empty text.
bool AreOperandsEqual(const QarZebOperationCall& call)
{
    const QarIZebInst_var first = call.Value(1), second = call.Value(2);
    if (!first && !second) return true;
    // IsTextToCome is asked first, so that AsString is called only when the other side is a text
    // variable. A missing number therefore never equals a value.
    if (!first) return IsTextToCome(call, 1) && second->AsString() == "";
    if (!second) return IsTextToCome(call, 2) && first->AsString() == "";
    // The comparison answers nonzero for equal values, unlike strcmp.
    return QarZebValueServices::RelativeCompare(first, second) != 0;
}

void Equal(const QarZebOperationCall& call) { call.result.Valuate(QarZeb::Boolean(AreOperandsEqual(call))); }
void Differ(const QarZebOperationCall& call) { call.result.Valuate(QarZeb::Boolean(!AreOperandsEqual(call))); }

// These two stand in for Equal and Differ when all arguments are numbers. A plain operation yields
// a double, so true becomes 1 and false 0.
constexpr auto equalNumbers = [](double a, double b) -> double { return AreEqual(a, b); };
constexpr auto differentNumbers = [](double a, double b) -> double { return !AreEqual(a, b); };

void Assign(const QarZebOperationCall& call) { QarZebAssign(call.Parameter(1), call.Parameter(2), call.context); }

void AssignCast(const QarZebOperationCall& call)
{
    // Unlike QarZebAssign, this neither looks for lost decimals nor clears a local variable after
    // a refusal.
    QarZebExprServices::ValuationSet(call.Parameter(1), Source(call.Parameter(2), call.context), call.context);
}

using Unit = QarZebUnitCheck;

// The table stores the addresses of these types and not their values. That lets constinit fill it
// before any code runs, whether or not the types have been set up by then.
constexpr const QarIZebType_var *real = &QarParmDictionary::RealType, *integer = &QarParmDictionary::IntegerType,
                                *boolean = &QarParmDictionary::BooleanType, *text = &QarParmDictionary::StringType,
                                *nothing = &QarParmDictionary::VoidType;

constexpr bool any = true; // see takesAnyValue

// In order of registration. An integer has no -0.
//
// An operator with a new sign also needs its word in ExpressionScanner.l, its rule in ExpressionGrammar.y, its strength
// in QarZebFctExpr.cpp, and a place among those that QarJuxExpressionEditor.cpp offers.
constinit const QarZebOperation operators[] = {
    {5, "+", {text, text}, text, &JoinTexts},
    {6, "+", {text, real}, text, &JoinTextAndReal},
    {4, "+", {real, real}, real, [](double a, double b) { return AreEqual(a, -b) ? 0.0 : a + b; }, &Unit::Sum},
    {8, "-", {real, real}, real, [](double a, double b) { return AreEqual(a, b) ? 0.0 : a - b; }, &Unit::Sum},
    {10, "-", {real}, real, [](double a) { return -a; }, &Unit::OfAny},
    {12, "*", {real, real}, real, [](double a, double b) { return a * b; }, &Unit::Product},
    {2, "**", {real, real}, real, {power, &RefusePower}, &Unit::Power},
    {13, "/", {real, real}, real, {quotient, &RefuseDivision}, &Unit::Quotient},
    {3, "+", {integer, integer}, integer, [](double a, double b) { return a + b; }, &Unit::Sum},
    {7, "-", {integer, integer}, integer, [](double a, double b) { return a - b; }, &Unit::Sum},
    {9, "-", {integer}, integer, [](double a) { return 0.0 - a; }, &Unit::OfAny},
    {11, "*", {integer, integer}, integer, [](double a, double b) { return a * b + 0.0; }, &Unit::Product},
    {21, "<", {real, real}, boolean, [](double a, double b) { return IsLess(a, b); }, &Unit::Comparison},
    {17, ">", {real, real}, boolean, [](double a, double b) { return IsLess(b, a); }, &Unit::Comparison},
    {23, "<=", {real, real}, boolean, [](double a, double b) { return IsNotGreater(a, b); }, &Unit::Comparison},
    {19, ">=", {real, real}, boolean, [](double a, double b) { return IsNotGreater(b, a); }, &Unit::Comparison},
    {20, "<", {integer, integer}, boolean, [](double a, double b) { return a < b; }, &Unit::Comparison},
    {16, ">", {integer, integer}, boolean, [](double a, double b) { return a > b; }, &Unit::Comparison},
    {22, "<=", {integer, integer}, boolean, [](double a, double b) { return a <= b; }, &Unit::Comparison},
    {18, ">=", {integer, integer}, boolean, [](double a, double b) { return a >= b; }, &Unit::Comparison},
    // For several pairs of types each, which QarZebAddOperators declares.
    {14, "==", {}, boolean, {&Equal, equalNumbers, any}, &Unit::Comparison},
    {15, "<>", {}, boolean, {&Differ, differentNumbers, any}, &Unit::Comparison},
    {0, "=", {}, nothing, {&Assign, [](double, double source) { return source; }, any}, &Unit::Assignment},
    {1, "=", {}, nothing, {&AssignCast, {}, any}, &Unit::Assignment},
};

void Add(const QarIZebSignature_var& signature) { QarZebAddSignature("QarPackageMethodOperators", signature); }

void AddComparisons(const QarIZebType_var& left, const QarIZebType_var& right)
{
    // One signature for equality and one for difference, for operands in just this order.
    for (const QarZeb::Boolean equal : {QarZeb::True, QarZeb::False})
        Add(QarZebMethodFactory::myFactory_.CreateComparison(left, right, equal));
}

void AddAssignment(const QarIZebType_var& target, const QarIZebType_var& source)
{
    Add(QarZebMethodFactory::myFactory_.CreateAffectation(target, source, QarZeb::False));
}
} // namespace

std::span<const QarZebOperation> QarZebOperators() { return operators; }

// What a list holds shows only when the text runs. All else that doesn't fit is refused when the text is read.
static bool LosesDecimals(const QarZebFvar& variable, const QarIZebParm_var& source, const QarZebEvalContext* context)
{
    // Only a real value on its way to an integer variable is looked at. In all other cases the
    // number is 0, which is whole and passes.
    const QarIZebInst_var given = variable.ValueType()->IsaInteger() && source ? source->Value() : QarIZebInst_var();
    const double number = given && given->Type()->IsaReal() ? given->AsReal() : 0;
    // The comparison has the tolerance of reals: 2.5 rounds to 3 and is refused, while a 3 with a
    // tiny rounding error passes.
    if (AreEqual(number, std::round(number))) return false;
    QarDuvEvaluationError::RaiseInContext(
        QarGetNlsString("QarJuxParseErrors", "QarZebBadKindOfArg4", {"Integer", "Real"}) +
            QarGetNlsString("QarZebErrors", "Truncation") + " " +
            QarGetNlsString("QarParamKernel", "DeclareType", {QarZebValueServices::AsWritten(variable.Name()), "Real"}),
        context);
    return true;
}

// A local variable has no value once it has refused one, or the text would go on with the former.
void QarZebAssign(const QarIZebParm_var& target, const QarIZebParm_var& source, const QarZebEvalContext* context)
{
    const QarZebFvar* variable = target ? QarZebOwnVariableWith(target, context) : nullptr;
    // Arguments and variables from outside are excluded, because their former value belongs to
    // others and must survive a refusal.
    const bool isLocal = variable && !variable->Argument() && !variable->IsOutside();
    // The error has been raised by now, and the source is not assigned at all.
    if (isLocal && LosesDecimals(*variable, source, context)) return target->Unset();
    // Valuation returns nothing that is used here. A refusal shows only as a change in this count,
    // so it must be read before the assignment.
    const unsigned refusals = QarZebParmBase::Refusals();
    // Source turns the operand into null after a failed calculation, so that no value left in it
    // from earlier reaches the target.
    QarZebExprServices::Valuation(target, Source(source, context), context);
    if (isLocal && refusals != QarZebParmBase::Refusals()) target->Unset();
}

void QarZebAddOperators()
{
    for (const QarZebOperation& row : operators) {
        const auto [first, second] = std::pair(row.arguments[0].type, row.arguments[1].type);
        // The rows for ==, <> and = name no types. Their signatures come from the pairs declared
        // below the loop.
        if (!first) continue;
        // A sign before a single operand has no left type: for "-" with one real, the left is null
        // and the real stands on the right.
        const QarIZebSignature_var signature = QarZebMethodFactory::myFactory_.CreateOperator(
            row.name, *row.result, second ? *first : QarIZebType_var(), second ? *second : *first);
        QarCast<QarZebSignature>(signature)->SetEvaluator(QarMake<QarZebEvaluatorBase>(row));
        // Operations that have a form for plain numbers are marked as pure. Joining texts has none
        // and stays unmarked.
        if (row.compute.plainly) signature->SetFunctionQuality(PureQuality);
        Add(signature);
    }
    // These references hide the pointers of the same names that the table uses.
    const QarIZebType_var &real = QarParmDictionary::RealType, &boolean = QarParmDictionary::BooleanType,
                          &text = QarParmDictionary::StringType, &enumeration = QarZebContext::EnumType;
    AddComparisons(real, real);
    AddComparisons(text, text);
    // The order of the two types counts, so the pair with the text on the left is declared
    // separately further down.
    AddComparisons(enumeration, text);
    AddComparisons(boolean, boolean);
    AddAssignment(text, text);
    AddAssignment(real, real);
    AddAssignment(boolean, boolean);
    AddAssignment(enumeration, text);
    AddComparisons(text, enumeration);
    AddAssignment(text, enumeration);
}
