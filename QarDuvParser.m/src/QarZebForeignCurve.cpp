/*
 * Replaces a call that interpolates between points by statements with a loop before it and the
 * first item of a list in its place. The loop is a pattern whose $ words are filled in with free
 * names and the arguments. It is empty unless there are three arguments with fitting units.
 */
#include "QarZebForeignCurve.h"

#include "QarIZebMagnitude.h"
#include "QarZebListText.h"
#include "QarZebPartOfText.h"

using Text = QarUnicodeString;

QarZebWayOut QarZebInsteadOfCurve(QarZebMajordome& names, const QarZebStatementAround& statement,
                                  const std::vector<Text>& arguments)
{
    if (!statement || arguments.size() != 3) return {};
    const QarZebListText points[] = {{names, arguments[1]}, {names, arguments[2]}};
    const QarIZebMagnitude_var measured = QarZebPartOfText(names, arguments[0]).type, across = points[0].Type(),
                               up = points[1].Type();
    const bool haveUnits = points[0].Type() && points[1].Type() && measured == across && (up || !measured);
    if (!haveUnits) return {}; // nobody would notice it
    // For interp(4, [0, 10], [0, 50]), the list starts with 0, then gets 0 + 50*(4 - 0)/10 = 20.
    // For 12, min() stops at 10, which gives 50.
    Text loop =
             "let $v (List) $v.Append($ys[1]) let $i = 2 for $i while $i <= $xs.Size() { if $x > $xs[$i - 1] { $v[1] = "
             "$ys[$i - 1] + ($ys[$i] - $ys[$i - 1])*(min($x, $xs[$i]) - $xs[$i - 1])/($xs[$i] - $xs[$i - 1]) } }",
         declarations;
    const Text values = statement.FreeName("values");
    for (const int axis : {0, 1}) {
        const Text own = points[axis].Own(), local = statement.FreeName(axis ? "ys" : "xs");
        const bool isName = QarZebWords(own).End() == QarZebWords::First + 1;
        if (!isName) declarations += "let " + local + " (List) " + local + " = " + own + " ";
        loop.ReplaceAll(axis ? "$ys" : "$xs", isName ? own : local);
    }
    loop.ReplaceAll("$v", values);
    loop.ReplaceAll("$i", statement.FreeName("i"));
    // Comes after $xs, which begins with $x, too.
    loop.ReplaceAll("$x", arguments[0]);
    return statement.Instead(declarations + loop, values + "[1]");
}
