/*
 * Tests the commands of a document session from their results, messages and exit status to the
 * files they leave. The plain tests run qareval in a shell, with commands as arguments or on
 * standard input. Those with MadeDocument build a document through the interfaces, save it and run
 * the commands on that file in this process, where Building decides how each feature's update
 * ends. Refused commands are told by number, and later ones still run.
 */
#include "DocumentSession.h"
#include "QarBehaviourFactory.h"
#include "QarDocumentServices.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarFiles.h"
#include "QarIBuild.h"
#include "QarIJuxInteractiveFunctionFactory.h"
#include "QarIMfSynchroFailureReportMng.h"
#include "QarIParmManipulator.h"
#include "QarIParmPublisher.h"
#include "QarISpecAttribute.h"
#include "QarIZebExpression.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelation.h"
#include "QarIZebRelationFactory.h"
#include "QarStartUps.h"
#include "QarZebEngine.h"
#include "QarZebValueServices.h"
#include "Session.h"
#include "Shell.h"

#include <cerrno>
#include <gtest/gtest.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace
{
// Does in an update what its name says.
class Building : public virtual QarIBuild
{
    QAR_CLASS(Building, QarBaseUnknown, QarIBuild)
  public:
    HRESULT Build() override
    {
        const QarISpecObject_var feature = this;
        // A result of 0 means that the name begins with "failing", so "failing too" fails as well.
        if (feature->GetName().SearchSubString("failing") == 0) return E_FAIL;
        if (feature->GetName() == "warning") {
            QarZebValueServices::AddDelayedMessage(NULL_var, "Check.1", "Too thin", "", "W", 1, "", 0, 0);
            return S_OK;
        }
        // As a relation, of which the part and the scope around hear the same.
        const QarErrorScope scope(QarErrorScope::HandOn);
        QarDuvEvaluationError error(nullptr, "Division by zero.\nThis is the cause.");
        error.SetRelation(NULL_var);
        error.Throw();
        const QarIMfSynchroFailureReportMng_var part = QarILinkableObject_var(feature)->GetDocument()->Root();
        // The same failure as above in another wording, with ": " instead of the line break. The
        // update is expected to recognise the two as one.
        part->ReportFailure("Division by zero.: This is the cause.", feature);
        return S_OK;
    }
};
// Makes Building answer for each "UdfFeature", so the tests choose a behaviour by the name they
// give the feature.
QAR_EXTENSION(Building, "UdfFeature");

// For documents with more than the commands can make. Runs in this process, which has the class above.
class MadeDocument : public testing::Test
{
  protected:
    static void SetUpTestSuite() { QarZebEngine::Init(NULL_var); }
    static void TearDownTestSuite() { QarZebEngine::End(); }

    // Can be called once per test, at its end, because it takes the document out of memory. The
    // commands then work on what the file has kept.
    Outcome SaveAndRun(const std::vector<std::string>& commands)
    {
        CommandLine line;
        // The process number keeps tests that run at the same time from using one file.
        line.file = (testing::TempDir() + "made" + std::to_string(getpid()) + ".qar").c_str();
        line.commands = commands;
        EXPECT_EQ(QarDocumentServices::SaveAs(document, line.file), S_OK);
        QarDocumentServices::Remove(document);
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        const int status = RunCommands(line) ? 0 : 1;
        QarDeleteFile(line.file);
        return {status, testing::internal::GetCapturedStdout(), testing::internal::GetCapturedStderr()};
    }

    // Made anew for each test, after the engine was started for the suite. The container is taken
    // from the document, so it must be declared after it.
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
};
} // namespace

