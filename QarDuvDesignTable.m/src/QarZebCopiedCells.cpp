/*
 * Finds the common quantity behind an argument that is built from CellAsReal results. The exported
 * function fetches the argument's term and hands it to CopiedCells, which descends through calls
 * that keep their unit until it reaches CellAsReal, and takes the quantity of that cell's column.
 * For a local variable it looks instead at the values that the source text assigns to it. The
 * parts must agree on one quantity, or the result is null.
 */
#include "QarZebCopiedCells.h"

#include "QarZebFctExpr.h"
#include "QarZebSheetColumns.h"
#include "QarZebSourceText.h"
#include "QarZebTreeWalk.h"

#include <vector>

namespace
{
class CopiedCells
{
  public:
    CopiedCells(QarZebTerm& value, const QarZebSheetCall& call)
        : value_(value), variable_(value.AsVariable()), call_(call)
    {
    }
    // What all of them measure. Null for different quantities, and when anything else is there, too.
    QarIZebMagnitude_var Quantity() const { return variable_ ? CommonOf(AssignedToVariable()) : QuantityOf(value_); }

  private:
    using Terms = std::vector<QarZebTerm*>;

    // Searches the whole text for "=" calls with the variable on the left, and collects their
    // right sides. The list stays empty when there is no text, and CommonOf then gives null.
    Terms AssignedToVariable() const
    {
        Terms values;
        const QarIZebTerm_var text = variable_->IsLocalReal() ? QarZebWholeText(call_.context) : QarIZebTerm_var();
        if (!text) return values;
        for (QarZebTreeWalk walk(text->Node()); QarZebTerm* term = walk.Next();) {
            const QarZebFctExpr* node = term->AsCall();
            const bool isAssigned = node && node->Name() == "=" && node->Operand(0).AsVariable() == variable_;
            if (isAssigned) values.push_back(&node->Operand(1));
        }
        return values;
    }

    // A sum begins with 0, and goes on from the variable itself.
    bool IsNeutral(QarZebTerm& value) const
    {
        const QarZebFvar* leaf = value.AsVariable();
        return leaf && (leaf == variable_ || (leaf->IsConst() && !leaf->Unit() && leaf->Value()->AsReal() == 0));
    }

    // Neutral values are skipped, not compared. For a variable set to 0 and then to itself plus a
    // cell in metres, only the cell counts. If nothing but neutral values is found, the result is
    // null.
    QarIZebMagnitude_var CommonOf(const Terms& values) const
    {
        QarIZebMagnitude_var common;
        for (QarZebTerm* value : values) {
            if (IsNeutral(*value)) continue;
            const QarIZebMagnitude_var quantity = QuantityOf(*value);
            if (!quantity || (common && !(common == quantity))) return NULL_var;
            common = quantity;
        }
        return common;
    }

    QarIZebMagnitude_var QuantityOf(QarZebTerm& value) const
    {
        const QarZebFctExpr* node = value.AsCall();
        const bool isCell = node && node->Name() == "CellAsReal";
        if (!isCell && !(node && node->KeepsUnit())) return NULL_var;
        Terms operands;
        QarListValQarBaseUnknown_var arguments;
        for (int i = 0; i < node->SubExpressions()->Size(); ++i) {
            operands.push_back(&node->Operand(i));
            arguments.Append(operands.back()->Result());
        }
        if (!isCell) return CommonOf(operands);
        // The third argument of CellAsReal, as its operand evaluates now, selects the column.
        const QarZebSheetCall cell{"CellAsReal", &arguments, call_.result, call_.context};
        const QarZebSheetValues* column = cell.CellsIn(QarZebArguments(&arguments).Integer(3));
        return column ? column->quantity : QarIZebMagnitude_var();
    }

    QarZebTerm& value_;
    QarZebFvar* const variable_; // the same; null when it is computed in place
    const QarZebSheetCall& call_;
};
} // namespace

QarIZebMagnitude_var QarZebQuantityOfCopiedCells(const QarZebSheetCall& call, int position)
{
    const QarIZebTerm_var value = QarZebOperandWith(QarZebArguments(call.arguments).Parameter(position), call.context);
    const bool isNumber = value && value->Node().ValueType()->IsaReal();
    return isNumber ? CopiedCells(value->Node(), call).Quantity() : QarIZebMagnitude_var();
}
