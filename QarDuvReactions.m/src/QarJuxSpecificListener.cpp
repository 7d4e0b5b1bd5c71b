/*
 * Hears the event of a reaction and runs the reaction's action with the objects concerned. For
 * value changes and updates it subscribes to the sources itself; other events come in through
 * OnAttributeChanged and OnSpecificEvent. A value change goes to QarZebReactionRow with its
 * source, while the other events pass through RunAtOnce to Run, which builds the arguments and
 * calls the action. The reaction is held weakly, so the handlers ask for it anew and do nothing
 * once it is gone.
 */
#include "QarJuxSpecificListener.h"

#include "QarEnvironment.h"
#include "QarErrorScope.h"
#include "QarIInstance.h"
#include "QarIJuxActivable.h"
#include "QarIJuxVBScript.h"
#include "QarIKnowledgeUpdateEvent.h"
#include "QarIMechanicalProperties.h"
#include "QarIParmEvents.h"
#include "QarISpecEvents.h"
#include "QarIZebFunction.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarParmNotification.h"
#include "QarSpecNotification.h"
#include "QarZebReactionRow.h"
#include "QarZebReportFailure.h"
#include "QarZebRunningText.h"
#include "QarZebScriptScreen.h"
#include "QarZebServices.h"
#include "QarZebSignature.h"

namespace
{
constexpr const char* valueChange = "ValueChange";
constexpr const char* update = "Update (MechanicalFeature: Feature): VoidType";
// With this prefix, a change of the attribute Mass is the event "AttributeModification:Mass".
constexpr const char* attributeChange = "AttributeModification:"; // and the attribute's name
constexpr const char* instantiation = "Instantiation (feature: Feature): VoidType";

// Listeners to values, by the identity of their reactions.
std::unordered_map<const QarBaseUnknown*, QarJuxSpecificListener*>& Followers()
{
    // The map is never destroyed, so a listener that dies while the program ends can still look
    // itself up.
    static auto& followers = *new std::unordered_map<const QarBaseUnknown*, QarJuxSpecificListener*>;
    return followers;
}

// A parameter is passed as it is, and another feature as a volatile parameter that refers to it.
// Anything else becomes null, which Run still appends, so the later arguments keep their
// positions.
QarIZebParm_var AsArgument(const QarBaseUnknown_var& object)
{
    if (const QarIZebParm_var parameter = object) return parameter;
    if (!QarISpecObject_var(object)) return NULL_var;
    return QarParmDictionary::GetVolatileFactory()->CreateObjectReference(object);
}

// Only an action that is a script needs a permission here: a text of the language asks for it where it starts a script.
bool MayRun(const QarISpecObject_var& action) { return !QarIJuxVBScript_var(action) || QarZebMayRunScript(action); }
} // namespace

// The identity is kept beside the weak reference because the destructor needs it as a key when the
// reaction may already be gone. A new listener to values takes over the entry of the former one.
QarJuxSpecificListener::QarJuxSpecificListener(const QarUnicodeString& event, const QarIJuxReaction_var& reaction)
    : event_(event), reaction_(reaction), identity_(reaction ? reaction->Identity() : nullptr)
{
    if (reaction) reaction->GetAction(action_);
    if (event == valueChange) Followers()[identity_] = this;
}

QarJuxSpecificListener::~QarJuxSpecificListener()
{
    SetSources({});
    // The entry may belong to a newer listener by now: if B was made for the same reaction before
    // A is destroyed, A must leave B's entry alone.
    if (const auto own = Followers().find(identity_); own != Followers().end() && own->second == this)
        Followers().erase(own);
}

bool QarJuxSpecificListener::IsInstanceMode() const { return event_ != valueChange && event_ != update; }

// Sources

void QarJuxSpecificListener::SetSources(const QarListValQarBaseUnknown_var& objects)
{
    // The map is emptied before the subscriptions end. An object that is listed twice is watched
    // once, since its identity is then already a key.
    for (const auto& [identity, source] : std::exchange(sources_, {})) Leave(source);
    for (const QarBaseUnknown_var& object : objects)
        if (object && !sources_.contains(object->Identity())) Watch(object);
}

// Objects that don't suit the event are passed over, such as a source that is no parameter when
// values are followed. The identity serves as the key in `sources_` and as the data of both
// callbacks, by which the handlers know their source.
void QarJuxSpecificListener::Watch(const QarBaseUnknown_var& object)
{
    auto* identity = const_cast<QarBaseUnknown*>(object->Identity());
    const auto add = [&](const char* change, QarEventMethod method, const char* deletion) {
        sources_[identity] = {object, AddCallback(object, change, method, identity),
                              AddCallback(object, deletion, &QarJuxSpecificListener::OnDeletion, identity)};
    };
    const QarIParmEvents_var parameter = object;
    const QarISpecEvents_var feature = object;
    if (event_ == valueChange && parameter) {
        add(parameter->GetChangeValueNotification(), &QarJuxSpecificListener::OnValueChange,
            parameter->GetDeleteNotification());
    } else if (event_ == update && feature) {
        // An object with an update notification of its own is heard through that, others through
        // the update stamp.
        const QarIKnowledgeUpdateEvent_var own = object;
        add(own ? own->GetUpdateNotification() : QarSpecNewEvents::UpdateStampEvent, &QarJuxSpecificListener::OnUpdate,
            feature->GetDeleteNotification());
    }
}

