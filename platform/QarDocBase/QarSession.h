#pragma once

#include "QarDocument.h"
#include "QarIDocLifeEvents.h"

// All open documents. One for the process; it publishes the events of their life.
class QarSession : public virtual QarIDocLifeEvents
{
    QAR_CLASS(QarSession, QarBaseUnknown, QarIDocLifeEvents)
  public:
    static QarSession* GetPtrSession();

    const char* GetContainerOpenNotification() const override { return "QarContainerOpen"; }
    const char* GetDocumentRemoveNotification() const override { return "QarDocumentRemove"; }

    // In the order in which they were opened.
    const std::vector<QarVar<QarDocument>>& Documents() const { return documents_; }
    void Add(const QarVar<QarDocument>& document)
    {
        documents_.push_back(document);
        ++changes_;
    }
    void Remove(QarDocument* document);
    // The document itself. Null once it closes: then the pointer, which isn't followed, may lead nowhere.
    QarVar<QarDocument> FindOpen(const QarDocument* document) const;
    // Whether a feature that isn't there is missing from an open document.
    bool IsMissing(const QarSpecObject& feature) const;
    // How often a document was opened or closed, or saved where references looked for it. Those between documents stay
    // as they are meanwhile.
    unsigned Changes() const { return changes_; }
    void NoteArrival() { ++changes_; }
    // The proxies of all documents.
    std::vector<QarISpecProxy_var> Proxies() const;

  private:
    std::vector<QarVar<QarDocument>> documents_;
    unsigned changes_ = 0;
};
