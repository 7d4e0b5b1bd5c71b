/*
 * Switches a relation on and off and settles who drives its outputs. The activity parameter holds
 * the wish; its change event reaches RespondingToActivity, and FollowActivity then looks for
 * obstacles, takes or frees the outputs and starts an evaluation. An obstacle either postpones the
 * relation, which joins the blocked ones, or is raised and switches it off. Rework holds this
 * reaction back during a larger change and catches up at the end. The state in activity_ is shared
 * by all these steps.
 */
#include "QarZebRelation.h"

#include "QarAssertion.h"
#include "QarIParmEvents.h"
#include "QarIProxyParmEvents.h"
#include "QarISpecEvents.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarOneChange.h"
#include "QarParmNotification.h"
#include "QarSpecUpdate.h"
#include "QarZebBlockedRelations.h"
#include "QarZebDrivers.h"
#include "QarZebObstacle.h"
#include "QarZebReaders.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebRelationNeighbours.h"
#include "QarZebRelationOrder.h"
#include "QarZebReportFailure.h"
#include "QarZebServices.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <array>
#include <string_view>

// Whether the relation is active, which its activity parameter tells, and whether it may be.

// The activity parameter

QarIZebParm_var QarZebRelation::ExistingActivity() const { return OwnParameter(QARZEB_SPECKEY_relactive); }

QarIZebParm_var QarZebRelation::ActivityFacet() const
{
    // The parameter is made at the first need, with the value False. Without a feature or a
    // factory the result is null, which callers check.
    if (const QarIZebParm_var existing = ExistingActivity()) return existing;
    const QarIZebParmFactory_var factory = feature_ ? feature_->GetFeatContainer() : QarIContainer_var();
    if (!factory) return NULL_var;
    auto* self = const_cast<QarZebRelation*>(this);
    const QarIZebParm_var p = factory->CreateBoolean("Activity", QarZeb::False);
    QAR_ASSERT(!!p);
    feature_->SetSpecObject(QARZEB_SPECKEY_relactive, p);
    self->Append(p);
    // Follow otherwise has to come with the relation's other subscriptions, so a parameter made
    // late is followed at once only if these exist.
    if (IsSubscribed()) self->Follow(p);
    return p;
}

HRESULT QarZebRelation::ActivityFacet(QarIZebParm_var& activity)
{
    activity = ActivityFacet();
    return S_OK;
}

bool QarZebRelation::IsTrue(const QarIZebParm_var& parameter)
{
    // A missing parameter or one without a value counts as off.
    return parameter && parameter->IsSet() && parameter->Value()->AsBoolean();
}

// The relation's text may read the activity, too. Without a tag of its own, this subscription would end with that one.
static constexpr const char* tag = "QarIJuxActivable";

void QarZebRelation::Follow(const QarIZebParm_var& activity)
{
    const QarIParmEvents_var events = activity;
    const QarISpecEvents_var own = feature_;
    QAR_ASSERT(events && own);
    own->AddSubscription(events, events->GetChangeValueNotification(), &QarZebRelation::RespondingToActivity, tag,
                         this);
    own->AddSubscription(events, events->GetDeleteNotification(), &QarZebRelation::RespondingToActivityDeletion, tag,
                         this);
    // The subscriptions tell of later changes only, so the present value is read here.
    activity_.isOn = IsTrue(activity);
    activity_.isFollowed = true;
}

void QarZebRelation::LeaveActivity()
{
    if (const QarIZebParm_var activity = ExistingActivity())
        QarISpecEvents_var(feature_)->RemoveInterfaceSubscriptions(activity, tag);
    activity_.isFollowed = false;
}

QarZeb::Boolean QarZebRelation::IsActivated() const
{
    // The two can differ: after Postpone the parameter is still True while isOn is False, and a
    // followed relation then counts as inactive.
    return activity_.isFollowed ? activity_.isOn : IsTrue(ExistingActivity());
}

HRESULT QarZebRelation::IsActivated(int& active)
{
    active = IsActivated();
    return S_OK;
}

void QarZebRelation::Activate()
{
    // This only sets the parameter. For a followed relation, the work is done in the response to
    // its event.
    if (const QarIZebParm_var activity = ActivityFacet()) activity->Valuate(QarZeb::Boolean(QarZeb::True));
}

