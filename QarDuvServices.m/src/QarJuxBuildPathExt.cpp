#include "QarIBuildPath.h"
#include "QarIPathAccess.h"
#include "QarISpecObject.h"
#include "QarZebParmServices.h"

// Knowledge objects tell how they are reached from the top of their document, so that the user can select them.
class QarJuxBuildPathExt : public virtual QarIBuildPath, public virtual QarIPathAccess
{
    QAR_CLASS(QarJuxBuildPathExt, QarBaseUnknown, QarIBuildPath, QarIPathAccess)
  public:
    HRESULT BuildAccessPath(QarPathElement* context, QarPathElement*& path) override;
    QarPathElement* GetPath() override
    {
        QarPathElement* path = nullptr;
        BuildAccessPath(nullptr, path);
        return path;
    }
};

QAR_EXTENSION(QarJuxBuildPathExt, "RelationExpPg", "RelationExpCtr", "RelationExpFct", "DesignTable", "Literal",
              "ParameterSet", "RelationSet", "ListType", "QarJUXGenericRuleBaseComponent", "OptOptimizationSet",
              "EquivalentDimensions");

namespace
{
// For an object whose fathers know no paths.
QarPathElement* PathFromFathers(const QarISpecObject_var& object)
{
    auto* path = new QarPathElement(object);
    for (QarISpecObject_var father = object->GetFather(); father; father = father->GetFather())
        path->AddFatherElement(father);
    const QarIParmPublisher_var root = QarZebParmServices::GetLocalLiteralsRoot(path->GetTopElement(), NULL_var);
    if (root && root != path->GetTopElement()) path->AddFatherElement(root);
    return path;
}

// The objects through which the user reached the top of the path.
void AddContext(QarPathElement& path, const QarPathElement& context)
{
    const QarVar<QarPathElement> walk = QarTake(context.Clone());
    walk->InitToObject(path.GetTopElement());
    while (QarBaseUnknown* father = walk->NextFatherElement()) path.AddFatherElement(father);
}
} // namespace

HRESULT QarJuxBuildPathExt::BuildAccessPath(QarPathElement* context, QarPathElement*& path)
{
    path = nullptr;
    const QarISpecObject_var object = GetImpl(0);
    if (!object) return E_FAIL;
    const QarISpecObject_var father = object->GetFather();
    if (const QarIBuildPath_var builder = father; builder && SUCCEEDED(builder->BuildAccessPath(context, path))) {
        if (path) path->AddChildElement(object);
        return S_OK;
    }
    const QarIPathAccess_var access = father;
    const QarVar<QarPathElement> known = QarTake(access ? access->GetPath() : nullptr);
    if (!known) {
        path = PathFromFathers(object);
        return S_OK;
    }
    path = known->Clone(); // the father may keep the one that it gives
    path->AddChildElement(object);
    if (context) AddContext(*path, *context);
    return S_OK;
}
