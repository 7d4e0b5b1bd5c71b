#include "QarJuxServices.h"
#include "QarosParametersImpl.h"
#include "QarosRelationsImpl.h"

// Parameters and relations as scripts see and make them.

QarosParameters_var QarJuxServices::GetParametersCollection(const QarIParmPublisher_var& root, int)
{
    constexpr unsigned char recursive = 1;
    return root ? QarMake<QarosParametersImpl>(root, recursive) : NULL_var;
}

QarosRelations_var QarJuxServices::GetRelationsCollection(const QarIParmPublisher_var& root, int recursive)
{
    return root ? QarMake<QarosRelationsImpl>(root, recursive != 0) : NULL_var;
}
