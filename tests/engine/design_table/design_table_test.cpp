/*
 * Checks that a design table, a sheet whose chosen row drives the bound parameters of a document,
 * sets values and ranges, binds columns by name, and tells which rows a filter rejects. A test
 * adds parameters from texts, builds a table from rows of cells, binds it, chooses a row by number
 * and compares the parameters as shown. Binding comes before choosing, since a row sets nothing
 * without it. Filter tests also check that trying rows leaves values, undo steps and listeners
 * untouched. The document is fresh for each test, whereas the delayed messages are reached through
 * static calls and so are flushed first.
 */
#include "DocumentText.h"
#include "KnownReaction.h"
#include "KnownTable.h"
#include "LifeCycleObject.h"
#include "QarCallbackManager.h"
#include "QarIAlias.h"
#include "QarIList.h"
#include "QarIParmManipulator.h"
#include "QarIRelationEvents.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarUserStop.h"
#include "QarZebDesignTable.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebValueServices.h"
#include "ShownBoxes.h"

#include <functional>
#include <gtest/gtest.h>
#include <tuple>

namespace
{
class DesignTable : public testing::Test
{
  protected:
    // Showing the delayed messages empties their list, which outlives a single test. Tests that
    // count messages or compare the whole text rely on this start.
    DesignTable() { QarZebValueServices::ShowDelayedMessages(); }

    // The type follows from the value's text, so "1mm" gives a length, "1" an integer and "none" a
    // string. The parameter goes below the literals root of the document, where Show and the
    // tables find it by name.
    QarIZebParm_var Add(const char* name, const char* value)
    {
        const QarIZebParm_var parameter = QarIZebParmFactory_var(document.Get().Containers().front())
                                              ->CreateParm(QarZebValueServices::TypeOfValue(value), name);
        parameter->Valuate(QarUnicodeString(value));
        document.Get().GetLiteralsRoot()->Append(parameter);
        return parameter;
    }

    // Looks the parameter up by name at each call, so it needs no handle that a reopened document
    // would have made stale.
    std::string Show(const char* name) { return Text(document.Find(name)->Show()); }
    static std::string Text(const QarUnicodeString& text) { return text.CastToCharPtr(); }
    // Gives the numbers of the rejected rows, each followed by a space, as in "2 4 ", and an empty
    // text if there are none. These are configuration numbers: 1 is the first row below the column
    // names, which is row 2 of the sheet. The argument 0 accepts results that are already known,
    // while 1 asks for a new computation.
    static std::string Rejected(const KnownTable& table)
    {
        std::string rows;
        for (const int row : *table->GetInvalidConfigurations(0)) rows += std::to_string(row) + " ";
        return rows;
    }
    // Reaches the implementation behind the relation, for calls such as MoveAssociation or
    // IsLightBroken that the tests make on the class and not through the table's interface.
    static QarZebDesignTable& Class(const KnownTable& table)
    {
        return *QarCast<QarZebDesignTable>(table.Relation()->GetImpl());
    }

