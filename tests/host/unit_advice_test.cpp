/*
 * Gives a session formulas with slips in their units, applies the advice from the complaint and
 * compares the result with a value computed here in C++. The fixture starts every test with the
 * same parameters, whose values stand a second time as constants in base units; ValueOf and Shown
 * bring both sides to the numbers that print shows. In the first table the corrected text is
 * written out, while the next two tests let WithAdvice make it from the message, round by round.
 * The last tests take formulas that are right, an action with an argument, and conditions for
 * which no unit can be advised.
 */
#include "DirectSession.h"
#include "TestFolder.h"
#include "WithAdvice.h"

#include <cmath>
#include <cstdlib>
#include <gtest/gtest.h>
#include <numbers>

// Formulas out of handbooks, in which a unit is missing or mixed up. Whoever takes the advice gets the handbook's
// value.

namespace
{
using namespace std::numbers;

// Each text follows the word "parameter" in a command. Those marked Real have no unit on purpose,
// so that formulas with them need advice. Whoever changes a value here must change the constant
// below as well: "W = 300mm" is 0.3 there, "T1 = 20degC" is 293.15, and gap, a plain 7.5, is
// 0.0075 because its formula is to be read in millimetres. "Wall gap" has a space, so formulas
// write it in backquotes; it has no constant, and its row gives the value directly.
constexpr const char* parameters[] = {"L = 2m",
                                      "W = 300mm",
                                      "h = 5mm",
                                      "s = 40mm",
                                      "d = 20mm",
                                      "D = 80mm",
                                      "r = 50mm",
                                      "x = 12mm",
                                      "a = 40deg",
                                      "F = 1200N",
                                      "m = 15kg",
                                      "V = 0.004m3",
                                      "A = 500mm2",
                                      "E = 210000MPa",
                                      "G = 81000MPa",
                                      "I = 250000mm4",
                                      "Ip = 15708mm4",
                                      "M = 120Nm",
                                      "rho = 1000kg_m3",
                                      "v = 3m_s",
                                      "t = 0.012s",
                                      "R0 = 100Ohm",
                                      "U = 24V",
                                      "dT = 60K",
                                      "T1 = 20degC",
                                      "T2 = 80degC",
                                      "P = 1500W",
                                      "q = 2kN_m",
                                      "n: Real = 5",
                                      "z: Real = 24",
                                      "mu: Real = 0.3",
                                      "gap: Real = 7.5",
                                      "alpha: Real = 0.000012",
                                      "Wall gap: Real = 4"};

// The same in the units of the metre, kilogram and second.
constexpr double L = 2, W = 0.3, h = 0.005, s = 0.04, d = 0.02, D = 0.08, r = 0.05, x = 0.012, a = 40 * pi / 180,
                 F = 1200, m = 15, V = 0.004, A = 5e-4, E = 2.1e11, G = 8.1e10, I = 2.5e-7, Ip = 1.5708e-8, M = 120,
                 rho = 1000, v = 3, t = 0.012, R0 = 100, U = 24, dT = 60, T1 = 293.15, T2 = 353.15, P = 1500, q = 2000,
                 n = 5, z = 24, mu = 0.3, gap = 0.0075, alpha = 12e-6;

// One row is one round of the test: the wrong text must bring a complaint that contains the
// advice, and the right text must bring none and give the value.
struct Slip {
    // The type of the result decides what is meant, so the same text can stand in two rows.
    // "ceil(d/3)" becomes ceil(d/3/1mm)*1mm for a Length, which is 0.007, and ceil(d/3/1mm) for a
    // Real, which is 7.
    const char *type, *wrong;
    // Any part of the message will do, from a bare unit such as "mm" to a whole replacement. A
    // line break at its end demands that the advice stops there: "a/1deg\n" wouldn't be found if
    // the message went on behind it.
    const char* advice; // stands in the message, and in the formula that follows
    // Written out and not taken from the message, because that may name just a unit or leave a
    // choice. For "5*sin(10*t/1s)" it offers radians and degrees, and this row takes degrees.
    const char* right;
    // In metres, kilograms, seconds, kelvins and radians, computed without the program's help. For
    // round(a/3, "deg", 0), 40deg/3 is 13.33deg, so the row expects 13 * pi / 180.
    double value;
};

// Some rows worked out: "a - mod(9.5*a, 360)" takes 380deg - 360deg = 20deg from 40deg and leaves
// 20deg. "2*ceil(d/3)**2" rounds 6.67mm up to 7mm and gives 98mm2, or 98e-6. "R0*(1 + 0.00385*T2)"
// must count T2 from 0degC, as 80 and not as 353.15. In "x - 5/16in" the inch belongs to the whole
// fraction, so 7.9375mm are taken off. In "M*2*PI*n/60" the speed n has no unit, so the 60 becomes
// 60s; in "M*2*PI*1500/60" the number 1500 gets the unit Hz instead.
const Slip slips[] = {
    // Ratios are angles in radians, unless somebody counts degrees.
    {"Angle", "h/L", "h/L*1rad", "h/L*1rad", h / L},
    {"Angle", "2*s/D", "2*s/D*1rad", "2*s/D*1rad", 2 * s / D},
    {"Angle", "F*L**2/(2*E*I)", "F*L**2/(2*E*I)*1rad", "F*L**2/(2*E*I)*1rad", F* L* L / (2 * E * I)},
    {"Angle", "q*L**3/(6*E*I)", "q*L**3/(6*E*I)*1rad", "q*L**3/(6*E*I)*1rad", q* L* L* L / (6 * E * I)},
    {"Angle", "h/L*180/PI", "h/L*180/PI*1deg", "h/L*180/PI*1deg", h / L},
    {"Angle", "57.3*h/L", "57.3*h/L*1deg", "57.3*h/L*1deg", 57.3 * h / L* pi / 180},
    {"Angle", "30*3.1416/180", "30*3.1416/180*1rad", "30*3.1416/180*1rad", 3.1416 / 6},
    {"Angle", "30*PI/180", "30*PI/180*1rad", "30*PI/180*1rad", pi / 6},
    {"Angle", "2*PI/z", "2*PI/z*1rad", "2*PI/z*1rad", 2 * pi / z},
    {"Angle", "360/z", "360/z*1deg", "360/z*1deg", 2 * pi / z},
    {"Angle", "a + h/L", "h/L*1rad", "a + h/L*1rad", a + h / L},
    {"Angle", "PI - 2*asin(s/L)", "PI*1rad", "PI*1rad - 2*asin(s/L)", pi - 2 * std::asin(s / L)},
    {"Angle", "180 - 2*asin(s/L)", "deg", "180deg - 2*asin(s/L)", pi - 2 * std::asin(s / L)},
    {"Angle", "5*sin(10*t/1s)", "5*sin(10*t/1s)*1rad or 5*sin(10*t/1s)*1deg", "5*sin(10*t/1s)*1deg",
     5 * std::sin(10 * t) * pi / 180},
    {"Angle", "a + 5*sin(2*a)", "5*sin(2*a)*1deg", "a + 5*sin(2*a)*1deg", a + 5 * std::sin(2 * a) * pi / 180},
    // Whole numbers of an angle are counted in degrees.
    {"Angle", "round(a/3)", "round(a/3, \"deg\", 0)", "round(a/3, \"deg\", 0)", 13 * pi / 180},
    {"Angle", "a - mod(9.5*a, 360)", "(9.5*a - 360deg*int(9.5*a/360deg))", "a - (9.5*a - 360deg*int(9.5*a/360deg))",
     20 * pi / 180},
    {"Angle", "3*ceil(a/3)", "ceil(a/3/1deg)*1deg", "3*ceil(a/3/1deg)*1deg", 42 * pi / 180},
    // Beside what is computed from it, an angle is a number.
    {"Area", "r**2/2*(a - sin(a))", "a/1rad", "r**2/2*(a/1rad - sin(a))", r* r / 2 * (a - std::sin(a))},
    {"Real", "tan(a) - a", "a/1rad", "tan(a) - a/1rad", std::tan(a) - a},
    {"Real", "1 - a**2/2", "(a/1rad)**2", "1 - (a/1rad)**2/2", 1 - a* a / 2},
    {"Real", "tan(20deg) - 20deg", "20deg/1rad", "tan(20deg) - 20deg/1rad", std::tan(pi / 9) - pi / 9},
    {"Real", "1 + mu*180deg", "180deg/1rad", "1 + mu*180deg/1rad", 1 + mu* pi},
    {"Real", "1 + 20*1deg", "1deg/1rad", "1 + 20*1deg/1rad", 1 + pi / 9},
    {"Real", "20*1deg + 1", "1deg/1rad", "20*1deg/1rad + 1", 1 + pi / 9},
    {"Angle", "tan(20deg) - 20deg/1rad", "*1rad", "(tan(20deg) - 20deg/1rad)*1rad", std::tan(pi / 9) - pi / 9},
    // Where degrees are counted already, they go on.
    {"Real", "a/1deg + a", "a/1deg\n", "a/1deg + a/1deg", 80},
    {"Real", "a/1deg - 5deg", "5deg/1deg", "a/1deg - 5deg/1deg", 35},
    {"Real", "180deg - a", "(180deg - a)/1deg", "(180deg - a)/1deg", 140},
    {"Real", "round(a/3, \"deg\", 0) + 1", "/1deg", "round(a/3, \"deg\", 0)/1deg + 1", 14},
    // A number above or below an angle counts degrees, unless it converts radians.
    {"Real", "360/a", "(a/1deg)", "360/(a/1deg)", 9},
    {"Real", "a/15", "a/1deg", "a/1deg/15", 40. / 15},
    {"Real", "a*PI/180", "a/1rad", "a/1rad", a},
    {"Real", "a*180/PI", "a/1deg", "a/1deg", 40},
    // Coefficients without unit count kelvins. Handbooks begin at 0 degC with some, and the scale begins elsewhere.
    {"Length", "L*12e-6*dT", "dT/1K", "L*12e-6*dT/1K", L * 12e-6 * dT},
    {"Length", "L + alpha*L*dT", "dT/1K", "L + alpha*L*dT/1K", L + alpha* L* dT},
    {"Length", "L*(1 + alpha*(T2 - T1))", "(T2 - T1)/1K", "L*(1 + alpha*(T2 - T1)/1K)", L*(1 + alpha * (T2 - T1))},
    {"Pressure", "E*12e-6*dT", "dT/1K", "E*12e-6*dT/1K", E * 12e-6 * dT},
    {"Length", "L*12e-6*60K", "Write: 60K/1K\n", "L*12e-6*60K/1K", L * 12e-6 * 60},
    {"Resistance", "R0*(1 + 0.00385*dT)", "dT/1K", "R0*(1 + 0.00385*dT/1K)", R0*(1 + 0.00385 * dT)},
    {"Resistance", "R0*(1 + 0.00385*T2)", "(T2 - 0degC)/1K", "R0*(1 + 0.00385*(T2 - 0degC)/1K)", R0*(1 + 0.00385 * 80)},
    {"Real", "1 - 5.775e-7*T2**2", "((T2 - 0degC)/1K)**2", "1 - 5.775e-7*((T2 - 0degC)/1K)**2", 1 - 5.775e-7 * 6400},
    {"Speed", "331.3 + 0.606*(T1 - 0degC)/1K", "(331.3 + 0.606*(T1 - 0degC)/1K)*1m_s",
     "(331.3 + 0.606*(T1 - 0degC)/1K)*1m_s", 331.3 + 0.606 * 20},
    {"Temperature", "T1 + 30", "5K.", "T1 + 30K", T1 + 30},
    {"Temperature", "120", "degC", "120degC", 393.15},
    {"Temperature", "35 + P/17.6W", "or (35 + P/17.6W)*1K + 0degC", "(35 + P/17.6W)*1K + 0degC", 308.15 + P / 17.6},
    {"Temperature", "n + 273.15", "Write: (n + 273.15)*1K\n", "(n + 273.15)*1K", 278.15},
    {"Real", "(T2 - 273.15)/1K", "write: T2 - 273.15K\n", "(T2 - 273.15K)/1K", 80},
    {"Real", "1 + 0.0039*(T2 - 20)/1K", "write: T2 - 20degC\n", "1 + 0.0039*(T2 - 20degC)/1K", 1 + 0.0039 * 60},
    {"Length", "L*12e-6*(80 - T1)/1K", "write: 80degC - T1\n", "L*12e-6*(80degC - T1)/1K", L * 12e-6 * 60},
    {"Length", "12e-6 * L * (T2-20)", "Instead of \"(T2-20)\", write: (T2 - 20degC)/1K\n",
     "12e-6 * L * (T2 - 20degC)/1K", 12e-6 * L * 60},
    {"Real", "5/(T2 - 20)", "write: ((T2 - 20degC)/1K)\n", "5/((T2 - 20degC)/1K)", 5. / 60},
    {"Temperature", "T2 - 20", "20K for a difference, 20degC for", "T2 - 20K", 333.15},
    {"Real", "(T2 - n)/1K", "write: T2 - (n*1K + 0degC)\n", "(T2 - (n*1K + 0degC))/1K", 75},
    // Functions that give whole numbers count in the unit that is shown, and the number is a quantity where one is
    // meant.
    {"Length", "ceil(d/3)", "\"ceil(d/3)\", write: ceil(d/3/1mm)*1mm\n", "ceil(d/3/1mm)*1mm", 0.007},
    {"Real", "ceil(d/3)", "\"ceil(d/3)\", write: ceil(d/3/1mm)\n", "ceil(d/3/1mm)", 7},
    {"Length", "round(d/3)", "round(d/3, \"mm\", 0)", "round(d/3, \"mm\", 0)", 0.007},
    {"Length", "x + 2*int(d/3)", "int(d/3/1mm)*1mm", "x + 2*int(d/3/1mm)*1mm", 0.024},
    {"Real", "L/floor(d/3)", "(floor(d/3/1mm)*1mm)", "L/(floor(d/3/1mm)*1mm)", 2000. / 6},
    {"Area", "2*ceil(d/3)**2", "(ceil(d/3/1mm)*1mm)", "2*(ceil(d/3/1mm)*1mm)**2", 98e-6},
    {"Length", "ceil(d)*1in", "ceil(d/1in)", "ceil(d/1in)*1in", 0.0254},
    {"Length", "mod(d/3, 4)", "d/3 - 4mm*int(d/3/4mm)", "d/3 - 4mm*int(d/3/4mm)", d / 3 - 0.004},
    {"Real", "mod(d/3, 4)", "d/3/1mm - 4*int(d/3/4mm)", "d/3/1mm - 4*int(d/3/4mm)", 20. / 3 - 4},
    {"Mass", "floor(m/4)", "floor(m/4/1kg)*1kg", "floor(m/4/1kg)*1kg", 3},
    {"Force", "ceil(F/9)", "ceil(F/9/1N)*1N", "ceil(F/9/1N)*1N", 134},
    {"Time", "ceil(L/v)", "ceil(L/v/1s)*1s", "ceil(L/v/1s)*1s", 1},
    {"Temperature", "ceil(T1 + dT/8)", "ceil((T1 + dT/8 - 0degC)/1K)*1K + 0degC for",
     "ceil((T1 + dT/8 - 0degC)/1K)*1K + 0degC", 273.15 + 28},
    // What is counted in a unit is a number of it.
    {"Length", "ceil(s/1in)", "ceil(s/1in)*1in", "ceil(s/1in)*1in", 2 * 0.0254},
    {"Length", "x - 5/16in", "5in/16", "x - 5in/16", x - 0.0254 * 5 / 16},
    {"Length", "max(x, 7/8in)", "7in/8", "max(x, 7in/8)", 0.0254 * 7 / 8},
    {"Length", "-3/8in", "-3in/8", "-3in/8", -0.0254 * 3 / 8},
    // Measured numbers have the unit that is missing.
    {"Length", "L + 5", "mm", "L + 5mm", L + 0.005},
    {"Length", "1.5*d + 1", "mm", "1.5*d + 1mm", 1.5 * d + 0.001},
    {"Length", "L + n*gap", "n*gap*1mm", "L + n*gap*1mm", L + n* gap},
    {"Length", "2*`Wall gap`", "2 * `Wall gap`*1mm", "2 * `Wall gap`*1mm", 0.008},
    {"Length", "max(d, 25)", "mm", "max(d, 25mm)", 0.025},
    {"Real", "exp(-x/5)", "mm", "exp(-x/5mm)", std::exp(-2.4)},
    {"Real", "ceil(L/150)", "mm", "ceil(L/150mm)", 14},
    {"Real", "floor(x)", "x/1mm", "floor(x/1mm)", 12},
    {"Force", "m*9.81", "m_s2", "m*9.81m_s2", m * 9.81},
    {"Force", "F + m*9.81*mu", "m_s2", "F + m*9.81m_s2*mu", F + m * 9.81 * mu},
    {"Length", "v**2/(2*9.81)", "m_s2", "v**2/(2*9.81m_s2)", v* v / (2 * 9.81)},
    {"Pressure", "rho*9.81*L", "m_s2", "rho*9.81m_s2*L", rho * 9.81 * L},
    {"Mass", "V*7.85", "g_cm3", "V*7.85g_cm3", V * 7850},
    {"Pressure", "F/100", "mm2", "F/100mm2", F / 1e-4},
    {"Length", "F*L**3/(48*210000*I)", "MPa", "F*L**3/(48*210000MPa*I)", F* L* L* L / (48 * E * I)},
    {"Force", "PI**2*210000*I/L**2", "MPa", "PI**2*210000MPa*I/L**2", pi* pi* E* I / (L * L)},
    {"Force", "5.5*x", "N_mm", "5.5N_mm*x", 5500 * x},
    {"Moment", "F*200", "mm", "F*200mm", F * 0.2},
    {"Time", "W/50", "km_h", "W/50km_h", W / (50 / 3.6)},
    {"Power", "U**2/47", "Ohm", "U**2/47Ohm", U* U / 47},
    {"Energy", "P*7.5", "h", "P*7.5h", P * 7.5 * 3600},
    // Powers
    {"Area", "V**(2/3)", "(V**2)**(1/3)", "(V**2)**(1/3)", std::pow(V, 2. / 3)},
    {"Area", "4.836*V**0.667", "(V**2)**(1/3)", "4.836*(V**2)**(1/3)", 4.836 * std::pow(V, 2. / 3)},
    {"Volume", "(2*A)**1.5", "((2*A)**3)**(1/2)", "((2*A)**3)**(1/2)", std::pow(2 * A, 1.5)},
    {"Pressure", "F*V**(-2/3)", "(V**2)**(-1/3)", "F*(V**2)**(-1/3)", F* std::pow(V, -2. / 3)},
    {"Length", "V**0.3333", "V**(1/3)", "V**(1/3)", std::cbrt(V)},
    // Turns and radians
    {"AngularSpeed", "1500", "rpm", "1500rpm", 1500 * 2 * pi / 60},
    {"AngularSpeed", "2*PI*1500/60", "2*PI*1500/60*1rad_s", "2*PI*1500/60*1rad_s", 1500 * 2 * pi / 60},
    {"Power", "M*1500", "rpm", "M*1500rpm", M * 1500 * 2 * pi / 60},
    {"Power", "M*2*PI*1500/60", "5Hz.", "M*2*PI*1500Hz/60", M * 1500 * 2 * pi / 60},
    {"Length", "r*sin(2*PI*50*t)", "5Hz.", "r*sin(2*PI*50Hz*t)", r* std::sin(2 * pi * 50 * t)},
    // Handbooks count turns a minute: 60 are seconds there.
    {"Power", "M*2*PI*n/60", "5s.", "M*2*PI*n/60s", M * 2 * pi* n / 60},
    {"Power", "M*2*PI/60*1500", "5s.", "M*2*PI/60s*1500", M * 2 * pi * 1500 / 60},
    {"Moment", "P/(2*PI*n/60)", "5s.", "P/(2*PI*n/60s)", P / (2 * pi * n / 60)},
    {"Speed", "PI*d*n/60", "5s.", "PI*d*n/60s", pi* d* n / 60},
    {"Length", "v*60*z", "5s.", "v*60s*z", v * 60 * z},
    {"Time", "60/n", "60/n*1s", "60/n*1s", 60 / n},
    {"AngularSpeed", "60*50/n", "60*50/n*1rpm", "60*50/n*1rpm", 50 / n * 2 * pi},
    {"AngularSpeed", "2*PI*60*n", "2*PI*60*n*1rad_s", "2*PI*60*n*1rad_s", 2 * pi * 60 * n},
    {"Real", "60*v/(PI*d)", "60*v/(PI*d)/1Hz", "60*v/(PI*d)/1Hz", 60 * v / (pi * d)},
    {"Real", "60*50Hz/n", "60*50Hz/n/1Hz", "60*50Hz/n/1Hz", 60 * 50 / n},
};

// Units in the notation of other languages, and names that could be units.
constexpr struct {
    // There is no column for the advice or the corrected text here. The test follows whatever the
    // messages say, and only the final value shows whether the notation was understood.
    const char *type, *wrong;
    // In base units again. It also settles what a doubtful letter means: "5MM" and "5Mm" are both
    // 5 millimetres and "5Min" are 300 seconds, but "2Mg*3" is 6000 kilograms and "3mPa" is 0.003
    // pascals. "1 3/8in" is a mixed number, 1.375 inches, and "400cm⁴" is 400 * 1e-8 = 4e-6.
    double value;
} notations[] = {
    // Coefficients for a degree
    {"Length", "11.7e-6/degC*L*dT", 11.7e-6 * L* dT},
    {"Length", "12e-6/K*L*dT", alpha* L* dT},
    {"Length", "12e-6K^-1*L*dT", alpha* L* dT},
    {"Length", "12e-6K⁻¹*L*dT", alpha* L* dT},
    {"Length", "alpha/degC*L*dT", alpha* L* dT},
    {"Length", "x/0.5K^-1/dT", x / 0.5 / dT},
    {"Acceleration", "x*50 s⁻²", x * 50},
    {"Length", "12e-6 1/K*L*dT", alpha* L* dT},
    {"Length", "12e-6 1/°C*L*dT", alpha* L* dT},
    // Powers
    {"Inertia", "400cm⁴", 4e-6},
    {"Length", "q*L⁴/(8*E*I)", q* L* L* L* L / (8 * E * I)},
    {"Pressure", "π²*E", pi* pi* E},
    {"Force", "2.1*10^5 N/mm²*A", 2.1e11 * A},
    {"Length", "L/2*10^3", L / 2 * 1e3},
    {"Area", "L**2*10^3", L* L * 1e3},
    {"Length", "12·10⁻⁶/K*L*dT", alpha* L* dT},
    {"Density", "5kg*m^-3", 5},
    {"Acceleration", "3*9.81m/s^2", 3 * 9.81},
    {"Length", "9.81m_s2*t^2/2", 9.81 * t* t / 2},
    {"Length", "9.81m_s2*t²/2", 9.81 * t* t / 2},
    {"Pressure", "5N/(L*h^2)*L", 5 / (h * h)},
    {"Force", "5N_m2*s^2", 5 * s* s},
    {"Mass", "5kg_m3*h^2*L", 5 * h* h* L},
    {"Length", "5m_s·t", 5 * t},
    {"Speed", "L÷t", L / t},
    {"Power", "50W/(m²·°C)*A*dT", 50 * A* dT},
    {"Length", "x + 1 3/8in", x + 0.0254 * 1.375},
    // m and M
    {"Mass", "2Mg*3", 6000},
    {"Pressure", "E/1e9 + 3mPa", 210 + 0.003},
    {"Voltage", "3MV", 3e6},
    {"Frequency", "5/t + 5mHz", 5 / t + 0.005},
    {"Volume", "5ML", 5000},
    {"Pressure", "5Mpa", 5e6},
    {"Length", "5MM", 0.005},
    {"Length", "5Mm", 0.005},
    {"Time", "5Min", 300},
};

// Lengths are shown in millimetres and angles in degrees.
double Shown(double value, const std::string& type)
{
    // Turns a base value into the number that print gives: a Length of 0.007 becomes 7 and an
    // Angle of pi / 6 becomes 30. Other types stay as they are, so an Area is compared in square
    // metres and a Temperature in kelvins.
    return type == "Length" ? value * 1000 : type == "Angle" ? value * 180 / pi : value;
}

// The folder is a base class and so exists before the members, which lets the session below ask it
// for a path. A new object for each test means that no formula or changed value is carried over to
// the next one.
class UnitAdvice : public testing::Test, protected TestFolder
{
  protected:
    UnitAdvice()
    {
        for (const char* parameter : parameters) session.Run(std::string("parameter ") + parameter);
    }
    // Returns the number without its unit, in the unit that print chose. The name must belong to
    // something that print shows with an equals sign.
    double ValueOf(const std::string& name)
    {
        const std::string shown = session.Run("print " + name);
        // Starts right behind "= "; atof then stops at the first character that can't belong to
        // the number, so "L = 2010mm" gives 2010.
        return std::atof(shown.c_str() + shown.find("= ") + 2);
    }

