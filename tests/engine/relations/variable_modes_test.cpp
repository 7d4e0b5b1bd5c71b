/*
 * Checks whether the parser marks each parameter of a rule as read, written or both. ModesIn()
 * parses a rule without running it, pairs the parameters it uses with the modes in the term's
 * signature, and returns them as text. The test compares that text with a table of rules, mostly
 * with branches and loops, where a value may be read on a path that hasn't written it.
 */
#include "ExpressionTree.h"
#include "QarZebMajordomeParm.h"

#include <gtest/gtest.h>

#include <string>

using namespace Tree;

namespace
{
// What a rule does with each parameter, in the order of its text.
std::string ModesIn(const char* rule)
{
    // Made anew for each call, so no rule sees modes or links left by another.
    const QarListValQarBaseUnknown_var parameters = {Values().CreateReal("a", 1), Values().CreateReal("b", 2),
                                                     Values().CreateReal("c", 3), Values().CreateList("L")};
    QarZebMajordomeParm majordome(&parameters, QarZeb::True, NULL_var);
    QarIZebTerm_var term;
    const std::unique_ptr<const QarZebParseError> error(QarZebTermFactory::myFactory_.ParseRule(majordome, rule, term));
    // A rule that doesn't parse returns its error text, which then shows up in the failed
    // comparison.
    if (error) return error->text.CastToCharPtr();
    const std::unique_ptr<const QarListValQarBaseUnknown_var> used(majordome.DeduceParms());
    std::string modes;
    for (int i = 1; i <= used->Size(); ++i) {
        // Indexed by the argument's mode, so the order of the words matters: 1 is in, 2 is out and
        // 3 is both.
        constexpr const char* words[] = {"", "in", "out", "inout"};
        // The prototype and the list of used parameters run in parallel, and both count from 1.
        const QarIZebArg_var argument = (*term->Signature()->Prototype())[i];
        modes += (i > 1 ? ", " : "") + std::string(words[argument->GetMode()]) + " " +
                 QarIZebParm_var((*used)[i])->Name().CastToCharPtr();
    }
    return modes;
}
} // namespace

TEST(VariableModes, WhatABranchWritesIsAnInputOfTheOtherOne)
{
    // A parameter is an input if some path reads it before writing it. In the fourth rule, b is
    // written when a > 0, but the other branch reads the value from before the rule, hence inout.
    // With b = 0 in front, every path writes b first and it is only an output. A list written in
    // just one branch and summed afterwards is inout, where a number in the same place is out;
    // once each branch assigns the list, it is out too. Variables declared with let don't appear.
    const struct {
        const char *rule, *modes;
    } cases[] = {
        {"b = a c = b", "out b, in a, out c"},
        {"c = b b = a", "out c, inout b, in a"},
        {"b = b + a", "inout b, in a"},
        {"if a > 0 { b = a } else { c = b }", "in a, inout b, out c"},
        {"if a > 0 { c = b } else { b = a }", "in a, out c, inout b"},
        {"if a > 0 { b = a } else if a > -1 { c = b }", "in a, inout b, out c"},
        {"if a > 0 { b = a } else if b > 1 { c = a }", "in a, inout b, out c"},
        {"if a > 0 { b = a } else if a > -1 { b = 0 c = b } else { c = b }", "in a, inout b, out c"},
        {"if a > 0 { if a > 1 { b = a } else { c = b } }", "in a, inout b, out c"},
        {"let i = 1 for i while i < 3 { if a > i { b = a } else { c = b } }", "in a, inout b, out c"},
        // Written on the way to where it is read.
        {"b = 0 if a > 0 { b = a } else { c = b }", "out b, in a, out c"},
        {"if a > 0 { b = a c = b } else { c = 2 b = c }", "in a, out b, out c"},
        {"if a > 0 { b = a if b > 1 { c = b } else { c = 2*b } }", "in a, out b, out c"},
        // Only the rule gives a number another value, but the items of a list change.
        {"if a > 0 { b = a } c = b", "in a, out b, out c"},
        {"if a > 0 { L = List(a) } c = L.Sum()", "in a, inout L, out c"},
        {"if a > 0 { L = List(a) } else if a > -1 { L = List(b) } c = L.Sum()", "in a, inout L, in b, out c"},
        {"if a > 0 { if a > 1 { L = List(a) } } else { L = List(b) } c = L.Sum()", "in a, inout L, in b, out c"},
        {"let i = 1 for i while i < a { L = List(a) } c = L.Sum()", "in a, inout L, out c"},
        {"let x (Real) for x inside List(a) { L = List(x) } c = L.Sum()", "in a, inout L, out c"},
        {"if a > 0 { L = List(a) } else { L = List(b) } c = L.Sum()", "in a, out L, in b, out c"},
        {"if a > 0 { L = List(a) } else if a > -1 { L = List(b) } else { L = List(1) } c = L.Sum()",
         "in a, out L, in b, out c"},
        {"if a > 0 { if a > 1 { L = List(a) } L = List(1) } else { L = List(b) } c = L.Sum()",
         "in a, out L, in b, out c"},
    };
    for (const auto& row : cases) EXPECT_EQ(ModesIn(row.rule), row.modes) << row.rule;
}
