#include "DocumentTables.h"

#include "DocumentNames.h"
#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarBlanks.h"
#include "QarFiles.h"
#include "QarIParmPublisher.h"
#include "QarISynchronize.h"
#include "QarIZebParm.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSheet.h"
#include "QarIZebUnit.h"
#include "QarJournalCall.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarStatusOf.h"
#include "QarUserStop.h"
#include "QarZebChildParameter.h"
#include "QarZebDesignTable.h"
#include "QarZebDrivers.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebFindSlip.h"
#include "QarZebParameterPath.h"
#include "QarZebRelationFactory.h"
#include "QarZebSheet.h"
#include "QarZebValueServices.h"
#include "QarosDesignTable.h"
#include "QarosRelations.h"
#include "Refused.h"
#include "ValueAdvice.h"
#include "Warn.h"
#include "any.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <unistd.h>
#include <unordered_set>

namespace
{
// Binds a column that AutomaticAssociations has left out, such as one for the activity of a check. Gives the reason
// when that fails, else an empty text.
QarUnicodeString BindOrTellWhyNot(const QarIDesignTable_var& table, const QarUnicodeString& column,
                                  const QarIZebParm_var& parameter)
{
    const QarIZebRelation_var driver = QarZebDriverOf(*parameter);
    if (driver && !(driver == table)) return "\"" + driver->Name() + "\" computes the parameter";
    const QarIDesignTable::DTError error = table->AddAssociation(column, parameter);
    return QarCast<QarZebDesignTable>(table->GetImpl())->WhyNotBound(error, column, parameter);
}

// The name if a parameter has it, or else one that is written nearly like it. Empty when there is none.
QarUnicodeString FindMeantParameter(const QarUnicodeString& name, const QarISpecObject_var& root)
{
    const DocumentNames names(root);
    if (names.FindParameter(name)) return name;
    const QarUnicodeString like = names.FindLike(name);
    return names.FindParameter(like) ? like : "";
}

// What stands behind a name, as in "Width [mm]", "Width / mm" and "Width in mm". Null when it is no unit.
QarIZebUnit_var FindMeantUnit(std::u16string_view behind)
{
    behind = behind.substr(0, behind.find_last_not_of(u" ])") + 1);
    return QarZebReadUnit(QarUnicodeString(behind.substr(behind.find_last_of(u" [(") + 1)));
}

// The name with which the column finds the parameter that is meant, such as "Width (mm)". Empty when none is meant.
QarUnicodeString MendedName(const QarUnicodeString& column, const QarISpecObject_var& root)
{
    constexpr std::u16string_view signs = u" [/,";
    const QarUnicodeString trimmed = Unquoted(QarTrimmed(QarWithUsualSpaces(column)));
    const std::u16string_view whole = trimmed.Units();
    if (const QarUnicodeString meant = FindMeantParameter(trimmed, root); meant.GetLengthInChar()) return meant;
    for (std::size_t end = whole.find_first_of(signs); end != whole.npos; end = whole.find_first_of(signs, end + 1)) {
        QarUserStop::Obey(); // a line of a text without tabs is one long heading
        const QarIZebUnit_var unit = FindMeantUnit(whole.substr(end + 1));
        const QarUnicodeString name = unit ? FindMeantParameter(Trimmed(whole.substr(0, end)), root) : "";
        if (name.GetLengthInChar()) return name + " (" + unit->Symbol() + ")";
    }
    return {};
}

// Plain numbers may have any unit, such as a share in "%".
bool MayBeUnitOf(const QarIZebParm_var& parameter, std::u16string_view text)
{
    const QarIZebMagnitude_var measured = parameter->Type();
    const QarIZebUnit_var unit = FindMeantUnit(text);
    return unit && (!measured || measured == unit->Magnitude());
}

// Whether two parameters are named, with blanks where a tab is meant.
bool BeginsWithTwoNames(const QarUnicodeString& heading, const DocumentNames& names)
{
    const std::u16string_view whole = heading.Units();
    const std::size_t end = std::min(whole.find(u' '), whole.size());
    const QarUnicodeString behind = Trimmed(whole.substr(end));
    return names.FindParameter(QarUnicodeString(whole.substr(0, end))) &&
           names.FindParameter(QarUnicodeString(behind.Units().substr(0, behind.Units().find(u' '))));
}

// Whether the text is the heading of several columns, as "D,L" or "D;L". "Width, mm" names one with its unit.
bool NamesSeveral(const QarUnicodeString& heading, const QarISpecObject_var& root)
{
    const std::u16string_view whole = heading.Units();
    const std::size_t end = FindSign(u";,", whole);
    if (FindMeantParameter(QarTrimmed(heading), root).GetLengthInChar()) return false;
    if (end == whole.npos) return BeginsWithTwoNames(heading, DocumentNames(root));
    const QarUnicodeString behind = Trimmed(whole.substr(end + 1));
    const bool isPair = whole[end] == u',' && FindSign(u";,", behind.Units()) == whole.npos;
    if (!isPair || MendedName(behind, root).GetLengthInChar()) return true;
    const QarIZebParm_var first =
        DocumentNames(root).FindParameter(FindMeantParameter(Trimmed(whole.substr(0, end)), root));
    return !first || !MayBeUnitOf(first, behind.Units());
}

bool IsTextFile(const QarIDesignTable_var& table)
{
    return table->Sheet()->GetSourceFormat() == QarIZebSheet::TextFormat;
}

// The mistake for which no parameter has the column's name. Empty for none: a column needs no parameter.
QarUnicodeString FindSlipInName(const QarIDesignTable_var& table, int number, const QarISpecObject_var& root)
{
    const QarUnicodeString column = (*table->ColumnNames())[number];
    QarUnicodeString heading = SheetOf(table).Cell(1, number), unit = SheetOf(table).UnitOfName(2, number);
    if (!unit.GetLengthInChar()) // an unknown one is told once the name is right
        unit = QarJuxServices::ExtractUnitExtension(heading, QarZeb::False);
    if (IsTextFile(table) && table->ColumnNames()->Size() == 1 && NamesSeveral(column, root))
        return "tabs separate the columns of a text file";
    QarUnicodeString mended = MendedName(column, root);
    if (!mended.GetLengthInChar()) return {};
    const bool hasOwnUnit = unit.GetLengthInChar() && mended.Units().find(u'(') == std::u16string_view::npos;
    if (hasOwnUnit) mended += " (" + unit + ")";
    QarUnicodeString name = mended;
    QarJuxServices::ExtractUnitExtension(name, QarZeb::True);
    const QarIZebParm_var parameter = DocumentNames(root).FindParameter(QarTrimmed(name));
    const QarUnicodeString reason = parameter ? QarZebDesignTable::WhyNotNamed(mended, parameter) : "";
    if (!reason.GetLengthInChar()) return "write \"" + mended + "\"";
    const bool isWord =
        !hasOwnUnit && column.Units().find_first_of(u"[(/,") == std::u16string_view::npos; // "Width min"
    return isWord ? QarUnicodeString() : reason;
}

// Tells how numbers are taken in a column that drives the parameter, unless everybody expects it.
void TellOfNumbers(const QarIDesignTable_var& table, int column, const QarIZebParm_var& parameter)
{
    QarZebSheet& sheet = SheetOf(table);
    const QarIZebType_var type = parameter->Type();
    const QarUnicodeString unit = sheet.UnitOfName(2, column), unexpected = UnexpectedUnit(type);
    const bool hasUnit = unit.GetLengthInChar();
    const std::string start = "the column " + InQuotes((*table->ColumnNames())[column]) +
                              (hasUnit ? std::string(" is in ") + unit.CastToCharPtr() : " has no unit") + ": ";
    for (int row = 2; row <= sheet.Rows() && sheet.HasAddedByFormats(); ++row) {
        const QarUnicodeString shown = sheet.CellTakenOtherwise(type, row, column), number = sheet.Cell(row, column);
        if (!shown.GetLengthInChar()) continue;
        return Warn(start + InQuotes(shown) + " is " +
                    (hasUnit ? (number + unit).CastToCharPtr() : WithOwnUnit(number, type)));
    }
    if (hasUnit || !unexpected.GetLengthInChar()) return;
    for (int row = 2; row <= sheet.Rows(); ++row)
        if (IsBareNumber(table->CellWithColumnType(row, column)))
            return Warn(start + "its numbers are in " + unexpected.CastToCharPtr());
}

// Binds the columns that aren't bound yet. Tells why one that means a parameter can't be bound, unless it is `known`.
// Gives the names of those that mean no parameter.
QarListValQarUnicodeString BindColumns(const QarIDesignTable_var& table, const QarISpecObject_var& root,
                                       const ColumnNames& known = {})
{
    QarListValQarISpecObject_var features;
    QarIParmPublisher_var(root)->GetDirectChildren(QarIZebParm::ClassName(), features);
    QarListValQarBaseUnknown_var parameters;
    for (const QarIZebParm_var parameter : features) // also one that its driver leaves to the user now is no candidate
        if (!QarZebDriverOf(*parameter)) parameters.Append(parameter);
    table->AutomaticAssociations(root, NULL_var, &parameters); // all at once: one by one takes long
    QarListValQarUnicodeString strangers;
    for (int i = 1; i <= table->ColumnNames()->Size(); ++i) {
        if (table->ColumnParameter(i, nullptr)) continue; // bound already, perhaps to one of another name
        const QarUnicodeString column = (*table->ColumnNames())[i];
        const QarIZebParm_var parameter = QarZebFindByPath(root, column);
        const QarUnicodeString reason =
            parameter ? BindOrTellWhyNot(table, column, parameter) : FindSlipInName(table, i, root);
        if (!parameter && !reason.GetLengthInChar())
            strangers.Append(column);
        else if (reason.GetLengthInChar() && !known.contains(column))
            Warn("the column " + InQuotes(column) + " isn't used: " + reason.CastToCharPtr());
    }
    return strangers;
}

std::set<int> FindColumnsWithCommas(QarZebSheet& sheet)
{
    const bool isVertical = sheet.GetOrientation();
    const QarZebSheet::Table table = sheet.WholeCopy();
    std::set<int> columns;
    for (const QarZebFilledCells::Cell& cell : table.cells) {
        const auto [row, column] = isVertical ? std::pair(cell.line, cell.place) : std::pair(cell.place, cell.line);
        if (row > 1 && QarZebHasDecimalComma(cell.text)) columns.insert(column);
    }
    return columns;
}

// Tells the first number of the column whose point may separate thousands. A workbook knows what its numbers are, but
// not those in texts, such as "1.250 mm".
void TellOfPoints(QarZebSheet& sheet, int column)
{
    std::vector<int> rows;
    for (int row = 2; row <= sheet.Rows(); ++row)
        if (QarZebWithoutThousands(sheet.Cell(row, column)).GetLengthInChar()) rows.push_back(row);
    rows = sheet.FindTexts(std::move(rows), column);
    if (rows.empty()) return;
    const std::string place = "row " + std::to_string(rows.front()) + " of the column ";
    TellOfPoint(sheet.Cell(rows.front(), column), place + InQuotes(sheet.Cell(1, column)));
}

// Points only raise doubts where other numbers have a decimal comma.
void TellOfPoints(const QarIDesignTable_var& table, const QarISpecObject_var& root)
{
    QarZebSheet& sheet = SheetOf(table);
    const std::set<int> withCommas = FindColumnsWithCommas(sheet);
    if (withCommas.empty()) return;
    std::vector<int> ofNumbers;
    for (int i = 1; i <= table->ColumnNames()->Size(); ++i) {
        const QarUnicodeString& name = (*table->ColumnNames())[i];
        const QarIZebParm_var parameter = QarZebFindByPath(root, name);
        const bool isText = parameter && parameter->Type()->IsaString();
        if (!isText && MendedName(name, root).GetLengthInChar()) ofNumbers.push_back(i);
    }
    if (std::ranges::none_of(ofNumbers, [&](int column) { return withCommas.contains(column); })) return;
    for (const int column : ofNumbers) TellOfPoints(sheet, column);
}

// Tells of rows that have no value in a column, since its cells are merged.
void TellOfMergedCells(const QarIDesignTable_var& table, const std::vector<int>& columns)
{
    for (const auto& [column, place, shown] : SheetOf(table).FindMergedCells(columns))
        Warn("the column " + InQuotes((*table->ColumnNames())[column]) + " has no value in " + place.CastToCharPtr() +
             ", which is merged with " + shown.CastToCharPtr());
}

// Tells how the parameters take cells that users may read otherwise.
void TellOfCells(const QarIDesignTable_var& table)
{
    std::vector<int> driving;
    for (int i = 1; i <= table->ColumnNames()->Size(); ++i) {
        const QarIZebParm_var parameter = table->ColumnParameter(i, nullptr);
        if (!parameter) continue;
        TellOfNumbers(table, i, parameter);
        driving.push_back(i);
    }
    TellOfMergedCells(table, driving);
}

void TellOfSheet(const QarIDesignTable_var& table, const QarListValQarUnicodeString& strangers,
                 const QarISpecObject_var& root)
{
    QarZebSheet& sheet = SheetOf(table);
    if (!table->ColumnNames()->Size() && !sheet.WhyUnread(1).GetLengthInChar())
        Warn("the first cell of the sheet is empty, but its first row names the columns");
    if (sheet.LacksColumns()) Warn("the first row of the sheet has an empty cell: the columns behind it aren't used");
    if (sheet.LacksRows())
        Warn("row " + std::to_string(sheet.Rows() + 1) +
             " of the sheet is empty, and the table ends there: the rows below it aren't used");
    TellOfCells(table);
    TellOfPoints(table, root);
    const bool hasOthers = strangers.Size() < table->ColumnNames()->Size();
    if (strangers.Size())
        Warn("columns without a parameter of their name: " + InQuotes(strangers) +
             (hasOthers ? "" : "; the first row of the sheet has to name parameters"));
    if (table->Associations()->Size() && table->ColumnNames()->Size()) return;
    if (const QarUnicodeString name = sheet.NameAmongOthers(); name.GetLengthInChar())
        Warn("only the first sheet of the file is read, " + InQuotes(name));
}
} // namespace

