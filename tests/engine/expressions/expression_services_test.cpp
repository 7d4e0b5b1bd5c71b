#include "ExpressionTree.h"
#include "QarDuvErrorManager.h"
#include "QarGlobalFunctions.h"
#include "QarIJuxPattern.h"
#include "QarIProxyObject.h"
#include "QarIRedrawEvent.h"
#include "QarITypeDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebMethodDictionary.h"
#include "QarZebParmSpec.h"
#include "QarZebStream.h"
#include "QarZebTypeDictionary.h"
#include "TestBox.h"
#include "TestDocument.h"
#include "TestRelation.h"
#include "TestVariable.h"

#include <gtest/gtest.h>

using namespace Tree;
using Services = QarZebExprServices;

namespace
{
const QarIZebType_var &real = QarParmDictionary::RealType, &text = QarParmDictionary::StringType,
                      &feature = QarParmDictionary::FeatureType, &length = QarParmDictionary::LengthType;

QarIZebParm_var Unset(const QarIZebType_var& type) { return Nodes().CreateParm(type, "", 0); }
QarIZebParm_var Reference(const QarBaseUnknown_var& object) { return Values().CreateObjectReference(object); }

QarIType_var Wheel()
{
    QarIType_var type; // the one of the first call
    QarGlobalFunctions::GetTypeDictionary()->CreateType("Wheel", "Wheel", feature, type, {}, nullptr);
    return type;
}

// A reference into a document that isn't loaded.
class Proxy : public QarZebParmSpec, public virtual QarIProxyObject
{
    QAR_CLASS(Proxy, QarZebParmSpec, QarIProxyObject)
  public:
    Proxy() : QarZebParmSpec(feature, "", QarZeb::False, QarZeb::False) { ValuateObject(QarMake<TestBox>(Wheel())); }

    int GetStatus() override { return 1; }
    HRESULT GetTarget(const IID&, void**) override { return E_FAIL; }
    HRESULT ListPointingObjects(QarListValQarBaseUnknown_var&) override { return E_FAIL; }
    int AddReference(const QarUnicodeString&) override { return 0; }
    int RemoveReference(const QarUnicodeString&) override { return 0; }
};
} // namespace

TEST(ExpressionServices, TypeMayHaveTwoNames)
{
    EXPECT_TRUE(Services::AreCompatibleTypes("juxAction", "OrvelAction"));
    EXPECT_TRUE(Services::AreCompatibleTypes("OrvelAction", "juxAction"));
    EXPECT_FALSE(Services::AreCompatibleTypes("DTSheet", "DTSheet"));
    EXPECT_FALSE(Services::AreCompatibleTypes("DTSheet", "ZebLaw"));
}

TEST(ExpressionServices, ParameterIsWhatItsObjectIs)
{
    const QarIZebParm_var reference = Reference(QarMake<TestBox>()), toNumber = Reference(Values().CreateReal("", 1));
    const QarIZebType_var wheel = Wheel();
    const struct {
        QarIZebParm_var parameter;
        QarIZebType_var type;
        bool isSo;
    } cases[] = {
        {Values().CreateInteger("", 1), real, true},
        {Values().CreateLength("", 1), real, true},
        {Values().CreateReal("", 1), length, false},
        {Values().CreateString("", ""), text, true},
        {reference, feature, true},
        {reference, QarParmDictionary::ListType, false},
        {reference, wheel, false},
        {Reference(QarMake<TestBox>(wheel)), wheel, true},
        {QarMake<Proxy>(), wheel, false},
        {toNumber, real, true},
        {toNumber, feature, true},
        {Unset(feature), feature, true},
        {Unset(length), length, true},
        {Values().CreateReal("", 1), NULL_var, false},
        {NULL_var, real, false},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(Services::IsaKindOf(row.parameter, row.type), row.isSo);
        EXPECT_EQ(Services::IsaKindOfObject(row.parameter, row.type), row.isSo);
    }
    EXPECT_TRUE(Services::IsaKindOfObject(QarMake<TestBox>(), feature));

    const QarIZebFvar_var variable = Local("w", wheel);
    const QarErrorScope scope(QarErrorScope::Forget);
    variable->Assign(Reference(QarMake<TestBox>(wheel))); // declared as any feature
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"), 0);
    variable->Assign(reference);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"), 1);

    EXPECT_TRUE(Services::IsVolatile(reference));
    EXPECT_TRUE(Services::IsVolatile(NULL_var));
}

