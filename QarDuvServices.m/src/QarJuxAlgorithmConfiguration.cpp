/*
 * Adds a list attribute of configurations to a feature; a null feature is left alone without an
 * error.
 */
#include "MaAlgorithmConfiguration.h"
#include "QarISpecAttribute.h"
#include "QarJuxServices.h"

void QarJuxServices::CreateConfigRepositoryIfNecessary(const QarISpecObject_var& feature)
{
    static const auto& name = *new QarUnicodeString(MaAlgorithmConfiguration);

    if (feature) feature->AddAttribute(name, TCList, TCConfiguration); // unless it is there
}
