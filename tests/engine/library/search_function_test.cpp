/*
 * Tests the methods that search a tree of objects or a list: by type, by condition, by path, up or
 * down. The model Car and a type with a radius supply the objects, and results are compared in
 * order, because the order in which a search meets its objects is part of what is checked.
 * Conditions are texts that are compiled on first use and kept, so several tests repeat a search
 * or look at the kept evaluator directly. The rest covers searches that fail, run into themselves
 * or are stopped.
 */
#include "BuiltinCall.h"
#include "EnvironmentVariable.h"
#include "QarDuvErrorManager.h"
#include "QarGlobalFunctions.h"
#include "QarIAttributeAccess.h"
#include "QarIList.h"
#include "QarITypeDictionary.h"
#include "QarIValue.h"
#include "QarZebCompiledText.h"
#include "QarZebInstanceAdapter.h"
#include "QarZebList.h"
#include "QarZebRaiseExc.h"
#include "QarZebStopEvaluationError.h"
#include "TestFeature.h"

using namespace Tree;

// A publisher in whose visit something goes wrong.
class TestTrap : public QarZebInstanceAdapter
{
    QAR_CLASS(TestTrap, QarZebInstanceAdapter, QarIParmPublisher)
  public:
    void VisitChildren(QarIVisitor*, int) override
    {
        // The name of the object chooses what is raised: "Stop" gives the error that ends an
        // evaluation, any other name an ordinary failure. A search that goes down from here meets
        // it on visiting the children.
        if (QarISpecObject_var(this)->GetName() == "Stop") (new QarZebStopEvaluationError(1))->raise();
        QarZebRaiseExc::RaiseInvalidType();
    }
};
QAR_EXTENSION(TestTrap, "TestTrap");

// An attribute that is the first parameter of its object.
class TestFirstParameter : public virtual QarIAttributeAccess
{
    QAR_CLASS(TestFirstParameter, QarBaseUnknown, QarIAttributeAccess)
  public:
    QarIValue* ReadAttribute(QarIInstance* instance, const QarUnicodeString&) override
    {
        QarListValQarISpecObject_var parameters;
        QarIParmPublisher_var(instance)->GetDirectChildren("QarIZebParm", parameters);
        // Lists count from 1, so this is the first parameter. The list that holds it ends with
        // this method, so the caller is handed a reference through QarGive and not a bare pointer.
        return QarGive(QarIValue_var(parameters[1]));
    }
    HRESULT WriteAttribute(QarIInstance*, const QarUnicodeString&, const QarIValue_var&) override { return E_NOTIMPL; }
};

namespace
{
QarIZebTerm_var Text(const char* text) { return Of(Values().CreateString("", text)); }
QarIZebTerm_var Object(const QarBaseUnknown_var& object) { return Of(Values().CreateObjectReference(object)); }

QarIZebParm_var Call(const char* method, std::initializer_list<QarIZebTerm_var> operands)
{
    return Evaluate(Builtin(QarIZebSignature::MethodMode, method, operands));
}

QarListValQarBaseUnknown_var Items(const QarIZebParm_var& result)
{
    QarListValQarBaseUnknown_var items;
    // The result must hold a list, so callers check IsSet first where a search may have failed.
    QarZebList::ConvertListToCollection(QarIList_var(result->Value()->AsObject()), items);
    return items;
}

// car
//   door: latch, width
//   lock
struct Car {
    // The order of these members matters: they are initialised from top to bottom, and each names
    // a parent that must already exist.
    QarISpecObject_var car = MakeFeature("TestShape", "Car"), door = MakeFeature("TestHole", "Door", car),
                       latch = MakeFeature("TestSlot", "Latch", door), lock = MakeFeature("TestSlot", "Lock", car);
    // 0.9 metres, which the tests find again as "900mm".
    QarIZebParm_var width = MakeStoredLength("Width", 0.9, door);
};
} // namespace

TEST(SearchFunction, FindsTheNearestObjectOfAType)
{
    const Car model;
    // Nearest means the fewest levels away: from the car, Lock lies one level down and is found
    // before Latch, which lies two down. The start itself never counts, so a car looking down for
    // a TestShape finds Door, and a latch looking up for a TestSlot finds nothing. Subtypes count
    // as their base type, and parameters such as the width can be found as well.
    const struct {
        QarISpecObject_var start;
        const char* type;
        QarZeb::Boolean down;
        const char* found;
    } cases[] = {
        {model.car, "TestSlot", QarZeb::True, "Lock"},      {model.car, "TestShape", QarZeb::True, "Door"},
        {model.car, "Length", QarZeb::True, "900mm"},       {model.lock, "TestShape", QarZeb::True, "<unset>"},
        {model.latch, "TestShape", QarZeb::False, "Door"},  {model.latch, "TestSlot", QarZeb::False, "<unset>"},
        {model.car, "TestShape", QarZeb::False, "<unset>"},
    };
    for (const auto& [start, type, down, found] : cases) {
        const QarIZebParm_var result = Call("Find", {Object(start), Text(type), Text(""), Constant(down)});
        EXPECT_EQ(result->Content(), found) << start->GetName().CastToCharPtr() << ": " << type;
    }
}

