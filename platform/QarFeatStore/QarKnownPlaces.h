#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarMetaClass.h"

#include <cstdint>

// For whoever keeps a list of the relations, sets and the like below a publisher. It holds as long as the version
// stays: each of these that gets another father, place or access right makes a new version, in whatever document.
// Parameters, of which there are many more, only make a new version for those who keep them, too.
class QarKnownPlaces
{
  public:
    static std::uint64_t Version() { return version_; }
    static std::uint64_t VersionWithParameters() { return version_ + parameters_; }
    static void Change(const QarBaseUnknown& feature)
    {
        QarMetaClass& type = *feature.GetMetaObject();
        if (!type.FindExtensions(IID_QarIZebParm).empty())
            ++parameters_;
        else if (!type.FindExtensions(IID_QarIParmPublisher).empty())
            ++version_;
    }
    // Of features that nobody names: a document opens or closes, or a step is undone.
    static void ChangeMany() { ++version_; }

  private:
    static inline std::uint64_t version_ = 1, parameters_ = 0;
};
