#include "DirectSession.h"
#include "DocumentNames.h"
#include "QarDocument.h"
#include "QarSpecObject.h"
#include "QarZebFoundObjects.h"
#include "Session.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <string>

// What reads a sheet waits for the next update.

TEST(OutOfDate, IsToldOnceAndWhenTheDocumentIsSavedOrOpened)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Rows = 0
parameter Twice = 0
$ printf 'Width (mm)\n10\n20\n' >sizes.txt
table sizes.txt
rule Rows = `Design table.1`.Sheet.RowsNb
append Design table.1
  ! "Rows" is out of date; to compute it, write 'update'
formula Twice = 2*Rows
  ! "Twice" is out of date; to compute it, write 'update'
append Design table.1
check Twice < 7
  ! "Check.1" is out of date; to compute it, write 'update'
reopen
  7: "Rows" and 2 more are out of date; to compute them, write 'update'
  qareval: "Rows" and 2 more are out of date; to compute them, write 'update'
print
  Width = 10mm
  Rows = 3
  Twice = 6
  Check.1 = true
update
save
print
  Width = 10mm
  Rows = 5
  Twice = 10
  Check.1 = false
)~");
}

TEST(OutOfDate, IsWhatAnUndoneUpdateComputedAndWhatFilesStillHold)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Rows = 0
$ printf 'Width (mm)\n10\n20\n' >sizes.txt
table sizes.txt
rule Rows = `Design table.1`.Sheet.RowsNb
append Design table.1
  ! "Rows" is out of date; to compute it, write 'update'
update
undo
  ! "Rows" is out of date; to compute it, write 'update'
undo
  ! the row stays in the file of the sheet
save
  ! "Rows" is out of date; to compute it, write 'update'
update
print Rows
  Rows = 4
)~");
}

// An update doesn't help there.
TEST(OutOfDate, IsNothingThatIsSwitchedOffOrHasFailed)
{
    CheckSession(R"~(parameter Width = 10mm
parameter Rest = 0.0
parameter Twice = 0.0
$ printf 'Width (mm)\n10\n20\n' >sizes.txt
table sizes.txt
rule Rest = 1/(`Design table.1`.Sheet.RowsNb - 4)
formula Twice = 2*Rest
append Design table.1
  ! "Rest" and "Twice" are out of date; to compute them, write 'update'
update
  ! Line 1: The rule "Rule.1" failed. Division by zero.
save
reopen
delete Formula.1
append Design table.1
  ! "Rest" is out of date; to compute it, write 'update'
set Rule.1\Activity = false
save
set Rule.1\Activity = true
print Rest
  Rest = 1
)~");
}

// What a formula finds by itself is no input of it.
TEST(OutOfDate, IsWhatCountsFailedChecksUntilAnUpdateOrAnOpening)
{
    CheckSession(R"~(parameter a = 1mm
parameter b = 1mm
check a < 5mm
check b < 5mm
parameter Failed = 0
parameter Twice = 0
formula Failed = Check.1.Owner.Query("OrvelCheck", "x.Result == false").Size()
formula Twice = 2*Failed
set b = 2mm
set b = 10mm
  ! "Failed" and "Twice" are out of date; to compute them, write 'update'
update
print Twice
  Twice = 2
check a > 5mm
  ! "Failed" and "Twice" are out of date; to compute them, write 'update'
reopen
  14: "Failed" and "Twice" are out of date; to compute them, write 'update'
print Twice
  Twice = 4
delete Check.3
  ! "Failed" and "Twice" are out of date; to compute them, write 'update'
undo
print Twice
  Twice = 4
)~");
}

// What it finds may depend on its result.
TEST(OutOfDate, IsNoSearchThatAnUpdateHasMadeAgainUntilItFits)
{
    CheckSession(R"~(parameter a = 7.0
parameter Failed = 0.0
check a < 1
check a < 2
check Failed > 1
formula Failed = Relations.Query("OrvelCheck", "x.Result == false").Size()
set a = 0
  ! "Failed" and "Check.3" are out of date; to compute them, write 'update'
update
print
  a = 0
  Failed = 1
  Check.1 = true
  Check.2 = true
  Check.3 = false
modify Check.3 = Failed > 0
  ! "Failed" and "Check.3" are out of date; to compute them, write 'update'
update
  ! Formula.1 can't be brought up to date: relations change again and again what the others read. Switch one off, or change its text.
)~");
}

