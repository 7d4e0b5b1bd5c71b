/*
 * Binds columns to parameters, unbinds them, and keeps the pairs intact when parameters are
 * replaced, moved or deleted. Bindings() joins the feature's two lists into a cache that the
 * queries read; it notices appended pairs by itself, while other edits have to make it start anew,
 * for instance through BindingsHaveChanged. Edits of several steps run inside Rework. When a
 * parameter of another document is deleted, its column is noted, and BindReturned binds the two
 * again once the parameter is back.
 */
#include "QarZebDesignTable.h"

#include "QarEnvironment.h"
#include "QarFollowing.h"
#include "QarJuxServices.h"
#include "QarOneChange.h"
#include "QarSpecAttrKey.h"
#include "QarSpecObjServices.h"
#include "QarZebColumnBindings.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebParmFunctions.h"
#include "QarZebRecordChange.h"
#include "QarZebRowFilter.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"
#include "QarZebSpecKeys.h"
#include "QarZebTableFile.h"

#include <algorithm>
#include <unordered_set>

// Which column drives which parameter. The feature keeps two lists of equal length: the names of the columns, and the
// outputs of the relation.

namespace
{
void Record(const QarISpecObject_var& table, const char* label)
{
    QarZebRecordChange(table, QarZebChangeKind::Change, label);
}

// Those whose columns stand in the notes.
const QarISpecAttrKey_var& DeletedOutputs()
{
    static const auto& key = *new QarISpecAttrKey_var(QarSpecAttrKey::Get("_DeletedOutputs", TCList, TCReference));
    return key;
}
} // namespace

// Appends the bindings that were added since the last call. After other changes, all are read anew.
const QarZebColumnBindings& QarZebDesignTable::Bindings() const
{
    const unsigned readings = UsedParameters().Rereadings();
    // A changed count means that the parameter lists were read again, so places and entries in the
    // cache may no longer hold.
    if (std::exchange(readings_, readings) != readings) *bindings_ = {};
    const QarZebRelationParameters::List& outputs = UsedParameters().Out();
    const int columns = Feature() ? Feature()->GetListSize(QARZEB_SPECKEY_associations) : 0;
    // A place counts the outputs within reach, an entry is the position in the feature's lists. If
    // the second of three outputs is out of reach, places 1 and 2 have the entries 1 and 3. With
    // two bindings in the cache, the loop begins at place 3.
    for (int place = std::ssize(bindings_->All()) + 1; place <= outputs.parameters.Size(); ++place) {
        const int entry = outputs.PositionOf(place);
        // An output whose column name isn't written yet is left for a later call, as happens in
        // AddAssociation between adding the output and its name.
        if (entry > columns) break;
        bindings_->Append({Feature()->GetString(QARZEB_SPECKEY_associations, entry), outputs.parameters[place], entry});
    }
    return *bindings_;
}

const QarListValQarUnicodeString* QarZebDesignTable::Associations() const
{
    // Called for its effect: it loads the sheet and refreshes the names before the bindings are
    // read.
    Columns();
    return &Bindings().Columns();
}

int QarZebDesignTable::CountAssociations() const { return Bindings().Columns().Size(); }

HRESULT QarZebDesignTable::CheckAssociationsSizes() const
{
    if (!Feature()) return E_FAIL;
    const int columns = Feature()->GetListSize(QARZEB_SPECKEY_associations);
    return columns == Feature()->GetListSize(QARZEB_SPECKEY_relparamout) ? S_OK : E_FAIL;
}

