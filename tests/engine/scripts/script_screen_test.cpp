#include "KnownDocument.h"
#include "LifeCycleObject.h"
#include "QarApplication.h"
#include "QarApplicationFrame.h"
#include "QarBehaviourFactory.h"
#include "QarDocumentServices.h"
#include "QarDropFeature.h"
#include "QarIAlias.h"
#include "QarIDesignTable.h"
#include "QarIJuxReaction.h"
#include "QarIJuxScriptDetector.h"
#include "QarIJuxVBScript.h"
#include "QarIParmPublisher.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebFunction.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarJuxServices.h"
#include "QarUserHandler.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebParmServices.h"
#include "QarZebRefusals.h"
#include "QarZebRelation.h"
#include "QarZebRunningText.h"
#include "QarZebScriptScreen.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarZebSwitches.h"
#include "ScriptSetting.h"
#include "ShownBoxes.h"
#include "TestDocument.h"
#include "TestFolder.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <optional>

// Which texts may start scripts: those of loaded documents only with the user's consent.
namespace
{
bool IsAllowed(const QarBaseUnknown_var& feature)
{
    unsigned char allowed = 0;
    IsScriptExecutionAllowed(feature, allowed);
    return allowed;
}

QarListValQarBaseUnknown_var Records()
{
    QarListValQarBaseUnknown_var records;
    QarJuxScriptSecurityManager::GetObjectW()->GetUnsafeFeatures(records);
    return records;
}

QarVar<QarJuxScriptSecurityData> Record(const QarBaseUnknown_var& feature)
{
    return QarJuxScriptSecurityManager::GetObjectW()->GetRecord(feature);
}

// By the names of their features, in order.
std::string Names(const QarListValQarBaseUnknown_var& records)
{
    std::string names;
    for (const QarBaseUnknown_var& record : records) {
        QarUnicodeString name;
        QarCast<QarJuxScriptSecurityData>(record)->GetFeatureName(name);
        names += name.CastToCharPtr() + std::string(" ");
    }
    return names;
}

// Found by its name.
class QarEJuxScriptSecurityManagerUI : public virtual QarIJuxScriptSecurityManagerUI
{
    QAR_CLASS(QarEJuxScriptSecurityManagerUI, QarBaseUnknown, QarIJuxScriptSecurityManagerUI)
  public:
    void OpenPanel(QarListValQarBaseUnknown_var* records) override { listed += Names(*records) + "; "; }

    static inline std::string listed;
};

// In front of a screen. Answers all questions in the same way.
class User : public QarUserHandler
{
  public:
    User()
    {
        QarUserHandler::Set(this);
        frame_.SetMainWindow(QarMake<QarDialog>(nullptr, "main", 0));
    }
    ~User() override { QarUserHandler::Set(nullptr); }

    int Show(const QarShown& box) override
    {
        EXPECT_EQ(box.kind, "Question");
        EXPECT_EQ(box.ok, "Allow");
        lastQuestion = box.text;
        asked += box.text.SubString(0, box.text.SearchSubString(" wants")) + "; ";
        return answer;
    }

    QarUnicodeString asked, lastQuestion;
    int answer = Yes;

  private:
    QarApplicationFrame frame_;
};
} // namespace

TEST(ScriptScreen, AsksOnceForEachRelationOfALoadedDocument)
{
    const ScriptSetting setting(1);
    KnownDocument document;
    document.AddReal("x", 1);
    for (const char* text : {"x = 2", "LaunchMacroFromDoc(\"a\")", "LaunchMacroFromFile  (\"/b\")"})
        EXPECT_TRUE(IsAllowed(document.AddRule(text))) << "typed into a new document";
    document.SaveAndReopen();
    const auto relations = document.Relations();
    EXPECT_EQ(Records().Size(), 2);
    EXPECT_FALSE(IsAllowed(relations[2])) << "nobody can be asked";

    User user;
    EXPECT_TRUE(IsAllowed(relations[2]));
    EXPECT_TRUE(IsAllowed(relations[2]));
    user.answer = 0;
    EXPECT_FALSE(IsAllowed(relations[3])) << "closed box";
    EXPECT_FALSE(IsAllowed(relations[1]));
    user.answer = QarUserHandler::Yes;
    EXPECT_FALSE(IsAllowed(relations[3]));
    EXPECT_EQ(user.asked, "\"Rule.2\" in the document \"known.part\"; \"Rule.3\" in the document \"known.part\"; "
                          "\"Rule.1\" in the document \"known.part\"; ");
    EXPECT_EQ(Records().Size(), 3);
}

