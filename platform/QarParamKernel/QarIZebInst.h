#pragma once

#include "QarKnowledgeInterfaces.h"

// A value. Implemented by the kernel and by the engine's lists. A parameter copies the numbers it is given, and
// overwrites its own value only while nobody else holds it: what Value gave stays as it was, and writing a number
// allocates nothing. No reading of a plain value fails: one that makes no sense gives 0, False, an empty text or
// null. Lists raise the invalid-type error for scalar readings.
class QarIZebInst : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebInst)

    // Decides what parameter is made for the value. Null is tolerated.
    virtual QarIZebType_var Type() const = 0;
    // Display text: a text as it is, "true" or "false" in every language, an enumeration's text, a quantity with unit
    // ("50mm"), integers in full, reals with up to nine significant digits ("0.333333333", "3"), zero without sign.
    virtual QarUnicodeString Show() const = 0;
    virtual QarZeb::Boolean AsBoolean() const = 0;
    // A real is cut towards zero and clamped; an enumeration gives its number.
    virtual int AsInteger() const = 0;
    // Storage units; of an integer, too. Reads back exactly what was written.
    virtual double AsReal() const = 0;
    // Text that Valuate takes back; a text as it is; "true" or "false".
    virtual QarUnicodeString AsString() const = 0;
    // The object held; null for none and for plain values, never an error.
    virtual QarBaseUnknown_var AsObject() const = 0;
    // True when equal, numbers within a relative 1e-8.
    virtual QarZeb::Boolean Compare(const QarIZebInst_var& other) const = 0;
};
