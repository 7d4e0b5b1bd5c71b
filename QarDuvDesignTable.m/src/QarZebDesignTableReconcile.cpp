/*
 * Brings a design table back into step with its sheet. ManageSheetModifications() reads the file
 * again, compares it with what was known, and has FollowSheet() rework bindings and ranges before
 * the row is evaluated. A bound column that is gone hands its binding to a successor if that one
 * fits; otherwise the binding is dropped. SheetHasChanged() does none of this at once: it sets
 * mustFollowSheet_, which FollowSource() acts on later and FollowSheet() clears.
 */
#include "QarApplicationFrame.h"
#include "QarDocument.h"
#include "QarFollowing.h"
#include "QarIRedrawEvent.h"
#include "QarIZebMorlanObjectLog.h"
#include "QarMessageBoxes.h"
#include "QarUserHandler.h"
#include "QarZebColumnBindings.h"
#include "QarZebColumnHistory.h"
#include "QarZebDesignTable.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebExprServices.h"
#include "QarZebParameterPath.h"
#include "QarZebReaders.h"
#include "QarZebRecordChange.h"
#include "QarZebRelationOrder.h"
#include "QarZebRowFilter.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"
#include "QarZebSpecKeys.h"
#include "QarZebTableFile.h"

#include <algorithm>

// Following a sheet that has changed: columns may have gone, come, moved, or have other cells.

namespace
{
// What the user is told, by the keys of the texts.
struct Notice {
    const char *text, *title, *kind;
};
constexpr Notice unreadable{"ParsingMessage", "ParsingHeader", "W"},
    sameNames{"ColumnsUnicityMessage", "ColumnsUnicityHeader", "W"},
    allUnbound{"AssociationRemoved", "AssociationRemovedHd", "W"},
    rowChanged{"ConfigChangedMessage", "ConfigChangedHeader", "I"};

// Empty for one that isn't there.
std::vector<QarUnicodeString> ReadConfiguration(QarZebSheet& sheet, int configuration)
{
    std::vector<QarUnicodeString> texts;
    const bool isThere = configuration >= 1 && configuration < sheet.Rows();
    for (int column = 1; isThere && column <= sheet.Columns(); ++column)
        texts.push_back(sheet.CellAsShown(configuration + 1, column));
    return texts;
}

// Rows of different length don't count: a column was added or removed, or the row is gone. So 1, 2
// against 1, 3 is a change of the row, but 1, 2 against 1, 2, 5 is not.
bool IsRowChanged(const std::vector<QarUnicodeString>& former, const std::vector<QarUnicodeString>& now)
{
    return former.size() == now.size() && former != now;
}
} // namespace

// The former state must be taken before Read(), which replaces it. If afterwards cells and columns
// are as before, ranges are set again and only a table that isn't up to date is evaluated;
// otherwise the bindings are reworked.
QarIDesignTable::DTError QarZebDesignTable::ManageSheetModifications(QarZeb::Boolean interactive)
{
    // Listeners and evaluations may release the table; this keeps the object until the method
    // returns.
    const QarVar<QarZebDesignTable> untilTheEnd(this);
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return DTNoSheet;
    if (file_->IsUnfetched()) Load();
    const bool mayTell = interactive && mayWarn_ && QarApplicationFrame::GetFrame();
    const auto tell = [&](const Notice& notice) {
        AddDelayedMessage(QarDesignTableText(notice.text, {Name(), columns_->RefusedName()}),
                          QarDesignTableText(notice.title, {Name()}), notice.kind);
    };
    const bool wasBroken = IsBroken(); // texts that needed the cells have failed
    // A table that hasn't been loaded can only have other cells if the sheet has content that it
    // hasn't seen yet.
    const bool isUnread = !IsLoaded(), mayBeOther = !isUnread || SheetObject()->HasUnseenContent();
    const QarZebSheetContent known = isUnread ? SheetObject()->StoredContent() : QarZebSheetContent();
    QarZebTableFile::Reading reading(*file_);
    const QarZebSheet::Table former = SheetObject()->WholeCopy();
    const int configuration = ConfigurationRow();
    const std::vector<QarUnicodeString> formerRow = ReadConfiguration(*SheetObject(), configuration);
    const unsigned revision = SheetObject()->Revision();
    const bool isRefused = file_->IsRefused();
    // Read() is tried only if the file is neither refused nor missing. Each of the three failures
    // leaves the bindings as they are.
    if (isRefused || IsSourceMissing() || !file_->Read()) {
        reading.GiveUp();
        if (isRefused)
            file_->TellOfRefusal();
        else if (mayTell)
            tell(unreadable);
        return DTNoSheet;
    }
    sheet->CompareAndUpdateFileDate();
    SetBroken(0);

    // Cells can be compared only if there were some before and they weren't those of a broken
    // table.
    const bool isComparable =
        !wasBroken && former.lines && former.width && sheet->GetSourceFormat() != QarIZebSheet::ModelFormat;
    // An equal revision spares the comparison of all cells. A newer revision with the same cells
    // is no change either.
    const bool isReadAgain = SheetObject()->Revision() != revision;
    // Used where cells can't be compared. A table that was loaded but broken counts as changed;
    // one that wasn't loaded is measured against the content stored before the reading.
    const bool isOther = mayBeOther && !(isUnread && SheetObject()->StoredContent().HasSameCells(known));
    const bool isChanged = isComparable ? isReadAgain && !SheetObject()->WholeCopy().HasSameCells(former) : isOther;
    // Before UpdateColumnNames(), so that the history has the former names when a successor is
    // looked for.
    if (isUnread && isChanged) NoteChangeSince(known);
    const QarListValQarUnicodeString formerNames = columns_->Names();
    UpdateColumnNames(false);
    const bool isInStep = !mustFollowSheet_ && formerNames == columns_->Names() && FitsColumns();
    if (isComparable && !isChanged && columns_->AreUnique() && isInStep) {
        ManageRanges();
        if (IsActivated() && !IsUpdated()) Evaluate();
        QarRedraw(Feature());
        return DTNoError;
    }
    // If the table wasn't loaded, NoteChangeSince() has told of the change already.
    if (isComparable && isChanged) TellOfChange();
    if (isChanged) MarkReadersOfCells(); // before the one that computes the row follows
    const DTError error = FollowSheet(mayTell);
    // An error means that the names of the columns can't be used, so no binding can be trusted to
    // mean its column and all are removed. The copy is needed because Unbind() changes the list.
    if (error) {
        if (mayWarn_) tell(sameNames);
        if (mayWarn_ && !Bindings().All().empty()) tell(allUnbound);
        Unbind(std::vector(Bindings().All()));
    } else {
        if (mayTell && IsRowChanged(formerRow, ReadConfiguration(*SheetObject(), configuration))) tell(rowChanged);
        if (IsActivated()) Evaluate();
    }
    if (isChanged) {
        // After the evaluation, so that listeners of the event find the parameters with their new
        // values.
        QarZebRecordChange(Feature(), QarZebChangeKind::Change, "DT : Sheet modification");
        if (!error) SendModifyEvent();
    }
    QarRedraw(Feature());
    return error;
}