TEST(Assignment, TurnsValuesIntoTheTargetsType)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    const QarIZebParm_var pointer = Nodes().CreateValuePointer(Values().CreateLength("", 0.02), "");
    const QarIZebParm_var item = Unset(QarZebContext::UndefinedType); // as a list gives it
    item->Valuate(Values().CreateLength("", 0.03)->Value());
    const struct {
        QarIZebType_var target;
        QarIZebParm_var source;
        const char* assigned;
        const char* set;
    } cases[] = {
        {real, Values().CreateInteger("", 3), "3", "3"},
        {length, Values().CreateReal("", 0.05), "50mm", "50mm"}, // 2 * Width is typed as a number
        {QarParmDictionary::IntegerType, Values().CreateReal("", 2.5), "2", "<unset>"},
        {text, Values().CreateReal("", 2.5), "2.5", "<unset>"},
        {real, Unset(real), "<unset>", "<unset>"},
        {real, NULL_var, "<unset>", "<unset>"},
        {length, pointer, nullptr, "20mm"},
        {length, item, "30mm", "30mm"},
        {text, item, "30mm", "<unset>"},
    };
    for (const auto& row : cases) {
        const QarIZebParm_var target = Unset(row.target);
        if (row.assigned) {
            EXPECT_EQ(Services::Valuation(target, row.source, nullptr), S_OK);
            EXPECT_EQ(target->Content(), row.assigned);
        }
        EXPECT_EQ(Services::ValuationSet(target, row.source, nullptr), S_OK);
        EXPECT_EQ(target->Content(), row.set);
    }
    EXPECT_EQ(Services::Valuation(NULL_var, pointer, nullptr), E_FAIL);
}

TEST(Assignment, MakesPointers)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    const QarIZebParm_var pointer = Nodes().CreatePointer(NULL_var, ""), number = Values().CreateReal("", 4),
                          back = Unset(real);
    Services::ValuationSet(pointer, number, nullptr);
    EXPECT_EQ(pointer->Value()->AsObject(), number);
    number->Valuate(5.0);
    Services::ValuationSet(back, pointer, nullptr);
    EXPECT_EQ(back->Show(), "5");
}

TEST(Assignment, SetNarrowsReferences)
{
    const QarIZebParm_var wheel = Reference(QarMake<TestBox>(Wheel())),
                          variable = QarMake<TestVariable>("axle", Wheel());
    for (const QarIZebParm_var& target : {Unset(Wheel()), variable}) {
        Services::ValuationSet(target, wheel, nullptr);
        EXPECT_EQ(target->Value()->AsObject(), wheel->Value()->AsObject());
        Services::ValuationSet(target, Reference(QarMake<TestBox>()), nullptr);
        EXPECT_FALSE(target->IsSet());
    }
}

TEST(Assignment, ListToItselfKeepsItsItems)
{
    const QarIZebParm_var list = Values().CreateList("");
    QarIList_var items = list;
    Services::FillQarIListWith(items, QarListValQarUnicodeString{"a"});
    Services::Valuation(list, list, nullptr);
    Services::ValuationSet(list, list, nullptr);
    EXPECT_EQ(items->GetSize(), 1);
}

TEST(Assignment, TraceTellsOfUnsetValues)
{
    const QarIZebParm_var target = Unset(length);
    QarUnicodeString trace;
    QarZebOStream::Capture(&trace);
    QarZebExprFactory::ExprFactory->EvaluationTrace(1);
    Services::Valuation(target, Unset(length), nullptr);
    Services::ValuationSet(target, Values().CreateString("", "wide"), nullptr);
    QarZebExprFactory::ExprFactory->EvaluationTrace(0);
    QarZebOStream::Capture(nullptr);
    EXPECT_EQ(trace, "=> Warning: Affectation with an Unset value\n"
                     "=> Warning: Affectation with an Unset value (Cast failed)\n");
}

// A target that took a stand-in passes one value on to what it holds.
TEST(Assignment, PassesThroughAStandIn)
{
    const QarIZebParm_var held = Values().CreateReal("", 1), source = Values().CreateObjectReference(held),
                          target = Unset(feature);
    QarCast<QarZebParmSpec>(source)->_flags = 1;
    Services::Valuation(target, source, nullptr);
    EXPECT_EQ(target->Value()->AsObject(), held);
    Services::Valuation(target, Values().CreateReal("", 7), nullptr);
    EXPECT_EQ(held->Show(), "7");
    EXPECT_EQ(target->Value()->AsObject(), held);
    EXPECT_EQ(QarCast<QarZebParmSpec>(target)->_flags, 0);
}

namespace
{
class Pattern : public TestRelation, public virtual QarIJuxPattern
{
    QAR_CLASS(Pattern, TestRelation, QarIJuxPattern)
  public:
    Pattern() : TestRelation("Pattern.1") {}
    HRESULT OfferParameter(const QarIZebParm_var& parameter) override
    {
        offered = parameter;
        return answer;
    }
    HRESULT GetMode(int&) override { return E_NOTIMPL; }

    QarIZebParm_var offered;
    HRESULT answer = S_OK;
};
} // namespace

TEST(Assignment, PatternMayTakeItOver)
{
    const QarVar<Pattern> pattern = QarMake<Pattern>();
    const TestRelationContext context(pattern);
    const QarIZebParm_var held = Values().CreateReal("", 1), target = Reference(held);
    QarCast<QarZebParmSpec>(target)->_flags = 2;
    Services::Valuation(target, Values().CreateReal("", 7), &context);
    EXPECT_EQ(pattern->offered, held);
    EXPECT_EQ(held->Show(), "1");
    pattern->answer = E_FAIL;
    Services::Valuation(target, Values().CreateReal("", 7), &context);
    EXPECT_EQ(held->Show(), "7");
}

