#include "QarZebStepRow.h"

#include "QarZebEvalContextSimple.h"
#include "QarZebTreeWalk.h"
#include "QarZebWatch.h"

QarZebStepRow::QarZebStepRow(QarZebFctExpr& root) : changes_(QarZebExpr::Changes())
{
    const auto evaluatesOperands = [](const QarZebFctExpr& node) { return node.EvaluatesOperands(); };
    for (QarZebTreeWalk walk(root, evaluatesOperands); QarZebTerm* term = walk.Next();)
        if (!term->AsVariable()) steps_.push_back(StepOf(*term)); // variables have values
}

bool QarZebStepRow::IsCurrent() const { return changes_ == QarZebExpr::Changes(); }

QarZebStepRow::Step QarZebStepRow::StepOf(QarZebTerm& term)
{
    Step step{&term};
    const QarZebFctExpr* call = term.AsCall();
    if (!call || call->IsSpread() || call->HasOpenUnits() || !call->Prototype()) return step;
    const QarIZebEvaluator_var held = call->Prototype()->Evaluator();
    const auto* evaluator = QarCast<QarZebEvaluator>(held);
    const QarZebPlainOperation operation = evaluator ? evaluator->PlainOperation() : nullptr;
    if (!operation) return step;

    const auto& operands = *call->SubExpressions();
    if (operands.Size() < 1 || operands.Size() > 2) return step;
    const auto valueOf = [](const QarIZebTerm_var& operand) { return operand->OutVar()->Node().AsVariable(); };
    step.first = valueOf(operands[1]);
    step.second = valueOf(operands[operands.Size()]);
    step.result = &call->ResultVariable();
    step.resultKind = QarZebInst::KindOf(call->ValueType());
    step.operation = operation;
    return step;
}

bool QarZebStepRow::Step::RunPlainly() const
{
    if (!operation) return false;
    const QarZebInst* a = first->CurrentParameter()->PlainValue();
    const QarZebInst* b = second->CurrentParameter()->PlainValue();
    QarZebInst* place = result->CurrentParameter()->PlaceForNumber();
    return a && b && place && place->GetKind() == resultKind && operation(*a, *b, *place);
}

void QarZebStepRow::Run(const QarZebEvalContext* context)
{
    struct Running {
        explicit Running(int& count) : count(count) { ++count; }
        ~Running() { --count; }
        int& count;
    };
    const Running running(running_);

    const Step* lastPlain = nullptr;
    bool isWatched = QarZebIsWatched();
    for (const Step& step : steps_) {
        lastPlain = !isWatched && step.RunPlainly() ? &step : nullptr;
        if (lastPlain) continue;
        step.term->EvalItself(context);
        isWatched = QarZebIsWatched(); // a function may have begun or ended it
    }
    // Between plain steps nobody could ask the context how far the evaluation is.
    if (!lastPlain || !context) return;
    context->SetLineno(lastPlain->term->GetLineno());
    static_cast<const QarZebEvalContextSimple*>(context)->SetOutputFvar(nullptr);
}
