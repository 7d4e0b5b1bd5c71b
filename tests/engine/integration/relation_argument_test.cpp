/*
 * Takes relations apart into a list of arguments and a body text, and puts them together again
 * through the attributes Parameters and Body. A body names its parameters by their place in the
 * list, a1 for the first and a2 for the second, so the list is written first and the text is read
 * against it. Describe turns a relation into one line, which tests compare before and after a
 * change. CloseUndoStep bounds what one Undo takes back and tells whether anything has changed.
 * The last two tests turn to the FormalParameters of a law.
 */
#include "KnownDocument.h"
#include "ProductStructure.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIRelationEvents.h"
#include "QarIValue.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebLaw.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarZebArgInstance.h"
#include "QarZebInstanceAdapter.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

namespace
{
QarIValue_var Read(const QarIInstance_var& object, const char* attribute)
{
    return QarTake(object->GetValue(attribute));
}
// A null value becomes "none", which keeps a missing attribute apart from an empty text.
std::string ReadText(const QarIInstance_var& object, const char* attribute)
{
    const QarIValue_var value = Read(object, attribute);
    return value ? value->AsString().CastToCharPtr() : "none";
}
// Folds S_FALSE into S_OK, so the status can't tell a change from a write of what was there. Tests
// that need to know ask CloseUndoStep or compare Describe.
HRESULT Write(const QarIInstance_var& object, const char* attribute, const QarIValue_var& value)
{
    const HRESULT status = object->SetValue(attribute, value);
    return status == S_FALSE ? S_OK : status; // has it already
}
HRESULT WriteBody(const QarIInstance_var& relation, const char* body)
{
    // Stays open until the function returns, so it covers the write. What a refused body leaves
    // for the caller is the status alone.
    const QarErrorScope errors(QarErrorScope::Forget);
    return Write(relation, "Body", QarParmDictionary::GetVolatileFactory()->CreateString("", body));
}

// The kind is 1 for a parameter that the relation reads, 2 for one that it writes and 3 for both,
// as with Count in "Count = Count + Width". A list may also give 0 and leave the kind to the next
// body; 4 is refused.
struct Item {
    QarIZebParm_var parameter;
    int kind;
};
// The order of the items decides which one a body calls a1, a2 and so on. The last constructor
// argument is the technological path, empty here. No items give an empty list, not a null value.
QarIValue_var ListOf(std::initializer_list<Item> items)
{
    QarListValQarBaseUnknown_var list;
    for (const auto& [parameter, kind] : items) list.Append(QarMake<QarZebArgInstance>(NULL_var, parameter, kind, ""));
    return QarTake(QarZebInstanceAdapter::CreateQarIValueFromList("", list));
}

// "Width 1, Height 2"
std::string ParametersOf(const QarIInstance_var& relation)
{
    const QarIValue_var value = Read(relation, "Parameters");
    if (!value) return "none";
    const QarIList_var list = value->AsObject();
    std::string text;
    // Items count from 1, so the last one is at GetSize().
    for (int i = 1; i <= list->GetSize(); ++i) {
        const QarIInstance_var item = QarTake(list->GetItem(i));
        text += (i > 1 ? ", " : "") + std::string(QarAliasOf(item).CastToCharPtr()) + " " + ReadText(item, "Kind");
    }
    return text;
}

// All that a user sees of a relation.
std::string Describe(const QarIZebRelation_var& relation)
{
    // The body in the names of the document comes first, then the arguments, the numbered body,
    // the state and the values of the outputs, as in "`Wall Height`*2 [Wall Height 1, Total 2]
    // a1*2 active 10".
    std::string text = QarIZebRelationExp_var(relation)->Body(QarZeb::True, NULL_var).CastToCharPtr();
    text += " [" + ParametersOf(relation) + "] " + ReadText(relation, "Body") +
            (relation->IsActivated() ? " active" : " inactive") + (relation->IsBroken() ? " broken" : "");
    // With the values in the text, a relation that has the right body but a stale result is told
    // apart too.
    for (const QarIZebParm_var output : *relation->OutParameters())
        text += " " + std::string(output->Show().CastToCharPtr());
    return text;
}

// The start values are what the expected numbers below come from: Width 3, Wall Height 5, Total 0,
// Count 1. The document has to be declared first, since the parameters are made in it while the
// members are initialised in order.
class RelationArgument : public testing::Test
{
  protected:
    KnownDocument document;
    QarIZebParm_var width = document.AddReal("Width", 3), height = document.AddReal("Wall Height", 5),
                    total = document.AddReal("Total", 0), count = document.AddReal("Count", 1);

