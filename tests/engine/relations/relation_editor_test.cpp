/*
 * Gives texts to relations through QarZebParser, as a user would type them, and tests what is
 * accepted, what is said about it and what the relation is afterwards. The fixture RelationEditor
 * supplies four lengths in a document; Edit validates a text with a fresh parser and returns what
 * Heard collects from message boxes and the error manager, while valid keeps the verdict. Heard
 * empties both sources, so a call reports what came since the one before. Later tests use parsers
 * directly to cover undo, reused readings, laws, expressions and the calls written into the
 * journal.
 */
#include "KnownDocument.h"
#include "LifeCycleObject.h"
#include "QarCallbackManager.h"
#include "QarDuvErrorManager.h"
#include "QarIExecLogEnv.h"
#include "QarIParmEvents.h"
#include "QarIParmValuator.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarJournalItem.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarUserHandler.h"
#include "QarZebContext.h"
#include "QarZebMajordomeDocument.h"
#include "QarZebParsedBody.h"
#include "QarZebParser.h"
#include "QarZebParserAction.h"
#include "QarZebRelationFeat.h"
#include "QarZebSetting.h"
#include "QarZebSwitches.h"
#include "TestDocument.h"
#include "TestDriver.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>

// What becomes of a text that a user types for a relation.

namespace
{
// Stands in for the user as long as it lives: a box is answered with Yes at once and its text kept
// for the tests. The handler is a global one, and the destructor sets it to null rather than to a
// former one, so two of these must not overlap.
class ShownBoxes : public QarUserHandler
{
  public:
    ShownBoxes() { QarUserHandler::Set(this); }
    ~ShownBoxes() override { QarUserHandler::Set(nullptr); }

    int Show(const QarShown& box) override
    {
        text += box.kind + ": " + box.text + "\n";
        return Yes;
    }

    QarUnicodeString text;
};

class RelationEditor : public testing::Test, protected KnownDocument
{
  protected:
    // What was wrong since the last look, and what the user was shown.
    std::string Heard()
    {
        // Takes the boxes and empties them in one go. They come before the errors in the result,
        // which matters to a test that expects both.
        std::string heard = std::exchange(boxes.text, "").CastToCharPtr();
        QarDuvErrorManager& manager = *QarDuvErrorManager::Instance();
        for (const QarJUXError* error : manager.ErrorList("QarJUXError"))
            heard += error->ToString().CastToCharPtr() + std::string("\n");
        // The errors have to be settled after they were read, or the next call would report them
        // again.
        manager.ErrorSettle("QarJUXError", QarErrorScope::Forget);
        return heard;
    }

    // Returns what was said and leaves the verdict in valid, since a text can be accepted and
    // still be complained about.
    std::string Edit(const QarIZebRelation_var& relation, const char* text)
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        QarListValQarBaseUnknown_var candidates = Parameters();
        valid = QarZebParser::Create(relation, Get().GetLiteralsRoot(), 0)->Validate(text, &candidates);
        return Heard();
    }

    static std::string Text(const QarIZebRelationExp_var& relation)
    {
        return relation->Body(QarZeb::True, NULL_var).CastToCharPtr();
    }

    // Lengths count in metres, so a is 1 mm and b is 2 mm. The sum a + b gives 0.003, the value
    // that many tests look for.
    const QarIZebParm_var a = AddLength("a", 0.001), b = AddLength("b", 0.002), c = AddLength("c", 0),
                          d = AddLength("d", 0);
    ShownBoxes boxes;
    bool valid = false;
};
} // namespace

