/*
 * Turns the rows of a sheet into user parameters and formulas below a root, in two phases.
 * Creation makes the new parameters first and then the formulas, and for parameters that exist
 * already it only collects what is to change. If it fails, the features made so far are removed
 * again. ApplyAllModifications is the second phase: it removes the replaced relations, activates
 * the waiting formulas and sets the collected values. The phases share the rows that were taken,
 * the misfits and the lists of relations, so the second one needs a successful first one.
 */
#include "QarZebImportServices.h"

#include "LifeCycleObject.h"
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarDocument.h"
#include "QarDuvErrorManager.h"
#include "QarFiles.h"
#include "QarIContainer.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarJUXDuvLoopDetected.h"
#include "QarJournalCall.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarOneChange.h"
#include "QarParmVisitorInSameDoc.h"
#include "QarStatusOf.h"
#include "QarTellOfFailure.h"
#include "QarUserStop.h"
#include "QarZebChildParameter.h"
#include "QarZebContext.h"
#include "QarZebCreateSheetError.h"
#include "QarZebDrivers.h"
#include "QarZebFindSlip.h"
#include "QarZebImportedValue.h"
#include "QarZebInst.h"
#include "QarZebMeasure.h"
#include "QarZebNameIndex.h"
#include "QarZebParameterPath.h"
#include "QarZebParseException.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebRelationJournal.h"
#include "QarZebRelationKind.h"
#include "QarZebScriptScreen.h"
#include "QarZebServices.h"
#include "QarZebSetting.h"
#include "QarZebSheet.h"
#include "QarZebSheetKind.h"
#include "QarZebValuateParameter.h"
#include "QarosParameter.h"
#include "any.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <unordered_set>
#include <utility>

namespace
{
// Columns count from 1, as the cells of a sheet do, so Columns is 4 and is also the number of
// columns to read.
enum Column { NameColumn = 1, ValueColumn, FormulaColumn, CommentColumn, Columns = CommentColumn };

QarUnicodeString Message(const char* key, const QarUnicodeString& parameter = {})
{
    return QarGetNlsString("QarZebImportServices", key, {parameter});
}

// Deletes the sheet on every way out of the function that made it. It can't be copied, since two
// owners would delete the same sheet twice.
struct TemporarySheet {
    explicit TemporarySheet(const QarIZebSheet_var& made) : sheet(made) {}
    TemporarySheet(const TemporarySheet&) = delete;
    ~TemporarySheet()
    {
        QarTellOfFailure([&] { QarDelete(sheet); });
    }

    const QarIZebSheet_var sheet;
};

// A range without rows is empty. Lengths are taken as they come, without trimming, so a cell that
// yields a blank counts as filled.
bool AreEmpty(QarIZebSheet& sheet, int firstColumn, int lastColumn)
{
    for (int row = 1; row <= sheet.Rows(); ++row)
        for (int column = firstColumn; column <= lastColumn; ++column)
            if (sheet.Cell(row, column).GetLengthInChar()) return false;
    return true;
}

// Why nothing in the sheet can be imported. Empty when something can. It is read with all columns that can tell
// something, even when it has only one.
QarUnicodeString WhyUseless(QarIZebSheet& sheet)
{
    auto& source = *QarCast<QarZebSheet>(sheet.GetImpl());
    // A value column that could not be read counts as filled. Otherwise the user would be told
    // that it is missing.
    const bool hasValues = source.WhyUnread(ValueColumn).GetLengthInChar() || !AreEmpty(sheet, ValueColumn, Columns),
               hasNames = !AreEmpty(sheet, NameColumn, NameColumn);
    if (hasValues && hasNames) return {};
    // When names and values are both missing, the missing values are told.
    const char* reason = hasValues ? "NoNames" : "ColumnSupTwo";
    const QarUnicodeString name = source.NameAmongOthers();
    // The last operand is the empty name itself, so without other sheets the reason stands alone.
    return Message(reason) + (name.GetLengthInChar() ? " " + Message("OnlyFirstSheet", name) : name);
}
} // namespace

// Keeps the reason in lastError_ and returns False, so that a caller can leave with one statement.
// Each further failure replaces the reason before.
QarZeb::Boolean QarZebImportServices::Fail(const QarUnicodeString& reason)
{
    lastError_ = reason;
    return QarZeb::False;
}

