/*
 * Builds relations whose inputs have the same name, reads the text they show and hands that text,
 * or a changed one, back to them. Scene supplies an own Width of 1 and two other parts, plate and
 * bolt, with Widths of 2 and 3, so a result tells which of them was meant. In the texts ?Width is
 * the own one where the plain name means another, Width (2) a second one of the same document, and
 * Skeleton\Width one told apart by the alias of its root.
 */
#include "LifeCycleObject.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIJuxAction.h"
#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebFunctionFactory.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebChildParameter.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebParseException.h"
#include "QarZebParser.h"
#include "QarZebParserAction.h"
#include "QarZebRelationFeat.h"
#include "QarZebTermFactory.h"
#include "QarosRelation.h"
#include "SumRelation.h"
#include "TestFolder.h"
#include "any.h"

#include <gtest/gtest.h>

#include <string>

// What a relation shows means the same when it is read again, also where parameters of other documents have the names
// of others.

namespace
{
using Parameters = QarListValQarBaseUnknown_var;

struct Scene {
    explicit Scene(const char* kind = "QarPart") : part(QarDocumentServices::New(kind)) {}
    Scene(const Scene&) = delete;
    ~Scene()
    {
        for (QarDocument* document : {part, plate, bolt}) QarDocumentServices::Remove(document);
    }

    // Its text names the inputs by their places, and the result behind them.
    QarIZebRelationExp_var Make(const std::string& kind, const char* text, Parameters inputs,
                                const char* declaration = "(Width : #In Length) : #Void")
    {
        // The result goes last, so with two inputs a text can call them a1 and a2 and the result
        // a3. QarZeb::False goes with such places; the tests that give the factory a text with
        // real names pass QarZeb::True.
        inputs.Append(result);
        const QarIZebRelationFactory_var factory = part->Containers().front();
        QarIZebRelation_var made;
        if (kind == "formula")
            made = factory->CreateFormula("", "", "", result, &inputs, text, root, QarZeb::False);
        else if (kind == "rule")
            made = factory->CreateProgram("", "", "", &inputs, text, root, QarZeb::False);
        else if (kind == "check")
            made = factory->CreateCheck("", "", "", &inputs, text, root, QarZeb::False);
        else
            made = factory->CreateAction("", "", "", Declare(declaration), &inputs, text, root, QarZeb::False);
        root->Append(made);
        return made;
    }
    // With the own Width and that of the plate this gives 1 + 10*2 = 21, with plate and bolt 2 +
    // 10*3 = 32. The factor makes a mix-up visible: the first pair exchanged would give 12.
    QarIZebRelationExp_var MakeFormula(const Parameters& inputs) { return Make("formula", "a1 + 10*a2", inputs); }
    static QarIZebSignature_var Declare(const char* arguments)
    {
        QarIZebSignature_var signature;
        const std::unique_ptr<const QarZebParseError> error(
            QarZebTermFactory::myFactory_.ParseSignature("action", arguments, signature));
        return signature;
    }

    std::string Shown(const QarIZebRelationExp_var& relation) const
    {
        return relation->Body(QarZeb::False, root).CastToCharPtr();
    }
    // As an editor does when its user confirms the text.
    bool Edit(const QarIZebRelationExp_var& relation, const QarUnicodeString& text, Parameters candidates) const
    {
        // An action has a parser class of its own; for the other kinds Create makes the parser.
        // The candidates come by value, so callers can pass a braced list although Validate wants
        // an address.
        if (QarIJuxAction_var(relation)) return QarZebParserAction(relation, root).Validate(text, &candidates);
        return QarZebParser::Create(relation, root, 0)->Validate(text, &candidates);
    }
    bool Modify(const QarIZebRelationExp_var& relation, const QarUnicodeString& text, Parameters candidates) const
    {
        // The relation is activated even if the text was refused, so a test can then check that
        // the result kept its former value.
        const bool isTaken = relation->Modify(&candidates, text, root, QarZeb::True);
        relation->Activate();
        return isTaken;
    }
    Parameters All() const { return {width, result, ofPlate, ofBolt}; }