TEST_F(RelationEditor, SaysWhatIsWrongAndKeepsWhatTheRelationWas)
{
    const QarIZebRelation_var formula = AddFormula(c, "a + b"), rule = AddRule("d = a + b"), check = AddCheck("a < b"),
                              constraint = AddConstraint("a < 5mm", 0);
    // A name that looks like a comparison. The row with this name in backquotes has to read it as
    // one parameter of 10 mm and not as a comparison of a and b.
    AddLength("a < b", 0.01);
    const struct {
        const QarIZebRelation_var& relation;
        const char* text;
        // A text that isn't valid must leave the former one in place. mayBeActive is false where
        // the text is taken but its relation has to stay off: a rule that also writes c collides
        // with the formula, which computes c already.
        bool isValid, mayBeActive;
        const char* heard;
    } cases[] = {
        {formula, "3*a", true, true, ""},
        {formula, "a + 5deg", true, true,
         "Line 1: The units can't be combined: Length + Angle. The text is used all the same, as if 5rad were 5m.\n"},
        {formula, "\na +", false, true,
         "Line 2: This text can't be understood. A value is expected here, not the end of the text.\n"},
        {formula, "\"steel\"", false, true, "This gives a value of type String, but Length is expected.\n"},
        {rule, "if a > 1 d = a", true, true,
         "Line 1: The units can't be combined: Length > plain number. The text is used all the same, as if 5 were 5m. "
         "A number needs its unit, as in 5mm.\n"},
        {rule, "d = a\n c = a", true, false,
         "\"Rule.1\" can't be active: \"Formula.1\" computes its result already.\n"},
        {check, "a > 0mm and b > 0mm", true, true, ""},
        {check, "a > b + 3", true, true,
         "Line 1: The units can't be combined: Length + plain number. The text is used all the same, as if 5 were 5m. "
         "A number needs its unit, as in 5mm.\n"},
        {check, "a", false, true, "Line 1: This gives a value of type Length, but Boolean is expected.\n"},
        {constraint, "a + b >= 2.5mm", true, true, ""},
        {constraint, "`a < b` > 5mm", true, true, ""},
        {constraint, "a > 5deg", true, true,
         "Line 1: The units can't be combined: Length > Angle. The text is used all the same, as if 5rad were 5m.\n"},
        {constraint, "a <> 1mm", true, true, ""},
        {constraint, "a <= ", false, true,
         "Line 1: This text can't be understood. A number such as 5mm is expected here, not the end of the text.\n"},
        {constraint, "a <= b", false, true,
         "Error: The right side of an optimisation constraint has to be a number, as in: width <= 10mm\n"},
        {rule, "d = a d = z", false, true, "Line 1: There is no parameter or variable named \"z\" here.\n"},
    };
    // The same words are expected whether the relation is on or off, so a conflict is told even to
    // a relation that is off.
    for (const bool isActive : {true, false})
        for (const auto& row : cases) {
            SCOPED_TRACE(row.text);
            // Earlier rows may have changed these two, and the rule must not write c when the
            // formula is tried. The check and the constraint keep their last valid text, which is
            // why the former text is read from the relation.
            Edit(formula, "a + b");
            Edit(rule, "d = a + b");
            isActive ? row.relation->Activate() : row.relation->Desactivate();
            const std::string former = Text(row.relation);
            // A relation that is off must take a new text without computing, so d has to keep this
            // value then.
            const double value = ValueOf(d);
            EXPECT_EQ(Edit(row.relation, row.text), row.heard);
            EXPECT_EQ(valid, row.isValid);
            EXPECT_EQ(Text(row.relation), row.isValid ? row.text : former);
            EXPECT_EQ(row.relation->IsActivated(), isActive && row.mayBeActive);
            EXPECT_TRUE(isActive || ValueOf(d) == value);
            // A row may have switched the formula off. It has to compute c again before the next
            // row, or the rule that writes c would meet no conflict.
            formula->Activate();
        }
}

