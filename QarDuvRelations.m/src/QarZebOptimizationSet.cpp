#include "QarZebOptimizationSet.h"

#include "QarIRedrawEvent.h"
#include "QarISpecObject.h"
#include "QarZebRecordChange.h"

QAR_EXTENSION(QarZebOptimizationSet, "OptOptimizationSet");

QarListValQarISpecObject_var* QarZebOptimizationSet::ListOptimizations()
{
    auto* optimizations = new QarListValQarISpecObject_var;
    GetDirectChildren("QarIOptOptimization", *optimizations);
    return optimizations;
}

void QarZebOptimizationSet::Append(const QarISpecObject_var& child)
{
    QarZebBasicAdapter::Append(child);
    if (child && (child->IsSubTypeOf("OptOptimization") || child->IsSubTypeOf("ConstraintSatisfaction")))
        QarZebRecordChange(child->GetFeatContainer(), child, GetImpl(0), QarZebChangeKind::Creation,
                           "Ajout Optimization ou ConstraintSatisfaction dans optimizationset");
    if (const QarIRedrawEvent_var node = GetImpl(0)) node->RedrawChildren();
}
