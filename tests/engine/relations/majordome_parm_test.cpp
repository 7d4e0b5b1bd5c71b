/*
 * Exercises how a majordome turns the names in a relation's text into variables, and how it then
 * gives the signature and parameters that belong to them. Several tests make candidate parameters,
 * let Reading scan a text, ask for names as a parser would, build a term from the variables and
 * have Deduced put the outcome into one line to compare. The majordome keeps the state between
 * these steps: its variables, their numbers and the deduced parameters. So lookups come before
 * OperateRename, and DeduceSignature before DeduceParms.
 */
#include "ExpressionTree.h"
#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarZebMajordomeAction.h"
#include "QarZebMajordomeGenerative.h"
#include "QarZebParm.h"
#include "TestBox.h"
#include "TestDocument.h"
#include "TestFeature.h"
#include "TestVariable.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

using namespace Tree;

namespace
{
std::string Read(const QarUnicodeString& text) { return text.CastToCharPtr(); }

QarIZebParm_var Parameter(const char* name, double value = 1) { return Values().CreateReal(name, value); }

// A text as the parser reads it: each name at its place.
class Reading
{
  public:
    // The scan starts behind the seven characters of the prefix, and a null answer means that it
    // met no error. OperateRename gets the same offset, and what it returns begins behind the
    // prefix.
    Reading(QarZebMajordomeParm& majordome, const char* body) : majordome_(majordome), text_(prefix + body)
    {
        EXPECT_FALSE(majordome.PreprocessString(text_, scanned_, prefix.GetLengthInChar()));
    }

    // The name that the parser finds where `written` stands.
    QarIZebFvar_var Name(const char* written, int occurrence = 1)
    {
        // The place is searched in the text as written, but the name is cut from the scanned copy,
        // which works because both are equally long. A quoted name thus arrives as # and
        // underscores, and only the position tells which one is meant. Matches inside other names
        // count too: in "`My Length` + Length" the separate Length is the second.
        int position = -1;
        for (int i = 0; i < occurrence; ++i) position = text_.SearchSubString(written, position + 1);
        const QarUnicodeString name = scanned_.SubString(position, QarUnicodeString(written).GetLengthInChar());
        // Scanning leaves the first character of a relative name alone, also before a quoted part,
        // as in ?#____.
        const bool isRelative = name[0] == '?' || name[0] == '.';
        return isRelative ? majordome_.FindRelativeParameter(name, position)
                          : majordome_.FindParameter(name, position, 0);
    }
    std::string Renamed() { return Read(majordome_.OperateRename(text_, prefix.GetLengthInChar())); }

  private:
    static inline const QarUnicodeString prefix = "#ExpEd\n";
    QarZebMajordomeParm& majordome_;
    QarUnicodeString text_, scanned_;
};

// Both lists count from 1 and run side by side, entry i of one belonging to entry i of the other.
// Each pair gives argument name, mode and parameter name: "#3_2 Height; " is argument #3_ with
// mode 2, which is assigned to, while mode 1 is only read. A dash stands for an argument without a
// parameter.
std::string Deduced(QarZebMajordomeParm& majordome, const QarIZebTerm_var& term)
{
    const QarIZebSignature_var signature = majordome.DeduceSignature(term, QarParmDictionary::VoidType);
    // The caller owns this list. It is as long as the prototype here, but not where arguments of
    // an action take part, so that test can't use Deduced.
    const std::unique_ptr<QarListValQarBaseUnknown_var> parameters(majordome.DeduceParms());
    EXPECT_EQ(parameters->Size(), signature->PrototypeSize());
    std::string text;
    for (int i = 1; i <= parameters->Size(); ++i) {
        const QarIZebArg_var argument = (*signature->Prototype())[i];
        const QarIZebParm_var parameter = (*parameters)[i];
        text += Read(argument->Name()) + std::to_string(argument->GetMode()) + " " +
                (parameter ? Read(parameter->Name()) : "-") + "; ";
    }
    return text;
}
} // namespace

