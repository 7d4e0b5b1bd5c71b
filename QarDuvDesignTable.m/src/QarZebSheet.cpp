/*
 * Holds the cell texts of a design table's sheet and answers by row and column, counted from 1. In
 * copy mode the cells lie in attributes of the feature, otherwise in memory; either way they are
 * kept as lines, and the orientation tells whether a line is a row or a column. An update compares
 * the state of the source with the last reading, then tries another sheet on the same file, and
 * only then reads the source itself. What is read goes through one method that puts it where the
 * mode wants it and drops what was derived from the former cells. What a number format adds to a
 * cell, such as a unit or leading zeros, is kept beside its text and joined to it only when a
 * caller's type allows that.
 */
#include "QarZebSheet.h"

#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarEnvironment.h"
#include "QarFiles.h"
#include "QarISpecAttribute.h"
#include "QarIZebMagnitude.h"
#include "QarIZebRelation.h"
#include "QarIZebUnit.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarSheetCommand.h"
#include "QarSpecAttrKey.h"
#include "QarSpecObject.h"
#include "QarTypeRegistry.h"
#include "QarUserStop.h"
#include "QarZebDesignTable.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebMeasure.h"
#include "QarZebNumberFormat.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebReadValue.h"
#include "QarZebReaders.h"
#include "QarZebRecordChange.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebSheetColumns.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>
#include <tuple>

// The cells of a sheet and where its copy of them lies.

// It lives as long as the process, like the constants of other keys.
const QarISpecAttrKey_var& QarZebSheet::addedByFormats =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get("AddedByFormats", TCList, TCText));

QarZebSheet::QarZebSheet() : command_(QarMake<QarSheetCommand>(*this)) {}

// The command was made with a reference to this sheet and the static list holds a pointer to it,
// so both have to hear of its end.
QarZebSheet::~QarZebSheet()
{
    command_->SheetIsGone();
    RemoveFromStaticList();
}

void QarZebSheet::ChangeComponentState(int from, int to)
{
    constexpr int inMemory = 1;
    // Only a sheet in memory has a feature. The other methods take a null feature as the sign that
    // there is no document to ask.
    feature_ = to == inMemory ? QarSpecObject::Of(this) : nullptr;
    if (!feature_) {
        DeactivateFileModifNotif();
        RemoveFromStaticList();
    }
    QarSpecLifeCycleObjectExt::ChangeComponentState(from, to);
}

// Cells

QarZebDesignTable* QarZebSheet::Owner() const
{
    const QarIDesignTable_var table = feature_ ? feature_->GetFather() : QarISpecObject_var();
    return table ? QarCast<QarZebDesignTable>(table->GetImpl()) : nullptr;
}

void QarZebSheet::ForceParentLoad()
{
    if (isParentLoaded_ || !feature_ || CopyMode()) return;
    // Set before the call, so that a question for cells while the table loads doesn't start the
    // loading again.
    isParentLoaded_ = true;
    if (QarZebDesignTable* table = Owner()) table->Load();
}

QarZebSheet::Table& QarZebSheet::TableInUse()
{
    // May load the table and so fill the cells; hence it comes before the choice between the two
    // places.
    ForceParentLoad();
    if (!feature_ || !CopyMode()) return copy_;
    if (!isCounted_) {
        // In copy mode only the size and the added texts are taken over. The cells stay in the
        // document, where At fetches them one by one, until isCounted_ is reset.
        std::tie(stored_.lines, stored_.width) = StoredSize();
        const std::unique_ptr<QarListValQarUnicodeString> added(feature_->GetStrings(addedByFormats));
        stored_.added = added ? QarZebFilledCells(*added, stored_.width) : QarZebFilledCells();
        isCounted_ = true;
    }
    return stored_;
}

std::pair<int, int> QarZebSheet::StoredSize()
{
    // The attributes may promise more than the list holds. With 10 cells, a width of 4 and 5 rows,
    // (10 - 1) / 4 + 1 gives 3 lines, the last one partly filled, so the size is 3 by 4. Without
    // cells the width becomes 0 and the division is left out.
    const int cells = feature_->GetListSize(QARZEB_SPECKEY_sheetcopy), width = std::clamp(GetColumnsNb(), 0, cells),
              filledLines = width ? (cells - 1) / width + 1 : 0;
    return {std::clamp(GetRowsNb(), 0, filledLines), width};
}

QarZebSheet::Table QarZebSheet::WholeCopy()
{
    // In copy mode this has no cells yet, so the list of the document is added to it.
    Table table = Copy();
    if (CopyMode())
        if (const std::unique_ptr<QarListValQarUnicodeString> cells(GetSheetCopy()); cells)
            table.cells = {*cells, table.width};
    return table;
}

int QarZebSheet::GetOrientation()
{
    // A negative value means that the document hasn't been asked since the last change of the
    // attributes. Without a feature it stays negative and counts as 0.
    if (orientation_ < 0 && feature_) orientation_ = feature_->GetInteger(QARZEB_SPECKEY_verticalColumns);
    return orientation_ > 0;
}

