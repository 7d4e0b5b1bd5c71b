#include "QarZebScriptScreen.h"

#include "QarApplicationFrame.h"
#include "QarBlanks.h"
#include "QarDlgNotify.h"
#include "QarDocument.h"
#include "QarErrorScope.h"
#include "QarFileId.h"
#include "QarFiles.h"
#include "QarIJuxScriptDetector.h"
#include "QarIJuxVBScript.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebRelation.h"
#include "QarIsUtf8.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarLinkableNames.h"
#include "QarMsgCatalog.h"
#include "QarOleLink.h"
#include "QarScriptReferences.h"
#include "QarSession.h"
#include "QarSysWeakRef.h"
#include "QarUserHandler.h"
#include "QarZebDrivers.h"
#include "QarZebItemText.h"
#include "QarZebParmServices.h"
#include "QarZebRefusals.h"
#include "QarZebRunningText.h"
#include "QarZebTextSources.h"
#include "QarZebTypeOfConstant.h"

#include <algorithm>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

namespace
{
using Mode = QarIJuxScriptDetector::ExecutionMode;
using Refusal = QarZebRefusals::Refusal;

const char* QuestionAbout(Refusal::Deed deed)
{
    return deed == Refusal::WriteFile         ? "AskFileBasic"
           : deed == Refusal::ChangeElsewhere ? "AskChangeBasic"
                                              : "AskModeBasic";
}

// Whether the feature may do what would be refused otherwise.
bool AskUser(QarJuxScriptSecurityData& record, const Refusal& refusal)
{
    constexpr const char* catalog = "QarJuxScriptServices";

    QarDialog* window = QarApplicationFrame::MainWindow();
    if (!window) return false;
    QarUnicodeString feature, document;
    record.GetFeatureName(feature);
    record.GetDocumentName(document);
    const QarUnicodeString title = QarGetNlsString(catalog, "AskModeWarning");
    const auto box = QarMake<QarDlgNotify>(window, title, QarDlgNotify::Question);
    box->SetTitle(title);
    box->SetButtonTitles(QarGetNlsString(catalog, "EnableBtn"), QarGetNlsString(catalog, "DisableBtn"));
    const int answer = box->ShowBlocked(
        QarGetNlsString(catalog, QuestionAbout(refusal.deed), {feature, document, refusal.target, refusal.document}));
    const bool isAllowed = answer == QarUserHandler::Yes;
    record.SetExecutionModeofInsecureFeature(isAllowed ? Mode::Allowed : Mode::Refused);
    return isAllowed;
}

// The detector of the object or, if it has none, that of the next object above it which has one.
QarIJuxScriptDetector_var DetectorOf(const QarBaseUnknown_var& object)
{
    QarISpecObject_var holder = object;
    while (holder && !holder->FindInterface(IID_QarIJuxScriptDetector)) holder = holder->GetFather();
    return holder;
}

int ModeOf(const QarBaseUnknown_var& object)
{
    const QarDocument* document = QarZebParmServices::GetDocument(object);
    int mode = document ? document->GetScriptMode() : int(Mode::Refused);
    const QarIJuxScriptDetector_var detector = DetectorOf(object);
    if (document && detector) detector->GetExecutionMode(mode);
    return mode;
}

bool IsAllowed(const QarBaseUnknown_var& object) { return ModeOf(object) == Mode::Allowed; }

// Whether the text of the object may do what would be refused otherwise. Asks the user when the mode is to ask, but not
// for reading.
bool IsPermitted(const QarBaseUnknown_var& object, Refusal refusal)
{
    const int mode = ModeOf(object);
    if (mode == Mode::Allowed) return true;
    const auto record = QarJuxScriptSecurityManager::GetObjectW()->GetRecord(DetectorOf(object));
    if (!record) return false;
    if (mode == Mode::Ask && refusal.deed != Refusal::ReadFile && AskUser(*record, refusal)) return true;
    record->GetFeatureName(refusal.feature);
    QarZebRefusals::Note(refusal);
    return false;
}

// True for a script that a text of the same document has called: the caller's permission to run scripts is enough.
bool IsPermittedWithCaller(const QarZebRunningText& text)
{
    const auto documentOf = [](const QarZebRunningText& running) {
        return QarZebParmServices::GetDocument(&running.Object());
    };
    return text.Caller() && QarIJuxVBScript_var(&text.Object()) && documentOf(text) == documentOf(*text.Caller());
}

// Whether `isTrue` holds for the text that runs now, for its caller, and so on.
template <class Predicate>
bool HoldsForAllRunning(Predicate isTrue)
{
    for (const auto* text = QarZebRunningText::Innermost(); text; text = text->Caller())
        if (!IsPermittedWithCaller(*text) && !isTrue(&text->Object())) return false;
    return true;
}

bool ArePermitted(Refusal::Deed deed = Refusal::StartScripts, const QarUnicodeString& file = "")
{
    return HoldsForAllRunning([&](const QarBaseUnknown_var& object) { return IsPermitted(object, {"", deed, file}); });
}

// Whether the object has that interface, or something below it.
template <class Interface>
bool Has(const QarBaseUnknown_var& object)
{
    if (QarVar<Interface>(object)) return true;
    QarListValQarISpecObject_var found;
    if (const QarIParmPublisher_var set = object) set->GetAllChildren(Interface::ClassName(), found);
    return found.Size();
}

bool RunsScriptsUnasked(const QarDocument* document)
{
    return document->GetScriptMode() == Mode::Allowed ||
           QarJuxScriptSecurityManager::GetObjectW()->IsAnyAllowedIn(document);
}

// Whether the text may come from another document that isn't allowed. One that has deleted itself may come from any.
bool IsForeign(const QarBaseUnknown_var& text, const QarDocument* document)
{
    const auto isUntrustedOther = [&](const QarDocument* other) {
        return other != document && other->GetScriptMode() != Mode::Allowed;
    };
    const QarDocument* own = QarZebParmServices::GetDocument(text);
    return own ? isUntrustedOther(own)
               : std::ranges::any_of(QarSession::GetPtrSession()->Documents(), isUntrustedOther);
}

QarUnicodeString ShownName(const QarISpecObject_var& object)
{
    return QarAliasOf(QarZebParmServices::GetNearestNamed(object));
}

// Of a refusal the user is told, so that the text raises no error for it. Gives what it is given.
bool WithoutError(bool isPermitted)
{
    const QarZebEvalContext* writer = isPermitted ? nullptr : QarErrorScope::Evaluation();
    if (writer) writer->NoteError();
    return isPermitted;
}

// Of a link in the file system, the name of its target counts.
QarUnicodeString EndingOf(const QarUnicodeString& path) { return GetFileExtensionName(QarFileId::RealPath(path)); }

bool IsNamedLikeWorkbook(const QarUnicodeString& path)
{
    return QarWorkbookKindOf(EndingOf(path)) != QarWorkbookKind::None;
}

bool IsNamedLikeSheet(const QarUnicodeString& path)
{
    constexpr std::string_view texts[] = {"txt", "csv", "tsv"};
    QarUnicodeString ending = EndingOf(path);
    ending.ToLower();
    return IsNamedLikeWorkbook(path) || std::ranges::count(texts, std::string_view(ending.CastToCharPtr()));
}

// Whether a number or truth value stands alone in the line: with a unit, a range or quotes, but no other word.
bool HoldsValue(std::string_view line)
{
    while (!line.empty()) {
        const std::size_t end = std::min(line.find_first_of("\"[;]<>"), line.size());
        const QarUnicodeString value = QarTrimmed(QarUnicodeString(line.substr(0, end)));
        if (value.GetLengthInChar() && !QarZebTypeOfConstant(value)) return false;
        line.remove_prefix(std::min(end + 1, line.size()));
    }
    return true;
}

// Whether a text file is a table, up to its first empty line: it has several columns, or one of values. Where a text
// stands alone in a line, as in CMakeLists.txt, requirements.txt and crontab.txt, a new row could be a command.
bool HoldsTable(const QarUnicodeString& path)
{
    std::string text, line;
    QarReadFile(path, text);
    if (QarIsUtf16(text)) return true; // to which text sheets don't add rows
    std::istringstream lines(text);
    std::getline(lines, line);
    const bool hasSeveralNames = QarTrimmed(QarUnicodeString(line)).SearchSubString("\t") > 0;
    bool hasRows = false;
    for (; std::getline(lines, line) && line.find_first_not_of("\t\r") != line.npos; hasRows = true) {
        const bool hasSeveralCells = hasSeveralNames && line.find('\t') != line.npos;
        if (!hasSeveralCells && !HoldsValue(line)) return false;
    }
    return hasSeveralNames || hasRows;
}

// Whether the file is a sheet, and nothing that others would run.
bool IsSheet(const QarUnicodeString& path)
{
    return IsNamedLikeSheet(path) && !QarIsScriptFile(path) && (IsNamedLikeWorkbook(path) || HoldsTable(path));
}

// Of relations whose documents aren't allowed, other documents take no text that could be run there: it would stay when
// these are closed.
template <class Test>
bool MayTakeText(const QarBaseUnknown_var& object, const QarUnicodeString& name, Test couldBeRunIn)
{
    const QarDocument* document = QarZebParmServices::GetDocument(object);
    QarISpecObject_var refused;
    const auto mayWrite = [&](const QarBaseUnknown_var& writer) {
        const bool isElsewhere = QarZebParmServices::GetDocument(writer) != document;
        if (isElsewhere && !IsAllowed(writer)) refused = writer;
        return !refused;
    };
    if (!document || HoldsForAllRunning(mayWrite) || !couldBeRunIn(*document)) return true;
    QarZebRefusals::Note({refused->GetDisplayName(), Refusal::WriteTextElsewhere, name, document->DisplayName()});
    return false;
}

bool MayTakeText(const QarIZebParm_var& parameter)
{
    return MayTakeText(parameter, parameter->Name(), [&](const QarDocument&) { return QarZebMayBeRun(parameter); });
}

[[maybe_unused]] const bool handedOver = [] {
    QarZebSetTextHook([](const QarIZebParm_var& parameter) { return MayTakeText(parameter); });
    return true;
}();

struct TrustedFile {
    QarBaseUnknown_WR document;
    QarUnicodeString path;
};

std::vector<TrustedFile>& TrustedFiles()
{
    static auto& files = *new std::vector<TrustedFile>;
    return files;
}

bool IsTrusted(const QarBaseUnknown_var& object, const QarUnicodeString& path)
{
    const QarDocument* document = QarZebParmServices::GetDocument(object);
    const QarUnicodeString realPath = QarFileId::RealPath(path);
    return std::ranges::any_of(TrustedFiles(), [&](const TrustedFile& file) {
        return document && file.document.GetComponent() == document && file.path == realPath;
    });
}
} // namespace

