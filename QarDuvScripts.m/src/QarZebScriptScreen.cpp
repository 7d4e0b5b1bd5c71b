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
#include "QarZebEvalContextSimple.h"
#include "QarZebParmServices.h"
#include "QarZebRunningRelation.h"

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

bool AskUser(QarJuxScriptSecurityData& record)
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

bool RunsScriptsUnasked(const QarDocument* document)
{
    return document->GetScriptMode() == Mode::Allowed ||
           QarJuxScriptSecurityManager::GetObjectW()->IsAnyAllowedIn(document);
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
    for (const auto* entry = QarZebBorrowedContext::innermost_; entry; entry = entry->former_)
        if (entry->context_ == context && !MayRunScripts(entry->feature_)) return false;
    const auto* own = static_cast<const QarZebEvalContextSimple*>(context);
    if (own && own->GetCaller() && !QarZebMayStartScript(own->GetCaller())) return false;
    const bool isElsewhere =
        script && QarZebParmServices::GetDocument(script) != QarZebParmServices::GetDocument(relation);
    return !isElsewhere || MayRunScripts(script);
}

bool QarZebMayWriteText(const QarBaseUnknown_var& written)
{
    const QarDocument* document = QarZebParmServices::GetDocument(written);
    const auto mayWrite = [&](const QarBaseUnknown_var& writer) {
        const bool isElsewhere = document && writer && QarZebParmServices::GetDocument(writer) != document;
        return !isElsewhere || !RunsScriptsUnasked(document) || MayRunScripts(writer);
    };
    for (const auto* entry = QarZebBorrowedContext::innermost_; entry; entry = entry->former_)
        if (!mayWrite(entry->feature_)) return false; // the text may have come from any of them
    return mayWrite(QarZebRunningRelation::Current());
}

void QarZebScreenDocument(QarDocument& document)
{
    const int mode = ModeOfLoaded();
    if (mode != Mode::Allowed) document.SetScriptMode(mode);
}

void QarZebScreenObjects(const _SEQUENCE_QarBaseUnknown_ptr& objects)
{
    const int mode = ModeOfLoaded();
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
