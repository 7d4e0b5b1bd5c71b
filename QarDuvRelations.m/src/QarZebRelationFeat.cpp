/*
 * Ties the text of a relation to its parameters and answers what the text does with them. Bind
 * pairs the arguments of the text's signature with the stored parameters, and the walks through
 * the body use that pairing to tell which lists are only filled, which objects are read and which
 * relations are switched. These answers are kept with the binding and go when it is renewed.
 * Update is the way in for a new text or new parameters: it checks them, replaces the old ones and
 * then tells readers and display. Renaming a parameter leads to a new shown text through the
 * subscriptions made in InsertCB.
 */
#include "QarZebRelationFeat.h"

#include "LifeCycleObject.h"
#include "QarDuvList.h"
#include "QarEnvironment.h"
#include "QarIParmEvents.h"
#include "QarIProxyObject.h"
#include "QarISpecEvents.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebFeature.h"
#include "QarIZebLaw.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprAttr.h"
#include "QarZebExprServices.h"
#include "QarZebFillsList.h"
#include "QarZebFoundObjects.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParsedBody.h"
#include "QarZebProxiesServices.h"
#include "QarZebRaiseExc.h"
#include "QarZebReaders.h"
#include "QarZebRecordChange.h"
#include "QarZebSetting.h"
#include "QarZebSignature.h"
#include "QarZebSpecKeys.h"
#include "QarZebTreeWalk.h"

#include <algorithm>
#include <functional>

// The text of the relation, and the parameters in it.

void QarZebRelationFeat::ChangeComponentState(int from, int to)
{
    // What was derived from the text or the parameters is dropped before the base class changes
    // state, so that nothing found in the former state is used in the new one.
    text_ = NULL_var;
    bound_ = {};
    others_.reset();
    numbered_.reset();
    QarZebRelation::ChangeComponentState(from, to);
}

// A file may have a text of another kind for the relation: that counts as none.
QarZebExpressionFeat* QarZebRelationFeat::FindText() const
{
    // Without a feature there is no attribute to read, and the text held in memory is the only
    // one. With a feature the attribute decides, and text_ is overwritten each time.
    if (!Feature()) return text_;
    const QarIZebExpression_var expression = Feature()->GetSpecObject(QARZEB_SPECKEY_relexpr);
    const bool fits = expression && QarZebExprServices::IsKind(expression->Type(), Kind().expression);
    text_ = fits ? QarCast<QarZebExpressionFeat>(expression) : nullptr;
    return text_;
}

QarIZebSignature_var QarZebRelationFeat::Signature() { return Text() ? Text()->Signature() : NULL_var; }

QarZebNumberedText& QarZebRelationFeat::Numbered()
{
    // Made on first use and kept until the component changes state.
    if (!numbered_) numbered_ = std::make_unique<QarZebNumberedText>(*this);
    return *numbered_;
}

// Arguments and parameters

QarZebRelationFeat::Binding& QarZebRelationFeat::BindAnew() const
{
    // The binding stays valid as long as neither the signature nor the count of readings of the
    // used parameters has changed. A new one starts without findings, so answers about the old
    // text can't survive.
    const QarIZebSignature_var signature = Text() ? Text()->Signature() : QarIZebSignature_var();
    const unsigned readings = UsedParameters().Readings();
    if (bound_.readings == readings && bound_.signature == signature) return bound_;
    Binding bound{signature, readings};
    // The last output is the one that counts as the output, also when there is no text to bind.
    if (const QarListValQarBaseUnknown_var& outputs = *OutParameters(); outputs.Size())
        bound.output = outputs[outputs.Size()];
    if (!signature) return bound_ = std::move(bound);
    for (const QarIZebArg_var argument : *signature->Prototype()) {
        // Stays null for an argument that isn't the relation's own. It is appended all the same,
        // so that place i in the parameters is place i in the prototype.
        QarIZebParm_var parameter;
        const bool isOwn = IsOwn(argument);
        const int mode = isOwn ? argument->GetMode() : 0;
        bound.own += isOwn;
        // Inputs and outputs are numbered separately, and an argument of both modes takes a number
        // in each. For the modes In, In and Out, Out the arguments get input 1, input 2 (which is
        // also output 1) and output 2. For the second one the input wins, as it is assigned last.
        if (mode & QarIZebArg::Out) parameter = UsedParameters().OutputAt(++bound.outputs);
        if (mode & QarIZebArg::In) parameter = UsedParameters().InputAt(++bound.inputs);
        bound.parameters.Append(parameter);
    }
    return bound_ = std::move(bound);
}