    // The formal parameters x and y are ordinary parameters of the document, so tests can fetch
    // them with Find afterwards.
    QarIZebRelation_var AddLaw(const char* body)
    {
        QarListValQarBaseUnknown_var formal = {document.AddReal("x", 0), document.AddReal("y", 0)};
        // The candidates are what the body may name besides x and y, such as `Wall Height`. They
        // are listed after x and y were added.
        QarListValQarBaseUnknown_var candidates = document.Parameters();
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        const QarIZebRelation_var law = factory->CreateLaw("Slope", "", "", &candidates, &formal, body,
                                                           document.Get().GetLiteralsRoot(), QarZeb::True);
        document.Get().GetLiteralsRoot()->Append(law);
        return law;
    }
    void CloseStep() { document.Get().CloseUndoStep(); }
};
} // namespace

TEST_F(RelationArgument, TellsWhatTheRelationDoesWithItsParameter)
{
    // Parameters are numbered as they first appear in the text, and the output of a formula comes
    // last: "`Wall Height`*Width + Width" gives a1, a2 and then Total, which its body doesn't
    // mention. The argument "by" of the action is not in the list and keeps its name in the body.
    const struct {
        QarIZebRelation_var relation;
        const char *parameters, *body;
    } cases[] = {
        {document.AddFormula(total, "`Wall Height`*Width + Width"), "Wall Height 1, Width 1, Total 2", "a1*a2 + a2"},
        {document.AddFormula(count, "7"), "Count 2", "7"},
        {document.AddRule("Count = Count + Width"), "Count 3, Width 1", "a1 = a1 + a2"},
        {document.AddCheck("`Wall Height` > 2*Count"), "Wall Height 1, Count 1", "a1 > 2*a2"},
        {document.AddConstraint("`Wall Height` > 2", 0), "Wall Height 1", "a1 > 2"},
        {AddLaw("y = `Wall Height`*x"), "y 2, Wall Height 1, x 1", "a1 = a2*a3"},
        {document.AddAction("by : #In Real", "Total = by*Width"), "Total 2, Width 1", "a1 = by*a2"},
    };
    for (const auto& [relation, parameters, body] : cases) {
        EXPECT_EQ(ParametersOf(relation), parameters);
        EXPECT_EQ(ReadText(relation, "Body"), body);
        const QarIList_var list = Read(relation, "Parameters")->AsObject();
        const QarIInstance_var item = QarTake(list->GetItem(1));
        // An item leads back to the relation it was read from, and its type is that of an
        // argument, not that of the parameter behind it.
        EXPECT_EQ(Read(item, "Owner")->AsObject(), relation);
        EXPECT_EQ(QarIType_var(QarTake(item->Type()))->Name(), "RelationArgument");
    }
}

