/*
 * Describes a function by plain strings and numbers, which the constructor takes as they are and
 * no setter changes. Comparison looks at the name and the types alone, so equal objects can still
 * differ in packages, kind, variable arguments and visibility.
 */
#pragma once

#include "QarListVal.h"
#include "QarUnicodeString.h"

// A function of the language by the names of what it is, takes and gives.
class QarZebFunctionAsText
{
  public:
    // methodType and hasVariableArgsNb are neighbours of the same type, so swapping them compiles.
    QarZebFunctionAsText(const QarUnicodeString& name, const QarUnicodeString& returnType,
                         const QarListValQarUnicodeString& argumentTypes, const QarListValQarUnicodeString& packages,
                         int methodType, int hasVariableArgsNb, unsigned char visibility)
        : name_(name),
          returnType_(returnType),
          argumentTypes_(argumentTypes),
          packages_(packages),
          methodType_(methodType),
          hasVariableArgsNb_(hasVariableArgsNb),
          visibility_(visibility)
    {
    }

    // References from these getters point into the object and must not outlive it.
    const QarUnicodeString& getName() const { return name_; }
    const QarUnicodeString& getReturnType() const { return returnType_; }
    const QarListValQarUnicodeString& getArgumentTypes() const { return argumentTypes_; }
    const QarListValQarUnicodeString& getPackages() const { return packages_; }
    // 0 function, 1 method, 2 attribute, 3 operator, 4 event, 5 signature.
    int getMethodType() const { return methodType_; }
    int hasVariableArgsNb() const { return hasVariableArgsNb_; }
    unsigned char GetVisibility() const { return visibility_; }

    // The same call, whatever holds it.
    friend bool operator==(const QarZebFunctionAsText& a, const QarZebFunctionAsText& b)
    {
        // Overloads stay apart: f taking a Real differs from f taking a String, while the same f
        // listed under two packages counts as one.
        return a.name_ == b.name_ && a.returnType_ == b.returnType_ && a.argumentTypes_ == b.argumentTypes_;
    }

  private:
    QarUnicodeString name_, returnType_;
    QarListValQarUnicodeString argumentTypes_, packages_;
    int methodType_, hasVariableArgsNb_;
    unsigned char visibility_;
};

using QarListValQarZebFunctionAsText = QarListVal<QarZebFunctionAsText>;
