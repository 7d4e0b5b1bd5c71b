/*
 * Finds out where the file of a sheet really is and brings it up to date. GetSourceAccess searches
 * it through the document's environment, and IsWithinReach turns the outcome into a yes or no with
 * a warning. For data management, IsSheetPDMBased guards IsProjectionDone, on which the questions
 * about version and editing build; their yes or no comes through Ask. Synchronize fetches the file
 * first and has the design table follow. The status of a question tells whether there is an
 * answer, and the output parameter tells which.
 */
#include "QarZebSheet.h"

#include "QarDocEnvManager.h"
#include "QarDocIdServices.h"
#include "QarDocLocatorManager.h"
#include "QarDocument.h"
#include "QarDuvError.h"
#include "QarFiles.h"
#include "QarIExternalSourceControl.h"
#include "QarIZebMorlanObjectLog.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarLinkableNames.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarOleLink.h"
#include "QarSheetExternalSource.h"
#include "QarSpecObject.h"
#include "QarZebDesignTable.h"
#include "QarZebSheetKind.h"

// Sheets whose file data management keeps, and files that the document's environment finds.

namespace
{
// What data management is asked, or shall do.
constexpr unsigned short projected = 4, lastVersion = 16, editable = 68;

// Yes and no both give S_OK. A null source or another answer gives E_FAIL with isSo at 0, so a
// caller that ignores the status treats "not known" as no.
HRESULT Ask(const QarIExternalSourceControl_var& source, unsigned short flag, int& isSo)
{
    constexpr HRESULT yes = 0, no = 1;
    const HRESULT answer = source ? source->IsSynchronized(flag) : E_FAIL;
    isSo = answer == yes;
    return answer == yes || answer == no ? S_OK : E_FAIL;
}

HRESULT Refuse(const char* catalog, const char* key)
{
    QarShowError(QarGetNlsString(catalog, key), "", "Error");
    return E_FAIL;
}
} // namespace

// The document's environment

int QarZebSheet::GetSourceAccess(QarUnicodeString& path)
{
    // The path is set just where the search finds a file under another id. With asTold it may be
    // untouched, so callers should go by the returned number first.
    constexpr int unreachable = 0, asTold = 1, elsewhere = 2;
    QarDocument* document = feature_ ? feature_->GetDocument() : nullptr;
    if (!document || !document->GetDocId()) return asTold; // never saved
    const QarUnicodeString told = GetSourceFilePath();
    const QarIDocId_var id = QarTake(QarDocEnvManager::GetEnvironment("File")->GetDocId(told, "xls"));
    QarDocDescriptor found;
    QarDocLocatorManager* locator = QarDocLocatorManager::GetDocLocatorManager();
    // The search starts from the document's own id, which is why a document without one was
    // answered above.
    if (FAILED(locator->Retrieve(id, document->GetDocId(), nullptr, found)) || !found.id) return unreachable;
    if (!QarDocIdServices::Compare(found.id, id)) return asTold;
    path = found.id->GetPath();
    return path == told ? asTold : elsewhere;
}

bool QarZebSheet::IsWithinReach(const QarUnicodeString& path)
{
    QarUnicodeString found;
    const int access = GetSourceAccess(found);
    if (access == 1) return true;
    const char* key = access ? "ProblemDueToSettingsSameFile.Diagnostic" : "ProblemDueToSettings.Diagnostic";
    const QarUnicodeString text = QarGetNlsString("QarKnowledgeDirectoryServicesErrors", key, {path, found});
    QarDuvError(text, QarBaseUnknown_var(feature_), QarJUXErrorSeverity::Warning, " ", " ").Throw();
    // A file found elsewhere (2) is within reach in spite of the warning. One that isn't found (0)
    // is so just when isSourceAssigned_ is set.
    return access || isSourceAssigned_;
}

// A file of data management is fetched through a sheet that lives only meanwhile.
static QarUnicodeString Fetch(QarIDocId* id, const QarUnicodeString& type, const QarIParmPublisher_var& root,
                              _SEQUENCE_octet& name)
{
    const QarIZebRelationFactory_var factory = QarISpecObject_var(root)->GetFeatContainer();
    const QarIZebSheet_var sheet = factory->CreateSheet("", QarZebSheetKind::Of(type));
    QarUnicodeString path;
    if (const QarIExternalSourceControl_var source = sheet) {
        name = GetDocumentLinkableName(id, type.CastToCharPtr());
        if (SUCCEEDED(source->SetSourceControlName_B(name))) {
            source->Synchronize(projected);
            // The path is taken before the sheet is deleted. It stays empty if the sheet has no
            // source control or refuses the name, and the caller then reports a missing file.
            path = sheet->GetSourceFilePath();
        }
    }
    QarDelete(sheet);
    return path;
}

