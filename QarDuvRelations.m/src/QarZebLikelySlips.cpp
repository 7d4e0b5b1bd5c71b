/*
 * Finds places where the units of a text fit but something else was likely meant, and words a
 * message for them, with changes to the text where it can. QarZebFindLikelySlips binds the
 * parameters and hands a Slips object to the unit check, which shows it calculations and variables
 * of loops. Some slips are worded at once; local variables and list items are noted and judged
 * when the check is over. The two other functions look for a meant quantity, and for units that
 * can be read as products.
 */
#include "QarZebLikelySlips.h"

#include "QarErrorScope.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebMajordomeAction.h"
#include "QarZebMeantUnit.h"
#include "QarZebMendText.h"
#include "QarZebMissingUnits.h"
#include "QarZebNumberOfDegrees.h"
#include "QarZebNumericEquation.h"
#include "QarZebPresentNumber.h"
#include "QarZebProc.h"
#include "QarZebRoundedQuantity.h"
#include "QarZebSourceText.h"
#include "QarZebTextUnits.h"
#include "QarZebTreeWalk.h"
#include "QarZebTypeToKeep.h"
#include "QarZebUnitAdvice.h"
#include "QarZebValueServices.h"
#include "QarZebWords.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace
{
using Text = QarUnicodeString;
using Unit = QarIZebMKSUnit_var;

Text Tell(const char* key, std::initializer_list<Text> parameters)
{
    return QarGetNlsString("QarZebErrors", key, parameters);
}

// Terms

Unit UnitOf(QarZebTerm& term)
{
    const QarIZebMKS_var measure = term.Result();
    return measure ? measure->GetMKS() : Unit();
}

// Null for a plain number, and where only the run tells what it is.
QarIZebMagnitude_var Measured(const Unit& unit)
{
    const bool isQuantity = unit && unit->IsKnown() && !unit->IsEqual(QarParmDictionary::RealType->MKS());
    return isQuantity ? QarParmDictionary::FindMagnitude(unit->Name()) : QarIZebMagnitude_var();
}

bool IsList(QarZebTerm& term)
{
    return !QarZebIsConstant(term) && QarZebExprServices::IsKind(term.ValueType(), QarZebContext::ListType);
}
bool IsLocalReal(QarZebTerm& term) { return term.AsVariable() && term.AsVariable()->IsLocalReal(); }

// Where the text has it without a bracket, a minus before a product takes all of it: -20degC*P1/T1
QarZebFvar* NegativeTemperature(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    // A subtraction has two operands and is left out here. In -20degC*P1/T1 the walk goes down the
    // first operands, through / and then *, to 20degC.
    if (!call || !(call->Name() == "-") || call->SubExpressions()->Size() != 1) return nullptr;
    QarZebTerm* first = &call->Operand(0);
    while (first->AsCall() && QarZebIsCallOf(*first->AsCall(), {"*", "/"})) first = &first->AsCall()->Operand(0);
    // Such a unit turns 0 into something else: 0degC is 273.15K, while 0mm stays 0. Elsewhere it
    // makes no difference whether the minus takes the number or the product.
    const bool hasOwnZero =
        QarZebIsConstant(*first) && first->AsVariable()->Unit() && first->AsVariable()->Unit()->ConvertToMKS(0) != 0;
    return hasOwnZero ? first->AsVariable() : nullptr;
}

// Once the text has its parameters.
struct PresentNames final : QarZebMajordome {
    QarIZebParm_var ParameterOf(const QarIZebTerm_var& term) override { return term->Result(); }
};

// Serves one check of one text. The check calls See and UnitInLoop; the NoteLost methods follow
// when it is over, and Words comes last, since it reads the isLost that they set.
class Slips final : public QarZebUnitObserver
{
  public:
    // What the text gives is meant to have the unit, if any.
    Slips(const Text& text, const QarZebTerm& body, const Unit& ofBody, const QarZebEvalContext* context)
        : text_(text), body_(body), ofBody_(ofBody), context_(context)
    {
    }

    void See(QarZebTerm& calculation) override;
    QarIZebMKSUnit_var UnitInLoop(QarZebFvar& variable, QarZebTerm& list) override;

    // The units fit only because variables of loops have none.
    void NoteLostInLoops();
    // Once the text has the units with which it runs.
    void NoteLostInLists();
    std::vector<QarZebWayOut> Words() const;

  private:
    // A local variable that takes every number.
    struct Local {
        QarZebFvar* variable;
        QarIZebMagnitude_var measured; // by all that it is given; null when that differs or isn't known
        // isOfLoop marks a variable that a loop sets, isLost one whose missing unit matters. Words
        // speaks of the latter if `measured` is known.
        bool isOfLoop = false, isLost = false;
    };
    // A quantity that is put into a list.
    struct Item {
        QarZebTerm* term;
        QarIZebMagnitude_var measured;
        std::vector<QarZebTerm*> quantities; // those in it that are such variables
    };

    Local& Find(QarZebTerm& variable, const QarIZebMagnitude_var& measured);
    void NoteValue(QarZebTerm& variable, const QarIZebMagnitude_var& measured);
    void CheckNumber(QarZebTerm& value, const Unit& target);
    void CheckNumbersGiven(const QarZebFctExpr& call);
    void CheckNumbersCompared(const QarZebFctExpr& search);
    void CheckItems(QarZebTerm& list, const Unit& meant);
    void CheckRotation(QarZebTerm& value, const Unit& target);
    void CheckRounding(const QarZebFctExpr& call);
    void NoteItem(QarZebTerm& item);
    void CheckComparison(const QarZebFctExpr& call);
    // `outer` is the call that gets the term, or null.
    void CheckSign(QarZebTerm& term, const QarZebFctExpr* outer);
    void CheckConversion(QarZebTerm& term, const QarZebFctExpr* outer);
    void CheckShare(QarZebTerm& term);
    void Add(const QarZebWayOut& words)
    {
        // The same message can come from several places; the first one stays, with its changes.
        if (std::ranges::find(words_, words.message, &QarZebWayOut::message) == words_.end()) words_.push_back(words);
    }
    void AddInstead(const char* key, const Text& written, const Text& meant);

    const QarZebWords text_;
    const QarZebTerm& body_;
    const Unit ofBody_;
    const QarZebEvalContext* context_;
    std::vector<QarZebWayOut> words_;
    std::vector<Local> locals_;
    std::vector<Item> items_;
};

void Slips::AddInstead(const char* key, const Text& written, const Text& meant)
{
    // An empty range means that the text doesn't have these words, so there is a message without a
    // change. Otherwise the message quotes the text itself instead of the source made from the
    // term.
    const auto [begin, end] = text_.Locate(written);
    if (begin == end)
        Add(Tell(key, {written, meant}));
    else
        Add({Tell(key, {text_.Text(begin, end), meant}), text_.Instead(begin, end, meant).changes});
}

void Slips::See(QarZebTerm& calculation)
{
    const QarZebFctExpr* call = calculation.AsCall();
    const bool assigns = call && call->Name() == "=";
    // In Span = 2 the value is 2 and the target the unit of Span. A calculation without = is its
    // own value and has no target.
    QarZebTerm& value = assigns ? call->Operand(1) : calculation;
    const Unit target = assigns ? UnitOf(call->Operand(0)) : Unit();
    // A start value of 0 tells nothing about the quantity: after x = 0 and x = 5mm, x still counts
    // as a length.
    if (assigns && IsLocalReal(call->Operand(0)) && !QarZebUnitAdvice::IsZero(value))
        NoteValue(call->Operand(0), Measured(UnitOf(value)));

    if (target) {
        const bool isInOtherUnit = // Span = 2, which is 1.5m now
            QarZebUnitAdvice::RatioToNumber(call->Operand(0), value) >= QarZebUnitAdvice::ratioOfOtherUnits;
        // Holds while it lives, so CheckNumber has to run inside these braces.
        const QarZebMissingUnits::Unclear unit(isInOtherUnit);
        CheckNumber(value, target);
    }
    if (call && call->Name() == "Run") CheckNumbersGiven(*call);
    const bool isLocal = assigns && IsLocalReal(call->Operand(0));
    // A local variable has no declared unit, so its use in the body tells what is meant; another
    // target has its own, and a bare calculation takes the one expected of the body.
    const Unit meant = isLocal ? QarZebMeantUnit(*call->Operand(0).AsVariable(), body_) : assigns ? target : ofBody_;
    if (meant) CheckRotation(value, meant);
    // What GetItem takes out has the unit of the items, so the numbers in the list are held
    // against the expected unit.
    if (const QarZebFctExpr* item = value.AsCall(); meant && item && item->Name() == "GetItem")
        CheckItems(item->Operand(0), meant);
    for (const QarZebRoundedQuantity& rounded : QarZebRoundedQuantity::FindAll(value, meant, context_))
        AddInstead("CountsInRadians", rounded.written, rounded.meant);
    for (const QarZebNumberOfDegrees& number : QarZebNumberOfDegrees::FindAll(value, context_))
        AddInstead("CountsInRadians", number.written, number.meant);
    for (const QarZebNumericEquation& equation : QarZebNumericEquation::FindAll(value, meant, context_))
        AddInstead(equation.countsTurns ? "SpeedIsAngle" : "KnowsUnits", equation.written, equation.meant);
    for (QarZebTreeWalk walk(value); QarZebTerm* term = walk.Next();) {
        // The parent lets CheckSign and CheckConversion judge a product as a whole and pass over
        // its parts.
        const QarZebFctExpr* outer = walk.Parent() ? const_cast<QarZebTerm*>(walk.Parent())->AsCall() : nullptr;
        CheckSign(*term, outer);
        CheckConversion(*term, outer);
        CheckShare(*term);
        const QarZebFctExpr* call = term->AsCall();
        if (!call) continue;
        CheckRounding(*call);
        CheckNumbersCompared(*call);
        for (int i = 0; i < call->SubExpressions()->Size(); ++i)
            if (call->IsItem(i)) NoteItem(call->Operand(i));
        CheckComparison(*call);
    }
}

// Numbers without unit, which the unit check takes for those of metres and radians.

void Slips::CheckNumber(QarZebTerm& value, const Unit& target)
{
    const Text withUnit = QarZebUnitAdvice::ForPlainNumber(value, target, context_);
    if (withUnit.GetLengthInChar()) Add(withUnit);
}

void Slips::CheckNumbersGiven(const QarZebFctExpr& call)
{
    const QarIZebSignature_var action = QarZebDeclarationIn(call.Operand(0).Result());
    // Operand 0 is the action, hence the 1 taken off. With three declared arguments and one value
    // given, the count is min(3, 2 - 1) = 1. Without a declaration it is 0, and nothing is
    // checked.
    const int count = action ? std::min(action->PrototypeSize(), call.SubExpressions()->Size() - 1) : 0;
    for (int i = 1; i <= count; ++i) {
        const QarIZebArg_var argument = (*action->Prototype())[i];
        if (QarIZebMagnitude_var(argument->Type())) CheckNumber(call.Operand(i), argument->Type()->MKS());
    }
}

// List(6, 8).IndexOf(Bolt, 1) finds no length, and Sizes.IndexOf(8, 1) none of its lengths.
void Slips::CheckNumbersCompared(const QarZebFctExpr& search)
{
    if (!(search.Name() == "IndexOf")) return;
    QarZebTerm &list = search.Operand(0), &wanted = search.Operand(1);
    PresentNames names;
    // Here the items have the unit and the wanted number may lack it; CheckItems below goes the
    // other way.
    if (const QarIZebMagnitude_var measured = QarZebTypeOfItems(&list, names)) CheckNumber(wanted, measured->MKS());
    const QarZebFctExpr* call = list.AsCall();
    const auto isNear = [&](const QarIZebTerm_var& item) {
        const double ratio = QarZebUnitAdvice::RatioToNumber(wanted, item->Node());
        // Treats both directions alike: ratios of 0.5 and 2 both give 2.
        return std::max(ratio, 1 / ratio) < QarZebUnitAdvice::ratioOfOtherUnits;
    };
    // One item near the wanted value is enough to keep the unit clear. A list that isn't a call
    // has no items to compare, so this stays false.
    const bool isInOtherUnit = call && std::ranges::none_of(*call->SubExpressions(), isNear);
    const QarZebMissingUnits::Unclear unit(isInOtherUnit);
    CheckItems(list, UnitOf(wanted));
}

// Whether the items are numbers, and perhaps only the last one has the unit of all: List(6, 8, 10mm)
static bool IsRowOfNumbers(const QarZebFctExpr& list)
{
    // List(6, 8, 10mm) passes; List(6mm, 8) doesn't, since an item before the last has a unit.
    const int last = list.SubExpressions()->Size() - 1;
    for (int i = 0; i <= last; ++i) {
        QarZebTerm& item = list.Operand(i);
        if (!QarZebIsConstant(item) || !item.ValueType()->IsaReal() || (i < last && Measured(UnitOf(item))))
            return false;
    }
    return list.Name() == "List";
}

// The numbers of a list that the text writes, where its items are meant to have the unit. 0 needs it, too.
void Slips::CheckItems(QarZebTerm& list, const Unit& meant)
{
    const QarZebFctExpr* call = list.AsCall();
    // Where a plain number is expected, no unit can be missing.
    if (!call || !Measured(meant) || !IsRowOfNumbers(*call)) return;
    for (int i = 0; i < call->SubExpressions()->Size(); ++i) {
        QarZebTerm& item = call->Operand(i);
        const Text withUnit = Measured(UnitOf(item))
                                  ? Text()
                                  : QarZebUnitAdvice::ForValue(item, meant, QarZebUnitAdvice::Counting, context_);
        if (withUnit.GetLengthInChar()) Add(withUnit);
    }
}

// 1450/1min and n/1min are meant in turns, not in radians.
void Slips::CheckRotation(QarZebTerm& value, const Unit& target)
{
    const QarZebFctExpr* quotient = value.AsCall();
    const QarIZebMagnitude_var expected = Measured(target), given = Measured(UnitOf(value));
    const bool lacksAngle = expected && given && expected->Name() == "AngularSpeed" && given->Name() == "Frequency";
    // The numerator must be a single variable or number, and the divisor a constant in minutes;
    // other quotients are left alone.
    if (!lacksAngle || !quotient || !(quotient->Name() == "/") || !quotient->Operand(0).AsVariable()) return;
    const QarZebFvar* divisor = quotient->Operand(1).AsVariable();
    if (!divisor || !divisor->IsConst() || !divisor->Unit() || !(divisor->Unit()->Symbol() == "min")) return;
    const Text written = QarZebTypedSourceOf(value, context_);
    // Read from left to right, 1450/1min*1turn is 1450 turns in a minute, so the factor can simply
    // be added at the end.
    AddInstead("SpeedIsAngle", written, written + "*1turn");
}

// Rounding

// An empty unit stands for the stored one, but lengths are shown in millimetres, and angles in degrees.
void Slips::CheckRounding(const QarZebFctExpr& call)
{
    if (!(call.Name() == "round") || call.SubExpressions()->Size() != 3) return;
    QarZebTerm& symbol = call.Operand(1);
    const bool isEmpty = QarZebIsConstant(symbol) && symbol.Result()->Value()->AsString() == "";
    const QarIZebMagnitude_var measured = isEmpty ? Measured(UnitOf(call.Operand(0))) : QarIZebMagnitude_var();
    // Where 1 in the shown unit is also 1 in the stored one, the empty unit misleads nobody. For a
    // length, 1mm is 0.001 in metres, so round(L, "", 1) becomes round(L, "mm", 1).
    if (!measured || measured->Unit()->ConvertToMKS(1) == 1) return;
    const auto write = [&](const Text& unit) {
        return "round(" + QarZebTypedSourceOf(call.Operand(0), context_) + ", \"" + unit + "\", " +
               QarZebTypedSourceOf(call.Operand(2), context_) + ")";
    };
    AddInstead("RoundsInStoredUnit", write(""), write(measured->Unit()->Symbol()));
}

// Variables without unit

Slips::Local& Slips::Find(QarZebTerm& variable, const QarIZebMagnitude_var& measured)
{
    // The returned reference points into locals_, which may grow at the next Find, so it must not
    // be kept beyond that. `measured` is used for a new entry; one that is found keeps its own.
    const auto found = std::ranges::find(locals_, variable.AsVariable(), &Local::variable);
    if (found != locals_.end()) return *found;
    locals_.push_back({variable.AsVariable(), measured});
    return locals_.back();
}

void Slips::NoteValue(QarZebTerm& variable, const QarIZebMagnitude_var& measured)
{
    Local& local = Find(variable, measured);
    // Once null, it stays null: after a length and an angle, a second length differs from null as
    // well.
    if (!(local.measured == measured)) local.measured = NULL_var;
}

QarIZebMKSUnit_var Slips::UnitInLoop(QarZebFvar& variable, QarZebTerm& list)
{
    PresentNames names;
    const QarIZebType_var type = QarZebTypeOfItems(&list, names);
    // Noted so that Words can name the type in a declaration. Items that have no magnitude give
    // null, and the variable then gets no words.
    NoteValue(variable, type);
    Find(variable, type).isOfLoop = true;
    return type && type->IsaReal() ? type->MKS() : Unit();
}

void Slips::NoteLostInLoops()
{
    for (Local& local : locals_) local.isLost |= local.isOfLoop;
}

// Sums and functions may keep the unit all the same: only the end of the check shows that.
void Slips::NoteItem(QarZebTerm& item)
{
    const QarIZebMagnitude_var measured = Measured(UnitOf(item));
    // An item without a unit has none to lose. Items are told apart by address, so one that is met
    // again isn't noted twice.
    if (!measured || std::ranges::find(items_, &item, &Item::term) != items_.end()) return;
    items_.push_back({&item, measured, {}});
    for (QarZebTreeWalk walk(item); QarZebTerm* part = walk.Next();)
        if (IsLocalReal(*part) && Measured(UnitOf(*part))) items_.back().quantities.push_back(part);
}

void Slips::NoteLostInLists()
{
    for (const auto& [term, measured, quantities] : items_) {
        // An item that still has its unit at the end has lost nothing. For the others, the advice
        // is to declare the variables in them with a type, or, if there are none, to put the item
        // into a variable that has one.
        if (Measured(UnitOf(*term))) continue;
        // The null matters for a variable without an entry yet: its magnitude stays unknown, and
        // Words passes over it.
        for (QarZebTerm* variable : quantities) Find(*variable, NULL_var).isLost = true;
        if (!quantities.empty()) continue;
        const Text item = QarZebTypedSourceOf(*term, context_);
        Add(Tell("LosesUnit", {item}) + " " +
            Tell("ItemInVariable", {"let item (" + measured->Name() + ") item = " + item}));
    }
}

// Others

void Slips::CheckComparison(const QarZebFctExpr& call)
{
    if (!QarZebIsCallOf(call, {"==", "<>"})) return;
    QarZebTerm &first = call.Operand(0), &second = call.Operand(1);
    if (&first != &second && IsList(first) && IsList(second)) Add(Tell("ListsAsObjects", {call.Name()}));
}

void Slips::CheckSign(QarZebTerm& term, const QarZebFctExpr* outer)
{
    QarZebFvar* temperature = NegativeTemperature(term);
    // As part of a larger sum, product or power, the term isn't judged.
    const bool isWhole = !outer || !QarZebIsCallOf(*outer, {"+", "-", "*", "/", "**"});
    if (!temperature || !isWhole) return;
    const Text number = temperature->Show(), product = QarZebTypedSourceOf(term.AsCall()->Operand(0), context_);
    if (text_.Locate("-" + number).second == 0) return; // -(20degC*P1/T1)
    // With the number 20degC and the product 20degC*P1/T1, the rest after the number is *P1/T1,
    // which gives (-20degC)*P1/T1.
    AddInstead("SignOfProduct", "-" + product, "(-" + number + ")" + product.SubString(number.GetLengthInChar(), -1));
}

// cos(A*PI/180) of an angle A
void Slips::CheckConversion(QarZebTerm& term, const QarZebFctExpr* outer)
{
    // In cos(A*PI/180), A*PI is part of the quotient and passed over, while the quotient, which
    // stands directly under cos, is looked at as a whole.
    const bool isPart = outer && (outer->GivesWholeNumber() || QarZebIsCallOf(*outer, {"*", "/", "round"}));
    const Text angle = isPart ? Text() : QarZebUnitAdvice::WithoutConversion(term, context_);
    if (angle.GetLengthInChar()) AddInstead("ConvertsAngle", QarZebTypedSourceOf(term, context_), angle);
}

// Price + 19%, which pocket calculators take for a share of the price. Sums of shares such as eta + 5% are small.
void Slips::CheckShare(QarZebTerm& term)
{
    constexpr double mostOfShares = 10;
    const QarZebFctExpr* call = term.AsCall();
    if (!call || call->SubExpressions()->Size() != 2 || !QarZebIsCallOf(*call, {"+", "-"})) return;
    QarZebTerm &whole = call->Operand(0), &share = call->Operand(1);
    const QarIZebUnit_var unit = QarZebIsConstant(share) ? share.AsVariable()->Unit() : QarIZebUnit_var();
    // With Price at 50, Price + 19% is 50.19, but Price*(1 + 19%) is 59.5. With eta at 0.8, which
    // is below 10, nothing is said.
    const bool isMeant = unit && unit->Symbol() == "%" && std::abs(QarZebPresentNumber(whole)) >= mostOfShares;
    if (!isMeant) return;
    AddInstead("ShareIsNumber", QarZebTypedSourceOf(term, context_),
               QarZebFactorOf(whole, context_) + "*(1 " + call->Name() + " " + QarZebTypedSourceOf(share, context_) +
                   ")");
}

// The declaration with that type, unless the variable begins with a number that would need the unit, too.
static std::vector<QarZebTextChange> DeclareAs(const QarZebWords& words, const Text& variable, const Text& type)
{
    const Text own = "let " + variable + " (" + type + ")";
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i) {
        // Word i is let, word i + 1 the name, and `start` the first word after the name.
        const std::size_t start = i + 2;
        if (!words.Is(i, u"let") || !(words.Text(i + 1, start) == variable)) continue;
        // The bracket, Real and the other bracket are three words, so let x (Real) is replaced as
        // a whole, for instance by let x (Length).
        if (words.Text(start, start + 3) == "(Real)") return words.Instead(i, start + 3, own).changes;
        const bool isZero = words.Is(start, u"=") && (words.Is(start + 1, u"0") || words.Is(start + 1, u"0.0"));
        // Only let x is replaced, by let x (Length) x, and the = 0 after it stays. With another
        // start value no change is returned, and the message stands alone.
        if (isZero) return words.Instead(i, start, own + " " + variable).changes;
    }
    return {};
}