static QarIDesignTable_var Create(const QarUnicodeString& file, const QarISpecObject_var& root)
{
    constexpr short withoutCopy = 0;
    QarUnicodeString path;
    QarGetRealPath(file, path); // a recorded script may run elsewhere
    QarosDesignTable* made = nullptr;
    const QarosRelations_var relations = QarJuxServices::GetRelationsCollection(root, 1);
    QarRethrow(relations->CreateDesignTable(nullptr, nullptr, withoutCopy, any(path)->bstrVal, made));
    return QarTake(made);
}

// The columns were bound all at once. A recorded session gets a call for each one.
static void RecordBindings(const QarIDesignTable_var& table, const ColumnNames& recorded = {})
{
    for (QarUnicodeString column : *table->Associations())
        if (!recorded.contains(column))
            QarJournalCall(QarosDesignTable::ClassName(), table, "AddColumnAssociation",
                           table->ColumnParameter(0, &column), column)
                .End(S_OK);
}

const QarListValQarBaseUnknown_var& AllTables(const QarISpecObject_var& root)
{
    const QarIZebRelationFactory_var factory = root->GetFeatContainer();
    return *QarCast<QarZebRelationFactory>(factory->GetImpl())->GetListOfDesignTables();
}

QarIZebRelation_var FindTableOn(const QarUnicodeString& file, const QarISpecObject_var& root)
{
    std::error_code error;
    for (const QarIDesignTable_var table : AllTables(root))
        if (std::filesystem::equivalent(QarNativePath(FileOf(table)), QarNativePath(file), error)) return table;
    return NULL_var;
}

