/*
 * Evaluates the connectives, conditions and loops of the language, writes such terms back as text,
 * and reads or writes attributes by name. Most evaluation functions wrap the node of their
 * evaluator in Operands, then evaluate subterms and read their parameters by a zero-based index.
 * _and_ and _or_ only read their operands, whereas the if forms, _do_ and the loops evaluate
 * theirs here, so that they decide what runs and how often. Connectives return one of two shared
 * truth values, statements a null one. A missing value or a failed condition leaves a statement as
 * a thrown error.
 */
#include "QarZebStdEval.h"

#include "QarDuvEvaluationError.h"
#include "QarEnvironment.h"
#include "QarIAlias.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIMuiPartModelEventManagement.h"
#include "QarISpecObject.h"
#include "QarIValue.h"
#include "QarIZebRelation.h"
#include "QarIZebType.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarUserStop.h"
#include "QarZebContext.h"
#include "QarZebDebugInfoExt.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebMaySet.h"
#include "QarZebOpenStep.h"
#include "QarZebParmServices.h"
#include "QarZebRaiseExc.h"
#include "QarZebSourceText.h"
#include "QarZebUsrFactory.h"
#include "QarZebValueServices.h"

namespace
{
// The values of the connectives. Parameters copy them, so two are enough.
QarIZebInst_var Bind(bool value)
{
    // Both are made on the first call, so the factory must exist by then. Nobody may change a
    // returned value, since it is the same instance for every caller.
    static const QarIZebInst_var no = QarZebUsrFactory::Current()->Bind(QarZeb::False),
                                 yes = QarZebUsrFactory::Current()->Bind(QarZeb::True);
    return value ? yes : no;
}

// The value of an operand. Throws when there is none, since the statement can't go on.
QarIZebInst_var ValueOf(const QarIZebParm_var& parameter, const QarZebEvalContext* context)
{
    // An unset operand goes to Generate before the error is thrown, and the answer decides whether
    // the error is marked as reported.
    if (parameter->IsSet()) return parameter->Value();
    QarListValQarBaseUnknown_var operand = {parameter};
    const bool isReported = QarDuvEvalUnsetError::Generate(&operand, context, "");
    auto* error = new QarZebUnsetParameter;
    error->Setup(QarGetNlsString("QarParamKernel", "UnsetParameter", {QarZebNameOf(parameter, context)}), 0);
    if (isReported) error->SetReported();
    QarError::Throw(error);
}

// What `read` gives for the value of the parameter. Most often that is a number, which needs no handle.
template <class Read>
auto Get(const QarIZebParm_var& parameter, const QarZebEvalContext* context, const Read& read)
{
    // `read` must accept both a QarZebInst and what the handle of ValueOf points to, so callers
    // pass a generic lambda. That handle lives no longer than this statement, so `read` should
    // return a plain value and no pointer into the instance. An unset parameter ends in the error
    // of ValueOf.
    const QarZebInst* plain = parameter->PlainValue();
    return plain && plain->IsNumber() ? read(*plain) : read(*ValueOf(parameter, context));
}

// The operands of the "and", "if", "for" or the like that is being evaluated. None without evaluator.
class Operands
{
  public:
    // The cast isn't checked: the context has to be null or a QarZebEvalContextSimple.
    Operands(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context)
        : context_(static_cast<const QarZebEvalContextSimple*>(context))
    {
        // When the cast gives null, the object converts to false. Callers must test that first,
        // since the other methods use node_ without a check.
        if (const auto* own = QarCast<QarZebEvaluator>(evaluator)) node_ = &own->Node();
    }
    explicit operator bool() const { return node_ != nullptr; }

