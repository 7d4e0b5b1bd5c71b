#pragma once

#include "QarKnowledgeInterfaces.h"

// Relations and dimensional constraints. The kernel keeps it on the driven parameter, shows its text beside the value
// and asks before the user cuts the link; relations refuse with E_FAIL. Compared as an object with the relation of a
// parameter.
class QarIParmValuator : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmValuator)

    virtual QarUnicodeString Show() const = 0;
    virtual HRESULT AllowLinkRemoval(const QarIZebParm_var& parameter) = 0;
    virtual HRESULT RemoveLink(const QarIZebParm_var& parameter) = 0;
};
