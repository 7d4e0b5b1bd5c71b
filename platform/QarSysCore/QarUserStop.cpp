/*
 * Keeps one shared error: the first stop makes it and later ones raise it again, until TakeBack
 * hands it over.
 */
#include "QarUserStop.h"

QarVar<QarError>& QarUserStop::Error()
{
    static auto& error = *new QarVar<QarError>;
    return error;
}

QarVar<QarError> QarUserStop::TakeBack()
{
    state_ = None;
    return std::exchange(Error(), NULL_var);
}

void QarUserStop::End(const QarBaseUnknown* next)
{
    if (!makeError_) return;
    state_ = Obeyed;
    if (!Error()) Error() = QarTake(makeError_(next));
    QarGive(Error())->raise();
}
