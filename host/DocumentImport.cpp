/*
 * Turns the rows of a sheet into changes of the document, applies them, and tells the user what
 * became of the values. ImportSheet drives it all: MakeNew has one QarZebImportServices object
 * read the file, or throws Refused with a hint from AdviceOn; ApplyAllModifications then carries
 * the changes out. The TellOf functions read what that shared object has recorded. Taken names and
 * the relations to remove are looked at before the changes are applied, the other reports come
 * after. From then on, trouble with a single row is only told and doesn't stop the import.
 */
#include "DocumentImport.h"

#include "DocumentNames.h"
#include "Evaluation.h"
#include "LostItems.h"
#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarErrorScope.h"
#include "QarIZebRelation.h"
#include "QarMessageBoxes.h"
#include "QarOneChange.h"
#include "QarZebDrivers.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebFindSlip.h"
#include "QarZebImportServices.h"
#include "QarZebValueServices.h"
#include "Refused.h"
#include "ValueAdvice.h"
#include "Warn.h"

#include <unordered_set>

// A hint for the author of a wrong formula, who may not know how these sheets are read.
static std::string AdviceOn(const QarZebImportServices::Row& wrong, const QarUnicodeString& formula,
                            const std::vector<QarZebImportServices::Row>& rows)
{
    const bool hasValue = Trimmed(wrong.value.Units()).GetLengthInChar();
    // A heading is suspected only in row 1, and only for a text in which QarZebFindSlip sees no
    // mistyped value. A first row with a slip goes on to the other hints.
    const bool mayBeHeading = wrong.number == 1 && QarZebValueServices::TypeOfValue(wrong.value)->IsaString() &&
                              !QarZebFindSlip(wrong.value).GetLengthInChar();
    if (hasValue && mayBeHeading) return " A row with headings begins with \"//\".";
    // With 5 as the value and mm in the formula column, the hint ends in "5mm". IsBareNumber keeps
    // a value that has a unit already from getting a second one.
    const QarIZebUnit_var unit = QarZebReadUnit(Trimmed(formula.Units()));
    if (unit && IsBareNumber(wrong.value))
        return std::string(" The third column is for formulas. A unit stands behind the value: ") +
               (wrong.value + unit->Symbol()).CastToCharPtr();
    const std::string advice =
        wrong.newType && !hasValue ? " The value before a formula tells its type, as in 0mm." : "";
    // The other rows count too, since a formula can be wrong because a parameter that it uses has
    // become a text. The first new text with a slip ends the search, so the user gets one row to
    // mend.
    for (const QarZebImportServices::Row& row : rows) {
        const bool isNewText = row.newType && row.newType->IsaString();
        const QarUnicodeString slip = isNewText ? QarZebFindSlip(row.value) : QarUnicodeString();
        if (!slip.GetLengthInChar()) continue;
        return advice + " In row " + std::to_string(row.number) + ", " + InQuotes(row.value) + " is a text" +
               slip.CastToCharPtr();
    }
    return advice;
}

static void MakeNew(QarZebImportServices& import, const QarUnicodeString& file, const QarISpecObject_var& root)
{
    QarListValQarBaseUnknown_var roots = {root};
    // The reason for a failure comes from two places, GetLastError and the errors recorded in this
    // scope. The recorded ones are fetched before the scope is closed with Forget, so that a
    // single Refused carries both.
    QarErrorScope errors(QarErrorScope::HandOn);
    if (import.CreateParmAndFormulasFromFile(file, &roots, QarIZebParm::ParmUser)) return;
    const QarUnicodeString details = RecordedErrors();
    errors.Close(QarErrorScope::Forget);
    const std::string reason = (import.GetLastError() + " " + details).Strip(1, '\n').Strip(1, ' ').CastToCharPtr();
    const std::string advice = import.BadRow() ? AdviceOn(*import.BadRow(), import.BadFormula(), import.Rows()) : "";
    // Each hint begins with a blank, and a full stop is added only where the reason has none: "bad
    // formula" and " A row with ..." give "bad formula. A row with ...".
    throw Refused(reason + (advice.empty() || reason.ends_with('.') ? "" : ".") + advice);
}

