#pragma once

#include "QarICreateInstance.h"
#include "QarIHuxKnowledgeSheetSettingAtt.h"

#include <optional>

// The user's settings of relations and design tables.
class TestSettings : public virtual QarIHuxKnowledgeSheetSettingAtt
{
    QAR_CLASS(TestSettings, QarBaseUnknown, QarIHuxKnowledgeSheetSettingAtt)
  public:
    // What the process has; null: none.
    static inline QarVar<TestSettings> current;

    HRESULT GetRelationSynchronization(int& value) override { return Give(relationSynchronization, value); }
    HRESULT GetRelationUpdate(int& value) override { return relationUpdate ? Give(*relationUpdate, value) : E_FAIL; }
    HRESULT GetCopyMode(int&) override { return E_FAIL; }
    HRESULT GetSynchronization(int& value) override { return Give(tableSynchronization, value); }

    int relationSynchronization = 0, tableSynchronization = 0;
    std::optional<int> relationUpdate; // none: can't be read

  private:
    static HRESULT Give(int setting, int& value)
    {
        value = setting;
        return S_OK;
    }
};
