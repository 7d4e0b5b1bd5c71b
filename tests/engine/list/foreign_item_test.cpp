/*
 * Checks lists whose items lie in another document than the list. In a product such items stay
 * linked when the rule that put them there is removed and the documents are closed and opened
 * again. In a part the rules that would take them are refused with a message that advises a value
 * such as 1*Width, while InsertItem still takes them. Most of the tests use a plane whose rules
 * can name a parameter of the wing; the others build their documents by hand. What the user was
 * told is emptied when it is read, so the order of those reads matters.
 */
#include "DrivingText.h"
#include "QarDocumentServices.h"
#include "QarError.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarZebChildParameter.h"
#include "QarZebValueServices.h"
#include "ShownBoxes.h"
#include "SumRelation.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

// Lists that hold parameters of other documents.

namespace
{
using Parameters = QarListValQarBaseUnknown_var;

// The plane has two lists, Sizes and Others, and the wing a Width of 20mm.
class Plane : public TestFolder
{
  public:
    // The type makes the plane a product or a part, on which the outcome depends. The wing is a
    // part in either case.
    explicit Plane(const char* type) : plane_(QarDocumentServices::New(type))
    {
        MakeLength(*wing_, "Width", 0.02);
        MakeLength(*plane_, "Own", 0.001);
        MakeLength(*plane_, "Sum", 0);
        for (const char* name : {"Sizes", "Others"})
            Root()->Append(QarIZebParmFactory_var(plane_->Containers().front())->CreateList(name));
    }
    ~Plane()
    {
        for (QarDocument* document : {plane_, wing_}) QarDocumentServices::Remove(document);
    }

    QarIZebParm_var Find(const char* name) const { return QarZebFindChild(plane_->Root(), name, IID_QarIZebParm); }
    QarIZebParm_var Width() const { return QarZebFindChild(wing_->Root(), "Width", IID_QarIZebParm); }
    // Gives the rule the foreign Width and four parameters of the plane as candidates, so a body
    // can use these five names. The rule is returned so that a test can remove it again.
    QarISpecObject_var AddRule(const char* body) const
    {
        Parameters candidates{Width()};
        for (const char* name : {"Own", "Sum", "Sizes", "Others"}) candidates.Append(Find(name));
        const QarIZebRelationFactory_var factory = plane_->Containers().front();
        const QarISpecObject_var rule = factory->CreateProgram("", "", "", &candidates, body, Root(), QarZeb::True);
        Root()->Append(rule);
        return rule;
    }
    // Saves the wing first, so that it has a file when the plane that refers to it is written. The
    // plane alone is closed and opened, which replaces plane_: parameters of the plane found
    // earlier belong to the removed document and must be looked up again. A failed save ends this
    // function but not the test that called it, and plane_ then stays as it was.
    void SaveAndReopen()
    {
        ASSERT_EQ(QarDocumentServices::SaveAs(wing_, Path("wing")), S_OK);
        ASSERT_EQ(QarDocumentServices::SaveAs(plane_, Path("plane")), S_OK);
        QarDocumentServices::Remove(plane_);
        plane_ = QarDocumentServices::Open(Path("plane"));
    }
    // Counts what the plane keeps to reach into other documents. The count should fall to 0 once
    // no list holds a foreign item.
    int CountProxies() const
    {
        Parameters proxies;
        plane_->FindContainer("QarJuxProxyCont")->ListMembers("QarIProxyObject", proxies);
        return proxies.Size();
    }

  private:
    QarIParmPublisher_var Root() const { return plane_->GetLiteralsRoot(); }

    QarDocument *wing_ = QarDocumentServices::New("QarPart"), *plane_;
};
} // namespace

TEST(ForeignItems, StayInTheListOfAProductWhenWhoPutThemThereIsGone)
{
    // The third row puts Width into a list inside the list. The fourth hands it on to a second
    // list and empties the first, so it must survive there without the list that it came from.
    const struct {
        const char *fill, *read;
    } cases[] = {
        {"Sizes.Append(Width)", "Sum = Sizes.Sum()"},
        {"Sizes = List(Width)", "Sum = Sizes.Sum()"},
        {"Sizes.Append(List(Width))", "let inner (List) set inner = Sizes[1] Sum = inner.Sum()"},
        {"Sizes.Append(Width) Others = Sizes Sizes.RemoveAll()", "Sum = Others.Sum()"},
    };
    for (const auto& [fill, read] : cases) {
        SCOPED_TRACE(fill);
        Plane plane("QarProduct");
        const QarISpecObject_var filler = plane.AddRule(fill);
        plane.AddRule(read);
        // From here on the item in the list is the link to Width, as the rule that named it is
        // gone and the other one reads the list.
        filler->Remove(filler);
        // The second round saves a plane that was itself loaded from a file. Width starts at 20mm
        // and becomes 30mm, then 40mm, so a Sum that kept its former value would be noticed in
        // either round.
        for (const double width : {0.03, 0.04}) {
            plane.SaveAndReopen();
            plane.Width()->Valuate(width);
            EXPECT_EQ(plane.Find("Sum")->Show(), plane.Width()->Show());
        }
        for (const char* list : {"Sizes", "Others"}) QarIList_var(plane.Find(list))->RemoveAll();
        plane.SaveAndReopen();
        EXPECT_EQ(plane.CountProxies(), 0) << "nobody uses it any more";
    }
}