void QarZebDesignTable::NoteChangeSince(const QarZebSheetContent& known)
{
    // SuccessorOf() later answers from this history which column has taken the place of a bound
    // one.
    columnHistory_->Note(ColumnsNamed(known.headers).Names());
    if (known.IsKnown()) TellOfChange();
}

void QarZebDesignTable::TellOfChange() const
{
    AddDelayedMessage(QarDesignTableText("SynchroMes2", {Name()}), QarDesignTableText("SynchroHd2"), "I");
    if (const QarIZebMorlanObjectLog_var log = Sheet()) log->Log(1, "QarZebDesignTable::ManageSheetModifications");
}

// Leaves the bindings alone for now: they are reworked when FollowSource() runs in the next
// evaluation.
void QarZebDesignTable::SheetHasChanged()
{
    MarkReadersOfCells();
    mustFollowSheet_ = true;
    HaveTurnOnceRestored();
}

void QarZebDesignTable::FollowSource()
{
    const QarFollowing following(QarFollowing::Relations);
    if (mustFollowSheet_) FollowSheet(false);
}

// Also marks the readers of the table, since relations can read the sheet through it.
void QarZebDesignTable::MarkReadersOfCells() const
{
    QarZebMarkReaders(Sheet());
    QarZebMarkReaders(Feature());
}

// Bindings

// Nothing is evaluated before all bindings are right.
QarIDesignTable::DTError QarZebDesignTable::FollowSheet(bool mayAsk)
{
    // Cleared first, so that an evaluation set off further down doesn't follow the sheet a second
    // time.
    mustFollowSheet_ = false;
    filter_->ForgetRejected();
    if (QarZebSheet* sheet = SheetObject()) sheet->CatchUpDocument();
    // Leaves before any binding is touched; what to do with them is up to the caller.
    if (const DTError error = UpdateColumnNames(false)) return error;
    // Bindings come first, since ranges are set through them, and the relations that lead to the
    // row have their turn last.
    Rework([&] {
        if (!FitsColumns()) {
            StandBack();
            BindToChangedColumns(mayAsk);
        }
        ManageRanges();
        LetRowFollow();
    });
    // An active table gives its outputs the values of the row. Any other only keeps the limits
    // that hold for all rows.
    if (IsActivated())
        SetOutParameters(QarZeb::True, QarZeb::True);
    else
        KeepLimitsOfAllRows();
    ComputeLightBroken();
    return DTNoError;
}

