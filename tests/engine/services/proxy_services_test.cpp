/*
 * Follows a parameter of a part as a product's root feature reads it through a proxy. Store() puts
 * the proxy into the feature's "inputs" list and Input() fetches it again, so the tests can save,
 * close and reopen the documents in between. The proxy carries the last value it got, and a
 * reference under the name of a relation decides whether it is saved. Other tests cover which
 * containers may use which, the single proxy for each parameter, and the reference that a list
 * protection holds.
 */
#include "QarDocumentServices.h"
#include "QarISpecAttribute.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarSettingRepository.h"
#include "QarZebProxiesServices.h"
#include "QarZebUsrFactory.h"
#include "QarosParameter.h"
#include "TestFolder.h"
#include "any.h"

#include <algorithm>
#include <gtest/gtest.h>

using Services = QarJuxServices;
using Proxies = QarZebProxiesServices;

namespace
{
const QarUnicodeString relation = "Knowledge Relation";

QarIZebParm_var MakeLength(const QarIContainer_var& container, const char* name)
{
    return QarIZebParmFactory_var(container)->CreateLength(name, 0.02);
}

// RemoveReference returns the number that is left, so adding one and taking it back reads the
// count without changing it.
int CountReferences(const QarIProxyObject_var& proxy)
{
    proxy->AddReference(relation);
    return proxy->RemoveReference(relation);
}

// A product whose root feature reads parameters of a part.
class ProxyServices : public testing::Test, protected TestFolder
{
  protected:
    // Either pointer may be null here, as a test can close a document and not open it again.
    ~ProxyServices() override
    {
        for (QarDocument* document : {part, product})
            if (document) QarDocumentServices::Remove(document);
    }

    // The member is null before the document goes, so the destructor won't remove it a second
    // time.
    static void Close(QarDocument*& document) { QarDocumentServices::Remove(std::exchange(document, nullptr)); }
    // Asked of the product each time, because the root feature is another object once the product
    // has been reopened.
    QarISpecObject_var Reader() const { return product->Root(); }
    // Adds the attribute as well as the value, so a test calls it once for its product.
    void Store(const QarBaseUnknown_var& input) const
    {
        const QarISpecAttrKey_var inputs = Reader()->AddAttribute("inputs", TCList, TCReference)->GetKey();
        QarISpecAttrAccess_var(Reader())->SetObject(inputs, input);
    }
    // Gives the proxy itself, not the parameter behind it: AddRefProxy accepts the result but
    // refuses the width. The return code is dropped because a failure leaves the result null.
    QarIZebParm_var Input() const
    {
        QarBaseUnknown_var found;
        Services::GetFinalParameter(found, Reader(), QarISpecAttrAccess_var(Reader())->GetKey("inputs"), 1);
        return found;
    }

    // The part must be declared before the width, whose initializer already uses it.
    QarDocument *part = QarDocumentServices::New("QarPart"), *product = QarDocumentServices::New("QarProduct");
    QarIZebParm_var width = MakeLength(part->Containers().front(), "Width");
};
} // namespace

TEST_F(ProxyServices, KeepAParameterOfAPartInReach)
{
    Store(Services::CreateProxyFromParameter(Reader(), width));
    // Without this reference the proxy wouldn't be in the saved product, as the last steps of this
    // test show.
    EXPECT_EQ(Proxies::AddRefProxy(Input(), relation, "In"), S_OK);
    // Values are in metres and shown in millimetres, so 0.03 reads as 30mm.
    width->Valuate(0.03);
    EXPECT_EQ(Input()->Show(), "30mm");
    ASSERT_EQ(QarDocumentServices::SaveAs(part, Path("part.qar")), S_OK);
    ASSERT_EQ(QarDocumentServices::SaveAs(product, Path("product.qar")), S_OK);
    Close(part);
    EXPECT_EQ(Input()->Show(), "30mm");
    Close(product);

    // The part is still closed, so the 30mm can come only from what the product saved.
    product = QarDocumentServices::Open(Path("product.qar"));
    ASSERT_TRUE(Input());
    EXPECT_EQ(Input()->Show(), "30mm");
    part = QarDocumentServices::Open(Path("part.qar"));
    // The old width went with the closed part and has to be found again by its name.
    width = part->Names().Find("Width").front();
    width->Valuate(0.04);
    EXPECT_EQ(Input()->Show(), "40mm");

    // This gives back the only reference. The product must be saved before it is closed, or the
    // file would still hold the proxy.
    EXPECT_EQ(Proxies::ReleaseProxy(Input(), relation, "Out"), S_OK);
    QarDocumentServices::Save(product);
    Close(product);
    product = QarDocumentServices::Open(Path("product.qar"));
    EXPECT_FALSE(Input());
    QarIProxyObject* left = nullptr;
    EXPECT_EQ(Services::IsJuxProxyAlreadyHere(Reader(), width, &left), E_FAIL);
}

