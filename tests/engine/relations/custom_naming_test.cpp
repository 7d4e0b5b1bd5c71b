#include "KnownDocument.h"
#include "QarError.h"
#include "QarGlobalFunctions2.h"
#include "QarIAlias.h"
#include "QarIOmiSet.h"
#include "QarStartUps.h"
#include "QarZebParmServices.h"
#include "QarZebSpecKeys.h"

#include <gtest/gtest.h>

// Sets that data management keeps in clusters.

namespace
{
class Plug : public virtual QarIOmiClusterPlug
{
    QAR_CLASS(Plug, QarBaseUnknown, QarIOmiClusterPlug)
  public:
    HRESULT GetOwner(QarBaseUnknown_var& object) override
    {
        object = owner;
        return owner ? S_OK : E_FAIL;
    }
    static inline QarBaseUnknown_var owner;
};

class Cluster : public virtual QarIOmiCluster
{
    QAR_CLASS(Cluster, QarBaseUnknown, QarIOmiCluster)
  public:
    QarUnicodeString GetName() override { return "Screws"; }
    QarIOmiClusterPlug* GetPlug() override { return new Plug; }
};

class ManagedSet : public virtual QarIOmiSet
{
    QAR_CLASS(ManagedSet, QarBaseUnknown, QarIOmiSet)
  public:
    HRESULT GetAccess(QarBaseUnknown*&) override { return E_FAIL; }
    QarIOmiCluster* GetCluster() override { return new Cluster; }
};
QAR_EXTENSION(ManagedSet, "TestManagedParameters", "TestManagedRelations", "TestManagedRules");

class CustomNaming : public testing::Test
{
  protected:
    ~CustomNaming() override { Plug::owner = NULL_var; }

    QarISpecObject_var Make(const char* lateType, const char* base, const char* name = "")
    {
        return QarStartUps::Declare(lateType, base)->Instanciate(name, document.Get().Containers().front());
    }
    std::string PathOf(const QarBaseUnknown_var& object) const
    {
        return QarGlobalFunctions2::GetNamingManager()->GetName(object, root, 0, 1, nullptr).CastToCharPtr();
    }

    KnownDocument document;
    const QarISpecObject_var root = document.Get().Root();
};
} // namespace

TEST_F(CustomNaming, ASetAtTheTopGoesByItsClusterBelowTheOwner)
{
    const QarISpecObject_var box = Make("ParameterSet", nullptr),
                             parameters = Make("TestManagedParameters", "ParameterSet"),
                             relations = Make("TestManagedRelations", "RelationSet", QARZEB_SPEC_RelationSet),
                             rules = Make("TestManagedRules", "QarJUXRuleBase");
    QarZebParmServices::AddToCurrentParameterSet(box, root);
    QarIAlias_var(box)->SetAlias("Box");
    QarIAlias_var(rules)->SetAlias("Rules");
    Plug::owner = box;
    const QarIZebParm_var length = document.AddLength("Length", 1);
    QarIParmPublisher_var(parameters)->Append(length);
    EXPECT_EQ(PathOf(parameters), "Box\\Screws");
    EXPECT_EQ(PathOf(length), "Box\\Screws\\Length");
    EXPECT_EQ(PathOf(relations), "Box\\Screws\\Relations");
    EXPECT_EQ(PathOf(rules), "Screws\\Rules") << "only sets hang below the owner";

    const QarISpecObject_var inner = Make("TestManagedParameters", "ParameterSet");
    QarIParmPublisher_var(box)->Append(inner);
    QarIAlias_var(inner)->SetAlias("Inner");
    EXPECT_EQ(PathOf(inner), "Box\\Inner") << "not at the top";
}

TEST_F(CustomNaming, AnUnknownOwnerLeavesNoError)
{
    const QarISpecObject_var parameters = Make("TestManagedParameters", "ParameterSet");
    const QarIZebParm_var length = document.AddLength("Length", 1);
    QarIParmPublisher_var(parameters)->Append(length);
    EXPECT_EQ(PathOf(length), "Length");
    EXPECT_FALSE(QarTake(QarError::QarGetLastError(E_FAIL)));
}