TEST(MajordomeParm, RenamesWhatTheTextNamesAndGivesItsParameters)
{
    // RealType is no parameter; it must not disturb the search for the candidates around it.
    QarListValQarBaseUnknown_var candidates = {Parameter("Length"), QarParmDictionary::RealType, Parameter("Height"),
                                               Parameter("`Part 1\\Width`")};
    QarZebMajordomeParm majordome(&candidates, QarZeb::True, NULL_var);
    // The second pass gets the same numbers only because CleanMajordome has dropped the variables
    // of the first, so that counting starts at #1_ again.
    for (int parse = 0; parse < 2; ++parse) {
        Reading text(majordome, "Height = `Part 1\\Width` + Length + Length /* Length */");
        const QarIZebFvar_var width = text.Name("`Part 1\\Width`"), length = text.Name("Length");
        EXPECT_EQ(text.Name("Length", 2), length);
        // Numbers follow the order of the first lookups, not that of the text: width was asked for
        // first and is #1_, length is #2_, and Height, asked for only here, is #3_. The signature
        // follows the term instead, so Height leads the deduced line as the target of the
        // assignment.
        const QarIZebTerm_var term = Assign(text.Name("Height"), Sum(Sum(width, length), length));
        EXPECT_EQ(text.Renamed(), "#3_ = #1_ + #2_ + #2_ /* Length */");
        EXPECT_EQ(majordome.TextRenamed(), text.Renamed().c_str());
        EXPECT_EQ(Deduced(majordome, term), "#3_2 Height; #1_1 `Part 1\\Width`; #2_1 Length; ");
        majordome.CleanMajordome();
        EXPECT_EQ(std::unique_ptr<QarListValQarBaseUnknown_var>(majordome.DeduceParms())->Size(), 0);
    }
}

TEST(MajordomeParm, NamesAreThoseOfParametersThenLocalsThenConstants)
{
    // The first of the two candidates called x is made invisible, so the search has to go on to
    // the second.
    const QarIZebParm_var hidden = Parameter("x"), x = Parameter("x"), secret = Parameter("secret");
    hidden->SetUserAccess(QarIZebParm::ParmInvisible);
    secret->SetUserAccess(QarIZebParm::ParmInvisible);
    QarListValQarBaseUnknown_var candidates = {hidden, x, secret};

    QarZebMajordomeParm byName(&candidates, QarZeb::True, NULL_var);
    byName.AddLocalParam(Local("x", QarParmDictionary::RealType));
    byName.AddLocalParam(Local("y", QarParmDictionary::RealType));
    // IsOutside tells a parameter from a local variable: x is found as a candidate although there
    // is a local x, while y exists only as a local.
    EXPECT_TRUE(byName.FindParameter("x", 9, 0)->IsOutside());
    EXPECT_FALSE(byName.FindParameter("y", 9, 0)->IsOutside());
    EXPECT_FALSE(byName.FindParameter("secret", 9, 0));
    byName.CleanMajordome();
    EXPECT_FALSE(byName.FindParameter("y", 9, 0));

    QarZebMajordomeParm byPlace(&candidates, QarZeb::False, NULL_var);
    // Without names, a candidate is called a and its place, counted from 1, so a2 is the visible
    // x. Of the others, a1 is invisible, a0 and a4 lie outside the three places, a02 has a leading
    // zero, and the long number is too large for an int.
    EXPECT_TRUE(byPlace.FindParameter("a2", 9, 0));
    for (const char* unknown : {"a0", "a1", "a02", "a4", "a", "x", "a99999999999"})
        EXPECT_FALSE(byPlace.FindParameter(unknown, 9, 0)) << unknown;
}