// A part has relations of the product around it in a container of their own.
TEST_F(ProxyServices, StandForParametersOfTheSamePart)
{
    part->AddContainer("QarProdCont");
    // The formula sits in the product container of the part and the width in the part's own, which
    // is enough to need a proxy within one document.
    const QarISpecObject_var formula = MakeLength(part->FindContainer("QarProdCont"), "Formula");
    EXPECT_EQ(Proxies::AddRefProxy(Services::CreateProxyFromParameter(formula, width), relation, "In"), S_OK);
    ASSERT_EQ(QarDocumentServices::SaveAs(part, Path("part.qar")), S_OK);
    Close(part);

    part = QarDocumentServices::Open(Path("part.qar"));
    QarListValQarBaseUnknown_var proxies;
    part->FindContainer("QarJuxProxyCont")->ListMembers("QarIProxyObject", proxies);
    ASSERT_EQ(proxies.Size(), 1);
    // The proxy was saved with 20mm, so 50mm proves that it found its parameter again after the
    // part was reopened.
    QarIZebParm_var(part->Names().Find("Width").front())->Valuate(0.05);
    EXPECT_EQ(QarIZebParm_var(proxies[1])->Show(), "50mm");
}

TEST_F(ProxyServices, MakeOneProxyForEachParameter)
{
    QarIProxyObject* found = nullptr;
    EXPECT_EQ(Services::IsJuxProxyAlreadyHere(Reader(), width, &found), E_FAIL);
    const QarIZebParm_var proxy = Services::CreateProxyFromParameter(Reader(), width);
    ASSERT_TRUE(proxy);
    EXPECT_TRUE(Services::IsaProxy(proxy) && !Services::IsaProxy(width));
    // Asking with the proxy must give that same proxy, not a proxy of a proxy.
    for (const QarIZebParm_var& parameter : {width, proxy}) {
        EXPECT_EQ(Services::CreateProxyFromParameter(Reader(), parameter), proxy);
        EXPECT_EQ(Services::IsJuxProxyAlreadyHere(Reader(), parameter, &found), S_OK);
        // The pointer must be null on entry. It still holds the proxy from the call before, so
        // this call fails, and the exchange below empties it for the next round.
        EXPECT_EQ(Services::IsJuxProxyAlreadyHere(Reader(), parameter, &found), E_FAIL) << "there is one already";
        EXPECT_EQ(QarTake(std::exchange(found, nullptr)), proxy);
    }
    // Several calls have asked for a proxy by now, yet they share one container.
    EXPECT_EQ(std::ranges::count(product->Containers(), std::string_view("QarJuxProxyCont"),
                                 [](const auto& container) { return container->IsA(); }),
              1);
    // This parameter comes from the user factory and not from a container of a document, so it
    // gets no proxy.
    EXPECT_FALSE(Services::CreateProxyFromParameter(Reader(), QarZebUsrFactory::Current()->CreateReal("", 1)));
}

