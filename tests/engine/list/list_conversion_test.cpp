/*
 * Checks the conversion between lists and plain collections, and the lookup of resources by a
 * text. Reals are converted from the unit of their type on the way into a list and back on the way
 * out. Reading appends to the target and passes over items of another kind, whereas a stored list
 * refuses texts and reals on entry. Two classes registered here take part: a list that can be
 * created as a feature, and a manager that answers for a single resource.
 */
#include "ExpressionTree.h"
#include "QarIApplicationResourcesManager.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarZebExprServices.h"
#include "QarZebList.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

using namespace Tree;
using Services = QarZebExprServices;

namespace
{
// Stands for the list parameter of a document.
class StoredList : public QarZebList
{
    QAR_CLASS(StoredList, QarZebList)
};
// Makes the type known by this name, so that Feature("TestStoredList") yields an object that can
// be used as a list.
QAR_EXTENSION(StoredList, "TestStoredList");

QarISpecObject_var Feature(const char* type) { return MakeStored(type, nullptr, ""); }
QarIZebParm_var Item(const QarIList_var& list, int position) { return QarTake(list->GetItem(position)); }
} // namespace

TEST(ListConversion, RealsAreInTheOwnUnitOutside)
{
    // A length of 5 is kept as 0.005 and read back as 5. Plain numbers, and reals without a type,
    // pass unchanged.
    const struct {
        const QarIZebType_var& type;
        double outside, inside;
    } cases[] = {
        {QarParmDictionary::LengthType, 5, 0.005},
        {QarParmDictionary::AngleType, 180, 180 * 0.01745329251993889},
        {QarParmDictionary::RealType, 5, 5},
        {QarParmDictionary::IntegerType, 5, 5},
        {NULL_var, 5, 5},
    };
    for (const auto& row : cases) {
        QarIList_var list = QarMake<QarZebList>();
        EXPECT_EQ(Services::FillQarIListWith(list, QarRawColldouble{row.outside, 1}, row.type), S_OK);
        EXPECT_EQ(Item(list, 1)->Value()->AsReal(), row.inside);
        // Starts with one element to show that reading appends: the two reals of the list follow
        // it, which makes 3. Collections count from 1, so element 2 is the first real of the list.
        QarRawColldouble reals = {0};
        EXPECT_EQ(Services::FillListWithQarIList(reals, list, row.type), S_OK);
        ASSERT_EQ(reals.Size(), 3);
        // Converting there and back may change the last digits, so the comparison has a tolerance.
        EXPECT_NEAR(reals[2], row.outside, 1e-9);
    }
}

TEST(ListConversion, TakesOutWhatHasTheType)
{
    // The list ends up with two texts, a feature, a real and a null item. Each reading takes its
    // own kind and still succeeds, and the empty text counts as a text.
    QarIList_var list = QarMake<QarZebList>();
    Services::FillQarIListWith(list, QarListValQarUnicodeString{"a", ""});
    Services::FillQarIListWith(list, QarListValQarISpecObject_var{Feature("TestNut")});
    Services::FillQarIListWith(list, QarRawColldouble{2}, NULL_var);
    list->SetItem(0, nullptr);
    QarRawColldouble reals;
    QarListValQarUnicodeString texts;
    EXPECT_EQ(Services::FillListWithQarIList(reals, list, NULL_var), S_OK);
    EXPECT_EQ(Services::FillListWithQarIList(texts, list), S_OK);
    EXPECT_EQ(reals, (QarRawColldouble{2}));
    EXPECT_EQ(texts, (QarListValQarUnicodeString{"a", ""}));
}

TEST(ListConversion, StoredListsTakeFeaturesOnly)
{
    const QarISpecObject_var feature = Feature("TestNut");
    // The second variable stays null for the checks at the end, where a missing list is a failure
    // even if there is nothing to copy.
    QarIList_var stored = Feature("TestStoredList"), none;
    ASSERT_TRUE(stored);
    EXPECT_EQ(Services::FillQarIListWith(stored, QarListValQarUnicodeString{"a"}), E_FAIL);
    EXPECT_EQ(Services::FillQarIListWith(stored, QarRawColldouble{1}, NULL_var), E_FAIL);
    // A refused collection leaves nothing behind in the list.
    EXPECT_EQ(stored->GetSize(), 0);
    EXPECT_EQ(Services::FillQarIListWith(stored, QarListValQarISpecObject_var{feature}), S_OK);
    EXPECT_EQ(QarTake(stored->GetItem(1)), feature);

    QarRawColldouble reals;
    QarListValQarUnicodeString texts;
    EXPECT_EQ(Services::FillQarIListWith(none, QarListValQarISpecObject_var{feature}), E_FAIL);
    EXPECT_EQ(Services::FillQarIListWith(none, texts), E_FAIL);
    EXPECT_EQ(Services::FillListWithQarIList(texts, none), E_FAIL);
    EXPECT_EQ(Services::FillListWithQarIList(reals, none, NULL_var), E_FAIL);
}

namespace
{
// Knows one resource.
class TestResources : public virtual QarIApplicationResourcesManager
{
    QAR_CLASS(TestResources, QarBaseUnknown, QarIApplicationResourcesManager)
  public:
    HRESULT GetResource(const QarUnicodeString& set, const QarUnicodeString& name, const QarUnicodeString&,
                        const QarZeb::Boolean&, const QarZeb::Boolean&, QarBaseUnknown_var& resource,
                        const QarBaseUnknown_var&, const QarZeb::Boolean&) override
    {
        // The name has a bar of its own. It is found only if the reference is split at the first
        // bar, into "Colours" and "red|dark".
        if (!(set == "Colours" && name == "red|dark")) return E_FAIL;
        resource = Values().CreateString("", "#800000");
        return S_OK;
    }
    void ObjectEvaluated(const QarBaseUnknown_var&) override {}
};
// The lookups below pass no manager; this registration is how they reach the class.
QAR_EXTENSION(TestResources, "QarZebTypeDictionary");
} // namespace

TEST(Resource, IsFoundBySetAndName)
{
    const auto find = [](const char* reference, QarUnicodeString& message) -> QarIZebParm_var {
        return Services::GetResource(reference, "AccessResource", message, NULL_var);
    };
    QarUnicodeString message;
    EXPECT_EQ(find("Colours|red|dark", message)->Show(), "#800000");
    EXPECT_FALSE(find("Colours|red", message));
    // The search returns a position, so 0 or more means that the message contains the sentence.
    EXPECT_GE(message.SearchSubString("The resource \"red\" of the set \"Colours\" was not found."), 0);
}

TEST(Resource, NeedsASetAndAName)
{
    // In turn: nothing at all, no bar, an empty set and an empty name. The message quotes the
    // second argument, so the user learns which setting to correct.
    for (const char* reference : {"", "set", "|name", "set|"}) {
        QarUnicodeString message;
        EXPECT_FALSE(Services::GetResource(reference, "AccessResource", message, NULL_var));
        EXPECT_GE(message.SearchSubString("\"AccessResource\" must read: set, vertical bar, name."), 0);
    }
}