std::vector<QarZebWayOut> Slips::Words() const
{
    std::vector<QarZebWayOut> words = words_;
    for (const auto& [variable, measured, isOfLoop, isLost] : locals_) {
        // A variable that gets different quantities has no single type to declare, so it is passed
        // over.
        if (!isLost || !measured) continue;
        const Text name = QarZebValueServices::AsWritten(variable->Name()), type = measured->Name();
        words.push_back({Tell("LosesUnit", {variable->Name()}) + " " +
                             QarGetNlsString("QarParamKernel", "DeclareType", {name, type}),
                         DeclareAs(text_, name, type)});
    }
    return words;
}
} // namespace

// Messages need the names, and loops the items. The arguments of an action have none of the parameters.
static void Bind(const QarIZebTerm& term, const QarListValQarBaseUnknown_var& parameters)
{
    // Variables and parameters are walked in step, so both must have the same order. An argument
    // of an action is skipped without using up a parameter, and variables beyond the last
    // parameter stay unassigned.
    int next = 1;
    for (const QarIZebFvar_var variable : *term.FormalVars())
        if (!QarZebMajordomeAction::PlaceOf(variable->Argument()) && next <= parameters.Size())
            variable->Assign(parameters[next++]);
}

// What a formula computes. Null for other texts.
static QarIZebParm_var OutputOf(const QarZebParsedBody& text)
{
    // The output is the last parameter of a formula; the list counts from 1, so it is found at
    // Size().
    return text.kind.IsFormula() ? QarIZebParm_var(text.parameters[text.parameters.Size()]) : NULL_var;
}

