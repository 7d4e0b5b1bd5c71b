/*
 * Checks the HTML report that a debug session writes while expressions are evaluated. Rule builds
 * a small relation with awkward names and evaluates it inside a registered execution step. Its
 * operator function Probe calls the global hook inTheMiddle, through which a test changes
 * settings, makes errors or starts another evaluation halfway. The fixture switches recording on,
 * starts a session and keeps its controller, whose trace the tests read and empty. Settings,
 * session and hook belong to the whole process, so the fixture puts them back after each test.
 */
#include "ExpressionTree.h"
#include "QarDuvEvaluationError.h"
#include "QarIAllowUserInfo.h"
#include "QarIDebugEvaluation.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxDebugServices.h"
#include "QarZebDebugInfoExt.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExecutionControllerTrace.h"
#include "QarZebExecutionManager.h"
#include "QarZebMethodDictionary.h"
#include "StoredRelation.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <functional>
#include <regex>
#include <set>
#include <stdexcept>

using Debug = QarJuxDebugServices;
using Manager = QarZebExecutionManager;
using Session = QarZebExecutionManagerInternal;

namespace
{
// The first tag of a report that isn't closed in its place, or "".
std::string FirstFault(const std::string& html)
{
    static const std::regex tag("<(/?)([A-Za-z]+)([^>]*)>");
    std::vector<std::string> open;
    for (std::sregex_iterator i(html.begin(), html.end(), tag), end; i != end; ++i) {
        const std::smatch& found = *i;
        const std::string name = found[2];
        if (found[1].length()) {
            // The stack holds the open tags, innermost last. After opening b and then i, closing b
            // first is a fault, and so is closing with nothing open.
            if (open.empty() || open.back() != name) return "</" + name + "> at " + std::to_string(found.position());
            open.pop_back();
        } else if (name != "BR" && name != "img") {
            open.push_back(name);
        }
    }
    return open.empty() ? "" : "<" + open.back() + "> stays open";
}

std::function<void()> inTheMiddle; // of the evaluation

// The hook runs before the result gets the first argument, so whatever it does falls between the
// opening and the closing of the report's blocks.
void Probe(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    if (inTheMiddle) inTheMiddle();
    result->Valuate(Tree::Number(arguments, 1));
}

// Building the error is enough to have it recorded. It isn't thrown, so the evaluation goes on.
void MakeError(const char* text)
{
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    const QarDuvEvaluationError error(&context, text);
}

// The whole of a relation whose names and texts could be taken for markup.
struct Rule {
    // Declared before expression, because members are initialised in this order and MakeExpression
    // fills the relation.
    QarISpecObject_var relation;
    QarIZebExpression_var expression =
        MakeExpression(relation, "Rule <i>1</i> & \"co\"", "\ni = 1\nx = a1 <b> 2  x = 2\nfor while i < 3 { x = i }");
    QarIZebFvar_var i = Tree::Local("i<", QarParmDictionary::IntegerType);
    QarIZebTerm_var tree;

    Rule()
    {
        using namespace Tree;
        QarIAllowUserInfo_var(relation)->SetComment("keeps </div>\n\tthe width");
        const QarIZebParm_var width = QarIZebParmFactory_var(TestContainer())->CreateReal("Width <m>", 0);
        QarIZebRelation_var(relation)->Add(width, QarIZebArg::In);

        const QarIZebFvar_var x = Local("x", QarParmDictionary::RealType);
        const QarIZebTerm_var probe = Call(Operator("<b>", &Probe), {Constant(1.0), Constant(2.0)}, 3);
        // The body only sets x, so the loop itself moves i on: starting from 1 it runs with 1 and
        // 2 and stops at 3, which makes two iterations.
        const QarIZebTerm_var loop = QarZebTermFactory::myFactory_.For(i, IsLess(i, Constant(3.0)), Assign(x, i, 4), 1);
        loop->SetLineno(4);
        const QarIZebTerm_var body =
            With(QarZebTermFactory::myFactory_.Bloc(), {Assign(x, probe, 3), Assign(x, Constant(2.0), 3), loop}, 1);
        tree = Nodes().CreateProcedure(Signatures().CreateFunction("Rule", QarParmDictionary::VoidType), body,
                                       QarZebContext::ProgramType);
    }

