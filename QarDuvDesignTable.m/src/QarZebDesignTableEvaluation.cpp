/*
 * Gives the parameters bound to a design table's columns the values, ranges and defaults of one
 * row, and tells what could not be given. Evaluate() first takes up a file that is back, follows a
 * changed sheet and runs the relations that wait before the row, and only then hands the row to
 * ValuateParameters(). That walks the bindings, and Valuate() gathers the results of each in a
 * GivenRow. Which columns have ranges from the sheet, and which defaults have been given, is kept
 * in string lists on the feature. ValuateParameters() writes them after the last binding, just
 * before the parameters tell of their changes.
 */
#include "QarZebDesignTable.h"

#include "QarDuvErrorManager.h"
#include "QarIParmAsStored.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarISpecAttribute.h"
#include "QarIZebParmFactory.h"
#include "QarJUXDuvValueError.h"
#include "QarJuxServices.h"
#include "QarOneChange.h"
#include "QarParmDictionary.h"
#include "QarSpecAttrKey.h"
#include "QarTrial.h"
#include "QarZebColumnBindings.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebInst.h"
#include "QarZebParmLimits.h"
#include "QarZebRangeMessage.h"
#include "QarZebRowFilter.h"
#include "QarZebRunningText.h"
#include "QarZebSetting.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"
#include "QarZebSpecKeys.h"
#include "QarZebTableFile.h"
#include "QarZebUsrFactory.h"
#include "QarZebValuateParameter.h"
#include "QarZebValueServices.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>
#include <memory>
#include <unordered_set>

// Giving the bound parameters the values of a row.

namespace
{
// Gives parameters their values. They tell of their changes only when all of them have their values.
class ChangedParameters
{
  public:
    ChangedParameters() = default;
    ChangedParameters(const ChangedParameters&) = delete;
    // Covers the ways out that don't reach Tell(), such as a trial: sending is switched on again
    // without a notification. After Tell() the list is empty and nothing happens here.
    ~ChangedParameters()
    {
        for (const QarIParmEvents_var& each : silent_) each->DefineSendBehavior(1);
    }

    // Setting a value stays silent until Tell(), so that no listener reacts to half a row. A
    // parameter whose value is the same before and after, say 5 and again 5, leaves the list at
    // once and tells nothing. If either value can't be had as a QarZebInst, they can't be compared
    // and it counts as changed.
    void Valuate(const QarIZebParm_var& parameter, const QarUnicodeString& text)
    {
        const QarIZebInst_var former = parameter->Value();
        const QarIParmEvents_var events = parameter;
        events->DefineSendBehavior(0);
        // Listed before the value is set, so that the destructor switches sending on again even if
        // Valuate() is left by an exception.
        silent_.push_back(events);
        parameter->Valuate(text);
        const QarIZebInst_var present = parameter->Value();
        const QarZebInst *before = QarZebInst::Own(former), *now = QarZebInst::Own(present);
        if (!before || !now || !before->IsSame(*now)) return;
        silent_.pop_back();
        events->DefineSendBehavior(1);
    }
    void Tell()
    {
        // Emptied before anybody is told, so that the destructor has nothing left to do.
        const std::vector<QarIParmEvents_var> changed = std::exchange(silent_, {});
        // A loop of its own: a listener of the first notification may change another of these
        // parameters, which must be able to send by then.
        for (const QarIParmEvents_var& each : changed) each->DefineSendBehavior(1);
        for (const QarIParmEvents_var& each : changed) each->SendChangeValueNotification(QarZeb::True);
    }

  private:
    std::vector<QarIParmEvents_var> silent_;
};

// A refused value is no error here: the parameter keeps the one that it has.
class IgnoredValueErrors
{
  public:
    ~IgnoredValueErrors()
    {
        // This body runs before scope_ is destroyed, so the value errors are forgotten while the
        // scope is still open. Errors of other classes are left to scope_, which hands them on.
        QarDuvErrorManager::Instance()->ErrorSettle(QarJUXDuvValueError::ClassName(), QarErrorScope::Forget);
    }

