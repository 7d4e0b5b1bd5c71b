#pragma once

#include "QarKnowledgeInterfaces.h"

// Types and units as the language sees them.
class QarZebDictionary
{
  public:
    // Null when unknown. Types have one name in all packages.
    QarIZebType_var FindType(const QarUnicodeString& name, const QarUnicodeString& package, int flag) const;
    void AddType(const QarIZebType_var& type);
    // Both or none.
    QarZeb::Boolean FindUnit(const QarUnicodeString& symbol, QarIZebType_var& type, QarIZebUnit_var& unit) const;
    const QarListValQarBaseUnknown_var* Magnitudes() const;
    // Not null: the dictionary is set up.
    QarBaseUnknown_var GetRoot() const;
};
