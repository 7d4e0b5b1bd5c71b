#pragma once

#include "QarContainer.h"
#include "QarFeatureNames.h"
#include "QarIDocId.h"
#include "QarIDocRoots.h"
#include "QarILiteralsRoot.h"
#include "QarISpecProxy.h"
#include "QarInit.h"
#include "QarKnownDocuments.h"
#include "QarStoredPlace.h"

#include <memory>
#include <string>
#include <unordered_map>

class QarDocument;
class QarUndoHistory;
using QarListPtrQarDocument = QarListVal<QarDocument*>;

// A document: containers with features, of which the root feature stands for the whole. Its late type is its kind
// ("QarPart"). The session holds it until it closes; others hold it weakly.
class QarDocument : public virtual QarIDocRoots,
                    public virtual QarInit,
                    public virtual QarILinkableObject,
                    public virtual QarILiteralsRoot
{
    QAR_CLASS(QarDocument, QarBaseUnknown, QarIDocRoots, QarInit, QarILinkableObject, QarILiteralsRoot)
  public:
    // Without containers. QarDocumentServices makes whole documents.
    explicit QarDocument(const QarUnicodeString& type,
                         const QarVar<QarAbsentFeatures>& absent = QarMake<QarAbsentFeatures>());
    ~QarDocument() override;

    const char* IsA() const override;

    // Full path, folders separated by "\"; file name. Empty before the first save.
    QarUnicodeString StorageName() const;
    QarUnicodeString DisplayName() const;
    // Null before the first save.
    QarIDocId* GetDocId() const { return id_; }
    QarBaseUnknown_var GetDocEnvironment() const { return id_ ? id_->GetEnvironment() : QarBaseUnknown_var(); }
    // New lists of the open documents that this one refers to, each once, in the order in which they were opened. The
    // second is null for none.
    QarListPtrQarDocument* GetListDocumentToSave();
    QarListPtrQarDocument* IsPointingAt();

    int IsUnderRemove() const { return isClosing_; }
    int IsClosing() const { return isClosing_; }

    // Brings all features up to date. E_FAIL when one failed. A relation whose text fails is no such failure: it isn't
    // updated then (QarIZebRelation::IsUpdated), and QarIMfSynchroFailureReportMng alone hears why.
    HRESULT Update();

    // Nothing is recorded while it is off, as at first. Off forgets all steps: what changes meanwhile wouldn't fit
    // them.
    void EnableUndo(int on);
    // How much memory the steps may take. The oldest ones go first; the last one always stays.
    static constexpr std::size_t usualUndoSize = 256 << 20;
    void SetUndoSize(std::size_t bytes);
    // How many Undo can take back, without the one that hasn't ended yet.
    std::size_t UndoSteps() const;
    // Ends a step. 0: nothing had changed, or relations have only followed something, such as another document, and
    // there is no label. What they have changed belongs to the last step. What a reaction or a listener changes in
    // another document is a step there, to be ended there, too.
    int CloseUndoStep(const QarUnicodeString& label = "");
    // Takes back what has changed since the last step ended.
    void DropUndoStep();
    // 0: nothing to take back, or to do again, or something is just being deleted. No listener hears of what they
    // change. Relations that read or write other documents follow before the call returns, in all open documents, and
    // of what these change listeners hear as usual. It is no step there, nor here.
    int Undo();
    int Redo();
    // Whether Redo has something to do, as long as nothing else changes.
    bool CanRedo() const;
    // Of the step that Undo takes back.
    QarUnicodeString UndoLabel() const;
    // What the last steps have changed, as QarUndoHistory tells it.
    std::vector<QarVar<QarSpecObject>> UndoFeatures(std::size_t steps = 1) const;

    // What its texts may do with scripts, as QarIJuxScriptDetector::ExecutionMode tells it: anything, in a new
    // document.
    int GetScriptMode() const { return scriptMode_; }
    void SetScriptMode(int mode) { scriptMode_ = mode; }
    // The user has seen its texts, which may do anything from now on. That ends where Undo or Redo lead to others.
    void TrustTexts();

    void AddTransactionsOnNewContainers() {}

    QarListValQarBaseUnknown_var* GetRoots() override;
    // Below it lie the parameters, relations and sets.
    QarIParmPublisher_var GetLiteralsRoot() override;
    void Init(int) override {}
    QarBaseUnknown* GetRootContainer(const char* interfaceName) override;
    QarDocument* GetDocument() override { return this; }

    // For the modeler

    const std::vector<QarVar<QarContainer>>& Containers() const { return containers_; }
    // Null when there is none.
    QarContainer* FindContainer(const QarUnicodeString& name) const;
    QarContainer& AddContainer(const QarUnicodeString& name);
    // By which the document uses parameters of others.
    std::vector<QarISpecProxy_var> Proxies() const;
    const QarVar<QarSpecObject>& Root() const { return root_; }
    void SetRoot(const QarVar<QarSpecObject>& root) { root_ = root; }
    QarFeatureNames& Names() { return names_; }
    QarAbsentFeatures& Absent() const { return *absent_; }
    void SetDocId(const QarIDocId_var& id) { id_ = id; }
    // It was saved there. Whether references that name this path have found its features now.
    bool SetPath(const QarUnicodeString& path);
    QarKnownDocuments& KnownDocuments() { return knownDocuments_; }
    // Files that weren't found when the document was opened, by the paths that stand for them. They may still be where
    // it came from.
    using StoredPlaces = std::unordered_map<QarUnicodeString, QarStoredPlace>;
    const StoredPlaces& MissingFiles() const { return missingFiles_; }
    void NoteMissingFile(const QarUnicodeString& path, const QarStoredPlace& place) { missingFiles_[path] = place; }
    // Ends all features, which stay empty while other documents refer to them.
    void Close();
    // The same, but tells nobody: one that wasn't loaded as a whole.
    void Discard();

  private:
    void FindLinkedDocuments();
    void LeadTo(unsigned step);
    int Exchange(unsigned (QarUndoHistory::*next)(), bool (QarUndoHistory::*exchange)());

    QarVar<QarAbsentFeatures> absent_;
    std::vector<QarVar<QarContainer>> containers_; // the root container first
    QarFeatureNames names_{containers_};
    QarVar<QarSpecObject> root_;
    QarIDocId_var id_;
    QarKnownDocuments knownDocuments_;
    StoredPlaces missingFiles_;
    std::shared_ptr<QarUndoHistory> history_; // null while nothing is recorded
    std::size_t undoSize_ = usualUndoSize;
    QarListPtrQarDocument linked_; // to which it refers; found again when a link between documents has changed
    unsigned linksWhenFound_ = 0;
    int scriptMode_ = 0, modeUntilTrusted_ = 0;
    unsigned trustedSinceStep_ = 0;
    bool isClosing_ = false;
};
