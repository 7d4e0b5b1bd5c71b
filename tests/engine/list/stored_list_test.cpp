/*
 * Exercises lists that are stored in documents: their edits, the values they keep, their news to
 * listeners, and their way through undo, files and documents that open and close. Most tests
 * compare the text that Items makes of a list with an expected one, and count news with TakeNews
 * or the features kept for values with CountFeatures. The fixture StoredList supplies a document
 * with four reals and an empty list, while SummedList spreads an item, a list and a formula over
 * up to three documents. At the end, RandomLists edits two lists at random and compares them with
 * recorded states after undo, redo and reopening.
 */
#include "DrivingText.h"
#include "KnownDocument.h"
#include "LifeCycleObject.h"
#include "OwnProcess.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarDuvList.h"
#include "QarError.h"
#include "QarIParmEvents.h"
#include "QarIValue.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebSpecKeys.h"
#include "QarZebUsrFactory.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <functional>
#include <stdexcept>

namespace
{
// Has no name and belongs to no list yet. A list that takes it keeps a copy, so later changes to
// this parameter don't reach the list.
QarIZebParm_var Real(double value) { return QarZebUsrFactory::Current()->CreateReal("", value); }

// Names of the items, and values of those without one.
std::string Items(const QarIList_var& list)
{
    std::string items;
    for (int i = 1; i <= list->GetSize(); ++i) {
        const QarIZebParm_var item = QarTake(list->GetItem(i));
        // An empty handle means that there is no item to be had or that it is no parameter; it is
        // shown as a dash.
        const bool isNamed = item && QarISpecObject_var(item)->GetName().GetLengthInChar();
        // Only lists without a name are opened up. A named one is shown by its name, which also
        // ends the recursion when named lists hold each other.
        const QarIList_var inner = isNamed ? NULL_var : item;
        // A list of a, the value 2.5, an unnamed list of 3 and an object that is no parameter
        // gives "a 2.5 (3) -".
        items += (i > 1 ? " " : "") + (!item     ? "-"
                                       : isNamed ? std::string(item->Name().CastToCharPtr())
                                       : inner   ? "(" + Items(inner) + ")"
                                                 : std::string(item->Show().CastToCharPtr()));
    }
    return items;
}

// Counts the news it hears and can answer the next one with a single action, so that tests can
// edit or throw in the middle of a notification.
struct Follower : public virtual QarBaseUnknown {
    QAR_CLASS(Follower, QarBaseUnknown)
  public:
    void Hear(const char*, void*, QarNotification*, void*, int)
    {
        ++news;
        // The action is taken out before it runs. If it changes the list and so causes further
        // news, it isn't started again.
        if (const auto once = std::exchange(act, nullptr)) once();
    }
    int news = 0;
    std::function<void()> act;
};

void Delete(const LifeCycleObject_var& feature) { feature->remove(0); }

QarIList_var AddList(QarDocument& document, const char* name)
{
    const QarISpecObject_var made = QarIZebParmFactory_var(document.Containers().front())->CreateList(name);
    // Find searches below this root, so without this line the list couldn't be found by its name.
    document.GetLiteralsRoot()->Append(made);
    return made;
}

// The length x in one document, a list that holds it in another, and a formula in a third that makes its sum the total.
// They may be the same.
struct SummedList {
    // The item is appended before the formula is made, so the total starts with the value of x,
    // which is 1.
    SummedList(QarDocument& ofItem, QarDocument& ofList, QarDocument& ofTotal)
        : x(MakeLength(ofItem, "x", 1)), total(MakeLength(ofTotal, "total", 0)), list(AddList(ofList, "Items"))
    {
        EXPECT_EQ(list->SetItem(0, x->GetImpl(0)), S_OK);
        // The formula text can name the list only if it is among the candidates, as it may lie in
        // another document than the formula.
        QarListValQarBaseUnknown_var candidates{list, total};
        const QarIZebRelationFactory_var factory = ofTotal.Containers().front();
        const QarIParmPublisher_var root = ofTotal.GetLiteralsRoot();
        root->Append(factory->CreateFormula("", "", "", total, &candidates, "Items.Sum()", root, QarZeb::True));
    }

    // Structured bindings in the tests unpack the members in this order: x, total, list.
    const QarIZebParm_var x, total;
    const QarIList_var list;
};

QarIZebParm_var Find(QarDocument& document, const char* name)
{
    return QarZebFindChildParameter(document.GetLiteralsRoot(), name);
}

// A document with a list and some parameters that it may hold.
class StoredList : public testing::Test
{
  protected:
    // The parameters and the list are made by the member initialisers. Closing the step here keeps
    // their creation apart from what a test undoes.
    StoredList() { Get().CloseUndoStep(); }

    QarDocument& Get() const { return document.Get(); }
    QarIList_var AddList(const char* name) { return ::AddList(Get(), name); }
    void ExpectToFollowItems();

    // Searches from the first position and gives 0 if nothing equal is found. Values match by what
    // they are worth, not by identity.
    int IndexOf(const QarIZebParm_var& item) { return list->GetIndexOfItem(item, 1); }
    // Parameters that lists keep for values.
    int CountFeatures() const
    {
        int features = 0;
        for (const auto& container : Get().Containers())
            container->ForEach([&](QarSpecObject& feature) { features += !!QarIList_var(feature.GetFather()); });
        return features;
    }
    // Appends to what is already there rather than replacing it, and ends the undo step so that
    // the next edit has one of its own.
    void Fill(std::initializer_list<QarIZebParm_var> items)
    {
        for (const QarIZebParm_var& item : items) EXPECT_EQ(list->SetItem(0, item), S_OK);
        Get().CloseUndoStep();
    }

    // What the list has told of a new value since the last look.
    int TakeNews()
    {
        // The first call only subscribes and gives 0, so a test calls it once before the change
        // that it wants to count. Later calls give the count and reset it.
        if (!follower) {
            follower = QarMake<Follower>();
            AddCallback(follower, list, QarIParmEvents_var(list)->GetChangeValueNotification(), &Follower::Hear);
        }
        return std::exchange(follower->news, 0);
    }

    KnownDocument document;
    // Stays with the list to which it was first subscribed. A test that gets its list anew after
    // that must empty this handle.
    QarVar<Follower> follower;
    // Members are made in the order of their declaration, so these and the list have to stand
    // below the document.
    const QarIZebParm_var a = document.AddReal("a", 1), b = document.AddReal("b", 2), c = document.AddReal("c", 3),
                          d = document.AddReal("d", 4);
    QarIList_var list = AddList("Items");
};
// Runs under two settings of the event service, so it may only rely on the public behaviour. The
// list goes from "a b a 7" through "b a 8" and "b c 8" to "c 8".
void StoredList::ExpectToFollowItems()
{
    const QarIZebParm_var size = QarISpecAttrAccess_var(list)->GetSpecObject(QARZEB_SPECKEY_ListSize);
    Fill({a, b, a, Real(7)});
    EXPECT_EQ(ValueOf(size), 4);
    TakeNews();
    a->Valuate(11.0);
    EXPECT_EQ(TakeNews(), 1) << "though it stands there twice";
    // A value that the list keeps for itself is followed like a parameter from outside.
    QarIZebParm_var(QarTake(list->GetItem(4)))->Valuate(8.0);
    EXPECT_EQ(TakeNews(), 1);
    EXPECT_EQ(list->RemoveItem(1), S_OK);
    EXPECT_EQ(TakeNews(), 1);
    a->Valuate(12.0);
    EXPECT_EQ(TakeNews(), 1) << "it still has a place";
    // This overwrites the last place of a, so its changes must no longer be told.
    EXPECT_EQ(list->SetItem(2, c), S_OK);
    TakeNews();
    a->Valuate(13.0);
    EXPECT_EQ(TakeNews(), 0) << "no longer";

    // Now b stands at positions 1 and 2. Deleting it clears both places but is told once.
    EXPECT_EQ(list->InsertItem(1, b), S_OK);
    TakeNews();
    Delete(b);
    EXPECT_EQ(Items(list), "c 8") << "at every position";
    EXPECT_EQ(TakeNews(), 1);
    EXPECT_EQ(ValueOf(size), 2);
}

} // namespace