    // Members are built in the order of their declaration and destroyed in reverse, so the engine
    // is there before the session and outlasts it. Keep these two in this order.
    const Engine engine;
    DirectSession session{Path("box.qar")};
};
} // namespace

TEST_F(UnitAdvice, GivesTheValueOfTheHandbook)
{
    int count = 0;
    for (const auto& [type, wrong, advice, right, value] : slips) {
        SCOPED_TRACE(wrong);
        // Counts from 1 in step with the names that formulas get by themselves: the third row
        // makes Result3 and Formula.3. This holds only while every row adds exactly one formula
        // and none is deleted, so another formula added to this loop or to the fixture would make
        // the modify command below hit the wrong one.
        const std::string number = std::to_string(++count), result = "Result" + number;
        session.Run("parameter " + result + ": " + type);
        // The formula is kept in spite of the complaint, which is why it can be modified
        // afterwards and needn't be created again.
        session.Run("formula " + result + " = " + wrong);
        // The complaint has to be read before the next command, since the same call must return an
        // empty text once the formula is corrected.
        EXPECT_NE(session.Complaints().find(advice), std::string::npos) << session.Complaints();
        session.Run("modify Formula." + number + " = " + right);
        EXPECT_EQ(session.Complaints(), "");
        // The tolerance grows with the expected number: for 7mm it is 7e-8, for 2e11 it is 2000. A
        // row with the value 0 would have to match exactly.
        EXPECT_NEAR(ValueOf(result), Shown(value, type), 1e-8 * std::abs(Shown(value, type)));
    }
}

