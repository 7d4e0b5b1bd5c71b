/*
 * Tests features and their attributes: values taken from a start-up, lists, components with their
 * one father, and copies. The fixture makes a start-up with one attribute of each needed kind and
 * the feature gear from it; most tests then write through gear's access and read back names,
 * fathers or whether an object was deleted. Keys got from gear are used for other features as
 * well. Two tests leave features aside and compare the list storage with a plain vector.
 */
#include "QarDocumentServices.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarMetaClass.h"
#include "QarSpecObject.h"

#include <gtest/gtest.h>

#include <memory>
#include <random>

namespace
{
QarISpecObject_var StartUp()
{
    const QarISpecObject_var startUp = QarMake<QarSpecObject>(QarMetaClass::Declare("TestGear", "TestPart"));
    startUp->AddAttribute("size", TCInteger);
    startUp->AddAttribute("names", TCList, TCText);
    startUp->AddAttribute("teeth", TCList, TCComponent);
    startUp->AddAttribute("axis", TCComponent);
    // The last argument is the quality that GetQuality returns.
    startUp->AddAttribute("next", TCReference, 0, 1);
    return startUp;
}

class Feature : public testing::Test
{
  protected:
    // The document is removed while the members below still hold their features, since they are
    // released after this body.
    ~Feature() override { QarDocumentServices::Remove(document); }

    QarISpecObject_var Make(const char* name) { return startUp->Instanciate(name, container); }
    QarUnicodeString Names(const char* list) const
    {
        // The list belongs to the caller, and the pointer may be null.
        const std::unique_ptr<QarListValQarISpecObject_var> features(access->GetSpecObjects(access->GetKey(list)));
        QarUnicodeString text;
        if (features)
            for (const QarISpecObject_var& entry : *features) text += entry->GetName() + " ";
        return text;
    }
    // Index 0 appends to a list; places count from 1.
    void Store(const char* attribute, const QarISpecObject_var& value, int index = 0)
    {
        EXPECT_EQ(access->SetSpecObject(access->GetKey(attribute), value, index), S_OK);
    }

    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    // Order matters here: gear is made from the start-up and the container, and access from gear.
    const QarISpecObject_var startUp = StartUp();
    const QarISpecObject_var gear = Make("gear");
    const QarISpecAttrAccess_var access = gear;
};
} // namespace

TEST_F(Feature, StartUpMakesFeaturesOfItsKind)
{
    QarISpecAttrAccess_var(startUp)->SetInteger(access->GetKey("size"), 7);
    const QarISpecObject_var made = Make("other");
    EXPECT_EQ(QarISpecAttrAccess_var(made)->GetInteger(access->GetKey("size")), 7) << "keys serve every feature";
    access->SetInteger(access->GetKey("size"), 3);
    EXPECT_EQ(QarISpecAttrAccess_var(made)->GetInteger(access->GetKey("size")), 7) << "each has its own value";
    EXPECT_TRUE(made->GetStartUp() == startUp);
    EXPECT_FALSE(startUp->GetStartUp());
    EXPECT_TRUE(made->IsSubTypeOf("TestPart"));
    EXPECT_FALSE(made->IsSubTypeOf("Test"));
    EXPECT_EQ(access->GetQuality(access->GetKey("next")), 1);
}

TEST_F(Feature, ListsAppendReplaceAndIgnoreOtherPlaces)
{
    const QarISpecAttrKey_var names = access->GetKey("names");
    EXPECT_FALSE(access->HasValue(names));
    // Traced: a is appended, b goes to place 2, just behind the end, and c replaces a at place 1.
    // Place 4 would leave a gap and -1 doesn't exist, so d and e are ignored.
    for (const auto& [text, index] : {std::pair("a", 0), {"b", 2}, {"c", 1}, {"d", 4}, {"e", -1}})
        access->SetString(names, text, index);
    const std::unique_ptr<QarListValQarUnicodeString> texts(access->GetStrings(names));
    ASSERT_TRUE(texts);
    EXPECT_TRUE(*texts == (QarListValQarUnicodeString{"c", "b"}));
    EXPECT_EQ(access->GetString(names, 0), "");
    EXPECT_EQ(access->GetString(names, 3), "");
    access->RemoveElement(names, 1);
    EXPECT_EQ(access->GetString(names, 1), "b");
    // The list holds texts, so a number is refused.
    EXPECT_TRUE(FAILED(access->SetInteger(names, 1, 1)));

    const QarISpecAttribute_var added = gear->AddAttribute("mine", TCReal);
    EXPECT_EQ(access->SetReal(added->GetKey(), 2.5), S_OK);
    // An attribute added to one feature must not appear on its start-up.
    EXPECT_FALSE(QarISpecAttrAccess_var(startUp)->HasAttribute(added->GetKey()));
    // Adding it again gives the existing attribute, with the same key.
    EXPECT_TRUE(gear->AddAttribute("mine", TCReal)->GetKey() == added->GetKey());
    gear->RemoveAttribute("mine");
    EXPECT_FALSE(access->GetKey("mine"));
    EXPECT_FALSE(gear->AddAttribute("strange", 99));
}

