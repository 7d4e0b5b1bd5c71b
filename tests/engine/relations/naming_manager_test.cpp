/*
 * Pins down the paths that the naming manager writes for objects, and checks that such a path
 * leads back to its object. The fixture builds a small tree with four parameters called Width,
 * which only their paths tell apart. The first tests compare names seen from several contexts, the
 * next ones send them through formulas with Body, Validate and Modify, and the last two look at
 * which names are kept. There PathOf has to run before FindObjectByName, which finds only what has
 * been named.
 */
#include "KnownDocument.h"
#include "OwnProcess.h"
#include "QarApplication.h"
#include "QarDocumentServices.h"
#include "QarGlobalFunctions2.h"
#include "QarIAlias.h"
#include "QarIJuxHideFeatures.h"
#include "QarISpecVisible.h"
#include "QarISpecVisibleChild.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarScriptReplay.h"
#include "QarStartUps.h"
#include "QarZebParameterPath.h"
#include "QarZebParmServices.h"
#include "QarZebParser.h"

#include <gtest/gtest.h>

namespace
{
QarIJuxNamingManager_var Names() { return QarGlobalFunctions2::GetNamingManager(); }

// The path as texts write it.
std::string PathOf(const QarBaseUnknown_var& object, const QarBaseUnknown_var& context = NULL_var)
{
    return Names()->GetName(object, context, 1, 1, nullptr).CastToCharPtr();
}

class NamingManager : public testing::Test
{
  protected:
    // Without a father, the set goes into the current parameter set of the root. It gets its alias
    // last, once it has its place.
    QarIParmPublisher_var MakeSet(const char* name, const QarIParmPublisher_var& father = NULL_var)
    {
        const QarISpecObject_var set =
            QarStartUps::Find("ParameterSet")->Instanciate("", document.Get().Containers().front());
        if (father)
            father->Append(set);
        else
            QarZebParmServices::AddToCurrentParameterSet(set, root);
        QarIAlias_var(set)->SetAlias(name);
        return set;
    }

    // AddLength makes the parameter in the document; Append then gives it the place that its path
    // follows.
    QarIZebParm_var MakeIn(const QarIParmPublisher_var& set, const char* name)
    {
        const QarIZebParm_var parameter = document.AddLength(name, 1);
        set->Append(parameter);
        return parameter;
    }

    // Members are initialised in the order of their declaration, and these rely on it: MakeSet
    // uses document and root, Hole needs plate, and the parameters need their sets. The result is
    // a Width outside the three sets and one in each of Plate, Plate\Hole and Bolt.
    KnownDocument document;
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    const QarIParmPublisher_var plate = MakeSet("Plate"), hole = MakeSet("Hole", plate), bolt = MakeSet("Bolt");
    const QarIZebParm_var width = document.AddLength("Width", 1), ofPlate = MakeIn(plate, "Width"),
                          ofHole = MakeIn(hole, "Width"), ofBolt = MakeIn(bolt, "Width");
};
} // namespace

TEST_F(NamingManager, WritesThePathFromWhereTheTextIs)
{
    const QarIZebRelation_var formula = document.AddFormula(ofBolt, "1m");
    QarJuxServices::AddToCurrentRelationSet(formula, root);
    QarIAlias_var(formula)->SetAlias("Growth");
    const QarISpecObject_var activity = QarZebFindChild(formula, "Activity", IID_QarIZebParm);

    // A context that is a father of the object is cut off with all above it: Plate\Hole\Width is
    // Hole\Width from plate. From elsewhere the whole path is written, even from hole for a
    // parameter of plate, the set around it. A null object gives an empty path.
    const struct {
        QarBaseUnknown_var object, context;
        const char* path;
    } cases[] = {
        {width, root, "Width"},
        {width, NULL_var, "Width"},
        {width, plate, "Width"},
        {ofPlate, root, "Plate\\Width"},
        {ofPlate, plate, "Width"},
        {ofPlate, hole, "Plate\\Width"},
        {ofHole, root, "Plate\\Hole\\Width"},
        {ofHole, plate, "Hole\\Width"},
        {ofHole, bolt, "Plate\\Hole\\Width"},
        {hole, root, "Plate\\Hole"},
        {formula, root, "Growth"}, // the sets of the document as a whole don't show
        {activity, root, "Growth\\Activity"},
        {NULL_var, root, ""},
    };
    for (const auto& [object, context, path] : cases) EXPECT_EQ(PathOf(object, context), path);
}

