/*
 * Runs scripts on a document's collection of parameters and compares what they return, what the
 * document then holds and what the journal has recorded. A random series of changes, made by
 * scripts and otherwise, checks that the collection a document keeps shows the same as one newly
 * made. The last tests call the services that commands use to create parameters and formulas, and
 * expect names and values like those from scripts. Most tests go through RunScript, which gives a
 * result or an error as text, and ShowAll, which lists names and values.
 */
#include "KnownTable.h"
#include "QarIAllowUserInfo.h"
#include "QarIExecLogEnv.h"
#include "QarIList.h"
#include "QarISpecObject.h"
#include "QarIZebInst.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebRelationSet.h"
#include "QarJournalItem.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "QarZebContext.h"
#include "RandomSeries.h"
#include "Result.h"
#include "ShownValue.h"

#include <gtest/gtest.h>

namespace
{
// What a script gives that has the parameters of the document as `ps`.
std::string RunScript(const KnownDocument& document, const std::string& statements)
{
    // A script that assigns to `result` changes the value of this object, which is shown at the
    // end. One that doesn't leaves it as "empty".
    const QarVar<Result> result = QarMake<Result>();
    const any arguments[] = {result, QarBaseDispatch_var(&document.Get())};
    try {
        // The arguments above are in the order of the parameters of `main`. Errors in reading the
        // script and in running it both end up in the handler below, so a test can compare them
        // like results.
        const QarScriptCode code(("Sub main(result, doc)\nSet ps = doc.Parameters\n" + statements).c_str());
        code.Run(*code.Main(), arguments, {});
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        return std::string("error: ") + error->GetNLSDiagnostic().CastToCharPtr();
    }
    return Shown(result->value);
}

std::string ShowAll(KnownDocument& document)
{
    // Each parameter ends with a space, the last one too: "a=1 b=2 ". A document without
    // parameters gives an empty text.
    std::string all;
    for (const QarIZebParm_var parameter : document.Parameters())
        all += std::string(parameter->Name().CastToCharPtr()) + "=" + parameter->Show().CastToCharPtr() + " ";
    return all;
}
} // namespace

TEST(ParameterCollection, ScriptsCreateParameters)
{
    const struct {
        // Statements return nothing, hence the default. Where an error is expected, `made` is
        // empty: a refused call must not leave a parameter behind.
        const char *statement, *made, *result = "empty";
    } cases[] = {
        {"ps.CreateInteger \"a\", 3", "a=3 "},
        {"ps.CreateReal \"a\", 0.5", "a=0.5 "},
        {"ps.CreateString \"a b\", \"x\"", "a b=x "},
        {"ps.CreateBoolean \"a\", True", "a=true "},
        {"ps.CreateDimension \"a\", \"Length\", 0.5", "a=500mm "},
        {"ps.CreateList \"a\"", "a=List "},
        {"ps.CreateReal \"\", 1 : ps.CreateInteger \"\", 2", "Parameter.1=1 Parameter.2=2 "},
        {"Set a = ps.CreateReal(\"a\", 1) : a.Name = \"b\" : a = 2 : a.Comment = \"c\"", "b=2 "},
        {"ps.CreateDimension \"a\", \"Nothing\", 1", "",
         "error: There is no magnitude \"Nothing\". There are others, such as Length, Mass and Angle."},
        {"ps.CreateDimension \"a\", \"Length\", \"1mm\"", "",
         "error: \"CreateDimension\" doesn't take \"a\", \"Length\", \"1mm\": a value of another type is needed."},
    };
    // Each case has a document of its own, so the name "a" is free and numbering starts at 1
    // again. Numbers are shared by the types: an unnamed real and an unnamed integer become
    // Parameter.1 and Parameter.2. A length is given in metres, so 0.5 is shown as 500mm.
    for (const auto& [statement, made, result] : cases) {
        SCOPED_TRACE(statement);
        KnownDocument document;
        EXPECT_EQ(RunScript(document, statement), result);
        EXPECT_EQ(ShowAll(document), made);
        // A parameter made by a script counts as one of the user's.
        for (const QarIZebParm_var parameter : document.Parameters())
            EXPECT_EQ(parameter->UserAccess(), QarIZebParm::ParmUser);
    }
}

