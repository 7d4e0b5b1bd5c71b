/*
 * Tests the collection of relations that scripts use, mostly by running script text in a document
 * and comparing the text that Run gives back, which is empty when the script neither shows a
 * message nor fails. Small classes are hooked by name to types of the program and play the part of
 * equations, reports and drawings. Switches that outlive a test, such as TestSolver::isThere,
 * TestSettings::current and the active log, are set back by the test that sets them. The last test
 * makes random changes to one document and after each compares a long-lived collection with a
 * fresh reading.
 */
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIAutomationResolution.h"
#include "QarIExecLogEnv.h"
#include "QarIGenerateXMLReport.h"
#include "QarIJuxScriptDetector.h"
#include "QarIParmRestore.h"
#include "QarIZebOptimizationSet.h"
#include "QarIZebSetOfEquationsFactory.h"
#include "QarJournalItem.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebCheckManager.h"
#include "QarZebParseException.h"
#include "QarZebRunningText.h"
#include "QarZebServices.h"
#include "QarosRelationExt.h"
#include "QarosRelations.h"
#include "RandomSeries.h"
#include "ScriptedDocument.h"
#include "TestSettings.h"
#include "any.h"

#include <gtest/gtest.h>

#include <sstream>

// What other products bring: sets of equations, which are rules here, and reports on checks.
class TestEquations : public QarosRelationExt, public virtual QarosSetOfEquation
{
    QAR_CLASS(TestEquations, QarosRelationExt, QarosSetOfEquation)
};
QAR_EXTENSION(TestEquations, "TestEquations");

// Makes sets of equations for the container that it extends. The condition below ties the
// interface to isThere, so one test can run the same script both without a solver and with one.
class TestSolver : public virtual QarIZebSetOfEquationsFactory
{
    QAR_CLASS(TestSolver, QarBaseUnknown, QarIZebSetOfEquationsFactory)
  public:
    // Shared by the whole process: a test that sets it must set it back, or later tests find a
    // solver that they do not expect.
    static inline bool isThere = false;

    QarIZebRelation_var CreateSetOfEquations(const QarUnicodeString& name, const QarUnicodeString& comment,
                                             const QarListValQarBaseUnknown_var&, const QarUnicodeString&,
                                             const QarIParmPublisher_var&, QarZeb::Boolean, unsigned char) override
    {
        // The start-up is declared under the type name that TestEquations extends, so that the new
        // feature answers as a set of equations. GetImpl(0) is the container that this extension
        // sits on, and the feature is made in there.
        const QarISpecObject_var feature =
            QarStartUps::Declare("TestEquations", "RelationExpPg")->Instanciate(name, GetImpl(0));
        QarIParmRestore_var(feature)->Restore();
        const QarIZebRelation_var made = feature;
        // Only the name and the comment are used here. The equations themselves arrive in a
        // parameter without a name and are dropped, so the text "x = 4" that the test expects must
        // be put in by the caller.
        made->SetComment(comment);
        return made;
    }
};
QAR_EXTENSION(TestSolver, "QarFeatCont");
static int IsSolverThere(const QarBaseUnknown_var&) { return TestSolver::isThere; }
QAR_CONDITION(TestSolver, QarIZebSetOfEquationsFactory, &IsSolverThere);

class TestReport : public virtual QarIGenerateXMLReport
{
    QAR_CLASS(TestReport, QarBaseUnknown, QarIGenerateXMLReport)
  public:
    // Succeeds for this one path alone, so a script that ends without an error also proves that
    // the path came through unchanged.
    HRESULT GenerateXMLReport(const QarUnicodeString& path) override { return path == "checks.xml" ? S_OK : E_ABORT; }
};
QAR_EXTENSION(TestReport, "QarosRelationsImpl");