QarZebRelationFeat::Findings& QarZebRelationFeat::ToBeFound() const
{
    // Findings live inside the binding, so they are to be fetched through Bind each time and not
    // held while something may bind anew.
    std::unique_ptr<Findings>& findings = Bind().findings;
    if (!findings) findings = std::make_unique<Findings>();
    return *findings;
}

static bool IsList(const QarIZebParm_var& parameter)
{
    return parameter && parameter->Type()->IsaKindOf(QarParmDictionary::ListType);
}

// The one that a formula computes is no argument.
bool QarZebRelationFeat::HasListArguments() const
{
    const QarListValQarBaseUnknown_var& outputs = *OutParameters();
    // Starts below the last output if the relation computes it: with 3 outputs it looks at 2 and 1
    // only.
    for (int i = outputs.Size() - ComputesOutput(); i > 0; --i)
        if (IsList(outputs[i])) return true;
    return std::ranges::any_of(*InParameters(), IsList);
}

QarIZebTerm_var QarZebRelationFeat::Body() const
{
    // Null also for a text that is there but can't be evaluated. Callers take that as a text that
    // does nothing with its parameters.
    const QarIZebExpressionTree_var text = Text();
    return text && Text()->CanBeEvaluated() ? text->AccessTreeRoot()->GetSubExpr(0) : NULL_var;
}

QarIZebParm_var QarZebRelationFeat::Binding::ParameterOf(QarZebTerm& term) const
{
    const QarZebFvar* variable = term.AsVariable();
    if (!variable) return NULL_var;
    // The map from name to place is built on the first question and kept with the binding. Places
    // count from 1, like the list of parameters, and if a name came twice, the first would hold.
    if (!places) {
        places = std::make_unique<std::unordered_map<QarUnicodeString, int>>();
        int place = 0;
        for (const QarIZebArg_var argument : *signature->Prototype()) places->try_emplace(argument->Name(), ++place);
    }
    const auto place = places->find(variable->Name());
    // Null for a name that is no argument, such as a local variable, and for an argument that
    // isn't the relation's own.
    return place == places->end() ? QarIZebParm_var() : QarIZebParm_var(parameters[place->second]);
}

const QarZebRelationFeat::ListUses& QarZebRelationFeat::UsesOfLists() const
{
    static const ListUses none;
    if (const auto& known = Found().listUses) return *known;
    // Without changed lists the body needn't be walked at all, and nothing is recorded.
    if (!ChangedLists().Size()) return none;
    ListUses& uses = ToBeFound().listUses.emplace();
    for (const QarVar<QarSpecObject>& list : StoredChangedLists()) {
        const ObjectUse use = UseOf(*list);
        // A list that the text never mentions counts as only filled too, since nothing reads it.
        if (!use.isRead) uses.onlyFilled.Append(list);
        if (use.isEmptied) uses.emptied.Append(list);
    }
    return uses;
}

bool QarZebRelationFeat::OnlyFills(const QarSpecObject& list) const
{
    // The interface is asked first, so that an object that is no list doesn't start the search
    // through the text.
    return list.FindInterface(IID_QarIList) && UsesOfLists().onlyFilled.Locate(&list);
}

bool QarZebRelationFeat::Empties(const QarSpecObject& list) const { return UsesOfLists().emptied.Locate(&list); }

namespace
{
// Gathers from a text, a term at a time, what it does with an object.
class UseOfObject
{
  public:
    using Test = std::function<bool(QarZebTerm&)>;

