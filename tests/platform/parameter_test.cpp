/*
 * Checks the parameters made by the volatile factory and by a document's container: what they
 * accept, how they convert and show it, what limits and relations do, and whom they tell of a
 * change. Tests on AnyParameter run once for each factory, so that a difference between the two
 * kinds shows. Lengths go in as metres and are shown in millimetres. Listener and Record turn
 * notifications into texts whose order is then compared. The change hook and forced evaluation act
 * beyond a single parameter, so the tests that switch them on switch them off again.
 */
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarDuvError.h"
#include "QarDuvErrorManager.h"
#include "QarIEnumere.h"
#include "QarIParmManipulator.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarParmNotification.h"
#include "QarZebContext.h"
#include "QarZebDictionary.h"
#include "QarZebEquationContext.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebParmFunctions.h"
#include "QarZebParmServices.h"
#include "QarZebParmSpec.h"
#include "QarZebRaiseExc.h"
#include "QarZebUsrFactory.h"
#include "QarZebValuateParameter.h"
#include "TestDriver.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <vector>

namespace
{
QarZebUsrFactory& Factory() { return *QarZebUsrFactory::Current(); }
QarIZebType_var Type(const char* name) { return QarParmDictionary::FindType(name); }

// The count belongs to the error manager, not to a parameter. Tests read it before and after a
// step, or as a total within an error scope.
int Refusals() { return QarDuvErrorManager::Instance()->ErrorCount("QarJUXDuvValueError"); }

// Calls a function at each event of a parameter.
class Listener : public QarEventSubscriber
{
    QAR_CLASS(Listener, QarEventSubscriber)
  public:
    using Reaction = std::function<void(QarNotification*)>;

    Listener(const QarIParmEvents_var& parameter, const char* event, Reaction reaction) : reaction_(reaction)
    {
        // The callback is a method of this object, so a test must keep the listener in a handle
        // for as long as it wants to hear events.
        AddCallback(parameter, event, &Listener::React);
    }

  private:
    void React(const char*, void*, QarNotification* notification, void*, int) { reaction_(notification); }

    Reaction reaction_;
};

// A parameter that is its own value, as the engine's lists are.
class Collection : public QarZebParm, public virtual QarIZebInst
{
    QAR_CLASS(Collection, QarZebParm, QarIZebInst)
  public:
    Collection() : QarZebParm(QarParmDictionary::ListType, "", QarZeb::False, NULL_var, QarZeb::False) {}

    using QarZebParm::Compare;
    QarZeb::Boolean IsSet() const override { return QarZeb::True; }
    // Value and object are the parameter itself, so whoever takes the value holds the list and no
    // copy of it.
    QarIZebInst_var Value() const override { return this; }
    // Both bases have this method; the override settles that the parameter's type is the answer.
    QarIZebType_var Type() const override { return QarZebParm::Type(); }
    QarUnicodeString Show() const override { return "List"; }
    QarZeb::Boolean AsBoolean() const override { Refuse(); }
    int AsInteger() const override { Refuse(); }
    double AsReal() const override { Refuse(); }
    QarUnicodeString AsString() const override { Refuse(); }
    QarBaseUnknown_var AsObject() const override { return this; }
    // Two lists are equal only if they are the same object. The using declaration above keeps the
    // other overloads of the base visible beside this one.
    QarZeb::Boolean Compare(const QarIZebInst_var& other) const override { return other == this; }

  private:
    // As it doesn't return, the readings above can call it without giving back a value of their
    // own.
    [[noreturn]] static void Refuse() { QarZebRaiseExc::RaiseInvalidType(); }
};

// Parameters of both factories: what holds for the one kind holds for the other.
class AnyParameter : public testing::TestWithParam<const char*>
{
  protected:
    // The volatile case leaves both members as initialized, with no document. The stored case
    // replaces the factory by the first container of a new part.
    AnyParameter()
    {
        if (GetParam() == std::string("Volatile")) return;
        document = QarDocumentServices::New("QarPart");
        factory = document->Containers().front();
    }
    ~AnyParameter() override
    {
        // Handles local to the test body are gone by now. One that lives longer must be let go by
        // the test itself.
        if (document) QarDocumentServices::Remove(document);
    }