HRESULT QarZebDesignTable::SetAssociations(const QarListValQarUnicodeString& columns)
{
    if (!Feature()) return E_FAIL;
    HRESULT status = S_OK;
    // A copy, since writing the names below may change the cache that it comes from.
    const std::vector<QarZebColumnBinding> bindings = Bindings().All();
    RemoveLostRanges([&] {
        // With another number of names there is no telling which belongs to which binding, so the
        // whole list is replaced. With the same number, each name is written at the entry of its
        // own binding.
        if (columns.Size() != static_cast<int>(bindings.size())) {
            status = Feature()->SetStrings(QARZEB_SPECKEY_associations, columns);
            return;
        }
        for (int i = 0; i < columns.Size(); ++i) // others, whose parameter is out of reach, keep their place
            Feature()->SetString(QARZEB_SPECKEY_associations, columns[i + 1], bindings[i].entry);
    });
    return status;
}

// As long as the count of rereadings isn't 0, the next call of Bindings sees a difference and
// builds the cache anew. The rejected rows go too, because they were judged with the former
// bindings.
void QarZebDesignTable::BindingsHaveChanged()
{
    readings_ = 0;
    filter_->ForgetRejected();
}

// Binding

QarIDesignTable::DTError QarZebDesignTable::CheckAssociation(const QarUnicodeString& column,
                                                             const QarIZebParm_var& parameter)
{
    // The first obstacle found is the one reported. ParameterColumn gives 0 for a binding to a
    // column that the sheet lacks, so such a parameter passes here, and AddAssociation drops its
    // old binding.
    if (!Columns().Find(column)) return DTNoColumn;
    if (BindingOf(column)) return DTColumnBound;
    if (ParameterColumn(parameter)) return DTParameterBound;
    return CheckType(column, parameter);
}

// Stricter than AddAssociation, which doesn't ask whether the names are unique.
bool QarZebDesignTable::MayAssociate(const QarUnicodeString& column, const QarIZebParm_var& parameter)
{
    return Columns().AreUnique() && CheckAssociation(column, parameter) == DTNoError;
}

QarIDesignTable::DTError QarZebDesignTable::AddAssociation(const QarUnicodeString& column,
                                                           const QarIZebParm_var& parameter)
{
    const QarVar<QarZebDesignTable> untilTheEnd(this);
    if (const DTError error = CheckAssociation(column, parameter)) return error;
    bool isTaken = false;
    Rework([&] {
        std::vector<QarZebColumnBinding> former; // the parameter's binding to a column that the sheet lacks
        if (const QarZebColumnBinding* binding = Bindings().OfParameter(parameter)) former.push_back(*binding);
        // Lists of unequal length are evened out first; otherwise the appended name and the
        // appended output would get different entries.
        if (!former.empty() || FAILED(CheckAssociationsSizes())) BindAnew(former);

        const int outputs = Feature()->GetListSize(QARZEB_SPECKEY_relparamout);
        Add(parameter, QarIZebArg::Out);
        // Adding may be refused. The name is written only if the list of outputs grew by exactly
        // one, as a name without its output would put the lists out of step.
        isTaken = Feature()->GetListSize(QARZEB_SPECKEY_relparamout) == outputs + 1;
        if (isTaken) Feature()->SetString(QARZEB_SPECKEY_associations, column);
        filter_->ForgetRejected();
        if (isTaken && Bindings().All().size() == 1) ManageRanges();
    });
    // Everything is looked up again after Rework, even the feature, because the binding may
    // already be gone by then.
    const bool isKept = isTaken && Feature() && Bindings().OfParameter(parameter); // by those who heard of it
    if (!isKept) return DTOutputRefused;
    SheetObject()->TellOfUnreadCells();
    Record(Feature(), "DT : Add association");
    return DTNoError;
}

