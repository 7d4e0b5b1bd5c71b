#pragma once

#include "QarISpecObject.h"

// Reaches the start-up of a late type in its catalog. Null and a failure when one of them is missing.
class QarOsmSUHandler
{
  public:
    // The client is empty.
    QarOsmSUHandler(const QarUnicodeString& startUp, const QarUnicodeString& client, const QarUnicodeString& catalog);

    QarISpecObject_var RetrieveSU() const { return startUp_; }
    // A new feature of that type.
    HRESULT Instanciate(QarISpecObject_var& feature, const QarIContainer_var& container,
                        const QarUnicodeString& name) const;

  private:
    QarISpecObject_var startUp_;
};