    // With the type's default value. Null for a type of which none can be made.
    QarIZebParm_var Make(const char* type) const
    {
        const QarIZebParm_var parameter = factory->CreateParm(Type(type), "p");
        // The factory binds a type to its default value, so tests start from a value that is set
        // wherever the type has one.
        if (parameter) parameter->Valuate(Factory().Bind(Type(type)));
        return parameter;
    }

    QarDocument* document = nullptr;
    QarIZebParmFactory_var factory = &Factory();
};
INSTANTIATE_TEST_SUITE_P(, AnyParameter, testing::Values("Volatile", "Stored"),
                         [](const auto& info) { return std::string(info.param); });

// Writes down the value at each change.
QarBaseUnknown_var Record(const QarIZebParm_var& parameter, std::vector<std::string>& values)
{
    // The list is captured by reference and must outlive the listener. The text is read when the
    // listener is called, not when the change happened, so after a nested change it shows the
    // later value.
    const QarIParmEvents_var events = parameter;
    return QarMake<Listener>(events, events->GetChangeValueNotification(), [&](QarNotification* notification) {
        const QarIZebParm_var sender = QarZeb_GetInterfaceObject(notification);
        // The cast relies on the event: notifications of a changed value are of this class. A
        // notification sent without a real change gets " again" behind its text.
        const bool effective = static_cast<QarParmNotification*>(notification)->EffectiveChange();
        values.push_back(sender->Content().CastToCharPtr() + std::string(effective ? "" : " again"));
    });
}
} // namespace

TEST(Parameter, EveryDoorGivesTheSameFactory)
{
    const QarBaseUnknown_var factory = QarZebUsrFactory::Current();
    EXPECT_EQ(QarParmDictionary::GetVolatileFactory(), factory);
    EXPECT_EQ(QarZebGlobalFunctions::GetVolatileFactory(), factory);
    EXPECT_EQ(QarZebEquationContext::GetDictionary()->GetParmFactory(), factory);
}

TEST_P(AnyParameter, ReadsTextsAsItsTypeDoes)
{
    const char* const refused = nullptr;
    // A null in the last column means that the text is refused. "1.5 in" is 1.5 × 25.4 = 38.1mm, a
    // bare "60" takes the unit in which lengths are shown, and 99999999999 is too large for an
    // int.
    struct {
        const char* type;
        const char* text;
        const char* shown;
    } const cases[] = {
        {"Length", "60mm", "60mm"},     {"Length", "60", "60mm"},     {"Length", "1.5 in", "38.1mm"},
        {"Length", "10deg", refused},   {"Length", "long", refused},  {"Length", "", "<unset>"},
        {"Angle", "0.5turn", "180deg"}, {"Real", "1.5e2", "150"},     {"Real", "10mm", refused},
        {"Integer", "12", "12"},        {"Integer", "1.5", refused},  {"Integer", "99999999999", refused},
        {"Boolean", "TRUE", "true"},    {"Boolean", "1", refused},    {"Severity", "Warning", "Warning"},
        {"Severity", "Alarm", refused}, {"String", "60mm", "60mm"},   {"String", "", ""},
        {"Object", "60mm", "60mm"},     {"Feature", "60mm", refused},
    };
    const QarErrorScope scope(QarErrorScope::Forget);
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message() << test.type << " from \"" << test.text << "\"");
        const QarIZebParm_var parameter = Make(test.type);
        if (!parameter) continue;
        const QarUnicodeString former = parameter->Content();
        const int refusals = Refusals();
        const QarIZebInst_var value = Factory().Bind(test.text);
        // With 1 as last argument the value is only tried: the answer tells whether it would fit,
        // while content and error count stay as they were.
        EXPECT_EQ(QarZebValuateParameter(parameter, value, 1).IsError(), !test.shown);
        EXPECT_EQ(parameter->Content(), former);
        EXPECT_EQ(Refusals(), refusals);

        parameter->Valuate(QarUnicodeString(test.text));
        EXPECT_EQ(parameter->Content(), test.shown ? QarUnicodeString(test.shown) : former);
        // The negated pointer adds 1 for a refused text and 0 for an accepted one.
        EXPECT_EQ(Refusals(), refusals + !test.shown);
    }
}

