#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"

// A text that uses a constant, such as E, goes on with it when a parameter gets that name. This tells how the text gets
// the parameter.
class ConstantNames
{
  public:
    // What a document has when it is opened was told before.
    explicit ConstantNames(const QarISpecObject_var& root) : root_(root), taken_(FindTaken()) {}

    // After each command, since most can give a parameter its name. Relations are only looked at when a constant's name
    // is newly taken.
    void TellOfTaken();

  private:
    // The constants whose names parameters have.
    QarListValQarBaseUnknown_var FindTaken() const;
    void TellOf(const QarIZebParm_var& constant) const;

    const QarISpecObject_var root_;
    QarListValQarBaseUnknown_var taken_; // after the last command
};
