/*
 * Answers with a fixed text and refuses with E_FAIL to have a link removed.
 */
#pragma once

#include "QarIParmValuator.h"
#include "QarUnicodeString.h"

// Drives parameters without being a relation.
class TestDriver : public virtual QarIParmValuator
{
    QAR_CLASS(TestDriver, QarBaseUnknown, QarIParmValuator)
  public:
    explicit TestDriver(const char* text = "2 * x") : text_(text) {}
    QarUnicodeString Show() const override { return text_; }
    HRESULT AllowLinkRemoval(const QarIZebParm_var&) override { return E_FAIL; }
    HRESULT RemoveLink(const QarIZebParm_var&) override { return E_FAIL; }

  private:
    // Not copied: the text has to live as long as the driver.
    const char* text_;
};
