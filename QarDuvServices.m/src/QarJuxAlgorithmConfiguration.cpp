#include "MaAlgorithmConfiguration.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarJuxServices.h"

void QarJuxServices::CreateConfigRepositoryIfNecessary(const QarISpecObject_var& feature)
{
    const QarISpecAttrAccess_var access = feature;
    if (access && !access->GetKey(MaAlgorithmConfiguration))
        feature->AddAttribute(MaAlgorithmConfiguration, TCList, TCConfiguration);
}
