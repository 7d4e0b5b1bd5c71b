/*
 * Routes a thrown knowledge error to the error manager or out as an exception.
 */
#include "QarDuvError.h"

#include "QarDuvErrorManager.h"

int QarDuvError::Throw()
{
    if (!QarErrorScope::IsAnyOpen() && IsAKindOf("QarDuvEvaluationError")) QarError::Throw(Clone());
    QarDuvErrorManager::Instance()->ErrorThrow(this);
    return 1;
}
