#include "DirectSession.h"
#include "TestFolder.h"
#include "WithAdvice.h"

#include <cmath>
#include <cstdlib>
#include <gtest/gtest.h>
#include <numbers>

// What handbooks and drawings write in their own way is told as a whole: one advice is enough.

namespace
{
using std::numbers::pi;

constexpr const char* parameters[] = {"a = 400mm",     "b = 250mm",  "c = 100mm",       "w = 120mm",
                                      "alpha = 30deg", "F = 48kN",   "A = 500mm2",      "Tank = 0.05m3",
                                      "Power = 7500W", "m = 12kg",   "eta: Real = 0.9", "z: Real = 20",
                                      "ab = 3mm",      "v = 0.5m_s", "n = 1500rpm",     "T = 80degC"};

constexpr double a = 0.4, b = 0.25, c = 0.1, alpha = pi / 6, F = 48000, A = 5e-4;

const struct {
    const char *type, *text;
    double value;
} values[] = {
    // Products without their sign
    {"Length", "2a + π(b + c)/2 + (b - c)²/(4a)", 2 * a + pi*(b + c) / 2 + (b - c) * (b - c) / (4 * a)},
    {"Area", "πc²/4", pi* c* c / 4},
    {"Length", "2πa*2", 4 * pi* a},
    {"Area", "4 π a²", 4 * pi* a* a},
    {"Volume", "πabc", pi* a* b* c},
    {"Area", "(a + b)(a - b)", a* a - b* b},
    {"Area", "a b", a* b},
    {"Real", "eta(1 + eta)", 0.9 * 1.9},
    {"Length", "a sin alpha + 2 cos(alpha)·b", a* std::sin(alpha) + 2 * std::cos(alpha) * b},
    {"Length", "½(a + b)", (a + b) / 2},
    {"Length", "2½a", 2.5 * a},
    {"Energy", "½mv²", 0.5 * 12 * 0.25},
    {"Energy", "1/2 m v²", 0.5 * 12 * 0.25},
    // What divides
    {"Length", "2a + 1.57(b + c) + (b - c)²/4a", 2 * a + 1.57 * (b + c) + (b - c) * (b - c) / (4 * a)},
    {"Pressure", "F/2πac", F / (2 * pi * a * c)},
    {"Length", "3/4a", 0.3},
    {"Pressure", "6Fa/bc²", 6 * F* a / (b * c * c)},
    {"Area", "π/4(a² - b²)", pi / 4 * (a * a - b * b)},
    {"Volume", "4/3πa³ + 1/3πc²b", 4 * pi / 3 * a* a* a + pi* c* c* b / 3},
    {"Length", "12·10⁻⁶·a·(T − 20)", 12e-6 * a * 60},
    {"Energy", "4.19 kJ/(kg K)·m·(T - 20)", 4190. * 12 * 60},
    // Digits in groups
    {"Length", "F*a^3/(48 * 210 000 N/mm² * b*c^3/12)", F* a* a* a / (48 * 210e9 * b * c * c * c / 12)},
    {"Length", "1'250'000 µm + 1.250,5 mm", 2.5005},
    {"Pressure", "2,5*210.000 N/mm²", 525e9},
    // Feeds
    {"Time", "a/(0.2 mm/rev * n)", 0.4 / (0.2e-3 * 25)},
    {"Speed", "0.05 mm/tooth * z * n/1turn", 0.05e-3 * 20 * 25},
    {"VolumeFlow", "25 cm³/U * n", 25e-6 * 25},
    // Roots
    {"Length", "√(a² + b²)", std::hypot(a, b)},
    {"Length", "a/√2 + 2√3·b", a / std::sqrt(2) + 2 * std::sqrt(3) * b},
    {"Length", "√a²", a},
    // Quantities
    {"Length", "(3/4\" - 1/8\")/2", 0.0254 * 5 / 16},
    {"Length", "a - 1 1/2\"", a - 0.0381},
    {"Length", "5 ft 3 in", 63 * 0.0254},
    {"Time", "12*(2 min 30 s) + 1 h", 5400},
    {"Time", "2·1 h 10 min 5 s", 2 * 4205},
    {"Length", "a*tan(1°30')", a* std::tan(1.5 * pi / 180)},
    {"Angle", "2·1°30'36\" + 2°15'", (2 * 1.51 + 2.25) * pi / 180},
    {"Energy", "Tank · 1 kg/l · 4.19 kJ/(kg·K) · (60 °C − 15 °C)", 50 * 4190. * 45},
    // Units and prices of results
    {"Pressure", "F/(2·a·w) [N/mm²]", F / (2 * a * 0.12)},
    {"Pressure", "F/A [N/mm²]", F / A},
    {"Real", "Power * 16 h * 0.30 €/kWh", 36},
    {"Real", "A·12.50 €/m² + 5 €", 5.00625},
};

class HandbookForm : public testing::Test, protected TestFolder
{
  protected:
    HandbookForm()
    {
        for (const char* parameter : parameters) session.Run(std::string("parameter ") + parameter);
    }