void IsScriptExecutionAllowed(const QarBaseUnknown_var& feature, unsigned char& allowed)
{
    allowed = IsPermitted(feature, {"", Refusal::StartScripts});
}

bool QarZebMayStartScript(const QarZebEvalContext* context)
{
    return context && context->Relation() && QarZebRunningText::Innermost() && ArePermitted();
}

bool QarZebMayRunScript(const QarBaseUnknown_var& script)
{
    const QarZebRunningText asCalled(*script, QarZebRunningText::Call);
    return ArePermitted();
}

bool QarZebMayChangeProgram(const QarBaseUnknown_var& object)
{
    const QarDocument* document = QarZebParmServices::GetDocument(object);
    if (!document) return true;
    const bool mayRunScripts = Has<QarIJuxVBScript>(object) || // which the user runs unasked
                               (RunsScriptsUnasked(document) && Has<QarIJuxScriptDetector>(object));
    const auto mayChange = [&](const QarBaseUnknown_var& text) {
        if (!mayRunScripts && !IsForeign(text, document)) return true;
        const bool isElsewhere = QarZebParmServices::GetDocument(text) != document;
        return IsPermitted(text, {"", isElsewhere ? Refusal::ChangeElsewhere : Refusal::ChangeObject, ShownName(object),
                                  document->DisplayName()});
    };
    return WithoutError(HoldsForAllRunning(mayChange));
}

