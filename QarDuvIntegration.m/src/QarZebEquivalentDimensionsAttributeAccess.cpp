#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelation.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarZebAttributeAccess.h"
#include "QarZebOperatorUnits.h"

// The value that equivalent dimensions share.
class QarZebEquivalentDimensionsAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebEquivalentDimensionsAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

// Their input; null until they have a type.
static QarIZebParm_var SharedValue(const QarIInstance_var& instance)
{
    const QarIZebRelation_var dimensions = instance;
    const bool hasValue = dimensions && dimensions->InParameters()->Size();
    return hasValue ? QarIZebParm_var((*dimensions->InParameters())[1]) : NULL_var;
}

static QarIZebParm_var ReadValue(const QarIInstance_var& instance)
{
    const QarIZebParm_var shared = SharedValue(instance);
    if (!shared) return NULL_var;
    const QarIZebParm_var copy = QarParmDictionary::GetVolatileFactory()->CreateParm(shared->Type(), shared->Name());
    copy->Valuate(shared->Value());
    return copy;
}

static HRESULT WriteValue(const QarIInstance_var& instance, const QarIValue_var& value)
{
    const QarIZebParm_var shared = SharedValue(instance), given = value;
    if (!shared || !given || !QarZebMayTake(shared, given)) return E_FAIL;
    shared->Valuate(given->Value());
    return S_OK;
}

QarZebAttributeAccess::Attributes QarZebEquivalentDimensionsAttributeAccess::GetAttributes() const
{
    static constexpr Attribute attributes[] = {{"Value", ReadValue, WriteValue, false, SharedValue}};
    return attributes;
}
