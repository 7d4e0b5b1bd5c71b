/*
 * Types list and text expressions from other languages, follows the advice in the complaint once
 * and compares the printed result with the value those languages give. FollowOnce does the work
 * for both tables: it runs the text, takes commands or a corrected text from the message, runs
 * them and prints the parameter or check. The first table ends in formulas and checks, the last in
 * rules with loops. Each row deletes the relation it made, so the next one finds its parameter
 * free and the numbering back at 1.
 */
#include "DirectSession.h"
#include "TestFolder.h"
#include "WithAdvice.h"

#include <gtest/gtest.h>
#include <string>

// Lists and texts as spreadsheets, Python and JavaScript handle them. The values are theirs.

namespace
{
class ListAdvice : public testing::Test
{
  protected:
    ListAdvice()
    {
        // Each command must pass without a complaint, so a broken set-up shows here and not as odd
        // advice later. Sizes rises from item to item, which the lookups by nearest value need;
        // Walls doesn't, so that sorting and filtering have something to do.
        for (const char* command : {"parameter Need = 13.2mm",
                                    "parameter n = 42",
                                    "parameter Inches = 1.25",
                                    "parameter Thread = M8",
                                    "parameter PartNo = PL-20-0417",
                                    "parameter G: Length",
                                    "parameter A: Area",
                                    "parameter M: Mass",
                                    "parameter N: Integer",
                                    "parameter R: Real",
                                    "parameter T: String",
                                    "parameter L: List",
                                    "parameter Sizes: List",
                                    "set Sizes = List(10mm, 12mm, 16mm, 20mm)",
                                    "parameter Walls: List",
                                    "set Walls = List(2mm, 3mm, 4mm, 5mm, 3.5mm)",
                                    "parameter Threads: List",
                                    "set Threads = List(\"M6\", \"M8\", \"M10\")",
                                    "parameter Drills: List",
                                    "set Drills = List(5mm, 6.8mm, 8.5mm)",
                                    "parameter Counts: List",
                                    "set Counts = List(4, 2, 8)",
                                    "parameter Masses: List",
                                    "set Masses = List(0.12kg, 1.5kg, 0.03kg)"}) {
            session_.Run(command);
            EXPECT_EQ(session_.Complaints(), "") << command;
        }
    }

    // Follows the only advice that the text leads to, and tells what the first name of `shown` is then.
    std::string FollowOnce(const std::string& wrong, const std::string& shown)
    {
        session_.Run(wrong);
        const std::string message = session_.Complaints();
        // A message may hold whole commands, such as a rule in place of a formula. Only if it
        // holds none is the typed text itself corrected.
        std::vector<std::string> right = CommandsIn(message);
        if (right.empty()) right.push_back(WithAdvice(wrong, message));
        // The same text again would mean that nothing was advised.
        EXPECT_NE(right[0], wrong) << message;
        // The advised commands run in the order given, and none may bring a complaint; a second
        // round of advice counts as a failure.
        for (const std::string& command : right) {
            session_.Run(command);
            EXPECT_EQ(session_.Complaints(), "") << wrong << "\n" << command;
        }
        // Takes the name from the expected answer: "G = 6.8mm" gives "G", and so does a bare "G =
        // ".
        return session_.Run("print " + shown.substr(0, shown.find(" = ")));
    }

    // The session is declared last because it opens a file in the folder; it is also the first to
    // be destroyed.
    const Engine engine_;
    const TestFolder folder_;
    DirectSession session_{folder_.Path("box.qar")};
};
} // namespace

