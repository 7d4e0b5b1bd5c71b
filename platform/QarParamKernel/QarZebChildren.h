#pragma once

#include "QarIParmPublisher.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttrKey.h"

// Children of a feature, which live in one of its attributes: a list of components, or a single one. Bodies of the
// publishers' operations. An object that has no attributes, such as a volatile one, has no children, nor does one whose
// key is null.
class QarZebChildren
{
  public:
    QarZebChildren(const QarBaseUnknown_var& feature, const QarISpecAttrKey_var& key) : feature_(feature), key_(key) {}

    // Becomes the last one. The naming manager and the feature's listeners hear of it.
    void Append(const QarISpecObject_var& child) const;
    // Only the naming manager hears of it. False when it can't be one.
    bool AppendQuietly(const QarISpecObject_var& child) const;
    void Remove(const QarISpecObject_var& child) const;
    // Appends those that answer the interface; null takes all.
    void List(const char* interfaceName, QarListValQarISpecObject_var& children) const;

    // With all that is below them, and visits, as the publisher itself lists its children.
    static void ListAll(QarIParmPublisher& publisher, const char* interfaceName,
                        QarListValQarISpecObject_var& children);
    static void Visit(QarIParmPublisher& publisher, QarIVisitor* visitor, int recursive);

  private:
    QarISpecAttrAccess_var feature_;
    QarISpecAttrKey_var key_;
};
