#pragma once

#include "QarIZebFvar.h"
#include "QarIZebType.h"

class QarZebMajordome;

// A value in a text, or one that is to stand there, read on its own: for advice that depends on what it gives.
struct QarZebTextPart {
    // The names are those of the text around it, and perhaps one more.
    QarZebTextPart(QarZebMajordome& names, const QarUnicodeString& text, const QarIZebFvar_var& variable = NULL_var);

    bool IsList() const;
    bool IsText() const { return type && type->IsaString(); }
    bool IsTruth() const { return type && type->IsaBoolean(); }

    QarUnicodeString own;      // the value as this language writes it. Empty when it can't be read
    QarIZebType_var type;      // that a parameter needs to take it. Null when only the run tells it
    QarIZebType_var itemsType; // of a list, if all its items share one
};