// Whoever reads the activity would follow it, and whoever listens would act on it.
TEST_F(RelationEditor, NobodyHearsOfTheActivityOfARelationThatGetsAnotherText)
{
    // Static, because the callback has to be a plain function, and a lambda that captures
    // something can't become one.
    static int heard = 0;
    const auto count = [](const char*, void*, QarNotification*, void*, int) { ++heard; };
    const std::pair<QarIZebRelation_var, const char*> cases[] = {{AddFormula(c, "a + b"), "3*a"},
                                                                 {AddRule("d = a + b"), "d = 2*b"},
                                                                 {AddCheck("a < b"), "a > 1mm"},
                                                                 {AddConstraint("a < 5mm", 0), "b < 5mm"}};
    for (const auto& [relation, text] : cases) {
        SCOPED_TRACE(text);
        const QarIZebParm_var activity = relation->ActivityFacet();
        AddCallback(nullptr, activity, QarIParmEvents_var(activity)->GetChangeValueNotification(), +count);
        const std::string former = Text(relation);
        // The empty text is one of the three and the former text comes last, so emptying a
        // relation and filling it again are tested too.
        for (const char* next : {text, "", former.c_str()})
            for (const bool isActive : {true, false}) {
                isActive ? relation->Activate() : relation->Desactivate();
                // Reset after the switch, whose own notification is expected. What counts from
                // here on comes from editing.
                heard = 0;
                Edit(relation, next);
                // A refused text given through the other kind of editor must be as silent as an
                // accepted one. With numbered names, a1 stands for the first parameter.
                QarZebParser::CreateNumbered(relation)->Validate("a1 +", nullptr);
                EXPECT_EQ(heard, 0);
                EXPECT_EQ(relation->IsActivated(), isActive);
            }
    }
}

// A division by zero is a matter of the values and not of the text. The text is therefore accepted
// and the relation stays active, and the error must not get out of Validate.
TEST_F(RelationEditor, AnEvaluationThatFailsDoesNotLeaveAsAnException)
{
    const QarIZebRelation_var formula = AddFormula(c, "a + b");
    QarListValQarBaseUnknown_var candidates = Parameters();
    EXPECT_TRUE(QarZebParser::Create(formula, Get().GetLiteralsRoot(), 0)->Validate("a/0", &candidates));
    EXPECT_EQ(Text(formula), "a/0");
    EXPECT_TRUE(formula->IsActivated());
}

TEST_F(RelationEditor, TakesATextThatWasReadAlready)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarIZebRelation_var formula = AddFormula(c, "a + b"), rule = AddRule("d = a + b");
    const QarISpecObject_var root = Get().GetLiteralsRoot();
    // Has no relation, just the kind of a formula and the type of a as the result. It shows
    // whether a reading can be judged apart from the relation that it was made for.
    const auto test = QarZebParser::Create(formula->Type(), "a", root, nullptr, a->Type()); // of no relation
    const struct {
        const QarIZebRelation_var& relation;
        const char* text;
        bool isValid;
    } cases[] = {{formula, "3*a", true}, {formula, "3*", false}, {rule, "d = 2*a", true}, {rule, "d = 2*z", false}};
    for (const auto& [relation, text, isValid] : cases) {
        const std::string former = Text(relation);
        QarZebMajordomeDocument names(root);
        // The text is read once, and the same reading then goes to the relation's own parser and
        // to the one without relation.
        const QarZebParsedBody read = QarCast<QarZebRelationFeat>(relation)->ReadText(names, text);
        EXPECT_EQ(QarZebParser::Create(relation, root, 0)->Take(read), isValid) << text;
        EXPECT_EQ(Text(relation), isValid ? text : former);
        // The reading of a rule is refused even if it has no faults, since this parser expects a
        // formula.
        EXPECT_EQ(test->Take(read), isValid && relation == formula) << text;
    }
    // The faulty texts came after the valid ones and must not have disturbed them: 3 * 0.001 and 2
    // * 0.001.
    EXPECT_DOUBLE_EQ(ValueOf(c), 0.003);
    EXPECT_DOUBLE_EQ(ValueOf(d), 0.002);
}

