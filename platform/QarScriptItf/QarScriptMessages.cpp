#include "QarMessageBoxes.h"
#include "QarScriptFunctions.h"
#include "QarScriptValues.h"

// Boxes that a script shows the user.
static constexpr QarScriptBuiltin functions[] = {
    {"MsgBox", 1, 1,
     [](std::span<const any> a) -> any {
         QarShowInformation(QarScriptToText(a[0]), "", "Information");
         return {};
     }},
};

std::span<const QarScriptBuiltin> QarScriptMessages() { return functions; }