// Checks the arguments and the file, reads the file into a temporary sheet and hands that to
// CreateParmAndFormulasFromSheet. The sheet is gone on return, so whatever is told about it later
// has to be copied during the import.
QarZeb::Boolean QarZebImportServices::CreateParmAndFormulasFromFile(const QarUnicodeString& path, Objects* roots,
                                                                    QarIZebParm::UserAccessMode access)
{
    if (!roots || !roots->Size()) return Fail("Empty list of QarIParmPublisher !");
    // These lists count from 1; only the first root is used.
    const QarIParmPublisher_var root = (*roots)[1];
    if (!root) return Fail("Root = NULL_var !!!");
    const QarIZebParmFactory_var factory = root->GetContainer();
    if (!factory) return Fail("factory = NULL_var!!!");
    // Asked before the file's existence, so that a file without read access gets the reason that
    // fits it.
    if (QarLacksRightToRead(path)) return Fail(QarZebSheet::WhyNoSheet(path));
    if (FAILED(QarFileAccess(path, 0))) return Fail(Message("FileDontExist")); // the factory would make it

    const QarErrorScope errors(QarErrorScope::HandOn);
    const TemporarySheet made(factory->CreateSheet(path, QarZebSheetKind::ByFile));
    // A failed creation is told by lastError_ just below, so its own error is settled here.
    QarDuvErrorManager::Instance()->ErrorSettle(QarZebCreateSheetError::ClassName(), QarErrorScope::Forget);
    if (!made.sheet) return Fail(Message("SheetCreationFailed"));
    // All four columns are asked for, since WhyUseless looks at values, formulas and comments
    // alike.
    if (!made.sheet->UpdateLocalCopy(Columns, QarZebSheet::allRows)) return Fail(Message("ParsingFailed"));
    if (const QarUnicodeString reason = WhyUseless(*made.sheet); reason.GetLengthInChar()) return Fail(reason);
    return CreateParmAndFormulasFromSheet(made.sheet, roots, access);
}

// The checks come before anything is made, so their failures need no undoing. After them,
// parameters and formulas are either all made or all removed again.
QarZeb::Boolean QarZebImportServices::CreateParmAndFormulasFromSheet(const QarIZebSheet_var& sheet, Objects* roots,
                                                                     QarIZebParm::UserAccessMode access)
{
    if (!sheet) return Fail("Sheet NULL_var");
    if (!roots || !roots->Size()) return Fail("Empty list of QarIParmPublisher !");
    if (sheet->Columns() < 2) return Fail(Message("ColumnSupTwo"));
    auto& source = *QarCast<QarZebSheet>(sheet->GetImpl());
    if (source.HasSplitCell()) return Fail(Message("ParsingFailed")); // its reading has told why
    const QarIParmPublisher_var root = (*roots)[1];
    if (!root) return Fail("A member of the list roots is not a QarIParmPublisher");

    QarDocument* document = QarZebParmServices::GetDocument(root);
    // Kept to be put back on failure, because ImportFormula can have the document screened, which
    // may change it.
    const int scriptMode = document ? document->GetScriptMode() : 0;
    // Lives until the function returns, so it also spans the removal after a failure.
    const QarOneChange untilAllAreMade;
    // All parameters come before the first formula, so a formula in row 2 can use a parameter that
    // row 9 makes. Formulas also need rows_, which ImportParameters fills.
    if (!ImportParameters(*sheet, root, access) || !ImportFormulas(root)) {
        // Removing the new features is enough here: values and relations that existed before are
        // touched only by ApplyAllModifications.
        RemoveAllCreatedFeatures();
        if (document) document->SetScriptMode(scriptMode); // no text of the file is left
        return QarZeb::False;
    }
    NoteTextsAsNumbers(source);
    NoteUnreadUnits(source);
    NoteDoubtfulPoints(source);
    // Counted only after success, so after a failure the numbers don't include features that are
    // gone.
    createdParametersNb_ = createdParameters_.Size();
    createdFormulasNb_ = createdFormulas_.Size();
    return QarZeb::True;
}

// Parameters