TEST(DocumentCommands, CommandsChangeAndShowParameters)
{
    // "changes" shows what differs from the last "changes", or from the start. So a parameter that
    // goes from 1 to 2 and back isn't shown, nor is one that was only renamed. One that was
    // deleted is shown again after "undo" if a "changes" came in between.
    const struct {
        const char* commands;
        const char* output;
    } cases[] = {
        {"'parameter Width = 20mm' 'set Width = 30mm' changes undo print save", "Width = 30mm\nWidth = 20mm\n"},
        {"'parameter Load: Force' 'parameter b = true' print 'set Load = 3' 'set b=false' print",
         "Load = <unset>\nb = true\nLoad = 3N\nb = false\n"},
        {"'parameter ` a = b ` = 1' 'print ` a = b `' 'rename ` a = b ` = `c = d`' 'set `c = d` = 2' print",
         " a = b  = 1\nc = d = 2\n"},
        {"'parameter a = \" 1 \"' 'print a' 'set a =  2 ' 'print a' 'set a =' print", "a =  1 \na = 2\na = \n"},

        // What comes back has its old place.
        {"'parameter a=1' 'parameter b=2' 'delete a' print undo print redo 'parameter a=3' print",
         "b = 2\na = 1\nb = 2\nb = 2\na = 3\n"},
        {"'parameter a=1' 'rename a=b' 'set b=2' undo undo print redo redo print undo undo undo print redo print",
         "a = 1\nb = 2\na = 1\n"},
        // An update changes nothing here, so there is nothing of it to take back.
        {"'parameter a=1' 'parameter b:Length' undo update redo print update undo print",
         "a = 1\nb = <unset>\na = 1\n"},

        {"'parameter a=1' 'parameter b=2' changes changes 'set b=3' 'set a=4' changes", "a = 1\nb = 2\na = 4\nb = 3\n"},
        {"'parameter a=1' changes 'set a=2' 'set a=1' 'rename a=b' 'delete b' undo changes", "a = 1\n"},
        {"'parameter a=1' 'rename ?a=b' 'set ?b=2' print 'delete ?b' print", "b = 2\n"}, // as texts name them
        {"'parameter a=1' 'parameter b=2' 'delete a' 'delete b' undo changes", "b = 2\n"},
        {"'parameter a=1' changes 'set a=2' changes undo changes 'delete a' changes undo changes",
         "a = 1\na = 2\na = 1\na = 1\n"},
        {"'parameter a=1' save; qareval --document box.qar changes 'parameter b=2' 'set a=3' changes",
         "a = 3\nb = 2\n"},
    };
    for (const auto& row : cases) {
        // Each row needs a start without box.qar: the first one saves Width there, and the second
        // expects to see only its own parameters.
        const Outcome outcome = RunCommand(std::string("qareval --document box.qar ") + row.commands);
        EXPECT_EQ(outcome.output, row.output) << row.commands;
        EXPECT_EQ(outcome.error, "") << row.commands;
        EXPECT_EQ(outcome.status, 0) << row.commands;
    }
}

TEST(DocumentCommands, WhatIsRefusedChangesNothingAndTheNextCommandFollows)
{
    // No error means that the command is accepted silently. Each row is one line of input, and the
    // blank one counts too, so the row's place gives the number in front of its message.
    const struct {
        const char* command;
        const char* error;
    } cases[] = {
        {"undo", "there is nothing to undo"},
        {"parameter Width = 20mm", nullptr},
        {"redo", "there is nothing to redo"},
        {"parameter `Width` = 3", "there is a parameter \"Width\" already; write 'set Width = 3'"},
        {"parameter Height", "Height: a value or a type is missing, as in Width=20mm or Width:Length"},
        {"parameter p: ValuePointer", "a document keeps no parameters of type ValuePointer"},
        {"set Width = 3deg", "Width = 3deg: this is no value of type Length; 3deg has the type Angle"},
        {"set Width 3mm", "Width 3mm: \"=\" is missing"},
        {"set Widht = 3mm", "there is no parameter \"Widht\"; write: Width"},
        {"rename Width = Width", nullptr},
        {"rename Width = `", "Width = `: a back quote is missing"},
        {"delete", "write: delete NAME"},
        {"undo Width", "write: undo"},
        {" ", nullptr},
        {"prnt", "there is no command \"prnt\"; \"qareval --help\" lists them"},
        {"formula Height = 3mm", "there is no parameter \"Height\""},
        {"save folder/box.qar", "folder/box.qar: The file can't be written: No such file or directory."},
        {"print", nullptr},
        {"undo", nullptr},
        {"print", nullptr},
    };
    std::string input, errors;
    int line = 0;
    for (const auto& row : cases) {
        input += std::string(row.command) + "\n";
        ++line;
        if (row.error) errors += std::to_string(line) + ": " + row.error + "\n";
    }
    const Outcome outcome = RunCommand("cat >commands <<'END'\n" + input + "END\nqareval --document box.qar <commands");
    // Width is printed once only: the last "undo" takes back its creation, so the second "print"
    // finds nothing. Had a refused command, or the renaming to the same name, left a step behind,
    // "undo" would have met that instead.
    EXPECT_EQ(outcome.output, "Width = 20mm\n");
    EXPECT_EQ(outcome.error, errors);
    EXPECT_EQ(outcome.status, 1);
}

