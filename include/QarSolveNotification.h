#pragma once

#include "QarNotification.h"

// Somebody wants the solvers to run.
class QarSolveNotification : public QarNotification
{
    QAR_CLASS(QarSolveNotification, QarNotification)
};