TEST_F(StoredList, KeepsItsItemsInOrder)
{
    Fill({a, b, c, d});
    struct Edit {
        // The lambdas below capture nothing, so they convert to plain function pointers.
        HRESULT (*run)(const QarIList_var& list, const QarIZebParm_var& x);
        HRESULT status;
        const char* items;
    };
    const QarIZebParm_var x = document.AddReal("x", 5);
    // Each row starts from the result of the one before, so rows can't be moved or dropped alone.
    // Inserting works from 1 to one past the end: 7 is fine with six items, 9 fails with seven.
    // Removing at a position that doesn't exist succeeds and changes nothing, whereas moving there
    // fails. Setting refuses an empty item, the list itself and position 8 of six.
    for (const auto& [run, status, items] : std::initializer_list<Edit>{
             {[](auto&l, auto&x) { return l->InsertItem(1, x); }, S_OK, "x a b c d"},
             {[](auto&l, auto&x) { return l->InsertItem(3, x); }, S_OK, "x a x b c d"},
             {[](auto&l, auto&x) { return l->InsertItem(7, x); }, S_OK, "x a x b c d x"},
             {[](auto&l, auto&x) { return l->InsertItem(9, x); }, E_FAIL, "x a x b c d x"},
             {[](auto&l, auto&x) { return l->InsertItem(0, x); }, E_FAIL, "x a x b c d x"},
             {[](auto&l, auto&) { return l->RemoveItem(1); }, S_OK, "a x b c d x"},
             {[](auto&l, auto&) { return l->RemoveItem(7); }, S_OK, "a x b c d x"},
             {[](auto&l, auto&) { return l->RemoveItem(0); }, S_OK, "a x b c d x"},
             {[](auto&l, auto&) { return l->Reorder(2, 4); }, S_OK, "a b c x d x"},
             {[](auto&l, auto&) { return l->Reorder(6, 1); }, S_OK, "x a b c x d"},
             {[](auto&l, auto&) { return l->Reorder(2, 7); }, E_FAIL, "x a b c x d"},
             {[](auto&l, auto&x) { return l->SetItem(2, x); }, S_OK, "x x b c x d"},
             {[](auto&l, auto&) { return l->SetItem(2, nullptr); }, E_FAIL, "x x b c x d"},
             {[](auto&l, auto&) { return l->SetItem(1, l->GetImpl(0)); }, E_FAIL, "x x b c x d"},
             {[](auto&l, auto&x) { return l->SetItem(8, x); }, E_FAIL, "x x b c x d"},
             {[](auto&l, auto&) { return l->RemoveAll(); }, S_OK, ""},
         }) {
        const std::string before = Items(list);
        EXPECT_EQ(run(list, x), status) << before;
        EXPECT_EQ(Items(list), items) << before;
    }
}

TEST_F(StoredList, KeepsValuesAsParametersOfItsOwn)
{
    const QarIZebParm_var value = Real(2.5);
    Fill({a, value, Real(3)});
    // The list has taken a copy, so its second item stays at 2.5.
    value->Valuate(9.0);
    EXPECT_EQ(Items(list), "a 2.5 3");
    EXPECT_EQ(IndexOf(Real(3)), 3);
    EXPECT_EQ(IndexOf(Real(9)), 0);
    const QarISpecObject_var own = QarTake(list->GetItem(2));
    EXPECT_EQ(own->GetFather(), list);

    // It goes with its last place.
    const int features = CountFeatures();
    // An item whose father is already this list gets a second place, not another copy: "2.5 a 2.5
    // 3". Removing position 3 therefore leaves the feature in use at position 1.
    EXPECT_EQ(list->InsertItem(1, own), S_OK);
    EXPECT_EQ(list->RemoveItem(3), S_OK);
    EXPECT_EQ(Items(list), "2.5 a 3");
    EXPECT_EQ(CountFeatures(), features);
    // Overwriting the last place deletes the feature, and the count falls by one.
    EXPECT_EQ(list->SetItem(1, b), S_OK);
    EXPECT_EQ(Items(list), "b a 3");
    EXPECT_EQ(CountFeatures(), features - 1);
}

TEST_F(StoredList, FollowsItsItems) { ExpectToFollowItems(); }

TEST_F(StoredList, IsFollowedByListsAroundItAlsoWhenAListenerThrows)
{
    const QarIZebParm_var total = document.AddReal("Total", 0);
    const QarIList_var outer = AddList("Outer");
    Fill({a});
    EXPECT_EQ(outer->SetItem(0, list), S_OK);
    // The rule reaches the inner list only through Outer, so a change of a has to travel over both
    // lists to the total.
    document.AddRule("let l (List) l = Outer.GetItem(1) Total = l.Sum()");
    // Creates the follower; before this call there is none to receive an action.
    TakeNews();
    follower->act = [] { throw std::runtime_error("a listener's own"); };
    // The exception of the listener comes out at the caller, but the total must have been brought
    // up to date all the same.
    EXPECT_THROW(a->Valuate(5.0), std::runtime_error);
    EXPECT_EQ(ValueOf(total), 5);
}

TEST_F(StoredList, FollowsItsItemsThroughTheEventServiceOfFeatures)
{
    // If the helper says that the test has run in a process of its own, nothing is left to do
    // here. The variable below is thus never set for the other tests.
    if (HasRunInOwnProcess()) return;
    setenv("QarDuvList_BadSubscriptions", "", 1);
    ExpectToFollowItems();
}

// Documents that aren't parts may use features of others.
TEST(StoredListOfADrawing, FollowsItemsOfADocumentThatClosesAndOpens)
{
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("items.drw"), ownFile = folder.Path("list.drw");
    QarDocument *items = QarDocumentServices::New("QarDrawing"), *document = QarDocumentServices::New("QarDrawing");
    // The item lies in one drawing, the list and its total in the other.
    const auto [x, total, list] = SummedList(*items, *document, *document);
    x->Valuate(2.0);
    EXPECT_EQ(ValueOf(total), 2);

    QarDocumentServices::SaveAs(items, file);
    QarDocumentServices::SaveAs(document, ownFile);
    QarDocumentServices::Remove(items);
    // While the drawing of the item is closed, the list keeps the place but has nothing to give
    // for it.
    EXPECT_EQ(list->GetSize(), 1);
    EXPECT_FALSE(QarTake(list->GetItem(1)));
    items = QarDocumentServices::Open(file);
    // The parameter is looked up by name, since the earlier handle belongs to the document that
    // was removed.
    Find(*items, "x")->Valuate(3.0);
    EXPECT_EQ(ValueOf(total), 3);

    document->EnableUndo(1);
    // Undo brings the list back while the drawing is open. Closing and opening it once more shows
    // that the restored list still waits for its item.
    Delete(list);
    document->CloseUndoStep();
    document->Undo();
    QarDocumentServices::Remove(items);
    items = QarDocumentServices::Open(file);
    Find(*items, "x")->Valuate(5.0);
    EXPECT_EQ(ValueOf(total), 5) << "also once its deletion is undone";

    QarDocumentServices::Remove(document);
    QarDocumentServices::Remove(items);
    // Opens the drawing with the list first, so that the list has to wait for an item that isn't
    // loaded yet.
    document = QarDocumentServices::Open(ownFile);
    items = QarDocumentServices::Open(file);
    Find(*items, "x")->Valuate(4.0);
    EXPECT_EQ(ValueOf(Find(*document, "total")), 4);
    for (QarDocument* each : {document, items}) QarDocumentServices::Remove(each);
}

