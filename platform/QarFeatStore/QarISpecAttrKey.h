#pragma once

#include "QarKnowledgeInterfaces.h"

// Kinds of attributes. Callers pass and compare the numbers.
enum TCKind {
    TCReal = 7,
    TCBoolean = 8,
    TCConfiguration = 10,
    TCOctets = 11,
    TCText = 18,
    TCReference = 23, // to a feature
    TCLink = 24,      // to any linkable object, also of another document
    TCList = 25,
    TCComponent = 26, // an owned feature
    TCInteger = 28
};

// Names an attribute. One object for each name, kind and element kind: keys are compared by identity and work on every
// feature that has the attribute, so that reading compares no texts.
class QarISpecAttrKey : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecAttrKey)

    virtual QarUnicodeString GetName() const = 0;
    virtual int GetKind() const = 0;
    // Of a list: kind of its entries, else 0.
    virtual int GetElementKind() const = 0;
};