TEST_P(AnyParameter, ConvertsValuesOfOtherTypes)
{
    const char* const refused = nullptr;
    // Holds 30 in the unit that a type is shown in, not in MKS: a length reads it as 30mm, an
    // angle as 30deg and a real as 30. A bound 0.05 is in metres instead and gives 50mm.
    const QarIZebInst_var stored = QarMake<QarZebUsrAny>(30.0, 1);
    // Reals lose their fraction on the way to an integer, so -2.7 gives -2. But 1.15 * 100000
    // comes out a little below 115000 as a double and must not drop to 114999. 2147483648 is one
    // more than an int can hold.
    struct {
        const char* type;
        QarIZebInst_var value;
        const char* shown;
    } const cases[] = {
        {"Integer", Factory().Bind(-2.7), "-2"},
        {"Integer", Factory().Bind(1.15 * 100000), "115000"},
        {"Integer", Factory().Bind(2147483648.0), refused},
        {"Integer", Factory().Bind(std::nan("")), refused},
        {"Real", Factory().Bind(3), "3"},
        {"Length", Factory().Bind(0.05), "50mm"},
        {"Length", stored, "30mm"},
        {"Angle", stored, "30deg"},
        {"Real", stored, "30"},
        {"Angle", Factory().CreateVolatileParm("", stored, QarZeb::False)->Value(), "30deg"},
        {"Real", Factory().Bind(QarZeb::True), refused},
        {"Boolean", Factory().Bind(1), refused},
        {"String", Factory().Bind(Type("Length"), 0.05), "50mm"},
        {"Severity", Factory().Bind(3), "Warning"},
        {"Severity", Factory().Bind(4), refused},
        {"Length", QarMake<QarZebUsrAny>(QarBaseUnknown_var()), "<unset>"},
        {"Length", NULL_var, "<unset>"},
    };
    const QarErrorScope scope(QarErrorScope::Forget);
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message() << test.type << " from "
                                        << (test.value ? test.value->Show().CastToCharPtr() : "null"));
        const QarIZebParm_var parameter = Make(test.type);
        if (!parameter) continue;
        const QarUnicodeString former = parameter->Content();
        parameter->Valuate(test.value);
        // A refused value leaves the former content, while a null value or an empty object unsets
        // the parameter.
        EXPECT_EQ(parameter->Content(), test.shown ? QarUnicodeString(test.shown) : former);
    }
}

// What computes with its number would pass the sign on.
TEST_P(AnyParameter, HoldsAWholeZeroWithoutSign)
{
    const QarIZebParm_var parameter = Make("Integer");
    for (const QarIZebInst_var& value : {Factory().Bind(-0.3), Factory().Bind("-0")}) {
        // The 5 makes sure that the next value is a real change, since a negative zero compares
        // equal to a zero already there.
        parameter->Valuate(5);
        parameter->Valuate(value);
        EXPECT_EQ(parameter->Show(), "0");
        // A comparison can't tell -0 from 0, and the text might hide the sign; the sign bit shows
        // it.
        EXPECT_FALSE(std::signbit(parameter->Value()->AsReal()));
    }
}

TEST_P(AnyParameter, TakesPlainValuesAsTheirTexts)
{
    // Each plain value is stored as the text that shows it, whichever overload of Valuate takes
    // it.
    for (const char* type : {"String", "Object"}) {
        const QarIZebParm_var parameter = Make(type);
        if (!parameter) continue;
        parameter->Valuate(QarZeb::True);
        EXPECT_EQ(parameter->Show(), "true") << type;
        parameter->Valuate(3);
        EXPECT_EQ(parameter->Show(), "3") << type;
        parameter->Valuate(0.5);
        EXPECT_EQ(parameter->Show(), "0.5") << type;
    }
}