// A relation that gets another text may keep its own parameters.
TEST(MajordomeParm, OthersFollowTheCandidates)
{
    // b and otherB share a name, so the row for "b" shows that candidates win. By place, the
    // others are counted on after the two candidates: a3 is otherB and a4 is c.
    const QarIZebParm_var a = Parameter("a"), b = Parameter("b"), otherB = Parameter("b"), c = Parameter("c");
    const QarListValQarBaseUnknown_var candidates = {a, b};
    const struct {
        QarZeb::Boolean byName;
        const char* name;
        QarIZebParm_var found;
    } cases[] = {
        {QarZeb::True, "a", a},        {QarZeb::True, "b", b},          {QarZeb::True, "c", c},
        {QarZeb::True, "d", NULL_var}, {QarZeb::False, "a2", b},        {QarZeb::False, "a3", otherB},
        {QarZeb::False, "a4", c},      {QarZeb::False, "a5", NULL_var},
    };
    for (const auto& [byName, name, found] : cases) {
        QarZebMajordomeParm majordome(&candidates, byName, NULL_var, {otherB, c});
        const QarIZebFvar_var variable = majordome.FindParameter(name, 0, 0);
        ASSERT_EQ(!variable, !found) << name;
        if (!found) continue;
        // The variable occurs twice in the sum, yet its parameter must come out once. The
        // signature isn't looked at; the call is there because DeduceParms builds on it.
        majordome.DeduceSignature(Sum(variable, variable), QarParmDictionary::RealType);
        const std::unique_ptr<QarListValQarBaseUnknown_var> parameters(majordome.DeduceParms());
        EXPECT_EQ(*parameters, (QarListValQarBaseUnknown_var{found})) << name;
    }
}

// Each text of a large document names a few of its parameters.
TEST(MajordomeParm, ReadsEachNameOnce)
{
    // Static, because a class inside a function can't use the function's automatic variables.
    static int read;
    class Counted : public QarZebParm
    {
      public:
        Counted(const QarUnicodeString& name) : QarZebParm(Values().Bind(1.0), name, QarZeb::False) {}
        QarUnicodeString RelativeName(const QarIParmPublisher_var&) const override
        {
            ++read;
            return Name();
        }
    };
    constexpr int count = 1000;
    QarListValQarBaseUnknown_var candidates;
    const auto name = [](int i) { return "p" + QarNumberText(i); };
    for (int i = 0; i < count; ++i) candidates.Append(QarMake<Counted>(name(i)));
    QarZebMajordomeParm majordome(&candidates, QarZeb::True, NULL_var);
    // Making the list and the majordome is kept out of the count. Finding p9 then reads p0 to p9,
    // ten names, and no further.
    read = 0;
    EXPECT_TRUE(majordome.FindParameter(name(9), 0, 0));
    EXPECT_EQ(read, 10);
    // CleanMajordome drops variables but not the names already read. The first ten lookups read
    // nothing new and each later one adds a single name, up to 1000. Starting over each time would
    // take 1 + 2 + ... + 1000 = 500500 reads.
    for (int i = 0; i < count; ++i) {
        majordome.CleanMajordome();
        EXPECT_TRUE(majordome.FindParameter(name(i), 0, 0));
    }
    EXPECT_EQ(read, count);
}

namespace
{
// Gives the new type a single length attribute; CreateType hands the type back through its fourth
// argument.
QarIType_var MakeType(const char* name, const char* attribute, const QarIType_var& above)
{
    QarIType_var type;
    const QarListValQarAttributeInfos attributes = {
        QarAttributeInfos(QarIType_var(QarParmDictionary::LengthType), attribute, attribute, 1, 0, 1, "")};
    QarGlobalFunctions::GetTypeDictionary()->CreateType(name, name, above, type, attributes, nullptr);
    return type;
}
} // namespace

