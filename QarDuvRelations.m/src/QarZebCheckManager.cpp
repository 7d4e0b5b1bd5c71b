/*
 * Keeps books per document of the checks and of the elements to update, and tells listeners and
 * the check icon when a status changes. Registering an element stores its entry, subscribes to its
 * events and sends a first notification; later events compute the status anew and store it through
 * SetStatus. The books in documents_ are the shared state, and those of a document go when both
 * kinds are empty. Listeners may remove elements while they are told, so code that runs after a
 * notification must not rely on an entry found before it.
 */
#include "QarZebCheckManager.h"

#include "QarCheckIcone.h"
#include "QarFrmEditor.h"
#include "QarFrmLayout.h"
#include "QarIRelationEvents.h"
#include "QarISpecEvents.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarNotificationClass.h"
#include "QarSession.h"
#include "QarSpecNotification.h"
#include "QarSpecUpdate.h"
#include "QarZebDocumentChecks.h"
#include "QarZebOutOfDate.h"
#include "QarZebParmServices.h"
#include "QarZebRelation.h"

#include <algorithm>
#include <unordered_set>

QarZebCheckManager* QarZebCheckManager::manager_ = nullptr;

namespace
{
QarDocument* DocumentOf(const QarISpecObject_var& feature)
{
    return feature ? QarZebParmServices::GetDocument(feature->GetFeatContainer()) : nullptr;
}

// That of the object on which the user works.
QarDocument* CurrentDocument()
{
    const QarFrmEditor* editor = QarFrmEditor::GetCurrentEditor();
    const QarPathElement* path = editor ? editor->GetUIActivePath() : nullptr;
    return path ? DocumentOf(path->Search(IID_QarISpecObject)) : nullptr;
}

// Also when nobody could tell whether it holds.
bool HasFailed(const QarIZebCheck_var& check)
{
    const QarSpecObject* feature = QarSpecObject::Of(check);
    const QarIZebParm_var result = check ? check->GetResultParameter() : QarIZebParm_var();
    const QarIZebInst_var value = result && result->IsSet() ? result->Value() : QarIZebInst_var();
    // A result that has a value decides alone, by its text; the feature's update is asked only
    // when there is no value.
    return value ? value->Show() == "false" : feature && QarSpecUpdate::HasFailed(*feature);
}

// The parameter may outlive the check.
void LeaveResult(QarZebCheckManager& manager, const QarZebDocumentChecks::Entry& entry)
{
    QarBaseUnknown* element = entry.element;
    if (entry.result) manager.RemoveCallbacksOn(entry.result, entry.result->GetChangeValueNotification(), element);
}

bool IsUpToDate(const QarZebRelation_var& relation) { return !relation || relation->RelationIsUpToDate(); }

bool IsInactive(const QarIZebRelation_var& relation) { return relation && !relation->IsActivated(); }

QarZebCheckManager::CheckStatus CheckStatusOf(const QarBaseUnknown_var& element)
{
    return !IsInactive(element) && HasFailed(element) ? QarZebCheckManager::Failed : QarZebCheckManager::Holds;
}

QarZebCheckManager::UpdateStatus UpdateStatusOf(const QarBaseUnknown_var& relation)
{
    // Asked first, so a relation that is both inactive and out of date is reported as Inactive.
    if (IsInactive(relation)) return QarZebCheckManager::Inactive;
    return IsUpToDate(relation) ? QarZebCheckManager::UpToDate : QarZebCheckManager::NeedsUpdate;
}
} // namespace

// Life

QarZebCheckManager::QarZebCheckManager()
{
    QarSession* session = QarSession::GetPtrSession();
    AddCallback(session, session->GetDocumentRemoveNotification(), &QarZebCheckManager::DocumentIsClosed);
}

QarZebCheckManager::~QarZebCheckManager() = default;

QarZebCheckManager* QarZebCheckManager::NewStaticCheckManager()
{
    if (!manager_) manager_ = new QarZebCheckManager;
    return manager_;
}

