/*
 * Checks the list as a value of the language: positions, search, duplicates, types, sorting,
 * folding and assignment. Helpers build lists from texts or numbers and show a list as one line,
 * so that a test can compare the whole order at once. Functions for sorting and folding are
 * declared in the dictionary under a name, which a list is then given as its sorting expression or
 * operation. Without one, sorting and folding fail.
 */
#include "ExpressionTree.h"
#include "QarCallbackManager.h"
#include "QarIParmEvents.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarUserStop.h"
#include "QarZebList.h"
#include "QarZebMethodDictionary.h"
#include "QarZebRaiseExc.h"
#include "QarZebStopEvaluationError.h"
#include "TestBox.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <chrono>

using namespace Tree;

namespace
{
using List = QarVar<QarZebList>;

// Position 0 stands for the end of the list.
HRESULT Append(const QarIList_var& list, const QarBaseUnknown_var& item) { return list->SetItem(0, item); }
// Returns a position counted from 1, or 0 if the item isn't found.
int Find(const QarIList_var& list, const QarBaseUnknown_var& item, int start = 1)
{
    return list->GetIndexOfItem(item, start);
}

List ListOf(std::initializer_list<const char*> texts)
{
    const List list = QarMake<QarZebList>();
    for (const char* text : texts) Append(list, Values().CreateString("", text));
    return list;
}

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
        const QarIZebParm_var parameter = item;
        text += (i > 1 ? " " : "") + (parameter ? parameter->Show() : item ? "object" : "null");
    }
    return text;
}

// Registers a function with two operands of the same type. The function finds them in its first
// argument, counted from 1, and puts its answer into the second. A name may be declared once for
// each type, as with "<" for reals and texts below.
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
    // Inserting is possible up to one position past the end, which is 3 here. SetItem likewise
    // replaces an item or appends right behind the last one: with three items 4 is accepted and 5
    // refused.
    EXPECT_EQ(list->InsertItem(3, x), S_OK);
    EXPECT_EQ(list->InsertItem(0, x), E_FAIL);
    EXPECT_EQ(list->SetItem(5, x), E_FAIL);
    EXPECT_EQ(list->SetItem(1, x), S_OK);
    EXPECT_EQ(list->SetItem(4, nullptr), S_OK);
    EXPECT_EQ(Shown(list), "x b x null");
    QarBaseUnknown_var item;
    // S_FALSE tells a null item from a position that doesn't exist.
    EXPECT_EQ(list->GetItem(4, item), S_FALSE);
    EXPECT_EQ(list->GetItem(5, item), E_FAIL);
    // Removing where there is nothing counts as done, so callers get no failure.
    for (const int outside : {-1, 0, 5}) EXPECT_EQ(list->RemoveItem(outside), S_OK);
    list->RemoveItem(4);
    EXPECT_EQ(Shown(list), "x b x");
}

TEST(ListValue, ValuesAreFoundByValue)
{
    const List list = ListOf({"a", "b", "a"});
    const QarVar<TestBox> box = QarMake<TestBox>();
    list->SetItem(0, box);
    const QarIZebParm_var a = Values().CreateString("", "a");
    // A start below 1 begins at the first item, and one past the end finds nothing.
    EXPECT_EQ(Find(list, a, -5), 1);
    EXPECT_EQ(Find(list, a, 2), 3);
    EXPECT_EQ(Find(list, a, 9), 0);
    EXPECT_EQ(Find(list, box), 4);
    const QarVar<TestBox> other = QarMake<TestBox>();
    // Objects are compared by identity, so another box of the same class isn't found.
    EXPECT_EQ(Find(list, other), 0);
    // A variable finds the object that it holds, and lists are no values.
    EXPECT_EQ(Find(list, Values().CreateObjectReference(box)), 4);
    const List inner = ListOf({"a"});
    // Replaces the first a by a list that contains one. The search doesn't look inside it, so the
    // next a is the one at 3.
    list->SetItem(1, inner);
    EXPECT_EQ(Find(list, a), 3);
    EXPECT_EQ(Find(list, inner), 1);
    EXPECT_EQ(Find(list, ListOf({"a"})), 0);
}

