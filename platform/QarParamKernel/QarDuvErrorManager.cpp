/*
 * Passes errors to the innermost open scope and answers queries from what that scope has recorded.
 * With no scope open, the queries find nothing.
 */
#include "QarDuvErrorManager.h"

void QarJUXErrorManagerBase::ErrorThrow(QarJUXError* error)
{
    if (!QarErrorScope::IsAnyOpen()) {
        // The nested call finds this scope open, so it recurses just once; the scope shows the
        // error when it closes on return.
        const QarErrorScope scope(QarErrorScope::Show);
        return ErrorThrow(error);
    }
    QarErrorScope::innermost_->Record(*error);
}

QarDuvErrorManager* QarDuvErrorManager::Instance()
{
    static QarDuvErrorManager manager;
    return &manager;
}

QarRecordedErrors* QarDuvErrorManager::Recorded()
{
    return QarErrorScope::IsAnyOpen() ? QarErrorScope::innermost_->errors_.get() : nullptr;
}

int QarDuvErrorManager::ErrorCount(const char* className) const
{
    const QarRecordedErrors* errors = Recorded();
    return errors ? errors->Count(className) : 0;
}

std::vector<QarJUXError*> QarDuvErrorManager::ErrorList(const char* className) const
{
    QarRecordedErrors* errors = Recorded();
    return errors ? errors->Find(className) : std::vector<QarJUXError*>();
}

void QarDuvErrorManager::ErrorSettle(const char* className, int code)
{
    // Taken out first, so the scope doesn't settle them a second time when it closes.
    if (QarRecordedErrors* errors = Recorded()) QarErrorScope::innermost_->Settle(errors->Take(className), code);
}
