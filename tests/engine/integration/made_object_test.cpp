/*
 * Checks objects that the type dictionary makes by type name: where they end up, what a failed
 * attempt leaves behind, and whether their attributes survive undo, redo, saving and reopening.
 * The fixture MadeObject holds a folder, a document and its root; Make asks the dictionary for an
 * object and Changed finds a new value for an attribute. Describe writes the state of an object as
 * text, so that states before and after a step are compared as strings. Two small extensions stand
 * in for a log and for a factory of equations, and the factory is offered only while a flag is
 * set.
 */
#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarGlobalFunctions.h"
#include "QarIAlias.h"
#include "QarIAttributesDescription.h"
#include "QarIDesignTable.h"
#include "QarIInstance.h"
#include "QarIJuxReaction.h"
#include "QarIList.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarITypeDictionary.h"
#include "QarIUuid.h"
#include "QarIValue.h"
#include "QarIZebArg.h"
#include "QarIZebInst.h"
#include "QarIZebMacrosSet.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSetOfEquationsFactory.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebRaiseExc.h"
#include "QarZebSpecKeys.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <set>

// The log of an optimisation, which another product has.
QAR_INTERFACE(QarIOptimizationLog);
class QarIOptimizationLog : public virtual QarBaseUnknown
{
};
class TestOptimizationLog : public virtual QarIOptimizationLog
{
    QAR_CLASS(TestOptimizationLog, QarBaseUnknown, QarIOptimizationLog)
};
QAR_EXTENSION(TestOptimizationLog, "TestOptimizationLog");

// The solver's product. It is there while a test says so, and makes a check in place of a set of equations.
class TestEquationsFactory : public virtual QarIZebSetOfEquationsFactory
{
    QAR_CLASS(TestEquationsFactory, QarBaseUnknown, QarIZebSetOfEquationsFactory)
  public:
    // AreEquationsThere reads isThere to decide whether the factory is offered, and fails makes it
    // raise before anything is created. Both are static and outlive a test, so the test that sets
    // them also has to clear them.
    static inline bool isThere = false, fails = false;

    QarIZebRelation_var CreateSetOfEquations(const QarUnicodeString& name, const QarUnicodeString& comment,
                                             const QarListValQarBaseUnknown_var& parameters, const QarUnicodeString&,
                                             const QarIParmPublisher_var& publisher, QarZeb::Boolean named,
                                             unsigned char) override
    {
        if (fails) QarZebRaiseExc::RaiseUnderlyingError();
        // CreateCheck takes a pointer to a list that isn't const, so it gets a copy of the
        // caller's list.
        QarListValQarBaseUnknown_var candidates = parameters;
        const QarIZebRelationFactory_var factory = GetImpl(0);
        return factory->CreateCheck(name, comment, "", &candidates, "1 < 2", publisher, named);
    }
};
QAR_EXTENSION(TestEquationsFactory, "QarFeatCont");
static int AreEquationsThere(const QarBaseUnknown_var&) { return TestEquationsFactory::isThere; }
QAR_CONDITION(TestEquationsFactory, QarIZebSetOfEquationsFactory, &AreEquationsThere);

