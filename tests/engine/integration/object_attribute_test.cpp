/*
 * Checks the methods with which texts read, write and list the attributes of an object, such as
 * GetAttributeReal and SetAttributeObject. The fixture ObjectAttribute holds a box with five
 * attributes, one of which refers to a second box, the lid. Run builds a call of one method on an
 * object and evaluates it, and the tests then look at its result or at the attributes of the box.
 * ErrorOf wraps such a step and returns the first evaluation error as text, so that a test can
 * check the reason for a failure.
 */
#include "BuiltinCall.h"
#include "QarDuvErrorManager.h"
#include "QarIList.h"
#include "QarZebExprServices.h"
#include "QarosProduct.h"
#include "TestBox.h"
#include "TestDriver.h"

using namespace Tree;

namespace
{
QarIZebParm_var Text(const char* text) { return Values().CreateString("", text); }
QarIZebParm_var Real(double value) { return Values().CreateReal("", value); }

// Stands for another object, which has the attributes.
class TestProduct : public TestBox, public virtual QarosProduct
{
    QAR_CLASS(TestProduct, TestBox, QarosProduct)
  public:
    explicit TestProduct(const QarosProduct_var& reference) : reference_(reference) {}
    HRESULT get_Name(BSTR&) override { return E_FAIL; }
    HRESULT get_Parent(QarBaseDispatch*&) override { return E_FAIL; }
    // The one answer that this product gives: the methods for attributes follow it to the product
    // that has them. The reference is null for a product that refers to no other.
    HRESULT get_ReferenceProduct(QarosProduct*& product) override
    {
        product = QarGive(reference_);
        return S_OK;
    }

  private:
    QarosProduct_var reference_;
};

class ObjectAttribute : public testing::Test
{
  protected:
    ObjectAttribute()
    {
        // Lengths are in metres and are shown in millimetres, so 0.05 reads as "50mm". Both boxes
        // are initialised before this body runs, although they are declared at the end of the
        // class.
        box->AddAttribute("Width", Values().CreateLength("Width", 0.05));
        box->AddAttribute("Ratio", Real(2.9));
        box->AddAttribute("Label", Text("a"));
        box->AddAttribute("IsHollow", Values().CreateBoolean("", QarZeb::True));
        box->AddAttribute("Lid", Values().CreateObjectReference(lid));
    }

    // object.method(arguments)
    template <class... Arguments>
    static QarIZebParm_var Run(const QarBaseUnknown_var& object, const char* method, const Arguments&... arguments)
    {
        // The call gets the object through a local variable, which must have its value before the
        // evaluation. The variable is the first argument of the method, and the others follow it.
        const QarIZebFvar_var owner = Local("box", QarParmDictionary::FeatureType);
        owner->Result()->ValuateObject(object);
        return Evaluate(Builtin(QarIZebSignature::MethodMode, method, {owner, Of(arguments)...}));
    }
    QarUnicodeString Read(const char* method, const char* attribute) const
    {
        return Run(box, method, Text(attribute))->Show();
    }
    QarUnicodeString AttributeText(const char* name) const { return box->Attribute(name)->Show(); }

    const QarVar<TestBox> box = QarMake<TestBox>(), lid = QarMake<TestBox>();
};

// What the evaluation complains about; empty when it doesn't.
template <class Run>
std::string ErrorOf(const Run& run)
{
    // Opened before the step runs, and still open when the list of errors is read.
    const QarErrorScope scope(QarErrorScope::Forget);
    run();
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    // The string to return is built from the pointer within this statement, while the text from
    // ToString still exists.
    return errors.empty() ? "" : errors[0]->ToString().CastToCharPtr();
}
} // namespace

TEST_F(ObjectAttribute, IsReadAsTheTypeAskedFor)
{
    // Read as an integer, 2.9 is cut to 2 and not rounded. A length read as a real is the bare
    // number in metres. A missing attribute is no error for HasAttribute and AttributeType.
    const struct {
        const char *method, *attribute, *value;
    } cases[] = {
        {"GetAttributeInteger", "Ratio", "2"}, {"GetAttributeReal", "Width", "0.05"},
        {"GetAttributeString", "Label", "a"},  {"GetAttributeBoolean", "IsHollow", "true"},
        {"HasAttribute", "Label", "true"},     {"HasAttribute", "Missing", "false"},
        {"AttributeType", "Width", "Length"},  {"AttributeType", "Missing", ""},
    };
    for (const auto& each : cases) EXPECT_EQ(Read(each.method, each.attribute), each.value) << each.attribute;
    EXPECT_EQ(Run(box, "GetAttributeObject", Text("Lid"))->Value()->AsObject(), lid);
}