TEST(RelationsCollection, MakesRelationsAndFindsThem)
{
    ScriptedDocument document;
    document.AddReal("x", 2);
    const QarIZebParm_var y = document.AddReal("y", 0), z = document.AddReal("z", 0);
    // The empty name of the formula becomes "Formula.1". The message joins the count, the names in
    // the order of creation, the comment of one relation found with Item and the text of another
    // found with GetItem, without a separator between the last two.
    EXPECT_EQ(document.Run(R"(
        Set f = relations.CreateFormula("", "", y, "x * 2")
        Set r = relations.CreateProgram("Follow", "z is one more", "z = y + 1")
        Set c = relations.CreateCheck("Small", "", "z < 10")
        For Each relation In relations
            names = names & relation.Name & " "
        Next
        MsgBox relations.Count & ": " & names & relations.Item("Follow").Comment & relations.GetItem("Small").Value)"),
              "3: Formula.1 Follow Small z is one more"
              "z < 10");
    // The relations have also been evaluated, one after the other: x is 2, so the formula makes y
    // 4, and the program, which reads y, makes z 5.
    EXPECT_EQ(y->Show(), "4");
    EXPECT_EQ(z->Show(), "5");
}

TEST(RelationsCollection, TellsOnceWhatIsWrongWithAText)
{
    ScriptedDocument document;
    document.AddReal("x", 2);
    const QarErrorScope errors(QarErrorScope::Forget);
    // A text that can not be parsed is no error for the script: Run returns nothing, and the parse
    // error is found once in the error manager instead.
    EXPECT_EQ(document.Run(R"(Set f = relations.CreateFormula("Broken", "", x, "x + nowhere"))"), "");
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount(QarZebParseException::ClassName()), 1);
    // Without a parameter to compute, the call itself fails and makes nothing. The count of 1
    // below is therefore the broken formula, which stays in the document.
    EXPECT_NE(document.Run(R"(Set f = relations.CreateFormula("", "", Nothing, "1"))"), "");
    EXPECT_EQ(document.Run("MsgBox relations.Count"), "1");
}

TEST(RelationsCollection, RemovesARelationAsTheUserDoes)
{
    ScriptedDocument document;
    const QarIZebParm_var x = document.AddReal("x", 2);
    EXPECT_EQ(document.Run(R"(Set f = relations.CreateFormula("Three", "", x, "3"))"), "");
    // Ends the step that holds the creation, so that the Undo below takes back the removal and the
    // new value but not the formula itself.
    document.Get().CloseUndoStep();
    // The formula held x at 3. Once it is removed x can be set, and both happen in one script and
    // so in one undo step.
    EXPECT_EQ(document.Run(R"(relations.Remove "Three" : x = 4 : MsgBox relations.Count)"), "0");
    EXPECT_EQ(x->Show(), "4");
    // The collection is empty by now, so even the first position is out of range and the script
    // must fail.
    EXPECT_NE(document.Run("relations.Remove 1"), "");
    document.Get().CloseUndoStep();
    document.Get().Undo();
    EXPECT_EQ(x->Show(), "3");
    EXPECT_EQ(document.Run("MsgBox relations.Item(1).Name"), "Three");
}

TEST(RelationsCollection, ListsThoseOfOneObject)
{
    ScriptedDocument document;
    document.AddReal("x", 2);
    document.AddReal("y", 2);
    // The inner list is made for the set "Relations" and creates its formula there, while the
    // outer collection finds that formula by name as well. The message runs together the count 2,
    // the name of the second relation and its value 4.
    EXPECT_EQ(document.Run(R"(
        Set f = relations.CreateFormula("Outside", "", x, "3")
        Set place = relations.GetItem("Relations")
        relations.CreateSetOfRelations place
        Set inner = relations.SubList(place, False)
        Set g = inner.CreateFormula("Inside", "", y, "4")
        MsgBox inner.Count & inner.Item(2).Name & relations.Item("Inside").Value)"),
              "2Inside4");
    // Two formulas and two further sets have been made by now, and the count is still 2: sets of
    // relations are not counted as relations.
    EXPECT_EQ(document.Run(R"(
        relations.CreateSetOfRelations relations.Parent
        MsgBox relations.SubList(relations.Parent, True).Count)"),
              "2")
        << "the document stands for all that it holds";
    EXPECT_NE(document.Run("Set list = relations.SubList(x, True)"), "") << "has no relations";
    EXPECT_NE(document.Run("Set list = relations.SubList(Nothing, True)"), "");
}

