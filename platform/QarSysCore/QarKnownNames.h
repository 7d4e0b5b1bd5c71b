#pragma once

#include "QarBaseUnknown.h"

#include <cstdint>

// For whoever remembers what components are called. What was read holds as long as the version stays, provided that all
// it depends on was noted before: each of these that gets another name, place or access right, that ends or comes back
// makes a new version. Others, such as new ones, don't.
class QarKnownNames
{
  public:
    static std::uint64_t Version() { return version_; }
    static void Note(const QarBaseUnknown& component) { component.main_->isNameKnown_ = true; }
    static void Change(const QarBaseUnknown& component)
    {
        if (!component.main_->isNameKnown_) return;
        component.main_->isNameKnown_ = false; // until it is noted again
        ++version_;
    }

  private:
    static inline std::uint64_t version_ = 1;
};