std::optional<std::vector<QarZebWayOut>> QarZebFindLikelySlips(const QarZebParsedBody& text)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    Bind(*text.term, text.parameters);
    const bool hasLoops = text.kind.IsProgram(); // whose variables have no unit unless the slips are looked for
    // No value means that the units don't fit, while an empty list means that no slips were found;
    // QarZebFindMeantProduct relies on the difference. A program has to pass this plain check
    // first, so that a misfit below can be put down to its loops.
    if (hasLoops && !text.term->CheckMagnitude(&context)) return {};
    const QarIZebTerm_var body = text.term->GetSubExpr(0);
    const QarIZebMKS_var output = OutputOf(text);
    Slips slips(text.text, body->Node(), output ? output->GetMKS() : Unit(), &context);
    const bool fits = QarZebCheckUnits(body->Node(), &context, &slips);
    if (!fits && !hasLoops) return {};
    const auto* formula = QarCast<QarZebProc>(text.term);
    // The check above sees only the body, so the unit of the result is compared here. `output` is
    // null for texts that aren't formulas, which keeps `formula` from being used for them.
    if (output && !formula->GivesUnit(output->GetMKS(), &context)) return {};
    // The plain check has passed, so the misfit comes from the units that UnitInLoop gave to the
    // variables.
    if (!fits) slips.NoteLostInLoops();
    slips.NoteLostInLists();
    return slips.Words();
}

