/*
 * Reads and changes the access rights of a relation, which are kept as one number on its feature.
 * The setters for a single right take the present rights, exchange one member and hand the whole
 * to SetUAV only if that member differs, so setting the same value again sends no notification.
 */
#include "QarKnownPlaces.h"
#include "QarZebRecordChange.h"
#include "QarZebRelation.h"

QarZebRights QarZebRelation::GetUAV() const { return QarZebRights::FromNumber(QarZebReadRights(feature_)); }

void QarZebRelation::SetUAV(const QarZebRights& rights)
{
    if (!feature_ || !QarZebWriteRights(feature_, rights.Number())) return;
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
    // Without full user access the call leaves the rights as they are and says nothing.
    if (UserAccess() == AccessFull && std::exchange(rights.isHidden, hidden) != hidden) SetUAV(rights);
}

QarIZebNaming::UserAccessMode QarZebRelation::UserAccess() const { return GetUAV().mode; }

// Its own parameter follows.
void QarZebRelation::SetUserAccess(UserAccessMode mode)
{
    QarZebRights rights = GetUAV();
    if (std::exchange(rights.mode, mode) == mode) return;
    SetUAV(rights);
    QarKnownPlaces::Change(*this);
    const QarIZebParm_var activity = ActivityFacet();
    // The mode is the index into the table, so a number outside these bounds isn't passed on.
    if (activity && mode >= AccessNone && mode <= AccessFull) activity->SetUserAccess(QarZebParameterModes[mode]);
    ChangeVisuForOut();
}
