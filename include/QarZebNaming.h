#pragma once

#include "QarEventMethod.h"
#include "QarIParmValuator.h"
#include "QarISpecAttrKey.h"
#include "QarISpecObject.h"
#include "QarIZebNaming.h"
#include "QarSpecLifeCycleObjectExt.h"

class QarZebExpressionBase;

// Base of the knowledge objects that have a name: relations, sets, reactions. It keeps nothing: name, comment and type
// are those of the object that it extends, a feature or, for an expression in memory, the holder of its texts. Once
// that is deleted they are empty: errors and scripts may still ask.
class QarZebNaming : public QarSpecLifeCycleObjectExt, public virtual QarIZebNaming, public virtual QarIParmValuator
{
    QAR_CLASS(QarZebNaming, QarSpecLifeCycleObjectExt)
  public:
    QarUnicodeString Name() const override { return GetNameInternal(); }
    // Without any back quote, which texts of the language put around names.
    void Rename(const QarUnicodeString& name) override;
    QarUnicodeString Show() const override { return Name(); }
    // The start-up of the feature; for an object in memory, the type of its texts.
    QarIZebType_var Type() const override;
    QarUnicodeString Comment() const override { return GetCommentInternal(); }
    void SetComment(const QarUnicodeString& comment) override { SetCommentInternal(comment); }
    UserAccessMode UserAccess() const override { return AccessRead; }
    void SetUserAccess(UserAccessMode) override {}

    virtual QarISpecObject_var GetFather() const;

    // Events of the extended object.
    virtual int AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method,
                                const char* tag, void* data);
    virtual int RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                                      void* data = nullptr);
    virtual int RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag);

    // Always refused: users can't cut the link to a parameter that the object drives.
    HRESULT AllowLinkRemoval(const QarIZebParm_var&) override { return E_FAIL; }
    HRESULT RemoveLink(const QarIZebParm_var&) override { return E_FAIL; }
    virtual QarZeb::Boolean IsLinkStrong(const QarIZebParm_var&) const { return QarZeb::False; }

  protected:
    // Where the comment lives; null: nowhere.
    virtual QarISpecAttrKey_var CommentAttrKey() const { return NULL_var; }
    virtual void SetCommentInternal(const QarUnicodeString& comment);
    QarUnicodeString GetNameInternal() const;
    void SetNameInternal(const QarUnicodeString& name);
    QarUnicodeString GetCommentInternal() const;
    // Null for an object in memory.
    QarISpecObject_var GetSpecObject() const { return GetImpl(0); }

  private:
    // Of an object in memory.
    QarZebExpressionBase& Holder() const;
};