void QarZebRelation::Desactivate()
{
    // Switching off makes the blocked relations try again, and this one must no longer be among
    // them.
    QarZebBlockedRelations::Drop(*this);
    if (const QarIZebParm_var activity = ActivityFacet()) activity->Valuate(QarZeb::Boolean(QarZeb::False));
}

HRESULT QarZebRelation::SetActivationStatus(const int& active)
{
    if (!ActivityFacet()) return E_FAIL;
    // Keeps the relation alive, even if what the switch sets off drops the last other reference.
    const QarVar<QarZebRelation> untilTheEnd(this);
    // A refusal isn't a failure for the caller: MaySwitchOn has raised the obstacle or noted the
    // relation as blocked.
    if (active && !MaySwitchOn()) return S_OK;
    active ? Activate() : Desactivate();
    if (!IsSynchronous() && IsActivated()) {
        SetNotUpdated(NULL_var);
        Evaluate();
    }
    return S_OK;
}

void QarZebRelation::RespondingToActivity(const char*, void*, QarNotification* notification, void*, int)
{
    // Comes before the checks, so that IsActivated is right even when nothing else follows.
    activity_.isOn = IsTrue(ExistingActivity());
    const auto* change = QarCast<QarParmNotification>(notification);
    if (!QarZebRelationFeatureFactory::nbinit_ || !feature_ || !change || !change->EffectiveChange()) return;
    if (activity_.isKept)
        StandBack(); // it follows at the end
    else
        FollowActivity();
}

void QarZebRelation::FollowActivity()
{
    const bool isActive = activity_.isOn;
    activity_.isPostponed = false;
    try {
        if (const std::optional<QarZebObstacle> obstacle = isActive ? TryToActivate() : std::nullopt) {
            // The parameter keeps its True here, so the wish isn't lost.
            if (obstacle->MayGo() || obstacle->MayGoWithText()) return Postpone();
            obstacle->Raise();
            // Sets the parameter to False. The event of that change leads back here with isActive
            // false, and that inner call does the work of switching off.
            return Desactivate();
        }
    } catch (...) {
        // Without this, the parameter would stay True for a relation that was only half switched
        // on.
        Desactivate();
        throw;
    }
    if (!isActive) QarZebRelationOrder::Sleep(*this);
    const bool isUnderUdf = HasFeaturesInside() && QarZebServices::IsSpecUnderUdF(feature_);
    // When switching on, this takes the outputs; when switching off, it frees those that this
    // relation still drives.
    SetOutParameters(isActive, QarZeb::True);
    if (!isActive) HasBeenSwitchedOff();
    evaluation_.hasFailed = false;
    SetOutdated();
    QarSpecUpdate::NoteMarkChange(); // though it may have been outdated: only an active one waits for an update
    if (!isUnderUdf && QarJuxServices::IsTemplateInstantiating() == -1 &&
        QarZebParmServices::IsRelEvaluationEnabled() && !QarJuxServices::IsParseForced())
        EvaluateNext();
    // Has to come after the outputs and the place are given up, since these may be what the others
    // were waiting for.
    if (!isActive) QarZebBlockedRelations::TryAgain();
    SendChangeVisuNotification();
}

void QarZebRelation::StandBack()
{
    if (evaluation_.isUnderWay) HaveAnotherTurn(); // this one goes on with the former text
    if (!activity_.isKept) return Desactivate();
    // Several changes of the activity during one Rework free the outputs only once.
    if (std::exchange(activity_.standsBack, true)) return;
    QarZebRelationOrder::Leave(*this);
    SetOutParameters(QarZeb::False, QarZeb::True);
}

