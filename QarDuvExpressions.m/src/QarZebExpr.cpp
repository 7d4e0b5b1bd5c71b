/*
 * Gives the nodes that apply a signature their common behaviour. Evaluation and unit check both
 * fetch the evaluator from the signature and hand it the node. A watched evaluation takes a longer
 * path that writes a trace and records what went in and came out. Apart from this, a node collects
 * the variables that occur in it, each one once, and notes whether an operand's unit is known only
 * when it runs.
 */
#include "QarZebExpr.h"

#include "QarIParmDictionary.h"
#include "QarIZebEvalTerm.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebDebugInfoExt.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebLateUnitCheck.h"
#include "QarZebWatch.h"

QarZebExpr::QarZebExpr(const QarIZebSignature_var& signature, const QarIZebType_var& kind)
    : QarZebTerm(kind, signature->Name()), signature_(QarCast<QarZebSignature>(signature))
{
}

void QarZebExpr::SetPrototype(const QarIZebSignature_var& signature)
{
    ResultVariable(); // stays what it was
    signature_ = QarCast<QarZebSignature>(signature);
}

void QarZebExpr::Gen(QarZebStream& stream, const QarIParmPublisher_var& publisher) const
{
    GenExpr(QarZeb::False, stream, publisher);
}

// Each call makes a new list that the node doesn't keep, so deleting it is up to the caller.
QarListValQarBaseUnknown_var* QarZebExpr::Interface() const
{
    auto* parameters = new QarListValQarBaseUnknown_var;
    ListParameters(*parameters);
    return parameters;
}

// Variables

bool QarZebExpr::Knows(const QarIZebFvar_var& variable) const
{
    if (!occurrences_) return false;
    const auto& [variables, identities] = *occurrences_;
    // The set answers once Add has built it; until then the list is searched.
    return identities ? identities->contains(variable->Identity()) : variables.Locate(variable) != 0;
}

// Null, constant and known variables are left out. Up to eight variables the list alone is enough;
// the ninth makes the set, which is filled from the whole list and so includes the newcomer. From
// then on both must grow together, because Knows asks only the set.
void QarZebExpr::Add(const QarIZebFvar_var& variable)
{
    constexpr int fewEnoughToCompare = 8;

    if (!variable || variable->IsConst() || Knows(variable)) return;
    auto& [variables, identities] = Occurring();
    variables.Append(variable);
    if (identities) {
        identities->insert(variable->Identity());
    } else if (variables.Size() > fewEnoughToCompare) {
        identities = std::make_unique<std::unordered_set<const QarBaseUnknown*>>();
        for (const QarBaseUnknown_var& known : variables) identities->insert(known->Identity());
    }
}

void QarZebExpr::AddVars(const QarIZebTerm_var& term) const
{
    for (const QarIZebFvar_var variable : Occurring().variables)
        if (variable->IsOutside()) term->Add(variable);
}

// Evaluation

void QarZebExpr::EvalItself(const QarZebEvalContext* context)
{
    const QarIZebEvalTerm_var evaluator = signature_ ? signature_->NodeEvaluator() : QarIZebEvalTerm_var();
    // A node without a signature or an evaluator is passed over in silence, whereas CheckItself
    // answers no for it.
    if (!evaluator) return;
    if (QarZebIsWatched()) return EvalWatched(*evaluator, context);
    // The cast is unchecked, so a context that gets here must be a QarZebEvalContextSimple. The
    // line is set before the evaluation, for whoever reads the context during it.
    if (context) static_cast<const QarZebEvalContextSimple*>(context)->SetLineno(GetLineno());
    evaluator->Eval(static_cast<QarIZebTerm*>(this), context);
}

// For a trace or a debug session.
void QarZebExpr::EvalWatched(QarIZebEvalTerm& evaluator, const QarZebEvalContext* context)
{
    QarZebStream& out = QarZebOStream::out;
    const bool traced = QarZebExprFactory::IsTracingNodes();
    const auto writeIndented = [&](const char* heading, const auto& write) {
        out << heading << myendl;
        out.AddMargin(2);
        write();
        out.AddMargin(-2);
    };
    if (traced) {
        writeIndented("> solving: ", [&] { out << Show() << myendl; });
        writeIndented("> eval   : ", [&] {
            GenExpr(QarZeb::True, out, NULL_var);
            out << myendl;
        });
    }
    // Lives until the method returns, so RecordDetails still writes into the open step.
    const QarZebOpenStep step([this] { return QarBaseUnknown_var(this); });
    if (context) context->SetLineno(GetLineno());
    evaluator.Eval(this, context);
    if (traced) out << "< " << Content() << myendl;
    RecordDetails();
}

