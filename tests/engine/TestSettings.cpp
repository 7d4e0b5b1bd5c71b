#include "TestSettings.h"

namespace
{
class TestSettingsMaker : public virtual QarICreateInstance
{
    QAR_CLASS(TestSettingsMaker, QarBaseUnknown, QarICreateInstance)
  public:
    HRESULT CreateInstance(QarBaseUnknown** object) override
    {
        *object = QarGive(QarBaseUnknown_var(TestSettings::current));
        return S_OK;
    }
};
QAR_EXTENSION(TestSettingsMaker, "QarHuxKnowledgeSheetSettingCtrl");
} // namespace
