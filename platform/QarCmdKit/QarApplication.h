#pragma once

#include "QarBaseUnknown.h"

// The application of an interactive session. A process without one runs in batch; the newest one counts.
class QarApplication : public virtual QarBaseUnknown
{
    QAR_CLASS(QarApplication, QarBaseUnknown)
  public:
    QarApplication() { main_ = this; }
    QarApplication(const QarApplication&) = delete;
    QarApplication& operator=(const QarApplication&) = delete;
    ~QarApplication() override
    {
        if (main_ == this) main_ = nullptr;
    }

    // Null in batch.
    static QarApplication* MainApplication() { return main_; }

  private:
    static inline QarApplication* main_ = nullptr;
};