    // `mayBe`: also for what the text computes, as List(a).GetItem(1).
    UseOfObject(const QarSpecObject& object, Test is, Test mayBe)
        : object_(object), is_(std::move(is)), mayBe_(std::move(mayBe))
    {
    }

    // Relies on operands coming before the term that holds them: an attribute is noted as read
    // before the assignment around it can take that back, and a block comes after its contents,
    // which is how its end is recognised.
    void Note(QarZebTerm& term, const QarZebTerm* parent)
    {
        if (&term == emptiedIn_) emptiedIn_ = nullptr;
        // Counts each mention of the object. All later sets this against the mentions that are
        // explained by a call, a change or a comparison by attribute.
        uses_ += is_(term);
        const QarZebFctExpr* call = term.AsCall();
        if (!call || !call->SubExpressions()->Size()) return;
        const bool readsName = call->Prototype()->Name() == "Name"; // as an attribute, or by the method
        if (readsName || QarCast<QarZebExprAttr>(&term)) readAttributes_.push_back(call);
        const QarZebExprAttr* written = QarZebExprAttr::WrittenBy(*call);
        written ? NoteWriting(*written) : NoteCall(*call, parent);
    }

    // Of a mere value the text only reads the details: the relation hears of another value as of its input.
    QarZebRelation::ObjectUse All(bool isValue) const
    {
        // Works only after the whole walk, because until then an attribute that seems to be read
        // may still turn out to be written.
        unsigned details = details_;
        int toldApart = 0; // of its uses
        for (const QarZebFctExpr* attribute : readAttributes_) {
            const QarUnicodeString name = attribute->Prototype()->Name();
            if (mayBe_(attribute->Operand(0))) details |= static_cast<unsigned>(QarZebNewsOf(name));
            toldApart += is_(attribute->Operand(0)) && QarZebTellsApart(object_, name);
        }
        const bool isExamined = details & static_cast<unsigned>(QarZebNews::Content);
        // The object is read if some mention is left unexplained. For L.Append(x) there is 1 use
        // and 1 change, so it isn't read; for L.Append(L) there are 2 uses and 1 change, so it is.
        const bool isRead = uses_ > calls_ + changes_ + toldApart;
        return {isValue ? isExamined : isRead, calls_ > 0, isEmptied_, details};
    }

  private:
    // Every bit set, for cases where the text doesn't show which details are read.
    static constexpr unsigned allDetails = ~0U;

    void NoteWriting(const QarZebFctExpr& attribute)
    {
        // The target of an assignment was noted as a read attribute when the walk met it, and must
        // not count as one.
        std::erase(readAttributes_, &attribute);
        changes_ += is_(attribute.Operand(0));
    }

    // Whether the call neither reads what others have put into the list, nor depends on it. That is what all calls do
    // that edit the items once the text has emptied the list.
    bool OnlyFills(const QarZebFctExpr& call) const
    {
        // After RemoveAll the list holds only what this text puts in, so a later edit in the same
        // block doesn't depend on what others have stored.
        return QarZebFillsList(call) || (emptiedIn_ && call.Prototype()->Has(QarZebTrait::ChangesObject));
    }

    // Laws are called by Evaluate, which gives them mere values, actions and scripts by Run.
    void NoteCall(const QarZebFctExpr& call, const QarZebTerm* parent)
    {
        // The order of the cases matters: Evaluate and Run are taken by name before the traits are
        // looked at, so a call counts either as a call or as a change, not as both.
        const QarZebSignature& method = *call.Prototype();
        const QarUnicodeString name = method.Name();
        const bool isOfObject = is_(call.Operand(0));
        if (name == "Evaluate" || name == "Run") {
            calls_ += isOfObject;
            // Operand 0 is the object that is run, so the arguments start at 1. What is run may
            // read anything of an argument; for Evaluate the condition on the name ends the loop
            // at once.
            for (int i = 1; name == "Run" && i < call.SubExpressions()->Size(); ++i)
                if (mayBe_(call.Operand(i))) details_ = allDetails;
        } else if (OnlyFills(call) || method.Has(QarZebTrait::SetsAttribute)) {
            // A call that fills by size counts as two changes, which covers two mentions of the
            // list: 2 uses against 2 changes leave it unread.
            if (isOfObject) changes_ += QarZebFillsListBySize(call) ? 2 : 1;
            if (isOfObject && name == "RemoveAll") NoteEmptying(parent);
        } else if (method.Has(QarZebTrait::ReadsByName | QarZebTrait::RunsText) && mayBe_(call.Operand(0))) {
            // The name of the attribute, or the text that is run, is known only at run time, hence
            // all details.
            details_ = allDetails;
        }
    }

