/*
 * Tests how a component answers for interfaces through its own class and through extensions bound
 * to its late type, and how these parts live and end together. The classes at the top return
 * distinct names, fuels and counts, so a returned value shows which part answered. Make builds a
 * TestVehicle with a given late type, and NameOf and FuelOf query whatever handle they get. Types,
 * registrations and static members last for the whole program, so later tests see what earlier
 * ones declared, and the count of living extensions relies on earlier objects being gone.
 */
#include "QarCallbackManager.h"
#include "QarError.h"
#include "QarICreateInstance.h"
#include "QarInstantiateComponent.h"
#include "QarMetaClass.h"
#include "QarSysWeakRef.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

// Vehicles: the main object is the same for all, and late types give it its extensions.
//
//     Vehicle  name "vehicle", colour
//       Car    name "car", engine and sound
//         Taxi engine, in the same group as that of cars
//     Boat     not declared anywhere but here
namespace
{
QAR_INTERFACE(QarITestName);
// The second argument is the interface that it extends: TestVehicle names only QarITestBody and
// yet answers for QarITestName.
QAR_INTERFACE(QarITestBody, QarITestName);
QAR_INTERFACE(QarITestColour);
QAR_INTERFACE(QarITestEngine);
QAR_INTERFACE(QarITestSound);
QAR_INTERFACE(QarITestNote);
QAR_INTERFACE(QarITestUnused);

class QarITestName : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestName)
    virtual std::string Name() = 0;
};

class QarITestBody : public virtual QarITestName
{
    QAR_INTERFACE_CLASS(QarITestBody)
};

class QarITestColour : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestColour)
    virtual int TimesPainted() = 0;
};

class QarITestEngine : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestEngine)
    virtual std::string Fuel() = 0;
};

class QarITestSound : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestSound)
};

class QarITestNote : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestNote)
};

class QarITestUnused : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestUnused)
};

// The conversion to the other handle type is a query, so whichever part of the object answers for
// the interface gives the name. An object that has no such part, or has ended, gives an empty
// string.
std::string NameOf(const QarBaseUnknown_var& object)
{
    const QarITestName_var named = object;
    return named ? named->Name() : "";
}

std::string FuelOf(const QarBaseUnknown_var& object)
{
    const QarITestEngine_var engine = object;
    return engine ? engine->Fuel() : "";
}

// Made before any class of this file is registered, and gone after the last test.
QarBaseUnknown_var MakeEarly();
const QarBaseUnknown_var early = MakeEarly();

class TestVehicle : public virtual QarITestBody
{
    QAR_CLASS(TestVehicle, QarBaseUnknown, QarITestBody)
  public:
    ~TestVehicle() override
    {
        if (whenDestroyed) whenDestroyed(this);
    }
    std::string Name() override { return "body"; }
    void ChangeComponentState(int from, int to) override
    {
        if (whenEnding) whenEnding(this);
        QarBaseUnknown::ChangeComponentState(from, to);
    }

    std::function<void(TestVehicle*)> whenEnding, whenDestroyed;
};

// Implements an interface that it doesn't name.
class TestTrailer : public TestVehicle, public virtual QarITestEngine
{
    QAR_CLASS(TestTrailer, TestVehicle)
  public:
    std::string Fuel() override { return "none"; }
};

// Names it.
class TestBarge : public TestTrailer
{
    QAR_CLASS(TestBarge, TestTrailer, QarITestEngine)
};

// Asks for an interface that no class here implements, which makes a query run before the
// extensions below are registered. An empty handle would come back if something answered.
QarBaseUnknown_var MakeEarly()
{
    const QarBaseUnknown_var object = QarMake<TestVehicle>();
    return QarITestUnused_var(object) ? QarBaseUnknown_var() : object;
}

class VehicleName : public virtual QarITestName
{
    QAR_CLASS(VehicleName, QarBaseUnknown, QarITestName)
  public:
    std::string Name() override { return "vehicle"; }
};
QAR_EXTENSION(VehicleName, "Vehicle");

class CarName : public virtual QarITestName
{
    QAR_CLASS(CarName, QarBaseUnknown, QarITestName)
  public:
    std::string Name() override { return "car"; }
};
QAR_EXTENSION(CarName, "Car");