    // The order matters: root and the parameters below are made from these documents. A test that
    // closes plate or bolt has to put the reopened document back into its pointer, as the
    // destructor removes all three.
    QarDocument *part, *plate = QarDocumentServices::New("QarPart"), *bolt = QarDocumentServices::New("QarPart");
    const QarIParmPublisher_var root = part->GetLiteralsRoot();
    const QarIZebParm_var width = MakeLength(*part, "Width", 1), result = MakeLength(*part, "Result", 0),
                          ofPlate = MakeLength(*plate, "Width", 2), ofBolt = MakeLength(*bolt, "Width", 3);
};

// Empties the list that it reads, so a call returns what was reported since the last one.
std::string Heard()
{
    std::string heard;
    QarDuvErrorManager& manager = *QarDuvErrorManager::Instance();
    for (const QarJUXError* error : manager.ErrorList("QarJUXError")) heard += error->GetNLSMessage().CastToCharPtr();
    manager.ErrorSettle("QarJUXError", QarErrorScope::Forget);
    return heard;
}
} // namespace

TEST(ShownNames, AConfirmedTextKeepsItsParameters)
{
    const struct {
        const char* name;
        // The ways differ in what they offer: all parameters, the own ones alone, or none. Where
        // the foreign ones aren't offered, they have to come from what the relation already uses.
        void (*confirm)(const Scene& s, const QarIZebRelationExp_var& relation, const char* text);
    } ways[] = {
        {"editor", [](const Scene& s, const auto& relation, const char* text) { s.Edit(relation, text, s.All()); }},
        {"editor that offers only the own ones",
         [](const Scene& s, const auto& relation, const char* text) {
             s.Edit(relation, text, {s.width, s.result});
         }},
        {"Modify", [](const Scene& s, const auto& relation, const char* text) { s.Modify(relation, text, s.All()); }},
        {"Modify without candidates",
         [](const Scene& s, const auto& relation, const char* text) { s.Modify(relation, text, {}); }},
        {"script", [](const Scene&, const auto& relation,
                      const char* text) { QarosRelation_var(relation)->Modify(any(text)->bstrVal); }},
    };
    // The rule a1 = 10*a2 writes to its first input, in two of the three pairs below the Width of
    // the plate. Values therefore shift from round to round, and the test compares parameters and
    // texts instead.
    constexpr std::pair<const char*, const char*> texts[] = {{"formula", "a1 + 10*a2"},
                                                             {"rule", "a3 = a1 + 10*a2"},
                                                             {"rule", "a1 = 10*a2"},
                                                             {"check", "a1 == a2"},
                                                             {"action", "a3 = a1 + 10*a2"}};
    for (const char* document : {"QarPart", "QarProduct"}) {
        Scene scene(document);
        const QarIZebParm_var &own = scene.width, &ofPlate = scene.ofPlate, &ofBolt = scene.ofBolt;
        for (const auto& [kind, text] : texts)
            for (const Parameters& inputs : {Parameters{own, ofPlate}, {ofPlate, own}, {ofPlate, ofBolt}}) {
                // The pairs are own before foreign, foreign before own, and two foreign ones that
                // are both shown as Width. The text of the last pair can't tell them apart by
                // itself, so an unchanged text has to keep what the relation used.
                const QarIZebRelationExp_var relation = scene.Make(kind, text, inputs);
                const Parameters used = *relation->Parameters();
                const std::string shown = scene.Shown(relation);
                for (const auto& [name, confirm] : ways) {
                    confirm(scene, relation, shown.c_str());
                    EXPECT_TRUE(std::ranges::equal(*relation->Parameters(), used, &QarZebRelation::AreSame))
                        << document << ", " << kind << ", " << name << ": " << shown;
                    EXPECT_EQ(scene.Shown(relation), shown);
                }
                // The next relation may write to the same parameters, so this one has to go first.
                LifeCycleObject_var(relation)->remove(0);
            }
    }
}