void QarZebSheet::SetOrientation(int verticalColumns)
{
    if (!feature_ || verticalColumns == GetOrientation()) return;
    feature_->SetInteger(QARZEB_SPECKEY_verticalColumns, verticalColumns);
    orientation_ = verticalColumns;
    Changed();
    if (const QarUnicodeString digest = StoredDigest(); digest.GetLengthInChar()) StoreContent(digest);
    TellTable();
}

// A table of 3 lines with 5 cells each has 3 rows and 5 columns if its columns are vertical,
// otherwise 5 rows and 3 columns.
int QarZebSheet::Rows() { return GetOrientation() ? Copy().lines : Copy().width; }
int QarZebSheet::Columns() { return GetOrientation() ? Copy().width : Copy().lines; }

// The counts can be ahead of the cells, when a row was written and not yet read.
QarUnicodeString QarZebSheet::At(int row, int column)
{
    const Table& table = Copy();
    const auto [line, cell] = LineAndCell(row, column);
    // The address tells where the cells lie: stored_ knows only their number.
    if (&table != &stored_) return table.cells.At(line, cell);
    return feature_->GetString(QARZEB_SPECKEY_sheetcopy, (line - 1) * table.width + cell);
}

QarUnicodeString QarZebSheet::Cell(int row, int column)
{
    // At doesn't test its arguments, so callers from outside come through here. A wrong position
    // gives a message and an empty text.
    if (row >= 1 && column >= 1 && row <= Rows() && column <= Columns()) return At(row, column);
    SendErrorMsg("Sheet_Error 3");
    return {};
}

QarListValQarUnicodeString QarZebSheet::Headers()
{
    QarListValQarUnicodeString names;
    // Without rows there is no first row to ask, so the list stays empty even if columns are
    // counted.
    for (int column = 1, last = Rows() ? Columns() : 0; column <= last; ++column) names.Append(At(1, column));
    return names;
}

// What number formats add

namespace
{
// An added text that begins with 0 belongs in front of the digits, any other one behind them.
bool IsBehind(const QarUnicodeString& added) { return added.GetLengthInChar() && added[0] != u'0'; }

bool IsScaled(const QarUnicodeString& added) { return added[0] == QarZebNumberFormat::scaled; }

// Leaves out one leading space, so that " mm" and "mm" give the same symbol.
QarUnicodeString SymbolIn(const QarUnicodeString& added) { return added.SubString(added[0] == u' ', -1); }

QarUnicodeString Shown(QarUnicodeString text, const QarUnicodeString& added)
{
    // For a scaled number the whole shown text is kept after the mark, since it can't be made by
    // adding something to the cell's text.
    if (IsScaled(added)) return added.SubString(1, -1);
    // Zeros go behind a minus sign: "-7" with "00" becomes "-007".
    const int firstDigit = text[0] == u'-';
    text.Insert(IsBehind(added) ? text.GetLengthInChar() : firstDigit, added);
    return text;
}
} // namespace

QarUnicodeString QarZebSheet::AddedByFormat(int row, int column)
{
    const auto [line, cell] = LineAndCell(row, column);
    return Copy().added.At(line, cell);
}

QarUnicodeString QarZebSheet::UnitOfName(int row, int column)
{
    // When all rows are asked for, the first one holds values instead of names, so no column has a
    // unit from there.
    const bool hasNames = reading_.minRows != allRows;
    if (row == 1 || !hasNames) return {};
    // Each name is taken apart once; an empty result is kept too. A column past the last one gets
    // an empty unit without a look at its name.
    const auto [unit, isNew] = unitsOfNames_.try_emplace(column);
    if (isNew && column <= Columns()) unit->second = QarZebSheetColumns::Column(At(1, column)).UnitOfCells();
    return unit->second;
}

const QarIZebMagnitude_var& QarZebSheet::MeasuredIn(const QarUnicodeString& symbol)
{
    const auto [known, isNew] = measuredIn_.try_emplace(symbol);
    // A symbol without a magnitude is kept as well, so it isn't searched for again at each cell.
    if (isNew) known->second = QarZebFindMeantMagnitude(symbol);
    return known->second;
}

// A unit that the column's name has isn't added again. One that is spelled otherwise here is added for quantities only:
// they refuse such a text, but would take the number alone for another value.
bool QarZebSheet::Takes(const QarIZebType_var& type, const QarUnicodeString& added, int row, int column)
{
    // For durations and percentages the added text is only a mark, so the magnitude alone decides.
    if (const QarIZebUnit_var stored = StoredUnit(added)) return type == stored->Magnitude();
    // Leading zeros matter to a text such as a part number, but not to a number. An empty addition
    // is never taken.
    if (!IsBehind(added)) return added.GetLengthInChar() && type && type->IsaString();
    // The scaled text shows a rounded or shortened number, while the cell's own text has the full
    // one.
    if (IsScaled(added)) return false;
    const QarUnicodeString symbol = SymbolIn(added);
    // Without a type the symbol has to be one that the registry finds as it is spelled. With a
    // type, the magnitude that is meant by the symbol has to be that type.
    if (type ? MeasuredIn(symbol) != type : !QarTypeRegistry::Get().FindUnit(symbol)) return false;
    return UnitOfName(row, column) != symbol;
}