// Documents of former versions don't know what their relations have found, and may have missed what has changed.
TEST(OutOfDate, IsNoSearchOfAFormerVersionOnceTheDocumentIsOpened)
{
    const char* const relations[] = {
        R"(formula Found = Relations.Query("OrvelCheck", "x.Result == false").Size())",
        R"(formula Found = Relations.Query ("OrvelCheck", "x.Result == false").Size())",
        R"(formula Found = Checks.Filter("OrvelCheck", "x.Activity").Size())",
        R"(rule Found = 0 let c (OrvelCheck) for c inside Checks { if c.Activity { Found = Found + 1 } })",
        R"(rule if Relations.Find("OrvelCheck", "x.Result", true) == NULL { Found = 1 } else { Found = 0 })",
        R"(formula Found = Relations.Access("Check.1", "OrvelCheck").GetAttributeInteger("Severity"))",
    };
    const Engine engine;
    for (const std::string relation : relations) {
        SCOPED_TRACE(relation);
        const TestFolder folder;
        DirectSession session(folder.Path("old.qar"));
        for (const std::string& command :
             {std::string("parameter a = 10mm"), std::string("check a < 5mm"), std::string("parameter Checks: List"),
              std::string("set Checks = List(Check.1)"), std::string("parameter Found = 0"), relation})
            session.Run(command);
        const DocumentNames names(CurrentDocument().GetLiteralsRoot());
        const QarISpecObject_var made = names.Find(relation.starts_with("rule") ? "Rule.1" : "Formula.1");
        QarZebFoundObjects::Forget(*QarSpecObject::Of(made));
        QarIZebParm_var(names.Find("Found"))->Valuate(7);
        EXPECT_EQ(session.Run("print Found"), "Found = 7\n");
        session.Run("reopen");
        EXPECT_EQ(session.Run("print Found"), "Found = 1\n");
    }
}

// Another run of these does no harm.
TEST(OutOfDate, IsWhatRulesHaveFoundThatOnlyCompute)
{
    const char* const rules[] = {
        R"(Found = Relations.Query("OrvelCheck", "x.Result == false").Size())",
        R"(if Relations.Query("OrvelCheck", "x.Result == false").Size() > 0 { Found = 1 } else { Found = 0 })",
        R"(let c (OrvelCheck) c = Relations.Access("Check.1", "OrvelCheck") Found = 1 if c.Result { Found = 0 })",
        R"(Found = 0 let c (OrvelCheck) let all (List) all = Relations.Query("OrvelCheck", "") )"
        R"(for c inside all { if c.Result == false { Found = Found + 1 } })",
        R"(let bad (List) bad.Append(1) bad = bad + Relations.Query("OrvelCheck", "x.Result == false") )"
        R"(Found = bad.Size() - 1)",
    };
    for (const std::string rule : rules)
        CheckSession(("parameter a = 1mm\nparameter Found = 0\ncheck a < 5mm\ncheck a > 0mm\nrule " + rule + R"~(
set a = 10mm
  ! "Found" is out of date; to compute it, write 'update'
update
print Found
  Found = 1
set a = 2mm
  ! "Found" is out of date; to compute it, write 'update'
update
print Found
  Found = 0
)~")
                         .c_str());
}

// A rule may append to a list each time that it runs.
TEST(OutOfDate, IsNoRuleThatSearches)
{
    CheckSession(R"~(parameter a = 1mm
parameter b = 1mm
check a < 5mm
check b < 5mm
parameter Found: List
rule Found.Append(Check.1.Owner.Query("OrvelCheck", "x.Result == false").Size())
set b = 10mm
update
reopen
update
print Found
  Found = List(0)
)~");
}

TEST(OutOfDate, IsWhateverReadsObjectsThatItDoesNotName)
{
    const std::string start = R"~(parameter a = 1mm
parameter c = 0mm
formula c = 2*a
check a < 5mm
parameter x = 0.0
parameter y = 0.0
parameter Result = 0.0
)~";
    const struct {
        std::string reader, change, result, outdated = R"("Result" is out of date; to compute it)";
    } rows[] = {
        {R"(formula Result = Relations.Query("OrvelFormula", "x.Activity == false").Size())",
         R"(set Formula.1\Activity = false)", "1"},
        {R"(formula Result = Relations.Access("Check.1", "OrvelCheck").GetAttributeInteger("Severity"))",
         R"(set Check.1\Severity = Warning)", "3"},
        {R"(formula Result = Relations.Children.GetItem(2).GetAttributeInteger("Severity"))",
         R"(set Check.1\Severity = Warning)", "3"},
        {R"(formula Result = Formula.1.Owner.Find("OrvelCheck", "", true).GetAttributeString("Name").Length())",
         R"(rename Check.1 = Narrow)", "6"},
        {"law x, y = y = x + Relations.Query(\"OrvelCheck\", \"x.Result == false\").Size()\n"
         "formula Result = Law.1.Evaluate(4)",
         "set a = 10mm", "5", R"("y" and "Result" are out of date; to compute them)"},
    };
    for (const auto& [reader, change, result, outdated] : rows)
        CheckSession((start + reader + "\n" + change + "\n  ! " + outdated + ", write 'update'\n" +
                      "update\nprint Result\n  Result = " + result + "\n")
                         .c_str());
}
