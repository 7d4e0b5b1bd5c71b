/*
 * Finds the features under which parameters are kept, either from what the user has active or from
 * a document. Both lookups return null when nothing suitable is found.
 */
#include "QarApplication.h"
#include "QarIJuxInteractiveEnvironment.h"
#include "QarILiteralsRoot.h"
#include "QarJuxServices.h"
#include "QarSession.h"
#include "QarosPartDocument.h"

#include <memory>
#include <string_view>

namespace
{
QarIJuxInteractiveEnvironment_var InteractiveEnvironment()
{
    // The session is preferred; the main application is asked only when the session doesn't offer
    // the interface.
    const QarIJuxInteractiveEnvironment_var session = QarSession::GetPtrSession();
    return session ? session : QarIJuxInteractiveEnvironment_var(QarApplication::MainApplication());
}

// The parameter root that the user works in. An active part has none of its own.
QarILiteralsRoot_var ActiveRoot(const QarIJuxInteractiveEnvironment_var& environment)
{
    if (environment->GetUIActiveObject("QarIPrtPart")) return NULL_var;
    const QarILiteralsRoot_var root = environment->GetUIActiveObject("QarILiteralsRoot");
    return root && root->FindInterface(IID("QarIUIActivate")) ? root : QarILiteralsRoot_var();
}
} // namespace

// What is active goes before the arguments: first an active root, then the container of the active
// feature, then that of the given feature. The given container counts only when there is neither
// feature. If the container found is no root itself, its document is tried.
QarIParmPublisher_var QarJuxServices::GetLiteralsRootInUIContext(const QarISpecObject_var& feature,
                                                                 const QarIContainer_var& container)
{
    const QarIJuxInteractiveEnvironment_var environment = InteractiveEnvironment();
    if (!environment) return NULL_var;
    if (const QarILiteralsRoot_var root = ActiveRoot(environment)) return root->GetLiteralsRoot();
    QarISpecObject_var active = environment->GetUIActiveObject("QarISpecObject");
    if (!active) active = feature;
    const QarIContainer_var base = active ? active->GetFeatContainer() : container;
    QarILiteralsRoot_var root = base;
    if (!root) root = QarZebParmServices::GetDocument(base);
    return root ? root->GetLiteralsRoot() : QarIParmPublisher_var();
}

QarBaseUnknown_var QarJuxServices::GetRootFeature(QarDocument* document)
{
    if (!document) return NULL_var;
    // The caller owns the list that GetRoots returns, and the lists count from 1.
    const std::unique_ptr<QarListValQarBaseUnknown_var> roots(document->GetRoots());
    const QarBaseUnknown_var first = roots && roots->Size() ? (*roots)[1] : QarBaseUnknown_var();
    const std::string_view type = document->IsA();
    // A part document answers with its automation part, whatever its first root is.
    if (const QarosPartDocument_var automation = document; automation && type == "QarPart") {
        QarBaseUnknown* part = nullptr;
        automation->get_Part(part);
        return QarTake(part);
    }
    // For drawings and analyses the first root only leads to the local parameter root, which is
    // returned instead.
    if (const QarISpecObject_var feature = first; feature && (type == "QarDrawing" || type == "QarAnalysis"))
        return GetLocalLiteralsRoot(feature, NULL_var);
    return first;
}
