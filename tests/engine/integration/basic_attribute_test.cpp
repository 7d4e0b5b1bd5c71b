#include "KnownDocument.h"
#include "QarDuvErrorManager.h"
#include "QarIAllowUserInfo.h"
#include "QarIDynamicAttributes.h"
#include "QarIGraphicProperties.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIVisProperties.h"
#include "QarIZebParameterSet.h"
#include "QarIZebRelationFactory.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebMethodDictionary.h"
#include "TestBox.h"

#include <gtest/gtest.h>

#include <map>
#include <set>

namespace
{
QarIZebParmFactory& Values() { return *QarZebUsrFactory::Current(); }

// Has looks, and notes what it is told about them.
class TestWheel : public TestBox, public virtual QarIVisProperties, public virtual QarIModelEvents
{
    QAR_CLASS(TestWheel, TestBox, QarIVisProperties, QarIModelEvents)
  public:
    int IsDefined(int geometryKind) override { return geometry.contains(geometryKind); }
    HRESULT ReadProperties(QarVisPropertiesValues& values, int propertyKind, int geometryKind) override
    {
        values = looks[{propertyKind, geometryKind}];
        return S_OK;
    }
    HRESULT WriteProperties(const QarVisPropertiesValues& values, int propertyKind, int geometryKind) override
    {
        looks[{propertyKind, geometryKind}] = values;
        return S_OK;
    }
    void Dispatch(const QarNotification& notification) override
    {
        const auto* change = QarCast<QarModifyVisProperties>(&notification);
        ASSERT_TRUE(change && change->GetObject() == this && change->GetPath()->GetTopElement() == this);
        told += std::to_string(change->GetPropertyKind()) + "/" + std::to_string(change->GetGeometryKind()) + " ";
    }
    void AdviseAttributeChanged(const QarUnicodeString& name, const QarIValue_var&) override
    {
        told += std::string(name.CastToCharPtr()) + " ";
    }

    std::set<int> geometry = {3, 5};
    std::map<std::pair<int, int>, QarVisPropertiesValues> looks; // by property and geometry kind
    std::string told;
};

std::string Read(const QarIInstance_var& object, const char* attribute)
{
    const QarIValue_var value = QarTake(object->GetValue(attribute));
    return value ? value->Show().CastToCharPtr() : "none";
}

HRESULT Write(const QarIInstance_var& object, const char* attribute, const QarIZebParm_var& value)
{
    return object->SetValue(attribute, QarIValue_var(value));
}

QarIZebParm_var Text(const char* text) { return Values().CreateString("", text); }
QarIZebParm_var Flag(QarZeb::Boolean flag) { return Values().CreateBoolean("", flag); }

QarIList_var ListIn(const QarIInstance_var& object, const char* attribute)
{
    const QarIValue_var list = QarTake(object->GetValue(attribute));
    return list ? list->AsObject() : NULL_var;
}

// "name=address name=address "
std::string Links(const QarIInstance_var& object)
{
    const QarIList_var links = ListIn(object, "NamedURLs");
    std::string texts;
    for (int i = 1; i <= links->GetSize(); ++i) {
        const QarIInstance_var link = QarTake(links->GetItem(i));
        texts += Read(link, "URLName") + "=" + Read(link, "URLLocation") + " ";
    }
    return texts;
}

// A document with a set that has a parameter, a comment and two links to one address.
class AttributesOfAFeature : public testing::Test
{
  protected:
    AttributesOfAFeature()
    {
        QarZebMethodDictionary::GetMethodDictionary()->InitMethods(); // declares the type of links
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        const QarIParmPublisher_var publisher = factory->CreateParameterSet("Sizes");
        set = publisher;
        document.Get().GetLiteralsRoot()->Append(top);
        QarIParmPublisher_var(top)->Append(set);
        publisher->Append(QarIZebParmFactory_var(factory)->CreateLength("Width", 0.01));
        const QarIAllowUserInfo_var info = set;
        info->SetComment("M6");
        info->SetURL("file:a", "A", 0);
        info->SetURL("file:a", "B", 0);
        document.Get().CloseUndoStep();
    }