// With undo, and after the document was saved and opened.
TEST_F(RelationArgument, ThatWasReadCanBeWrittenBack)
{
    const QarIZebRelation_var law = AddLaw("y = `Wall Height`*x");
    const QarIZebParm_var x = document.Find("x"), y = document.Find("y");
    // The other lists differ in number and order as well as in parameters: the law goes from three
    // parameters to two, and its output moves from a1 to a2.
    const struct {
        QarIZebRelation_var relation;
        QarIValue_var otherParameters;
        const char* otherBody;
    } cases[] = {
        {document.AddFormula(total, "`Wall Height`*Width + Width"), ListOf({{count, 1}, {total, 2}}), "2*a1"},
        {document.AddRule("Count = Count + Width"), ListOf({{width, 1}, {height, 2}}), "a2 = a1"},
        {document.AddCheck("`Wall Height` > 2*Count"), ListOf({{width, 1}}), "a1 > 4"},
        {document.AddConstraint("`Wall Height` > 2", 0), ListOf({{count, 1}}), "a1 < 4"},
        {law, ListOf({{x, 1}, {y, 2}}), "a2 = a1*a1"},
    };
    // Puts the making of the relations in a step of its own. Otherwise the first check for
    // "nothing has changed" would see it.
    CloseStep();
    std::vector<std::string> all;
    for (const auto& [relation, otherParameters, otherBody] : cases) {
        const std::string before = Describe(relation);
        // These values are written twice, the second time after the relation has been given other
        // parameters. They must therefore keep what they held when they were read.
        const QarIValue_var parameters = Read(relation, "Parameters"), body = Read(relation, "Body");
        // Parameters go before Body, because the numbers in the body refer to the list written
        // last.
        const auto writeBack = [&] {
            EXPECT_EQ(Write(relation, "Parameters", parameters), S_OK);
            EXPECT_EQ(Write(relation, "Body", body), S_OK);
            EXPECT_EQ(Describe(relation), before);
        };
        writeBack();
        EXPECT_FALSE(document.Get().CloseUndoStep()) << "nothing has changed";

        EXPECT_EQ(Write(relation, "Parameters", otherParameters), S_OK);
        EXPECT_EQ(WriteBody(relation, otherBody), S_OK);
        const std::string other = Describe(relation);
        EXPECT_NE(other, before);
        // The other content and the way back are two steps. The first Undo below thus has to bring
        // back the other content, the second the original.
        CloseStep();
        writeBack();
        CloseStep();
        document.Get().Undo();
        EXPECT_EQ(Describe(relation), other);
        document.Get().Undo();
        EXPECT_EQ(Describe(relation), before);
        all.push_back(before);
    }
    document.SaveAndReopen();
    // The reopened relations are matched by their description, in whatever order they come. The
    // last Undo of each round left its relation as it was recorded.
    for (const QarIZebRelation_var relation : document.Relations())
        EXPECT_TRUE(std::ranges::count(all, Describe(relation))) << Describe(relation);
}

TEST_F(RelationArgument, OfEquivalentDimensionsAreTheirValueAndTheDimensions)
{
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    const QarIZebRelation_var dimensions = factory->CreateEquivalentDimensions("Walls", "", "");
    document.Get().GetLiteralsRoot()->Append(dimensions);
    const QarIZebParm_var left = document.AddLength("Left", 1), right = document.AddLength("Right", 2);
    // The list that was read is extended and written back. It already holds the relation's own
    // Value as its input, so the dimensions come after it.
    const QarIValue_var parameters = Read(dimensions, "Parameters");
    for (const QarIZebParm_var& wall : {left, right}) {
        const auto argument = QarMake<QarZebArgInstance>(NULL_var, wall, 2, "");
        // Items count from 1, so 0 is the place of none of them. Here it adds the argument at the
        // end, as the order Left, Right in the result shows.
        EXPECT_EQ(QarIList_var(parameters->AsObject())->SetItem(0, argument), S_OK);
    }
    EXPECT_EQ(Write(dimensions, "Parameters", parameters), S_OK);
    EXPECT_EQ(ParametersOf(dimensions), "Value 1, Left 2, Right 2");
    // Left was 1 and Right was 2; writing the value sets both to 3.
    EXPECT_EQ(Write(dimensions, "Value", QarParmDictionary::GetVolatileFactory()->CreateLength("", 3)), S_OK);
    EXPECT_EQ(ValueOf(left), 3);
    EXPECT_EQ(ValueOf(right), 3);
}

