#pragma once

#include "QarKnowledgeInterfaces.h"

// A link to a source outside the document, which the user can cut.
class QarIBreak : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBreak)

    // 0 nothing to break, 1 breakable, 2 broken.
    virtual HRESULT BreakStatus(int& status) = 0;
    virtual HRESULT Break() = 0;
};
