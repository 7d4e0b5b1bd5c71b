#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIJuxSpecificTypeEditor);

// The editor window of one type of objects. The engine only finds it for others, and doesn't use it.
class QarIJuxSpecificTypeEditor : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxSpecificTypeEditor)
};
