/*
 * Tests the list value of the expression language, then the services that convert lists and look
 * up resources. Lists are built from string or real parameters and plain TestBox objects, changed
 * through their interfaces, and mostly checked as one line of text from Shown. Sorting and folding
 * call operators by name, so a test first puts its function into the shared method dictionary with
 * Declare and then names it to the list. The resource tests reach TestResources through its
 * registration as an extension, not through an instance of their own.
 */
#include "ExpressionTree.h"
#include "QarCallbackManager.h"
#include "QarDuvErrorManager.h"
#include "QarIApplicationResourcesManager.h"
#include "QarIParmEvents.h"
#include "QarZebExprServices.h"
#include "QarZebList.h"
#include "QarZebMethodDictionary.h"
#include "QarZebRaiseExc.h"
#include "QarZebStopEvaluationError.h"
#include "TestBox.h"

#include <gtest/gtest.h>

#include <chrono>

using namespace Tree;

namespace
{
using List = QarVar<QarZebList>;

// Position 0 means "behind the last item" for SetItem, while InsertItem refuses it.
HRESULT Append(const QarIList_var& list, const QarBaseUnknown_var& item) { return list->SetItem(0, item); }

List ListOf(std::initializer_list<const char*> texts)
{
    const List list = QarMake<QarZebList>();
    for (const char* text : texts) Append(list, Values().CreateString("", text));
    return list;
}

// Reals match the default operand type of Declare, so operators declared that way apply to these
// items.
List Numbers(std::initializer_list<double> numbers)
{
    const List list = QarMake<QarZebList>();
    for (const double number : numbers) Append(list, Values().CreateReal("", number));
    return list;
}

// "a b c"
QarUnicodeString Shown(const QarIList_var& list)
{
    QarUnicodeString text;
    for (int i = 1; i <= list->GetSize(); ++i) {
        const QarBaseUnknown_var item = QarTake(list->GetItem(i));
        // The conversion gives null for an object that is no parameter, which is how a box
        // ("object") is told from a parameter; an empty place shows as "null".
        const QarIZebParm_var parameter = item;
        text += (i > 1 ? " " : "") + (parameter ? parameter->Show() : item ? "object" : "null");
    }
    return text;
}

// Both operands get the same type. The entry goes into a dictionary shared by the tests and is not
// taken out again here, so each test declares the operators it uses and does not count on another
// having run.
void Declare(const char* name, QarZebEvaluationFunction function, const QarIZebType_var& result,
             const QarIZebType_var& type = QarParmDictionary::RealType)
{
    const QarIZebSignature_var signature = Signatures().CreateOperator(name, result, type, type);
    QarCast<QarZebSignature>(signature)->SetEvaluator(QarMake<QarZebEvaluatorFct>(function, nullptr));
    QarZebMethodDictionary::GetMethodDictionary()->AddMethod(signature);
}
} // namespace

TEST(ListValue, ItemsHavePositions)
{
    const List list = ListOf({"a", "b"});
    const QarIZebParm_var x = Values().CreateString("", "x");
    // One past the end is allowed: with two items, position 3 appends.
    EXPECT_EQ(list->InsertItem(3, x), S_OK);
    EXPECT_EQ(list->InsertItem(0, x), E_FAIL);
    // The list now has three items, so 5 would leave a gap and is refused, whereas 4 below still
    // appends.
    EXPECT_EQ(list->SetItem(5, x), E_FAIL);
    EXPECT_EQ(list->SetItem(1, x), S_OK);
    EXPECT_EQ(list->SetItem(4, nullptr), S_OK);
    EXPECT_EQ(Shown(list), "x b x null");
    QarBaseUnknown_var item;
    // S_FALSE marks a null item at a valid position. It counts as success for SUCCEEDED, so a
    // caller who needs an object must check the item too.
    EXPECT_EQ(list->GetItem(4, item), S_FALSE);
    EXPECT_EQ(list->GetItem(5, item), E_FAIL);
    // Removing what isn't there is no error and must leave the four items alone.
    for (const int outside : {-1, 0, 5}) EXPECT_EQ(list->RemoveItem(outside), S_OK);
    list->RemoveItem(4);
    EXPECT_EQ(Shown(list), "x b x");
    EXPECT_EQ(list->SetItem(0, list), E_FAIL); // never in itself
}

