#pragma once

#include "QarIContainer.h"
#include "QarISpecObject.h"

// Tells the data management of a container what the user has changed there. The label becomes that of the undo step.
enum class QarZebChangeKind { Creation = 1, Change = 16, Deletion = 256 };

void QarZebRecordChange(const QarIContainer_var& container, const QarBaseUnknown_var& object,
                        const QarBaseUnknown_var& other, QarZebChangeKind kind, const char* label);

// In the feature's own container, without a second object.
inline void QarZebRecordChange(const QarISpecObject_var& feature, QarZebChangeKind kind, const char* label)
{
    if (feature) QarZebRecordChange(feature->GetFeatContainer(), feature, NULL_var, kind, label);
}
