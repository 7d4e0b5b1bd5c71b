#pragma once

#include "QarIZebParm.h"

// How a parameter took a value.
class QarZebVRC
{
  public:
    explicit QarZebVRC(bool refused) : refused_(refused) {}

    QarZeb::Boolean IsError() const { return refused_; }

  private:
    bool refused_;
};

// Whether the parameter takes the value, with type, unit, range and authorised values. Test 1 leaves the parameter as
// it is. Raises nothing.
QarZebVRC QarZebValuateParameter(const QarIZebParm_var& parameter, const QarIZebInst_var& value, int test);

// What NULL does to it. A document's list is never without value: it raises the same error as for anything that is no
// list.
void QarZebTakeValueAway(const QarIZebParm_var& parameter);
// What a failed calculation does to it. A document's list has no items then.
void QarZebEndInFailure(const QarIZebParm_var& parameter);