// Without a parameter of that name, E is the number 2.71828. Once a parameter E exists, the same
// letters mean that one, so an equal text is no reason to skip the reading.
TEST_F(RelationEditor, AnEqualTextIsReadAgainOnceANameInItMeansSomethingElse)
{
    // The formula shows the change in its value, the action in its list of inputs.
    const QarIZebRelation_var formula = AddFormula(c, "a*E"), action = AddAction("", "d = a*E");
    const auto edit = [&] {
        QarListValQarBaseUnknown_var candidates = Parameters();
        EXPECT_TRUE(QarZebParserAction(action, Get().GetLiteralsRoot()).Validate("d = a*E", &candidates));
        EXPECT_EQ(Edit(formula, "a*E"), "");
        Get().CloseUndoStep();
    };
    // Closes the step that made the relations, so that the first edit starts one of its own.
    Get().CloseUndoStep();
    edit();
    EXPECT_DOUBLE_EQ(ValueOf(c), 0.00271828);
    // As a number, E is no input. After the parameter is added, the list has to contain it as
    // well.
    EXPECT_EQ(*action->InParameters(), QarListValQarBaseUnknown_var{a});
    const QarIZebParm_var e = AddReal("E", 200);
    Get().CloseUndoStep();
    // The second round meets text and meanings that are the same as before and has to leave no
    // undo step. Otherwise the single undo below would take back nothing visible.
    for (int i = 0; i < 2; ++i) edit();
    EXPECT_DOUBLE_EQ(ValueOf(c), 0.2);
    EXPECT_EQ(*action->InParameters(), (QarListValQarBaseUnknown_var{a, e}));
    Get().Undo(); // the first edit, since the second one changed nothing
    EXPECT_DOUBLE_EQ(ValueOf(c), 0.00271828);
}

TEST_F(RelationEditor, OneEditorTakesTheFormerTextBack)
{
    const QarIZebRelation_var formula = AddFormula(c, "a + b");
    // Both editors work on the same formula, and both texts mean b - a, which is 0.001. The
    // numbered one calls the parameters a1 and a2 in the order of the formula.
    const std::pair<std::unique_ptr<QarZebParser>, const char*> cases[] = {
        {QarZebParser::Create(formula, Get().GetLiteralsRoot(), 0), "b - a"},
        {QarZebParser::CreateNumbered(formula), "a2 - a1"},
    };
    for (const auto& [editor, other] : cases) {
        // The former text comes from the editor itself, because it has to be written with the
        // names which that editor understands. Taking it back also leaves the formula at a + b for
        // the second case.
        const QarUnicodeString former = editor->Body();
        QarListValQarBaseUnknown_var candidates = Parameters();
        EXPECT_TRUE(editor->Validate(other, &candidates));
        EXPECT_DOUBLE_EQ(ValueOf(c), 0.001) << other;
        EXPECT_TRUE(editor->Validate(former, &candidates));
        EXPECT_DOUBLE_EQ(ValueOf(c), 0.003) << other;
    }
}

// A relation without text becomes active with its first valid one, even if it was switched off
// before. From then on, the switch is left as the user has set it.
TEST_F(RelationEditor, TheFirstTextActivates)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarIZebRelation_var formula = AddFormula(c, "");
    formula->Desactivate();
    const auto parser = QarZebParser::Create(formula, Get().GetLiteralsRoot(), 0);
    QarListValQarBaseUnknown_var candidates = Parameters();
    // Drops what making an empty formula may have caused, so that the next look shows the new
    // parser alone.
    Heard();
    // An empty text isn't valid, but merely opening an editor on it must not bring up a complaint.
    EXPECT_FALSE(QarZebParser::Create(formula, Get().GetLiteralsRoot(), 0)->IsValid());
    EXPECT_EQ(Heard(), "");
    // A refused text doesn't count as the first one: the formula stays off, and the next valid
    // text still activates it.
    EXPECT_FALSE(parser->Validate("a +", &candidates));
    EXPECT_FALSE(formula->IsActivated());
    EXPECT_TRUE(parser->Validate("a + b", &candidates));
    EXPECT_TRUE(formula->IsActivated());
    EXPECT_EQ(ValueOf(c), 0.003);
    formula->Desactivate();
    EXPECT_TRUE(parser->Validate("a", &candidates));
    EXPECT_FALSE(formula->IsActivated());
}

TEST_F(RelationEditor, UndoBringsTheFormerTextBack)
{
    const QarIZebRelation_var formula = AddFormula(c, "a + b");
    // Separates making the formula from editing it, or the undo would take back the formula
    // together with its new text.
    Get().CloseUndoStep();
    Edit(formula, "3*a");
    Get().CloseUndoStep();
    EXPECT_EQ(ValueOf(c), 0.003);
    Get().Undo();
    EXPECT_EQ(Text(formula), "a + b");
    // The text alone doesn't prove that the formula works again. With a at 0.002 it has to compute
    // 0.002 + 0.002.
    a->Valuate(0.002);
    EXPECT_EQ(ValueOf(c), 0.004);
}

