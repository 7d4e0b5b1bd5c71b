/*
 * Runs a program text with the values of a call. Run checks the action, lets FillIn put the values
 * in the places of the arguments, has UpdateInputs refresh what the text reads, and leaves the
 * execution to RunWith, either inside the caller's evaluation or on its own. All of this rests on
 * the stored signature, which Description parses and caches. ModifyAction changes signature and
 * body together, and restores the old signature when the body is refused.
 */
#include "QarJuxAction.h"

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarEnvironment.h"
#include "QarIJuxGarbageCollector.h"
#include "QarIJuxReaction.h"
#include "QarISynchronize.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarSpecUpdate.h"
#include "QarZebArgumentValue.h"
#include "QarZebExprServices.h"
#include "QarZebInnerEvaluation.h"
#include "QarZebMajordomeAction.h"
#include "QarZebParseException.h"
#include "QarZebRunningText.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebTermFactory.h"
#include "QarZebTextNesting.h"
#include "QarZebValueServices.h"

#include <algorithm>

void QarJuxAction::ChangeComponentState(int from, int to)
{
    QarZebRelationPgFeat::ChangeComponentState(from, to);
    if (Feature()) QarSpecUpdate::WaitForCalls(*Feature());
}

bool QarJuxAction::DoCallersRead(const QarBaseUnknown_var& input) const
{
    // A null input counts as read. Any other does so only if it is neither an output nor one of
    // the lists that the text changes.
    const auto isIt = [&](const QarBaseUnknown_var& changed) { return AreSame(changed, input); };
    return !input || (!OutParameters()->Locate(input) && std::ranges::none_of(ChangedLists(), isIt));
}

// Arguments

QarUnicodeString QarJuxAction::GetSignature() const
{
    return Feature() ? Feature()->GetString(QARZEB_SPECKEY_signature) : QarUnicodeString();
}

static QarIZebSignature_var ReadDeclaration(const QarUnicodeString& text)
{
    QarIZebSignature_var signature;
    // No declaration is not a syntax error, so an empty text isn't parsed and gives null.
    if (!text.GetLengthInChar()) return signature;
    // Takes ownership of the parser's error object and drops it. Callers recognise a failure by
    // the null signature.
    const std::unique_ptr<const QarZebParseError> error(
        QarZebTermFactory::myFactory_.ParseSignature("SignatureName", text, signature));
    return signature;
}

// Reads the signature again when it has changed, since an undo may bring another one at any time.
const QarIZebSignature_var& QarJuxAction::Description() const
{
    const QarUnicodeString declaration = GetSignature();
    // Before the first reading both texts are empty for an action without signature, and the null
    // description is already right.
    if (declaration == declaration_) return description_;
    // Any query may lead to this reading, so its errors are not kept. ModifyAction calls
    // ReadDeclaration directly, and there they are.
    const QarErrorScope errors(QarErrorScope::Forget);
    description_ = ReadDeclaration(declaration);
    // Stored after the parse, so that an exception there leaves the old text and the next call
    // tries again.
    declaration_ = declaration;
    return description_;
}

QarIZebSignature_var QarJuxAction::GetDescription() { return Description(); }

QarUnicodeString QarJuxAction::NameOfCallArgument(const QarIZebArg_var& argument) const
{
    // Places count from 1; 0 means that the argument isn't filled by a call.
    const int place = QarZebMajordomeAction::PlaceOf(argument);
    if (!place) return {};
    const bool isDeclared = Description() && place <= Description()->PrototypeSize();
    // The text may still use a place beyond a shortened signature. With two declared arguments,
    // place 3 gets the name that stands for a missing object.
    if (!isDeclared) return QarZebExprServices::NameInText(NULL_var, NULL_var);
    return QarZebValueServices::AsWritten(QarIZebArg_var((*Description()->Prototype())[place])->Name());
}

QarListValQarUnicodeString QarJuxAction::NamesOfCallArguments() const
{
    QarListValQarUnicodeString names;
    if (Description())
        for (const QarIZebArg_var argument : *Description()->Prototype())
            names.Append(QarZebValueServices::AsWritten(argument->Name()));
    return names;
}

// Texts

std::unique_ptr<QarZebMajordomeParm> QarJuxAction::MakeMajordome(const QarListValQarBaseUnknown_var* candidates,
                                                                 const QarZeb::Boolean& named,
                                                                 const QarIParmPublisher_var& publisher,
                                                                 const QarListValQarBaseUnknown_var& others) const
{
    return std::make_unique<QarZebMajordomeAction>(candidates, named, publisher, Description(), others);
}

