#include "QarIZebMKSUnit.h"
#include "QarParmDictionary.h"
#include "QarZebDictionary.h"
#include "QarZebEquationContext.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebMKSUnit.h"
#include "QarZebParmSpec.h"
#include "QarZebUsrFactory.h"

#include <gtest/gtest.h>

namespace
{
QarZebUsrFactory& Factory() { return *QarZebUsrFactory::Current(); }
} // namespace

TEST(Parameter, EveryDoorGivesTheSameFactory)
{
    const QarBaseUnknown_var factory = QarZebUsrFactory::Current();
    EXPECT_EQ(QarParmDictionary::GetVolatileFactory(), factory);
    EXPECT_EQ(QarZebGlobalFunctions::GetVolatileFactory(), factory);
    EXPECT_EQ(QarZebEquationContext::GetDictionary()->GetParmFactory(), factory);
}

TEST(Parameter, UnitOfAReal)
{
    // A Real without value is a local variable or a result: nobody has said yet what it measures.
    const QarVar<QarZebParm> local =
        QarMake<QarZebParm>(QarParmDictionary::RealType, "x", QarZeb::False, NULL_var, QarZeb::False);
    const QarIZebMKS_var made = Factory().CreateParm(QarParmDictionary::RealType, "x");
    EXPECT_FALSE(local->GetMKS()->IsKnown());
    EXPECT_TRUE(made->GetMKS()->IsKnown());

    local->Valuate(30.0);
    local->SetMKS(QarParmDictionary::FindType("Speed")->MKS());
    EXPECT_EQ(local->Show(), "30m_s");
    local->SetMKS(QarParmDictionary::LengthType->MKS());
    EXPECT_EQ(local->Show(), "30000mm");
    local->SetMKS(NULL_var);
    EXPECT_FALSE(local->GetMKS()->IsKnown());
    EXPECT_EQ(local->Show(), "30");
}
