#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

#include <vector>

// A window in the tree of windows. Whoever makes one holds it; the father only knows it.
class QarDialog : public virtual QarBaseUnknown
{
    QAR_CLASS(QarDialog, QarBaseUnknown)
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

  private:
    QarDialog* father_;
    QarUnicodeString name_;
    std::vector<QarDialog*> children_;
};