// Binds parameters to the columns that bear their names, taken relative to the given publisher.
// Either a place to search or a list of candidates is needed; the search wins if both are given.
// Returns how many bindings were really made.
int QarZebDesignTable::AutomaticAssociations(const QarIParmPublisher_var& names, const QarIParmPublisher_var& search,
                                             const QarListValQarBaseUnknown_var* candidates)
{
    if (!Columns().Size() || (!search && !candidates)) return 0;
    QarListValQarBaseUnknown_var parameters;
    if (search)
        QarZebMigrateServices::GetAllChildren(search, IID_QarIZebParm, parameters);
    else
        parameters = *candidates;
    std::vector<std::pair<int, QarIZebParm_var>> found, inOtherForm;
    const auto note = [&](const QarIZebParm_var& parameter) {
        QarUnicodeString name = parameter->RelativeName(names);
        int column = columns_->Find(name);
        // The second attempt also changes the name, so that the comparison below uses the stripped
        // form.
        if (!column) column = columns_->Find(name = name.Strip(1, QarZeb::encadreKanji_));
        if (column) (columns_->Names()[column] == name ? found : inOtherForm).emplace_back(column, parameter);
    };
    const bool isActive = IsActivated();
    // While the table is active, parameters that are read-only are passed over.
    for (const QarIZebParm_var parameter : parameters)
        if (parameter && (!isActive || !parameter->IsReadOnly())) note(parameter);
    // Exact names come first, because a column takes only one parameter: if one parameter matches
    // a column exactly and another only in a different form, the second is refused with
    // DTColumnBound.
    found.insert(found.end(), inOtherForm.begin(), inOtherForm.end());
    if (found.empty()) return 0;
    int count = 0;
    Rework([&] {
        for (const auto& [column, parameter] : found)
            count += AddAssociation(columns_->Names()[column], parameter) == DTNoError;
    });
    return count;
}

// Unbinding

QarZeb::Boolean QarZebDesignTable::RemoveAssociation(const QarUnicodeString& column)
{
    Load();
    const QarZebColumnBinding* binding = BindingOf(column);
    if (!binding) return QarZeb::False;
    Unbind({*binding});
    return QarZeb::True;
}

// A bound output has to lose its column name as well, so it goes through Unbind. Inputs and
// outputs without a binding are left to the base class.
void QarZebDesignTable::Suppress(const QarIZebParm_var& parameter)
{
    if (const QarZebColumnBinding* binding = Bindings().OfParameter(parameter)) return Unbind({*binding});
    QarZebRelation::Suppress(parameter);
}

// Needs copies of the bindings, as pointers into the cache don't outlast the changes made here.
void QarZebDesignTable::Unbind(const std::vector<QarZebColumnBinding>& removed)
{
    if (removed.empty()) return;
    const QarVar<QarZebDesignTable> untilTheEnd(this);
    const bool wasActive = IsActivated();
    RemoveRanges(removed);
    // A single binding is cut out at its entry if the lists are in step. Several bindings, or
    // lists of unequal length, are written anew, since entries would shift or have no counterpart.
    if (removed.size() == 1 && SUCCEEDED(CheckAssociationsSizes())) {
        const auto& [column, parameter, entry] = removed.front();
        Feature()->RemoveElement(QARZEB_SPECKEY_associations, entry);
        if (wasActive) parameter->SetRelation(NULL_var, QarZeb::True);
        BindingsHaveChanged();
        // Called by its class name, so that the override above isn't entered again.
        QarZebRelation::Suppress(parameter);
    } else {
        Rework([&] { BindAnew(removed); });
    }
    if (Bindings().All().empty()) ManageRanges();
    Record(Feature(), "DT : Remove association");
}

// Writes the names of columns and the outputs anew, without these bindings, and without entries of one list that have
// no counterpart in the other.
void QarZebDesignTable::BindAnew(const std::vector<QarZebColumnBinding>& without)
{
    // Bindings are told apart by entry, not by name. Removing entry 2 of 3 keeps 1 and 3, which
    // become 1 and 2 when they are written again.
    std::unordered_set<int> removed;
    for (const QarZebColumnBinding& each : without) removed.insert(each.entry);
    std::vector<QarZebColumnBinding> kept = Bindings().All();
    std::erase_if(kept, [&](const QarZebColumnBinding& each) { return removed.contains(each.entry); });
    // Has to happen before the lists are cleared, while the stored form of each parameter can
    // still be looked up.
    for (QarZebColumnBinding& each : kept) each.parameter = UsedParameters().AsStored(each.parameter);
    KeepOnlyConfiguration();
    Feature()->ClearValue(QARZEB_SPECKEY_associations);
    for (const QarZebColumnBinding& each : kept) {
        // Output and name are added in turn, which gives both lists the same length and order.
        Add(each.parameter, QarIZebArg::Out);
        Feature()->SetString(QARZEB_SPECKEY_associations, each.column);
    }
    BindingsHaveChanged();
}