TEST_F(UnitAdvice, ReadsOtherNotations)
{
    for (const auto& [type, wrong, value] : notations) {
        SCOPED_TRACE(wrong);
        session.Run(std::string("parameter Result: ") + type);
        std::string text = wrong;
        // A text may need several corrections, one for each message. Five rounds are the limit, so
        // that advice which leads nowhere ends in a failure below and not in an endless loop. The
        // loop ends at the first text without a complaint.
        for (int errors = 0; errors < 5; ++errors) {
            session.Run("formula Result = " + text);
            const std::string message = session.Complaints();
            if (message.empty()) break;
            // Does what a user would do with the message. The new text goes into the next round,
            // so corrections add up and later advice refers to the text as it then stands.
            text = WithAdvice(text, message);
            // Advice must not lead back to the text that it began with.
            EXPECT_NE(text, wrong) << message;
        }
        EXPECT_EQ(session.Complaints(), "") << text;
        // The last text is printed on a failure, because the row shows only the first one.
        EXPECT_NEAR(ValueOf("Result"), Shown(value, type), 1e-8 * std::abs(Shown(value, type))) << text;
        // The formula goes first, as it sets Result. With both gone, the next row can use the same
        // two names with another type.
        session.Run("delete Formula.1");
        session.Run("delete Result");
    }
}