// A text typed later may run one that came with the document.
TEST(ScriptScreen, HoldsForWhatIsMadeInALoadedDocument)
{
    const ScriptSetting setting(3);
    KnownDocument document;
    document.SaveAndReopen();
    EXPECT_FALSE(IsAllowed(document.AddRule("let a (Real) a = 1")));
}

TEST(ScriptScreen, HoldsForMacros)
{
    const ScriptSetting setting(3);
    for (const std::string function : {"LaunchMacroFromDoc", "LaunchMacroFromFile"}) {
        KnownDocument document;
        document.AddReal("x", 0);
        document.AddRule(("if x > 0 { " + function + "(\"missing\") }").c_str());
        document.SaveAndReopen();
        const ShownBoxes user;
        document.Find("x")->Valuate(1.0);
        EXPECT_EQ(user.text, "") << "it wasn't even searched";
        Record(document.Relations()[1])->EnableInsecureFeatures();
        document.Find("x")->Valuate(2.0);
        EXPECT_NE(user.text.SearchSubString(function.c_str()), -1) << user.text.CastToCharPtr();
    }
}

TEST(ScriptScreen, FilesOfALoadedDocumentAreSheetsUntilItIsAllowed)
{
    const TestFolder folder;
    const struct {
        const char *file, *content, *target; // a file or a link
        bool isRead, isWritten;              // for the user, without asking him
    } cases[] = {
        {"sizes.txt", "Width\tLoad\n20\t3\n", nullptr, true, true},
        {"SIZES.XLSX", "", nullptr, true, true},
        {"sizes.csv", "Width\tNote\n20\t\n\nfrom the handbook\n", nullptr, true, true},
        {"widths.txt", "Width\n20\n-.5 mm\n\"1250 mm\"\n[;50]<30>\n", nullptr, true, true},
        {"requirements.txt", "requests\nflask==3.0\n", nullptr, true, false},
        {"constraints.txt", "requests\t\n", nullptr, true, false},
        {"notes.txt", "flask\t# for the web\nrequests\n", nullptr, true, false},
        {"crontab.txt", "# m h dom mon dow command\n0 5 * * 1 tar -zcf home.tgz /home\n", nullptr, true, false},
        {"hosts.txt", "# mine\n127.0.0.1 localhost\n", nullptr, true, false},
        {"users.csv", "id,name\n1,ann\n", nullptr, true, false},
        {"materials.txt", "Number\tMaterial\n1\tsteel\n\twood\n", nullptr, true, true},
        {"flags.txt", "IsOpen\ntrue\n", nullptr, true, true},
        {"empty.txt", "", nullptr, true, false},
        {"names.txt", "\trequests\n", nullptr, true, false},
        {"CMakeLists.txt", "project(Plate)\n\tadd_executable(plate\tplate.cpp)\n", nullptr, true, false},
        {"old.123", "", nullptr, true, true},
        {".profile", "", nullptr, false, false},
        {"txt", "", nullptr, false, false},
        {"other.part", "", nullptr, false, false},
        {"macro.txt", "Sub main\n  MsgBox 1\nEnd Sub\n", nullptr, true, false},
        {"marked.txt", "\xEF\xBB\xBFSub main\nEnd Sub\n", nullptr, true, false},
        {"steps.txt", "Sub main\t'\nMsgBox 1\t'\nEnd Sub\t'\n", nullptr, true, false},
        {"profile.txt", nullptr, ".profile", false, false},
        {"sizes", nullptr, "sizes.txt", true, true},
    };
    for (const auto& each : cases)
        if (each.target)
            std::filesystem::create_symlink(each.target, folder.folder / each.file);
        else
            std::ofstream(folder.folder / each.file) << each.content;

    KnownDocument document;
    document.AddRule("let a (Real) a = 1");
    const auto rule = [&] { return QarISpecObject_var(document.Relations()[1]); };
    for (const auto& each : cases) {
        EXPECT_TRUE(QarZebMayReadFile(rule(), folder.Path(each.file))) << each.file << " for a new document";
        EXPECT_TRUE(QarZebMayWriteFile(rule(), folder.Path(each.file))) << each.file << " for a new document";
    }
    const ScriptSetting setting(1);
    QarDocumentServices::SaveAs(&document.Get(), folder.Path("known.part"));
    document.Reopen(folder.Path("known.part"));
    KnownDocument own;
    const QarISpecObject_var ownRule = own.AddRule("let a (Real) a = 1");
    for (const auto& each : cases) {
        SCOPED_TRACE(each.file);
        const QarUnicodeString path = folder.Path(each.file);
        EXPECT_EQ(QarZebMayReadFile(rule(), path), each.isRead);
        QarZebRefusals::Take(); // those of the file before
        EXPECT_EQ(QarZebMayWriteFile(rule(), path), each.isWritten);
        EXPECT_EQ(QarZebRefusals::Take().empty(), each.isWritten) << "hosts tell the user";
        const QarBaseUnknown_var text = rule();
        const QarZebRunningText running(*text, QarZebRunningText::Event);
        EXPECT_EQ(QarZebMayReadFile(ownRule, path), each.isRead) << "while a text of the loaded document runs";
        EXPECT_FALSE(QarZebMayWriteFile(ownRule, path)) << "while a text of the loaded document runs";
    }
    QarZebTrustFile(rule(), folder.Path("profile.txt"));
    EXPECT_TRUE(QarZebMayReadFile(rule(), folder.Path(".profile")));
    EXPECT_TRUE(QarZebMayWriteFile(rule(), folder.Path(".profile")));
    EXPECT_FALSE(QarZebMayReadFile(rule(), folder.Path("other.part")));

    const User user;
    const QarBaseUnknown_var text = rule();
    const QarZebRunningText running(*text, QarZebRunningText::Event);
    EXPECT_TRUE(QarZebMayWriteFile(ownRule, folder.Path(".profile")));
    EXPECT_NE(user.lastQuestion.SearchSubString(".profile"), -1) << user.lastQuestion.CastToCharPtr();
}

