/*
 * Creates, loads, saves and closes documents, and registers them with the session. Loading goes
 * from the real path through the reader and the read hook to the session, and then to restoration;
 * saving goes from checks through a folder lock to the text, the file and the new id. Steps inside
 * a save throw, and Attempt turns that into E_FAIL with the caught error as last error. Paths are
 * made real before they are compared, since two spellings of one file have to lead to the same
 * open document.
 */
#include "QarDocumentServices.h"

#include "QarCallbackManager.h"
#include "QarDocumentFile.h"
#include "QarDocumentKind.h"
#include "QarDocumentReader.h"
#include "QarDocumentWriter.h"
#include "QarError.h"
#include "QarFailFor.h"
#include "QarFileId.h"
#include "QarFiles.h"
#include "QarFolderLock.h"
#include "QarListLevels.h"
#include "QarMemoryReserve.h"
#include "QarMsgCatalog.h"
#include "QarOneChange.h"
#include "QarSession.h"
#include "QarStartUps.h"
#include "QarTrial.h"

#include <algorithm>

namespace
{
// Also those that nobody has asked for yet, since the document may be saved elsewhere.
void KeepFoundFiles(const QarDocument& document)
{
    const auto keep = [&](QarSpecObject& feature, QarISpecAttrKey* key, const QarUnicodeString& name) {
        QarStoredPlace::Keep(feature, *key, QarFileId::Locate(name, document.GetDocId()));
    };
    for (const QarVar<QarContainer>& container : document.Containers())
        container->ForEach([&](QarSpecObject& feature) {
            // Size comes first because an empty value has no entry 0 to look at.
            for (const auto& attribute : feature.OwnAttributes())
                if (attribute.value.Size() && QarStoredPlace::IsNamedBy(feature, *attribute.key))
                    keep(feature, attribute.key, std::get<QarUnicodeString>(*attribute.value.Find(0)));
        });
}

// Called in a catch block.
void KeepFailure()
{
    const QarVar<QarError> error = QarError::Caught();
    QarError::QarSetLastError(E_FAIL, error);
}

// Tries again as long as there is memory to be freed.
template <class Action>
HRESULT Attempt(Action write)
{
    try {
        write();
        return S_OK;
    } catch (const std::bad_alloc&) {
        // The action starts again from its beginning, so it has to bear being run more than once.
        // This ends as soon as Relieve returns false.
        if (QarMemoryReserve::Relieve()) return Attempt(write);
        KeepFailure();
    } catch (...) {
        KeepFailure();
    }
    return E_FAIL;
}

QarVar<QarDocument> RequireOpen(const QarDocument* document)
{
    const QarVar<QarDocument> open = QarSession::GetPtrSession()->FindOpen(document);
    if (!open) QarDocumentFile::Fail("NotOpen");
    return open;
}

// Empty before the first save.
QarUnicodeString PathOf(const QarVar<QarDocument>& document)
{
    return document && document->GetDocId() ? document->GetDocId()->GetPath() : QarUnicodeString();
}

void RequireName(const QarUnicodeString& path)
{
    if (!path.GetLengthInChar()) QarDocumentFile::Fail("FileNameless");
}

// As it is to be stored at that path, in a real folder: places of other files are stored relative to it.
std::string TextOf(const QarDocument& document, const QarUnicodeString& path)
{
    for (const QarISpecProxy_var& proxy : document.Proxies()) proxy->KeepTarget();
    KeepFoundFiles(document);
    // The trial has to enclose both the hook and the writer: what the hook marks gets into the
    // text, which is complete before this local is destroyed.
    const QarTrial onlyInTheFile;
    QarDocumentServices::RunWritingHook(document);
    return QarDocumentWriter(document, path).Text();
}

// Tells proxies in other documents that they find their targets in this one now.
void TellArrival(std::size_t containers)
{
    QarSession* session = QarSession::GetPtrSession();
    for (const QarISpecProxy_var& proxy : session->Proxies()) proxy->TargetMoved();
    // One notification for each container: a document with three of them gives three. Proxies have
    // been told before, so listeners meet them with their new targets.
    for (std::size_t i = 0; i < containers; ++i)
        QarEventTable::Dispatch(session, session->GetContainerOpenNotification(), nullptr);
}
} // namespace

QarDocument* QarDocumentServices::New(const QarUnicodeString& type)
{
    const QarDocumentKind* kind = QarDocumentKind::Find(type.CastToCharPtr());
    if (!kind) {
        QarFailFor(E_FAIL, QarGetNlsString("QarFeatStore", "KindUnknown", {type}));
        return nullptr;
    }
    const auto document = QarMake<QarDocument>(type);
    QarContainer& container = document->AddContainer(kind->container);
    // The root is made inside the container, which therefore has to exist first. The session gets
    // the document last, when it is complete.
    const QarISpecObject_var root = QarStartUps::Find(kind->root)->Instanciate("", &container);
    document->SetRoot(QarSpecObject::Of(root));
    QarSession::GetPtrSession()->Add(document);
    return document;
}

