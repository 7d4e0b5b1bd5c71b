#pragma once

#include "QarListVal.h"

#include <unordered_map>
#include <vector>

// Keeps values that objects had at one time, in the order in which they came. Positions count from 1.
class QarJUXObjectVersionKeeper
{
  public:
    virtual ~QarJUXObjectVersionKeeper() = default;

    // 1 when it is new and was taken.
    virtual int AddToList(const QarBaseUnknown_var& object, const QarBaseUnknown_var& value) = 0;
    // Its position, or 0.
    virtual int IsInList(const QarBaseUnknown_var& object) const;
    // The same; the value stays as it is when the object isn't kept.
    virtual int GetValue(const QarBaseUnknown_var& object, QarBaseUnknown_var& value) const;
    // Appends them.
    virtual int GetAllObjects(QarListValQarBaseUnknown_var& objects) const;
    virtual void EmptyList();

  protected:
    void Keep(const QarBaseUnknown_var& object, const QarBaseUnknown_var& value);

  private:
    struct Record {
        QarBaseUnknown_var object, value;
    };

    std::vector<Record> records_;
    std::unordered_map<const QarBaseUnknown*, int> positions_;
};
