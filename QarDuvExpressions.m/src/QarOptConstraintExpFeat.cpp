/*
 * Presents a parsed comparison as a constraint for an optimiser: its left value, its bound, its
 * comparator and its distance from being met. Each query fetches the tree through Comparison() and
 * reads the operands or the signature beneath its root, so nothing is cached here. A tree without
 * a comparison gives 0, NoConstraint or null, while a failure to get the tree goes on as a silent
 * error.
 */
#include "QarOptConstraintExpFeat.h"

#include "QarDuvError.h"
#include "QarZebTerm.h"

#include <limits>

QAR_EXTENSION(QarOptConstraintExpFeat, "OptimizationConstraintExp");
// Tools that walk trees leave constraints to the optimiser.
QAR_CONDITION(QarOptConstraintExpFeat, QarIZebExpressionTree, [](const QarBaseUnknown_var&) { return 0; });

// A text that was parsed with the names of a document has the tree of a check.
QarZebExpressionFeat::Kind QarOptConstraintExpFeat::GetKind() const
{
    return {&QarZebTermFactory::ParseOptConstraint, &QarIZebRelationFactory::CreateOptConstraint, NULL_var};
}

QarIZebTerm_var QarOptConstraintExpFeat::Comparison()
{
    try {
        const QarIZebTerm_var root = AccessTreeRoot();
        // The comparison is the first operand of the root, not the root itself.
        return root ? root->GetSubExpr(0) : QarIZebTerm_var();
    } catch (const QarError::ThrowSmartPtr&) {
        QarDuvError("Unable to return Distance", NULL_var, QarJUXErrorSeverity::Silent, "", "").Throw();
        return NULL_var;
    }
}

namespace
{
enum Side { Left, Right };

// Null for what compares nothing.
QarIZebParm_var Operand(const QarIZebTerm_var& comparison, Side side)
{
    // Left is 0 and Right is 1, so a node with a single parameter has a left side but no right
    // one.
    if (!comparison || comparison->Node().ParameterCount() <= side) return NULL_var;
    return comparison->Node().Parameter(side);
}

double ValueOf(const QarIZebTerm_var& comparison, Side side)
{
    const QarIZebParm_var operand = Operand(comparison, side);
    if (!operand) return 0;
    const QarIZebInst_var value = operand->Value();
    // An operand without a value gives NaN, to keep it apart from a real 0. Distance() passes the
    // NaN on, since comparisons with it are false.
    return value ? value->AsReal() : std::numeric_limits<double>::quiet_NaN();
}

using Constraint = QarIOptConstraint;

Constraint::ConstraintType TypeOf(const QarIZebTerm_var& comparison)
{
    constexpr struct {
        const char* comparator;
        Constraint::ConstraintType type;
    } types[] = {
        {"==", Constraint::Equal}, {">", Constraint::Greater},      {">=", Constraint::GreaterOrEqual},
        {"<", Constraint::Less},   {"<=", Constraint::LessOrEqual}, {"<>", Constraint::Different},
    };
    const QarIZebSignature_var signature = comparison ? comparison->Signature() : QarIZebSignature_var();
    for (const auto& [comparator, type] : types)
        if (signature && signature->Name() == comparator) return type;
    return Constraint::NoConstraint;
}
} // namespace

double QarOptConstraintExpFeat::LHSValue() { return ValueOf(Comparison(), Left); }
double QarOptConstraintExpFeat::Bound() { return ValueOf(Comparison(), Right); }
QarIOptConstraint::ConstraintType QarOptConstraintExpFeat::GetConstraintType() { return TypeOf(Comparison()); }

double QarOptConstraintExpFeat::Distance()
{
    // Fetched once, so that both values and the comparator come from the same term.
    const QarIZebTerm_var comparison = Comparison();
    const double distance = ValueOf(comparison, Left) - ValueOf(comparison, Right);
    switch (TypeOf(comparison)) {
    case Constraint::Greater:
    // The distance is negative when the value is too small. For x >= 5, x = 3 gives -2, and x = 7
    // gives 0.
    case Constraint::GreaterOrEqual:
        return distance >= 0 ? 0 : distance;
    case Constraint::Less:
    // Here it is positive when the value is too large: for x <= 5, x = 7 gives 2.
    case Constraint::LessOrEqual:
        return distance <= 0 ? 0 : distance;
    default:
        return distance;
    }
}

QarIZebMagnitude_var QarOptConstraintExpFeat::GetMagnitude()
{
    // The type comes from the right operand alone.
    const QarIZebParm_var bound = Operand(Comparison(), Right);
    return bound ? bound->Type() : QarIZebType_var();
}