    void NoteEmptying(const QarZebTerm* parent)
    {
        // Stays true for the rest of the walk, whereas emptiedIn_ ends with its block: after a
        // RemoveAll in an inner block, the code behind that block can't count on an empty list.
        isEmptied_ = true;
        // An outer block that is already noted is kept, since it lasts longer than one nested in
        // it.
        if (!emptiedIn_ && parent && parent->Type()->IsaKindOf(QarZebContext::ClauseType)) emptiedIn_ = parent;
    }

    // Held by reference, so the object must outlive the walk.
    const QarSpecObject& object_;
    const Test is_, mayBe_;
    int uses_ = 0, calls_ = 0, changes_ = 0;
    const QarZebTerm* emptiedIn_ = nullptr; // the block, until it ends
    unsigned details_ = 0;
    bool isEmptied_ = false;
    std::vector<const QarZebFctExpr*> readAttributes_;
};
} // namespace

QarZebRelation::ObjectUse QarZebRelationFeat::UseOf(const QarSpecObject& object) const
{
    const QarIZebTerm_var body = Body();
    // No body to evaluate means no use: nothing read, called, emptied or examined.
    if (!body) return {};
    const Binding& bound = Bind();
    // Compares the features behind the parameters, not the parameters themselves, as an object may
    // be reached through a parameter that points to it.
    const auto isObject = [&](QarZebTerm& term) {
        const QarIZebParm_var parameter = bound.ParameterOf(term);
        return parameter && FeatureBehind(parameter) == QarISpecObject_var(const_cast<QarSpecObject*>(&object));
    };
    const auto mayBeObject = [&](QarZebTerm& term) {
        const QarZebFvar* variable = term.AsVariable();
        // A variable that isn't constant, or the result of a call, may hold any object at run
        // time. A variable bound to a parameter is known and is excluded on the next line.
        const bool isComputed = variable ? !variable->IsConst() : term.AsCall() != nullptr;
        return isObject(term) || (isComputed && !bound.ParameterOf(term));
    };
    UseOfObject use(object, isObject, mayBeObject);
    for (QarZebTreeWalk walk(body->Node()); QarZebTerm* term = walk.Next();) use.Note(*term, walk.Parent());
    // A parameter that isn't a list counts as a mere value, for which All judges by the content
    // details and not by the count of uses.
    return use.All(object.FindInterface(IID_QarIZebParm) && !object.FindInterface(IID_QarIList));
}

// The object of which the call may set the activity. Null for other calls.
static QarZebTerm* SwitchedBy(const QarZebFctExpr& call)
{
    // An assignment is settled by the attribute's name alone: writing "Activity" gives its owner,
    // and any other attribute gives null.
    if (const QarZebExprAttr* written = QarZebExprAttr::WrittenBy(call))
        return written->Prototype()->Name() == "Activity" ? &written->Operand(0) : nullptr;
    const QarZebSignature& method = *call.Prototype();
    // The type is that of the third argument in the prototype, counted from 1. It is looked at
    // only if the method sets an attribute, since other methods may have fewer arguments.
    const bool setsBoolean = method.Has(QarZebTrait::SetsAttribute) &&
                             QarIZebArg_var((*method.Prototype())[3])->Type() == QarParmDictionary::BooleanType;
    return setsBoolean ? &call.Operand(0) : nullptr; // only the run may tell the name of the attribute
}

