#pragma once

#include "QarIZebType.h"
#include "QarUnicodeString.h"

class QarZebMajordome;

// A list as a text names or computes it, and how the text has to ask for its items.
class QarZebListText
{
  public:
    // The names are those of the text. They stay the caller's.
    QarZebListText(QarZebMajordome& names, const QarUnicodeString& list);

    // False when it is no list. The others then give nothing, either.
    explicit operator bool() const { return own_.GetLengthInChar(); }
    const QarUnicodeString& Own() const { return own_; }
    // Of the items. Null when they don't share one, or there are none yet.
    const QarIZebType_var& Type() const { return type_; }

    // The item at a place, counted from 1.
    QarUnicodeString At(const QarUnicodeString& place) const;
    // 0 when it isn't there.
    QarUnicodeString PlaceOf(const QarUnicodeString& value) const;
    // Of numbers. The function is "min" or "max".
    QarUnicodeString Extreme(const QarUnicodeString& function) const;

    // The items for which the condition holds, and what is computed from each. Both call it by that name.
    QarZebListText Filter(const QarUnicodeString& item, const QarUnicodeString& condition) const;
    QarZebListText Extract(const QarUnicodeString& item, const QarUnicodeString& value) const;
    // Whether a value that names the item is true or false.
    bool IsTruth(const QarUnicodeString& item, const QarUnicodeString& value) const;
    // The condition with the unit in which the items are shown, where it compares them to numbers without any: w > 3
    QarUnicodeString WithUnits(const QarUnicodeString& item, const QarUnicodeString& condition) const;

  private:
    QarZebListText(QarZebMajordome& names, const QarUnicodeString& own, const QarIZebType_var& type)
        : names_(names), own_(own), type_(type)
    {
    }
    QarIZebType_var TypeToRead() const;

    QarZebMajordome& names_;
    QarUnicodeString own_;
    QarIZebType_var type_;
};