namespace
{
// Named relative to its father, or by the name without a reference when that is empty. Back quotes
// go, as they do for the names in the sheet, so that both can be compared.
QarUnicodeString NameOf(const QarIZebParm_var& parameter)
{
    const QarUnicodeString name = parameter->RelativeName(QarISpecObject_var(parameter)->GetFather());
    return QarJuxServices::SuppressBackQuote(name.GetLengthInChar() ? name : parameter->RelativeName(NULL_var));
}

// Those of the user, also the ones that the sheet has made.
class KnownParameters
{
  public:
    struct Named {
        QarIZebParm_var parameter, other; // the second one of that name; null for none
    };

    // Collects what exists below the root before the first row is read. Parameters with another
    // access than ParmUser are left out, so their names are not found here.
    explicit KnownParameters(const QarIParmPublisher_var& root) : root_(root)
    {
        const bool isWholeDocument = QarJuxServices::GetLocalLiteralsRoot(root, NULL_var) == root;
        QarListValQarBaseUnknown_var found;
        QarParmVisitorInSameDoc visitor(root, &found);
        root->VisitChildren(&visitor, isWholeDocument);
        for (const QarIZebParm_var parameter : found)
            if (parameter->UserAccess() == QarIZebParm::ParmUser) Add(NameOf(parameter), parameter);
    }

    // Looks for the name before adding it, so it finds an earlier parameter and not this one. With
    // three of one name, the first keeps the second as its other, and the third changes nothing
    // there. Names and parameters are added in step, so a place in names_ is also the place in
    // parameters_.
    void Add(const QarUnicodeString& name, const QarIZebParm_var& parameter)
    {
        const int first = names_.Find(name, QarNameForm::Any);
        if (first >= 0 && !parameters_[first].other) parameters_[first].other = parameter;
        names_.Add(name);
        parameters_.push_back({parameter, NULL_var});
    }

    // The first one of that name, or the one to which the path leads.
    Named Find(const QarUnicodeString& name)
    {
        // A plain name wins over a path. A parameter found by its path has no other, since the
        // path is meant to tell it from its namesakes.
        if (const int place = names_.Find(name, QarNameForm::Any); place >= 0) return parameters_[place];
        const int place = Paths().Find(name, QarNameForm::Any);
        return {place < 0 ? QarIZebParm_var() : parameters_[place].parameter, NULL_var};
    }

  private:
    // As print shows them: "Frame\\Width", or "Width (2)" where several have one path. Made when the first name is new;
    // later parameters lie at the root and are found by their names.
    const QarZebNameIndex& Paths()
    {
        // Filled from the start of parameters_, so the places agree. As parameters_ only grows at
        // its end, they stay right after later additions.
        if (paths_.Size()) return paths_;
        for (const auto& [parameter, other] : parameters_) {
            const QarUnicodeString path = QarZebReferenceTo(parameter, root_);
            paths_.Add(QarJuxServices::SuppressBackQuote(path.SubString(QarZebLengthOfLead(path.Units()), -1)));
        }
        return paths_;
    }

    const QarIParmPublisher_var root_;
    QarZebNameIndex names_, paths_;
    std::vector<Named> parameters_; // in the order of both
};
} // namespace

// Each row is skipped, noted as a change, noted as a name that is taken, or made into a parameter.
// Only a failed creation ends the import; rows that can't be used are passed over.
bool QarZebImportServices::ImportParameters(QarIZebSheet& sheet, const QarIParmPublisher_var& root,
                                            QarIZebParm::UserAccessMode access)
{
    KnownParameters known(root);
    auto& source = *QarCast<QarZebSheet>(sheet.GetImpl());
    // Row 1 is read like the others, so a heading is not told from a name.
    for (int row = 1, last = sheet.Rows(); row <= last; ++row) {
        QarUserStop::Obey();
        const QarUnicodeString name = QarTrimmed(QarJuxServices::SuppressBackQuote(sheet.Cell(row, NameColumn)));
        // Rows without a name and rows that begin with two slashes are passed over, so an author
        // can disable a row.
        if (!name.GetLengthInChar() || name.Units().starts_with(u"//")) continue;
        const auto [parameter, other] = known.Find(name);
        // Null for a new parameter: its type then follows from the value, while a known one has
        // its cell read for the type that it has.
        const QarIZebType_var type = parameter ? parameter->Type() : QarIZebType_var();
        const QarUnicodeString text = source.CellAs(type, row, ValueColumn),
                               formula = QarTrimmed(sheet.Cell(row, FormulaColumn));
        // A new parameter needs the value for its type, even beside a formula. A known one with a
        // formula doesn't, so an unreadable value cell doesn't stop that row.
        const bool isComputed = formula.GetLengthInChar(), needsValue = !parameter || !isComputed;
        if (source.IsUnread(row, FormulaColumn) || (needsValue && source.IsUnread(row, ValueColumn)))
            continue; // which is told
        if (parameter) {
            if (other) sharedNames_.push_back({row, parameter, other});
            // Kept by parameter, so with several rows for one the last text stays.
            shown_[parameter->Identity()] = source.CellTakenOtherwise(type, row, ValueColumn);
            NoteChange({row, parameter, text, formula});
            continue;
        }
        // The name belongs to something that KnownParameters doesn't hold. The row is noted and
        // nothing is made. Beside a formula, the value is left out of the note.
        if (QarZebHidesParameter(root, name) || QarZebFindKnowledgeObjectBelow(root, name)) {
            takenNames_.push_back({name, isComputed ? QarUnicodeString() : text});
            continue;
        }
        if (!MakeParameter(name, {row, NULL_var, text, formula}, sheet.Cell(row, CommentColumn), root, access))
            return Fail("Creation of parameter at line" + QarNumberText(row) + "failed?!");
        // MakeParameter has just put its row at the end of rows_. Once the parameter is known, a
        // later row of that name changes it instead of making a second one.
        known.Add(name, rows_.back().parameter);
    }
    return true;
}

