/*
 * Plays in a shell what users do with a document, its sheets and its scripts, and checks which
 * files are read, written or left alone. CheckSession gets transcripts: lines with "$" go to the
 * shell, other unindented ones to the program, and indented ones are the expected answers, with
 * "!" before a complaint. Where two programs have to take turns, RunCommand runs a pipeline, and
 * its output is compared afterwards. A `cd` holds for the lines that follow, which then work on
 * the document in that folder.
 */
#include "Session.h"
#include "Shell.h"

#include <gtest/gtest.h>

// Documents and their files, as users copy, move and share them.

namespace
{
// Both kinds of sheets.
const std::string makeTables =
    R"~(mkdir tables; printf 'Width\n10mm\n' >tables/sizes.txt; /usr/bin/python3 -c 'import openpyxl; w = )~"
    R"~(openpyxl.Workbook(); w.active.append(["Width"]); w.active.append(["10mm"]); w.save("tables/sizes.xlsx")')~";

// A document that has one of them, in the folder "project".
const std::string makeProject = "$ mkdir project; mv box.qar project; cd project; " + makeTables + R"~(
parameter Width = 20mm
table tables/)~";
} // namespace

TEST(ProjectFolder, ACopyHasItsOwnSheets)
{
    for (const std::string file : {"sizes.txt", "sizes.xlsx"}) {
        // "before" is kept as it was, for comparison. After a row is appended in the copy, the
        // first diff must be silent, as the project's sheet is untouched, and the second must name
        // one file. Configuration 2 exists only because of that row.
        const std::string session = makeProject + file + R"~(
$ cp -r . ../before; cp -r . ../copy; cd ../copy
append Design table.1
set Design table.1\Configuration = 2
$ diff -qr ../before/tables ../project/tables; diff -qr ../before/tables tables | wc -l
  1
)~";
        CheckSession(session.c_str());
    }
}

TEST(ProjectFolder, ADocumentFindsItsSheetWhereverOneOfThemWent)
{
    for (const std::string file : {"sizes.txt", "sizes.xlsx"}) {
        // First the document leaves its sheet, then both move together, then the document is saved
        // to a third folder and the old one removed. The sheet begins with one row, so
        // configurations 2 and 3 can be set only if each `append` reached it. Width was 20mm, so
        // 10mm must come from the sheet.
        const std::string session = makeProject + file + R"~(
$ mkdir ../alone; mv box.qar ../alone; cd ../alone
set Design table.1\Configuration = 1
print
  Width = 10mm
$ cd ..; mkdir moved; mv project moved; mv alone moved; cd moved/alone
append Design table.1
set Design table.1\Configuration = 2
$ mkdir ../../third; qareval --document box.qar 'save ../../third/box.qar'; rm box.qar; cd ../../third
append Design table.1
set Design table.1\Configuration = 3
print
  Width = 10mm
)~";
        CheckSession(session.c_str());
    }
}

