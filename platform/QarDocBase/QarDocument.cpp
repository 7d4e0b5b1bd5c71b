/*
 * Runs a document as a list of containers, which updating, searching for links, saving under a new
 * path and closing walk through. While undo is on, the containers record into one shared history.
 * Ending, dropping, undoing or redoing a step first runs the step hook, since relations may still
 * have to follow. Undo and Redo then share one path, which also brings back the limits on scripts
 * where it leads to texts from before they were trusted. The documents referred to are found by a
 * scan, whose result is kept until a link changes.
 */
#include "QarDocument.h"

#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarLateEvents.h"
#include "QarMetaClass.h"
#include "QarSession.h"
#include "QarSpecUpdate.h"
#include "QarUndoHistory.h"

#include <algorithm>
#include <unordered_set>

QarDocument::QarDocument(const QarUnicodeString& type, const QarVar<QarAbsentFeatures>& absent) : absent_(absent)
{
    SetLateType(QarMetaClass::Declare(type.CastToCharPtr(), nullptr));
}

QarDocument::~QarDocument() = default;

const char* QarDocument::IsA() const { return GetMetaObject()->GetName(); }

QarUnicodeString QarDocument::StorageName() const
{
    QarUnicodeString path = id_ ? id_->GetPath() : QarUnicodeString();
    path.ReplaceAll("/", "\\");
    return path;
}

QarUnicodeString QarDocument::DisplayName() const
{
    const QarUnicodeString path = StorageName();
    // In "C:\parts\a.x" the last separator is at 8, so the name starts at 9. Without a separator
    // rfind gives npos, and npos + 1 is 0: the whole path is the name.
    return QarUnicodeString(path.Units().substr(path.Units().rfind(u'\\') + 1));
}

HRESULT QarDocument::Update()
{
    // The hooks may lead to the document being closed, so it holds itself until the call ends.
    const QarVar<QarDocument> held = this;
    QarDocumentServices::RunStepHook();
    QarDocumentServices::RunUpdateHook(*this);
    const auto containers = containers_; // a build may make another, or close the document
    return QarSpecUpdate::Update({root_}, containers);
}

// Undo. Relations may have to follow first, and whoever hears of that may close the document.

void QarDocument::EnableUndo(int on)
{
    // Compares truth values: switching on what is on already gives false == false, and the
    // recorded steps are kept.
    if (!on == !history_) return;
    auto history = on ? std::make_shared<QarUndoHistory>(undoSize_) : nullptr;
    for (const QarVar<QarContainer>& container : containers_) container->SetHistory(history.get());
    // The containers have plain pointers to the history, so they are led to the new one, or to
    // null, before the old one goes with the local pointer.
    history_.swap(history);
}

void QarDocument::SetUndoSize(std::size_t bytes)
{
    undoSize_ = bytes;
    if (history_) history_->SetMostMemory(bytes);
}

std::size_t QarDocument::UndoSteps() const { return history_ ? history_->CountSteps() : 0; }

int QarDocument::CloseUndoStep(const QarUnicodeString& label)
{
    const QarVar<QarDocument> held = this;
    QarDocumentServices::RunStepHook();
    return history_ && history_->CloseStep(label);
}

void QarDocument::DropUndoStep()
{
    const QarVar<QarDocument> held = this;
    const QarLateEvents events;
    QarDocumentServices::RunStepHook(this);
    if (const auto history = history_) history->DropStep();
}

int QarDocument::Undo()
{
    const QarVar<QarDocument> held = this;
    QarDocumentServices::RunStepHook(this); // the open step is what it takes back
    return Exchange(&QarUndoHistory::NextToUndo, &QarUndoHistory::Undo);
}

int QarDocument::Redo()
{
    const QarVar<QarDocument> held = this;
    QarDocumentServices::RunStepHook();
    return Exchange(&QarUndoHistory::NextToRedo, &QarUndoHistory::Redo);
}

// Undo and Redo differ only in which step they lead to and which method makes the exchange; both
// come as member pointers. The callers hold the document and have run the step hook.
int QarDocument::Exchange(unsigned (QarUndoHistory::*next)(), bool (QarUndoHistory::*exchange)())
{
    const auto history = history_; // which a listener may switch off
    if (!history) return 0;
    const QarLateEvents events;
    // Must come before the exchange, after which the history would name a different next step.
    LeadTo((*history.*next)());
    const bool isDone = (*history.*exchange)();
    // Runs also when nothing was exchanged.
    QarDocumentServices::RunUndoHook(*this);
    return isDone;
}

bool QarDocument::CanRedo() const { return history_ && history_->CanRedo(); }
QarUnicodeString QarDocument::UndoLabel() const { return history_ ? history_->UndoLabel() : QarUnicodeString(); }
std::vector<QarVar<QarSpecObject>> QarDocument::UndoFeatures(std::size_t steps) const
{
    return history_ ? history_->UndoFeatures(steps) : std::vector<QarVar<QarSpecObject>>();
}

