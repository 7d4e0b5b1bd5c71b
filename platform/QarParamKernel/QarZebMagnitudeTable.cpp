#include "QarZebMagnitudeTable.h"

#include <numbers>

// clang-format off
namespace
{
constexpr double Degree = std::numbers::pi / 180;
constexpr double Turn = 2 * std::numbers::pi;

// Exponents by name: Of({.m = 1, .s = -2}) is an acceleration.
struct Measured {
    int m = 0, kg = 0, s = 0, A = 0, K = 0, rad = 0;
};
constexpr QarZebMKSUnit::Exponents Of(const Measured& x) { return {x.m, x.kg, x.s, x.A, x.K, 0, 0, x.rad, 0}; }
} // namespace

// A symbol belongs to one unit. It is read as a name, in which "_" stands for "per".
constexpr std::initializer_list<QarZebMagnitudeRow> QarZebMagnitudeTable = {
    {"Length", "LENGTH", Of({.m = 1}), "mm",
     {{"m", 1}, {"mm", 1e-3}, {"cm", 1e-2}, {"dm", 1e-1}, {"km", 1e3}, {"micron", 1e-6}, {"nm", 1e-9}, {"mil", 2.54e-5},
      {"in", 0.0254}, {"ft", 0.3048}, {"yd", 0.9144}, {"mile", 1609.344}}},
    {"Angle", "ANGLE", Of({.rad = 1}), "deg",
     {{"rad", 1}, {"deg", Degree}, {"grad", Turn / 400}, {"turn", Turn}, {"arcmin", Degree / 60},
      {"arcsec", Degree / 3600}}},
    {"Time", "TIME", Of({.s = 1}), "s",
     {{"s", 1}, {"ms", 1e-3}, {"us", 1e-6}, {"min", 60}, {"h", 3600}, {"day", 86400}}},
    {"Mass", "MASS", Of({.kg = 1}), "kg",
     {{"kg", 1}, {"g", 1e-3}, {"mg", 1e-6}, {"t", 1000}, {"lb", 0.45359237}, {"oz", 0.028349523125}}},
    {"Volume", "VOLUME", Of({.m = 3}), "m3",
     {{"m3", 1}, {"mm3", 1e-9}, {"cm3", 1e-6}, {"dm3", 1e-3}, {"L", 1e-3}, {"mL", 1e-6}, {"in3", 1.6387064e-5},
      {"ft3", 0.028316846592}, {"gal", 0.003785411784}}},
    {"Density", "DENSITY", Of({.m = -3, .kg = 1}), "kg_m3",
     {{"kg_m3", 1}, {"g_cm3", 1000}, {"kg_dm3", 1000}, {"lb_in3", 27679.90471}, {"lb_ft3", 16.01846337}}},
    {"Area", "AREA", Of({.m = 2}), "m2",
     {{"m2", 1}, {"mm2", 1e-6}, {"cm2", 1e-4}, {"in2", 6.4516e-4}, {"ft2", 0.09290304}}},
    {"InertiaMoment", "INERTIAMOMENT", Of({.m = 2, .kg = 1}), "kgm2",
     {{"kgm2", 1}, {"kgmm2", 1e-6}, {"kgcm2", 1e-4}}},
    {"Energy", "ENERGY", Of({.m = 2, .kg = 1, .s = -2}), "J",
     {{"J", 1}, {"mJ", 1e-3}, {"kJ", 1e3}, {"MJ", 1e6}, {"Wh", 3600}, {"kWh", 3.6e6}, {"cal", 4.1868},
      {"Btu", 1055.05585262}}},
    {"Force", "FORCE", Of({.m = 1, .kg = 1, .s = -2}), "N",
     {{"N", 1}, {"mN", 1e-3}, {"daN", 10}, {"kN", 1e3}, {"MN", 1e6}, {"kgf", 9.80665}, {"lbf", 4.4482216152605}}},
    {"MassFlow", "MASSFLOW", Of({.kg = 1, .s = -1}), "kg_s",
     {{"kg_s", 1}, {"g_s", 1e-3}, {"kg_min", 1.0 / 60}, {"kg_h", 1.0 / 3600}}},
    {"Inertia", "INERTIA", Of({.m = 4}), "m4", // of a section
     {{"m4", 1}, {"mm4", 1e-12}, {"cm4", 1e-8}, {"in4", 4.162314256e-7}}},
    {"Moment", "MOMENT", Of({.m = 2, .kg = 1, .s = -2, .rad = -1}), "Nm", // an energy for each radian
     {{"Nm", 1}, {"Nmm", 1e-3}, {"daNm", 10}, {"kNm", 1e3}, {"lbfin", 0.112984829}, {"lbfft", 1.355817948}}},
    {"Pressure", "PRESSURE", Of({.m = -1, .kg = 1, .s = -2}), "Pa",
     {{"Pa", 1}, {"hPa", 100}, {"kPa", 1e3}, {"MPa", 1e6}, {"GPa", 1e9}, {"N_m2", 1}, {"N_mm2", 1e6}, {"mbar", 100},
      {"bar", 1e5}, {"atm", 101325}, {"psi", 6894.757293}}},
    {"AngularStiffness", "RSTIFNES", Of({.m = 2, .kg = 1, .s = -2, .rad = -2}), "Nm_rad",
     {{"Nm_rad", 1}, {"Nmm_rad", 1e-3}, {"Nm_deg", 1 / Degree}}},
    {"Temperature", "TEMPRTRE", Of({.K = 1}), "K",
     {{"K", 1}, {"degC", 1, 273.15}, {"degF", 5.0 / 9, 459.67}}},
    {"LinearMass", "LINEMASS", Of({.m = -1, .kg = 1}), "kg_m",
     {{"kg_m", 1}, {"g_m", 1e-3}, {"kg_mm", 1000}, {"lb_ft", 1.488163944}}},
    {"LinearStiffness", "TSTIFNES", Of({.kg = 1, .s = -2}), "N_m",
     {{"N_m", 1}, {"N_mm", 1000}, {"kN_m", 1e3}, {"kN_mm", 1e6}, {"lbf_in", 175.1268352}}},
    {"VolumeFlow", "VOL_FLOW", Of({.m = 3, .s = -1}), "m3_s",
     {{"m3_s", 1}, {"L_s", 1e-3}, {"L_min", 1.0 / 60000}, {"m3_h", 1.0 / 3600}}},
    {"ElectricCurrent", "COURANT", Of({.A = 1}), "A",
     {{"A", 1}, {"mA", 1e-3}, {"kA", 1e3}}},
    {"Frequency", "FREQUENCY", Of({.s = -1}), "Hz",
     {{"Hz", 1}, {"kHz", 1e3}, {"MHz", 1e6}, {"GHz", 1e9}}},
    {"Power", "POWER", Of({.m = 2, .kg = 1, .s = -3}), "W",
     {{"W", 1}, {"mW", 1e-3}, {"kW", 1e3}, {"MW", 1e6}, {"hp", 745.6998716}}},
    {"Voltage", "VOLTAGE", Of({.m = 2, .kg = 1, .s = -3, .A = -1}), "V",
     {{"V", 1}, {"mV", 1e-3}, {"kV", 1e3}}},
    {"Resistance", "RESISTANCE", Of({.m = 2, .kg = 1, .s = -3, .A = -2}), "Ohm",
     {{"Ohm", 1}, {"mOhm", 1e-3}, {"kOhm", 1e3}, {"MOhm", 1e6}}},
    {"Speed", nullptr, Of({.m = 1, .s = -1}), "m_s",
     {{"m_s", 1}, {"mm_s", 1e-3}, {"m_min", 1.0 / 60}, {"km_h", 1 / 3.6}, {"ft_s", 0.3048}, {"mph", 0.44704}}},
    {"Acceleration", nullptr, Of({.m = 1, .s = -2}), "m_s2",
     {{"m_s2", 1}, {"mm_s2", 1e-3}}},
    {"AngularSpeed", nullptr, Of({.s = -1, .rad = 1}), "rad_s",
     {{"rad_s", 1}, {"deg_s", Degree}, {"rpm", Turn / 60}}},
    {"AngularAcceleration", nullptr, Of({.s = -2, .rad = 1}), "rad_s2",
     {{"rad_s2", 1}, {"deg_s2", Degree}}},
    {"SurfaceMass", nullptr, Of({.m = -2, .kg = 1}), "kg_m2",
     {{"kg_m2", 1}, {"g_m2", 1e-3}}},
    {"Ratio", nullptr, Of({}), "",
     {{"", 1}, {"%", 0.01}}},
};