    const Engine engine;
    DirectSession session{Path("handbook.qar")};
};

// Lengths are shown in millimetres and angles in degrees.
double Shown(double value, const std::string& type)
{
    return type == "Length" ? value * 1000 : type == "Angle" ? value * 180 / pi : value;
}
} // namespace

TEST_F(HandbookForm, IsToldAsAWhole)
{
    for (const auto& [type, text, value] : values) {
        session.Run(std::string("parameter Result: ") + type);
        session.Run(std::string("formula Result = ") + text);
        const std::string right = WithAdvice(text, session.Complaints());
        session.Run("formula Result = " + right);
        EXPECT_EQ(session.Complaints(), "") << text << "\n  " << right;
        const std::string shown = session.Run("print Result");
        EXPECT_NEAR(std::atof(shown.c_str() + shown.find("= ") + 2), Shown(value, type), 1e-8 * Shown(value, type))
            << text << "\n  " << right;
        session.Run("delete Formula.1");
        session.Run("delete Result");
    }
}

TEST_F(HandbookForm, IsToldAsAWholeInRules)
{
    session.Run("parameter x: Real = 2");
    session.Run("parameter Result: Real");
    for (const auto& [text, value] :
         {std::pair("Result = 5x² + 3x", 26.), {"if 2x > 3 then Result = 4x/2x else Result = 5x", 2}}) {
        session.Run(std::string("rule ") + text);
        const std::string right = WithAdvice(text, session.Complaints());
        session.Run("rule " + right);
        EXPECT_EQ(session.Complaints(), "") << text << "\n  " << right;
        const std::string shown = session.Run("print Result");
        EXPECT_EQ(std::atof(shown.c_str() + shown.find("= ") + 2), value) << right;
        session.Run("delete Rule.1");
    }
}

TEST_F(HandbookForm, IsAToleranceInAComparison)
{
    for (const auto& [text, holds] : {std::pair("w = 120.015 mm ±20 µm", true),
                                      {"w == 120.03 ± 0.02 mm and m > 5kg", false},
                                      {"m > 5kg and w = 119.9mm ±0.2", true}}) {
        session.Run(std::string("check ") + text);
        const std::string right = WithAdvice(text, session.Complaints());
        session.Run("check " + right);
        EXPECT_EQ(session.Complaints(), "") << right;
        EXPECT_EQ(session.Run("print Check.1"), std::string("Check.1 = ") + (holds ? "true\n" : "false\n")) << right;
        session.Run("delete Check.1");
    }
}

TEST_F(HandbookForm, IsntToldWhereNobodyKnows)
{
    const struct {
        const char *command, *never; // would be another value
    } cases[] = {
        {"formula a = b/2(c + w)", "2*(c"},
        {"formula a = b*c/4 a", "4*a"},
        {"formula eta = 1/2πeta", "2*PI"},
        {"formula Tank = 2*Tanc", "T*a"},
        {"formula Tank = 3*List(100 200 300)", "100200"},
        {"formula F = 10*F/A [N]", "Leave out"},
        {"rule a = 5mm Tell(b)", "5mm*Tell"},
        {"formula ab = a/b c", "b*c"},
        {"formula ab = a + nothing /* 3/4\" at 1°30' */", "Instead"},
        {"check \"3/4\" == nothing", "Instead"},
    };
    for (const auto& [command, never] : cases) {
        session.Run(command);
        const std::string message = session.Complaints();
        EXPECT_NE(message, "") << command;
        EXPECT_EQ(message.find(never), std::string::npos) << message;
    }
}

// An equation for numbers that names all their units.
TEST_F(HandbookForm, CountsInNamedUnits)
{
    const struct {
        const char* text;
        double value; // of the power
    } cases[] = {
        {"Power [kW] = p [bar] · Q [l/min] / 600", 20000},
        {"Power/kW = F/N · v/(m/min) / 60000", 48000 * 0.5},
        {"Power [W] = 2·π·r [m]·F [N]·n [1/min]/60", 2 * pi * 0.1 * 48000 * 1500 / 60},
        {"Power (kW) = F (kN)*(5 + r (mm)²/10)", 48 * (5 + 1000) * 1000},
    };
    for (const char* parameter : {"p = 20MPa", "Q = 0.001m3_s", "r = 100mm"})
        session.Run(std::string("parameter ") + parameter);
    for (const auto& [text, value] : cases) {
        session.Run(std::string("formula ") + text);
        std::smatch command;
        const std::string message = session.Complaints();
        ASSERT_TRUE(std::regex_search(message, command, std::regex("write '(.+)'\n"))) << text << "\n  " << message;
        session.Run(command[1]);
        EXPECT_EQ(session.Complaints(), "") << command[1];
        const std::string shown = session.Run("print Power");
        EXPECT_NEAR(std::atof(shown.c_str() + shown.find("= ") + 2), value, 1e-8 * value) << command[1];
        session.Run("delete Formula.1");
    }
}
