/*
 * A node of an expression tree that calls a signature on operands, which are terms themselves.
 * Operands come in through AddSubExpr, which checks their modes; the variables below them are
 * gathered later, when somebody asks. The first Eval runs without a row of steps, and later ones
 * build a row and use it again as long as it is current. Questions about the whole tree and
 * changes of layers go through QarZebTreeWalk. The last part writes the tree back as text and
 * decides where brackets are needed.
 */
#include "QarZebFctExpr.h"

#include "QarAssertion.h"
#include "QarErrorScope.h"
#include "QarIList.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarZebConstantModified.h"
#include "QarZebContext.h"
#include "QarZebExprAttr.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebRaiseExc.h"
#include "QarZebSourceText.h"
#include "QarZebStepRow.h"
#include "QarZebTreeWalk.h"
#include "QarZebUsrFactory.h"
#include "QarZebValueServices.h"
#include "QarZebVariableModes.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>

QarZebFctExpr::QarZebFctExpr(const QarIZebSignature_var& signature, const QarIZebType_var& kind, int spread)
    : QarZebExpr(signature, kind), spread_(spread)
{
    // With spread, the last operand is a list whose items become parameters of their own, as
    // ListParameters shows.
    if (spread) LeaveUnitsOpen();
    if (!kind->IsaKindOf(QarZebContext::ExprType)) QarZebRaiseExc::RaiseInvalidType();
}

// A long sum is as deep as it has terms: operands that are deep down wait until the nodes above them are gone.
QarZebFctExpr::~QarZebFctExpr()
{
    constexpr int deepDown = 100;
    static int depth = 0;
    static auto& waiting = *new std::vector<QarListValQarBaseUnknown_var>; // trees may go after `main`
    // Each nested destructor adds one to depth, so the 101st finds 100 here. It parks its operands
    // and leaves depth alone, since it has not raised it.
    if (depth == deepDown) {
        waiting.push_back(std::move(operands_));
        return;
    }
    ++depth;
    operands_.RemoveAll();
    // Only the outermost destructor empties the waiting lists. Depth stays at 1 meanwhile, so
    // destructors that start from here run at 2 or more and park their own operands in turn
    // instead of starting a second loop.
    while (depth == 1 && !waiting.empty()) {
        // The entry is moved out and popped before it is destroyed at the end of the round,
        // because its destruction may push new entries onto the same vector.
        const QarListValQarBaseUnknown_var last = std::move(waiting.back());
        waiting.pop_back();
    }
    --depth;
}

void QarZebFctExpr::EnterRow()
{
    changes_.EnterRow();
    if (Prototype()) Prototype()->EnterRow();
}

// Operands

QarIZebTerm_var QarZebFctExpr::GetSubExpr(int i) const
{
    if (i < 0 || i >= operands_.Size()) QarZebRaiseExc::RaiseBoundError(0, operands_.Size(), i);
    // Callers count operands from 0, the list counts from 1.
    return operands_[i + 1];
}

void QarZebFctExpr::AddSubExpr(const QarIZebTerm_var& term)
{
    if (!term) return;
    // This has to come before the append: Match takes the present number of operands as the index
    // of the one to come.
    if (!Match(term)) {
        QarZebConstantModified("", "", 0, 0).Throw();
        return;
    }
    const std::size_t place = operands_.Size();
    operands_.Append(term);
    if (place < firstOperands_.size()) firstOperands_[place] = &term->Node();
    NoteUnitOf(term->Node());
    // The list is operand 0 and its first argument is operand 1, so NoteEditedList has all it
    // looks at as soon as the second operand is there.
    if (place == 1 && Prototype()->Has(QarZebTrait::ChangesObject)) NoteEditedList();
    changes_.Note();
}

// Whether a list that takes what the term gives keeps a value, and never a parameter or another object.
static bool GivesValue(QarZebTerm& term)
{
    const QarZebFvar* variable = term.AsVariable();
    const bool isParameter = variable ? !!variable->Argument() : QarCast<QarZebExprAttr>(&term) != nullptr;
    return !isParameter && QarZebInst::KindOf(term.ValueType()) != QarZebInst::Kind::Object;
}

