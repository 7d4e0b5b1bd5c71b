#pragma once

#include "QarIZebFvar.h"
#include "QarIZebType.h"

class QarZebMajordome;

// A value in a text, or one that is to stand there, read on its own: for advice that writes it in another way.
struct QarZebPartOfText {
    // The names are those of the whole text, and perhaps one more.
    QarZebPartOfText(QarZebMajordome& names, const QarUnicodeString& text, const QarIZebFvar_var& variable = NULL_var);

    bool IsList() const;
    bool IsText() const { return type && type->IsaString(); }
    bool IsTruth() const { return type && type->IsaBoolean(); }

    QarUnicodeString own;      // as this language writes it. Empty when it can't be read
    QarIZebType_var type;      // that a parameter needs to take it with its unit. Null when only the run tells it
    QarIZebType_var itemsType; // of a list, if all its items share one
};

// What a quantity is divided by, with the unit in which `print` shows that: 5mm for 5, where other languages count
// lengths in millimetres. As it is where it has a unit, and where nothing is measured.
QarUnicodeString QarZebDivisorWithUnit(const QarUnicodeString& divisor, const QarUnicodeString& dividend,
                                       QarZebMajordome& names);
