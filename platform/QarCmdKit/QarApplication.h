#pragma once

#include "QarBaseUnknown.h"
#include "QarNewest.h"

// The application of an interactive session. A process without one runs in batch.
class QarApplication : public virtual QarBaseUnknown, public QarNewest<QarApplication>
{
    QAR_CLASS(QarApplication, QarBaseUnknown)
  public:
    // Null in batch.
    static QarApplication* MainApplication() { return Newest(); }
};
