#include "QarApplicativeContainers.h"
#include "QarDocEnvManager.h"
#include "QarDocIdServices.h"
#include "QarDocLocatorManager.h"
#include "QarDocumentServices.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarLinkableNames.h"
#include "QarOsmSUHandler.h"
#include "QarSession.h"
#include "QarSpecObjServices.h"
#include "TestFolder.h"

#include <fstream>
#include <gtest/gtest.h>

namespace
{
QarISpecObject_var Root(QarDocument* document) { return document->Root(); }

class NamedFiles : public testing::Test, protected TestFolder
{
};
} // namespace

TEST_F(NamedFiles, AreFoundAtTheirPathOrBesideTheDocument)
{
    std::ofstream(folder / "table.2.TXT") << "a";
    std::ofstream(folder / "here.txt") << "a";
    QarDocument* document = QarDocumentServices::New("QarPart");
    ASSERT_EQ(QarDocumentServices::SaveAs(document, Path("a.qar")), S_OK);
    EXPECT_EQ(GetFileExtensionName(Path("table.2.TXT")), "TXT");
    EXPECT_EQ(GetFileExtensionName("a.folder\\file"), "");

    const struct {
        QarUnicodeString stored, found;
        bool exists;
    } cases[] = {
        {Path("here.txt"), Path("here.txt"), true},
        {"C:\\elsewhere\\here.txt", Path("here.txt"), true},
        {"/elsewhere/missing.txt", "/elsewhere/missing.txt", false},
    };
    for (const auto& [stored, found, exists] : cases) {
        const _SEQUENCE_octet name = GetDocumentLinkableName(stored, "QarUnloadable");
        EXPECT_EQ(GetFileFromName_B(name), stored);
        QarUnicodeString unused, path;
        EXPECT_EQ(QarFindDocId(name, unused, path, document), S_OK);
        EXPECT_EQ(path, found);

        const QarIDocId_var id = QarTake(QarCreateDocIdFromNameB(name));
        QarDocDescriptor descriptor;
        const HRESULT status =
            QarDocLocatorManager::GetDocLocatorManager()->Retrieve(id, document->GetDocId(), nullptr, descriptor);
        EXPECT_EQ(SUCCEEDED(status), exists);
        if (!exists) continue;
        EXPECT_EQ(descriptor.id->GetPath(), found);
        EXPECT_EQ(descriptor.type, "txt");
        EXPECT_EQ(QarDocIdServices::Compare(descriptor.id, id) != 0, stored == found);
    }
    EXPECT_FALSE(QarCreateDocIdFromNameB({}));
    EXPECT_EQ(document->GetDocEnvironment()->GetImpl()->IsA(), std::string("File"));
    EXPECT_FALSE(QarDocEnvManager::GetEnvironment("MORLAN5"));
    QarDocumentServices::Remove(document);
}

TEST_F(NamedFiles, ContainersOfAnApplicationAreStored)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    void* container = nullptr;
    EXPECT_EQ(QarGetApplicativeContainer(document, "QarJuxProxyCont", IID_QarIContainer, &container), E_FAIL);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(QarCreateApplicativeContainer(&container, document, "QarJuxProxyCont", IID_QarIContainer,
                                                "QarFeatCont", "QarJuxProxyCont"),
                  S_OK);
        const QarIContainer_var made = QarTake(static_cast<QarIContainer*>(container));
        EXPECT_TRUE(made->GetImpl(0)->IsAKindOf("QarFeatCont"));
    }
    EXPECT_EQ(document->Containers().size(), 2u);
    ASSERT_EQ(QarDocumentServices::SaveAs(document, Path("a.qar")), S_OK);
    QarDocumentServices::Remove(document);
    document = QarDocumentServices::Open(Path("a.qar"));
    EXPECT_EQ(QarGetApplicativeContainer(document, "QarJuxProxyCont", IID_QarIContainer, &container), S_OK);
    QarTake(static_cast<QarIContainer*>(container));
    QarDocumentServices::Remove(document);
}

TEST(DocumentLinks, TellWhichDocumentsAreNeeded)
{
    QarDocument *a = QarDocumentServices::New("QarPart"), *b = QarDocumentServices::New("QarProduct");
    EXPECT_FALSE(a->IsPointingAt());
    QarSpecAddINUpdateExternal(Root(a), Root(b), 0);
    QarSpecAddINUpdateExternal(Root(b), Root(a), 0);
    EXPECT_EQ(*std::unique_ptr<QarListPtrQarDocument>(a->IsPointingAt()), QarListPtrQarDocument{b});

    Root(a)->SetUpToDate(1);
    Root(b)->SetUpToDate(1);
    Root(b)->SetUpToDate(0);
    EXPECT_FALSE(Root(a)->IsUpToDate());
    for (int i = 0; i < 2; ++i) QarSpecRemoveINExternal(Root(a), Root(b));
    EXPECT_FALSE(a->IsPointingAt());
    QarDocumentServices::Remove(a);
    QarDocumentServices::Remove(b);
}

TEST(DocumentLinks, ComeAndGoWithTheFeatureAtEitherEnd)
{
    QarDocument *a = QarDocumentServices::New("QarPart"), *b = QarDocumentServices::New("QarPart");
    const auto isLinked = [&] { return std::unique_ptr<QarListPtrQarDocument>(a->IsPointingAt()) != nullptr; };
    const auto make = [](QarDocument* document) {
        return Root(document)->Instanciate("", QarIContainer_var(document->Containers().front()));
    };
    const QarISpecObject_var from = make(a), to = make(b);
    QarISpecAttrAccess_var(from)->SetSpecObject(from->AddAttribute("other", TCReference)->GetKey(), to);
    EXPECT_TRUE(isLinked());

    for (const QarISpecObject_var& end : {from, to}) {
        QarDocument* document = end == from ? a : b;
        document->EnableUndo(1);
        end->Remove(end);
        EXPECT_FALSE(isLinked());
        document->Undo();
        EXPECT_TRUE(isLinked());
    }
    QarDocumentServices::Remove(b);
    EXPECT_FALSE(isLinked());
    QarDocumentServices::Remove(a);
}

TEST(StartUpHandler, NeedsTheRightCatalog)
{
    const QarOsmSUHandler method("juxMethod", "", "Knowledge.feat"), misplaced("juxMethod", "", "Literals.feat");
    QarISpecObject_var feature;
    EXPECT_EQ(method.Instanciate(feature, NULL_var, "m"), S_OK);
    EXPECT_EQ(feature->GetType(), "juxMethod");
    EXPECT_EQ(QarSpecObjServices::GetSuperType(feature)->GetType(), "Program");
    EXPECT_FALSE(QarSpecObjServices::GetSuperType(QarOsmSUHandler("Literal", "", "Literals.feat").RetrieveSU()));
    EXPECT_FALSE(misplaced.RetrieveSU());
    EXPECT_EQ(misplaced.Instanciate(feature, NULL_var, "m"), E_FAIL);
    EXPECT_FALSE(feature);
}
