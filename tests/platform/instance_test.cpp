/*
 * Checks how an object in a document acts as an instance of a type: it reads and writes
 * attributes, tells listeners, owns children and lets visitors in. For an attribute of the type,
 * the instance finds the library named there, and the maker registered under that name supplies
 * the accessor, which keeps the number in the feature. Attributes that an object adds for itself
 * need no library. The fixture prepares a prototype and the types, and its tests work on copies of
 * the prototype, reaching one object through several interfaces.
 */
#include "QarDocumentServices.h"
#include "QarGlobalFunctions.h"
#include "QarIAttributeAccess.h"
#include "QarICreateInstance.h"
#include "QarIInstanceListener.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarIValue.h"
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarMetaClass.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarStdVisitor.h"
#include "QarZebContext.h"
#include "QarZebParameterInstance.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>

namespace
{
QarIZebParm_var Integer(int value) { return QarParmDictionary::GetVolatileFactory()->CreateInteger("", value); }

// Reads and writes the number of spokes in the feature's attribute.
class TestWheelAccess : public virtual QarIAttributeAccess
{
    QAR_CLASS(TestWheelAccess, QarBaseUnknown, QarIAttributeAccess)
  public:
    TestWheelAccess() { ++made; }
    // Is never set back, so it counts the accessors of the whole run. Two objects that use the
    // attribute must still leave it at 1.
    static inline int made = 0;

    QarIValue* ReadAttribute(QarIInstance* instance, const QarUnicodeString& name) override
    {
        // The type also declares "Other" with this library. No value here is what makes Read
        // return -1 for it.
        if (!(name == "Spokes")) return nullptr;
        const QarISpecAttrAccess_var access = instance;
        return QarGive(QarIValue_var(Integer(access->GetInteger(access->GetKey("spokes")))));
    }
    HRESULT WriteAttribute(QarIInstance* instance, const QarUnicodeString& name, const QarIValue_var& value) override
    {
        int spokes = 0;
        const HRESULT status = value->AsInteger(spokes);
        // Refuses before anything is stored, so the former number stays and no listener hears of
        // it.
        if (FAILED(status) || spokes < 0) return E_INVALIDARG;
        const QarISpecAttrAccess_var access = instance;
        access->SetInteger(access->GetKey("spokes"), spokes);
        // Comes after the number is stored, so that a listener that reads the attribute gets the
        // new one.
        instance->AdviseAttributeChanged(name, value);
        return S_OK;
    }
};

class TestWheelAccessMaker : public virtual QarICreateInstance
{
    QAR_CLASS(TestWheelAccessMaker, QarBaseUnknown, QarICreateInstance)
  public:
    HRESULT CreateInstance(QarBaseUnknown** object) override { return *object = new TestWheelAccess, S_OK; }
};
// The name ties the maker to the type: it is the last entry of the attribute rows in the fixture.
// "MissingLibrary" has no such line.
QAR_EXTENSION(TestWheelAccessMaker, "TestWheelAttributes");

QarIType_var Type(const char* name)
{
    QarIType_var type;
    QarGlobalFunctions::GetTypeDictionary()->LookupType(name, type);
    return type;
}

class TestWheelInstance : public QarZebInstanceAdapter
{
    QAR_CLASS(TestWheelInstance, QarZebInstanceAdapter, QarIInstance, QarIAttributesDescription, QarIDynamicAttributes,
              QarIParmPublisher, QarIAllowUserInfo)
  public:
    // The leading colons are needed, as the plain name would find this method and not the function
    // above.
    QarIType* Type() const override { return QarGive(::Type("Racing wheel")); }
};
QAR_EXTENSION(TestWheelInstance, "TestWheel");

class Instance : public testing::Test
{
  protected:
    Instance()
    {
        // Must come before the first Make, as the copies get the attribute from the prototype. The
        // three rows below stand for three cases: an attribute the accessor knows, one it doesn't
        // know, and one whose library doesn't exist. The racing wheel adds none and inherits them
        // all.
        startUp->AddAttribute("spokes", TCInteger);
        const QarITypeDictionary_var types = QarGlobalFunctions::GetTypeDictionary();
        const QarIType_var integer = QarParmDictionary::IntegerType;
        QarIType_var general, racing;
        types->CreateType("Wheel", "", Type("Feature"), general,
                          {{integer, "Spokes", "", true, 0, 0, "TestWheelAttributes"},
                           {integer, "Other", "", true, 0, 0, "TestWheelAttributes"},
                           {integer, "Elsewhere", "", true, 0, 0, "MissingLibrary"}},
                          nullptr);
        types->CreateType("Racing wheel", "", general, racing, {}, nullptr);
        wheel = Make("wheel");
        instance = wheel;
    }
    ~Instance() override { QarDocumentServices::Remove(document); }