    KnownDocument document;
};

TEST_F(DesignTable, ChoosingARowSetsTheBoundParameters)
{
    const QarIZebParm_var width = Add("Width", "1mm"), load = Add("Load", "1kg"), name = Add("Label", "none"),
                          holes = Add("Holes", "1"), area = Add("Area", "0mm");
    // Area isn't bound to a column. It shows that a formula follows the driven Width: 10mm in row
    // 1 must give 20mm.
    document.AddFormula(area, "Width*2");
    const KnownTable table(document, {{"Width (mm)", "Load", "Label", "Other", "Holes"},
                                      {"10", "2kg", "small", "x", "4"},
                                      {"20", "3kg", "", "x", "6"}});
    // Binding matches a column to a parameter by the name without its unit, so "Width (mm)" finds
    // Width. "Other" has no parameter, which leaves four of the five columns.
    ASSERT_EQ(table.Bind(), 4);
    EXPECT_EQ(width->Show(), "1mm") << "no row was chosen";
    ASSERT_EQ(table->SetCurrentConfiguration(1), QarIDesignTable::DTNoError);
    const auto shown = [&] {
        return std::string(
            (width->Show() + " " + load->Show() + " " + name->Show() + " " + holes->Show() + " " + area->Show())
                .CastToCharPtr());
    };
    EXPECT_EQ(shown(), "10mm 2kg small 4 20mm");
    EXPECT_TRUE(width->IsReadOnly());
    // Closes the step of row 1, so that the Undo below takes back the choice of row 2 alone and
    // returns to row 1.
    document.Get().CloseUndoStep();
    ASSERT_EQ(table->SetCurrentConfiguration(2), QarIDesignTable::DTNoError);
    EXPECT_EQ(shown(), "20mm 3kg  6 40mm") << "an empty cell empties a text";
    // The table has two rows, so 3 and -1 are refused and row 2 stays chosen. Row 0 is no error
    // elsewhere in these tests: it stands for no row.
    EXPECT_EQ(table->SetCurrentConfiguration(3), QarIDesignTable::DTBadRow);
    EXPECT_EQ(table->SetCurrentConfiguration(-1), QarIDesignTable::DTBadRow);
    EXPECT_EQ(table->ConfigurationRow(), 2);
    document.Get().Undo();
    EXPECT_EQ(shown(), "10mm 2kg small 4 20mm");
    document.Get().Redo();
    EXPECT_EQ(shown(), "20mm 3kg  6 40mm");
    document.SaveAndReopen();
    const QarIZebParm_var reopened = document.Find("Width");
    EXPECT_EQ(reopened->Show(), "20mm");
    EXPECT_TRUE(reopened->IsReadOnly());
}

// A cell may hold a range, a value in angle brackets, or both: "[10;50]<20>" sets 20 and limits
// the parameter to 10 to 50. A range in the column's name holds for the cells that give none of
// their own, as for Height here.
TEST_F(DesignTable, CellsAndColumnNamesGiveRangesAndDefaults)
{
    const QarIZebParm_var width = Add("Width", "60mm"), height = Add("Height", "5mm");
    const KnownTable table(
        document,
        {{"Width (mm)", "Height (mm)[0;100]"}, {"[10;50]<20>", "7"}, {"[10;50]", "200"}, {"<70>", "8"}, {"90", "9"}});
    ASSERT_EQ(table.Bind(), 2);
    // The bounds come back as numbers with a flag each that tells whether the bound exists. The
    // tuple lets one comparison cover all four.
    const auto range = [](const QarIZebParm_var& parameter) {
        double low = 0, high = 0;
        int hasLow = 0, hasHigh = 0;
        parameter->CreateManipulator()->GetRange(low, hasLow, high, hasHigh);
        return std::tuple(low, hasLow, high, hasHigh);
    };
    table->SetCurrentConfiguration(1);
    EXPECT_EQ(Show("Width"), "20mm");
    EXPECT_EQ(range(width), std::tuple(10, 1, 50, 1));
    EXPECT_EQ(range(height), std::tuple(0, 1, 100, 1)) << "of the column's name";
    EXPECT_FALSE(width->IsReadOnly()) << "the user may move it in its range";
    EXPECT_TRUE(height->IsReadOnly());

    // 45mm lies within the range of row 1, so the user's change is accepted. Row 2 has the same
    // range and no value, hence it must leave the 45mm alone.
    width->Valuate(QarUnicodeString("45mm"));
    table->SetCurrentConfiguration(2);
    EXPECT_EQ(Show("Width"), "45mm") << "a range sets no value";
    EXPECT_EQ(Show("Height"), "7mm") << "200mm lies outside the range";
    table->SetCurrentConfiguration(3);
    EXPECT_EQ(Show("Width"), "70mm") << "the range of another row doesn't hold here";
    table->SetCurrentConfiguration(4);
    EXPECT_EQ(Show("Width"), "90mm");
    // Row 4 has set 90mm, which the range of row 2 doesn't allow. The value moves to the nearer
    // bound, 50mm, and a message tells so.
    table->SetCurrentConfiguration(2);
    EXPECT_EQ(Show("Width"), "50mm") << "moved to the bound";
    std::string messages;
    for (const QarDelayedMessage& message : QarZebValueServices::DelayedMessages())
        messages += Text(message.text) + "\n";
    // Row 3 in the message is the row of the sheet, thus configuration 2. That row was chosen
    // twice, so the text appears twice, with the message about Width before its second appearance.
    const std::string kept = "The column \"Height\" sets no value: the parameter can't take \"200\", its value in row "
                             "3; possible are 0mm to 100mm.\n";
    EXPECT_EQ(messages, kept + "The value of \"Width\" lay outside its range and was moved to 50mm.\n" + kept);
}

// The editor shows cells with the unit of the parameter: 2 in a column of inches becomes 50.8mm,
// and "[1cm;50]" becomes "[10mm;50mm]" because a number without unit counts in that of Height.
// Text such as "a <M6> b" stays whole. A bound that can't be read, as "low", is shown as written.
// The Note column has no parameter, so its ranges aren't shown, just the value.
TEST_F(DesignTable, ItsEditorShowsCellsLikeTheirParameters)
{
    Add("Width", "1mm"), Add("Height", "1mm"), Add("Holes", "1"), Add("Label", "none");
    const KnownTable table(document, {{"Width (in)", "Height", "Holes", "Label", "Note (kg)"},
                                      {"2", "12", "4", "a <M6> b", "3"},
                                      {"[1;2]<1.5>", "[1cm;50]", "<4>", "<x>", "[1;5]<3>"},
                                      {"[;2]", "", "[2.5;]", "", "[1;5]"},
                                      {"", "[low;9]", "", "", ""}});
    ASSERT_EQ(table.Bind(), 4);
    // Empties the list after binding, so that the check at the end sees nothing but messages
    // caused by GetCellToShow.
    QarZebValueServices::ShowDelayedMessages();
    std::string shown;
    // Row 0, row 6 and column 6 lie outside the sheet of five rows and five columns. They must
    // give empty texts and no failure.
    for (int row = 0; row <= 6; ++row) {
        for (int column = 1; column <= 6; ++column) shown += Text(Class(table).GetCellToShow(row, column)) + "|";
        shown += "\n";
    }
    EXPECT_EQ(shown, "||||||\n"
                     "Width (in)|Height|Holes|Label|Note (kg)||\n"
                     "50.8mm|12mm|4|a <M6> b|3kg||\n"
                     "[25.4mm;50.8mm]<38.1mm>|[10mm;50mm]|<4>|<x>|3||\n"
                     "[;50.8mm]||[2.5;]||||\n"
                     "|[low;9mm]|||||\n"
                     "||||||\n");
    EXPECT_TRUE(QarZebValueServices::DelayedMessages().empty()) << "looking at a cell is no mistake";
}

// The range that a cell puts on a parameter must disappear when the binding ends, in whichever of
// the six ways that happens, and must return with an undo. Otherwise a parameter the table no
// longer drives would stay limited to 10mm to 50mm.
TEST_F(DesignTable, ARangeGoesWithTheBinding)
{
    const QarIZebParm_var width = Add("Width", "1mm"), height = Add("Height", "1mm"), depth = Add("Depth", "1mm");
    const KnownTable table(document, {{"Width (mm)", "Height (mm)"}, {"[10;50]<20>", "[10;50]<30>"}});
    // Each entry ends the binding of Width in another way. Height is bound too, so that some of
    // them, such as "unbound", leave the table with a column it still drives.
    const struct {
        const char* name;
        std::function<void()> unbind;
    } cases[] = {
        {"unbound", [&] { table->RemoveAssociation("Width"); }},
        {"replaced", [&] { table.Relation()->Replace(width, depth); }},
        {"other outputs", [&] { Class(table).SetOutputs({height}); }},
        {"reset", [&] { Class(table).ResetAssociations(); }},
        {"cleared", [&] { table.Relation()->ClearParameters(); }},
        {"deleted", [&] { LifeCycleObject_var(table.Relation())->remove(0); }},
    };
    for (const bool isActive : {true, false}) {
        for (const auto& [name, unbind] : cases) {
            SCOPED_TRACE(testing::Message() << name << isActive);
            // The undo of the previous round has brought the bindings back, so each case starts
            // from a table with both columns bound and row 1 chosen.
            table.Bind();
            table->SetCurrentConfiguration(1);
            // 60mm lies outside the range of 10mm to 50mm, so the parameter refuses it and keeps
            // the 20mm of the row. The same value serves after unbinding to show that the range
            // has gone.
            width->Valuate(QarUnicodeString("60mm"));
            EXPECT_EQ(Show("Width"), "20mm");
            if (!isActive) table.Relation()->Desactivate();
            // Separates the setup from the unbinding. The single Undo below then restores the
            // binding together with the value of 20mm.
            document.Get().CloseUndoStep();
            unbind();
            width->Valuate(QarUnicodeString("60mm"));
            EXPECT_EQ(Show("Width"), "60mm");
            document.Get().CloseUndoStep();
            document.Get().Undo();
            EXPECT_EQ(Show("Width"), "20mm");
            width->Valuate(QarUnicodeString("60mm"));
            EXPECT_EQ(Show("Width"), isActive ? "20mm" : "60mm"); // a row that isn't applied limits nothing
            // Puts the value back into the range before the table is activated again, because the
            // inactive table has let 60mm through.
            width->Valuate(QarUnicodeString("20mm"));
            if (!isActive) table.Relation()->Activate();
        }
    }
}

// The range belongs to the column's cell and not to the parameter that happened to receive it.
// After the exchange Width reads 60 from the column Depth, which the old range of 10 to 50 would
// have refused, and Depth gets the 20mm.
TEST_F(DesignTable, ARangeStaysWithItsColumnWhenBindingsAreExchanged)
{
    Add("Width", "1mm"), Add("Depth", "1mm");
    const KnownTable table(document, {{"Width (mm)", "Depth (mm)"}, {"[10;50]<20>", "60"}});
    ASSERT_EQ(table.Bind(), 2);
    table->SetCurrentConfiguration(1);
    EXPECT_EQ(Show("Width") + " " + Show("Depth"), "20mm 60mm");
    // Gives new column names to the same parameters in their present order: Width, the first, now
    // reads the column Depth, and Depth reads the column Width.
    Class(table).SetAssociations({"Depth", "Width"});
    // Going through row 0 leaves the row, so that choosing 1 again is a change and applies the new
    // bindings.
    table->SetCurrentConfiguration(0);
    table->SetCurrentConfiguration(1);
    EXPECT_EQ(Show("Width") + " " + Show("Depth"), "60mm 20mm");
}

// An integer can't take the bound 2.5 itself, so a value of 1 moves to 3, the next whole number
// inside. The bounds 7 and 5 of row 2 leave no value at all: the parameter keeps its 3 and a
// message names both bounds.
TEST_F(DesignTable, ARangeMovesAValueToTheNextOneInsideIfThereIsOne)
{
    const QarIZebParm_var count = Add("Count", "1");
    const KnownTable table(document, {{"Count"}, {"[2.5;9]"}, {"[7;5]"}});
    ASSERT_EQ(count->Type(), QarParmDictionary::IntegerType);
    ASSERT_EQ(table.Bind(), 1);
    const auto lastMessage = [] { return Text(QarZebValueServices::DelayedMessages().back().text); };
    table->SetCurrentConfiguration(1);
    EXPECT_EQ(Show("Count"), "3");
    EXPECT_EQ(lastMessage(), "The value of \"Count\" lay outside its range and was moved to 3.");
    table->SetCurrentConfiguration(2);
    EXPECT_EQ(Show("Count"), "3");
    EXPECT_EQ(lastMessage(), "\"Count\" can't be set; its bounds 7 and 5 exclude all values.");
}

// With Area as twice Width, the four rows give 20, 60, 40 and 80mm. Against the limit of 50mm rows
// 2 and 4 fail. Finding that out means trying the rows, yet Width and Area must afterwards show
// the values of row 1 again.
TEST_F(DesignTable, AFilterRejectsRowsAndLeavesAllValuesAsTheyWere)
{
    const QarIZebParm_var width = Add("Width", "1mm"), area = Add("Area", "0mm"), limit = Add("Limit", "50mm");
    document.AddFormula(area, "Width*2");
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"30"}, {"20"}, {"[5;80]<40>"}});
    ASSERT_EQ(table.Bind(), 1);
    table->SetCurrentConfiguration(1);
    EXPECT_EQ(Rejected(table), "");
    table->SetConfigurationsFilter(document.AddCheck("Area < Limit"));
    EXPECT_EQ(Rejected(table), "2 4 ");
    EXPECT_EQ(Show("Width") + " " + Show("Area"), "10mm 20mm");
    EXPECT_TRUE(width->IsReadOnly()) << "still driven";
    EXPECT_FALSE(Class(table).IsLightBroken());
    table->SetCurrentConfiguration(2);
    EXPECT_EQ(Show("Width") + " " + Show("Area"), "30mm 60mm");
    // The light is worked out from the filter and the chosen row, so setting it to 0 doesn't hide
    // that row 2 gives 60mm against a limit of 50mm.
    Class(table).SetLightBroken(0);
    EXPECT_TRUE(Class(table).IsLightBroken()) << "it still is";
    // With 70mm as limit the 60mm of row 2 pass and the 80mm of row 4 still fail. The table must
    // notice the change although Limit is no column of its own.
    limit->Valuate(QarUnicodeString("70mm"));
    EXPECT_EQ(Rejected(table), "4 ") << "what the filter compares with has changed";
    EXPECT_FALSE(Class(table).IsLightBroken());
    table->SetConfigurationsFilter(NULL_var);
    EXPECT_EQ(Rejected(table), "");
}

