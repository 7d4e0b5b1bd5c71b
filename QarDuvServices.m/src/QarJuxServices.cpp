#include "QarJuxServices.h"

#include "QarInstantiateComponent.h"
#include "QarSettingRepository.h"

QarListValQarBaseUnknown_var QarJuxServices::kzmOrderedParameters_;
QarIHuxKnowledgeSheetSettingAtt_var QarJuxServices::settings_;
QarosKnowledgeSheetSettingAtt_var QarJuxServices::scriptSettings_;

QarJuxServices::~QarJuxServices()
{
    settings_ = NULL_var;
    scriptSettings_ = NULL_var;
}

void QarJuxServices::SettingControllerInit()
{
    if (scriptSettings_) return; // a controller that automation doesn't see is asked for anew
    settings_ = QarInstantiateComponent<QarIHuxKnowledgeSheetSettingAtt>("QarHuxKnowledgeSheetSettingCtrl");
    scriptSettings_ = settings_;
}

int QarJuxServices::GetRelationSynchronizationSetting()
{
    int value = 1;
    SettingControllerInit();
    if (settings_) settings_->GetRelationSynchronization(value);
    return value;
}

int QarJuxServices::GetRelationUpdateSetting()
{
    int value = 1;
    SettingControllerInit();
    if (settings_) settings_->GetRelationUpdate(value);
    return value;
}

int QarJuxServices::GetScriptExecutionModeSettings()
{
    int value = 1;
    if (QarSettingRepository* settings = QarSettingRepository::GetRepository("Knowledge"))
        settings->ReadSetting("ScriptExecutionAtLoadSetting", &value, 1);
    return value;
}
