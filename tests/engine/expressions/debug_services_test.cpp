/*
 * Checks the static helpers behind the debug report: indentation, quoted source lines, the console
 * and the list of objects with error traces. The second half covers the cleaner that runs when a
 * behaviour fails. BehaviorDebugger fills the cleaner's lists with open steps, CleanVariables
 * marks and drops them, and TextOf reads what each step then says. All this state is static, so a
 * test has to leave it as it found it.
 */
#include "QarApplicationFrame.h"
#include "QarDlgEditor.h"
#include "QarIDebugEvaluation.h"
#include "QarJuxDebugBehaviorsReportCleaner.h"
#include "QarJuxDebugServices.h"
#include "QarZebDebugInfoExt.h"
#include "QarZebExecutionManager.h"
#include "QarZebParm.h"
#include "QarZebUsrFactory.h"
#include "StoredRelation.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <regex>

using Debug = QarJuxDebugServices;

// The first level opens without a tag, the next two with a blockquote each, and the margin has one
// letter for each blockquote: "aa" after three calls. The last CloseTab brings the shared depth
// back for other tests.
TEST(DebugServices, TheTwoOutermostLevelsAreNotIndented)
{
    EXPECT_EQ(Debug::OpenTab(), "");
    EXPECT_EQ(Debug::OpenTab(), "<blockquote>");
    EXPECT_EQ(Debug::OpenTab(), "<blockquote>");
    EXPECT_EQ(Debug::GetMargin(), "aa");
    EXPECT_EQ(Debug::CloseTab(), "</blockquote>");
    EXPECT_EQ(Debug::CloseTab(), "</blockquote>");
    EXPECT_EQ(Debug::GetMargin(), "");
    EXPECT_EQ(Debug::CloseTab(), "");
    EXPECT_EQ(Debug::OpenTab(), "") << "back at the start";
    Debug::CloseTab();
}

TEST(DebugServices, LinesOfAnExpression)
{
    QarISpecObject_var relation;
    const QarIZebExpression_var expression = MakeExpression(relation, "Rule", "a < b\n\nc && \"d'\"");
    const struct {
        int line;
        const char* text;
    } cases[] = {
        {0, ""},
        {1, "[line 1] :  a &lt; b<BR>"},
        {2, "[line 2] :  <BR>"}, // empty lines count
        {3, "[line 3] :  c &amp;&amp; &quot;d&#39;&quot;<BR>"},
        {4, "[line 4] :  <BR>"},
    };
    for (const auto& [line, text] : cases) EXPECT_EQ(Debug::GetExpressionLine(line, relation, expression), text);
    EXPECT_EQ(Debug::GetExpressionLine(1, NULL_var, expression), "");
    EXPECT_EQ(Debug::GetExpressionLine(1, relation, NULL_var), "");
}

TEST(DebugServices, TracesReachTheConsole)
{
    // Some frames in between are missing, and an older console lies below the newest.
    QarApplicationFrame frame;
    // The console is looked up by the names of its dialogs, from the desktop down. When two match,
    // the one created later gets the text.
    const auto desktop = QarMake<QarDialog>(nullptr, "Desktop", 0);
    const auto dialog = QarMake<QarDialog>(desktop, "QarKnowledgeDebugDialog", 0);
    const auto tab = QarMake<QarDialog>(dialog, "TabPageDebugConfiguration", 0);
    const auto older = QarMake<QarDlgEditor>(tab, "JuxDebugConsole", 0);
    const auto other = QarMake<QarDialog>(tab, "Other", 0);

    // Starts out non-null to show that a failed search resets the pointer.
    QarDlgEditor* found = older;
    EXPECT_EQ(Debug::GetDebugConsole(found), E_FAIL) << "no main window";
    EXPECT_FALSE(found);
    frame.SetMainWindow(QarMake<QarDialog>(desktop, "Main", 0));
    EXPECT_EQ(Debug::GetDebugConsole(found), S_OK);
    EXPECT_EQ(found, static_cast<QarDlgEditor*>(older));
    const auto console = QarMake<QarDlgEditor>(tab, "JuxDebugConsole", 0);

    Debug::PrintTraces("not activated");
    Debug::SetConsoleActivated(1);
    // The empty line is dropped, so two lines arrive, and the editor ends up scrolled to the
    // second.
    Debug::PrintTraces("first\n\nsecond\n");
    Debug::SetConsoleActivated(0);
    ASSERT_EQ(console->GetLineCount(), 2);
    EXPECT_EQ(console->GetLine(1), "first");
    EXPECT_EQ(console->GetLine(2), "second");
    EXPECT_EQ(console->GetFirstLine(), 2);
    EXPECT_EQ(older->GetLineCount(), 0);
}

// Ending the session empties the list, even though this test hasn't started one.
TEST(DebugServices, EachObjectWithErrorTracesIsListedOnce)
{
    const QarBaseUnknown_var object = QarMake<QarDialog>(nullptr, "", 0);
    Debug::AddErrorTracesObjects(object);
    Debug::AddErrorTracesObjects(object);
    EXPECT_EQ(Debug::GetErrorTracesObjects().Size(), 1);
    Debug::EndDebugSession();
    EXPECT_EQ(Debug::GetErrorTracesObjects().Size(), 0);
}

