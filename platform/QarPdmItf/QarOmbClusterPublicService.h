#pragma once

#include "QarIOmiClusterPlug.h"

class QarOmbClusterPublicService
{
  public:
    // The context is that of the session.
    explicit QarOmbClusterPublicService(QarBaseUnknown* /*context*/) {}

    // A failure leaves a last error (QarError::QarGetLastError).
    HRESULT GetOwnerForPlug(QarIOmiClusterPlug* plug, QarBaseUnknown_var& owner);
};