// Makes the parameter with the present value of the cell and lets the cell decide the type. The
// row enters rows_ only now, with its parameter and type filled in.
bool QarZebImportServices::MakeParameter(const QarUnicodeString& name, Row row, const QarUnicodeString& comment,
                                         const QarIParmPublisher_var& root, QarIZebParm::UserAccessMode access)
{
    const QarZebImportedValue value(row.value);
    row.newType = value.Type();
    row.parameter = QarJuxServices::JournalizedParameterCreation(row.newType, name, value.Present(), comment, root);
    if (!row.parameter) return false;
    // Listed right after its creation, as RemoveAllCreatedFeatures goes by this list.
    createdParameters_.Append(row.parameter);
    row.parameter->SetUserAccess(access);
    value.Restrict(row.parameter);
    rows_.push_back(row);
    // A text can come back changed from the parameter, which only comparing shows. Such a row is
    // in rows_ and in misfits_.
    const bool isTaken = !row.newType->IsaString() || row.parameter->Show() == value.Present();
    if (!isTaken) misfits_.push_back(row); // half a character, as some workbooks have
    return true;
}

// Changes nothing in the parameter yet; SetValues does that from the lists filled here. A value
// that doesn't fit keeps the row out of rows_, and so its formula is not imported either.
void QarZebImportServices::NoteChange(const Row& row)
{
    const bool isComputed = row.formula.GetLengthInChar();
    if (isComputed && !QarTrimmed(row.value).GetLengthInChar()) return rows_.push_back(row); // its type is known
    if (!QarZebImportedValue(row.value).Fits(row.parameter->Type())) {
        badTypesParameters_.Append(row.parameter);
        misfits_.push_back(row);
        return;
    }
    // Both lists are filled together, since SetValues takes entry i of one with entry i of the
    // other.
    modifiedParameters_.Append(row.parameter);
    modifiedValues_.Append(row.value);
    rows_.push_back(row);
}

// Formulas

bool QarZebImportServices::ImportFormulas(const QarIParmPublisher_var& root)
{
    const QarZebSetting namesAreBare(QarZebRelationFeatureFactory::_pathEncadres, QarZeb::False);
    std::unordered_map<const QarBaseUnknown*, int> lastRows; // of several for one parameter the last one decides
    // Later rows overwrite earlier ones. If rows 3 and 8 name the same parameter, 8 remains and
    // the formula of row 3 is never made.
    for (const Row& row : rows_) lastRows[row.parameter->Identity()] = row.number;
    for (const Row& row : rows_) {
        QarUserStop::Obey();
        const bool isLast = lastRows[row.parameter->Identity()] == row.number;
        if (isLast && !ImportFormula(row, root)) return false;
    }
    formulasToRemove_.RemoveDuplicates(); // a rule can drive several parameters
    return true;
}

// Whether a new one can take the place of the other.
static bool IsFormulaOfUser(const QarIZebRelation_var& relation)
{
    // Other relations, such as rules, and formulas without full access are not replaced by this
    // test.
    return QarZebIsFormula(relation) && relation->UserAccess() == QarIZebNaming::AccessFull;
}

