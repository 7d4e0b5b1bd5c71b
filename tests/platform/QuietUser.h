#pragma once

#include "QarUserHandler.h"

// Says yes to all questions, as long as it lives.
class QuietUser : public QarUserHandler
{
  public:
    QuietUser() { Set(this); }
    ~QuietUser() override { Set(nullptr); }
    int Show(const QarShown&) override { return Yes; }
};
