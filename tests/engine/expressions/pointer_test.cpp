/*
 * Tests the pointers of the expression language, variables whose value is itself a parameter or a
 * feature. Through a value pointer a text reads and writes the attributes of a parameter or its
 * value, and ValuatePointer makes a pointer lead elsewhere along a path. The tests build terms by
 * hand and evaluate them, or call GetValue and SetValue on a pointer node directly. Each test
 * initialises the method dictionary before it uses a pointer.
 */
#include "BuiltinCall.h"
#include "QarIParmManipulator.h"
#include "QarIParmTolerance.h"
#include "QarIValue.h"
#include "QarZebExprServices.h"
#include "TestFeature.h"

using namespace Tree;
using Services = QarZebExprServices;

TEST(Pointer, TypesStandAfterARestart)
{
    QarZebMethodDictionary& dictionary = *QarZebMethodDictionary::GetMethodDictionary();
    dictionary.InitMethods();
    const QarIType_var pointer = Services::PointerType, valuePointer = Services::ValuePointerType;
    ASSERT_TRUE(valuePointer);
    EXPECT_TRUE(QarIZebType_var(valuePointer)->IsaKindOf(QarIZebType_var(pointer)));
    EXPECT_TRUE(QarIZebType_var(pointer)->IsaKindOf(QarParmDictionary::FeatureType));
    dictionary.Init(NULL_var);
    dictionary.InitMethods();
    // The type has to be the same object as before the second start, or types kept from the first
    // would no longer match.
    EXPECT_EQ(Services::ValuePointerType, valuePointer);
}

// p.InferiorRange = 5mm, as the language writes it.
TEST(Pointer, GivesTheAttributesOfWhatItPointsAt)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    const QarIZebParm_var width = Values().CreateLength("Width", 0.01), name = Values().CreateString("", "a");
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    // Makes a new variable p on each call, lets it point at the parameter and evaluates p with
    // that attribute. Valuating the result of the term sets the attribute itself: the 0.005
    // written through one term is read back through another.
    const auto attribute = [&](const QarIZebParm_var& pointed, const char* attributeName, const QarIZebType_var& type) {
        const QarIZebFvar_var pointer = Local("p", Services::ValuePointerType);
        pointer->Result()->ValuateObject(pointed);
        const QarIZebTerm_var term =
            With(Nodes().CreateAttribute(Signatures().CreateAttribute(attributeName, type, Services::ValuePointerType)),
                 {pointer});
        term->Eval(&context);
        return term;
    };
    const QarIZebType_var &real = QarParmDictionary::RealType, &list = QarParmDictionary::ListType;

    attribute(width, "InferiorRange", real)->Result()->Valuate(0.005);
    attribute(width, "ToleranceMax", real)->Result()->Valuate(0.001);
    EXPECT_EQ(Value(attribute(width, "InferiorRange", real)), 0.005);
    // The attribute was given 0.001 in metres, while the tolerance is told in mm, hence 1.
    EXPECT_EQ(QarIParmTolerance_var(width)->GetMaximumTolerance(), 1);
    attribute(width, "Constant", QarParmDictionary::BooleanType)->Result()->Valuate(QarZeb::True);
    EXPECT_TRUE(width->IsConst());

    // These numbers are in mm too, and items count from 1, so item 2 shows 20mm.
    width->CreateManipulator()->SetAuthorizedValues(QarRawColldouble{10, 20});
    const QarIList_var widths = attribute(width, "AuthorizedValues", list)->Result()->Value()->AsObject();
    EXPECT_EQ(QarIZebParm_var(QarTake(widths->GetItem(2)))->Show(), "20mm");
    name->CreateManipulator()->SetAuthorizedValues(QarListValQarUnicodeString{"a", "b"});
    const QarIList_var names = attribute(name, "AuthorizedValues", list)->Result()->Value()->AsObject();
    EXPECT_EQ(names->GetSize(), 2);
    EXPECT_EQ(QarIZebParm_var(QarTake(names->GetItem(2)))->Show(), "b");
}