void QarJuxSpecificListener::Leave(const Source& source)
{
    RemoveCallback(source.object, source.change);
    RemoveCallback(source.object, source.deletion);
}

void QarJuxSpecificListener::OnDeletion(const char*, void*, QarNotification*, void* source, int)
{
    // Taking the entry out of the map first keeps the object and its subscription numbers alive in
    // `deleted` until Leave is done.
    if (const auto deleted = sources_.extract(static_cast<QarBaseUnknown*>(source))) Leave(deleted.mapped());
}

// Only listeners to values are in the table, so a reaction to another event gives null.
QarVar<QarJuxSpecificListener> QarJuxSpecificListener::Find(const QarBaseUnknown_var& reaction,
                                                            const QarBaseUnknown_var& source)
{
    const auto found = Followers().find(reaction->Identity());
    if (found == Followers().end() || !found->second->sources_.contains(source->Identity())) return NULL_var;
    return found->second;
}

// Events

void QarJuxSpecificListener::OnValueChange(const char*, void*, QarNotification* notification, void* source, int)
{
    const auto* change = QarCast<QarParmNotification>(notification);
    // A notification of another class can't tell whether the value really changed, and counts as a
    // change.
    if (change && !change->EffectiveChange()) return;
    if (const QarIJuxReaction_var reaction = Reaction())
        QarZebReactionRow::Add(reaction, static_cast<QarBaseUnknown*>(source));
}

void QarJuxSpecificListener::OnUpdate(const char*, void*, QarNotification*, void* source, int)
{
    const QarBaseUnknown_var feature = static_cast<QarBaseUnknown*>(source);
    const QarIMechanicalProperties_var properties = feature;
    // Deactivated features don't trigger the action; those without mechanical properties do.
    if (!properties || !properties->IsDeactivated()) RunAtOnce({feature});
}

HRESULT QarJuxSpecificListener::OnAttributeChanged(const QarIInstance_var& instance, const QarUnicodeString& name,
                                                   const QarIValue_var&)
{
    // Another attribute is no failure. E_FAIL is kept for the awaited event when the action can't
    // run.
    if (event_ != attributeChange + name) return S_OK;
    if (!CanRun()) return E_FAIL;
    RunAtOnce({instance});
    return S_OK;
}

HRESULT QarJuxSpecificListener::OnSpecificEvent(const QarIInstance_var&, const QarIZebSignature_var& event,
                                                const QarListValQarBaseUnknown_var& arguments)
{
    if (!event) return E_FAIL;
    const auto* signature = QarCast<QarZebSignature>(event->GetImpl());
    // The stored event may be written in the shown form of the signature or in its internal one;
    // either matches.
    if (event->Show() != event_ && (!signature || signature->InternalShow() != event_)) return S_OK;
    if (!CanRun()) return E_FAIL;
    const bool isOnlyOnce = event_ == instantiation;
    const QarISpecObject_var reaction = Reaction();
    // When the action didn't run, the reaction stays for the next instantiation. The action may
    // also have deleted the reaction, so IsNull is asked after the run.
    if (!RunAtOnce(arguments) || !isOnlyOnce || !reaction || reaction->IsNull()) return S_OK;
    // A reaction to an instantiation is removed after its run. In the definition of a user feature it stays, for each
    // instance.
    const QarISpecObject_var father = reaction->GetFather();
    if (father && !QarZebServices::IsSpecUnderUdF(reaction)) father->Remove(reaction);
    return S_OK;
}

// The action

bool QarJuxSpecificListener::CanRun() const { return QarIZebFunction_var(action_) && QarIJuxActivable_var(Reaction()); }

// The result is what OnSpecificEvent goes by when it decides whether a reaction to an
// instantiation is used up.
bool QarJuxSpecificListener::RunAtOnce(const QarListValQarBaseUnknown_var& objects) const
{
    const QarIJuxReaction_var reaction = Reaction();
    return reaction && QarZebReactionRow::RunAtOnce(reaction, [&] { return Run(objects); });
}

bool QarJuxSpecificListener::Run(const QarListValQarBaseUnknown_var& objects) const
{
    // Held, since the action may delete them.
    const QarIJuxReaction_var reaction = Reaction();
    const QarIZebFunction_var function = action_;
    if (!CanRun()) return false;
    // Made before the permission is asked, and in force until Run returns.
    const QarZebRunningText running(*reaction, QarZebRunningText::Event);
    if (!MayRun(action_)) return false;
    QarListValQarBaseUnknown_var arguments;
    for (const QarBaseUnknown_var& object : objects) arguments.Append(AsArgument(object));
    const QarErrorScope errors(QarGetEnv("NO_UPDATE_ERROR_SHOWN") ? QarErrorScope::Forget : QarErrorScope::Show);
    try {
        function->Run(&arguments, NULL_var, nullptr);
    } catch (...) {
        // An exception goes no further than this. Run still returns true, which says that the
        // action was started, not that it succeeded.
        QarZebReportFailure(reaction);
    }
    return true;
}
