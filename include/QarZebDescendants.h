#pragma once

#include "QarIDescendants.h"
#include "QarIParmPublisher.h"
#include "QarZebNaming.h"

// Base of the knowledge objects that own others: relations, sets, actions. The children are components of the object's
// feature, in the attribute that each derived class names.
class QarZebDescendants : public QarZebNaming, public virtual QarIDescendants, public virtual QarIParmPublisher
{
    QAR_CLASS(QarZebDescendants, QarZebNaming)
  public:
    // For the suite's other libraries.
    static const QarUnicodeString Separator_;

    void Append(const QarISpecObject_var& child) override;
    void Prepend(const QarISpecObject_var&) override {}
    void AddChild(const QarISpecObject_var& child, int position) override;
    void RemoveChild(const QarISpecObject_var& child) override;
    int GetPosition(const QarISpecObject_var& child) override;
    // Counted from 0.
    void ChangePosition(const QarISpecObject_var& child, int position) override;
    QarISpecObject_var GetChildAtPosition(int) override { return NULL_var; }
    int GetNumberOfChildren() override { return 0; }
    void GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children) override;
    void GetAllChildren(const char* interfaceName, QarListValQarISpecObject_var& children) override;
    void VisitChildren(QarIVisitor* visitor, int recursive) override;
    unsigned char AllowUserAppend() const override { return 1; }
    QarIContainer_var GetContainer() override;
    // Null: no children.
    virtual QarISpecAttrKey_var CompAttrKey() { return NULL_var; }
    void LetGo(int closing) override;

    // Paths and roles of objects as seen from a publisher, by default from this one.

    QarUnicodeString ComputePathname(const QarIZebParm_var& parameter) const;
    static QarUnicodeString ComputePathname(const QarIParmPublisher_var& publisher, const QarIZebParm_var& parameter);
    static QarUnicodeString ComputeSpecPathname(const QarIParmPublisher_var& publisher,
                                                const QarISpecObject_var& feature);
    static void ComputePathname2(const QarIParmPublisher_var& publisher, const QarIZebParm_var& parameter,
                                 QarUnicodeString& text);
    static void ComputeSpecPathname2(const QarIParmPublisher_var& publisher, const QarISpecObject_var& feature,
                                     QarUnicodeString& text);
    static void ComputePathnameOnSpec(const QarIParmPublisher_var& publisher, const QarISpecObject_var& feature,
                                      const QarUnicodeString&, QarUnicodeString& text);
    QarUnicodeString GetFunction(const QarIZebParm_var& parameter) const;
    static QarUnicodeString GetFunction(const QarIParmPublisher_var& publisher, const QarIZebParm_var& parameter);
    static QarUnicodeString GetFunctionOnSpec(const QarIParmPublisher_var& publisher,
                                              const QarISpecObject_var& feature);
    static QarUnicodeString GetSpecFunction(const QarIParmPublisher_var& publisher, const QarISpecObject_var& feature);

  protected:
    QarISpecAttrKey_var CommentAttrKey() const override;
};

// Collects the children of a publisher that answer an interface. A missing publisher has none.
class QarZebMigrateServices
{
  public:
    static void GetAllChildren(const QarIParmPublisher_var& publisher, const IID& id,
                               QarListValQarBaseUnknown_var& list);
    static void GetDirectChildren(const QarIParmPublisher_var& publisher, const IID& id,
                                  QarListValQarBaseUnknown_var& list);
    // An unknown name finds nothing.
    static void GetAllChildrenByIntfName(const QarIParmPublisher_var& publisher, const char* interfaceName,
                                         QarListValQarBaseUnknown_var& list);
    static void GetDirectChildrenByIntfName(const QarIParmPublisher_var& publisher, const char* interfaceName,
                                            QarListValQarBaseUnknown_var& list);
};