TEST(RelationsCollection, IsEmptyOnceItsDocumentIsClosed)
{
    // Both are declared outside the block below so that they outlive the document and can be asked
    // after it has gone.
    QarosRelations_var relations;
    QarosParameters_var parameters;
    {
        KnownDocument document;
        document.AddFormula(document.AddReal("x", 0), "1");
        const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
        relations = QarJuxServices::GetRelationsCollection(root, 1);
        parameters = QarJuxServices::GetParametersCollection(root, 1);
        int count = 0;
        // One formula was added, so one relation is expected. For the parameters only a lower
        // bound is checked, as the document has others besides x.
        EXPECT_TRUE(SUCCEEDED(relations->get_Count(count)) && count == 1);
        EXPECT_TRUE(SUCCEEDED(parameters->get_Count(count)) && count > 1);
    }
    // Starts at -1 so that the 0 expected below must have been written by get_Count. Counting
    // still succeeds on a closed document, whereas creating something or asking for the parent
    // fails.
    int count = -1;
    EXPECT_TRUE(SUCCEEDED(relations->get_Count(count)) && count == 0);
    EXPECT_TRUE(SUCCEEDED(parameters->get_Count(count)) && count == 0);
    QarosCheck* check = nullptr;
    EXPECT_TRUE(FAILED(relations->CreateCheck(nullptr, nullptr, any("1 < 2")->bstrVal, check)));
    QarosParameter* made = nullptr;
    EXPECT_TRUE(FAILED(parameters->CreateReal(any("y")->bstrVal, 1, made)));
    QarBaseDispatch* parent = nullptr;
    EXPECT_TRUE(FAILED(relations->get_Parent(parent)));
    EXPECT_TRUE(FAILED(parameters->get_Parent(parent)));
}

TEST(RelationsCollection, TheUserSaysWhetherNewRelationsTakePartInTheUpdate)
{
    ScriptedDocument document;
    document.AddReal("x", 2);
    EXPECT_EQ(document.Run(R"(Set f = relations.CreateFormula("Three", "", x, "3"))"), "");
    const auto settings = TestSettings::current = QarMake<TestSettings>();
    for (const int takesPart : {0, 1}) {
        // The settings are read when a relation is created, so the value has to be in place before
        // the script runs. Each round makes one more check and looks only at that one.
        settings->relationUpdate = takesPart;
        EXPECT_EQ(document.Run(R"(Set c = relations.CreateCheck("ReadsAnObject", "", "Three.Activity"))"), "");
        QarListValQarBaseUnknown_var relations;
        QarParmDictionary::VisibleRelations(document.Get().GetLiteralsRoot(), relations, QarZeb::True);
        // Lists count from one, so the index Size() gives the last relation, which is the check
        // just made.
        const QarIZebRelation_var check = relations[relations.Size()];
        EXPECT_EQ(check->IsIntegratedToUpdateProcess(), takesPart);
    }
    // The pointer is static and would otherwise hand these settings to the tests that follow.
    TestSettings::current = NULL_var;
}

TEST(RelationsCollection, TheCheckManagerKnowsRuleBasesThatAreThere)
{
    ScriptedDocument document;
    document.AddReal("x", 2);
    // Packs two sizes into one number: the units count the checks, the tens the elements to
    // update. Two rule bases known in both lists give 22, one gives 11. The manager and the
    // document are asked for again on each call, so the lambda also works after the document has
    // been reopened.
    const auto count = [&] {
        const QarZebCheckManager& checks = *QarZebCheckManager::GetCheckManager();
        return checks.GetListOfCheck(&document.Get()).Size() + 10 * checks.GetListOfUpdate(&document.Get()).Size();
    };
    // The second rule base gets the name "Rule base.1" because its own is empty. The trailing -1
    // is how a script writes True, here for Activated.
    EXPECT_EQ(document.Run(R"(
        Set rules = relations.CreateRuleBase("Rules")
        Set others = relations.CreateRuleBase("")
        MsgBox rules.Name & relations.Count & relations.Item(2).Name & relations.Item("Rules").Activated)"),
              "Rules2Rule base.1-1");
    // Making a second rule base does not change which one is current: it remains the first.
    EXPECT_EQ(QarAliasOf(QarZebParmServices::GetCurrentRuleBase(document.Get().GetLiteralsRoot())), "Rules");
    EXPECT_EQ(count(), 22);
    document.Get().CloseUndoStep();
    // Both rule bases were made in the step just closed, so a single Undo takes both from the
    // manager and a single Redo brings both back.
    document.Get().Undo();
    EXPECT_EQ(count(), 0);
    document.Get().Redo();
    EXPECT_EQ(count(), 22);
    document.SaveAndReopen();
    EXPECT_EQ(count(), 22);
    EXPECT_EQ(document.Run(R"(relations.Remove "Rules" : MsgBox relations.Count)"), "1");
    EXPECT_EQ(count(), 11);
}