TEST_F(ProxyServices, AreForParametersOfOtherDocuments)
{
    QarDocument *otherPart = QarDocumentServices::New("QarPart"),
                *otherProduct = QarDocumentServices::New("QarProduct"),
                *drawing = QarDocumentServices::New("QarDrawing");
    for (QarDocument* document : {part, otherPart}) document->AddContainer("QarProdCont");
    // A product may use both containers of a part and that of another product, but not its own or
    // a drawing's. A part may use only "QarPrtCont" parameters, its own or another part's, and
    // only from its "QarProdCont". A drawing uses nothing.
    const struct {
        QarDocument* user;
        const char* userContainer;
        QarDocument* used;
        const char* usedContainer;
        int isProxyiable;
    } cases[] = {
        {product, "QarProdCont", part, "QarPrtCont", 1},          {product, "QarProdCont", part, "QarProdCont", 1},
        {product, "QarProdCont", otherProduct, "QarProdCont", 1}, {product, "QarProdCont", product, "QarProdCont", 0},
        {product, "QarProdCont", drawing, "QarFeatCont", 0},      {part, "QarProdCont", part, "QarPrtCont", 1},
        {part, "QarProdCont", otherPart, "QarPrtCont", 1},        {part, "QarProdCont", otherPart, "QarProdCont", 0},
        {part, "QarPrtCont", otherPart, "QarPrtCont", 0},         {part, "QarProdCont", product, "QarProdCont", 0},
        {drawing, "QarFeatCont", part, "QarPrtCont", 0},
    };
    for (const auto& [user, userContainer, used, usedContainer, isProxyiable] : cases)
        EXPECT_EQ(Services::IsProxyiable(MakeLength(user->FindContainer(userContainer), ""),
                                         MakeLength(used->FindContainer(usedContainer), "")),
                  isProxyiable)
            << user->IsA() << " " << userContainer << " " << used->IsA() << " " << usedContainer;
    // Only the documents made in this test; the destructor takes care of the part and the product.
    for (QarDocument* document : {otherPart, otherProduct, drawing}) QarDocumentServices::Remove(document);
}

TEST_F(ProxyServices, LetScriptsChangeAParameterOfAnOpenPart)
{
    Store(Services::CreateProxyFromParameter(Reader(), width));
    // Kept while the part is closed, so the same object first accepts a value and then refuses
    // one.
    const QarosParameter_var seen = Input();
    EXPECT_EQ(seen->put_Value(*any(0.03)), S_OK);
    EXPECT_EQ(width->Show(), "30mm");
    ASSERT_EQ(QarDocumentServices::SaveAs(part, Path("part.qar")), S_OK);
    Close(part);
    // With the part closed there is nothing to pass the value on to. The proxy refuses it and
    // stays at 30mm instead of drifting away from its parameter.
    EXPECT_EQ(seen->put_Value(*any(0.04)), E_FAIL);
    EXPECT_EQ(Input()->Show(), "30mm");
}

TEST_F(ProxyServices, HoldTheProxiesOfAListAndTraceIt)
{
    // The trace prints the name of the document, so the product needs a known one.
    ASSERT_EQ(QarDocumentServices::SaveAs(product, Path("product.qar")), S_OK);
    const QarIProxyObject_var proxy = Services::CreateProxyFromParameter(Reader(), width);
    Store(proxy);
    Reader()->SetDisplayName("Plane");
    // Only the proxy counts. The plain parameter and the null entry are passed over, which is why
    // the count inside the protection is 1.
    const QarListValQarBaseUnknown_var list{width, proxy, NULL_var};
    const auto protect = [&] {
        testing::internal::CaptureStderr();
        {
            // Takes the references when it is made and gives them back at the end of this block,
            // so the count is 1 inside and 0 after it.
            const Proxies::ListProtection protection(list, relation, "Replace");
            EXPECT_EQ(CountReferences(proxy), 1);
        }
        EXPECT_EQ(CountReferences(proxy), 0);
        return testing::internal::GetCapturedStderr();
    };
    EXPECT_EQ(protect(), "");
    const auto trace = [](int on) {
        QarSettingRepository::GetRepository("Traces")->WriteSetting("ZebProxySvc", &on, 1);
    };
    trace(1);
    // The feature named Plane is listed because Store() made it point to the proxy. The numbers
    // after the equals signs are the references left after each step.
    EXPECT_EQ(protect(), ">> AddRef Protection Replace, doc = product.qar\n"
                         "Pointing 1 = Plane, doc = product.qar\n"
                         "<< AddRef Protection Replace = 1 (pas nul)\n"
                         ">> Release Deprotection Replace, doc = product.qar\n"
                         "Pointing 1 = Plane, doc = product.qar\n"
                         "<< Release Deprotection Replace = 0 (pas nul)\n");
    trace(0);
    EXPECT_EQ(Proxies::AddRefProxy(width, relation, "In"), E_FAIL);
    EXPECT_EQ(Proxies::ReleaseProxy(width, relation, "Out"), E_FAIL);
}