TEST(ListValue, TheUserCanStopASearch)
{
    const List list = ListOf({"a", "b"});
    const QarIZebParm_var sought = Values().CreateString("", "c");
    // The request is made before the search, which has to notice it even in a list of two items.
    QarUserStop::Ask();
    EXPECT_THROW(Find(list, sought), QarZebStopEvaluationError::ThrowSmartPtr);
    // The search leaves the request standing. Taking it back confirms that and keeps it from
    // stopping later tests.
    EXPECT_TRUE(QarUserStop::TakeBack());
}

TEST(ListValue, MovesItems)
{
    // The item is taken out first and then put in at the new position: from 1 to 3, "a b c d"
    // becomes "b c d" and then "b c a d". A target of 5 is one past the end and means the end; 6
    // is refused.
    const struct {
        int from, to;
        const char* result;
    } cases[] = {{1, 3, "b c a d"}, {4, 1, "d a b c"}, {2, 2, "a b c d"}, {2, 5, "a c d b"}};
    for (const auto& row : cases) {
        const List list = ListOf({"a", "b", "c", "d"});
        EXPECT_EQ(list->Reorder(row.from, row.to), S_OK);
        EXPECT_EQ(Shown(list), row.result);
        for (const int outside : {0, 6}) EXPECT_EQ(list->Reorder(1, outside), E_FAIL);
        // The source must be an existing item, so 5 isn't allowed here although it is as a target.
        EXPECT_EQ(list->Reorder(5, 1), E_FAIL);
    }
}

TEST(ListValue, MayRefuseDuplicates)
{
    const List list = ListOf({"a", "b"});
    const QarBaseUnknown_var a = QarTake(list->GetItem(1)), c = Values().CreateString("", "c");
    list->SetItem(0, a);
    // The second a is already in and stays. The ban applies to what comes later.
    list->AllowDuplicateElements(0);
    EXPECT_EQ(list->SetItem(0, a), E_FAIL);
    // Refused even though a is what stands at this position.
    EXPECT_EQ(list->SetItem(1, a), E_FAIL);
    // One a remains, so another is still refused. It isn't enough to forget an item when one of
    // its occurrences goes.
    list->RemoveItem(3);
    EXPECT_EQ(list->SetItem(0, a), E_FAIL);
    list->RemoveItem(1);
    // The last a was removed just before, so it may come in again and the list reads "a b".
    EXPECT_EQ(list->InsertItem(1, a), S_OK);
    EXPECT_EQ(list->SetItem(1, c), S_OK);
    EXPECT_EQ(list->SetItem(0, c), E_FAIL);
    EXPECT_EQ(list->SetItem(0, a), S_OK) << "since c has taken its place";
    EXPECT_EQ(Shown(list), "c b a");
    EXPECT_EQ(list->SetItem(0, nullptr), S_OK);
    EXPECT_EQ(Append(list, Values().CreateString("", "d")), E_FAIL) << "a null item lets nothing more in";
}

// A variable that holds a feature stands for it.
TEST(ListValue, KeepsFeaturesThemselves)
{
    const List list = QarMake<QarZebList>();
    const QarISpecObject_var feature = MakeStored("TestNut", nullptr, "Nut");
    const QarIZebParm_var variable = Values().CreateObjectReference(feature);
    list->AllowDuplicateElements(0);
    // The feature is stored in place of the variable, so the second attempt with the same variable
    // is a duplicate.
    EXPECT_EQ(list->SetItem(0, variable), S_OK);
    EXPECT_EQ(QarTake(list->GetItem(1)), feature);
    EXPECT_EQ(Find(list, variable), 1);
    EXPECT_EQ(list->SetItem(0, variable), E_FAIL);
}

TEST(ListValue, NeverHoldsItself)
{
    const List list = ListOf({"a"});
    EXPECT_EQ(list->SetItem(0, list), E_FAIL);
    // A variable that holds the list is looked through, so it can't bring the list into itself
    // either.
    EXPECT_EQ(Append(list, Values().CreateObjectReference(list)), E_FAIL);
    // list = List(list, "b") takes the former list in.
    const List pair = QarMake<QarZebList>();
    Append(pair, list);
    Append(pair, Values().CreateString("", "b"));
    // The pair contains the list that is being assigned, and plain copying would put the list into
    // itself. Its former content lives on in a separate list at position 1, which still shows "a".
    list->ValuateObject(pair);
    EXPECT_EQ(Shown(list), "List b");
    EXPECT_EQ(Shown(QarTake(list->GetItem(1))), "a");
}

