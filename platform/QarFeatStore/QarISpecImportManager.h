#pragma once

#include "QarKnowledgeInterfaces.h"

class QarPathElement;

// Asked when an element of another part was selected.
class QarISpecImportManager : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecImportManager)

    // 0 refuses it.
    virtual int Import(QarPathElement* path, QarPathElement* activePath) = 0;
};
