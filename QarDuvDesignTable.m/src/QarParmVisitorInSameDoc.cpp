#include "QarParmVisitorInSameDoc.h"

#include "QarDocument.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"
#include "QarZebParmServices.h"
#include "QarosProduct.h"

HRESULT QarParmVisitorInSameDoc::Visit(QarBaseUnknown* object)
{
    if (object->FindInterface(IID_QarIZebParm)) found_->Append(object);
    return S_OK;
}

namespace
{
bool LieInDifferentFiles(const QarIParmPublisher_var& a, const QarIParmPublisher_var& b)
{
    const QarDocument *document = QarZebParmServices::GetDocument(a), *other = QarZebParmServices::GetDocument(b);
    const QarBaseUnknown_var environment = document ? document->GetDocEnvironment() : QarBaseUnknown_var();
    return environment && environment->IsAKindOf("File") && other && other != document;
}

// A product, not an instance of one.
bool IsReferenceProduct(const QarosProduct_var& product)
{
    QarosProduct* reference = nullptr;
    return product && SUCCEEDED(product->get_ReferenceProduct(reference)) && product == QarTake(reference);
}
} // namespace

HRESULT QarParmVisitorInSameDoc::VisitPublisherForRecursion(const QarIParmPublisher_var& publisher)
{
    if (QarIZebRelation_var(publisher) || QarZebParmServices::IsExternalParameterSet(publisher) ||
        LieInDifferentFiles(root_, publisher))
        return E_FAIL;
    return publisher == root_ || !IsReferenceProduct(publisher) ? S_OK : E_FAIL;
}
