/*
 * Checks that rules which append to lists run again when a value they read changes, and not for
 * other calls. The fixture holds a document with an input, two lists, a check and two rules, which
 * leave one item in each list when they are added. Each row then makes a call that changes neither
 * the input nor the outcome of the check, and the sizes must stay at 1. A new input value must
 * bring both to 2.
 */
#include "KnownDocument.h"
#include "QarDuvList.h"
#include "QarIZebNaming.h"
#include "QarIZebParmFactory.h"
#include "QarZebUsrFactory.h"

#include <gtest/gtest.h>

// Lists that rules fill while a program of the host works with them, too.

namespace
{
QarIZebParm_var Value(double number) { return QarZebUsrFactory::Current()->CreateReal("", number); }

// A rule appends 2*a to a list, another one a to a second list, as long as a check is active.
struct FilledLists {
    // The members are initialised before this body runs, so the names used in the rules already
    // exist in the document.
    FilledLists()
    {
        document.AddRule("L.Append(2*a)");
        document.AddRule("if Check.1.Activity { M.Append(a) }", {check});
        document.Get().EnableUndo(1);
    }
    QarIList_var AddList(const char* name)
    {
        const QarISpecObject_var made = QarIZebParmFactory_var(document.Get().Containers().front())->CreateList(name);
        document.Get().GetLiteralsRoot()->Append(made);
        return made;
    }

    // Has to stay the first member, since the initialisers below it call it.
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 1);
    const QarIList_var list = AddList("L"), other = AddList("M");
    const QarIZebRelation_var check = document.AddCheck("a < 5");
};
} // namespace

TEST(FilledLists, AreFilledAgainByNoCallThatChangesNoValue)
{
    const struct {
        const char* call;
        void (*run)(FilledLists& lists);
    } rows[] = {
        {"access",
         [](FilledLists& lists) {
             const QarIZebParm_var list = lists.list;
             list->SetUserAccess(QarIZebParm::ParmRead);
             list->SetUserAccess(QarIZebParm::ParmUser);
         }},
        {"access of the check", [](FilledLists& lists) { lists.check->SetUserAccess(QarIZebNaming::AccessRead); }},
        {"lock",
         [](FilledLists& lists) {
             lists.list->SetListType("Real");
             EXPECT_EQ(lists.list->LockListType(), S_OK);
         }},
        {"refused",
         [](FilledLists& lists) {
             lists.list->SetListType("Real");
             const QarIZebParm_var text = QarZebUsrFactory::Current()->CreateString("", "wide");
             // The list takes reals now, so the text is refused and the item at position 1 stays.
             EXPECT_EQ(lists.list->SetItem(1, text), E_FAIL);
         }},
        {"edit",
         [](FilledLists& lists) {
             const QarIZebParm_var value = Value(7);
             lists.list->SetItem(1, value);
         }},
    };
    for (const auto& [call, run] : rows) {
        SCOPED_TRACE(call);
        FilledLists lists;
        EXPECT_EQ(lists.list->GetSize(), 1);
        EXPECT_EQ(lists.other->GetSize(), 1);
        run(lists);
        lists.document.Get().CloseUndoStep();
        EXPECT_EQ(lists.list->GetSize(), 1);
        EXPECT_EQ(lists.other->GetSize(), 1);
        // 2 is still below 5, so the check holds and the second rule appends as well. With 5 or
        // more the second list would stay at 1.
        lists.a->Valuate(2.0);
        EXPECT_EQ(lists.list->GetSize(), 2);
        EXPECT_EQ(lists.other->GetSize(), 2);
    }
}