// Between the two, the relation waits for its text.
TEST_F(RelationArgument, AreKeptForTheNextBody)
{
    const QarIZebRelation_var formula = document.AddFormula(total, "Width"), rule = document.AddRule("Count = 2");
    // Puts Total first, so until the next body is accepted a1 is Total and a2 is Wall Height.
    EXPECT_EQ(Write(formula, "Parameters", ListOf({{total, 2}, {height, 1}})), S_OK);
    EXPECT_EQ(ValueOf(total), 3) << "not computed from itself";
    // Kind 0 leaves open what the rule does with them. The body "a3 = a2 - a1" settles it: Count
    // becomes 2, the others 1.
    EXPECT_EQ(Write(rule, "Parameters", ListOf({{width, 0}, {height, 0}, {count, 0}})), S_OK);
    // A refused text doesn't use up the list: in the next line a2 still means Wall Height, and 5*2
    // gives 10.
    EXPECT_EQ(WriteBody(formula, "a2*"), E_FAIL);
    EXPECT_EQ(WriteBody(formula, "a2*2"), S_OK);
    // Once a body is accepted the list is put in the order of the text again. Wall Height was
    // written as a2 and is read back as a1.
    EXPECT_EQ(Describe(formula), "`Wall Height`*2 [Wall Height 1, Total 2] a1*2 active 10");
    EXPECT_EQ(WriteBody(rule, "a3 = a2 - a1"), S_OK);
    // The rule computes 5 - 3 = 2, and Count has moved from the third place to the first.
    EXPECT_EQ(Describe(rule), "Count = `Wall Height` - Width [Count 2, Wall Height 1, Width 1] a1 = a2 - a3 active 2");

    // By the new numbering a1 is Wall Height, hence 5*3 = 15. By the list written above it would
    // have been Total.
    EXPECT_EQ(WriteBody(formula, "a1*3"), S_OK) << "from now on a1 is what the body calls so";
    EXPECT_EQ(ValueOf(total), 15);
    // The order is now Count, Wall Height, Width, so a2 is Wall Height. The parameters that the
    // new text doesn't mention drop out of the list.
    EXPECT_EQ(WriteBody(rule, "a2 = 1"), S_OK);
    EXPECT_EQ(ParametersOf(rule), "Wall Height 2");
}

TEST_F(RelationArgument, ThatCannotBeTakenLeaveTheRelationAsItWas)
{
    const QarIZebRelation_var formula = document.AddFormula(total, "`Wall Height`*Width");
    const std::string before = Describe(formula);
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    // A list is taken as a whole or not at all. In the last three cases one item is wrong while
    // the others would do, and the relation must not have taken those.
    const struct {
        const char* what;
        QarIValue_var value;
    } cases[] = {
        {"no list", width},
        {"no argument", QarTake(QarZebInstanceAdapter::CreateQarIValueFromList("", {width, total}))},
        {"no parameter", ListOf({{height, 1}, {NULL_var, 1}, {total, 2}})},
        {"a mere value", ListOf({{values->CreateReal("", 2), 1}, {total, 2}})},
        {"no known kind", ListOf({{height, 1}, {total, 4}})},
    };
    for (const auto& [what, value] : cases) {
        EXPECT_EQ(Write(formula, "Parameters", value), E_FAIL) << what;
        EXPECT_EQ(Describe(formula), before) << what;
    }
    // The formula has three parameters, Wall Height, Width and Total, so there is nothing that a4
    // could stand for.
    EXPECT_EQ(WriteBody(formula, "a1*a4"), E_FAIL);
    EXPECT_EQ(Describe(formula), before);
}

TEST_F(RelationArgument, AreClearedByAnEmptyListAndCanBeGivenBack)
{
    const QarIZebRelation_var formula = document.AddFormula(total, "`Wall Height`*Width");
    const std::string before = Describe(formula);
    // Read before the list is emptied, and used afterwards to restore the formula.
    const QarIValue_var parameters = Read(formula, "Parameters"), body = Read(formula, "Body");
    // Here E_FAIL doesn't mean that nothing happened, as it does for the lists refused above: the
    // formula loses its parameters, and Total is no longer tied to it.
    EXPECT_EQ(Write(formula, "Parameters", ListOf({})), E_FAIL);
    EXPECT_EQ(formula->Parameters()->Size(), 0);
    EXPECT_FALSE(total->Relation());
    EXPECT_EQ(Write(formula, "Parameters", parameters), S_OK);
    EXPECT_EQ(Write(formula, "Body", body), S_OK);
    EXPECT_EQ(Describe(formula), before);
}