TEST(ScriptScreen, AsksBeforeATextChangesAnotherDocument)
{
    for (const int answer : {QarUserHandler::No, QarUserHandler::Yes}) {
        KnownDocument own, received;
        const QarISpecObject_var formula = own.AddFormula(own.AddReal("y", 1), "2");
        received.AddReal("n", 1);
        received.AddRule("if n > 1 { `Formula.1`.Name = \"Renamed\" }", {formula});
        received.Get().SetScriptMode(QarIJuxScriptDetector::Ask);
        User user;
        user.answer = answer;
        received.Find("n")->Valuate(2.0);
        received.Find("n")->Valuate(3.0);
        EXPECT_EQ(QarAliasOf(formula), answer == QarUserHandler::Yes ? "Renamed" : "Formula.1");
        EXPECT_EQ(user.asked, "\"Rule.1\" in the document \"\"; ") << "once";
        EXPECT_NE(user.lastQuestion.SearchSubString("wants to change \"Formula.1\" in"), -1);
    }
}

// A document whose relations start scripts in every way that the language knows. Each has a number of its own, which
// its script sets to 1.
namespace
{
class Doors : public testing::Test
{
  protected:
    static constexpr const char* script = "p = 1\nEnd Sub";
    static constexpr const char* hidden = "let b (Boolean) b = CallJUXVB(\"p = 1\nEnd Sub\", \"\", x, \"p\") ";
    static constexpr const char* all = "Direct Apply Extract Sort Function Body Law Behaviour ";

    Doors()
    {
        const QarUnicodeString starts = "let b (Boolean) b = CallJUXVB(\"p = 1\nEnd Sub\", \"\", a1, \"p\")";
        Add("Direct", {AddText(script)}, "let b (Boolean) b = CallJUXVB(a2, \"\", a1, \"p\")");
        Add("Apply", {AddText(hidden)}, "List(a1).Apply(\"Real\", a2)");
        Add("Extract", {AddText(hidden + QarUnicodeString("y = 1"))},
            "let l (List) l = List(a1).Extract(\"Real\", \"Real\", a2)");
        Add("Sort", {AddText(hidden + QarUnicodeString("y = 1"))},
            "let l (List) l = List(a1).Sort(\"<\", \"Real\", \"Real\", a2)");
        Add("Function", {AsParameter(document.AddScript("Script", "p", "p = 1"))}, "a2.Run(a1)");
        const QarBaseUnknown_var changed = Add("Body", {}, "let y (Real) y = a1");
        Add("Changer", {AddText(starts), AsParameter(changed)}, "if a1 > 2 { a3.Body = a2 }");
        Add("Caller", {AddLaw("Law")}, "let y (Real) y = a2.Evaluate(a1)");
        QarBehaviourFactory::MakeBehaviour("QarDropFeatureEvent",
                                           "Set dropped = bhvmyEvent.GetDroppedFeature\ndropped.Value = 1",
                                           document.AddReal("Behaviour", 0));
    }

