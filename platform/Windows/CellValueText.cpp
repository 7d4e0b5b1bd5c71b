/*
 * Turns a cell's value into text through ReadVariant with two formatting flags.
 */
#include "CellValueText.h"

QarUnicodeString CellValueText(const any& value)
{
    QarUnicodeString text;
    ReadVariant(*value, text, VARIANT_ALPHABOOL | VARIANT_SHORTREAL);
    return text;
}
