#pragma once

#include "QarIDesignTable.h"
#include "QarUnicodeString.h"

#include <utility>

class QarZebSheet;

// What a design table has read of its file, and what keeps it from reading more. It goes on with what it has.
class QarZebTableFile
{
    enum class Cells {
        Unread,    // until somebody needs them
        Unfetched, // like these, but data management gives the file first
        Read,      // from the file, or from the copy that the document keeps
    };
    enum class Access {
        Free,
        Refused, // the file is there, but isn't to be read before the user allows it
        Missing, // and the document has no copy
    };

  public:
    explicit QarZebTableFile(const QarIDesignTable& table) : table_(table) {}

    // Whether Load has nothing to do: the table has its cells, or there are none.
    bool IsLoaded() const { return cells_ == Cells::Read || IsMissing(); }
    bool IsUnfetched() const { return cells_ == Cells::Unfetched; }
    void FetchFirst() { cells_ = Cells::Unfetched; }
    // True when the file has others than those that the document knew.
    bool Load();
    // Also again. False when that fails.
    bool Read();
    // From now on the cells that the sheet has count as read, so that nobody loads others meanwhile. Gives what they
    // were before, for whoever then fails to read the file.
    Cells StartReading() { return std::exchange(cells_, Cells::Read); }
    void GiveUpReading(Cells former) { cells_ = former; }
    // It may be another file, too.
    void Forget();

    bool IsMissing() const { return access_ == Access::Missing; }
    void SetMissing(bool isMissing) { access_ = isMissing ? Access::Missing : Access::Free; }
    // When somebody looked last, and now. The user hears of a refusal that is new.
    bool WasRefused() const { return access_ == Access::Refused; }
    bool IsRefused();
    void TellOfRefusal() const;

    // The user doesn't want the version of that date, unless somebody reads it.
    void Ignore(const QarUnicodeString& date) { ignoredDate_ = date; }
    bool IsIgnored(const QarUnicodeString& date) const { return date == ignoredDate_; }

  private:
    QarZebSheet* Sheet() const;

    const QarIDesignTable& table_;
    Cells cells_ = Cells::Unread;
    Access access_ = Access::Free;
    QarUnicodeString ignoredDate_;
};