    QarISpecObject_var Make(const char* name) { return startUp->Instanciate(name, container); }
    HRESULT Write(const char* name, int value) { return instance->SetValue(name, Integer(value)); }
    int Read(const char* name) const
    {
        const QarIValue_var value = QarTake(instance->GetValue(name));
        // -1 stands for no value. It can't be mistaken for a number of spokes, since the accessor
        // refuses negative ones.
        return value ? value->AsInteger() : -1;
    }

    // The order of these members matters: the container comes from the document, and the body of
    // the constructor uses both the container and the prototype.
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    const QarISpecObject_var startUp = QarMake<QarSpecObject>(QarMetaClass::Declare("TestWheel", nullptr));
    QarISpecObject_var wheel;
    QarIInstance_var instance;
};

// Notes what it hears and does then what the test wants.
class TestListener : public virtual QarIInstanceListener
{
    QAR_CLASS(TestListener, QarBaseUnknown, QarIInstanceListener)
  public:
    explicit TestListener(const std::function<void()>& heard) : heard_(heard) {}

    HRESULT OnAttributeChanged(const QarIInstance_var&, const QarUnicodeString&, const QarIValue_var&) override
    {
        return Heard();
    }
    HRESULT OnModification(const QarIInstance_var&) override { return Heard(); }
    HRESULT OnDynamicAttributeAdded(const QarIInstance_var&, const QarUnicodeString&) override { return Heard(); }
    HRESULT OnDynamicAttributeRemoved(const QarIInstance_var&, const QarUnicodeString&) override { return Heard(); }
    HRESULT OnDynamicAttributeRenamed(const QarIInstance_var&, const QarUnicodeString&,
                                      const QarUnicodeString&) override
    {
        return Heard();
    }
    // This and the next three don't call Heard, so the counts in the tests cover only attributes
    // and modifications.
    HRESULT OnRemoved(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnTypeChanged(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnOwnerChanged(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnSpecificEvent(const QarIInstance_var&, const QarIZebSignature_var&,
                            const QarListValQarBaseUnknown_var&) override
    {
        return S_OK;
    }

  private:
    HRESULT Heard()
    {
        heard_();
        return E_FAIL; // nobody reads it
    }

    std::function<void()> heard_;
};
} // namespace

TEST_F(Instance, AttributesGoThroughTheAccessorOfTheType)
{
    EXPECT_EQ(Write("Spokes", 24), S_OK);
    EXPECT_EQ(Read("Spokes"), 24);
    EXPECT_EQ(QarISpecAttrAccess_var(wheel)->GetInteger(QarISpecAttrAccess_var(wheel)->GetKey("spokes")), 24);
    EXPECT_EQ(Write("Spokes", -1), E_INVALIDARG) << "the accessor's own answer";
    EXPECT_EQ(Read("Spokes"), 24);
    // "spokes" is the name in the feature, not that in the type, and the case of letters counts.
    for (const char* name : {"Other", "Elsewhere", "spokes", "Missing", ""}) EXPECT_EQ(Read(name), -1) << name;
    for (const char* name : {"Elsewhere", "Missing"}) EXPECT_TRUE(FAILED(Write(name, 1))) << name;

    const QarIInstance_var other = Make("other");
    other->SetValue("Spokes", Integer(3));
    EXPECT_EQ(Read("Spokes"), 24);
    EXPECT_EQ(TestWheelAccess::made, 1);
}

TEST_F(Instance, ObjectsHaveAttributesOfTheirOwn)
{
    int heard = 0;
    instance->AddInstanceListener(QarMake<TestListener>([&] { ++heard; }));
    const QarIDynamicAttributes_var attributes = wheel;
    const QarIType_var integer = QarParmDictionary::IntegerType;
    const QarIZebParm_var given = Integer(5);
    EXPECT_EQ(attributes->Add("Age", integer, given, 0), S_OK);
    // Changes the parameter that was passed in. The attribute must not follow, and no listener
    // hears of it.
    given->Valuate(6);
    EXPECT_EQ(Read("Age"), 5) << "a value of its own";
    EXPECT_EQ(Write("Age", 7), S_OK);
    EXPECT_EQ(Read("Age"), 7);
    // One call for Add and one for the write. The refused calls below add none, so Rename and
    // Remove bring the count to 4.
    EXPECT_EQ(heard, 2);
    EXPECT_FALSE(QarTake(QarIInstance_var(Make("other"))->GetValue("Age")));

    for (const char* name : {"Age", "Spokes", ""})
        EXPECT_TRUE(FAILED(attributes->Add(name, integer, given, 0))) << name << " is taken";
    EXPECT_TRUE(FAILED(attributes->Rename("Age", "Spokes")));
    EXPECT_EQ(attributes->Rename("Age", "Years"), S_OK);
    EXPECT_EQ(Read("Age"), -1);
    EXPECT_EQ(Read("Years"), 7);

    const QarIAttributesDescription_var descriptions = wheel;
    // The caller owns the description it gets, hence the unique_ptr.
    const std::unique_ptr<QarAttributeInfos> years(descriptions->FindByName("Years"));
    const std::unique_ptr<QarAttributeInfos> spokes(descriptions->FindByName("Spokes"));
    ASSERT_TRUE(years && spokes);
    EXPECT_TRUE(years->IsDynamic() && !spokes->IsDynamic());
    EXPECT_TRUE(years->Type() == integer);
    EXPECT_TRUE(std::unique_ptr<QarAttributeInfos>(descriptions->FindByNLSName("Years"))) << "it has no other name";
    EXPECT_FALSE(descriptions->FindByNLSName("Age"));
    QarListValQarAttributeInfos all;
    descriptions->List(all);
    // These lists count from 1, so the index Size() is the last entry and not one beyond it.
    EXPECT_EQ(all[all.Size()].Name(), "Years") << "after those of the type";

    EXPECT_EQ(attributes->Remove("Years"), S_OK);
    EXPECT_TRUE(FAILED(attributes->Remove("Spokes")));
    EXPECT_EQ(Read("Years"), -1);
    EXPECT_EQ(heard, 4);
}

// All but those of type Object, which documents don't hold.
TEST_F(Instance, AttributesOfItsOwnAreStored)
{
    const QarIDynamicAttributes_var attributes = wheel;
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    EXPECT_EQ(attributes->Add("Age", QarIType_var(QarParmDictionary::IntegerType), Integer(5), 0), S_OK);
    EXPECT_EQ(attributes->Add("Any", QarIType_var(QarZebContext::ObjectType), values->CreateObjectReference(wheel), 0),
              S_OK);
    EXPECT_EQ(QarTake(instance->GetValue("Any"))->AsObject(), wheel);

    QarListValQarISpecObject_var children;
    QarIParmPublisher_var(wheel)->GetDirectChildren(nullptr, children);
    // The stored attributes must not show up among the children of the publisher.
    EXPECT_EQ(children.Size(), 0);

    // Made from the wheel itself and not from the prototype, so it takes over "Age" with a value
    // of its own. The object reference isn't stored and so is missing in the copy.
    const QarIInstance_var copy = wheel->Instanciate("copy", container);
    EXPECT_EQ(copy->SetValue("Age", Integer(6)), S_OK);
    EXPECT_EQ(QarTake(copy->GetValue("Age"))->AsInteger(), 6);
    EXPECT_EQ(Read("Age"), 5);
    EXPECT_FALSE(QarTake(copy->GetValue("Any")));
}

TEST(ParameterInstance, HasItsValueAsAttribute)
{
    EXPECT_FALSE(QarZebParameterInstance::createParameterInstance(NULL_var));
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    QarDocument* document = QarDocumentServices::New("QarPart");
    // The container of a document is a factory too, so the same checks run on a parameter without
    // a document and on one inside it.
    for (const QarIZebParmFactory_var& factory : {values, QarIZebParmFactory_var(document->Containers().front())}) {
        QarIZebParm_var length = factory->CreateLength("width", 0.5);
        const QarIInstance_var instance = QarTake(QarZebParameterInstance::createParameterInstance(length));
        // Gives up the test's own handle. From here on the instance alone has to keep the
        // parameter alive.
        length = NULL_var;
        ASSERT_TRUE(instance);
        EXPECT_TRUE(QarTake(instance->Type()) == QarParmDictionary::LengthType);
        EXPECT_EQ(instance->SetValue("Value", values->CreateLength("", 2)), S_OK);
        EXPECT_EQ(QarTake(instance->GetValue("Value"))->AsReal(), 2);
        EXPECT_FALSE(QarTake(instance->GetValue("value")));
        EXPECT_TRUE(FAILED(instance->SetValue("Value", NULL_var)));
        EXPECT_TRUE(QarTake(instance->IsSupporting(QarIType_var(QarParmDictionary::RealType))));
    }
    QarDocumentServices::Remove(document);
}

TEST_F(Instance, IsOfItsTypeAndThoseAbove)
{
    // The answer is the instance itself for its own type and those above it, and nothing for a
    // type beside it or for the null that Type gives for an unknown name.
    for (const char* name : {"Racing wheel", "Wheel", "Feature", "Object"})
        EXPECT_TRUE(QarTake(instance->IsSupporting(Type(name))) == instance) << name;
    for (const char* name : {"List", "missing"}) EXPECT_FALSE(QarTake(instance->IsSupporting(Type(name)))) << name;

    // Starts with an entry to show that types are added to the list. Only the instance's own type
    // is, not those above it.
    QarListValQarIType_var types{Type("List")};
    instance->ListSupportedTypes(types);
    EXPECT_TRUE(types == (QarListValQarIType_var{Type("List"), Type("Racing wheel")}));

    const std::unique_ptr<QarAttributeInfos> attribute(QarIAttributesDescription_var(wheel)->FindByName("Spokes"));
    EXPECT_TRUE(attribute);
}

TEST_F(Instance, ListenersMayLeaveAndDieInTheirCall)
{
    std::string heard;
    QarIInstanceListener_var a, b, c, late;
    // Takes itself and the next listener out, adds another and drops the last handles of the test,
    // all while its own call still runs. So the instance has to keep the listener alive until the
    // call returns, must skip b although it was there when the round began, and must leave the new
    // one for the next round. The first write gives "ac", with c heard once though added twice,
    // and the second adds "cl".
    a = QarMake<TestListener>([&] {
        heard += 'a';
        instance->RemoveInstanceListener(a);
        instance->RemoveInstanceListener(b);
        instance->AddInstanceListener(late);
        a = b = NULL_var;
    });
    b = QarMake<TestListener>([&] { heard += 'b'; });
    c = QarMake<TestListener>([&] { heard += 'c'; });
    late = QarMake<TestListener>([&] { heard += 'l'; });
    for (const QarIInstanceListener_var& listener : {a, b, c, c}) instance->AddInstanceListener(listener);
    Write("Spokes", 1);
    EXPECT_EQ(heard, "ac");
    Write("Spokes", 2);
    EXPECT_EQ(heard, "accl");
}

TEST_F(Instance, ListenersGoWithTheObject)
{
    int heard = 0;
    // The first listener removes the very object whose round is going on. The round must stop
    // there without touching the object, so the second one hears nothing.
    const QarIInstanceListener_var deleting = QarMake<TestListener>([&] { wheel->Remove(wheel); });
    const QarIInstanceListener_var next = QarMake<TestListener>([&] { ++heard; });
    instance->AddInstanceListener(deleting);
    instance->AddInstanceListener(next);
    instance->AdviseModification();
    EXPECT_TRUE(wheel->IsNull());
    EXPECT_EQ(heard, 0);
}

TEST_F(Instance, PublisherOwnsItsChildren)
{
    int modified = 0;
    instance->AddInstanceListener(QarMake<TestListener>([&] { ++modified; }));
    const QarIParmPublisher_var publisher = wheel;
    const QarISpecObject_var child = Make("child"), other = Make("other");
    publisher->Append(child);
    publisher->Append(NULL_var);
    publisher->Append(other);
    // One for each real child; appending null is ignored.
    EXPECT_EQ(modified, 2);
    EXPECT_TRUE(QarTake(QarIInstance_var(child)->GetOwner()) == wheel);
    EXPECT_FALSE(QarTake(instance->GetOwner()));

    // The child leaves its former owner without being deleted, and the listener of the wheel hears
    // nothing of it.
    QarIParmPublisher_var(other)->Append(child);
    EXPECT_FALSE(child->IsNull()) << "a move";
    QarListValQarISpecObject_var children;
    publisher->GetDirectChildren("QarIInstance", children);
    EXPECT_TRUE(children == QarListValQarISpecObject_var{other});
    // Results are added to the list and don't replace it. No child is a parameter, so the one
    // entry found before remains; the next call, which takes every kind and level, adds two more
    // after it.
    publisher->GetDirectChildren("QarIZebParm", children);
    EXPECT_EQ(children.Size(), 1);
    publisher->GetAllChildren(nullptr, children);
    EXPECT_TRUE(children == (QarListValQarISpecObject_var{other, other, child}));

    publisher->RemoveChild(child); // is elsewhere
    EXPECT_FALSE(child->IsNull());
    // Deletes the child with all below it, so the one that was moved there goes too. This is the
    // third modification heard.
    publisher->RemoveChild(other);
    EXPECT_TRUE(other->IsNull() && child->IsNull());
    EXPECT_EQ(modified, 3);
}

TEST_F(Instance, VisitorsSeeOneLevelAfterTheOther)
{
    struct Visitor : QarVisitorAdapter {
        std::string seen, closed, last;

        HRESULT Visit(QarBaseUnknown* object) override
        {
            const std::string name = QarISpecObject_var(object)->GetName().CastToCharPtr();
            seen += name + " ";
            // A failure ends only the level being visited, while one from the method below keeps
            // the visitor out of that publisher.
            return name == last ? E_FAIL : S_OK;
        }
        HRESULT VisitPublisherForRecursion(const QarIParmPublisher_var& publisher) override
        {
            return QarISpecObject_var(publisher)->GetName() == closed.c_str() ? E_FAIL : S_OK;
        }
    };
    const QarISpecObject_var a = Make("a"), b = Make("b");
    QarIParmPublisher_var(a)->Append(Make("a1"));
    QarIParmPublisher_var(a)->Append(Make("a2"));
    QarIParmPublisher_var(b)->Append(Make("b1"));
    const QarIParmPublisher_var publisher = wheel;
    publisher->Append(a);
    publisher->Append(b);

    // An empty name matches no object and so stops nothing. With a as last the first level ends at
    // once, and neither b nor anything below is seen. With a1 as last a2 is left out, but b1 still
    // comes, as it is on another branch.
    const struct {
        const char *closed, *last;
        int recursive;
        const char* seen;
    } cases[] = {
        {"", "", 1, "a b a1 a2 b1 "}, {"", "", 0, "a b "},         {"a", "", 1, "a b b1 "},
        {"", "a", 1, "a "},           {"", "a1", 1, "a b a1 b1 "}, // ends the level below a only
    };
    for (const auto& [closed, last, recursive, seen] : cases) {
        Visitor visitor;
        visitor.closed = closed;
        visitor.last = last;
        publisher->VisitChildren(&visitor, recursive);
        EXPECT_EQ(visitor.seen, seen);
    }

    QarListValQarBaseUnknown_var found;
    QarStdVisitor standard(IID_QarIInstance, found);
    publisher->VisitChildren(&standard, 1);
    // Both levels count, a, b, a1, a2 and b1, but not the wheel where the visit begins.
    EXPECT_EQ(found.Size(), 5);
}

TEST_F(Instance, CommentAndLinksStayWithTheFeature)
{
    const QarIAllowUserInfo_var info = wheel;
    EXPECT_EQ(info->GetComment(), "");
    EXPECT_FALSE(info->GetURLs());
    // The attribute for the comment is made by the first write. A read that made it would change
    // the document.
    EXPECT_EQ(QarISpecAttrAccess_var(wheel)->GetKey("_Comment"), NULL_var) << "reading adds nothing";
    info->SetComment("spare");
    EXPECT_EQ(info->GetComment(), "spare");

    // With 0 as last argument a link takes the place of the one before, so B replaces A. With 1 it
    // is added, so C stands beside B.
    info->SetURL("file:a", "A", 0);
    info->SetURL("file:b", "B", 0);
    info->SetURL("file:c", "C", 1);
    EXPECT_EQ(info->GetNameOfURL("file:c"), "C");
    EXPECT_EQ(info->GetURL("B"), "file:b");
    EXPECT_EQ(info->GetURL("A"), "");
    info->RemoveURLByName("C");
    // Removing a link that isn't there does nothing, and B remains.
    info->RemoveURL("file:missing");
    const std::unique_ptr<QarListValQarUnicodeString> urls(info->GetURLs()), names(info->GetNameOfURLs());
    ASSERT_TRUE(urls && names);
    EXPECT_TRUE(*urls == QarListValQarUnicodeString{"file:b"});
    EXPECT_TRUE(*names == QarListValQarUnicodeString{"B"});
}