TEST_F(RelationArgument, MayBeAnObject)
{
    const QarIZebRelation_var law = AddLaw("y = 2*x"), formula = document.AddFormula(total, "Width");
    // The reference comes from the volatile factory, like the mere value that is refused above,
    // but it leads to an object of the document and is accepted.
    const QarIZebParm_var object = QarParmDictionary::GetVolatileFactory()->CreateObjectReference(law);
    EXPECT_EQ(Write(formula, "Parameters", ListOf({{object, 1}, {width, 1}, {total, 2}})), S_OK);
    // With a1 the law y = 2*x and a2 Width, this is 2*(3 + 18) = 42.
    EXPECT_EQ(WriteBody(formula, "a1.Evaluate(a2 + 18)"), S_OK);
    document.Get().Update();
    EXPECT_EQ(ValueOf(total), 42);
    const std::string before = Describe(formula);
    CloseStep();
    EXPECT_EQ(Write(formula, "Parameters", Read(formula, "Parameters")), S_OK);
    // The body is read only after the parameters were written back, so writing an equal list must
    // have left the text in place.
    EXPECT_EQ(Write(formula, "Body", Read(formula, "Body")), S_OK);
    EXPECT_EQ(Describe(formula), before);
    EXPECT_FALSE(document.Get().CloseUndoStep());
}

TEST_F(RelationArgument, OfAnotherDocumentStayWhileThatIsClosed)
{
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("known.part"), otherFile = folder.Path("other.part");
    QarDocument* other = QarDocumentServices::New("QarPart");
    const QarIZebRelation_var formula = document.AddFormula(total, "Width");
    // Load lies in the other document. The body divides it by 1mm to get a plain number: 5 * 4mm /
    // 1mm = 20.
    EXPECT_EQ(Write(formula, "Parameters", ListOf({{MakeLength(*other, "Load", 0.004), 1}, {height, 1}, {total, 2}})),
              S_OK);
    EXPECT_EQ(WriteBody(formula, "a2*a1/1mm"), S_OK);
    EXPECT_EQ(ValueOf(total), 20);
    const std::string before = Describe(formula);
    QarDocumentServices::SaveAs(other, otherFile);
    QarDocumentServices::SaveAs(&document.Get(), file);
    // From here until the other file is opened again, Load can't be reached. Reopening and writing
    // back both happen in that gap and must not lose the link to it.
    QarDocumentServices::Remove(other);
    document.Reopen(file);
    // Relations count from 1; the formula is the first.
    const QarIZebRelation_var loaded = document.Relations()[1];
    EXPECT_EQ(Write(loaded, "Parameters", Read(loaded, "Parameters")), S_OK);
    EXPECT_EQ(Write(loaded, "Body", Read(loaded, "Body")), S_OK);
    // With the other document back, the description must match to the letter, including the name
    // Load and the result 20.
    other = QarDocumentServices::Open(otherFile);
    EXPECT_EQ(Describe(loaded), before);
    QarDocumentServices::Remove(other);
}