  private:
    QarErrorScope scope_{QarErrorScope::HandOn};
};

// Writes only a real difference, so that giving the same row again doesn't touch the parameter. A
// bound whose flag is 0 is left out of the comparison: its number means nothing.
void SetRange(const QarIZebParm_var& parameter, double low, int hasLow, double high, int hasHigh)
{
    const QarZebParmLimits present = QarZebParmLimits::Of(parameter->Manipulator());
    const bool isSame = present.hasLow == hasLow && present.hasHigh == hasHigh && (!hasLow || present.low == low) &&
                        (!hasHigh || present.high == high);
    if (!isSame) parameter->CreateManipulator()->SetRange(low, hasLow, high, hasHigh);
}
void RemoveRange(const QarIZebParm_var& parameter) { SetRange(parameter, 0, 0, 0, 0); }

// The columns whose parameters have a range from the sheet, in the order in which they were noted.
class RangedColumns
{
  public:
    // noted_ keeps the order and ranged_ says which names still count. Both start with the names
    // that were stored.
    explicit RangedColumns(const QarListValQarUnicodeString& names) : noted_(names), ranged_(names.begin(), names.end())
    {
    }

    bool Has(const QarUnicodeString& column) const { return ranged_.contains(column); }
    // Once for each column.
    void Note(const QarUnicodeString& column, bool isRanged)
    {
        // The name is erased from the set only and stays in noted_. Noting the same column as
        // ranged afterwards would append it a second time, hence the rule above.
        if (!isRanged)
            ranged_.erase(column);
        else if (ranged_.insert(column).second)
            noted_.Append(column);
    }
    QarListValQarUnicodeString Names() const
    {
        // With A, B, C stored, B noted without range and D with one, this gives A, C, D. The
        // stable order lets WriteNotes() see that nothing has changed.
        QarListValQarUnicodeString names;
        for (const QarUnicodeString& column : noted_)
            if (Has(column)) names.Append(column);
        return names;
    }

  private:
    QarListValQarUnicodeString noted_;
    std::unordered_set<QarUnicodeString> ranged_;
};

// The range of a parameter, in the type's own unit, as texts with their unit give it.
class Range
{
  public:
    // A temporary parameter of the same type reads the texts, so units are converted as for a
    // value, and ValueStored() gives the number that SetRange() takes.
    Range(const QarIZebParm_var& parameter, const QarZebCellText& cell, const QarUnicodeString& unit)
        : parameter_(parameter)
    {
        const QarIZebType_var type =
            parameter->Type()->IsaInteger() ? QarParmDictionary::RealType : parameter->Type(); // a bound may be 2.5
        const QarIZebParm_var reader = QarParmDictionary::GetVolatileFactory()->CreateParm(type, "");
        const auto read = [&](const QarUnicodeString& text, int& isSet) {
            // The reader serves both bounds: without this, an unreadable upper bound would find
            // the lower one still set.
            reader->Unset();
            reader->Valuate(QarJuxServices::AddUnitExtension(text, unit));
            const QarIParmAsStored_var stored = reader;
            // An empty text is no bound, whatever the reader makes of the unit alone. The 0
            // returned then doesn't count, since isSet is 0 too.
            isSet = text.GetLengthInChar() && reader->IsSet();
            return isSet && stored ? stored->ValueStored() : 0;
        };
        low_ = read(cell.low, hasLow_);
        high_ = read(cell.high, hasHigh_);
    }