TEST_F(NamingManager, ANameOfTheUserStandsAlone)
{
    // A name given by Rename replaces the whole path, whatever the context.
    ofHole->Rename("Bore");
    EXPECT_EQ(PathOf(ofHole, root), "Bore");
    EXPECT_EQ(PathOf(ofHole, plate), "Bore");
    EXPECT_EQ(PathOf(ofHole), "Bore");
    EXPECT_EQ(QarZebFindByPath(root, "Bore"), ofHole);
    ofBolt->Rename("Bore");
    // With two parameters called Bore the bare name finds neither of them, but a set in front
    // still settles it.
    EXPECT_FALSE(QarZebFindByPath(root, "Bore")) << "either might be meant";
    EXPECT_EQ(QarZebFindByPath(root, "Bolt\\Bore"), ofBolt);
    ofHole->Rename("");
    EXPECT_EQ(PathOf(ofHole, root), "Plate\\Hole\\Width");
}

TEST_F(NamingManager, TellsTheNameOfAnotherDocument)
{
    // The context lies in this second document. Then the fourth argument of GetName decides
    // whether the root's name goes in front: 1 gives Bracket\Plate\Width, 0 gives Plate\Width. The
    // last argument, where given, receives that name alone.
    QarDocument* other = QarDocumentServices::New("QarPart");
    const QarBaseUnknown_var elsewhere = other->Root();
    QarIAlias_var(root)->SetAlias("Bracket");
    QarUnicodeString top;
    EXPECT_EQ(Names()->GetName(ofPlate, elsewhere, 0, 1, &top), "Bracket\\Plate\\Width");
    EXPECT_EQ(top, "Bracket");
    EXPECT_EQ(Names()->GetName(ofPlate, elsewhere, 0, 0, nullptr), "Plate\\Width");
    ofPlate->Rename("Thickness");
    EXPECT_EQ(PathOf(ofPlate, elsewhere), "Bracket\\Thickness");
    // Seen from its own document the parameter needs nothing in front, and top, which still holds
    // Bracket, has to be overwritten.
    EXPECT_EQ(Names()->GetName(ofPlate, root, 0, 1, &top), "Thickness");
    EXPECT_EQ(top, "");
    QarDocumentServices::Remove(other);
}

// Only what really is a father is left out: these names begin alike.
TEST_F(NamingManager, CutsOffNoPartOfAName)
{
    // Pl is also how Plate begins, and the set inside it is named like the path of another. Of
    // Plate\Pl\Plate\Hole\Depth only the first part may go; cutting by text instead of by father
    // could stop at the wrong place.
    const QarIParmPublisher_var plates = MakeSet("Plate\\Hole", MakeSet("Pl", plate));
    EXPECT_EQ(PathOf(MakeIn(plates, "Depth"), plate), "Pl\\Plate\\Hole\\Depth");
    QarIAlias_var(plate)->SetAlias("");
    EXPECT_EQ(PathOf(ofHole, plate), "Hole\\Width");
}

namespace
{
// Hides the sets below it whose names say so.
class HidingSet : public virtual QarIJuxHideFeatures
{
    QAR_CLASS(HidingSet, QarBaseUnknown, QarIJuxHideFeatures)
  public:
    int HidesFeature(const QarBaseUnknown_var& object) override { return QarAliasOf(object) == "Hidden"; }
};
// Ties the class to objects of the type TestHidingSet, which the test declares on the basis of
// ParameterSet.
QAR_EXTENSION(HidingSet, "TestHidingSet");
} // namespace

TEST_F(NamingManager, LeavesOutWhatAFatherHides)
{
    const QarISpecObject_var hiding =
        QarStartUps::Declare("TestHidingSet", "ParameterSet")->Instanciate("", document.Get().Containers().front());
    plate->Append(hiding);
    QarIAlias_var(hiding)->SetAlias("Fold");
    const QarIParmPublisher_var inner = MakeSet("Hidden", hiding);
    const QarIZebParm_var depth = MakeIn(inner, "Depth");
    // A hidden set drops out between its father and its child, but shows when it is itself the
    // object named. Its new alias then changes the father's answer, and the path has to follow.
    EXPECT_EQ(PathOf(depth, root), "Plate\\Fold\\Depth");
    EXPECT_EQ(PathOf(inner, root), "Plate\\Fold\\Hidden");
    QarIAlias_var(inner)->SetAlias("Shown");
    EXPECT_EQ(PathOf(depth, root), "Plate\\Fold\\Shown\\Depth");
}