TEST(RelationsCollection, MakesTheSetOfOptimisationsOnce)
{
    ScriptedDocument document;
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    // The script fails both times, yet the set is made on the way. The second round shows that an
    // existing set is found again, which leaves one in the list below and not two.
    for (int i = 0; i < 2; ++i) EXPECT_NE(document.Run("Set all = relations.Optimizations"), "") << "nobody shows them";
    QarListValQarISpecObject_var sets;
    root->GetAllChildren(QarIZebOptimizationSet::ClassName(), sets);
    EXPECT_EQ(sets.Size(), 1);
}

// What the drafting product brings.
QAR_INTERFACE(QarIDrawing);
class QarIDrawing : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDrawing)
};
class TestDrawing : public virtual QarIDrawing
{
    QAR_CLASS(TestDrawing, QarBaseUnknown, QarIDrawing)
};
// Extensions are attached by type name. This one belongs to the drawing object, the one further
// down to the document type that the test creates as "QarDrawing".
QAR_EXTENSION(TestDrawing, "DrwDrawing");

QAR_INTERFACE(QarosDrawingDocument);
class QarosDrawingDocument : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarosDrawingDocument)
};
class TestDrawingDocument : public virtual QarosDrawingDocument
{
    QAR_CLASS(TestDrawingDocument, QarBaseUnknown, QarosDrawingDocument)
};
QAR_EXTENSION(TestDrawingDocument, "QarDrawing");

// Adds nothing to the current set of relations, which is enough to have one in the document, and
// returns that set.
static QarBaseUnknown_var MakeRelationSet(QarDocument& document)
{
    QarZebParmServices::AddToCurrentRelationSet(NULL_var, document.GetLiteralsRoot());
    return QarZebParmServices::GetCurrentRelationSet(document.GetLiteralsRoot());
}

TEST(RelationsCollection, TellsHowAScriptReachesIt)
{
    ScriptedDocument document;
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    const QarBaseUnknown_var set = MakeRelationSet(document.Get());
    // Asks a collection for the journal entry that describes how to reach it, and checks that the
    // entry returns this very collection. The caller gets the entry in a holder that takes over
    // the reference, so it need not release anything.
    const auto resolve = [](const QarIAutomationResolution_var& collection) {
        QarIScriptMethodCall* call = nullptr;
        EXPECT_EQ(collection->GetResolution(call, nullptr), S_OK);
        const auto* item = QarCast<QarJournalItem>(call);
        EXPECT_TRUE(item->returnedObjects.begin()->second.object == collection);
        return QarTake(const_cast<QarJournalItem*>(item));
    };
    QarIExecLogEnv::SetActive(1);
    // The relations of the whole document are a property of the document, so the entry names the
    // document as its target.
    const auto all = resolve(QarJuxServices::GetRelationsCollection(root, 1));
    EXPECT_EQ(all->method, "get_Relations");
    EXPECT_TRUE(all->target.object == &document.Get());
    // For a single set the entry is a call of SubList instead, with the set among its arguments.
    const auto some = resolve(QarJuxServices::GetRelationsCollection(set, 0));
    EXPECT_EQ(some->method, "SubList");
    EXPECT_TRUE(std::get<QarJournalObject>(some->arguments.at(1)).object == set);

    QarDocument* drawing = QarDocumentServices::New("QarDrawing");
    // A drawing document differs: even though the collection is asked for one set of relations,
    // the entry is get_Relations on the document.
    const auto drawn = resolve(QarJuxServices::GetRelationsCollection(MakeRelationSet(*drawing), 0));
    EXPECT_EQ(drawn->method, "get_Relations");
    EXPECT_TRUE(drawn->target.object == drawing);
    QarDocumentServices::Remove(drawing);
    QarIExecLogEnv::SetActive(0);
}