std::unordered_set<const QarSpecObject*> QarZebRelationFeat::FindSwitched() const
{
    std::unordered_set<const QarSpecObject*> switched;
    const QarIZebTerm_var body = Body();
    // Without features inside, the walk is spared and the set stays empty.
    if (!body || !HasFeaturesInside()) return switched;
    const Binding& bound = Bind();
    for (QarZebTreeWalk walk(body->Node()); QarZebTerm* term = walk.Next();)
        if (QarZebTerm* object = term->AsCall() ? SwitchedBy(*term->AsCall()) : nullptr) {
            const QarISpecObject_var feature = FeatureBehind(bound.ParameterOf(*object));
            switched.insert(QarSpecObject::Of(feature));
        }
    return switched;
}

bool QarZebRelationFeat::Switches(const QarSpecObject& relation) const
{
    // Relations of other kinds answer without a walk.
    if (!Kind().IsProgram()) return false;
    if (const auto& known = Found().switched) return known->contains(&relation);
    // Found before ToBeFound is called, because FindSwitched binds as well, and a new binding
    // would come with new findings.
    const std::unordered_set<const QarSpecObject*> switched = FindSwitched();
    return ToBeFound().switched.emplace(switched).contains(&relation);
}

bool QarZebRelationFeat::HasAllParameters() const
{
    const Binding& bound = Bind();
    if (numbered_ && numbered_->IsAwaited()) return false;
    const auto isThere = [](const QarIZebParm_var& parameter) { return !!parameter; };
    // The stored parameters must match the text in number, and each own argument must have one. A
    // formula with two inputs needs 2 inputs, 0 + 1 outputs, as its output isn't in the text, and
    // 2 bound parameters for its 2 own arguments.
    return bound.signature && CanUseParameters() && InParametersAndPubs()->Size() == bound.inputs &&
           OutParametersAndPubs()->Size() == bound.outputs + ComputesOutput() &&
           std::ranges::count_if(bound.parameters, isThere) == bound.own;
}

bool QarZebRelationFeat::CanUseParameters() const
{
    // The base class decides first; the lists are looked at only if it agrees.
    if (!QarZebRelation::CanUseParameters()) return false;
    return !QarDuvList::DoesAnyLackItems() || !FindLackingList(Bind().parameters); // else the text may stay unread
}

bool QarZebRelationFeat::FindLackingList(const QarListValQarBaseUnknown_var& arguments) const
{
    // The places in the given list must be those of the prototype, as in the binding. Null places
    // are passed on to the test like the others.
    for (int i = 1; i <= arguments.Size(); ++i)
        if (QarDuvList::LacksItems(QarZebExprServices::ObjectIn(arguments[i])) &&
            ReadsItemsOf((*Text()->Signature()->Prototype())[i]))
            return true;
    return false;
}

// Editing a list doesn't need the items that it has, nor does putting it into another one.
static bool NeedsItemsOf(const QarZebFctExpr& call, int operand)
{
    const QarZebSignature& method = *call.Prototype();
    const QarUnicodeString name = method.Name();
    // In a.IndexOf(b) the items of a are searched, but b, as operand 1, is only the item looked
    // for, so its own items don't matter.
    const bool isItem = name == "IndexOf" && operand;
    return call.OperandMode(operand) & QarIZebArg::In && !isItem && name != "Size" &&
           !method.Has(QarZebTrait::ChangesObject);
}

bool QarZebRelationFeat::ReadsItemsOf(const QarIZebArg_var& list) const
{
    const QarIZebTerm_var body = Body();
    if (!body) return false;
    const auto isIt = [&](QarZebTerm& term) { return term.AsVariable() && term.AsVariable()->Name() == list->Name(); };
    // A text that consists of the list alone hands it over whole, and has no call around it that
    // the walk could find.
    if (isIt(body->Node())) return true;
    for (QarZebTreeWalk walk(body->Node()); QarZebTerm* term = walk.Next();)
        if (const QarZebFctExpr* call = term->AsCall())
            for (int i = 0; i < call->SubExpressions()->Size(); ++i)
                if (isIt(call->Operand(i)) && NeedsItemsOf(*call, i)) return true;
    // Other mentions, outside the operands of calls, don't count as reading the items.
    return false;
}

