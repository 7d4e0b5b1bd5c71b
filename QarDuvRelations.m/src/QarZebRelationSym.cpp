/*
 * Computes one output as coefficient times input plus offset, with both numbers stored on the
 * relation's feature. Create writes the numbers first and adds the parameters afterwards. Evaluate
 * and Show read the numbers anew at each call, and reach the parameters through Input and Output,
 * which give null unless there is exactly one on that side.
 */
#include "QarZebRelationSym.h"

#include "QarAssertion.h"
#include "QarIValue.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebSpecKeys.h"
#include "QarZebValuateParameter.h"

QAR_EXTENSION(QarZebRelationSym, "RelationSymetric");

QarIZebRelation_var QarZebRelationSym::Create(const QarUnicodeString& name, const QarUnicodeString& comment,
                                              const QarUnicodeString&, const QarIZebParm_var& input,
                                              const QarIZebParm_var& output, double coefficient, double offset,
                                              const QarIContainer_var& container)
{
    const QarISpecObject_var rel_spec =
        QarISpecObject_var(QarZebContext::RelationSymType)->Instanciate(name, container);
    QAR_ASSERT(rel_spec != NULL_var);
    const QarISpecAttrAccess_var attributes = rel_spec;
    attributes->SetString(QARZEB_SPECKEY_relcomment, comment);
    attributes->SetReal(QARZEB_SPECKEY_rsyma, coefficient);
    attributes->SetReal(QARZEB_SPECKEY_rsymb, offset);

    const QarIZebRelation_var relation = rel_spec;
    QarIParmRestore_var(relation)->Restore();
    relation->Add(input, QarIZebArg::In);
    relation->Add(output, QarIZebArg::Out);
    relation->SetUserAccess(AccessNone);
    // Activation comes last, as Evaluate needs both parameters and the two numbers in place.
    relation->Activate();
    return relation;
}

QarIZebParm_var QarZebRelationSym::Input() const
{
    // These lists count from 1.
    return InParameters()->Size() == 1 ? QarIZebParm_var((*InParameters())[1]) : NULL_var;
}

QarIZebParm_var QarZebRelationSym::Output() const
{
    return OutParameters()->Size() == 1 ? QarIZebParm_var((*OutParameters())[1]) : NULL_var;
}

QarUnicodeString QarZebRelationSym::Show() const
{
    if (!Feature()) return {};
    const double coefficient = Feature()->GetReal(QARZEB_SPECKEY_rsyma);
    const double offset = Feature()->GetReal(QARZEB_SPECKEY_rsymb);
    QarUnicodeString text;
    // A coefficient of 1 is left out and one of -1 shrinks to its sign: with an offset of 0, an
    // input shown as Length reads Length or -Length.
    if (coefficient == -1)
        text = "-";
    else if (coefficient != 1)
        text = QarZebNumbersDisplay::Text(coefficient) + "*";
    text += QarZebExprServices::NameForReader(Input(), QarIZebRelation_var(this)->Root());
    if (offset == 0) return text;
    // The offset adds to the output, so it is shown in the unit of the output's type, or as a bare
    // number when that is no magnitude.
    const QarIZebMagnitude_var quantity = Output() ? Output()->Type() : NULL_var;
    return text + "+" + (quantity ? quantity->Unit()->Show(offset, 0) : QarZebNumbersDisplay::Text(offset));
}

// What came from an earlier input never stays, not even when the output refuses the new value.
QarZeb::Boolean QarZebRelationSym::Evaluate()
{
    const QarIZebParm_var output = Output();
    if (!Input() || !output) return QarZeb::True;
    const UnderWay underWay(*this);
    double input = 0;
    QarIZebInst_var result;
    // With a coefficient of 2 and an offset of 3, an input of 5 gives 13. If the input can't be
    // read as a number, the result stays null and the output is given null.
    if (SUCCEEDED(QarIValue_var(Input())->AsReal(input)))
        result = QarMake<QarZebInst>(input * Feature()->GetReal(QARZEB_SPECKEY_rsyma) +
                                     Feature()->GetReal(QARZEB_SPECKEY_rsymb));
    if (QarZebValuateParameter(output, result, 1).IsError()) Give({output}, NULL_var);
    Give({output}, result);
    return QarZebRelation::Evaluate();
}