void AddTable(const QarUnicodeString& file, const QarISpecObject_var& root)
{
    if (QarLacksRightToRead(file)) throw Refused("you have no right to read " + InQuotes(file));
    if (FAILED(QarFileAccess(file, 0))) throw Refused("there is no file " + InQuotes(file));
    const QarIZebRelation_var present = FindTableOn(file, root);
    const QarIDesignTable_var table = Create(file, root);
    if (!table) throw Refused(InQuotes(file) + " can't be used as a sheet");
    TellOfSheet(table, BindColumns(table, root), root);
    RecordBindings(table);
    if (!present) return;
    Warn(InQuotes(present->Name()) + " has this file, too, and follows its changes");
}

// Empty when the table has its file, or needs none.
static std::string NameMissingFile(const QarIDesignTable_var& table)
{
    const QarUnicodeString file = FileOf(table);
    if (!file.GetLengthInChar() || SUCCEEDED(QarFileAccess(file, R_OK))) return {};
    const std::string name = InQuotes(QarIZebRelation_var(table)->Name());
    if (QarLacksRightToRead(file)) return name + " has no right to read its file " + InQuotes(file);
    return name + " misses its file " + InQuotes(file) + "; put it there or beside the document";
}

void TellOfMissingFiles(const QarISpecObject_var& root)
{
    for (const QarIDesignTable_var table : AllTables(root)) {
        const std::string text = NameMissingFile(table);
        if (!text.empty()) Warn(text);
    }
}

