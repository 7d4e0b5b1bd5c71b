/*
 * Records which watched parameters change while the agent is active and lists them with the latest
 * change first. The agent subscribes to the parameters in watched_, HandleEventWhatIf stores each
 * publisher in changes_, and GetResults sorts these by number. With a root, Watch gathers the
 * parameters anew; otherwise the given list stays. Callbacks must be removed before watched_
 * changes, because removal goes by that list.
 */
#include "QarJUXInspectorWhatIfAgent.h"

#include "QarDocument.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarParmDictionary.h"

#include <algorithm>

QarJUXInspectorWhatIfAgent::QarJUXInspectorWhatIfAgent(QarDocument* document,
                                                       const QarListValQarBaseUnknown_var* parameters)
    : documentRoot_(document ? document->GetLiteralsRoot() : NULL_var)
{
    if (parameters) watched_ = *parameters;
    PutWhatIfCallbacks();
}

// The delegated constructor has nothing to subscribe to yet; Watch fills the list once root_ is
// set.
QarJUXInspectorWhatIfAgent::QarJUXInspectorWhatIfAgent(QarDocument* document, const QarISpecObject_var& root)
    : QarJUXInspectorWhatIfAgent(document, nullptr)
{
    root_ = root;
    Watch();
}

// The copy subscribes for itself to the same parameters and starts without recorded changes,
// whereas assignment takes those over.
QarJUXInspectorWhatIfAgent::QarJUXInspectorWhatIfAgent(const QarJUXInspectorWhatIfAgent& other)
    : QarJUXInspectorWhatIfAgent(other.GetMyDocument(), &other.watched_)
{
    root_ = other.root_;
}

QarJUXInspectorWhatIfAgent& QarJUXInspectorWhatIfAgent::operator=(const QarJUXInspectorWhatIfAgent& other)
{
    if (this == &other) return *this;
    // Must come before watched_ is replaced, or the old parameters would keep calling this agent.
    RemoveWhatIfCallbacks();
    QarJUXInspectorAgent::operator=(other);
    documentRoot_ = other.documentRoot_;
    root_ = other.root_;
    watched_ = other.watched_;
    changes_ = other.changes_;
    lastNumber_ = other.lastNumber_;
    PutWhatIfCallbacks();
    return *this;
}

QarJUXInspectorAgent::Activity QarJUXInspectorWhatIfAgent::Activate()
{
    PurgeWhatIfResults();
    Watch();
    return QarJUXInspectorAgent::Activate();
}

// The callbacks stay in place; HandleEventWhatIf ignores what arrives while the agent is inactive.
QarJUXInspectorAgent::Activity QarJUXInspectorWhatIfAgent::DesActivate()
{
    PurgeWhatIfResults();
    return QarJUXInspectorAgent::DesActivate();
}

void QarJUXInspectorWhatIfAgent::GetResults(QarListValQarBaseUnknown_var* results)
{
    // The map is ordered by identity, so pointers to its entries are sorted by number instead.
    std::vector<const Change*> newestFirst;
    for (const auto& [identity, change] : changes_) newestFirst.push_back(&change);
    std::ranges::sort(newestFirst, std::greater(), &Change::number);
    QarListValQarBaseUnknown_var objects;
    for (const Change* change : newestFirst) objects.Append(change->object);
    AddTo(results, objects);
}

void QarJUXInspectorWhatIfAgent::KeepResult(const QarBaseUnknown_var& object)
{
    // A later change replaces the entry. A parameter that changed as number 1 and again as number
    // 3 is listed once, ahead of number 2.
    if (object) changes_[object->Identity()] = {object, ++lastNumber_};
}

// Subscribes anew, since a parameter that was deleted and came back has lost its listeners.
void QarJUXInspectorWhatIfAgent::Watch()
{
    RemoveWhatIfCallbacks();
    if (root_) {
        watched_.RemoveAll();
        QarParmDictionary::VisibleParms(root_, watched_, QarZeb::True, 1);
    }
    PutWhatIfCallbacks();
}

void QarJUXInspectorWhatIfAgent::PutWhatIfCallbacks()
{
    for (const QarIParmEvents_var parameter : watched_)
        if (parameter)
            AddCallback(parameter, parameter->GetChangeValueNotification(),
                        &QarJUXInspectorWhatIfAgent::HandleEventWhatIf);
}

void QarJUXInspectorWhatIfAgent::RemoveWhatIfCallbacks()
{
    for (const QarBaseUnknown_var& parameter : watched_) RemoveSubscriberCallbacks(parameter);
}

void QarJUXInspectorWhatIfAgent::PurgeAllParms()
{
    RemoveWhatIfCallbacks();
    watched_.RemoveAll();
}

void QarJUXInspectorWhatIfAgent::HandleEventWhatIf(const char*, void* publisher, QarNotification*, void*, int)
{
    if (IsActive()) KeepResult(static_cast<QarBaseUnknown*>(publisher));
}
