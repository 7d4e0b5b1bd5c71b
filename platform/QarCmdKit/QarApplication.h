#pragma once

#include "QarCommand.h"
#include "QarNewest.h"

// The application of an interactive session. A process without one runs in batch.
class QarApplication : public QarCommand, public QarNewest<QarApplication>
{
    QAR_CLASS(QarApplication, QarCommand)
  public:
    // Null in batch.
    static QarApplication* MainApplication() { return Newest(); }
};