QAR_INTERFACE(QarIDimCst);

// Has no methods of its own: a feature that answers to this interface is enough for the test with
// dimensions.
class QarIDimCst : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDimCst)
};

namespace
{
class TestDimension : public TestDriver, public virtual QarIDimCst
{
    QAR_CLASS(TestDimension, TestDriver, QarIDimCst)
};
// Ties the class to the feature type of the same name. An instance that MakeFeature creates with
// this type therefore answers to QarIDimCst.
QAR_EXTENSION(TestDimension, "TestDimension");

// Declares the type first, so that a feature can be made of it without a catalogue, and then puts
// an instance into the container.
QarISpecObject_var MakeFeature(QarContainer& container, const char* lateType, const char* name)
{
    return QarStartUps::Declare(lateType, nullptr)->Instanciate(name, &container);
}
} // namespace

TEST_F(RelationEditor, WarnsOfDimensionsThatMayDependOnTheResult)
{
    QarContainer& container = *Get().Containers().front();
    const QarISpecObject_var dimension = MakeFeature(container, "TestDimension", "gap");
    const QarIZebParm_var width = QarIZebParmFactory_var(&container)->CreateLength("width", 0.001);
    AddChild(dimension, "value", width);
    const QarIZebRelation_var formula = AddFormula(c, "a");
    QarListValQarBaseUnknown_var candidates{width};
    const auto parser = QarZebParser::Create(formula, Get().GetLiteralsRoot(), 0);
    // Being part of a dimension is no reason to warn. The width has no driver yet, so the formula
    // can't close a circle through the geometry.
    EXPECT_TRUE(parser->Validate("2*gap\\width", &candidates));
    EXPECT_EQ(Heard(), "");
    // Makes the dimension the driver of its own width. The same text is still valid afterwards,
    // but now it brings up a warning in a box.
    width->SetRelation(dimension, QarZeb::False);
    EXPECT_TRUE(parser->Validate("2*gap\\width", &candidates));
    EXPECT_EQ(Heard(),
              "Warning: The relation uses the dimension \"gap\\width\", which the geometry computes. If that depends "
              "on the relation's result, they never settle.\n");
}

TEST_F(RelationEditor, RefusesObjectsOfSeveralParts)
{
    QarListValQarBaseUnknown_var candidates{c};
    for (const char* name : {"near", "close", "far"}) {
        // "far" goes into a container of its own, while "near" and "close" share the first one.
        QarContainer& container = *name == 'f' ? Get().AddContainer("other") : *Get().Containers().front();
        QarIZebParm_var object;
        // A rule takes objects as parameters, so each feature is wrapped in one. Renaming it gives
        // the name that the texts use.
        QarZebRelation::ParameterFromSpec(MakeFeature(container, "TestPart", name), object);
        object->Rename(name);
        candidates.Append(object);
    }
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarIZebRelation_var rule = AddRule("");
    const auto parser = QarZebParser::Create(rule, Get().GetLiteralsRoot(), 0);
    // Two objects of the same container are accepted, which shows that the refusal after it is due
    // to the containers and not to comparing objects.
    EXPECT_TRUE(parser->Validate("if near == close c = 1mm", &candidates));
    EXPECT_FALSE(parser->Validate("if near == far c = 1mm", &candidates));
    EXPECT_EQ(Heard(), "The relation uses objects of several parts of a product. It can use those of one part only.\n");
}

TEST_F(RelationEditor, ARelationThatReadsObjectsBecomesSynchronousInOlderVersions)
{
    QarIZebParm_var object;
    QarZebRelation::ParameterFromSpec(MakeFeature(*Get().Containers().front(), "TestPart", "part"), object);
    object->Rename("part");
    for (const int version : {1, 0}) {
        // Holds for one round of the outer loop, in which both kinds of rule are tried.
        const QarZebSetting present(QarZebVersion12, version);
        for (const bool readsObject : {true, false}) {
            const QarIZebRelation_var rule = AddRule("");
            // Starts asynchronous, so that a synchronous rule afterwards must have been changed by
            // the editor.
            rule->SetSynchronous(QarZeb::False);
            QarListValQarBaseUnknown_var candidates{c, object};
            const auto parser = QarZebParser::Create(rule, Get().GetLiteralsRoot(), 0);
            EXPECT_TRUE(parser->Validate(readsObject ? "if part == NULL c = 1mm" : "c = 1mm", &candidates));
            // With version 0, a rule that reads the object becomes synchronous. With version 1, or
            // without an object, it stays as it was set.
            EXPECT_EQ(rule->IsSynchronous(), !version && readsObject);
            // The next rule writes c too, so this one must not stay behind as its driver.
            QarDelete(rule);
        }
    }
}