TEST(ListValue, MayBeDeep)
{
    List list = QarMake<QarZebList>();
    // Builds a chain of 200,000 lists, each inside the next. Releasing it with one nested call for
    // each level could exhaust the stack.
    for (int i = 0; i < 200'000; ++i) {
        const List outer = QarMake<QarZebList>();
        Append(outer, list);
        list = outer;
    }
    list->RemoveAll();
    EXPECT_EQ(list->GetSize(), 0);
}

// Nothing looks through all items for each new one.
TEST(ListValue, FillsInReasonableTime)
{
    // Refusing duplicates requires a check for each new item. Comparing each of 50,000 boxes with
    // those before it would take about 1.25 billion comparisons, which the time limit is meant to
    // rule out.
    const List list = QarMake<QarZebList>();
    list->AllowDuplicateElements(0);
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 50'000; ++i) Append(list, QarMake<TestBox>());
    list->Unset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    EXPECT_EQ(list->GetSize(), 0);
}

TEST(ListValue, KeepsItsType)
{
    const List list = QarMake<QarZebList>();
    list->SetListType("Feature");
    const QarIZebParm_var number = Values().CreateReal("", 1);
    const QarVar<TestBox> box = QarMake<TestBox>();
    EXPECT_EQ(list->SetItem(0, number), E_FAIL);
    EXPECT_EQ(list->SetItem(0, box), S_OK);
    EXPECT_EQ(QarTake(list->GetItem(1)), box);
    // This type refuses even the box that was accepted a moment ago. Removing the type opens the
    // list to numbers again.
    list->SetListType("NoType");
    EXPECT_EQ(list->SetItem(0, box), E_FAIL);
    list->UnsetListType();
    EXPECT_EQ(list->SetItem(0, number), S_OK);
    // The list still holds the box from before. That doesn't keep the new type from accepting a
    // number.
    list->SetListType("Real");
    EXPECT_EQ(list->SetItem(0, number), S_OK);
    EXPECT_EQ(Append(list, Values().CreateString("", "a")), E_FAIL);
}

TEST(ListValue, SortsWithAFunctionOfTheLanguage)
{
    const List list = Numbers({3, 1, 2, 1, 5});
    EXPECT_EQ(list->Sort(), E_FAIL);
    Declare("<", &Less, QarParmDictionary::BooleanType);
    EXPECT_EQ(list->SetSortingExpression("<"), S_OK);
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(Shown(list), "1 1 2 3 5");
    // The former name is still reported after this failure, but the list no longer sorts. Callers
    // have to look at the result here and can't rely on the name.
    EXPECT_EQ(list->SetSortingExpression("unknown"), E_FAIL);
    EXPECT_EQ(list->GetSortingExpression(), "<");
    EXPECT_EQ(list->Sort(), E_FAIL);
}

// A pair is sorted by the left one's word alone.
TEST(ListValue, SortsWithTheFunctionOfItsType)
{
    // The plus turns the lambda into the plain function pointer that Declare takes. That works
    // because the lambda captures nothing.
    const auto isBefore =
        +[](QarListValQarBaseUnknown_var* texts, const QarIZebParm_var& result, const QarZebEvalContext*) {
            const auto text = [&](int i) { return QarIZebParm_var((*texts)[i])->Value()->AsString(); };
            result->Valuate(QarZeb::Boolean(text(1) < text(2)));
        };
    Declare("<", &Less, QarParmDictionary::BooleanType);
    Declare("<", isBefore, QarParmDictionary::BooleanType, QarParmDictionary::StringType);
    const List list = ListOf({"c", "a", "b"}), other = QarMake<QarZebList>();
    list->SetSortingExpression("<");
    // The expression was set before the type. The list must still end up with the function for
    // texts and not the one for reals.
    list->SetListType("String");
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(Shown(list), "a b c");
    // The copy sorts alike.
    list->Reorder(1, 3);
    other->ValuateObject(list);
    EXPECT_EQ(other->Sort(), S_OK);
    EXPECT_EQ(Shown(other), "a b c");
    // An assigned list without an expression clears the one that was there.
    other->ValuateObject(QarMake<QarZebList>());
    EXPECT_EQ(other->GetSortingExpression(), "");
}