TEST_F(ObjectAttribute, TellsWhyItCannotBeRead)
{
    const struct {
        const char *method, *attribute, *error;
    } cases[] = {
        {"GetAttributeReal", "Label", "type String and can't be read as Real"},
        {"GetAttributeString", "Ratio", "type Real and can't be read as String"},
        {"GetAttributeBoolean", "Ratio", "can't be read as Boolean"},
        {"GetAttributeObject", "Label", "can't be read as Feature"},
        {"GetAttributeInteger", "Missing", "no attribute \"Missing\""},
    };
    for (const auto& each : cases) {
        // A failed read has to do two things: leave its result unset, which is checked inside the
        // step, and report the reason, which is checked after it.
        const std::string error = ErrorOf([&] { EXPECT_FALSE(Run(box, each.method, Text(each.attribute))->IsSet()); });
        EXPECT_NE(error.find(each.error), std::string::npos) << error;
    }
}

// A loop evaluates one tree again and again.
TEST_F(ObjectAttribute, ThatCannotBeReadLeavesNoOlderValue)
{
    const QarIZebFvar_var owner = Local("box", QarParmDictionary::FeatureType);
    // The later value is one that the method can't work with. "Label" is a text and so neither a
    // number nor an object. HasAttribute answers even for a missing attribute, so it gets a name
    // that has no value at all.
    const struct {
        const char* method;
        QarIZebParm_var name, later;
    } cases[] = {
        {"GetAttributeReal", Text("Ratio"), Text("Label")},
        {"GetAttributeObject", Text("Lid"), Text("Label")},
        {"HasAttribute", Text("Lid"), Values().CreateParm(QarParmDictionary::StringType, "")},
    };
    for (const auto& [method, name, later] : cases) {
        // The tree is built once for each row. Later changes to the owner or the name are seen by
        // its next evaluation, as in a loop.
        const QarIZebTerm_var call = Builtin(QarIZebSignature::MethodMode, method, {owner, Of(name)});
        const auto fails = [&] { return ErrorOf([&] { EXPECT_FALSE(Evaluate(call)->IsSet()); }) != ""; };
        owner->Result()->ValuateObject(box);
        EXPECT_TRUE(Evaluate(call)->IsSet()) << method;
        owner->Result()->Unset();
        EXPECT_TRUE(fails()) << method;
        // A good result is brought back first, so that the second failure too has an older value
        // that it must not leave behind.
        owner->Result()->ValuateObject(box);
        EXPECT_TRUE(Evaluate(call)->IsSet()) << method;
        name->Valuate(later->Value());
        EXPECT_TRUE(fails()) << method;
    }
}

TEST_F(ObjectAttribute, IsWrittenOrMade)
{
    // A plain real is taken in the unit of the attribute, so 0.02 makes a width of 20mm.
    Run(box, "SetAttributeReal", Text("Width"), Real(0.02));
    Run(box, "SetAttributeString", Text("Label"), Text("b"));
    Run(box, "SetAttributeBoolean", Text("IsHollow"), Values().CreateBoolean("", QarZeb::False));
    // Count doesn't exist yet and is made by the write, as are Gap and Base further down.
    Run(box, "SetAttributeInteger", Text("Count"), Values().CreateInteger("", 4));
    Run(box, "SetAttributeDimension", Text("Gap"), Real(0.005), Text("Length"));
    // The dimension isn't known, so no attribute is made.
    Run(box, "SetAttributeDimension", Text("Other"), Real(0.005), Text("Nonsense"));
    Run(box, "SetAttributeObject", Text("Lid"), Values().CreateObjectReference(box));
    Run(box, "SetAttributeObject", Text("Base"), Values().CreateObjectReference(lid));
    EXPECT_EQ(AttributeText("Width"), "20mm");
    EXPECT_EQ(AttributeText("Label"), "b");
    EXPECT_EQ(AttributeText("IsHollow"), "false");
    EXPECT_EQ(AttributeText("Count"), "4");
    EXPECT_EQ(AttributeText("Gap"), "5mm");
    EXPECT_FALSE(box->Attribute("Other"));
    EXPECT_EQ(box->Attribute("Lid")->Value()->AsObject(), box);
    EXPECT_EQ(box->Attribute("Base")->Value()->AsObject(), lid);
    // A null object empties the attribute but doesn't remove it.
    Run(box, "SetAttributeObject", Text("Lid"), Values().CreateObjectReference(NULL_var));
    EXPECT_FALSE(box->Attribute("Lid")->IsSet());
}

