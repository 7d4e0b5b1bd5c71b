/*
 * Offers the attribute Activity of a relation to be read and written, together with the facet that
 * belongs to it. The three functions first turn the object into a QarIJuxActivable, and give null
 * or E_FAIL if it isn't one.
 */
#include "QarIJuxActivable.h"
#include "QarZebAttributeAccess.h"

// What every relation tells of itself.
class QarZebRelationAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebRelationAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

static QarIZebParm_var ReadActivity(const QarIInstance_var& instance)
{
    const QarIJuxActivable_var relation = instance;
    int activity = 0;
    if (!relation || FAILED(relation->IsActivated(activity))) return NULL_var;
    // Only 1 counts as active; another number reads as false.
    return QarAttributeValue(QarZeb::Boolean(activity == 1));
}

static QarIZebParm_var ActivityOf(const QarIInstance_var& instance)
{
    const QarIJuxActivable_var relation = instance;
    QarIZebParm_var activity;
    if (relation) relation->ActivityFacet(activity);
    return activity;
}

static HRESULT WriteActivity(const QarIInstance_var& instance, const QarIValue_var& value)
{
    const QarIJuxActivable_var relation = instance;
    QarZeb::Boolean isActive = QarZeb::False;
    // The value is converted before the relation is touched, so one that can't be read as a
    // boolean leaves the activity as it was.
    const HRESULT status = relation ? value->AsBoolean(isActive) : E_FAIL;
    return FAILED(status) ? status : relation->SetActivationStatus(isActive);
}

QarZebAttributeAccess::Attributes QarZebRelationAttributeAccess::GetAttributes() const
{
    static constexpr Attribute attributes[] = {{"Activity", ReadActivity, WriteActivity, false, ActivityOf}};
    return attributes;
}