void QarZebDesignTable::SetOutputs(const QarListValQarBaseUnknown_var& outputs)
{
    if (!Feature()) return;
    // A copy, because ResetAssociations empties the cache before the old columns are looked up.
    const QarZebColumnBindings former = Bindings();
    Rework([&] {
        ResetAssociations();
        for (const QarIZebParm_var output : outputs) {
            Add(output, QarIZebArg::Out);
            const QarZebColumnBinding* binding = former.OfParameter(output);
            // An output that had no column gets an empty name, which keeps the later entries
            // aligned. If there were no bindings at all, no names are written.
            if (!former.All().empty())
                Feature()->SetString(QARZEB_SPECKEY_associations, binding ? binding->column : QarUnicodeString());
        }
        BindingsHaveChanged();
    });
}

// Removes outputs and names together; the configuration parameter stays, because ClearParameters
// puts it back.
void QarZebDesignTable::ResetAssociations()
{
    if (!Feature()) return;
    Rework([&] {
        ClearParameters();
        Feature()->ClearValue(QARZEB_SPECKEY_associations);
        BindingsHaveChanged();
    });
}

void QarZebDesignTable::Replace(const QarIZebParm_var& old, const QarIZebParm_var& replacement)
{
    RemoveLostRanges([&] { QarZebRelation::Replace(old, replacement); });
}

void QarZebDesignTable::WarnOrDelete(QarBaseUnknown* publication)
{
    const QarFollowing following(QarFollowing::Relations); // the user has changed nothing here
    RemoveLostRanges([&] { QarZebRelation::WarnOrDelete(publication); });
}

// Positions count from 1 among the bindings within reach and are translated to entries first. Both
// lists then make the same move, so the pairs hold together. Returns 0 when a position is out of
// range or both are equal.
int QarZebDesignTable::MoveAssociation(int from, int to)
{
    Load();
    const std::vector<QarZebColumnBinding>& bindings = Bindings().All();
    const int size = static_cast<int>(bindings.size());
    if (from < 1 || to < 1 || from > size || to > size || from == to) return 0;
    const int oldEntry = bindings[from - 1].entry, newEntry = bindings[to - 1].entry;
    for (const QarISpecAttrKey_var& key : {QARZEB_SPECKEY_associations, QARZEB_SPECKEY_relparamout})
        Feature()->MoveElement(key, oldEntry, newEntry);
    EmptyLists();
    Record(Feature(), "DT : Move association");
    return 1;
}

void QarZebDesignTable::ClearParameters()
{
    RemoveLostRanges([&] { KeepOnlyConfiguration(); });
}

void QarZebDesignTable::KeepOnlyConfiguration()
{
    // Fetched before clearing: afterwards there would be no input left, and ConfigurationParameter
    // would create a new one.
    const QarIZebParm_var configuration = ConfigurationParameter();
    QarZebRelation::ClearParameters();
    if (configuration) Add(configuration, QarIZebArg::In);
}