TEST(ListValue, EqualItemsChangePlaces)
{
    Declare("<", &Less, QarParmDictionary::BooleanType);
    // The two ones are equal but distinct objects. Sorting must put the third item before the
    // second, so this order is fixed on purpose and a stable sort would fail here.
    const List list = Numbers({2, 1, 1});
    const QarBaseUnknown_var second = QarTake(list->GetItem(2)), third = QarTake(list->GetItem(3));
    list->SetSortingExpression("<");
    list->Sort();
    EXPECT_EQ(QarTake(list->GetItem(1)), third);
    EXPECT_EQ(QarTake(list->GetItem(2)), second);
}

TEST(ListValue, SortingLosesNothing)
{
    // Answers as it likes.
    const auto contradict =
        +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*) {
            // Says yes on each third call, whatever the operands are. std::sort must not be given
            // such a comparison, as its behaviour would be undefined.
            static int calls = 0;
            result->Valuate(QarZeb::Boolean(++calls % 3 == 0));
        };
    Declare("?", contradict, QarParmDictionary::BooleanType, QarZebContext::ObjectType);
    const List list = QarMake<QarZebList>();
    // With duplicates refused, a failing SetItem shows that an item is still in the list. Together
    // with the size of 20 this proves that none was lost or doubled.
    list->AllowDuplicateElements(0);
    std::vector<QarBaseUnknown_var> items;
    for (int i = 0; i < 20; ++i) {
        items.push_back(Values().CreateReal("", i));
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
    // An ordinary error becomes E_FAIL, and the list keeps the order it had. A stop by contrast
    // must pass through Sort and reach the caller.
    const auto fail = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {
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
    EXPECT_EQ(Shown(list), "3 1 2");
    list->SetSortingExpression("stop");
    EXPECT_THROW(list->Sort(), QarZebStopEvaluationError::ThrowSmartPtr);
}

TEST(ListValue, ComparisonsMayDoAnything)
{
    // Static, because the functions below are plain pointers and can't capture. Both are emptied
    // at the end so that no items outlive the test.
    static List list;
    static QarListValQarBaseUnknown_var answers;
    const auto clear =
        +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) { list->RemoveAll(); };
    const auto keep =
        +[](QarListValQarBaseUnknown_var* items, const QarIZebParm_var& result, const QarZebEvalContext* context) {
            Less(items, result, context);
            // Keeps the result object and empties the operands. Sorting must therefore use a new
            // result for each comparison and can't count on finding its operands again afterwards.
            answers.Append(result);
            items->RemoveAll();
        };
    const auto forget = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*) {
        result->Unset();
    };
    Declare("clear", clear, QarParmDictionary::BooleanType);
    Declare("keep", keep, QarParmDictionary::BooleanType);
    Declare("forget", forget, QarParmDictionary::BooleanType);
    list = Numbers({1, 2, 3});
    list->SetSortingExpression("forget");
    EXPECT_EQ(list->Sort(), S_OK);
    // A result without a value counts as no, so the items are treated as equal and change places
    // as in the test above.
    EXPECT_EQ(Shown(list), "3 2 1") << "nothing was lower";
    list->SetSortingExpression("keep");
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(Shown(list), "1 2 3");
    ASSERT_GE(answers.Size(), 2);
    EXPECT_FALSE(answers[1] == answers[2]);
    list->SetSortingExpression("clear");
    // The comparison empties the list while it is being sorted. Sort must fail and leave the list
    // empty, not put the former items back.
    EXPECT_EQ(list->Sort(), E_FAIL);
    EXPECT_EQ(list->GetSize(), 0);
    list = NULL_var;
    answers.RemoveAll();
}

TEST(ListValue, FoldsItsItems)
{
    // Folding combines the items one after another: 1 + 2 is 3, and 3 + 4 is 7.
    Declare("+", &Add, QarParmDictionary::RealType);
    const List list = Numbers({1, 2, 4});
    QarIZebParm_var sum = Values().CreateReal("", 0);
    EXPECT_EQ(list->GetOperationResult(sum), E_FAIL);
    list->SetOperation("+");
    EXPECT_EQ(list->GetOperationResult(sum), S_OK);
    EXPECT_EQ(sum->Show(), "7");
    // "+" is declared for reals, so a single box makes the whole result fail. An empty list has no
    // result either.
    Append(list, QarMake<TestBox>());
    EXPECT_EQ(list->GetOperationResult(sum), E_FAIL);
    list->RemoveAll();
    EXPECT_EQ(list->GetOperationResult(sum), E_FAIL);
}

