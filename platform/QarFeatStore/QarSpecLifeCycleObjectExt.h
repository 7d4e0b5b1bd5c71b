#pragma once

#include "LifeCycleObject.h"

// Base of the engine's extensions that take part in the life of their feature: relations, sheets, reactions,
// behaviours. A feature has one of them, that of its most derived late type.
class QarSpecLifeCycleObjectExt : public virtual LifeCycleObject
{
    QAR_CLASS(QarSpecLifeCycleObjectExt, QarBaseUnknown, LifeCycleObject)
  public:
    static constexpr const char* QarGroup = "QarSpecLifeCycleObjectExt";

    // Deletes the feature, once it has let go; nothing while that is under way.
    HRESULT remove(int closing) override;
    // The next update builds the feature, even if nothing has changed.
    void MarkForRebuild();

  protected:
    // What has to be done before the feature is deleted or, when `closing` isn't 0, its document closes. Overrides end
    // with that of their base. Whoever they tell of it may delete it, too, or close the document: then the feature is
    // gone already.
    virtual void LetGo(int /*closing*/) {}
};
