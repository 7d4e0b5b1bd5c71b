#include "IsDateFormat.h"

#include <algorithm>

bool IsDateFormat(std::string_view format)
{
    for (std::size_t place = 0; place < format.size(); ++place) {
        switch (format[place]) {
        case '"': // a text
            place = std::min(format.find('"', place + 1), format.size());
            break;
        case '\\': // signs that stand for themselves or for a blank
        case '_':
        case '*':
            ++place;
            break;
        case '[': { // a colour, condition or currency; "[h]" counts hours beyond a day
            const std::size_t end = std::min(format.find(']', place), format.size());
            if (format.substr(place + 1, end - place - 1).find_first_not_of("hms") == format.npos) return false;
            place = end;
            break;
        }
        default:
            if (std::string_view("dDmMyYhHsS").find(format[place]) != std::string_view::npos) return true;
        }
    }
    return false;
}