TEST(ParameterCollection, ScriptsCantGiveANameTwice)
{
    KnownDocument document;
    document.AddReal("a", 1)->SetUserAccess(QarIZebParm::ParmUser);
    const char* const refused = "error: There is a parameter \"a\" already.";
    EXPECT_EQ(RunScript(document, "ps.CreateInteger \"a\", 3"), refused);
    // Giving a parameter the name it has already is no conflict, so the first assignment passes
    // and the second one fails. The parameter stays under its old name, as the next check shows.
    EXPECT_EQ(RunScript(document, "Set b = ps.CreateReal(\"b\", 2) : b.Name = \"b\" : b.Name = \"a\""), refused);
    EXPECT_EQ(ShowAll(document), "a=1 b=2 ");

    // The parameters of a relation itself are named after it, with a backslash in between. Such
    // names are taken as well.
    const QarIZebRelation_var check = document.AddCheck("1 < 2");
    for (const char* own : {"Severity", "warning"}) { // the latter isn't made yet
        const std::string name = std::string((check->Name() + "\\" + own).CastToCharPtr());
        EXPECT_EQ(RunScript(document, "ps.CreateInteger \"" + name + "\", 3"),
                  "error: There is a parameter \"" + name + "\" already.");
    }
}

TEST(ParameterCollection, ScriptsFindParameters)
{
    KnownDocument document;
    document.AddReal("x", 1);
    document.AddLength("My width", 0.01);
    // An invisible parameter is neither counted nor found by its name. So the count is 3 for four
    // parameters, and item 3 is "z".
    document.AddReal("y", 2)->SetUserAccess(QarIZebParm::ParmInvisible);
    document.AddReal("z", 3);
    // Numbers run from 1 to the count. Names must match in upper and lower case; if only the case
    // differs, the error proposes the right spelling.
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
        {"ps.Item(4)", "error: There is no item 4: the number of items is 3."},
        {"ps.Item(0)", "error: There is no item 0: the number of items is 3."},
        {"ps.Item(\"y\")", "error: There is no \"y\"."},
        {"ps.Item(\"my Width\")", "error: There is no \"my Width\". Write: \"My width\""},
        {"ps.GetItem(\"Z\")", "error: There is no \"Z\". Write: \"z\""},
        {"ps.Item(True)", "error: Items are found by a name in quotes or a number, not by True."},
    };
    for (const auto& [expression, result] : cases)
        EXPECT_EQ(RunScript(document, std::string("result = ") + expression), result) << expression;
}

TEST(ParameterCollection, ScriptsGiveAListTheItemsOfAnotherOne)
{
    KnownDocument document;
    const QarIZebParm_var width = document.AddReal("Width", 3);
    RunScript(document, "ps.CreateList \"a\" : ps.CreateList \"b\"");
    const QarIList_var a = document.Find("a"), b = document.Find("b");
    // From here on "a" has one item and "b" none, so the size of "b" tells whether it has been
    // given the items.
    a->SetItem(0, width);
    const char* const refusal = "error: A value of another type is needed here.";
    const struct {
        const char *value, *result;
        int size;
    } cases[] = {
        {"ps.Item(\"a\")", "empty", 1},
        {"ps.Item(\"a\").Value", "empty", 1},
        {"ps.Item(\"b\")", "empty", 0},
        {"ps.Item(\"Width\")", refusal, 0},
        {"doc", refusal, 0},
        {"Nothing", refusal, 0},
    };
    for (const auto& [value, result, size] : cases) {
        // The cases share one document, and the first two fill "b". Emptied each time, it shows 0
        // after a refusal, and also after being given its own items.
        b->RemoveAll();
        EXPECT_EQ(RunScript(document, std::string("Set ps.Item(\"b\").Value = ") + value), result) << value;
        EXPECT_EQ(b->GetSize(), size) << value;
    }
    EXPECT_EQ(RunScript(document, "ps.Item(\"b\").Value = ps.Item(\"a\")"),
              "error: An object is assigned with \"Set\". Write: Set ps.Item(\"b\").Value = …");
    // The other way round fails too: a real parameter takes no list and keeps its value.
    EXPECT_NE(RunScript(document, "Set ps.Item(\"Width\").Value = ps.Item(\"a\")"), "empty");
    EXPECT_EQ(ValueOf(width), 3);
}