// The method has an item or a position as its first argument.
void QarZebFctExpr::NoteEditedList() const
{
    QarZebFvar* list = Operand(0).AsVariable();
    // The list stays unmarked only if the argument is an item that gives a plain value. A
    // position, a parameter or an object marks it. If operand 0 is not a variable, there is
    // nothing to mark.
    if (list && !(IsItem(1) && GivesValue(Operand(1)))) list->NoteItemsEdited();
}

void QarZebFctExpr::SetPrototype(const QarIZebSignature_var& signature)
{
    QarZebExpr::SetPrototype(signature);
    changes_.Note();
}

// With an ellipse, every operand has the mode of the first declared argument, or In if none is
// declared. Otherwise operand i goes with declared argument i + 1, and a surplus operand raises a
// bound error: with two declared, i = 2 is refused. AddSubExpr meets this error too, by way of
// Match.
QarIZebArg::Mode QarZebFctExpr::OperandMode(int i) const
{
    const int declared = Prototype()->PrototypeSize();
    const bool isEllipse = IsaEllipse();
    if (isEllipse && !declared) return QarIZebArg::In;
    if (!isEllipse && i >= declared) QarZebRaiseExc::RaiseBoundError(0, declared, i);
    return QarIZebArg_var((*Prototype()->Prototype())[isEllipse ? 1 : i + 1])->GetMode();
}

bool QarZebFctExpr::IsItem(int i) const
{
    if (Name() == "List") return true;
    // Operand 1 goes with the second declared argument, hence the 2. It is an item if that
    // argument is declared as ObjectType; a position has another type.
    return i == 1 && Prototype()->Has(QarZebTrait::ChangesObject) &&
           QarIZebArg_var((*Prototype()->Prototype())[2])->Type() == QarZebContext::ObjectType;
}

bool QarZebFctExpr::KeepsUnit() const { return QarZebIsCallOf(*this, {"+", "-", "abs", "min", "max"}); }

bool QarZebFctExpr::GivesWholeNumber() const
{
    // With further operands, round is not taken to give a whole number.
    const bool roundsToWhole = Name() == "round" && operands_.Size() == 1;
    return roundsToWhole || QarZebIsCallOf(*this, {"int", "floor", "ceil", "mod"});
}

// Variables

// Done when somebody asks: in a sum of a thousand parameters, a list for each of its nodes would be long.
void QarZebFctExpr::CollectVariables() const
{
    // The counter is raised before the loop because AddVars calls back into Add, which collects
    // first; it then finds nothing left to do instead of recursing. With 2 operands collected out
    // of 5, the loop asks operands 3 to 5.
    const int known = std::exchange(collected_, operands_.Size());
    for (int i = known + 1; i <= collected_; ++i) QarIZebTerm_var(operands_[i])->AddVars(this);
}

QarListValQarBaseUnknown_var* QarZebFctExpr::FormalVars() const
{
    CollectVariables();
    return QarZebExpr::FormalVars();
}

// Hands the outside variables of the whole tree straight to the target, so the nodes in between
// need no lists of their own.
void QarZebFctExpr::AddVars(const QarIZebTerm_var& target) const
{
    for (QarZebTreeWalk walk(*this); QarZebTerm* term = walk.Next();)
        if (QarZebFvar* variable = term->AsVariable(); variable && variable->IsOutside()) target->Add(variable);
}

void QarZebFctExpr::Add(const QarIZebFvar_var& variable)
{
    // The variables of the operands go in ahead of the one that is added by hand.
    CollectVariables();
    QarZebExpr::Add(variable);
}

QarZeb::Boolean QarZebFctExpr::Match(const QarIZebTerm_var& term) const
{
    // Only an Out argument is particular: it refuses a term whose returned argument is Out as
    // well. A term that returns no argument is accepted.
    if (OperandMode(operands_.Size()) != QarIZebArg::Out) return QarZeb::True;
    const QarIZebArg_var given = term->ReturnedArg();
    return !given || given->GetMode() != QarIZebArg::Out;
}