    void Set() const { SetRange(parameter_, low_, hasLow_, high_, hasHigh_); }
    // False when the parameter's value was out of the range. It then gets the nearest one inside, if there is any.
    bool HasValue() const
    {
        // The limits are read back from the parameter, so Set() has to come first. With a range of
        // 2 to 5, a value of 7 becomes 5 and the result is false. An unset parameter counts as
        // being inside.
        const QarZebParmLimits limits = QarZebParmLimits::Of(parameter_->Manipulator());
        const QarIZebType_var type = parameter_->Type();
        if (!parameter_->IsSet() || limits.HaveInRange(type, parameter_->Value()->AsReal())) return true;
        // Without a nearest value the parameter keeps the one outside, and the result is false all
        // the same.
        if (const auto inside = limits.Nearest(type, parameter_->Value()->AsReal())) parameter_->Valuate(*inside);
        return false;
    }

  private:
    QarIZebParm_var parameter_;
    double low_ = 0, high_ = 0;
    int hasLow_ = 0, hasHigh_ = 0;
};
} // namespace

// They live as long as the process, like the constants of other keys.
const QarISpecAttrKey_var& QarZebDesignTable::rangedColumns =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get("RangedColumns", TCList, TCText));
// Each note is the column, a tab, the row number, a tab and the text of the cell, as HasGiven()
// builds it. RenameInNotes() relies on the column being in front.
const QarISpecAttrKey_var& QarZebDesignTable::givenDefaults =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get("GivenDefaults", TCList, TCText));
const QarISpecAttrKey_var& QarZebDesignTable::columnsOfDeleted =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get("_ColumnsOfDeleted", TCList, TCText));

QarListValQarUnicodeString QarZebDesignTable::ReadNotes(const QarISpecAttrKey_var& key) const
{
    // The list belongs to the caller, so the pointer deletes it. Without a list the notes are
    // empty.
    const std::unique_ptr<QarListValQarUnicodeString> notes(Feature()->GetStrings(key));
    return notes ? *notes : QarListValQarUnicodeString();
}

// Unchanged notes aren't written, so an evaluation that alters nothing leaves the feature as it
// is. That also holds for empty notes on a feature that has none: it doesn't get the attribute.
void QarZebDesignTable::WriteNotes(const QarISpecAttrKey_var& key, const QarListValQarUnicodeString& notes)
{
    if (notes == ReadNotes(key)) return;
    Feature()->AddAttribute(key->GetName(), TCList, TCText);
    Feature()->SetStrings(key, notes);
}

// Each note is looked up once, with the old name, so two columns that swap their names, A to B and
// B to A, come out right.
void QarZebDesignTable::RenameInNotes(const std::unordered_map<QarUnicodeString, QarUnicodeString>& successors)
{
    if (successors.empty()) return;
    for (const QarISpecAttrKey_var& key : {rangedColumns, givenDefaults, columnsOfDeleted}) {
        QarListValQarUnicodeString notes = ReadNotes(key);
        for (QarUnicodeString& note : notes) {
            // Up to the tab, or the whole note if it has none, so one loop serves plain names and
            // the notes of defaults. With A renamed to B, the note of A for row 2 keeps its row
            // and cell and only starts with B.
            const QarUnicodeString column(note.Units().substr(0, note.Units().find(u'\t')));
            const auto successor = successors.find(column);
            if (successor != successors.end()) note = successor->second + note.SubString(column.GetLengthInChar(), -1);
        }
        WriteNotes(key, notes);
    }
}

// Removes only ranges that the notes ascribe to the sheet; one that the user has set stays.
void QarZebDesignTable::RemoveRanges(const std::vector<QarZebColumnBinding>& bindings)
{
    RangedColumns ranged(ReadNotes(rangedColumns));
    for (const auto& [column, parameter, entry] : bindings) {
        if (!ranged.Has(column)) continue;
        const QarIZebRelation_var driver = parameter->Relation();
        // Another relation drives the parameter now, so its range isn't touched and the note stays
        // as well.
        if (driver && driver != this) continue;
        RemoveRange(parameter);
        ranged.Note(column, false);
    }
    WriteNotes(rangedColumns, ranged.Names());
}