    KnownDocument document;
    const QarISpecObject_var top = // whose name is fixed
        QarIZebRelationFactory_var(document.Get().Containers().front())->CreateParameterSet("");
    QarIInstance_var set;
};
} // namespace

TEST(BasicAttribute, LooksAreWrittenAndTold)
{
    const struct {
        const char* attribute;
        QarIZebParm_var value;
        const char *read, *told;
    } cases[] = {
        {"Color", Text("255,0,10"), "255,0,10", "0/3 Color "},
        {"Layer", Values().CreateInteger("", 7), "7", "6/0 Layer "},
        {"Show", Flag(QarZeb::False), "false", "7/0 Show "},
        {"Show", Flag(QarZeb::True), "true", "7/0 Show "},
        {"Pick", Flag(QarZeb::False), "false", "8/0 Pick "},
        {"Pick", Flag(QarZeb::True), "true", "8/0 Pick "},
    };
    const QarVar<TestWheel> wheel = QarMake<TestWheel>();
    for (const auto& [attribute, value, read, told] : cases) {
        SCOPED_TRACE(attribute);
        EXPECT_EQ(Write(wheel, attribute, value), S_OK);
        EXPECT_EQ(Read(wheel, attribute), read);
        EXPECT_EQ(std::exchange(wheel->told, ""), told);
    }
    QarVisPropertiesValues& show = wheel->looks[{7, 0}];
    show.SetShow(2);
    EXPECT_EQ(Read(wheel, "Show"), "true");
    Write(wheel, "Show", Flag(QarZeb::False));
    EXPECT_EQ(show.GetShow(), 1);
}

TEST(BasicAttribute, ColorIsThatOfTheFirstGeometry)
{
    const QarVar<TestWheel> wheel = QarMake<TestWheel>();
    wheel->geometry.clear();
    EXPECT_EQ(Read(wheel, "Color"), "none");
    EXPECT_EQ(Write(wheel, "Color", Text("1,2,3")), S_OK);
    EXPECT_EQ(Read(wheel, "Color"), "none");
    wheel->geometry = {4, 5};
    EXPECT_EQ(Read(wheel, "Color"), "1,2,3");
}

TEST(BasicAttribute, ThatCannotBeWrittenStays)
{
    const QarVar<TestWheel> wheel = QarMake<TestWheel>();
    const QarVar<TestBox> bare = QarMake<TestBox>();
    Write(wheel, "Color", Text("1,2,3"));
    wheel->told = "";
    const QarIZebParm_var minus = Values().CreateInteger("", -1), yes = Flag(QarZeb::True), text = Text("red"),
                          list = Values().CreateList("");
    const struct {
        QarIInstance_var object;
        const char* attribute;
        QarIZebParm_var value;
    } cases[] = {
        {wheel, "Color", text},     {wheel, "Color", Text("1,2,256")},
        {wheel, "Layer", minus},    {wheel, "Layer", text},
        {wheel, "Owner", text},     {wheel, "Id", text},
        {wheel, "Children", list},  {wheel, "Name", text},
        {wheel, "NamedURLs", text}, {bare, "Color", Text("1,2,3")},
        {bare, "Show", yes},        {bare, "Layer", minus},
    };
    for (const auto& [object, attribute, value] : cases) {
        const std::string before = Read(object, attribute);
        EXPECT_LT(Write(object, attribute, value), 0) << attribute;
        EXPECT_EQ(Read(object, attribute), before) << attribute;
    }
    EXPECT_EQ(wheel->told, "");

    // The language reports it, too.
    const QarErrorScope scope(QarErrorScope::Forget);
    QarZeb::Boolean unchanged;
    QarZebExprServices::SetAttributeValue(wheel, "Layer", minus, QarZeb::False, nullptr, unchanged, NULL_var);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError").size(), 1);
}