TEST(ParameterCollection, FindsEachParameterByItsName)
{
    KnownDocument document;
    // Two lengths, a formula, two checks and a table, so that parameters belonging to relations
    // are among those looked up.
    const QarIZebParm_var width = document.AddLength("My width", 0.01), height = document.AddLength("Height", 0);
    document.AddFormula(height, "`My width`/2");
    QarZebParmServices::AddToCurrentRelationSet(document.AddCheck("Height > 1mm"), NULL_var);
    QarZebParmServices::AddToCurrentRelationSet(document.AddCheck("Height > 2mm"), NULL_var);
    const KnownTable table(document, {{"Height"}, {"3"}});
    // The new name contains the backslash that otherwise separates a relation from its own
    // parameter, and still has to be found.
    height->Rename("To\\p");
    // The result stays empty if each name leads back to the very parameter it came from and the
    // loop meets as many as Count says. The lower limit of 10 makes sure that the relations' own
    // parameters are there, as the two lengths alone would prove little.
    EXPECT_EQ(RunScript(document, "For Each p In ps\n"
                                  "If Not (ps.Item(p.Name) Is p) Then result = result & p.Name & \" \"\n"
                                  "n = n + 1\n"
                                  "Next\n"
                                  "If n <> ps.Count Or n < 10 Then result = n\n"),
              "empty");
    // Both checks have an Activity, so the name of the check has to decide which one is meant.
    EXPECT_EQ(RunScript(document, "result = ps.Item(\"Check.2\\Activity\").Name"), "text Check.2\\Activity");
}

TEST(ParameterCollection, RecordsWhatScriptsChange)
{
    KnownDocument document;
    // Switched on by a static call and not for one document, so it must be switched off again
    // below. It starts after the document has been made, which therefore isn't recorded.
    QarIExecLogEnv::SetActive(1);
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
        // An argument is kept either as text or as a value. Only the value is written with its
        // type, which tells `4` given to Valuate from `int 3` given to Value.
        for (const auto& [n, argument] : item.arguments)
            if (const auto* text = std::get_if<QarUnicodeString>(&argument))
                calls += std::string(" ") + text->CastToCharPtr();
            else
                calls += " " + Shown(std::get<any>(argument));
        calls += "\n";
    }
    // Reading the count, a value or Hidden leaves no entry, and neither does the last assignment,
    // which fails. An assigned name is recorded as Rename. The creation has the name that was made
    // up, not the empty one given, because the later entries refer to it. Its target has no name,
    // hence the leading dot.
    EXPECT_EQ(calls, ".CreateReal Parameter.1 real 1.000000\n"
                     "Parameter.1.Rename b\n"
                     "b.put_Value int 3\n"
                     "b.Valuate 4\n"
                     "b.put_Hidden true\n"
                     "b.put_Comment c\n");
}

namespace
{
// Changes a document by scripts and otherwise. Its collection, which keeps what it has read, shows what a new one
// reads.
class ParameterChanges
{
  public:
    explicit ParameterChanges(int seed) : random_(seed) {}