// For a table that isn't active: no row holds, so ranges from single cells go, while limits from
// the head of a column stay because they hold for all rows.
void QarZebDesignTable::KeepLimitsOfAllRows()
{
    if (!Feature()) return;
    const RangedColumns ranged(ReadNotes(rangedColumns));
    // Checked before Load(), so a table without noted ranges doesn't need its file.
    if (!ranged.Names().Size()) return;
    Load();
    const QarZebSheetColumns columns = KnownColumns();
    if (!columns.Size()) return; // nobody knows which limits these are
    std::vector<QarZebColumnBinding> limitedByRow;
    for (const QarZebColumnBinding& binding : Bindings().All()) {
        if (!ranged.Has(binding.column)) continue;
        const int place = columns.Find(binding.column);
        if (!place || !columns[place].limits.HasLimits())
            limitedByRow.push_back(binding);
        else if (!binding.parameter->Relation())
            Range(binding.parameter, columns[place].limits, columns[place].symbol).Set();
    }
    RemoveRanges(limitedByRow);
}

// Compares the bindings before and after the change. A parameter that moves from column A to
// column B has lost its binding to A, and with it the range noted for A.
void QarZebDesignTable::RemoveLostRanges(const std::function<void()>& change)
{
    // Listeners of the change may delete the table; this reference keeps the object alive until
    // the end of the method.
    const QarVar<QarZebDesignTable> untilTheEnd(this);
    const QarOneChange untilTheyAreGone;
    std::vector<QarZebColumnBinding> lost = Bindings().All();
    change();
    if (!Feature()) return; // somebody who heard of it has deleted the table
    BindingsHaveChanged();
    std::erase_if(lost, [&](const QarZebColumnBinding& each) {
        const QarZebColumnBinding* present = Bindings().OfParameter(each.parameter);
        return present && present->column == each.column;
    });
    if (!lost.empty()) RemoveRanges(lost);
}

// The row whose values the parameters are getting, and what there is to tell and to note when they have them.
struct QarZebDesignTable::GivenRow {
    // ValuateParameters() fills the members by position, so their order must match the list there.
    // Row 0 means that no row is chosen.
    const int configuration;
    const bool isActive, isTried;
    const QarIZebSheet_var sheet;
    const std::unordered_set<QarUnicodeString> formerDefaults;
    RangedColumns ranged;
    QarListValQarUnicodeString defaults, missing;
    ChangedParameters changed;

    // Whether the cell has given its default value already. It does so once, when the row is chosen or the cell has
    // changed: afterwards the value is the user's.
    bool HasGiven(const QarUnicodeString& column, const QarUnicodeString& cell)
    {
        // The note is appended in both cases, since defaults replaces the stored list as a whole.
        // Notes of a former row or of a former cell text thus drop out: going from row 2 to row 3
        // and back gives the default of row 2 again.
        const QarUnicodeString note = column + "\t" + QarNumberText(configuration) + "\t" + cell;
        defaults.Append(note);
        return formerDefaults.contains(note);
    }
};

// Row 0 is allowed and stands for the line of column names, which can give defaults and limits. A
// sheet of 4 lines has the rows 0 to 3; with other numbers nothing happens.
void QarZebDesignTable::ValuateParameters(int configuration)
{
    Load();
    const QarIZebSheet_var sheet = Sheet();
    if ((IsBroken() && !DataAvailable()) || !sheet) return;
    if (configuration < 0 || configuration >= sheet->Rows()) return;
    const QarListValQarUnicodeString given = ReadNotes(givenDefaults);
    GivenRow row{configuration,
                 IsActivated(),
                 filter_->IsTrying(),
                 sheet,
                 {given.begin(), given.end()},
                 RangedColumns(ReadNotes(rangedColumns)),
                 {},
                 {},
                 {}};
    {
        // The inner block ends before the notes are written and anybody is told, so errors of
        // listeners aren't swallowed with those of refused values.
        const IgnoredValueErrors ignored;
        const QarZebRunningText running(*this, QarZebRunningText::Event);
        // A copy, because whoever hears of a value may change the bindings during the loop.
        for (const QarZebColumnBinding& binding : std::vector(Bindings().All()))
            if (Feature()) Valuate(binding, row); // else somebody who heard of a value has deleted the table
    }
    // Notes and messages of a trial must not last. The destructor of row still switches sending on
    // again.
    if (QarTrial::IsUnderWay() || !Feature()) return;
    WriteNotes(rangedColumns, row.ranged.Names());
    WriteNotes(givenDefaults, row.defaults);
    TellOfIdleColumns(row.missing);
    // Comes last: a listener may evaluate or delete the table, and by now the notes are stored.
    row.changed.Tell();
}

