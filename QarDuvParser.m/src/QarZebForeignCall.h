#pragma once

#include "QarIZebSignature.h"
#include "QarZebWayOut.h"
#include "QarZebWords.h"

class QarZebMajordome;

// A function as other languages call it: len(a) is a.Length() here. The advice writes the whole call with its
// arguments, so that it can be typed as it stands.
class QarZebForeignCall
{
  public:
    // The one whose name stands at that position of the text that the majordome has read. For a method, its object
    // stands before it.
    QarZebForeignCall(QarZebMajordome& names, int position);

    // Empty for a function that no other language has.
    QarZebWayOut Instead() const;
    // For abs(3,5mm), where the comma belongs to the number: its unit tells that, unless there is an argument too many.
    QarZebWayOut InsteadOfComma(bool isTooMuch) const;
    // The same call for a function, method or attribute that has the name, but is called in another way.
    QarZebWayOut As(const QarIZebSignature_var& called) const;
    // In a pattern such as "$1**$2", perhaps with a note from the catalog.
    QarZebWayOut Write(std::u16string_view pattern, const char* note = nullptr) const;

  private:
    // For those that no pattern can tell. Empty for others.
    QarZebWayOut InsteadOfMethod() const;
    QarZebWayOut InsteadOfFunction() const;

    QarZebWayOut InsteadOfFormatted(const QarUnicodeString& own, const QarUnicodeString& format) const;
    // A text that is joined behind the call. Empty for none.
    QarUnicodeString TextBehind() const;

    QarZebMajordome& names_;
    QarZebWords words_;
    std::size_t name_, begin_, end_; // of the whole call
    bool hasObject_ = false;
    std::vector<QarUnicodeString> arguments_;
};
