/*
 * Lets callers reach a unit by its symbol alone, without naming a magnitude first.
 */
#pragma once

#include "QarKnowledgeInterfaces.h"

// Magnitudes and units by name.
class QarIParmDictionary : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmDictionary)

    virtual QarIZebType_var VoidType() const = 0;
    // Elements are typed only as QarBaseUnknown_var, so ask each for QarIZebMagnitude before using
    // it.
    virtual const QarListValQarBaseUnknown_var* Magnitudes() const = 0;
    virtual QarIZebMagnitude_var FindMagnitude(const QarUnicodeString& name) const = 0;
    virtual QarIZebUnit_var FindUnit(const QarUnicodeString& symbol) const = 0;
};