void QarZebRelation::Rework(const std::function<void()>& change, Outcome outcome)
{
    // A Rework inside another leaves the catching up to the outer one. A relation that is off and
    // is to end off needs none.
    if (activity_.isKept || (outcome == Outcome::Off && !IsActivated())) return change();
    const QarVar<QarZebRelation> untilTheEnd(this);
    const QarOneChange others; // would see what is half done
    const auto goOn = [&] {
        // Must be reset first, or the switching below would only make the relation stand back
        // again.
        activity_.isKept = false;
        // If the relation didn't stand back during the change, there is nothing to catch up with.
        if (!std::exchange(activity_.standsBack, false) || !feature_) return;
        activity_.isOn = IsTrue(ExistingActivity());
        if (outcome == Outcome::Off && activity_.isOn) return Desactivate();
        FollowActivity();
        QarZebTellReaders(feature_); // of its parameters
    };
    activity_.isKept = true;
    try {
        // Ends with the try block, so display events are held back for the change but not for what
        // goOn does.
        const QarZebSetting quiet(areDisplayEventsOff_, true);
        change();
    } catch (...) {
        // The relation catches up even after a failure; otherwise it would stay without its
        // outputs.
        goOn();
        throw;
    }
    goOn();
}

void QarZebRelation::Postpone()
{
    activity_.isOn = false;
    activity_.isPostponed = true;
    // It sleeps in the order while it is blocked, and Add lets it be tried again when another
    // relation is switched off.
    QarZebRelationOrder::Sleep(*this);
    QarZebBlockedRelations::Add(*this);
}

bool QarZebRelation::IsSwitchedByOthers() const
{
    const QarIZebParm_var activity = ExistingActivity();
    const auto isOn = [](const QarZebRelation* writer) { return writer->IsActivated(); };
    // A writer counts only while it is active, a driver in any case.
    return activity && (QarZebDriverOf(*activity) || std::ranges::any_of(QarZebWritersOf(activity), isOn));
}

// Whether it may be active

// Puts the relation among the active ones. Gives the loop that it closes there.
static std::optional<QarZebObstacle> TakePlace(QarZebRelation& relation)
{
    // The loop search is skipped when the relation enters without trouble and the order holds no
    // loops, as it then can't have closed one.
    const bool mayLoop = !QarZebRelationOrder::Enter(relation) || QarZebRelationOrder::HasLoops();
    return mayLoop ? QarZebObstacle::FindLoop(relation) : std::nullopt;
}

std::optional<QarZebObstacle> QarZebRelation::TryToActivate()
{
    // While parsing is forced, the relation takes its place unchecked and no obstacle is given.
    if (QarJuxServices::IsParseForced()) {
        QarZebRelationOrder::Enter(*this);
        return {};
    }
    // Outputs are looked at before the place is taken, so this exit has nothing to undo. A loop is
    // found only afterwards, and the place is then left again.
    if (std::optional<QarZebObstacle> obstacle = QarZebObstacle::FindAtOutputs(*this)) return obstacle;
    std::optional<QarZebObstacle> loop = TakePlace(*this);
    if (loop) QarZebRelationOrder::Leave(*this);
    return loop;
}

bool QarZebRelation::MayBeActive()
{
    const std::optional<QarZebObstacle> obstacle = QarZebObstacle::Find(*this);
    if (obstacle) obstacle->Raise();
    return !obstacle;
}

bool QarZebRelation::MaySwitchOn()
{
    // An active relation isn't checked again. For another, an obstacle that may go by itself
    // doesn't stop the switch, one that may go with a new text blocks it for now, and any other is
    // raised.
    const std::optional<QarZebObstacle> obstacle = IsActivated() ? std::nullopt : QarZebObstacle::Find(*this);
    if (!obstacle || obstacle->MayGo()) return true;
    if (obstacle->MayGoWithText())
        QarZebBlockedRelations::Add(*this);
    else
        obstacle->Raise();
    return false;
}

// Set once when the library is loaded; the constant exists only to run this. Objects that aren't
// relations, and switching off, get true.
[[maybe_unused]] static const bool handedOver = [] {
    QarZebSetSwitchHook([](const QarISpecObject_var& object, bool isToBeOn) {
        const QarZebRelation_var relation = object;
        if (relation && isToBeOn) return relation->MaySwitchOn();
        if (relation) QarZebBlockedRelations::Drop(*relation);
        return true;
    });
    return true;
}();

bool QarZebRelation::LeadsToItself() const { return QarZebObstacle::FindLoop(*this).has_value(); }

