#pragma once

#include "QarZebParmSpec.h"

// A handle of the language on an object or on a parameter. An extension gives the latter its attributes, such as the
// bounds of the parameter that it points at.
class QarZebParmPointerVolatile : public QarZebParmSpec
{
    QAR_CLASS(QarZebParmPointerVolatile, QarZebParmSpec)
  public:
    QarZebParmPointerVolatile(const QarIZebType_var& type, const QarBaseUnknown_var& object,
                              const QarUnicodeString& name);
};