class VehicleColour : public virtual QarITestColour
{
    QAR_CLASS(VehicleColour, QarBaseUnknown, QarITestColour)
  public:
    VehicleColour()
    {
        ++living;
        GetCallbackManager(); // its own, since it doesn't know its object yet
    }
    ~VehicleColour() override
    {
        // This takes a handle to an object that is already being destroyed. Releasing it mustn't
        // destroy the object again, which would count living down twice.
        const QarBaseUnknown_var self = this;
        --living;
    }
    // Each call counts, so the result tells an extension that was kept from one that was made
    // anew, which starts at 1.
    int TimesPainted() override { return ++times_; }
    void ChangeComponentState(int, int to) override
    {
        if (to == 2) lastWords = NameOf(this);
    }
    static inline int living = 0;
    static inline std::string lastWords;

  private:
    int times_ = 0;
};
QAR_EXTENSION(VehicleColour, "Vehicle");

// Extensions of one group replace one another: for a Taxi only TaxiEngine is made, although its
// type derives from Car. This class can't be instantiated, as it leaves Fuel abstract, and its
// counter covers the engines of both kinds.
class EngineBase : public virtual QarITestEngine
{
    QAR_CLASS(EngineBase, QarBaseUnknown, QarITestEngine)
  public:
    static constexpr const char* QarGroup = "TestEngine";
    EngineBase() { ++made; }
    static inline int made = 0;
};

class CarEngine : public EngineBase, public virtual QarITestSound
{
    QAR_CLASS(CarEngine, EngineBase, QarITestSound)
  public:
    std::string Fuel() override { return "petrol"; }
};
QAR_EXTENSION(CarEngine, "Car");

class TaxiEngine : public EngineBase
{
    QAR_CLASS(TaxiEngine, EngineBase)
  public:
    std::string Fuel() override { return "current"; }
};
QAR_EXTENSION(TaxiEngine, "Taxi");

// Bound to a class; only for objects whose name it knows.
class VehicleNote : public virtual QarITestNote
{
    QAR_CLASS(VehicleNote, QarBaseUnknown, QarITestNote)
  public:
    static inline std::string wantedName;
};
int HasWantedName(const QarBaseUnknown_var& object) { return NameOf(object) == VehicleNote::wantedName; }
QAR_EXTENSION(VehicleNote, "TestVehicle");
QAR_CONDITION(VehicleNote, QarITestNote, HasWantedName);

// Bound to Vehicle but found for Car too. The TestTrailer it makes gets no late type here, so it
// calls itself "body".
class VehicleFactory : public virtual QarICreateInstance
{
    QAR_CLASS(VehicleFactory, QarBaseUnknown, QarICreateInstance)
  public:
    HRESULT CreateInstance(QarBaseUnknown** object) override
    {
        *object = new TestTrailer;
        return S_OK;
    }
};
QAR_EXTENSION(VehicleFactory, "Vehicle");

QarVar<TestVehicle> Make(const char* lateType)
{
    // Declaring again keeps what is known: after these two lines the call with nullptr doesn't
    // take the base away from Car or Taxi, while Boat gets none.
    QarMetaClass::Declare("Car", "Vehicle");
    QarMetaClass::Declare("Taxi", "Car");
    QarVar<TestVehicle> object = QarMake<TestVehicle>();
    object->SetLateType(QarMetaClass::Declare(lateType, nullptr));
    return object;
}
} // namespace

TEST(Component, AnswersWhatItsClassNames)
{
    const QarITestBody_var body = QarMake<TestVehicle>();
    EXPECT_EQ(NameOf(body), "body");
    EXPECT_TRUE(QarITestName_var(body) == body);
    EXPECT_FALSE(QarITestUnused_var(body));
    EXPECT_EQ(FuelOf(QarMake<TestTrailer>()), "") << "deriving from an interface alone answers nothing";
    EXPECT_EQ(NameOf(early), "body");

    // Starts out non-null, so the check below proves that a failed query clears it.
    void* found = &found;
    EXPECT_EQ(body->QueryInterface("QarIOfNoLibrary", &found), E_FAIL);
    EXPECT_EQ(found, nullptr);
    ASSERT_EQ(body->QueryInterface(IID_QarBaseUnknown, &found), S_OK);
    EXPECT_EQ(QarTake(static_cast<QarBaseUnknown*>(found))->GetImpl(0), body->GetImpl(0));
}

