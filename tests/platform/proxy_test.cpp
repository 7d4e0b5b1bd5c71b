/*
 * Checks how a proxy in a product behaves for a length that belongs to a part: reads and writes
 * pass through while the part is loaded, the last state stays visible when it is gone, and the
 * link returns when the parameter does. The fixture saves the part with 20mm before each test, so
 * later changes are lost on closing unless a test saves them, and reopening brings 20mm back.
 * Callbacks collect event names in one shared string, which the fixture clears.
 */
#include "QarApplicativeContainers.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarIProxyParmEvents.h"
#include "QarISpecAttribute.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarSpecProxyManager.h"
#include "QarZebParmFunctions.h"
#include "QarZebProxy.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

namespace
{
std::string heard;
void Hear(const char* event, void*, QarNotification*, void*, int) { heard += std::string(event) + " "; }
void Close(const char*, void*, QarNotification*, void* document, int)
{
    QarDocumentServices::Remove(static_cast<QarDocument*>(document));
}

// A product that uses a length of a part.
class Proxy : public testing::Test, protected TestFolder
{
  protected:
    // The proxy already exists here, since member initialisers run before this body. It was made
    // for a parameter named Width with 0.01, shown as 10mm, and has to follow both changes.
    Proxy()
    {
        width->Valuate(QarUnicodeString("20mm"));
        width->Rename("Given width");
        SaveAs(part, "part.qar");
    }
    ~Proxy() override
    {
        if (part) QarDocumentServices::Remove(part);
        QarDocumentServices::Remove(product);
        heard.clear();
    }

    void SaveAs(QarDocument* document, const char* name) const
    {
        ASSERT_EQ(QarDocumentServices::SaveAs(document, Path(name)), S_OK);
    }
    // The member is null before the document goes, so neither the destructor nor a callback during
    // removal meets the old pointer.
    void ClosePart() { QarDocumentServices::Remove(std::exchange(part, nullptr)); }
    QarIZebParm_var OpenPart()
    {
        part = QarDocumentServices::Open(Path("part.qar"));
        return part->Names().Find("Given width").front();
    }
    static std::string Shown(const QarIZebParm_var& parameter)
    {
        return (parameter->Name() + " " + parameter->Type()->Name() + " " + parameter->Content()).CastToCharPtr();
    }

    // The order of declaration matters: width needs part, container needs product, and proxy needs
    // both width and container.
    QarDocument *part = QarDocumentServices::New("QarPart"), *product = QarDocumentServices::New("QarProduct");
    QarIZebParm_var width = QarIZebParmFactory_var(part->Containers().front())->CreateLength("Width", 0.01);
    const QarIContainer_var container = [this] {
        void* made = nullptr;
        QarCreateApplicativeContainer(&made, product, "QarJuxProxyCont", IID_QarIContainer, "QarFeatCont",
                                      "QarJuxProxyCont");
        return QarTake(static_cast<QarIContainer*>(made));
    }();
    QarIProxyObject_var proxy = [this] {
        QarIProxyObject* made = nullptr;
        EXPECT_EQ(QarSpecProxyManager::CreateProxyAndRegister(container, width, &made), S_OK);
        return QarTake(made);
    }();
};
} // namespace

TEST_F(Proxy, IsTheParameterWhileThatIsLoaded)
{
    const QarIZebParm_var shown = proxy;
    EXPECT_EQ(Shown(shown), "Given width Length 20mm");
    EXPECT_EQ(proxy->GetStatus(), 0);
    ::AddCallback(width, shown, "OnChangeValue", &Hear);
    shown->Valuate(QarUnicodeString("30mm"));
    shown->SetConst(QarZeb::True);
    EXPECT_EQ(Shown(width), "Given width Length 30mm");
    EXPECT_TRUE(width->IsConst());
    width->Valuate(0.04);
    EXPECT_EQ(Shown(shown), "Given width Length 40mm");
    // Three calls changed the parameter, but only the two new values are heard, 30mm through the
    // proxy and 40mm directly. Becoming constant is no change of value.
    EXPECT_EQ(heard, "OnChangeValue OnChangeValue ");
    shown->Unset();
    EXPECT_FALSE(width->IsSet());

    QarIProxyObject* again = nullptr;
    EXPECT_EQ(QarSpecProxyManager::CreateProxyAndRegister(container, width, &again), S_OK);
    EXPECT_TRUE(QarTake(again) == proxy);
    // This parameter is refused, and the failing call also clears the pointer, which still held
    // the proxy from before.
    const QarIZebParm_var loose = QarIZebParmFactory_var(container)->CreateObjectReference(NULL_var);
    EXPECT_TRUE(FAILED(QarSpecProxyManager::CreateProxyAndRegister(container, loose, &again)));
    EXPECT_FALSE(again);
}

