#pragma once

#include "QarNameForms.h"
#include "QarZebKeyIndex.h"

// The places of names in the order of their arrival, from 0; of equal ones, the first.
class QarZebNameIndex
{
  public:
    int Size() const { return names_.Size(); }
    const std::vector<QarUnicodeString>& Keys() const { return names_.Keys(); }

    // -1 when it isn't there.
    int Find(const QarUnicodeString& name, QarNameForm form) const
    {
        if (const int place = names_.Find(name); place >= 0 || form == QarNameForm::AsWritten) return place;
        return forms_.Find(name, form, [this](const QarUnicodeString& written) { return names_.Find(written) + 1; }) -
               1;
    }
    void Add(const QarUnicodeString& name)
    {
        names_.Add(name);
        forms_.Add(name);
    }
    // Forgets the last ones.
    void Shorten(int size)
    {
        for (int place = size; place < Size(); ++place) forms_.Remove(Keys()[place]);
        names_.Shorten(size);
    }

  private:
    QarZebKeyIndex<QarUnicodeString> names_;
    QarNameForms forms_;
};
