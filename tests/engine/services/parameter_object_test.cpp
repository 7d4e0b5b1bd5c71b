#include "QarIParmSelector.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebContextParmWrapper.h"
#include "QarZebFeature.h"
#include "QarZebUsrFactory.h"
#include "TestDocument.h"
#include "TestDriver.h"
#include "TestRelation.h"

#include <gtest/gtest.h>

namespace
{
QarZebUsrFactory& Volatile() { return *QarZebUsrFactory::Current(); }
QarIZebParmFactory_var Stored() { return TestContainer(); }
QarIZebParm_var Holding(const QarBaseUnknown_var& object) { return Volatile().CreateObjectReference(object); }

// A stored parameter that is also a feature for the language.
class TestPointer : public QarZebFeature
{
    QAR_CLASS(TestPointer, QarZebFeature, QarIZebFeature)
};
QAR_EXTENSION(TestPointer, "TestPointer");

// A dimension that the user picks on the screen.
class TestDimension : public virtual QarIParmSelector
{
    QAR_CLASS(TestDimension, QarBaseUnknown, QarIParmSelector)
  public:
    explicit TestDimension(const QarIZebParm_var& parameter) : parameter_(parameter) {}
    QarIZebParm_var SelectedLiteral() override { return parameter_; }

  private:
    QarIZebParm_var parameter_;
};
} // namespace

TEST(ParameterObject, IsWhatAParameterHoldsOrTheStoredParameterItself)
{
    const QarIZebParm_var stored = Stored()->CreateLength("Width", 1),
                          published = Volatile().CreateTechno(stored->Type(), "", "", stored),
                          pointer = MakeStored("TestPointer", "Literal", "Pointer");
    const QarISpecObject_var feature = MakeStored("TestShape", nullptr, "Shape");
    const struct {
        const char* what;
        QarIZebParm_var parameter;
        QarBaseUnknown_var object;
        QarZeb::Boolean isParameter;
    } cases[] = {
        {"stored", stored, stored, QarZeb::True},
        {"published by another product", published, published, QarZeb::True},
        {"feature of a type", pointer, pointer, QarZeb::False},
        {"reference", Holding(feature), feature, QarZeb::False},
        {"empty reference", Holding(NULL_var), NULL_var, QarZeb::False},
        {"number", Volatile().CreateReal("", 1), NULL_var, QarZeb::False},
        {"of another context", QarMake<QarZebContextParmWrapper>(feature), feature, QarZeb::True},
        {"none", NULL_var, NULL_var, QarZeb::True},
    };
    for (const auto& row : cases) {
        QarBaseUnknown_var object = TestContainer();
        EXPECT_EQ(QarJuxServices::UnderlyingSpec(row.parameter, object), row.isParameter) << row.what;
        EXPECT_TRUE(object == row.object) << row.what;
    }
}

TEST(ParameterObject, CanBeThePlaceholderOfADeletedFeature)
{
    const QarISpecObject_var placeholder = QarZebContext::DeletedFeatureStartUp->Instanciate("Gone", TestContainer());
    const QarISpecObject_var feature = MakeStored("TestShape", nullptr, "Shape");
    const std::pair<QarBaseUnknown_var, bool> cases[] = {
        {placeholder, true},        {Holding(placeholder), true},          {feature, false},  {Holding(feature), false},
        {Holding(NULL_var), false}, {Volatile().CreateReal("", 1), false}, {NULL_var, false},
    };
    for (const auto& [object, isDeleted] : cases) EXPECT_EQ(QarJuxServices::IsaDeletedFeature(object) != 0, isDeleted);
}

TEST(ParameterObject, CanBeKeptEqualToOthersWhenTheUserMayChangeALengthOrAngle)
{
    const QarIZebParm_var length = Stored()->CreateLength("Width", 1), angle = Stored()->CreateAngle("Slope", 1);
    const std::pair<QarIZebParm::UserAccessMode, int> modes[] = {
        {QarIZebParm::ParmInvisible, 0}, {QarIZebParm::ParmRead, 0}, {QarIZebParm::ParmWrite, 0},
        {QarIZebParm::ParmNormal, 1},    {QarIZebParm::ParmUser, 1},
    };
    for (const auto& [mode, isAvailable] : modes) {
        length->SetUserAccess(mode);
        EXPECT_EQ(QarJuxServices::ParameterAvailableForEquiDim(length), isAvailable) << mode;
    }
    EXPECT_EQ(QarJuxServices::ParameterAvailableForEquiDim(angle), 1);
    EXPECT_EQ(QarJuxServices::ParameterAvailableForEquiDim(QarMake<TestDimension>(angle)), 1);
    EXPECT_EQ(QarJuxServices::ParameterAvailableForEquiDim(QarMake<TestDimension>(NULL_var)), 0);
    EXPECT_EQ(QarJuxServices::ParameterAvailableForEquiDim(Stored()->CreateReal("Factor", 1)), 0);
    EXPECT_EQ(QarJuxServices::ParameterAvailableForEquiDim(MakeStored("TestShape", nullptr, "Shape")), 0);
}

TEST(ParameterObject, CanBeSetByARelationThatFitsUnlessSomethingDrivesIt)
{
    const auto relation = QarMake<TestRelation>("Formula.1");
    const QarISpecObject_var feature = MakeStored("TestShape", nullptr, "Formula.1");
    const QarIZebParm_var length = Stored()->CreateLength("Width", 1), factor = Stored()->CreateReal("Factor", 1),
                          readOnly = Stored()->CreateLength("Depth", 1), driven = Stored()->CreateLength("Height", 1),
                          own = Stored()->CreateLength("Value", 1);
    readOnly->SetUserAccess(QarIZebParm::ParmRead);
    const auto driver = QarMake<TestDriver>();
    driven->SetRelation(driver, QarZeb::True);
    AddChild(feature, "parts", own);
    feature->SetDisplayName("Formula.1");

    const QarIZebType_var none, any = QarParmDictionary::VoidType, lengths = QarParmDictionary::LengthType;
    const struct {
        const char* what;
        QarBaseUnknown_var object;
        QarIZebType_var type;
        int expected;
    } cases[] = {
        {"length as length", length, lengths, 1},  {"length as dimension", length, any, 1},
        {"length without type", length, none, 1},  {"selected length", QarMake<TestDimension>(length), lengths, 1},
        {"number as length", factor, lengths, 0},  {"number as dimension", factor, any, 0},
        {"number without type", factor, none, 0},  {"number as number", factor, QarParmDictionary::RealType, 1},
        {"only to be read", readOnly, lengths, 0}, {"driven", driven, lengths, 0},
        {"driven without type", driven, none, 0},  {"the relation's own value", own, lengths, 0},
        {"no parameter", feature, lengths, 0},
    };
    for (const auto& row : cases)
        EXPECT_EQ(QarJuxServices::ParameterWithGoodTypeAndNotValuated(row.object, row.type, relation), row.expected)
            << row.what;
    EXPECT_TRUE(QarJuxServices::ParameterWithGoodTypeAndNotValuated(own, lengths, NULL_var));
}
