/*
 * Lists what the search command finds below a set. GetChildren first has a visitor collect what
 * the set publishes, then asks PartOfItsParameters for the part and adds its visible material
 * parameters. Both steps append to the same list, which may already come from the caller.
 */
#include "QarExtISearch.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebParameterSet.h"
#include "QarIZebParm.h"
#include "QarMsgCatalog.h"
#include "QarStdVisitor.h"
#include "QarZebParmFunctions.h"
#include "QarZebParmServices.h"

#include <memory>

// What the search command finds in a set: what lies in it and, in the parameter set of a part, the material, which lies
// beside it.
class QarSetsSearchExt : public QarExtISearch
{
    QAR_CLASS(QarSetsSearchExt, QarExtISearch)
  public:
    HRESULT GetChildren(const QarBaseUnknown_var& object, QarListValQarBaseUnknown_var*& children) override;

  private:
    // Null for any other set.
    QarIParmPublisher_var PartOfItsParameters() const;
};
QAR_EXTENSION(QarSetsSearchExt, "ParameterSet", "RelationSet");

static bool IsMaterial(const QarIZebParm_var& parameter, const QarIParmPublisher_var& part)
{
    // Known either by the translated name, relative to the part, or by the name Material, which
    // doesn't depend on the language.
    return parameter->RelativeName(part) == QarGetNlsString("QarMatMaterial", "MaterialParameterName") ||
           QarISpecObject_var(parameter)->GetName() == "Material";
}

HRESULT QarSetsSearchExt::GetChildren(const QarBaseUnknown_var&, QarListValQarBaseUnknown_var*& children)
{
    // The visitor writes straight into this list, so it must exist before the visitor is made.
    if (!children) children = new QarListValQarBaseUnknown_var;
    QarStdVisitor visitor(IID_QarBaseUnknown, *children);
    if (const QarIParmPublisher_var set = this) set->VisitChildren(&visitor, 0);

    const QarIParmPublisher_var part = PartOfItsParameters();
    if (!part) return S_OK;
    // This method owns the returned list and frees it on leaving; the parameters in it are only
    // passed on.
    const std::unique_ptr<const QarListValQarBaseUnknown_var> besides(
        QarZeb_GetDirectChildren1(part, QarIZebParm::ClassName()));
    for (const QarIZebParm_var parameter : *besides)
        if (!parameter->IsHidden() && IsMaterial(parameter, part)) children->Append(parameter);
    return S_OK;
}

QarIParmPublisher_var QarSetsSearchExt::PartOfItsParameters() const
{
    const QarISpecObject_var set = QarIZebParameterSet_var(GetImpl(0));
    if (!set || QarZebParmServices::IsExternalParameterSet(set)) return NULL_var;
    const QarISpecObject_var father = set->GetFather();
    // A father that is itself a parameter set means that this one is nested. It gets no part, so
    // that the material is listed only beside the outermost set.
    return QarIZebParameterSet_var(father) ? QarISpecObject_var() : father;
}
