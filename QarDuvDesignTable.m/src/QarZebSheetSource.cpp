/*
 * Tracks whether the workbook file behind a sheet has changed and whether it may be read or
 * written. The document keeps the file's date, a digest of its bytes, the headers and a digest of
 * the cells in `feature_`, while `reading_` describes the last reading and `seen_` the file as
 * last looked at. Checks go from cheap to costly: state or date first, then the digest of the
 * whole file. After an undo the document can fall behind the cells in memory; two hooks then mark
 * the readers of those cells and let the tables follow. Rights are asked for the table that owns
 * the sheet, or for the sheet itself without one.
 */
#include "QarZebSheet.h"

#include "QarDocumentServices.h"
#include "QarFiles.h"
#include "QarFollowing.h"
#include "QarIDesignTable.h"
#include "QarISpecAttribute.h"
#include "QarLinkableNames.h"
#include "QarOleLink.h"
#include "QarQuickDigest.h"
#include "QarSpecObject.h"
#include "QarTime.h"
#include "QarZebDesignTable.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebReaders.h"
#include "QarZebRefusals.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebScriptScreen.h"
#include "QarZebSpecKeys.h"
#include "ZVRSysHash.h"

#include <string>
#include <vector>

// The file of a sheet: whether it has changed, and whether it can be read and written.

namespace
{
// Documents store "New" and the seconds since 1970. Older ones have "%Y%m%d%H%M%S" in local time, of which only minutes
// and seconds are compared: the clock may have changed to summer time since.
constexpr const char* current = "New";

// An older stamp consists of digits, so finding the word is enough to tell the two forms apart.
bool IsCurrent(const QarUnicodeString& stored) { return stored.SearchSubString(current) >= 0; }

std::int64_t SecondsOf(const QarUnicodeString& stamp)
{
    std::int64_t seconds = 0;
    // Skips the three letters of "New": "New1700" gives 1700.
    stamp.SubString(3, -1).ConvertToNum("%ld", seconds);
    return seconds;
}

QarUnicodeString MinutesAndSeconds(std::int64_t seconds) { return QarTime(seconds).Format("%M%S"); }

QarUnicodeString Shown(const QarUnicodeString& stored)
{
    if (IsCurrent(stored)) return QarTime(SecondsOf(stored)).Format(QarZebSheet::shownDate);
    const auto part = [&](int first, int count) { return stored.SubString(first, count); };
    return part(6, 2) + "/" + part(4, 2) + "/" + part(0, 4) + " " + part(8, 2) + ":" + part(10, 2) + ":" + part(12, 2);
}

bool IsOtherDate(const QarUnicodeString& stored, const QarUnicodeString& date)
{
    if (IsCurrent(stored)) return stored != date;
    // Offset 10 skips year, month, day and hour. A stamp that ends in 142530 gives "2530", which
    // still matches a file now shown at 13:25:30. `date` must have the newer form, as DateOfFile
    // returns it.
    return stored.SubString(10, 4) != MinutesAndSeconds(SecondsOf(date));
}
} // namespace

QarUnicodeString QarZebSheet::StoredDate() const
{
    return feature_ ? feature_->GetString(QARZEB_SPECKEY_filedate) : QarUnicodeString();
}

QarUnicodeString QarZebSheet::DateOfFile()
{
    std::int64_t modified = 0;
    const QarUnicodeString path = GetSourceFilePath();
    // An empty result stands for a missing path or file, and callers test for it before they
    // compare.
    if (!path.GetLengthInChar() || FAILED(QarFileStat(path, modified))) return {};
    return current + QarNumberText(modified);
}

QarZeb::Boolean QarZebSheet::CompareAndUpdateFileDate()
{
    const QarUnicodeString date = DateOfFile(), stored = StoredDate();
    if (!date.GetLengthInChar() || !feature_) return QarZeb::True;
    // Compared before the new date is stored. An older stamp of the same time isn't another date,
    // yet the text differs, so it is rewritten in the newer form without being reported as a
    // change.
    const bool isOther = IsOtherDate(stored, date);
    // Has to live until the function returns, so that it covers the storing of the date.
    const QarFollowing thatIsNoStepOfTheUser(QarFollowing::Relations);
    if (stored != date) feature_->SetString(QARZEB_SPECKEY_filedate, date);
    // False means changed. A first date, with nothing stored before, counts as unchanged.
    return isOther && stored.GetLengthInChar() ? QarZeb::False : QarZeb::True;
}

QarUnicodeString QarZebSheet::ShownFileDate()
{
    const QarUnicodeString date = DateOfFile();
    return date.GetLengthInChar() ? Shown(date) : QarUnicodeString();
}

