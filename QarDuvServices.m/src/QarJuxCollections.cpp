#include "AutoInit.h"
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

// Lets scripts ask a document for all its relations.
[[maybe_unused]] static const bool handedOver = [] {
    AutoInit::SetRelationsMaker([](const QarIParmPublisher_var& root) {
        constexpr int recursive = 1;
        return QarGive(QarBaseDispatch_var(QarJuxServices::GetRelationsCollection(root, recursive)));
    });
    return true;
}();
