#include "QarISpecAttribute.h"
#include "QarZebRecordChange.h"
#include "QarZebRelation.h"
#include "QarZebRelationKeys.h"

QarZebRights QarZebRelation::GetUAV() const
{
    const bool isStored = attributes_ && attributes_->HasValue(QARZEB_SPECKEY_Rrights);
    return isStored ? QarZebRights::FromNumber(attributes_->GetInteger(QARZEB_SPECKEY_Rrights)) : QarZebRights();
}

void QarZebRelation::SetUAV(const QarZebRights& rights)
{
    if (!feature_) return;
    if (!attributes_->HasAttribute(QARZEB_SPECKEY_Rrights)) {
        if (rights == QarZebRights()) return;
        feature_->AddAttribute(QARZEB_SPECATTR_Rrights, TCInteger);
    }
    attributes_->SetInteger(QARZEB_SPECKEY_Rrights, rights.Number());
    SendChangeVisuNotification();
    QarZebRecordChange(feature_, QarZebChangeKind::Change, "QarZebRelation::SetUAV");
}

QarZeb::Boolean QarZebRelation::IsConst() const { return GetUAV().isConstant; }

void QarZebRelation::SetConst(const QarZeb::Boolean& constant)
{
    QarZebRights rights = GetUAV();
    if (std::exchange(rights.isConstant, constant) != constant) SetUAV(rights);
}

QarZeb::Boolean QarZebRelation::IsHidden() const { return GetUAV().isHidden; }

void QarZebRelation::SetHidden(const QarZeb::Boolean& hidden)
{
    QarZebRights rights = GetUAV();
    if (UserAccess() == AccessFull && std::exchange(rights.isHidden, hidden) != hidden) SetUAV(rights);
}

QarIZebNaming::UserAccessMode QarZebRelation::UserAccess() const { return GetUAV().mode; }

// Its own parameter follows.
void QarZebRelation::SetUserAccess(UserAccessMode mode)
{
    constexpr QarIZebParm::UserAccessMode ofActivity[] = {QarIZebParm::ParmInvisible, QarIZebParm::ParmRead,
                                                          QarIZebParm::ParmNormal, QarIZebParm::ParmUser};
    QarZebRights rights = GetUAV();
    if (std::exchange(rights.mode, mode) == mode) return;
    SetUAV(rights);
    const QarIZebParm_var activity = ActivityFacet();
    if (activity && mode >= AccessNone && mode <= AccessFull) activity->SetUserAccess(ofActivity[mode]);
    ChangeVisuForOut();
}
