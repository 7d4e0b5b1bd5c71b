#include "DocumentImport.h"

#include "Evaluation.h"
#include "ParameterText.h"
#include "QarErrorScope.h"
#include "QarMessageBoxes.h"
#include "QarZebFindSlip.h"
#include "QarZebImportServices.h"
#include "QarZebValueServices.h"
#include "Refused.h"
#include "ValueAdvice.h"
#include "Warn.h"

// Of the row with a wrong formula: what its author may not know of such sheets.
static const char* AdviceOn(const QarZebImportServices::Row& row)
{
    const bool isEmpty = !Trimmed(row.value.Units()).GetLengthInChar();
    if (isEmpty) return " The value before a formula tells its type, as in 0mm.";
    const bool mayBeHeading = row.number == 1 && QarZebValueServices::TypeOfValue(row.value)->IsaString();
    return mayBeHeading ? " A row with headings begins with \"//\"." : "";
}

static void MakeNew(QarZebImportServices& import, const QarUnicodeString& file, const QarISpecObject_var& root)
{
    QarListValQarBaseUnknown_var roots = {root};
    QarErrorScope errors(QarErrorScope::HandOn);
    if (import.CreateParmAndFormulasFromFile(file, &roots, QarIZebParm::ParmUser)) return;
    const QarUnicodeString details = RecordedErrors();
    errors.Close(QarErrorScope::Forget);
    const char* advice = import.BadRow() ? AdviceOn(*import.BadRow()) : "";
    throw Refused(((import.GetLastError() + " " + details).Strip(1, '\n').Strip(1, ' ') + advice).CastToCharPtr());
}

// New ones, where a number may have been meant. They would stay texts at the next import.
static void TellOfTexts(const QarListValQarBaseUnknown_var& parameters)
{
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

static QarListValQarUnicodeString NamesOf(const QarListValQarBaseUnknown_var& parameters,
                                          const QarISpecObject_var& root)
{
    QarListValQarUnicodeString names;
    for (const QarIZebParm_var parameter : parameters) names.Append(parameter->Pathname(root));
    return names;
}

// A relation goes as a whole, also where the sheet has a value for only one of its results.
static void TellOfLoss(const QarZebImportServices& import, const QarISpecObject_var& root)
{
    if (!import.LostRelations().Size()) return;
    const QarListValQarUnicodeString fixed = NamesOf(import.FixedParameters(), root),
                                     orphaned = NamesOf(import.OrphanedParameters(), root);
    std::string text = "the import has removed " + InQuotes(import.LostRelations());
    if (fixed.Size()) text += ", which computed " + InQuotes(fixed);
    if (orphaned.Size())
        text += "; " + InQuotes(orphaned) + (orphaned.Size() > 1 ? " stay as they are now" : " stays as it is now");
    Warn(text);
    Warn("to take the import back, write 'undo'");
}

void ImportSheet(const QarUnicodeString& file, const QarISpecObject_var& root)
{
    QarZebImportServices import;
    MakeNew(import, file, root);
    import.ApplyAllModifications();
    TellOfTexts(*import.CreatedParameters());
    for (const auto& [parameter, value] : import.TakenValues()) TellOfUnit(parameter, value, parameter->Name());
    for (const auto& [row, parameter, value] : import.Misfits())
        QarShowError((InQuotes(parameter->Name()) + " can't take " + InQuotes(value) + ", its value in row " +
                      std::to_string(row) + QarZebFindSlip(parameter, value).CastToCharPtr())
                         .c_str(),
                     "", "");
    TellOfLoss(import, root);
}