QarListValQarBaseUnknown_var QarZebRelationFeat::OwnArguments(const QarIZebSignature_var& signature) const
{
    QarListValQarBaseUnknown_var own;
    if (!signature) return own;
    // Keeps the order of the prototype, on which CheckParameters and SetParameters rely to pair by
    // position.
    for (const QarIZebArg_var argument : *signature->Prototype())
        if (IsOwn(argument)) own.Append(argument);
    return own;
}

void QarZebRelationFeat::CheckKind(const QarIZebExpression_var& expression) const
{
    if (!QarZebExprServices::IsKind(expression->Type(), Kind().expression)) QarZebRaiseExc::RaiseInvalidType();
}

void QarZebRelationFeat::CheckParameters(const QarIZebSignature_var& signature,
                                         const QarListValQarBaseUnknown_var& parameters) const
{
    const QarListValQarBaseUnknown_var arguments = OwnArguments(signature);
    // A computed output comes on top of the arguments of the text: 2 own arguments of a formula
    // call for 3 parameters, the last one being the output.
    if (parameters.Size() != arguments.Size() + ComputesOutput()) QarZebRaiseExc::RaiseWrongNumberArg();
    // Runs over the arguments only, so the type of a computed output isn't checked here.
    for (int i = 1; i <= arguments.Size(); ++i) {
        const QarIZebArg_var argument = arguments[i];
        if (QarJuxServices::IsaKindOf(parameters[i], argument->Type())) continue;
        QarZebRaiseExc::RaiseWrongTypesArg();
    }
}

void QarZebRelationFeat::SetParameters(const QarIZebSignature_var& signature,
                                       const QarListValQarBaseUnknown_var* parameters)
{
    static const QarUnicodeString owner = "Knowledge Relation", reason = "QarZebRelationFeat SetParameters";

    // Null is taken as an empty list: the former parameters go and none follow.
    const QarListValQarBaseUnknown_var given = parameters ? *parameters : QarListValQarBaseUnknown_var();
    // Protects the parameters until the method ends, as they may be the very ones that
    // ClearParameters is about to let go.
    const QarZebProxiesServices::ListProtection held(given, owner, reason);
    const QarListValQarBaseUnknown_var arguments = OwnArguments(signature);
    ClearParameters();
    for (int i = 1; i <= given.Size(); ++i) {
        // With 2 arguments and 3 given parameters, the third is the output. It must be told apart
        // before arguments[i] is read, since there is no argument 3.
        const bool isComputed = ComputesOutput() && i == given.Size();
        QarZebRelation::Add(given[i], isComputed ? QarIZebArg::Out : QarIZebArg_var(arguments[i])->GetMode());
    }
}

void QarZebRelationFeat::Update(const QarIZebExpression_var& expression, QarListValQarBaseUnknown_var* parameters,
                                QarZeb::Boolean)
{
    // A null expression keeps the present text and renews only the parameters.
    const QarIZebExpression_var present = Expression(), next = expression ? expression : present;
    if (!Feature() || !next) return;
    // Both checks raise an error before anything is changed, so a refused call leaves text and
    // parameters as they were.
    CheckKind(next);
    if (parameters) CheckParameters(next->Signature(), *parameters);
    const auto take = [&] {
        if (!present) {
            Feature()->SetSpecObject(QARZEB_SPECKEY_relexpr, next);
        } else if (next != present) {
            // The present text stays the same object and takes over what the new one holds. The
            // new one is then deleted, so the caller must not use the expression it passed any
            // more.
            Text()->Replace(next);
            QarDelete(next);
        }
        TakeUp(parameters, !present);
    };
    // All changes run inside Rework, after the checks.
    Rework(take, Outcome::Off);
}

