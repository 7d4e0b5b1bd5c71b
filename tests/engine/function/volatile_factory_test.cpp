#include "QarIParmPublisher.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebList.h"
#include "QarZebRaiseExc.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebUsrFactory.h"

#include <gtest/gtest.h>

TEST(VolatileFactory, MakesLists)
{
    QarZebUsrFactory& values = *QarZebUsrFactory::Current();
    const QarIZebRelationFactory_var factory = &values;
    const QarIList_var first = factory->CreateList("any"), second = factory->CreateList("any");
    const QarIZebParm_var item = values.CreateReal("", 1);
    first->SetItem(1, item);
    EXPECT_EQ(first->GetSize(), 1);
    EXPECT_EQ(second->GetSize(), 0);
    const QarIZebParm_var parameter = values.CreateList("Holes");
    EXPECT_TRUE(QarCast<QarZebList>(parameter));
    EXPECT_EQ(parameter->Name(), "Holes");
}

TEST(VolatileFactory, RefusesWhatNeedsADocument)
{
    const QarIZebRelationFactory_var factory = QarParmDictionary::GetVolatileFactory();
    const int started = QarZebRelationFeatureFactory::nbinit_;
    EXPECT_THROW(factory->Init(), QarZebNotYetImplemented::ThrowSmartPtr);
    EXPECT_THROW(factory->End(), QarZebNotYetImplemented::ThrowSmartPtr);
    EXPECT_EQ(QarZebRelationFeatureFactory::nbinit_, started);
    EXPECT_THROW(factory->CreateParameterSet("set"), QarZebNotYetImplemented::ThrowSmartPtr);
    EXPECT_THROW(factory->CreateOptConstraint("", "", "x: Real", "x > 1"), QarZebNotYetImplemented::ThrowSmartPtr);
}

TEST(VolatileFactory, CopiesNothingToNothing)
{
    const QarIZebExpressionFactory_var factory = QarParmDictionary::GetVolatileFactory();
    ASSERT_TRUE(factory);
    EXPECT_FALSE(factory->CopyExpression(NULL_var));
}