namespace
{
QarIValue_var Read(const QarIInstance_var& object, const QarUnicodeString& name)
{
    return QarTake(object->GetValue(name));
}

// In the order in which they are declared, beginning with the highest type.
std::vector<QarAttributeInfos> DeclaredAttributes(const QarIInstance_var& object)
{
    std::vector<QarAttributeInfos> all;
    for (QarIType_var type = QarTake(object->Type()); type; type = QarTake(type->SuperType())) {
        QarListValQarAttributeInfos own;
        // Just the type's own attributes are asked for, since the loop comes to the inherited ones
        // at the types above. A type without a description adds nothing.
        if (const QarIAttributesDescription_var description = type) description->List(own, 0);
        // The walk goes upwards, so the attributes of each higher type are put in front of those
        // gathered so far. The order within one type is kept.
        all.insert(all.begin(), own.begin(), own.end());
    }
    return all;
}

// Declared ahead because the two functions call each other: a list is written item by item, and an
// item may have a value that is a list again.
std::string TextOf(const QarIValue_var& value);

// Only what its own type declares.
std::string TextOfItem(const QarBaseUnknown_var& item)
{
    // A parameter in a list is written as its value. Another item is written as the values of its
    // attributes, each followed by a blank.
    if (const QarIZebParm_var parameter = item) return TextOf(parameter);
    const QarIInstance_var object = item;
    QarListValQarAttributeInfos attributes;
    QarIAttributesDescription_var(QarTake(object->Type()))->List(attributes, 0);
    std::string text;
    for (const QarAttributeInfos& each : attributes) text += TextOf(Read(object, each.Name())) + " ";
    return text;
}

std::string TextOf(const QarIValue_var& value)
{
    if (!value) return "nothing";
    const QarBaseUnknown_var object = value->AsObject();
    const QarIList_var list = object;
    // A feature is written by its name and a plain value as it is shown. A list goes on to the
    // loop below.
    if (!list) {
        const QarISpecObject_var feature = object;
        return (feature ? feature->GetName() : value->Show()).CastToCharPtr();
    }
    std::string text = "(";
    // Items are counted from 1. A list of the integers 1 and 2 becomes "(1,2,)", and an empty list
    // becomes "()".
    for (int i = 1; i <= list->GetSize(); ++i) text += TextOfItem(QarTake(list->GetItem(i))) + ",";
    return text + ")";
}

// A line for each attribute that can be written.
std::string Describe(const QarIInstance_var& object)
{
    std::string text;
    for (const QarAttributeInfos& each : DeclaredAttributes(object)) {
        if (!each.IsWritable()) continue;
        text += std::string(each.Name().CastToCharPtr()) + " = " + TextOf(Read(object, each.Name())) + "\n";
    }
    return text;
}

QarIZebParm_var Text(const char* text) { return QarParmDictionary::GetVolatileFactory()->CreateString("", text); }

// All attributes in the order of their declaration, each with the value that it has.
void WriteBack(const QarIInstance_var& object)
{
    for (const QarAttributeInfos& each : DeclaredAttributes(object)) {
        // Null stands for an attribute that can't be written as well as for one without a value,
        // and the next line skips both.
        const QarIValue_var value = each.IsWritable() ? Read(object, each.Name()) : NULL_var;
        if (!value || each.Name() == "FormalParameters") continue; // which takes no empty list
        EXPECT_TRUE(SUCCEEDED(object->SetValue(each.Name(), value))) << each.Name().CastToCharPtr();
    }
}

class MadeObject : public testing::Test
{
  protected:
    QarIInstance_var Make(const QarBaseUnknown_var& destination, const char* type, const char* name = "") const
    {
        QarIInstance_var made;
        const HRESULT status = QarGlobalFunctions::GetTypeDictionary()->InstanciateType(destination, name, type, made);
        // The status has to agree with the result: S_OK comes with an object and E_FAIL with none.
        // A type that can't be made passes this check, so callers test for null themselves.
        EXPECT_EQ(status, made ? S_OK : E_FAIL) << type;
        return made;
    }
    // A sheet is made for a design table, and a set in another one: those at the top have fixed names.
    QarIInstance_var Make(const char* type)
    {
        const std::string_view name = type;
        // "DTTextSheetType" gets a new design table as its owner, "OrvelRelationSet" gets the set
        // of the same type at the root, and "OrvelCheck" has no owner and goes to the root itself.
        const char* owner = name.ends_with("SheetType") ? "DesignTableType" : name.ends_with("Set") ? type : nullptr;
        return Make(owner ? QarBaseUnknown_var(Make(root, owner)) : QarBaseUnknown_var(root), type);
    }
    // Two configurations of one column.
    void FillTable(const QarIInstance_var& table) const
    {
        // The text has three lines, the heading "Width" and the values 1 and 2. The heading counts
        // as a row, hence 3 rows for two configurations.
        const QarIInstance_var sheet = Make(table, "DTModelSheetType");
        const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
        sheet->SetValue("RowsNb", QarIValue_var(values->CreateInteger("", 3)));
        sheet->SetValue("ColumnsNb", QarIValue_var(values->CreateInteger("", 1)));
        sheet->SetValue("SheetCopy", QarIValue_var(Text("Width\n1\n2\n")));
    }
    QarIValue_var AddLink(const QarIValue_var& links) const
    {
        const QarIInstance_var link = Make(root, "ZNANamedURL");
        for (const char* attribute : {"URLName", "URLLocation"})
            EXPECT_EQ(link->SetValue(attribute, QarIValue_var(Text(attribute))), S_OK);
        // Items are counted from 1, so the index 0 names none of them and adds the link to the
        // list. The value that came in is handed back for the caller to write.
        QarIList_var(links->AsObject())->SetItem(0, link);
        return links;
    }
    // Another value than the attribute has. Null when that is a list or an object, or when there is no other.
    QarIValue_var Changed(const char* type, const QarIInstance_var& object, const QarUnicodeString& attribute) const
    {
        // A key is either a type with an attribute or an attribute alone, which then holds for the
        // other types. A null text means that the attribute is left out of the test.
        static const std::map<std::string, const char*> texts = {
            {"OrvelFormula.Body", "a1*3"},
            {"OrvelRule.Body", "a2 = a1"},
            {"OrvelCheck.Body", "a1 > 3"},
            {"OrvelLaw.Body", "let n = 1"},
            {"OrvelAction.Body", nullptr}, // waits for the signature
            {"OrvelAction.Signature", "(x : #In Real) : #Void"},
            {"SheetCopy", "a\n"},
            {"VerticalColumns", "0"},
            {"DTSheetType.FilePath", nullptr}, // needs a workbook
            {"DTLotusSheetType.FilePath", nullptr},
            {"DTModelSheetType.FilePath", nullptr},
            {"CopyMode", nullptr}, // the cells would be those of the file
        };
        const std::string name = attribute.CastToCharPtr();
        const QarIZebParm_var value = Read(object, attribute);
        // What isn't shown has no looks; only some sheets are in a workbook.
        static const std::set<std::string> missing = {"Color", "Layer", "Show", "Pick", "HiddenColumns", "SheetIndex"};
        // An attribute without a value is passed over, but the test fails unless its name is one
        // of those above.
        if (!value) {
            EXPECT_TRUE(missing.contains(name)) << name;
            return NULL_var;
        }
        if (name == "NamedURLs") return AddLink(value);
        // The key with the type is tried before the plain name, so "OrvelCheck.Body" is found for
        // a check. The inner parentheses are needed: they make a std::string first, whereas type +
        // "." would add two pointers and not compile.
        auto given = texts.find(type + ("." + name));
        if (given == texts.end()) given = texts.find(name);
        // A separate parameter of the same type takes the new value. The object's own value is
        // left alone, so that only SetValue can change the object.
        const QarIZebParm_var changed = QarParmDictionary::GetVolatileFactory()->CreateParm(value->Type(), "");
        // A text from the table goes before the rules by kind of value. Those turn a truth value
        // around, lengthen a string and count a number up from its integer part, so that false
        // becomes true, "a" becomes "anew" and 0 becomes 1.
        if (given != texts.end()) {
            if (!given->second) return NULL_var;
            changed->Valuate(QarUnicodeString(given->second));
        } else if (name == "FilePath")
            changed->Valuate(folder.Path("sizes.txt"));
        else if (value->Type()->IsaBoolean())
            changed->Valuate(QarZeb::Boolean(!value->Value()->AsBoolean()));
        else if (value->Type()->IsaString())
            changed->Valuate(value->Value()->AsString() + "new");
        else if (value->Type()->IsaReal() || value->Type()->IsaKindOf("Severity"))
            changed->Valuate(value->Value()->AsInteger() + 1);
        else
            return NULL_var;
        return changed;
    }
    // Tests compare this count before and after a step and expect no fixed number, because one
    // call of Make can make an owner as well.
    int CountFeatures() const
    {
        QarListValQarBaseUnknown_var features;
        document.Get().Containers().front()->ListMembers(QarISpecObject::ClassName(), features);
        return features.Size();
    }