TEST(ListValue, CountsNoTextAsNumber)
{
    // Fills the dictionary with the functions of the language, so "<" and "+" work here without
    // being declared.
    QarZebMethodDictionary::GetMethodDictionary()->Init(NULL_var);
    const List list = Numbers({3, 1});
    const QarIZebParm_var text = Values().CreateString("", "2");
    list->InsertItem(2, text);
    list->SetSortingExpression("<");
    list->SetOperation("+");
    // The text "2" isn't read as a number, so sorting fails and the order stays. Once it is
    // removed, 3 and 1 are sorted and add up to 4.
    EXPECT_EQ(list->Sort(), E_FAIL);
    EXPECT_EQ(Shown(list), "3 2 1");
    QarIZebParm_var sum = Values().CreateReal("", 0);
    EXPECT_EQ(list->GetOperationResult(sum), E_FAIL);
    list->RemoveItem(2);
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(Shown(list), "1 3");
    EXPECT_EQ(list->GetOperationResult(sum), S_OK);
    EXPECT_EQ(sum->Show(), "4");
}

TEST(ListValue, TakesOtherListsOnly)
{
    const List list = ListOf({"a", "b"}), other = ListOf({"c"});
    // Static, because the callback is a plain function and captures nothing.
    static int changes = 0;
    const auto count = +[](const char*, void*, QarNotification*, void*, int) { ++changes; };
    AddCallback(nullptr, list, QarIParmEvents_var(list)->GetChangeValueNotification(), count);
    const QarIZebParm_var parameter = list;
    // Assigning a list to itself must neither empty it nor report a change. Taking the content of
    // another list reports one change, however many items are exchanged.
    parameter->ValuateObject(list);
    EXPECT_EQ(Shown(list), "a b");
    EXPECT_EQ(changes, 0);
    parameter->Valuate(QarIZebParm_var(other)->Value());
    EXPECT_EQ(Shown(list), "c");
    EXPECT_EQ(changes, 1);
    // Lists compare by identity: both hold "c" now and still aren't equal.
    EXPECT_FALSE(list->Compare(QarIZebParm_var(other)->Value()));

    EXPECT_THROW(parameter->Valuate(1.0), QarZebInvalidType::ThrowSmartPtr);
    EXPECT_THROW(parameter->Value()->AsReal(), QarZebInvalidType::ThrowSmartPtr);
}

TEST(ListValue, IsAValueWithoutPlainReadings)
{
    const List list = ListOf({"a"});
    const QarIValue_var value = list;
    // The variables start with a value of their own to show that a failed reading leaves them
    // untouched. The variants that return the value directly throw instead.
    int integer = 7;
    double real = 7;
    QarUnicodeString text = "7";
    QarZeb::Boolean truth = QarZeb::True;
    EXPECT_EQ(value->AsInteger(integer), E_FAIL);
    EXPECT_EQ(value->AsReal(real), E_FAIL);
    EXPECT_EQ(value->AsString(text), E_FAIL);
    EXPECT_EQ(value->AsBoolean(truth), E_FAIL);
    EXPECT_TRUE(integer == 7 && real == 7 && text == "7" && truth == QarZeb::True);
    EXPECT_THROW(value->AsInteger(), QarZebInvalidType::ThrowSmartPtr);
    EXPECT_THROW(value->AsString(), QarZebInvalidType::ThrowSmartPtr);
    QarBaseUnknown_var object;
    EXPECT_EQ(value->AsObject(object), S_OK);
    EXPECT_EQ(object, list);
    EXPECT_TRUE(value->Compare(value));
    EXPECT_FALSE(value->Compare(QarIValue_var(ListOf({"a"}))));
    value->SetReadOnly(QarZeb::True);
    EXPECT_TRUE(value->IsReadOnly());
    value->Unset();
    EXPECT_EQ(list->GetSize(), 0);
    // An empty list still counts as set, unlike a parameter that has lost its value.
    EXPECT_TRUE(value->IsSet());
}