QarUnicodeString QarZebSheet::CellAs(const QarIZebType_var& type, int row, int column)
{
    const QarUnicodeString text = Cell(row, column);
    // An empty cell gets no addition, or a lone unit would look like a value.
    const QarUnicodeString added = text.GetLengthInChar() ? AddedByFormat(row, column) : text;
    if (!Takes(type, added, row, column)) return text;
    const QarIZebUnit_var stored = StoredUnit(added);
    return stored ? FromStored(text, stored, row, column) : Shown(text, added);
}

namespace
{
// What stands for thousands behind a number; 0 for other words.
double ReadThousands(const QarUnicodeString& word) { return word == "k" || word == "K" ? 1e3 : word == "M" ? 1e6 : 0; }

// The number that a cell shows, in that unit: 12500 for "12.5 kN", "12.5 kN max" or "12.5k". None for other words.
std::optional<double> NumberIn(const QarIZebUnit_var& unit, const QarUnicodeString& shown)
{
    const auto measure = QarZebMeasure::Read(shown);
    if (!measure) return {};
    // Of "kN max" this is "kN". The whole symbol is tried first, since only if it is no fitting
    // unit are the words behind the first taken as a remark.
    const QarUnicodeString firstWord(measure->symbol.Units().substr(0, measure->symbol.Units().find(u' ')));
    for (const QarUnicodeString& symbol : {measure->symbol, firstWord})
        if (const QarIZebUnit_var own = QarZebReadUnit(symbol); own && own->Magnitude() == unit->Magnitude())
            return unit->ConvertFromMKS(own->ConvertToMKS(measure->number));
    // Comes after the units, so a letter that is a unit of this magnitude isn't taken for
    // thousands.
    if (const double thousands = ReadThousands(measure->symbol)) return measure->number * thousands;
    return measure->symbol.GetLengthInChar() ? std::nullopt : std::optional(measure->number);
}
} // namespace

// Gives the shown text if a reader would take the cell's number for another value than the one
// shown, otherwise an empty text. With "kN" in the column's name, a cell with 12500 that shows
// "12.5 kN" would be taken as 12500 kN; NumberIn gives 12.5, so the two differ and "12.5 kN" is
// returned.
QarUnicodeString QarZebSheet::CellTakenOtherwise(const QarIZebMagnitude_var& quantity, int row, int column)
{
    const QarUnicodeString added = AddedByFormat(row, column), ofName = UnitOfName(row, column);
    if (!quantity || !IsBehind(added) || StoredUnit(added) || Takes(quantity, added, row, column)) return {};
    // The unit in which the bare number is taken: that of the column's name, else the quantity's
    // own.
    const QarIZebUnit_var unit = ofName.GetLengthInChar() ? QarTypeRegistry::Get().FindUnit(ofName) : quantity->Unit();
    const QarUnicodeString text = Cell(row, column), shown = Shown(text, added);
    double taken = 0;
    if (!unit || !text.ConvertToNum("%le", taken)) return {};
    const std::optional<double> meant = NumberIn(unit, shown);
    const bool mayBeRemark = ofName.GetLengthInChar() && !IsScaled(added); // as in "25 h7"
    // The bound is relative, as the conversion of units rounds. For a taken 0 it is 0 too, and
    // only a meant 0 is the same.
    const bool isSame = meant ? std::abs(*meant - taken) <= 1e-9 * std::abs(taken) : mayBeRemark;
    return isSame ? QarUnicodeString() : shown;
}

QarUnicodeString QarZebSheet::CellWithUnreadUnit(int row, int column)
{
    const QarUnicodeString added = AddedByFormat(row, column);
    if (!IsBehind(added) || StoredUnit(added) || Takes(NULL_var, added, row, column)) return {};
    const QarUnicodeString shown = Shown(Cell(row, column), added);
    const auto measure = QarZebMeasure::Read(shown);
    // The letters for thousands don't count as units here, whatever magnitude could be meant by
    // them.
    const bool hasUnit = measure && !ReadThousands(measure->symbol) && MeasuredIn(measure->symbol);
    return hasUnit ? shown : QarUnicodeString();
}

QarUnicodeString QarZebSheet::CellAsShown(int row, int column)
{
    const QarUnicodeString text = CellAs(NULL_var, row, column), added = AddedByFormat(row, column);
    // CellAs has already added or converted what stands behind the number. What stands in front,
    // such as zeros, is added here, because without a type CellAs leaves it out.
    return IsBehind(added) || !text.GetLengthInChar() ? text : Shown(text, added);
}

// Stops at the first cell that can't be written; those before it stay written. An empty row
// succeeds without a call, so neither the first nor the last mark is passed on then.
bool QarZebSheet::WriteRow(int row, const std::vector<TypedCell>& cells, bool isFirst, bool isLast)
{
    return std::ranges::all_of(cells, [&](const TypedCell& cell) {
        // The cells are compared by address, so two equal ones in a row can't both count as the
        // first or last.
        return SetTypedCell(row, cell.column, cell.text, cell.type, isFirst && &cell == &cells.front(),
                            isLast && &cell == &cells.back());
    });
}