// Behaviours that fail

namespace
{
QarISpecObject_var MakeFeature(const char* lateType, const char* name) { return MakeStored(lateType, "Feature", name); }

QarISpecObject_var MakeLoop(int iteration, int count)
{
    const QarISpecObject_var loop = MakeFeature("LoopImplementation", "Loop");
    const auto add = [&](const char* name, int value) {
        AddChild(loop, "BehaviorParameters", QarIZebParmFactory_var(TestContainer())->CreateInteger(name, value));
    };
    add("Iteration", iteration);
    add("NumberOfIterations", count);
    return loop;
}

// Derives from the cleaner to reach its static members and leaves them as a behaviour does that
// stops halfway. The Open methods return the info of the step, so a test can read it after the
// step has been closed.
class BehaviorDebugger : public QarJuxDebugBehaviorsReportCleaner
{
  public:
    using Info = QarVar<QarZebDebugInfoExt>;

    static Info OpenBehavior(const QarISpecObject_var& behavior)
    {
        // Both lists grow together, so a behaviour and its step have the same position.
        _BehaviorsList.Append(behavior);
        const Info info = MakeInfo();
        _ExecutionStepsList.Append(Open(info));
        return info;
    }
    static Info OpenLoop()
    {
        const Info info = MakeInfo();
        _IterationWholeScope = Open(info);
        return info;
    }
    static Info OpenIteration()
    {
        const Info info = MakeInfo();
        _IterationStep = Open(info);
        return info;
    }
    static bool IsClean()
    {
        return !_BehaviorsList.Size() && !_ExecutionStepsList.Size() && !_IterationStep && !_IterationWholeScope;
    }

  private:
    static Info MakeInfo() { return QarMake<QarZebDebugInfoExt>("running", 0, QarZebExecutionManager::StepLevel1); }
    static QarZebExecutionStep* Open(const Info& info)
    {
        return QarZebExecutionManager::RegisterExecutionStep(NULL_var, info);
    }
};

// What the report says about the step.
std::string TextOf(const BehaviorDebugger::Info& info)
{
    QarUnicodeString trace;
    info->GetTrace(trace, QarIDebugEvaluation::StepOpened, NULL_var);
    const std::string text = trace.CastToCharPtr();
    // Cuts off what precedes the title and turns the opening div, whose identifier varies, into a
    // bar between title and text. If there is no title, substr throws and the test fails.
    const std::size_t start = text.find("<i class");
    return std::regex_replace(text.substr(start), std::regex("<div[^>]*>\n"), " | ");
}
} // namespace

// The child of the root is shown by its name alone and a line break, the other one by type and
// name. The iteration takes "2 / 5" from the parameters of the loop behaviour opened before it.
TEST(BehaviorReport, FailedStepsAreMarkedAndClosed)
{
    Debug::StartDebugSession();
    const QarISpecObject_var root = MakeFeature("BehaviorExtensions_Root", "Root");
    const auto main = BehaviorDebugger::OpenBehavior(AddChild(root, "behaviors", MakeFeature("Behavior", "Main")));
    const auto inner = BehaviorDebugger::OpenBehavior(MakeFeature("Behavior", "a<b"));
    const auto loopBehavior = BehaviorDebugger::OpenBehavior(MakeLoop(2, 5));
    const auto loop = BehaviorDebugger::OpenLoop(), iteration = BehaviorDebugger::OpenIteration();
    BehaviorDebugger::CleanVariables();
    EXPECT_TRUE(BehaviorDebugger::IsClean());

    const auto red = [](const std::string& title) {
        return "<i class=\"DebugInfo\"><font color=RED>" + title + "</font>";
    };
    EXPECT_EQ(TextOf(main), red("Main") + "<BR></i> | The behaviour failed.");
    EXPECT_EQ(TextOf(inner), red("Behavior a&lt;b") + "</i> | The behaviour failed.");
    EXPECT_EQ(TextOf(loop), red("Iteration ") + "</i> | An iteration failed.");
    EXPECT_EQ(TextOf(iteration), red("Iteration 2 / 5") + "</i> | ");
    Debug::EndDebugSession();
}

// The loop has the same parameters as above, but without OpenLoop the title of the iteration
// leaves the numbers out.
TEST(BehaviorReport, AnIterationAloneHasNoNumbers)
{
    Debug::StartDebugSession();
    BehaviorDebugger::OpenBehavior(MakeLoop(2, 5));
    const auto iteration = BehaviorDebugger::OpenIteration();
    BehaviorDebugger::CleanVariables();
    EXPECT_EQ(TextOf(iteration), "<i class=\"DebugInfo\"><font color=RED>Iteration </font></i> | ");
    Debug::EndDebugSession();
}

// The session ends first here, so the lists still hold its steps when the cleaner comes to empty
// them.
TEST(BehaviorReport, StepsMayBeGoneWithTheirSession)
{
    Debug::StartDebugSession();
    BehaviorDebugger::OpenBehavior(MakeFeature("Behavior", "Main"));
    BehaviorDebugger::OpenIteration();
    Debug::EndDebugSession();
    BehaviorDebugger::CleanVariables();
    EXPECT_TRUE(BehaviorDebugger::IsClean());
}
