#pragma once

#include "QarISpecObject.h"

#include <vector>

// Tells the user which lists lose an item that a command deletes. Note has to find them before it is deleted.
class LostItems
{
  public:
    void Note(const QarISpecObject_var& item);
    void Tell() const;

  private:
    struct Loss {
        QarISpecObject_var list;
        QarUnicodeString item;
    };
    std::vector<Loss> losses_;
};