TEST_F(RelationEditor, ALawIsAFunctionOfOneVariable)
{
    const QarIZebRelationFactory_var factory = Get().Containers().front();
    // hidden is a second parameter named "x". In the list others it takes the place of the formal
    // one, so the name in the text is ambiguous.
    const QarIZebParm_var x = AddLength("x", 0), z = AddLength("z", 0), y = AddLength("y", 0),
                          hidden = QarIZebParmFactory_var(factory)->CreateLength("x", 0);
    const QarListValQarBaseUnknown_var all = Parameters(), others{hidden, y};
    QarListValQarBaseUnknown_var candidates = all, formal{x, z, y};
    const QarIZebRelation_var law =
        factory->CreateLaw("", "", "", &candidates, &formal, "y = x", Get().GetLiteralsRoot(), QarZeb::True);
    // The texts stand for three rules: c isn't formal and so can't be the output, neither a alone
    // nor x and z together make exactly one formal input, and a used parameter must not share its
    // name with a formal one.
    const std::string output = "The one output of a law must be a formal parameter.\n",
                      variable = "A law needs exactly one input and one output among its formal parameters.\n",
                      name = "The formal parameter \"x\" has the name of a parameter that the law uses.\n";
    const struct {
        const char* text;
        const QarListValQarBaseUnknown_var& candidates;
        std::string heard;
    } cases[] = {
        {"y = 2*x", all, ""},     {"c = x", all, output},       {"y = x\nc = x", all, output},
        {"y = a", all, variable}, {"y = x + z", all, variable}, {"y = x", others, name},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.text);
        const QarErrorScope errors(QarErrorScope::Forget);
        // Validate may change the list it is given, so a row starts from its own list and not from
        // what the row before has left.
        candidates = row.candidates;
        EXPECT_EQ(QarZebParser::Create(law, Get().GetLiteralsRoot(), 0)->Validate(row.text, &candidates),
                  row.heard.empty());
        EXPECT_EQ(Heard(), row.heard);
        // A refused text must leave the law switched on with its former text.
        EXPECT_TRUE(law->IsActivated());
    }
}

// An editor can still be open when its relation is deleted. It then has to refuse even the text
// that it accepted before, instead of writing to the relation.
TEST_F(RelationEditor, NoTextIsValidOnceTheRelationIsDeleted)
{
    QarListValQarBaseUnknown_var candidates = Parameters(), formal{a, c};
    const QarIZebRelationFactory_var factory = Get().Containers().front();
    const std::pair<QarIZebRelation_var, const char*> cases[] = {
        {AddFormula(d, "a"), "a"},
        {factory->CreateLaw("", "", "", &candidates, &formal, "c = a", Get().GetLiteralsRoot(), QarZeb::True), "c = a"},
    };
    for (const auto& [relation, text] : cases) {
        // Made before the deletion on purpose, since the test is about a parser that outlives its
        // relation.
        const auto parser = QarZebParser::Create(relation, Get().GetLiteralsRoot(), 1);
        EXPECT_TRUE(parser->Validate(text, &candidates));
        LifeCycleObject_var(relation)->remove(0);
        for (const char* next : {text, "a > b"}) EXPECT_FALSE(parser->Validate(next, &candidates)) << next;
    }
}