namespace
{
// Shown by its father in place of the set that is really there, and shows only some of what it has.
class ShowingSet : public virtual QarISpecVisible, public virtual QarISpecVisibleChild
{
    QAR_CLASS(ShowingSet, QarBaseUnknown, QarISpecVisible, QarISpecVisibleChild)
  public:
    QarISpecObject_var GetVisibleParent(const QarBaseUnknown_var&) override { return parent; }
    HRESULT IsChildHidden(const QarBaseUnknown_var& child, int& hidden) override
    {
        // The answer goes out through hidden; S_OK only says that the question could be answered.
        hidden = QarAliasOf(child) == "Hidden";
        return S_OK;
    }
    // Static, so that the test can set it without having the extension object at hand. While it is
    // null, the real father counts.
    static inline QarISpecObject_var parent;
};
QAR_EXTENSION(ShowingSet, "TestShowingSet");
} // namespace

TEST_F(NamingManager, AsksForVisibleFathersWhenToldTo)
{
    // setenv acts on the whole process and would reach other tests, so the body goes on only where
    // HasRunInOwnProcess gives false.
    if (HasRunInOwnProcess()) return;
    setenv("NAMINGWITHSPECVISIBLE", "1", 1);
    const QarISpecObject_var showing =
        QarStartUps::Declare("TestShowingSet", "ParameterSet")->Instanciate("", document.Get().Containers().front());
    plate->Append(showing);
    QarIAlias_var(showing)->SetAlias("Fold");
    const QarIZebParm_var depth = MakeIn(MakeSet("Hidden", showing), "Depth"), height = MakeIn(showing, "Height");
    EXPECT_EQ(PathOf(depth, root), "Plate\\Fold\\Depth");
    // Bolt now stands for Fold and everything above it, so Plate disappears from the path as well.
    ShowingSet::parent = bolt;
    EXPECT_EQ(PathOf(height, root), "Bolt\\Height");
    // The static outlives the fixture and must not go on naming a set of its document.
    ShowingSet::parent = NULL_var;
}

// Whatever names hold: what a body shows is the text of another formula with the same inputs.
TEST_F(NamingManager, TextsThatAreShownCanBeTypedAgain)
{
    // Each name serves both for the set and for the parameter, 11 times 11 pairs. They contain
    // what a text could read as something else: blanks, the path separator, a back quote, an
    // operator, a digit, a text delimiter.
    const char* names[] = {"two words", "a\\b", "quo`ted", "Größe", "幅", "if", "1", "x+y", "\"", "Length.1", "  "};
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    for (const char* ofSet : names) {
        for (const char* ofParameter : names) {
            const QarIParmPublisher_var first = MakeSet(ofSet), second = MakeSet("Second", first);
            // other has the same name one set higher and stands before input among the candidates,
            // so only the path can pick the right one.
            const QarIZebParm_var input = MakeIn(second, ofParameter), other = MakeIn(first, ofParameter);
            QarListValQarBaseUnknown_var candidates = {width, other, input};
            const QarUnicodeString path = input->RelativeName(root);
            const QarIZebRelation_var formula =
                factory->CreateFormula("", "", "", ofBolt, &candidates, path + " *2", root, QarZeb::True);
            const QarUnicodeString body = QarIZebRelationExp_var(formula)->Body(QarZeb::False, root);
            EXPECT_EQ(body, path + " *2");
            EXPECT_EQ(*formula->InParameters(), QarListValQarBaseUnknown_var{input}) << body.CastToCharPtr();
            // Commands can't name one with a back quote.
            const QarIZebParm_var found = QarZebFindByPath(root, QarZebValueServices::SuppressBackQuote(path));
            // The string_view makes this compare characters and not addresses.
            EXPECT_TRUE(found == input || ofParameter == std::string_view("quo`ted")) << path.CastToCharPtr();
            // The next pair uses the same names again, so both have to go. The formula goes first,
            // as its input lies in the set.
            LifeCycleObject_var(formula)->remove(0);
            LifeCycleObject_var(first)->remove(0);
        }
    }
}