TEST(ShownNames, AChangedTextMeansWhatItShows)
{
    Scene scene;
    const QarIZebRelationExp_var formula = scene.MakeFormula({scene.width, scene.ofPlate});
    EXPECT_EQ(ValueOf(scene.result), 21);
    const struct {
        const char* text;
        double value;
    } texts[] = {
        {"?Width + 20*Width", 41}, {"10*Width", 20},         {"10*Width + 1m", 21}, {"10*Width + ?Width", 21},
        {"10*?Width", 10},         {"10*Width + ?Width", 21} // beside the reference, the name is another one's
    };
    // Each text is confirmed on the formula that the one before left, so the order of the rows
    // matters. In 10*Width the name still means that of the plate, 10*2 = 20, as in the text
    // before. After 10*?Width the formula uses the own one alone, and the last row has to find the
    // plate again: 20 + 1 = 21.
    for (const auto& [text, value] : texts) {
        EXPECT_TRUE(scene.Edit(formula, text, scene.All())) << text;
        EXPECT_EQ(ValueOf(scene.result), value) << text;
    }
    // Until here Width meant that of the plate, which now isn't offered. Both names are the own
    // one, 1 + 10*1 = 11.
    EXPECT_TRUE(scene.Modify(formula, "?Width + 10*Width", {scene.width, scene.result}));
    EXPECT_EQ(ValueOf(scene.result), 11) << "whoever offers only the own one means that";
}

TEST(ShownNames, AReferenceStandsWhereANameDoes)
{
    Scene scene;
    const QarIZebParmFactory_var parameters = scene.part->Containers().front();
    const QarIZebParm_var list = parameters->CreateParm(QarParmDictionary::ListType, "Items");
    scene.root->Append(list);
    Parameters candidates = {scene.width, scene.result, list};
    const QarIZebRelationFactory_var factory = scene.part->Containers().front();
    // The question mark is tried to the left of an assignment, after set, in conditions, and
    // before an index or a method. List indices start at 1, so Items[1] is 9m. No result occurs
    // twice, so a rule that did nothing would leave the former value and be noticed.
    const struct {
        const char* text;
        double result;
    } rules[] = {
        {"?Result = 5*?Width", 5},
        {"set ?Result = 6m", 6},
        {"if ?Width == 1m { Result = 7m }", 7},
        {"if ?Width==Width and not (?Width == 2m) { Result = 8m }", 8},
        {"?Items = List(9m, 10m) Result = ?Items[1]", 9},
        {"?Items = List(9m, 10m) ?Items [2] = 11m Result = ?Items.GetItem(2)", 11},
    };
    for (const auto& [text, result] : rules) {
        const QarIZebRelation_var rule =
            factory->CreateProgram("", "", "", &candidates, text, scene.root, QarZeb::True);
        scene.root->Append(rule);
        EXPECT_EQ(ValueOf(scene.result), result) << text;
        LifeCycleObject_var(rule)->remove(0);
    }
}

// Whoever copies a text doesn't know which parameters are called alike.
TEST(ShownNames, ATextMeansTheSameInAnotherRelation)
{
    Scene scene;
    const QarIZebParm_var second = MakeLength(*scene.part, "Width", 4);
    // In these cases the first Width gets its question mark beside the second one of the same
    // document, but is plain beside Result. That of the plate is plain beside the second, which
    // keeps its number throughout.
    const struct {
        Parameters inputs;
        const char* shown;
    } cases[] = {
        {{scene.width, second}, "?Width + 10*`Width (2)`"},  {{second, scene.width}, "`Width (2)` + 10*?Width"},
        {{second, scene.ofPlate}, "`Width (2)` + 10*Width"}, {{scene.ofPlate, second}, "Width + 10*`Width (2)`"},
        {{second, scene.result}, "`Width (2)` + 10*Result"}, {{scene.width, scene.result}, "Width + 10*Result"},
    };
    const QarIZebRelationFactory_var factory = scene.part->Containers().front();
    const QarIZebParm_var output = MakeLength(*scene.part, "Output", 0);
    for (const auto& [inputs, text] : cases) {
        const QarIZebRelation_var check = scene.Make("check", "a1 + 10*a2 > 0m", inputs);
        EXPECT_EQ(scene.Shown(check), std::string(text) + " > 0m");
        Parameters candidates = inputs;
        // If the plate's Width is an input, the inputs alone are offered, as the own Width would
        // compete for the plain name. Otherwise the own parameters are offered, whether the text
        // uses them or not.
        if (!candidates.Locate(scene.ofPlate)) candidates = {second, scene.width, scene.result};
        for (int i = 0; i < 2; ++i) {
            const QarIZebRelation_var typed =
                factory->CreateFormula("", "", "", output, &candidates, text, scene.root, QarZeb::True);
            EXPECT_TRUE(typed && *typed->InParameters() == inputs) << text << Heard();
            // The second round offers the same in reverse, as the order of the candidates mustn't
            // decide what a name means.
            std::ranges::reverse(candidates);
        }
    }
}