    void Evaluate(int i) const
    {
        node_->EvalSubTerm(i, context_);
        // Set again after the subterm, so that what follows counts for the line of this statement
        // and not for one nested in it.
        if (context_) context_->SetLineno(node_->GetLineno());
    }
    // Tells whether an optional operand was written. With a condition and one branch the size is
    // 2, so Has(2) is false; an else branch makes it 3 and Has(2) true.
    bool Has(int i) const { return i < node_->SubExpressions()->Size(); }
    QarIZebParm_var Parameter(int i) const { return node_->Parameter(i); }
    // The condition that an operand holds now.
    bool IsTrue(int i) const
    {
        return Get(Parameter(i), context_, [](const auto& condition) { return condition.AsBoolean() != 0; });
    }
    // The same for a statement, which can't go on with what a failed calculation has left.
    bool Holds(int i) const
    {
        // The context counts operands from one and this class from zero, so the condition at index
        // 0 is asked for as operand 1. The error is marked as reported before it is thrown.
        if (context_ && context_->HasOperandFailed(i + 1)) {
            auto* error = new QarZebAssertFailed;
            error->SetReported();
            QarError::Throw(error);
        }
        return IsTrue(i);
    }

  private:
    QarZebTerm* node_ = nullptr; // held by its evaluator
    const QarZebEvalContextSimple* context_;
};
} // namespace

// Connectives and conditions

QarIZebInst_var _and_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context)
{
    const Operands operands(evaluator, context);
    if (!operands) return NULL_var;
    // The second operand is read only if the first is true. False with an unset second operand
    // therefore gives false, while true with an unset one throws.
    return Bind(operands.IsTrue(0) && operands.IsTrue(1));
}

QarIZebInst_var _or_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context)
{
    const Operands operands(evaluator, context);
    if (!operands) return NULL_var;
    // The second operand is read only if the first is false, so true with an unset second operand
    // still gives true.
    return Bind(operands.IsTrue(0) || operands.IsTrue(1));
}

// Works as an implication. Both operands are evaluated even if the condition is false, but then
// the result is true without reading the second. If the condition is true, the result is the truth
// of the second operand.
QarIZebInst_var _if_then_d_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context)
{
    const Operands operands(evaluator, context);
    if (!operands) return NULL_var;
    operands.Evaluate(0);
    operands.Evaluate(1);
    return Bind(!operands.IsTrue(0) || operands.IsTrue(1));
}

QarIZebInst_var _if_then_else_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context)
{
    const Operands operands(evaluator, context);
    if (!operands) return NULL_var;
    operands.Evaluate(0);
    // Holds, not IsTrue: a condition whose calculation failed throws here, before either branch
    // can run. If it is false and there is no third operand, nothing more happens.
    if (operands.Holds(0))
        operands.Evaluate(1);
    else if (operands.Has(2))
        operands.Evaluate(2);
    return NULL_var;
}

QarIZebInst_var _do_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context)
{
    const Operands operands(evaluator, context);
    if (operands) operands.Evaluate(0);
    return NULL_var;
}

QarIZebInst_var _fexec_(const QarIZebEvaluator_var&, const QarZebEvalContext*) { return NULL_var; }

// Loops

namespace
{
// A running loop, as QarZebExprServices counts them. It lets the display follow now and then.
class Loop
{
  public:
    // The level rises here and falls in the destructor, which also runs when a pass throws, so the
    // count stays balanced. A copy would lower it twice, which is why copying is deleted.
    explicit Loop(const QarZebEvalContext* context) : context_(context) { QarZebExprServices::IncreaseLoopLevel(); }
    Loop(const Loop&) = delete;
    Loop& operator=(const Loop&) = delete;
    ~Loop() { QarZebExprServices::DecreaseLoopLevel(); }

    // After each pass.
    void CommitModelEventsIfDue()
    {
        constexpr unsigned interval = 2000;
        // The environment is read once per process, so a later change of the variable has no
        // effect.
        static const bool isWanted = !QarGetEnv("JuxNoVisuEventsCommit");
        if (!context_ || !isWanted) return;
        const int now = QarClock();
        // The unsigned difference stays right when the clock wraps from the largest to the
        // smallest int. With committed_ at 2147483000 and now at -2147483296 it is 1000, which is
        // within the interval, so nothing is committed yet.
        if (static_cast<unsigned>(now) - static_cast<unsigned>(committed_) <= interval) return;
        // Set before the part is looked up, so a relation without one also waits a full interval
        // until the next lookup.
        committed_ = now;
        const QarISpecObject_var relation = context_->Relation();
        const QarIMuiPartModelEventManagement_var part = QarZebParmServices::GetRootFather(relation);
        if (part) part->CommitEvents();
    }

