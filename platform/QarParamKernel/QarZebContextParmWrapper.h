#pragma once

#include "QarZebContext.h"
#include "QarZebParm.h"

// A parameter that stands for an object of another context.
class QarZebContextParmWrapper : public QarZebParm
{
    QAR_CLASS(QarZebContextParmWrapper, QarZebParm)
  public:
    explicit QarZebContextParmWrapper(const QarBaseUnknown_var& object)
        : QarZebParm(QarZebContext::ObjectType, "", QarZeb::False, NULL_var, QarZeb::False), object_(object)
    {
    }

    QarBaseUnknown_var recup(int) const { return object_; }

  private:
    QarBaseUnknown_var object_;
};