TEST(SearchFunction, ListsAllObjectsOfAType)
{
    const Car model;
    const auto query = [](const QarBaseUnknown_var& start, const char* type) {
        return Items(Call("Query", {Object(start), Text(type), Text("")}));
    };
    // The order goes level by level: door and lock lie directly below the car, the latch one level
    // deeper. The car itself isn't listed although it has the type.
    EXPECT_TRUE(query(model.car, "TestShape") == (QarListValQarBaseUnknown_var{model.door, model.lock, model.latch}));
    EXPECT_EQ(query(model.lock, "TestShape").Size(), 0);
    EXPECT_EQ(query(model.width, "TestShape").Size(), 0) << "publishes nothing";
}

TEST(SearchFunction, FiltersAList)
{
    const Car model;
    const QarIZebParm_var length = Values().CreateLength("", 0.5), text = Values().CreateString("", "a");
    const QarIList_var list = QarMake<QarZebList>();
    // Contains the lock twice, plain values and a null. Filter has to keep order and repetitions
    // and pass over the null, whatever the type asked for.
    const QarListValQarBaseUnknown_var items = {model.lock, length, model.car, text, model.lock, model.width, NULL_var};
    // Index 0 appends, so the list has the same order as the items.
    for (const QarBaseUnknown_var& item : items) list->SetItem(0, item);
    // Filter looks at the items alone and not below them: "TestHole" keeps nothing, although the
    // car in the list has a door.
    const struct {
        const char* type;
        QarListValQarBaseUnknown_var kept;
    } cases[] = {
        {"TestSlot", {model.lock, model.lock}},
        {"TestShape", {model.lock, model.car, model.lock}},
        {"Length", {length, model.width}},
        {"String", {text}},
        {"TestHole", {}},
    };
    for (const auto& [type, kept] : cases)
        EXPECT_TRUE(Items(Call("Filter", {Of(list), Text(type), Text("")})) == kept) << type;
}

namespace
{
// A type that declares a radius; each bore has its own.
QarIType_var DeclareBores()
{
    QarIType_var type;
    // Radius is read through TestFirstParameter, so x.Radius gives the first parameter of a bore.
    // A bore therefore needs its radius stored before any other parameter.
    const QarListValQarAttributeInfos attributes = {QarAttributeInfos(
        QarIType_var(QarParmDictionary::LengthType), "Radius", "Radius", 1, 0, 1, "TestFirstParameter")};
    const QarIType_var feature = QarParmDictionary::FeatureType;
    QarGlobalFunctions::GetTypeDictionary()->CreateType("TestBore", "TestBore", feature, type, attributes, nullptr);
    return type;
}
} // namespace