// Numbers in another unit than the stored one

static QarIZebUnit_var Day() { return QarTypeRegistry::Get().FindUnit("day"); }
// Programs keep 25 % as 0.25, so the stored unit is that of the magnitude and not the percent sign
// itself.
static QarIZebUnit_var Share() { return QarTypeRegistry::Get().FindUnit("%")->Magnitude()->Unit(); }

bool QarZebSheet::MayBeStoredOtherwise(const QarIZebType_var& type)
{
    return type == Day()->Magnitude() || type == Share()->Magnitude();
}

QarIZebUnit_var QarZebSheet::StoredUnit(const QarUnicodeString& added)
{
    // The added text has to be the mark and nothing else. Null means that the number is stored as
    // it is meant.
    if (added.Units() == QarZebNumberFormat::duration) return Day();
    return added.Units() == QarZebNumberFormat::percentage ? Share() : QarIZebUnit_var();
}

// Turns a stored number into the unit of the column's name: 0.5 days under a name with "h" is
// 43200 s and so "12", without a symbol because the name has it. Without a unit in the name, the
// magnitude's own is used and its symbol added.
QarUnicodeString QarZebSheet::FromStored(const QarUnicodeString& text, const QarIZebUnit_var& stored, int row,
                                         int column)
{
    constexpr int digits = QarZebCellText::digits - 2; // programs store so few that the last ones are remains
    const QarUnicodeString symbol = UnitOfName(row, column);
    const QarIZebUnit_var unit =
        symbol.GetLengthInChar() ? QarTypeRegistry::Get().FindUnit(symbol) : stored->Magnitude()->Unit();
    double number = 0;
    // A percentage under a name without a unit stays 0.25, since its unit is then the stored one.
    // A name with a unit of another magnitude also leaves the text alone.
    const bool isOther = unit && unit != stored && unit->Magnitude() == stored->Magnitude();
    if (!isOther || !text.ConvertToNum("%le", number)) return text;
    const QarUnicodeString shown =
        QarZebNumbersDisplay::Text(unit->ConvertFromMKS(stored->ConvertToMKS(number)), digits);
    return symbol.GetLengthInChar() ? shown : shown + unit->Symbol();
}

// The way back from FromStored: "12" under a name with "h" is read as 12 h, which is 43200 s, and
// stored as 0.5 days. A value that can't be read as this magnitude is returned unchanged.
QarUnicodeString QarZebSheet::ToStored(const QarUnicodeString& value, const QarIZebUnit_var& stored, int row,
                                       int column)
{
    const QarUnicodeString withUnit = QarJuxServices::AddUnitExtension(value, UnitOfName(row, column));
    const auto number = QarZebReadValue(stored->Magnitude(), withUnit);
    return number ? QarZebNumbersDisplay::Text(stored->ConvertFromMKS(*number), QarZebCellText::digits) : value;
}

QarListValQarUnicodeString* QarZebSheet::Row(int row)
{
    if (row < 1 || row > Rows()) return SendErrorMsg("Sheet_Error 1"), nullptr;
    // The list belongs to the sheet and is filled anew by the next call, so callers may neither
    // delete it nor keep it.
    row_.RemoveAll();
    for (int column = 1, last = Columns(); column <= last; ++column) row_.Append(At(row, column));
    return &row_;
}

QarListValQarUnicodeString* QarZebSheet::Column(int column)
{
    if (column < 1 || column > Columns()) return SendErrorMsg("Sheet_Error 2"), nullptr;
    // A list apart from that of Row, so a caller can use a row and a column at the same time.
    column_.RemoveAll();
    for (int row = 1, last = Rows(); row <= last; ++row) column_.Append(At(row, column));
    return &column_;
}

int QarZebSheet::WhichColumn(int row, const QarUnicodeString& text)
{
    // 0 also means that the text wasn't found; only the message tells the two apart. Of several
    // equal cells the first one counts.
    if (row < 1 || row > Rows()) return SendErrorMsg("Sheet_Error 4"), 0;
    for (int column = 1, last = Columns(); column <= last; ++column)
        if (At(row, column) == text) return column;
    return 0;
}

int QarZebSheet::WhichRow(int column, const QarUnicodeString& text)
{
    if (column < 1 || column > Columns()) return SendErrorMsg("Sheet_Error 5"), 0;
    // The search starts with row 1, so a name can be found as well as a value.
    for (int row = 1, last = Rows(); row <= last; ++row)
        if (At(row, column) == text) return row;
    return 0;
}

bool QarZebSheet::ReadTruthValue(QarUnicodeString& text)
{
    // This is a view of the characters of `text`, so it may not be used once `text` has its new
    // value. " TRUE " becomes "true"; other texts stay as they are.
    const std::u16string_view word = QarTrimmed(text.Units());
    for (const std::u16string_view truth : {u"true", u"false"}) {
        if (!std::ranges::equal(word, truth, {}, QarSmallLetter)) continue;
        text = QarUnicodeString(truth);
        return true;
    }
    return false;
}

