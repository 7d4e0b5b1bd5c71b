#include "QarJuxServices.h"

QarIParmPublisher_var QarJuxServices::GetLiteralsRootInUIContext(const QarISpecObject_var&, const QarIContainer_var&)
{
    return NULL_var;
}