// The fleet has the item from the list of the plane, while the wing in which it lies is closed.
TEST(ForeignItems, StayWhenTheOtherProductThatGaveThemIsClosed)
{
    // The documents are declared before the lists because AddList needs them. There is no
    // destructor, so the test removes both documents itself, the plane earlier than the fleet.
    struct Products {
        QarDocument *plane = QarDocumentServices::New("QarProduct"), *fleet = QarDocumentServices::New("QarProduct");
        QarIZebParm_var given = AddList(*plane), taken = AddList(*fleet);

        static QarIZebParm_var AddList(QarDocument& document)
        {
            const QarIZebParm_var list = QarIZebParmFactory_var(document.Containers().front())->CreateList("Sizes");
            document.GetLiteralsRoot()->Append(list);
            return list;
        }
    };
    // The first function runs while the wing is closed, the second after it is open again. In the
    // second row the fleet loses its item and gets it back by undoing; in the third the plane
    // takes back its own list and then gives it again. The fleet must end with the item in each
    // case.
    const struct {
        const char* meanwhile;
        void (*beforeOpening)(const Products&);
        void (*afterOpening)(const Products&);
    } cases[] = {
        {"nothing", [](const Products&) {}, [](const Products&) {}},
        {"an edit is undone", [](const Products& products) { QarIList_var(products.taken)->RemoveItem(1); },
         [](const Products& products) { products.fleet->Undo(); }},
        {"the plane gives it again", [](const Products& products) { products.plane->Undo(); },
         [](const Products& products) { products.plane->Redo(); }},
    };
    for (const auto& [meanwhile, beforeOpening, afterOpening] : cases) {
        SCOPED_TRACE(meanwhile);
        const TestFolder folder;
        const Products products;
        QarDocument* wing = QarDocumentServices::New("QarPart");
        const QarIZebParm_var width = MakeLength(*wing, "Width", 0.02), sum = MakeLength(*products.fleet, "Sum", 0);
        // The plane records from before its list is filled, so that its undo takes that back. The
        // fleet starts recording after its rules are in place, so that its undo brings back the
        // removed item instead.
        products.plane->EnableUndo(1);
        Drive(*products.plane, products.given, "List(%1)", false, {width});
        QarDocumentServices::SaveAs(wing, folder.Path("wing"));
        QarDocumentServices::Remove(wing);
        // Copies the item over and is removed at once, so that the fleet no longer depends on the
        // list of the plane.
        const QarISpecObject_var taking = Drive(*products.fleet, products.taken, "%1", false, {products.given});
        taking->Remove(taking);
        Drive(*products.fleet, sum, "0m + %1.Sum()", false, {products.taken});
        products.fleet->EnableUndo(1);
        beforeOpening(products);
        wing = QarDocumentServices::Open(folder.Path("wing"));
        afterOpening(products);
        // The plane goes before Width changes, so the 30mm can't reach the fleet through it.
        QarDocumentServices::Remove(products.plane);
        // The handle from the beginning belongs to the wing that was removed, so Width is looked
        // up in the opened one.
        QarZebFindChildParameter(wing->GetLiteralsRoot(), "Width")->Valuate(0.03);
        const QarIZebParm_var item = QarTake(QarIList_var(products.taken)->GetItem(1));
        EXPECT_TRUE(item && item->Show() == "30mm");
        EXPECT_EQ(sum->Show(), "30mm");
        for (QarDocument* document : {wing, products.fleet}) QarDocumentServices::Remove(document);
    }
}

// Brings out the messages that were put off, then returns the text and empties it, so a second
// call without news returns "". The string is built before the temporary that owns the characters
// ends.
static std::string Told(ShownBoxes& user)
{
    QarZebValueServices::ShowDelayedMessages();
    return std::exchange(user.text, "").CastToCharPtr();
}