bool QarZebMayGiveText(const QarBaseUnknown_var& object, const QarIZebParm_var& value)
{
    if (!value || QarZebIsNumber(value->Type())) return true;
    return WithoutError(MayTakeText(object, ShownName(object), &QarZebMayRunFoundTexts));
}

void QarZebTrustFile(const QarBaseUnknown_var& object, const QarUnicodeString& path)
{
    if (!HoldsForAllRunning(&IsAllowed)) return;
    std::erase_if(TrustedFiles(), [](const TrustedFile& file) { return !file.document.GetComponent(); });
    QarDocument* document = QarZebParmServices::GetDocument(object);
    if (document && !IsTrusted(object, path))
        TrustedFiles().push_back({QarBaseUnknown_var(document), QarFileId::RealPath(path)});
}

bool QarZebMayReadFile(const QarISpecObject_var& object, const QarUnicodeString& path)
{
    return (IsAllowed(object) && HoldsForAllRunning(&IsAllowed)) || IsNamedLikeSheet(path) || IsTrusted(object, path);
}

bool QarZebMayWriteFile(const QarISpecObject_var& object, const QarUnicodeString& path)
{
    const bool mayBeNamed = IsAllowed(object) || IsTrusted(object, path) || IsSheet(path);
    if (!mayBeNamed) QarZebRefusals::Note({object->GetDisplayName(), Refusal::WriteFile, path});
    return mayBeNamed && QarZebMayWriteFile(path);
}

bool QarZebMayWriteFile(const QarUnicodeString& path) { return ArePermitted(Refusal::WriteFile, path); }

bool QarZebMayReadVariable(const QarUnicodeString& name) { return ArePermitted(Refusal::ReadFile, name); }

void QarZebScreenDocument(QarDocument& document)
{
    const int mode = QarJuxScriptSecurityManager::ModeOfLoaded();
    if (mode != Mode::Allowed) document.SetScriptMode(mode);
}

void QarZebScreenObjects(const _SEQUENCE_QarBaseUnknown_ptr& objects)
{
    const int mode = QarJuxScriptSecurityManager::ModeOfLoaded();
    if (mode == Mode::Allowed) return;
    for (unsigned i = 0; i < objects.length(); ++i) {
        const QarIJuxScriptDetector_var detector = objects[i];
        if (!detector) continue;
        QarDocument* document = QarZebParmServices::GetDocument(detector);
        if (document && document->GetScriptMode() == Mode::Allowed) document->SetScriptMode(mode);
        bool isUnsafe = false;
        if (SUCCEEDED(detector->HasUnsafeCalls(isUnsafe)) && isUnsafe)
            QarJuxScriptSecurityManager::GetObjectW()->GetRecord(detector);
    }
}