    // As relations do it.
    void Evaluate() const
    {
        // The destructor unregisters the step even when the hook throws out of Eval; otherwise it
        // would still be registered during later evaluations.
        struct Step {
            explicit Step(const QarBaseUnknown_var& source) : step(Manager::RegisterExecutionStep(NULL_var, source)) {}
            ~Step() { Manager::UnregisterExecutionStep(step); }
            QarZebExecutionStep* step;
        };
        const Step step(expression);
        // An earlier run leaves i at 3, with which the loop would end at once.
        i->Valuate(Tree::Values().Bind(1));
        tree->Eval(nullptr);
    }
    void Follow(int on) const { QarIDebugEvaluation_var(expression)->SetDebugEvaluationActivity(on); }
};

class DebugReport : public testing::Test
{
  protected:
    DebugReport()
    {
        Debug::SetRelationsRecorded(1);
        Debug::SetErrorsRecorded(1);
        Debug::SetErrorTracesActivity(1);
        Start();
    }
    ~DebugReport() override
    {
        inTheMiddle = nullptr;
        Debug::EndDebugSession();
        Session::SetLevelOfDetails(3);
        for (const auto set : {&Debug::SetRelationsRecorded, &Debug::SetErrorsRecorded, &Debug::SetErrorTracesActivity,
                               &Debug::SetAllTracesActivity})
            set(0);
    }

    // Called again within a test, because a hook may have ended the session. TakeReport reads from
    // the controller fetched here, even if a hook has started another session since.
    void Start()
    {
        Debug::StartDebugSession();
        const QarVar<QarZebExecutionController> started = Session::Controller();
        controller = QarCast<QarZebExecutionControllerTrace>(started);
    }
    std::string TakeReport() const
    {
        const std::string report = controller->GetTrace().CastToCharPtr();
        controller->RazTrace();
        return report;
    }
    // Of one evaluation.
    std::string ReportOf(int level) const
    {
        Session::SetLevelOfDetails(level);
        rule.Evaluate();
        return TakeReport();
    }

    Rule rule;
    QarVar<QarZebExecutionControllerTrace> controller;
};

int Count(const std::string& text, const std::string& part)
{
    int count = 0;
    for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
    return count;
}
} // namespace

// The 14 events run at 3 levels, with all traces off and on and the relation followed or not: 168
// evaluations. Whatever changes halfway, tags opened before it must still be closed.
TEST_F(DebugReport, ClosesWhatItOpens)
{
    const struct {
        const char* what;
        std::function<void()> run;
    } events[] = {
        {"nothing", [] {}},
        {"an error leaves", [] { throw std::runtime_error("left"); }},
        {"an error is recorded", [] { MakeError("1 </div> 2"); }},
        {"other details", [] { Session::SetLevelOfDetails(Session::LevelOfDetails() % 3 + 1); }},
        {"all traces off", [] { Debug::SetAllTracesActivity(0); }},
        {"all traces on", [] { Debug::SetAllTracesActivity(1); }},
        {"relations off", [] { Debug::SetRelationsRecorded(0); }},
        {"no longer followed", [this] { rule.Follow(0); }},
        {"followed from now on", [this] { rule.Follow(1); }},
        {"another margin", [] { Debug::SetMargin(5); }},
        {"another relation",
         [] {
             // The inner rule runs Probe too, and with the hook still set it would start another
             // rule without end.
             inTheMiddle = nullptr;
             const Rule inner;
             inner.Follow(1);
             inner.Evaluate();
         }},
        {"itself",
         [this] {
             inTheMiddle = nullptr;
             rule.Evaluate();
         }},
        {"the session ends", [] { Debug::EndDebugSession(); }},
        {"another session",
         [] {
             Debug::EndDebugSession();
             Debug::StartDebugSession();
         }},
    };
    for (const auto& event : events)
        for (const int level : {1, 2, 3})
            for (const int all : {0, 1})
                for (const int followed : {0, 1}) {
                    SCOPED_TRACE(testing::Message() << event.what << " at level " << level << ", all traces " << all
                                                    << ", followed " << followed);
                    Start();
                    Session::SetLevelOfDetails(level);
                    Debug::SetAllTracesActivity(all);
                    Debug::SetRelationsRecorded(1);
                    Debug::SetMargin(-1);
                    rule.Follow(followed);
                    // This is a copy, so an event that clears the hook leaves the table's function
                    // intact for the next round.
                    inTheMiddle = event.run;
                    try {
                        rule.Evaluate();
                    } catch (const std::runtime_error&) {
                    }
                    const std::string report = TakeReport();
                    EXPECT_EQ(FirstFault(report), "") << report;
                    // An empty report is accepted only if neither all traces nor this relation was
                    // switched on. An error may show up even then.
                    EXPECT_TRUE(!report.empty() || !(all || followed));
                }
}

