#pragma once

#include "QarIParmPublisher.h"
#include "QarKnownPlaces.h"

// The visible parameters below a publisher, in the order in which they lie there. They are only read again after a
// change that is more than a new parameter or relation.
class QarKnownParameters : private QarKnownPlaces::Follower
{
  public:
    // `isRecursive`: also those of the publishers below it.
    QarKnownParameters(const QarIParmPublisher_var& root, bool isRecursive);
    const QarListValQarBaseUnknown_var& Read();

  private:
    void Arrived(QarBaseUnknown& feature, std::uint64_t before) override;
    // These are false when only a new reading tells the place.
    bool Add(const QarISpecObject_var& feature);
    bool AddThoseOf(const QarIParmPublisher_var& publisher, const QarISpecObject_var& father);
    // The last one at any depth below the father. 0 when nobody tells.
    int LastBelow(const QarISpecObject_var& father) const;

    const QarIParmPublisher_var root_;
    const bool isRecursive_;
    QarListValQarBaseUnknown_var parameters_;
    int ofRoot_ = 0;            // how many of them; they come first
    std::uint64_t version_ = 0; // of QarKnownPlaces, with parameters
};
