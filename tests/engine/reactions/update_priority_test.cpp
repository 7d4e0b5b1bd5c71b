/*
 * Tests the order in which an update runs the clients of the priority manager, and what a client
 * may do meanwhile. The manager is an interface of the document's root part. Update sends the part
 * to the solver, the clients write their names to the string "ran", and that text is compared. The
 * hook whileRunning lets a test act from within a client.
 */
#include "KnownDocument.h"
#include "QarIJuxUpdatePriorityManager.h"
#include "QarIProviders.h"
#include "QarISpecUpdate.h"
#include "QarJuxUpdatePriorityClient.h"
#include "QarUpdateKnowledgeSolver.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <functional>

class QarIUpdateProvider : public virtual QarBaseUnknown
{
};

namespace
{
// Both are global because the clients are made by the name of their type and cannot be handed the
// fixture.
std::string ran;
std::function<void()> whileRunning;

// As another library makes them.
class TestUpdateClient : public QarJuxUpdatePriorityClient, public virtual QarIUpdateProvider
{
    QAR_CLASS(TestUpdateClient, QarJuxUpdatePriorityClient, QarIJuxUpdatePriorityClient, QarIUpdateProvider)
  public:
    HRESULT RunPriorityUpdate() override
    {
        ran += QarISpecObject_var(GetImpl(0))->GetName().CastToCharPtr() + std::string(" ");
        // Called after the name is noted, so a client shows up even if the hook deletes something.
        if (whileRunning) whileRunning();
        return S_OK;
    }
};
QAR_EXTENSION(TestUpdateClient, "TestUpdateClient");

class UpdatePriority : public testing::Test
{
  protected:
    // The hook holds references to locals of a test that has ended, so it must not last into the
    // next one.
    ~UpdatePriority() override
    {
        ran.clear();
        whileRunning = nullptr;
    }

    static QarIJuxUpdatePriorityClient_var MakeClient(const char* name)
    {
        return MakeStored("TestUpdateClient", nullptr, name);
    }
    std::string Update()
    {
        ran.clear();
        QarUpdateKnowledgeSolver::Send(part);
        return ran;
    }

    // The order matters: the part comes from the document and the manager from the part.
    KnownDocument document;
    const QarISpecObject_var part = document.Get().Root();
    const QarIJuxUpdatePriorityManager_var manager = part;
};
} // namespace

TEST_F(UpdatePriority, ClientsRunInItsOrder)
{
    const auto late = MakeClient("late"), first = MakeClient("first"), second = MakeClient("second"),
               early = MakeClient("early");
    for (const auto& client : {late, first, second, early}) EXPECT_EQ(manager->AddClient(client, 0, 0), S_OK);
    // Lower numbers run first, and a priority may change after the client was added. With -1
    // "early" leads and with 5 "late" ends, while "first" and "second" keep the order in which
    // they were added.
    EXPECT_EQ(late->SetPriority(7), S_OK);
    EXPECT_EQ(late->SetPriority(5), S_OK);
    EXPECT_EQ(early->SetPriority(-1), S_OK);
    EXPECT_EQ(Update(), "early first second late ");

    EXPECT_EQ(manager->AddClient(first, 0, 0), S_FALSE);
    EXPECT_EQ(manager->RemoveClient(first), S_OK);
    EXPECT_EQ(manager->RemoveClient(first), E_FAIL);
    EXPECT_EQ(manager->AddClient(NULL_var, 0, 0), E_FAIL);
    EXPECT_EQ(Update(), "early second late ");

    // Empties the manager completely, then adds a client again to show that the update still
    // reaches it and does so once.
    for (const auto& client : {early, second, late}) EXPECT_EQ(manager->RemoveClient(client), S_OK);
    EXPECT_EQ(Update(), "");
    EXPECT_EQ(manager->AddClient(first, 0, 0), S_OK);
    EXPECT_EQ(Update(), "first ") << "once";
}

TEST_F(UpdatePriority, AClientMayRemoveAndDeleteOthers)
{
    const auto one = MakeClient("one"), two = MakeClient("two"), three = MakeClient("three");
    for (const auto& client : {one, two, three}) manager->AddClient(client, 0, 0);
    // Called from "one", it removes all three and deletes "two". "three" still runs, so removal
    // does not affect an update under way, but deletion does.
    whileRunning = [&] {
        for (const auto& client : {one, two, three}) manager->RemoveClient(client);
        const QarISpecObject_var feature = two;
        // "three" calls the hook as well, when "two" no longer exists.
        if (feature) feature->Remove(feature);
    };
    EXPECT_EQ(Update(), "one three ");
    EXPECT_EQ(Update(), "");
}

TEST_F(UpdatePriority, TheUpdateOfThePartWaitsForInputs)
{
    const auto client = MakeClient("client");
    const QarISpecObject_var feature = client;
    // Both are set up to date first, so the part can lose that state only through the third call,
    // which outdates the client's feature.
    const auto isMarkedWithClient = [&] {
        feature->SetUpToDate(1);
        part->SetUpToDate(1);
        feature->SetUpToDate(0);
        return !part->IsUpToDate();
    };
    manager->AddClient(client, 1, 1);
    EXPECT_TRUE(isMarkedWithClient());
    manager->RemoveClient(client);
    EXPECT_FALSE(isMarkedWithClient());
}
