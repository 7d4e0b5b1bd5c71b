#pragma once

#include "QarIZebType.h"

// One step of an evaluation that a debug session follows. Steps nest.
class QarZebExecutionStep
{
  public:
    // As registered; the type may be null.
    void GetSource(QarIZebType_var& type, QarBaseUnknown_var& source) const
    {
        type = type_;
        source = source_;
    }
    // From 0.
    int GetDepth() const { return depth_; }

  private:
    friend class QarZebExecutionManager;
    QarZebExecutionStep(const QarIZebType_var& type, const QarBaseUnknown_var& source, int depth)
        : type_(type), source_(source), depth_(depth)
    {
    }

    QarIZebType_var type_;
    QarBaseUnknown_var source_;
    int depth_;
};
