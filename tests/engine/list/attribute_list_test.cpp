/*
 * Works on lists that are kept in an attribute of a stored feature. The fixture makes a rack with
 * a list attribute for each of seven kinds, and List wraps one of them in a new object at each
 * call, so a second List of the same name reads what the attribute holds. Shown turns a list into
 * text for comparison. The tests go through fitting and refused items, lists without a usable
 * attribute, positions, sorting, exchange with other lists and duplicates; the last one asks a
 * stored list for its children.
 */
#include "ExpressionTree.h"
#include "LifeCycleObject.h"
#include "QarDocument.h"
#include "QarIParmPublisher.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarIZebParmFactory.h"
#include "QarZebListForSpec.h"
#include "QarZebMethodDictionary.h"
#include "QarZebParmServices.h"
#include "QarZebRaiseExc.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

using namespace Tree;

namespace
{
// A rack that keeps lists of all kinds.
class AttributeList : public testing::Test
{
  protected:
    // rack is declared further down but exists already, since members are made before the body of
    // the constructor runs. "height" is a plain number, on which no list can work.
    AttributeList()
    {
        QarZebMethodDictionary::GetMethodDictionary()->Init(NULL_var);
        const std::pair<const char*, int> lists[] = {
            {"weights", TCReal},         {"flags", TCBoolean},   {"labels", TCText}, {"counts", TCInteger},
            {"neighbours", TCReference}, {"trays", TCComponent}, {"links", TCLink},
        };
        for (const auto& [name, kind] : lists) rack->AddAttribute(name, TCList, kind);
        rack->AddAttribute("height", TCReal);
    }

    QarIList_var List(const char* attribute) const { return QarMake<QarZebListForSpec>(rack, attribute); }
    static QarISpecObject_var Part(const char* name) { return MakeStored("TestTray", nullptr, name); }

    const QarISpecObject_var rack = MakeStored("TestRack", nullptr, "Rack");
};

// SetItem takes 0 as the place behind the last item, whereas InsertItem refuses 0.
HRESULT Append(const QarIList_var& list, const QarBaseUnknown_var& item) { return list->SetItem(0, item); }
HRESULT Insert(const QarIList_var& list, int position, const QarBaseUnknown_var& item)
{
    return list->InsertItem(position, item);
}

QarIZebParm_var Real(double value) { return Values().CreateReal("", value); }
QarIZebParm_var Text(const char* text) { return Values().CreateString("", text); }

// "a b c"
QarUnicodeString Shown(const QarIList_var& list)
{
    QarUnicodeString text;
    for (int i = 1; i <= list->GetSize(); ++i) {
        const QarBaseUnknown_var item = QarTake(list->GetItem(i));
        // A feature shows its name, which goes before a value. An item that is neither, such as a
        // reference to a deleted part, shows as "null".
        const QarIZebParm_var parameter = item;
        const QarISpecObject_var feature = item;
        text += (i > 1 ? " " : "") + (feature ? feature->GetName() : parameter ? parameter->Show() : "null");
    }
    return text;
}

void Fill(const QarIList_var& list, const QarListValQarBaseUnknown_var& items)
{
    for (const QarBaseUnknown_var& item : items) EXPECT_EQ(Append(list, item), S_OK);
}
} // namespace

TEST_F(AttributeList, HoldsWhatTheAttributeDoes)
{
    const QarISpecObject_var part = Part("Part");
    const QarIZebParm_var width = QarIZebParmFactory_var(TestContainer())->CreateLength("Width", 0.5);
    // A list of numbers keeps the bare value: the length of 0.5 comes back as "0.5", without a
    // unit. A reference parameter is unpacked, so "neighbours" then holds the part itself. Keep
    // "trays" last: a component that is taken out of it is deleted, and the rows above need part.
    const struct {
        const char* attribute;
        QarBaseUnknown_var fits, refused;
        const char* shown;
    } cases[] = {
        {"weights", Real(1.5), part, "1.5"},
        {"weights", width, Text("heavy"), "0.5"},
        {"flags", Values().CreateBoolean("", QarZeb::True), Text("maybe"), "true"},
        {"labels", Text("a"), part, "a"},
        {"counts", Values().CreateInteger("", 3), Text("many"), "3"},
        {"neighbours", part, Text("Part"), "Part"},
        {"neighbours", Values().CreateObjectReference(part), NULL_var, "Part"},
        {"trays", part, Real(1), "Part"},
    };
    for (const auto& [attribute, fits, refused, shown] : cases) {
        const QarIList_var list = List(attribute);
        EXPECT_EQ(list->SetItem(0, refused), E_FAIL) << attribute;
        // Position 1 of an empty list is the place behind its end, and SetItem appends there.
        EXPECT_EQ(list->SetItem(1, fits), S_OK) << attribute;
        EXPECT_EQ(list->InsertItem(1, refused), E_FAIL) << attribute;
        EXPECT_EQ(Shown(List(attribute)), shown);
        // What is read from the attribute isn't the object that was put in, so numbers and texts
        // have to be found by their value.
        EXPECT_EQ(list->GetIndexOfItem(fits, 1), 1) << attribute;
        list->RemoveAll();
        EXPECT_EQ(List(attribute)->GetSize(), 0) << attribute;
    }
}