TEST_P(AnyParameter, RefusesWhatItsLimitsExclude)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    const QarIZebParm_var width = factory->CreateLength("Width", 0.05), name = factory->CreateString("Name", "a");
    EXPECT_FALSE(width->Manipulator());
    // Each limit is followed by a flag that says whether it holds. Limits are in millimetres while
    // values are in metres, so this allows 10mm to 33.33mm; the 50mm from before lie outside.
    width->CreateManipulator()->SetRange(10, 1, 100 / 3.0, 1); // doesn't move the value
    EXPECT_EQ(width->Show(), "50mm");

    // The limits themselves are allowed. 0.1 / 3 metres and 100 / 3.0 millimetres may differ in
    // the last digit after conversion and must still count as equal.
    const std::pair<double, bool> lengths[] = {{0.01, true}, {0.0099, false}, {0.1 / 3, true}, {0.0334, false}};
    for (const auto& [length, allowed] : lengths) {
        // Starts each case from an allowed value, so that a refused length is seen by the 20mm
        // that remain.
        width->Valuate(0.02);
        width->Valuate(length);
        EXPECT_EQ(width->Value()->AsReal(), allowed ? length : 0.02);
    }
    const QarIParmManipulator_var limits = width->Manipulator();
    limits->SetRange(0, 0, 0, 0);
    // These values are in millimetres as well, so "1in" matches 25.4 and "11mm" matches nothing.
    limits->SetAuthorizedValues(QarRawColldouble{10, 25.4});
    width->Valuate(QarUnicodeString("1in"));
    width->Valuate(QarUnicodeString("11mm"));
    EXPECT_EQ(width->Show(), "25.4mm");
    limits->ResetAuthorizedValues();
    // The range was cleared before, so with the last list of values the manipulator goes too.
    EXPECT_FALSE(width->Manipulator());

    name->CreateManipulator()->SetAuthorizedValues(QarListValQarUnicodeString{"a", "b"});
    name->Valuate(QarUnicodeString("b"));
    name->Valuate(QarUnicodeString("c"));
    EXPECT_EQ(name->Show(), "b");
    // Two lengths outside the range, the "11mm" and the "c" make four.
    EXPECT_EQ(Refusals(), 4);
    name->Manipulator()->ResetAuthorizedValues();
    name->Valuate(QarUnicodeString("c"));
    EXPECT_EQ(name->Show(), "c");
}

TEST(Parameter, HoldsObjects)
{
    const QarBaseUnknown_var object = QarMake<QarNotification>();
    const QarIZebParm_var length = Factory().CreateLength("Length", 1);
    const QarIZebParm_var reference = Factory().CreateObjectReference(length);
    // The reference holds the length parameter as an object and does not read through to its
    // value.
    EXPECT_EQ(reference->Value()->AsObject(), length);
    EXPECT_TRUE(reference->Type()->IsaKindOf(QarParmDictionary::FeatureType)) << "no length itself";
    reference->ValuateObject(object);
    EXPECT_EQ(reference->Value()->AsObject(), object);
    // A length takes no object either way: setting one raises, while passing the reference's value
    // gives back an error. The 1 metre stays.
    EXPECT_THROW(length->ValuateObject(object), QarZebInvalidType::ThrowSmartPtr);
    EXPECT_TRUE(QarZebValuateParameter(length, reference->Value(), 0).IsError());
    EXPECT_EQ(length->Show(), "1000mm");
}

TEST_P(AnyParameter, AnswersOnlyReadingsThatItHas)
{
    const QarBaseUnknown_var object = QarMake<QarNotification>();
    // The letters list the readings that must succeed; the others must fail. A length reads as
    // number and text, but the text "5" is not turned into a number, and an unset parameter gives
    // nothing.
    struct {
        const char* label;
        QarIValue_var value;
        const char* readings; // Integer, Real, String, Boolean, Object
    } const cases[] = {
        {"length", factory->CreateLength("", 1), "IRS"},
        {"enumeration", factory->CreateEnumeration("", Type("Severity"), 2), "IRS"},
        {"text", factory->CreateString("", "5"), "S"},
        {"Boolean", factory->CreateBoolean("", QarZeb::True), "SB"},
        {"object", factory->CreateObjectReference(object), "O"},
        {"list", QarMake<Collection>(), "O"},
        {"unset", factory->CreateParm(Type("Real"), ""), ""},
    };
    for (const auto& test : cases) {
        int integer = 0;
        double real = 0;
        QarUnicodeString text;
        QarZeb::Boolean boolean;
        QarBaseUnknown_var held;
        std::string readings;
        if (SUCCEEDED(test.value->AsInteger(integer))) readings += "I";
        if (SUCCEEDED(test.value->AsReal(real))) readings += "R";
        if (SUCCEEDED(test.value->AsString(text))) readings += "S";
        if (SUCCEEDED(test.value->AsBoolean(boolean))) readings += "B";
        if (SUCCEEDED(test.value->AsObject(held))) readings += "O";
        EXPECT_EQ(readings, test.readings) << test.label;
    }
}

