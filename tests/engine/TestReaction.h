#pragma once

#include "QarIJuxReaction.h"

// A reaction that only has an action.
class TestReaction : public virtual QarIJuxReaction
{
    QAR_CLASS(TestReaction, QarBaseUnknown, QarIJuxReaction)
  public:
    HRESULT SetReactionType(int) override { return E_FAIL; }
    HRESULT SetSourceList(const QarListValQarBaseUnknown_var&) override { return E_FAIL; }
    HRESULT SetTypeSource(const QarUnicodeString&) override { return E_FAIL; }
    HRESULT SetEventToReact(const QarUnicodeString&) override { return E_FAIL; }
    HRESULT SetAction(const QarISpecObject_var& action) override
    {
        action_ = action;
        return S_OK;
    }
    HRESULT GetReactionType(int&) override { return E_FAIL; }
    HRESULT GetSourceList(QarListValQarBaseUnknown_var*&) override { return E_FAIL; }
    HRESULT GetTypeSource(QarUnicodeString&) override { return E_FAIL; }
    HRESULT GetEventToReact(QarUnicodeString&) override { return E_FAIL; }
    HRESULT GetAction(QarISpecObject_var& action) override
    {
        action = action_;
        return action ? S_OK : E_FAIL;
    }

  private:
    QarISpecObject_var action_;
};