TEST(SearchFunction, ChoosesByACondition)
{
    DeclareBores();
    // Small and Large lie directly in the plate, Nested lies in Large.
    const QarISpecObject_var plate = MakeFeature("TestShape", "Plate"), small = MakeFeature("TestBore", "Small", plate),
                             large = MakeFeature("TestBore", "Large", plate),
                             nested = MakeFeature("TestBore", "Nested", large);
    // Radii of 2mm, 20mm and 6mm. They are chosen so that a limit of 5mm drops Small alone and an
    // upper limit of 1cm drops Large as well.
    const QarIZebParm_var radii[] = {MakeStoredLength("Radius", 0.002, small), MakeStoredLength("Radius", 0.02, large),
                                     MakeStoredLength("Radius", 0.006, nested)};
    const QarIList_var list = QarMake<QarZebList>();
    // The order differs from that of the tree on purpose, so that Query and Filter give different
    // sequences for the same condition.
    for (const QarISpecObject_var& item : {small, nested, large}) list->SetItem(0, item);
    // The column found belongs to Query below the plate and kept to Filter over the list. Above
    // 5mm, Query meets Large before the deeper Nested, while Filter follows the list and gives
    // Nested first. Doubled, the radii are 4mm, 40mm and 12mm, so "x*2 <= 12mm" keeps the first
    // and the third, the limit included. The last condition searches by itself: only Large has a
    // bore below it.
    const struct {
        const char *type, *condition;
        QarListValQarBaseUnknown_var found, kept;
    } cases[] = {
        {"TestBore", "x.Radius > 5mm", {large, nested}, {nested, large}},
        {"TestBore", "x.Radius > 5mm and x.Radius < 1cm", {nested}, {nested}},
        {"TestBore", "x.Radius > 1m", {}, {}},
        {"Length", "x*2 <= 12mm", {radii[0], radii[2]}, {}},
        {"TestBore", "x.Find(\"TestBore\", \"\", true) <> NULL", {large}, {large}},
    };
    for (const auto& [type, condition, found, kept] : cases) {
        for (int time = 0; time < 2; ++time) { // the second one finds the condition ready
            EXPECT_TRUE(Items(Call("Query", {Object(plate), Text(type), Text(condition)})) == found) << condition;
            EXPECT_TRUE(Items(Call("Filter", {Of(list), Text(type), Text(condition)})) == kept) << condition;
        }
        const QarIZebParm_var first =
            Call("Find", {Object(plate), Text(type), Text(condition), Constant(QarZeb::True)});
        // Find has to give the first object that Query lists, or nothing where Query lists
        // nothing.
        const QarISpecObject_var expected = found.Size() ? found[1] : QarBaseUnknown_var();
        // Empty unless the expected object is a parameter. Parameters are compared by their value,
        // other objects by their name.
        const QarIZebParm_var parameter = expected;
        EXPECT_EQ(first->Content(), parameter ? parameter->Content() : expected ? expected->GetName() : "<unset>");
    }
    // Nested itself meets the condition with 6mm, but an upward search starts with its parent too.
    EXPECT_EQ(
        Call("Find", {Object(nested), Text("TestBore"), Text("x.Radius > 5mm"), Constant(QarZeb::False)})->Content(),
        "Large");
}

// A function in a condition may search by the same condition again.
TEST(SearchFunction, ConditionsAreKeptWithoutWhatTheyWereAskedAbout)
{
    const QarIType_var type = DeclareBores();
    const QarISpecObject_var hole = MakeFeature("TestBore", "Hole");
    const QarIZebParm_var radius = MakeStoredLength("Radius", 0.01, hole);
    // Reads the reference count: AddRef and Release cancel each other, and Release returns what is
    // left.
    const auto references = [&] {
        hole->AddRef();
        return hole->Release();
    };
    const int before = references();
    const auto use = [&] {
        return QarZebCompiledText(QarZebCompiledText::Condition, type, NULL_var, "x.Radius > 5mm");
    };
    const QarIZebEvaluator* first = nullptr;
    {
        // Two uses of one condition at the same time, as happens when a condition searches by
        // itself. Each needs an evaluator of its own, or the inner run would disturb the outer
        // one.
        const QarZebCompiledText outer = use(), inner = use();
        ASSERT_TRUE(inner.Evaluator()) << inner.Error().CastToCharPtr();
        first = inner.Evaluator();
        EXPECT_FALSE(outer.Evaluator() == first);
        // Running binds the hole to the condition, which the raised count shows while outer is
        // alive.
        outer.RunOn(Values().CreateObjectReference(hole), NULL_var, nullptr);
        EXPECT_GT(references(), before);
    }
    // With both uses ended nothing kept may hold on to the hole, or a deleted object would stay in
    // memory as long as the condition.
    EXPECT_EQ(references(), before);
    // The same address shows that the evaluator was kept and not compiled anew. Locals end in
    // reverse order, so inner gave its evaluator back before outer did.
    EXPECT_EQ(use().Evaluator(), first);
}

TEST(SearchFunction, ReachesObjectsByPath)
{
    const Car model;
    const QarISpecObject_var quoted = MakeFeature("TestSlot", "`Left door`", model.car);
    // The type doesn't narrow the result: an unknown one still gives the latch. A name with a
    // blank is found with or without its backquotes, an empty path gives the start itself, and a
    // path that leads nowhere gives an unset result, not another object.
    const struct {
        const char *path, *type, *found;
    } cases[] = {
        {"Door\\Latch", "TestSlot", "Latch"},
        {"Door\\Width", "Length", "900mm"},
        {"Door\\Latch", "NoSuchType", "Latch"},
        {"Left door", "", "`Left door`"},
        {"`Left door`", "", "`Left door`"},
        {"Right door", "", "<unset>"},
        {"", "TestSlot", "Car"},
    };
    for (const auto& [path, type, found] : cases)
        EXPECT_EQ(Call("Access", {Object(model.car), Text(path), Text(type)})->Content(), found) << path;
}