TEST(Parameter, TakesValuesOfTheEngine)
{
    const QarIZebParm_var list = QarMake<Collection>();
    const QarIZebParm_var variable = Factory().CreateParm(QarZebContext::ObjectType, "x");
    // The variable takes the list itself as its object, so identity and type are kept; a real
    // refuses the same value.
    variable->Valuate(list->Value());
    EXPECT_EQ(variable->Value()->AsObject(), list);
    EXPECT_EQ(variable->Value()->Type(), QarParmDictionary::ListType);
    EXPECT_TRUE(QarIValue_var(variable)->Compare(list));
    EXPECT_TRUE(QarZebValuateParameter(Factory().CreateReal("y", 1), list->Value(), 0).IsError());
}

// "x == NULL" asks whether both are set, and only then for their values.
TEST(Parameter, NullIsNoValue)
{
    const QarIZebParm_var null =
        QarMake<QarZebParmSpec>(QarZebContext::UndefinedType, "NULL", QarZeb::False, QarZeb::True);
    const QarIZebParm_var variable = Factory().CreateParm(QarParmDictionary::FeatureType, "x");
    EXPECT_FALSE(null->IsSet());
    EXPECT_FALSE(null->Value()->AsObject());
    EXPECT_FALSE(variable->IsSet());
    // Passed as an object, the NULL parameter is a thing that can be referred to, so the variable
    // becomes set.
    variable->ValuateObject(null);
    EXPECT_TRUE(variable->IsSet());
    // Its value, in contrast, is no value at all and unsets the variable.
    variable->Valuate(null->Value());
    EXPECT_FALSE(variable->IsSet());
}

TEST(Parameter, ValuesGivenAwayStay)
{
    const QarIZebParm_var parameter = Factory().CreateReal("x", 1);
    const QarIZebInst_var first = parameter->Value();
    // The handle above still holds the former value, so the new number must not be written over
    // it: that value stays 1.
    parameter->Valuate(2.0);
    // The new parameter starts from a value handed out by the first one. Setting one and unsetting
    // the other must not reach across.
    const QarIZebParm_var other = Factory().CreateVolatileParm("y", parameter->Value(), QarZeb::False);
    other->Valuate(3);
    parameter->Unset();
    EXPECT_EQ(first->AsReal(), 1);
    EXPECT_EQ(other->Show(), "3");

    // Without a value there is no plain value to point to, so callers have to expect null.
    EXPECT_EQ(parameter->PlainValue(), nullptr);
    EXPECT_EQ(other->PlainValue()->Number(), 3);
}

TEST(Parameter, IsOnlyOverwrittenWhereNobodyNotices)
{
    const QarIZebParm_var parameter = Factory().CreateReal("x", 1);
    // The place allows a number to be written without Valuate. It is given only while nobody holds
    // the value, no limit has to be checked and nobody listens; the steps below break these
    // conditions one at a time.
    ASSERT_NE(parameter->PlaceForNumber(), nullptr);
    {
        const QarIZebInst_var givenAway = parameter->Value();
        EXPECT_EQ(parameter->PlaceForNumber(), nullptr);
    }
    // A single lower limit is enough, since writing directly would pass it by.
    parameter->CreateManipulator()->SetRange(0, 1, 0, 0);
    EXPECT_EQ(parameter->PlaceForNumber(), nullptr);

    const QarIZebParm_var listenedTo = Factory().CreateReal("y", 1);
    // The plus sign turns the lambda into a plain function pointer.
    const auto ignore = +[](const char*, void*, QarNotification*, void*, int) {};
    AddCallback(nullptr, listenedTo, QarIParmEvents_var(listenedTo)->GetChangeValueNotification(), ignore);
    EXPECT_EQ(listenedTo->PlaceForNumber(), nullptr);
}