TEST_F(DebugReport, ShowsMoreWithEachLevelOfDetail)
{
    rule.Follow(1);
    const std::string comment = ReportOf(1), lines = ReportOf(2), blocks = ReportOf(3);
    const std::string name = "Rule &lt;i&gt;1&lt;/i&gt; &amp; &quot;co&quot;</b>";
    for (const std::string& report : {comment, lines, blocks}) {
        // The capital E matters: the closing line has "evaluation" in lower case and can't satisfy
        // this search.
        EXPECT_NE(report.find("Evaluation of " + name), report.npos) << report;
        EXPECT_NE(report.find("End of the evaluation of " + name), report.npos);
    }
    EXPECT_NE(comment.find("keeps &lt;/div&gt;<BR>&nbsp;&nbsp;&nbsp;the width<BR>"), comment.npos) << comment;
    EXPECT_EQ(lines.find("the width"), lines.npos);

    EXPECT_EQ(Count(lines, "[line 3] :  x = `Width &lt;m&gt;` &lt;b&gt; 2  x = 2<BR>"), 1) << lines;
    EXPECT_EQ(Count(lines, "Instruction \"forwhile\""), 1);
    EXPECT_EQ(Count(lines, "Iteration "), 2);
    EXPECT_EQ(Count(blocks, "[line 3] :  x = `Width &lt;m&gt;` &lt;b&gt; 2  x = 2<BR>"), 3) << blocks;
    EXPECT_NE(blocks.find("Inputs of the expression"), blocks.npos);

    // Each block has an identifier of its own, on the whole page.
    const std::string page = lines + blocks;
    std::set<std::string> identifiers;
    static const std::regex block("<div id='([^']*)'");
    for (std::sregex_iterator i(page.begin(), page.end(), block), end; i != end; ++i) identifiers.insert((*i)[1]);
    // A repeated identifier makes the set smaller than the number of blocks. Joining two reports
    // also catches numbering that starts again with each.
    EXPECT_EQ(static_cast<int>(identifiers.size()), Count(page, "<div "));
}

// Lengths are given in metres and shown in millimetres, and the runs build on each other. The
// width 0.02 leaves the height at 0.04, so the next report first shows 40mm and then, for the
// width 0.03, 60mm.
TEST_F(DebugReport, ShowsWhatARelationReadsAndWrites)
{
    const QarIZebParmFactory_var parameters = TestContainer();
    const QarIZebParm_var width = parameters->CreateLength("Width", 0.01),
                          height = parameters->CreateLength("Full height", 0);
    QarListValQarBaseUnknown_var candidates{width, height};
    const QarIZebRelationFactory_var relations = TestContainer();
    const QarIZebRelation_var formula =
        relations->CreateFormula("F", "", "", height, &candidates, "Width*2", NULL_var, QarZeb::True);
    Debug::SetAllTracesActivity(1);
    const auto report = [&](int level, double value) {
        Session::SetLevelOfDetails(level);
        width->Valuate(value);
        formula->Evaluate();
        return TakeReport();
    };
    EXPECT_EQ(report(1, 0.02).find("Width"), std::string::npos);
    const std::string steps = report(2, 0.03);
    std::size_t at = 0;
    for (const char* part : {"Inputs", "\nWidth = 30mm", "Outputs", "\nFull height = 40mm", "Text",
                             "`Full height` = Width*2", "Outputs", "\nFull height = 60mm"}) {
        // Searching from the previous find makes the order count: the second "Outputs" has to come
        // after the formula's text.
        at = steps.find(part, at);
        ASSERT_NE(at, steps.npos) << part << " is missing in " << steps;
    }
    const std::string details = report(3, 0.04);
    EXPECT_NE(details.find("\nWidth = 40mm", details.find("Inputs of the expression")), details.npos) << details;
    EXPECT_EQ(Debug::GetErrorTracesObjects(), QarListValQarBaseUnknown_var{formula});
    Debug::ResetErrorTracesObjects();
}

