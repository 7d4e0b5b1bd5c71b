#include "QarZebRelationFctFeat.h"

#include "QarErrorScope.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebMethodFactory.h"
#include "QarZebStopEvaluationError.h"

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

// A failure may leave a number behind. Of that nobody hears while the formula stays without value.
static QarIZebParm_var ResultFor(const QarIZebParm_var& output)
{
    if (output->IsSet() || !QarZebExprServices::IsKind(output->Type(), QarZebContext::AtomType)) return output;
    return QarParmDictionary::GetVolatileFactory()->CreateParm(output->Type(), "");
}

// A refusal is the formula's error.
static void Give(const QarIZebRelation_var& formula, const QarIZebParm_var& output, const QarIZebInst_var& value)
{
    const QarZebEvalContextImpl context(formula, QarZebEvalContext::SourceExpression);
    const QarErrorScope errors(QarErrorScope::HandOn, &context);
    output->Valuate(value);
}

// What it has made is used again the next time.
void QarZebRelationFctFeat::EvaluateInternal()
{
    const QarIZebParm_var output = Output();
    if (!output) return;
    const QarIZebParm_var result = ResultFor(output);
    bool hasValue = false;
    try {
        hasValue = Run(ArgumentParameters(), result);
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        output->Unset();
        throw;
    }
    if (hasValue) {
        if (result != output && result->IsSet()) Give(this, output, result->Value());
        QarZebRelation::Evaluate();
    } else {
        MarkFailed();
        output->Unset();
    }
}