    // Finds an object again after the document has been reopened, when the earlier variable has
    // been given up. Null when no feature in the first container has the identifier.
    QarISpecObject_var FindSame(const QarUuid& uuid) const
    {
        QarListValQarBaseUnknown_var features;
        document.Get().Containers().front()->ListMembers(QarISpecObject::ClassName(), features);
        for (const QarBaseUnknown_var& feature : features)
            if (*QarIUuid_var(feature)->GetUuid() == uuid) return feature;
        return NULL_var;
    }

    // The order of these members matters: root is read from the document, so it comes after it,
    // and the folder comes first so that it is destroyed last.
    const TestFolder folder;
    KnownDocument document;
    QarISpecObject_var root = document.Get().Root();
};

} // namespace

TEST_F(MadeObject, IsOfTheTypeAskedForAndOneStepOfUndo)
{
    // The first name is the one that the dictionary is asked for, the second the one that the
    // feature gives as its type. Two types can share a late type, as OrvelRootRelation and
    // OrvelFormula do.
    const struct {
        const char *type, *lateType;
    } cases[] = {
        {"OrvelRootRelation", "RelationExpFct"},
        {"OrvelFormula", "RelationExpFct"},
        {"OrvelRule", "RelationExpPg"},
        {"OrvelCheck", "RelationExpCtr"},
        {"OrvelLaw", "ZebLaw"},
        {"OrvelEquivalentDimensions", "EquivalentDimensions"},
        {"OrvelAction", "juxAction"},
        {"OrvelReaction", "juxReaction"},
        {"VBScript", "juxVBScript"},
        {"OrvelRelationSet", "RelationSet"},
        {"OrvelParameterSet", "ParameterSet"},
        {"DesignTableType", "DesignTable"},
        {"DTSheetType", "DTSheet"},
        {"DTLotusSheetType", "DTLotusSheet"},
        {"DTTextSheetType", "DTTextSheet"},
        {"DTModelSheetType", "DTModelSheet"},
    };
    for (const auto& [type, lateType] : cases) {
        SCOPED_TRACE(type);
        // Closes the step with the earlier changes, so that Undo takes back just what Make adds.
        // For a sheet that includes the design table made as its owner, and the count still has to
        // return to its old value.
        document.Get().CloseUndoStep();
        const int before = CountFeatures();
        const QarIInstance_var made = Make(type);
        const int after = CountFeatures();
        ASSERT_TRUE(made);
        EXPECT_EQ(QarISpecObject_var(made)->GetType(), lateType);
        EXPECT_TRUE(QarISpecObject_var(made)->GetFather());

        EXPECT_TRUE(document.Get().Undo());
        EXPECT_EQ(CountFeatures(), before);
        // The variable is kept over Undo. It reports a null object while the feature is gone, and
        // leads to the feature again after Redo.
        EXPECT_TRUE(made->IsNull());
        EXPECT_TRUE(document.Get().Redo());
        EXPECT_EQ(CountFeatures(), after);
        EXPECT_EQ(QarISpecObject_var(made)->GetType(), lateType);
    }
}