TEST_F(DebugReport, TellsOnlyAboutWhatIsFollowed)
{
    Rule inner;
    // Both rules are built with the same name, and the searches below have to tell them apart.
    inner.relation->SetName("Inner");
    inTheMiddle = [&] {
        inTheMiddle = nullptr;
        inner.Evaluate();
    };
    rule.Follow(1);
    std::string report = ReportOf(2);
    EXPECT_EQ(report.find("Inner"), report.npos) << report;
    // The loop comes after Probe in the block, so finding it shows that the report went on after
    // the inner relation.
    EXPECT_NE(report.find("Instruction \"forwhile\""), report.npos) << "followed again after the inner relation";

    rule.Follow(0);
    inner.Follow(1);
    inTheMiddle = [&] {
        inTheMiddle = nullptr;
        inner.Evaluate();
    };
    report = ReportOf(2);
    EXPECT_EQ(report.find("Rule"), report.npos) << report;
    EXPECT_EQ(Count(report, "Instruction \"forwhile\""), 1) << "the inner relation's";
}

// The relation isn't followed and all traces are off, so the error alone causes a report. The hook
// stays set: the last evaluation makes the same error, but with error traces off nothing is
// written.
TEST_F(DebugReport, TellsAboutErrorsWhenWanted)
{
    inTheMiddle = [] { MakeError("a < b\n"); };
    const std::string report = ReportOf(1);
    EXPECT_NE(report.find("<b class=\"Error\">Evaluation error</b>"), report.npos) << report;
    EXPECT_NE(report.find("<BR>a &lt; b<BR></div>"), report.npos) << report;
    Debug::SetErrorTracesActivity(0);
    EXPECT_EQ(ReportOf(1), "");
}

// A detail of level 3 is silent at level 2. An expression passed along must also be followed;
// without one the level decides.
TEST_F(DebugReport, DetailsShowFromTheirLevelOn)
{
    const auto detail = QarMake<QarZebDebugInfoExt>("Inputs", 1, Manager::StepLevel3);
    const auto tell = [&](int level, const QarIZebExpression_var& expression) {
        Session::SetLevelOfDetails(level);
        QarUnicodeString trace;
        // Both calls append to one trace: opening writes the text of that moment, closing the text
        // that was set in between.
        detail->GetTrace(trace, QarIDebugEvaluation::StepOpened, expression);
        detail->SetText("failed\n");
        detail->GetTrace(trace, QarIDebugEvaluation::StepClosed, expression);
        return std::string(trace.CastToCharPtr());
    };
    EXPECT_EQ(tell(2, NULL_var), "");
    detail->SetText("a = 1");
    const std::string report = tell(3, NULL_var);
    EXPECT_NE(report.find("<i class=\"DebugInfo\">Inputs</i><div"), report.npos) << report;
    EXPECT_NE(report.find("a = 1failed<BR></div>"), report.npos) << "what became of it shows at the end: " << report;
    EXPECT_EQ(tell(3, rule.expression), "") << "of an expression that isn't followed";
    rule.Follow(1);
    EXPECT_NE(tell(3, rule.expression), "");
}

// The inner evaluation ends while the outer step is still registered, so it isn't announced. Only
// the end of the outer one raises the count to 1.
TEST_F(DebugReport, ListenersLearnThatAnOutermostExpressionHasEnded)
{
    int ended = 0;
    // The plus makes a plain function pointer, which can't capture, so the counter comes in
    // through data.
    const auto count = +[](const char*, void*, QarNotification*, void* data, int) { ++*static_cast<int*>(data); };
    controller->AddCallback(controller, controller, controller->GetNewRegisterNotification(), count, &ended);
    inTheMiddle = [&] {
        inTheMiddle = nullptr;
        rule.Evaluate();
        EXPECT_EQ(ended, 0);
    };
    rule.Follow(1);
    rule.Evaluate();
    EXPECT_EQ(ended, 1);
}