TEST_F(DesignTable, AFilterLeavesFormulasWithoutValueThatHaveNone)
{
    const QarIZebParm_var holes = Add("Holes", "1"), count = Add("Count", "1");
    Add("Width", "1mm");
    // Without a value in Holes the formula for Count has none either. Trying a row gives Holes a 2
    // or a 3 for a moment, and both parameters must be without value again afterwards.
    for (const QarIZebParm_var& parameter : {holes, count}) parameter->Unset();
    const KnownTable table(document, {{"Width (mm)", "Holes"}, {"10", "[1;5]<2>"}, {"30", "3"}});
    ASSERT_EQ(table.Bind(), 2);
    document.AddFormula(count, "Holes + 1");
    EXPECT_FALSE(count->IsSet());
    table->SetConfigurationsFilter(document.AddCheck("Width < 25mm"));
    EXPECT_EQ(Rejected(table), "2 ");
    EXPECT_FALSE(holes->IsSet());
    EXPECT_FALSE(count->IsSet());
}

// Each row is judged as if it were chosen now, and nothing that follows from it stays.
TEST_F(DesignTable, AFilterTriesRowsOverRulesThatChangeNothingForGood)
{
    // Runs counts the runs of an action that one rule starts. It is also among the parameters
    // listened to, so a trial that really ran the action would show in the document's text and in
    // the count of calls.
    const QarIZebParm_var width = Add("Width", "1mm"), rib = Add("Rib", "1mm"), runs = Add("Runs", "0");
    const QarIList_var sizes = QarIZebParmFactory_var(document.Get().Containers().front())->CreateList("Sizes");
    document.Get().GetLiteralsRoot()->Append(sizes);
    const QarIZebRelation_var action = document.AddAction("", "Runs = Runs + 1");
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"30"}, {"20"}});
    table.Bind();
    table->SetCurrentConfiguration(1);
    int heard = 0;
    // The callback gets the address of the counter as its client data. The reaction below adds to
    // the same counter, so one number covers evaluations of the rule and value changes alike.
    const auto countCall = [](const char*, void*, QarNotification*, void* count, int) { ++*static_cast<int*>(count); };
    const RunOfTest hear = [&](const QarListValQarBaseUnknown_var&) { ++heard; };
    AddReaction(document, "ValueChange", {width, rib, QarIZebParm_var(sizes), runs}, hear);
    // The rules write a parameter, change or replace a list, run an action or show a message. Row
    // 2 fails in each case: with Rib = Width/5, for instance, the rows give 12, 36 and 24mm
    // against 25mm. For the plain Append the list already holds the 10mm of row 1, so the trials
    // reach 40mm in row 2 and 30mm in row 3 against 35mm.
    const struct {
        const char *rule, *filter, *rejected;
    } cases[] = {
        {"if Width > 25mm { Rib = Width/5 }", "Width + Rib < 25mm", "2 "},
        {"Rib = Width/5", "Width + Rib < 25mm", "2 "},
        {"Sizes.Append(1*Width)", "Sizes.Sum() < 35mm", "2 "},
        {"Sizes.RemoveAll() Sizes.Append(Rib) Sizes.Append(1*Width)", "Sizes.Sum() < 25mm", "2 "},
        {"Sizes = List(Rib, 1*Width)", "Sizes.Sum() < 25mm", "2 "},
        {"Rib = Width/5 Counter.Run()", "Width + Rib < 25mm", "2 "},
        {"Rib = Width/5 Message(\"a rib\")", "Width + Rib < 25mm", "2 "},
    };
    QarIAlias_var(action)->SetAlias("Counter");
    const ShownBoxes user;
    for (const auto& [text, condition, rejected] : cases) {
        SCOPED_TRACE(text);
        // Undoes what the rule of the previous case left in Rib and Sizes. The sums compared by
        // the filter depend on this start.
        rib->Valuate(QarUnicodeString("1mm"));
        sizes->RemoveAll();
        const QarIZebRelation_var rule = document.AddRule(text, {action}), filter = document.AddCheck(condition);
        ASSERT_TRUE(rule->CanBeEvaluated());
        const int listener = AddCallback(nullptr, rule, QarIRelationEvents_var(rule)->GetEvaluateNotification(),
                                         QarEventMethod(countCall), &heard);
        table->SetConfigurationsFilter(filter);
        document.Get().CloseUndoStep();
        // Taken after the rule has been added and the filter set, since adding a rule may already
        // change values or show a box. From here on nothing may differ.
        const std::string before = DocumentText(document.Get());
        const QarUnicodeString shown = user.text;
        heard = 0;
        // Both ways of asking must leave the document alone: with 0, which may use known results,
        // and with 1, which tries the rows anew.
        for (const int recompute : {0, 1}) {
            table->GetInvalidConfigurations(recompute);
            EXPECT_EQ(Rejected(table), rejected);
            EXPECT_EQ(DocumentText(document.Get()), before);
        }
        EXPECT_EQ(heard, 0);
        EXPECT_EQ(user.text, shown);
        EXPECT_TRUE(table.Relation()->IsUpdated());
        EXPECT_TRUE(QarISpecObject_var(table.Relation())->IsUpToDate());
        // False means there was nothing to put into an undo step, so the trials have left no trace
        // for the user to undo.
        EXPECT_FALSE(document.Get().CloseUndoStep("try"));
        // The listener goes before the rule it listens to, and the table lets go of the filter
        // before that is deleted.
        RemoveCallback(nullptr, rule, listener);
        table->SetConfigurationsFilter(NULL_var);
        for (const QarIZebRelation_var& relation : {rule, filter}) LifeCycleObject_var(relation)->remove(0);
    }
}