// Long lists are kept in pieces.
TEST_F(Feature, LongListsKeepTheirOrder)
{
    std::mt19937 random(1);
    QarSpecList list;
    std::vector<int> expected;
    const auto place = [&] { return static_cast<int>(random() % (expected.size() + 1)); };
    for (int i = 0; i < 20000; ++i) {
        // Two of three entries go to the end, the third to a random place, so that pieces are also
        // split or filled in the middle.
        const int index = i % 3 ? static_cast<int>(expected.size()) : place();
        list.Insert(index, i);
        expected.insert(expected.begin() + index, i);
        if (i % 4 || expected.size() < 2) continue;
        // Half of a place is at most half the size, so it is a valid index from two entries on.
        // With 4999 entries taken out, 15001 are left, enough for the places used below.
        const int taken = place() / 2;
        EXPECT_EQ(std::get<int>(list.Take(taken)), expected[taken]);
        expected.erase(expected.begin() + taken);
    }
    ASSERT_EQ(list.Size(), expected.size());
    std::vector<int> all;
    list.ForEach([&](const QarSpecEntry& entry) { all.push_back(std::get<int>(entry)); });
    EXPECT_EQ(all, expected);
    // The third argument is only a hint where to begin. Each number was inserted once, so the
    // answer must be 7000 whether the hint is before or behind it.
    for (int near : {0, 5000, 14000}) {
        const int sought = expected[7000];
        EXPECT_EQ(list.Locate([&](const QarSpecEntry& entry) { return std::get<int>(entry) == sought; }, near), 7000);
    }
    while (list.Size()) list.Take(list.Size() / 2);
    // A list that was emptied from the middle must still accept entries.
    list.Insert(0, 1);
    EXPECT_EQ(std::get<int>(list[0]), 1);
}

// One with a single entry is kept in another way, unless that stands for nothing.
TEST_F(Feature, ShortListsKeepTheirEntries)
{
    std::mt19937 random(3);
    QarSpecValue value;
    std::vector<int> expected; // 0: an entry that stands for nothing
    // An entry without a value has the variant index 0, so the model's number 0 goes there and
    // back without loss.
    const auto entryFor = [](int number) { return number ? QarSpecEntry(number) : QarSpecEntry(); };
    const auto numberIn = [](const QarSpecEntry& entry) { return entry.index() ? std::get<int>(entry) : 0; };
    for (int i = 0; i < 3000; ++i) {
        const int number = static_cast<int>(random() % 3), size = static_cast<int>(expected.size());
        const int place = static_cast<int>(random() % (size + 1));
        if (random() % 3 == 0) {
            value.Insert(place, entryFor(number));
            expected.insert(expected.begin() + place, number);
        } else if (place < size && random() % 2) {
            QarSpecEntry entry = entryFor(number);
            // Hands the former entry back through its argument, as std::exchange does for the
            // model.
            value.Exchange(place, entry);
            EXPECT_EQ(numberIn(entry), std::exchange(expected[place], number));
        } else if (place < size) {
            EXPECT_EQ(numberIn(value.Take(place)), expected[place]);
            expected.erase(expected.begin() + place);
        }
        std::vector<int> all;
        // Compares after each step, so the changes between one entry and several are seen in both
        // directions, with and without a value.
        for (int j = 0; j < value.Size(); ++j) all.push_back(numberIn(*value.Find(j)));
        ASSERT_EQ(all, expected);
        ASSERT_EQ(value.Copy().Size(), value.Size());
    }
}

TEST_F(Feature, ComponentsHaveOneFather)
{
    const QarISpecObject_var a = Make("a"), b = Make("b"), c = Make("c");
    for (const QarISpecObject_var& tooth : {a, b, c}) Store("teeth", tooth);
    EXPECT_TRUE(a->GetFather() == gear);
    Store("teeth", a); // to the end
    EXPECT_EQ(Names("teeth"), "b c a ");
    // Here 0 means the front, unlike the index 0 of a store, which appends.
    access->MoveSpecObject(access->GetKey("teeth"), a, 0);
    EXPECT_EQ(Names("teeth"), "a b c ");

    const QarISpecObject_var other = Make("other");
    // A new father takes the component out of the old one's list.
    QarISpecAttrAccess_var(other)->SetSpecObject(access->GetKey("teeth"), b);
    EXPECT_TRUE(b->GetFather() == other);
    EXPECT_EQ(Names("teeth"), "a c ");
    Store("axis", b);
    EXPECT_TRUE(b->GetFather() == other) << "only referred to";

    // The father of a is gear, so the store must fail and leave gear without a father.
    EXPECT_TRUE(FAILED(QarISpecAttrAccess_var(a)->SetSpecObject(access->GetKey("teeth"), gear))) << "a loop of fathers";
    EXPECT_FALSE(gear->GetFather());
}

