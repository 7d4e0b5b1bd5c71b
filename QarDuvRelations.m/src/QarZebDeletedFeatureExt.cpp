#include "QarIInstance.h"
#include "QarIType.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarZebFeature.h"

// A placeholder has the type of the deleted feature that it stands for.
class QarZebDeletedFeatureExt : public QarZebFeature
{
    QAR_CLASS(QarZebDeletedFeatureExt, QarZebFeature, QarIZebFeature)
  public:
    QarIZebType_var GetType() override
    {
        const QarIInstance_var instance = GetImpl(0);
        if (!instance) return QarParmDictionary::FeatureType;
        return QarTake(instance->Type());
    }
};

QAR_EXTENSION(QarZebDeletedFeatureExt, "DeletedFeature");
