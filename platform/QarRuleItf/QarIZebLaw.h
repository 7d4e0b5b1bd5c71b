#pragma once

#include "QarKnowledgeInterfaces.h"

#include <memory>

class QarCompositeLaw;

// A relation that is a function of one variable.
class QarIZebLaw : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebLaw)

    // Called with the variable and the parameter that gets the result.
    virtual QarIZebFunction_var GetFunction() = 0;
    // Always from 0 to 1.
    virtual void GetDomain(double& start, double& end) = 0;
    // For the geometric modeler. The law keeps it; null where there is no geometry.
    virtual QarCompositeLaw* ComputesCompositeLaw() = 0;

    // The parameters that stand for the variable and the result.

    // New list.
    virtual QarListValQarBaseUnknown_var* GetFormalParameters() = 0;
    virtual void AddFormalParameter(const QarIZebParm_var& parameter) = 0;
    virtual void RemoveFormalParameter(const QarIZebParm_var& parameter) = 0;
};

inline QarListValQarBaseUnknown_var QarFormalParametersOf(const QarIZebLaw_var& law)
{
    return *std::unique_ptr<const QarListValQarBaseUnknown_var>(law->GetFormalParameters());
}
