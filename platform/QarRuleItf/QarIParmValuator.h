#pragma once

#include "QarKnowledgeInterfaces.h"

// Drives a parameter: a relation or a dimensional constraint. The parameter keeps it, shows its text beside the value
// and asks it before the user cuts the link.
class QarIParmValuator : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmValuator)

    virtual QarUnicodeString Show() const = 0;
    // Relations refuse both with E_FAIL.
    virtual HRESULT AllowLinkRemoval(const QarIZebParm_var& parameter) = 0;
    virtual HRESULT RemoveLink(const QarIZebParm_var& parameter) = 0;
};