// A script can't make it before the relation is gone that computes the parameter, so the journal gets it later.
static QarIZebRelationExp_var MakeFormula(const QarIZebParm_var& output, const QarUnicodeString& body,
                                          const QarIParmPublisher_var& root)
{
    // Ends with this function. RecordCreation writes the missing call once the formula is active.
    const QarJournalPause untilItIsActive;
    return QarJuxServices::JournalizedFormulaCreation(output, "", "", body, root);
}

static QarosRelations_var RelationsBeside(const QarISpecObject_var& relation)
{
    return QarJuxServices::GetRelationsCollection(QarJuxServices::GetLocalLiteralsRoot(relation, NULL_var), 1);
}

// Writes the creation call after the fact, from the finished formula, and closes it at once. The
// formula has one output, which is entry 1.
static void RecordCreation(const QarIZebRelationExp_var& formula)
{
    if (!QarIExecLogEnv::IsLogActive()) return;
    const QarIZebParm_var output = (*formula->OutParameters())[1];
    QarZebCreationCall(RelationsBeside(formula), QarZebRelationKind::Of(formula->Type()), formula->Name(),
                       formula->Comment(), output, formula->Body(QarZeb::False, NULL_var))
        .End(S_OK, formula);
}

// Without a formula in the row, it may mark the relation that writes the parameter for removal.
// With one, it marks the user's former formula and makes the new one at once. False undoes the
// whole import.
bool QarZebImportServices::ImportFormula(const Row& row, const QarIParmPublisher_var& root)
{
    const QarIZebParm_var& parameter = row.parameter;
    const QarUnicodeString& body = row.formula;
    if (!body.GetLengthInChar()) {
        // The relation stays if the parameter can't take the value instead.
        const QarIZebRelation_var writer = QarZebSoleWriterOf(*parameter);
        if (writer && QarZebImportedValue(row.value).IsAllowed(parameter)) formulasToRemove_.Append(writer);
        return true;
    }
    const QarIZebRelation_var former = parameter->Relation();
    if (former && IsFormulaOfUser(former)) formulasToRemove_.Append(former);

    // Formulas run at once, and these are texts of somebody else.
    if (QarDocument* document = QarZebParmServices::GetDocument(root)) QarZebScreenDocument(*document);

    const QarErrorScope errors(QarErrorScope::HandOn);
    const QarIZebRelationExp_var formula = MakeFormula(parameter, body, root);
    if (formula) createdFormulas_.Append(formula);
    // Tells SetValues that a value beside this formula must not be set.
    computed_.insert(parameter->Identity());
    // A formula that doesn't parse is made, but without text.
    if (!formula || QarDuvErrorManager::Instance()->ErrorCount(QarZebParseException::ClassName())) {
        // Copied before the failure removes what was made, so that the caller can still tell which
        // row it was. The formula's text is kept only if it isn't merely the path of an object
        // below the root.
        badRow_ = row;
        if (!QarZebFindByPath(root, body)) badFormula_ = body;
        return Fail(Message("BadFormula", QarNumberText(row.number)));
    }
    if (formula->IsActivated()) {
        RecordCreation(formula);
        return true;
    }
    // Perhaps it is only in a loop with relations that are still to be removed.
    formulasToActivate_.Append(formula);
    QarDuvErrorManager::Instance()->ErrorSettle(QarJUXDuvLoopDetected::ClassName(), QarErrorScope::Forget);
    return true;
}

// What the numbers in the sheet may mean to its author

// Whether a part number such as "00071" has lost digits, unlike "0" or "0.5".
static bool HasLostDigits(const QarIZebParm_var& parameter, const QarUnicodeString& text)
{
    if (text.GetLengthInChar() < 2 || !std::ranges::all_of(text.Units(), QarIsDigit)) return false;
    return text[0] == u'0' || QarZebMeasure::Read(parameter->Show())->number != QarZebMeasure::Read(text)->number;
}

