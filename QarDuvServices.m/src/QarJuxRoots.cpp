#include "QarApplication.h"
#include "QarDocEnvManager.h"
#include "QarEnvironment.h"
#include "QarIJuxInteractiveEnvironment.h"
#include "QarILiteralsRoot.h"
#include "QarIPDMNomadNaming.h"
#include "QarIParmSelector.h"
#include "QarIPrdPLMPersistency.h"
#include "QarIZebFeature.h"
#include "QarIZebInst.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarSession.h"
#include "QarZebContextParmWrapper.h"
#include "QarZebParmFunctions.h"
#include "QarosPartDocument.h"

#include <memory>

// Where knowledge objects lie
namespace
{
QarBaseUnknown_var ObjectIn(const QarIZebParm_var& parameter)
{
    const QarIZebInst_var value = parameter ? parameter->Value() : QarIZebInst_var();
    return value ? value->AsObject() : QarBaseUnknown_var();
}

QarIJuxInteractiveEnvironment_var InteractiveEnvironment()
{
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

// In its vault. 0 when it is in none.
int VaultContext(QarDocument* document, const QarIPrdPLMPersistency_var& persistency)
{
    int state = 0;
    if (FAILED(persistency->GetVaultState(state)) || (state != 0 && state != 1)) return 0;
    if (state == 0) return 4;
    const QarIPDMNomadNaming_var names = QarDocEnvManager::GetEnvironment("MORLAN5");
    QarBaseUnknown_var object;
    return names && SUCCEEDED(names->GetDocumentObject(document, object)) && object ? 50 : 5;
}

int FileContext(const QarDocument* document)
{
    static const QarUnicodeString given = QarGetEnv("ZEB_KZM_VERSION");
    const QarBaseUnknown_var environment = document->GetDocEnvironment();
    return environment && environment->IsAKindOf("File") ? QarZebContext::AtoI(given) : 0;
}

QarIZebParm_var ParameterOf(const QarBaseUnknown_var& object)
{
    if (const QarIZebParm_var parameter = object) return parameter;
    const QarIParmSelector_var selector = object;
    return selector ? selector->SelectedLiteral() : QarIZebParm_var();
}
} // namespace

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
    const std::unique_ptr<QarListValQarBaseUnknown_var> roots(document->GetRoots());
    const QarBaseUnknown_var first = roots && roots->Size() ? (*roots)[1] : QarBaseUnknown_var();
    const std::string_view type = document->IsA();
    if (const QarosPartDocument_var automation = document; automation && type == "QarPart") {
        QarBaseUnknown* part = nullptr;
        automation->get_Part(part);
        return QarTake(part);
    }
    if (const QarISpecObject_var feature = first; feature && (type == "QarDrawing" || type == "QarAnalysis"))
        return GetLocalLiteralsRoot(feature, NULL_var);
    return first;
}

HRESULT QarJuxServices::GetPDMContext(const QarBaseUnknown_var& object, int& productFlag, int& context)
{
    static const bool isProductByClass = QarGetEnvValue("ZEB_KZMPRODUCT_EXPLOSED") == 0;

    productFlag = context = 0;
    QarILinkableObject_var linkable = object;
    if (!linkable && QarZeb_IsNewLitt(object)) linkable = QarZeb_GetFather(object);
    if (!linkable) return E_FAIL;
    QarDocument* document = QarZebParmServices::GetDocument(linkable);
    if (const QarIPrdPLMPersistency_var persistency = document) {
        int state = 0;
        productFlag = SUCCEEDED(persistency->GetProductState(state)) && state == 1;
        context = VaultContext(document, persistency);
        if (!context) context = FileContext(document);
    }
    if (isProductByClass) productFlag = document && std::string_view(document->IsA()) == "QarProduct";
    return S_OK;
}

int QarJuxServices::IsaDeletedFeature(const QarBaseUnknown_var& object)
{
    QarISpecObject_var feature = object;
    if (!feature) feature = ObjectIn(object);
    return feature && feature->GetStartUp() == QarZebContext::DeletedFeatureStartUp;
}

QarZeb::Boolean QarJuxServices::UnderlyingSpec(const QarIZebParm_var& parameter, QarBaseUnknown_var& object)
{
    object = parameter;
    if (!parameter) return QarZeb::True;
    if (const auto* wrapper = QarCast<QarZebContextParmWrapper>(parameter->GetImpl()))
        object = wrapper->recup(0);
    else if (!QarISpecObject_var(parameter) && !QarZeb_IsNewLitt(parameter) && !QarZeb_IsTechno(parameter)) {
        object = ObjectIn(parameter);
        return QarZeb::False;
    }
    return QarIZebFeature_var(parameter) ? QarZeb::False : QarZeb::True;
}

int QarJuxServices::ParameterAvailableForEquiDim(const QarBaseUnknown_var& object)
{
    const QarIZebParm_var parameter = ParameterOf(object);
    if (!parameter) return 0;
    const auto access = parameter->UserAccess();
    if (access != QarIZebParm::ParmNormal && access != QarIZebParm::ParmUser) return 0;
    const QarIZebType_var type = parameter->Type();
    return type->IsaKindOf(QarParmDictionary::LengthType) || type->IsaKindOf(QarParmDictionary::AngleType);
}
