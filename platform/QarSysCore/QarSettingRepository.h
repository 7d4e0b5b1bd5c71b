#pragma once

#include "QarStatus.h"
#include "QarTextHash.h"

#include <string>
#include <unordered_map>

// The user's settings of one kind, by key. Kept in memory; the host writes them, and callers read them anew at each
// use.
class QarSettingRepository
{
  public:
    // Lives as long as the process.
    static QarSettingRepository* GetRepository(const char* name, int = 0, int access = 1, void* controller = nullptr);

    // One number at a time. A key that isn't set fails and leaves the value.
    HRESULT ReadSetting(const char* key, int* value, int count);
    HRESULT WriteSetting(const char* key, const int* value, int count);

  private:
    std::unordered_map<std::string, int, QarTextHash, std::equal_to<>> settings_;
};
