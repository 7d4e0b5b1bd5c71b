/*
 * Checks which elements QarIReplace accepts in a reaction and what the reaction listens to
 * afterwards. The fixture is itself a KnownDocument, so the tests add parameters, checks and
 * actions to one document directly. A test builds a reaction on "ValueChange", swaps an element
 * and then increases parameters. The actions raise the parameter Changes, whose value tells how
 * often the reaction ran.
 */
#include "KnownReaction.h"
#include "QarDocumentServices.h"
#include "QarIParmRestore.h"
#include "QarIReplace.h"
#include "QarIZebParmFactory.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

// The suite's replace command on reactions.
namespace
{
class ReactionReplace : public testing::Test, protected KnownDocument
{
  protected:
    QarISpecObject_var AddReaction(const QarListValQarBaseUnknown_var& sources, const QarISpecObject_var& action)
    {
        // The shared helper gets an empty callback. The action set on the next line takes its
        // place, and Restore follows so that the reaction is set up again with it.
        const QarISpecObject_var made = ::AddReaction(*this, "ValueChange", sources, {});
        QarIJuxReaction_var(made)->SetAction(action);
        QarIParmRestore_var(made)->Restore();
        return made;
    }
    static HRESULT Replace(const QarIReplace_var& reaction, QarBaseUnknown_var element, const QarBaseUnknown_var& old)
    {
        return reaction->Replace("", element, old);
    }
    static void Increase(const QarIZebParm_var& parameter) { parameter->Valuate(ValueOf(parameter) + 1); }

    const QarIZebParm_var width = AddReal("Width", 1), height = AddReal("Height", 1), length = AddLength("Length", 1),
                          changes = AddReal("Changes", 0), other = AddReal("Other", 0);
};
} // namespace

TEST_F(ReactionReplace, TakesSourcesOfTheSameType)
{
    const QarBaseUnknown_var formula = AddFormula(other, "2*Width"), check = AddCheck("Width < 2"),
                             otherCheck = AddCheck("Height < 2");
    // Height, the formula and the second check are left out of the sources, so they serve as new
    // elements or as an old one that is not watched.
    const QarIReplace_var reaction = AddReaction({width, length, check}, AddScript("Nothing", "", "x = 1"));
    // The status tells whether the old element is watched, valid whether the types fit. {width,
    // height} fails because Height is no source, yet valid is 1 as both are reals. A length may
    // stand in for a real, but not a real for a length.
    const struct {
        QarBaseUnknown_var element, old;
        HRESULT status;
        int valid;
    } cases[] = {{height, width, S_OK, 1},   {length, width, S_OK, 1},     {height, length, S_OK, 0},
                 {width, height, E_FAIL, 1}, {otherCheck, check, S_OK, 1}, {formula, check, S_OK, 0},
                 {width, check, S_OK, 0},    {check, width, S_OK, 0},      {check, otherCheck, E_FAIL, 1},
                 {NULL_var, check, S_OK, 0}, {width, NULL_var, S_OK, 0}};
    for (const auto& [element, old, status, expected] : cases) {
        QarUnicodeString message;
        // Neither 0 nor 1, so a call that leaves it untouched fails the test.
        int valid = 2;
        EXPECT_EQ(reaction->IsElementValidForReplace("", element, message, valid, old), status);
        EXPECT_EQ(valid, expected);
    }
    EXPECT_EQ(Replace(reaction, height, changes), E_FAIL) << "it watches something else";
}

TEST_F(ReactionReplace, FollowsTheNewSourceOnly)
{
    // Width is listed twice. Had one entry stayed behind, increasing Width would still count;
    // afterwards one change of Height counts once, from 0 to 1.
    const QarISpecObject_var reaction = AddReaction({width, width}, AddAction("x : #In Real", "Changes = Changes + 1"));
    EXPECT_EQ(Replace(reaction, width, width), S_OK);
    EXPECT_EQ(Replace(reaction, height, width), S_OK);
    Increase(width);
    EXPECT_EQ(ValueOf(changes), 0);
    Increase(height);
    EXPECT_EQ(ValueOf(changes), 1);
}

TEST_F(ReactionReplace, ReachesWhatTheActionUses)
{
    // Changes is no source here, but the action reads and writes it. The replacement therefore
    // reaches into the action, which then raises Other from 0 to 1 and leaves Changes at 0.
    const QarISpecObject_var reaction = AddReaction({width}, AddAction("x : #In Real", "Changes = Changes + 1"));
    EXPECT_EQ(Replace(reaction, other, changes), S_OK);
    Increase(width);
    EXPECT_EQ(ValueOf(changes), 0);
    EXPECT_EQ(ValueOf(other), 1);
    EXPECT_EQ(Replace(reaction, height, changes), E_FAIL) << "neither uses it";
}

TEST_F(ReactionReplace, KeepsSourcesOfDocumentsThatAreNotOpen)
{
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("depth.part");
    QarISpecObject_var reaction;
    {
        // Lives for this block alone, so the document of Depth is closed again when the source
        // Width is replaced.
        KnownDocument closed;
        const QarIZebParm_var depth = closed.AddReal("Depth", 1);
        ASSERT_EQ(QarDocumentServices::SaveAs(&closed.Get(), file), S_OK);
        reaction = AddReaction({depth, width}, AddAction("x : #In Real", "Changes = Changes + 1"));
    }
    EXPECT_EQ(Replace(reaction, height, width), S_OK);
    QarDocument* opened = QarDocumentServices::Open(file);
    // Depth must still be among the sources although it could not be reached during the
    // replacement. Its increase brings Changes to 1.
    Increase(QarZebFindChild(opened->Root(), "Depth", IID_QarIZebParm));
    EXPECT_EQ(ValueOf(changes), 1);
    QarDocumentServices::Remove(opened);
}