int QarJuxAction::ModifyAction(QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& signature,
                               const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                               const QarZeb::Boolean& named)
{
    // An unreadable signature is refused before anything is changed. An empty one is allowed.
    if (!Feature() || (signature.GetLengthInChar() && !ReadDeclaration(signature))) return 0;
    const QarUnicodeString former = GetSignature();
    const auto declare = [&](const QarUnicodeString& text) {
        // Writes only a real difference, so the feature isn't touched for an unchanged signature.
        if (text != GetSignature()) Feature()->SetString(QARZEB_SPECKEY_signature, text);
    };
    const QarZebSetting declaredAnew(isDeclaredAnew_, signature != former);
    // Has to be stored before the body is dealt with, because MakeMajordome passes on
    // Description(), which reads the stored signature.
    declare(signature);
    try {
        if (Modify(candidates, body, publisher, named)) return 1;
    } catch (...) {
        // An exception must not leave the new signature beside the old body, so it is taken back
        // here just as after a plain refusal.
        declare(former);
        throw;
    }
    declare(former);
    return 0;
}

// Calls

HRESULT QarJuxAction::IsActivated(int& active)
{
    active = 0;
    return S_OK;
}

HRESULT QarJuxAction::ActivityFacet(QarIZebParm_var& activity)
{
    activity = NULL_var;
    return S_OK;
}

bool QarJuxAction::FillIn(const QarListValQarBaseUnknown_var& values, QarListValQarBaseUnknown_var& arguments,
                          const QarZebEvalContext* caller) const
{
    // This is the prototype of the text, which also holds parameters of the document; those have
    // place 0 and are passed over. If the text uses places 1 and 2 and the call gives one value,
    // place 1 is filled and place 2 is refused. A missing value for an argument that the text
    // doesn't use goes unnoticed.
    const QarListValQarBaseUnknown_var& prototype = *Text()->Signature()->Prototype();
    for (int i = 1; i <= arguments.Size(); ++i) {
        const int place = QarZebMajordomeAction::PlaceOf(prototype[i]);
        if (!place) continue;
        if (place > values.Size()) {
            Refuse(
                QarGetNlsString("QarScriptError", "ArgumentCount",
                                {Name(), QarNumberText(values.Size()), QarNumberText(Description()->PrototypeSize())}),
                caller);
            return false;
        }
        QarIZebParm_var value;
        ParameterFromSpec(values[place], value);
        value = QarZebArgumentValue(value, prototype[i]);
        // The type is checked against the text's own argument, after the value has been adapted to
        // it.
        const QarIZebType_var declared = QarIZebArg_var(prototype[i])->Type()->GetValueType();
        if (!value) { // else the value of the last call would stay
            value = QarParmDictionary::GetVolatileFactory()->CreateParm(declared, "");
        } else if (!QarZebExprServices::IsaKindOf(value, declared)) {
            Refuse(QarDuvEvaluationError::BadTypeText(value->Type(), declared), caller);
            return false;
        }
        arguments[i] = value;
    }
    return true;
}

// Reports why a call can't run: as an error of the caller if that is a text, else of the action.
void QarJuxAction::Refuse(const QarUnicodeString& cause, const QarZebEvalContext* caller) const
{
    // With a caller this may return, so each use of Refuse is followed by leaving the method.
    if (caller) return QarDuvEvaluationError::RaiseInContext(cause, caller);
    QarDuvEvaluationError(QarIZebNaming_var(this), cause).Throw();
}

// Such a link keeps its last value while the other document can't be reached, so that isn't an error.
static bool IsLinkToDocument(const QarISynchronize_var& input)
{
    return input && input->IsA() == std::string_view("QarZebParmExternalLink");
}

// Leaves out the source of a reaction: the action runs while that changes, so it is as up to date as it can be.
void QarJuxAction::UpdateInputs(const QarListValQarBaseUnknown_var& values) const
{
    static const bool isIgnored = QarGetEnv("NO_UPDATE_ERROR_SHOWN") != nullptr;

    const bool belongsToReaction = bool(QarReactionOf(Feature()));
    // A copy, so that an update which changes the action's inputs doesn't disturb the loop.
    const QarListValQarBaseUnknown_var inputs = *InParameters();
    for (const QarIZebParm_var input : inputs) {
        if (belongsToReaction && values.Locate(input)) continue;
        const QarISpecObject_var feature = FeatureBehind(input);
        QarUnicodeString reason;
        // The update runs in any case; the environment variable and the link test only decide
        // whether its failure is raised.
        if (!QarJuxServices::Update(feature, &reason) && !isIgnored && !IsLinkToDocument(feature))
            QarDuvEvalUpdateError(QarIZebNaming_var(this), reason).Throw();
    }
}