// Warns of new parameters that became texts where a number may be meant. They would stay texts at the next import.
static void TellOfTexts(const QarListValQarBaseUnknown_var& parameters)
{
    // Keeps the closing advice to one line after all the texts, and leaves it out when no text had
    // a slip.
    bool hasTold = false;
    for (const QarIZebParm_var parameter : parameters) {
        if (!parameter->Type()->IsaString()) continue;
        const QarUnicodeString value = parameter->Show(), slip = QarZebFindSlip(value);
        if (!slip.GetLengthInChar()) continue;
        Warn(InQuotes(parameter->Name()) + " is a text now, " + InQuotes(value) + slip.CastToCharPtr());
        hasTold = true;
    }
    if (hasTold) Warn("for a number, mend the cell, then write 'undo' and import again");
}

// Warns of new parameters that became numbers where texts may be meant, such as part numbers.
static void TellOfNumbers(const std::vector<QarZebImportServices::Row>& rows)
{
    // Without this, rows.front() below would be undefined for an empty list.
    if (rows.empty()) return;
    QarListValQarUnicodeString names;
    for (const QarZebImportServices::Row& row : rows) names.Append(row.parameter->Name());
    // All names are listed, but only the first row lends its value as the example, so that a long
    // sheet still gives two short warnings.
    const QarZebImportServices::Row& first = rows.front();
    Warn(InQuotes(names) + (rows.size() > 1 ? " are numbers now, such as " : " is a number now, ") +
         first.parameter->Show().CastToCharPtr() + " from the text " + InQuotes(first.value));
    Warn("for a text, put quotes around it in the sheet, as in " + InQuotes(first.value) +
         ", then write 'undo' and import again");
}

// Warns of new parameters that became plain numbers, though their cells show a unit in another spelling.
static void TellOfUnreadUnits(const std::vector<QarZebImportServices::Row>& rows)
{
    for (const auto& [number, parameter, shown, formula, type] : rows)
        Warn(InQuotes(parameter->Name()) + " is a plain number now, " + parameter->Show().CastToCharPtr() + " from " +
             InQuotes(shown) + QarZebFindSlip(shown).CastToCharPtr());
    if (!rows.empty()) Warn("for a quantity, mend the cell, then write 'undo' and import again");
}

// Tells how a number was taken that has no unit, or one that the parameter doesn't know.
static void TellOfUnit(const QarZebImportServices::TakenValue& taken)
{
    const QarUnicodeString name = PrintedName(taken.parameter);
    // Without a text from the cell there is nothing to quote, so the overload that takes the
    // parameter, its value and its name words the message.
    if (!taken.shown.GetLengthInChar()) return TellOfUnit(taken.parameter, taken.value, name);
    Warn(InQuotes(name) + " is " + WithOwnUnit(taken.value, taken.parameter->Type()) + " now, from " +
         InQuotes(taken.shown));
}

static void TellOfMisfit(const QarZebImportServices::Row& row)
{
    const QarIZebParm_var& parameter = row.parameter;
    const std::string name = InQuotes(PrintedName(parameter)), place = "row " + std::to_string(row.number);
    // The wording for a blank cell, which also holds for one with nothing but blanks. A cell with
    // content replaces the whole sentence instead of adding to it.
    std::string text = place + " has no value for " + name;
    if (Trimmed(row.value.Units()).GetLengthInChar())
        text = name + " can't take " + InQuotes(row.value) + ", its value in " + place +
               QarZebFindSlip(parameter, row.value).CastToCharPtr();
    if (const QarIZebRelation_var writer = QarZebSoleWriterOf(*parameter))
        text += "; " + InQuotes(writer->Name()) + " still computes it";
    // Shown rather than thrown: the changes are applied by now, and the rows after this one must
    // still be told.
    QarShowError(text.c_str(), "", "");
}

