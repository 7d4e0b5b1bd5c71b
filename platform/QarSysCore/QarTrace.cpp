/*
 * Asks the setting repository again at every write, and prints the formatted message to standard
 * error only if the answer isn't 0.
 */
#include "QarTrace.h"

#include "QarSettingRepository.h"

#include <cstdarg>
#include <cstdio>

QarTrace::QarTrace(const char* name, const char*, int, const char*, int) : name_(name) {}

int QarTrace::IsActive() const
{
    int isOn = 0;
    QarSettingRepository::GetRepository("Traces")->ReadSetting(name_, &isOn, 1);
    return isOn;
}

void QarTrace::Write(const char* format, ...)
{
    if (!IsActive()) return;
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(stderr, format, arguments);
    va_end(arguments);
}
