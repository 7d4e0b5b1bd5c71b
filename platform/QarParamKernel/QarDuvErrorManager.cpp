#include "QarDuvErrorManager.h"

#include <algorithm>

void QarJUXErrorManagerBase::ErrorThrow(QarJUXError* error)
{
    if (!QarErrorScope::IsAnyOpen()) {
        const QarErrorScope scope(QarErrorScope::Show);
        return ErrorThrow(error);
    }
    QarErrorScope::errors_.push_back(QarTake(error->Clone()));
}

QarDuvErrorManager* QarDuvErrorManager::Instance()
{
    static QarDuvErrorManager manager;
    return &manager;
}

int QarDuvErrorManager::ErrorCount(const char* className) const
{
    return static_cast<int>(ErrorList(className).size());
}

std::vector<QarJUXError*> QarDuvErrorManager::ErrorList(const char* className) const
{
    std::vector<QarJUXError*> found;
    if (!QarErrorScope::IsAnyOpen()) return found;
    const QarErrorScope::Errors& errors = QarErrorScope::errors_;
    for (std::size_t i = QarErrorScope::innermost_->start_; i < errors.size(); ++i)
        if (errors[i]->IsAKindOf(className)) found.push_back(errors[i]);
    return found;
}

void QarDuvErrorManager::ErrorSettle(const char* className, int code)
{
    if (!QarErrorScope::IsAnyOpen()) return;
    QarErrorScope& scope = *QarErrorScope::innermost_;
    QarErrorScope::Errors& errors = QarErrorScope::errors_;
    const auto isOfClass = [&](const QarVar<QarJUXError>& error) { return error->IsAKindOf(className); };
    const auto others = std::stable_partition(errors.begin() + scope.start_, errors.end(), isOfClass);
    scope.Settle(others - errors.begin(), code);
}
