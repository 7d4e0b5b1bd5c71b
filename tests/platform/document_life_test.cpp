#include "QarApplicativeContainers.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarError.h"
#include "QarFiles.h"
#include "QarIParmRestore.h"
#include "QarSession.h"
#include "QarStartUps.h"
#include "TestFolder.h"

#include <functional>
#include <gtest/gtest.h>

namespace
{
std::vector<std::string> log;
std::function<void()> onClose;

std::string NameOf(const QarBaseUnknown_var& object) { return QarISpecObject_var(object)->GetName().CastToCharPtr(); }

class Members : public virtual QarInit
{
    QAR_CLASS(Members, QarBaseUnknown, QarInit)
  public:
    void Init(int) override
    {
        QarListValQarBaseUnknown_var members;
        QarIContainer_var(this)->ListMembers("QarISpecObject", members);
        log.push_back("init " + std::to_string(members.Size()));
    }
    QarBaseUnknown* GetRootContainer(const char*) override { return nullptr; }
};
QAR_EXTENSION(Members, "QarJuxProxyCont");

class Restored : public virtual QarIParmRestore, public virtual LifeCycleObject
{
    QAR_CLASS(Restored, QarBaseUnknown, QarIParmRestore, LifeCycleObject)
  public:
    void Restore() override { log.push_back("restore " + NameOf(this)); }
    HRESULT remove(int closing) override
    {
        if (closing) log.push_back("close " + NameOf(this));
        if (closing && onClose) onClose();
        return QarSpecObject::Of(this)->remove(closing);
    }
};
QAR_EXTENSION(Restored, "JuxMacrosSet");

void Note(const char* event, void*, QarNotification*, void*, int) { log.push_back(event); }
} // namespace

TEST(DocumentLife, OpeningAndClosingTellEachInOrder)
{
    const TestFolder test;
    const QarUnicodeString path = test.Path("life.qar");
    QarDocument* document = QarDocumentServices::New("QarPart");
    void* made = nullptr;
    QarCreateApplicativeContainer(&made, document, "QarJuxProxyCont", IID_QarIContainer, "QarFeatCont", "");
    const QarIContainer_var second = QarTake(static_cast<QarIContainer*>(made));
    const QarVar<QarSpecObject> startUp = QarStartUps::Find("JuxMacrosSet");
    startUp->Instanciate("b", second);
    startUp->Instanciate("a", document->Containers().front());
    ASSERT_EQ(QarDocumentServices::SaveAs(document, path), S_OK);
    QarDocumentServices::Remove(document);

    QarDocumentServices::SetRestoreHook([](const _SEQUENCE_QarBaseUnknown_ptr& features) {
        for (unsigned i = 0; i < features.length(); ++i) QarIParmRestore_var(features[i])->Restore();
    });
    QarSession* session = QarSession::GetPtrSession();
    const auto listener = QarMake<QarEventSubscriber>();
    for (const char* event : {session->GetContainerOpenNotification(), session->GetDocumentRemoveNotification()})
        listener->AddCallback(session, event, &Note);
    log.clear();
    document = QarDocumentServices::Open(path);
    QarDocumentServices::Remove(document);
    QarDocumentServices::SetRestoreHook(nullptr);
    EXPECT_EQ(log, (std::vector<std::string>{"init 1", "restore a", "QarContainerOpen", "QarContainerOpen", "close a",
                                             "close b", "QarDocumentRemove"}));
}

// A host may hold on to what failed to open, or to what it has closed.
TEST(DocumentLife, OneThatIsntOpenIsNeitherSavedNorClosed)
{
    const TestFolder test;
    QarDocument* other = QarDocumentServices::New("QarPart");
    QarDocument* closed = QarDocumentServices::New("QarPart");
    ASSERT_EQ(QarDocumentServices::SaveAs(closed, test.Path("closed.qar")), S_OK);
    QarDocumentServices::Remove(closed);

    const QarUnicodeString path = test.Path("new.qar");
    for (QarDocument* document : {QarDocumentServices::Open(test.Path("missing.qar")), closed}) {
        QarDocumentServices::Remove(document);
        for (const auto& save : std::initializer_list<std::function<HRESULT()>>{
                 [&] { return QarDocumentServices::Save(document); },
                 [&] { return QarDocumentServices::SaveAs(document, path); },
                 [&] { return QarDocumentServices::SaveCopy(document, path); },
             }) {
            QarError::QarCleanLastError();
            EXPECT_EQ(save(), E_FAIL);
            EXPECT_TRUE(QarTake(QarError::QarGetLastError(E_FAIL))) << "why?";
        }
    }
    EXPECT_NE(QarFileAccess(path, 0), 0);
    EXPECT_TRUE(QarSession::GetPtrSession()->FindOpen(other));
    QarDocumentServices::Remove(other);
}

// What is left of it then would replace the whole.
TEST(DocumentLife, OneThatClosesIsntSavedAnyMore)
{
    const TestFolder test;
    QarDocument* document = QarDocumentServices::New("QarPart");
    QarStartUps::Find("JuxMacrosSet")->Instanciate("a", document->Containers().front());
    ASSERT_EQ(QarDocumentServices::SaveAs(document, test.Path("a.qar")), S_OK);
    HRESULT status = S_OK;
    onClose = [&] { status = QarDocumentServices::Save(document); };
    QarDocumentServices::Remove(document);
    onClose = nullptr;
    EXPECT_EQ(status, E_FAIL);
}
