/*
 * Turns a day count into a date, a time or both, working in whole seconds so that rounding is done
 * before the parts are split.
 */
#include "DateText.h"

#include <chrono>
#include <cmath>
#include <cstdio>

std::string DateText(double days, bool beginsIn1904)
{
    using namespace std::chrono;
    constexpr double year10000 = 2958466;
    // Written as a negation so that NaN is refused as well.
    if (!(days >= 0 && days < year10000)) return {};
    // Rounding first lets 0.999999 carry over to day 1 instead of showing 24 hours or 60 seconds.
    const seconds all{std::llround(days * 86400)};
    const auto day = floor<std::chrono::days>(all);
    const hh_mm_ss time(all - day);
    // Spreadsheet programs know a 29 February 1900.
    const sys_days begin = beginsIn1904 ? 1904y / 1 / 1 : day.count() < 60 ? 1899y / 12 / 31 : 1899y / 12 / 30;
    const year_month_day date = begin + day;

    char text[40];
    // Day 0 has no date and shows only its time.
    const int length = day.count() ? std::snprintf(text, sizeof text, "%04d-%02u-%02u ", int(date.year()),
                                                   unsigned(date.month()), unsigned(date.day()))
                                   : 0;
    // A whole day needs no time, and the space after the date is cut off.
    if (length && all == day) return {text, text + length - 1};
    std::snprintf(text + length, sizeof text - length, "%02d:%02d:%02d", int(time.hours().count()),
                  int(time.minutes().count()), int(time.seconds().count()));
    return text;
}