TEST_F(AttributesOfAFeature, TellNameAndPlace)
{
    const QarIInstance_var root = document.Get().Root();
    EXPECT_EQ(Read(top, "Name"), "Parameters");
    EXPECT_EQ(Read(set, "Name"), "Sizes");
    EXPECT_EQ(Read(set, "Id"), QarISpecObject_var(set)->GetName().CastToCharPtr());
    EXPECT_TRUE(QarIValue_var(QarTake(set->GetValue("Owner")))->AsObject() == top);
    EXPECT_FALSE(QarTake(root->GetValue("Owner")));
    const QarIList_var children = ListIn(set, "Children");
    ASSERT_EQ(children->GetSize(), 1);
    EXPECT_EQ(QarIZebParm_var(QarTake(children->GetItem(1)))->Name(), "Width");
}

TEST_F(AttributesOfAFeature, ComeBackWithOneUndoAndFromTheFile)
{
    const auto told = [&] { return Read(set, "Name") + ": " + Read(set, "UserInfoComment") + ", " + Links(set); };
    const std::string before = told();
    EXPECT_EQ(before, "Sizes: M6, A=file:a B=file:a ");
    const QarIList_var links = ListIn(set, "NamedURLs");
    EXPECT_EQ(Write(QarTake(links->GetItem(2)), "URLName", Text("C")), S_OK);
    EXPECT_EQ(Write(QarTake(links->GetItem(1)), "URLLocation", Text("file:c")), S_OK);
    EXPECT_EQ(told(), before) << "links are the object's once it is given the list";

    EXPECT_EQ(Write(set, "NamedURLs", links), S_OK);
    EXPECT_EQ(Write(set, "UserInfoComment", Text("M8")), S_OK);
    EXPECT_EQ(Write(set, "Name", Text("Screws")), S_OK);
    const std::string after = told();
    EXPECT_EQ(after, "Screws: M8, A=file:c C=file:a ");
    document.Get().CloseUndoStep();
    document.Get().Undo();
    EXPECT_EQ(told(), before);

    document.Get().Redo();
    document.SaveAndReopen();
    QarListValQarISpecObject_var sets;
    document.Get().GetLiteralsRoot()->GetAllChildren(QarIZebParameterSet::ClassName(), sets);
    set = sets[2];
    EXPECT_EQ(told(), after);
}

TEST_F(AttributesOfAFeature, AListThatCannotBeReadLeavesTheLinks)
{
    const std::string before = Links(set);
    const QarIList_var links = ListIn(set, "NamedURLs"), empty = Values().CreateList("");
    for (const QarIZebParm_var& wrong : {Text("C"), QarIZebParm_var(Values().CreateObjectReference(set))}) {
        links->SetItem(3, wrong);
        EXPECT_EQ(Write(set, "NamedURLs", links), E_FAIL);
        EXPECT_EQ(Links(set), before);
    }
    EXPECT_EQ(Write(set, "NamedURLs", empty), S_OK);
    EXPECT_EQ(Links(set), "");
}

// Documents hold those of the first type only.
TEST(AttributesOfOneObject, AreFollowedWhenTheyComeAndGo)
{
    KnownDocument document;
    const QarIZebParm_var width = document.AddLength("Width", 1), found = document.AddReal("Found", 0);
    const QarIZebRelation_var check = document.AddCheck("Width > 0mm");
    document.AddRule("Found = Check.1.ListAttributeNames(\"\", true).Size()"
                     "\nif Check.1.HasAttribute(\"Years\") { Found = -1 }",
                     {check});
    const QarIDynamicAttributes_var attributes = check;
    const auto expectFound = [&](int expected) {
        document.Get().CloseUndoStep();
        EXPECT_EQ(found->Value()->AsReal(), expected);
    };
    for (const QarIType_var& type :
         {QarIType_var(QarParmDictionary::IntegerType), QarIType_var(QarZebContext::ObjectType)}) {
        EXPECT_EQ(attributes->Add("Age", type, NULL_var, 0), S_OK);
        expectFound(1);
        EXPECT_EQ(attributes->Rename("Age", "Years"), S_OK);
        expectFound(-1);
        EXPECT_EQ(attributes->Remove("Years"), S_OK);
        expectFound(0);
    }
}