TEST(Pointer, RestrictsWhatItPointsAt)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    const QarIZebParm_var width = Values().CreateLength("Width", 0.01), widths = Values().CreateList("");
    // items is the list interface of the parameter widths, so filling it fills what SetValue is
    // given below.
    QarIList_var items = widths;
    Services::FillQarIListWith(items, QarRawColldouble{10, 20}, QarParmDictionary::LengthType);
    const QarIInstance_var pointer = Nodes().CreateValuePointer(width, "");
    EXPECT_EQ(pointer->SetValue("AuthorizedValues", widths), S_OK);
    QarRawColldouble allowed;
    width->Manipulator()->GetAuthorizedValues(allowed);
    EXPECT_EQ(allowed, (QarRawColldouble{10, 20}));
    // An empty list lifts the restriction, and the manipulator goes with it.
    EXPECT_EQ(pointer->SetValue("AuthorizedValues", Values().CreateList("")), S_OK);
    EXPECT_FALSE(width->Manipulator());
}

TEST(Pointer, RefusesWhatItCannotWrite)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    const QarIZebParm_var width = Values().CreateLength("Width", 0.01), value = Values().CreateReal("", 0.02),
                          unset = Nodes().CreateParm(QarParmDictionary::RealType, "", 0);
    const QarIInstance_var pointer = Nodes().CreateValuePointer(width, ""),
                           nowhere = Nodes().CreateValuePointer(NULL_var, "");
    // A name in the wrong case, a missing value, an unset one, a value that is no list and a
    // pointer to nothing are all refused with E_FAIL.
    const struct {
        QarIInstance_var pointer;
        const char* attribute;
        QarIZebParm_var value;
    } cases[] = {
        {pointer, "inferiorrange", value}, {pointer, "InferiorRange", NULL_var}, {pointer, "InferiorRange", unset},
        {pointer, "Constant", unset},      {pointer, "AuthorizedValues", value}, {nowhere, "InferiorRange", value},
    };
    for (const auto& row : cases) EXPECT_EQ(row.pointer->SetValue(row.attribute, row.value), E_FAIL) << row.attribute;
    EXPECT_FALSE(QarTake(pointer->GetValue("inferiorrange")));
    EXPECT_FALSE(QarTake(nowhere->GetValue("Constant")));
    // Unlike CreateManipulator, this call doesn't make a manipulator, so it shows that the refused
    // writes left none behind.
    EXPECT_FALSE(width->Manipulator());
}

TEST(Pointer, MovesToWhatAPathLeadsTo)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    const QarISpecObject_var plate = MakeFeature("TestShape", "Plate"), hole = MakeFeature("TestHole", "Hole", plate);
    const QarIZebParm_var depth = MakeStoredLength("Depth", 0.01, hole), width = Values().CreateLength("Width", 0.02);
    const QarIZebFvar_var pointer = Local("p", Services::PointerType), other = Local("q", Services::PointerType),
                          start = Local("plate", QarParmDictionary::FeatureType);
    other->Result()->ValuateObject(hole);
    start->Result()->ValuateObject(plate);
    // The rows share one pointer and depend on their order: the path "Nowhere" leads to nothing,
    // so the pointer stays at depth, where the row before left it. A path may begin at a feature,
    // at what another pointer leads to or at a parameter, and an empty one leads to the start
    // itself.
    const struct {
        QarIZebTerm_var start;
        const char *path, *type;
        QarBaseUnknown_var target;
    } cases[] = {
        {start, "Hole", "TestHole", hole},
        {start, "Hole\\Depth", "Length", depth},
        {start, "Nowhere", "TestHole", depth}, // stays
        {start, "", "", plate},
        {other, "", "", hole},
        {other, "Depth", "Length", depth},
        {Of(width), "", "", width},
    };
    for (const auto& row : cases) {
        const QarIZebTerm_var path = Of(Values().CreateString("", row.path)),
                              type = Of(Values().CreateString("", row.type));
        Evaluate(Builtin(QarIZebSignature::MethodMode, "ValuatePointer", {pointer, row.start, path, type}));
        EXPECT_EQ(pointer->Result()->Value()->AsObject(), row.target) << row.path;
    }
}

TEST(Pointer, SetsTheValueItPointsAt)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    const QarIZebParm_var width = Values().CreateLength("Width", 0.01);
    const QarIZebFvar_var pointer = Local("p", Services::ValuePointerType);
    pointer->Result()->ValuateObject(width);
    const QarIZebTerm_var value = Of(Values().CreateLength("", 0.03));
    // The value goes through the pointer: width becomes 30mm, and the pointer itself still holds
    // width.
    Evaluate(Builtin(QarIZebSignature::MethodMode, "SetValue", {pointer, value}));
    EXPECT_EQ(width->Show(), "30mm");
    EXPECT_EQ(pointer->Result()->Value()->AsObject(), width);
}
