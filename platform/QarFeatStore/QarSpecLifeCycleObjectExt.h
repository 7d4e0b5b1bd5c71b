#pragma once

#include "LifeCycleObject.h"

// Base of the engine's extensions that take part in the life of their feature: relations, sheets, reactions,
// behaviours. A feature has one of them, that of its most derived late type.
class QarSpecLifeCycleObjectExt : public virtual LifeCycleObject
{
    QAR_CLASS(QarSpecLifeCycleObjectExt, QarBaseUnknown, LifeCycleObject)
  public:
    static constexpr const char* QarGroup = "QarSpecLifeCycleObjectExt";

    // Overrides end with this one, which deletes the feature.
    HRESULT remove(int closing) override;
    // The next update builds the feature, even if nothing has changed.
    void MarkForRebuild();
};