// The message is told once, and who types what it advises gets the value, which is followed.
TEST(ForeignItems, AreOnlyTakenAsValuesByTheListOfAPart)
{
    // The body is refused by a part, and its message must end with the advice. The typed rule
    // follows that advice. At the end Width is 30mm and Own is 2mm, which makes 32mm where both
    // are in the list and 30mm otherwise.
    const struct {
        const char *body, *advice, *typed, *sum;
    } cases[] = {
        {"Sizes = List(Width, Own)", "List(1*Width, Own)", "Sizes = List(1*Width, Own)", "32mm"},
        {"Sizes = List(Own) + List(Width)", "List(1*Width)", "Sizes = List(Own) + List(1*Width)", "32mm"},
        {"Sizes = List(List(Width, Own))", "List(1*Width, Own)", "Sizes = List(1*Width, Own)", "32mm"},
        {"Sizes = Others", "1*Width", "Sizes = List(1*Width)", "30mm"},
        {"Sizes.Append(Width)", "Sizes = List(1*Width)", "Sizes = List(1*Width)", "30mm"},
        {"Sizes.AddItem(Width, 1)", "Sizes = List(1*Width)", "Sizes = List(1*Width)", "30mm"},
    };
    for (const auto& [body, advice, typed, sum] : cases) {
        SCOPED_TRACE(body);
        ShownBoxes user;
        // Puts Width into Others by InsertItem, which a part permits. Without it the row that
        // assigns Others would have nothing foreign to refuse.
        const auto fill = [&](const Plane& plane) {
            const QarIZebParm_var width = plane.Width();
            QarIList_var(plane.Find("Others"))->InsertItem(1, width);
            return plane.AddRule(body);
        };
        // The same rule in a product is the counterpart: it must pass without a message.
        fill(Plane("QarProduct"));
        EXPECT_EQ(Told(user), "");
        const Plane plane("QarPart");
        const QarISpecObject_var rule = fill(plane);
        const std::string message = Told(user);
        EXPECT_NE(message.find("The list doesn't take \"Width\", which lies in another document."), std::string::npos)
            << message;
        EXPECT_TRUE(message.ends_with(std::string(": ") + advice)) << message;
        // Gives the rules that read Own a reason to run again. The refusal must not be told a
        // second time.
        plane.Find("Own")->Valuate(0.002);
        EXPECT_EQ(Told(user), "");

        // Takes the refused rule away before the typed one comes, so that two rules don't fill the
        // same list.
        rule->Remove(rule);
        plane.AddRule(typed);
        plane.AddRule("Sum = Sizes.Sum()");
        plane.Width()->Valuate(0.03);
        EXPECT_EQ(plane.Find("Sum")->Show(), sum);
        EXPECT_EQ(Told(user), "");
    }
}

// InsertItem takes them from anywhere.
TEST(ForeignItems, AreRefusedForTheReasonThatIsTold)
{
    ShownBoxes user;
    const Plane plane("QarPart");
    const QarIList_var sizes = plane.Find("Sizes");
    // A length doesn't fit a list of masses, so the type must be given as the reason here and not
    // the other document. Without the type the same rule passes.
    sizes->SetListType("Mass");
    const QarISpecObject_var refused = plane.AddRule("Sizes.InsertItem(Width, 1)");
    EXPECT_NE(Told(user).find("its type doesn't fit"), std::string::npos);
    refused->Remove(refused);
    sizes->UnsetListType();
    plane.AddRule("Sizes.InsertItem(Width, 1)");
    EXPECT_EQ(Told(user), "");
    // The list holds the parameter itself and no copy of its value.
    EXPECT_EQ(QarTake(sizes->GetItem(1)), plane.Width());
}

// Each list of a level holds all lists of the next one: a billion items.
TEST(ForeignItems, AreTooManyInAMomentForWhoKeepsACopy)
{
    QarDocument *wing = QarDocumentServices::New("QarPart"), *plane = QarDocumentServices::New("QarPart");
    const QarIZebParmFactory_var factory = wing->Containers().front();
    std::vector<QarIZebParm_var> level{MakeLength(*wing, "Width", 0.02)};
    // Makes just 80 lists, 8 in each of ten rounds, but the ways down to Width grow eightfold with
    // each level above the first. Code that follows each way separately would hardly come to an
    // end.
    for (int depth = 0; depth < 10; ++depth) {
        std::vector<QarIZebParm_var> around;
        for (int i = 0; i < 8; ++i) {
            const QarIList_var list = factory->CreateList("Sizes");
            for (const QarIZebParm_var& item : level) list->SetItem(0, item);
            around.emplace_back(list);
        }
        level = std::move(around);
    }
    const QarIZebParm_var size = MakeLength(*plane, "Size", 0), sizes = level.front();
    Parameters candidates{sizes, size};
    const QarIZebRelationFactory_var relations = plane->Containers().front();
    const QarISpecObject_var rule = relations->CreateProgram("", "", "", &candidates, "Size = Sizes.Size()*1mm",
                                                             plane->GetLiteralsRoot(), QarZeb::True);
    plane->GetLiteralsRoot()->Append(rule);
    // Size counts the direct items: the outermost list has 8, which gives 8mm, or 0.008 in metres.
    EXPECT_EQ(size->Value()->AsReal(), 0.008);
    EXPECT_THROW(QarDelete(sizes), QarError::ThrowSmartPtr); // the rule can't keep a copy
    EXPECT_FALSE(sizes->IsNull());
    for (QarDocument* document : {plane, wing}) QarDocumentServices::Remove(document);
}