// Finds numbers that may be meant as texts: cells that hold a text, and whole numbers whose shown
// form has digits that the parameter lacks. A cell with the value 71 shown as "00071" is whole,
// begins with a zero and is noted.
void QarZebImportServices::NoteTextsAsNumbers(QarZebSheet& sheet)
{
    std::vector<int> made;
    for (const Row& row : rows_)
        if (IsNewNumber(row)) made.push_back(row.number);
    const std::vector<int> texts = sheet.FindTextsLikeNumbers(std::move(made), ValueColumn);
    for (const Row& row : rows_) {
        const bool isText = std::ranges::binary_search(texts, row.number);
        // Accepts whole numbers and lists of them, such as "10;<20>;30". A unit, sign or decimal
        // point excludes the value.
        const bool isWhole = row.value.Units().find_first_not_of(u"0123456789 ;<>") == std::u16string_view::npos;
        if (!isText && !(isWhole && IsNewNumber(row))) continue;
        const QarUnicodeString shown =
            QarTrimmed(QarZebImportedValue(sheet.CellAsShown(row.number, ValueColumn)).Present());
        if (isText || HasLostDigits(row.parameter, shown))
            textsAsNumbers_.push_back({row.number, row.parameter, shown});
    }
}

void QarZebImportServices::NoteUnreadUnits(QarZebSheet& sheet)
{
    for (const Row& row : rows_) {
        if (!IsNewNumber(row)) continue;
        const QarUnicodeString shown = sheet.CellWithUnreadUnit(row.number, ValueColumn);
        if (shown.GetLengthInChar()) unreadUnits_.push_back({row.number, row.parameter, shown});
    }
}

// Looks for points that may separate thousands. They are doubted only if some value of the sheet,
// taken or not, has a decimal comma.
void QarZebImportServices::NoteDoubtfulPoints(QarZebSheet& sheet)
{
    // A row can be in both lists; the first entry stays, so each number occurs once, in rising
    // order. The pointers hold because neither list changes here.
    std::map<int, const Row*> read; // by the number
    for (const std::vector<Row>* rows : {&rows_, &misfits_})
        for (const Row& row : *rows) read.emplace(row.number, &row);
    if (std::ranges::none_of(read, [](const auto& each) { return QarZebHasDecimalComma(each.second->value); })) return;
    std::vector<int> doubtful;
    for (const auto& [number, row] : read)
        if (!IsComputed(*row) && QarZebWithoutThousands(row->value).GetLengthInChar()) doubtful.push_back(number);
    for (const int number : sheet.FindTexts(std::move(doubtful), ValueColumn))
        doubtfulPoints_.push_back(*read.at(number));
}

// What becomes of it

static void Remove(const QarISpecObject_var& relation)
{
    QarJournalCall call(QarosRelations::ClassName(), RelationsBeside(relation), "Remove", relation);
    QarZebServices::RemoveFromRelationSet(relation, 1);
    call.End(S_OK);
}

// The order matters: a parameter takes no value while a relation still writes it, and
// NoteReplacedRows needs the misfits that SetValues adds and sorts. At last, parameters that lost
// their relation are split into those that got a value and those left without either.
void QarZebImportServices::ApplyAllModifications()
{
    const QarOneChange untilAllAreSet;
    const Objects results = ReplaceRelations();
    SetValues();
    NoteReplacedRows();
    std::unordered_set<const QarBaseUnknown*> set;
    for (const TakenValue& taken : takenValues_) set.insert(taken.parameter->Identity());
    for (const QarBaseUnknown_var& result : results)
        (set.contains(result->Identity()) ? fixedParameters_ : orphanedParameters_).Append(result);
}

// Removes all marked relations before it activates a formula, since any of them can be part of its
// loop. Returns the parameters that nothing computes any more.
QarZebImportServices::Objects QarZebImportServices::ReplaceRelations()
{
    std::vector<std::pair<QarUnicodeString, Objects>> removed; // with their results
    for (const QarIZebRelation_var relation : formulasToRemove_) {
        if (!relation) continue;
        // Name and results are copied first, as they are needed after the relation is gone.
        removed.emplace_back(relation->Name(), *relation->OutParameters());
        Remove(relation);
    }
    for (const QarIZebRelationExp_var formula : formulasToActivate_) {
        formula->Activate();
        RecordCreation(formula);
    }

    // Judged after the activations. If a rule drove A and B and the sheet has a formula for A,
    // only B is uncomputed, and the rule's name goes to lostRelations_ because of B.
    Objects uncomputed;
    for (const auto& [name, results] : removed) {
        const int known = uncomputed.Size();
        for (const QarIZebParm_var result : results)
            if (result && !QarZebDriverOf(*result)) uncomputed.Append(result);
        if (uncomputed.Size() > known) lostRelations_.Append(name);
    }
    return uncomputed;
}