void QarZebSheet::NoteUnreadCell(int line, int cell, const QarUnicodeString& reason)
{
    // Lines are noted as the source counts them, for ReadSource, and columns as the table counts
    // them, for the messages. They differ when the columns aren't vertical.
    unread_.lines.emplace(line, cell);
    unread_.columns.emplace(GetOrientation() ? cell : line, reason);
}

bool QarZebSheet::IsUnread(int row, int column)
{
    const auto [line, cell] = LineAndCell(row, column);
    const auto unread = unread_.lines.find(line);
    return unread != unread_.lines.end() && unread->second == cell;
}

bool QarZebSheet::IsNeeded(int column)
{
    if (column == Columns() + 1) return true; // its name is the unread cell, and ends the table
    const QarZebDesignTable* table = Owner();
    // A sheet without a table can't know which columns are bound, so those that the reading had to
    // have count as needed.
    return table ? table->IsColumnBound(At(1, column)) : column <= reading_.minColumns;
}

// A warning also tells of cells that no parameter needs, since functions may read them.
void QarZebSheet::TellOfUnreadCells()
{
    if (unread_.columns.empty()) return;
    // One message is enough for a reading: an error for the first column that is needed, or else a
    // warning for the first of all.
    const auto needed = std::ranges::find_if(unread_.columns, [&](const auto& each) { return IsNeeded(each.first); });
    if (needed != unread_.columns.end())
        Tell(needed->second, "", "E");
    else
        Tell(unread_.columns.begin()->second, "", "W");
}

QarUnicodeString QarZebSheet::WhyUnread(int column) const
{
    const auto unread = unread_.columns.find(column);
    return unread == unread_.columns.end() ? QarUnicodeString() : unread->second;
}

void QarZebSheet::Tell(const QarUnicodeString& text, const char* key, const char* kind) const
{
    if (!feature_) return;
    const QarIZebRelation_var table = feature_->GetFather();
    QarZebValueServices::AddDelayedMessage(feature_->GetFeatContainer(), table ? table->Name() : QarUnicodeString(),
                                           text, "", kind, 1, key, reinterpret_cast<std::int64_t>(feature_), 0);
}

void QarZebSheet::SendErrorMsg(const QarUnicodeString& code)
{
    const QarIContainer_var container = feature_ ? feature_->GetFeatContainer() : QarIContainer_var();
    if (!container) return;
    const QarUnicodeString text = QarGetNlsString("QarRixDTEvaluators", "GeneralSheetError", {code});
    QarZebValueServices::AddDelayedMessage(container, "", text, "Error", "E", 1, "", 0, 0);
}

// The source

void QarZebSheet::ForgetReading()
{
    reading_ = {};
    Changed();
}

QarZeb::Boolean QarZebSheet::UpdateLocalCopy(int minColumns, int minRows)
{
    if (!ReadCells(minColumns, minRows)) return QarZeb::False;
    // ReadCells also succeeds when there is nothing to read; without a date there is no reading to
    // note.
    if (reading_.date.GetLengthInChar()) NoteReading(reading_.digest);
    return QarZeb::True;
}

bool QarZebSheet::ReadCells(int minColumns, int minRows)
{
    // The state of the file is taken before its cells are read. If it changes meanwhile, the older
    // state is kept with them.
    Reading reading{QarFileState::Of(GetSourceFilePath()), DateOfFile(), {}, minColumns, minRows};
    if (!reading_.date.GetLengthInChar() && !reading.date.GetLengthInChar()) return true; // nothing to read yet
    GenerateCheckSum(ReadablePath(), reading.digest);
    // The order goes by cost: nothing to do, a copy from another sheet, and last the source
    // itself.
    const bool isRead = reading.IsSameAs(reading_) || TakeFromOtherSheet(reading) || TakeFromSource(reading);
    seen_.unreadable = isRead ? std::nullopt : std::optional(reading.file);
    // Also needed when no cell was read again, so that the file's present state is the one that is
    // known.
    if (isRead) reading_.file = reading.file;
    return isRead;
}

bool QarZebSheet::TakeFromSource(Reading reading)
{
    unread_ = {};
    reading_.digest = {}; // until all is read
    Table table;
    {
        // Lives only in this block, so the source is let go before the cells are kept and messages
        // are sent, and also when it can't be opened.
        const SourceCloser closer{*this};
        if (!InitSource(0)) return false;
        reading.lastLine = LastSourceLine();
        const bool readsAllRows = reading.minRows == allRows && GetOrientation();
        const int minRows = readsAllRows ? reading.lastLine : reading.minRows;
        // ReadSource wants a width and a number of lines. For at least 2 columns and 5 rows that
        // is 2 and 5 with vertical columns, otherwise 5 and 2.
        table = GetOrientation() ? ReadSource(reading.minColumns, minRows) : ReadSource(minRows, reading.minColumns);
    }
    Keep(std::move(table), reading);
    TellOfUnreadCells();
    return true;
}

