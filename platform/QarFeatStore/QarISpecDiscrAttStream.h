#pragma once

#include "QarISpecAttrKey.h"

// The values that an attribute may take, kept in a file: one a line, or pairs of a value and its companion. Integer
// results are 1 for success, else 0.
//
// Values of one column have a type: TCInteger (QarRawCollint), TCReal (QarRawColldouble) or TCText
// (QarListValQarUnicodeString). Reals are written as texts, with their unit.
class QarISpecDiscrAttStream : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecDiscrAttStream)

    // Also finds out what the file holds.
    virtual int SetSourceFile(const QarUnicodeString& path) = 0;
    virtual QarUnicodeString GetSourceFile() = 0;
    virtual QarZeb::Boolean SaveSourceFile() = 0;
    // Number of columns: 1, 2, or 0 for any other.
    virtual int IsStandard() = 0;
    // TCOctets for none of the three.
    virtual TCKind GetStandardType() = 0;
    // Of reals with a unit, by its name; empty for others.
    virtual QarUnicodeString GetMagnitude() = 0;
    virtual double GetTol() = 0;
    virtual QarUnicodeString GetMKSUnit() = 0;
    // They append to the lists. Without kind it is that of the file.
    virtual int GetDiscreteValues(QarListValQarUnicodeString& values, QarListValQarUnicodeString& companions) = 0;
    virtual int GetDiscreteValues(void** values, TCKind* kind) = 0;
    virtual int SetDiscreteValues(const QarListValQarUnicodeString& values,
                                  const QarListValQarUnicodeString& companions) = 0;
    virtual int SetDiscreteValues(TCKind kind, void* values) = 0;
    // The value with the unit in which the magnitude is shown.
    virtual QarUnicodeString AddUnitExtension(const QarUnicodeString& value, const QarUnicodeString& magnitude) = 0;
};
