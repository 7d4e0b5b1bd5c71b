/*
 * Reads the cells of a design table's file through its sheet and tracks whether they are read,
 * still to be fetched, refused or missing. Load and LoadAgain hold a Reading, which counts the
 * cells as read at once and restores the former state if an exception passes. IsRefused asks the
 * sheet anew and tells the user only when a refusal begins.
 */
#include "QarZebTableFile.h"

#include "QarIExternalSourceControl.h"
#include "QarZebRunningText.h"
#include "QarZebSheet.h"

QarZebSheet* QarZebTableFile::Sheet() const
{
    const QarIZebSheet_var sheet = table_.Sheet();
    return QarCast<QarZebSheet>(sheet);
}

bool QarZebTableFile::Load()
{
    const Reading reading(*this);
    QarZebSheet* sheet = Sheet();
    if (!sheet) return false;
    if (reading.MustFetch())
        if (const QarIExternalSourceControl_var source = sheet) source->Synchronize(4);
    const QarZebSheetContent known = sheet->StoredContent();
    Read();
    return !sheet->StoredContent().HasSameCells(known);
}

void QarZebTableFile::LoadAgain()
{
    QarZebSheet* sheet = Sheet();
    if (!sheet || IsLoaded() || IsRefused()) return;
    // Must follow IsLoaded, which is true as soon as Reading has marked the cells.
    const Reading reading(*this);
    if (!sheet->UpdateLocalCopyFromSpec()) sheet->ReadCells(0, 0);
}

bool QarZebTableFile::Read()
{
    const bool isRead = Sheet()->UpdateLocalCopy(0, 0);
    if (isRead) ignoredDate_ = {};
    return isRead;
}

void QarZebTableFile::Forget()
{
    // Unfetched stays, so that the next Load still fetches the file first.
    if (cells_ == Cells::Read) cells_ = Cells::Unread;
    if (WasRefused()) access_ = Access::Free;
}

bool QarZebTableFile::IsRefused()
{
    QarZebSheet* sheet = Sheet();
    const bool wasRefused = WasRefused(), isRefused = sheet && sheet->IsKeptFromFile();
    if (IsMissing()) return isRefused; // and stays missing until it can be read
    access_ = isRefused ? Access::Refused : Access::Free;
    if (isRefused && !wasRefused) TellOfRefusal();
    return isRefused;
}

void QarZebTableFile::TellOfRefusal() const
{
    const QarZebRunningText missesIt(table_, QarZebRunningText::Event);
    Sheet()->MayTake(Sheet()->GetSourceFilePath());
}