TEST(ShownNames, ANumberedNameStaysWhatItIsShownForBesideOneThatIsReallyCalledSo)
{
    Scene scene;
    const QarIZebParm_var second = MakeLength(*scene.part, "Width", 4);
    scene.ofPlate->Rename("Width (2)");
    const QarIZebRelationExp_var formula = scene.Make("formula", "a1", {second});
    ASSERT_EQ(scene.Shown(formula), "`Width (2)`");
    // Two candidates fit the name: the second own Width, which is shown with this number, and the
    // plate's parameter, which is now really called so. The formula showed the first of them,
    // hence 10*4 = 40 and not 10*2 = 20.
    EXPECT_TRUE(scene.Edit(formula, "10*`Width (2)`", {scene.width, second, scene.result, scene.ofPlate}));
    EXPECT_EQ(ValueOf(scene.result), 40);
}

TEST(ShownNames, ANewArgumentHidesParameters)
{
    Scene scene;
    Parameters candidates = scene.All();
    for (const Parameters& inputs : {Parameters{scene.width, scene.width}, {scene.ofPlate, scene.ofPlate}}) {
        const QarIZebRelationExp_var action =
            scene.Make("action", "a3 = a1 + a2", inputs, "(Depth : #In Length) : #Void");
        // The shown text says Width twice. Once the argument is called Width instead of Depth, the
        // same text speaks of the argument, whether the parameter was the own or a foreign one,
        // and no input is left.
        EXPECT_TRUE(QarIJuxAction_var(action)->ModifyAction(&candidates, "(Width : #In Length) : #Void",
                                                            scene.Shown(action).c_str(), scene.root, QarZeb::True));
        EXPECT_EQ(action->InParameters()->Size(), 0) << scene.Shown(action);
    }
}

// Unlike a new text, one that was taken goes on when a parameter gets the name of its variable.
TEST(ShownNames, ALocalVariableHidesParameters)
{
    Scene scene;
    const struct {
        QarIZebParm_var input;
        const char* shown;
    } cases[] = {{scene.width, "let Width = 3 Result = Width*?Width"},
                 {scene.ofPlate, "let Width = 3 Result = Width*Width"},
                 {scene.result, "let Width = 3 Result = Width*Result"}};
    for (const auto& [input, shown] : cases) {
        // Here a1 is the input and a2 the result that Make appends. For the plate the shown text
        // has Width*Width, first the variable and then the parameter, and confirming it mustn't
        // turn both into the variable. The own one is told apart by its question mark.
        const QarIZebRelationExp_var rule = scene.Make("rule", "let Width = 3 a2 = Width*a1", {input});
        EXPECT_EQ(scene.Shown(rule), shown);
        EXPECT_TRUE(scene.Edit(rule, shown, scene.All())) << shown << Heard();
        EXPECT_TRUE(scene.Modify(rule, shown, scene.All())) << shown << Heard();
        EXPECT_EQ(scene.Shown(rule), shown);
        LifeCycleObject_var(rule)->remove(0);
    }
}