void QarZebRelation::TakePlaceAnew()
{
    // Relations without a place, or asleep in it, aren't checked.
    if (!place_.number || place_.isAsleep) return;
    const std::optional<QarZebObstacle> loop = TakePlace(*this);
    if (!loop) return;
    // Comes before Raise, which may throw; the relation is off by then, and the failure is
    // reported without reaching the caller.
    Desactivate();
    try {
        loop->Raise();
    } catch (...) {
        QarZebReportFailure(this);
    }
}

// Outputs

bool QarZebRelation::LivesForItself(const QarISpecObject_var& feature)
{
    constexpr std::array<std::string_view, 4> containers = {"QarPrtCont", "MechCnxCont", "BehaviorExtensions_Container",
                                                            "FuncExtCont"};
    const QarISpecObject_var startUp = feature->GetStartUp();
    if (startUp && startUp == feature->GetReference()) return true;
    const QarIContainer_var container = feature->GetFeatContainer();
    // The class name has to match exactly; a container of a derived class with another name
    // doesn't count.
    return container && std::ranges::count(containers, container->GetImpl(0)->IsA());
}

bool QarZebRelation::IsTakenByOther(const QarIZebParm_var& output) const
{
    // Nothing counts as taken while a template is being created.
    if (QarJuxServices::IsTemplateCreating()) return false;
    const QarIZebRelation_var driver = QarZebDriverOf(*output);
    // Another driver counts only if it lives for itself, so one inside a template, for instance,
    // doesn't stand in the way.
    if (driver && driver != this && LivesForItself(driver)) return true;
    return feature_->FindInterface(IID_QarIDesignTable) && UserAccess() == AccessFull &&
           output->UserAccess() == QarIZebParm::ParmRead;
}

QarListValQarBaseUnknown_var QarZebRelation::OutputsOfOthers()
{
    QarListValQarBaseUnknown_var taken;
    if (!DrivesOutputs()) return taken;
    for (const QarIZebParm_var output : *OutParameters())
        if (QarIsUnloaded(output))
            FollowProxy(output, false);
        else if (IsTakenByOther(output))
            taken.Append(output);
    return taken;
}

// With check and without apply, this only asks: 1 means the outputs are free, 0 that others hold
// some. With both, it takes them, but changes nothing if the answer is 0. Without check it frees
// them.
int QarZebRelation::SetOutParameters(QarZeb::Boolean check, QarZeb::Boolean apply)
{
    if (check && !DrivesOutputs()) return 1;
    if (check && OutputsOfOthers().Size()) return 0;
    if (!apply) return 1;
    // The loop runs over a copy, as SetRelation may have effects on the relation's own list.
    const QarListValQarBaseUnknown_var outputs = *OutParameters();
    for (const QarIZebParm_var output : outputs) {
        if (QarIsUnloaded(output)) continue;
        if (check) {
            output->SetRelation(this, IsLinkStrong(output));
            // An output that has gone to another driver in the meantime is left to it.
            FollowProxy(output, true);
        } else if (output->Relation() == this) {
            output->SetRelation(NULL_var, QarZeb::False);
        }
    }
    return 1;
}

void QarZebRelation::TakeOutputs()
{
    if (!IsActivated()) return;
    const std::optional<QarZebObstacle> obstacle = TryToActivate();
    if (obstacle) obstacle->Raise();
    if (obstacle || !SetOutParameters(QarZeb::True, QarZeb::True)) GiveWay();
}

// Switches the relation off, since others drive its outputs. They write these again, which may still have the values of
// this relation. Relations that read its activity are told directly: while a document is being opened, they may not
// hear events yet.
void QarZebRelation::GiveWay()
{
    const QarOneChange untilAllAreTold;
    // Listed before switching off, since OutputsOfOthers gives nothing once DrivesOutputs is
    // false.
    const QarListValQarBaseUnknown_var taken = OutputsOfOthers();
    Desactivate();
    for (const QarIZebParm_var output : taken)
        if (const QarZebRelation_var driver = output->Relation()) driver->FollowLater(NULL_var);
    std::vector<QarZebRelation_var> readers;
    // The readers are collected, and held, before any of them is told, so that their reactions
    // can't disturb the walk.
    QarZebRelationNeighbours::Dependents dependents(ExistingActivity());
    while (QarZebRelation* reader = dependents.Next()) readers.emplace_back(reader);
    for (const QarZebRelation_var& reader : readers) reader->FollowLater(NULL_var);
}
