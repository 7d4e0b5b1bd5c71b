/*
 * Lets a list be named, described, protected and asked for its value like a parameter. Calls look
 * up another interface of the same object through GetImpl and pass the request on, so the data
 * stays with the list. Rights are read and written as a whole: a change of access reads them with
 * GetUAV, alters the mode, writes them with SetUAV and then has the display follow. The list has a
 * value only as an object, so the plain conversions raise an invalid type.
 */
#include "QarDuvListNaming.h"

#include "QarDuvList.h"
#include "QarIRedrawEvent.h"
#include "QarKnownPlaces.h"
#include "QarZebRaiseExc.h"
#include "QarZebRecordChange.h"
#include "QarZebValueServices.h"

QAR_EXTENSION(QarDuvListNaming, "ListType");

// The object that a user names

QarUnicodeString QarDuvListNaming::Name() const { return QarAliasOf(GetImpl(0)); }
void QarDuvListNaming::Rename(const QarUnicodeString& name) { QarIAlias_var(GetImpl(0))->SetAlias(name); }
QarIZebType_var QarDuvListNaming::Type() const { return QarIZebParm_var(GetImpl(0))->Type(); }

QarUnicodeString QarDuvListNaming::Comment() const
{
    return QarISpecAttrAccess_var(GetImpl(0))->GetString(QarDuvList::Key().comment);
}
void QarDuvListNaming::SetComment(const QarUnicodeString& comment)
{
    QarISpecAttrAccess_var(GetImpl(0))->SetString(QarDuvList::Key().comment, comment);
}

// Rights

QarDuvListRights QarDuvListNaming::GetUAV() const { return QarDuvListRights::FromNumber(QarZebReadRights(GetImpl(0))); }

void QarDuvListNaming::SetUAV(const QarDuvListRights& rights)
{
    const QarISpecObject_var list = GetImpl(0);
    // The change is recorded only if writing the rights returns true.
    if (list && QarZebWriteRights(list, rights.Number()))
        QarZebRecordChange(list, QarZebChangeKind::Change, "QarZebRelation::SetUAV");
}

void QarDuvListNaming::SetUserAccess(UserAccessMode mode)
{
    QarDuvListRights rights = GetUAV();
    // Puts the new mode into the local copy and compares the former one: an unchanged mode is
    // neither written nor redrawn.
    if (std::exchange(rights.mode, mode) == mode) return;
    SetUAV(rights);
    QarKnownPlaces::Change(*this);
    SendChangeVisuNotification();
}

void QarDuvListNaming::SendChangeVisuNotification()
{
    if (!QarZebValueServices::AreJUXUIEventsEnabled()) return;
    // The events of the parameter go out even if the object has no node to redraw.
    if (const QarIParmEvents_var events = GetImpl(0)) events->SendChangeVisuNotification();
    const QarIRedrawEvent_var node = GetImpl(0);
    if (!node) return;
    QarRedraw(node);
    node->RedrawChildren();
}

// The value

QarZeb::Boolean QarDuvListNaming::IsSet() const { return QarIZebParm_var(GetImpl(0))->IsSet(); }
void QarDuvListNaming::Unset() { QarIZebParm_var(GetImpl(0))->Unset(); }
void QarDuvListNaming::SetReadOnly(QarZeb::Boolean flag)
{
    // If IsReadOnly already agrees with the flag, the mode stays as it is and isn't forced to full
    // access.
    if (flag != IsReadOnly()) SetUserAccess(flag ? AccessRead : AccessFull);
}
QarZeb::Boolean QarDuvListNaming::IsConst() const { return GetUAV().isConstant; }
void QarDuvListNaming::SetConst(QarZeb::Boolean flag) { QarIZebParm_var(GetImpl(0))->SetConst(flag); }

int QarDuvListNaming::AsInteger() const { QarZebRaiseExc::RaiseInvalidType(); }
double QarDuvListNaming::AsReal() const { QarZebRaiseExc::RaiseInvalidType(); }
QarUnicodeString QarDuvListNaming::AsString() const { QarZebRaiseExc::RaiseInvalidType(); }
QarZeb::Boolean QarDuvListNaming::AsBoolean() const { QarZebRaiseExc::RaiseInvalidType(); }
QarZeb::Boolean QarDuvListNaming::Compare(const QarIValue_var&) const { QarZebRaiseExc::RaiseInvalidType(); }

HRESULT QarDuvListNaming::AsString(QarUnicodeString& value) const
{
    // This overload reports by status, so it empties the string and fails instead of raising.
    value = "";
    return E_FAIL;
}

HRESULT QarDuvListNaming::AsObject(QarBaseUnknown_var& value) const
{
    value = AsObject();
    return S_OK;
}
QarBaseUnknown_var QarDuvListNaming::AsObject() const { return QarIList_var(GetImpl(0)); }