void QarZebFctExpr::ListParameters(QarListValQarBaseUnknown_var& parameters) const
{
    // With spread and three operands, the first two give one parameter each and the items of the
    // third follow. Null items are left out, so the positions of later parameters can differ from
    // those in the list.
    const int single = spread_ ? operands_.Size() - 1 : operands_.Size();
    for (int i = 0; i < single; ++i) parameters.Append(Operand(i).ResultVariable().CurrentParameter());
    if (!spread_ || !operands_.Size()) return;

    const QarIZebTerm_var last = operands_[operands_.Size()];
    const QarIList_var list = QarZebExprServices::ObjectIn(last->Result());
    for (int i = 1; list && i <= list->GetSize(); ++i) {
        const QarBaseUnknown_var item = QarTake(list->GetItem(i));
        if (!item) continue;
        if (QarIZebParm_var(item))
            parameters.Append(item);
        else
            parameters.Append(QarZebUsrFactory::Current()->CreateObjectReference(item));
    }
}

QarIZebParm_var QarZebFctExpr::Parameter(int i) const
{
    // Without spread, parameter i is the result of operand i and no list is needed. With spread
    // the two indices part at the last operand, so the base class has to find it.
    return spread_ ? QarZebExpr::Parameter(i) : Operand(i).Result();
}

// Questions about the whole tree

QarZeb::Boolean QarZebFctExpr::IsRunnable()
{
    for (QarZebTreeWalk walk(*this); QarZebTerm* term = walk.Next();)
        if (const QarZebFctExpr* call = term->AsCall(); call && !call->Prototype()->IsRunnable()) return QarZeb::False;
    return QarZeb::True;
}

QarIZebArg::Mode QarZebFctExpr::CheckMode(const QarIZebFvar_var& variable, QarIZebArg::Mode mode) const
{
    // Knows looks at the gathered variables, so they must be complete by then. For a variable that
    // is not among them, the given mode comes back unchanged.
    CollectVariables();
    return Knows(variable) ? QarZebVariableModes(*this, mode).Of(variable) : mode;
}

QarZeb::Boolean QarZebFctExpr::CheckMagnitude(const QarZebEvalContext* context)
{
    for (QarZebTreeWalk walk(*this); QarZebTerm* term = walk.Next();) {
        QarZebFctExpr* call = term->AsCall();
        if (call && call->HasOpenUnits()) continue;
        // Calls get CheckItself, because CheckMagnitude would start another walk through operands
        // that this walk visits anyway.
        if (!(call ? call->CheckItself(context) : term->CheckMagnitude(context))) return QarZeb::False;
    }
    return QarZeb::True;
}

void QarZebFctExpr::FindUnit()
{
    if (HasOpenUnits() || !ValueType()->IsaReal()) return;
    const QarIZebMKS_var value = Result();
    if (!value || value->GetMKS()->IsKnown()) return;
    // The check is run for its effect on the units and its answer is dropped. The scope must be
    // open before it, so that errors from the check are forgotten.
    const QarErrorScope forgotten(QarErrorScope::Forget);
    CheckMagnitude(nullptr);
}

// Evaluation

// A statement before this one may have changed what the parameters depend on. Other nodes than these evaluate their
// operands one by one, each of which comes here.
void QarZebFctExpr::UpdateWhatIsRead() const
{
    if (!EvaluatesOperands()) return;
    for (const QarIZebFvar_var variable : *FormalVars())
        if (variable->IsOutside()) QarZebWaitingRelations::RunBefore(variable->Result());
}

QarZebStepRow* QarZebFctExpr::Steps() const { return steps_ && steps_->IsCurrent() ? steps_.get() : nullptr; }

void QarZebFctExpr::Eval(const QarZebEvalContext* context)
{
    // This comes before any step runs, since the waiting relations may change the very parameters
    // that the steps read.
    if (QarZebWaitingRelations::AreAnyNew()) [[unlikely]]
        UpdateWhatIsRead();
    if (QarZebStepRow* steps = Steps())
        steps->Run(context);
    else
        EvalAnew(context);
}

void QarZebFctExpr::EvalAnew(const QarZebEvalContext* context)
{
    // An expression that is evaluated only once never gets a row. From the second evaluation on, a
    // row is built here whenever there is no current one.
    const bool isFirst = !std::exchange(wasEvaluated_, true);
    // In a recursive evaluation the outdated row may still be running. Replacing it would destroy
    // the object whose Run is on the stack, so this round does without a row.
    const bool mustStay = steps_ && steps_->IsRunning(); // further out
    if (isFirst || mustStay) return QarZebStepRow::RunWithoutRow(*this, context);
    steps_ = std::make_unique<QarZebStepRow>(*this);
    steps_->Run(context);
}

