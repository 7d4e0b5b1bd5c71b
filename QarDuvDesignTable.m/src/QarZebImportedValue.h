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
    // That takes all of them.
    QarIZebType_var Type() const;
    bool Fits(const QarIZebType_var& type) const;
    // Whether the parameter, whose type fits, takes the present one after Restrict.
    bool IsAllowed(const QarIZebParm_var& parameter) const;
    // Leaves it what it can take, if there is a list.
    void Restrict(const QarIZebParm_var& parameter) const;

  private:
    // Without the signs around it.
    QarUnicodeString Read(const QarUnicodeString& item);

    bool isText_ = false; // some item stands in quotes
    QarUnicodeString present_;
    std::vector<QarUnicodeString> authorized_; // none: any
};
