#pragma once

#include "QarBaseDispatch.h"

#include <functional>

// Does something whenever a script uses one of its members.
class TestButton : public QarBaseDispatch
{
    QAR_CLASS(TestButton, QarBaseUnknown, QarBaseDispatch)
  public:
    explicit TestButton(std::function<void()> press) : press_(std::move(press)) {}
    HRESULT InvokeByName(const QarUnicodeString&, int, const VARIANT*, int, VARIANT*) override
    {
        press_();
        return S_OK;
    }

  private:
    std::function<void()> press_;
};
