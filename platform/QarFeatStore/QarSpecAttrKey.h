#pragma once

#include "QarISpecAttrKey.h"

// The key object of an attribute. Lives as long as the process. What an attribute holds whose name begins with "~"
// isn't stored.
class QarSpecAttrKey : public virtual QarISpecAttrKey
{
    QAR_CLASS(QarSpecAttrKey, QarBaseUnknown, QarISpecAttrKey)
  public:
    // The one key of that name and kind.
    static QarISpecAttrKey_var Get(const QarUnicodeString& name, int kind, int elementKind = 0);

    QarUnicodeString GetName() const override { return name_; }
    int GetKind() const override { return kind_; }
    int GetElementKind() const override { return elementKind_; }
    static bool IsStored(const QarISpecAttrKey& key) { return key.GetName()[0] != '~'; }
    // Whether it holds what its feature has made for itself, which lies in the feature's document.
    static bool HoldsOwn(const QarISpecAttrKey& key);

  private:
    QarSpecAttrKey(const QarUnicodeString& name, int kind, int elementKind)
        : name_(name), kind_(kind), elementKind_(elementKind)
    {
    }

    QarUnicodeString name_;
    int kind_, elementKind_;
};