// As long as the path leads to it.
TEST_F(RelationArgument, MayBePublishedByAProduct)
{
    KnownDocument wing;
    ProductStructure plane("Plane");
    const QarIZebParm_var span = wing.AddReal("Span", 7);
    // Span is a parameter of the wing's own document. The plane publishes it under another name,
    // Length, and the path below ends in that name.
    plane.Publish(plane.AddProduct(plane.Root(), "Wing"), "Length", span);
    const char* const path = "Product:Plane!Product:Wing!Publication:Length";
    const QarIZebRelation_var formula = document.AddFormula(total, "Width"),
                              other = document.AddFormula(count, "Width");
    // Gives the relation Span by way of a path, checks 7*2 = 14, writes back what it reads, and
    // returns the path that the relation has kept for its first argument.
    const auto write = [&](const QarIZebRelation_var& relation, const char* to, const QarIZebParm_var& output) {
        const QarListValQarBaseUnknown_var list = {QarMake<QarZebArgInstance>(NULL_var, span, 1, to),
                                                   QarMake<QarZebArgInstance>(NULL_var, output, 2, "")};
        const QarIValue_var parameters = QarTake(QarZebInstanceAdapter::CreateQarIValueFromList("", list));
        EXPECT_EQ(Write(relation, "Parameters", parameters), S_OK);
        EXPECT_EQ(WriteBody(relation, "a1*2"), S_OK);
        EXPECT_EQ(ValueOf(output), 14);
        const std::string before = Describe(relation);
        EXPECT_EQ(Write(relation, "Parameters", Read(relation, "Parameters")), S_OK);
        EXPECT_EQ(Write(relation, "Body", Read(relation, "Body")), S_OK);
        EXPECT_EQ(Describe(relation), before);
        const QarIList_var read = Read(relation, "Parameters")->AsObject();
        return ReadText(QarTake(read->GetItem(1)), "TechnologicalPath");
    };
    EXPECT_EQ(write(formula, path, total), path);
    EXPECT_EQ(formula->HasTechnoInside(), 1);
    // A path that leads nowhere isn't an error. The relation still computes with Span itself, but
    // the path reads back empty.
    EXPECT_EQ(write(other, "Product:Plane!Publication:Missing", count), "");
    const QarIValue_var arguments = Read(other, "Parameters");
    const QarIInstance_var input = QarTake(QarIList_var(arguments->AsObject())->GetItem(1));
    // Changes the argument that was read, not the relation. It takes effect when the list is
    // written.
    EXPECT_EQ(Write(input, "TechnologicalPath", QarParmDictionary::GetVolatileFactory()->CreateString("", path)), S_OK);
    EXPECT_EQ(other->HasTechnoInside(), 0) << "which has yet to take it over";
    EXPECT_EQ(Write(other, "Parameters", arguments), S_OK);
    EXPECT_EQ(other->HasTechnoInside(), 1);
    EXPECT_EQ(WriteBody(other, "a1*3"), S_OK);
    span->Valuate(8.0);
    // Both relations follow Span when it goes from 7 to 8: 8*2 = 16 and 8*3 = 24.
    EXPECT_EQ(ValueOf(total), 16);
    EXPECT_EQ(ValueOf(count), 24);
}

// Two rules that write the same would never come to an end.
TEST_F(RelationArgument, ThatStayTheSameDisturbNoReader)
{
    const QarIZebRelation_var formula = document.AddFormula(total, "Width"), reader = document.AddRule("Count = 2");
    const QarIZebParm_var object = QarParmDictionary::GetVolatileFactory()->CreateObjectReference(formula);
    EXPECT_EQ(Write(reader, "Parameters", ListOf({{object, 1}, {count, 2}})), S_OK);
    // Reading an attribute of the formula makes the rule depend on the formula as an object, not
    // on its result.
    EXPECT_EQ(WriteBody(reader, "if a1.Hidden == false { a2 = 3 }"), S_OK);
    document.Get().Update();
    // Static, because the callback is passed as a plain function pointer and so its lambda can't
    // capture anything.
    static int runs = 0;
    const auto count = [](const char*, void*, QarNotification*, void*, int) { ++runs; };
    // Added after the update, so that the rule's first run with its new body isn't counted.
    AddCallback(nullptr, reader, QarIRelationEvents_var(reader)->GetEvaluateNotification(), +count);
    EXPECT_EQ(Write(formula, "Parameters", Read(formula, "Parameters")), S_OK);
    // Width is a1, so this is the text the formula already has. The reader must neither run nor be
    // marked as out of date.
    EXPECT_EQ(WriteBody(formula, "a1"), S_OK);
    EXPECT_TRUE(QarISpecObject_var(reader)->IsUpToDate());
    EXPECT_EQ(runs, 0);
    // A real change does reach the reader, although Hidden is still false. This also proves that
    // the callback works and that the 0 above means something.
    EXPECT_EQ(WriteBody(formula, "2*a1"), S_OK);
    EXPECT_GT(runs, 0);
}