// Works in a fixed order: decide whether the cell has a value that is due, clear or set the range
// that must hold while it is given, give it, and finally set the range of the cell itself.
void QarZebDesignTable::Valuate(const QarZebColumnBinding& binding, GivenRow& row)
{
    const QarIZebParm_var& parameter = binding.parameter;
    const int place = Columns().Find(binding.column);
    // Without a row there is nothing to miss, so absent columns are reported for real rows only.
    if (!place && row.configuration) row.missing.Append(binding.column);
    if (!place || (!row.isActive && parameter->IsReadOnly())) return;
    const QarZebSheetColumns::Column& column = Columns()[place];
    const QarUnicodeString content = SheetObject()->CellAs(parameter->Type(), row.configuration + 1, place);
    const QarZebCellText cell(content, row.configuration == 0);
    const QarUnicodeString text = QarJuxServices::AddUnitExtension(cell.value, column.symbol);
    // An empty cell may be one that couldn't be read. The reason is asked for only then, and it
    // keeps an empty text from being taken for the value of a string.
    const QarUnicodeString unread =
        row.configuration && !content.GetLengthInChar() ? SheetObject()->WhyUnread(place) : QarUnicodeString();
    // The name of a column is no value, but may have a default.
    const bool takesEmptyText =
        !cell.HasLimits() && !unread.GetLengthInChar() && parameter->Type() == QarParmDictionary::StringType;
    const bool hasValue = (row.configuration || cell.HasLimits()) && (text.GetLengthInChar() || takesEmptyText);
    // The order matters, because HasGiven() also notes the default. Plain values are due each
    // time, defaults once; during a trial both are due and nothing is noted.
    const bool isDue = hasValue && (row.isTried || cell.IsPlainValue() || !row.HasGiven(binding.column, content));

    const bool hasOwnRange = row.configuration && cell.HasBounds(), hasColumnRange = column.limits.HasLimits();
    // Asked only when neither the cell nor the column has a range, since ValuesOf() looks at the
    // whole column.
    const auto hadRange = [&] {
        return row.ranged.Has(binding.column) || ValuesOf(place, parameter->Type())->haveRanges;
    };
    // The limits of the column hold while the value is given. If the cell has bounds of its own,
    // the old range goes first: a value of 15 with bounds 10 to 20 would otherwise meet the former
    // row's 0 to 10. If no value is due, the old range simply stays until the new one replaces it
    // below.
    if (!hasOwnRange && hasColumnRange)
        Range(parameter, column.limits, column.symbol).Set();
    else if (hasOwnRange ? isDue : parameter->Manipulator() && hadRange())
        RemoveRange(parameter); // that of another row doesn't hold for this one
    row.ranged.Note(binding.column, hasOwnRange || hasColumnRange);

    // A trial gives the value directly: no check beforehand, no entry in changed and no message.
    if (isDue && row.isTried) {
        parameter->Valuate(text);
    } else if (isDue && !QarZebValuateParameter(parameter, QarZebUsrFactory::Current()->Bind(text), 1).IsError()) {
        row.changed.Valuate(parameter, text);
    } else if (isDue) {
        evaluation_.wasRefused = true;
        TellOfLostRow(
            QarDesignTableText("ValueKept", {column.name, WhyNotTaken(row.configuration + 1, place, parameter)}),
            QarDesignTableText("ValueKeptHd"));
    } else if (unread.GetLengthInChar() && !row.isTried) {
        TellOfLostRow(unread, "");
    }
    if (!hasOwnRange) return;
    const Range range(parameter, cell, column.symbol);
    // After the value, so that one outside the new range is moved to the nearest inside instead of
    // being refused. A trial moves it too, but without the message.
    range.Set();
    if (range.HasValue() || row.isTried) return;
    const QarZebRangeMessage message(parameter);
    AddDelayedMessage(message.text, message.title, message.kind);
}