// The rule sets Rib for wide rows and never sets it back, so the verdict on a row depends on what
// was chosen before. Row 3 gives 20 + 1 = 21mm and passes at first. Once row 2 has made Rib 6mm,
// it gives 26mm and fails, while row 1 with 16mm still passes.
TEST_F(DesignTable, AFilterJudgesRowsAnewForWhatARuleHasKept)
{
    Add("Width", "1mm"), Add("Rib", "1mm");
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"30"}, {"20"}});
    table.Bind();
    document.AddRule("if Width > 25mm { Rib = Width/5 }");
    table->SetConfigurationsFilter(document.AddCheck("Width + Rib < 25mm"));
    const struct {
        int row;
        const char *rib, *rejected;
        bool isBroken;
    } cases[] = {{1, "1mm", "2 ", false}, {3, "1mm", "2 ", false}, {2, "6mm", "2 3 ", true}, {3, "6mm", "2 3 ", true}};
    for (const auto& [row, rib, rejected, isBroken] : cases) {
        SCOPED_TRACE(row);
        table->SetCurrentConfiguration(row);
        EXPECT_EQ(Show("Rib"), rib);
        EXPECT_EQ(Rejected(table), rejected);
        EXPECT_EQ(Class(table).IsLightBroken(), isBroken);
    }
}

// Trying rows must not add to the list, whereas really choosing a row must add exactly one item,
// even with a filter that tries the others in between.
TEST_F(DesignTable, ARuleAppendsOnceForEachRowThatIsChosenWhateverAFilterTries)
{
    Add("Width", "1mm");
    const QarIList_var sizes = QarIZebParmFactory_var(document.Get().Containers().front())->CreateList("Sizes");
    document.Get().GetLiteralsRoot()->Append(sizes);
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"30"}, {"20"}});
    table.Bind();
    document.AddRule("Sizes.Append(1*Width)");
    table->SetConfigurationsFilter(document.AddCheck("Sizes.Sum() < 35mm"));
    EXPECT_EQ(Rejected(table), "");
    // The rule has run once when it was added, with Width at 1mm. That item makes the trials 11,
    // 31 and 21mm, all below 35mm.
    int size = 1;
    for (const int row : {1, 3, 2}) {
        table->SetCurrentConfiguration(row);
        document.Get().Update();
        EXPECT_EQ(sizes->GetSize(), ++size);
    }
    // The list now holds 1 + 10 + 20 + 30 = 61mm, so any row appended to it exceeds 35mm and all
    // three are rejected.
    EXPECT_EQ(Rejected(table), "1 2 3 ");
}

// The filter here reads Span, which a formula in a second document computes from Width in the
// first. Trying rows therefore reaches into the other document, which must come out with the same
// text and no undo step. The rows give 20, 60 and 40mm against 50mm.
TEST_F(DesignTable, AFilterTriesRowsOverAnotherDocument)
{
    const QarIZebParm_var width = Add("Width", "1mm");
    KnownDocument other;
    const QarIZebParm_var span = other.AddLength("Span", 0);
    // Creates a relation through the factory of the given document and appends it to that
    // document's root. The candidates are passed as parameters and may come from another document,
    // which is how the two get connected.
    const auto place = [](const KnownDocument& in, const auto& make, QarListValQarBaseUnknown_var candidates) {
        const QarIParmPublisher_var root = in.Get().GetLiteralsRoot();
        const QarIZebRelationFactory_var factory = in.Get().Containers().front();
        const QarIZebRelation_var made = make(*factory, &candidates, root);
        root->Append(made);
        return made;
    };
    place(other,
          [&](auto& factory, auto* candidates, const auto& root) {
              return factory.CreateFormula("", "", "", span, candidates, "Width*2", root, QarZeb::True);
          },
          {width});
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"30"}, {"20"}});
    table.Bind();
    table->SetCurrentConfiguration(1);
    table->SetConfigurationsFilter(place(document,
                                         [](auto& factory, auto* candidates, const auto& root) {
                                             return factory.CreateCheck("", "", "", candidates, "Span < 50mm", root,
                                                                        QarZeb::True);
                                         },
                                         {span}));
    for (const KnownDocument* each : {&document, &other}) each->Get().CloseUndoStep();
    const std::string before = DocumentText(other.Get());
    table->GetInvalidConfigurations(1);
    EXPECT_EQ(Rejected(table), "2 ");
    EXPECT_EQ(DocumentText(other.Get()), before);
    EXPECT_FALSE(other.Get().CloseUndoStep("try"));
    table->SetCurrentConfiguration(3);
    EXPECT_EQ(span->Show(), "40mm");
}

