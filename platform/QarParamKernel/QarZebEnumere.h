/*
 * Keeps the texts in the order in which the constructor gets them, so that the number of a text is
 * its place in that list.
 */
#pragma once

#include "QarIEnumere.h"
#include "QarZebVolatileType.h"

// An enumeration type with its texts.
class QarZebEnumere : public QarZebVolatileType, public virtual QarIEnumere
{
    QAR_CLASS(QarZebEnumere, QarZebVolatileType, QarIEnumere)
  public:
    QarZebEnumere(const QarUnicodeString& name, const QarIZebType_var& super, std::initializer_list<const char*> texts)
        : QarZebVolatileType(name, name, super)
    {
        for (const char* text : texts) texts_.Append(text);
    }

    int Size() const override { return texts_.Size(); }
    QarUnicodeString GetText(int number) const override
    {
        // The list counts from 1: with three texts, 1 to 3 have one, while 0 and 4 give an empty
        // text.
        return number >= 1 && number <= Size() ? texts_[number] : QarUnicodeString();
    }
    int GetNumber(const QarUnicodeString& text) const override { return texts_.Locate(text); }

  private:
    QarListValQarUnicodeString texts_;
};