TEST(Component, MostDerivedLateTypeAnswersFirst)
{
    const struct {
        const char* lateType;
        std::string name, fuel;
        bool sounds;
    } cases[] = {
        {"Vehicle", "vehicle", "", false},
        {"Car", "car", "petrol", true},
        {"Taxi", "car", "current", false}, // the engine of cars is not made beside its own
        {"Boat", "body", "", false},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.lateType);
        // The counter is shared by all rows, so it starts again here. At the end it shows that the
        // queries made one engine at most.
        EngineBase::made = 0;
        const QarBaseUnknown_var object = Make(expected.lateType);
        EXPECT_EQ(NameOf(object), expected.name);
        EXPECT_EQ(FuelOf(object), expected.fuel);
        EXPECT_EQ(bool(QarITestSound_var(object)), expected.sounds);
        EXPECT_EQ(EngineBase::made, expected.fuel.empty() ? 0 : 1);
    }
}

TEST(Component, EveryPartLeadsToTheSameAnswers)
{
    const QarBaseUnknown_var car = Make("Car");
    const QarITestColour_var colour = car;
    EXPECT_EQ(colour->GetImpl(0), static_cast<QarBaseUnknown*>(car));
    EXPECT_TRUE(QarCast<VehicleColour>(colour->GetImpl(1)));
    EXPECT_TRUE(colour == car);
    EXPECT_EQ(NameOf(QarITestEngine_var(colour)), "car");
    EXPECT_EQ(colour->TimesPainted(), 1);
    EXPECT_EQ(QarITestColour_var(car)->TimesPainted(), 2) << "an extension is made once";

    EXPECT_TRUE(colour->IsAKindOf("VehicleColour") && colour->IsAKindOf("Vehicle"));
    EXPECT_FALSE(colour->IsAKindOf("Taxi"));
    EXPECT_EQ(colour->GetMetaObject(), QarMetaClass::Find("Car"));
}

TEST(Component, ConditionIsAskedAtEachQuery)
{
    const QarBaseUnknown_var trailer = QarMake<TestTrailer>(), car = Make("Car");
    // The name goes back to "body" at the end, so an answer remembered from an earlier round would
    // show. The trailer answers in rounds one and three, the car in round two.
    for (const char* name : {"body", "car", "body"}) {
        VehicleNote::wantedName = name;
        EXPECT_EQ(bool(QarITestNote_var(trailer)), NameOf(trailer) == name);
        EXPECT_EQ(bool(QarITestNote_var(car)), NameOf(car) == name);
    }
}

TEST(Component, ObjectsOfOneTypeMayHaveDifferentClasses)
{
    // Both have the late type Boat, but only TestBarge names the engine. The second round would
    // fail if the answers found for one class were remembered for the type as a whole.
    const QarBaseUnknown_var boats[] = {Make("Boat"), QarMake<TestBarge>()};
    boats[1]->SetLateType(QarMetaClass::Find("Boat"));
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(NameOf(boats[0]) + FuelOf(boats[0]), "body");
        EXPECT_EQ(NameOf(boats[1]) + FuelOf(boats[1]), "bodynone");
    }
}

TEST(Component, WhatIsRegisteredLaterCounts)
{
    // Each registration must also change the answers of an object that has been asked before. Tram
    // has no base at first, so the name is that of the class until Vehicle becomes its base.
    const QarBaseUnknown_var tram = Make("Tram");
    EXPECT_FALSE(QarITestSound_var(tram));
    static const QarExtensionRegistration bound(CarEngine::ClassInfo(), {"Tram"});
    EXPECT_TRUE(QarITestSound_var(tram));
    EXPECT_EQ(NameOf(tram), "body");
    QarMetaClass::Declare("Tram", "Vehicle");
    EXPECT_EQ(NameOf(tram), "vehicle");
    // Static, because a lambda without captures can then use it. The condition stays registered
    // after this test, so isQuiet must end as false or cars would have no sound in later tests.
    static bool isQuiet = true;
    static const QarConditionRegistration condition(CarEngine::qarConditions_, IID_QarITestSound,
                                                    [](const QarBaseUnknown_var&) { return int(!isQuiet); });
    EXPECT_FALSE(QarITestSound_var(tram));
    isQuiet = false;
    EXPECT_TRUE(QarITestSound_var(tram));
}

