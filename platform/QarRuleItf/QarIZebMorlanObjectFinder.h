#pragma once

#include "QarIInstance.h"

// Hears of each change that the engine makes to an object of the container. Answered by every container of features.
class QarIZebMorlanObjectFinder : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebMorlanObjectFinder)

    // Code 1: creation, 16: change, 256: deletion. The label becomes that of the current undo step.
    virtual HRESULT RecordModification(const QarBaseUnknown_var& object, const QarBaseUnknown_var& other, int code,
                                       const char* label) = 0;
    // While it is not 0, the relations of that object refuse to evaluate.
    virtual HRESULT IsTemporarilyBroken(const QarIInstance_var& instance, int& broken) = 0;
};
