/*
 * Reads and changes the name, comment, type and father of an object that may or may not have a
 * feature behind it. With a feature, the calls go to its interfaces, and changes of name or
 * comment are recorded once they are made. Without one, the name and type come from the expression
 * that Holder returns. Subscriptions are passed straight on to the events interface of the
 * implementation.
 */
#include "QarZebNaming.h"

#include "QarAssertion.h"
#include "QarIAlias.h"
#include "QarIRelationEvents.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecEvents.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"
#include "QarZebExpressionBase.h"
#include "QarZebRecordChange.h"

// Meant for an object without a feature. It asserts that the implementation is a
// QarZebExpressionBase, which is why the getters test IsNull before they get here.
QarZebExpressionBase& QarZebNaming::Holder() const
{
    auto* pvol = QarCast<QarZebExpressionBase>(GetImpl(0));
    QAR_ASSERT(pvol);
    return *pvol;
}

// Name

QarUnicodeString QarZebNaming::GetNameInternal() const
{
    if (IsNull()) return {};
    const QarISpecObject_var feature = GetSpecObject();
    if (!feature) return Holder().GetName();
    const QarIAlias_var alias = feature;
    // A parameter gives its display name even if it has an alias as well; other features prefer
    // the alias.
    return alias && !QarIZebParm_var(feature) ? alias->GetAlias() : feature->GetDisplayName();
}

// Without a feature the name goes to the holder and no change is recorded. A parameter is renamed,
// unless it is a list as well: that one gets an alias, like other features that support one.
void QarZebNaming::SetNameInternal(const QarUnicodeString& name)
{
    if (IsNull()) return;
    const QarISpecObject_var feature = GetSpecObject();
    if (!feature) return Holder().SetName(name);
    const QarIZebParm_var parameter = feature;
    if (parameter && !feature->FindInterface(IID_QarIList))
        parameter->Rename(name);
    else if (const QarIAlias_var alias = feature)
        alias->SetAlias(name);
    QarZebRecordChange(feature, QarZebChangeKind::Change, "QarZebNaming::SetNameInternal");
}

// Takes the backquotes out first, so `Length 1` in backquotes becomes Length 1. The notification
// follows the change, so that whoever receives it can read the new name. SetNameInternal does
// neither of these.
void QarZebNaming::Rename(const QarUnicodeString& name)
{
    QarUnicodeString cleaned = name;
    cleaned.ReplaceAll("`", "");
    SetNameInternal(cleaned);
    if (const QarIRelationEvents_var events = GetImpl(0)) events->SendChangeVisuNotification();
}

// Comment and type

QarUnicodeString QarZebNaming::GetCommentInternal() const
{
    if (IsNull()) return {};
    const QarISpecAttrAccess_var access = GetImpl(0);
    // Without attribute access the holder keeps the comment. With access but no key for it, the
    // comment is empty.
    if (!access) return Holder().GetComment();
    const QarISpecAttrKey_var key = CommentAttrKey();
    return key ? access->GetString(key) : QarUnicodeString();
}

void QarZebNaming::SetCommentInternal(const QarUnicodeString& comment)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    const QarISpecAttrKey_var key = CommentAttrKey();
    // Without access or key nothing is set, and no change is recorded either.
    if (!access || !key) return;
    access->SetString(key, comment);
    QarZebRecordChange(GetSpecObject(), QarZebChangeKind::Change, "QarZebNaming::SetCommentInternal");
}

QarIZebType_var QarZebNaming::Type() const
{
    if (IsNull()) return NULL_var;
    const QarISpecObject_var feature = GetSpecObject();
    // The type of a feature is its start-up, asked for the type interface.
    return feature ? QarIZebType_var(feature->GetStartUp()) : Holder().GetType();
}

QarISpecObject_var QarZebNaming::GetFather() const
{
    const QarISpecObject_var feature = GetSpecObject();
    // Without a feature this returns the null feature itself.
    return feature ? feature->GetFather() : feature;
}

// Events

int QarZebNaming::AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method,
                                  const char* tag, void* data)
{
    // The conversion isn't tested, here or in the two methods below, so the implementation must
    // support QarISpecEvents.
    return QarISpecEvents_var(GetImpl(0))->AddSubscription(publisher, event, method, tag, data);
}

int QarZebNaming::RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                                        void* data)
{
    return QarISpecEvents_var(GetImpl(0))->RemoveSubscriptionsOn(publisher, event, tag, data);
}

int QarZebNaming::RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag)
{
    return QarISpecEvents_var(GetImpl(0))->RemoveInterfaceSubscriptions(publisher, tag);
}