TEST(Component, PartsLiveAsLongAsOneIsHeld)
{
    QarVar<TestVehicle> car = Make("Car");
    QarITestColour_var colour = car;
    car = NULL_var;
    EXPECT_EQ(NameOf(colour), "car") << "a part holds its object";
    colour = NULL_var;
    EXPECT_EQ(VehicleColour::living, 0);
    EXPECT_EQ(VehicleColour::lastWords, "car") << "the others still answer when an extension hears of the end";
}

TEST(Component, HandlesOutliveADeletedObjectAndWorkAgainWhenItIsBack)
{
    const QarBaseUnknown_var car = Make("Car");
    QarITestColour_var colour = car;
    QarITestEngine_var engine = car;
    const QarBaseUnknown_WR weak = car;
    colour->TimesPainted();
    // Ending cuts the object off from its extensions, but one that is held stays usable: colour
    // still counts on from 1 to 2.
    car->EndComponent();

    EXPECT_EQ(NameOf(car) + NameOf(colour), "");
    EXPECT_EQ(colour->GetImpl(0), nullptr);
    EXPECT_EQ(weak.GetComponent(), nullptr);
    EXPECT_TRUE(colour == car);
    EXPECT_EQ(colour->TimesPainted(), 2);

    // Given up while the object is ended, so the petrol below comes from an engine that the
    // revived object has to provide again.
    engine = NULL_var;

    car->ReviveComponent();
    EXPECT_EQ(weak.GetComponent(), static_cast<QarBaseUnknown*>(car));
    EXPECT_EQ(NameOf(colour) + " " + FuelOf(colour), "car petrol");
    EXPECT_EQ(QarITestColour_var(car)->TimesPainted(), 3) << "who is held comes back";
    EXPECT_EQ(VehicleColour::living, 1);
    colour = NULL_var;
    EXPECT_EQ(QarITestColour_var(car)->TimesPainted(), 4) << "and lives with its object again";

    colour = car;
    car->EndComponent();
    // This time the last handle goes while the object is ended, so nothing keeps the extension and
    // the count starts at 1 again.
    colour = NULL_var;
    EXPECT_EQ(VehicleColour::living, 0);
    car->ReviveComponent();
    EXPECT_EQ(QarITestColour_var(car)->TimesPainted(), 1) << "who isn't held is new";

    colour = car;
    car->EndComponent();
    // Setting the late type, even to the same one, parts the object from an extension that is
    // still held. Two counters go on from here: the new extension goes from 1 to 2 when colour
    // only serves to query the object, and the old one goes from 1 to 2 when colour itself is
    // called.
    car->SetLateType(QarMetaClass::Declare("Car", "Vehicle"));
    car->ReviveComponent();
    EXPECT_EQ(QarITestColour_var(car)->TimesPainted(), 1) << "as is everybody for an object that is made anew";
    EXPECT_EQ(QarITestColour_var(QarBaseUnknown_var(colour))->TimesPainted(), 2) << "whichever part is asked";
    EXPECT_EQ(colour->TimesPainted(), 2);
}

TEST(Component, WeakReferenceOutlivesItsObject)
{
    QarBaseUnknown_var object = QarMake<TestVehicle>();
    const QarBaseUnknown_WR weak = object;
    EXPECT_EQ(weak.GetComponent(), static_cast<QarBaseUnknown*>(object));
    object = NULL_var;
    EXPECT_EQ(weak.GetComponent(), nullptr);
}

TEST(Component, EndsOnceWhateverItsListenersDo)
{
    // The hook keeps a handle, ends the object again from within and throws. None of this may
    // repeat the end: two objects give two calls in all, and each is destroyed only when its last
    // handle, this one, is gone.
    QarBaseUnknown_var kept;
    int ends = 0, destroyed = 0;
    const auto make = [&] {
        QarVar<TestVehicle> object = Make("Vehicle");
        object->whenEnding = [&](TestVehicle* self) {
            ++ends;
            EXPECT_EQ(NameOf(self), "vehicle");
            kept = self;
            self->EndComponent();
            throw 1;
        };
        object->whenDestroyed = [&](TestVehicle* self) {
            ++destroyed;
            EXPECT_TRUE(QarITestBody_var(QarBaseUnknown_var(self))) << "a destructor may use its own interfaces";
        };
        return object;
    };
    make(); // ends with its last handle
    ASSERT_TRUE(kept);
    EXPECT_TRUE(kept->IsNull());
    EXPECT_EQ(destroyed, 0) << "somebody keeps a handle";
    kept = NULL_var;
    EXPECT_EQ(destroyed, 1);

    make()->EndComponent();
    // The hooks refer to local variables, so the last object has to go before the test returns.
    kept = NULL_var;
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(destroyed, 2);
}