TEST(Parameter, APublishedOneStandsForTheFinalOne)
{
    // With a final parameter the published one takes name and type from it. Without one it falls
    // back on the type and name given here and keeps a value of its own.
    const QarIZebParm_var span = Factory().CreateLength("Span", 0.05),
                          published = Factory().CreateTechno(NULL_var, "", "Plane!Publication:Span", span),
                          missing = Factory().CreateTechno(Type("Real"), "Load", "Plane!Publication:Load", NULL_var);
    published->Valuate(QarUnicodeString("60mm"));
    EXPECT_EQ(span->Show(), "60mm");
    EXPECT_EQ(published->Name() + " " + published->Type()->Name() + " " + published->Content(), "Span Length 60mm");
    missing->Valuate(2);
    EXPECT_EQ(missing->Name() + " " + missing->Type()->Name() + " " + missing->Content(), "Load Real 2");
    EXPECT_TRUE(QarZeb_IsTechno(published) && !QarZeb_IsTechno(span));

    // The range is set through the published parameter but holds for the final one too: 0.2 metres
    // are 200mm and exceed 100 at both.
    published->CreateManipulator()->SetRange(0, 1, 100, 1);
    for (const QarIZebParm_var& parameter : {span, published})
        EXPECT_TRUE(QarZebValuateParameter(parameter, Factory().Bind(0.2), 1).IsError());

    // Stored values are in the unit shown, so 70 means 70mm and not 70 metres.
    QarIParmAsStored_var(published)->ValuateStored(70);
    EXPECT_EQ(span->Show(), "70mm");
    EXPECT_EQ(QarIParmAsStored_var(span)->ValueStored(), 70);
    published->Unset();
    EXPECT_FALSE(span->IsSet());

    const QarIZebParm_var load = Factory().CreateReal("Load", 2);
    const QarIZebMKS_var final = load, standIn = Factory().CreateTechno(NULL_var, "", "Plane!Publication:Load", load);
    standIn->SetMKS(Type("Force")->MKS());
    for (const QarIZebMKS_var& parameter : {final, standIn})
        EXPECT_TRUE(parameter->GetMKS()->IsEqual(Type("Force")->MKS()));
}

TEST(Parameter, CopyGoesItsOwnWay)
{
    const QarVar<QarZebParm> width = QarMake<QarZebParm>(Factory().Bind(Type("Length"), 0.05), "Width", QarZeb::False);
    std::vector<std::string> values;
    const QarBaseUnknown_var listener = Record(width, values);
    const QarIParmValuator_var driver = QarMake<TestDriver>();
    width->SetRelation(driver, QarZeb::True);
    width->CreateManipulator()->SetRange(0, 0, 100, 1);

    // Copying and assigning take over name, value and limits, but neither the relation nor the
    // listeners.
    const QarVar<QarZebParm> copy = QarMake<QarZebParm>(*width),
                             assigned = QarMake<QarZebParm>(Factory().Bind(1), "n", QarZeb::False);
    *assigned = *width;
    // The original loses its limit after copying. If the copies shared it, the 200mm below would
    // be accepted.
    width->CreateManipulator()->SetRange(0, 0, 0, 0);
    const QarErrorScope scope(QarErrorScope::Forget);
    for (const QarIZebParm_var parameter : {copy, assigned}) {
        EXPECT_FALSE(parameter->Relation());
        parameter->Valuate(0.06);
        parameter->Valuate(0.2);
        EXPECT_EQ(parameter->Name() + " " + parameter->Show(), "Width 60mm");
    }
    EXPECT_EQ(width->Show(), "50mm");
    // Changes of the copies must not reach whoever listens to the original.
    EXPECT_TRUE(values.empty());
}

