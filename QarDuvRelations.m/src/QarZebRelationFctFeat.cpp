#include "QarZebRelationFctFeat.h"

#include "QarZebExprFactory.h"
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

// What it has made is used again the next time.
void QarZebRelationFctFeat::EvaluateInternal()
{
    const QarIZebParm_var output = Output();
    if (!output) return;
    bool hasValue = false;
    try {
        hasValue = Run(ArgumentParameters(), output);
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        output->Unset();
        throw;
    }
    if (hasValue) {
        QarZebRelation::Evaluate();
    } else {
        MarkFailed();
        output->Unset();
    }
}