// Trying such a filter would put a question to the user for each row. It is therefore left out of
// the trials and rejects no row, although row 2 with 30mm can't pass. Only a row that is really
// chosen gets judged, as the light shows at the end.
TEST_F(DesignTable, AFilterThatAsksTheUserIsNotTried)
{
    Add("Width", "1mm");
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"30"}});
    table.Bind();
    for (const char* question : {"Question(\"Really?\")", "CallJUXVB(\"MsgBox 1\", \"\")"}) {
        SCOPED_TRACE(question);
        table->SetCurrentConfiguration(1);
        const ShownBoxes user;
        const QarIZebRelation_var filter = document.AddCheck((std::string(question) + " and Width < 25mm").c_str());
        const QarUnicodeString shown = user.text;
        // Adding the check has already shown a box, which proves that the recorder works. Without
        // this the later comparison of the texts could hold for the wrong reason.
        ASSERT_TRUE(shown.GetLengthInChar());
        table->SetConfigurationsFilter(filter);
        EXPECT_EQ(Rejected(table), "");
        EXPECT_EQ(user.text, shown);
        table->SetCurrentConfiguration(2);
        EXPECT_TRUE(Class(table).IsLightBroken());
    }
}

// Row 2 sets 30mm, which passes a limit of 35mm and fails one of 25mm. The verdicts must follow
// Limit when undo and redo change it, not just when a user sets it.
TEST_F(DesignTable, AFilterFollowsAnUndoOfWhatItReads)
{
    Add("Width", "1mm");
    const QarIZebParm_var limit = Add("Limit", "25mm");
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"30"}, {"20"}});
    table.Bind();
    table->SetCurrentConfiguration(2);
    table->SetConfigurationsFilter(document.AddCheck("Width < Limit"));
    document.Get().CloseUndoStep();
    limit->Valuate(QarUnicodeString("35mm"));
    document.Get().CloseUndoStep();
    const auto state = [&] { return Rejected(table) + (Class(table).IsLightBroken() ? "broken" : "fine"); };
    EXPECT_EQ(state(), "fine");
    for (int round = 0; round < 2; ++round) {
        document.Get().Undo();
        EXPECT_EQ(state(), "2 broken");
        // Asking for the rejected rows after an undo must not record a step of its own. The redo
        // that follows has to remain possible.
        EXPECT_FALSE(document.Get().CloseUndoStep());
        EXPECT_TRUE(document.Get().Redo());
        EXPECT_EQ(state(), "fine");
    }
}

// Renaming the first column leaves two columns called Depth and none called Width, so no row sets
// Width any more. Each row is then judged by the 40mm the parameter really has and fails. The
// table is inactive, which lets the test set Width by hand.
TEST_F(DesignTable, AFilterJudgesTheParametersThemselvesWhereColumnsHaveTheSameName)
{
    const QarIZebParm_var width = Add("Width", "1mm"), depth = Add("Depth", "1mm");
    const KnownTable table(document, {{"Width (mm)", "Depth (mm)"}, {"10", "1"}, {"30", "1"}, {"20", "1"}});
    table.Bind();
    table->SetConfigurationsFilter(document.AddCheck("Width < 25mm"));
    table.Relation()->Desactivate();
    EXPECT_EQ(Rejected(table), "2 ");
    table.Sheet()->SetCell(1, 1, "Depth (mm)", QarZeb::True, QarZeb::True);
    width->Valuate("40mm");
    EXPECT_EQ(Rejected(table), "1 2 3 ");
}

TEST_F(DesignTable, AFilterTriesTheRowsWithTheBindingsThatThereAre)
{
    const QarIZebParm_var width = Add("Width", "1mm"), depth = Add("Depth", "1mm");
    const KnownTable table(document, {{"Width (mm)", "Depth (mm)"}, {"10", "30"}, {"30", "10"}, {"20", "20"}});
    table->SetConfigurationsFilter(document.AddCheck("Width < 25mm"));
    // Nothing is bound yet, so the rows don't touch Width. Its 1mm passes the filter in each of
    // them.
    EXPECT_EQ(Rejected(table), "");
    // The cases build on one another, so their order matters. After the exchange Width reads 30,
    // 10 and 20 from the column Depth, and row 1 fails. Keeping depth alone as output keeps its
    // column, which is now Width. Replacing depth by width then makes Width read 10, 30 and 20,
    // and row 2 fails. The last case removes all bindings, ready for the round with the inactive
    // table.
    const struct {
        const char* name;
        std::function<void()> change;
        const char* rejected;
    } cases[] = {
        {"bound", [&] { table.Bind(); }, "2 "},
        {"names exchanged",
         [&] {
             Class(table).SetAssociations({"Depth", "Width"});
         },
         "1 "},
        {"other outputs", [&] { Class(table).SetOutputs({depth}); }, ""},
        {"replaced", [&] { table.Relation()->Replace(depth, width); }, "2 "},
        {"unbound", [&] { table->RemoveAssociation("Width"); }, ""},
        {"bound alone", [&] { table->AddAssociation("Depth", width); }, "1 "},
        {"reset", [&] { Class(table).ResetAssociations(); }, ""},
    };
    for (const bool isActive : {true, false}) {
        if (!isActive) table.Relation()->Desactivate();
        for (const auto& [name, change, rejected] : cases) {
            SCOPED_TRACE(testing::Message() << name << isActive);
            // The verdict before the change is what the undo must bring back. The redo then leaves
            // the change in place for the next case.
            const std::string former = Rejected(table);
            document.Get().CloseUndoStep();
            change();
            EXPECT_EQ(Rejected(table), rejected);
            document.Get().CloseUndoStep();
            document.Get().Undo();
            EXPECT_EQ(Rejected(table), former);
            document.Get().Redo();
            EXPECT_EQ(Rejected(table), rejected);
        }
    }
}

// The chosen row and the verdicts must follow a change made directly in the sheet. The numbers
// passed to the sheet count the row of names, so 2 means configuration 1, the chosen one.
TEST_F(DesignTable, FollowsWhateverIsWrittenIntoItsSheet)
{
    Add("Width", "1mm");
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"30"}, {"20"}});
    table.Bind();
    table->SetConfigurationsFilter(document.AddCheck("Width < 25mm"));
    table->SetCurrentConfiguration(1);
    document.Get().CloseUndoStep();
    const QarIZebModelSheet_var sheet = table.Sheet();
    // Each state is the shown Width followed by the rejected rows. The new row, for example, is
    // put before the others: the rows are 70, 10, 30 and 20, configuration 1 now sets 70mm, and
    // rows 1 and 3 fail. An emptied row sets no value, so Width keeps its 10mm and passes.
    const struct {
        const char* name;
        std::function<void()> change;
        const char* state;
    } cases[] = {
        {"row", [&] { sheet->WriteRow({"40"}, 2); }, "40mm 1 2 "},
        {"cell", [&] { sheet->SetCell(2, 1, "50", QarZeb::True, QarZeb::True); }, "50mm 1 2 "},
        {"cell of another row", [&] { sheet->SetCell(4, 1, "60", QarZeb::True, QarZeb::True); }, "10mm 2 3 "},
        {"new row", [&] { sheet->PutRow({"70"}, 2); }, "70mm 1 3 "},
        {"emptied row", [&] { sheet->EmptyRow(3); }, "10mm "},
        {"deleted row", [&] { sheet->DeleteRow(2); }, "30mm 1 "},
        {"emptied sheet", [&] { sheet->EmptySheet(); }, "10mm "},
    };
    for (const auto& [name, change, state] : cases) {
        SCOPED_TRACE(name);
        change();
        EXPECT_EQ(Show("Width") + " " + Rejected(table), state);
        document.Get().CloseUndoStep();
        document.Get().Undo();
        EXPECT_EQ(Show("Width") + " " + Rejected(table), "10mm 2 ");
        document.Get().Redo();
        EXPECT_EQ(Show("Width") + " " + Rejected(table), state);
        // Returns to the original sheet, since the cases are independent and each expects 10, 30
        // and 20.
        document.Get().Undo();
    }
}

