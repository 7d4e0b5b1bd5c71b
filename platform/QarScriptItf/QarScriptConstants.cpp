#include "QarScriptFunctions.h"

#include <numbers>
#include <unordered_map>

// Values with names, in small letters.
static const std::unordered_map<QarUnicodeString, any> constants = {
    {"pi", std::numbers::pi},
    {"vbtrue", -1},
    {"vbfalse", 0},
    {"vbusedefault", -2},

    // Comparisons of texts
    {"vbbinarycompare", 0},
    {"vbtextcompare", 1},

    // The buttons of MsgBox, its icons, the button that Enter presses, and how it stands before other windows
    {"vbokonly", 0},
    {"vbokcancel", 1},
    {"vbabortretryignore", 2},
    {"vbyesnocancel", 3},
    {"vbyesno", 4},
    {"vbretrycancel", 5},
    {"vbcritical", 16},
    {"vbquestion", 32},
    {"vbexclamation", 48},
    {"vbinformation", 64},
    {"vbdefaultbutton1", 0},
    {"vbdefaultbutton2", 256},
    {"vbdefaultbutton3", 512},
    {"vbdefaultbutton4", 768},
    {"vbapplicationmodal", 0},
    {"vbsystemmodal", 4096},
    {"vbmsgboxsetforeground", 65536},
    // The button that was pressed
    {"vbok", 1},
    {"vbcancel", 2},
    {"vbabort", 3},
    {"vbretry", 4},
    {"vbignore", 5},
    {"vbyes", 6},
    {"vbno", 7},

    {"vbcr", "\r"},
    {"vblf", "\n"},
    {"vbcrlf", "\r\n"},
    {"vbnewline", "\r\n"},
    {"vbtab", "\t"},
    {"vbback", "\b"},
    {"vbformfeed", "\f"},
    {"vbverticaltab", "\v"},
    {"vbnullstring", ""},
};

const any* QarFindScriptConstant(const QarUnicodeString& name)
{
    const auto found = constants.find(name);
    return found == constants.end() ? nullptr : &found->second;
}