TEST_F(AttributeList, IsEmptyAndTakesNothingWithoutSuchAnAttribute)
{
    const QarIList_var other = QarMake<QarZebList>();
    Append(other, Real(1));
    QarZebParmServices::GetDocument(rack)->EnableUndo(1); // which keeps what is deleted
    const QarISpecObject_var deleted = MakeStored("TestRack", nullptr, "Deleted");
    deleted->AddAttribute("weights", TCList, TCReal);
    const QarIList_var former = QarMake<QarZebListForSpec>(deleted, "weights");
    Append(former, Real(1));
    LifeCycleObject_var(deleted)->remove(0);
    // No such attribute, a number instead of a list, a list of links, a deleted feature and no
    // feature at all. Each answers like an empty list, even the one that was filled before its
    // feature went.
    for (const QarIList_var& list : {List("missing"), List("height"), List("links"), former,
                                     QarIList_var(QarMake<QarZebListForSpec>(NULL_var, "weights"))}) {
        QarBaseUnknown_var item;
        EXPECT_EQ(list->GetSize(), 0);
        EXPECT_EQ(list->GetItem(1, item), E_FAIL);
        EXPECT_EQ(Append(list, Real(1)), E_FAIL);
        EXPECT_EQ(Insert(list, 1, Real(1)), E_FAIL);
        // ValuateObject reports the failure by an exception, where the calls above return E_FAIL.
        EXPECT_THROW(QarIZebParm_var(list)->ValuateObject(other), QarZebInvalidType::ThrowSmartPtr);
    }
}

TEST_F(AttributeList, IsEditedAtPositions)
{
    const QarISpecObject_var a = Part("a"), b = Part("b"), c = Part("c"), d = Part("d");
    for (const char* attribute : {"neighbours", "trays"}) {
        const QarIList_var list = List(attribute);
        Fill(list, {a, b, c});
        EXPECT_EQ(list->InsertItem(2, d), S_OK);
        EXPECT_EQ(Shown(list), "a d b c");
        for (const int outside : {0, 6}) EXPECT_EQ(list->InsertItem(outside, a), E_FAIL);
        // 0 is left out here because SetItem would append. RemoveItem below returns nothing that
        // is checked; that a wrong position removes no item shows in the final order.
        for (const int outside : {-1, 6}) EXPECT_EQ(list->SetItem(outside, a), E_FAIL);
        for (const int outside : {-1, 0, 5}) list->RemoveItem(outside);
        // "a d b c" becomes "d b c a": 5, one past the four items, means the end. Then the third
        // item, c, goes to the front, which gives "c d b a". Taking from position 5 fails and
        // changes nothing.
        EXPECT_EQ(list->Reorder(1, 5), S_OK);
        EXPECT_EQ(list->Reorder(3, 1), S_OK);
        EXPECT_EQ(list->Reorder(5, 1), E_FAIL);
        EXPECT_EQ(Shown(list), "c d b a");
    }
    // Moving deletes no component, taking it out does. The other attribute keeps its place.
    List("trays")->RemoveItem(1);
    EXPECT_EQ(Shown(List("trays")), "d b a");
    List("trays")->InsertItem(1, a);
    EXPECT_EQ(Shown(List("trays")), "a d b") << "lies in one place only";
    // c was deleted when it left trays. Its reference is empty but still takes up position 1, and
    // can be moved like the others.
    EXPECT_EQ(Shown(List("neighbours")), "null d b a");
    EXPECT_EQ(List("neighbours")->Reorder(1, 2), S_OK);
    EXPECT_EQ(Shown(List("neighbours")), "d null b a");
}