    QarIZebRelationFactory_var Factory() { return document.Get().Containers().front(); }
    QarIParmPublisher_var Root() { return document.Get().GetLiteralsRoot(); }
    QarIZebParm_var AddText(const QarUnicodeString& text)
    {
        const QarIZebParm_var parameter = QarIZebParmFactory_var(Factory())->CreateString("", text);
        Root()->Append(parameter);
        return parameter;
    }
    static QarIZebParm_var AsParameter(const QarBaseUnknown_var& object)
    {
        QarIZebParm_var parameter;
        QarZebRelation::ParameterFromSpec(object, parameter);
        return parameter;
    }
    // The text calls the number a1 and the others a2, a3 and so on.
    QarIZebRelation_var Add(const char* name, const QarListValQarBaseUnknown_var& others, const char* body)
    {
        QarListValQarBaseUnknown_var candidates = {document.AddReal(name, 0)};
        for (const QarBaseUnknown_var& other : others) candidates.Append(other);
        const QarIZebRelation_var rule =
            Factory()->CreateProgram("", "", "", &candidates, body, NULL_var, QarZeb::False);
        Root()->Append(rule);
        QarIAlias_var(rule)->SetAlias(name);
        return rule;
    }
    // That only runs when it is called.
    QarIZebParm_var AddLaw(const char* name)
    {
        QarListValQarBaseUnknown_var formal = {document.AddReal("x", 0), document.AddReal("y", 0)}, candidates = formal;
        candidates.Append(AddText(script));
        candidates.Append(document.AddReal(name, 0));
        const QarIZebRelation_var law =
            Factory()->CreateLaw("", "", "", &candidates, &formal,
                                 "a2 = a1 let b (Boolean) b = CallJUXVB(a3, \"\", a4, \"p\")", NULL_var, QarZeb::False);
        Root()->Append(law);
        law->Desactivate();
        QarIAlias_var(law)->SetAlias(name);
        return AsParameter(law);
    }

    void SetNumbers(double value)
    {
        for (const QarIZebParm_var number : document.Parameters())
            if (number->Type()->IsaReal()) number->Valuate(value);
    }
    // The names of those whose scripts have run since.
    std::string Ran()
    {
        std::string names;
        for (const QarIZebParm_var number : document.Parameters())
            if (number->Type()->IsaReal() && number->Value()->AsReal() == 1)
                names += number->Name().CastToCharPtr() + std::string(" ");
        return names;
    }
    std::string RunAll()
    {
        SetNumbers(2);
        SetNumbers(3);
        document.Get().Update();
        const QarZebSetting asNotification(QarZebVersion8, 0);
        QarPathElement path(document.Get().Root());
        QarDropFeature::Drop(document.Find("Behaviour"), &path);
        return Ran();
    }

    // Relations are evaluated while the document is loaded, as those that may have missed a change.
    void Reopen()
    {
        QarZebParmServices::EnableRelEvaluation(0);
        SetNumbers(0);
        QarZebParmServices::EnableRelEvaluation(1);
        QarJuxServices::TemplateInstantiation(0);
        document.SaveAndReopen();
        QarJuxServices::TemplateInstantiation(-1);
    }
    QarIZebRelation_var Find(const char* name)
    {
        for (const QarIZebNaming_var relation : document.Relations())
            if (relation->Name() == name) return relation;
        return NULL_var;
    }
    void DeleteAndUndo(const QarBaseUnknown_var& relation)
    {
        document.Get().CloseUndoStep();
        QarDelete(relation);
        EXPECT_TRUE(relation->IsNull());
        document.Get().Undo();
        EXPECT_FALSE(relation->IsNull());
    }

    KnownDocument document;
};
} // namespace

TEST_F(Doors, AreOpenForWhatIsTyped)
{
    const ScriptSetting setting(2);
    EXPECT_EQ(RunAll(), all);
}

TEST_F(Doors, OfALoadedDocumentOpenWithItsUsersConsent)
{
    for (const int setting : {0, 1, 2, 3}) {
        SCOPED_TRACE(setting);
        const ScriptSetting chosen(setting);
        Reopen();
        EXPECT_EQ(Ran(), setting ? "" : "Direct Apply Extract Sort ") << "while it was loaded";
        EXPECT_EQ(RunAll(), setting ? "" : all);
        if (setting == 0) continue;

        const QarIZebRelation_var rule = Find("Apply");
        Record(rule)->EnableInsecureFeatures();
        EXPECT_EQ(RunAll(), "Apply ");
        DeleteAndUndo(rule);
        EXPECT_EQ(RunAll(), "Apply ");
        Record(rule)->DisableInsecureFeatures();
        EXPECT_EQ(RunAll(), "");
        DeleteAndUndo(rule);
        const User user;
        EXPECT_FALSE(IsAllowed(rule));
        EXPECT_EQ(user.asked, "") << "about what is decided";
    }
}

