#include "QarDuvError.h"

#include "QarDuvErrorManager.h"

int QarDuvError::Throw()
{
    if (!QarErrorScope::IsAnyOpen() && IsAKindOf("QarDuvEvaluationError")) QarError::Throw(Clone(), __FILE__, __LINE__);
    QarDuvErrorManager::Instance()->ErrorThrow(this);
    return 1;
}
