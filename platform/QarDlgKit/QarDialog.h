#pragma once

#include "QarCommand.h"
#include "QarUnicodeString.h"

#include <vector>

// A window in the tree of windows. Whoever makes one holds it; the father only knows it.
class QarDialog : public QarCommand
{
    QAR_CLASS(QarDialog, QarCommand)
  public:
    QarDialog(QarDialog* father, const QarUnicodeString& name, unsigned int style);
    QarDialog(const QarDialog&) = delete;
    QarDialog& operator=(const QarDialog&) = delete;
    ~QarDialog() override;

    QarDialog* GetFather() const { return father_; }
    const QarUnicodeString& GetName() const { return name_; }
    int GetChildCount() const { return static_cast<int>(children_.size()); }
    // From 1; null beyond.
    QarDialog* GetChild(int index) const;

    // Sent by the buttons.
    QarNotification* GetOKNotification() { return &ok_; }
    QarNotification* GetCancelNotification() { return &cancel_; }
    // For a dialog that nobody holds: gives back the reference with which it was made. A running callback still ends.
    void RequestDelayedDestruction();

  private:
    QarDialog* father_;
    QarUnicodeString name_;
    std::vector<QarDialog*> children_;
    QarNotification ok_, cancel_;
    bool isLeaving_ = false;
};
