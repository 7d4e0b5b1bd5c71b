#include "KnownDocument.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIJuxAction.h"
#include "QarIZebFunction.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"

#include <gtest/gtest.h>

// Programs with arguments, which run when they are called.
namespace
{
QarIZebParm_var Real(double value) { return QarParmDictionary::GetVolatileFactory()->CreateReal("", value); }

// What went wrong, or "".
std::string Call(const QarIZebFunction_var& action, QarListValQarBaseUnknown_var values = {})
{
    QarErrorScope errors(QarErrorScope::Forget);
    action->Run(&values, NULL_var, nullptr);
    std::string text;
    for (const QarJUXError* error : QarDuvErrorManager::Instance()->ErrorList("QarJUXError"))
        text += std::string(error->ToString().CastToCharPtr()) + "; ";
    return text;
}

std::string Show(const QarIZebRelation_var& relation)
{
    return QarIZebRelationExp_var(relation)->Body(QarZeb::True, NULL_var).CastToCharPtr();
}

class Action : public testing::Test, protected KnownDocument
{
  protected:
    QarIZebParm_var x = AddReal("x", 1), y = AddReal("y", 0);
};
} // namespace

TEST_F(Action, ComputesWithTheValuesOfEachCall)
{
    const QarIZebRelation_var action = AddAction("factor : #In Real, x : #In Real", "y = y + factor*x");
    EXPECT_EQ(Show(action), "y = y + factor*x");
    EXPECT_EQ(ValueOf(y), 0) << "not by itself";
    EXPECT_EQ(Call(action, {Real(2), Real(5)}), "");
    EXPECT_EQ(ValueOf(y), 10) << "the argument hides the parameter x";
    EXPECT_EQ(Call(action, {Real(1), Real(1)}), "");
    EXPECT_EQ(ValueOf(y), 11);
    EXPECT_EQ(Call(action, {Real(1)}), "");
    EXPECT_EQ(ValueOf(y), 11) << "too few values";
}