// A few calls take several steps.
TEST_F(UnitAdvice, RoundsQuantitiesWhereverTheyStand)
{
    // These give the calls something to round that isn't a plain parameter: elements of a list
    // with 2.4mm and 3.6mm, and a law that doubles a plain number. The law is then called by the
    // name Law.1.
    for (const char* command : {"parameter Sizes: List", "set Sizes = List(2.4mm, 3.6mm)", "parameter Given: Real",
                                "parameter Twice: Real", "law Given, Twice = Twice = 2*Given"})
        session.Run(command);
    const struct {
        // The text is a whole command here, a formula or a rule. Its first letter tells later
        // which of them to delete.
        const char *type, *wrong;
        // In millimetres or degrees, as print shows it, so Shown isn't needed. The first case is
        // ceil(2.4) + floor(3.6) = 3 + 3 = 6. With the law, d/8 is 2.5mm, doubled to 5, and x adds
        // 12 to make 17. The loop over Sizes keeps its last result, ceil(3.6) = 4. In the rule
        // with the condition, d/3 is 6.67mm: rounded up it is 7 and above 6, rounded down it
        // equals 6, so the result is 3.
        double value;
    } cases[] = {
        {"Length", "formula Result = ceil(Sizes[1]) + floor(Sizes[2])", 6},
        {"Real", "formula Result = ceil(Sizes[2])", 4},
        {"Length", "formula Result = x + Law.1.Evaluate(d/8)", 17},
        {"Real", "formula Result = Law.1.Evaluate(d/8)", 5},
        {"Length", "rule let i (Length) for i inside Sizes { Result = ceil(i) }", 4},
        {"Length", "rule let up (Real) up = ceil(d/3) Result = 2*up", 14},
        {"Length", "rule let l (List) l = List(ceil(d/3)) Result = l[1]", 7},
        {"Length", "rule Result = 1mm if ceil(d/3) > 6mm and 6 == floor(d/3) { Result = 3mm }", 3},
        // Angles fit without a word of the unit check.
        {"Angle", "rule let up (Real) up = round(a/3) Result = 2*up", 26},
        {"Real", "rule let up (Real) up = round(a/3) Result = 2*up", 26},
    };
    for (const auto& [type, wrong, value] : cases) {
        session.Run(std::string("parameter Result: ") + type);
        std::string text = wrong, told;
        // Leaves room for two corrections: the third pass can only confirm the text, since a
        // complaint in it stays in told and fails the check below.
        for (int steps = 0; steps < 3; ++steps) {
            // A text with a complaint may have left its rule or formula behind. It has to go
            // before the next attempt, which would otherwise get another number and share Result
            // with its predecessor.
            session.Run("delete Rule.1");
            session.Run("delete Formula.1");
            // At most one of the two existed. What was said about the other must not be taken for
            // advice on the text.
            session.Complaints();
            session.Run(text);
            told = session.Complaints();
            if (told.empty()) break;
            text = WithAdvice(text, told);
        }
        EXPECT_EQ(told, "") << wrong;
        // Unlike the notations, each of these cases must need at least one correction.
        EXPECT_NE(text, wrong);
        EXPECT_NEAR(ValueOf("Result"), value, 1e-8) << text;
        // Leaves Rule.1 and Formula.1 free for the next case, and nothing that still sets Result
        // when that is deleted.
        session.Run(text[0] == 'r' ? "delete Rule.1" : "delete Formula.1");
        session.Run("delete Result");
    }
}