TEST_F(RelationArgument, AndBodyAreRefusedWithAReason)
{
    const QarIZebRelation_var check = document.AddCheck("Width > 2"), rule = document.AddRule("Count = 2");
    const QarIZebParm_var object = QarParmDictionary::GetVolatileFactory()->CreateObjectReference(check);
    EXPECT_EQ(Write(rule, "Parameters", ListOf({{object, 1}})), S_OK);
    // Stays open over the update and the look at the error list, unlike the scope in WriteBody,
    // which ends with the write.
    const QarErrorScope errors(QarErrorScope::Forget);
    // The rule's own text is correct, so this write succeeds. What fails is the assignment when
    // the rule runs, since "a1 >" lacks its right side.
    EXPECT_EQ(Write(rule, "Body", QarParmDictionary::GetVolatileFactory()->CreateString("", "a1.Body = \"a1 >\"")),
              S_OK);
    document.Get().Update();
    const auto told = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    // Stops the test here if the list is empty, as told[0] is read next.
    ASSERT_FALSE(told.empty());
    EXPECT_GE(told[0]->ToString().SearchSubString("A value is expected"), 0) << told[0]->ToString().CastToCharPtr();
}

TEST_F(RelationArgument, AreNotMistakenForVariablesOfTheText)
{
    // The text has a variable called a1, the very name that a numbered body gives to the first
    // parameter. Reading and writing back must keep the two apart.
    const QarIZebRelation_var rule = document.AddRule("let a1(Real)\na1 = Width\nCount = a1");
    const std::string before = Describe(rule);
    EXPECT_EQ(Write(rule, "Body", Read(rule, "Body")), S_OK);
    EXPECT_EQ(Describe(rule), before);
}

TEST_F(RelationArgument, CanBeReplacedInATextThatWouldBeRefusedNow)
{
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // The text declares i twice. Written as a body, such a text is refused, as the last line of
    // the test shows, so the rule is built from a program instead.
    const QarIZebExpression_var text = QarIZebExpressionFactory_var(factory)->CreateProgram(
        "", "", "(x: #In Real, y: #Out Real): #Void", "let i = 1 let i = 2 y = x");
    QarListValQarBaseUnknown_var parameters = {width, total};
    const QarIZebRelation_var rule =
        factory->CreateRelation("", "", "", &parameters, text->Type(), text, QarZeb::True, QarZeb::False);
    EXPECT_EQ(ValueOf(total), 3);
    // No body follows this list. It has one input and one output like the old one, and Wall Height
    // takes the place of Width in the text that stands: 5 instead of 3.
    EXPECT_EQ(Write(rule, "Parameters", ListOf({{height, 1}, {total, 2}})), S_OK);
    document.Get().Update();
    EXPECT_EQ(ValueOf(total), 5);
    EXPECT_EQ(WriteBody(rule, "let i = 1 let i = 3 a2 = a1"), E_FAIL);
}

TEST_F(RelationArgument, OfALawIsDescribedWithItsRoleNameAndType)
{
    const QarIZebRelation_var law = AddLaw("y = 2*x");
    const QarIZebParm_var x = document.Find("x"), y = document.Find("y");
    x->SetInternalRole("FormalParameter.1");
    x->Rename("x");
    // A formal parameter without value keeps its place in the list, but its text is empty.
    y->Unset();
    const QarIList_var list = Read(law, "FormalParameters")->AsObject();
    ASSERT_EQ(list->GetSize(), 2);
    // Role, name and type are joined by a fixed separator, in this order.
    EXPECT_EQ(ReadText(QarTake(list->GetItem(1)), "Value"),
              "FormalParameter.1CestQuoiLaSuiteAlorsxCestQuoiLaSuiteAlorsReal");
    EXPECT_EQ(ReadText(QarTake(list->GetItem(2)), "Value"), "") << "without value";
}