void QarZebSheet::Table::Append(int line, int cell, const FormattedCell& read)
{
    cells.Append(line, cell, read.text);
    added.Append(line, cell, read.added);
}

QarZebSheet::Table QarZebSheet::ReadSource(int minWidth, int minLines)
{
    Table table;
    bool hasNames = false;
    for (int cell = 1;; ++cell) {
        const FormattedCell name = FormattedSourceCell(1, cell);
        // The first line sets the width: it ends at the first empty cell behind the demanded ones.
        // If cells 1 to 3 are filled, 4 is empty and 5 is filled, a demand of 2 gives a width of
        // 3, and the table is marked as cut.
        if (name.IsEmpty() && cell > minWidth) {
            table.isCut = SourceCell(1, cell + 1).GetLengthInChar() != 0;
            break;
        }
        hasNames |= !name.IsEmpty();
        table.Append(1, cell, name);
        table.width = cell;
    }
    // The demanded width can let empty cells in, so a width alone doesn't prove that there is a
    // table.
    if (!table.width || (!hasNames && minLines <= 0)) return {};
    table.lines = 1;
    for (int line = 2;; ++line) { // one that can't be read is no end, if others follow
        if (ReadLine(line, table) || line <= minLines)
            table.lines = line;
        else if (!unread_.lines.contains(line))
            return table;
    }
}

// Each question to the program of a workbook takes time, and a line may be much shorter than the first one.
bool QarZebSheet::ReadLine(int line, Table& table)
{
    constexpr int longGap = 16;
    QarUserStop::Obey();
    bool isFilled = false;
    for (int cell = 1, gap = 0; cell <= table.width; ++cell) {
        const FormattedCell read = FormattedSourceCell(line, cell);
        table.Append(line, cell, read);
        isFilled |= !read.IsEmpty();
        gap = read.IsEmpty() ? gap + 1 : 0;
        // After 15 empty cells in a row it asks for all the rest at once. At a width of 100, with
        // cells 1 to 15 empty, the question is for 85 cells from 16 on; if they are empty, the
        // line is done. Skipped cells aren't appended. Otherwise the next question comes 16 empty
        // cells later.
        if (gap % longGap == longGap - 1) cell += CountKnownEmpty(line, cell + 1, table.width - cell);
    }
    return isFilled;
}

// Of so many cells, those in front.
int QarZebSheet::CountKnownEmpty(int line, int cell, int count)
{
    while (count && !AreKnownEmpty(line, cell, count)) count /= 2;
    // For 85 cells the tries are 85, 42, 21, 10, 5, 2 and 1. The result may be less than the real
    // number, but it costs few questions; 0 means that the next cell has to be read.
    return count;
}

void QarZebSheet::Keep(Table table, const Reading& reading)
{
    if (!feature_) return;
    // Has to come before the former cells and their reading are replaced.
    if (IsAheadOfDocument()) MarkReadersOfCells();
    table.digest = reading.digest;
    if (CopyMode())
        Store(table, KeepsTextsAsRead());
    else
        copy_ = std::move(table);
    reading_ = reading;
    Changed();
}

// Writes only what differs: a document that is merely read has no change that could be undone.
void QarZebSheet::Store(const Table& table, bool asRead)
{
    const auto store = [&](const QarISpecAttrKey_var& key, int count) {
        if (feature_->GetInteger(key) != count) feature_->SetInteger(key, count);
    };
    store(QARZEB_SPECKEY_rowsnb, table.lines);
    store(QARZEB_SPECKEY_columnsnb, table.width);
    // Empty cells at the end may be absent from this list, so it is filled up to lines times
    // width. Otherwise 3 lines of 4 cells with an empty last line would have 8 entries, and
    // StoredSize would find only 2 lines.
    QarListValQarUnicodeString cells = table.cells.List(table.width);
    while (cells.Size() < std::int64_t(table.lines) * table.width) cells.Append({});
    if (!asRead) cells = UpdateSpecSheet(cells, table.width);
    const std::unique_ptr<QarListValQarUnicodeString> former(GetSheetCopy());
    if (!former || *former != cells) feature_->SetStrings(QARZEB_SPECKEY_sheetcopy, cells);
    StoreAdded(table.added.List(table.width));
    if (feature_->GetInteger(isCopyEdited)) feature_->SetInteger(isCopyEdited, 0);
    // The size and added texts in stored_ are those of the former cells.
    isCounted_ = false;
}

void QarZebSheet::StoreAdded(const QarListValQarUnicodeString& added)
{
    const std::unique_ptr<QarListValQarUnicodeString> former(feature_->GetStrings(addedByFormats));
    // No list and an empty one count as the same, so a document without such texts doesn't get the
    // attribute.
    if (added == (former ? *former : QarListValQarUnicodeString())) return;
    feature_->Require(addedByFormats);
    feature_->SetStrings(addedByFormats, added);
}

