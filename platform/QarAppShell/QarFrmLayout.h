#pragma once

#include "QarBaseUnknown.h"
#include "QarNewest.h"

// The arrangement of windows. Publishes the events of the editors in it.
class QarFrmLayout : public virtual QarBaseUnknown, public QarNewest<QarFrmLayout>
{
    QAR_CLASS(QarFrmLayout, QarBaseUnknown)
  public:
    // Null in batch.
    static QarFrmLayout* GetCurrentLayout() { return Newest(); }
};
