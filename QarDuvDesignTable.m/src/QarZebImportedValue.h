#pragma once

#include "QarIZebParm.h"

#include <vector>

// The value of an imported parameter, as "20mm", or a list of all that it can take: "10mm;<20mm>;30mm". The one in
// brackets is the present one, else the first. What stands in quotes is a text, as "007".
class QarZebImportedValue
{
  public:
    explicit QarZebImportedValue(const QarUnicodeString& text);

    const QarUnicodeString& Present() const { return present_; }
    // The type that takes all values of the list.
    QarIZebType_var Type() const;
    bool Fits(const QarIZebType_var& type) const;
    // Whether a parameter of that type would take both alike, as 2cm and 20mm.
    bool IsSameAs(const QarZebImportedValue& other, const QarIZebType_var& type) const;
    // Whether the parameter, whose type fits, would take the present value after Restrict.
    bool IsAllowed(const QarIZebParm_var& parameter) const;
    // Lets the parameter take only the values of the list, if there is one.
    void Restrict(const QarIZebParm_var& parameter) const;

  private:
    // The item without brackets or quotes.
    QarUnicodeString Read(const QarUnicodeString& item);

    bool isText_ = false; // some item stands in quotes
    QarUnicodeString present_;
    std::vector<QarUnicodeString> authorized_; // empty: any value
};
