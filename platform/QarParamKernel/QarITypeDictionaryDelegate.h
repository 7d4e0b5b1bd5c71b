#pragma once

#include "QarKnowledgeInterfaces.h"

// Loads the types that users declare; asked of the type dictionary.
class QarITypeDictionaryDelegate : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITypeDictionaryDelegate)

    // Called once the package "UserDefinedType" exists.
    virtual void LoadUserTypes() = 0;
};
