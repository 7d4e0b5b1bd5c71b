#include "DocumentImport.h"

#include "Evaluation.h"
#include "ParameterText.h"
#include "QarErrorScope.h"
#include "QarMessageBoxes.h"
#include "QarZebFindSlip.h"
#include "QarZebImportServices.h"
#include "Refused.h"

static void MakeNew(QarZebImportServices& import, const QarUnicodeString& file, const QarISpecObject_var& root)
{
    QarListValQarBaseUnknown_var roots = {root};
    QarErrorScope errors(QarErrorScope::HandOn);
    if (import.CreateParmAndFormulasFromFile(file, &roots, QarIZebParm::ParmUser)) return;
    const QarUnicodeString details = RecordedErrors();
    errors.Close(QarErrorScope::Forget);
    throw Refused((import.GetLastError() + " " + details).Strip(1, '\n').Strip(1, ' ').CastToCharPtr());
}

void ImportSheet(const QarUnicodeString& file, const QarISpecObject_var& root)
{
    QarZebImportServices import;
    MakeNew(import, file, root);
    import.ApplyAllModifications();
    for (const auto& [row, parameter, value] : import.Misfits())
        QarShowError((InQuotes(parameter->Name()) + " can't take " + InQuotes(value) + ", its value in row " +
                      std::to_string(row) + QarZebFindSlip(parameter, value).CastToCharPtr())
                         .c_str(),
                     "", "");
}
