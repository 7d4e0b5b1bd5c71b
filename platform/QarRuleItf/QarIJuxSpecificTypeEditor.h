#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIJuxSpecificTypeEditor);

// The editor window of one type of objects. Others only refer to it.
class QarIJuxSpecificTypeEditor : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxSpecificTypeEditor)
};