// The parameters of a new text.
void QarZebRelationFeat::TakeUp(const QarListValQarBaseUnknown_var* parameters, bool isFirstText)
{
    if (!Text()) return; // what a file had in its place took the relation along
    {
        // Display events are off only within this block, where text and parameters may not fit
        // each other yet. One notification follows when both are in place.
        const QarZebSetting quiet(areDisplayEventsOff_, true);
        ExpressionHasChanged();
        QarZebFoundObjects::Forget(*Feature());
        SetParameters(Text()->Signature(), parameters);
    }
    // Asked again, since the steps above may have changed what the relation is attached to.
    if (!Feature()) return;
    NoteEmptyLists();
    // Only a text that replaced another can leave placeholders of the former one behind.
    if (!isFirstText) RemoveStalePlaceholders();
    QarZebTellReaders(Feature(), QarZebNews::Text);
    SendChangeVisuNotification();
    QarZebRecordChange(Feature(), QarZebChangeKind::Change, "QarZebRelationFeat::Update ");
}

// Of inputs that were deleted and that the text doesn't name any more.
void QarZebRelationFeat::RemoveStalePlaceholders()
{
    const QarUnicodeString prefix = QarGetNlsString("QarMethodName", "DeletedPrefix");
    // An empty prefix would tell no placeholder from any other child, so nothing is removed.
    if (!prefix.GetLengthInChar()) return;
    // A placeholder that still serves as a parameter has to stay, whatever its name.
    const auto isUsed = [&](const QarISpecObject_var& child) {
        return std::ranges::any_of(*Parameters(),
                                   [&](const QarIZebParm_var& parameter) { return FeatureBehind(parameter) == child; });
    };
    const auto remove = [&](const char* interfaceName, auto nameOf) {
        QarListValQarISpecObject_var children;
        // The children are gathered before the first is removed, so the loop doesn't run over a
        // list that changes.
        QarZebDescendants::GetDirectChildren(interfaceName, children);
        for (const QarISpecObject_var& child : children)
            if (nameOf(child).SearchSubString(prefix) >= 0 && !isUsed(child)) Feature()->Remove(child);
    };
    remove(QarIZebParm::ClassName(), [](const QarIZebParm_var& parameter) { return parameter->Name(); });
    // Features are judged by their variable name instead of Name(). Setting ZEB_NOVISIT leaves out
    // this second pass.
    if (!QarGetEnv("ZEB_NOVISIT")) remove(QarIZebFeature::ClassName(), &QarZebParmServices::GetVariableName);
}

void QarZebRelationFeat::Add(const QarIZebParm_var& parameter, QarIZebArg::Mode mode)
{
    QarZebRelation::Add(parameter, mode);
    // Called after the base class has added the parameter, so that what is derived next already
    // includes it.
    ExpressionHasChanged();
}

void QarZebRelationFeat::ClearParameters()
{
    ExpressionHasChanged();
    // The stored value goes together with the parameters, but only if there is a feature to hold
    // it.
    if (Feature()) Feature()->ClearValue(QARZEB_SPECKEY_intermede);
    QarZebRelation::ClearParameters();
}

void QarZebRelationFeat::Replace(const QarIZebParm_var& old, const QarIZebParm_var& replacement)
{
    // The parameter is exchanged first; the shown text, which may contain its name, is renewed
    // after that.
    QarZebRelation::Replace(old, replacement);
    ExpressionHasChanged();
    SendChangeVisuNotification();
}

// The text as it is shown