namespace
{
// As a designer does who opens the text, changes it a little and confirms. Any parameter may be named.
QarListValQarBaseUnknown_var InputsOf(const QarIZebRelationExp_var& formula, const QarIParmPublisher_var& publisher)
{
    // All parameters below the root are candidates, not just the inputs, so each name in the text
    // has to pick the right one among its namesakes.
    QarListValQarISpecObject_var all;
    QarIParmPublisher_var(formula->Root())->GetAllChildren(QarIZebParm::ClassName(), all);
    QarListValQarBaseUnknown_var candidates;
    for (const QarISpecObject_var& parameter : all) candidates.Append(parameter);
    // Each call leaves the formula changed, its text longer by " + 1m". A test that wants the
    // first body has to read it before calling this.
    const QarUnicodeString text = formula->Body(QarZeb::False, publisher) + " + 1m";
    EXPECT_TRUE(QarZebParser::Create(formula, publisher, 0)->Validate(text, &candidates)) << text.CastToCharPtr();
    EXPECT_EQ(formula->Body(QarZeb::False, publisher), text);
    return *formula->InParameters();
}
} // namespace

TEST_F(NamingManager, AChangedTextMeansTheSameParametersAsBefore)
{
    for (const QarIZebParm_var& parameter : {width, ofPlate, ofHole, ofBolt}) parameter->Rename("Bore");
    const QarIZebParm_var result = document.AddLength("Result", 1);
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // The inputs come by value so that a call can write them in braces and their address can be
    // passed on. With QarZeb::False, a1 and a2 in the text mean places in that list.
    const auto make = [&](const QarIZebParm_var& output, QarListValQarBaseUnknown_var inputs, const char* text) {
        return factory->CreateFormula("", "", "", output, &inputs, text, root, QarZeb::False);
    };
    // All four parameters are called Bore now, so a bare name wouldn't do. ofNamesake even writes
    // to one Bore and reads another.
    const QarIZebRelationExp_var one = make(result, {ofHole}, "a1"), ofNamesake = make(ofHole, {ofBolt}, "a1"),
                                 all = make(result, {ofBolt, width, ofHole}, "a1 + a2 + a3");
    EXPECT_EQ(InputsOf(one, root), QarListValQarBaseUnknown_var{ofHole});
    EXPECT_EQ(InputsOf(ofNamesake, root), QarListValQarBaseUnknown_var{ofBolt});
    // The places come back as relative paths. From plate, Bolt is reached one step up and the
    // outer Bore two steps up, so a set lies between plate and the root, though paths from the
    // root don't show it.
    EXPECT_EQ(all->Body(QarZeb::False, root), "?Bolt\\Bore + ?Bore + ?Plate\\Hole\\Bore");
    EXPECT_EQ(all->Body(QarZeb::False, plate), "..\\Bolt\\Bore + ..\\..\\Bore + ?Hole\\Bore");
    for (const QarIParmPublisher_var& publisher : {root, plate, hole})
        EXPECT_EQ(InputsOf(all, publisher), (QarListValQarBaseUnknown_var{ofBolt, width, ofHole}));

    QarListValQarBaseUnknown_var candidates = {width, ofPlate, ofHole};
    EXPECT_TRUE(one->Modify(&candidates, "Plate\\Bore", root, QarZeb::True));
    EXPECT_EQ(*one->InParameters(), QarListValQarBaseUnknown_var{ofPlate}) << "the path says which one";

    for (const QarIZebParm_var& parameter : {width, ofPlate, ofHole, ofBolt}) parameter->Rename("");
    // The names of the user are taken back, so plain paths have to do the same. Two aliases of the
    // root and three publishers change this formula six times.
    const QarIZebRelationExp_var two = make(result, {width, ofPlate}, "a1 + a2");
    for (const char* part : {"", "Bracket"}) {
        QarIAlias_var(root)->SetAlias(part);
        for (const QarIParmPublisher_var& publisher : {root, plate, hole})
            EXPECT_EQ(InputsOf(two, publisher), (QarListValQarBaseUnknown_var{width, ofPlate})) << part;
    }
}

