#pragma once

#include "QarSettingRepository.h"

// What the user has chosen for scripts of opened documents, as long as it lives: 0 runs all, 1 asks, 2 refuses and
// lists them, 3 refuses. Then it is 1 again, as at first.
class ScriptSetting
{
  public:
    explicit ScriptSetting(int mode) { Set(mode); }
    ScriptSetting(const ScriptSetting&) = delete;
    ~ScriptSetting() { Set(1); }

    // Until it is set again.
    static void Set(int mode)
    {
        QarSettingRepository::GetRepository("Knowledge")->WriteSetting("ScriptExecutionAtLoadSetting", &mode, 1);
    }
};
