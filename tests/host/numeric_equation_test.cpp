#include "DirectSession.h"
#include "TestFolder.h"
#include "WithAdvice.h"

#include <cmath>
#include <cstdlib>
#include <gtest/gtest.h>
#include <numbers>

// Equations out of handbooks for the numbers of given units, typed with parameters that know theirs. All fit in units,
// and all are wrong by some factor.

namespace
{
using std::numbers::pi;

constexpr const char* parameters[] = {
    "n = 1450rpm",     "omega = 150rad_s", "f0 = 50Hz",     "d = 100mm",    "r = 50mm",        "L = 800mm",
    "b = 40mm",        "s = 80mm",         "f = 0.2mm",     "Lead = 5mm",   "gap = 0.05mm",    "P = 4kW",
    "M = 30Nm",        "F = 500N",         "C = 30kN",      "R = 3kN",      "m = 12kg",        "J = 0.05kgm2",
    "rho = 7850kg_m3", "v = 3m_s",         "Q = 0.001m3_s", "p = 5MPa",     "V = 30cm3",       "W = 5000mm3",
    "A = 500mm2",      "k = 20N_mm",       "t = 3s",        "beta = 60deg", "eta: Real = 0.9", "i: Real = 3.2",
    "z = 20",          "slope: Real = 12"};

// The same in the units of the metre, kilogram and second. A speed is `w` as an angle, and `N` in turns.
constexpr double N = 1450. / 60, w = 2 * pi * N, f0 = 50, d = 0.1, r = 0.05, L = 0.8, Lead = 0.005, P = 4000, M = 30,
                 F = 500, m = 12, J = 0.05, v = 3, Q = 0.001, p = 5e6, V = 3e-5, t = 3, eta = 0.9, i = 3.2, z = 20,
                 life = 1e6 * 1000 / N;

constexpr struct {
    const char *type, *wrong;
    double value;
} equations[] = {
    // Of a rim
    {"Speed", "PI*d*n", pi* d* N},
    {"Speed", "PI*d*n/1000", pi* d* N},
    {"Speed", "n*d*3.1416/(60*1000)", 3.1416 * d* N},
    {"Speed", "2*PI*r*n/60", w* r},
    {"Speed", "PI*(d + r)/2*n/60000/i", pi*(d + r) / 2 * N / i},
    {"Force", "P/(PI*d*n)", P / (pi * d * N)},
    {"Power", "F*PI*d*n/60000", F* pi* d* N},
    {"Pressure", "rho*(PI*d*n/60)**2", 7850 * pi* d* N* pi* d* N},
    {"AngularSpeed", "1000*v/(PI*d)", 2 * v / d},
    // Of a torque or a whirl
    {"Moment", "9550*P/n", P / w},
    {"Moment", "P*9549.3/n*i*eta", P / w* i* eta},
    {"Moment", "P*60/(2*PI*n)", P / w},
    {"Moment", "30000*P/(PI*n)", P / w},
    {"Moment", "J*n/(9.55*t)", J* w / t},
    {"Power", "2*PI*n*F*r", F* r* w},
    {"Power", "M*n/9550", M* w},
    {"AngularSpeed", "9.55e3*P/M", P / M},
    {"AngularSpeed", "PI*n/30/i", w / i},
    {"AngularSpeed", "2*PI*n/60", w},
    {"Force", "m*r*(2*PI*n/60)**2", m* r* w* w},
    {"Force", "4*PI**2*m*r*n**2/3600", m* r* w* w},
    {"Energy", "2*PI**2*J*n**2", J* w* w / 2},
    // Of turns
    {"Time", "10**6/(60*n)*(C/R)**3", life},
    {"Time", "1e6/60/n*(C/R)**3", life},
    {"Time", "60/n", 1 / N},
    {"Frequency", "z*n/60", z* N},
    {"AngularSpeed", "60*f0/2", pi* f0},
    {"AngularSpeed", "1000*Q/V", 2 * pi* Q / V},
    {"VolumeFlow", "V*n*0.95/1000", V* N * 0.95},
    {"Power", "p*V*n/600000", p* V* N},
    {"Power", "F*Lead*n/60000", F* Lead* N},
    {"Power", "F*Lead*n/(60*1000)", F* Lead* N},
    {"AngularSpeed", "round(PI*n/30, \"rad_s\", 0)", 152},
    // In millimetres, kilowatts and the like
    {"Pressure", "1000*M/W", M / 5e-6},
    {"Force", "p*PI/4*d**2/1000", p* pi / 4 * d* d},
    {"Mass", "rho*d*r*L/10**9", 7850 * d* r* L},
    {"Moment", "F*d/2000", F* d / 2},
    {"Power", "p*Q/(600*eta)", p* Q / eta},
    {"Power", "F*v/1000", F* v},
    {"Power", "F*v/(60*1000*eta)", F* v / eta},
    {"Power", "p*Q/3.6e6", p* Q},
    {"Power", "F*v*eta/1000", F* v* eta},
    {"Power", "1.732*F*v*eta/1000", 1.732 * F* v* eta},
    {"Power", "M*n/1000", M* w},
};

constexpr struct {
    const char *type, *text;
} rightEquations[] = {
    // Rims
    {"Speed", "d/2*n"},
    {"Speed", "r*n/60"}, // of a worm gear
    {"Speed", "r*n*20/60"},
    {"Speed", "n/1turn*d*PI"},
    {"Speed", "PI*d*n*20/60/1turn"},
    {"Speed", "PI*d*f0"},
    {"Speed", "PI*d/1mm*(n/1rpm)/1000*1m_min"},
    {"Speed", "r*n*sin(beta)"},
    {"Speed", "s*n/PI"},          // a piston's, on average
    {"Speed", "PI*s*n/(2*beta)"}, // the most that a cam gives
    {"Acceleration", "PI**2*s*n**2/(2*beta**2)"},
    {"Acceleration", "r*n**2"},
    {"Force", "m*(PI*d*n/1turn)**2/r"},
    {"Force", "2*P/(d*n*eta)"},
    {"Force", "P/(PI*d*n/1turn)"},
    {"Pressure", "rho*r**2*n**2"},
    // Rotors
    {"Energy", "60*J*n**2/2"},
    {"Energy", "PI/32*d**4*L*rho*n**2/2"},
    {"InertiaMoment", "2*P*t/(n**2 - omega**2)"},
    {"Moment", "J*n*omega"},
    {"Moment", "J*n/t"},
    {"Time", "J*n/M"},
    // Bearings and shafts, whose areas have a PI
    {"Moment", "2*PI*0.03Pa*1s*n*r**3*L/gap"},
    {"Force", "0.03Pa*1s*PI*d*L*n*r/gap"},
    {"Power", "0.1*p*PI*d*L*r*n"},
    {"Pressure", "16*P/(PI*d**3*n)"},
    {"Pressure", "P/(n*r*PI*d*b)"},
    {"Energy", "0.2Nm*1s/1rad*PI*n*beta**2/1rad"},
    // Powers
    {"Power", "F*r*n"},
    {"Power", "F*r*n/1000"}, // may be a lead
    {"Power", "M*n/60"},
    {"Power", "20MPa*W*n"}, // with a section modulus
    {"Power", "F*v/60"},
    {"Power", "M*2*PI*f0"},
    {"Moment", "P/n*i*eta"},
    {"Moment", "P/1kW*9550/(n/1rpm)*1Nm"},
    {"Moment", "F*L/1000"},
    {"Moment", "V*p/(2*PI)"},
    // Gears
    {"AngularSpeed", "n*20/60"},
    {"AngularSpeed", "60*n/z"},
    {"AngularSpeed", "n/60 + omega"},
    {"AngularSpeed", "round(n/60, \"rad_s\", 1)"},
    {"AngularSpeed", "2*v/d"},
    {"AngularSpeed", "P/M"},
    {"AngularSpeed", "2*PI*f0/3"},
    {"AngularSpeed", "v/(PI*d)*1turn"},
    {"AngularSpeed", "sqrt(k/m)"},
    {"AngularSpeed", "PI/L*sqrt(F/(m/L))"},
    {"AngularSpeed", "n/9.55"},
    // Turns
    {"Time", "2*PI/n"},
    {"Time", "4/(0.7*omega)"},
    {"Time", "beta/n"},
    {"Time", "L/(f*n/1turn)"},
    {"Time", "10**6/(n/1turn)*(C/R)**3"},
    {"Frequency", "z*n/(2*PI)"},
    {"Frequency", "omega*0.05"}, // of a damper
    {"Frequency", "r*n/gap"},    // of a shear
    {"Angle", "n*t"},
    {"Real", "n*60s/1turn"},
    // Pumps and cutters
    {"VolumeFlow", "V*n/1turn"},
    {"VolumeFlow", "PI/4*d**2*r*n"}, // of a hose pump
    {"VolumeFlow", "PI*d*b*v"},
    {"Volume", "2*PI*Q/n"},
    {"Speed", "f*z*n/1turn"},
    {"Speed", "f*omega"}, // of a point that a turning mirror throws
    {"Speed", "Lead*n/(2*PI)"},
    {"Time", "PI*d*L/(v*f)"},
    // Limits and counts
    {"Length", "L/1000"},
    {"Length", "L*5/1000"},
    {"Length", "12*L*40K/1K/10**6"},
    {"Area", "L*b*2/1000"},
    {"Mass", "1000*rho*A*L"},
    {"Mass", "60*rho*A*L"},
    {"Frequency", "1000*v/(PI*d)"}, // of an encoder
    {"Pressure", "F/A*5/1000"},
    {"Pressure", "rho*9.81m_s2*L*slope/1000"},
    {"Power", "m*9.81m_s2*slope/1000*v"},
    {"Power", "slope*F*v/1000"},
    {"Area", "PI*d*L*slope/1000"},
    {"Power", "P*b/L/1000"},
    {"Force", "k*s*z/10**6"},
};

class NumericEquation : public testing::Test, protected TestFolder
{
  protected:
    NumericEquation()
    {
        for (const char* parameter : parameters) session.Run(std::string("parameter ") + parameter);
    }
    // What a parameter of that type shows. The formula's complaints stay.
    double Compute(const std::string& type, const std::string& text)
    {
        session.Run("parameter Result: " + type);
        session.Run("formula Result = " + text);
        complaints = session.Complaints();
        const std::string shown = session.Run("print Result");
        session.Run("delete Formula.1");
        session.Run("delete Result");
        return std::atof(shown.c_str() + shown.find("= ") + 2);
    }