TEST(RelationsCollection, LeavesEquationsAndReportsToOtherProducts)
{
    ScriptedDocument document;
    document.AddReal("x", 2);
    const char* const equations = R"(
        Set e = relations.CreateSetOfEquations("Solved", "for x", "x = 4")
        MsgBox relations.Item("Solved").Comment & e.Value)";
    // isThere is still false, so nothing can make the equations and the script reports a failure.
    // The same text succeeds below once the flag is set.
    EXPECT_NE(document.Run(equations).find("failed"), std::string::npos);
    TestSolver::isThere = true;
    EXPECT_EQ(document.Run(equations), "/*for x*/x = 4");
    TestSolver::isThere = false;
    constexpr const char* report = R"(relations.GenerateXMLReportForChecks "checks.xml")";
    EXPECT_EQ(document.Run(report), "");
    const QarBaseUnknown_var rule = document.AddRule("let a (Real) a = 1");
    // Refusing scripts is not enough to stop the report. It fails only when, in addition, the text
    // of a rule is marked as running, which the object below does for as long as it lives.
    document.Get().SetScriptMode(QarIJuxScriptDetector::Refused);
    EXPECT_EQ(document.Run(report), "") << "which the user wants";
    const QarZebRunningText running(*rule, QarZebRunningText::Event);
    EXPECT_NE(document.Run(report).find("failed"), std::string::npos) << "nobody trusts the text that runs";
}

// Whoever changes the relations of a document, a collection that knows them shows them as one that reads them.
namespace
{
// One random series for RunRandomSeries: the document, the collection under test and the names of
// the steps taken. The collection is fetched once, before there are relations, and kept
// throughout, so it must notice changes made through itself, through the document, and by undo and
// redo.
class ChangedRelations
{
  public:
    explicit ChangedRelations(int seed) : random_(seed)
    {
        for (int i = 0; i < 5; ++i) document_.AddReal(("p" + std::to_string(i)).c_str(), 0);
    }

    std::string Step()
    {
        // The weights add up to 24, so "create" with 8 comes up in a third of the steps. Creation
        // outweighs removal so that the later steps have relations to work on.
        static const struct {
            int weight;
            const char* name;
            void (ChangedRelations::*run)();
        } steps[] = {
            {8, "create", &ChangedRelations::Create},
            {1, "create a rule base", &ChangedRelations::CreateRuleBase},
            {2, "create another way", &ChangedRelations::CreateElsewhere},
            {2, "create a set", &ChangedRelations::CreateSet},
            {3, "remove", &ChangedRelations::Remove},
            {1, "delete", &ChangedRelations::Delete},
            {2, "rename", &ChangedRelations::Rename},
            {1, "change access", &ChangedRelations::ChangeAccess},
            {1, "move", &ChangedRelations::Move},
            {2, "undo", &ChangedRelations::Undo},
            {1, "redo", &ChangedRelations::Redo},
        };
        const auto& step = ChooseByWeight(steps, random_);
        // Noted before the step runs, so the list also names a step during which something goes
        // wrong.
        steps_ << step.name << "\n";
        (this->*step.run)();
        // Closes the undo step only half of the time, so one Undo may take back a single change or
        // several at once.
        if (Choose(2)) document_.Get().CloseUndoStep();
        return Compare();
    }
    std::string Steps() const { return steps_.str(); }

