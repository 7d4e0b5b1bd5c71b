#pragma once

#include "QarZebInstanceAdapter.h"

// Gives a value pointer the attributes of the language through which the bounds, tolerances and so on of the parameter
// that it points at are read and written.
class QarZebParmPointerVolatileInstance : public QarZebInstanceAdapter
{
    QAR_CLASS(QarZebParmPointerVolatileInstance, QarZebInstanceAdapter, QarIInstance)
  public:
    QarIType* Type() const override;
    HRESULT SetValue(const QarUnicodeString& name, const QarIValue_var& value) override;
    QarIValue* GetValue(const QarUnicodeString& name) const override;

  private:
    QarIZebParm_var Pointed() const;
};
