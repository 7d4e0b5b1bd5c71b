#include "QarZebFormulaMagnitude.h"

#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"

#include <array>
#include <vector>

namespace
{
const auto& FormulaMagnitudes()
{
    // Never destroyed: statics of other libraries may still ask.
    static const auto& magnitudes = *[] {
        constexpr std::array names = {"LENGTH",   "ANGLE",         "TIME",      "MASS",     "VOLUME",   "DENSITY",
                                      "AREA",     "INERTIAMOMENT", "ENERGY",    "FORCE",    "MASSFLOW", "INERTIA",
                                      "MOMENT",   "PRESSURE",      "RSTIFNES",  "TEMPRTRE", "LINEMASS", "TSTIFNES",
                                      "VOL_FLOW", "COURANT",       "FREQUENCY", "POWER",    "VOLTAGE",  "RESISTANCE"};
        auto* found = new std::vector<QarIZebMagnitude_var>;
        for (const char* name : names)
            if (const QarIZebMagnitude_var magnitude = QarParmDictionary::FindType(name)) found->push_back(magnitude);
        return found;
    }();
    return magnitudes;
}
} // namespace

QarIZebType_var QarZebFormulaMagnitude(const QarIZebMKSUnit_var& unit)
{
    if (!unit->IsKnown()) return NULL_var;
    const QarUnicodeString name = unit->Name();
    for (const QarIZebMagnitude_var& magnitude : FormulaMagnitudes())
        if (magnitude->Name() == name) return magnitude;
    for (const QarIZebMagnitude_var& magnitude : FormulaMagnitudes())
        if (magnitude->MKS()->IsEqual(unit)) return magnitude;
    return NULL_var;
}