TEST_F(MadeObject, IsASetOfTheDocumentOrANewOneInASet)
{
    for (const char* type : {"OrvelRelationSet", "OrvelParameterSet"}) {
        const QarIInstance_var set = Make(root, type, "mine"), inner = Make(set, type, "mine");
        // At the root a second request gives the set that is already there. Inside a set the
        // request makes a new one, which keeps the name it was given.
        EXPECT_TRUE(set == Make(root, type)) << type;
        EXPECT_TRUE(QarISpecObject_var(inner)->GetFather() == set) << type;
        EXPECT_EQ(QarISpecObject_var(inner)->GetName(), "mine") << type;
    }
}

TEST_F(MadeObject, LeavesNothingBehindWhenItCannotBeMade)
{
    const int before = CountFeatures();
    // A sheet fails here because the root is no design table, and the set of equations because its
    // factory isn't offered yet.
    for (const char* type : {"OrvelRelation", "KnowledgePattern", "OrvelMacrosSet", "OrvelSetOfEquations",
                             "DTSheetType", "Feature", "no type"})
        EXPECT_FALSE(Make(root, type)) << type;
    // This object is volatile and adds no feature to the container, so the count at the end still
    // has to match. It serves as a place in which a formula can't be made, as does a null
    // destination.
    const QarIInstance_var volatileObject = Make(root, "ZNANamedURL");
    for (const QarBaseUnknown_var& place : {QarBaseUnknown_var(), QarBaseUnknown_var(volatileObject)})
        EXPECT_FALSE(Make(place, "OrvelFormula"));
    // The factory is now found but raises an error, which has to come back from the dictionary as
    // E_FAIL without an object.
    TestEquationsFactory::isThere = TestEquationsFactory::fails = true;
    EXPECT_FALSE(Make(root, "OrvelSetOfEquations"));
    EXPECT_EQ(CountFeatures(), before);

    TestEquationsFactory::fails = false;
    const QarISpecObject_var equations = Make(root, "OrvelSetOfEquations");
    // Cleared before the assertion, which leaves the test when it fails and would keep the factory
    // switched on for the tests that follow.
    TestEquationsFactory::isThere = false;
    ASSERT_TRUE(equations);
    EXPECT_TRUE(equations->GetFather() == root);
}