TEST(StoredListOfAProduct, FollowsItemsThatHaveChangedWhileADocumentWasClosed)
{
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("items.part"), ownFile = folder.Path("list.product");
    QarDocument *items = QarDocumentServices::New("QarPart"), *document = QarDocumentServices::New("QarProduct");
    const QarIZebParm_var x = SummedList(*items, *document, *document).x;
    QarDocumentServices::SaveAs(items, file);
    QarDocumentServices::SaveAs(document, ownFile);

    QarDocumentServices::Remove(document);
    // The product is closed at this moment and hears nothing. Its file still has the total 1, so
    // the right value can only come from a new evaluation on opening.
    x->Valuate(2.0);
    document = QarDocumentServices::Open(ownFile);
    EXPECT_EQ(ValueOf(Find(*document, "total")), 2);

    // The change to 2 was never saved, so the reopened part has 1 again and the total has to go
    // back with it.
    QarDocumentServices::Remove(items); // with its former value
    items = QarDocumentServices::Open(file);
    EXPECT_EQ(ValueOf(Find(*document, "total")), 1);
    for (QarDocument* each : {document, items}) QarDocumentServices::Remove(each);
}

TEST(StoredListOfAProduct, TellsThatAnItemIsBackWhenAnotherOneHasGoneMeanwhile)
{
    const TestFolder folder;
    QarDocument *items = QarDocumentServices::New("QarPart"), *others = QarDocumentServices::New("QarPart"),
                *document = QarDocumentServices::New("QarProduct");
    // Saves before removing, because each of these documents is opened again from its file.
    const auto close = [&](QarDocument* part, const char* file) {
        QarDocumentServices::SaveAs(part, folder.Path(file));
        QarDocumentServices::Remove(part);
    };
    const QarIZebParm_var list = AddList(*document, "Items"), copy = AddList(*document, "Copy");
    // The relation appends x to the list and is then deleted, which leaves the list free to be
    // edited directly below.
    Delete(Drive(*document, list, "%2.Append(%1)", true, {MakeLength(*others, "x", 1)}));
    close(QarDocumentServices::New("QarPart"), "unrelated");
    QarDocument* unrelated = QarDocumentServices::Open(folder.Path("unrelated"));
    QarIList_var(list)->SetItem(0, MakeLength(*items, "y", 2)->GetImpl(0));
    close(items, "items");
    // The part with y is closed, so x is the only item present when it goes. The list still has to
    // remember the place of y.
    Delete(Find(*others, "x"));
    // Copies the list while y is away. Opening its part must therefore set off this relation, or
    // the copy would stay empty.
    Drive(*document, copy, "%1", false, {list});
    items = QarDocumentServices::Open(folder.Path("items"));
    EXPECT_EQ(QarIList_var(copy)->GetSize(), 1);
    for (QarDocument* each : {document, items, others, unrelated}) QarDocumentServices::Remove(each);
}

TEST(StoredListOfAProduct, HasNoStepOfUndoForAnItemThatWasDeletedInAPart)
{
    QarDocument *items = QarDocumentServices::New("QarPart"), *document = QarDocumentServices::New("QarProduct");
    const QarISpecObject_var x = SummedList(*items, *document, *document).x;
    document->EnableUndo(1);
    // Deletes the item in the part. The list and the total in the product change as a consequence,
    // yet the product must not record a step of its own for that.
    x->Remove(x);
    EXPECT_EQ(ValueOf(Find(*document, "total")), 0);
    EXPECT_FALSE(document->CloseUndoStep());
    for (QarDocument* each : {document, items}) QarDocumentServices::Remove(each);
}

// Its items a, b, c and d lie in a part each, x in the product itself.
TEST(StoredListOfAProduct, HasItemsThatReturnWhereTheyStood)
{
    // Deleted items leave a place to which undo brings them back. With "-c -a +c" the list goes
    // from "a b c d" over "b d" to "b c d". With "-d * +d" an x is appended meanwhile, and d still
    // returns right after c, giving "a b c d x". After b is deleted and a is moved to the end, b
    // comes back before c.
    const struct {
        // A star runs the edit of the case on the list in the product.
        const char *steps, *items; // - deletes an item, + undoes that
        std::function<void(QarIList&, const QarIZebParm_var&)> edit = {};
    } cases[] = {
        {"-c -a +c", "b c d"},
        {"-c -a +c +a", "a b c d"},
        {"-a -c +a", "a b d"},
        {"-a -c +a +c", "a b c d"},
        {"-b -a -d -c +b +d +a +c", "a b c d"},
        {"-b * +b", "x a b c d", [](QarIList& list, const auto& x) { list.InsertItem(1, x); }},
        {"-d * +d", "a b c d x", [](QarIList& list, const auto& x) { list.SetItem(0, x); }},
        {"-c * +c", "b c d", [](QarIList& list, const auto&) { list.RemoveItem(1); }},
        {"-b * +b", "b c d a", [](QarIList& list, const auto&) { list.Reorder(1, 3); }},
    };
    for (const auto& [steps, items, edit] : cases) {
        SCOPED_TRACE(steps);
        QarDocument* product = QarDocumentServices::New("QarProduct");
        const QarIList_var list = AddList(*product, "Items");
        std::map<char, QarDocument*> parts;
        for (const char* name : {"a", "b", "c", "d"}) {
            QarDocument* part = parts[*name] = QarDocumentServices::New("QarPart");
            list->SetItem(0, MakeLength(*part, name, 1)->GetImpl(0));
            // Undo is enabled only now, with the item made and in the list, so what Undo takes
            // back later is the deletion.
            part->EnableUndo(1);
        }
        const QarIZebParm_var x = MakeLength(*product, "x", 1);
        // Walks over single characters. Letters and blanks match none of the signs, and the letter
        // after a sign selects the part.
        for (const char* step = steps; *step; ++step) {
            if (*step == '*') edit(*list, x);
            if (*step == '-') Delete(Find(*parts[step[1]], std::string(1, step[1]).c_str()));
            if (*step == '+') parts[step[1]]->Undo();
        }
        EXPECT_EQ(Items(list), items);
        for (const auto& [name, part] : parts) QarDocumentServices::Remove(part);
        QarDocumentServices::Remove(product);
    }
}