TEST(Component, MayLiveOnTheStack)
{
    TestVehicle vehicle;
    vehicle.SetLateType(QarMetaClass::Declare("Vehicle", nullptr));
    // Each handle is gone at the end of its line, and that mustn't end or delete the vehicle: the
    // second call still reaches the same extension.
    EXPECT_EQ(QarITestColour_var(&vehicle)->TimesPainted(), 1);
    EXPECT_EQ(QarITestColour_var(&vehicle)->TimesPainted(), 2);
}

TEST(Component, IsMadeByName)
{
    Make("Car");
    const struct {
        const char* name;
        IID interface;
        std::string made;
    } cases[] = {
        {"TestVehicle", IID_QarITestName, "body"},
        {"Car", IID_QarITestName, "body"}, // by the factory bound to a type above
        {"TestVehicle", IID_QarITestUnused, ""},
        {"TestUnknown", IID_QarITestName, ""},
        {"EngineBase", IID_QarITestName, ""}, // has no objects
        {"", IID_QarITestName, ""},
    };
    for (const auto& expected : cases) {
        void* found = &found;
        const HRESULT status = QarInstantiateComponent(expected.name, expected.interface, &found);
        EXPECT_EQ(SUCCEEDED(status), !expected.made.empty()) << expected.name;
        if (expected.made.empty())
            EXPECT_EQ(found, nullptr) << expected.name;
        else
            EXPECT_EQ(QarTake(static_cast<QarITestName*>(found))->Name(), expected.made);
    }
}

TEST(Component, ClassesAndInterfacesAreFoundByName)
{
    std::string classes;
    for (const QarClassRecord* record = QarMetaClass::ListOfSupportedClass("QarITestName"); record;
         record = record->next)
        classes += std::string(record->name) + " ";
    // The names come in the order in which the classes are defined here. TestTrailer and TestBarge
    // are missing because they don't name the interface themselves.
    EXPECT_EQ(classes, "TestVehicle VehicleName CarName ");
    EXPECT_EQ(QarMetaClass::ListOfSupportedClass("QarISearchInformation"), nullptr);

    IID id;
    EXPECT_TRUE(QueryDicoIIDNameByName("QarITestBody", id));
    EXPECT_EQ(id, IID_QarITestBody);
    EXPECT_FALSE(QueryDicoIIDNameByName("QarIOptimizationLog", id));
}

TEST(Component, UsingANullHandleRaises) { EXPECT_THROW(QarITestName_var()->Name(), QarError::ThrowSmartPtr); }

// A cast from the component to one of its classes.
struct Wheel : virtual QarBaseUnknown {
    // While this runs the object is only a Wheel, even within a SpareWheel, yet its place relative
    // to the virtual base is already that of the finished object.
    Wheel() : whileMade(QarCast<Wheel>(this)) {}
    Wheel* whileMade;
    int size = 1;
};
// The base in front can put Wheel at another distance from the shared virtual base than in a plain
// Wheel.
struct SpareWheel : QarITestNote, Wheel {
    double weight = 0;
};

TEST(Component, CastsFindTheClassWhereverTheObjectHasIt)
{
    const auto wheel = QarMake<Wheel>();
    const auto spare = QarMake<SpareWheel>();
    const auto other = QarMake<QarEventSubscriber>();
    // The second round repeats each cast after the others have run, so a place remembered for one
    // class mustn't be used for another.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(QarCast<Wheel>(wheel), static_cast<Wheel*>(wheel));
        EXPECT_EQ(QarCast<Wheel>(spare), static_cast<Wheel*>(spare));
        EXPECT_EQ(QarCast<Wheel>(other), nullptr);
        EXPECT_EQ(QarCast<Wheel>(nullptr), nullptr);
    }
    // The same class lies elsewhere in an object that is only being made.
    EXPECT_EQ(wheel->whileMade, static_cast<Wheel*>(wheel));
    EXPECT_EQ(spare->whileMade, static_cast<Wheel*>(spare));
}