  private:
    const QarZebEvalContext* context_;
    int committed_ = QarClock();
};

// Evaluates the operand as a step of its own for the debugger.
void EvalStep(const Operands& operands, int i, const char* title, int iteration)
{
    // Checked before every step, so a stop by the user takes effect between steps even in a loop
    // whose condition stays true.
    QarUserStop::Obey();
    // The text is passed as a callable, which leaves it to QarZebOpenStep when to build it. The
    // step stays open until the operand has been evaluated or has thrown.
    const QarZebOpenStep step([&]() -> QarBaseUnknown_var {
        const QarUnicodeString text = QarGetNlsString("QarZebDebugInfo", title) + QarNumberText(iteration) + "\n";
        return QarMake<QarZebDebugInfoExt>(text, 1, QarZebExecutionManager::StepLevel2);
    });
    operands.Evaluate(i);
}

QarIList_var ListIn(const QarIZebParm_var& parameter, const QarZebEvalContext* context)
{
    const QarIZebInst_var value = ValueOf(parameter, context);
    // A set value that holds no object, or one that isn't a list, falls through to the error,
    // which names the type found and the list type expected.
    if (const QarIList_var list = value->AsObject()) return list;
    auto* error = new QarZebAssertFailed;
    error->Setup(QarDuvEvaluationError::BadTypeText(value->Type(), QarParmDictionary::ListType), 0);
    QarError::Throw(error);
}

void RaiseBadItem(int position, const QarBaseUnknown_var& item, const QarIZebType_var& type,
                  const QarZebEvalContext* context)
{
    const QarUnicodeString text =
        QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "BadAssignementInLoop",
                        {QarNumberText(position), QarZebValueServices::MainType(item)->Name(), type->Name()});
    QarDuvEvaluationError(context, text).Throw();
}
} // namespace

// Operand 0 is the loop variable, 1 the list and 2 the body. The first two are evaluated once, the
// body once for each item that the type of the variable accepts.
QarIZebInst_var _for_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context)
{
    const Operands operands(evaluator, context);
    if (!operands) return NULL_var;
    operands.Evaluate(0);
    operands.Evaluate(1);
    const QarIZebParm_var variable = operands.Parameter(0);
    if (!variable) QarZebRaiseExc::RaiseAssertFailed();
    // Asked before the list is read, so a variable that may not be set ends the statement without
    // a pass and without an error about the list.
    if (!QarZebMaySet(variable, context)) return NULL_var;
    const QarIList_var list = ListIn(operands.Parameter(1), context);
    const QarIZebType_var type = QarZebExprServices::DeclaredType(variable);

    // Taken once, so the number of passes is fixed: with 3 items at the start, i runs from 1 to 3
    // even if the body appends a fourth. Positions count from one.
    const int size = list->GetSize();
    Loop loop(context);
    for (int i = 1; i <= size; ++i) {
        QarZebExprServices::SetCurrentLoopIteration(i);
        const QarBaseUnknown_var item = QarTake(list->GetItem(i));
        if (!item) continue; // the body may have shortened the list
        if (QarZebValueServices::IsSupporting(type, item, 1)) {
            // An item that is itself a parameter hands on its value; any other item is set as an
            // object.
            if (const QarIZebParm_var parameter = item)
                variable->Valuate(parameter->Value());
            else
                variable->ValuateObject(item);
            EvalStep(operands, 2, "ExprIteration", i);
        } else if (context) {
            // Raised only with a context. Without one, an item of the wrong type is passed over
            // and the loop goes on.
            RaiseBadItem(i, item, type, context);
        }
        loop.CommitModelEventsIfDue();
    }
    return NULL_var;
}