// The parameters that the other list holds stay where they are.
TEST(StoredListOfAPart, CopiesTheValuesOfAListInAnotherOne)
{
    // The rule for L makes five items, of which the first is x itself. K lies in another part and
    // can't hold x, so it gets the other four, "2 wide true (3)". The later items are expected
    // once x is 10, which turns 2*x into 20 and 3*x into 30.
    const struct {
        const char *rule, *items, *laterItems;
    } cases[] = {
        {"K = L", "2 wide true (3)", "20 wide true (30)"},
        {"K = L + L", "2 wide true (3) 2 wide true (3)", "20 wide true (30) 20 wide true (30)"},
        {"K = L K.ReorderItem(4, 1)", "(3) 2 wide true", "(30) 20 wide true"},
        {"K = List(L.GetItem(5), 7)", "(3) 7", "(30) 7"},
        {"let i = 2 K.RemoveAll() for i while i <= L.Size() { K.Append(L.GetItem(i)) }", "2 wide true (3)",
         "20 wide true (30)"},
        {"K = List(L.GetItem(5).Filter(\"Real\", \"x > 0\"))", "(3)", "(30)"},
    };
    for (const auto& [rule, items, laterItems] : cases) {
        SCOPED_TRACE(rule);
        const TestFolder folder;
        KnownDocument source, user;
        const QarIZebParm_var x = source.AddReal("x", 1), other = user.AddReal("Other", 1);
        const QarIList_var list = AddList(source.Get(), "L");
        source.AddRule("L = List(x, 2*x, \"wide\", true, List(3*x))");
        const auto shown = [&] { return Items(user.Find("K")); };
        AddList(user.Get(), "K");
        // Separates the making of K from the rule, so the single Undo below takes back the rule
        // and leaves an empty K.
        user.Get().CloseUndoStep();
        user.AddRule(rule, {list});
        EXPECT_EQ(shown(), items);
        user.Get().CloseUndoStep();

        EXPECT_TRUE(user.Get().Undo());
        EXPECT_EQ(shown(), "");
        EXPECT_TRUE(user.Get().Redo());
        EXPECT_EQ(shown(), items);
        x->Valuate(10.0);
        EXPECT_EQ(shown(), laterItems);
        QarDocumentServices::SaveAs(&source.Get(), folder.Path("source.part"));
        // The source stays open while the user document is closed and opened. The change of x
        // after that shows that the copy still follows the list.
        user.SaveAndReopen();
        EXPECT_EQ(shown(), laterItems);
        x->Valuate(1.0);
        EXPECT_EQ(shown(), items);
    }
}

TEST_F(StoredList, IsTheSameWhileOnlyParametersOfOtherPartsChange)
{
    KnownDocument other;
    const QarIZebParm_var x = other.AddReal("x", 1);
    const QarIList_var source = ::AddList(other.Get(), "Source");
    other.AddRule("Source = List(x, 2, List(x, 3))");
    document.AddRule("Items = Source", {source});
    // x is left out at both levels, in the list and in the list within it.
    EXPECT_EQ(Items(list), "2 (3)");
    TakeNews();
    x->Valuate(5.0);
    // The source list changes, but nothing that Items has taken from it does, so nothing may be
    // told.
    EXPECT_EQ(TakeNews(), 0);
}

// Of the document itself and of another one.
TEST(StoredLists, AreSearchedForTheValueThatAParameterHas)
{
    // Goes through the four ways in which the list and the parameter can lie in the document of
    // the rule or in another one.
    for (const bool isOwnList : {true, false})
        for (const bool isOwnParameter : {true, false}) {
            SCOPED_TRACE(testing::Message() << isOwnList << isOwnParameter);
            KnownDocument document, other;
            const QarIList_var sizes = AddList((isOwnList ? document : other).Get(), "Sizes");
            (isOwnList ? document : other).AddRule("Sizes = List(1mm, 2mm, 3mm)");
            // Lengths are given in metres here: 0.002 is the 2mm at position 2, and 0.003 the 3mm
            // at position 3.
            const QarIZebParm_var width = (isOwnParameter ? document : other).AddLength("Width", 0.002);
            const QarIZebParm_var place = document.AddReal("Place", 0);
            document.AddRule("Place = Sizes.IndexOf(Width, 1)", {sizes, width});
            EXPECT_EQ(ValueOf(place), 2);
            width->Valuate(0.003);
            EXPECT_EQ(ValueOf(place), 3);
            // The value 3mm moves from position 3 to 2. The rule has to notice the edit of the
            // list though the parameter hasn't changed.
            sizes->RemoveItem(1);
            EXPECT_EQ(ValueOf(place), 2);
        }
}

// Formulas there read parameters of other documents through proxies, which keep the last value, but no list.
TEST(StoredListOfAProduct, IsReadByFormulasOfOthersWhileItIsThere)
{
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("list.product"), otherFile = folder.Path("total.product");
    QarDocument *document = QarDocumentServices::New("QarProduct"), *other = QarDocumentServices::New("QarProduct");
    // Only the total and its formula lie in the other product.
    const auto [x, total, list] = SummedList(*document, *document, *other);
    EXPECT_EQ(ValueOf(total), 1);
    x->Valuate(2.0);
    EXPECT_EQ(ValueOf(total), 2);

    QarDocumentServices::SaveAs(document, file);
    QarDocumentServices::SaveAs(other, otherFile);
    for (QarDocument* each : {document, other}) QarDocumentServices::Remove(each);
    other = QarDocumentServices::Open(otherFile);
    // The document of the list isn't open yet, and the total keeps the last value, 2, instead of
    // falling to 0.
    EXPECT_EQ(ValueOf(Find(*other, "total")), 2);
    document = QarDocumentServices::Open(file);
    Find(*document, "x")->Valuate(3.0);
    EXPECT_EQ(ValueOf(Find(*other, "total")), 3);
    for (QarDocument* each : {document, other}) QarDocumentServices::Remove(each);
}

TEST_F(StoredList, SurvivesUndoAndFiles)
{
    Fill({a, b, Real(7)});
    Delete(b);
    Get().CloseUndoStep();
    EXPECT_EQ(list->RemoveAll(), S_OK);
    Get().CloseUndoStep();
    Delete(list);
    Get().CloseUndoStep();
    // Takes back three steps one after the other: deleting the list, emptying it, and deleting b.
    // The list is looked up each time, as it may not be relied on to be the same object.
    for (const char* items : {"", "a 7", "a b 7"}) {
        EXPECT_TRUE(Get().Undo());
        list = document.Find("Items");
        EXPECT_EQ(Items(list), items);
    }
    // Does the deletion of b again, after which the restored list must still follow a.
    EXPECT_TRUE(Get().Redo());
    EXPECT_EQ(Items(list), "a 7");
    TakeNews();
    a->Valuate(5.0);
    EXPECT_EQ(TakeNews(), 1);
    b->Valuate(5.0);

    document.SaveAndReopen();
    list = document.Find("Items");
    // The old follower was subscribed to the list before reopening. Without this line TakeNews
    // wouldn't subscribe to the new one.
    follower = NULL_var;
    EXPECT_EQ(Items(list), "a 7");
    TakeNews();
    document.Find("a")->Valuate(6.0);
    EXPECT_EQ(TakeNews(), 1);
    Delete(document.Find("a"));
    EXPECT_EQ(Items(list), "7");
    EXPECT_EQ(CountFeatures(), 1) << "that of the list";
}