TEST(DocumentCommands, ARefusedUndoLeavesWhatAnUpdateDid)
{
    // b.qar is saved before the refused "undo" and c.qar after it. "cmp" is silent if they are
    // equal, and "updated" proves that the update did change something that a wrong "undo" could
    // have taken back.
    const Outcome outcome = RunCommand("qareval --document a.qar 'parameter a: Length' save;"
                                       "qareval --document a.qar update 'save b.qar' undo 'save c.qar';"
                                       "cmp b.qar c.qar; cmp -s a.qar b.qar || echo updated");
    EXPECT_EQ(outcome.output, "updated\n");
    EXPECT_EQ(outcome.error, "3: there is nothing to undo\n");
}

TEST(DocumentCommands, EachCommandIsDoneBeforeTheNextIsRead)
{
    // Other programs may leave a pipe or terminal so that reading doesn't wait.
    const std::string hasty = "python3 -c 'import os, sys; os.set_blocking(0, False); os.execvp(sys.argv[1], "
                              "sys.argv[1:])' ";
    for (const std::string& start : {std::string(), hasty}) {
        // The writer holds back the second half until "a" is in the output, for about 10 seconds
        // at most. If qareval read everything before answering, "seen" would stay empty and the
        // first of the three lines would be missing.
        const Outcome outcome = RunCommand("{ echo 'parameter a = 1'; echo print;"
                                           "  for i in $(seq 100); do grep -q a out && break; sleep 0.1; done;"
                                           "  cat out >seen; echo 'set a = 2'; echo print; } |" +
                                           start + "qareval --document box.qar >out; cat seen out");
        EXPECT_EQ(outcome.output, "a = 1\na = 1\na = 2\n") << start;
    }
}

TEST(DocumentCommands, ThatCantBeReadAreTold)
{
    // The connection breaks when the other side leaves without reading what it was sent.
    const std::string session = R"(python3 -c '
import socket, subprocess, sys
ours, theirs = socket.socketpair()
ours.send(b"parameter a = 1\nsave\nset a = 2\nsave")
theirs.send(b"unread")
ours.close()
sys.exit(subprocess.call(["qareval", "--document", "box.qar"], stdin=theirs))')";
    // Two commands and "set a = 2" end with a line break and are done. The last "save" has none,
    // so it may be only part of a line and isn't carried out: the file still says a = 1. The 1
    // before it is the exit status.
    const Outcome broken = RunCommand(session + "; echo $?; qareval --document box.qar print");
    EXPECT_EQ(broken.output, "1\na = 1\n");
    EXPECT_EQ(broken.error, "qareval: standard input can't be read: Connection reset by peer; command 3 was the last "
                            "one, and the changes aren't saved\n");

    const Outcome folder = RunCommand("qareval --document box.qar <.");
    EXPECT_EQ(folder.error, "qareval: standard input can't be read: Is a directory\n");
    EXPECT_EQ(folder.status, 1);
}

TEST(DocumentCommands, OnlySaveWritesAndTheFileItNamesIsTheDocumentsFromThenOn)
{
    // "save b.qar" also decides where the next plain "save" goes, so a.qar keeps 1 and b.qar gets
    // 2. The 3 is never saved.
    const Outcome outcome =
        RunCommand("qareval --document a.qar 'parameter a=1' save 'save b.qar' 'set a=2' save 'set a=3';"
                   "qareval --document a.qar print; qareval --document b.qar print");
    EXPECT_EQ(outcome.output, "a = 1\na = 2\n");
    EXPECT_EQ(outcome.error, "");
}