// Operand 0 is the counter, 1 the condition and 2 the body. The counter is evaluated once, before
// the loop, and needs a value by then, because count() throws when it is unset. The condition is
// evaluated before each pass, so the body may not run at all.
QarIZebInst_var _forwhile_(const QarIZebEvaluator_var& evaluator, const QarZebEvalContext* context)
{
    const Operands operands(evaluator, context);
    if (!operands) return NULL_var;
    operands.Evaluate(0);
    const QarIZebParm_var counter = operands.Parameter(0);
    if (!counter) QarZebRaiseExc::RaiseAssertFailed();
    if (!QarZebMaySet(counter, context)) return NULL_var;

    const auto count = [&] { return Get(counter, context, [](const auto& number) { return number.AsReal(); }); };
    Loop loop(context);
    // The commit stands in the loop header, so `continue` reaches it too, also after the check
    // that ends the loop.
    for (bool goesOn = true; goesOn; loop.CommitModelEventsIfDue()) {
        const double n = count();
        const int iteration = QarZebInst::IntegerOf(n);
        QarZebExprServices::SetCurrentLoopIteration(iteration);
        EvalStep(operands, 1, "ExprCondition", iteration);
        // A failed condition throws here; otherwise the loop could go on with a value left from
        // before.
        goesOn = operands.Holds(1);
        if (!goesOn) continue;
        EvalStep(operands, 2, "ExprIteration", iteration);
        // The counter moves by itself only if neither condition nor body changed it. Starting at
        // 1, an untouched counter becomes 2; if the body sets it to 5, the next pass runs with 5.
        // Setting it to the value it already has counts as untouched.
        const bool isUntouched = count() == n;
        if (isUntouched) QarZebExprServices::Valuate(*counter, QarZebInst::Kind::Integer, n + 1);
    }
    return NULL_var;
}

// Texts

namespace
{
void Write(const QarIZebTerm_var& operand, QarZebStream& stream)
{
    operand->Gen(stream, NULL_var);
    stream << myendl;
}

void WriteIndented(const QarIZebTerm_var& operand, QarZebStream& stream)
{
    // The margin is relative, so nested forms add up: a statement inside two of them stands 4
    // further in. Each increase needs its matching decrease.
    stream.AddMargin(2);
    Write(operand, stream);
    stream.AddMargin(-2);
}

// Goes through however many operands there are, so the same code serves forms with and without an
// else branch. A null term writes nothing.
QarZebStream& WriteForm(const char* heading, const QarIZebTerm_var& term, QarZebStream& stream)
{
    if (!term) return stream;
    stream << heading << myendl;
    for (const QarIZebTerm_var operand : *term->SubExpressions()) WriteIndented(operand, stream);
    return stream;
}

// Needs three operands. With `i`, `i < 3` and " while " between them, the first line reads "for i
// while i < 3", and the body follows on its own line, indented by 2.
QarZebStream& WriteLoop(const char* between, const QarIZebTerm_var& term, QarZebStream& stream)
{
    if (!term) return stream;
    stream << "for ";
    term->GetSubExpr(0)->Gen(stream, NULL_var);
    stream << between;
    Write(term->GetSubExpr(1), stream);
    WriteIndented(term->GetSubExpr(2), stream);
    return stream;
}
} // namespace

QarZebStream& _show_block_(const QarIZebSignature_var&, const QarIZebTerm_var& term, QarZebStream& stream)
{
    if (!term) return stream;
    const QarListValQarBaseUnknown_var& statements = *term->SubExpressions();
    // A single statement is written without braces and an empty block writes nothing. The margin
    // is raised and lowered under the same flag, so it ends where it began.
    const bool hasBraces = statements.Size() > 1;
    if (hasBraces) {
        stream << "{" << myendl;
        stream.AddMargin(2);
    }
    for (const QarIZebTerm_var statement : statements) Write(statement, stream);
    if (hasBraces) {
        stream.AddMargin(-2);
        stream << "}" << myendl;
    }
    return stream;
}

// Written out instead of using WriteForm, because "then" has to stand between the two operands.
QarZebStream& _show_if_then_d_(const QarIZebSignature_var&, const QarIZebTerm_var& term, QarZebStream& stream)
{
    if (!term) return stream;
    stream << "if" << myendl;
    WriteIndented(term->GetSubExpr(0), stream);
    stream << "then" << myendl;
    WriteIndented(term->GetSubExpr(1), stream);
    return stream;
}

QarZebStream& _show_if_then_(const QarIZebSignature_var&, const QarIZebTerm_var& term, QarZebStream& stream)
{
    return WriteForm("if", term, stream);
}