TEST_F(StoredList, HasNoStepOfUndoForAnItemThatItRefuses)
{
    Fill({a, b});
    EXPECT_EQ(list->SetListType("Real"), S_OK);
    Get().CloseUndoStep();
    a->Valuate(5.0);
    Get().CloseUndoStep();
    // Leaves a step that can be redone. A new step recorded by the refused edits would cost it, so
    // the Redo below is a second check.
    EXPECT_TRUE(Get().Undo());
    const QarIZebParm_var text = QarZebUsrFactory::Current()->CreateString("", "wide");
    EXPECT_EQ(list->SetItem(1, text), E_FAIL);
    EXPECT_EQ(list->InsertItem(1, text), E_FAIL);
    EXPECT_FALSE(Get().CloseUndoStep());
    EXPECT_TRUE(Get().Redo());
    EXPECT_EQ(ValueOf(a), 5);
}

TEST_F(StoredList, TakesTheItemsOfAnotherList)
{
    Fill({a, Real(2), Real(3)});
    const QarIZebParm_var first = list, second = AddList("Second");
    // The parameter a is shared by both lists, while 2 and 3 are copied. Emptying the first list
    // therefore takes nothing from the second.
    second->Valuate(first->Value());
    EXPECT_EQ(Items(second), "a 2 3");
    list->RemoveAll();
    EXPECT_EQ(Items(second), "a 2 3") << "values belong to one list each";

    // Also of itself, in a list that is made in an evaluation.
    const QarIList_var volatileList = QarZebUsrFactory::Current()->CreateList("");
    // The first of these is an item that second itself keeps. It must be read before the old
    // contents are cleared away.
    for (const QarIZebParm_var& item : {QarIZebParm_var(QarTake(QarIList_var(second)->GetItem(3))), b, Real(4)})
        volatileList->SetItem(0, item);
    second->ValuateObject(volatileList);
    EXPECT_EQ(Items(second), "3 b 4");

    // It can't hold itself, but what it was.
    volatileList->RemoveAll();
    // Second is about to take a list that holds second. It gets a list of its former items
    // instead, so it doesn't contain itself.
    volatileList->SetItem(0, second->GetImpl(0));
    second->ValuateObject(volatileList);
    const QarIList_var former = QarTake(QarIList_var(second)->GetItem(1));
    EXPECT_EQ(Items(former), "3 b 4");
    // The new value is an item of the very list that is overwritten, so it has to live until its
    // items have been taken over.
    second->ValuateObject(former);

    // Neither a number nor a real parameter is a list. Both calls throw, and the contents checked
    // at the end are unchanged.
    EXPECT_THROW(second->Valuate(1.0), QarError::ThrowSmartPtr);
    EXPECT_THROW(second->ValuateObject(a), QarError::ThrowSmartPtr);
    second->ValuateObject(second);
    EXPECT_EQ(Items(second), "3 b 4");
}

// So a formula that copies a growing list doesn't make all items anew each time.
TEST_F(StoredList, KeepsTheItemsWithWhichAnotherListBegins)
{
    Fill({a, Real(2), Real(3), Real(4)});
    const QarIZebParm_var first = list, second = AddList("Second");
    // Gives the object at a position, so that identity can be compared and not just the value
    // shown.
    const auto item = [&](int position) {
        return QarBaseUnknown_var(QarTake(QarIList_var(second)->GetItem(position)));
    };
    second->Valuate(first->Value());
    const QarBaseUnknown_var two = item(2), three = item(3);
    const int features = CountFeatures();
    const QarIZebParm_var five = Real(5), integer = QarZebUsrFactory::Current()->CreateInteger("", 2);
    // First becomes "a 2 5". Second can keep a and 2 and needs a new feature from position 3 on.
    EXPECT_EQ(list->SetItem(3, five), S_OK);
    EXPECT_EQ(list->RemoveItem(4), S_OK);
    second->Valuate(first->Value());
    EXPECT_EQ(Items(second), "a 2 5");
    EXPECT_EQ(item(2), two);
    EXPECT_NE(item(3), three);
    // Each list kept three values before (2, 3 and 4) and keeps two now (2 and 5), so the sum
    // falls from 6 to 4.
    EXPECT_EQ(CountFeatures(), features - 2) << "one less in each list";

    // The integer 2 looks the same as the real 2 in Items. The type has to be compared as well, or
    // second would keep its old real.
    EXPECT_EQ(list->SetItem(2, integer), S_OK);
    EXPECT_EQ(list->SetItem(0, b), S_OK);
    second->Valuate(first->Value());
    EXPECT_EQ(Items(second), "a 2 5 b");
    EXPECT_EQ(QarIZebParm_var(item(2))->Type(), QarParmDictionary::IntegerType) << "an equal value of another type";
}

TEST_F(StoredList, RefusesWhatItHoldsAlready)
{
    Fill({a, b});
    list->AllowDuplicateElements(0);
    EXPECT_EQ(list->SetItem(0, a), E_FAIL);
    EXPECT_EQ(list->InsertItem(1, b), E_FAIL);
    EXPECT_EQ(list->SetItem(1, a), S_OK) << "where it is";
    EXPECT_EQ(list->SetItem(1, b), E_FAIL);
    // From "c a b" the next line removes a. It may then be appended once more, so the list must
    // have forgotten it.
    EXPECT_EQ(list->InsertItem(1, c), S_OK);
    EXPECT_EQ(list->RemoveItem(2), S_OK);
    EXPECT_EQ(list->SetItem(0, a), S_OK) << "again";
    EXPECT_EQ(Items(list), "c b a");
}

TEST_F(StoredList, HasTheFirstPlaceOfAnItemGivenToAnotherOne)
{
    Fill({a, b, a, Real(7)});
    TakeNews();
    // The rows build on each other, starting from "a b a 7". Only the first of two equal places is
    // given away. Replacing a by itself succeeds without news. The value 9 isn't in the list, so
    // Replace fails though the new element would be valid, while the list itself is no valid
    // element.
    const struct {
        QarBaseUnknown_var element, old;
        bool isValid;
        HRESULT status;
        const char* items;
        int news;
    } cases[] = {
        {c, a, true, S_OK, "c b a 7", 1},         {d, Real(7), true, S_OK, "c b a d", 1},
        {Real(5), b, true, S_OK, "c 5 a d", 1},   {a, a, true, S_OK, "c 5 a d", 0},
        {b, Real(9), true, E_FAIL, "c 5 a d", 0}, {list, a, false, E_FAIL, "c 5 a d", 0},
    };
    const QarIReplace_var replacing = list;
    for (const auto& [element, old, isValid, status, items, news] : cases) {
        SCOPED_TRACE(items);
        QarUnicodeString message;
        // Neither 0 nor 1, so the comparison shows that the call has set it.
        int valid = -1;
        // A copy, so that the call works on a handle of its own and the table stays as it is.
        QarBaseUnknown_var given = element;
        EXPECT_EQ(replacing->IsElementValidForReplace("", element, message, valid, old), S_OK);
        EXPECT_EQ(valid, isValid);
        EXPECT_EQ(replacing->Replace("", given, old), status);
        EXPECT_EQ(Items(list), items);
        EXPECT_EQ(TakeNews(), news);
    }
}

