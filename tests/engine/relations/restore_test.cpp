/*
 * Checks which objects are restored when a document is loaded, in which order, and what becomes of
 * errors on the way. TestRestored adds its name to a shared string and then, depending on that
 * name, raises an error or deletes other objects. The test fills a document, saves and closes it,
 * opens it again and compares the string and the delayed messages.
 */
#include "QarDocumentServices.h"
#include "QarDuvError.h"
#include "QarIContainer.h"
#include "QarIParmRestore.h"
#include "QarISpecObject.h"
#include "QarStartUps.h"
#include "QarZebServices.h"
#include "QarZebValueServices.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

// Empty interfaces stand in for those of the same names: only their presence is asked.
namespace Restoring
{
QAR_INTERFACE(QarIDesignTable);
class QarIDesignTable : public virtual QarBaseUnknown
{
};
QAR_INTERFACE(QarIJuxReaction);
class QarIJuxReaction : public virtual QarBaseUnknown
{
};

std::string restored;

std::string NameOf(const QarISpecObject_var& feature) { return feature->GetName().CastToCharPtr(); }

// A knowledge object whose name tells what it is and does.
class TestRestored : public virtual QarIParmRestore, public virtual QarIDesignTable, public virtual QarIJuxReaction
{
    QAR_CLASS(TestRestored, QarBaseUnknown, QarIParmRestore, QarIDesignTable, QarIJuxReaction)
  public:
    void Restore() override
    {
        const std::string name = NameOf(this);
        restored += name + " ";
        if (name == "Reports") QarDuvError("reported", this, QarJUXErrorSeverity::Error, "", "").Throw();
        if (name.ends_with("Raises")) QarError::Throw((new QarError)->Setup("raised", 0));
        if (name == "Fails") throw std::runtime_error("in another library");
        if (name == "Deletes") DeleteOld(QarISpecObject_var(this)->GetFeatContainer());
    }

  private:
    static void DeleteOld(const QarIContainer_var& container)
    {
        QarListValQarBaseUnknown_var members;
        // Collects the members first, so that deleting one doesn't disturb the walk through them.
        container->ListMembers("QarIParmRestore", members);
        for (const QarBaseUnknown_var& member : members)
            if (NameOf(member).starts_with("Old")) QarZebServices::DeleteObject(member);
    }
};
QAR_EXTENSION(TestRestored, "TestRestored");
// The class lists both interfaces, and these conditions limit them by name: NextTable is a design
// table, OldReaction a reaction, Law neither.
QAR_CONDITION(TestRestored, QarIDesignTable,
              [](const QarBaseUnknown_var& object) -> int { return NameOf(object).ends_with("Table"); });
QAR_CONDITION(TestRestored, QarIJuxReaction,
              [](const QarBaseUnknown_var& object) -> int { return NameOf(object).ends_with("Reaction"); });
} // namespace Restoring

using namespace Restoring;

TEST(Restore, ReachesEachObjectOfALoadedDocument)
{
    const QarVar<QarSpecObject> startUp = QarStartUps::Declare("TestRestored", "JuxMacrosSet");
    const TestFolder test;
    const QarUnicodeString path = test.Path("restored.qar");
    QarDocument* document = QarDocumentServices::New("QarPart");
    for (const char* name : {"Table", "OldTable", "OldReaction", "Reaction", "Reports", "Raises", "Fails", "Deletes",
                             "Old", "Law", "NextReaction", "NextTable"})
        startUp->Instanciate(name, document->Containers().front());
    const QarIContainer_var proxies = &document->AddContainer("QarJuxProxyCont");
    for (const char* name : {"ProxyRaises", "Proxy"}) startUp->Instanciate(name, proxies);
    ASSERT_EQ(QarDocumentServices::SaveAs(document, path), S_OK);
    QarDocumentServices::Remove(document);
    // Making, saving and removing restored nothing, so what follows comes from the opening alone.
    EXPECT_EQ(restored, "");

    document = QarDocumentServices::Open(path);
    // The container of the proxies comes first. In the other one the tables wait until the rest is
    // through, and the reactions then get a second turn. Deletes removes Old and OldTable before
    // their turn and OldReaction before its second one.
    EXPECT_EQ(restored, "ProxyRaises Proxy "
                        "OldReaction Reaction Reports Raises Fails Deletes Law NextReaction Table NextTable "
                        "Reaction NextReaction ");
    std::string messages;
    for (const QarDelayedMessage& message : QarZebValueServices::DelayedMessages())
        messages += std::string(message.objectName.CastToCharPtr()) + ": " + message.text.CastToCharPtr() + "\n";
    // None of the errors keeps the later objects from being restored. Those of the engine's own
    // types keep their text, while the std::runtime_error is reported with a general one.
    EXPECT_EQ(messages,
              "ProxyRaises: raised\nReports: reported\nRaises: raised\nFails: An unexpected error occurred.\n");
    QarDocumentServices::Remove(document);
}
