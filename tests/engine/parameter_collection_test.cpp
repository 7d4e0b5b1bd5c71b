/*
 * Runs scripts against a document's parameter collection and checks what they create, find and
 * record, then does the same for the services that commands use. RunScript gives each script the
 * document and a result object, and turns the outcome, be it a value or an error, into one text.
 * ShowAll lists the parameters of the document, so that a test can compare the whole state at
 * once. The recording test switches a global log on and off around its script.
 */
#include "KnownTable.h"
#include "QarIAllowUserInfo.h"
#include "QarIExecLogEnv.h"
#include "QarISpecObject.h"
#include "QarIZebInst.h"
#include "QarJournalItem.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "QarZebContext.h"
#include "Result.h"
#include "ShownValue.h"

#include <gtest/gtest.h>

namespace
{
// What a script gives that has the parameters of the document as `ps`.
std::string RunScript(const KnownDocument& document, const std::string& statements)
{
    const QarVar<Result> result = QarMake<Result>();
    // The order matches the parameters of the script's main: result first, then doc.
    const any arguments[] = {result, QarBaseDispatch_var(&document.Get())};
    try {
        const QarScriptCode code(("Sub main(result, doc)\nSet ps = doc.Parameters\n" + statements).c_str());
        code.Run(*code.Main(), arguments, {});
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        return std::string("error: ") + error->GetNLSDiagnostic().CastToCharPtr();
    }
    // A script that never assigns result leaves it as it was made, which shows as "empty". Tests
    // use this as the sign that a script ran to its end without an error.
    return Shown(result->value);
}

std::string ShowAll(KnownDocument& document)
{
    // Each entry ends with a space, the last one too, so expected texts need it as well: "a=3 ".
    std::string all;
    for (const QarIZebParm_var parameter : document.Parameters())
        all += std::string(parameter->Name().CastToCharPtr()) + "=" + parameter->Show().CastToCharPtr() + " ";
    return all;
}
} // namespace

TEST(ParameterCollection, ScriptsCreateParameters)
{
    // An empty `made` stands for a statement that must fail and leave the document without
    // parameters. Parameters created with an empty name get a numbered one, and the count goes on
    // across types: Parameter.1 is a real, Parameter.2 an integer. The plain assignment "a = 2"
    // changes the value of the parameter, not the variable a.
    const struct {
        const char *statement, *made;
    } cases[] = {
        {"ps.CreateInteger \"a\", 3", "a=3 "},
        {"ps.CreateReal \"a\", 0.5", "a=0.5 "},
        {"ps.CreateString \"a b\", \"x\"", "a b=x "},
        {"ps.CreateBoolean \"a\", True", "a=true "},
        {"ps.CreateDimension \"a\", \"Length\", 0.5", "a=500mm "},
        {"ps.CreateList \"a\"", "a=List "},
        {"ps.CreateReal \"\", 1 : ps.CreateInteger \"\", 2", "Parameter.1=1 Parameter.2=2 "},
        {"Set a = ps.CreateReal(\"a\", 1) : a.Name = \"b\" : a = 2 : a.Comment = \"c\"", "b=2 "},
        {"ps.CreateDimension \"a\", \"Nothing\", 1", ""},
    };
    for (const auto& [statement, made] : cases) {
        SCOPED_TRACE(statement);
        KnownDocument document;
        EXPECT_EQ(RunScript(document, statement), *made ? "empty" : "error: \"CreateDimension\" failed (0x80004005).");
        EXPECT_EQ(ShowAll(document), made);
        // For the failing row this loop has nothing to visit.
        for (const QarIZebParm_var parameter : document.Parameters())
            EXPECT_EQ(parameter->UserAccess(), QarIZebParm::ParmUser);
    }
}

