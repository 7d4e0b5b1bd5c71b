#pragma once

#include "QarIParmPublisher.h"
#include "QarZebNameIndex.h"

#include <cstdint>
#include <vector>

// Finds the parameters that texts may name, and reads each name once: for all texts that are parsed one after the other
// with the same parameters, also when further ones have joined the list at its end. Whatever else has changed with the
// list, the names, places or access rights is noticed.
//
// Holds none of the parameters.
class QarZebCandidateNames
{
  public:
    // The position of the first candidate with that name, as seen from the publisher; 0 when there is none. Invisible
    // parameters have no name, nor do other objects. Reads no more names than it needs.
    int Find(const QarUnicodeString& name, const QarListValQarBaseUnknown_var& candidates,
             const QarIParmPublisher_var& publisher, QarNameForm form = QarNameForm::AsWritten);
    // The names of all candidates, in their order.
    const std::vector<QarUnicodeString>& ReadAll(const QarListValQarBaseUnknown_var& candidates,
                                                 const QarIParmPublisher_var& publisher);

  private:
    void Follow(const QarListValQarBaseUnknown_var& candidates, const QarIParmPublisher_var& publisher);
    void Restart(const QarIParmPublisher_var& publisher);
    void Keep(int count);
    void Read(const QarBaseUnknown_var& candidate, const QarIParmPublisher_var& publisher);

    // What the names hold for
    std::uint64_t version_ = 0, edition_ = 0;
    const QarBaseUnknown* publisher_ = nullptr;

    std::vector<const QarBaseUnknown*> candidates_; // whose names were read, to compare with. They may be deleted.
    QarZebNameIndex names_;
};
