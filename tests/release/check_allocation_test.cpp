/*
 * Compares what two status changes of one element allocate when the check manager holds 1 element
 * and when it holds 1001. Equal counts mean that a change costs the same however many elements are
 * watched.
 */
#include "Allocations.h"
#include "QarCheckIcone.h"
#include "QarDocumentServices.h"
#include "QarFrmEditor.h"
#include "QarISpecAttribute.h"
#include "QarZebCheckManager.h"

#include <gtest/gtest.h>

TEST(CheckAllocation, OfAChangeIsTheSameAmongFewAndMany)
{
    QarDocument *shown = QarDocumentServices::New("QarPart"), *other = QarDocumentServices::New("QarPart");
    const QarISpecObject_var root = shown->Root();
    QarISpecAttrAccess_var(root)->SetSpecObject(root->AddAttribute("other", TCReference)->GetKey(), other->Root());
    QarCheckIcone icon;
    QarFrmEditor editor;
    editor.SetUIActivePath(QarMake<QarPathElement>(QarBaseUnknown_var(root)));

    QarZebCheckManager& manager = *QarZebCheckManager::NewStaticCheckManager();
    QarISpecObject_var last;
    // Leaves the newest element in `last`, which `count` then works on.
    const auto add = [&] {
        last = QarISpecObject_var(other->Root())->Instanciate("", QarIContainer_var(other->Containers().front()));
        manager.AddElement(last, 1);
        manager.AddElementToUpdate(last, 0);
    };
    const auto count = [&] {
        const long before = Allocations();
        for (const int status : {0, 1}) manager.CheckChangeStatus(last, status);
        return Allocations() - before;
    };
    add();
    const long amongFew = count();
    for (int i = 0; i < 1000; ++i) add();
    // One from the first `add` and 1000 from the loop.
    EXPECT_EQ(icon.GetValue(), 1001);
    EXPECT_EQ(count(), amongFew);
    // The manager goes before the documents whose objects it was given.
    QarZebCheckManager::DeleteStaticCheckManager();
    for (QarDocument* document : {shown, other}) QarDocumentServices::Remove(document);
}