TEST(ParameterCollection, ScriptsFindParameters)
{
    KnownDocument document;
    document.AddReal("x", 1);
    document.AddLength("My width", 0.01);
    // The invisible parameter stays in the document but scripts can't reach it: Count gives 3 for
    // four added parameters, ps(3) is z, and asking for "y" by name fails.
    document.AddReal("y", 2)->SetUserAccess(QarIZebParm::ParmInvisible);
    document.AddReal("z", 3);
    // Positions run from 1 to Count, so 0 and 4 both fail here. A Boolean isn't taken for a
    // number. The rows with Is demand the same object, not just an equal one, whether it's asked
    // for by name, by position or through its parent.
    const struct {
        const char *expression, *result;
    } cases[] = {
        {"ps.Count", "int 3"},
        {"ps(3)", "real 3.000000"},
        {"ps.Item(\"My width\").Name", "text My width"},
        {"ps.GetItem(\"z\") Is ps.Item(3)", "true"},
        {"ps.Parent Is doc", "true"},
        {"ps Is doc.Parameters", "true"},
        {"ps(\"x\").Parent Is doc", "true"},
        {"ps.Item(4)", "error: \"Item\" failed (0x80070057)."},
        {"ps.Item(0)", "error: \"Item\" failed (0x80070057)."},
        {"ps.Item(\"y\")", "error: \"Item\" failed (0x80070057)."},
        {"ps.Item(True)", "error: \"Item\" failed (0x80070057)."},
    };
    for (const auto& [expression, result] : cases)
        EXPECT_EQ(RunScript(document, std::string("result = ") + expression), result) << expression;
}

TEST(ParameterCollection, FindsEachParameterByItsName)
{
    KnownDocument document;
    // Only these two parameters are added directly. The formula, the checks and the table bring
    // further ones, with names such as Check.2\Activity.
    const QarIZebParm_var width = document.AddLength("My width", 0.01), height = document.AddLength("Height", 0);
    document.AddFormula(height, "`My width`/2");
    QarZebParmServices::AddToCurrentRelationSet(document.AddCheck("Height > 1mm"), NULL_var);
    QarZebParmServices::AddToCurrentRelationSet(document.AddCheck("Height > 2mm"), NULL_var);
    const KnownTable table(document, {{"Height"}, {"3"}});
    // The backslash also separates the parts of a path, so this name checks that a lookup doesn't
    // mistake it for one.
    height->Rename("To\\p");
    // Collects the names that don't lead back to their own parameter. The count guards the loop
    // itself: if it visited fewer than ten parameters or not as many as Count says, result becomes
    // that number and the test fails instead of passing on an empty loop.
    EXPECT_EQ(RunScript(document, "For Each p In ps\n"
                                  "If Not (ps.Item(p.Name) Is p) Then result = result & p.Name & \" \"\n"
                                  "n = n + 1\n"
                                  "Next\n"
                                  "If n <> ps.Count Or n < 10 Then result = n\n"),
              "empty");
    EXPECT_EQ(RunScript(document, "result = ps.Item(\"Check.2\\Activity\").Name"), "text Check.2\\Activity");
}

TEST(ParameterCollection, RecordsWhatScriptsChange)
{
    KnownDocument document;
    // The log is global, so it's switched on just for this script and off before its entries are
    // read.
    QarIExecLogEnv::SetActive(1);
    // The line that only reads Count, Value and Hidden must leave no entry, nor must the last one,
    // which gives a real parameter a text that is no number. The outcome of the script isn't
    // looked at, only the log.
    RunScript(document, "Set a = ps.CreateReal(\"\", 1)\n"
                        "a.Name = \"b\"\n"
                        "a.Value = 3\n"
                        "a.Valuate \"4\"\n"
                        "a.Hidden = True\n"
                        "n = ps.Count : v = ps(1).Value : h = a.Hidden\n"
                        "a.Comment = \"c\"\n"
                        "a.Value = \"no number\"");
    QarIExecLogEnv::SetActive(0);
    std::string calls;
    for (const QarBaseUnknown_var& object : QarIExecLogEnv::GetItems()) {
        const auto& item = *QarCast<QarJournalItem>(object->GetImpl(0));
        calls += item.target.name.CastToCharPtr() + ("." + item.method);
        // An argument is either a text, which is added as it stands, or a script value, which
        // Shown writes with its type. So the value 3 appears as "int 3" and the new name as plain
        // "b".
        for (const auto& [n, argument] : item.arguments)
            if (const auto* text = std::get_if<QarUnicodeString>(&argument))
                calls += std::string(" ") + text->CastToCharPtr();
            else
                calls += " " + Shown(std::get<any>(argument));
        calls += "\n";
    }
    // Creation is logged with the name the parameter was given, Parameter.1, not with the empty
    // one from the script. Setting Name appears as Rename on the old name; the entries after it
    // use the new one. The first line starts with a dot because its target has no name.
    EXPECT_EQ(calls, ".CreateReal Parameter.1 real 1.000000\n"
                     "Parameter.1.Rename b\n"
                     "b.put_Value int 3\n"
                     "b.Valuate 4\n"
                     "b.put_Hidden true\n"
                     "b.put_Comment c\n");
}

