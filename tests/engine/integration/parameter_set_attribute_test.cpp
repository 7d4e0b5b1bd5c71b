/*
 * Checks the list attributes Parameters and ParameterSets of a parameter set, read and written
 * through the generic instance interface. The fixture puts a set named Plate under the root of a
 * document, and Read and Write turn attribute values into lists and back.
 */
#include "KnownDocument.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIValue.h"
#include "QarIZebRelationFactory.h"
#include "QarZebInstanceAdapter.h"

#include <gtest/gtest.h>

namespace
{
class ParameterSetAttribute : public testing::Test
{
  protected:
    QarISpecObject_var AddSet(const char* name, const QarIParmPublisher_var& father)
    {
        const QarISpecObject_var made =
            QarIZebRelationFactory_var(document.Get().Containers().front())->CreateParameterSet(name);
        father->Append(made);
        return made;
    }
    QarListValQarBaseUnknown_var Read(const char* attribute) const
    {
        const QarIValue_var value = QarTake(QarIInstance_var(set)->GetValue(attribute));
        const QarIList_var list = value->AsObject();
        QarListValQarBaseUnknown_var items;
        // QarIList counts from 1, so the last index is the size itself.
        for (int i = 1; i <= list->GetSize(); ++i) items.Append(QarTake(list->GetItem(i)));
        return items;
    }
    HRESULT Write(const char* attribute, const QarListValQarBaseUnknown_var& items) const
    {
        const QarIValue_var value = QarTake(QarZebInstanceAdapter::CreateQarIValueFromList("", items));
        return QarIInstance_var(set)->SetValue(attribute, value);
    }

    KnownDocument document;
    // The initialiser calls AddSet, which uses document, so document has to be declared first.
    const QarISpecObject_var set = AddSet("Plate", document.Get().GetLiteralsRoot());
};
} // namespace

TEST_F(ParameterSetAttribute, ListsWhatTheUserPutThere)
{
    const QarIParmPublisher_var publisher = set;
    const QarIZebParm_var mine = document.AddLength("Width", 0.1), other = document.AddLength("Hidden", 0.1);
    mine->SetUserAccess(QarIZebParm::ParmUser);
    // The parameter without user access goes in first, so a list that merely took the first entry
    // would fail.
    for (const QarISpecObject_var parameter : {other, mine}) publisher->Append(parameter);
    const QarISpecObject_var inner = AddSet("Hole", set);
    AddSet("Thread", inner);
    EXPECT_EQ(Read("Parameters"), (QarListValQarBaseUnknown_var{mine}));
    EXPECT_EQ(Read("ParameterSets"), (QarListValQarBaseUnknown_var{inner}));
    // Even the very list that Read returned is refused, so Parameters can't be written.
    EXPECT_EQ(Write("Parameters", {mine}), E_FAIL);
}

TEST_F(ParameterSetAttribute, TakesOnlyItsOwnSetsInAnyOrder)
{
    const QarISpecObject_var hole = AddSet("Hole", set), slot = AddSet("Slot", set),
                             other = AddSet("Other", document.Get().GetLiteralsRoot());
    EXPECT_EQ(Write("ParameterSets", {slot, hole}), S_OK);
    // The order {slot, hole} was accepted but not taken over: the sets are still listed as they
    // were added.
    EXPECT_EQ(Read("ParameterSets"), (QarListValQarBaseUnknown_var{hole, slot}));
    // The lists lack a set, add a foreign one, swap one for a foreign one, name one twice, or are
    // empty. {hole, other} and {hole, hole} have the right size, so comparing sizes would not be
    // enough.
    for (const QarListValQarBaseUnknown_var& sets :
         {QarListValQarBaseUnknown_var{hole}, {hole, slot, other}, {hole, other}, {hole, hole}, {}})
        EXPECT_EQ(Write("ParameterSets", sets), E_FAIL) << sets.Size();
}
