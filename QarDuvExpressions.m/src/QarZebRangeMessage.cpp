/*
 * Words the message for a parameter whose value lies outside its limits, or whose limits leave no
 * value at all.
 */
#include "QarZebRangeMessage.h"

#include "QarIParmPublisher.h"
#include "QarMsgCatalog.h"
#include "QarZebParmLimits.h"

QarZebRangeMessage::QarZebRangeMessage(const QarIZebParm_var& parameter)
{
    constexpr const char* catalog = "QarZebDesignTable";

    const QarZebParmLimits limits = QarZebParmLimits::Of(parameter->Manipulator());
    const bool isEmpty = limits.IsEmpty(parameter->Type());
    const QarUnicodeString name = parameter->Pathname(NULL_var);
    kind = isEmpty ? "W" : "I";
    title = QarGetNlsString(catalog, isEmpty ? "EmptyRangeHd" : "OutOfRangeHd");
    // With an empty range the limits are to blame, so they are shown; otherwise it is the value.
    text = isEmpty ? QarGetNlsString(catalog, "EmptyRange", {name, limits.TellAllowed(parameter->Type())})
                   : QarGetNlsString(catalog, "OutOfRange", {name, parameter->Show()});
}