    // Makes one random change and returns an empty text if all is well, otherwise the two lists
    // that differ. The choices come from `random_`, so a seed that led to a difference leads there
    // again.
    std::string Step()
    {
        // The weights add up to 24, of which 8 are for creating by script and 4 for adding
        // relations. A change that finds nothing to work on does nothing.
        static constexpr struct {
            const char* name;
            int weight;
            void (ParameterChanges::*make)();
        } changes[] = {
            {"script", 8, &ParameterChanges::CreateByScript},
            {"list", 1, &ParameterChanges::CreateList},
            {"parameter", 2, &ParameterChanges::AddParameter},
            {"formula", 1, &ParameterChanges::AddFormula},
            {"relation", 4, &ParameterChanges::AddRelation},
            {"set", 1, &ParameterChanges::AddSet},
            {"delete", 2, &ParameterChanges::Delete},
            {"move", 1, &ParameterChanges::Move},
            {"access", 1, &ParameterChanges::ChangeAccess},
            {"undo", 2, &ParameterChanges::Undo},
            {"redo", 1, &ParameterChanges::Redo},
        };
        const auto& change = ChooseByWeight(changes, random_);
        // Noted before the change is made, so that a change that fails midway is still the last
        // one listed.
        steps_ += std::string(change.name) + "\n";
        (this->*change.make)();
        // Closed only about half of the time, so one undo step can contain several changes.
        if (random_() % 2) document_.Get().CloseUndoStep();
        if (random_() % 3 == 0) return ""; // several changes between two readings
        // `kept` has been there since an earlier reading and must have noticed the changes since
        // then; `read` starts with nothing.
        const QarosParameters_var kept = Collection(), read = QarJuxServices::GetParametersCollection(Root(), 1);
        const std::string shown = Show(kept), expected = Show(read);
        return shown == expected ? "" : "shows " + shown + ", not " + expected + "\n";
    }
    const std::string& Steps() const { return steps_; }

  private:
    QarIParmPublisher_var Root() { return document_.Get().GetLiteralsRoot(); }
    QarosParameters_var Collection()
    {
        // Asks for the property as a script does, which gives the collection that the document
        // keeps, not a new one. QarTake takes over the reference in the VARIANT, so nothing is
        // left to clear.
        VARIANT found{};
        QarBaseDispatch_var(&document_.Get())->InvokeByName("Parameters", DISPATCH_PROPERTYGET, nullptr, 0, &found);
        return QarTake(found.pdispVal);
    }
    static std::string Show(const QarosParameters_var& parameters)
    {
        // Goes by count and number instead of a list, so that a wrong count, a wrong order and a
        // wrong item all show up as different texts.
        std::string names;
        int count = 0;
        parameters->get_Count(count);
        for (int i = 1; i <= count; ++i) {
            QarosParameter* parameter = nullptr;
            parameters->Item({VT_I4, {.lVal = i}}, parameter);
            names += std::string(QarIZebParm_var(QarTake(parameter))->Name().CastToCharPtr()) + " ";
        }
        return names;
    }
    QarIZebParm_var Any()
    {
        const QarListValQarBaseUnknown_var parameters = document_.Parameters();
        // Lists count from 1: with four parameters the remainder is 0 to 3 and the index 1 to 4.
        // An empty list gives a null handle and avoids a division by zero, so callers have to test
        // what they get.
        return parameters.Size() ? parameters[int(random_() % parameters.Size()) + 1] : QarBaseUnknown_var();
    }