TEST_F(Doors, CloseWhenAnotherLibraryLoadsTextsIntoADocument)
{
    const auto load = [&](const char* name) {
        const QarBaseUnknown_var relation = Find(name);
        QarJuxServices::RestoreLiteralForInit(_SEQUENCE_QarBaseUnknown_ptr({relation}));
    };
    const ScriptSetting setting(0);
    load("Apply");
    EXPECT_EQ(RunAll(), all);
    setting.Set(3);
    load("Apply"); // its own text doesn't show what it runs
    EXPECT_EQ(RunAll(), "");
    Record(Find("Apply"))->EnableInsecureFeatures();
    load("Direct");
    EXPECT_EQ(RunAll(), "Apply ") << "what is decided";
}

TEST_F(Doors, OpenWhenAllThatTakePartHaveConsent)
{
    const ScriptSetting setting(3);
    Reopen();
    const QarIZebRelation_var caller = Find("Caller"), law = Find("Law");
    Record(caller)->EnableInsecureFeatures();
    EXPECT_EQ(RunAll(), "") << "the text is that of the law";
    Record(law)->EnableInsecureFeatures();
    EXPECT_EQ(RunAll(), "Law ");

    const QarIZebRelation_var action = Find("Direct");
    const QarZebEvalContextImpl own(law, QarZebEvalContext::SourceExpression);
    EXPECT_FALSE(QarZebMayStartScript(&own)) << "while nothing runs";
    const QarZebRunningText running(*law, QarZebRunningText::Event);
    EXPECT_TRUE(QarZebMayStartScript(&own));
    {
        const QarZebRunningText called(*action, QarZebRunningText::Call);
        EXPECT_FALSE(QarZebMayStartScript(&own));
        Record(action)->EnableInsecureFeatures();
        EXPECT_TRUE(QarZebMayStartScript(&own));
        Record(action)->DisableInsecureFeatures();
        const QarZebRunningText meanwhile(*law, QarZebRunningText::Event);
        EXPECT_TRUE(QarZebMayStartScript(&own)) << "by a relation that only runs meanwhile";
    }
    EXPECT_TRUE(QarZebMayStartScript(&own));
    EXPECT_FALSE(QarZebMayStartScript(nullptr));
    const QarZebEvalContextSimple noRelation(QarZebEvalContext::SourceExpression);
    EXPECT_FALSE(QarZebMayStartScript(&noRelation));
    QarDelete(law);
    EXPECT_FALSE(QarZebMayStartScript(&own)) << "that has deleted itself";
}

TEST_F(Doors, AreOpenToScriptsOfOtherDocumentsWithConsent)
{
    const ScriptSetting setting(3);
    Reopen();
    QarListValQarISpecObject_var scripts;
    Root()->GetAllChildren(QarIJuxVBScript::ClassName(), scripts);
    KnownDocument typed;
    const QarIZebParm_var number = typed.AddReal("number", 0);
    QarListValQarBaseUnknown_var candidates = {number, AsParameter(scripts[1])};
    const QarIZebRelationFactory_var factory = typed.Get().Containers().front();
    typed.Get().GetLiteralsRoot()->Append(
        factory->CreateProgram("", "", "", &candidates, "a2.Run(a1)", NULL_var, QarZeb::False));
    const auto runAgain = [&] {
        number->Valuate(2);
        number->Valuate(3);
        typed.Get().Update();
        return number->Show();
    };
    EXPECT_EQ(runAgain(), "3");
    Record(scripts[1])->EnableInsecureFeatures();
    EXPECT_EQ(runAgain(), "1");
}

