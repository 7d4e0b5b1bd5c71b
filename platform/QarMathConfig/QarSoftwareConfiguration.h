#pragma once

#include "QarBaseUnknown.h"

// The versions of the algorithms by which a feature is made, so that a later version of the suite makes it in the same
// way. Kept with the feature.
class QarSoftwareConfiguration : public virtual QarBaseUnknown
{
    QAR_CLASS(QarSoftwareConfiguration, QarBaseUnknown)
  public:
    // What is to be kept; the caller frees the buffer with delete[]. Length 0: nothing.
    virtual HRESULT Stream(char*& buffer, int& length)
    {
        buffer = nullptr;
        length = 0;
        return S_OK;
    }
};
