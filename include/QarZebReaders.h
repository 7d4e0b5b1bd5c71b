#pragma once

#include "QarISpecObject.h"
#include "QarZebSetting.h"

// Relations hear of a feature that they read only when it is deleted. Whoever changes what it tells of itself calls
// this: those that have it among their inputs are evaluated by the next update, but for the one that changes it.
// Nothing for null.
void QarZebMarkReaders(const QarISpecObject_var& feature);

// Lives while the text of a relation runs, which makes all changes meanwhile.
class QarZebRunningRelation
{
  public:
    explicit QarZebRunningRelation(const QarISpecObject_var& relation) : running_(current_, relation) {}

    static const QarISpecObject_var& Current() { return current_; }

  private:
    static QarISpecObject_var current_;
    const QarZebSetting<QarISpecObject_var> running_;
};
