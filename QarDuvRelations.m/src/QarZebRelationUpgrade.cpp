/*
 * Updates the algorithm configuration of a relation, then marks the relation as not up to date and
 * redraws it with its outputs. A feature without such a configuration is left as it is, with S_OK.
 */
#include "QarIAlgorithmConfiguration.h"
#include "QarIRedrawEvent.h"
#include "QarISpecObject.h"
#include "QarIUpgrade.h"
#include "QarIZebRelation.h"
#include "QarJuxServices.h"

// Brings a relation of an older document to the present versions of its algorithms, with which it is computed anew.
class QarZebRelationUpgrade : public virtual QarIUpgrade
{
    QAR_CLASS(QarZebRelationUpgrade, QarBaseUnknown, QarIUpgrade)
  public:
    HRESULT Upgrade(QarIUpgradeContext* context) override;
};
QAR_EXTENSION(QarZebRelationUpgrade, "RelationExp");

static bool IsToSkip(QarIUpgradeContext* context)
{
    int options = 0;
    // Without a context, or when its options can't be read, the upgrade goes ahead.
    return context && SUCCEEDED(context->GetOptions(options)) && (options & QarIUpgradeContext::Skip);
}

HRESULT QarZebRelationUpgrade::Upgrade(QarIUpgradeContext* context)
{
    const QarIAlgorithmConfiguration_var algorithms = GetImpl(0);
    if (!algorithms || IsToSkip(context)) return S_OK;
    const QarISpecObject_var feature = GetImpl(0);
    QarJuxServices::CreateConfigRepositoryIfNecessary(feature);
    // A failure leaves before anything is marked, so the relation isn't set to be computed again.
    if (const HRESULT status = algorithms->UpdateConfiguration(); FAILED(status)) return status;
    const QarIZebRelation_var relation = feature;
    feature->SetUpToDate(0);
    relation->SetNotUpdated(NULL_var);
    QarRedraw(feature);
    for (const QarBaseUnknown_var& output : *relation->OutParameters()) QarRedraw(output);
    return S_OK;
}
