#include "QarTime.h"

#include <ctime>

// A host runs all day, and the user may travel meanwhile: localtime_r alone stays in the first time zone.
static std::tm LocalFields(std::time_t seconds)
{
    tzset();
    std::tm fields{};
    localtime_r(&seconds, &fields);
    return fields;
}

QarTime::QarTime(int year, int month, int day, int hour, int minute, int second)
{
    std::tm fields{};
    fields.tm_year = year - 1900;
    fields.tm_mon = month - 1;
    fields.tm_mday = day;
    fields.tm_hour = hour;
    fields.tm_min = minute;
    fields.tm_sec = second;
    fields.tm_isdst = -1; // the system knows
    seconds_ = std::mktime(&fields);
    // A date that doesn't exist, such as 30 February, was moved to one that does.
    const bool isDate = fields.tm_year == year - 1900 && fields.tm_mon == month - 1 && fields.tm_mday == day;
    const auto isBetween = [](int value, int low, int high) { return value >= low && value <= high; };
    valid_ = isDate && isBetween(hour, 0, 23) && isBetween(minute, 0, 59) && isBetween(second, 0, 59);
}

QarUnicodeString QarTime::Format(const char* format) const
{
    if (!valid_) return {};
    const std::tm fields = LocalFields(seconds_);
    char text[128];
    return QarUnicodeString(std::string_view(text, std::strftime(text, sizeof text, format, &fields)));
}

double QarGetCurrentDate()
{
    constexpr double DaysTo1970 = 25569, SecondsInDay = 86400;
    const std::time_t now = std::time(nullptr);
    return DaysTo1970 + static_cast<double>(now + LocalFields(now).tm_gmtoff) / SecondsInDay;
}
