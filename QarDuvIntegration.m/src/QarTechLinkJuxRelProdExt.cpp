/*
 * Lets a knowledge object be linked to one other object, the product to which it belongs, under a
 * fixed name. Product searches for it, and the three link methods rest on that search: one lists
 * the product, one turns it into the name and one turns the name back into it. A name thus leads
 * back to the same object as long as the search finds the same product.
 */
#include "QarAssemblyProduct.h"
#include "QarISpecObject.h"
#include "QarITechnoLinkableJuxRelToProd.h"
#include "QarJuxServices.h"
#include "QarTechnoRootExt.h"
#include "QarosProduct.h"

namespace
{
// Names one object: the product to which the relation belongs.
class QarTechLinkJuxRelProdExt : public QarTechnoRootExt, public virtual QarITechnoLinkableJuxRelToProd
{
    QAR_CLASS(QarTechLinkJuxRelProdExt, QarTechnoRootExt, QarITechnoLinkableJuxRelToProd)
  public:
    HRESULT GetProtocol(wchar_t*& protocol) override
    {
        protocol = Give("JuxRelToProd");
        return S_OK;
    }
    HRESULT ListLinkableObjects(QarListValQarBaseUnknown_var* objects) override;
    HRESULT GetObjectName(QarBaseUnknown* object, wchar_t*& name) override;
    HRESULT GetNamedObject(const wchar_t* name, const IID& interfaceId, void** object) override;

  private:
    QarosProduct_var Product() const;
};
QAR_EXTENSION(QarTechLinkJuxRelProdExt, "RelationExpPg", "RelationExpCtr", "RelationExpFct", "DesignTable",
              "OptimizationConstraint", "RelationExpEqu", "ConstraintSatisfaction", "OptFreeParameter", "OptGoal",
              "juxAction", "OptOptimization", "OptPOE", QarAssemblyProduct);

constexpr const char* productName = "Product";
} // namespace

// Searched anew each time: a part may be used in another product by now.
QarosProduct_var QarTechLinkJuxRelProdExt::Product() const
{
    const QarISpecObject_var own = GetImpl(0);
    // The object itself is tried before its fathers, so one that is a product finds itself.
    for (QarISpecObject_var feature = own; feature; feature = feature->GetFather())
        if (const QarosProduct_var product = feature) return product;
    // With no product above, the root in the current context serves, or null if that is no
    // product.
    return QarJuxServices::GetLiteralsRootInUIContext(own, NULL_var);
}

HRESULT QarTechLinkJuxRelProdExt::ListLinkableObjects(QarListValQarBaseUnknown_var* objects)
{
    const QarosProduct_var product = Product();
    if (!product) return E_FAIL;
    // A null list is no error: the status still tells whether there is a product.
    if (objects) objects->Append(product->GetImpl());
    return S_OK;
}

HRESULT QarTechLinkJuxRelProdExt::GetObjectName(QarBaseUnknown* object, wchar_t*& name)
{
    // Cleared first, so that a failure leaves the caller no old pointer.
    name = nullptr;
    if (!object) return E_POINTER;
    if (Product() != object) return E_FAIL;
    name = Give(productName);
    return S_OK;
}

HRESULT QarTechLinkJuxRelProdExt::GetNamedObject(const wchar_t* name, const IID& interfaceId, void** object)
{
    *object = nullptr;
    // A wrong name fails without a search, with the caller's pointer already null.
    const QarosProduct_var product = QarUnicodeString(name) == productName ? Product() : QarosProduct_var();
    return product ? product->QueryInterface(interfaceId, object) : E_FAIL;
}