void TellOfChangedFiles(const QarISpecObject_var& root)
{
    std::vector<QarUnicodeString> failed;
    std::unordered_set<const QarBaseUnknown*> told; // once, however many files have changed
    for (const QarIDesignTable_var table : AllTables(root)) {
        std::vector<QarUnicodeString> names;
        const auto& implementation = *QarCast<QarZebDesignTable>(table->GetImpl());
        for (const QarIZebParm_var parameter : implementation.ChangedSinceSave())
            names.push_back(PrintedName(parameter));
        for (const QarISpecObject_var check : implementation.FailedSinceSave())
            if (told.insert(check->Identity()).second) failed.push_back(PrintedName(check));
        if (names.empty()) continue;
        const QarUnicodeString file = std::filesystem::path(QarNativePath(FileOf(table))).filename().c_str();
        Warn(InBrief(names) + (names.size() == 1 ? " has another value than was" : " have other values than were") +
             " saved, since " + InQuotes(file) + " has changed");
    }
    if (!failed.empty())
        Warn(InBrief(failed) + " held when the document was saved, and " + (failed.size() == 1 ? "fails" : "fail") +
             " now");
}

static void RequireFile(const QarIDesignTable_var& table)
{
    const std::string text = NameMissingFile(table);
    if (!text.empty()) throw Refused(text);
}