// A stop in the middle of the trials ends them with an exception. The value of the chosen row must
// be back by then, and no half-finished list may be kept: the next request, though it asks for no
// new computation, has to give the full answer.
TEST_F(DesignTable, TheUserCanStopAFilterWhichTriesAgainLater)
{
    const QarIZebParm_var width = Add("Width", "1mm"), area = Add("Area", "0mm");
    document.AddFormula(area, "Width*2");
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"30"}, {"20"}});
    table.Bind();
    table->SetCurrentConfiguration(1);
    for (const char* condition : {"Area < 50mm", "Width < 25mm"}) {
        const QarIZebRelation_var filter = document.AddCheck(condition);
        table->SetConfigurationsFilter(filter);
        filter->Activate();
        QarUserStop::Ask();
        EXPECT_THROW(table->GetInvalidConfigurations(1), QarZebStopEvaluationError::ThrowSmartPtr);
        // The request to stop is still pending after the exception. It must be taken back here, or
        // it could stop the next evaluation too.
        EXPECT_TRUE(QarUserStop::TakeBack());
        EXPECT_EQ(Show("Width"), "10mm");
        EXPECT_EQ(Rejected(table), "2 ") << condition;
        document.Get().Update();
        EXPECT_EQ(Show("Width") + " " + Show("Area"), "10mm 20mm");
    }
}

// The filter names a list or a total, not the parameter that the table drives. The link runs from
// Width through a list's items, in one case after the formula for Area and in another before the
// one for Total. The trials must follow it and afterwards restore all three values.
TEST_F(DesignTable, AFilterReadsThroughLists)
{
    const QarIZebParm_var width = Add("Width", "1mm"), area = Add("Area", "0mm"), total = Add("Total", "0mm");
    const QarIZebParmFactory_var factory = document.Get().Containers().front();
    const QarIList_var areas = factory->CreateList("Areas"), widths = factory->CreateList("Widths");
    for (const QarIList_var& list : {areas, widths}) document.Get().GetLiteralsRoot()->Append(list);
    areas->InsertItem(1, area);
    widths->InsertItem(1, width);
    document.AddFormula(area, "Width*2");
    document.AddFormula(total, "Widths.Sum()");
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"30"}, {"20"}});
    table.Bind();
    table->SetCurrentConfiguration(1);
    for (const char* filter : {"Areas.Sum() < 50mm", "Widths.Sum() < 25mm", "Total < 25mm"}) {
        table->SetConfigurationsFilter(document.AddCheck(filter));
        EXPECT_EQ(Rejected(table), "2 ") << filter;
        EXPECT_EQ(Show("Width") + " " + Show("Area") + " " + Show("Total"), "10mm 20mm 10mm") << filter;
    }
}

// A filter that can't be evaluated counts as not met. For 20mm the divisor is zero, so rows 2 and
// 4 fail. Row 3 fails because 10/(10-20) is -1, while 30mm and 40mm give 1 and 0.5 and pass. An
// unknown name makes each row fail, but the table still sets the row that is chosen.
TEST_F(DesignTable, AFilterRejectsRowsForWhichItFails)
{
    Add("Width", "1mm");
    const KnownTable table(document, {{"Width (mm)"}, {"30"}, {"20"}, {"10"}, {"20"}, {"40"}});
    table.Bind();
    table->SetConfigurationsFilter(document.AddCheck("10mm/(Width-20mm) > 0"));
    EXPECT_EQ(Rejected(table), "2 3 4 ");
    table->SetConfigurationsFilter(document.AddCheck("Width > Unknown"));
    EXPECT_EQ(Rejected(table), "1 2 3 4 5 ");
    table->SetCurrentConfiguration(3);
    EXPECT_TRUE(table.Relation()->Evaluate());
    EXPECT_EQ(Show("Width"), "10mm");
    table->SetConfigurationsFilter(document.AddFormula(Add("Area", "0mm"), "Width*2"));
    EXPECT_EQ(Rejected(table), "") << "a formula is no filter";
}

// The column Inner holds row numbers and drives the configuration parameter of the inner table.
// Outer row 2 thus sets Width to 200mm and chooses inner row 2, which sets Depth to 20mm.
TEST_F(DesignTable, ATableCanChooseTheRowOfAnother)
{
    Add("Width", "1mm"), Add("Depth", "1mm");
    const KnownTable inner(document, {{"Depth (mm)"}, {"10"}, {"20"}, {"30"}});
    inner.Bind();
    const KnownTable outer(document, {{"Width (mm)", "Inner"}, {"100", "3"}, {"200", "2"}, {"300", "1"}});
    outer.Bind();
    ASSERT_EQ(outer->AddAssociation("Inner", inner->ConfigurationParameter()), QarIDesignTable::DTNoError);
    outer->SetCurrentConfiguration(2);
    EXPECT_EQ(Show("Width") + " " + Show("Depth"), "200mm 20mm");
    inner->SetConfigurationsFilter(document.AddCheck("Depth < 15mm"));
    outer->SetConfigurationsFilter(document.AddCheck("Depth < 25mm"));
    // Outer row 1 chooses inner row 3 with 30mm, which isn't below 25mm. The inner filter demands
    // less than 15mm and so rejects its own rows 2 and 3. Trying the outer rows moves the inner
    // table as well, and both have to return to their chosen rows.
    EXPECT_EQ(Rejected(outer) + "/ " + Rejected(inner), "1 / 2 3 ");
    EXPECT_EQ(Show("Width") + " " + Show("Depth"), "200mm 20mm");
    EXPECT_TRUE(Class(inner).IsLightBroken());
    outer->SetCurrentConfiguration(3);
    EXPECT_EQ(Show("Width") + " " + Show("Depth"), "300mm 10mm");
    EXPECT_FALSE(Class(inner).IsLightBroken());
    // Without synchronous evaluation the choice of a row takes effect with the update of the
    // document, which is why Update comes before the comparison.
    outer.Relation()->SetSynchronous(QarZeb::False);
    outer->SetCurrentConfiguration(1);
    document.Get().Update();
    EXPECT_EQ(Show("Width") + " " + Show("Depth"), "100mm 30mm");
}