TEST(Parameter, UnitOfAReal)
{
    // A Real without value is a local variable or a result: nobody has said yet what it measures.
    const QarVar<QarZebParm> local =
        QarMake<QarZebParm>(QarParmDictionary::RealType, "x", QarZeb::False, NULL_var, QarZeb::False);
    // A Real from the factory is a plain number from the start, so its unit counts as known.
    const QarIZebMKS_var made = Factory().CreateParm(QarParmDictionary::RealType, "x");
    EXPECT_FALSE(local->GetMKS()->IsKnown());
    EXPECT_TRUE(made->GetMKS()->IsKnown());

    local->Valuate(30.0);
    QarIZebMKSUnit_var odd = Type("Length")->MKS();
    // The result goes into the handle that is also the operand. A length to the fifth power has no
    // unit of its own to be shown in, so it appears in metres as "30m5".
    odd->Power(5, odd);
    const std::pair<QarIZebMKSUnit_var, const char*> cases[] = {
        {Type("Speed")->MKS(), "30m_s"},
        {Type("Length")->MKS(), "30000mm"},
        {odd, "30m5"},
        {Type("Real")->MKS(), "30"},
        {NULL_var, "30"},
    };
    for (const auto& [unit, shown] : cases) {
        // The number 30 stays in MKS and only its display follows the unit: as a length, 30 metres
        // are shown as 30000mm. A null unit, the last case, makes the unit unknown again.
        local->SetMKS(unit);
        EXPECT_STREQ(local->Show().CastToCharPtr(), shown);
    }
    EXPECT_FALSE(local->GetMKS()->IsKnown());
}

TEST_P(AnyParameter, NamesAndAccess)
{
    const QarIZebParm_var parameter = factory->CreateReal("Value", 1);
    std::vector<std::string> names;
    const QarIParmEvents_var events = parameter;
    const QarBaseUnknown_var listener =
        QarMake<Listener>(events, events->GetRenameNotification(),
                          [&](QarNotification*) { names.push_back(parameter->Name().CastToCharPtr()); });
    EXPECT_EQ(parameter->Name(), "Value");
    EXPECT_FALSE(parameter->IsNamed());
    parameter->Rename("Width");
    EXPECT_TRUE(parameter->IsNamed());
    // The role keeps the name given at creation. Renaming to an empty name goes back to it, which
    // is why "Value" is the second name heard.
    EXPECT_EQ(parameter->InternalRole(), "Value");
    parameter->Rename("");
    EXPECT_EQ(names, (std::vector<std::string>{"Width", "Value"}));
    // Without a name of its own a parameter is called after its type.
    EXPECT_EQ(factory->CreateReal("", 1)->Name(), "Real");

    EXPECT_FALSE(parameter->IsReadOnly());
    parameter->SetUserAccess(QarIZebParm::ParmRead);
    EXPECT_TRUE(parameter->IsReadOnly());
    parameter->Valuate(2.0);
    EXPECT_EQ(parameter->Show(), "2") << "relations write what the user can't";
    // The user gets access back first, so that the next read-only answer can come from the
    // relation alone.
    parameter->SetUserAccess(QarIZebParm::ParmUser);

    QarIParmValuator_var driver = QarMake<TestDriver>();
    parameter->SetRelation(driver, QarZeb::True);
    EXPECT_EQ(parameter->Relation(), driver);
    EXPECT_TRUE(parameter->IsReadOnly());
    // This was the handle that kept the driver alive. The parameter must notice that it has gone
    // and become writable again.
    driver = NULL_var;
    EXPECT_FALSE(parameter->Relation()) << "relations hold their parameters, not the other way round";
    EXPECT_FALSE(parameter->IsReadOnly());
}

TEST_P(AnyParameter, TellsOfEveryChange)
{
    const QarIZebParm_var parameter = factory->CreateReal("x", 1);
    const QarIParmEvents_var events = parameter;
    std::vector<std::string> values;
    const QarBaseUnknown_var listener = Record(parameter, values);

    parameter->Valuate(1.0);
    // This is another double than 1, though it is shown as "1", so it is told. The equal value
    // before it is not.
    parameter->Valuate(1 + 1e-15);
    parameter->Valuate(2);
    // With 0 the parameter changes without telling anybody. Setting 3 again afterwards is no
    // change, so the "3" in the list comes from the notification sent by hand.
    events->DefineSendBehavior(0);
    parameter->Valuate(3);
    events->DefineSendBehavior(1);
    parameter->Valuate(QarUnicodeString("3"));
    events->SendChangeValueNotification(QarZeb::True);
    // While evaluation is forced, an equal value is told as well, marked as no effective change:
    // "3 again".
    QarZebParmServices::ForceEvaluation(1);
    parameter->Valuate(3);
    parameter->Unset();
    QarZebParmServices::ForceEvaluation(0);
    // Already unset and no longer forced, so nothing is told.
    parameter->Unset();
    EXPECT_EQ(values, (std::vector<std::string>{"1", "2", "3", "3 again", "<unset>"}));
}

