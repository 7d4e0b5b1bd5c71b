#include "Session.h"

#include <gtest/gtest.h>

#include <string>

// Each value is written in one way and read in the other one.
TEST(AttributeCommands, AssignmentsAndMethodsWriteAndReadTheSame)
{
    const struct {
        std::string object, attribute, type, first, second;
    } rows[] = {
        {"Check.1", "Severity", "Integer", "3", "2"},
        {"Check.1", "Warning", "String", "low", "high"},
        {"Check.1", "Activity", "Boolean", "false", "true"},
        {"Check.1", "UserInfoComment", "String", "checked", "twice"},
        {"Formula.1", "Constant", "Boolean", "true", "false"},
        {"Rule.1", "Hidden", "Boolean", "true", "false"},
        {"`Design table.1`", "ConfigurationRow", "Integer", "2", "1"},
    };
    std::string session = R"~(parameter x = 1.0
parameter y: Real
parameter z: Real
formula y = 2*x
rule z = x
check x > 0
$ printf 'x\n1\n2\n' >sizes.txt
table sizes.txt
parameter IntegerValue: Integer
parameter StringValue: String
parameter BooleanValue: Boolean
)~";
    for (const auto& [object, attribute, type, first, second] : rows) {
        const std::string value = type + "Value", quote = type == "String" ? "\"" : "";
        const auto run = [&](const std::string& text, const std::string& expected) {
            session += "action Act() = " + text + "\nrun Act()\nprint " + value + "\n  " + value + " = " + expected +
                       "\ndelete Act\n";
        };
        run(object + "." + attribute + " = " + quote + first + quote + " " + value + " = " + object + ".GetAttribute" +
                type + "(\"" + attribute + "\")",
            first);
        run(object + ".SetAttribute" + type + "(\"" + attribute + "\", " + quote + second + quote + ") " + value +
                " = " + object + "." + attribute,
            second);
    }
    CheckSession(session.c_str());
}

// The units of a text may be checked after its first run.
TEST(AttributeCommands, UnitsCountFromTheFirstRunOn)
{
    CheckSession(R"~(parameter L = 20mm
parameter W = 5mm
rule L.SuperiorRange = List(3kg).GetItem(1)
  ! Line 1: The rule "Rule.1" failed. The units don't fit: Mass and Length.
rule let p (ValuePointer) set p = L p.SetValue(2*3kg)
  ! Line 1: The rule "Rule.2" failed. The units don't fit: Mass and Length.
rule Rule.1.SetAttributeDimension("Wide", 3kg, "Length")
  ! Line 1: The rule "Rule.3" failed. The units don't fit: Mass and Length.
formula W = L*L + List(3mm).GetItem(1)
  ! Line 1: The formula "Formula.1" failed. The units can't be combined: Area + Length.
print
  L = 20mm
  W = <unset>
)~");
}
