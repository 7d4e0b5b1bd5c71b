#include "QarZebScriptScreen.h"

#include "QarApplicationFrame.h"
#include "QarDlgNotify.h"
#include "QarDocument.h"
#include "QarFileId.h"
#include "QarIJuxScriptDetector.h"
#include "QarIJuxVBScript.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebRelation.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarMsgCatalog.h"
#include "QarScriptReferences.h"
#include "QarUserHandler.h"
#include "QarZebParmServices.h"
#include "QarZebRefusals.h"
#include "QarZebRunningText.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <string_view>

namespace
{
using Mode = QarIJuxScriptDetector::ExecutionMode;
using Refusal = QarZebRefusals::Refusal;

// Whether the feature may run scripts or, when a file is given, write that one.
bool AskUser(QarJuxScriptSecurityData& record, const QarUnicodeString& file)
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
    const char* question = file.GetLengthInChar() ? "AskFileBasic" : "AskModeBasic";
    const int answer = box->ShowBlocked(QarGetNlsString(catalog, question, {feature, document, file}));
    const bool isAllowed = answer == QarUserHandler::Yes;
    record.SetExecutionModeofInsecureFeature(isAllowed ? Mode::Allowed : Mode::Refused);
    return isAllowed;
}

// The answer for a program without one of its own is that of what holds it.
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

// The user may be asked.
bool IsPermitted(const QarBaseUnknown_var& object, const QarUnicodeString& file = "")
{
    const int mode = ModeOf(object);
    if (mode == Mode::Allowed) return true;
    const auto record = QarJuxScriptSecurityManager::GetObjectW()->GetRecord(DetectorOf(object));
    if (!record) return false;
    if (mode == Mode::Ask && AskUser(*record, file)) return true;
    QarUnicodeString name;
    record->GetFeatureName(name);
    QarZebRefusals::Note({name, file.GetLengthInChar() ? Refusal::WriteFile : Refusal::StartScripts, file});
    return false;
}

// A script of the same document: the permission to run scripts is one for these.
bool IsPermittedWithCaller(const QarZebRunningText& text)
{
    const auto documentOf = [](const QarZebRunningText& running) {
        return QarZebParmServices::GetDocument(&running.Object());
    };
    return text.Caller() && QarIJuxVBScript_var(&text.Object()) && documentOf(text) == documentOf(*text.Caller());
}

// Whether that is true for the text that runs now and all for whom it does.
template <class Predicate>
bool HoldsForAllRunning(Predicate isTrue)
{
    for (const auto* text = QarZebRunningText::Innermost(); text; text = text->Caller())
        if (!IsPermittedWithCaller(*text) && !isTrue(&text->Object())) return false;
    return true;
}

bool ArePermitted()
{
    return HoldsForAllRunning([](const QarBaseUnknown_var& object) { return IsPermitted(object); });
}

// Itself, or somewhere below it.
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

// Where links lead counts. Scripts may have names of sheets.
bool IsSheetBeside(const QarDocument* document, const QarUnicodeString& path)
{
    const auto fileAt = [](const QarUnicodeString& given) {
        return std::filesystem::path(QarFileId::RealPath(given).CastToCharPtr());
    };
    QarIDocId* place = document ? document->GetDocId() : nullptr;
    if (!place) return false;
    const std::filesystem::path file = fileAt(path);
    const bool isSheet =
        std::ranges::count(std::array<std::string_view, 3>{".txt", ".xlsx", ".xlsm"}, file.extension().native());
    return isSheet && file.parent_path() == fileAt(place->GetPath()).parent_path() && !QarIsScriptFile(path);
}
} // namespace

void IsScriptExecutionAllowed(const QarBaseUnknown_var& feature, unsigned char& allowed)
{
    allowed = IsPermitted(feature);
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
    const bool mayRun = document && (Has<QarIJuxVBScript>(object) || // which the user runs unasked
                                     (RunsScriptsUnasked(document) && Has<QarIJuxScriptDetector>(object)));
    return !mayRun || ArePermitted();
}

bool QarZebMayWriteFile(const QarUnicodeString& path)
{
    return HoldsForAllRunning([&](const QarBaseUnknown_var& object) {
        return ModeOf(object) == Mode::Allowed || IsSheetBeside(QarZebParmServices::GetDocument(object), path) ||
               IsPermitted(object, path);
    });
}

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