// What is right has no advice.
TEST_F(UnitAdvice, IsntNeededForATwist)
{
    session.Run("parameter Twist: Angle");
    // The units cancel out, as they do in h/L, yet this ratio is accepted as an angle without a
    // word. It is 240 / 1272.35 = 0.1886 radians, about 10.8deg.
    session.Run("formula Twist = M*L/(G*Ip)");
    EXPECT_EQ(session.Complaints(), "");
    EXPECT_NEAR(ValueOf("Twist"), M * L / (G * Ip) * 180 / pi, 1e-7);
    // The second term is the same twist, computed from the diameter instead of Ip, and must count
    // as an angle beside Twist. The sum is about 21.6deg, far above the limit, so false shows that
    // the condition was really evaluated and not just accepted.
    session.Run("check Twist + 32*M*L/(PI*G*d**4) < 0.25deg");
    EXPECT_EQ(session.Complaints(), "");
    EXPECT_EQ(session.Run("print Check.1"), "Check.1 = false\n");
}

TEST_F(UnitAdvice, NamesTheArgumentsOfAnAction)
{
    // The argument has a name with a space, and the advice must repeat it in a form that can be
    // typed again. The 7 is what lacks a unit.
    session.Run("action Widen(`the step` : #In Length) = L = L + max(`the step`/3mm, 7)");
    const std::string message = session.Complaints(), advice = "Write: ";
    // Stops the test here if there is no advice, because the position is used for cutting below.
    ASSERT_NE(message.find(advice), std::string::npos) << message;
    // Everything behind "Write: " is taken over unchanged, so it must replace the whole call of
    // max and nothing more.
    session.Run("modify Widen = L = L + " + message.substr(message.find(advice) + advice.length()));
    EXPECT_EQ(session.Complaints(), "");
    session.Run("run Widen(30mm)");
    // 30mm/3 is 10mm, more than 7mm, so L grows from 2000mm to 2010mm.
    EXPECT_EQ(session.Run("print L"), "L = 2010mm\n");
}

