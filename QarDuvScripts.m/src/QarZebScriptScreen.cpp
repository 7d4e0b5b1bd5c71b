#include "QarZebScriptScreen.h"

#include "QarApplicationFrame.h"
#include "QarDlgNotify.h"
#include "QarDocument.h"
#include "QarIJuxScriptDetector.h"
#include "QarIZebRelation.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarUserHandler.h"
#include "QarZebParmServices.h"

namespace
{
using Mode = QarIJuxScriptDetector::ExecutionMode;

// The user's setting as the mode of what is loaded under it.
int ModeOfLoaded()
{
    const int setting = QarJuxServices::GetScriptExecutionModeSettings();
    const bool isRefused = setting == QarJuxScriptSecurityManager::RefuseAndTell;
    return isRefused ? Mode::Refused : std::max<int>(setting, Mode::Allowed);
}

// Null in batch.
QarDialog* MainWindow()
{
    const QarApplicationFrame* frame = QarApplicationFrame::GetFrame();
    return frame ? frame->GetMainWindow() : nullptr;
}

bool AskUser(QarJuxScriptSecurityData& record)
{
    constexpr const char* catalog = "QarJuxScriptServices";

    QarDialog* window = MainWindow();
    if (!window) return false;
    QarUnicodeString feature, document;
    record.GetFeatureName(feature);
    record.GetDocumentName(document);
    const QarUnicodeString title = QarGetNlsString(catalog, "AskModeWarning");
    const auto box = QarMake<QarDlgNotify>(window, title, QarDlgNotify::Question);
    box->SetTitle(title);
    box->SetButtonTitles(QarGetNlsString(catalog, "EnableBtn"), QarGetNlsString(catalog, "DisableBtn"));
    const int answer = box->ShowBlocked(QarGetNlsString(catalog, "AskModeBasic", {feature, document}));
    const bool isAllowed = answer == QarUserHandler::Yes;
    record.SetExecutionModeofInsecureFeature(isAllowed ? Mode::Allowed : Mode::Refused);
    return isAllowed;
}

bool MayRunScripts(const QarBaseUnknown_var& feature)
{
    const QarDocument* document = QarZebParmServices::GetDocument(feature);
    if (!document) return false;
    const QarIJuxScriptDetector_var detector = feature;
    if (!detector) return document->GetScriptMode() == Mode::Allowed;
    int mode = Mode::Refused;
    detector->GetExecutionMode(mode);
    if (mode == Mode::Allowed) return true;
    const QarVar<QarJuxScriptSecurityData> record = QarJuxScriptSecurityManager::GetObjectW()->GetRecord(feature);
    return mode == Mode::Ask && AskUser(*record);
}
} // namespace

void IsScriptExecutionAllowed(const QarBaseUnknown_var& feature, unsigned char& allowed)
{
    allowed = MayRunScripts(feature);
}

bool QarZebMayStartScript(const QarZebEvalContext* context, const QarBaseUnknown_var& script)
{
    const QarBaseUnknown_var relation = context ? context->Relation() : QarIZebRelation_var();
    if (!MayRunScripts(relation)) return false;
    for (const auto* entry = QarZebBorrowedContext::innermost_; entry; entry = entry->former_) {
        if (entry->context_ != context) continue;
        if (!MayRunScripts(entry->feature_)) return false;
        if (entry->caller_) context = entry->caller_; // its own entries are further out
    }
    const bool isElsewhere =
        script && QarZebParmServices::GetDocument(script) != QarZebParmServices::GetDocument(relation);
    return !isElsewhere || MayRunScripts(script);
}

QarZebBorrowedContext::QarZebBorrowedContext(const QarZebEvalContext* context, const QarBaseUnknown_var& feature)
    : context_(context), feature_(feature), former_(std::exchange(innermost_, this))
{
}

QarZebBorrowedContext::QarZebBorrowedContext(const QarZebEvalContext* context, const QarZebEvalContext* caller)
    : QarZebBorrowedContext(context, caller ? caller->Relation() : QarIZebRelation_var())
{
    caller_ = caller;
}

void QarZebScreenDocument(QarDocument& document)
{
    const int mode = ModeOfLoaded();
    if (mode == Mode::Allowed) return;
    document.SetScriptMode(mode);
    QarJuxScriptSecurityManager::GetObjectW()->ForgetAnswers(document);
}

void QarZebScreenObjects(const _SEQUENCE_QarBaseUnknown_ptr& objects)
{
    if (ModeOfLoaded() == Mode::Allowed) return;
    for (unsigned i = 0; i < objects.length(); ++i) {
        const QarIJuxScriptDetector_var detector = objects[i];
        bool isUnsafe = false;
        if (!detector || FAILED(detector->HasUnsafeCalls(isUnsafe)) || !isUnsafe) continue;
        QarDocument* document = QarZebParmServices::GetDocument(detector);
        // Other libraries load objects in their own ways.
        if (document && document->GetScriptMode() == Mode::Allowed) QarZebScreenDocument(*document);
        QarJuxScriptSecurityManager::GetObjectW()->GetRecord(detector);
    }
}