// Permission

void QarDocument::TrustTexts()
{
    // Mode 0 allows anything already, and going on would overwrite the mode that was kept for
    // older steps.
    if (!scriptMode_) return;
    modeUntilTrusted_ = std::exchange(scriptMode_, 0);
    // The open step is the first with trusted texts. Without a history this is 0, and no step lies
    // before it.
    trustedSinceStep_ = history_ ? history_->OpenStep() : 0;
}

void QarDocument::LeadTo(unsigned step)
{
    // If mode 2 was lifted while step 7 was open, leading to step 5 sets 2 again, but step 7 or 8
    // changes nothing. A greater mode that was set meanwhile stays.
    if (step && step < trustedSinceStep_) scriptMode_ = std::max(scriptMode_, modeUntilTrusted_);
}

// Roots

QarListValQarBaseUnknown_var* QarDocument::GetRoots()
{
    return new QarListValQarBaseUnknown_var{QarBaseUnknown_var(root_)};
}
QarIParmPublisher_var QarDocument::GetLiteralsRoot() { return root_; }

QarBaseUnknown* QarDocument::GetRootContainer(const char* interfaceName)
{
    // Only the first container, that of the root, is asked for the interface.
    const bool isAnswered = !containers_.empty() && containers_.front()->FindInterface(IID(interfaceName));
    return isAnswered ? QarGive(QarBaseUnknown_var(containers_.front())) : nullptr;
}

void QarDocument::FindLinkedDocuments()
{
    // This count isn't kept per document, so a link that changes in one document makes the others
    // scan again, too.
    linksWhenFound_ = QarSpecObject::DocumentLinks();
    linked_.RemoveAll();
    std::unordered_set<const QarDocument*> others;
    const auto look = [&](QarSpecObject& feature) { others.insert(feature.GetDocument()); };
    for (const QarVar<QarContainer>& container : containers_)
        container->ForEach([&](const QarSpecObject& feature) {
            for (const QarSpecObject::Attribute& attribute : feature.OwnAttributes())
                attribute.value.ForEachFeature(look);
        });
    // Walking the session's list instead of the set gives the order of opening, and leaves out
    // documents that the session doesn't hold.
    for (const QarVar<QarDocument>& document : QarSession::GetPtrSession()->Documents())
        if (document != this && others.contains(document)) linked_.Append(document);
}

QarListPtrQarDocument* QarDocument::GetListDocumentToSave()
{
    if (linksWhenFound_ != QarSpecObject::DocumentLinks()) FindLinkedDocuments();
    return new QarListPtrQarDocument(linked_);
}

QarListPtrQarDocument* QarDocument::IsPointingAt()
{
    std::unique_ptr<QarListPtrQarDocument> list(GetListDocumentToSave());
    // An empty list is deleted with its pointer; any other passes to the caller.
    return list->Size() ? list.release() : nullptr;
}

// Containers

QarContainer* QarDocument::FindContainer(const QarUnicodeString& name) const
{
    const auto found =
        std::ranges::find_if(containers_, [&](const auto& container) { return name == container->IsA(); });
    return found == containers_.end() ? nullptr : static_cast<QarContainer*>(*found);
}

std::vector<QarISpecProxy_var> QarDocument::Proxies() const
{
    std::vector<QarISpecProxy_var> proxies;
    const QarContainer* container = FindContainer("QarJuxProxyCont");
    if (!container) return proxies;
    container->ForEach([&](QarSpecObject& feature) {
        // A feature that doesn't answer QarISpecProxy gives null and is left out.
        if (const QarISpecProxy_var proxy = &feature) proxies.push_back(proxy);
    });
    return proxies;
}

QarContainer& QarDocument::AddContainer(const QarUnicodeString& name)
{
    containers_.push_back(QarMake<QarContainer>(this, name, names_, *absent_));
    // A container made while undo is on must record into the same history as the others; null when
    // undo is off.
    containers_.back()->SetHistory(history_.get());
    return *containers_.back();
}

bool QarDocument::SetPath(const QarUnicodeString& path)
{
    absent_->SetPath(path);
    bool isFound = false;
    // The walk goes on after the first success, because each feature may be one that references
    // have waited for.
    for (const QarVar<QarContainer>& container : containers_)
        container->ForEach([&](QarSpecObject& feature) { isFound |= absent_->GiveWay(feature); });
    return isFound;
}

void QarDocument::Close()
{
    isClosing_ = true;
    // Comes before the containers close, so that what closing changes isn't recorded.
    EnableUndo(0);
    for (const QarVar<QarContainer>& container : containers_) container->Close();
    Discard();
}

void QarDocument::Discard()
{
    // Close gets here only after all containers were closed; called alone, this skips that step
    // and thus tells nobody.
    for (const QarVar<QarContainer>& container : containers_) container->Discard();
    EndComponent();
}
