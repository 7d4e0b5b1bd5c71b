/*
 * Passes deletion and rebuild requests from an extension on to its feature.
 */
#include "QarSpecLifeCycleObjectExt.h"

#include "QarSpecObject.h"

HRESULT QarSpecLifeCycleObjectExt::remove(int closing)
{
    QarSpecObject* feature = QarSpecObject::Of(this);
    if (closing)
        LetGo(closing);
    else if (feature)
        feature->DeleteOnce([&] { LetGo(0); });
    return S_OK;
}

void QarSpecLifeCycleObjectExt::MarkForRebuild()
{
    if (QarSpecObject* feature = QarSpecObject::Of(this)) feature->SetUpToDate(0);
}
