#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"

#include <vector>

// What the user is told of how the values of a document depend on each other, a line for each relation or value.
// Nothing changes.
class DocumentInspection
{
  public:
    using Lines = std::vector<QarUnicodeString>;

    explicit DocumentInspection(const QarISpecObject_var& root) : root_(root) {}

    // What computes the parameter, or sets it now and then, and the inputs from which its value comes. A check is told
    // by its result.
    Lines How(const QarIZebParm_var& parameter) const;
    // What a change of the parameter would reach. Checks come last.
    Lines WhatIf(const QarIZebParm_var& parameter) const;
    QarListValQarBaseUnknown_var ReachedFrom(const QarIZebParm_var& parameter) const;

  private:
    const QarISpecObject_var root_;
};