TEST_F(DesignTable, ColumnsTellTheirTypeAndWhatTheyCanDrive)
{
    using Table = QarIDesignTable;
    struct Case {
        std::vector<const char*> column;
        const char* type;
        std::vector<std::pair<const char*, Table::DTError>> drives; // a value of the parameter
    };
    // The type is derived from the cells: lengths in different units agree, a text among truth
    // values makes a string, and a length beside a mass gives no type at all. A unit in the
    // column's name changes the error too: a mass then gives DTUnknownUnit and a plain number
    // DTUnitNotExpected, instead of DTBadType.
    const std::vector<Case> cases = {
        {{"A", "1", "2"},
         "Integer",
         {{"1", Table::DTNoError},
          {"2.5", Table::DTNoError},
          {"x", Table::DTNoError},
          {"1mm", Table::DTNoError},
          {"true", Table::DTNoError}}},
        {{"A", "1.5", "2"}, "Real", {{"1", Table::DTBadType}, {"2.5", Table::DTNoError}}},
        {{"A", "1.5mm", "", "2in"},
         "Length",
         {{"1mm", Table::DTNoError}, {"1kg", Table::DTBadType}, {"1.5", Table::DTBadType}}},
        {{"A (mm)", "1.5", "[1;2]"},
         "Length",
         {{"1mm", Table::DTNoError}, {"1kg", Table::DTUnknownUnit}, {"1.5", Table::DTUnitNotExpected}}},
        {{"A (mm)", "", ""}, "Length", {{"1mm", Table::DTNoError}}},
        {{"A", "true", "false"}, "Boolean", {{"1mm", Table::DTBadType}}},
        {{"A", "true", "no"}, "String", {{"x", Table::DTNoError}, {"1", Table::DTBadType}}},
        {{"A", "1mm", "2kg"}, nullptr, {{"1mm", Table::DTBadType}}},
        {{"A", "<x>", "1"}, "Integer", {{"1", Table::DTBadType}}},
    };
    for (const auto& [column, type, drives] : cases) {
        KnownTable::Rows rows;
        for (const char* cell : column) rows.push_back({cell});
        for (const auto& [value, error] : drives) {
            // A new table for each parameter, because a column that is already bound would answer
            // DTColumnBound and not the error looked for.
            const KnownTable table(document, rows);
            const QarIZebType_var supposed = table->ColumnSupposedType(1);
            const std::string shown = std::string(column[1]) + " for " + value;
            EXPECT_EQ(supposed ? Text(supposed->Name()) : "none", type ? type : "none") << shown;
            // A column without a common type has a null type here, which differs from both types
            // in the comparison. Such a column is therefore expected to count as numerical.
            const bool isNumber =
                supposed != QarParmDictionary::BooleanType && supposed != QarParmDictionary::StringType;
            EXPECT_EQ(table->IsANumericalColumn(1) != QarZeb::False, isNumber) << shown;
            EXPECT_EQ(table->AddAssociation("A", Add("P", value)), error) << shown;
        }
    }
    // A column with nothing below its name counts as numerical, but a column that doesn't exist
    // doesn't.
    const KnownTable onlyNames(document, {{"A"}});
    EXPECT_TRUE(onlyNames->IsANumericalColumn(1));
    EXPECT_FALSE(onlyNames->IsANumericalColumn(2));
}

// A parameter with a fixed set of values can be bound to a column if its plain cells stay within
// that set. 1cm is 10mm and fits, 15mm doesn't and prevents the binding. An empty cell sets
// nothing and is no obstacle.
TEST_F(DesignTable, AuthorizedValuesHoldForTheCellsThatHaveOne)
{
    const QarIZebParm_var width = Add("Width", "10mm");
    QarRawColldouble allowed;
    for (const double value : {10, 20}) allowed.Append(value);
    width->CreateManipulator()->SetAuthorizedValues(allowed);
    EXPECT_EQ(KnownTable(document, {{"Width"}, {"1cm"}, {"15mm"}}).Bind(), 0);
    EXPECT_EQ(KnownTable(document, {{"Width"}, {"10"}, {"15"}}).Bind(), 0);
    const KnownTable table(document, {{"Width"}, {"2cm"}, {""}, {"10"}});
    ASSERT_EQ(table.Bind(), 1);
    table->SetCurrentConfiguration(1);
    table->SetCurrentConfiguration(2);
    EXPECT_EQ(Show("Width"), "20mm") << "an empty cell sets no value";

    const QarIZebParm_var angle = Add("Angle", "10deg");
    angle->CreateManipulator()->SetAuthorizedValues(allowed);
    // The value in angle brackets doesn't prevent the binding, unlike the plain 15 above. It is
    // refused when its row is chosen, with a message that lists the possible values.
    const KnownTable plain(document, {{"Angle"}, {"10"}, {"20"}, {"<15>"}});
    ASSERT_EQ(plain.Bind(), 1) << "numbers without unit are in that of the parameter";
    plain->SetCurrentConfiguration(2);
    EXPECT_EQ(Show("Angle"), "20deg");
    plain->SetCurrentConfiguration(3);
    EXPECT_EQ(Text(QarZebValueServices::DelayedMessages().back().text),
              "The column \"Angle\" sets no value: the parameter can't take \"15\", its value in row 4; possible are "
              "10deg, 20deg.");
}

