#pragma once

#include "QarIDesignTable.h"
#include "QarUnicodeString.h"

#include <exception>
#include <utility>

class QarZebSheet;

// What a design table has read of its file, and why it may be unable to read more. Meanwhile the table goes on
// with the cells that it has.
class QarZebTableFile
{
    enum class Cells {
        Unread,    // until somebody needs them
        Unfetched, // not read yet either, and data management has to fetch the file first
        Read,      // from the file, or from the copy that the document keeps
    };
    enum class Access {
        Free,
        Refused, // the file is there, but isn't to be read before the user allows it
        Missing, // the file isn't there or can't be read, and the document has no copy of its cells
    };

  public:
    explicit QarZebTableFile(const QarIDesignTable& table) : table_(table) {}

    // Whether Load has nothing to do: the table has its cells, or the file is missing.
    bool IsLoaded() const { return cells_ == Cells::Read || IsMissing(); }
    bool IsUnfetched() const { return cells_ == Cells::Unfetched; }
    void FetchFirst() { cells_ = Cells::Unfetched; }
    // True when the file has other cells than those that the document knew.
    bool Load();
    // For a table that an undo has brought back. The document doesn't learn of a changed file yet.
    void LoadAgain();
    // Reads the file, also again if it has changed since. False when that fails.
    bool Read();
    // From now on the sheet's present cells count as read, so that no Load comes between while the caller reads the
    // file. If he gives up, or the user stops it, the former state comes back.
    class Reading
    {
      public:
        explicit Reading(QarZebTableFile& file) : file_(file), former_(std::exchange(file.cells_, Cells::Read)) {}
        Reading(const Reading&) = delete;
        ~Reading()
        {
            if (std::uncaught_exceptions() > errors_) GiveUp();
        }
        void GiveUp() { file_.cells_ = former_; }
        bool MustFetch() const { return former_ == Cells::Unfetched; }

      private:
        QarZebTableFile& file_;
        const Cells former_;
        const int errors_ = std::uncaught_exceptions();
    };
    // The cells are read again when somebody needs them. The sheet may have another file by now.
    void Forget();

    bool IsMissing() const { return access_ == Access::Missing; }
    void SetMissing(bool isMissing) { access_ = isMissing ? Access::Missing : Access::Free; }
    // Whether the file was refused at the last call of IsRefused, and whether it is now. IsRefused tells the user of a
    // new refusal.
    bool WasRefused() const { return access_ == Access::Refused; }
    bool IsRefused();
    void TellOfRefusal() const;

    // The table doesn't follow the file as it was changed at that date. The next reading forgets this.
    void Ignore(const QarUnicodeString& date) { ignoredDate_ = date; }
    bool IsIgnored(const QarUnicodeString& date) const { return date == ignoredDate_; }

  private:
    QarZebSheet* Sheet() const;

    const QarIDesignTable& table_;
    Cells cells_ = Cells::Unread;
    Access access_ = Access::Free;
    QarUnicodeString ignoredDate_;
};