QarDocument* QarDocumentServices::Open(const QarUnicodeString& path)
{
    const QarIDocId_var id = QarMake<QarFileId>(QarFileId::RealPath(path));
    if (QarDocument* open = GetDocumentInSession(id)) return open;
    QarVar<QarDocument> document;
    try {
        const QarDocumentFile::Content file = QarDocumentFile::Read(id->GetPath().CastToCharPtr());
        document = QarDocumentReader(file.text, id->GetPath()).Read();
        // Write compares the file with this note later, and refuses to save over one that has
        // changed since.
        document->KnownDocuments().Note(id->GetPath().CastToCharPtr(), file.fingerprint);
    } catch (...) {
        KeepFailure();
        return nullptr;
    }
    document->SetDocId(id);
    if (readHook_) readHook_(*document);
    QarSession::GetPtrSession()->Add(document);
    Restore(*document);
    // A callback may have closed it, and even opened it again.
    return document->IsClosing() ? GetDocumentInSession(id) : static_cast<QarDocument*>(document);
}

// All features are there. Containers restore their own, or leave it to the hook.
void QarDocumentServices::Restore(QarDocument& document)
{
    const QarRestoration restoration;
    // A copy of the list, so that callbacks which change the document don't disturb the loops or
    // the count for TellArrival.
    const auto containers = document.Containers();
    for (const QarInit_var container : containers)
        if (container) container->Init(1);
    QarListValQarBaseUnknown_var others;
    // The counterpart of the loop above: a container without QarInit gives its members to one
    // common list. The hook thus runs once for the whole document, even when the list is empty.
    for (const QarVar<QarContainer>& container : containers)
        if (!QarInit_var(container)) container->ListMembers("QarIParmRestore", others);
    if (restoreHook_) restoreHook_(_SEQUENCE_QarBaseUnknown_ptr({others.begin(), others.end()}));
    TellArrival(containers.size());
}

HRESULT QarDocumentServices::Save(QarDocument* document)
{
    return SaveAs(document, PathOf(QarSession::GetPtrSession()->FindOpen(document)));
}

HRESULT QarDocumentServices::SaveAs(QarDocument* document, const QarUnicodeString& path)
{
    // Stays outside the attempt, so that a second try for lack of memory doesn't run the hook
    // again.
    RunStepHook();
    return Attempt([&] { Write(*RequireOpen(document), path); });
}

HRESULT QarDocumentServices::SaveCopy(QarDocument* document, const QarUnicodeString& path)
{
    return Attempt([&] {
        const QarVar<QarDocument> open = RequireOpen(document);
        const QarUnicodeString own = PathOf(open);
        const bool isStored = QarFileAccess(own, F_OK) == 0;
        RequireName(path);
        // The text is made for the folder of the copy, not that of the document. A name with a
        // number behind it lies in the same folder, so relative places still hold. Neither id nor
        // known files change.
        const QarUnicodeString copy = QarFileId::PathInRealFolder(path);
        QarDocumentFile::WriteNew(copy.CastToCharPtr(), TextOf(*open, copy), isStored ? own.CastToCharPtr() : "");
    });
}

void QarDocumentServices::Write(QarDocument& document, const QarUnicodeString& path)
{
    RequireName(path);
    if (!document.Root() || document.Root()->IsNull()) QarDocumentFile::Fail("Rootless");
    const QarIDocId_var id = QarMake<QarFileId>(QarFileId::RealPath(path));
    const std::string file = id->GetPath().CastToCharPtr();
    const QarDocument* open = GetDocumentInSession(id);
    // What passes here is either this document at its own file, or a file that no open document
    // has.
    if (open && open != &document) QarDocumentFile::Fail("FileInUse");
    QarCheckListLevels(document);
    QarFolderLock folder(id->GetPath());                  // nobody saves between the check and the writing
    if (!open) QarDocumentFile::RequireNoOtherKind(file); // the document's own one may be damaged
    QarKnownDocuments& known = document.KnownDocuments();
    // A file that was never noted passes, as on the first save to a new path.
    if (known.Has(file) && known.FindOther(file)) QarDocumentFile::Fail("FileChanged");
    // The new note replaces what was known, so the next save doesn't take this writing for
    // somebody else's.
    known.Note(file, QarDocumentFile::Write(file, TextOf(document, id->GetPath())));
    // Gives up the lock before the notifications below, whose callbacks may want to save, too.
    folder = {};
    // Comes after the writing, so a failure above leaves the document with its former id.
    document.SetDocId(id);
    if (document.Absent().Path() == id->GetPath() || !document.SetPath(id->GetPath())) return;
    const QarRestoration restoration;
    QarSession::GetPtrSession()->NoteArrival();
    TellArrival(document.Containers().size());
}

QarDocument* QarDocumentServices::GetDocumentInSession(QarIDocId* id)
{
    if (!id) return nullptr;
    // Ids set by Open and Write hold real paths, so making this one real is enough for a plain
    // comparison. Documents that were never saved have no id and are passed over.
    const QarUnicodeString path = QarFileId::RealPath(id->GetPath());
    for (const QarVar<QarDocument>& document : QarSession::GetPtrSession()->Documents())
        if (document->GetDocId() && document->GetDocId()->GetPath() == path) return document;
    return nullptr;
}

void QarDocumentServices::Remove(QarDocument* document)
{
    QarSession* session = QarSession::GetPtrSession();
    // Holds the document until the end of this method, although the session lets go of it below.
    // Proxies keep their targets while these still exist, and look for them again once the session
    // no longer lists the document.
    const QarVar<QarDocument> held = session->FindOpen(document);
    if (!held) return;
    for (const QarISpecProxy_var& proxy : session->Proxies()) proxy->KeepTarget();
    document->Close();
    session->Remove(document);
    for (const QarISpecProxy_var& proxy : session->Proxies()) proxy->TargetMoved();
    QarEventTable::Dispatch(session, session->GetDocumentRemoveNotification(), nullptr);
}