    void CreateByScript()
    {
        // Made through the kept collection itself, which must then show its own addition as well.
        // Null for the name lets it choose one. QarTake gives up the returned reference at once.
        QarosParameter* made = nullptr;
        Collection()->CreateReal(nullptr, 1, made);
        QarTake(made);
    }
    void CreateList()
    {
        QarosParameter* made = nullptr;
        Collection()->CreateList(nullptr, made);
        QarTake(made);
    }
    // The number isn't taken back by Undo or Delete, so a name is never used twice and can't
    // conflict when a deleted parameter returns.
    void AddParameter() { document_.AddReal(("p" + std::to_string(++made_)).c_str(), 1); }
    void AddFormula()
    {
        const QarIZebParm_var output = Any();
        // Only a real parameter that nothing computes yet can take the formula "2"; otherwise this
        // step changes nothing.
        if (output && output->Type() == QarParmDictionary::RealType && !output->Relation())
            document_.AddFormula(output, "2");
    }
    // In any of the sets: they have parameters of their own.
    void AddRelation()
    {
        const QarIZebRelation_var check = document_.AddCheck("1 < 2");
        const QarListValQarISpecObject_var sets = Sets();
        // As long as there is no set, the check goes to the current one of the root. After that
        // any set may get it.
        if (!sets.Size()) return QarZebParmServices::AddToCurrentRelationSet(check, Root());
        QarIParmPublisher_var(sets[int(random_() % sets.Size()) + 1])->Append(check);
    }
    void AddSet()
    {
        const QarListValQarISpecObject_var sets = Sets();
        const QarIZebRelationFactory_var factory = Root()->GetContainer();
        // The new set goes into an existing one, so sets come to lie within each other. Without a
        // first set nothing happens.
        if (sets.Size())
            QarIParmPublisher_var(sets[int(random_() % sets.Size()) + 1])->Append(factory->CreateRelationSet(""));
    }
    QarListValQarISpecObject_var Sets()
    {
        QarListValQarISpecObject_var sets;
        Root()->GetAllChildren(QarIZebRelationSet::ClassName(), sets);
        return sets;
    }
    void Delete()
    {
        if (const QarIZebParm_var parameter = Any()) QarDelete(parameter);
    }
    void Move()
    {
        if (const QarIZebParm_var parameter = Any()) QarZebParmServices::AddToCurrentParameterSet(parameter, Root());
    }
    void ChangeAccess()
    {
        // Takes items out of the collection, or puts them in, without making or deleting a
        // parameter.
        if (const QarIZebParm_var parameter = Any())
            parameter->SetUserAccess(random_() % 2 ? QarIZebParm::ParmInvisible : QarIZebParm::ParmUser);
    }
    void Undo() { document_.Get().Undo(); }
    void Redo() { document_.Get().Redo(); }

    std::mt19937 random_;
    KnownDocument document_;
    int made_ = 0;
    std::string steps_;
};
} // namespace

TEST(ParameterCollection, ShowsTheTruthAfterAnyChange) { RunRandomSeries<ParameterChanges>({5, 60}, {200, 300}); }

// For commands

TEST(ParameterCreation, MakesWhatAScriptWouldMake)
{
    // An empty `made` stands for a type that can't be created this way: no parameter is returned
    // and the document stays empty. The name is written as in a formula, so its backquotes don't
    // become part of it.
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
        // The comment is read only from a parameter that exists; "none" stands for a null one.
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
        // Null again for each type, so that a parameter left from the previous turn can't pass for
        // a new one.
        QarIZebParm_var made;
        EXPECT_EQ(QarJuxServices::CreateParmFromSelectedFeature(made, type, root), S_OK);
        EXPECT_TRUE(made && made->Type()->IsaKindOf(type)) << type->Name().CastToCharPtr();
        EXPECT_TRUE(made && QarISpecObject_var(made)->GetFather() == root);
    }
    // The four simple types share the numbers 1 to 4, while lists and enumerations have names and
    // numbers of their own.
    EXPECT_EQ(ShowAll(document), "Parameter.1=0 Parameter.2= Parameter.3=true Parameter.4=0deg List.1=List "
                                 "Enumeration.1=Silent ");
    // Starts with a real parameter, so that null afterwards shows that the failed call has cleared
    // it.
    QarIZebParm_var none = document.AddReal("x", 1);
    EXPECT_EQ(QarJuxServices::CreateParmFromSelectedFeature(none, QarParmDictionary::RealType, NULL_var), E_FAIL);
    EXPECT_FALSE(none);
}

TEST(FormulaCreation, MakesWhatAScriptWouldMake)
{
    KnownDocument document;
    document.AddReal("x", 1);
    const QarIZebParm_var y = document.AddReal("y", 0);
    const QarIZebRelation_var formula = QarJuxServices::JournalizedFormulaCreation(y, "Double", "why", "2*x", NULL_var);
    ASSERT_TRUE(formula);
    EXPECT_EQ(formula->Name(), "Double");
    EXPECT_TRUE(y->Relation() == formula);
    // With x = 1 the formula gives 2 in place of the 0 that y started with.
    EXPECT_EQ(y->Value()->AsReal(), 2);
    EXPECT_FALSE(QarJuxServices::JournalizedFormulaCreation(NULL_var, "", "", "1", NULL_var));
}