// Sets the value, if it can.
static bool Takes(const QarIZebParm_var& parameter, const QarUnicodeString& value)
{
    // Each step runs only if the one before succeeded, so the value is set only after the check
    // has accepted it. The temporary any lives to the end of the statement, so its string is valid
    // during the call.
    const bool isTaken =
        !QarZebSoleWriterOf(*parameter) && !QarZebValuateParameter(parameter, QarMake<QarZebInst>(value), 1).IsError();
    return isTaken && SUCCEEDED(QarRethrow(QarosParameter_var(parameter)->Valuate(any(value)->bstrVal)));
}

// Goes through the changes in row order, so of 10mm in row 3 and 20mm in row 8 the latter remains.
void QarZebImportServices::SetValues()
{
    for (int i = 1; i <= modifiedParameters_.Size(); ++i) {
        QarUserStop::Obey();
        const QarIZebParm_var parameter = modifiedParameters_[i];
        const QarZebImportedValue value(modifiedValues_[i]);
        // Comes before the value, which the list allowed until now could refuse. A computed
        // parameter gets its new list too.
        value.Restrict(parameter);
        if (computed_.contains(parameter->Identity())) continue;
        if (Takes(parameter, value.Present()))
            takenValues_.push_back({parameter, value.Present(), shown_[parameter->Identity()]});
        else
            NoteRefused(parameter, modifiedValues_[i]);
    }
    // NoteRefused appends out of order, while NoteReplacedRows searches this list by halves and
    // needs it sorted.
    std::ranges::stable_sort(misfits_, {}, &Row::number);
}

// Finds the row by parameter and value, since the caller may have changed the lists. Mostly it is the one behind the
// row that was found last.
void QarZebImportServices::NoteRefused(const QarIZebParm_var& parameter, const QarUnicodeString& value)
{
    // Goes round rows_ at most once, from where the last search ended. With five rows and a hit at
    // index 1, the next search takes 2, 3, 4, 0, 1. The number stays 0 if no row matches.
    int number = 0;
    for (std::size_t i = 0; i < rows_.size() && !number; ++i) {
        const Row& row = rows_[nextRow_++ % rows_.size()];
        if (row.parameter == parameter && row.value == value) number = row.number;
    }
    misfits_.push_back({number, parameter, value});
}

static bool HasValue(const QarZebImportServices::Row& row) { return QarTrimmed(row.value).GetLengthInChar(); }

// Whether the later row for a parameter says something else. A value beside a formula only tells the type, and so does
// one for which the formula comes later.
static bool Replaces(const QarZebImportServices::Row& later, const QarZebImportServices::Row& row)
{
    const bool isComputed = later.formula.GetLengthInChar();
    if (row.formula.GetLengthInChar()) return row.formula.Strip(4, ' ') != later.formula.Strip(4, ' ');
    if (!HasValue(row) || (isComputed && !HasValue(later))) return false;
    return !QarZebImportedValue(row.value).IsSameAs(QarZebImportedValue(later.value), row.parameter->Type());
}

// Walks backwards, so the first row met for a parameter is the last one that was taken. With 10mm,
// 15mm and 20mm in rows 2, 5 and 9, the entry for 9 first holds row 5 with count 1, then row 2
// with count 2.
void QarZebImportServices::NoteReplacedRows()
{
    std::unordered_map<const QarBaseUnknown*, const Row*> lastRows;
    for (const Row& row : rows_ | std::views::reverse) {
        if (std::ranges::binary_search(misfits_, row.number, {}, &Row::number)) continue;
        const Row& last = *lastRows.try_emplace(row.parameter->Identity(), &row).first->second;
        if (!Replaces(last, row)) continue;
        Replaced& replaced = replacedRows_[last.number];
        replaced = {row.parameter, row.number, replaced.count + 1};
    }
}

// Formulas go before the parameters that they use. The lists are emptied, so a second call finds
// nothing to remove.
void QarZebImportServices::RemoveAllCreatedFeatures()
{
    for (Objects* made : {&createdFormulas_, &createdParameters_}) {
        for (const QarISpecObject_var feature : *made)
            if (const QarIParmPublisher_var father = feature->GetFather()) father->RemoveChild(feature);
        made->RemoveAll();
    }
}
