#include "QarScriptFunctions.h"

#include <numbers>
#include <unordered_map>

// Values with names, in small letters.
static const std::unordered_map<QarUnicodeString, any> constants = {
    {"pi", std::numbers::pi},

    {"vbcr", "\r"},           {"vblf", "\n"},       {"vbcrlf", "\r\n"},      {"vbnewline", "\r\n"},
    {"vbtab", "\t"},          {"vbformfeed", "\f"}, {"vbverticaltab", "\v"}, {"vbnullstring", ""},
};

const any* QarFindScriptConstant(const QarUnicodeString& name)
{
    const auto found = constants.find(name);
    return found == constants.end() ? nullptr : &found->second;
}