TEST_F(MadeObject, IsAScriptOfTheDocumentOrOfAReaction)
{
    const QarISpecObject_var reaction =
        QarStartUps::Find("juxReaction")->Instanciate("", document.Get().Containers().front());
    // The destination decides where a script goes: from the root it gets into a set of macros,
    // while in a reaction it becomes the action that GetAction returns.
    const QarISpecObject_var script = Make(root, "VBScript", "Widen"), action = Make(reaction, "VBScript", "Widen");
    EXPECT_TRUE(QarIZebMacrosSet_var(script->GetFather()));
    EXPECT_TRUE(action->GetFather() == reaction);
    QarISpecObject_var run;
    QarIJuxReaction_var(reaction)->GetAction(run);
    EXPECT_TRUE(run == action);
    for (const QarISpecObject_var& each : {script, action}) EXPECT_EQ(QarAliasOf(each), "Widen");
}

TEST_F(MadeObject, IsTheTableOfAnOptimisationLog)
{
    // The start-up is declared under the name that the extension above is registered for, so its
    // instances have the interface of a log.
    const QarISpecObject_var log =
        QarStartUps::Declare("TestOptimizationLog", nullptr)->Instanciate("", document.Get().Containers().front());
    const int before = CountFeatures();
    EXPECT_FALSE(Make(log, "DesignTableType")) << "the log has no place for it";
    EXPECT_EQ(CountFeatures(), before);
    // With this reference attribute in place the call that failed before succeeds, and the
    // attribute then refers to the new table.
    log->AddAttribute(QARZEB_SPECATTR_pointsDT, TCReference);
    const QarIInstance_var table = Make(log, "DesignTableType");
    ASSERT_TRUE(table);
    EXPECT_TRUE(QarISpecAttrAccess_var(log)->GetSpecObject(QARZEB_SPECKEY_pointsDT) == table);
}

