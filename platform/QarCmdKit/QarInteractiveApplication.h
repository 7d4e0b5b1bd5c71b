#pragma once

#include "QarApplication.h"

// The application of a user in front of a screen.
class QarInteractiveApplication : public QarApplication
{
    QAR_CLASS(QarInteractiveApplication, QarApplication)
  public:
    // Shows at once what has changed. Nothing is drawn here.
    static void UpdateDisplay() {}
};