HRESULT QarZebSheet::GetRealDTPathFromDocChooser(QarIDocId* id, QarUnicodeString& path, QarUnicodeString& environment,
                                                 _SEQUENCE_octet& linkableName)
{
    if (!id) return E_FAIL;
    const QarIDocEnvironment_var place = id->GetEnvironment();
    // Without an environment the result is S_OK and no output is set, so success alone doesn't
    // promise a path.
    if (!place) return S_OK;
    QarDocDescriptor chosen;
    place->GetDescriptor(id, chosen);
    chosen.type.ToLower();
    const bool isSheet = chosen.type == "txt" || QarWorkbookKindOf(chosen.type) != QarWorkbookKind::None;
    // For other types the environment keeps what the caller passed in. The type is in lower case
    // by now, so "TXT" counts as a text sheet too.
    if (isSheet) environment = place->GetImpl()->IsA();

    const auto refuse = [](const char* catalog, const char* key) {
        QarShowWarning(QarGetNlsString(catalog, key), "", "Warning");
        return E_FAIL;
    };
    constexpr const char* dataManagement = "MORLAN5";
    if (environment == dataManagement) {
        const QarIParmPublisher_var root = QarJuxServices::GetLiteralsRootInUIContext(NULL_var, NULL_var);
        const QarDocument* document = QarZebParmServices::GetDocument(root);
        const QarBaseUnknown_var home = document ? document->GetDocEnvironment() : QarBaseUnknown_var();
        // Checked before anything is fetched: the document that receives the sheet must itself
        // belong to data management.
        if (!home || !home->GetImpl()->IsAKindOf(dataManagement)) return refuse("QarZebDTFileDlg", "FileNotInKZM");
        path = Fetch(id, chosen.type, root, linkableName);
    } else {
        path = id->GetPath();
    }
    return path.GetLengthInChar() && QarFileAccess(path, 0) == 0 ? S_OK
                                                                 : refuse("QarZebImportServices", "FileDontExist");
}

// Data management

int QarZebSheet::IsSheetPDMBased(const QarIZebSheet_var& sheet)
{
    // All must hold: the sheet has source control, its name there can be read and isn't empty, and
    // it supports the object log.
    const QarIExternalSourceControl_var source = sheet;
    _SEQUENCE_octet name;
    return source && SUCCEEDED(source->GetSourceControlName_B(name)) && name.length() &&
           QarIZebMorlanObjectLog_var(sheet);
}

HRESULT QarZebSheet::IsProjectionDone(const QarIZebSheet_var& sheet, int& done)
{
    done = 0;
    return IsSheetPDMBased(sheet) ? Ask(sheet, projected, done) : E_FAIL;
}

HRESULT QarZebSheet::IsProjectionLastVersion(const QarIZebSheet_var& sheet, int& last)
{
    last = 0;
    int isDone = 0;
    // A file that isn't fetched yet is a failure here, whereas IsEditableVersion answers it with
    // S_OK and 0.
    return SUCCEEDED(IsProjectionDone(sheet, isDone)) && isDone ? Ask(sheet, lastVersion, last) : E_FAIL;
}

HRESULT QarZebSheet::IsEditableVersion(const QarIZebSheet_var& sheet, int& isEditable)
{
    isEditable = 0;
    int isDone = 0;
    if (FAILED(IsProjectionDone(sheet, isDone))) return E_FAIL;
    if (isDone) Ask(sheet, editable, isEditable);
    return S_OK;
}

HRESULT QarZebSheet::IsSynchroWithPDMVersion(const QarIZebSheet_var& sheet, int& synchronized)
{
    // Stays at -1 with S_OK when the file isn't fetched and no time stamp can be had. Callers must
    // tell that from 0, which means out of step.
    synchronized = -1;
    int isDone = 0;
    if (FAILED(IsProjectionDone(sheet, isDone))) return E_FAIL;
    QarUnicodeString storedDate, fileDate;
    // Needed in both cases, as it also fills in storedDate. Without a fetched file, that date is
    // compared as text with the time stamp, so both must have the format shownDate.
    const int isModified = sheet->IsFileModified(storedDate, fileDate);
    const QarIExternalSourceControl_var control = sheet;
    const auto* source = QarCast<QarSheetExternalSource>(control->GetImpl());
    QarTime fetched;
    if (isDone)
        synchronized = !isModified;
    else if (source && SUCCEEDED(source->GetTimeStamp(fetched)))
        synchronized = fetched.Format(shownDate) == storedDate;
    return S_OK;
}

HRESULT QarZebSheet::Synchronize(const QarIDesignTable_var& table)
{
    if (!table) return E_FAIL;
    const QarIZebSheet_var sheet = table->Sheet();
    const QarIExternalSourceControl_var source = sheet;
    int isDone = 0, isLast = 0;
    if (!source || source->Synchronize(projected) != S_OK || FAILED(IsProjectionDone(sheet, isDone)) || !isDone)
        return Refuse("QarZebDesignTable", "ProjectionFailed");

    // If the version can't be told, the file doesn't count as old and the user isn't asked.
    const bool isOld = SUCCEEDED(Ask(source, lastVersion, isLast)) && !isLast;
    const bool isLastWanted =
        isOld && QarAskQuestion(QarGetNlsString("QarDTSynchroDlg", "SynchroLastVersion"), "", "Question") == 3;
    const bool isLastMissing = isLastWanted && source->Synchronize(lastVersion) != S_OK;
    // The table follows even when the last version couldn't be fetched, since the first call to
    // the source did succeed. That failure is reported afterwards and takes the place of the
    // table's status.
    const HRESULT status = QarCast<QarZebDesignTable>(table->GetImpl())->Synchronize();
    if (isLastMissing) return Refuse("QarZebDesignTable", "SynchroLastFailed");
    QarSetWriteMode(sheet->GetSourceFilePath());
    return status;
}