int QarZebSheet::IsFileModified(QarUnicodeString& storedDate, QarUnicodeString& fileDate)
{
    const QarUnicodeString date = DateOfFile(), stored = StoredDate();
    storedDate = Shown(stored);
    fileDate = {};
    if (!date.GetLengthInChar()) return 0;
    fileDate = Shown(date);
    QarUnicodeString digest;
    // The file is read only if its date differs. Without a stored digest HasFileContentChanged
    // gives -1, which counts as true here, so the date alone decides. A false copy counts as
    // modified even when the date is the same.
    return (IsOtherDate(stored, date) && HasFileContentChanged(digest)) || HasFalseCopy();
}

// The digest

HRESULT QarZebSheet::GenerateCheckSum(const QarUnicodeString& path, QarUnicodeString& digest)
{
    std::string bytes;
    if (FAILED(QarReadFile(path, bytes))) return E_FAIL;
    return ZVRSysHash_Digest(2, bytes.data(), bytes.size(), digest);
}

HRESULT QarZebSheet::SynchronizeFileCheckSum(const QarUnicodeString& digest)
{
    if (!feature_) return E_FAIL;
    // The attribute has to exist before its key is fetched for reading and writing. An equal
    // digest isn't written again, which leaves the document untouched.
    if (!feature_->GetKey(checkSum)) feature_->AddAttribute(checkSum, TCText);
    const QarISpecAttrKey_var key = feature_->GetKey(checkSum);
    return feature_->GetString(key) == digest ? S_OK : feature_->SetString(key, digest);
}

void QarZebSheet::NoteReading(const QarUnicodeString& digest)
{
    // Set before the early return, so that HasUnseenContent stops reporting this file even when
    // the document knows the content already. An empty digest never counts as known.
    seen_ = {reading_.file, digest};
    const bool isKnown = digest.GetLengthInChar() && digest == StoredDigest();
    if (!feature_ || isKnown) return; // else the document would change by being looked at
    StoreContent(digest);
    if (StoredDate() != reading_.date) feature_->SetString(QARZEB_SPECKEY_filedate, reading_.date);
}

// They live as long as the process, like the constants of other keys.
const QarISpecAttrKey_var& QarZebSheet::headers =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get("Headers", TCList, TCText));
const QarISpecAttrKey_var& QarZebSheet::cellsDigest =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get("CellsDigest", TCText));

void QarZebSheet::StoreContent(const QarUnicodeString& digest)
{
    SynchronizeFileCheckSum(digest);
    // Documents may lack these two attributes, so they are required before anything is set.
    // `feature_` is used untested here; NoteReading has tested it.
    for (const QarISpecAttrKey_var& key : {headers, cellsDigest}) feature_->Require(key);
    if (Columns()) feature_->SetStrings(headers, Headers()); // else a program may just be writing the file
    feature_->SetString(cellsDigest, CopyMode() ? WholeCopy().CellsDigest() : Copy().CellsDigest());
}

QarZebSheetContent QarZebSheet::StoredContent() const
{
    if (!feature_) return {};
    // GetStrings hands over a list that must be freed, or null when there is none, which becomes
    // an empty list.
    const std::unique_ptr<QarListValQarUnicodeString> names(feature_->GetStrings(headers));
    return {StoredDigest(), feature_->GetString(cellsDigest), names ? *names : QarListValQarUnicodeString()};
}

// There can be millions of cells, for which the digest of files would take long.
QarUnicodeString QarZebSheet::Table::CellsDigest() const
{
    // Size and positions go in along with the texts, so that a text moved to another cell, or an
    // added empty line, counts as a change.
    QarQuickDigest digest;
    digest.Add(lines);
    digest.Add(width);
    for (const QarZebFilledCells* all : {&cells, &added})
        for (const auto& [line, place, text] : *all) {
            digest.Add(line);
            digest.Add(place);
            digest.Add(text);
        }
    return QarUnicodeString(std::to_string(digest.Value()));
}

// Also those that read it through its table.
void QarZebSheet::MarkReadersOfCells()
{
    QarZebMarkReaders(feature_);
    QarZebMarkReaders(feature_->GetFather());
}

QarUnicodeString QarZebSheet::StoredDigest() const
{
    const QarISpecAttrKey_var key = feature_ ? feature_->GetKey(checkSum) : QarISpecAttrKey_var();
    return key ? feature_->GetString(key) : QarUnicodeString();
}

int QarZebSheet::HasFileContentChanged(QarUnicodeString& digest)
{
    // Three results: 1 for changed, 0 for the same, -1 when there is no readable path or no stored
    // digest. A caller that tests for true takes -1 as changed. If the file can't be read,
    // `digest` stays empty and differs from a stored one.
    constexpr int unknown = -1;
    digest = {};
    const QarUnicodeString path = ReadablePath();
    if (!path.GetLengthInChar()) return unknown;
    GenerateCheckSum(path, digest);
    const QarUnicodeString stored = StoredDigest();
    return stored.GetLengthInChar() ? stored != digest : unknown;
}

