/*
 * Reads and writes single attributes of a formula, a check and equivalent dimensions, and looks at
 * what the document shows afterwards. The fixture creates the three in a fixed order and fetches
 * them by their place in the document, so they can still be found after it was reopened. The
 * dimensions start without a type and take a value only after TieDimensions. The tests cover undo
 * and saving, the effect of a write on other parameters, and values that are refused.
 */
#include "KnownDocument.h"
#include "QarIEquivalentDimensions.h"
#include "QarIInstance.h"
#include "QarIParmRestore.h"
#include "QarIValue.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"

#include <gtest/gtest.h>

// What the language reads and writes of relations.
namespace
{
QarIZebParmFactory_var Values() { return QarParmDictionary::GetVolatileFactory(); }
QarIZebParm_var Text(const char* text) { return Values()->CreateString("", text); }
QarIZebParm_var Flag(bool value) { return Values()->CreateBoolean("", value); }

QarIZebParm_var Read(const QarIInstance_var& object, const char* name) { return QarTake(object->GetValue(name)); }
// "none" stands for an attribute that the object doesn't have, such as the Severity of a formula.
std::string Shown(const QarIInstance_var& object, const char* name)
{
    const QarIZebParm_var attribute = Read(object, name);
    return attribute ? attribute->Show().CastToCharPtr() : "none";
}
// S_FALSE counts as success too, so writing a value that is already there is no failure.
bool Write(const QarIInstance_var& object, const char* name, const QarIZebParm_var& value)
{
    return SUCCEEDED(object->SetValue(name, value));
}

class RelationAttribute : public testing::Test
{
  protected:
    // The order of creation has to match the enum Place. Width and height already exist here,
    // because members are initialised before the body runs.
    RelationAttribute()
    {
        document.AddFormula(height, "2*width");
        document.AddCheck("width < 5mm");
        const QarISpecObject_var dimensions =
            QarStartUps::Find("EquivalentDimensions")->Instanciate("", document.Get().Containers().front());
        document.Get().GetLiteralsRoot()->Append(dimensions);
        QarIParmRestore_var(dimensions)->Restore();
    }
    // Gives the dimensions a type, then two outputs, and activates them last. Left and right are
    // made with 1mm but take over the relation's value, which is 0mm at first.
    void TieDimensions()
    {
        QarIEquivalentDimensions_var(Get(Dimensions))->SetEqDimType(QarParmDictionary::LengthType);
        for (const char* name : {"left", "right"})
            Get(Dimensions)->Add(document.AddLength(name, 0.001), QarIZebArg::Out);
        Get(Dimensions)->Activate();
    }
    // Starts at 1 because the list of relations does.
    enum Place { Formula = 1, Check, Dimensions };
    QarIZebRelation_var Get(Place place) { return document.Relations()[place]; }

    KnownDocument document;
    QarIZebParm_var width = document.AddLength("width", 0.001), height = document.AddLength("height", 0);
};
} // namespace

TEST_F(RelationAttribute, IsKeptWithItsDocument)
{
    TieDimensions();
    // Severity is written as a number and shown as a word: 3 becomes "Warning".
    const struct {
        Place object;
        const char *name, *before;
        QarIZebParm_var value;
        const char* after;
    } cases[] = {
        {Formula, "Hidden", "false", Flag(true), "true"},
        {Formula, "Constant", "false", Flag(true), "true"},
        {Formula, "Activity", "true", Flag(false), "false"},
        {Check, "Warning", "", Text("too wide"), "too wide"},
        {Check, "Severity", "Silent", Values()->CreateInteger("", 3), "Warning"},
        {Dimensions, "Value", "0mm", Values()->CreateLength("", 0.004), "4mm"},
    };
    const auto expect = [&](bool isWritten) {
        for (const auto& row : cases)
            EXPECT_EQ(Shown(Get(row.object), row.name), isWritten ? row.after : row.before) << row.name;
    };
    expect(false);
    // Separates the set-up from the writes, so that the single Undo below takes back the six of
    // them together and nothing else.
    document.Get().CloseUndoStep();
    for (const auto& row : cases) EXPECT_TRUE(Write(Get(row.object), row.name, row.value)) << row.name;
    expect(true);
    document.Get().CloseUndoStep();
    document.Get().Undo();
    expect(false);
    document.Get().Redo();
    expect(true);
    document.SaveAndReopen();
    expect(true);
    // What is read from the reopened document must also be accepted when written, in the very form
    // in which Read returns it.
    for (const auto& row : cases) EXPECT_TRUE(Write(Get(row.object), row.name, Read(Get(row.object), row.name)));
    expect(true);
}

TEST_F(RelationAttribute, ActsAsIfTheUserHadChangedIt)
{
    TieDimensions();
    EXPECT_TRUE(Write(Get(Dimensions), "Value", Values()->CreateLength("", 0.004)));
    EXPECT_EQ(document.Find("right")->Show(), "4mm");

    EXPECT_TRUE(Write(Get(Formula), "Activity", Flag(false)));
    width->Valuate(0.006);
    // The inactive formula leaves height at 2*1mm although width is now 6mm. Activating it
    // computes 12mm at once, without an update.
    EXPECT_EQ(height->Show(), "2mm");
    EXPECT_TRUE(Write(Get(Formula), "Activity", Flag(true)));
    EXPECT_EQ(height->Show(), "12mm");
}

TEST_F(RelationAttribute, ResultIsThatOfTheCheckItself)
{
    // Read once, before width changes. It then shows "false", as 6mm is not below 5mm, so it is
    // the check's live result and not a copy.
    const QarIZebParm_var result = Read(Get(Check), "Result");
    EXPECT_EQ(result->Show(), "true");
    width->Valuate(0.006);
    EXPECT_EQ(result->Show(), "false");
}

TEST_F(RelationAttribute, RefusesWhatItCantTake)
{
    // The last column is what must still be shown after the refusal. A severity of 4 is refused,
    // while 3 is accepted above.
    const struct {
        QarIZebRelation_var object;
        const char* name;
        QarIZebParm_var value;
        const char* shown;
    } cases[] = {
        {Get(Check), "Result", Flag(false), "true"},
        {Get(Check), "Severity", Text("grave"), "Silent"},
        {Get(Check), "Severity", Values()->CreateInteger("", 4), "Silent"},
        {Get(Check), "Hidden", Text("maybe"), "false"},
        {Get(Formula), "Activity", Text("maybe"), "true"},
        {Get(Formula), "Severity", Values()->CreateInteger("", 2), "none"},
        {Get(Dimensions), "Value", Values()->CreateLength("", 0.004), "none"}, // they have no type yet
    };
    for (const auto& [object, name, value, shown] : cases) {
        EXPECT_FALSE(Write(object, name, value)) << name;
        EXPECT_EQ(Shown(object, name), shown) << name;
    }
    // With a type the dimensions would take a length, but still not a text. The outputs keep the
    // 0mm they got when they were tied.
    TieDimensions();
    EXPECT_FALSE(Write(Get(Dimensions), "Value", Text("wide")));
    EXPECT_EQ(document.Find("right")->Show(), "0mm");
}
