#pragma once

#include "QarIParmPublisher.h"
#include "QarISpecObject.h"

// For the suite's other libraries: puts an element into a publisher of a document, or takes it out.
class QarZebSharedServices
{
  public:
    static void AppendElement(const QarIParmPublisher_var& publisher, const QarBaseUnknown_var& element)
    {
        if (QarISpecObject_var(publisher)) publisher->Append(element);
    }
    static void RemoveElement(const QarIParmPublisher_var& publisher, const QarBaseUnknown_var& element)
    {
        if (QarISpecObject_var(publisher)) publisher->RemoveChild(element);
    }
};
