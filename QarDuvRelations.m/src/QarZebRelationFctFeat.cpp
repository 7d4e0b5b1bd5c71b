#include "QarZebRelationFctFeat.h"

#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebFvar.h"
#include "QarZebMethodFactory.h"
#include "QarZebRunningText.h"
#include "QarZebValuateParameter.h"

QAR_EXTENSION(QarZebRelationFctFeat, "RelationExpFct");

QarUnicodeString QarZebRelationFctFeat::Show() const
{
    auto* self = const_cast<QarZebRelationFctFeat*>(this);
    return self->Body(QarZeb::True, self->Root());
}

QarIZebSignature_var QarZebRelationFctFeat::Signature()
{
    const QarIZebSignature_var own = QarZebRelationFeat::Signature();
    if (!own) return NULL_var;
    const QarIZebSignature_var whole = QarZebMethodFactory::myFactory_.CreateExpressionSignature(Name());
    whole->SetPrototype(own->Prototype());
    if (const QarIZebParm_var output = Output())
        whole->AddArgument(
            QarZebExprFactory::ExprFactory->CreateArg(output->Type(), output->RelativeName(Root()), QarIZebArg::Out));
    whole->SetReturnedArg(own->ReturnedArg());
    return whole;
}

static QarIZebParm_var NewResultFor(const QarIZebParm_var& output)
{
    return QarZebExprFactory::ExprFactory->CreateParm(output->Type(), "", QarZebFvar::Plain);
}
static bool HoldsAtom(const QarIZebParm_var& output)
{
    return QarZebExprServices::IsKind(output->Type(), QarZebContext::AtomType);
}

// Unlike other relations, a formula keeps the features that its evaluation makes, to use them again the next time.
void QarZebRelationFctFeat::EvaluateInternal()
{
    const QarIZebParm_var output = Output();
    if (!output) return;
    // An evaluation that fails may leave a number in its result. As long as the output has no value, that is another
    // parameter, so that nobody hears of such a number.
    const QarIZebParm_var result = output->IsSet() || !HoldsAtom(output) ? output : NewResultFor(output);
    if (Run(ArgumentParameters(), result)) {
        if (result != output && result->IsSet()) Give({output}, result->Value());
        QarZebRelation::Evaluate();
    } else {
        EndInFailure();
    }
}

void QarZebRelationFctFeat::EndInFailure()
{
    QarZebRelationFeat::EndInFailure();
    const QarZebRunningText running(*this, QarZebRunningText::Event);
    if (const QarIZebParm_var output = Output()) QarZebEndInFailure(output);
}

bool QarZebRelationFctFeat::Try()
{
    const QarIZebParm_var output = Output();
    const QarIZebParm_var result = output && HoldsAtom(output) ? NewResultFor(output) : QarIZebParm_var();
    if (!Run(ArgumentParameters(), result)) return false;
    const bool isTaken = !result || !result->IsSet() || !QarZebValuateParameter(output, result->Value(), 1).IsError();
    if (!isTaken) Give({output}, result->Value()); // which tells why
    return isTaken;
}
