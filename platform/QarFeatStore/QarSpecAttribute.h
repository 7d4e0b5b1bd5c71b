/*
 * Presents one attribute of a feature as an object that holds just the feature and the key. Name
 * and kinds come from the key, while quality is read from and written to the owner at each call,
 * so that two views on the same attribute agree.
 */
#pragma once

#include "QarISpecAttrAccess.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarISpecObject.h"

// A view on one attribute of a feature, made when somebody asks for it.
class QarSpecAttribute : public virtual QarISpecAttribute
{
    QAR_CLASS(QarSpecAttribute, QarBaseUnknown, QarISpecAttribute)
  public:
    QarSpecAttribute(const QarISpecObject_var& owner, const QarISpecAttrKey_var& key) : owner_(owner), key_(key) {}

    QarISpecObject_var GetOwner() const override { return owner_; }
    QarISpecAttrKey_var GetKey() const override { return key_; }
    QarUnicodeString GetName() const override { return key_->GetName(); }
    int GetKind() const override { return key_->GetKind(); }
    int GetElementKind() const override { return key_->GetElementKind(); }
    // Nothing is cached here that a later change could make stale.
    int GetQuality() const override { return QarISpecAttrAccess_var(owner_)->GetQuality(key_); }
    void SetQuality(int quality) override { QarISpecAttrAccess_var(owner_)->SetQuality(key_, quality); }

  private:
    QarISpecObject_var owner_;
    QarISpecAttrKey_var key_;
};