// Several sheets may stand on one file: the first has read it for all.
bool QarZebSheet::TakeFromOtherSheet(const Reading& reading)
{
    const QarListPtrQarBaseUnknown* sheets = QarZebRelationFeatureFactory::_SheetsList;
    const QarUnicodeString path = GetSourceFilePath();
    if (!sheets || !path.GetLengthInChar()) return false;
    const auto indexOf = [](QarZebSheet& sheet) {
        // Two sheets of one workbook share the path but not the cells, so the index has to agree
        // too. Sources without such sheets have 0.
        const QarIZebOleSheet_var workbook = &sheet;
        return workbook ? workbook->GetSheetIndex() : 0;
    };
    for (const QarBaseUnknown* each : *sheets) {
        auto* other = QarCast<QarZebSheet>(each);
        if (!other || other == this || !other->feature_ || !reading.IsSameAs(other->reading_)) continue;
        if (!other->unread_.columns.empty()) continue; // this table may need others of these columns
        if (other->GetSourceFilePath() != path || indexOf(*other) != indexOf(*this)) continue;
        // The reading goes with the cells, but the date is the one that this sheet has found.
        Reading taken = other->reading_;
        taken.date = reading.date;
        // The other sheet may have its cells in the document, hence the whole copy. Keep then puts
        // them where this sheet's own mode wants them.
        Keep(other->WholeCopy(), taken);
        return true;
    }
    return false;
}

// The copy in the document. Its numbers have a decimal point, whatever the locale; names stay as they are.

QarListValQarUnicodeString QarZebSheet::UpdateSpecSheet(QarListValQarUnicodeString cells, int width)
{
    const QarUnicodeString separator = QarGetDecimalPoint();
    // A width below 1 would also make the remainder below a division by zero.
    if (separator == "." || width < 1) return cells;
    const bool isVertical = GetOrientation();
    for (int i = 0; i < cells.Size(); ++i) {
        double number = 0;
        // At a width of 4 the names are entries 0 to 3 if the columns are vertical, otherwise 0,
        // 4, 8 and so on. The list itself counts from 1.
        const bool isName = isVertical ? i < width : i % width == 0;
        if (!isName && QarZebValueServices::IsNumerical(cells[i + 1], number))
            cells[i + 1].ReplaceSubString(separator, ".");
    }
    return cells;
}

QarZeb::Boolean QarZebSheet::CopyMode() { return feature_ && feature_->GetInteger(QARZEB_SPECKEY_copymode) != 0; }

void QarZebSheet::SetCopyMode(QarZeb::Boolean copy)
{
    if (!feature_) return;
    // The cells may not have been read yet, and an empty copy would be stored.
    ForceParentLoad();
    const bool is = copy;
    // The cells move before the attribute changes, because WholeCopy looks for them where the
    // present mode says.
    if (CopyMode() != is) {
        if (is)
            Store(copy_, false);
        else
            copy_ = WholeCopy();
        feature_->SetInteger(QARZEB_SPECKEY_copymode, is);
        QarZebRecordChange(feature_, QarZebChangeKind::Change, "DT : Sheet modification");
    }
    // Also done when the mode was off already, so that no cells of an earlier copy stay in the
    // document.
    if (!is) {
        feature_->ClearValue(QARZEB_SPECKEY_sheetcopy);
        StoreAdded({});
    }
    Changed();
    TellTable();
}

QarZeb::Boolean QarZebSheet::UpdateLocalCopyFromSpec()
{
    if (!CopyMode()) return QarZeb::False;
    // Makes the next question count the cells in the document again. The result tells whether
    // there is at least one.
    isCounted_ = false;
    Changed();
    return Copy().lines && Copy().width;
}

QarListValQarUnicodeString* QarZebSheet::GetSheetCopy() const
{
    // The caller has to delete the list.
    return feature_ ? feature_->GetStrings(QARZEB_SPECKEY_sheetcopy) : nullptr;
}

// Unchanged cells keep what their number formats add, such as a unit.
HRESULT QarZebSheet::SetSheetCopy(const QarListValQarUnicodeString& cells)
{
    if (!feature_ || !CopyMode()) return E_FAIL;
    const Table former = WholeCopy();
    // The numbers get their decimal point before the comparison, because the former cells are
    // stored with one.
    const QarListValQarUnicodeString edited = UpdateSpecSheet(cells, former.width);
    QarZebFilledCells added;
    // A cell with 25 that shows " mm" keeps it while it stays 25, and loses it when 30 is written
    // there. Since positions are compared, a cell that has moved counts as changed.
    for (const auto& [line, cell, text] : QarZebFilledCells(edited, former.width))
        if (former.cells.At(line, cell) == text) added.Append(line, cell, former.added.At(line, cell));
    feature_->SetStrings(QARZEB_SPECKEY_sheetcopy, edited);
    StoreAdded(added.List(former.width));
    Edited();
    return S_OK;
}

HRESULT QarZebSheet::SetCount(const QarISpecAttrKey_var& key, int count, int other)
{
    // Without copy mode the size follows from what was read and can't be set.
    if (!feature_ || !CopyMode() || !IsPossibleSize(count, other)) return E_FAIL;
    feature_->SetInteger(key, count);
    Edited();
    return S_OK;
}

