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
    // Take in what has arrived, without reading all again. False when its place in the list isn't known.
    bool Add(const QarISpecObject_var& feature);
    bool AddThoseOf(const QarIParmPublisher_var& publisher, const QarISpecObject_var& father);
    // The position of the last parameter at any depth below the father; 0 when it isn't known.
    int LastBelow(const QarISpecObject_var& father) const;

    const QarIParmPublisher_var root_;
    const bool isRecursive_;
    QarListValQarBaseUnknown_var parameters_;
    int ofRoot_ = 0;            // how many of them lie directly in the root; they come first
    std::uint64_t version_ = 0; // of QarKnownPlaces, with parameters
};