TEST(ListValue, ValuesAreFoundByValue)
{
    const List list = ListOf({"a", "b", "a"});
    const QarVar<TestBox> box = QarMake<TestBox>();
    list->SetItem(0, box);
    // A new parameter, not one of the list's own, so finding it proves that parameters are
    // compared by value.
    const QarIZebParm_var a = Values().CreateString("", "a");
    // The second argument is where the search starts. One before the list counts as the beginning,
    // 2 skips the first "a" and finds the one at 3, and one past the end finds nothing, which is
    // 0.
    EXPECT_EQ(list->GetIndexOfItem(a, -5), 1);
    EXPECT_EQ(list->GetIndexOfItem(a, 2), 3);
    EXPECT_EQ(list->GetIndexOfItem(a, 9), 0);
    EXPECT_EQ(list->GetIndexOfItem(box, 1), 4);
    // Boxes have no value to compare, so another box is not found although it is of the same
    // class.
    const QarVar<TestBox> other = QarMake<TestBox>();
    EXPECT_EQ(list->GetIndexOfItem(other, 1), 0);
}

TEST(ListValue, MovesItems)
{
    // The target is the position the item has afterwards: moving 1 to 3 turns "a b c d" into "b c
    // a d". With four items, 5 is accepted as well and means the end.
    const struct {
        int from, to;
        const char* result;
    } cases[] = {{1, 3, "b c a d"}, {4, 1, "d a b c"}, {2, 2, "a b c d"}, {2, 5, "a c d b"}};
    for (const auto& row : cases) {
        const List list = ListOf({"a", "b", "c", "d"});
        EXPECT_EQ(list->Reorder(row.from, row.to), S_OK);
        EXPECT_EQ(Shown(list), row.result);
        // The target may be one past the end but no further, while the source must be an existing
        // item; so 6 fails as a target and 5 as a source.
        for (const int outside : {0, 6}) EXPECT_EQ(list->Reorder(1, outside), E_FAIL);
        EXPECT_EQ(list->Reorder(5, 1), E_FAIL);
    }
}

TEST(ListValue, MayRefuseDuplicates)
{
    const List list = ListOf({"a", "b"});
    const QarBaseUnknown_var a = QarTake(list->GetItem(1)), c = Values().CreateString("", "c");
    // The same object enters twice while duplicates are still allowed.
    list->SetItem(0, a);
    list->AllowDuplicateElements(0);
    EXPECT_EQ(list->SetItem(0, a), E_FAIL);
    // Refused even though position 1 already holds this very item.
    EXPECT_EQ(list->SetItem(1, a), E_FAIL);
    // One "a" remains at position 1, so the item is still refused. It may come back once that one
    // is gone too.
    list->RemoveItem(3);
    EXPECT_EQ(list->SetItem(0, a), E_FAIL);
    list->RemoveItem(1);
    EXPECT_EQ(list->InsertItem(1, a), S_OK);
    EXPECT_EQ(list->SetItem(0, nullptr), S_OK);
    EXPECT_EQ(list->SetItem(0, c), E_FAIL); // a null item lets nothing more in
}