void QarZebFctExpr::EvalSubTerm(int i, const QarZebEvalContext* context) { Operand(i).Eval(context); }

// Layers

void QarZebFctExpr::ListOwnVariables(std::vector<QarZebFvar*>& variables) const
{
    variables.push_back(&ResultVariable());
}

// All layer methods act on this list. Only calls contribute to it, by default with their result
// variables; variables that stand as operands keep their layers. The walk is over before the first
// layer changes.
std::vector<QarZebFvar*> QarZebFctExpr::VariablesOfTree() const
{
    std::vector<QarZebFvar*> variables;
    for (QarZebTreeWalk walk(*this); QarZebTerm* term = walk.Next();)
        if (const QarZebFctExpr* call = term->AsCall()) call->ListOwnVariables(variables);
    return variables;
}

void QarZebFctExpr::NewLayer()
{
    for (QarZebFvar* variable : VariablesOfTree()) variable->NewLayer();
}

void QarZebFctExpr::DeleteLayers()
{
    for (QarZebFvar* variable : VariablesOfTree()) variable->DeleteLayers();
}

void QarZebFctExpr::RemoveLayer(int layer)
{
    for (QarZebFvar* variable : VariablesOfTree()) variable->RemoveLayer(layer);
}

void QarZebFctExpr::SelectLayer(int layer)
{
    for (QarZebFvar* variable : VariablesOfTree()) variable->SelectLayer(layer);
}

// Text

void QarZebFctExpr::GenExpr(QarZeb::Boolean withValues, QarZebStream& stream,
                            const QarIParmPublisher_var& publisher) const
{
    // Method notation starts at 1, since operand 0 already stands before the dot: a.f(b) as
    // against f(a,b).
    const auto genCall = [&](int firstArgument) {
        stream << Name() << "(";
        GenOperands(firstArgument, ",", withValues, stream, publisher);
        stream << ")";
    };
    switch (Prototype()->Notation()) {
    case QarIZebSignature::MethodMode:
        if (operands_.Size()) GenSubExpr(withValues, 0, stream, publisher);
        stream << ".";
        return genCall(1);
    case QarIZebSignature::OperatorMode:
        return GenOperator(withValues, stream, publisher);
    case QarIZebSignature::PrinterMode:
        // With values, the printer function of the signature is passed over and a plain call is
        // written, ended by a line break.
        if (withValues) {
            genCall(0);
            stream << myendl;
            return;
        }
        if (const QarZebPrinterFunction pse = Prototype()->ShowExprFct(); pse != nullptr)
            pse(Signature(), this, stream);
        else
            QarFatalAssertion("AssertionFailed:pse != NULL", __FILE__, __LINE__);
        return;
    case QarIZebSignature::AttributeMode:
        GenOperands(0, ",", withValues, stream, publisher);
        stream << "." << Name();
        return;
    default:
        genCall(0);
    }
}

void QarZebFctExpr::GenSubExpr(QarZeb::Boolean withValues, int i, QarZebStream& stream,
                               const QarIParmPublisher_var& publisher) const
{
    const QarIZebTerm_var operand = operands_[i + 1];
    const QarZebFvar* variable = operand->Node().AsVariable();
    if (withValues)
        stream << operand->Content();
    else if (variable && !variable->IsConst())
        stream << QarZebWrittenName(*variable, publisher);
    else
        operand->Gen(stream, publisher);
}

void QarZebFctExpr::GenOperands(int first, const QarUnicodeString& separator, QarZeb::Boolean withValues,
                                QarZebStream& stream, const QarIParmPublisher_var& publisher) const
{
    for (int i = first; i < operands_.Size(); ++i) {
        if (i > first) stream << separator;
        GenSubExpr(withValues, i, stream, publisher);
    }
}

