#pragma once

#include "QarKnowledgeInterfaces.h"

// What a parameter measures. Every parameter answers it, plain numbers and texts too.
class QarIZebMKS : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebMKS)

    // Never null. At first the MKS() of the parameter's type; a QarZebParm constructed as Real without a value starts
    // unknown, since it is a local variable or the result of a function that may set no unit. Parameters from a
    // factory never do.
    virtual QarIZebMKSUnit_var GetMKS() const = 0;
    // Null: back to the first one. A known unit with exactly the exponents of a magnitude becomes that magnitude's
    // shared object.
    virtual QarZeb::Boolean SetMKS(const QarIZebMKSUnit_var& unit) = 0;
};
