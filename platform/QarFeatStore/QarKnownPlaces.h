#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarMetaClass.h"

#include <cstdint>
#include <vector>

// For whoever keeps a list of the relations, sets and the like below a publisher. It holds as long as the version
// stays: each of these that gets another father, place or access right makes a new version, in whatever document.
// Parameters, of which there are many more, only make a new version for those who keep them, too.
class QarKnownPlaces
{
  public:
    // Hears of each new feature, to add it to a list without reading all again.
    class Follower
    {
      public:
        Follower() { followers_.push_back(this); }
        Follower(const Follower&) = delete;
        virtual ~Follower() { std::erase(followers_, this); }
        // The feature has got its first father, as the last child. `before`: the version with parameters until then.
        virtual void Arrived(QarBaseUnknown& feature, std::uint64_t before) = 0;
    };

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
    static void Arrive(QarBaseUnknown& feature)
    {
        const std::uint64_t before = VersionWithParameters();
        Change(feature);
        if (before == VersionWithParameters()) return;
        for (Follower* follower : followers_) follower->Arrived(feature, before);
    }
    // Of features that nobody names: a document opens or closes, or a step is undone.
    static void ChangeMany() { ++version_; }

  private:
    static inline std::uint64_t version_ = 1, parameters_ = 0;
    static inline std::vector<Follower*> followers_;
};