QarZebWayOut QarZebFindMeantQuantity(const QarZebParsedBody& text)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    const QarIZebMKS_var output = OutputOf(text);
    const Unit unit = output ? output->GetMKS() : Unit();
    QarZebTerm& body = text.term->GetSubExpr(0)->Node();
    const QarZebWords words(text.text);
    const auto tell = [&](const Text& written, const Text& meant) {
        const auto [begin, end] = words.Locate(written);
        // Where the words aren't found in the text, a message that names both takes the place of a
        // change.
        return begin < end ? words.Instead(begin, end, meant) : Tell("ForeignWord", {meant, Tell("Word", {written})});
    };
    // Returns at the first find, so a rounded quantity goes before a difference, and one
    // suggestion is given at a time.
    for (const auto& [written, meant] : QarZebRoundedQuantity::FindAll(body, unit, &context))
        return tell(written, meant);
    for (QarZebTreeWalk walk(body); QarZebTerm* term = walk.Next();) {
        if (!term->AsCall()) continue;
        const auto [written, meant] = QarZebUnitAdvice::ForDifference(*term->AsCall(), body, unit, &context);
        if (meant.GetLengthInChar()) return tell(written, meant);
    }
    return {};
}

QarZebWayOut QarZebFindMeantProduct(const QarUnicodeString& text, const QarZebBodyReader& read)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarZebWords words(text);
    QarZebWayOut products;
    std::map<Text, bool> areNames; // a text may have thousands of units, but few different ones
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i) {
        if (!words.IsUnit(i)) continue;
        const QarZebWayOut product = words.AsProduct(i);
        const auto [isName, isNew] = areNames.try_emplace(words.Text(i, i + 1));
        // Tries this one change alone and asks whether the text can then be read. The answer for
        // the first place of a word serves for its other places, which saves reading a long text
        // again for them.
        if (isNew) isName->second = !!read(QarZebChangeText(text, product.changes)).term;
        if (!isName->second) continue;
        products.message += (products ? ". " : "") + product.message;
        products.changes.push_back(product.changes[0]);
    }
    if (!products) return {};
    // The changes were tried one by one, so the text with all of them is read once more. Its units
    // have to fit as well; slips found in it don't stand in the way.
    const QarZebParsedBody meant = read(QarZebChangeText(text, products.changes));
    return meant.term && QarZebFindLikelySlips(meant) ? products : QarZebWayOut();
}