// The parameters for which row 0 has no value, because the head of their column has no default.
// Bindings without a column in the sheet are left out.
QarListValQarBaseUnknown_var QarZebDesignTable::KeptWithoutRow() const
{
    QarListValQarBaseUnknown_var kept;
    const QarZebSheetColumns& columns = Columns();
    for (const auto& [column, parameter, entry] : Bindings().All())
        if (const int place = columns.Find(column); place && !columns[place].limits.hasDefault) kept.Append(parameter);
    return kept;
}

// The file is back, or may be read by now, but other relations may still set the parameters.
void QarZebDesignTable::TakeUpFile()
{
    SetBroken(0);
    SheetObject()->Restore(); // which watches the file again
    // In copy mode the user is only told that the file differs. Otherwise the content is
    // forgotten, and the flag makes FollowSource() check the bindings against what is read next.
    if (Sheet()->CopyMode()) return SheetObject()->TellOfChangedFile();
    file_->Forget();
    mustFollowSheet_ = true;
}

QarZeb::Boolean QarZebDesignTable::Evaluate()
{
    constexpr int deepest = 20;

    if (filter_->IsTrying()) return QarZeb::True; // the parameters have the values of the row that is tried
    // A trial neither loads, follows the sheet nor reports; it only gives the values of the
    // present row.
    if (QarTrial::IsUnderWay()) {
        if (columns_->AreUnique()) ValuateParameters(ConfigurationRow());
        return QarZebRelation::Evaluate();
    }
    const UnderWay untilAllHaveTheirValues(*this);
    // Before Load(), because TakeUpFile() may forget the content. Two cases count: a refused file
    // that is no longer refused, and a broken table whose data can be had again.
    if (file_->WasRefused() ? !file_->IsRefused() : IsBroken() && DataAvailable()) TakeUpFile();
    Load();
    if (!IsLoaded()) {
        file_->TellOfRefusal();
        return QarZeb::False;
    }
    FollowSource();
    // These relations may set the configuration parameter, so they run before the row is read from
    // it.
    QarZebWaitingRelations::RunBefore(ConfigurationParameter());
    const int row = ConfigurationRow();
    // The first evaluation of row 3 after row 2 makes isRowNew_ true and its messages errors;
    // evaluating row 3 again makes them warnings.
    const QarZebSetting isNew(isRowNew_, std::exchange(triedRow_, row) != row);
    // Counts evaluations inside one another, which arise when a given value leads back to this
    // table. More than 20 deep is taken for a cycle.
    const QarZebSetting deeper(evaluations_, evaluations_ + 1);
    if (evaluations_ > deepest) {
        const QarUnicodeString text = QarGetNlsString("QarDuvEvaluationErrors", "EvaluationCycle");
        AddDelayedMessage(text, text, "E");
        return QarZeb::False;
    }
    if (IsBroken()) {
        if (UserAccess() == AccessFull)
            TellOfLostRow(QarDesignTableText("EvaluateMessage", {Name()}), QarDesignTableText("EvaluateHeader"));
        return QarZeb::False;
    }
    if (!columns_->AreUnique()) {
        // Without a chosen row or without bindings nothing was to be applied, so nobody needs to
        // hear of the equal names.
        if (row && !Bindings().All().empty())
            AddDelayedMessage(QarDesignTableText("NoRowApplied", {Name(), columns_->RefusedName()}),
                              QarDesignTableText("ColumnsUnicityHeader"), "E");
        return QarZeb::False;
    }
    if (IsRowMissing()) {
        if (columns_->Size())
            TellOfLostRow(QarDesignTableText("ConfigDisappearedMessage"),
                          QarDesignTableText("ConfigDisappearedHeader", {Name()}));
        else if (isRowNew_) // else a program may just be writing the file
            TellOfLostRow(QarDesignTableText("EvaluateMessage", {Name()}), QarDesignTableText("EvaluateHeader"));
        ComputeLightBroken();
        return QarZeb::False;
    }
    ValuateParameters(row);
    if (!filter_->RejectedRows()) GetInvalidConfigurations(0);
    ComputeLightBroken();
    // Row 0 has given its defaults and the base class still evaluates, but the result is false
    // because no row is applied.
    return QarZebRelation::Evaluate() && row;
}

