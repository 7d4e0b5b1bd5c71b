/*
 * Checks how the name that a user gives to a knowledge object shows up, is found again, and
 * survives undo, redo and saving. Some objects treat it in their own way: sets directly under the
 * root keep the name of their kind, the set of macros must still be found, and a reaction shares
 * the name with its action. The fixture makes features of a given type and appends them to the
 * father that a test names.
 */
#include "KnownDocument.h"
#include "QarIAlias.h"
#include "QarIJuxReaction.h"
#include "QarIParmPublisher.h"
#include "QarStartUps.h"
#include "QarZebParmServices.h"
#include "QarZebSpecKeys.h"

#include <gtest/gtest.h>

// The names that users give to knowledge objects.
namespace
{
class Alias : public testing::Test
{
  protected:
    QarISpecObject_var MakeIn(const QarIParmPublisher_var& father, const char* lateType, const char* name = "")
    {
        const QarISpecObject_var made =
            QarStartUps::Find(lateType)->Instanciate(name, document.Get().Containers().front());
        father->Append(made);
        return made;
    }
    QarIParmPublisher_var Root() { return document.Get().GetLiteralsRoot(); }

    KnownDocument document;
};
} // namespace

TEST_F(Alias, OfARelationFindsItAndStaysWithIt)
{
    const auto find = [&](const char* name) { return QarZebFindChild(Root(), name, IID_QarIZebRelation); };
    QarIZebRelation_var check = document.AddCheck("1 < 2");
    // Keeps the making of the check out of the next step, so that the undo below takes back the
    // alias alone.
    document.Get().CloseUndoStep();
    QarIAlias_var(check)->SetAlias("Fits");
    document.Get().CloseUndoStep();
    EXPECT_EQ(check->Name(), "Fits");
    EXPECT_EQ(find("Fits"), check);
    document.Get().Undo();
    EXPECT_EQ(check->Name(), "Check.1");
    EXPECT_EQ(find("Check.1"), check);
    document.Get().Redo();
    EXPECT_EQ(find("Fits"), check);

    document.SaveAndReopen();
    // Reopening makes new objects, so the check has to be looked up again, which also shows that
    // the alias was saved.
    check = find("Fits");
    ASSERT_TRUE(check);
    QarISpecObject_var(check)->SetDisplayName("Check.7");
    EXPECT_EQ(check->Name(), "Fits") << "the user's name counts";
    // An empty alias takes the user's name away, and the display name set meanwhile shows through.
    QarIAlias_var(check)->SetAlias("");
    EXPECT_EQ(check->Name(), "Check.7") << "it was taken away";
}

TEST_F(Alias, OfASetAtTheTopIsThatOfItsKind)
{
    const struct {
        const char *lateType, *name, *shown;
    } cases[] = {{"ParameterSet", "Sizes", "Parameters"},
                 {"RelationSet", "Rules", "Relations"},
                 {"ParameterSet", QARZEB_SPEC_ExternalParameterSet, "ExternalParameters"}};
    for (const auto& [lateType, name, shown] : cases) {
        const QarIAlias_var set = MakeIn(Root(), lateType, name);
        set->SetAlias("Plate");
        // At the top the alias has no effect on what is shown, whereas the same alias counts for a
        // set inside another.
        EXPECT_EQ(set->GetAlias(), shown);
        const QarIAlias_var inner = MakeIn(set, lateType, "Inner");
        EXPECT_EQ(inner->GetAlias(), "Inner");
        inner->SetAlias("Plate");
        EXPECT_EQ(inner->GetAlias(), "Plate");
    }
}

// The document would make another one.
TEST_F(Alias, LeavesTheMacrosSetOfADocumentToBeFound)
{
    const auto place = [&] {
        const QarISpecObject_var script = MakeIn(Root(), "juxVBScript");
        // Moves the script from the root into the set of macros, which then is its father. Calling
        // this twice tells whether the same set is used again.
        QarZebParmServices::AddToCurrentMacrosSet(script, Root());
        return script->GetFather();
    };
    const QarIAlias_var set = place();
    set->SetAlias("Scripts");
    EXPECT_EQ(set->GetAlias(), "Scripts");
    EXPECT_EQ(place(), set);
}

TEST_F(Alias, OfAReactionIsThatOfItsAction)
{
    const QarISpecObject_var reaction = MakeIn(Root(), "juxReaction"),
                             script = document.AddScript("Widen", "", "x = 1"),
                             action =
                                 QarStartUps::Find("juxAction")->Instanciate("", document.Get().Containers().front());
    for (const QarISpecObject_var& run : {script, action}) {
        QarIJuxReaction_var(reaction)->SetAction(run);
        // The first round names the reaction while it runs a script, the second while it runs an
        // action of its own. Only the action takes the name over.
        QarIAlias_var(reaction)->SetAlias("On change");
    }
    EXPECT_EQ(QarAliasOf(action), "On change");
    EXPECT_EQ(QarAliasOf(script), "Widen") << "others call it by its name";
}
