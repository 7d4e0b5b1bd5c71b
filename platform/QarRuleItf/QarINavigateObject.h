#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarINavigateObject);

// A node of the document's tree. Both operations give a new list.
class QarINavigateObject : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarINavigateObject)

    virtual QarListValQarUnicodeString* GetIdentificators() = 0;
    virtual QarListValQarBaseUnknown_var* GetChildren() = 0;
};