  private:
    // Gives 0 to count - 1. The count must be at least 1, as the distribution has no meaning for
    // an empty range; callers that choose from a list check its size first.
    int Choose(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
    QarIParmPublisher_var Root() { return document_.Get().GetLiteralsRoot(); }
    // Reads the relations from the document without the collection, which gives Compare its
    // expected list.
    QarListValQarBaseUnknown_var Read()
    {
        QarListValQarBaseUnknown_var relations;
        QarParmDictionary::VisibleRelations(Root(), relations, QarZeb::True);
        return relations;
    }
    // Null when there are no relations. The 1 is added because lists count from one.
    QarBaseUnknown_var Any()
    {
        const QarListValQarBaseUnknown_var relations = Read();
        return relations.Size() ? relations[1 + Choose(relations.Size())] : QarBaseUnknown_var();
    }
    // Only r0 to r7 exist, so names soon repeat and the lookup by name has to choose between
    // relations of the same name.
    any AnyName() { return ("r" + std::to_string(Choose(8))).c_str(); }

    void CreateRuleBase()
    {
        QarosRelation* rules = nullptr;
        EXPECT_EQ(relations_->CreateRuleBase(AnyName()->bstrVal, rules), S_OK);
        QarTake(rules);
    }
    void Create()
    {
        QarosCheck* check = nullptr;
        EXPECT_EQ(relations_->CreateCheck(AnyName()->bstrVal, nullptr, any("p0 < 1")->bstrVal, check), S_OK);
        QarTake(check);
    }
    // Makes a check without the collection. If the relation picked can hold others, the check is
    // moved into it half of the time.
    void CreateElsewhere()
    {
        const QarIZebRelation_var check = document_.AddCheck("p1 < 2");
        if (const QarIParmPublisher_var set = Any(); set && Choose(2)) set->Append(check);
    }
    void CreateSet()
    {
        // There is no current set until something has needed one, and then this step does nothing.
        const QarosBase_var place = QarZebParmServices::GetCurrentRelationSet(Root());
        if (!place) return;
        QarosBase* parent = place;
        relations_->CreateSetOfRelations(parent);
        QarListValQarISpecObject_var sets;
        QarIParmPublisher_var(place)->GetDirectChildren(QarIZebRelationSet::ClassName(), sets);
        // Index 1 relies on the call above having made at least one set. With several, the first
        // is used, which need not be the new one.
        if (const QarISpecObject_var moved = Any()) QarIParmPublisher_var(sets[1])->Append(moved);
    }
    void Remove()
    {
        if (const int count = Read().Size()) relations_->Remove(*any(1 + Choose(count)));
    }
    // Goes past the collection, unlike Remove, which hands it a position from 1 to the count.
    void Delete() { QarZebServices::DeleteObject(Any()); }
    void Rename()
    {
        if (const QarIZebRelation_var relation = Any())
            relation->Rename(QarUnicodeString(QarUnitsOf(AnyName()->bstrVal)));
    }
    void ChangeAccess()
    {
        if (const QarIZebRelation_var relation = Any()) relation->SetUserAccess(QarIZebNaming::AccessNone);
    }
    void Move()
    {
        // Only relations directly in the current set are moved, as ChangePosition is asked of that
        // set; those in nested sets are left alone.
        if (const QarIDescendants_var set = QarZebParmServices::GetCurrentRelationSet(Root()))
            if (const QarISpecObject_var relation = Any(); relation && relation->GetFather() == set)
                set->ChangePosition(relation, 0);
    }
    void Undo() { document_.Get().Undo(); }
    void Redo() { document_.Get().Redo(); }

    std::string Compare()
    {
        const QarListValQarBaseUnknown_var expected = Read();
        int count = 0;
        relations_->get_Count(count);
        // Comes first, because the loop below uses the same index for both sides.
        if (count != expected.Size()) return "the count is wrong\n";
        for (int i = count; i >= 1; --i) {
            if (!(At(any(i)) == expected[i])) return "another order\n";
            const QarUnicodeString name = QarAliasOf(expected[i]);
            // Where names repeat, the collection must give the first one in order. With r3 at
            // positions 2 and 5, Item("r3") has to return the one at 2 in both rounds. The search
            // can not come up empty, since expected[i] itself matches.
            const auto isNamed = [&](const QarBaseUnknown_var& relation) { return QarAliasOf(relation) == name; };
            if (!(At(any(name)) == *std::ranges::find_if(expected, isNamed))) return "another one of that name\n";
        }
        return "";
    }
    // The index is a position or a name. Item hands out a counted pointer, which QarTake takes
    // over.
    QarBaseUnknown_var At(const any& index)
    {
        QarosRelation* relation = nullptr;
        relations_->Item(*index, relation);
        return QarTake(relation);
    }

    // Must stay ahead of the collection, whose initialiser reads the document through Root().
    // Members are destroyed in reverse, so the collection is let go while the document still
    // exists.
    KnownDocument document_;
    const QarosRelations_var relations_ = QarJuxServices::GetRelationsCollection(Root(), 1);
    std::mt19937 random_;
    std::ostringstream steps_;
};
} // namespace

TEST(RelationsCollection, ShowsWhatOthersChange) { RunRandomSeries<ChangedRelations>({10, 40}, {500, 300}); }
