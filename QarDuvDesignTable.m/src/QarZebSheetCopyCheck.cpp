#include "QarSpecAttrKey.h"
#include "QarSpecObject.h"
#include "QarZebSetting.h"
#include "QarZebSheet.h"
#include "QarZebValueServices.h"

#include <algorithm>

// Whether the document keeps the cells of the sheet's file, or others.

namespace
{
// Documents store numbers with a decimal point, and the file may have a comma.
bool IsSameText(QarUnicodeString stored, QarUnicodeString read)
{
    double number = 0;
    if (stored == read) return true;
    if (!QarZebValueServices::IsNumerical(read, number)) return false;
    for (QarUnicodeString* text : {&stored, &read}) QarZebValueServices::ConvertFrenchDoubleToEnglish(*text);
    return stored == read;
}
} // namespace

// It lives as long as the process, like the constants of other keys.
const QarISpecAttrKey_var& QarZebSheet::isCopyEdited =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get("IsCopyEdited", TCInteger));

bool QarZebSheet::HasFalseCopy()
{
    if (!CopyMode() || feature_->GetInteger(isCopyEdited)) return false;
    const QarFileState file = QarFileState::Of(GetSourceFilePath());
    if (compared_.file != file || compared_.revision != revision_) compared_ = {file, revision_, HasOtherCells()};
    return compared_.isOther;
}

bool QarZebSheet::HasOtherCells()
{
    const QarZebSetting withoutNotes(unread_, {});
    const Table stored = WholeCopy();
    std::optional<Table> read; // at least as many cells as the document has
    AskSource([&] { return read = ReadSource(stored.width, stored.lines), true; });
    if (!read) return false;
    const auto isSame = [&](const QarZebFilledCells::Cell& one, const QarZebFilledCells::Cell& other) {
        return one.line == other.line && one.place == other.place &&
               (IsSameText(one.text, other.text) || ReadStored(one.text) == other.text);
    };
    const bool isFormer = stored.added.IsEmpty(); // documents of former versions don't have what formats add
    return stored.lines != read->lines || stored.width != read->width ||
           !std::ranges::equal(stored.cells, read->cells, isSame) || (!isFormer && stored.added != read->added);
}