// After loading: a column may have other cells by now.
int QarZebDesignTable::CheckAssociations(bool checkTypes)
{
    if (!Feature()) return 0;
    // The member suppresses the type check for one call and is reset by it.
    if (std::exchange(_CheckTypeDisabled, 0)) checkTypes = false;
    if (checkTypes) Load();
    if (!IsLoaded()) checkTypes = false; // the columns aren't known
    ComputeLightBroken();
    const bool isActive = IsActivated();
    const std::vector<QarZebColumnBinding> bindings = Bindings().All();
    int dropped = 0;
    for (const auto& [column, parameter, entry] : bindings) {
        // Without a type check every binding fits, and the loop merely takes the table off the
        // parameters when it is inactive.
        const bool fits = !checkTypes || CheckType(column, parameter) == DTNoError;
        if ((!fits || !isActive) && parameter->Relation() == this) parameter->SetRelation(NULL_var, QarZeb::False);
        if (fits) continue;
        // Each removal moves the later entries up by one. If entries 2 and 4 are dropped, the
        // second is found at 4 - 1 = 3.
        for (const QarISpecAttrKey_var& key : {QARZEB_SPECKEY_associations, QARZEB_SPECKEY_relparamout})
            Feature()->RemoveElement(key, entry - dropped);
        ++dropped;
    }
    if (!dropped) return 0;
    EmptyLists();
    BindingsHaveChanged();
    return dropped;
}

// Finding the other half

const QarZebColumnBinding* QarZebDesignTable::BindingOf(const QarUnicodeString& column) const
{
    // The lookup may return a binding whose column is written differently. It counts only if both
    // names lead to the same column of the sheet.
    const QarZebColumnBinding* binding = Bindings().OfColumn(column);
    const bool isSame =
        binding && (binding->column == column || Columns().Find(binding->column) == Columns().Find(column));
    return isSame ? binding : nullptr;
}

// Column 0 means that the name decides; without a name it gives null, as does a number outside the
// columns.
QarIZebParm_var QarZebDesignTable::ColumnParameter(int column, QarUnicodeString* name)
{
    const QarZebSheetColumns& columns = Columns();
    if (column < 0 || column > columns.Size() || (!column && !name)) return NULL_var;
    const QarZebColumnBinding* binding = BindingOf(column ? columns.Names()[column] : *name);
    return binding ? binding->parameter : QarIZebParm_var();
}

// The binding may have been made under the bare name or under the name with its unit, so both are
// tried.
bool QarZebDesignTable::IsColumnBound(const QarUnicodeString& header) const
{
    const QarZebSheetColumns::Column column(header);
    return BindingOf(column.name) || BindingOf(column.nameWithUnit);
}

// Gives 0 both for a parameter without binding and for one bound to a column that the sheet lacks.
int QarZebDesignTable::ParameterColumn(const QarIZebParm_var& parameter)
{
    const QarZebSheetColumns& columns = Columns();
    const QarZebColumnBinding* binding = Bindings().OfParameter(parameter);
    return binding ? columns.Find(binding->column) : 0;
}

// Parameters that the table drives

int QarZebDesignTable::IsParamReadOnly(const QarIZebParm_var& parameter)
{
    // Read once per process; a later change of the environment has no effect.
    static const bool editableWithoutData = QarGetEnv("DTParamReadWriteIfNoContent") != nullptr;

    const QarIZebRelation_var driver = parameter ? parameter->Relation() : QarIParmValuator_var();
    if (!driver) return 0;
    const QarIZebSheet_var sheet = Sheet();
    if (const int column = ParameterColumn(parameter)) {
        const int row = ConfigurationRow();
        if (!sheet || row < 0 || row >= sheet->Rows()) return 0;
        // The configuration leaves out the header, so row 3 looks into sheet row 4. Only a plain
        // value locks the parameter.
        return QarZebCellText(sheet->Cell(row + 1, column), row == 0).IsPlainValue();
    }
    if (QarJuxServices::IsaProxy(parameter) || driver != this || !wasRestored_ || !sheet) return 1;
    const bool hasData = sheet->GetSourceStatus() != QarIZebSheet::SourceNoPath && DataAvailable();
    if (!hasData && !editableWithoutData) return 1;
    // Here the question itself changes the document: a parameter that names this table as its
    // driver but has no column is released after a restore, and may then be edited.
    parameter->SetRelation(NULL_var, QarZeb::False);
    return 0;
}