namespace
{
bool IsOperator(const QarZebFctExpr* node)
{
    return node && node->Prototype()->Notation() == QarIZebSignature::OperatorMode &&
           node->SubExpressions()->Size() > 0;
}

bool HasTwoOperands(const QarZebFctExpr& node) { return !node.Prototype()->IsUnary(); }

constexpr int Comparison = 3;

// How tightly an operator holds its operands. A minus before a product takes all of it.
int Strength(const QarZebFctExpr& node)
{
    constexpr std::pair<std::string_view, int> strengths[] = {{"=", 0}, {"or", 1}, {"and", 2}, {"+", 4},
                                                              {"-", 4}, {"*", 5},  {"/", 5},   {"**", 6}};
    const auto* found =
        std::ranges::find(strengths, node.Name().CastToCharPtr(), &std::pair<std::string_view, int>::first);
    // Operators missing from the table, such as <, rank as comparisons, between "and" (2) and "+"
    // (4).
    return found == std::end(strengths) ? Comparison : found->second;
}

// A minus before a number with a unit is part of it.
bool IsNegativeNumber(QarZebTerm& term)
{
    const QarZebFvar* number = term.AsVariable();
    return number && number->IsConst() && number->Show()[0] == '-';
}

bool NeedsBrackets(const QarZebFctExpr& node, int i)
{
    const QarZebFctExpr* operand = node.Operand(i).AsCall();
    // Other operands than operators need no brackets, except a negative base: (-2) ** 2, since
    // without them the minus would apply to the power.
    if (!IsOperator(operand)) return i == 0 && node.Name() == "**" && IsNegativeNumber(node.Operand(i));
    const int strength = Strength(node);
    const bool isFirst = i == 0 && HasTwoOperands(node);
    // In (a + b) * c the sum has 4 < 5 and gets brackets, while in a + b + c it has 4 < 4 and gets
    // none. Comparisons go on to the last line, where equal strength is enough for brackets.
    if (isFirst && strength != Comparison) return Strength(*operand) < strength; // a + b + c, but not a < b < c
    // Behind an operator, a minus takes less than elsewhere.
    int inBrackets = -1; // what the minus writes in brackets itself
    // Looks through any unary operators to the first one with two operands. In a - (b - c), 4 > -1
    // and 4 <= 4 give brackets. In a * -(b + c) the minus sets inBrackets to 4, and since 4 > 4
    // fails none are added here: the minus writes its own. In a * (-b * c), where the minus covers
    // the product, 5 > 4 and 5 <= 5 put them around the whole.
    for (; IsOperator(operand) && !HasTwoOperands(*operand); operand = operand->Operand(0).AsCall())
        inBrackets = Strength(*operand);
    return IsOperator(operand) && Strength(*operand) > inBrackets && Strength(*operand) <= strength;
}
} // namespace

void QarZebFctExpr::GenOperand(bool withValues, int i, QarZebStream& stream,
                               const QarIParmPublisher_var& publisher) const
{
    const bool hasBrackets = !withValues && NeedsBrackets(*this, i);
    if (hasBrackets) stream << "(";
    GenSubExpr(withValues, i, stream, publisher);
    if (hasBrackets) stream << ")";
}

void QarZebFctExpr::GenOperator(bool withValues, QarZebStream& stream, const QarIParmPublisher_var& publisher) const
{
    if (!IsOperator(this)) return; // it has no operands yet
    if (!HasTwoOperands(*this)) {
        stream << Name() << " ";
        return GenOperand(withValues, 0, stream, publisher);
    }
    // a + b + c: the sums inside the first operand are written in a loop, since there may be very many.
    std::vector<const QarZebFctExpr*> nested = {this};
    // Stops where the first operand needs brackets or is not an operator with two operands;
    // GenOperand then writes it as a whole. With values the loop is skipped, as each operand is
    // just its content.
    while (!withValues && !NeedsBrackets(*nested.back(), 0)) {
        const QarZebFctExpr* first = nested.back()->Operand(0).AsCall();
        if (!IsOperator(first) || !HasTwoOperands(*first)) break;
        nested.push_back(first);
    }
    // The innermost node writes its first operand, then each node adds the rest on the way out.
    // For a + b + c, nested holds the whole and a + b: the latter writes "a" and " + b", the
    // former " + c".
    nested.back()->GenOperand(withValues, 0, stream, publisher);
    for (; !nested.empty(); nested.pop_back()) {
        const QarZebFctExpr& node = *nested.back();
        for (int i = 1; i < node.operands_.Size(); ++i) {
            stream << " " << node.Name() << " ";
            node.GenOperand(withValues, i, stream, publisher);
        }
    }
}

bool QarZebIsCallOf(const QarZebFctExpr& call, std::initializer_list<std::string_view> names)
{
    return std::ranges::find(names, call.Name().CastToCharPtr()) != names.end();
}
