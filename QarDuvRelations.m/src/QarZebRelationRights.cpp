#include "QarIParmEvents.h"
#include "QarISpecAttribute.h"
#include "QarZebRecordChange.h"
#include "QarZebRelation.h"
#include "QarZebRelationKeys.h"

// Rights of the user, all in one number.

namespace
{
constexpr int hiddenPart = 20, constantPart = 10;

// Takes the part out of the number if it is in there.
bool TakePart(int& rights, int part)
{
    if (rights < part) return false;
    rights -= part;
    return true;
}
} // namespace

void QarZebRelation::GetUAV(QarZeb::Boolean& hidden, UserAccessMode& mode, QarZeb::Boolean& constant) const
{
    hidden = constant = QarZeb::False;
    mode = AccessFull;
    if (!attributes_ || !attributes_->HasValue(QARZEB_SPECKEY_Rrights)) return;
    int rights = attributes_->GetInteger(QARZEB_SPECKEY_Rrights);
    hidden = TakePart(rights, hiddenPart);
    constant = TakePart(rights, constantPart);
    if (rights >= 0) mode = static_cast<UserAccessMode>(rights);
}

void QarZebRelation::SetUAV(QarZeb::Boolean hidden, UserAccessMode mode, QarZeb::Boolean constant)
{
    if (!feature_) return;
    if (!attributes_->HasAttribute(QARZEB_SPECKEY_Rrights)) {
        if (!hidden && !constant && mode == AccessFull) return;
        feature_->AddAttribute(QARZEB_SPECATTR_Rrights, TCInteger);
    }
    attributes_->SetInteger(QARZEB_SPECKEY_Rrights, hiddenPart * hidden + constantPart * constant + mode);
    SendChangeVisuNotification();
    QarZebRecordChange(feature_, QarZebChangeKind::Change, "QarZebRelation::SetUAV");
}

QarZeb::Boolean QarZebRelation::IsConst() const
{
    QarZeb::Boolean hidden, constant;
    UserAccessMode mode;
    GetUAV(hidden, mode, constant);
    return constant;
}

void QarZebRelation::SetConst(const QarZeb::Boolean& constant)
{
    QarZeb::Boolean hidden, former;
    UserAccessMode mode;
    GetUAV(hidden, mode, former);
    if (constant != former) SetUAV(hidden, mode, constant);
}

QarZeb::Boolean QarZebRelation::IsHidden() const
{
    QarZeb::Boolean hidden, constant;
    UserAccessMode mode;
    GetUAV(hidden, mode, constant);
    return hidden;
}

void QarZebRelation::SetHidden(const QarZeb::Boolean& hidden)
{
    QarZeb::Boolean former, constant;
    UserAccessMode mode;
    GetUAV(former, mode, constant);
    if (UserAccess() == AccessFull && hidden != former) SetUAV(hidden, mode, constant);
}

QarIZebNaming::UserAccessMode QarZebRelation::UserAccess() const
{
    QarZeb::Boolean hidden, constant;
    UserAccessMode mode;
    GetUAV(hidden, mode, constant);
    return mode;
}

// Its own parameter follows.
void QarZebRelation::SetUserAccess(UserAccessMode mode)
{
    constexpr QarIZebParm::UserAccessMode ofActivity[] = {QarIZebParm::ParmInvisible, QarIZebParm::ParmRead,
                                                          QarIZebParm::ParmNormal, QarIZebParm::ParmUser};
    QarZeb::Boolean hidden, constant;
    UserAccessMode former;
    GetUAV(hidden, former, constant);
    if (mode == former) return;
    SetUAV(hidden, mode, constant);
    const QarIZebParm_var activity = ActivityFacet();
    if (activity && mode >= AccessNone && mode <= AccessFull) activity->SetUserAccess(ofActivity[mode]);
    ChangeVisuForOut();
}