TEST_F(DesignTable, BindingsMoveAndGo)
{
    const QarIZebParm_var a = Add("A", "1"), b = Add("B", "1"), c = Add("C", "1"), d = Add("D", "1");
    const KnownTable table(document, {{"A", "B", "C", "D", "E"}, {"2", "3", "4", "5", "6"}});
    ASSERT_EQ(table.Bind(), 4);
    table->SetCurrentConfiguration(1);
    // Reads the column names and the output parameters in parallel, both counted from 1. Entry i
    // of one list belongs to entry i of the other, so a move or removal that touched one list
    // alone would show here.
    const auto bound = [&] {
        std::string text;
        for (int i = 1; i <= table->Associations()->Size(); ++i) {
            const QarIZebParm_var parameter = (*table.Relation()->OutParameters())[i];
            text += Text((*table->Associations())[i]) + "=" + Text(parameter->Name()) + Text(parameter->Show()) + " ";
        }
        return text;
    };
    EXPECT_EQ(bound(), "A=A2 B=B3 C=C4 D=D5 ");
    EXPECT_EQ(table->AddAssociation("A", document.Find("D")), QarIDesignTable::DTColumnBound);
    EXPECT_EQ(table->AddAssociation("E", document.Find("D")), QarIDesignTable::DTParameterBound);
    EXPECT_EQ(table->AddAssociation("F", document.Find("D")), QarIDesignTable::DTNoColumn);
    // Moves the third binding to the first place and shifts A and B down by one. A move to the
    // same place reports 0, as nothing changes.
    EXPECT_EQ(Class(table).MoveAssociation(3, 1), 1);
    EXPECT_EQ(bound(), "C=C4 A=A2 B=B3 D=D5 ");
    EXPECT_EQ(Class(table).MoveAssociation(2, 2), 0);
    document.Get().CloseUndoStep();

    // Removing the column and suppressing the parameter must have the same effect. The undo at the
    // end of a round restores B, so the second way starts from the same four bindings.
    for (const bool byColumn : {true, false}) {
        if (byColumn)
            EXPECT_TRUE(table->RemoveAssociation("B"));
        else
            table.Relation()->Suppress(b);
        EXPECT_FALSE(table->RemoveAssociation("B"));
        EXPECT_FALSE(b->IsReadOnly());
        EXPECT_EQ(bound(), "C=C4 A=A2 D=D5 ");
        EXPECT_TRUE(table.Relation()->IsActivated());
        document.Get().CloseUndoStep();
        document.Get().Undo();
        EXPECT_EQ(bound(), "C=C4 A=A2 B=B3 D=D5 ");
        EXPECT_TRUE(b->IsReadOnly());
    }

    // Deleting a parameter takes its column name out of the list along with it, so the remaining
    // pairs still match. One message tells the user.
    LifeCycleObject_var(a)->remove(0);
    EXPECT_EQ(bound(), "C=C4 B=B3 D=D5 ");
    EXPECT_EQ(table.Relation()->InParameters()->Size(), 1) << "the configuration parameter";
    EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), 1u);
    // Leaves one name for three output parameters. The lists no longer match, and the light must
    // say so even after it has been set to 0.
    Class(table).SetAssociations({"C"});
    EXPECT_TRUE(Class(table).ComputeLightBroken());
    Class(table).SetLightBroken(0);
    EXPECT_TRUE(Class(table).IsLightBroken());
    EXPECT_TRUE(table->RemoveAssociation("C"));
    EXPECT_FALSE(Class(table).ComputeLightBroken()) << "both lists agree again";

    EXPECT_EQ(table->AddAssociation("A", c), QarIDesignTable::DTNoError);
    // This name has no column, so c counts as free although it is still an output. Binding it to B
    // replaces the useless entry and must not list c twice.
    Class(table).SetAssociations({"misspelt"});
    EXPECT_EQ(table->AddAssociation("B", c), QarIDesignTable::DTNoError);
    EXPECT_EQ(bound(), "B=C3 ");
    EXPECT_EQ(table.Relation()->OutParameters()->Size(), 1);
}

// The present values are written as cells that give the same values when read again. A unit in the
// column's name is applied to the number: 12.5mm / 25.4 is 0.492125984251969 in inches. Without
// one, the unit goes into the cell, as in 2kg. The unbound column stays empty.
TEST_F(DesignTable, PresentValuesBecomeARow)
{
    Add("Width", "12.5mm"), Add("Load", "2kg"), Add("Ratio", "0.25"), Add("Label", "new"), Add("On", "true");
    const KnownTable table(document,
                           {{"Width (in)", "Load", "Ratio", "Label", "Unbound"}, {"1", "1kg", "1", "a", "b"}});
    ASSERT_EQ(table.Bind(), 4);
    ASSERT_TRUE(table->AddRowWithParmValues(1));
    const auto row = [&](int number) {
        std::string text;
        for (const QarUnicodeString& cell : *table.Sheet()->Row(number)) text += Text(cell) + "|";
        return text;
    };
    EXPECT_EQ(row(3), "0.492125984251969|2kg|0.25|new||");
    // The new row is the third of the sheet and so configuration 2. Choosing it must bring back
    // 12.5mm in spite of the conversion to inches and its rounding.
    EXPECT_EQ(table->SetCurrentConfiguration(2), QarIDesignTable::DTNoError);
    EXPECT_EQ(Show("Width"), "12.5mm");

    const KnownTable empty(document, {});
    QarListValQarBaseUnknown_var parameters = document.Parameters();
    ASSERT_TRUE(Class(empty).WriteColumnNames(parameters, document.Get().GetLiteralsRoot()));
    EXPECT_EQ(Text((*empty.Sheet()->Row(1))[1]), "Width (mm)");
    // Names are written into an empty sheet alone. A second call is refused, so existing columns
    // aren't overwritten.
    EXPECT_FALSE(Class(empty).WriteColumnNames(parameters, document.Get().GetLiteralsRoot())) << "has names already";
}

// Clearing deletes the parameters below the table, both its configuration parameter and one
// appended by hand, and leaves the driven Width at 10mm. The table then reports row 0, and
// choosing a row later must work again, whether it was active or not.
TEST_F(DesignTable, CanStartWithoutAnyOfItsOwnParametersAgain)
{
    Add("Width", "1mm");
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"20"}});
    table.Bind();
    for (const bool isActive : {true, false}) {
        table->SetCurrentConfiguration(1);
        if (!isActive) table.Relation()->Desactivate();
        const QarISpecObject_var own =
            QarIZebParmFactory_var(document.Get().Containers().front())->CreateReal("Own", 1);
        QarIParmPublisher_var(table.Relation())->Append(own);
        const QarISpecObject_var configuration = table->ConfigurationParameter();
        document.Get().CloseUndoStep();
        EXPECT_EQ(Class(table).ClearInParameters(), S_OK);
        EXPECT_TRUE(own->IsNull() && configuration->IsNull());
        EXPECT_EQ(table->ConfigurationRow(), 0);
        EXPECT_EQ(Show("Width"), "10mm");
        document.Get().Undo();
        EXPECT_EQ(table->ConfigurationRow(), 1);
        // Clears once more after the undo, so that the choice of row 2 starts without a
        // configuration parameter.
        EXPECT_EQ(Class(table).ClearInParameters(), S_OK);
        table.Relation()->Activate();
        table->SetCurrentConfiguration(2);
        EXPECT_EQ(Show("Width"), "20mm");
    }
}

// Without its configuration parameter the table has no chosen row, yet choosing one still works
// with a new parameter. An undo brings back the deleted one with row 1, and the table must then
// use that one again.
TEST_F(DesignTable, ADeletedConfigurationParameterIsReplaced)
{
    Add("Width", "1mm");
    const KnownTable table(document, {{"Width (mm)"}, {"10"}, {"20"}});
    ASSERT_EQ(table.Bind(), 1);
    table->SetCurrentConfiguration(1);
    document.Get().CloseUndoStep();
    LifeCycleObject_var(table->ConfigurationParameter())->remove(0);
    EXPECT_EQ(table->ConfigurationRow(), 0);
    table->SetCurrentConfiguration(2);
    EXPECT_EQ(Show("Width"), "20mm");
    document.Get().CloseUndoStep();
    document.Get().Undo();
    EXPECT_EQ(table->ConfigurationRow(), 1);
    EXPECT_EQ(Show("Width"), "10mm");
    table->SetCurrentConfiguration(2);
    EXPECT_EQ(Show("Width"), "20mm");
    LifeCycleObject_var(table.Relation())->remove(0);
    // What remains is Width. Neither the original configuration parameter nor its replacement may
    // outlive the table.
    EXPECT_EQ(document.Parameters().Size(), 1) << "none is left behind";
}
} // namespace