QarZebStream& _show_ifthenelse_(const QarIZebSignature_var&, const QarIZebTerm_var& term, QarZebStream& stream)
{
    return WriteForm("if", term, stream);
}

QarZebStream& _show_elseif_(const QarIZebSignature_var&, const QarIZebTerm_var& term, QarZebStream& stream)
{
    return WriteForm("else if", term, stream);
}

QarZebStream& _show_elseifelse_(const QarIZebSignature_var&, const QarIZebTerm_var& term, QarZebStream& stream)
{
    return WriteForm("else if", term, stream);
}

QarZebStream& _show_else_(const QarIZebSignature_var&, const QarIZebTerm_var& term, QarZebStream& stream)
{
    return WriteForm("else", term, stream);
}

QarZebStream& _show_for_(const QarIZebSignature_var&, const QarIZebTerm_var& term, QarZebStream& stream)
{
    return WriteLoop(" in ", term, stream);
}

QarZebStream& _show_forwhile_(const QarIZebSignature_var&, const QarIZebTerm_var& term, QarZebStream& stream)
{
    return WriteLoop(" while ", term, stream);
}

// Attributes

namespace
{
// The instance that has the attributes which a text reads from the parameter: the object that it holds, or else the
// parameter itself. Null where the object is missing.
QarIInstance_var InstanceIn(const QarIZebParm_var& parameter)
{
    if (!parameter) return NULL_var;
    const QarIZebType_var type = parameter->Type(), valuePointer = QarZebExprServices::ValuePointerType;
    // ValuePointerType can be null, so it is tested first. A parameter of that type serves as its
    // own instance, but only while it is set.
    if (valuePointer && type->IsaKindOf(valuePointer)) return parameter->IsSet() ? parameter : QarIZebParm_var();
    const QarIInstance_var object = QarZebExprServices::ObjectIn(parameter);
    // An empty reference has to give null, so that the caller reports the missing object instead
    // of looking for the attribute on the parameter. A number holds no object either but is no
    // reference, so its parameter is used.
    const bool isReference =
        type->IsaKindOf(QarParmDictionary::FeatureType) || type == QarZebContext::UndefinedType; // NULL
    return object || isReference ? object : QarIInstance_var(parameter);
}
} // namespace

// The first argument holds the object and the second the value. The context gives the attribute's
// name and the direction: a write takes the value from the second argument, a read puts it there.
void _zebattrval_(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const bool isCalled = context && arguments && arguments->Size() >= 2;
    const QarIZebParm_var object = isCalled ? (*arguments)[1] : QarBaseUnknown_var(),
                          value = isCalled ? (*arguments)[2] : QarBaseUnknown_var();
    // A null context, a missing list, fewer than two arguments and a null second argument all
    // leave `value` null, so this one check covers them. The code below uses the context without
    // testing it again.
    if (!value) QarZebRaiseExc::RaiseAssertFailed();

    QarUnicodeString name;
    QarZebEvalContext::AttributeAccess access;
    context->GetAttrInfo(name, access);
    const QarIInstance_var instance = InstanceIn(object);
    if (!instance) return QarDuvEvaluationError::RaiseAttributeOfNullObject(name, access, context);
    if (access == QarZebEvalContext::AttributeWrite) {
        // If the attribute may not be set, the function returns here without trying, and raises no
        // error of its own.
        if (!QarZebMaySetAttribute(QarZebValueServices::FindAttributeValue(instance, name, 0), context)) return;
        if (SUCCEEDED(instance->SetValue(name, value))) return;
        // The message names the object by its alias, or by the name of the parameter when the
        // alias is empty.
        const QarUnicodeString alias = QarAliasOf(instance);
        return QarDuvEvaluationError::RaiseRefusedAttribute(name, instance,
                                                            alias.GetLengthInChar() ? alias : object->Name(), context);
    }
    const QarIValue_var found = QarTake(instance->GetValue(name));
    // Unset when the attribute has no value, so that the result of an earlier evaluation doesn't
    // remain.
    if (!found)
        value->Unset();
    else if (const QarIZebParm_var parameter = found)
        value->Valuate(parameter->Value());
}
