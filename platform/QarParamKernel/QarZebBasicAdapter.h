#pragma once

#include "QarIAllowUserInfo.h"
#include "QarIAttributesDescription.h"
#include "QarIDynamicAttributes.h"
#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarIZebParm.h"
#include "QarZebFeature.h"

#include <vector>

// Base of extensions that give a feature children, a comment, links and attributes of its own. A volatile object has
// no place for the first three: they stay empty.
class QarZebBasicAdapter : public QarZebFeature,
                           public virtual QarIParmPublisher,
                           public virtual QarIAllowUserInfo,
                           public virtual QarIDynamicAttributes,
                           public virtual QarIAttributesDescription,
                           public virtual QarIParmValuator
{
    QAR_CLASS(QarZebBasicAdapter, QarZebFeature)
  public:
    // The type whose attributes the object has: as GetType. With one reference for the caller.
    virtual QarIType* Type() const;

    void Append(const QarISpecObject_var& child) override;
    void RemoveChild(const QarISpecObject_var& child) override;
    void GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children) override;
    void GetAllChildren(const char* interfaceName, QarListValQarISpecObject_var& children) override;
    unsigned char AllowUserAppend() const override { return 1; }
    QarIContainer_var GetContainer() override;
    void VisitChildren(QarIVisitor* visitor, int recursive) override;
    // Attribute of the feature in which its children live. Added to the feature with the first child.
    virtual QarISpecAttrKey_var CompAttrKey();

    QarUnicodeString GetComment() override;
    void SetComment(const QarUnicodeString& comment) override;
    QarListValQarUnicodeString* GetURLs() override;
    QarListValQarUnicodeString* GetNameOfURLs() override;
    QarUnicodeString GetNameOfURL(const QarUnicodeString& url) override;
    QarUnicodeString GetURL(const QarUnicodeString& name) override;
    void SetURL(const QarUnicodeString& url, const QarUnicodeString& name, int position) override;
    void RemoveURL(int& position) override;
    void RemoveURL(const QarUnicodeString& url) override;
    void RemoveURLByName(const QarUnicodeString& name) override;

    // Attributes of this one object, each in a parameter of its own.
    HRESULT Add(const QarUnicodeString& name, const QarIType_var& type, const QarIValue_var& value, int flag) override;
    HRESULT Remove(const QarUnicodeString& name) override;
    HRESULT Rename(const QarUnicodeString& oldName, const QarUnicodeString& newName) override;
    // An object has the types of its kind only.
    HRESULT AddTypeSupport(const QarIType_var&) override { return E_NOTIMPL; }
    HRESULT RemoveTypeSupport(const QarIType_var&) override { return E_NOTIMPL; }

    // Attributes of the type, then the object's own.
    void List(QarListValQarAttributeInfos& attributes, int inherited = 1) const override;
    QarAttributeInfos* FindByName(const QarUnicodeString& name) const override;
    QarAttributeInfos* FindByNLSName(const QarUnicodeString& name) const override;

    QarUnicodeString Show() const override;
    HRESULT AllowLinkRemoval(const QarIZebParm_var&) override { return E_FAIL; }
    HRESULT RemoveLink(const QarIZebParm_var&) override { return E_FAIL; }

  protected:
    // Text attribute of the feature in which the comment lives; `create` is not 0 before a write.
    virtual QarISpecAttrKey_var GetCommentKey(const int& create);
    // The feature with comment and links. That of a proxy is the parameter for which it stands; while that one's
    // document is closed, the proxy itself, which has the last comment.
    QarISpecAttrAccess_var UserInfoPlace() const;
    // The same for a change. Null for a proxy that is by itself: nobody can change what it has.
    QarISpecAttrAccess_var PlaceForUserInfo() const;

    // The value of an attribute that only this object has, or null.
    QarIZebParm_var FindOwnAttribute(const QarUnicodeString& name) const;

  private:
    // The feature keeps all but those of types that documents don't hold.
    std::vector<QarIZebParm_var> OwnAttributes() const;

    std::vector<QarIZebParm_var> unstoredAttributes_;
};