TEST_F(RelationArgument, OfALawAreWrittenAsAList)
{
    const QarIZebRelation_var law = AddLaw("y = 2*x");
    const QarIZebParm_var x = document.Find("x"), y = document.Find("y");
    x->SetInternalRole("in");
    x->Rename("x");
    y->SetInternalRole("out");
    y->Rename("y");
    // In these texts '|' is short for the separator between role, name and type. The separator
    // contains no '|' itself, so the replacing loop ends.
    const auto write = [&](std::initializer_list<std::string> texts) {
        QarListValQarBaseUnknown_var items;
        for (std::string text : texts) {
            for (std::size_t at; (at = text.find('|')) != text.npos;) text.replace(at, 1, "CestQuoiLaSuiteAlors");
            items.Append(QarParmDictionary::GetVolatileFactory()->CreateString("", text.c_str()));
        }
        return Write(law, "FormalParameters", QarTake(QarZebInstanceAdapter::CreateQarIValueFromList("", items)));
    };
    const auto names = [&] {
        std::string all;
        // The caller owns the returned list, hence the unique_ptr.
        const std::unique_ptr<const QarListValQarBaseUnknown_var> formal(QarIZebLaw_var(law)->GetFormalParameters());
        for (const QarIZebParm_var parameter : *formal) all += std::string(parameter->Name().CastToCharPtr()) + " ";
        return all;
    };
    const auto changes = [&] { return document.Get().CloseUndoStep(); };
    // The text of y is now empty, and writing back what was read must still be accepted and change
    // nothing. The step is closed first, so that Unset doesn't count as a change.
    y->Unset();
    changes();
    EXPECT_EQ(Write(law, "FormalParameters", Read(law, "FormalParameters")), S_OK);
    EXPECT_FALSE(changes());
    y->Valuate(1.0);

    // Refused are an empty list, a text without the three parts, a name or a role given twice,
    // another type for an existing parameter, an unknown type and an empty name. Where "in|u|Real"
    // comes first, "x y " also shows that x wasn't renamed before the second item failed.
    for (const auto& refused : std::initializer_list<std::initializer_list<std::string>>{{},
                                                                                         {"in|u|Real", "nonsense"},
                                                                                         {"in|u|Real", "out|u|Real"},
                                                                                         {"in|u|Real", "in|v|Real"},
                                                                                         {"in|u|Length", "out|y|Real"},
                                                                                         {"in|u|Real", "new|v|Nothing"},
                                                                                         {"in|u|Real", "new||Real"}}) {
        EXPECT_EQ(write(refused), E_FAIL);
        EXPECT_EQ(names(), "x y ");
    }

    // The role tells which parameter is meant: "in" is x, which gets the name u and stays the same
    // object. The numbered body is the same as before.
    EXPECT_EQ(write({"in|u|Real", "out|y|Real"}), S_OK);
    EXPECT_EQ(names(), "u y ");
    EXPECT_EQ(ReadText(law, "Body"), "a1 = 2*a2");
    EXPECT_TRUE(x->Name() == "u");
    for (int i = 0; i < 2; ++i) {
        SCOPED_TRACE(i); // the same text means the same parameter
        // The role "third" is new, so the first round creates w, and the second has to find it
        // again. The order of the list becomes the order of the parameters.
        EXPECT_EQ(write({"out|y|Real", "third|w|Length", "in|u|Real"}), S_OK);
        EXPECT_EQ(names(), "y w u ");
    }
    const auto features = [&] {
        QarListValQarBaseUnknown_var all;
        document.Get().Containers().front()->ListMembers(QarIZebParm::ClassName(), all);
        return all.Size();
    };
    const int before = features();
    // Two parameters leave the law but only one leaves the document: u, once x, was there before
    // the law and remains.
    EXPECT_EQ(write({"out|y|Real"}), S_OK);
    EXPECT_EQ(names(), "y ");
    EXPECT_EQ(features(), before - 1) << "w was the law's own";
}
