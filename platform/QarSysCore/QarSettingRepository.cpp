/*
 * Hands out one repository of numbers for each name, made when first asked for, and reads and
 * writes single numbers in it by key.
 */
#include "QarSettingRepository.h"

QarSettingRepository* QarSettingRepository::GetRepository(const char* name, int, int, void*)
{
    // Traces read theirs before `main` and after it.
    static auto& repositories =
        *new std::unordered_map<std::string, QarSettingRepository, QarTextHash, std::equal_to<>>;
    const auto known = repositories.find(std::string_view(name));
    // A new name doesn't move the other elements of an unordered_map, so pointers given out before
    // stay valid.
    return known != repositories.end() ? &known->second : &repositories[name];
}

HRESULT QarSettingRepository::ReadSetting(const char* key, int* value, int count)
{
    const auto setting = settings_.find(std::string_view(key));
    if (setting == settings_.end() || count != 1) return E_FAIL;
    *value = setting->second;
    return S_OK;
}

HRESULT QarSettingRepository::WriteSetting(const char* key, const int* value, int count)
{
    if (count != 1) return E_FAIL;
    settings_[key] = *value;
    return S_OK;
}