TEST_F(ListAdvice, GivesInOneStepWhatWasMeant)
{
    // Places count as in the language of the text. MATCH finds Need, 13.2mm, behind 12mm at place
    // 2, while indexOf gives 1 for M8, the second thread. Numbers without a unit are meant in mm,
    // so ">3" finds 4mm, 5mm and 3.5mm. For PL-20-0417, [-7:-5] is "20", [1:-7] is "L-" and [0] is
    // "P", together 20L-P.
    const struct {
        std::string wrong, shown;
    } cases[] = {
        // Spreadsheets
        {"formula G = INDEX(Drills;MATCH(Thread;Threads;0))", "G = 6.8mm"},
        {"formula G = XLOOKUP(Thread,Threads,Drills)", "G = 6.8mm"},
        {"formula N = MATCH(Need;Sizes)", "N = 2"},
        {"formula G = LOOKUP(Need;Sizes;Walls)", "G = 3mm"},
        {"formula N = COUNTIF(Walls;\">3\")", "N = 3"},
        {"formula N = COUNTIF(Walls;\">3,5mm\")+COUNTIF(Walls;3mm)", "N = 3"},
        {"formula N = COUNTIF(Sizes;\">\"&Need)", "N = 2"},
        {"formula N = COUNTIF(Threads;\"M8\")", "N = 1"},
        {"formula G = SUMIF(Walls;\">=3.5mm\")", "G = 12.5mm"},
        {"formula G = AVERAGEIF(Walls;\">=3.5mm\")", "G = 4.16666667mm"},
        {"formula G = MINIFS(Walls;Walls;\">3mm\")", "G = 3.5mm"},
        {"formula G = LARGE(Walls;2)-SMALL(Walls;2)", "G = 1mm"},
        {"formula G = SQRT(SUMSQ(Walls))", "G = 8.1394103mm"},
        {"formula G = MAX(Walls;2,5mm)+MIN(Walls;1.5mm)", "G = 6.5mm"},
        {"formula G = MAX(Walls)+min(Walls, Sizes)", "G = 7mm"},
        {"formula G = SUM(Walls;5mm)", "G = 22.5mm"},
        {"formula T = \"PL-\" & TEXT(n;\"0000\")", "T = PL-0042"},
        {"formula T = TEXT(n*1000;\"0000\")&TEXT(7/2;\"00\")", "T = 4200004"},
        {"formula G = CONVERT(Inches,\"in\",\"mm\")", "G = 31.75mm"},
        {"formula R = CONVERT(Need;\"mm\";\"cm\")*2", "R = 2.64"},
        // Python
        {"formula G = min(s for s in Sizes if s >= Need)", "G = 16mm"},
        {"formula G = next(s for s in Sizes if s > Need + 3mm)", "G = 20mm"},
        {"formula G = [s for s in Sizes if s >= Need][0]", "G = 16mm"},
        {"formula G = sum(w for w in Walls if w > 3mm and w != 4mm)", "G = 8.5mm"},
        {"formula G = max([w for w in Walls if w < 4mm])", "G = 3.5mm"},
        {"formula A = sum(w**2 for w in Walls)", "A = 6.625e-05m2"},
        {"formula N = sum(1 for w in Walls if w > 3) + len([w for w in Walls])", "N = 8"},
        {"formula L = [2*s for s in Sizes if s < Need]", "L = List(20mm, 24mm)"},
        {"check all(w >= 3mm for w in Walls)", "Check.1 = false"},
        {"check any(len(t) == 3 for t in Threads)", "Check.1 = true"},
        {"check Thread in [\"M6\", \"M8\"]", "Check.1 = true"},
        {"check Thread not in Threads or 3.5 in Walls", "Check.1 = true"},
        {"check \"-21-\" in PartNo", "Check.1 = false"},
        {"check Thread in (Threads)", "Check.1 = true"},
        {"check Thread not in (Drills + Threads)", "Check.1 = false"},
        {"formula N = (2, 8, 42).IndexOf(n, 1)", "N = 3"},
        {"formula T = PartNo[-4:]", "T = 0417"},
        {"formula T = PartNo[:2] + PartNo[3:5] + PartNo[6:] + PartNo[-1]", "T = PL2004177"},
        {"formula T = PartNo[-7:-5] + PartNo[1:-7] + PartNo[0]", "T = 20L-P"},
        {"formula T = f\"M{n}x{n + 1}, {PartNo}\"", "T = M42x43, PL-20-0417"},
        {"formula T = f'{n:04d}'", "T = 0042"},
        {"formula T = \"{}-{:03d}\".format(Thread, n)", "T = M8-042"},
        {"formula G = Drills[Threads.index(Thread)] + statistics.mean(Walls)", "G = 10.3mm"},
        // JavaScript
        {"check [\"S235\", \"M8\"].includes(Thread)", "Check.1 = true"},
        {"check Walls.every(w => w > 1mm) && Walls.some(w => w > 9mm)", "Check.1 = false"},
        {"formula N = Walls.filter(w => w > 3mm).length", "N = 3"},
        {"formula N = Threads.indexOf(Thread)", "N = 1"},
        {"formula T = `M${n}`", "T = M42"},
    };
    for (const auto& [wrong, shown] : cases) {
        EXPECT_EQ(FollowOnce(wrong, shown), shown + "\n") << wrong;
        // The command decides which kind of relation was made and has to go.
        session_.Run(wrong.starts_with("check") ? "delete Check.1" : "delete Formula.1");
    }
}