TEST_F(StoredList, ListsMayHoldEachOther)
{
    const QarIList_var lists[] = {list, AddList("Second"), AddList("Third"), AddList("Fourth"), AddList("Fifth")};
    // Each list takes the four others and refuses itself, which makes many circles. Neither
    // following changes nor telling of them may run round these for ever.
    for (const QarIList_var& each : lists)
        for (const QarIList_var& other : lists) EXPECT_EQ(each->SetItem(0, other->GetImpl(0)) == S_OK, each != other);
    EXPECT_EQ(lists[1]->SetItem(0, a), S_OK);
    TakeNews();
    a->Valuate(5.0);
    EXPECT_EQ(TakeNews(), 1) << "though it comes many ways";
}

TEST_F(StoredList, FormulasAndRulesUseIt)
{
    // Sum and size are followed through each edit. After Fill the sum is 10+2+3+4 = 19, and
    // without b it is 17.
    const QarIZebParm_var sum = document.AddReal("Sum", 0), size = document.AddReal("Number", 0);
    Fill({a, b});
    document.AddFormula(sum, "Items.Sum()");
    document.AddFormula(size, "Items.Size()");
    const auto results = [&] { return std::pair(ValueOf(sum), ValueOf(size)); };
    EXPECT_EQ(results(), std::pair(3.0, 2.0));
    a->Valuate(10.0);
    EXPECT_EQ(results(), std::pair(12.0, 2.0));
    Fill({c, Real(4)});
    EXPECT_EQ(results(), std::pair(19.0, 4.0));
    Delete(b);
    EXPECT_EQ(results(), std::pair(17.0, 3.0));
    // Ends the step with the deletion, so that Undo brings back b alone and the sum is 19 again.
    Get().CloseUndoStep();
    EXPECT_TRUE(Get().Undo());
    EXPECT_EQ(results(), std::pair(19.0, 4.0));
    // The rule replaces the four items by a, 1.5 and d, so the sum is 10+1.5+4 = 15.5.
    document.AddRule("Items = List(a, 1.5) Items.Append(d)");
    EXPECT_EQ(Items(list), "a 1.5 d");
    EXPECT_EQ(results(), std::pair(15.5, 3.0));
    // The rule runs again and starts with a new list, so d isn't appended a second time.
    a->Valuate(1.0);
    EXPECT_EQ(Items(list), "a 1.5 d");
    EXPECT_EQ(results(), std::pair(6.5, 3.0));

    document.SaveAndReopen();
    document.Find("d")->Valuate(0.0);
    EXPECT_EQ(ValueOf(document.Find("Sum")), 2.5);
}

// Hosts can do that: a text can't name the value.
TEST_F(StoredList, LeadsToTheFormulaThatComputesAValueInIt)
{
    const QarIZebParm_var sum = document.AddReal("Sum", 0);
    Fill({a, Real(2)});
    document.AddFormula(sum, "Items.Sum()");
    // The second item becomes the result of a formula: with b at 5 it is 10, and with a at 1 the
    // sum is 11.
    document.AddFormula(QarTake(list->GetItem(2)), "2*b");
    b->Valuate(5.0);
    EXPECT_EQ(ValueOf(sum), 11);
    // b would depend on Sum, Sum on the second item and that item on b. This circle is found only
    // if the search goes through the list into its items.
    EXPECT_FALSE(document.AddFormula(b, "Sum")->IsActivated()) << "it depends on its own result";
}

TEST_F(StoredList, LeavesItsItemsToFormulasWhenItIsDeleted)
{
    const QarIZebParm_var sum = document.AddReal("Sum", 0);
    Fill({a, Real(2)});
    document.AddFormula(sum, "Items.Sum()");
    Delete(list);
    a->Valuate(10.0);
    // The formula still adds up a and the value 2 that the deleted list had kept: 10+2.
    EXPECT_EQ(ValueOf(sum), 12);
}

TEST_F(StoredList, SortsAndFolds)
{
    Fill({c, a, Real(2.5), d, b});
    EXPECT_EQ(list->Sort(), E_FAIL) << "by nothing";
    list->SetSortingExpression("<");
    // Sorting moves items that the list already holds, and the ban on duplicates mustn't get in
    // its way.
    list->AllowDuplicateElements(0);
    TakeNews();
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(Items(list), "a b 2.5 c d");
    EXPECT_GT(TakeNews(), 0);
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(TakeNews(), 0) << "nothing changes";
    // Changing a value doesn't sort the list again; a goes to the end only with the next call of
    // Sort.
    a->Valuate(9.0);
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(Items(list), "b 2.5 c d a");
    list->SetSortingExpression(">");
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(Items(list), "a d c 2.5 b");

    QarIZebParm_var result = Real(0);
    // Without an operation there is no result. With "+" it is 9+4+3+2.5+2 = 20.5, and 11.5 once a
    // is removed from the front.
    EXPECT_EQ(list->GetOperationResult(result), E_FAIL);
    list->SetOperation("+");
    EXPECT_EQ(list->GetOperationResult(result), S_OK);
    EXPECT_EQ(ValueOf(result), 20.5);
    list->RemoveItem(1);
    EXPECT_EQ(list->GetOperationResult(result), S_OK);
    // Reads the result that the list stores in an attribute, beside the one handed to the caller.
    const auto kept = [&] {
        const QarISpecAttrAccess_var attributes = list;
        return attributes->GetSpecObject(attributes->GetKey(QarDuvList::sOperationResult));
    };
    EXPECT_EQ(ValueOf(kept()), 11.5);
    list->SetItem(0, Get().Root()); // no parameter
    // The root has no value to add or compare. Both calls fail and leave the order and the stored
    // result as they were.
    EXPECT_EQ(list->GetOperationResult(result), E_FAIL);
    EXPECT_EQ(list->Sort(), E_FAIL);
    EXPECT_EQ(Items(list), "d c 2.5 b -");
    EXPECT_EQ(ValueOf(kept()), 11.5);
}

TEST_F(StoredList, ItemsHaveItsType)
{
    const QarIZebParm_var length = document.AddLength("length", 0.02);
    Fill({length, a});
    // The list holds a, which is a real, so it can't become a list of lengths before a is removed.
    EXPECT_EQ(list->SetListType("Length"), E_FAIL);
    EXPECT_EQ(list->LockListType(), E_FAIL) << "of no type";
    list->RemoveItem(2);
    EXPECT_EQ(list->SetListType("Length"), S_OK);
    // The refused text below is a value that the list would have to copy, so the count shows
    // whether a copy stays behind.
    const int features = CountFeatures();
    EXPECT_EQ(list->InsertItem(1, a), E_FAIL);
    EXPECT_EQ(list->SetItem(0, QarZebUsrFactory::Current()->CreateString("", "text")->GetImpl(0)), E_FAIL);
    EXPECT_EQ(CountFeatures(), features) << "no copy is left";
    EXPECT_EQ(list->InsertItem(1, QarZebUsrFactory::Current()->CreateLength("", 0.03)->GetImpl(0)), S_OK);
    EXPECT_EQ(Items(list), "30mm length");
    EXPECT_EQ(list->LockListType(), S_OK);
    EXPECT_TRUE(list->IsListTypeLocked());

    // Another list brings its own type.
    const QarIZebParm_var texts = AddList("Texts");
    QarIList_var(texts)->SetListType("String");
    // The type changes from String to Length along with the items, but the lock on the type of the
    // source isn't taken over.
    texts->ValuateObject(list);
    EXPECT_EQ(Items(texts), "30mm length");
    EXPECT_EQ(QarIList_var(texts)->GetListType(), "Length");
    EXPECT_FALSE(QarIList_var(texts)->IsListTypeLocked());
}

