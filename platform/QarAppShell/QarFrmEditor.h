#pragma once

#include "QarNewest.h"
#include "QarPathElement.h"
#include "QarSysWeakRef.h"

class QarDocument;

// Shows a document and lets the user work on it.
class QarFrmEditor : public QarNewest<QarFrmEditor>
{
  public:
    // The current layout publishes it when another object gets the focus.
    static constexpr const char* UIACTIVEOBJECT_CHANGED = "UIActiveObjectChanged";

    // Null in batch.
    static QarFrmEditor* GetCurrentEditor() { return Newest(); }

    // Null once it is closed.
    QarDocument* GetDocument() const;
    void SetDocument(QarDocument* document);
    // Path of the object that has the focus; may be null. The editor holds it.
    QarPathElement* GetUIActivePath() const { return activePath_; }
    void SetUIActivePath(const QarVar<QarPathElement>& path) { activePath_ = path; }

  private:
    QarBaseUnknown_WR document_;
    QarVar<QarPathElement> activePath_;
};