TEST_F(ObjectAttribute, WithAPlainValueTakesNoObject)
{
    const std::string error =
        ErrorOf([&] { Run(box, "SetAttributeObject", Text("Width"), Values().CreateObjectReference(lid)); });
    // The two blanks after "object" are part of the expected text, as nothing stands between them
    // for this box.
    EXPECT_NE(error.find("\"Width\" of the object  has the type Length"), std::string::npos) << error;
    EXPECT_EQ(AttributeText("Width"), "50mm");
}

TEST_F(ObjectAttribute, TakesItsOwnUnit)
{
    // An angle is offered to a length in two ways, as a value with its own unit and as a number
    // with the name of a dimension. Both have to be refused with the two dimensions named, and the
    // width stays as it was.
    const std::string errors[] = {
        ErrorOf([&] { Run(box, "SetAttributeReal", Text("Width"), Values().CreateAngle("", 1)); }),
        ErrorOf([&] { Run(box, "SetAttributeDimension", Text("Width"), Real(1), Text("Angle")); })};
    for (const std::string& error : errors) EXPECT_NE(error.find("Angle and Length"), std::string::npos) << error;
    EXPECT_EQ(AttributeText("Width"), "50mm");
}

TEST_F(ObjectAttribute, ThatARelationComputesStays)
{
    const QarIParmValuator_var formula = QarMake<TestDriver>("3 * 4");
    // One formula drives a plain value and an object, because they are written by different
    // methods and both have to refuse.
    for (const char* name : {"Width", "Lid"}) box->Attribute(name)->SetRelation(formula, QarZeb::True);
    const std::string error = ErrorOf([&] { Run(box, "SetAttributeReal", Text("Width"), Real(0.02)); });
    // The message has to contain the text of the relation, so that a reader learns what computes
    // the attribute.
    EXPECT_NE(error.find("3 * 4"), std::string::npos) << error;
    EXPECT_EQ(AttributeText("Width"), "50mm");
    EXPECT_NE(ErrorOf([&] { Run(box, "SetAttributeObject", Text("Lid"), Values().CreateObjectReference(box)); }), "");
    EXPECT_EQ(box->Attribute("Lid")->Value()->AsObject(), lid);
}

TEST_F(ObjectAttribute, OfAProductIsThatOfItsReference)
{
    // The instance is made from the reference, which therefore comes first.
    const QarVar<TestProduct> reference = QarMake<TestProduct>(NULL_var), instance = QarMake<TestProduct>(reference);
    Run(instance, "SetAttributeReal", Text("Mass"), Real(7));
    EXPECT_EQ(reference->Attribute("Mass")->Show(), "7");
    // The write went to the reference alone. The reads below still find the attribute through the
    // instance.
    EXPECT_FALSE(instance->Attribute("Mass"));
    EXPECT_EQ(Run(instance, "GetAttributeReal", Text("Mass"))->Show(), "7");
    EXPECT_EQ(Run(instance, "HasAttribute", Text("Mass"))->Show(), "true");
}

TEST_F(ObjectAttribute, NamesAreListed)
{
    // Copies the list that the method returns into a list of texts, which can be compared as a
    // whole, order included.
    const auto names = [&](const char* type, QarZeb::Boolean isDynamicOnly) {
        const QarIZebParm_var listed =
            Run(box, "ListAttributeNames", Text(type), Values().CreateBoolean("", isDynamicOnly));
        QarListValQarUnicodeString texts;
        QarZebExprServices::FillListWithQarIList(texts, QarIList_var(listed->Value()->AsObject()));
        return texts;
    };
    using Names = QarListValQarUnicodeString;
    // With True the list has just the attributes that the fixture has added, in the order of
    // adding. With False it also has "Owner", which the fixture doesn't add.
    EXPECT_EQ(names("", QarZeb::True), (Names{"Width", "Ratio", "Label", "IsHollow", "Lid"}));
    EXPECT_EQ(names("Length", QarZeb::False), (Names{"Width"}));
    EXPECT_TRUE(names("", QarZeb::False).Locate("Owner"));
    const std::string error = ErrorOf([&] { names("Nonsense", QarZeb::False); });
    EXPECT_NE(error.find("no type \"Nonsense\""), std::string::npos) << error;
}