TEST(ShownNames, ThoseShownAlikeAreNotTakenForEachOther)
{
    Scene scene;
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarIZebRelationExp_var formula = scene.MakeFormula({scene.ofPlate, scene.ofBolt});
    ASSERT_EQ(scene.Shown(formula), "Width + 10*Width");
    // Tries both ways and returns the messages of both. The formula has to stay as it was, 2 +
    // 10*3 = 32.
    const auto refuse = [&](const char* text) {
        EXPECT_FALSE(scene.Edit(formula, text, scene.All())) << text;
        EXPECT_FALSE(scene.Modify(formula, text, {})) << text;
        EXPECT_EQ(ValueOf(scene.result), 32);
        return Heard();
    };
    const std::string advice = refuse("Width + 20*Width"), lead = "and write: ";
    ASSERT_NE(advice.find(lead), advice.npos) << advice;
    // Cuts out what the last message says to write. The test uses it as it stands once the bolt's
    // root has its alias, so the advice has to work to the letter: 2 + 20*3 = 62.
    const std::string written = advice.substr(advice.rfind(lead) + lead.size());
    QarIAlias_var(scene.bolt->GetLiteralsRoot())->SetAlias("Skeleton");
    EXPECT_TRUE(scene.Edit(formula, ("Width + 20*" + written).c_str(), scene.All())) << written;
    EXPECT_EQ(ValueOf(scene.result), 62);

    const QarIAlias_var rootOfPlate = scene.plate->GetLiteralsRoot();
    rootOfPlate->SetAlias("Skeleton");
    EXPECT_FALSE(scene.Edit(formula, "Skeleton\\Width + 30*Skeleton\\Width", scene.All()));
    EXPECT_EQ(Heard(),
              "Line 1: Several parameters of this text are called \"Skeleton\\Width\". Give one of them another name.")
        << "the usual advice is what was typed";
    rootOfPlate->SetAlias("");

    // Both parameters now lie in the plate, where the alias of a root can't tell them apart, so
    // the message asks for another name. After the renaming the text is clear: 2 + 20*4 = 82.
    const QarIZebParm_var second = MakeLength(*scene.plate, "Width", 4);
    LifeCycleObject_var(formula)->remove(0);
    const QarIZebRelationExp_var ofOne = scene.MakeFormula({scene.ofPlate, second});
    EXPECT_FALSE(scene.Edit(ofOne, "Width + 20*Width", {scene.ofPlate, second}));
    EXPECT_EQ(Heard(), "Line 1: Several parameters of this text are called \"Width\". Give one of them another name.");
    second->Rename("Depth");
    EXPECT_TRUE(scene.Edit(ofOne, "Width + 20*Depth", {scene.ofPlate, second}));
    EXPECT_EQ(ValueOf(scene.result), 82);
}

TEST(ShownNames, TheNameOfARootTellsParametersApart)
{
    constexpr void (*ways[])(const Scene& s, const QarIZebRelationExp_var& formula, const char* text) = {
        [](const Scene& s, const auto& formula, const char* text) { s.Edit(formula, text, s.All()); },
        [](const Scene& s, const auto& formula, const char* text) { s.Modify(formula, text, s.All()); },
        [](const Scene&, const auto& formula, const char* text) {
            QarosRelation_var(formula)->Modify(any(text)->bstrVal);
        }};
    // The formula on the bolt alone shows no plain Width, so the name means the own one: 1 + 20*3
    // = 61. In the formula on both, Width already stands for that of the plate, and the same text
    // gives 2 + 20*3 = 62.
    constexpr const char* changed = "Width + 20*Skeleton\\Width";
    for (const char* document : {"QarPart", "QarProduct"})
        for (const auto& change : ways) {
            Scene scene(document);
            QarIAlias_var(scene.bolt->GetLiteralsRoot())->SetAlias("Skeleton");
            const QarIZebRelationExp_var ofBolt = scene.Make("formula", "2*a1", {scene.ofBolt});
            EXPECT_EQ(scene.Shown(ofBolt), "2*Skeleton\\Width");
            change(scene, ofBolt, changed);
            EXPECT_EQ(scene.Shown(ofBolt), changed) << document;
            EXPECT_EQ(ValueOf(scene.result), 61) << document << ": the own one is meant";
            LifeCycleObject_var(ofBolt)->remove(0);

            const QarIZebRelationExp_var ofBoth = scene.MakeFormula({scene.ofPlate, scene.ofBolt});
            EXPECT_EQ(scene.Shown(ofBoth), "Width + 10*Skeleton\\Width");
            change(scene, ofBoth, changed);
            EXPECT_EQ(ValueOf(scene.result), 62) << document << ": that of the plate is shown so";
        }
}

