/*
 * Finds the place of a candidate by its name, reading names only as far as a search needs them and
 * keeping them for the next one. Find and ReadAll first call Follow, which drops what no longer
 * holds, and then Read for what is missing. candidates_ and names_ grow and shrink together: index
 * i in both belongs to candidate i + 1, since the list counts from 1.
 */
#include "QarZebCandidateNames.h"

#include "QarIProxyObject.h"
#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarKnownNames.h"
#include "QarZebParmSpec.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
// With all that its name may depend on: what it stands for, and what is above it.
void Note(const QarBaseUnknown_var& object)
{
    // Ends the recursion, at the top of the tree as well as for an object that stands for no
    // other.
    if (!object) return;
    QarKnownNames::Note(*object);
    Note(QarTargetOf<QarIZebParm>(object));
    if (const auto* reference = QarCast<QarZebParmSpec>(object)) Note(QarISpecObject_var(reference->AsObject()));
    if (const QarISpecObject_var feature = object) Note(feature->GetFather());
}

QarUnicodeString NameOf(const QarIZebParm_var& parameter, const QarIParmPublisher_var& publisher)
{
    // An invisible parameter still takes up a place, with an empty name, so that the places of
    // those after it stay right.
    if (!parameter || parameter->UserAccess() == QarIZebParm::ParmInvisible) return {};
    return QarZebValueServices::SuppressBackQuote(parameter->RelativeName(publisher));
}
} // namespace

int QarZebCandidateNames::Find(const QarUnicodeString& name, const QarListValQarBaseUnknown_var& candidates,
                               const QarIParmPublisher_var& publisher, QarNameForm form)
{
    if (!name.GetLengthInChar() || !candidates.Size()) return 0; // no name stands for those that have none
    Follow(candidates, publisher);
    int place = names_.Find(name, QarNameForm::AsWritten);
    // Stops at the first match. With five candidates of which two are known, a name found on the
    // third leaves the last two unread.
    while (place < 0 && names_.Size() < candidates.Size()) {
        Read(candidates[names_.Size() + 1], publisher);
        place = names_.Find(name, QarNameForm::AsWritten);
    }
    // The requested form is tried only once all names are read and none matches as written, so
    // that an exact match wins even further down. Adding 1 turns the index into a place: 2 becomes
    // 3.
    return (place < 0 ? names_.Find(name, form) : place) + 1;
}

const std::vector<QarUnicodeString>& QarZebCandidateNames::ReadAll(const QarListValQarBaseUnknown_var& candidates,
                                                                   const QarIParmPublisher_var& publisher)
{
    Follow(candidates, publisher);
    while (names_.Size() < candidates.Size()) Read(candidates[names_.Size() + 1], publisher);
    return names_.Keys();
}

void QarZebCandidateNames::Follow(const QarListValQarBaseUnknown_var& candidates,
                                  const QarIParmPublisher_var& publisher)
{
    const bool areNamesSame =
        version_ == QarKnownNames::Version() && publisher_ == (publisher ? publisher->Identity() : nullptr);
    const std::uint64_t edition = candidates.Edition().Number();
    // An edition of 0 never counts as unchanged; the lists are then compared item by item.
    if (areNamesSame && edition && edition == edition_) return;
    if (!areNamesSame) Restart(publisher);
    const auto isSame = [](const QarBaseUnknown* known, const QarBaseUnknown* present) { return known == present; };
    // Only the common beginning is kept. If A, B, C are known and A, C are present, the mismatch
    // is at 1: A stays, and C is read again when needed.
    const auto [known, present] = std::ranges::mismatch(candidates_, candidates, isSame);
    Keep(static_cast<int>(known - candidates_.begin()));
    edition_ = edition;
}

void QarZebCandidateNames::Restart(const QarIParmPublisher_var& publisher)
{
    Keep(0);
    Note(publisher);
    publisher_ = publisher ? publisher->Identity() : nullptr;
    version_ = QarKnownNames::Version();
}

void QarZebCandidateNames::Keep(int count)
{
    candidates_.resize(count);
    names_.Shorten(count);
}

void QarZebCandidateNames::Read(const QarBaseUnknown_var& candidate, const QarIParmPublisher_var& publisher)
{
    // Noted before the name is read, so that a later change to anything the name depends on shows
    // in the version that Follow compares.
    Note(candidate);
    names_.Add(NameOf(candidate, publisher));
    candidates_.push_back(candidate);
}