// Whoever types the name that a text shows gets the parameter that the text means.
TEST_F(NamingManager, AShownNameLeadsToItsParameter)
{
    // Five parameters are called Width now. second has no set that would tell it from width, while
    // their sets lead to ofPlate and ofHole.
    const QarIZebParm_var result = document.AddLength("Result", 1), second = document.AddLength("Width", 2);
    for (const QarIZebParm_var& parameter : {ofPlate, ofHole, ofBolt}) parameter->Rename("Width");
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    const struct {
        QarIZebParm_var input;
        const char* name;
    } cases[] = {
        {width, "Width"},
        {ofPlate, "?Plate\\Width"},
        {ofHole, "?Plate\\Hole\\Width"},
        {second, "`Width (5)`"}, // no way leads to it
    };
    for (const auto& [input, name] : cases) {
        QarListValQarBaseUnknown_var inputs = {input};
        const QarIZebRelationExp_var formula =
            factory->CreateFormula("", "", "", result, &inputs, "2*a1", root, QarZeb::False);
        EXPECT_EQ(std::string(formula->Body(QarZeb::False, root).CastToCharPtr()), std::string("2*") + name);
        EXPECT_EQ(InputsOf(formula, root), inputs) << name;
        // The next row makes a formula for the same result, so this one goes first.
        LifeCycleObject_var(formula)->remove(0);
    }
}

// What is kept

TEST_F(NamingManager, KeepsNamesUntilTheApplicationIsIdle)
{
    QarApplication application;
    Names()->SetMode(0);
    // Only what PathOf has named is found: Plate\Width afterwards, with or without Bracket in
    // front, but not Width, since nobody has asked for the path of width.
    EXPECT_FALSE(Names()->FindObjectByName("Plate\\Width"));
    PathOf(ofPlate);
    EXPECT_EQ(Names()->FindObjectByName("Plate\\Width"), ofPlate);
    EXPECT_EQ(Names()->FindObjectByName("Bracket\\Plate\\Width"), ofPlate);
    EXPECT_FALSE(Names()->FindObjectByName("Width"));

    QarIAlias_var(plate)->SetAlias("Slab"); // a script goes on in the same moment
    // Renaming a set takes effect at once and doesn't wait for Idle; otherwise the old path would
    // still lead to ofPlate.
    EXPECT_FALSE(Names()->FindObjectByName("Plate\\Width"));
    EXPECT_EQ(PathOf(ofPlate), "Slab\\Width");
    EXPECT_EQ(Names()->FindObjectByName("Slab\\Width"), ofPlate);

    PathOf(width);
    // A removed object takes its kept name along.
    LifeCycleObject_var(width)->remove(0);
    EXPECT_FALSE(Names()->FindObjectByName("Width"));

    application.Idle();
    EXPECT_FALSE(Names()->FindObjectByName("Slab\\Width"));
    // Named anew and forgotten again: this happens at each Idle, not just at the first.
    PathOf(ofPlate);
    application.Idle();
    EXPECT_FALSE(Names()->FindObjectByName("Slab\\Width"));
}

TEST_F(NamingManager, KeepsNamesAsItsModeSays)
{
    QarApplication application;
    // Names ofPlate and then looks it up, which tells whether a name given now is kept. The direct
    // lookups below ask whether an earlier one has survived.
    const auto isKept = [&] {
        PathOf(ofPlate);
        return !!Names()->FindObjectByName("Plate\\Width");
    };
    // Mode 1 keeps names beyond Idle, until ResetCache empties the store; after that, new names
    // are kept again.
    Names()->SetMode(1);
    EXPECT_TRUE(isKept());
    application.Idle();
    EXPECT_TRUE(Names()->FindObjectByName("Plate\\Width"));
    Names()->ResetCache();
    EXPECT_FALSE(Names()->FindObjectByName("Plate\\Width"));
    EXPECT_TRUE(isKept());
    // The change to mode 2 drops what mode 1 had kept, and new names aren't kept either.
    Names()->SetMode(2);
    EXPECT_FALSE(Names()->FindObjectByName("Plate\\Width"));
    EXPECT_FALSE(isKept());

    // In mode 0 nothing is kept while a script is replayed, nor once the application has an exit
    // code, even if that is 0.
    Names()->SetMode(0);
    QarSetScriptReplaying(1);
    EXPECT_FALSE(isKept());
    QarSetScriptReplaying(0);
    EXPECT_TRUE(isKept());
    application.SetExitCode(0);
    EXPECT_FALSE(isKept());
}