// `known` is null for a user who asks for it.
static void Synchronize(const QarIDesignTable_var& table, const QarISpecObject_var& root, const ColumnNames* known)
{
    RequireFile(table);
    const int bound = QarCast<QarZebDesignTable>(table->GetImpl())->CountAssociations();
    {
        QarJournalCall call(QarosDesignTable::ClassName(), table, "SynchronizeSheet");
        const bool hasFailed = FAILED(call.End(QarISynchronize_var(table)->Synchronize()));
        if (!table->Sheet()) return; // a reaction to a new value has deleted the table
        if (hasFailed) {
            if (SheetOf(table).IsKeptFromFile()) return; // which is told
            throw Refused("the sheet of " + InQuotes(QarIZebRelation_var(table)->Name()) +
                          " can't be read, or names two columns alike");
        }
    }
    const ColumnNames followed = NamesIn(*table->Associations()); // bound by SynchronizeSheet, in a script, too
    const QarListValQarUnicodeString strangers = BindColumns(table, root, known ? *known : ColumnNames());
    const bool isAsked = !known, isEmpty = !table->ColumnNames()->Size(); // perhaps only while a program writes it
    if (!bound || bound != table->Associations()->Size() || (isAsked && isEmpty))
        TellOfSheet(table, strangers, root);
    else if (isAsked)
        TellOfCells(table);
    RecordBindings(table, followed);
}