TEST(MajordomeParm, VariablesThatHoldAnObjectGetTheirTypeFromTheirUse)
{
    // Disc and Pipe lie below the feature type and Cog lies below Disc, so a Cog has a Radius but
    // no Bore.
    const QarIZebType_var feature = QarParmDictionary::FeatureType, open = QarZebContext::UndeterminedType,
                          disc = MakeType("Disc", "Radius", QarIType_var(feature)),
                          cog = MakeType("Cog", "Teeth", QarIType_var(disc)),
                          pipe = MakeType("Pipe", "Bore", QarIType_var(feature));
    const QarIZebParm_var parameter = Values().CreateParm(feature, "part");
    parameter->ValuateObject(QarMake<TestBox>(QarIType_var(cog)));
    QarListValQarBaseUnknown_var candidates = {parameter};
    QarZebMajordomeParm majordome(&candidates, QarZeb::True, NULL_var);
    const QarIZebFvar_var part = majordome.FindParameter("part", 0, 0);
    // The parameter is declared as a general feature and holds a Cog. Its variable starts
    // undetermined, while VariableType goes by the object held, which makes disc acceptable and
    // pipe not.
    EXPECT_EQ(part->ReturnedArg()->Type(), open);
    EXPECT_EQ(majordome.VariableType(part), cog);
    EXPECT_TRUE(majordome.IsSupporting(part, disc));
    EXPECT_FALSE(majordome.IsSupporting(part, pipe));

    QarAttributeInfos* found = nullptr;
    // The answer is the type that declares the attribute, disc, and not the cog that is held. The
    // lookup also leaves a mark: the variable's argument now asks for a disc. The description
    // belongs to the caller.
    EXPECT_EQ(majordome.FindAttributesDescription(part, "Radius", found), disc);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->Name(), "Radius");
    delete found;
    EXPECT_EQ(part->Argument()->Type(), disc);
    // A failed lookup sets found to null, whatever the call before left in it.
    EXPECT_FALSE(majordome.FindAttributesDescription(part, "Bore", found));
    EXPECT_FALSE(found);

    // An unrelated type is refused. A wider one is accepted without loosening disc, and a narrower
    // one sharpens it to cog.
    EXPECT_FALSE(majordome.SetExpectedType(part, pipe));
    EXPECT_TRUE(majordome.SetExpectedType(part, feature));
    EXPECT_EQ(part->Argument()->Type(), disc);
    EXPECT_TRUE(majordome.SetExpectedType(part, cog));
    // This term doesn't mention part, yet part keeps the type it has reached.
    majordome.DeduceSignature(Call(Signatures().CreateFunction("f", feature), {}), feature);
    EXPECT_EQ(part->Argument()->Type(), cog);

    // What a variable declares counts, whatever it holds.
    const QarIZebParm_var spare = QarMake<TestVariable>("spare", disc);
    spare->ValuateObject(QarMake<TestBox>(QarIType_var(cog)));
    QarListValQarBaseUnknown_var variables = {spare};
    QarZebMajordomeParm others(&variables, QarZeb::True, NULL_var);
    EXPECT_EQ(others.VariableType(others.FindParameter("spare", 0, 0)), disc);

    // Others are not its business.
    const QarIZebFvar_var local = Local("x", open);
    // The majordome didn't hand out this variable, so it answers with null or false.
    EXPECT_FALSE(majordome.VariableType(local));
    EXPECT_FALSE(majordome.IsSupporting(local, disc));
    EXPECT_FALSE(majordome.SetExpectedType(local, disc));
    EXPECT_FALSE(majordome.FindAttributesDescription(local, "Radius", found));
}

TEST(MajordomeParm, RelativeNamesAreResolvedFromThePublisher)
{
    // Hole lies in Slot and Slot in Plate: from hole, ..\..\b climbs past slot to plate, while ?a
    // looks in hole itself.
    const QarISpecObject_var plate = MakeFeature("TestShape", "Plate"), slot = MakeFeature("TestSlot", "Slot", plate),
                             hole = MakeFeature("TestHole", "Hole", slot);
    MakeStoredLength("a", 1, hole);
    MakeStoredLength("b", 1, plate);
    MakeStoredLength("c d", 1, hole);
    QarZebMajordomeParm majordome(nullptr, QarZeb::True, hole);
    Reading text(majordome, "?a + ..\\..\\b + ?`c d` + ?a + ?nothing + ?`e`f");
    const QarIZebFvar_var a = text.Name("?a"), b = text.Name("..\\..\\b"), quoted = text.Name("?`c d`");
    ASSERT_TRUE(a && b && quoted);
    EXPECT_EQ(text.Name("?a", 2), a);
    EXPECT_FALSE(text.Name("?nothing"));
    // A quoted part with a letter right behind it is no name. Like ?nothing, it stays in the
    // renamed text as written.
    EXPECT_FALSE(text.Name("?`e`f"));
    EXPECT_EQ(text.Renamed(), "#1_ + #2_ + #3_ + #1_ + ?nothing + ?`e`f");
    EXPECT_EQ(Deduced(majordome, Sum(Sum(a, b), quoted)), "#1_1 a; #2_1 b; #3_1 c d; ");
    QarListValQarBaseUnknown_var references;
    TestContainer()->ListMembers("QarIRelativeParameter", references);
    EXPECT_EQ(references.Size(), 0) << "none stays in the document";

    QarZebMajordomeParm elsewhere(nullptr, QarZeb::True, NULL_var);
    EXPECT_FALSE(elsewhere.FindRelativeParameter("?a", 0));
}