namespace
{
class SetAttribute : public testing::Test
{
  protected:
    SetAttribute() { box->AddAttribute("Width", Values().CreateLength("", 0.05)); }

    QarIZebParm_var Set(const char* name, const QarIZebParm_var& value, bool create)
    {
        return Services::SetAttributeValue(box, name, value, QarZeb::Boolean(create), nullptr, unchanged, NULL_var);
    }
    QarUnicodeString Error() const
    {
        const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
        return errors.size() == 1 ? errors[0]->ToString() : "";
    }

    const QarVar<TestBox> box = QarMake<TestBox>();
    QarZeb::Boolean unchanged;
    const QarErrorScope scope{QarErrorScope::Forget};
};
} // namespace

TEST_F(SetAttribute, WritesWhatChanges)
{
    EXPECT_EQ(Set("Width", Values().CreateLength("", 0.05), false)->Show(), "50mm");
    EXPECT_TRUE(unchanged);
    EXPECT_EQ(Set("Width", Values().CreateLength("", 0.06), false)->Show(), "60mm");
    EXPECT_FALSE(unchanged);
    EXPECT_EQ(Set("Count", Values().CreateInteger("", 3), true)->Show(), "3");
    EXPECT_EQ(box->Attribute("Count")->Show(), "3");
    EXPECT_EQ(Error(), "");
    EXPECT_FALSE(Set("Width", NULL_var, false));
}

TEST_F(SetAttribute, MissesTheAttribute)
{
    EXPECT_FALSE(Set("Count", Values().CreateInteger("", 3), false));
    EXPECT_GE(Error().SearchSubString("has no attribute \"Count\""), 0);
}

TEST_F(SetAttribute, RefusesAnotherKindOfValue)
{
    Set("Width", Values().CreateString("", "wide"), false);
    EXPECT_GE(Error().SearchSubString("has the type Length and can't take this String value"), 0);
}

TEST_F(SetAttribute, LeavesConstantsAlone)
{
    box->Attribute("Width")->SetConst(QarZeb::True);
    Set("Width", Values().CreateLength("", 0.06), false);
    EXPECT_GE(Error().SearchSubString("can't be changed"), 0);
    EXPECT_EQ(box->Attribute("Width")->Show(), "50mm");
}

namespace
{
// Has parameters, but no attributes of its own.
class Folder : public QarZebBasicAdapter, public virtual QarIRedrawEvent
{
    QAR_CLASS(Folder, QarZebBasicAdapter, QarIParmPublisher, QarIRedrawEvent)
  public:
    void Redraw() override { ++redrawn; }
    void RedrawChildren() override {}
    void RedrawRemoval() override {}

    static inline int redrawn = 0;
};
QAR_EXTENSION(Folder, "TestFolderFeature");
} // namespace

TEST_F(SetAttribute, MakesAParameterWhereNoAttributeCanBe)
{
    const QarBaseUnknown_var folder = MakeStored("TestFolderFeature", nullptr, "Folder");
    const auto set = [&](double value) {
        return Services::SetAttributeValue(folder, "Width", Values().CreateLength("", value), QarZeb::True, nullptr,
                                           unchanged, NULL_var);
    };
    const QarIZebParm_var width = set(0.05);
    ASSERT_TRUE(width);
    EXPECT_EQ(width->Show(), "50mm");
    EXPECT_EQ(width->UserAccess(), QarIZebParm::ParmUser);
    EXPECT_EQ(Folder::redrawn, 1);
    EXPECT_EQ(set(0.06), width);
    EXPECT_EQ(width->Show(), "60mm");
}

TEST(Events, AreDeclaredWithTheirArguments)
{
    const QarITypeDictionary_var types = QarGlobalFunctions::GetTypeDictionary();
    QarIType_var type;
    ASSERT_EQ(types->LookupType("DesignTableType", type), S_OK); // its library declares events, too
    QarListValQarBaseUnknown_var events;
    types->ListSignatures("QarPackageEvents", events);
    const int known = events.Size();
    const QarZebTypeDictionary::LibraryRun run;
    EXPECT_EQ(Services::CreateEventW("Drop", {"source", "count"}, {"Feature"}), E_INVALIDARG);
    EXPECT_EQ(Services::CreateEventW("Drop", {"source"}, {"NoType"}), E_INVALIDARG);
    EXPECT_EQ(Services::CreateEventW("", {}, {}), E_INVALIDARG);
    EXPECT_EQ(Services::CreateEventW("Drop", {"source"}, {"Feature"}), S_OK);
    EXPECT_EQ(Services::CreateEventWithReturnValue("Ask", {}, {}), S_OK);
    types->ListSignatures("QarPackageEvents", events);
    ASSERT_EQ(events.Size(), known + 2);
    EXPECT_EQ(QarIZebSignature_var(events[known + 1])->Show(), "Drop (source: Feature): VoidType");
    EXPECT_EQ(QarIZebSignature_var(events[known + 2])->Show(), "Ask (ReturnValue: Integer): VoidType");
}