// An expression has no parameters of a document, just those of its declaration. A name in the text
// is known once the declaration lists it.
TEST_F(RelationEditor, EditsExpressionsWithTheirDeclaration)
{
    const QarIZebRelationFactory_var factory = Get().Containers().front();
    const QarIZebExpression_var expression =
        factory->CreateFunctionalExpression("f", "", "(x : #In Length) : #Real", "2*x");
    const auto parser = QarZebParser::Create(expression);
    EXPECT_TRUE(parser->IsValid());
    EXPECT_EQ(parser->Body(), "2*x");
    const QarErrorScope errors(QarErrorScope::Forget);
    EXPECT_FALSE(parser->Validate("x + y", nullptr));
    EXPECT_EQ(Heard(), "Line 1: There is no parameter or variable named \"y\" here.\n");
    // After this the text refused above is accepted. Length plus angle still brings up a complaint
    // about the units, but that doesn't make it invalid.
    parser->SetParam("(x : #In Length, y : #In Angle) : #Real");
    EXPECT_TRUE(parser->Validate("x + y", nullptr));
    EXPECT_EQ(Heard(), "The units can't be combined: Length + Angle.\n");
    EXPECT_EQ(expression->Body(), "x + y");
    // The new declaration has reached the expression together with the text.
    EXPECT_EQ(expression->Signature()->PrototypeSize(), 2);

    // Without an expression there is still a parser to talk to, and it calls everything invalid.
    const auto none = QarZebParser::Create(QarIZebExpression_var());
    EXPECT_FALSE(none->IsValid());
    EXPECT_FALSE(none->Validate("1", nullptr));
}

// The kind decides what a text has to be: a value, a comparison, an assignment or a comparison
// with a number on its right side. The wrong text of a row is therefore often the right one of
// another.
TEST_F(RelationEditor, TestsTextsWithoutRelation)
{
    const struct {
        const QarIZebType_var& kind;
        const char *right, *wrong;
    } cases[] = {
        {QarZebContext::RelationExpFctType, "2*a", "2*a > b"},  {QarZebContext::RelationExpCtrType, "a > b", "a"},
        {QarZebContext::RelationExpPgType, "c = a", "a > b"},   {QarZebContext::LawType, "c = a", "a > b"},
        {QarZebContext::OptConstraintType, "a > 3mm", "c = a"},
    };
    const QarErrorScope errors(QarErrorScope::Forget);
    for (const auto& row : cases) {
        QarListValQarBaseUnknown_var candidates = Parameters();
        const auto parser = QarZebParser::Create(row.kind, row.right, Get().GetLiteralsRoot(), &candidates,
                                                 QarParmDictionary::LengthType);
        EXPECT_TRUE(parser->IsValid()) << row.right;
        // The four candidates are a, b, c and d of the fixture.
        EXPECT_EQ(parser->BeginningList()->Size(), 4);
        EXPECT_FALSE(parser->Validate(row.wrong, &candidates)) << row.wrong;
        // With no relation to protect, the parser keeps the refused text as its own. An editor of
        // a relation leaves the former text there.
        EXPECT_EQ(parser->Body(), row.wrong);
        // A text that was right a moment ago fails without candidates, because its names then mean
        // nothing.
        EXPECT_FALSE(parser->Validate(row.right, nullptr)) << "over no parameters";
    }
}

// The journal

namespace
{
// A call as a script has it.
std::string Written(const QarBaseUnknown_var& object)
{
    // Tries the relation before the parameter. What is neither, such as the factory that creates a
    // relation, is written as "-".
    const auto name = [](const QarBaseUnknown_var& named) {
        const QarIZebNaming_var relation = named;
        const QarIZebParm_var parameter = named;
        return relation ? relation->Name() : parameter ? parameter->Name() : QarUnicodeString("-");
    };
    // Works for journal items only; the result of the cast is used without a test.
    auto& item = *QarCast<QarJournalItem>(object);
    QarUnicodeString text = name(item.target.object) + "." + item.method.c_str() + "(";
    for (const auto& [n, argument] : item.arguments) {
        // Texts get quotes, and objects appear by name without them. Other values, such as the
        // number of a severity, are turned into text by ReadVariant.
        QarUnicodeString written;
        if (const auto* given = std::get_if<QarUnicodeString>(&argument))
            written = "'" + *given + "'";
        else if (const auto* object = std::get_if<QarJournalObject>(&argument))
            written = name(object->object);
        else
            ReadVariant(*std::get<any>(argument), written);
        text += (n > 1 ? ", " : "") + written;
    }
    text += ")";
    // The number 0 means that the call returns nothing. Otherwise it is the key of the returned
    // object.
    if (item.returnedNumber) text += " = " + name(item.returnedObjects[item.returnedNumber].object);
    return text.CastToCharPtr();
}
} // namespace

