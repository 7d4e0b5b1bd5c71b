#pragma once

#include "QarZebDictionaryIndexElement.h"

// Walks through the functions of all packages.
class QarZebDictionaryIndexVisitor
{
  public:
    virtual ~QarZebDictionaryIndexVisitor() = default;

    // Once for each element.
    virtual void visit(QarZebDictionaryIndexElement& element) = 0;
    // Not 0 stops.
    virtual int isEndOfVisit() { return 0; }
    // 2: visit elements of this kind.
    virtual int isTypeToBeInspected(QarZebDictionaryIndex::predefined_types) { return 2; }
    virtual int visitNotInstalledElement(QarZebDictionaryIndexElement&) { return 0; }
    // With a name, the visit is a look-up: it only leads to functions of exactly this name.
    virtual const QarUnicodeString* GetSoughtName() const { return nullptr; }
};