// A document may come with links to what its receiver has made, and trusts.
TEST_F(Doors, AreNotOpenedThroughTextsInOtherDocuments)
{
    const ScriptSetting setting(3);
    Reopen();
    KnownDocument typed;
    const QarIZebRelation_var formula = typed.AddFormula(typed.AddReal("number", 0), "2");
    const QarIJuxVBScript_var script = typed.AddScript("Script", "p", "p = 2");
    const QarIZebFunction_var action = typed.AddAction("x : #In Real", "let n = 1");
    const QarIJuxReaction_var reaction = QarIZebRelationFactory_var(typed.Get().Containers().front())->CreateReaction();
    typed.Get().GetLiteralsRoot()->Append(reaction);
    const auto texts = [&] {
        QarUnicodeString text;
        int type = 0;
        script->GetScriptText(text);
        reaction->GetReactionType(type);
        text = QarIZebRelationExp_var(formula)->Body(QarZeb::False, NULL_var) + "; " + text;
        return std::string(text.CastToCharPtr()) + "; " + std::to_string(action->GetDescription()->PrototypeSize()) +
               std::to_string(type);
    };
    const QarIZebRelation_var writer =
        Add("Writer", {AsParameter(formula), AsParameter(script), AsParameter(action), AsParameter(reaction)},
            "if a1 > 2 { a2.Body = \"3\" a3.ScriptText = \"\" a4.Signature = \"() : #Void\" a5.ReactionType = 1 }");
    QarListValQarBaseUnknown_var formal = {document.AddReal("x", 0), document.AddReal("y", 0)}, candidates = formal;
    candidates.Append(AsParameter(formula));
    const QarIZebFunction_var law =
        Factory()->CreateLaw("", "", "", &candidates, &formal, "a2 = a1 a3.Body = \"4\"", NULL_var, QarZeb::False);
    Root()->Append(law);
    RunAll();
    law->Run(&formal, NULL_var, nullptr);
    EXPECT_EQ(texts(), "2; p = 2\nEnd Sub; 10");
    Record(writer)->EnableInsecureFeatures();
    RunAll();
    EXPECT_EQ(texts(), "3; ; 01");
    Record(law)->EnableInsecureFeatures();
    law->Run(&formal, NULL_var, nullptr);
    EXPECT_EQ(texts(), "4; ; 01");

    const QarIZebRelation_var setter = typed.AddAction("", "Formula.1.Body = \"5\"", {formula}),
                              go = typed.AddAction("on : #In OrvelAction, last : #In OrvelAction", "on.Run(last)"),
                              between = document.AddAction("last : #In OrvelAction", "last.Run()");
    QarListValQarBaseUnknown_var values = {between, setter};
    QarIZebFunction_var(go)->Run(&values, NULL_var, nullptr);
    EXPECT_EQ(texts(), "4; ; 01") << "by way of what the receiver has made";
    Record(between)->EnableInsecureFeatures();
    QarIZebFunction_var(go)->Run(&values, NULL_var, nullptr);
    EXPECT_EQ(texts(), "5; ; 01");
}

// A text that could start scripts unasked isn't changed by those that may not start any.
TEST_F(Doors, AreNotOpenedByChangingTextsWhereSomeAreAllowed)
{
    const ScriptSetting setting(3);
    Reopen();
    const auto isChanged = [&] {
        RunAll();
        const QarIZebRelationExp_var changed = Find("Body");
        return changed->Body(QarZeb::False, NULL_var).SearchSubString("CallJUXVB") >= 0;
    };
    const QarVar<QarJuxScriptSecurityData> allowed = Record(Find("Apply"));
    allowed->EnableInsecureFeatures();
    EXPECT_FALSE(isChanged());
    allowed->DisableInsecureFeatures();
    KnownDocument other;
    Record(other.AddRule("let a (Real) a = 1"))->EnableInsecureFeatures();
    EXPECT_TRUE(isChanged()) << "what is allowed in another document doesn't count";
}

// Nor would the table read it later, when no text runs.
TEST_F(Doors, GiveNoFileToATableInAnotherDocument)
{
    const ScriptSetting setting(3);
    Reopen();
    const TestFolder folder;
    std::ofstream(folder.folder / "sizes.txt") << "Width\n20\n";
    std::ofstream(folder.folder / ".profile") << "umask 022\n";
    KnownDocument typed;
    const QarIZebRelationFactory_var factory = typed.Get().Containers().front();
    const QarIDesignTable_var table = factory->CreateDesignTable("", "", folder.Path("sizes.txt"), 1, 0);
    typed.Get().GetLiteralsRoot()->Append(table);
    const QarUnicodeString body =
        "if a1 > 2 { let s (DTSheetType) s = a2.Sheet s.FilePath = \"" + folder.Path(".profile") + "\" }";
    const QarIZebRelation_var writer = Add("Writer", {AsParameter(table)}, body.CastToCharPtr());
    const auto nameOfColumn = [&] {
        RunAll();
        typed.Get().Update();
        return table->ColumnNames()->Size() ? (*table->ColumnNames())[1] : "";
    };
    EXPECT_EQ(nameOfColumn(), "Width");
    Record(writer)->EnableInsecureFeatures();
    EXPECT_EQ(nameOfColumn(), "umask 022");
}

// The scripts of an opened document are run by those of its relations that the user has allowed to.
TEST_F(Doors, AreNotOpenedThroughScriptsThatTheUserAllowedToRun)
{
    const ScriptSetting setting(3);
    Reopen();
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("other.part");
    KnownDocument other;
    other.AddFormula(other.AddReal("number", 0), "2");
    other.AddScript("Script", "p", "good");
    QarDocumentServices::SaveAs(&other.Get(), file);
    other.Reopen(file);

    QarListValQarISpecObject_var scripts;
    other.Get().GetLiteralsRoot()->GetAllChildren(QarIJuxVBScript::ClassName(), scripts);
    Add("Writer", {AsParameter(scripts[1])}, "if a1 > 2 { a2.ScriptText = \"bad\" }");
    const auto textAfterAll = [&] {
        RunAll();
        QarUnicodeString text;
        QarIJuxVBScript_var(scripts[1])->GetScriptText(text);
        return std::string(text.CastToCharPtr());
    };
    const QarVar<QarJuxScriptSecurityData> formula = Record(other.Relations()[1]);
    formula->EnableInsecureFeatures();
    EXPECT_EQ(textAfterAll(), "good\nEnd Sub");
    formula->DisableInsecureFeatures();
    EXPECT_EQ(textAfterAll(), "good\nEnd Sub") << "which the user may still run";
}