TEST(MajordomeAction, ArgumentsOfTheActionHideParameters)
{
    // Unused comes first so that places in the action differ from the order of lookup: `My Length`
    // is asked for first but is #Ext2_, its place. Parameters are numbered by lookup among all
    // variables, so Height, third, is #3_ and Width is #4_.
    const QarIZebSignature_var action = Signatures().CreateFunction("act", QarParmDictionary::VoidType);
    for (const char* name : {"Unused", "`My Length`", "Length"})
        action->AddArgument(Signatures().CreateArg(name, QarParmDictionary::RealType, QarIZebArg::In));
    QarListValQarBaseUnknown_var candidates = {Parameter("Height"), Parameter("Length"), Parameter("Width")};
    QarZebMajordomeAction majordome(&candidates, QarZeb::True, NULL_var, action);
    Reading text(majordome, "Width = `My Length` + Length + `My Length` + Height");
    const QarIZebFvar_var mine = text.Name("`My Length`"), length = text.Name("Length", 2);
    EXPECT_EQ(text.Name("`My Length`", 2), mine);
    const QarIZebTerm_var sum = Sum(mine, Sum(length, text.Name("Height")));
    const QarIZebTerm_var term = Assign(text.Name("Width"), sum);
    EXPECT_EQ(text.Renamed(), "#4_ = #Ext2_ + #Ext3_ + #Ext2_ + #3_");

    const QarIZebSignature_var signature = majordome.DeduceSignature(term, QarParmDictionary::VoidType);
    EXPECT_EQ(Read(signature->Show()), " (#4_: out Real, #Ext2_: Real, #Ext3_: Real, #3_: Real): VoidType");
    const std::unique_ptr<QarListValQarBaseUnknown_var> parameters(majordome.DeduceParms());
    // Of the four arguments in the signature, only two stand for parameters, and they keep its
    // order: candidates[3] is Width, candidates[1] is Height. The candidate Length is missing
    // because the action's argument has taken its name.
    EXPECT_EQ(*parameters, (QarListValQarBaseUnknown_var{candidates[3], candidates[1]}));
}

TEST(MajordomeGenerative, InputsAreParametersOrObjects)
{
    const QarIZebParm_var parameter = Parameter("Length");
    // Names and inputs belong together by place: a is the parameter, `the b` the object.
    const QarListValQarBaseUnknown_var inputs = {parameter, QarMake<TestBox>()};
    QarZebMajordomeGenerative majordome(nullptr, QarZeb::True, NULL_var, &inputs, {"a", "`the b`"});
    Reading text(majordome, "a + a + `the b` + `the b` + c");
    // Each use of a parameter gets a variable of its own, while all uses of the object share one.
    // So Length is listed twice below, for #1_ and #2_, and the object once, with a dash.
    const QarIZebFvar_var first = text.Name("a"), second = text.Name("a", 2), object = text.Name("`the b`");
    EXPECT_FALSE(first == second);
    EXPECT_EQ(text.Name("`the b`", 2), object);
    EXPECT_FALSE(text.Name("c"));
    EXPECT_EQ(object->ReturnedArg()->Type(), QarParmDictionary::FeatureType);
    EXPECT_EQ(text.Renamed(), "#1_ + #2_ + #3_ + #3_ + c");
    EXPECT_EQ(Deduced(majordome, Sum(Sum(first, second), Call(Operator("+", &Add), {object, object}))),
              "#1_1 Length; #2_1 Length; #3_1 -; ");
}