TEST_P(AnyParameter, ListenersMaySetTheParameterFailAndDie)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    const QarIZebParm_var parameter = factory->CreateReal("x", 1);
    const QarIParmEvents_var events = parameter;
    const char* changed = events->GetChangeValueNotification();
    std::vector<std::string> values;

    const QarBaseUnknown_var limiting = QarMake<Listener>(events, changed, [&](QarNotification*) {
        if (parameter->Value()->AsReal() > 10) parameter->Valuate(10.0);
    });
    const QarBaseUnknown_var failing = QarMake<Listener>(events, changed, [](QarNotification*) {
        QarDuvError("fails", NULL_var, QarJUXErrorSeverity::Error, " ", " ").Throw();
    });
    QarBaseUnknown_var dying;
    // The listener gives up its own handle while it is being called, so the sender must not lose
    // its place among those still to be told.
    dying = QarMake<Listener>(events, changed, [&](QarNotification*) { dying = NULL_var; });
    const QarBaseUnknown_var last = Record(parameter, values);

    // 20 is set, and the first listener sets 10 at once. That inner change goes round to the last
    // listener, then the outer round goes on and finds 10 as well. So "10" is heard twice, 20 not
    // at all, and the failing listener is counted twice.
    parameter->Valuate(20.0);
    EXPECT_EQ(values, (std::vector<std::string>{"10", "10"}));
    EXPECT_FALSE(dying);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarDuvError"), 2);
}

// What waits for a change runs when everybody has heard of it, and so after what listeners change in turn.
TEST_P(AnyParameter, TheChangeHookRunsAfterAllNotifications)
{
    // The hook is a lambda without captures, so what it uses has to be static.
    static QarIZebParm_var result;
    static std::vector<std::string> values;
    // The list outlives a run, and the test runs once for each factory.
    values.clear();
    const QarIZebParm_var first = factory->CreateReal("first", 1), second = factory->CreateReal("second", 1);
    result = factory->CreateReal("result", 0);
    const QarBaseUnknown_var listeners[] = {Record(first, values), Record(second, values), Record(result, values)};
    // Joins after the recorder of the same parameter, so the first "2" is written before this
    // listener passes the value on.
    const QarBaseUnknown_var passing =
        QarMake<Listener>(first, QarIParmEvents_var(first)->GetChangeValueNotification(), [&](QarNotification*) {
            second->Valuate(first->Value());
            values.push_back("told");
        });
    QarDocumentServices::SetChangeHook([] {
        values.push_back("hook");
        // Control comes back from Throw here: the next line must still run for the "1" to appear.
        QarDuvError("fails", NULL_var, QarJUXErrorSeverity::Error, " ", " ").Throw();
        // The change made here calls the hook a second time. By then the result is 1, so nothing
        // changes and no third call follows.
        if (result->Value()->AsReal() < 1) result->Valuate(1.0);
    });
    const QarErrorScope scope(QarErrorScope::Forget);
    first->Valuate(2.0);
    // The hook is not tied to a parameter and would otherwise also run for changes in later tests.
    QarDocumentServices::SetChangeHook(nullptr);
    // Setting the second parameter within the notification does not run the hook yet; it waits
    // until "told" is written and the outer change is done.
    EXPECT_EQ(values, (std::vector<std::string>{"2", "2", "told", "hook", "1", "hook"}));
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarDuvError"), 2);
    // The static handle would outlive the document that the fixture removes.
    result = NULL_var;
}

TEST(ParameterEvent, DeletionComesWhileTheParameterAnswers)
{
    std::string shown;
    QarIParmEvents_var parameter = Factory().CreateLength("Width", 0.05);
    const QarBaseUnknown_var listener =
        QarMake<Listener>(parameter, parameter->GetDeleteNotification(), [&](QarNotification* notification) {
            // The parameter is asked through the notification, since the test's own handle is just
            // being cleared. It must still answer with its value at this point.
            shown = QarIZebParm_var(QarZeb_GetInterfaceObject(notification))->Show().CastToCharPtr();
        });
    // Letting go of the last handle is what triggers the deletion and with it the listener.
    parameter = NULL_var;
    EXPECT_EQ(shown, "50mm");
}