void QarZebCheckManager::DeleteStaticCheckManager()
{
    if (!manager_) return;
    // Listeners are told while manager_ is still set and can reach the manager; by the time
    // Release runs, it is already null.
    manager_->DispatchCallbacks(manager_->GetManagerDestroyedNotification());
    std::exchange(manager_, nullptr)->Release();
}

void QarZebCheckManager::Init()
{
    if (QarFrmLayout* layout = QarFrmLayout::GetCurrentLayout())
        AddCallback(layout, QarFrmEditor::UIACTIVEOBJECT_CHANGED, &QarZebCheckManager::UIActiveHasChanged);
}

const char* QarZebCheckManager::GetCheckChangedNotification()
{
    return QarNotificationClass("QarZebCheckManagerEvtCheckChangedNotificationEvt");
}
const char* QarZebCheckManager::GetUpdateChangedNotification()
{
    return QarNotificationClass("QarZebCheckManagerEvtUpdateChangedNotificationEvt");
}
const char* QarZebCheckManager::GetManagerDestroyedNotification()
{
    return QarNotificationClass("QarZebCheckManagerEvtManagerDestroyedNotificationEvt");
}

// Registration

void QarZebCheckManager::Register(const QarBaseUnknown_var& check)
{
    AddElement(check, CheckStatusOf(check));
    AddElementToUpdate(check, UpdateStatusOf(check));
}

void QarZebCheckManager::Leave(const QarBaseUnknown_var& element)
{
    RemoveElementToUpdate(element);
    RemoveElement(element);
}

void QarZebCheckManager::AddElement(const QarBaseUnknown_var& check, const int& status)
{
    // An element without a document or already in the books is left as it is, and nobody is
    // notified.
    if (Add(Checks, check, status)) CheckChangeStatus(check, status);
}

void QarZebCheckManager::AddElementToUpdate(const QarBaseUnknown_var& element, const int& status)
{
    const QarIRelationEvents_var relation = element;
    // A check that sends no relation events can't be followed, so it stays out of the updates and
    // thus out of the icon's counts.
    if (QarIZebCheck_var(element) && !relation) return;
    if (!Add(Updates, element, status)) return;
    // Comes before the notification, because a listener may take the element out and Follow needs
    // its entry.
    if (relation) Follow(relation);
    ChangeStatusUpdate(element, status);
}

bool QarZebCheckManager::Add(Kind kind, const QarBaseUnknown_var& element, int status)
{
    QarDocument* document = DocumentOf(element);
    if (!document) return false;
    if (!documents_.contains(document)) documents_.emplace(document, std::make_unique<QarZebDocumentChecks>(document));
    QarZebDocumentChecks& checks = *documents_[document];
    if (checks.Find(kind, element)) return false;
    checks.Add(kind, element, status);
    FollowDeletion(element);
    return true;
}

void QarZebCheckManager::Remove(Kind kind, const QarBaseUnknown_var& element)
{
    const auto found = documents_.find(DocumentOf(element));
    if (found == documents_.end() || found->second->IsEmpty(kind)) return;
    QarZebDocumentChecks& checks = *found->second;
    if (const QarZebDocumentChecks::Entry* entry = checks.Find(kind, element)) {
        // Must come before checks.Remove, which destroys the entry.
        LeaveResult(*this, *entry);
        checks.Remove(kind, element);
        // The callbacks on the element serve both kinds. Taking out a check alone leaves them to
        // the update; taking out the update drops them, and a check that remains gets back the one
        // for deletion.
        if (!checks.Find(Updates, element)) RemoveSubscriberCallbacks(element);
        if (kind == Updates && checks.Find(Checks, element)) FollowDeletion(element);
    }
    if (checks.IsEmpty(Checks) && checks.IsEmpty(Updates)) documents_.erase(found);
    ModifyIcone();
}

// Events

