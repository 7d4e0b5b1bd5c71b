/*
 * Checks that calls reach the execution log only while it is active and not paused, and that their
 * arguments keep their types. One test inserts entries directly, one looks at a lone item, and one
 * sends a macro line through the script manager and reads it back from the same log. The log is
 * shared state, so the tests that switch it on switch it off again before they read its items.
 */
#include "QarIExecLogEnv.h"
#include "QarJournalItem.h"
#include "QarScriptManager.h"

#include <gtest/gtest.h>

TEST(Journal, KeepsCallsInOrderUnlessHeldBack)
{
    const auto record = [](const char* name) {
        // Without an active log the query gives null, so a false result means that nothing was
        // inserted.
        const QarICallTrac2_var item = QarTake(QarIExecLogEnv::QueryActiveLog2());
        if (!item) return false;
        item->SetMethod(name, 0);
        QarIExecLogEnv::InsertLogItem(item);
        return true;
    };
    EXPECT_FALSE(record("before"));
    QarIExecLogEnv::SetActive(1);
    EXPECT_TRUE(record("Modify"));
    {
        const QarJournalPause outer;
        {
            // Pauses nest: the end of the inner one must not wake the log while the outer one
            // still lives.
            const QarJournalPause inner;
        }
        EXPECT_FALSE(QarIExecLogEnv::IsLogActive());
        EXPECT_FALSE(record("held back"));
    }
    EXPECT_TRUE(record("Rename"));
    QarIExecLogEnv::SetActive(0);
    EXPECT_FALSE(record("after"));

    std::string names;
    for (const QarBaseUnknown_var& item : QarIExecLogEnv::GetItems())
        names += QarCast<QarJournalItem>(item->GetImpl(0))->method + " ";
    EXPECT_EQ(names, "Modify Rename ");
}

TEST(Journal, ArgumentsStayTyped)
{
    const auto item = QarMake<QarJournalItem>();
    const QarICallTrac2_var call = item;
    // The length 4 is given because a null character stands inside the text; reading up to the
    // null would leave only "a".
    BSTR text = SysAllocStringLen(u"a\0\"b", 4);
    call->SetArgument(1, text);
    // The caller's text is gone before the comparison, so the item must have its own copy.
    SysFreeString(text);
    call->SetArgument(2, call);
    call->SetArgument(3, BSTR());
    EXPECT_EQ(std::get<QarUnicodeString>(item->arguments[1]).Units(), std::u16string_view(u"a\0\"b", 4));
    EXPECT_TRUE(std::get<QarJournalObject>(item->arguments[2]).object == item);
    EXPECT_EQ(std::get<QarUnicodeString>(item->arguments[3]), "");
    // Argument 2 refers to the item itself, so the arguments are emptied before the handles let go
    // of it.
    item->arguments.clear();
}

TEST(Journal, HasTheLinesOfMacrosAmongItsCalls)
{
    EXPECT_FALSE(GetScriptManager());
    QarIExecLogEnv::SetActive(1);
    QarScriptManager* recorder = GetScriptManager();
    ASSERT_TRUE(recorder);
    QarIScriptMethodCall* created = nullptr;
    ASSERT_EQ(recorder->CreateCall(created), S_OK);
    const QarIScriptMethodCall_var line = QarTake(created);
    const auto law = QarMake<QarJournalItem>();
    line->SetMethodName("CreateLaw");
    line->AddText("Law.1");
    line->AddObject(law, 0, 0);
    // Text and law before it are arguments 1 and 2. This call makes the law a returned object
    // instead, under the next number, 3.
    line->AddObject(law, 1, 1);
    EXPECT_EQ(recorder->Append(line), S_OK);
    // A null line is refused and leaves no entry, which is why one item is expected below.
    EXPECT_EQ(recorder->Append(nullptr), E_FAIL);
    QarIExecLogEnv::SetActive(0);

    ASSERT_EQ(QarIExecLogEnv::GetItems().Size(), 1);
    auto& item = *QarCast<QarJournalItem>(QarIExecLogEnv::GetItems()[1]);
    EXPECT_EQ(item.method, "CreateLaw");
    EXPECT_EQ(std::get<QarUnicodeString>(item.arguments[1]), "Law.1");
    EXPECT_TRUE(std::get<QarJournalObject>(item.arguments[2]).object == law);
    EXPECT_EQ(item.returnedNumber, 3);
    EXPECT_TRUE(item.returnedObjects[3].object == law);
}