// Nothing looks through all items for each new one.
TEST(ListValue, FillsInReasonableTime)
{
    const List list = QarMake<QarZebList>();
    list->AllowDuplicateElements(0);
    const auto start = std::chrono::steady_clock::now();
    // The boxes are all different, so none is refused. Looking through the list for each would
    // take about 50,000 * 50,000 / 2 = 1.25 billion comparisons.
    for (int i = 0; i < 50'000; ++i) Append(list, QarMake<TestBox>());
    // Emptying the list is part of the measured time, so it must not search for each item either.
    list->Unset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    EXPECT_EQ(list->GetSize(), 0);
}

TEST(ListValue, KeepsItsType)
{
    const List list = QarMake<QarZebList>();
    // A box counts as a Feature and a real does not, so the type decides what may enter.
    list->SetListType("Feature");
    const QarIZebParm_var number = Values().CreateReal("", 1);
    const QarVar<TestBox> box = QarMake<TestBox>();
    EXPECT_EQ(list->SetItem(0, number), E_FAIL);
    EXPECT_EQ(list->SetItem(0, box), S_OK);
    EXPECT_EQ(QarTake(list->GetItem(1)), box);
    // A name that stands for no type closes the list even to the box it took before. UnsetListType
    // opens it to other items again.
    list->SetListType("NoType");
    EXPECT_EQ(list->SetItem(0, box), E_FAIL);
    list->UnsetListType();
    EXPECT_EQ(list->SetItem(0, number), S_OK);
}

TEST(ListValue, SortsWithAFunctionOfTheLanguage)
{
    const List list = Numbers({3, 1, 2, 1, 5});
    // No sorting expression is set yet, so there is nothing to compare with.
    EXPECT_EQ(list->Sort(), E_FAIL);
    Declare("<", &Less, QarParmDictionary::BooleanType);
    EXPECT_EQ(list->SetSortingExpression("<"), S_OK);
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(Shown(list), "1 1 2 3 5");
    // The failed call leaves the old name readable, yet Sort no longer works. A caller must
    // therefore heed this status and not rely on GetSortingExpression.
    EXPECT_EQ(list->SetSortingExpression("unknown"), E_FAIL);
    EXPECT_EQ(list->GetSortingExpression(), "<");
    EXPECT_EQ(list->Sort(), E_FAIL);
}

// A pair is sorted by the left one's word alone.
TEST(ListValue, EqualItemsChangePlaces)
{
    Declare("<", &Less, QarParmDictionary::BooleanType);
    const List list = Numbers({2, 1, 1});
    // Both items show as "1", so the objects themselves are kept to tell them apart.
    const QarBaseUnknown_var second = QarTake(list->GetItem(2)), third = QarTake(list->GetItem(3));
    list->SetSortingExpression("<");
    list->Sort();
    // 1 < 1 is false, which counts as "wrong order", so the equal items end up swapped. Code that
    // needs equal items to keep their order can't rely on this sort.
    EXPECT_EQ(QarTake(list->GetItem(1)), third);
    EXPECT_EQ(QarTake(list->GetItem(2)), second);
}

TEST(ListValue, SortingLosesNothing)
{
    // Answers as it likes.
    const auto contradict =
        +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*) {
            // Says yes on every third call, whatever the operands are, so the answers fit no
            // order. Sort must still come to an end.
            static int calls = 0;
            result->Valuate(QarZeb::Boolean(++calls % 3 == 0));
        };
    Declare("?", contradict, QarParmDictionary::BooleanType);
    const List list = QarMake<QarZebList>();
    // Refusing duplicates serves as a test of membership below: an item that can't be added again
    // is still in the list.
    list->AllowDuplicateElements(0);
    std::vector<QarBaseUnknown_var> items;
    for (int i = 0; i < 20; ++i) {
        items.push_back(Values().CreateReal("", i));
        // Every second item is a box, so the sort also meets objects that are not reals.
        if (i % 2) items.back() = QarMake<TestBox>();
        Append(list, items.back());
    }
    list->SetSortingExpression("?");
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(list->GetSize(), 20);
    for (const QarBaseUnknown_var& item : items) EXPECT_EQ(list->SetItem(0, item), E_FAIL); // still there
}

TEST(ListValue, FailedComparisonLeavesTheOrder)
{
    // The plus sign turns the lambda into a plain function pointer, the form in which the
    // evaluator takes its function. That works only while the lambda captures nothing.
    const auto fail = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {
        QarZebRaiseExc::Locate(__FILE__, __LINE__);
        QarZebRaiseExc::RaiseInvalidType();
    };
    const auto stop = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {
        (new QarZebStopEvaluationError(1))->raise();
    };
    Declare("fail", fail, QarParmDictionary::BooleanType);
    Declare("stop", stop, QarParmDictionary::BooleanType);
    const List list = Numbers({3, 1, 2});
    list->SetSortingExpression("fail");
    EXPECT_EQ(list->Sort(), E_FAIL);
    // A type error inside the comparison becomes E_FAIL, and the items stand as they did before
    // the sort.
    EXPECT_EQ(Shown(list), "3 1 2");
    // A request to stop the evaluation is not turned into a status: it passes through Sort to the
    // caller.
    list->SetSortingExpression("stop");
    EXPECT_THROW(list->Sort(), QarZebStopEvaluationError::ThrowSmartPtr);
}

TEST(ListValue, FoldsItsItems)
{
    Declare("+", &Add, QarParmDictionary::RealType);
    const List list = Numbers({1, 2, 4});
    QarIZebParm_var sum = Values().CreateReal("", 0);
    // Without an operation there is nothing to fold with, even though the list has items.
    EXPECT_EQ(list->GetOperationResult(sum), E_FAIL);
    list->SetOperation("+");
    EXPECT_EQ(list->GetOperationResult(sum), S_OK);
    EXPECT_EQ(sum->Show(), "7");
    // "+" is declared for reals, so a single item of another kind makes the whole fold fail.
    Append(list, QarMake<TestBox>());
    EXPECT_EQ(list->GetOperationResult(sum), E_FAIL);
    // An empty list has no result; it does not yield 0.
    list->RemoveAll();
    EXPECT_EQ(list->GetOperationResult(sum), E_FAIL);
}