// The user of the other document doesn't know of this one.
TEST(ShownNames, ATextFollowsWhatHappensElsewhere)
{
    const TestFolder folder;
    const QarErrorScope errors(QarErrorScope::Forget);
    Scene scene;
    scene.ofPlate->Rename("Height");
    scene.part->EnableUndo(1);
    const QarIZebRelationExp_var formula = scene.MakeFormula({scene.width, scene.ofPlate});
    ASSERT_EQ(scene.Shown(formula), "Width + 10*Height");
    scene.ofPlate->Rename("Width");
    const auto confirm = [&](const char* when) {
        EXPECT_EQ(scene.Shown(formula), "?Width + 10*Width") << when;
        EXPECT_TRUE(scene.Edit(formula, "?Width + 10*Width", scene.All())) << when;
        EXPECT_EQ(ValueOf(scene.result), 21) << when;
    };
    confirm("renamed");
    ASSERT_EQ(QarDocumentServices::SaveAs(scene.plate, folder.Path("plate")), S_OK);
    QarDocumentServices::Remove(scene.plate);
    // In a part the input from a closed document loses its name in the text, and with it the own
    // Width loses its question mark. A product keeps the name, as the next test shows.
    EXPECT_EQ(scene.Shown(formula), "Width + 10*????");
    scene.plate = QarDocumentServices::Open(folder.Path("plate"));
    confirm("opened");
    // Closing the step before and after the edit lets Undo take back the factor 20 alone. The
    // confirmation between Undo and Redo hands in an unchanged text and mustn't cost the step that
    // Redo needs.
    scene.part->CloseUndoStep();
    EXPECT_TRUE(scene.Edit(formula, "?Width + 20*Width", scene.All()));
    EXPECT_EQ(ValueOf(scene.result), 41);
    scene.part->CloseUndoStep();
    scene.part->Undo();
    confirm("undone");
    scene.part->Redo();
    EXPECT_EQ(ValueOf(scene.result), 41);
}

// Nobody can offer its parameter then.
TEST(ShownNames, AClosedDocumentIsMeantByTheNameThatIsShown)
{
    const TestFolder folder;
    const QarErrorScope errors(QarErrorScope::Forget);
    for (bool (Scene::*change)(const QarIZebRelationExp_var&, const QarUnicodeString&, Parameters) const :
         {&Scene::Edit, &Scene::Modify}) {
        Scene scene("QarProduct");
        const QarIZebRelationExp_var formula = scene.Make("formula", "10*a1", {scene.ofPlate});
        ASSERT_EQ(QarDocumentServices::SaveAs(scene.plate, folder.Path("plate")), S_OK);
        QarDocumentServices::Remove(scene.plate);
        ASSERT_EQ(scene.Shown(formula), "10*Width");
        // While a plate is open, offering the own Width alone makes the plain name mean that one.
        // Here the plate is closed and the formula shows Width for it, so the name stays with it,
        // and its last value 2 still counts: 20, 40 and 1 + 40 = 41.
        for (const auto& [text, value] : {std::pair("10*Width", 20), {"20*Width", 40}, {"?Width + 20*Width", 41}}) {
            EXPECT_TRUE((scene.*change)(formula, text, {scene.width, scene.result})) << text;
            EXPECT_EQ(ValueOf(scene.result), value) << text;
        }
        scene.plate = QarDocumentServices::Open(folder.Path("plate"));
        EXPECT_EQ(ValueOf(scene.result), 41);
    }
}

TEST(ShownNames, NoneIsGuessedWhileTheRootThatToldThemApartIsClosed)
{
    const TestFolder folder;
    const QarErrorScope errors(QarErrorScope::Forget);
    Scene scene("QarProduct");
    QarIAlias_var(scene.bolt->GetLiteralsRoot())->SetAlias("Skeleton");
    const QarIZebRelationExp_var formula = scene.MakeFormula({scene.ofPlate, scene.ofBolt});
    ASSERT_EQ(QarDocumentServices::SaveAs(scene.bolt, folder.Path("bolt")), S_OK);
    QarDocumentServices::Remove(scene.bolt);
    // The alias is gone with the closed document, so both inputs are shown as plain Width. A
    // changed text is then refused, and the own Width isn't taken instead although it is offered.
    ASSERT_EQ(scene.Shown(formula), "Width + 10*Width");
    EXPECT_FALSE(scene.Edit(formula, "Width + 20*Width", {scene.width, scene.result}));
    EXPECT_NE(Heard().find("Several parameters"), std::string::npos);
    scene.bolt = QarDocumentServices::Open(folder.Path("bolt"));
    // The bolt's Width isn't among the candidates, but the formula uses it and its alias is back:
    // 2 + 20*3 = 62.
    EXPECT_TRUE(scene.Edit(formula, "Width + 20*Skeleton\\Width", {scene.result, scene.ofPlate}));
    EXPECT_EQ(ValueOf(scene.result), 62);
}