// The table is never without configuration parameter, so that nobody has to make one during an undo.
void QarZebDesignTable::ReplaceConfigurationParameter()
{
    if (QarSpecObjServices::WillBeRemoved(Feature())) return;
    // Suppressing leaves the table without input, so the next call creates a new parameter, which
    // then needs its range.
    Rework([&] {
        Suppress(ConfigurationParameter());
        ConfigurationParameter();
        ManageRanges();
    });
}

void QarZebDesignTable::OnParameterDeletion(const QarIZebParm_var& parameter)
{
    if (parameter && parameter == ConfigurationParameter()) return ReplaceConfigurationParameter();
    const QarZebColumnBinding* found = Bindings().OfParameter(parameter);
    if (!found) return;
    // The copy and the text are made before unbinding, which drops the cache and separates the
    // two.
    const QarZebColumnBinding binding = *found;
    const QarUnicodeString text = QarDesignTableText("OneAssociationRemoved", {parameter->Name(), binding.column});
    // Only the deletion of a parameter from another document is noted for a later return.
    if (LiesElsewhere(parameter)) {
        const QarFollowing following(QarFollowing::Relations); // the user has changed nothing here
        Unbind({binding});
        NoteDeleted(binding);
    } else {
        Unbind({binding});
    }
    if (UserAccess() == AccessFull && mayWarn_)
        AddDelayedMessage(text, QarDesignTableText("OneAssociationRemovedHd"), "W");
}

// The deletion may be undone there, or not be saved.
void QarZebDesignTable::NoteDeleted(const QarZebColumnBinding& binding)
{
    // The deleted parameter and its column go to the ends of two lists, and BindReturned pairs
    // them by position.
    Feature()->Require(DeletedOutputs());
    Feature()->Refer(DeletedOutputs(), QarSpecObject::Of(binding.parameter));
    QarListValQarUnicodeString columns = ReadNotes(columnsOfDeleted);
    columns.Append(binding.column);
    WriteNotes(columnsOfDeleted, columns);
    WatchDocuments(true);
}

void QarZebDesignTable::BindReturned()
{
    const QarFollowing following(QarFollowing::Relations);
    const int columns = Feature()->GetListSize(columnsOfDeleted);
    // Runs backwards, because returned entries are removed on the way and that shifts only those
    // already visited.
    for (int i = std::min(columns, Feature()->GetListSize(DeletedOutputs())); i; --i) {
        const QarVar<QarSpecObject> deleted = Feature()->Referred(DeletedOutputs(), i);
        if (deleted && deleted->IsNull()) continue;
        const QarUnicodeString column = Feature()->GetString(columnsOfDeleted, i);
        // The note is gone before the binding is attempted, so a refused binding isn't tried
        // again.
        for (const QarISpecAttrKey_var& key : {DeletedOutputs(), columnsOfDeleted}) Feature()->RemoveElement(key, i);
        AddAssociation(column, QarISpecObject_var(deleted));
    }
    if (Feature()->GetListSize(DeletedOutputs())) WatchDocuments(true);
}

HRESULT QarZebDesignTable::ClearInParameters()
{
    if (!Feature()) return E_FAIL;
    const QarOneChange untilAllAreGone; // an evaluation makes a new configuration parameter
    // Goes through a copy, as Suppress shortens the list itself.
    for (const QarIZebParm_var input : QarListValQarBaseUnknown_var(*InParameters())) Suppress(input);
    const QarIZebParm_var activity = ActivityFacet();
    QarListValQarISpecObject_var children;
    QarZebDescendants::GetDirectChildren(QarIZebParm::ClassName(), children);
    for (const QarISpecObject_var& child : children)
        if (activity != child) RemoveChild(child);
    return activity && !InParameters()->Size() ? S_OK : E_FAIL;
}