TEST_F(Feature, WhatLeavesItsFatherIsDeletedUnlessKept)
{
    // These variables still hold the objects after a deletion, so IsNull can be asked.
    const QarISpecObject_var a = Make("a"), b = Make("b"), c = Make("c"), below = Make("below"), axis = Make("axis");
    for (const QarISpecObject_var& tooth : {a, b, c}) Store("teeth", tooth);
    QarISpecAttrAccess_var(a)->SetSpecObject(access->GetKey("axis"), below);
    Store("axis", axis);
    Store("next", a);

    // The last argument keeps b, which is then free to get a father again through "axis".
    access->RemoveSpecObject(access->GetKey("teeth"), b, 1);
    EXPECT_FALSE(b->IsNull());
    EXPECT_FALSE(b->GetFather());
    Store("axis", b);
    EXPECT_TRUE(axis->IsNull()) << "overwritten";
    const QarISpecObject_var fresh = Make("fresh");
    // Only a and c are left in the list, so place 1 is that of a.
    Store("teeth", fresh, 1);
    EXPECT_TRUE(a->IsNull()) << "replaced";
    EXPECT_TRUE(below->IsNull()) << "its components go with it";
    EXPECT_EQ(access->GetListSize(access->GetKey("next")), 1) << "references keep their place";
    EXPECT_FALSE(access->GetSpecObject(access->GetKey("next")));

    gear->Remove(c);
    EXPECT_EQ(Names("teeth"), "fresh ");
    access->ClearValue(access->GetKey("teeth"));
    EXPECT_TRUE(fresh->IsNull());
}

TEST_F(Feature, CopyHasItsOwnComponents)
{
    const QarISpecObject_var a = Make("a"), next = Make("next");
    Store("teeth", a);
    Store("next", next);
    const QarISpecObject_var copy = gear->Instanciate("copy", container);
    const QarISpecAttrAccess_var copied = copy;
    const QarISpecObject_var tooth = copied->GetSpecObject(access->GetKey("teeth"), 1);
    ASSERT_TRUE(tooth);
    EXPECT_FALSE(tooth == a);
    // Components are copied along with their father, while a reference still leads to the same
    // object.
    EXPECT_TRUE(tooth->GetFather() == copy);
    EXPECT_TRUE(copied->GetSpecObject(access->GetKey("next")) == next);
    EXPECT_TRUE(copy->GetReference() == gear);
    // The copy comes from gear, but its start-up is that of gear and not gear itself.
    EXPECT_TRUE(copy->GetStartUp() == startUp);
}

TEST_F(Feature, CopyDiffersFromItsStartUpAsTheOriginalDoes)
{
    const QarISpecAttrAccess_var initial = startUp;
    const QarISpecAttrKey_var size = access->GetKey("size"), names = access->GetKey("names");
    // These values are set after gear was made and still reach it: its list ends up as "first",
    // "second".
    initial->SetInteger(size, 7);
    initial->SetString(names, "first");
    const QarISpecObject_var tooth = Make("tooth");
    Store("teeth", tooth);
    for (const QarISpecObject_var& original : {gear, tooth}) {
        const QarISpecAttrAccess_var written = original;
        // Cleared is not the same as unwritten: the copy must have no value, and not fall back to
        // the 7 of the start-up.
        written->ClearValue(size);
        written->SetString(names, "second");
        original->RemoveAttribute("next");
        QarIProperty_var(original)->SetProperty("hidden", 3);
    }

    const QarISpecObject_var copy = gear->Instanciate("copy", container),
                             copiedTooth = QarISpecAttrAccess_var(copy)->GetSpecObject(access->GetKey("teeth"), 1);
    // The component is checked like the copy itself, because it too has to bring along its
    // differences.
    for (const QarISpecObject_var& copied : {copy, copiedTooth}) {
        const QarISpecAttrAccess_var read = copied;
        int hidden = 0;
        QarIProperty_var(copied)->GetProperty("hidden", hidden);
        EXPECT_EQ(hidden, 3);
        EXPECT_TRUE(read->HasAttribute(size));
        EXPECT_FALSE(read->HasValue(size));
        EXPECT_FALSE(read->GetKey("next"));
        ASSERT_EQ(read->GetListSize(names), 2);
        EXPECT_EQ(read->GetString(names, 2), "second");
    }
}