TEST(SearchFunction, EndsWhenItsConditionSearchesWithItself)
{
    const Car model;
    MakeFeature("TestHole", "Window", model.car);
    // For each hole this goes up to the nearest shape and queries the holes below it by the text
    // in the variable, which is this same condition. Each evaluation thus calls for the next one,
    // without end unless the search notices.
    constexpr const char* condition =
        "x.Find(\"TestShape\", \"\", false).Query(\"TestHole\", GetEnvVariableValue(\"QAR_CONDITION\")) <> NULL";
    // A text can't contain itself, so the condition reaches its own text through the environment.
    // The variable has to be set before the query runs.
    const EnvironmentVariable variable("QAR_CONDITION", condition);
    const QarErrorScope scope(QarErrorScope::Forget);
    Call("Query", {Object(model.car), Text("TestHole"), Text(condition)});
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    ASSERT_FALSE(errors.empty());
    EXPECT_GE(errors[0]->ToString().SearchSubString("runs itself"), 0);
}

TEST(SearchFunction, TellsWhatIsWrongWithASearch)
{
    const Car model;
    const QarIZebTerm_var car = Object(model.car), list = Of(QarMake<QarZebList>()), down = Constant(QarZeb::True);
    const QarIZebTerm_var type = Text("TestSlot"), unknown = Text("Bolt"), none = Text(""), bad = Text("x.Width >");
    // Has a name but no value; the message has to tell the name, since the user knows the
    // parameter by it.
    const QarIZebTerm_var unset = Of(Values().CreateParm(QarParmDictionary::StringType, "Label"));
    // A line break at the end of an expected text means that the reason follows on the next line.
    // A condition may be faulty in itself, may give a length instead of true or false, or may not
    // suit the units of the type searched for; each has to be reported.
    const struct {
        const char* method;
        std::initializer_list<QarIZebTerm_var> operands;
        const char* message;
    } cases[] = {
        {"Find", {car, unknown, none, down}, "Find needs the name of a type, but there is no type \"Bolt\"."},
        {"Find", {car, type, bad, down}, "The condition of Find can't be evaluated: x.Width >\n"},
        {"Query", {car, unknown, none}, "Query needs the name of a type, but there is no type \"Bolt\"."},
        {"Query", {car, type, bad}, "The condition of Query can't be evaluated: x.Width >\n"},
        {"Query", {car, type, Text("5mm")}, "a value of type Length"},
        {"Query", {car, Text("Length"), Text("x > 5deg")}, "The units can't be combined"},
        {"Filter", {list, unknown, none}, "Filter needs the name of a type, but there is no type \"Bolt\"."},
        {"Filter", {list, type, bad}, "The condition of Filter can't be evaluated: x.Width >\n"},
        {"Query", {car, type, unset}, "\"Label\" has no value."},
        {"Access", {car, unset, none}, "\"Label\" has no value."},
    };
    for (const auto& [method, operands, message] : cases) {
        const QarErrorScope scope(QarErrorScope::Forget);
        const QarIZebParm_var result = Call(method, operands);
        const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
        ASSERT_EQ(errors.size(), 1) << message;
        EXPECT_GE(errors[0]->ToString().SearchSubString(message), 0) << errors[0]->ToString().CastToCharPtr();
        // A failed search may leave its result unset or give an empty list. IsSet is asked first
        // because Items needs a list.
        EXPECT_TRUE(!result->IsSet() || !Items(result).Size());
    }
}

TEST(SearchFunction, AsksForResourcesOfTheApplication)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    // The error must name both the reference that wasn't found and the function that asked for it.
    Evaluate(Builtin(QarIZebSignature::FunctionMode, "AccessResource", {Text("Steel"), Text("")}));
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    ASSERT_EQ(errors.size(), 1);
    EXPECT_GE(errors[0]->ToString().SearchSubString("The resource reference \"Steel\" of \"AccessResource\""), 0);
}

TEST(SearchFunction, FailsAsAWholeUnlessTheUserStopsIt)
{
    const auto find = [](const char* trap) {
        Call("Find", {Object(MakeFeature("TestTrap", trap)), Text("TestShape"), Text(""), Constant(QarZeb::True)});
    };
    const QarErrorScope scope(QarErrorScope::Forget);
    // An exception during the visit turns into one evaluation error, so the caller gets no partial
    // result that looks complete.
    find("Failure");
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    ASSERT_EQ(errors.size(), 1);
    EXPECT_GE(errors[0]->ToString().SearchSubString("The search failed."), 0);
    // A stop isn't turned into an error like the failure above: it has to pass through the search
    // and reach whoever started the evaluation.
    EXPECT_THROW(find("Stop"), QarZebStopEvaluationError::ThrowSmartPtr);
}
