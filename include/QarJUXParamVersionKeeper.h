#pragma once

#include "QarJUXObjectVersionKeeper.h"

// Keeps copies of the values of parameters. An unset one has the value null.
class QarJUXParamVersionKeeper : public QarJUXObjectVersionKeeper
{
  public:
    int AddToList(const QarBaseUnknown_var& parameter, const QarBaseUnknown_var& value) override;
};