// For commands

TEST(ParameterCreation, MakesWhatAScriptWouldMake)
{
    // An empty `made` means that no parameter may come into being, which holds for lists,
    // enumerations and a missing type. The backquotes around a name aren't part of it, and a value
    // may have another unit than the one shown: 3cm becomes 30mm.
    const struct {
        QarIZebType_var type;
        const char *name, *value, *made;
    } cases[] = {
        {QarParmDictionary::LengthType, "`My width`", "3cm", "My width=30mm "},
        {QarParmDictionary::RealType, "a", "3", "a=3 "},
        {QarParmDictionary::BooleanType, "a", "false", "a=false "},
        {QarParmDictionary::StringType, "a", "x y", "a=x y "},
        {QarParmDictionary::ListType, "a", "", ""},
        {QarZebContext::SeverityType, "a", "", ""},
        {NULL_var, "a", "", ""},
    };
    for (const auto& [type, name, value, made] : cases) {
        SCOPED_TRACE(name);
        KnownDocument document;
        const QarIZebParm_var parameter =
            QarJuxServices::JournalizedParameterCreation(type, name, value, "why", document.Get().GetLiteralsRoot());
        EXPECT_EQ(ShowAll(document), made);
        // Checks the returned pointer together with the comment: "none" stands for null, so a row
        // fails if a parameter is missing as well as if one turns up unasked.
        EXPECT_EQ(parameter ? QarIAllowUserInfo_var(parameter)->GetComment() : "none", *made ? "why" : "none");
    }
}

TEST(ParameterCreation, GivesEachTypeADefaultValue)
{
    KnownDocument document;
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    for (const QarIZebType_var& type :
         {QarParmDictionary::IntegerType, QarParmDictionary::StringType, QarParmDictionary::BooleanType,
          QarParmDictionary::AngleType, QarParmDictionary::ListType, QarZebContext::SeverityType}) {
        // Starts as null for each type, so a parameter from the round before can't hide a failure.
        QarIZebParm_var made;
        EXPECT_EQ(QarJuxServices::CreateParmFromSelectedFeature(made, type, root), S_OK);
        // The null check makes a failed creation a failed expectation rather than a crash.
        EXPECT_TRUE(made && made->Type()->IsaKindOf(type)) << type->Name().CastToCharPtr();
        EXPECT_TRUE(made && QarISpecObject_var(made)->GetFather() == root);
    }
    // The numbers in the names are counted for each kind: four simple types share Parameter, while
    // the list and the enumeration each start at 1.
    EXPECT_EQ(ShowAll(document), "Parameter.1=0 Parameter.2= Parameter.3=true Parameter.4=0deg List.1=List "
                                 "Enumeration.1=Silent ");
    // Holds a parameter before the call, to show that a failure without a root also resets the
    // caller's variable to null.
    QarIZebParm_var none = document.AddReal("x", 1);
    EXPECT_EQ(QarJuxServices::CreateParmFromSelectedFeature(none, QarParmDictionary::RealType, NULL_var), E_FAIL);
    EXPECT_FALSE(none);
}