static void TellOfTakenNames(const QarZebImportServices& import, const QarISpecObject_var& root)
{
    const DocumentNames names(root);
    // WhyTaken gets the declaration as the user would type it: "Width = 3mm" for a cell with a
    // value, just "Width" for an empty one.
    for (const auto& [name, value] : import.TakenNames())
        QarShowError(names.WhyTaken(name, InCommand(name) + (value.GetLengthInChar() ? " = " + value : value)).c_str(),
                     "", "");
}

// Once for each parameter.
static void TellOfSharedNames(const QarZebImportServices& import)
{
    std::unordered_set<const QarBaseUnknown*> told;
    for (const auto& [row, taken, other] : import.SharedNames()) {
        // The parameter is marked before its path is compared, so its later rows are skipped even
        // if the first one gave no warning.
        if (!told.insert(taken->Identity()).second) continue;
        if (const QarUnicodeString path = PrintedName(taken); path != taken->Name())
            Warn(InQuotes(taken->Name()) + " in row " + std::to_string(row) + " is " + InQuotes(path) + "; there is " +
                 InQuotes(PrintedName(other)) + ", too");
    }
}

static void TellOfReplacedRows(const QarZebImportServices& import)
{
    for (const auto& [last, replaced] : import.ReplacedRows()) {
        // A count of 1 gives "row 9 replaces row 3: both are for ...", a count of 2 gives "row 9
        // replaces 2 others, such as row 3: all are for ...".
        const auto& [parameter, first, count] = replaced;
        const std::string row = "row " + std::to_string(first), others = std::to_string(count) + " others, such as ";
        Warn("row " + std::to_string(last) + " replaces " + (count > 1 ? others + row + ": all" : row + ": both") +
             " are for " + InQuotes(PrintedName(parameter)));
    }
}

static QarListValQarUnicodeString NamesOf(const QarListValQarBaseUnknown_var& parameters)
{
    QarListValQarUnicodeString names;
    for (const QarIZebParm_var parameter : parameters) names.Append(PrintedName(parameter));
    return names;
}

// Tells which relations the import has removed. They go as a whole, even if the sheet has a value for only one result.
static void TellOfLoss(const QarZebImportServices& import)
{
    // The lost relations decide whether anything is said; the fixed and orphaned parameters only
    // lengthen that sentence.
    if (!import.LostRelations().Size()) return;
    const QarListValQarUnicodeString fixed = NamesOf(import.FixedParameters()),
                                     orphaned = NamesOf(import.OrphanedParameters());
    std::string text = "the import has removed " + InQuotes(import.LostRelations());
    if (fixed.Size()) text += ", which computed " + InQuotes(fixed);
    if (orphaned.Size())
        text += "; " + InQuotes(orphaned) + (orphaned.Size() > 1 ? " stay as they are now" : " stays as it is now");
    Warn(text);
    Warn("to take the import back, write 'undo'");
}

void ImportSheet(const QarUnicodeString& file, const QarISpecObject_var& root)
{
    const QarOneChange untilAllIsTold; // what reacts to it may delete parameters
    QarZebImportServices import;
    MakeNew(import, file, root);
    TellOfTakenNames(import, root); // while it has the relations that the import removes
    LostItems lost;
    // The relations must be noted while they still exist, since applying the changes removes them.
    // What was noted is told last, by lost.Tell.
    for (const QarISpecObject_var relation : *import.FormulasToRemove()) lost.Note(relation);
    import.ApplyAllModifications();
    TellOfSharedNames(import);
    TellOfReplacedRows(import);
    TellOfTexts(*import.CreatedParameters());
    TellOfNumbers(import.TextsAsNumbers());
    TellOfUnreadUnits(import.UnreadUnits());
    for (const QarZebImportServices::Row& row : import.DoubtfulPoints())
        TellOfPoint(row.value, "the value of " + InQuotes(PrintedName(row.parameter)));
    for (const QarZebImportServices::TakenValue& taken : import.TakenValues()) TellOfUnit(taken);
    for (const QarZebImportServices::Row& row : import.Misfits()) TellOfMisfit(row);
    TellOfLoss(import);
    lost.Tell();
}