void QarZebCheckManager::Follow(const QarIRelationEvents_var& relation)
{
    // The relation must already be in the updates of its document, as both lookups are taken to
    // succeed.
    QarZebDocumentChecks::Entry& entry = *Find(DocumentOf(relation))->Find(Updates, relation);
    const auto follow = [&](const QarBaseUnknown_var& publisher, const char* event) {
        // The element travels as data, so that UpdateElemHasChanged finds the check also when its
        // result parameter is the publisher.
        QarBaseUnknown* element = entry.element;
        AddCallback(publisher, event, &QarZebCheckManager::UpdateElemHasChanged, element);
    };
    for (const char* event : {relation->GetEvaluateNotification(), relation->GetChangeVisuNotification(),
                              QarSpecNewEvents::UpdateStampEvent, QarSpecNewEvents::UpdateEvent})
        follow(relation, event);
    // Kept in the entry so that LeaveResult later unsubscribes from this very parameter.
    if (const QarIZebCheck_var check = relation) entry.result = check->GetResultParameter();
    if (entry.result) follow(entry.result, entry.result->GetChangeValueNotification());
}

void QarZebCheckManager::FollowDeletion(const QarISpecEvents_var& element)
{
    if (element) AddCallback(element, element->GetDeleteNotification(), &QarZebCheckManager::ElementIsDeleted);
}

void QarZebCheckManager::ElementIsDeleted(const char*, void* publisher, QarNotification*, void*, int)
{
    Leave(static_cast<QarBaseUnknown*>(publisher));
}

void QarZebCheckManager::DocumentIsClosed(const char*, void*, QarNotification*, void*, int)
{
    // The closed document is found by asking each set of books, not from the arguments.
    std::erase_if(documents_, [&](const auto& document) {
        const QarZebDocumentChecks& checks = *document.second;
        if (!checks.IsClosed()) return false;
        for (const QarZebDocumentChecks::Entry& entry : checks.Entries(Updates)) LeaveResult(*this, entry);
        return true;
    });
    ModifyIcone();
}

void QarZebCheckManager::UpdateElemHasChanged(const char*, void*, QarNotification*, void* data, int)
{
    const QarBaseUnknown_var element = static_cast<QarBaseUnknown*>(data); // whoever hears of it may take it out
    if (QarIZebRelation_var(element)) ChangeStatusUpdate(element, UpdateStatusOf(element));
    // An element that is no check comes here when inactive, and CheckStatusOf then gives Holds.
    if (QarIZebCheck_var(element) || IsInactive(element)) CheckChangeStatus(element, CheckStatusOf(element));
}

static bool IsAnyWaiting()
{
    return std::ranges::any_of(QarSession::GetPtrSession()->Documents(), [](const QarVar<QarDocument>& document) {
        return QarZebFindWaitingForUpdate(*document).Size() != 0;
    });
}

void QarZebCheckManager::FollowMarks()
{
    const unsigned marks = QarSpecUpdate::MarkChanges();
    // The value is stored only when there are books. A call that finds the same value as last
    // time, say 7 and again 7, ends here without visiting a document.
    if (documents_.empty() || std::exchange(marks_, marks) == marks) return;
    const bool wasAnyWaiting = std::exchange(isAnyWaiting_, IsAnyWaiting());
    // The previous answer counts too: when the last waiting element has been updated, one more
    // round is needed to bring its entry back to UpToDate.
    if (!isAnyWaiting_ && !wasAnyWaiting) return;
    std::vector<QarIZebRelation_var> changed; // whoever hears of one may take out others
    for (const auto& [document, checks] : documents_)
        for (const QarZebDocumentChecks::Entry& entry : checks->Entries(Updates))
            if (const QarIZebRelation_var relation = entry.element;
                relation && UpdateStatusOf(relation) != entry.status)
                changed.push_back(relation);
    for (const QarIZebRelation_var& relation : changed) ChangeStatusUpdate(relation, UpdateStatusOf(relation));
}

// Statuses