// What went in and what came out, for the reader of the report.
void QarZebExpr::RecordDetails() const
{
    // Asked first, so that no texts are built when nobody wants them.
    if (!QarZebOpenStep::IsWanted() || !QarZebExecutionManager::NeedToRegister(QarZebExecutionManager::StepLevel3))
        return;
    const QarIZebParm_var result = Result();
    // Void results, dictionaries and contents with an unset part give the reader nothing to look
    // at, and neither their inputs nor their values are told.
    if (!result || result->Type() == QarParmDictionary::VoidType ||
        result->Type()->IsaKindOf(QarZebContext::DictionnaryType) || Content().SearchSubString("<unset>") >= 0)
        return;

    const auto escape = QarJuxDebugServices::HTMLEscape;
    if (const QarListValQarBaseUnknown_var& variables = *FormalVars(); variables.Size()) {
        QarUnicodeString inputs;
        // One line of HTML per variable, such as "a = 3<BR>". Names and contents are escaped, the
        // break is not, since it has to stay markup.
        for (const QarIZebFvar_var variable : variables)
            inputs += escape(variable->Show()) + " = " + escape(variable->Content()) + "<BR>";
        QarZebDebugInfoExt::Tell("ExprInput", inputs, QarZebExecutionManager::StepLevel3);
    }
    const auto line = [&](const char* key, const QarUnicodeString& text) {
        return QarGetNlsString("QarZebDebugInfo", key) + escape(text) + "\n";
    };
    QarZebDebugInfoExt::Tell("ExprResult", line("ExprValue", result->Show()) + line("ExprType", result->Type()->Name()),
                             QarZebExecutionManager::StepLevel3);
}

// Units

QarZeb::Boolean QarZebExpr::CheckItself(const QarZebEvalContext* context)
{
    const QarIZebEvalTerm_var evaluator = signature_ ? signature_->NodeEvaluator() : QarIZebEvalTerm_var();
    return evaluator && evaluator->CheckMag(this, context);
}

// Whether only the run tells what the call measures: a quantity of any kind, or what a list or a pointer leads to.
static bool HasUnitOfRun(const QarZebFctExpr& call)
{
    // Dimension and undefined types are always open. A real is open only when it comes from
    // exactly one operand and this is a list or a pointer; with two operands the answer is no.
    const QarIZebType_var& type = call.ValueType();
    if (type == QarParmDictionary::DimensionType || type == QarZebContext::UndefinedType) return true;
    const auto& operands = *call.SubExpressions();
    if (type != QarParmDictionary::RealType || operands.Size() != 1) return false;
    const QarIZebType_var& holder = QarIZebTerm_var(operands[1])->Node().ValueType();
    return holder == QarParmDictionary::ListType || QarZebExprServices::IsPointer(holder);
}

bool QarZebExpr::IsMeasuredByRun(QarZebTerm& value)
{
    const QarZebFctExpr* call = value.AsCall();
    // The second half lets an open unit climb the tree: a call that gives a real and has open
    // units itself is open for the node above it too. A call of another type ends the climb.
    return call && (HasUnitOfRun(*call) || (call->HasOpenUnits() && call->ValueType()->IsaReal()));
}

// Once set, the flag stays, whatever operands follow.
void QarZebExpr::NoteUnitOf(QarZebTerm& operand) { hasOpenUnits_ = hasOpenUnits_ || IsMeasuredByRun(operand); }

bool QarZebExpr::HasFittingUnits(const QarZebEvalContext* context)
{
    // The calls among the operands look for their units before the check, which is run last and
    // within QarZebLateUnitCheck.
    for (const QarIZebTerm_var operand : *SubExpressions())
        if (QarZebFctExpr* call = operand->Node().AsCall()) call->FindUnit();
    return QarZebLateUnitCheck([&] { return CheckItself(context); }, context);
}

void QarZebExpr::SetResult(const QarIZebInst_var& instance)
{
    // Null or void, on either side, leaves the result with the value it had.
    if (!instance || ValueType() == QarParmDictionary::VoidType || instance->Type() == QarParmDictionary::VoidType)
        return;
    if (const QarIZebParm_var result = Result()) result->Valuate(instance);
}