// Where the document is read without its sheet, and comes back from there, it knows both places still.
TEST(ProjectFolder, ASheetThatIsMissingElsewhereIsFoundAgain)
{
    // While the project is hidden, the document is read without its sheet, which gives one line of
    // complaint, and is saved as b.qar. Later that file serves in two folders: in the copy it has
    // to use the sheet beside it, in "else" the one of the project. Beginning with 2 lines each,
    // one `append` makes 3 in the copy and two make 4 in the project, 7 in total.
    CheckSession((makeProject + R"~(sizes.txt
$ mkdir ../else; mv box.qar ../else; cd ..; mv project hidden; qareval --document else/box.qar 'save else/b.qar' 2>&1 | wc -l
  1
$ mv hidden project; cp -r project copy; cp else/b.qar copy/box.qar; cp else/b.qar else/box.qar; cd copy
append Design table.1
$ cd ../else
append Design table.1
append Design table.1
$ wc -l ../*/tables/sizes.txt
   3 ../copy/tables/sizes.txt
   4 ../project/tables/sizes.txt
   7 total
)~")
                     .c_str());
}

TEST(ProjectFolder, WhatSomebodyElseSavedIsOnlyReplacedOnceTheUserKnows)
{
    // A second program that adds b and saves, while the first one still has the document open.
    const std::string other = "qareval --document box.qar 'parameter b = 2' save; ";
    // The `until` loops wait for a file to appear or for an answer in "told", so that the other
    // program acts after the first one has done its part. The third command is the refused save.
    // Saving under another name then leaves b in place; saving once more replaces it, and a
    // further save is silent. In the last row a new date alone or a deleted file is no reason to
    // refuse.
    const struct {
        std::string commands; // of a shell that writes the lines of a session
        const char *error, *document;
    } cases[] = {
        {"echo 'parameter a = 1'; echo save; until test -e box.qar; do sleep 0.01; done; " + other +
             "echo save; echo save other.qar",
         "3", "a = 1\nb = 2\n"},
        {"echo 'parameter a = 1'; echo save; until test -e box.qar; do sleep 0.01; done; " + other +
             "echo save; echo save; echo save",
         "3", "a = 1\n"},
        {"echo 'parameter a = 1'; echo print; until test -s told; do sleep 0.01; done; " + other +
             "echo save; echo save; echo save",
         "3", "a = 1\n"},
        // Nobody loses anything.
        {"echo 'parameter a = 1'; echo save; until test -e box.qar; do sleep 0.01; done; touch -d yesterday box.qar; "
         "echo save; echo print; until test -s told; do sleep 0.01; done; rm box.qar; echo save",
         nullptr, "a = 1\n"},
    };
    for (const auto& row : cases) {
        // The braces make one input of all the commands. The first program's answers go to "told",
        // so the output has only what the second reads from the saved document, while the errors
        // of both are collected.
        const Outcome outcome = RunCommand("{ " + row.commands +
                                           "; } | qareval --document box.qar >told; qareval --document box.qar print");
        const std::string error = "3: box.qar: Somebody else has changed the file since it was opened or last saved. "
                                  "Save once more to replace it, or save under another name.\n";
        // A null error means that nothing may be complained about.
        EXPECT_EQ(outcome.error, row.error ? error : "") << row.commands;
        EXPECT_EQ(outcome.output, row.document) << row.commands;
    }
}

TEST(ProjectFolder, AMissingSheetIsFollowedOnceItLiesBesideTheOpenDocument)
{
    for (const std::string file : {"sizes.txt", "sizes.xlsx"}) {
        const std::string use = "qareval --document box.qar ";
        // The sheet is away when the document is opened, and the wait for "told" makes sure of
        // that before the sheet is copied, now beside the document and no longer in tables/. The
        // first `print` gives the old 20mm, the second 10mm from the row that has been found.
        const Outcome outcome = RunCommand(
            makeTables + "; " + use + "'parameter Width = 20mm' 'table tables/" + file + "' save; mv tables gone; " +
            "{ echo print; until test -s told; do sleep 0.01; done; cp gone/" + file +
            " .; echo 'set Design table.1\\Configuration = 1'; echo 'synchronize Design table.1'; "
            "echo print; } | " +
            use + ">told 2>/dev/null; cat told");
        EXPECT_EQ(outcome.output, "Width = 20mm\nWidth = 10mm\n") << file;
    }
}

TEST(ProjectFolder, ADocumentOrRecordedScriptReplacesNoFileOfAnotherKind)
{
    // The refused commands must leave the files as they were, which the silent diff and the letter
    // show. An empty file has nothing to lose, so `save` may replace it, and the document is then
    // read from there.
    CheckSession((makeProject + R"~(sizes.txt
$ echo 'A letter' >letter; touch empty; cp -r tables before
save tables/sizes.txt
  ! tables/sizes.txt: There is a file of this name that is no document, such as a sheet. Save under another name.
save letter
  ! letter: There is a file of this name that is no document, such as a sheet. Save under another name.
record tables/sizes.txt
  ! "tables/sizes.txt" is no script; record in another file
save empty
$ diff -r tables before; cat letter; qareval --document empty print
  A letter
  Width = 20mm
)~")
                     .c_str());
}

TEST(ProjectFolder, APathThatABackslashLeadsAstraySaysSo)
{
    // To the shell a backslash is a plain character in a name, but the program takes it for a
    // separator. It asks for a new name only where a file or folder with the backslash really
    // exists; d\sizes.txt doesn't, so it is simply missing. out\box.qar does arrive in the folder
    // out. Inside 'a\b' a bare box.qar works, since the path as given has no backslash.
    CheckSession(R"~(parameter Width = 20mm
$ mkdir 'a\b' out; printf 'Width\n30\n' | tee 'a\b/sizes.txt' >'c\sizes.txt'
table a\b/sizes.txt
  ! "a\b/sizes.txt" can't be reached, since "\" separates folders like "/"; rename "a\b"
import c\sizes.txt
  ! "c\sizes.txt" can't be reached, since "\" separates folders like "/"; rename "c\sizes.txt"
run a\b/steps.vbs
  ! "a\b/steps.vbs" can't be reached, since "\" separates folders like "/"; rename "a\b"
record a\b/steps.vbs
  ! "a\b/steps.vbs" can't be reached, since "\" separates folders like "/"; rename "a\b"
save a\b/box.qar
  ! "a\b/box.qar" can't be reached, since "\" separates folders like "/"; rename "a\b"
table d\sizes.txt
  ! there is no file "d\sizes.txt"
record d\steps.vbs
  ! there is no folder for "d\steps.vbs"
record out
  ! "out" can't be written; record in another file
record out\steps.vbs
save out\box.qar
$ ls out; cd 'a\b'; cp ../box.qar .; qareval --document box.qar print save; cd ..; qareval --document 'a\b/box.qar' print 2>&1
  box.qar
  steps.vbs
  Width = 20mm
  qareval: "a\b/box.qar" can't be reached, since "\" separates folders like "/"; rename "a\b"
)~");
}

TEST(ProjectFolder, SaveAsMeansTheNameBehindIt)
{
    // Quotes are asked for only while no such file exists. Once "as new.qar" has been saved with
    // quotes, the same words without them mean that file, and no new.qar appears.
    CheckSession(R"~(save as new.qar
  ! write 'save new.qar'; a new file named "as new.qar" needs quotes
save to
  ! write 'save FILE'; a new file named "to" needs quotes
record to steps.vbs
  ! write 'record steps.vbs'; a new file named "to steps.vbs" needs quotes
$ ls
  box.qar
save "as new.qar"
save as new.qar
$ ls
  as new.qar
  box.qar
)~");
}

TEST(ProjectFolder, ARowThatFindsNoRoomIsToldWithTheReason)
{
    // The limit of 0 makes writing to files fail, and the parentheses confine it to this program.
    // Its output goes through a pipe, which the limit doesn't affect. The sheet must keep both its
    // lines and not be left cut off.
    CheckSession((makeProject + R"~(sizes.txt
$ (ulimit -f 0; qareval --document box.qar 'append Design table.1' 2>&1) | cat; cat tables/sizes.txt
  1: Design table.1: Row not added: The file of the sheet can't be written. Check that you have the right to, and that the disk isn't full.
  Width
  10mm
)~")
                     .c_str());
}

// Files of the same names lie where the program was started.
TEST(ProjectFolder, TextsAndScriptsMeanTheFilesOfTheirDocument)
{
    // `give` writes next.txt and name.vbs twice, with 30mm beside the document and 40mm where the
    // program is started, so 30mm in Width and Name shows which files were taken. In the last
    // command sed prints only paths that lead through /project/, so a file from the starting
    // folder would be missing there.
    CheckSession((makeProject + R"~(sizes.txt
set Design table.1\Configuration = 1
parameter Next = false
parameter Run = false
parameter Name = ""
rule if Next { let s (DTSheetType) s = `Design table.1`.Sheet s.FilePath = "next.txt" }
rule if Run { LaunchMacroFromFile("./name.vbs") }
$ give() { printf 'Width\n'$1'\n' >next.txt; printf 'Sub main\nQaros.CurrentDocument.Parameters.Item("Name").Value = "'$1'"\nEnd Sub\n' >name.vbs; }; give 30mm; cd ..; give 40mm; qareval --document project/box.qar allow 'set Next = true' 'set Run = true' print 2>/dev/null
  Width = 30mm
  Next = true
  Run = true
  Name = 30mm
$ printf 'Sub main\nSet d = Qaros.CurrentDocument\nd.Relations.Item(1).SheetFilePath = "next.txt"\nd.Relations.CreateDesignTable "More", "", False, "next.txt"\nEnd Sub\n' >files.vbs
$ qareval --document project/box.qar 'run files.vbs' relations 2>/dev/null | sed -n 's,: /.*/project/,: ,p'
  Design table.1: next.txt
  More: next.txt
)~")
                     .c_str());
}

TEST(ProjectFolder, ARecordedScriptBuildsACopyWithTheSheetsOfTheCopy)
{
    // The sheet begins with 2 lines, and recording adds a row, so project and copy start with 3.
    // In the copy the script and the `append` after it make 5, and running the script from outside
    // makes 6. "alone" has no sheet, so its two rows go to the project, which ends with 5. Nothing
    // is saved there, hence only steps.vbs is listed.
    CheckSession((makeProject + R"~(sizes.txt
$ rm box.qar
record steps.vbs
parameter Width = 20mm
table tables/sizes.txt
append Design table.1
$ cp -r . ../copy; mkdir ../alone; cp steps.vbs ../alone; cd ..
$ for folder in copy alone; do (cd $folder; qareval --document new.qar 'run steps.vbs' 'append Design table.1'); done
$ qareval --document copy/box.qar 'delete Design table.1' 'delete Width' 'run copy/steps.vbs'; wc -l */tables/sizes.txt; ls alone
   6 copy/tables/sizes.txt
   5 project/tables/sizes.txt
  11 total
  steps.vbs
)~")
                     .c_str());
}
