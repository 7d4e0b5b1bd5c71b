/*
 * Decides how sets, design tables and laws appear in paths: whether they show, under what name and
 * below which father. For sets, nearly all answers rest on OwnCluster, which looks up the cluster
 * of a set without father once and keeps the result. Design tables and laws need no such state and
 * are answered by their type alone.
 */
#include "QarError.h"
#include "QarIAlias.h"
#include "QarIJuxCustomNaming.h"
#include "QarIOmiSet.h"
#include "QarISpecObject.h"
#include "QarIZebLaw.h"
#include "QarIZebLocalSet.h"
#include "QarIZebParameterSet.h"
#include "QarIZebRelationSet.h"
#include "QarIZebSheet.h"
#include "QarJuxEnvVarServices.h"
#include "QarMsgCatalog.h"
#include "QarOmbClusterPublicService.h"
#include "QarOmbSessionContextFactory.h"
#include "QarZebParmServices.h"
#include "QarZebSpecKeys.h"

#include <optional>

namespace
{
// With which data management keeps a set.
struct Cluster {
    QarUnicodeString name;
    QarBaseUnknown_var owner;
};

QarBaseUnknown_var OwnerOf(const QarVar<QarIOmiClusterPlug>& plug)
{
    const auto session = QarTake(QarOmbSessionContextFactory::GetSessionContextFactory()->GetDefaultSessionContext());
    QarBaseUnknown_var owner;
    if (SUCCEEDED(QarOmbClusterPublicService(session).GetOwnerForPlug(plug, owner))) return owner;
    // The failure is an ordinary answer here, so the error mustn't stay behind for later code to
    // find.
    QarError::QarCleanLastError();
    return NULL_var;
}

// Each step may find nothing. A cluster without a plug still gives its name, but no owner.
Cluster ClusterOf(const QarBaseUnknown_var& set)
{
    const auto managed = QarTake(QarZebParmServices::GetClusterSet(set));
    const auto cluster = managed ? QarTake(managed->GetCluster()) : QarIOmiCluster_var();
    if (!cluster) return {};
    const auto plug = QarTake(cluster->GetPlug());
    return {cluster->GetName(), plug ? OwnerOf(plug) : QarBaseUnknown_var()};
}
} // namespace

// The sets of a document as a whole don't show in paths. One without father may have a cluster: it goes by the name of
// that, below its owner.
class QarJuxSetsCustomNaming : public virtual QarIJuxCustomNaming
{
    QAR_CLASS(QarJuxSetsCustomNaming, QarBaseUnknown, QarIJuxCustomNaming)
  public:
    // An owner makes even a set of the whole document show, since it then has a place below that
    // owner.
    bool IsVolatile() override { return IsOfWholeDocument() && !OwnCluster().owner; }
    bool UsesCustomFather() override { return OwnCluster().owner && IsSet(); }
    // True for parameter and relation sets even if GetCustomName then returns an empty name; other
    // types need a named cluster.
    bool HasCustomName() override { return IsSet() || OwnCluster().name.GetLengthInChar(); }
    QarUnicodeString GetCustomName() override;
    QarBaseUnknown_var GetCustomFather() override;

  private:
    QarISpecObject_var Feature() const { return GetImpl(0); }
    bool IsSet() { return QarIZebParameterSet_var(this) || QarIZebRelationSet_var(this); }
    bool IsOfWholeDocument() { return QarIZebParameterSet_var(this) && !QarIZebLocalSet_var(this); }
    bool IsDefaultRelationSet();
    const Cluster& OwnCluster();

    std::optional<Cluster> cluster_; // once it was asked for
};
QAR_EXTENSION(QarJuxSetsCustomNaming, "ParameterSet", "RelationSet", "QarJUXRuleBase", "OptOptimizationSet");

// The guards run before the kept cluster is looked at, so a set that has since got a father no
// longer uses it. An empty result is kept as well, and a later change of the cluster goes
// unnoticed by this object.
const Cluster& QarJuxSetsCustomNaming::OwnCluster()
{
    static const Cluster none;
    const QarISpecObject_var set = Feature();
    if (!set || set->GetFather() || !QarJuxEnvVarServices::NEW_JUX_NAMING()) return none;
    if (!cluster_) cluster_ = ClusterOf(set);
    return *cluster_;
}

QarBaseUnknown_var QarJuxSetsCustomNaming::GetCustomFather()
{
    const QarBaseUnknown_var owner = OwnCluster().owner;
    // Without an owner the ordinary father is returned, which may be null.
    return owner ? owner : QarBaseUnknown_var(Feature()->GetFather());
}

// A relation set with the standard name inside another relation set isn't the default one.
bool QarJuxSetsCustomNaming::IsDefaultRelationSet()
{
    const QarISpecObject_var set = Feature();
    return QarIZebRelationSet_var(set) && set->GetName() == QARZEB_SPEC_RelationSet &&
           !QarIZebRelationSet_var(set->GetFather());
}

// With cluster "Wheel", a parameter set is called "Wheel" and a relation set with alias "Rules" is
// called "Wheel\Rules". Without a cluster they go by their alias, except the default relation set,
// whose empty name keeps it out of paths.
QarUnicodeString QarJuxSetsCustomNaming::GetCustomName()
{
    const QarUnicodeString cluster = OwnCluster().name;
    const bool hasCluster = cluster.GetLengthInChar();
    if (QarIZebParameterSet_var(this) && hasCluster) return cluster;
    if (IsDefaultRelationSet() && !hasCluster) return {};
    const QarUnicodeString name = QarAliasOf(Feature());
    return hasCluster ? cluster + "\\" + name : name;
}

// Laws are left out of paths and have no custom name; a design table gets a fixed name from the
// message catalog, whatever its alias.
class QarJuxCustomNaming : public virtual QarIJuxCustomNaming
{
    QAR_CLASS(QarJuxCustomNaming, QarBaseUnknown, QarIJuxCustomNaming)
  public:
    bool IsVolatile() override { return !!QarIZebLaw_var(this); }
    bool UsesCustomFather() override { return false; }
    bool HasCustomName() override { return !IsVolatile(); }
    QarUnicodeString GetCustomName() override
    {
        return QarIZebSheet_var(this) ? QarGetNlsString("LiteralsNLS", "DTSheet") : QarUnicodeString();
    }
    QarBaseUnknown_var GetCustomFather() override { return NULL_var; }
};
QAR_EXTENSION(QarJuxCustomNaming, "DTSheet", "ZebLaw");