TEST(ShownNames, ATextThatIsReadLaterKeepsItsParameters)
{
    Scene scene;
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarIZebRelationFactory_var factory = scene.part->Containers().front();
    const QarIZebExpressionFactory_var texts = factory;
    std::vector<QarIZebRelationExp_var> formulas;
    // The expression calls its arguments x and y, which belong to the parameters by place. No
    // function Awaited exists yet, so the text has to wait, and by name the parameters of the
    // second pair couldn't be told apart later.
    for (Parameters parameters : {Parameters{scene.width, scene.ofPlate}, {scene.ofPlate, scene.ofBolt}}) {
        const QarIZebExpression_var text =
            texts->CreateFunctionalExpression("", "", "(x: #In Length, y: #In Length): Length", "Awaited(x + 10*y)");
        parameters.Append(MakeLength(*scene.part, "", 0));
        formulas.push_back(
            factory->CreateRelation("", "", "", &parameters, text->Type(), text, QarZeb::True, QarZeb::False));
    }
    const QarIZebFunctionFactory_var functions = QarZebGlobalFunctions::GetFunctionFactory();
    // Hands its argument through, so the output shows the sum itself.
    const auto same = [](Parameters* arguments, const QarIZebParm_var& result, const QarZebEvalContext*) {
        result->Valuate(ValueOf((*arguments)[1]));
    };
    functions->CreateFunction("Awaited", QarParmDictionary::LengthType, same, nullptr, QarIZebSignature::FunctionMode)
        ->AddArgument(functions->CreateArg("x", "Length", QarIZebArg::In));
    // With the function there, the text is read again. The sums 1 + 10*2 = 21 and 2 + 10*3 = 32
    // show that the parameters kept their places.
    for (const QarIZebRelationExp_var& formula : formulas) {
        EXPECT_EQ(QarCast<QarZebRelationFeat>(formula)->UpgradeExpression(), S_OK);
        EXPECT_EQ(ValueOf((*formula->OutParameters())[1]), formula == formulas.front() ? 21 : 32);
    }
}

TEST(ShownNames, AnOpenEditorGoesOnWithWhatItShows)
{
    Scene scene;
    const QarErrorScope errors(QarErrorScope::Forget);
    Parameters candidates = scene.All();
    // The relations don't use this one, but it is offered and shares a name with the plate's
    // parameter.
    const QarIZebParm_var height = MakeLength(*scene.part, "Height", 4);
    candidates.Append(height);
    scene.ofPlate->Rename("Height");
    for (const auto& [kind, text] : {std::pair("formula", "a1 + 10*a2"), {"action", "a3 = a1 + 10*a2"}}) {
        const QarIZebRelationExp_var relation = scene.Make(kind, text, {scene.width, scene.ofPlate});
        const std::unique_ptr<QarZebParser> editor = QarIJuxAction_var(relation)
                                                         ? std::make_unique<QarZebParserAction>(relation, scene.root)
                                                         : QarZebParser::Create(relation, scene.root, 0);
        // The editor stays open across the renamings. The foreign parameter is called first like
        // the own Width, then like no other, then like the own Height. It ends with the name it
        // began with, so the second kind of relation starts from the same names.
        for (const char* name : {"Width", "Depth", "Height"}) {
            scene.ofPlate->Rename(name);
            EXPECT_TRUE(editor->Validate(editor->Body(), &candidates)) << kind << " " << name;
            EXPECT_EQ(*relation->InParameters(), (Parameters{scene.width, scene.ofPlate})) << kind << " " << name;
        }
        LifeCycleObject_var(relation)->remove(0);
    }
}
