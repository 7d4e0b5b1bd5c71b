#pragma once

#include "QarDlgNotify.h"

// A notice of the application's frame.
class QarFrmNotify : public QarDlgNotify
{
    QAR_CLASS(QarFrmNotify, QarDlgNotify)
  public:
    using QarDlgNotify::QarDlgNotify;
};