void QarZebCheckManager::CheckChangeStatus(const QarBaseUnknown_var& check, const int& status)
{
    // Unchanged only redraws the icon; no status is stored and no listener is told.
    if (status != Unchanged) SetStatus(Checks, check, status);
    ModifyIcone();
}

void QarZebCheckManager::ChangeStatusUpdate(const QarBaseUnknown_var& element, const int& status)
{
    SetStatus(Updates, element, status);
    ModifyIcone();
}

void QarZebCheckManager::SetStatus(Kind kind, const QarBaseUnknown_var& element, int status)
{
    QarZebDocumentChecks* checks = Find(DocumentOf(element));
    if (!checks || checks->IsEmpty(kind)) return;
    checks->SetStatus(kind, element, status);
    // The status is already stored, so a listener that asks for it gets the new one. The books
    // aren't touched afterwards, because a listener may have removed the last element and the
    // books with it.
    DispatchCallbacks(kind == Checks ? GetCheckChangedNotification() : GetUpdateChangedNotification());
}

void QarZebCheckManager::ModifyIcone() const
{
    QarCheckIcone* icon = QarCheckIcone::GetCheckIcone();
    if (!icon) return;
    QarZebDocumentChecks::Count all;
    for (const QarZebDocumentChecks* checks : FindFrom(CurrentDocument())) all += checks->Counted();
    // Elements out of date hide the failures: with 3 active, 1 outdated and 2 failed the icon
    // shows UpdatePending, and once none is outdated it gets the number 2. With no current
    // document nothing is added up.
    icon->SetValue(!all.active    ? QarCheckIcone::NothingToReport
                   : all.outdated ? QarCheckIcone::UpdatePending
                                  : all.failed);
}

// Books

QarZebDocumentChecks* QarZebCheckManager::Find(const QarDocument* document) const
{
    const auto found = documents_.find(document);
    return found == documents_.end() ? nullptr : found->second.get();
}

// Walks depth first from the document through those it lists for saving, and returns the books met
// on the way. Documents without books are not returned, but the walk still goes on through them.
std::vector<const QarZebDocumentChecks*> QarZebCheckManager::FindFrom(QarDocument* document) const
{
    std::vector<const QarZebDocumentChecks*> all;
    if (!document || documents_.empty()) return all;
    std::unordered_set<const QarDocument*> seen;
    std::vector<QarDocument*> waiting{document};
    while (!waiting.empty()) {
        QarDocument* next = waiting.back();
        waiting.pop_back();
        // Documents can list each other or be listed twice; without this test the walk might not
        // end.
        if (!seen.insert(next).second) continue;
        if (const QarZebDocumentChecks* checks = Find(next)) all.push_back(checks);
        // The list is owned here and freed after each round. It is pushed in reverse because the
        // stack gives back its last entry first: B, C goes in as C, B, and B is visited next.
        const std::unique_ptr<QarListPtrQarDocument> others(next->GetListDocumentToSave());
        std::reverse_copy(others->begin(), others->end(), std::back_inserter(waiting));
    }
    return all;
}

// Statuses walks in the same order, so position i in one list matches position i in the other as
// long as nothing is registered or removed between the calls.
QarListValQarBaseUnknown_var QarZebCheckManager::Elements(Kind kind, QarDocument* document) const
{
    QarListValQarBaseUnknown_var elements;
    for (const QarZebDocumentChecks* checks : FindFrom(document))
        for (const QarZebDocumentChecks::Entry& entry : checks->Entries(kind)) elements.Append(entry.element);
    return elements;
}

QarRawCollint QarZebCheckManager::Statuses(Kind kind, QarDocument* document) const
{
    QarRawCollint statuses;
    for (const QarZebDocumentChecks* checks : FindFrom(document))
        for (const QarZebDocumentChecks::Entry& entry : checks->Entries(kind)) statuses.Append(entry.status);
    return statuses;
}

void QarZebCheckManager::Affiche(int kind) const
{
    // A value other than Checks verifies the updates.
    for (const auto& [document, checks] : documents_) checks->Verify(kind == Checks ? Checks : Updates);
}
