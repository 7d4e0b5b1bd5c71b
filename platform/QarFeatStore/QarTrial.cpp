#include "QarTrial.h"

#include "QarMemoryReserve.h"
#include "QarSpecUpdate.h"

QarTrial::QarTrial() : outer_(innermost_)
{
    QarSpecUpdate::SetWaitingMarks(); // which stay
    innermost_ = this;
}

QarTrial::~QarTrial()
{
    const QarMemoryReserve forTheWayBack(std::nothrow);
    changes_.TakeBackTrial();
    innermost_ = outer_;
    for (const QarVar<QarSpecObject>& feature : built_) outer_ ? NoteBuilt(*feature) : QarSpecUpdate::Mark(*feature);
}
