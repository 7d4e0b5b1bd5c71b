#pragma once

#include "QarCallbackManager.h"
#include "QarKnowledgeInterfaces.h"
#include "QarListVal.h"

#include <memory>
#include <unordered_map>
#include <vector>

class QarDocument;
class QarZebDocumentChecks;

// Knows the checks of all open documents: whether each holds, and whether it is up to date. It follows them, tells
// others of changes, and lets the status icon show how the active document stands, with all that it refers to.
//
// The engine has one while it runs. Checks register when they are restored and leave when they are removed; one that is
// deleted, or whose document closes, leaves by itself. An object outside a document is ignored.
class QarZebCheckManager : public QarCallbackManager
{
    QAR_CLASS(QarZebCheckManager, QarCallbackManager)
  public:
    // There are two books: checks with whether they hold, and elements to update with whether they are up to date.
    enum Kind { Checks, Updates };
    enum CheckStatus { Unchanged = -1, Holds = 0, Failed = 1 };
    enum UpdateStatus { Inactive = -1, UpToDate = 0, NeedsUpdate = 1 };

    // Made when it is missing.
    static QarZebCheckManager* NewStaticCheckManager();
    // Null while the engine doesn't run.
    static QarZebCheckManager* GetCheckManager() { return manager_; }
    static void DeleteStaticCheckManager();

    QarZebCheckManager();
    ~QarZebCheckManager() override;

    // The icon follows the focus of the user from now on.
    void Init();

    // A check with the statuses that it has now.
    void Register(const QarBaseUnknown_var& check);
    void Leave(const QarBaseUnknown_var& element);

    // One that is there already keeps its status.
    void AddElement(const QarBaseUnknown_var& check, const int& status);
    void AddElementToUpdate(const QarBaseUnknown_var& element, const int& status);
    void RemoveElement(const QarBaseUnknown_var& check) { Remove(Checks, check); }
    void RemoveElementToUpdate(const QarBaseUnknown_var& element) { Remove(Updates, element); }
    void CheckChangeStatus(const QarBaseUnknown_var& check, const int& status);
    void ChangeStatusUpdate(const QarBaseUnknown_var& element, const int& status);

    // The elements of the document, then of those to which it refers. Their statuses come in the same order.
    QarListValQarBaseUnknown_var GetListOfCheck(QarDocument* document) const { return Elements(Checks, document); }
    QarRawCollint GetListOfStatus(QarDocument* document) const { return Statuses(Checks, document); }
    QarListValQarBaseUnknown_var GetListOfUpdate(QarDocument* document) const { return Elements(Updates, document); }
    QarRawCollint GetListOfStatusUpdate(QarDocument* document) const { return Statuses(Updates, document); }

    // Called after each change: relations that now wait for an update don't tell it, nor do those that depend on them.
    void FollowMarks();
    // Brings the status icon up to date.
    void ModifyIcone() const;
    // Stops the process when the books of that kind are wrong.
    void Affiche(int kind) const;

    // Events of the manager itself. They carry nothing.
    virtual const char* GetCheckChangedNotification();
    virtual const char* GetUpdateChangedNotification();
    virtual const char* GetManagerDestroyedNotification();

  private:
    bool Add(Kind kind, const QarBaseUnknown_var& element, int status);
    void Remove(Kind kind, const QarBaseUnknown_var& element);
    void SetStatus(Kind kind, const QarBaseUnknown_var& element, int status);

    // Null when the document has none.
    QarZebDocumentChecks* Find(const QarDocument* document) const;
    // Those of the document and of all that it leads to, each once.
    std::vector<const QarZebDocumentChecks*> FindFrom(QarDocument* document) const;
    QarListValQarBaseUnknown_var Elements(Kind kind, QarDocument* document) const;
    QarRawCollint Statuses(Kind kind, QarDocument* document) const;

    void Follow(const QarIRelationEvents_var& relation);
    void FollowDeletion(const QarISpecEvents_var& element);

    void UIActiveHasChanged(const char*, void*, QarNotification*, void*, int) { ModifyIcone(); }
    void UpdateElemHasChanged(const char*, void*, QarNotification*, void* element, int);
    void ElementIsDeleted(const char*, void* element, QarNotification*, void*, int);
    void DocumentIsClosed(const char*, void*, QarNotification*, void*, int);

    static QarZebCheckManager* manager_;

    std::unordered_map<const QarDocument*, std::unique_ptr<QarZebDocumentChecks>> documents_;
    unsigned marks_ = 0; // QarSpecUpdate::MarkChanges at the last FollowMarks
    bool isAnyWaiting_ = false;
};