HRESULT QarZebSheet::SetRowsNb(int lines) { return SetCount(QARZEB_SPECKEY_rowsnb, lines, GetColumnsNb()); }
HRESULT QarZebSheet::SetColumnsNb(int width) { return SetCount(QARZEB_SPECKEY_columnsnb, width, GetRowsNb()); }
// In copy mode this is the number as it was set, even if there are fewer cells. StoredSize limits
// it and relies on getting it from the attribute here.
int QarZebSheet::GetRowsNb() { return CopyMode() ? feature_->GetInteger(QARZEB_SPECKEY_rowsnb) : Copy().lines; }
int QarZebSheet::GetColumnsNb() { return CopyMode() ? feature_->GetInteger(QARZEB_SPECKEY_columnsnb) : Copy().width; }

void QarZebSheet::Edited()
{
    // The mark stays until Store writes the cells of a source again. The callers have made sure
    // that there is a feature.
    if (!feature_->GetInteger(isCopyEdited)) {
        feature_->Require(isCopyEdited);
        feature_->SetInteger(isCopyEdited, 1);
    }
    isCounted_ = false;
    // The edited cells may not pass for those of the last reading.
    ForgetReading();
    TellTable();
}

void QarZebSheet::TellTable()
{
    if (QarZebDesignTable* table = Owner())
        table->SheetHasChanged();
    else
        QarZebMarkReaders(feature_);
}

void QarZebSheet::ForceRowsNb(int lines)
{
    // In copy mode this changes only the count in memory; the document keeps its own, which is
    // used again after the next count.
    TableInUse().lines = lines;
    reading_.digest = {}; // that many were never read
    Changed();
}

// The link to the source

HRESULT QarZebSheet::Break()
{
    // Copies the cells first, while the sheet still has its source, since the table may have to
    // load them for this.
    if (!CopyMode()) SetCopyMode(QarZeb::True);
    SetSourceFilePath({});
    return S_OK;
}

HRESULT QarZebSheet::BreakStatus(int& status)
{
    constexpr int nothing = 0, breakable = 1, broken = 2;
    if (GetSourceFormat() == ModelFormat)
        status = nothing;
    else
        status = GetSourceFilePath().GetLengthInChar() ? breakable : broken;
    return S_OK;
}

void QarZebSheet::SetSourcePath(const QarUnicodeString& path)
{
    sourcePath_ = path;
    isPathCached_ = true;
}

void QarZebSheet::SetFoundPath(const QarUnicodeString& path)
{
    sourcePath_ = path;
    // An empty path is a final answer. One that can't be reached is kept, but doesn't count as
    // known, so it can be searched for again.
    isPathCached_ = !path.GetLengthInChar() || QarFileAccess(path, 0) == 0;
}

// Life

void QarZebSheet::Restore()
{
    // A sheet may be restored more than once, but has to be in the list once only.
    if (auto* sheets = QarZebRelationFeatureFactory::_SheetsList; sheets && !sheets->Locate(this)) sheets->Append(this);
    ActivateFileModifNotif();
}

void QarZebSheet::RemoveFromStaticList()
{
    if (auto* sheets = QarZebRelationFeatureFactory::_SheetsList) sheets->RemoveValue(this);
}

void QarZebSheet::AttributesChanged()
{
    orientation_ = -1;
    isCounted_ = false;
    reading_.digest = {}; // the cells may be those of another reading
    const QarUnicodeString path = sourcePath_;
    // The mark is cleared first, so that the question below finds the path anew. If it was never
    // asked for, there is no former path to compare with and the cells stay.
    const bool wasAsked = std::exchange(isPathCached_, false) || path.GetLengthInChar();
    if (wasAsked && feature_ && GetSourceFilePath() != path) {
        // What was noted about the former file says nothing about the new one.
        seen_ = {};
        ForgetCells();
    }
    Changed();
}

void QarZebSheet::ForgetCells()
{
    // In copy mode the cells belong to the document and outlive a change of the source.
    if (!CopyMode()) copy_ = {};
    // Lets the next question for cells load the table again.
    isParentLoaded_ = false;
    ForgetReading();
}

void QarZebSheet::LetGo(int closing)
{
    if (_ForceMemoryClean) {
        copy_ = {};
        row_.RemoveAll();
        column_.RemoveAll();
        sourcePath_ = {};
        isParentLoaded_ = false;
        AttributesChanged();
        ForgetReading();
    }
    // Done even if the memory isn't cleared: the list and the notification may not reach a sheet
    // that has been let go.
    RemoveFromStaticList();
    DeactivateFileModifNotif();
    QarSpecLifeCycleObjectExt::LetGo(closing);
}

int QarZebSheet::IsSheetLinkedWithOptimization()
{
    QarZebDesignTable* table = Owner();
    // A sheet without a table counts as not linked.
    return table ? table->IsDTLinkedWithOptimization() : 0;
}