TEST(DocumentCommands, WhoTypesThemCanStillSaveWhenLeavingTooEarly)
{
    // \004 is Ctrl+D, which has this meaning only on a terminal, and "script" provides one. The
    // first two come while changes aren't saved and must not end the session, or the "save" behind
    // them would be lost and the file would not say 2.
    const Outcome outcome =
        RunCommand("printf 'parameter a = 1\\n\\004save\\nset a = 2\\n\\004save\\n\\004' |"
                   "script -qec 'qareval --document box.qar' /dev/null >/dev/null; qareval --document box.qar print");
    EXPECT_EQ(outcome.output, "a = 2\n");
}

TEST(DocumentCommands, SaveFollowsAlsoWhenNobodyReadsTheOutput)
{
    // The reader is gone at once, so "print" may meet a closed pipe. By default the signal for
    // that would end the program before "save".
    const Outcome outcome = RunCommand("qareval --document a.qar 'parameter a=1' print save | :;"
                                       "qareval --document a.qar print");
    EXPECT_EQ(outcome.output, "a = 1\n");
}

TEST(DocumentCommands, ASaveKeepsWhoMayUseTheFile)
{
    // A length of 0 only asks whether there is a list. A folder without one fails with another
    // error, and then the test goes on.
    if (getxattr(testing::TempDir().c_str(), "system.posix_acl_access", nullptr, 0) < 0 && errno == ENOTSUP)
        GTEST_SKIP() << "this file system has no access lists";
    // The owner and one colleague, not their group.
    CheckSession(R"(parameter a = 1
$ list=0200000001000600ffffffff02000600d204000004000000ffffffff10000600ffffffff20000000ffffffff
$ python3 -c 'import os, sys; os.setxattr("box.qar", "system.posix_acl_access", bytes.fromhex(sys.argv[1]))' $list
set a = 2
$ python3 -c 'import os, sys; print(os.getxattr("box.qar", "system.posix_acl_access").hex() == sys.argv[1])' $list
  True
print
  a = 2
)");
}

TEST(DocumentCommands, ALimitOfAFilesSizeIsAFullDisk)
{
    // Two blocks are at most 2048 bytes, whether the shell counts in 512 or in 1024, so 3000
    // letters can't fit. The system also sends a signal that ends a process by default; the
    // message can only come if that doesn't happen. Without b the document fits again.
    const std::string tooLong = "parameter b = \"" + std::string(3000, 'x') + "\"\n";
    const std::string session = "parameter a = 1\n$ ulimit -f 2\n" + tooLong + R"(save
  ! box.qar: The file can't be written: File too large.
delete b
set a = 2
reopen
print
  a = 2
)";
    CheckSession(session.c_str());
}

TEST(DocumentCommands, NoCommandRunsOnAFileThatCannotBeRead)
{
    // Status 1 stands for a file that can't be used, 2 for a wrong command line. The empty output
    // shows that "print" wasn't reached.
    const struct {
        const char* command;
        int status;
        const char* error;
    } cases[] = {
        {"mkdir box.qar; qareval --document box.qar 'parameter a=1' print save", 1,
         "qareval: box.qar: The file can't be read: Is a directory.\n"},
        {"echo text >box.qar; qareval --document box.qar 'parameter a=1' print save", 1,
         "qareval: box.qar: The file is no document.\n"},
        {"qareval --document", 2, "qareval: FILE is missing\nTry \"qareval --help\".\n"},
    };
    for (const auto& row : cases) {
        const Outcome outcome = RunCommand(row.command);
        EXPECT_EQ(outcome.output, "") << row.command;
        EXPECT_EQ(outcome.error, row.error) << row.command;
        EXPECT_EQ(outcome.status, row.status) << row.command;
    }
}