TEST_F(Proxy, KeepsWhatItShowedUntilTheParameterIsThereAgain)
{
    const QarIZebParm_var shown = proxy;
    const QarISpecObject_var feature = proxy, reader = product->Root();
    const QarISpecAttrKey_var inputs = reader->AddAttribute("inputs", TCList, TCReference, 1)->GetKey();
    QarISpecAttrAccess_var(reader)->SetSpecObject(inputs, feature);
    const QarIProxyParmEvents_var events = proxy;
    for (const char* event : {events->GetLoadNotification(), events->GetUnloadNotification()})
        ::AddCallback(feature, feature, event, &Hear);

    ClosePart();
    EXPECT_EQ(proxy->GetStatus(), 1);
    // Without its parameter the proxy ignores changes, so the name and 20mm stay, and the unload
    // is the one event heard.
    shown->Valuate(0.05);
    shown->Unset();
    shown->Rename("Other");
    EXPECT_FALSE(shown->PlaceForNumber());
    EXPECT_EQ(Shown(shown), "Given width Length 20mm");
    EXPECT_TRUE(heard == events->GetUnloadNotification() + std::string(" ")) << heard;

    product->Update();
    EXPECT_TRUE(reader->IsUpToDate());
    width = OpenPart();
    EXPECT_EQ(proxy->GetStatus(), 0);
    width->Valuate(0.06);
    EXPECT_EQ(Shown(shown), "Given width Length 60mm");
    EXPECT_FALSE(reader->IsUpToDate()) << "a proxy stands for its target";

    // The reader is brought up to date with 60mm. Reopening the part returns the saved 20mm, which
    // has to count as a change.
    product->Update();
    ClosePart();
    OpenPart();
    EXPECT_FALSE(reader->IsUpToDate()) << "the new value was not saved";
}

TEST_F(Proxy, FindsItsParameterInADocumentThatIsSavedWhereItWas)
{
    const std::string load = QarIProxyParmEvents_var(proxy)->GetLoadNotification();
    ::AddCallback(container, proxy, load.c_str(), &Hear);
    // From here the proxy looks for moved.qar. The copy has the same content but another path, so
    // opening it leaves the status at 1 until it is saved as moved.qar.
    SaveAs(part, "moved.qar");
    std::filesystem::copy(folder / "moved.qar", folder / "copy.qar");
    ClosePart();
    part = QarDocumentServices::Open(Path("copy.qar"));
    EXPECT_EQ(proxy->GetStatus(), 1);
    SaveAs(part, "moved.qar");
    EXPECT_EQ(proxy->GetStatus(), 0);
    EXPECT_EQ(heard, load + " ");
}

TEST_F(Proxy, IsSavedWhileItIsReferredTo)
{
    // References are counted per name. One of each is left when the product is saved, and the
    // counts survive reopening: one removal each brings them to 0, a further one stays at 0, and
    // the next save drops the proxy.
    EXPECT_EQ(proxy->AddReference("Knowledge Relation"), 1);
    EXPECT_EQ(proxy->AddReference("Knowledge Relation"), 2);
    EXPECT_EQ(proxy->AddReference("Other"), 1);
    EXPECT_EQ(proxy->RemoveReference("Knowledge Relation"), 1);
    width->Valuate(0.07);
    SaveAs(product, "product.qar");
    ClosePart();
    const auto reopen = [&] {
        QarDocumentServices::Remove(product);
        product = QarDocumentServices::Open(Path("product.qar"));
        QarListValQarBaseUnknown_var proxies;
        product->FindContainer("QarJuxProxyCont")->ListMembers("QarIProxyObject", proxies);
        return proxies;
    };
    QarListValQarBaseUnknown_var proxies = reopen();
    ASSERT_EQ(proxies.Size(), 1);
    proxy = proxies[1];
    EXPECT_EQ(Shown(proxy), "Given width Length 70mm") << "as it was shown when the product was saved";
    OpenPart();
    EXPECT_EQ(Shown(proxy), "Given width Length 20mm") << "as the part was saved";
    EXPECT_EQ(proxy->RemoveReference("Knowledge Relation"), 0);
    EXPECT_EQ(proxy->RemoveReference("Knowledge Relation"), 0);
    EXPECT_EQ(proxy->RemoveReference("Other"), 0);
    QarDocumentServices::Save(product);
    EXPECT_EQ(reopen().Size(), 0);
}