TEST_F(StoredList, HasNamesAndRightsAsAParameter)
{
    const QarIZebParm_var parameter = list;
    const QarIZebNaming_var naming = list;
    const QarIAlias_var alias = list;
    EXPECT_EQ(parameter->Name(), "Items");
    EXPECT_FALSE(parameter->IsNamed());
    alias->SetAlias("Holes");
    EXPECT_EQ(naming->Name(), "Holes");
    EXPECT_EQ(parameter->Name(), "Holes");
    EXPECT_TRUE(parameter->IsNamed());
    // The internal role keeps the name given on creation, whatever the alias says.
    EXPECT_EQ(parameter->InternalRole(), "Items");
    EXPECT_EQ(document.Find("Holes"), parameter);
    naming->Rename("Bolts");
    EXPECT_EQ(parameter->Name(), "Bolts");
    naming->SetComment("of the flange");
    EXPECT_EQ(naming->Comment(), "of the flange");
    EXPECT_EQ(naming->Type(), QarParmDictionary::ListType);

    // Pairs a stored number with the answers expected for it. The loop writes the number straight
    // into the attribute, which checks the reading apart from the setters.
    struct Word {
        int number;
        QarIZebParm::UserAccessMode access;
        bool isLocked, isHidden, isConstant, isReadOnly, isShown;
    };
    const QarISpecAttrAccess_var attributes = list;
    // The attribute doesn't exist at first. SetConst below brings it into being, so the loop can
    // ask for its key.
    EXPECT_FALSE(attributes->GetKey("Rrights"));
    parameter->SetConst(QarZeb::True);
    for (const Word& word : {Word{63, QarIZebParm::ParmUser, true, true, false, false, false},
                             {71, QarIZebParm::ParmRead, true, true, true, true, false},
                             {2, QarIZebParm::ParmNormal, false, false, false, false, true},
                             {13, QarIZebParm::ParmUser, false, false, true, true, true},
                             {0, QarIZebParm::ParmInvisible, false, false, false, true, false}}) {
        SCOPED_TRACE(word.number);
        attributes->SetInteger(attributes->GetKey("Rrights"), word.number);
        EXPECT_EQ(parameter->UserAccess(), word.access);
        EXPECT_EQ(list->IsListTypeLocked(), word.isLocked);
        EXPECT_EQ(parameter->IsHidden(), word.isHidden);
        EXPECT_EQ(parameter->IsConst(), word.isConstant);
        EXPECT_EQ(parameter->IsReadOnly(), word.isReadOnly);
        EXPECT_EQ(QarINavigateFilter_var(list)->IsShown(nullptr), word.isShown);
    }
    attributes->SetInteger(attributes->GetKey("Rrights"), 43);
    parameter->SetUserAccess(QarIZebParm::ParmRead);
    // From 43 to 41 only the part of value 2 is cleared; the rest of the number has to survive a
    // change of access.
    EXPECT_EQ(attributes->GetInteger(attributes->GetKey("Rrights")), 41);
    parameter->SetUserAccess(QarIZebParm::ParmWrite);
    EXPECT_EQ(attributes->GetInteger(attributes->GetKey("Rrights")), 41) << "no such mode";

    const QarIValue_var value = list;
    parameter->SetUserAccess(QarIZebParm::ParmNormal);
    value->SetReadOnly(QarZeb::False);
    // Allowing writes mustn't change a mode in which writing was possible already.
    EXPECT_EQ(parameter->UserAccess(), QarIZebParm::ParmNormal) << "it could be written";
    value->SetReadOnly(QarZeb::True);
    int integer = 0;
    QarBaseUnknown_var object;
    // The same failed conversion is reported in two ways: as a status with an output argument, and
    // as an exception without one.
    EXPECT_EQ(value->AsInteger(integer), E_FAIL);
    EXPECT_THROW(value->AsInteger(), QarError::ThrowSmartPtr);
    EXPECT_EQ(value->AsObject(object), S_OK);
    EXPECT_EQ(object, list);
    EXPECT_TRUE(value->IsReadOnly());
}

TEST_F(StoredList, TakesEditsOfThoseThatHearOfIt)
{
    Fill({d, c, b, a});
    list->SetSortingExpression("<");
    TakeNews();
    // Runs inside the notification that Sort sends, so the list loses an item while Sort is still
    // at work.
    follower->act = [&] { Delete(a); };
    EXPECT_EQ(list->Sort(), S_OK);
    EXPECT_EQ(Items(list), "b c d");
    follower->act = [&] { list->RemoveAll(); };
    // The list is emptied in answer to the very append made here, which still has to end with
    // S_OK.
    Fill({Real(2)});
    EXPECT_EQ(Items(list), "");
}

TEST_F(StoredList, KnowsWhatItHoldsWithoutItsSubscriptions)
{
    Fill({a, Real(7)});
    const QarIZebParm_var own = QarTake(list->GetItem(2));
    // The value 7 now stands at positions 2 and 3 as one feature.
    Fill({own});
    const QarIZebManageUndo_var events = list;
    TakeNews();
    events->SuppressEvents();
    a->Valuate(5.0);
    EXPECT_EQ(TakeNews(), 0);
    // Without subscriptions the list still has to count its places, so that 7 isn't deleted while
    // it stands at the other one.
    EXPECT_EQ(list->RemoveItem(2), S_OK);
    EXPECT_EQ(Items(list), "a 7");
    list->AllowDuplicateElements(0);
    EXPECT_EQ(list->SetItem(0, a), E_FAIL);
    events->RestoreEvents();
    // Drops whatever was told when events came back, so that only the change of a is counted
    // below.
    TakeNews();
    a->Valuate(6.0);
    EXPECT_EQ(TakeNews(), 1);
}

TEST_F(StoredList, ACopyIsAListOfItsOwn)
{
    Fill({a, Real(7), b});
    const QarISpecObject_var made = QarISpecObject_var(list)->Instanciate("Copy", Get().Containers().front());
    Get().GetLiteralsRoot()->Append(made);
    // From here the fixture works on the copy. The follower doesn't exist yet, so the next
    // TakeNews subscribes to the copy and not to the original.
    const QarIList_var original = std::exchange(list, made);
    EXPECT_EQ(Items(list), "a 7 b");
    TakeNews();
    a->Valuate(5.0);
    EXPECT_EQ(TakeNews(), 1);
    const auto size = [](const QarIList_var& of) {
        return ValueOf(QarISpecAttrAccess_var(of)->GetSpecObject(QARZEB_SPECKEY_ListSize));
    };
    // Only the original loses its 7. The copy has a value and a size of its own, hence 2 against
    // 3.
    EXPECT_EQ(original->RemoveItem(2), S_OK);
    EXPECT_EQ(Items(list), "a 7 b");
    EXPECT_EQ(std::pair(size(original), size(list)), std::pair(2.0, 3.0));
    Delete(original);
    // The copy must hear of this deletion by itself, as the original is already gone.
    Delete(b);
    EXPECT_EQ(Items(list), "a 7");
    EXPECT_EQ(size(list), 2);
    EXPECT_EQ(CountFeatures(), 1);
}

