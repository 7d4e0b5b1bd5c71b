/*
 * Gives switches that come from environment variables, each looked up once at the first call, so a
 * later change of the variable goes unnoticed. The variable isn't always named like its method.
 */
#include "QarJuxEnvVarServices.h"

#include "QarEnvironment.h"
#include "QarSettingRepository.h"

static bool IsSet(const char* variable) { return QarGetEnvValue(variable) == 0; }

int QarJuxEnvVarServices::QARHUX_CUT_PASTE_AS_DRAG_DROP()
{
    static const bool isOn = IsSet("QARHUX_CUT_PASTE_AS_DRAG_DROP");
    return isOn;
}

int QarJuxEnvVarServices::QARHUX_DISPLAY_BLOCK_ERRORS()
{
    static const bool isOn = IsSet("QARHUX_DISPLAY_BLOCK_ERRORS");
    return isOn;
}

int QarJuxEnvVarServices::TORVEN_PROJECT()
{
    static const bool isOn = IsSet("XWinCAE");
    return isOn;
}

int QarJuxEnvVarServices::KNOWLEDGE_DEBUG_TOOLBAR()
{
    static const bool isOn = IsSet("KNOWLEDGE_DEBUG_TOOLBAR");
    return isOn;
}

int QarJuxEnvVarServices::NEW_JUX_NAMING()
{
    // Inverted: the result is on unless the variable is set.
    static const bool isOn = !IsSet("OldJuxNaming");
    return isOn;
}

int QarJuxEnvVarServices::PART_BODIES_HYBRID_FOR_KNOWLEDGE()
{
    static const bool isOn = IsSet("PART_BODIES_HYBRID_FOR_KNOWLEDGE");
    // Unlike the variable, the setting is read at each call. Without a repository the mode stays
    // -1, which counts as off, and then the variable alone decides.
    int mode = -1;
    if (QarSettingRepository* settings = QarSettingRepository::GetRepository("PartDocument"))
        settings->ReadSetting("KnowledgeInHybridDesignMode", &mode, 1);
    return isOn || mode >= 1;
}

int QarJuxEnvVarServices::USERFEATURE_DEBUG_VIEWER()
{
    static const bool isOn = IsSet("USERFEATURE_DEBUGVIEW");
    return isOn;
}

int QarJuxEnvVarServices::USERFEATURE_LINK_REFERENCE()
{
    static const bool isOn = IsSet("USERFEATURE_LINKWITHREFERENCE");
    return isOn;
}