void QarZebDesignTable::TellOfLostRow(const QarUnicodeString& text, const QarUnicodeString& title) const
{
    AddDelayedMessage(text, title, isRowNew_ ? "E" : "W");
}

// The bound columns without parameter: the table has stored more names of columns than outputs.
static QarListValQarUnicodeString SurplusColumns(const QarSpecObject& table)
{
    QarListValQarUnicodeString surplus;
    // Entry n of the names belongs to output n, counted from 1. With 2 outputs and 4 names, the
    // names 3 and 4 are surplus.
    const int parameters = table.GetListSize(QARZEB_SPECKEY_relparamout);
    for (int entry = parameters + 1; entry <= table.GetListSize(QARZEB_SPECKEY_associations); ++entry)
        surplus.Append(table.GetString(QARZEB_SPECKEY_associations, entry));
    return surplus;
}

// Empty without columns.
static QarUnicodeString TellColumns(const char* key, const QarListValQarUnicodeString& columns)
{
    QarUnicodeString names;
    for (const QarUnicodeString& column : columns) names += (names.GetLengthInChar() ? ", \"" : "\"") + column + "\"";
    return columns.Size() ? QarDesignTableText(key, {names}) : QarUnicodeString();
}

// A script may bind columns before it gives the table the sheet that has them. Then an empty message, which isn't
// shown, replaces the one about these columns.
void QarZebDesignTable::TellOfIdleColumns(const QarListValQarUnicodeString& missing)
{
    constexpr int replacesFormer = 1;

    QarUnicodeString text = TellColumns("MissingColumns", missing);
    const QarUnicodeString surplus =
        ConfigurationRow() ? TellColumns("SurplusColumns", SurplusColumns(*Feature())) : QarUnicodeString();
    text += (text.GetLengthInChar() && surplus.GetLengthInChar() ? " " : "") + surplus;
    // The new text is remembered even if it isn't shown. The same text is told again only for a
    // new row, whereas a change to the empty text counts as new and so clears the former message.
    const bool isIdle = text.GetLengthInChar() != 0, isNew = std::exchange(idleColumns_, text) != text;
    if (servesOptimization_ || !(isNew || (isRowNew_ && isIdle))) return;
    // The address of the feature tells the messages of different tables apart, so that each
    // replaces only its own.
    QarZebValueServices::AddDelayedMessage(Feature()->GetFeatContainer(), Name(), text,
                                           QarDesignTableText("ValueKeptHd"), isRowNew_ ? "E" : "W", replacesFormer,
                                           "IdleColumns", reinterpret_cast<std::int64_t>(Feature()), !isIdle);
}

void QarZebDesignTable::TryRowAgain()
{
    constexpr int none = -1;
    if (!IsActivated() || IsUpdated()) return;
    // No row has this number, so Evaluate() takes the present one for new and reports its problems
    // as errors.
    triedRow_ = none;
    Evaluate();
}