namespace
{
// Two lists, edited at random together with what they hold. Each size and each sum is that of the present items.
class RandomLists
{
  public:
    // The seed decides the first values and items too, so the same seed gives the same start. Each
    // list begins with one item and gets a formula for its sum.
    explicit RandomLists(unsigned seed) : random_(seed)
    {
        for (const char* name : {"a", "b", "c", "d", "e", "f"}) document_.AddReal(name, Below(9));
        for (const char* name : {"Items", "Other"}) {
            AddList(document_.Get(), name)->SetItem(0, AnyParameter()->GetImpl(0));
            const std::string sum = std::string(name) + "Sum", body = std::string("0 + ") + name + ".Sum()";
            document_.AddFormula(document_.AddReal(sum.c_str(), 0), body.c_str());
        }
        ForgetSteps();
    }

    // Changes the coming choices and leaves the document as it is.
    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    // Empty when all is as it should be.
    std::string Step()
    {
        static const struct {
            // Relative to a total of 25, so that about four steps in five are edits.
            int weight;
            void (RandomLists::*change)();
        } changes[] = {
            {20, &RandomLists::Edit}, {2, &RandomLists::Undo}, {2, &RandomLists::Redo}, {1, &RandomLists::Reopen}};
        (this->*ChooseByWeight(changes, random_).change)();
        const std::string now = State();
        if (document_.Get().CloseUndoStep()) {
            // A new step ends the possibility to redo. With five states and present_ at 2, the
            // first three are kept and the new one gets index 3, where present_ then points.
            states_.resize(++present_);
            states_.push_back(now);
        }
        // If no step was recorded, the state must equal the recorded one. A change that undo
        // doesn't know of shows up here.
        Compare("now", now);
        return fault_;
    }
    const std::string& Steps() const { return steps_; }

  private:
    // Gives 0 to count - 1, so count must be above 0.
    int Below(int count) { return static_cast<int>(random_() % count); }
    void Note(const std::string& step) { steps_ += step + "\n"; }
    void Compare(const std::string& what, const std::string& state)
    {
        // Faults are collected and never cleared, so each later Step reports them again.
        if (state != states_[present_]) fault_ += what + ":\n" + state + "instead of:\n" + states_[present_];
    }

    // Each list with its items.
    std::string State()
    {
        // Also checks the lists while describing them, and adds to the faults if the size or the
        // sum is off.
        std::string state;
        for (const std::string name : {"Items", "Other"}) {
            const QarIList_var list = document_.Find(name.c_str());
            const QarIZebParm_var size = QarISpecAttrAccess_var(list)->GetSpecObject(QARZEB_SPECKEY_ListSize);
            // Values are whole numbers from 0 to 8, so the sums are exact and can be compared
            // without a tolerance.
            double sum = 0;
            for (int i = 1; i <= list->GetSize(); ++i) sum += ValueOf(QarTake(list->GetItem(i)));
            state += name + ": " + Items(list) + "\n";
            if (ValueOf(size) != list->GetSize()) fault_ += name + " has another size\n";
            if (ValueOf(document_.Find((name + "Sum").c_str())) != sum) fault_ += name + " has another sum\n";
        }
        return state;
    }
    void ForgetSteps()
    {
        // Turning undo off and on drops the recorded steps. The one state left is then the start,
        // from which Undo must fail.
        document_.Get().EnableUndo(0);
        document_.Get().EnableUndo(1);
        states_ = {State()};
        present_ = 0;
    }

    QarIZebParm_var AnyParameter()
    {
        // Picks one of nine letters, of which at most a to f have a parameter. For the others, and
        // for those deleted meanwhile, a new value is made.
        const QarIZebParm_var parameter = document_.Find(std::string(1, static_cast<char>('a' + Below(9))).c_str());
        return parameter ? parameter : Real(Below(9));
    }

    // Steps

    void Edit()
    {
        // Both handles can mean the same list, so a list is also edited with items and values of
        // its own.
        const QarIList_var edited = document_.Find(Below(3) ? "Items" : "Other"), other = document_.Find("Other");
        // Reaches from 0 to one past the last position, so edits outside the list are tried as
        // well.
        const int size = edited->GetSize(), position = Below(size + 2);
        // One time in three this is the first item of Other, which may be a value kept there. It
        // is empty if Other is, hence the checks below.
        const QarIZebParm_var item = Below(3) ? AnyParameter() : QarIZebParm_var(QarTake(other->GetItem(1)));
        // Empty if the position lies outside the list.
        const QarIZebParm_var inside = QarTake(edited->GetItem(position));
        const auto note = [&](const char* step) {
            Note(std::string(edited == other ? "Other: " : "Items: ") + step + " " + std::to_string(position));
        };
        // Eleven equal chances: setting and inserting have two each, and the default is left with
        // the number 10.
        switch (Below(11)) {
        case 0:
        case 1:
            note("set");
            if (item) edited->SetItem(position, item->GetImpl(0));
            break;
        case 2:
        case 3:
            note("insert at");
            if (item) edited->InsertItem(position, item->GetImpl(0));
            break;
        case 4:
            note("remove");
            edited->RemoveItem(position);
            break;
        case 5:
            note("move");
            edited->Reorder(position, Below(size + 1));
            break;
        case 6:
            note("sort");
            edited->SetSortingExpression(Below(2) ? "<" : ">");
            edited->Sort();
            break;
        case 7:
            note("take those of Other");
            QarIZebParm_var(edited)->ValuateObject(other);
            break;
        case 8:
            note("change the value of");
            if (inside) inside->Valuate(double(Below(9)));
            break;
        case 9:
            note("perhaps delete");
            // Deletes one time in three, so that the parameters don't run out too soon. The item
            // may stand in the other list too, which then has to drop it.
            if (inside && !Below(3)) Delete(inside);
            break;
        default:
            note("allow duplicates or not");
            edited->AllowDuplicateElements(Below(2));
        }
    }
    void Undo()
    {
        Note("undo");
        // Undo has to succeed exactly when a recorded state lies before the present one. At the
        // start it must refuse.
        if (document_.Get().Undo() != (present_ > 0)) fault_ += "undo doesn't know its steps\n";
        present_ -= present_ > 0;
        Compare("undone", State());
    }
    void Redo()
    {
        Note("redo");
        // True while states lie behind the present one, that is, after an Undo with no new step
        // since.
        const bool isUndone = present_ + 1 < states_.size();
        if (document_.Get().Redo() != isUndone) fault_ += "redo doesn't know its steps\n";
        present_ += isUndone;
        Compare("redone", State());
    }
    void Reopen()
    {
        Note("save and open again");
        document_.SaveAndReopen();
        // Has to come before ForgetSteps, which replaces the recorded states by the present one
        // and would leave nothing to compare with.
        Compare("opened again", State());
        ForgetSteps();
    }

    std::mt19937 random_;
    KnownDocument document_;
    std::vector<std::string> states_; // one for each step that was done or undone
    // Index of the state in which the document should be now. Those before it can be undone, those
    // after it redone.
    std::size_t present_ = 0;
    std::string steps_, fault_;
};
} // namespace

// The helper is given only the type, so it has to work through the public members: the
// constructor, ChooseFrom, Step and Steps.
TEST(RandomLists, StayInStepWithWhatTheyHoldAndAreTakenBack) { RunRandomSeries<RandomLists>({20, 30}, {1000, 100}); }