// Others that read the cells wait for the next update, but the table would take the values of a row that no longer
// fits.
void QarZebDesignTable::LetRowFollow()
{
    const QarISpecObject_var sheet = Sheet();
    const auto isSheet = [&](const QarIZebParm_var& input) {
        const QarISpecObject_var object = QarZebRelation::FeatureBehind(input);
        return object && (object == sheet || object == Feature());
    };
    const QarZebRelationNeighbours::Drivers drivers(ConfigurationParameter());
    // Only relations that lead to the configuration parameter, aren't up to date and read the
    // sheet or this table are given their turn.
    for (const QarVar<QarZebRelation>& relation : QarZebRelationOrder::LeadingTo(drivers))
        if (!relation->IsUpdated() && std::ranges::any_of(*relation->InParameters(), isSheet)) relation->HaveTurnNext();
}

// An empty sheet tells nothing: a program may just be writing the file.
bool QarZebDesignTable::FitsColumns() const
{
    const auto fits = [&](const QarZebColumnBinding& each) {
        return CheckType(each.column, each.parameter) == DTNoError;
    };
    return !columns_->Size() || std::ranges::all_of(Bindings().All(), fits);
}

// Three outcomes for each binding: its column is there and fits, so it stays; the column is gone
// and a successor takes over; or the binding is dropped. The loop runs over a copy, because
// renaming changes the bindings, and the dropped ones are unbound together at the end.
void QarZebDesignTable::BindToChangedColumns(bool mayAsk)
{
    std::vector<QarZebColumnBinding> dropped;
    std::unordered_map<QarUnicodeString, QarUnicodeString> successors;
    const auto tell = [&](const QarUnicodeString& text, const QarUnicodeString& title, const char* kind) {
        if (mayWarn_) AddDelayedMessage(text, title, kind);
    };
    const auto drop = [&](const QarZebColumnBinding& binding, const QarUnicodeString& text,
                          const QarUnicodeString& title, const char* kind) {
        dropped.push_back(binding);
        tell(text, title, kind);
    };
    const std::vector<QarZebColumnBinding> bindings = Bindings().All();
    for (const QarZebColumnBinding& binding : bindings) {
        if (columns_->Find(binding.column)) {
            if (const DTError error = CheckType(binding.column, binding.parameter)) {
                const QarUnicodeString reason = WhyNotBound(error, binding.column, binding.parameter);
                drop(binding,
                     QarDesignTableText("TypeCompliancyMessage", {binding.column, reason, binding.parameter->Name()}),
                     QarDesignTableText("TypeCompliancyHeader", {Name()}), "E"); // no row sets the parameter now
            }
            continue;
        }
        const QarUnicodeString successor = columnHistory_->SuccessorOf(binding.column);
        if (TakesOver(binding, successor, mayAsk)) {
            // The stored name and the binding in memory must change together, or the table would
            // look for the old column when it is next read.
            Feature()->SetString(QARZEB_SPECKEY_associations, successor, binding.entry);
            bindings_->Rename(binding.column, successor);
            successors[binding.column] = successor;
            // Told only if the user wasn't asked. Where a parameter has the successor's name,
            // TakesOver() has made sure that it is the bound one, so the new name needs no
            // explanation.
            if (!mayAsk && !FindNamed(successor))
                tell(QarDesignTableText("ColumnRenamed", {binding.column, successor, binding.parameter->Name()}),
                     QarDesignTableText("ColumnRenamedHd"), "W");
        } else {
            drop(binding, QarDesignTableText("AssocRemoved", {binding.column}),
                 QarDesignTableText("AssociationRemovedHd"), "W");
        }
    }
    // All at once after the loop, so that swapped names don't run into one another.
    RenameInNotes(successors);
    Unbind(dropped);
}

QarIZebParm_var QarZebDesignTable::FindNamed(const QarUnicodeString& column) const
{
    return QarZebFindByPath(Feature()->GetDocument()->GetLiteralsRoot(), column);
}

// Whether the binding goes on with the column that has taken the place of its own: not if the user has given this one
// the name of another parameter.
bool QarZebDesignTable::TakesOver(const QarZebColumnBinding& binding, const QarUnicodeString& successor,
                                  bool mayAsk) const
{
    // The question comes last, so the user is asked only about a successor that exists, is not
    // bound yet and has a fitting type.
    const bool isFree = successor.GetLengthInChar() && !BindingOf(successor);
    if (!isFree || CheckType(successor, binding.parameter) != DTNoError) return false;
    const QarIZebParm_var named = FindNamed(successor);
    // If the column Height has become Width and there is a parameter Width, a binding of the
    // parameter Height doesn't go on with it.
    if (named && !(named == binding.parameter)) return false;
    // Any answer but No lets the binding go on.
    return !mayAsk || QarAskQuestion(QarDesignTableText("AssociationReplacementQuestion", {binding.column, successor}),
                                     QarDesignTableText("AssociationReplacementHeader", {Name()}),
                                     "Question") != QarUserHandler::No;
}

// Reactions may listen.
void QarZebDesignTable::SendModifyEvent()
{
    QarZebExprServices::SendEvent(Feature(), "FileContentModification", {Feature()});
}
