#pragma once

#include "QarAutomationServer.h"
#include "any.h"

#include <map>
#include <set>

// A program that is driven through automation: it writes down each call and gives what the test has prepared for it.
// A call is named by its object and member: "workbook 283", "cell 2 3 138"; large numbers of members are hexadecimal.
class RecordedProgram
{
  public:
    // The object that the program's name makes.
    RecordedProgram(const char* name, const char* first);

    // The objects that calls give, by the kind of object and the member: "cells 170". "cell#" adds the arguments to the
    // kind: "cell 2 3".
    std::map<std::string, std::string> objects;
    // What other calls give, and what was written there.
    std::map<std::string, any> values;
    std::set<std::string> failing;

    // "workbook 277(false,-,-)", a line each, since the last look.
    std::string TakeCalls() { return std::exchange(calls_, {}); }

  private:
    class Object;

    std::string calls_;
    QarAutomationServer server_;
};
