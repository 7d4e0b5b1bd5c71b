/*
 * Reads knowledge settings, falling back to 1 when their source is missing. The sheet controller
 * is held in statics shared by all callers.
 */
#include "QarJuxServices.h"

#include "QarInstantiateComponent.h"
#include "QarSettingRepository.h"

QarListValQarBaseUnknown_var QarJuxServices::kzmOrderedParameters_;
QarIHuxKnowledgeSheetSettingAtt_var QarJuxServices::settings_;
QarosKnowledgeSheetSettingAtt_var QarJuxServices::scriptSettings_;

// The statics belong to the class, so destroying any instance drops them; the next GetSheetSetting
// then fetches the controller again.
QarJuxServices::~QarJuxServices()
{
    settings_ = NULL_var;
    scriptSettings_ = NULL_var;
}

// The setting is a pointer to the getter to call. Value starts as unset, so that is what comes
// back without a controller.
int QarJuxServices::GetSheetSetting(SheetSetting setting, int unset)
{
    if (!scriptSettings_) { // a controller that automation doesn't see is asked for anew
        settings_ = QarInstantiateComponent<QarIHuxKnowledgeSheetSettingAtt>("QarHuxKnowledgeSheetSettingCtrl");
        scriptSettings_ = settings_;
    }
    int value = unset;
    if (settings_) (settings_->*setting)(value);
    return value;
}

int QarJuxServices::GetRelationSynchronizationSetting()
{
    return GetSheetSetting(&QarIHuxKnowledgeSheetSettingAtt::GetRelationSynchronization, 1);
}

int QarJuxServices::GetRelationUpdateSetting()
{
    return GetSheetSetting(&QarIHuxKnowledgeSheetSettingAtt::GetRelationUpdate, 1);
}

int QarJuxServices::GetScriptExecutionModeSettings()
{
    int value = 1;
    if (QarSettingRepository* settings = QarSettingRepository::GetRepository("Knowledge"))
        settings->ReadSetting("ScriptExecutionAtLoadSetting", &value, 1);
    return value;
}