namespace
{
// Lives while an action runs in the evaluation context of its caller, and leaves that as it was. Errors that arise
// meanwhile are told about the action, not the caller.
class InnerRun
{
  public:
    InnerRun(const QarZebEvalContext* caller, const QarIZebNaming_var& action)
        : caller_(caller->Relation()),
          action_(action),
          place_(caller),
          errors_(QarErrorScope::HandOn, caller),
          running_(*action, QarZebRunningText::Call)
    {
    }
    InnerRun(const InnerRun&) = delete;
    ~InnerRun()
    {
        // This body runs before the members are destroyed, so errors get their new name before
        // errors_ ends. Only those without a relation or with the caller's are renamed. If A calls
        // B and B calls C, an error in C is named C when C ends, and keeps that name when B ends.
        for (QarJUXError* recorded : QarDuvErrorManager::Instance()->ErrorList(QarDuvEvaluationError::ClassName())) {
            auto* error = QarCast<QarDuvEvaluationError>(recorded);
            if (!error->GetRelation() || error->GetRelation() == caller_) error->SetRelation(action_);
        }
    }

  private:
    const QarIZebNaming_var caller_, action_;
    const QarZebPlaceInText place_;
    const QarErrorScope errors_;
    const QarZebRunningText running_;
};

// What the outermost run of an action has made for itself goes at its end.
class Garbage
{
  public:
    explicit Garbage(const QarIJuxGarbageCollector_var& collector) : collector_(collector)
    {
        // Starts from an empty record, so that only what this run makes is deleted at its end. A
        // null collector makes the whole object do nothing.
        if (collector_) collector_->Clear();
    }
    Garbage(const Garbage&) = delete;
    ~Garbage()
    {
        // Being in the destructor, this also happens when the run ends by an exception.
        if (collector_) collector_->DeleteObjects(nullptr);
    }

  private:
    const QarIJuxGarbageCollector_var collector_;
};
} // namespace

void QarJuxAction::Run(QarListValQarBaseUnknown_var* given, const QarIZebParm_var&,
                       const QarZebEvalContext* caller) const
{
    auto& self = const_cast<QarJuxAction&>(*this);
    const QarBaseUnknown_var held = this; // it may delete itself
    const QarErrorScope errors(QarErrorScope::HandOn, caller);
    if (!Feature() || self.IsBlocked()) return;
    if (!Description()) {
        // An action without signature does nothing, silently; one whose signature can't be read
        // reports an error.
        const bool isDamaged = GetSignature().GetLengthInChar() > 0;
        if (isDamaged) Refuse(QarGetNlsString("QarHuxExpressionEditorDlg", "ParseSignature_SyntaxError.Title"), caller);
        return;
    }
    if (!self.CheckIsEvaluable()) return;
    const QarListValQarBaseUnknown_var values = given ? *given : QarListValQarBaseUnknown_var();
    // Starts from the action's own parameters; FillIn then replaces the places that belong to the
    // call.
    QarListValQarBaseUnknown_var arguments = ArgumentParameters();
    if (!FillIn(values, arguments, caller)) return;
    if (LacksItems(arguments)) return Refuse(QarZebRelationParameters::WhyUnusable(arguments), caller);

    // Has to live until the end of Run, so that calls made by the text count as nested in this
    // one. A chain without end is then refused.
    const QarZebTextNesting texts;
    if (texts.IsEndless())
        return Refuse(QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "EndlessText"),
                      caller);
    // Comes after the checks, so a call that can't run doesn't set off updates.
    UpdateInputs(values);
    if (!Feature()) return; // deleted by what that has started
    // Must be asked before RunWith starts the text. It is false when the action calls itself,
    // directly or through others; then the intermediates and created objects still belong to the
    // outer run and must stay.
    const bool isOutermost = !Text()->IsRunning();
    const Garbage garbage(isOutermost ? QarIJuxGarbageCollector_var(this) : NULL_var);
    if (isOutermost) self.ClearIntermediates();
    self.RunWith(arguments, caller);
}

void QarJuxAction::RunWith(QarListValQarBaseUnknown_var& arguments, const QarZebEvalContext* caller)
{
    static const bool isIsolated = QarGetEnv("OVM_IsolateActionContext") != nullptr;

    // Inside a caller the text shares its evaluation context, and the listeners aren't called.
    // Without a caller, or with the environment variable set, it runs as a source of its own and
    // CallListeners follows.
    if (caller && !isIsolated) {
        const InnerRun inner(caller, this);
        return Text()->Run(&arguments, NULL_var, caller);
    }
    try {
        QarZebRelationFeat::Run(arguments, NULL_var, QarZebEvalContext::SourceAction);
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) { // it has told why
        // A caller has to stop too, so the exception goes on to it. Without one it ends here, and
        // the listeners are still called.
        if (caller) throw;
    }
    CallListeners();
}
