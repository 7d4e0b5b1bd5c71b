#include "QarSpecLifeCycleObjectExt.h"

#include "QarSpecObject.h"

HRESULT QarSpecLifeCycleObjectExt::remove(int closing)
{
    QarSpecObject* feature = QarSpecObject::Of(this);
    return feature ? feature->remove(closing) : S_OK;
}

void QarSpecLifeCycleObjectExt::MarkForRebuild()
{
    if (QarSpecObject* feature = QarSpecObject::Of(this)) feature->SetUpToDate(0);
}
