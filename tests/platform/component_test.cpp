#include "QarListVal.h"
#include "QarMetaClass.h"
#include "QarSysWeakRef.h"

#include <gtest/gtest.h>

namespace
{
QAR_INTERFACE(QarITestShape);
QAR_INTERFACE(QarITestRound, QarITestShape);
QAR_INTERFACE(QarITestColour);
QAR_INTERFACE(QarITestNobody);

class QarITestShape : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestShape)
    virtual int Corners() const = 0;
};

class QarITestRound : public virtual QarITestShape
{
    QAR_INTERFACE_CLASS(QarITestRound)
    virtual double Radius() const = 0;
};

class QarITestColour : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestColour)
    virtual int Colour() = 0;
};

class QarITestNobody : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestNobody)
};

class TestDisc : public virtual QarITestRound
{
    QAR_CLASS(TestDisc, QarBaseUnknown, QarITestRound)
  public:
    int Corners() const override { return 0; }
    double Radius() const override { return 2; }
};

class TestColour : public virtual QarITestColour
{
    QAR_CLASS(TestColour, QarBaseUnknown, QarITestColour)
  public:
    TestColour() { ++made; }
    ~TestColour() override { --made; }
    int Colour() override { return ++colour_; }
    static inline int made = 0;

  private:
    int colour_ = 0;
};
QAR_EXTENSION(TestColour, "TestDisc");
} // namespace

TEST(Component, AnswersNamedInterfacesAndTheirBases)
{
    const QarITestRound_var round = QarMake<TestDisc>();
    const QarITestShape_var shape = round;
    ASSERT_TRUE(shape);
    EXPECT_EQ(shape->Corners(), 0);
    EXPECT_TRUE(shape == round);
    EXPECT_FALSE(QarITestNobody_var(QarBaseUnknown_var(round)));
}

TEST(Component, ExtensionIsMadeOnceAndDiesWithItsObject)
{
    {
        QarITestShape_var shape = QarMake<TestDisc>();
        QarITestColour_var colour = shape;
        EXPECT_EQ(colour->Colour(), 1);
        colour = NULL_var;
        colour = shape;
        EXPECT_EQ(colour->Colour(), 2);
        shape = NULL_var;
        EXPECT_TRUE(QarITestRound_var(colour)) << "the extension holds its object";
        EXPECT_EQ(TestColour::made, 1);
    }
    EXPECT_EQ(TestColour::made, 0);
}
