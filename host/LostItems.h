#pragma once

#include "QarISpecObject.h"

#include <vector>

// Tells the user which lists lose what a command deletes. Only before that they can be found.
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