TEST_F(Doors, AreListedInThePanelWhenScriptsAreRefused)
{
    QarApplication application;
    const auto listed = [&] {
        application.Idle();
        return std::exchange(QarEJuxScriptSecurityManagerUI::listed, "");
    };
    for (const int setting : {0, 1, 3}) {
        const ScriptSetting chosen(setting);
        document.SaveAndReopen();
        EXPECT_EQ(Names(Records()), setting ? "Direct Function Law Behaviour.1 " : "") << "seen from their texts";
        EXPECT_EQ(listed(), "");
    }
    const ScriptSetting setting(2);
    document.SaveAndReopen();
    EXPECT_EQ(listed(), "Direct Function Law Behaviour.1 ; ");
    EXPECT_EQ(listed(), "");
    EXPECT_EQ(RunAll(), "");
    EXPECT_EQ(listed(), "Direct Function Law Behaviour.1 Apply Extract Sort Body ; ") << "those that have tried";
}

TEST(ScriptRecord, HasAllThatTheUserSeesAsOneObject)
{
    const QarISpecObject_var reaction = MakeStored("juxReaction", nullptr, "On change"),
                             action = AddChild(reaction, "actions", MakeStored("RelationExpPg", nullptr, "Action")),
                             user = MakeStored("UdfFeature", nullptr, "Pocket"),
                             rule = AddChild(user, "parts", MakeStored("RelationExpPg", nullptr, "Rule")),
                             check = AddChild(user, "parts", MakeStored("RelationExpCtr", nullptr, "Check"));
    EXPECT_EQ(Record(action), Record(reaction));
    EXPECT_EQ(Record(rule), Record(check));
    EXPECT_TRUE(Record(rule)->DoesVisibleFeatureMatch(user));
    EXPECT_FALSE(Record(user)) << "starts none itself";

    int mode = 0;
    EXPECT_EQ(Record(rule)->SetExecutionModeofInsecureFeature(QarIJuxScriptDetector::Ask), E_FAIL);
    Record(rule)->DisableInsecureFeatures();
    EXPECT_TRUE(Record(rule)->GetExecutionModeofInsecureFeatureIfExist(check, mode));
    EXPECT_EQ(mode, QarIJuxScriptDetector::Refused);
    EXPECT_FALSE(Record(rule)->GetExecutionModeofInsecureFeatureIfExist(action, mode));

    EXPECT_EQ(Record(rule)->GetCurrentFeatureExecutionMode(mode), S_OK);
    EXPECT_EQ(mode, QarIJuxScriptDetector::Refused);

    bool isUnsafe = true;
    const QarIJuxScriptDetector_var detector = reaction;
    EXPECT_EQ(detector->HasUnsafeCalls(isUnsafe), S_OK);
    EXPECT_FALSE(isUnsafe) << "has no action";
    const QarBaseUnknown_var script = MakeStored("juxVBScript", nullptr, "Script");
    EXPECT_EQ(QarIJuxScriptDetector_var(script)->HasUnsafeCalls(isUnsafe), S_OK);
    EXPECT_FALSE(isUnsafe) << "starts nothing itself";
    QarIJuxReaction_var(reaction)->SetAction(script);
    EXPECT_EQ(detector->HasUnsafeCalls(isUnsafe), S_OK);
    EXPECT_TRUE(isUnsafe);
    QarIJuxReaction_var(reaction)->SetAction(user);
    EXPECT_EQ(detector->HasUnsafeCalls(isUnsafe), E_FAIL);
}

TEST(ScriptRecord, MayComeFromTheHost)
{
    const QarBaseUnknown_var rule = MakeStored("RelationExpPg", nullptr, "Rule");
    const auto record = QarMake<QarJuxScriptSecurityData>(rule, rule, QarZebParmServices::GetDocument(rule));
    int mode = 0;
    EXPECT_EQ(record->GetCurrentFeatureExecutionMode(mode), E_FAIL) << "has no features yet";
    record->AddInsecureFeature(rule);
    record->DisableInsecureFeatures();
    EXPECT_EQ(QarJuxScriptSecurityManager::GetObjectW()->AddUnsafeFeatures({record}), S_OK);
    EXPECT_EQ(Record(rule), record);
    EXPECT_FALSE(IsAllowed(rule));
}

