#pragma once

#include "QarIParmVariable.h"
#include "QarParmDictionary.h"
#include "QarZebParmSpec.h"

// A parameter of another library that may hold any object, and declares which ones it is for.
class TestVariable : public QarZebParmSpec, public virtual QarIParmVariable
{
    QAR_CLASS(TestVariable, QarZebParmSpec, QarIParmVariable)
  public:
    TestVariable(const char* name, const QarIZebType_var& declared)
        : QarZebParmSpec(QarParmDictionary::FeatureType, name, QarZeb::False, QarZeb::False), declared_(declared)
    {
    }
    QarIZebType_var GetVariableType() const override { return declared_; }

  private:
    QarIZebType_var declared_;
};