QarUnicodeString QarZebSheet::DigestOfCells()
{
    // In copy mode, or before a copy has a digest, the cells count as those of the document.
    // Otherwise the copy's own digest tells, and an undo, which resets the document but not the
    // copy, makes the two differ.
    return CopyMode() || !copy_.digest.GetLengthInChar() ? StoredDigest() : copy_.digest;
}

// Holds only while the file is in the same state as when it couldn't be read; once it is saved
// again, a new attempt is worthwhile.
bool QarZebSheet::HasFailed() { return seen_.unreadable == QarFileState::Of(GetSourceFilePath()); }

bool QarZebSheet::HasUnseenContent()
{
    const QarFileState file = QarFileState::Of(GetSourceFilePath());
    // The cheap test: a missing file, one already looked at and one that failed in this state all
    // have nothing new to offer.
    if (file == QarFileState() || file == seen_.file || file == seen_.unreadable) return false;
    if (const QarZebDesignTable* table = Owner(); table && table->IsBroken()) return true;
    // What was last seen goes before what is stored, since the document can lag behind after an
    // undo.
    const QarUnicodeString stored = StoredDigest(), followed = seen_.digest.GetLengthInChar() ? seen_.digest : stored;
    QarUnicodeString digest, storedDate, fileDate;
    if (!followed.GetLengthInChar()) return IsFileModified(storedDate, fileDate); // only the date tells
    if (FAILED(GenerateCheckSum(ReadablePath(), digest))) return true;
    // If the document's copy already has this content, only a false copy is a reason to read
    // again.
    const bool isInCopy = CopyMode() && digest == stored;
    if (isInCopy ? HasFalseCopy() : digest != followed) return true;
    // The file was saved again with the same content. Noting its new state lets the next call end
    // at the cheap test above instead of reading the whole file.
    seen_ = {file, digest};
    return false;
}

void QarZebSheet::NoteOwnWrite()
{
    CompareAndUpdateFileDate();
    // Without this, the sheet's own write would look like a change from outside.
    seen_.file = QarFileState::Of(GetSourceFilePath());
}

bool QarZebSheet::IsBehindFile()
{
    QarUnicodeString digest;
    // A file that can't be read gives false, so it isn't taken for newer content.
    return SUCCEEDED(GenerateCheckSum(ReadablePath(), digest)) && digest != reading_.digest;
}

QarFolderLock QarZebSheet::LockOnceFollowed(const std::function<void()>& follow)
{
    // Keeps the loop finite. If `reading_` has digest A and the file B, `follow` runs once for B;
    // if the reading still isn't B, the second round meets B as `tried` and returns the lock. An
    // unreadable file gives an empty digest, which equals the initial `tried`, so the lock is
    // returned at once.
    QarUnicodeString tried; // the last content that `follow` has tried, perhaps in vain
    for (;;) {
        QarFolderLock folder(GetSourceFilePath());
        QarUnicodeString digest;
        GenerateCheckSum(ReadablePath(), digest);
        if (digest == reading_.digest || digest == tried) return folder;
        tried = digest;
        // The lock is released before `follow` reads the file, and another program may write in
        // between. That is why the next round locks and compares again.
        folder = {};
        follow();
    }
}

// While the file is missing, the document has no date for it.
bool QarZebSheet::NoteMissing(bool isMissing)
{
    const bool wasMissing = !StoredDate().GetLengthInChar();
    if (!feature_ || isMissing == wasMissing || !StoredDigest().GetLengthInChar()) return false;
    feature_->SetString(QARZEB_SPECKEY_filedate, isMissing ? QarUnicodeString() : DateOfFile());
    // True only when the file has come back. When it vanishes, the date is cleared and the result
    // is false. A sheet that never stored a digest is left alone.
    return wasMissing;
}

void QarZebSheet::TellOtherTables()
{
    const QarUnicodeString path = GetSourceFilePath();
    if (!path.GetLengthInChar()) return;
    // The tables are collected first and told afterwards, because telling them can change the list
    // of sheets that the first loop walks through.
    QarListValQarBaseUnknown_var tables; // sheets come and go while these follow
    for (const QarIZebSheet_var sheet : *QarZebRelationFeatureFactory::_SheetsList) {
        const QarISpecObject_var feature = sheet;
        if (feature && feature != feature_ && sheet->GetSourceFilePath() == path) tables.Append(feature->GetFather());
    }
    for (const QarIDesignTable_var table : tables)
        if (table) table->ManageSheetModifications(QarZeb::True);
}

// After an undo

bool QarZebSheet::IsAheadOfDocument() { return DigestOfCells() != StoredDigest(); }