// List(Counts + Walls) would hold one item, the other list.
TEST_F(ListAdvice, MakesNoListOfACalculatedOne)
{
    session_.Run("formula N = (Counts + Walls).IndexOf(8, 1)");
    const std::string message = session_.Complaints();
    // There must be a complaint, only without a list in it. The row with (2, 8, 42).IndexOf
    // differs in that its brackets hold the items themselves.
    EXPECT_NE(message, "");
    EXPECT_EQ(message.find("List("), message.npos) << message;
}

TEST_F(ListAdvice, FollowsTheListAndWhatItIsComparedTo)
{
    EXPECT_EQ(FollowOnce("formula G = min(s for s in Sizes if s >= Need)", "G = "), "G = 16mm\n");
    // The advised formula has to stay tied to Need and Sizes instead of holding the value of the
    // moment: 16.5mm rules out 16mm and leads to 20mm. The new list falls from 25mm to 18mm, so
    // taking the first item that fits would give 25mm.
    session_.Run("set Need = 16.5mm");
    EXPECT_EQ(session_.Run("print G"), "G = 20mm\n");
    session_.Run("set Sizes = List(25mm, 18mm)");
    EXPECT_EQ(session_.Run("print G"), "G = 18mm\n");
}

// No method of a list gives these.
TEST_F(ListAdvice, TellsTheRuleThatLoops)
{
    // SUMPRODUCT adds 4*0.12 + 2*1.5 + 8*0.03 = 3.72. For np.interp, 42 lies 2/40 of the way from
    // 10mm to 30mm, which gives 11mm, and Need lies 1.2/4 of the way from 3mm to 4mm, which gives
    // 3.3mm. Beyond the ends the outer values hold: 1m gives 5mm, the wall that belongs to the
    // last size, although Walls has a fifth item.
    const struct {
        std::string wrong, shown;
    } cases[] = {
        {"formula M = SUMPRODUCT(Counts;Masses)", "M = 3.72kg"},
        {"formula M = SUMPRODUCT(Counts;Masses)*1.05 + 3kg", "M = 6.906kg"},
        {"set M = SUMPRODUCT(Counts;Masses)", "M = 3.72kg"},
        {"formula M = SUMIF(Threads;\"M8\";Masses)", "M = 1.5kg"},
        {"formula M = SUMIFS(Masses;Counts;\">2\";Masses;\"<0.1\")", "M = 0.03kg"},
        {"formula N = COUNTIF(Threads;Thread)", "N = 1"},
        {"formula M = sum(n*m for n, m in zip(Counts, Masses) if m < 1kg)", "M = 0.72kg"},
        {"formula G = sum(abs(s - Need) for s in Sizes)", "G = 14mm"},
        {"rule G = max(w + Need for w in Walls)", "G = 18.2mm"},
        {"rule if all(c*m < 1kg for c, m in zip(Counts, Masses)) { N = 1 } else { N = 2 }", "N = 2"},
        {"rule M = 0; for n, m in zip(Counts, Masses): M += n*m; N = n", "M = 3.72kg"},
        {"rule for c, m in zip(Counts, Masses): if c > 3 { M = m }", "M = 0.03kg"},
        {"rule if n > 3 { M = SUMPRODUCT(Counts;Masses) } else { M = SUMIF(Counts;4;Masses) }", "M = 3.72kg"},
        {"formula G = np.interp(n, [0, 40, 80], [0mm, 10mm, 30mm])", "G = 11mm"},
        {"rule G = np.interp(Need, Sizes, Walls)", "G = 3.3mm"},
        {"rule G = np.interp(1m, Sizes, Walls)", "G = 5mm"},
        {"rule G = np.interp(1mm, Sizes, Walls)", "G = 2mm"},
    };
    for (const auto& [wrong, shown] : cases) {
        EXPECT_EQ(FollowOnce(wrong, shown), shown + "\n") << wrong;
        // Formula and set commands end as a rule too, so it is a rule that has to go in each row.
        session_.Run("delete Rule.1");
    }
}