TEST_F(MadeDocument, KeepsValuesThatAreLimitedOrReadOnly)
{
    const QarIZebParmFactory_var factory = container;
    const QarIZebParm_var limited = factory->CreateInteger("limited", 1),
                          constant = factory->CreateInteger("constant", 1);
    limited->CreateManipulator()->SetRange(0, 1, 3, 1);
    constant->SetConst(QarZeb::True);
    for (const QarIZebParm_var& parameter : {limited, constant}) document->GetLiteralsRoot()->Append(parameter);

    // Both values are refused, so "undo" has no step to take back and the limits must have
    // survived the saving.
    const Outcome outcome = SaveAndRun({"set limited = 4", "set constant = 2", "undo", "print"});
    EXPECT_EQ(outcome.output, "limited = 1\nconstant = 1\n");
    EXPECT_EQ(outcome.error, "1: The parameter \"limited\" can't take the value 4; possible are 0 to 3.\n"
                             "2: \"constant\" is read-only\n"
                             "3: there is nothing to undo\n");
    EXPECT_EQ(outcome.status, 1);
}

// Whatever lies where no command puts it.
TEST_F(MadeDocument, ShowsAllThatCanRun)
{
    const QarIZebParm_var width = QarIZebParmFactory_var(container)->CreateInteger("Width", 1);
    document->GetLiteralsRoot()->Append(width);
    QarBehaviourFactory::MakeBehaviour("QarDropFeatureEvent", "x = 1", width);
    // The check lies in a second container and isn't put into any set here, so listing only the
    // sets of the first container would miss it.
    const QarIZebRelationFactory_var other = &document->AddContainer("OtherCont");
    other->CreateCheck("Far", "", "", nullptr, "1 > 2", document->Root(), QarZeb::True);
    const QarIZebExpression_var method =
        QarIJuxInteractiveFunctionFactory_var(container)->CreateInteractiveFunction("Halve");
    method->SetBody("(x:#In Length,y:#Out Length) : VoidType", "y = x/2");
    const Outcome outcome = SaveAndRun({"relations"});
    EXPECT_EQ(
        outcome.output,
        "Behaviour.1: QarDropFeatureEvent = x = 1\nHalve(x : #In Length, y : #Out Length): y = x/2\nFar: 1 > 2\n");
}

TEST_F(MadeDocument, ShowsAndChangesRelationsInAllItsSets)
{
    const QarIZebRelationFactory_var factory = container;
    const QarIParmPublisher_var set = factory->CreateRelationSet("Others");
    document->GetLiteralsRoot()->Append(set);
    set->Append(factory->CreateCheck("Hidden", "", "", nullptr, "1 > 2", document->Root(), QarZeb::True));
    const Outcome outcome =
        SaveAndRun({"relations", "modify Hidden = 3 > 2", "relations", "delete Hidden", "relations"});
    // The check is found by its name although it lies in the set "Others". The third "relations"
    // prints nothing, as the check is deleted by then.
    EXPECT_EQ(outcome.output, "Hidden: 1 > 2\nHidden: 3 > 2\n");
    EXPECT_EQ(outcome.error, "");
}

TEST_F(MadeDocument, AnUpdateTellsEachFailureOnce)
{
    QarISpecAttrAccess_var feature;
    for (const char* name : {"relation", "warning", "failing", "failing too", "reader"})
        feature = QarStartUps::Find("UdfFeature")->Instanciate(name, container);
    const QarISpecAttribute_var inputs = QarISpecObject_var(feature)->AddAttribute("inputs", TCReference, 0, 1);
    // After the loop "feature" is the last one made, "reader", which now depends on "failing".
    feature->SetSpecObject(inputs->GetKey(), document->Names().Find("failing").front());
    const Outcome outcome = SaveAndRun({"update"});
    // "relation" reports one failure in two ways, yet it is told once. "reader" isn't named, only
    // the input that failed. The delayed warning comes after the failures.
    EXPECT_EQ(outcome.error, "1: Division by zero. This is the cause.\n"
                             "1: failing could not be updated.\n"
                             "1: failing too could not be updated.\n"
                             "1: Check.1: Too thin\n");
    EXPECT_EQ(outcome.status, 1);
}

TEST_F(MadeDocument, AWarningIsNoError)
{
    QarStartUps::Find("UdfFeature")->Instanciate("warning", container);
    const Outcome outcome = SaveAndRun({"update"});
    EXPECT_EQ(outcome.error, "1: Check.1: Too thin\n");
    // The message goes to the error output like a failure, but the status stays 0.
    EXPECT_EQ(outcome.status, 0);
}