void QarZebSheet::CatchUpDocument()
{
    if (!IsAheadOfDocument()) return;
    MarkReadersOfCells();
    NoteReading(DigestOfCells());
}

std::vector<QarVar<QarZebSheet>> QarZebSheet::FindAheadOf(const QarDocument& document)
{
    // Holds on to the sheets found, so that callers can go through them while the list of sheets
    // changes.
    std::vector<QarVar<QarZebSheet>> ahead;
    if (QarZebRelationFeatureFactory::_SheetsList)
        for (QarBaseUnknown* each : *QarZebRelationFeatureFactory::_SheetsList)
            if (auto* sheet = QarCast<QarZebSheet>(each);
                sheet && sheet->feature_ && sheet->feature_->GetDocument() == &document && sheet->IsAheadOfDocument())
                ahead.emplace_back(sheet);
    return ahead;
}

void QarZebSheet::MarkReadersAfterUndo(QarDocument& document)
{
    for (const QarVar<QarZebSheet>& sheet : FindAheadOf(document)) sheet->MarkReadersOfCells();
}

// Sheets come and go meanwhile.
void QarZebSheet::FollowFilesAfterUndo(QarDocument& document)
{
    for (const QarVar<QarZebSheet>& sheet : FindAheadOf(document)) sheet->TellTable();
}

// The initialiser runs when the module is loaded and registers both hooks; the value itself is
// never read. Marking belongs to the undo, reading the files to the update.
[[maybe_unused]] static const bool handedOver = [] {
    QarDocumentServices::SetUndoHook(&QarZebSheet::MarkReadersAfterUndo);
    QarDocumentServices::SetUpdateHook(&QarZebSheet::FollowFilesAfterUndo);
    return true;
}();

// Whether it can be used

QarIZebSheet::SourceStatus QarZebSheet::GetSourceStatus()
{
    constexpr int exists = 0, writable = 2, readable = 4;
    const QarUnicodeString path = GetSourceFilePath();
    const auto allows = [&](int mode) { return SUCCEEDED(QarFileAccess(path, mode)); };
    // The tests go from worst to best, and each relies on the ones before. A file that exists but
    // lacks a program or the right to read it is unreadable, not missing.
    if (!path.GetLengthInChar()) return SourceNoPath;
    if (!allows(exists) || !IsWithinReach(path)) return SourceNotFound;
    if (!allows(readable) || !HasProgram() || !MayRead(path)) return SourceUnreadable;
    return allows(writable) ? SourceWritable : SourceReadable;
}

QarUnicodeString QarZebSheet::WhyNoSheet(const QarUnicodeString& path)
{
    const bool hasProgram = QarHasProgramFor(QarWorkbookKindOf(GetFileExtensionName(path)));
    // The first reason that applies wins: a missing right hides a missing program, which hides a
    // missing sheet.
    const char* reason = QarLacksRightToRead(path) ? "NoRightToRead" : hasProgram ? "NoSheet" : "NoProgram";
    return QarDesignTableText(reason, {path});
}

bool QarZebSheet::MayRead(const QarUnicodeString& path) const
{
    // Without a feature or a path there is nothing to ask rights for. A refused file may still be
    // read if its digest equals the stored one, because the document then knows this content
    // already.
    if (!feature_ || !path.GetLengthInChar() || QarZebMayReadFile(TableOrItself(), path)) return true;
    const QarUnicodeString known = StoredDigest();
    QarUnicodeString digest;
    return known.GetLengthInChar() && SUCCEEDED(GenerateCheckSum(path, digest)) && digest == known;
}

bool QarZebSheet::IsKeptFromFile()
{
    const QarUnicodeString path = GetSourceFilePath();
    // A missing file isn't kept from the sheet, so existence is tested first.
    return QarFileAccess(path, 0) == 0 && !MayRead(path);
}

QarUnicodeString QarZebSheet::ReadablePath() { return IsKeptFromFile() ? QarUnicodeString() : GetSourceFilePath(); }

QarISpecObject_var QarZebSheet::TableOrItself() const
{
    const QarISpecObject_var table = feature_ ? feature_->GetFather() : QarISpecObject_var();
    return table ? table : QarISpecObject_var(feature_);
}

bool QarZebSheet::MayTake(const QarUnicodeString& path)
{
    const bool mayRead = MayRead(path);
    // A refusal implies that `feature_` is set, since MayRead returns true without it. Thus
    // TableOrItself can't be null here.
    if (!mayRead) QarZebRefusals::Note({TableOrItself()->GetDisplayName(), QarZebRefusals::Refusal::ReadFile, path});
    return mayRead;
}

// Unlike reading, writing has no exception for known content.
bool QarZebSheet::MayWrite() { return QarZebMayWriteFile(TableOrItself(), GetSourceFilePath()); }
