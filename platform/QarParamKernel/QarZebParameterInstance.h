#pragma once

#include "QarZebInstanceAdapter.h"

// A parameter as an instance, with the attribute "Value".
class QarZebParameterInstance : public QarZebInstanceAdapter
{
    QAR_CLASS(QarZebParameterInstance, QarZebInstanceAdapter, QarIInstance)
  public:
    // With one reference for the caller. Null for null.
    static QarIInstance* createParameterInstance(const QarIZebParm_var& parameter);

    QarIType* Type() const override;
    HRESULT SetValue(const QarUnicodeString& name, const QarIValue_var& value) override;
    QarIValue* GetValue(const QarUnicodeString& name) const override;
};