TEST(ScriptDetector, TellsWhichFeatureHoldsTheScript)
{
    const QarISpecObject_var reaction = MakeStored("juxReaction", nullptr, "On change"),
                             script = MakeStored("juxVBScript", nullptr, "Script"),
                             rule = MakeStored("RelationExpPg", nullptr, "Rule");
    const auto holders = [](const QarIJuxScriptDetector_var& detector) {
        QarListValQarBaseUnknown_var features;
        EXPECT_EQ(detector->GetScriptFeatures(features), S_OK);
        return features;
    };
    EXPECT_EQ(holders(rule), QarListValQarBaseUnknown_var{rule});
    EXPECT_EQ(holders(reaction).Size(), 0);
    QarIJuxReaction_var(reaction)->SetAction(rule);
    EXPECT_EQ(holders(reaction).Size(), 0);
    QarIJuxReaction_var(reaction)->SetAction(script);
    EXPECT_EQ(holders(reaction), QarListValQarBaseUnknown_var{script});
}

TEST(ScriptRecord, IsAskedAboutOnce)
{
    const QarISpecObject_var pocket = MakeStored("UdfFeature", nullptr, "Pocket"),
                             rule = AddChild(pocket, "parts", MakeStored("RelationExpPg", nullptr, "Rule")),
                             check = AddChild(pocket, "parts", MakeStored("RelationExpCtr", nullptr, "Check"));
    QarDocument* document = QarZebParmServices::GetDocument(pocket);
    document->SetScriptMode(QarIJuxScriptDetector::Ask);
    User user;
    user.answer = 0;
    EXPECT_FALSE(IsAllowed(rule));
    user.answer = QarUserHandler::Yes;
    EXPECT_FALSE(IsAllowed(check));
    EXPECT_TRUE(user.asked.SearchSubString("Pocket") == 1) << user.asked.CastToCharPtr();
    EXPECT_EQ(user.asked.SearchSubString("Pocket", 2), -1);
    document->SetScriptMode(QarIJuxScriptDetector::Allowed);
    EXPECT_FALSE(IsAllowed(AddChild(pocket, "parts", MakeStored("RelationExpPg", nullptr, "Other"))));
}

// Another feature may take its place in memory, and would have its answer.
TEST(ScriptRecord, IsNotFoundOnceItsDocumentIsClosed)
{
    std::optional<KnownDocument> document(std::in_place);
    const QarBaseUnknown_var rule = document->AddRule("let a (Real) a = 1");
    EXPECT_TRUE(Record(rule));
    document.reset();
    EXPECT_FALSE(QarJuxScriptSecurityManager::GetObjectW()->FindRecord(rule));
}

// What a text can start is seen from its stored form.
TEST(ScriptDetector, FindsWhatStartsScripts)
{
    const auto blanks = [](int count) { return QarUnicodeString(std::u16string(count, u' ')); };
    const struct {
        QarUnicodeString text;
        bool isUnsafe;
    } cases[] = {
        {"", false},
        {"a1 = 2", false},
        {"LaunchMacroFromFile(\"a\")", true},
        {"if a1 > 2 launchMACROfromDoc \t\n (a2)", true},
        {"LaunchMacroFromDocument(a2)", false},
        {"LaunchMacroFromDoc", false},
        {"a1 = CallJUXVB(a2, \"\")", true},
        {"a1 = CallJUXVB\u00A0(a2, \"\")", true},
        {"a1->ExecuteVBResource(\"a\")", true},
        {"a1 . ExecuteVBResource (\"a\")", true},
        {"ExecuteVBResource(\"a\")", false},
        {"let let x_1 ( VBScript ) set x_1 = a1", true},
        {"let x (VBScriptType)", false},
        {"let x, y (VBScript)", false},
        {"let x" + blanks(300000) + "(VBScript" + blanks(300000) + ")", true},
        {"LaunchMacroFromDoc" + blanks(300000) + "let" + blanks(300000), false},
    };
    KnownDocument document;
    const QarIZebRelationExp_var rule = document.AddRule("let a (Real) a = 1");
    const QarISpecAttrAccess_var text = QarISpecAttrAccess_var(rule)->GetSpecObject(QARZEB_SPECKEY_relexpr);
    for (const auto& [body, isUnsafe] : cases) {
        text->SetString(QARZEB_SPECKEY_body, body);
        bool found = !isUnsafe;
        EXPECT_EQ(QarIJuxScriptDetector_var(rule)->HasUnsafeCalls(found), S_OK);
        EXPECT_EQ(found, isUnsafe) << body.SubString(0, 40).CastToCharPtr();
    }
}
