#pragma once

#include "QarNewest.h"

// The icon in the frame that tells how the checks of the document on screen stand.
class QarCheckIcone : public QarNewest<QarCheckIcone>
{
  public:
    enum { NothingToReport = -2, UpdatePending = -1 }; // else the number of failed checks

    // Null in batch.
    static QarCheckIcone* GetCheckIcone() { return Newest(); }

    int GetValue() const { return value_; }
    void SetValue(int value) { value_ = value; }

  private:
    int value_ = NothingToReport;
};