void SynchronizeTable(const QarIDesignTable_var& table, const QarISpecObject_var& root)
{
    Synchronize(table, root, nullptr);
}

void FollowTable(const QarIDesignTable_var& table, const QarISpecObject_var& root, const ColumnNames& known)
{
    Synchronize(table, root, &known);
}

void TryRowAgain(const QarIZebParm_var& parameter)
{
    const QarIDesignTable_var table = QarISpecObject_var(parameter)->GetFather();
    if (table && table->ConfigurationParameter() == parameter)
        QarCast<QarZebDesignTable>(table->GetImpl())->TryRowAgain();
}

// Whether the user will hear why the table has just refused a row.
static bool IsReasonTold(const QarIDesignTable_var& table)
{
    const QarUnicodeString title = QarGetNlsString("QarZebDesignTable", "RowNotAddedHd");
    return std::ranges::count(QarZebValueServices::DelayedMessages(), title, &QarDelayedMessage::title) ||
           (table->Sheet() && !SheetOf(table).MayWrite());
}

// Whether the last cell of the column is the first text below mere numbers.
static bool EndsNumbersWithText(QarZebSheet& sheet, int column)
{
    const int last = sheet.Rows();
    const auto isNumber = [&](int row) {
        return IsBareNumber(sheet.Cell(row, column)) && !sheet.AddedByFormat(row, column).GetLengthInChar();
    };
    if (isNumber(last)) return false;
    bool hasNumbers = false;
    for (int row = last - 1; row > 1; --row) {
        if (!sheet.Cell(row, column).GetLengthInChar()) continue;
        if (!isNumber(row)) return false;
        hasNumbers = true;
    }
    return hasNumbers;
}

// A new cell has the unit that the column's name lacks, and spreadsheet programs don't compute with that.
static void TellOfTextsBelowNumbers(const QarIDesignTable_var& table)
{
    QarZebSheet& sheet = SheetOf(table);
    QarListValQarUnicodeString texts, names;
    for (int column = 1; column <= table->ColumnNames()->Size(); ++column) {
        const QarIZebParm_var parameter = table->ColumnParameter(column, nullptr);
        const QarIZebMagnitude_var quantity = parameter ? parameter->Type() : QarIZebType_var();
        const bool hasOwnUnit = quantity && parameter->IsSet() && !sheet.UnitOfName(2, column).GetLengthInChar();
        if (!hasOwnUnit || !EndsNumbersWithText(sheet, column)) continue;
        texts.Append(sheet.Cell(sheet.Rows(), column));
        names.Append(sheet.Cell(1, column) + " (" + quantity->Unit()->Symbol() + ")");
    }
    if (!texts.Size()) return;
    const bool isOne = texts.Size() == 1;
    Warn(InQuotes(texts) + (isOne ? " is a text" : " are texts") +
         ", which sums in the workbook leave out; there, name the column" + (isOne ? " " : "s ") + InQuotes(names) +
         ", and leave out the unit in " + (isOne ? "this cell" : "these cells"));
}

void AppendToTable(const QarIDesignTable_var& table)
{
    RequireFile(table);
    if (!table->Associations()->Size()) throw Refused("no column drives a parameter");
    if (FAILED(QarRethrow(QarosDesignTable_var(table)->AddConfigurationRow()))) {
        if (IsReasonTold(table)) return;
        throw Refused("the sheet can't take the new row");
    }
    const QarIZebSheet_var sheet = table->Sheet(); // a reaction to a new value may have deleted it
    if (sheet && sheet->GetSourceFormat() == QarIZebSheet::ExcelFormat) TellOfTextsBelowNumbers(table);
}

ColumnNames NamesIn(const QarListValQarUnicodeString& columns) { return {columns.begin(), columns.end()}; }

QarZebSheet& SheetOf(const QarIDesignTable_var& table) { return *QarCast<QarZebSheet>(table->Sheet()->GetImpl()); }

QarUnicodeString FileOf(const QarIDesignTable_var& table)
{
    const QarIZebSheet_var sheet = table->Sheet();
    return sheet ? sheet->GetSourceFilePath() : QarUnicodeString();
}