TEST(ListValue, TakesOtherListsOnly)
{
    const List list = ListOf({"a", "b"}), other = ListOf({"c"});
    // Static because the callback must be a plain function and so can't capture a local variable.
    static int changes = 0;
    const auto count = +[](const char*, void*, QarNotification*, void*, int) { ++changes; };
    AddCallback(nullptr, list, QarIParmEvents_var(list)->GetChangeValueNotification(), count);
    const QarIZebParm_var parameter = list;
    // Giving a list its own value must neither empty it before copying nor tell listeners of a
    // change.
    parameter->ValuateObject(list);
    EXPECT_EQ(Shown(list), "a b");
    EXPECT_EQ(changes, 0);
    parameter->Valuate(QarIZebParm_var(other)->Value());
    EXPECT_EQ(Shown(list), "c");
    // Replacing the whole content is announced once.
    EXPECT_EQ(changes, 1);
    // Both lists now show "c", so a false result from Compare must not be read as "different".
    EXPECT_FALSE(list->Compare(QarIZebParm_var(other)->Value()));

    // Through the parameter and its value, a wrong type throws; through QarIValue the same mistake
    // returns E_FAIL and leaves the caller's number as it was.
    EXPECT_THROW(parameter->Valuate(1.0), QarZebInvalidType::ThrowSmartPtr);
    EXPECT_THROW(parameter->Value()->AsReal(), QarZebInvalidType::ThrowSmartPtr);
    int number = 7;
    EXPECT_EQ(QarIValue_var(list)->AsInteger(number), E_FAIL);
    EXPECT_EQ(number, 7);
}

TEST(ListConversion, ScalesLengths)
{
    QarIList_var list = QarMake<QarZebList>();
    const QarIZebType_var& length = QarParmDictionary::LengthType;
    // The plain numbers are taken in the unit the type is shown in, so 5 becomes 5mm, and reading
    // back gives 5 again.
    EXPECT_EQ(QarZebExprServices::FillQarIListWith(list, QarRawColldouble{5, 10}, length), S_OK);
    EXPECT_EQ(Shown(list), "5mm 10mm");
    // Filling adds to what the list holds: the two lengths are still there when the reals are read
    // below.
    QarZebExprServices::FillQarIListWith(list, QarListValQarUnicodeString{"a"});
    Append(list, QarMake<TestBox>());
    QarRawColldouble reals;
    QarListValQarUnicodeString texts;
    // Reading picks the items that fit and passes over the others, so the text and the box don't
    // make it fail.
    QarZebExprServices::FillListWithQarIList(reals, list, length);
    QarZebExprServices::FillListWithQarIList(texts, list);
    EXPECT_EQ(reals, (QarRawColldouble{5, 10}));
    EXPECT_EQ(texts, (QarListValQarUnicodeString{"a"}));
    // A null list is reported as a failure in both directions.
    list = NULL_var;
    EXPECT_EQ(QarZebExprServices::FillQarIListWith(list, texts), E_FAIL);
    EXPECT_EQ(QarZebExprServices::FillListWithQarIList(texts, list), E_FAIL);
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
        // The name arrives with its own bar, as the reference is split at the first one only:
        // "Colours|red|dark" gives the set "Colours" and the name "red|dark".
        if (!(set == "Colours" && name == "red|dark")) return E_FAIL;
        resource = Values().CreateString("", "#800000");
        return S_OK;
    }
    void ObjectEvaluated(const QarBaseUnknown_var&) override {}
};
// Ties the class to the type dictionary, through which the service finds it; without this line the
// lookup below would not reach GetResource above.
QAR_EXTENSION(TestResources, "QarZebTypeDictionary");
} // namespace

TEST(Resource, IsFoundBySetAndName)
{
    const auto find = [](const char* reference, QarUnicodeString& message) -> QarIZebParm_var {
        return QarZebExprServices::GetResource(reference, "AccessResource", message, NULL_var);
    };
    QarUnicodeString message;
    EXPECT_EQ(find("Colours|red|dark", message)->Show(), "#800000");
    EXPECT_FALSE(find("Colours|red", message));
    // SearchSubString gives a position, so 0 or more means that the message contains the text.
    EXPECT_GE(message.SearchSubString("The resource \"red\" of the set \"Colours\" was not found."), 0);
}

TEST(Resource, NeedsASetAndAName)
{
    // In turn: nothing at all, no bar, an empty set and an empty name.
    for (const char* reference : {"", "set", "|name", "set|"}) {
        // New for each reference, so the text of an earlier failure can't satisfy the check.
        QarUnicodeString message;
        EXPECT_FALSE(QarZebExprServices::GetResource(reference, "AccessResource", message, NULL_var));
        EXPECT_GE(message.SearchSubString("\"AccessResource\" must read: set, vertical bar, name."), 0);
    }
}