    const Engine engine;
    DirectSession session{Path("drive.qar")};
    std::string complaints;
};
} // namespace

TEST_F(NumericEquation, IsToldWithoutItsFactors)
{
    for (const auto& [type, wrong, value] : equations) {
        Compute(type, wrong);
        const std::string right = WithAdvice(wrong, complaints);
        EXPECT_NE(right, wrong) << complaints;
        EXPECT_NEAR(Compute(type, right), value, 1e-8 * value) << wrong << "\n  " << right;
        EXPECT_EQ(complaints, "") << right;
    }
}

TEST_F(NumericEquation, IsNotSeenInWhatIsRight)
{
    for (const auto& [type, text] : rightEquations) {
        Compute(type, text);
        EXPECT_EQ(complaints, "") << text;
    }
}

TEST_F(NumericEquation, IsToldInAnyText)
{
    for (const char* command : {"rule if t > 60/n { v = PI*d*n/1000 }", "check 5m_s > PI*d*n/60 and z*n/60 < f0",
                                "action Turn(by : #In AngularSpeed) = v = PI*d*by/1000 t = 60/by"}) {
        session.Run(command);
        const std::string message = session.Complaints();
        EXPECT_EQ(std::ranges::count(message, '\n'), 2) << command << "\n  " << message;
    }
}