// The journal has to hold calls that a script could repeat. A refused text leaves no trace in it,
// the first accepted one is written as the creation of the relation and later ones as Modify.
TEST_F(RelationEditor, WritesWhatTheUserDoesIntoTheJournal)
{
    const QarIZebRelationFactory_var factory = Get().Containers().front();
    QarListValQarBaseUnknown_var candidates = Parameters(), formal{b, c};
    const struct {
        QarIZebRelation_var relation;
        std::vector<const char*> texts;
        const char* calls;
    } cases[] = {
        {AddFormula(c, ""),
         {"a +", "a + b", "2*a"},
         "-.CreateFormula('Formula.1', 'why', c, 'a + b') = Formula.1\n"
         "Formula.1.Rename('Formula.1')\n"
         "Formula.1.Modify('2*a')\n"
         "Formula.1.Rename('Formula.1')\n"
         "Formula.1.Deactivate()\n"},
        {AddCheck(""),
         {"a <", "a < b", "a > b"},
         "-.CreateCheck('Check.1', 'why', 'a < b') = Check.1\n"
         "Check.1.Rename('Check.1')\n"
         "Check.1.put_Severity(1)\n"
         "Check.1.Modify('a > b')\n"
         "Check.1.Rename('Check.1')\n"
         "Check.1.Deactivate()\n"
         "Check.1.put_Severity(1)\n"},
        {AddRule(""),
         {"d =", "d = a"},
         "-.CreateProgram('Rule.1', 'why', 'd = a') = Rule.1\n"
         "Rule.1.Rename('Rule.1')\n"},
        {AddConstraint("", 0.001),
         {"a < b", "a < 3"},
         "-.CreateCheck('Optimisation constraint.1', 'why', 'a < 3') = Optimisation constraint.1\n"
         "Optimisation constraint.1.Rename('Optimisation constraint.1')\n"},
        {factory->CreateLaw("", "", "", &candidates, &formal, "", Get().GetLiteralsRoot(), QarZeb::True),
         {"c = 2*b"},
         "-.CreateLaw('Law.1', 'why', '') = Law.1\n"
         "Law.1.AddFormalParameter('b', 'Length')\n"
         "Law.1.AddFormalParameter('c', 'Length')\n"
         "Law.1.Modify('c = 2*b')\n"
         "Law.1.Rename('Law.1')\n"},
        {factory->CreateAction("", "", "", NULL_var, &candidates, "", Get().GetLiteralsRoot(), QarZeb::True),
         {"d = a"},
         ""}, // scripts make none
    };
    const QarErrorScope errors(QarErrorScope::Forget);
    for (const auto& row : cases) {
        // Set before recording starts, so it shows up as 'why' in the creating call and not as a
        // call of its own.
        row.relation->SetComment("why");
        // One parser serves the whole row, because it has to know whether the creation was written
        // already.
        const auto parser = QarZebParser::Create(row.relation, Get().GetLiteralsRoot(), 1);
        // Recording covers the editing alone. Making the relations and the document would
        // otherwise fill the journal too.
        QarIExecLogEnv::SetActive(1);
        for (const char* text : row.texts) {
            // The last text meets a relation that is off. For a formula with an earlier valid
            // text, that ends in Deactivate(). A rule whose last text is its first valid one is
            // activated by it, so no such call is expected. Comparing the pointers is enough,
            // since the entries of a row come from the same vector.
            if (text == row.texts.back()) row.relation->Desactivate();
            parser->Validate(text, &candidates);
        }
        QarIExecLogEnv::SetActive(0);
        std::string calls;
        // Read after recording has stopped. The comparison is with this row alone, so calls left
        // over from the row before would make it fail.
        for (const QarBaseUnknown_var& item : QarIExecLogEnv::GetItems()) calls += Written(item) + "\n";
        EXPECT_EQ(calls, row.calls);
    }
}