// As a script gives a relation other parameters and then a text that uses them.
TEST_F(MadeObject, TakesParametersAsArgumentsThatAreMadeToo)
{
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    const QarIZebParm_var load = document.AddReal("Load", 2);
    const QarIInstance_var check = Make("OrvelCheck"), argument = Make(check, "RelationArgument");
    // The argument is filled before it goes into the list, and the list is written before the
    // body, because the body uses a1, the name under which it reaches Load.
    EXPECT_EQ(argument->SetValue("Kind", QarIValue_var(values->CreateInteger("", QarIZebArg::In))), S_OK);
    EXPECT_EQ(argument->SetValue("Parameter", QarIValue_var(load)), S_OK);
    const QarIList_var arguments = values->CreateList("");
    arguments->SetItem(0, argument);
    EXPECT_EQ(check->SetValue("Parameters", QarIValue_var(arguments)), S_OK);
    EXPECT_EQ(check->SetValue("Body", QarIValue_var(Text("a1 > 3"))), S_OK);
    // Load is 2, and 2 > 3 is false. After the change to 4 the result is true without any call to
    // solve the check.
    EXPECT_EQ(TextOf(Read(check, "Result")), "false");
    load->Valuate(4.0);
    EXPECT_EQ(TextOf(Read(check, "Result")), "true");
}

TEST_F(MadeObject, KeepsWhatIsWritten)
{
    // Changed gives this file as the new FilePath, so it has to exist before the first type is
    // tried.
    std::ofstream(folder.folder / "sizes.txt") << "Width\n";
    for (const char* type :
         {"OrvelFormula", "OrvelRule", "OrvelCheck", "OrvelLaw", "OrvelEquivalentDimensions", "OrvelAction",
          "OrvelReaction", "VBScript", "OrvelRelationSet", "OrvelParameterSet", "DesignTableType", "DTSheetType",
          "DTLotusSheetType", "DTTextSheetType", "DTModelSheetType"}) {
        SCOPED_TRACE(type);
        QarIInstance_var made = Make(type);
        if (QarIDesignTable_var(made)) FillTable(made);
        std::string before = Describe(made);
        // Keeps the making and filling of the object out of the first Undo below.
        document.Get().CloseUndoStep();
        for (const QarAttributeInfos& each : DeclaredAttributes(made)) {
            SCOPED_TRACE(each.Name().CastToCharPtr());
            const QarIValue_var changed = each.IsWritable() ? Changed(type, made, each.Name()) : NULL_var;
            if (!changed) continue;
            EXPECT_EQ(made->SetValue(each.Name(), changed), S_OK);
            const std::string after = Describe(made);
            EXPECT_NE(after, before);
            // Each write becomes a step of its own, so that Undo and Redo move exactly one
            // attribute.
            document.Get().CloseUndoStep();
            document.Get().Undo();
            EXPECT_EQ(Describe(made), before);
            document.Get().Redo();
            EXPECT_EQ(Describe(made), after);
            // The new value stays after Redo, so the next attribute starts from this state and has
            // to return to it on Undo.
            before = after;
        }
        // Writing the values that were just read must change nothing, even where one attribute has
        // an effect on another.
        WriteBack(made);
        EXPECT_EQ(Describe(made), before);

        // The identifier is copied while the object is still there. The variable is then emptied,
        // so that it doesn't hold on to an object of the document that is about to be replaced.
        const QarUuid uuid = *QarIUuid_var(made)->GetUuid();
        made = NULL_var;
        QarDocumentServices::SaveAs(&document.Get(), folder.Path("made.part"));
        document.Reopen(folder.Path("made.part"));
        // The root has to be fetched again, since Make uses it for the next type in the loop.
        root = document.Get().Root();
        EXPECT_EQ(Describe(FindSame(uuid)), before);
    }
}