TEST_F(UnitAdvice, IsLeftOutWhereNobodyKnows)
{
    const struct {
        // The meaning shows with the number 5 how the program goes on. Where two sides can't be
        // combined, the right one is read in the unit of the left one: for "F > h", 5m count as
        // 5N. Where a function or a power doesn't fit, the quantity becomes a plain number: for
        // "log(L) > 1", 5m count as 5.
        const char *condition, *message, *meaning;
    } cases[] = {
        {"F > h", "The units can't be combined: Force > Length.", "5m were 5N"},
        {"F > h/L", "The units can't be combined: Force > plain number.", "5 were 5N"},
        {"L > sin(a)", "The units can't be combined: Length > plain number.", "5 were 5m"},
        {"L + 10% > W", "The units can't be combined: Length + plain number.", "5 were 5m"},
        {"L**0.8 > 1", "The units don't fit: Length and plain number.", "5m were 5"},
        {"V**mu > L", "The units don't fit: Volume and plain number.", "5m3 were 5"},
        {"log(L) > 1", "The units don't fit: Length and plain number.", "5m were 5"},
        {"2*(L + W) > A", "The units can't be combined: Length > Area.", "5m2 were 5m"},
        {"5*q*L**4/(384*I) > L", "The units can't be combined: LinearStiffness > Length.", "5m were 5N_m"}, // without E
        {"1 + 0.5*L > 3", "The units can't be combined: plain number + Length.", "5m were 5"},
        {"P > 0.04*A*dT/W", "The units can't be combined: Power > m.K.", "5m.K were 5W"},
        // Temperatures that are converted, though they know their unit
        {"(T2 - 32)*5/9 > T1", "The units can't be combined: Temperature - plain number.", "5 were 5K"},
        {"T2*9/5 + 32 > T1", "The units can't be combined: Temperature + plain number.", "5 were 5K"},
        {"T2 + 273.15 > T1", "The units can't be combined: Temperature + plain number.", "5 were 5K"},
        // For kW, rpm, mm and m/min
        {"M > 9550*P/n", "The units can't be combined: Moment > Power.", "5W were 5Nm"},
        {"M > 9550*P/1450", "The units can't be combined: Moment > Power.", "5W were 5Nm"},
        {"M > 9550*P/(1450rpm/1rpm)", "The units can't be combined: Moment > Power.", "5W were 5Nm"},
        {"M*n > 9550*P", "The units can't be combined: Moment > Power.", "5W were 5Nm"},
        {"v > PI*d*n/(60*1000)", "The units can't be combined: Speed > Length.", "5m were 5m_s"},
        {"v > 60*L/n", "The units can't be combined: Speed > Length.", "5m were 5m_s"},
        {"ceil(1000*v/(PI*d)) > 1", "The units don't fit: Frequency and plain number.", "5Hz were 5"},
    };
    for (const auto& [condition, message, meaning] : cases) {
        // A condition needs no result parameter, and its check can stay, because nothing below
        // refers to a check by its number.
        session.Run(std::string("check ") + condition);
        const std::string end = message + std::string(" The text is used all the same, as if ") + meaning + ".\n";
        // The message must end with this sentence, line break included, so no advice can follow
        // it. What comes before isn't compared.
        EXPECT_TRUE(session.Complaints().ends_with(end)) << session.Complaints();
    }
}
