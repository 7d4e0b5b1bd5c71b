#pragma once

#include "QarAutomationServer.h"
#include "any.h"

#include <functional>
#include <map>
#include <set>

// A program that is driven through automation: it writes down each call and gives what the test has prepared for it.
// A call is named by its object and member: "workbook 283".
class RecordedProgram
{
  public:
    // The object that the program's name makes.
    RecordedProgram(const char* name, const char* first);

    // The objects that calls give. "cell#" adds the arguments: "cell 2 3".
    std::map<std::string, std::string> objects;
    // What other calls give, and what was written there.
    std::map<std::string, any> values;
    std::set<std::string> failing;
    std::map<std::string, std::function<void()>> effects;

    // "workbook 277(false,-,-)", a line each, since the last look.
    std::string TakeCalls() { return std::exchange(calls_, {}); }

  private:
    class Object;

    std::string calls_;
    QarAutomationServer server_;
};