QarZebShownNames QarZebRelationFeat::ShownNames(const QarIParmPublisher_var& publisher) const
{
    std::vector<QarZebShownNames::Argument> arguments;
    const Binding& bound = Bind();
    // Null unless the relation is a law, and then no argument is marked as a parameter of the law.
    const QarISpecObject_var law = QarIZebLaw_var(Feature());
    for (int i = 1; i <= bound.parameters.Size(); ++i) {
        const QarIZebArg_var argument = (*bound.signature->Prototype())[i];
        // Names are taken from the stored parameter, which may differ from the one used in its
        // place.
        const QarIZebParm_var parameter = UsedParameters().AsStored(bound.parameters[i]);
        const QarUnicodeString ofCall = NameOfCallArgument(argument);
        const bool isOfCall = ofCall.GetLengthInChar() > 0;
        const QarISpecObject_var feature = parameter;
        // A name given by the call goes before the name of the parameter. The last value marks a
        // parameter that lies directly under the law.
        arguments.push_back({parameter, isOfCall ? ofCall : QarZebExprServices::NameInText(parameter, publisher),
                             argument->GetMode(), law && feature && feature->GetFather() == law});
    }
    QarZebOwnNames own = Text() ? Text()->OwnNames() : QarZebOwnNames();
    // Names of call arguments are added to the text's own variables, so that they count as taken
    // too.
    for (const QarUnicodeString& name : NamesOfCallArguments()) own.variables.Append(name);
    return {std::move(arguments), own, publisher};
}

void QarZebRelationFeat::ProduceParametersToCopy(QarListValQarBaseUnknown_var* parameters,
                                                 QarListValQarUnicodeString* names,
                                                 const QarIParmPublisher_var& publisher) const
{
    // Names and parameters are independent: either pointer may be null, and then that half is left
    // out.
    if (names)
        for (const QarUnicodeString& name : ShownNames(publisher).All()) names->Append(name);
    if (!parameters) return;
    for (const QarIZebParm_var parameter : Bind().parameters)
        if (parameter) parameters->Append(UsedParameters().AsStored(parameter));
    // The computed output comes last, in the position where CheckParameters and SetParameters
    // expect it.
    if (const QarIZebParm_var output = ComputesOutput() ? Output() : QarIZebParm_var())
        parameters->Append(UsedParameters().AsStored(output));
}

QarUnicodeString QarZebRelationFeat::ViewBody(const QarIParmPublisher_var& publisher) const
{
    return Text() ? Text()->ViewBody(ShownNames(publisher).All()) : QarUnicodeString();
}

QarUnicodeString QarZebRelationFeat::Body(const QarZeb::Boolean& force, const QarIParmPublisher_var& publisher)
{
    // The new text is stored whether or not anyone is told. Without a publisher, names are shown
    // relative to the root.
    const QarUnicodeString former = std::exchange(body_, ViewBody(publisher ? publisher : Root()));
    // Tells the display only when asked to and only if the text differs, so repeated calls with
    // the same result stay silent.
    if (force && former != body_) SendChangeVisuNotification();
    return body_;
}

void QarZebRelationFeat::InsertCB(const QarIZebParm_var& parameter, int mode, int isParameter,
                                  const QarISpecObject_var& stored)
{
    const QarISpecEvents_var own = Feature();
    // Needs both a parameter that sends events and a feature to subscribe with; otherwise only the
    // base class's part is done.
    if (const QarIParmEvents_var events = parameter; events && own)
        own->AddSubscription(events, events->GetRenameNotification(), &QarZebRelationFeat::RespondingToRenameNotif,
                             "QarIZebRelation", this);
    QarZebRelation::InsertCB(parameter, mode, isParameter, stored);
}

void QarZebRelationFeat::RemoveCB(const QarIZebParm_var& parameter, int mode, int isParameter,
                                  const QarISpecObject_var& stored)
{
    const QarISpecEvents_var own = Feature();
    // Mirrors InsertCB: the same notification and the same interface name, so that the rename
    // subscription is taken back before the base class removes its own.
    if (const QarIParmEvents_var events = parameter; events && own)
        own->RemoveSubscriptionsOn(events, events->GetRenameNotification(), "QarIZebRelation");
    QarZebRelation::RemoveCB(parameter, mode, isParameter, stored);
}

void QarZebRelationFeat::RespondingToRenameNotif(const char*, void*, QarNotification*, void*, int)
{
    // A notification may still come when the relation has no feature or is no longer subscribed,
    // and is then ignored.
    if (!Feature() || !IsSubscribed()) return;
    // The names in the derived text are outdated, so it is invalidated before the output and the
    // display are told to look again.
    ExpressionHasChanged();
    ChangeVisuForOut();
    SendChangeVisuNotification();
}
