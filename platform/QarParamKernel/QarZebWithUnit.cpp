/*
 * Spells a number with each unit that its writer may have meant. QarZebUsualUnits makes the list,
 * QarZebWithUnit turns it into one text.
 */
#include "QarZebWithUnit.h"

#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"

#include <algorithm>
#include <string_view>
#include <utility>

// For each magnitude, a unit that engineers use as often as the one in which values are shown.
static constexpr std::pair<std::string_view, const char*> otherUnits[] = {
    {"Area", "mm2"},         {"Volume", "mm3"},
    {"Inertia", "mm4"},      {"Pressure", "MPa"},
    {"Moment", "Nmm"},       {"LinearStiffness", "N_mm"},
    {"Temperature", "degC"}, {"AngularSpeed", "rpm"},
    {"Density", "g_cm3"},    {"Energy", "kWh"},
    {"Power", "kW"},         {"Speed", "km_h"},
    {"VolumeFlow", "L_min"}, {"Time", "h"}};

std::vector<QarUnicodeString> QarZebUsualUnits(const QarIZebMagnitude_var& magnitude)
{
    std::vector<QarUnicodeString> units = {magnitude->Unit()->Symbol()};
    const std::string_view name = magnitude->Name().CastToCharPtr();
    // Looks through the whole table, so a magnitude without an entry keeps just its own unit, and
    // one with several would get them all.
    for (const auto& [counted, unit] : otherUnits)
        if (counted == name) units.emplace_back(unit);
    return units;
}

QarUnicodeString QarZebWithUnit(const QarUnicodeString& number, const std::vector<QarUnicodeString>& units)
{
    // Folds from the left: with a third unit, the text of the first two becomes the first argument
    // of the next message. No units give an empty text.
    QarUnicodeString text;
    for (const QarUnicodeString& unit : units)
        text = text.GetLengthInChar() ? QarGetNlsString("QarParamKernel", "EitherUnit", {text, number + unit})
                                      : number + unit;
    return text;
}
