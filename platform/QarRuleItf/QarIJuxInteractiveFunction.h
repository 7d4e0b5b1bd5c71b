#pragma once

#include "QarKnowledgeInterfaces.h"

// A method that a user has written. The method editor sets its name and the way it is called before its signature is
// asked for; whoever offers it to texts gives the signature to the type dictionary.
class QarIJuxInteractiveFunction : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxInteractiveFunction)

    // Calling it runs the method. Made once; null when the declaration isn't one of a method.
    virtual QarIZebSignature_var BuildMethodSignature() = 0;
    virtual void WriteMethodName(const QarUnicodeString& name) = 0;
    virtual QarUnicodeString ReadMethodName() = 0;
    // 1: texts call it as a method of its first argument. 0: as a function.
    virtual int ReadMethodFlag() = 0;
    virtual void WriteMethodFlag(int method) = 0;
};