TEST_F(Proxy, OutlivesTheParameter)
{
    part->EnableUndo(1);
    const QarISpecObject_var feature = width;
    feature->Remove(feature);
    EXPECT_EQ(proxy->GetStatus(), 1);
    EXPECT_EQ(Shown(proxy), "Given width Length 20mm");
    // Undo restores the link by itself, without the part being opened again.
    part->Undo();
    EXPECT_EQ(proxy->GetStatus(), 0);
    QarIZebParm_var(proxy)->Valuate(0.08);
    EXPECT_EQ(Shown(feature), "Given width Length 80mm");
}

// A damaged document may have such a loop.
TEST_F(Proxy, DoesntStandForItself)
{
    QarISpecAttrAccess_var(proxy)->SetObject(QarZebProxy::TargetKey(), proxy);
    EXPECT_EQ(proxy->GetStatus(), 1);
    // The value is the 10mm from creation, not the later 20mm, while the name is the later one.
    // The loop counts as a missing parameter.
    EXPECT_EQ(Shown(proxy), "Given width Length 10mm");
}

TEST_F(Proxy, ComesBackWithTheLastNameOfItsParameter)
{
    for (QarDocument* document : {part, product}) document->EnableUndo(1);
    EXPECT_EQ(product->Names().Find("Width").size(), 1);
    // Each document has its own undo. Undoing in the product brings back the proxy alone: the
    // parameter stays deleted, yet the proxy has to show the name given while it was gone itself.
    QarDelete(proxy);
    product->CloseUndoStep();
    width->Rename("Last width");
    QarDelete(width);
    product->Undo();
    EXPECT_EQ(product->Names().Find("Width").size(), 0);
    EXPECT_EQ(product->Names().Find("Last width").size(), 1);
}

TEST_F(Proxy, ShowsTheSameToHandlesThatOutliveBothDocuments)
{
    const QarIZebParm_var shown = proxy;
    width = NULL_var;
    // A new product takes the place of the old one, so that the destructor has a document to
    // remove.
    QarDocumentServices::Remove(std::exchange(product, QarDocumentServices::New("QarProduct")));
    ClosePart();
    EXPECT_EQ(Shown(shown), "Given width Length 20mm");
    EXPECT_EQ(proxy->AddReference("Knowledge Relation"), 0);
    QarListValQarBaseUnknown_var pointing;
    EXPECT_EQ(proxy->ListPointingObjects(pointing), E_FAIL);
}

TEST_F(Proxy, MayCloseOthersWhenItsParameterGoes)
{
    // The callback removes this document while the part is closing, so the test must not remove it
    // itself. Its proxy stands for the same parameter and vanishes while the unload is still being
    // handled.
    QarDocument* other = QarDocumentServices::New("QarProduct");
    QarIProxyObject* made = nullptr;
    const QarIContainer_var place = &other->AddContainer("QarJuxProxyCont");
    ASSERT_EQ(QarSpecProxyManager::CreateProxyAndRegister(place, width, &made), S_OK);
    const QarIZebParm_var second = QarTake(made);
    ::AddCallback(container, proxy, QarIProxyParmEvents_var(proxy)->GetUnloadNotification(), &Close, other);
    ClosePart();
    EXPECT_TRUE(second->IsNull());
    EXPECT_EQ(Shown(proxy), "Given width Length 20mm");
}