TEST_F(AttributeList, SortsAndFoldsTheAttribute)
{
    const QarIList_var weights = List("weights");
    Fill(weights, {Real(3), Real(1), Real(2), Real(1)});
    // There is no default order: Sort fails until an expression is set.
    EXPECT_EQ(weights->Sort(), E_FAIL);
    weights->SetSortingExpression("<");
    EXPECT_EQ(weights->Sort(), S_OK);
    // Read through a new object, which shows that the attribute itself is sorted and not a copy of
    // it.
    EXPECT_EQ(Shown(List("weights")), "1 1 2 3");
    weights->SetOperation("+");
    // Has to exist beforehand, as the result is written into it: 1 + 1 + 2 + 3 = 7.
    QarIZebParm_var sum = Real(0);
    EXPECT_EQ(weights->GetOperationResult(sum), S_OK);
    EXPECT_EQ(sum->Show(), "7");
}

TEST_F(AttributeList, TakesTheItemsOfOthers)
{
    const QarIZebParm_var labels = List("labels"), trays = List("trays");
    const QarIList_var other = QarMake<QarZebList>(), parts = QarMake<QarZebList>();
    const QarISpecObject_var part = Part("part");
    Fill(other, {Text("a"), Text("b")});
    Fill(parts, {part});
    labels->ValuateObject(other);
    EXPECT_EQ(Shown(labels), "a b");
    // The wrong kind has to be noticed before the old items are removed, or "a b" would be gone.
    EXPECT_THROW(labels->ValuateObject(parts), QarZebInvalidType::ThrowSmartPtr);
    EXPECT_EQ(Shown(List("labels")), "a b") << "nothing is lost";
    const QarIZebParm_var copy = QarMake<QarZebList>();
    copy->ValuateObject(labels);
    EXPECT_EQ(Shown(copy), "a b");

    Fill(trays, {part});
    EXPECT_THROW(trays->ValuateObject(other), QarZebInvalidType::ThrowSmartPtr);
    // Refused although parts holds a component. Emptying trays first would delete part, the very
    // item that is to be taken over.
    EXPECT_THROW(trays->ValuateObject(parts), QarZebInvalidType::ThrowSmartPtr);
    EXPECT_FALSE(part->IsNull());
}

// Read values are other objects each time: equal ones are duplicates.
TEST_F(AttributeList, MayRefuseDuplicates)
{
    const QarIList_var weights = List("weights");
    weights->AllowDuplicateElements(0);
    Fill(weights, {Real(1), Real(2)});
    EXPECT_EQ(Append(weights, Real(2)), E_FAIL);
    // Duplicates are told by value: the name "One" doesn't make 1 a new item.
    EXPECT_EQ(Insert(weights, 1, QarIZebParmFactory_var(TestContainer())->CreateReal("One", 1)), E_FAIL);
    // Setting a type fails even for the kind that the attribute holds.
    EXPECT_EQ(weights->SetListType("Real"), E_FAIL);
    EXPECT_EQ(Shown(weights), "1 2");
}

TEST(ListPublisher, FindsTheCounterOfAStoredList)
{
    const QarISpecObject_var list = MakeStored("ListType", nullptr, "Holes");
    // This is no child of the list yet. It becomes one when it is set as "ListSize" below, and the
    // interface name then filters it: it counts as a parameter but not as a relation.
    const QarIZebParm_var size = QarIZebParmFactory_var(TestContainer())->CreateInteger("ListSize", 0);
    const auto count = [&](const char* interfaceName) {
        QarListValQarISpecObject_var children;
        QarIParmPublisher_var(list)->GetDirectChildren(interfaceName, children);
        return children.Size();
    };
    EXPECT_EQ(count(nullptr), 0);
    const QarISpecAttrAccess_var access = list;
    access->SetSpecObject(access->GetKey("ListSize"), size);
    EXPECT_EQ(count("QarIZebParm"), 1);
    EXPECT_EQ(count("QarIZebRelation"), 0);
}
