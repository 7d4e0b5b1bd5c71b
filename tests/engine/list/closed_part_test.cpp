/*
 * Follows lists whose items lie in documents that are closed, reopened, changed or lose the item.
 * Project has a wing, a body and a plane, with Masses in the plane. Typically a test adds a rule
 * that writes Sum, saves and closes documents, opens them in a chosen order and compares the shown
 * sum; Told gives the messages that ShownBoxes has caught meanwhile. In a product's list the last
 * value stands in for a closed parameter. A parameter set has none, so a rule that needs the item
 * waits until its part is open.
 */
#include "Hangar.h"
#include "QarErrorScope.h"
#include "QarIJuxAction.h"
#include "QarIZebFunction.h"

// Lists of a product whose items lie in parts, which aren't always open.

namespace
{
// The plane has the list Masses, in which its user has put the width of the wing, 1mm, and the length of the body, 2mm.
class Project : public Hangar
{
  public:
    explicit Project(const char* type = "QarProduct") : Hangar(type)
    {
        AddList("Masses");
        // A product's list is given GetImpl(0), a part's list the parameter itself, as in
        // SumListInBody. The result isn't checked: in a "QarPart" the list stays empty here, and
        // the test that makes one inserts both items itself, which gives 3mm and not 6mm.
        for (const QarIZebParm_var& item : {Width(), Length()}) Masses()->SetItem(0, item->GetImpl(0));
        SaveAll();
    }

    void AddList(const char* name)
    {
        const QarIZebParmFactory_var factory = Factory();
        Root()->Append(factory->CreateParm(QarParmDictionary::ListType, name));
    }
    QarIList_var Masses() { return Find("plane", "Masses"); }
    // A list of the body that holds another list, of whose items the plane computes the sum.
    QarISpecObject_var SumListInBody(const QarIZebParm_var& inner)
    {
        const QarIZebParmFactory_var factory = Get("body").Containers().front();
        const QarIList_var outer = factory->CreateParm(QarParmDictionary::ListType, "Lists");
        Get("body").GetLiteralsRoot()->Append(outer);
        outer->InsertItem(1, inner);
        Parameters read{outer, Sum(), Width()};
        // 0*Width gives Sum a length to start from, and the check of Size() keeps empty lists away
        // from Sum().
        Root()->Append(Factory()->CreateProgram(
            "", "", "", &read,
            "Sum = 0*Width let l (List) for l inside Lists { if l.Size() > 0 { Sum = Sum + l.Sum() } }", Root(),
            QarZeb::True));
        return outer;
    }
    // Each file knows then where the others are.
    void SaveAll()
    {
        // In the first round the wing is saved when the body and the plane may have no file yet.
        // The second round can write down where they are.
        for (int i = 0; i < 2; ++i)
            for (const char* name : {"wing", "body", "plane"}) Save(name);
    }
    void CloseAll()
    {
        // Saved while the documents are still open, so that the files hold the last values. The
        // plane is closed first and doesn't see its parts go; tests in which it should stay open
        // close the parts by hand.
        SaveAll();
        for (const char* name : {"plane", "wing", "body"}) Close(name);
    }
};
} // namespace

TEST(ClosedPart, GoesOnWithItsLastValuesInAList)
{
    // 1m times a count makes a length of it, so two items give 2000mm. Masses + Masses holds both
    // items twice: 6mm.
    const struct {
        const char *rule, *sum;
    } cases[] = {
        {"Sum = 0m let m (Length) for m inside Masses { Sum = Sum + m }", "3mm"},
        {"Sum = Masses.Sum()", "3mm"},
        {"Sum = 1m*Masses.Filter(\"Length\", \"x > 0mm\").Size()", "2000mm"},
        {"Sum = Masses[2]", "2mm"},
        {"Sum = 1m*Masses.Sort(\"<\", \"Length\", \"Length\", \"y=x\").Size()", "2000mm"},
        {"let l (List) set l = Masses + Masses Sum = l.Sum()", "6mm"},
    };
    for (const auto& [rule, sum] : cases) {
        SCOPED_TRACE(rule);
        // Made before the project and so destroyed after it, which covers messages from the
        // project's whole life.
        ShownBoxes user;
        Project project;
        project.AddRule(rule);
        EXPECT_EQ(Told(user), "");
        EXPECT_STREQ(project.Shown().CastToCharPtr(), sum);
        project.CloseAll();
        // The plane comes first, when neither the width nor the length can be read from its part.
        // The sum has to be right already, and to stay so as each part arrives.
        for (const char* name : {"plane", "body", "wing"}) {
            project.Open(name);
            EXPECT_EQ(Told(user), "") << name;
            EXPECT_STREQ(project.Shown().CastToCharPtr(), sum) << name;
        }
        project.Width()->Valuate(0.005);
        EXPECT_EQ(Told(user), "");
    }
}

// Which refer to the parameter itself.
TEST(ClosedPart, IsKnownToListsOfFormerVersionsOnceItHasBeenOpen)
{
    Project project;
    project.AddFormula("Masses.Sum()");
    const QarISpecAttrAccess_var stored = project.Masses();
    const QarIZebParm_var width = project.Width();
    stored->SetSpecObject(stored->GetKey("Values"), width, 1);
    project.CloseAll();
    // The parts are open before the plane, so the plane can reach the width once, and CloseAll can
    // save a last value for it. After that the plane is opened alone.
    for (const char* name : {"wing", "body", "plane"}) project.Open(name);
    project.CloseAll();
    project.Open("plane");
    EXPECT_EQ(ValueOf(QarTake(project.Masses()->GetItem(1))), 0.001);
    EXPECT_STREQ(project.Shown().CastToCharPtr(), "3mm");
}

TEST(ClosedPart, MakesNoRuleRunAgain)
{
    for (const bool hasSet : {false, true}) { // which has no last value
        Project project;
        const QarISpecObject_var set = project.Get("wing").Root();
        if (hasSet) project.Masses()->InsertItem(1, set->GetImpl(0));
        // Each run appends to Counts, so the size of that list tells how often the rule has run.
        project.AddFilledList("Counts.Append(1*Masses.Filter(\"Length\", \"x > 0mm\").Sum())");
        project.CloseAll();
        const auto open = [&] {
            for (const char* name : {"wing", "plane", "body"}) project.Open(name);
            return project.CountAppended();
        };
        // The one run is that of the rule's creation. Opening adds none, although the plane comes
        // while the body is still closed.
        EXPECT_EQ(open(), 1);
        project.SaveAll();
        project.Close("plane");
        // The plane is closed and can't hear of the change. It has to notice it at the next
        // opening, from the saved body, and to run the rule once more, not once for each document.
        project.Length()->Valuate(0.005);
        project.Save("body");
        for (const char* name : {"wing", "body"}) project.Close(name);
        EXPECT_EQ(open(), 2) << "for the new length";
    }
}

// It is the parameter itself again once the part is open.
TEST(ClosedPart, KeepsItsItemsInEditedLists)
{
    // The edits run while only the plane is open and so work on last values. RemoveItem(2) drops
    // the length and leaves 1mm; List(1mm) adds to the 3mm.
    const struct {
        const char *edit, *sum;
    } cases[] = {
        {"Masses = Masses.Filter(\"Length\", \"x > 0mm\")", "3mm"},
        {"Masses = Copy(Masses)", "3mm"},
        {"Masses = Masses.Sort(\">\", \"Length\", \"Length\", \"y=x\")", "3mm"},
        {"Masses.RemoveItem(2)", "1mm"},
        {"Masses.RemoveDuplicates()", "3mm"},
        {"Masses = Masses + List(1mm)", "4mm"},
    };
    for (const auto& [edit, sum] : cases) {
        SCOPED_TRACE(edit);
        ShownBoxes user;
        Project project;
        project.AddRule("Sum = Masses.Sum()");
        project.CloseAll();
        project.Open("plane");
        // Without the rule, opening the parts can't run it again and fill the list anew.
        QarDelete(project.AddRule(edit)); // it has run once
        EXPECT_EQ(Told(user), "");
        EXPECT_STREQ(project.Shown().CastToCharPtr(), sum);
        for (const char* name : {"wing", "body"}) project.Open(name);
        EXPECT_STREQ(project.Shown().CastToCharPtr(), sum);
        const QarIZebParm_var width = project.Width();
        // Any position but 0 will do: after sorting by ">" the width comes second.
        EXPECT_TRUE(project.Masses()->GetIndexOfItem(width->GetImpl(0), 1));
    }
}

TEST(ItemOfAPart, IsKnownToTheProduct)
{
    // The Width that a rule names and the width in Masses have to count as one item. Otherwise the
    // width would be added again, and the sum would be 1 + 2 + 1 = 4mm instead of 3mm. The last
    // row is 1mm + 2*2mm.
    const struct {
        const char *rule, *sum;
    } cases[] = {
        {"Sum = 1m*Masses.IndexOf(Length, 1)", "2000mm"},
        {"if Masses.IndexOf(Width, 1) == 0 { Masses.Append(Width) } Sum = Masses.Sum()", "3mm"},
        {"Masses.Append(Width) Masses.RemoveDuplicates() Sum = Masses.Sum()", "3mm"},
        {"let l (List) set l = Masses + List(Width) l.RemoveDuplicates() Sum = l.Sum()", "3mm"},
        {"Sizes = List(Width, 2*Length) Sum = Sizes.Sum()", "5mm"}, // a list of the wing
    };
    for (const auto& [rule, sum] : cases) {
        SCOPED_TRACE(rule);
        ShownBoxes user;
        Project project;
        project.AddListToWing();
        project.AddRule(rule);
        EXPECT_EQ(Told(user), "");
        EXPECT_STREQ(project.Shown().CastToCharPtr(), sum);
    }
}

TEST(ItemOfAPart, LeavesTheListWhenItIsDeletedThere)
{
    // The list is filled by the constructor or anew by a rule that is gone after its run. It has
    // to let go of a deleted item either way.
    for (const char* refill : {"", "Masses.RemoveAll() Masses.Append(Width) Masses.Append(Length)"}) {
        SCOPED_TRACE(refill);
        Project project;
        project.AddFormula("Masses.Sum()");
        if (*refill) QarDelete(project.AddRule(refill));
        project.Get("body").CloseUndoStep();
        // The second round shows that Undo has brought back the tie between item and list, not
        // just the value.
        for (int i = 0; i < 2; ++i) {
            QarDelete(QarISpecObject_var(project.Length()));
            EXPECT_STREQ(project.Shown().CastToCharPtr(), "1mm");
            project.Get("body").Undo();
            EXPECT_STREQ(project.Shown().CastToCharPtr(), "3mm");
        }
        project.SaveAll();
        // Now the plane can't hear of the deletion. It has to find the length missing from the
        // saved body when it opens.
        project.Close("plane");
        QarDelete(QarISpecObject_var(project.Length()));
        project.Save("body");
        project.Open("plane");
        EXPECT_STREQ(project.Shown().CastToCharPtr(), "1mm") << "deleted while the product was closed";
    }
}

TEST(ItemOfAPart, IsDeletedOnlyOnceForThoseWhoFollowTheList)
{
    Project project;
    project.AddRule("Masses = List(Width, Length)");
    project.AddFilledList("Counts.Append(1*Masses.Size())");
    QarDelete(QarISpecObject_var(project.Width()));
    // Taken after the deletion, which may cause a run itself. From here on the count mustn't grow,
    // or an opening would have reported the width as deleted again.
    const int count = project.CountAppended();
    for (int i = 0; i < 3; ++i) {
        project.CloseAll();
        for (const char* name : {"plane", "wing", "body"}) project.Open(name);
        EXPECT_EQ(project.CountAppended(), count);
        // Still two items, since the rule goes on with the last value of the deleted width.
        EXPECT_EQ(project.Masses()->GetSize(), 2);
    }
}

// A parameter set has no last value.
TEST(ItemWithoutLastValue, IsAwaitedByWhoReadsTheList)
{
    // Size() only counts and waits for nothing, while the other rows need the items themselves,
    // among them the set from the closed wing. In the first row Own is 1mm and Masses holds three
    // items, so Sum goes from 3001mm to 3002mm.
    const struct {
        const char* rule;
        bool waits;
    } cases[] = {
        {"Sum = Own + 1m*Masses.Size()", false},
        {"Sum = Own let s (Feature) for s inside Sets { Sum = Sum + 1m }", true},
        {"Sum = Own + 1m*Masses.Filter(\"Length\", \"x > 0mm\").Size()", true},
        {"let l (List) set l = Masses + Masses Sum = Own + 1m*l.Size()", true},
    };
    for (const auto& [rule, waits] : cases) {
        SCOPED_TRACE(rule);
        ShownBoxes user;
        Project project;
        MakeLength(project.Get("plane"), "Own", 0.001);
        const QarISpecObject_var set = project.Get("wing").Root();
        project.AddList("Sets");
        for (const QarIList_var list : {project.Find("plane", "Sets"), project.Find("plane", "Masses")})
            list->SetItem(0, set->GetImpl(0));
        project.AddRule(rule);
        EXPECT_EQ(Told(user), "");
        const QarUnicodeString before = project.Shown();
        project.CloseAll();
        for (const char* name : {"plane", "body"}) project.Open(name);
        EXPECT_EQ(Told(user), "");
        EXPECT_EQ(project.Shown(), before);
        // This makes the rule run while the wing is closed. A rule that waits names the document
        // to open and leaves Sum as it was; it catches up when the wing opens.
        project.Find("plane", "Own")->Valuate(0.002);
        const std::string told = Told(user);
        EXPECT_EQ(told.find("Open \"wing\", which it needs.") != std::string::npos, waits) << told;
        EXPECT_EQ(project.Shown() == before, waits);
        project.Open("wing");
        EXPECT_EQ(Told(user), "");
        EXPECT_NE(project.Shown(), before);
        EXPECT_EQ(project.Masses()->GetSize(), 3);
    }
}

// Another part's parameter has none in the list of a part, either.
TEST(ItemWithoutLastValue, IsAwaitedByActions)
{
    // The first body gets the list as its argument l, the second reads it by name. So only the
    // first has a parameter in its signature and something in given.
    const char *edit = "if l.Sum() > 0m { l.RemoveItem(1) }", *own = "if Sizes.Sum() > 0m { Sizes.RemoveItem(1) }";
    for (const char* body : {edit, own}) {
        SCOPED_TRACE(body);
        ShownBoxes user;
        Hangar hangar("QarPart");
        const QarIZebParmFactory_var factory = hangar.Factory();
        const QarIList_var sizes = factory->CreateParm(QarParmDictionary::ListType, "Sizes");
        hangar.Root()->Append(sizes);
        for (const QarIZebParm_var& item : {hangar.Width(), hangar.Length()}) sizes->InsertItem(1, item);
        Hangar::Parameters candidates{sizes}, given;
        const QarISpecObject_var action =
            hangar.Factory()->CreateAction("", "", "", NULL_var, &candidates, "", hangar.Root(), QarZeb::True);
        hangar.Root()->Append(action);
        EXPECT_TRUE(QarIJuxAction_var(action)->ModifyAction(
            &candidates, body == edit ? "(l : #InOut List) : #Void" : "() : #Void", body, hangar.Root(), QarZeb::True));
        if (body == edit) given.Append(sizes);
        const auto run = [&] {
            const QarErrorScope errors(QarErrorScope::Show);
            QarIZebFunction_var(action)->Run(&given, NULL_var, nullptr);
        };
        for (const char* name : {"wing", "plane"}) hangar.Save(name);
        hangar.Close("wing");
        run();
        // Nothing may be removed yet. Had the action summed just what is open, the 2mm of the
        // length, it would have been more than 0m and an item would be gone.
        EXPECT_EQ(sizes->GetSize(), 2);
        const std::string told = Told(user);
        EXPECT_NE(told.find("Open \"wing\", which it needs."), std::string::npos) << told;
        hangar.Open("wing");
        run();
        EXPECT_EQ(sizes->GetSize(), 1);
        EXPECT_EQ(Told(user), "");
    }
}

TEST(ItemOfAPart, FitsIntoTypedSortedListsWithoutRepeats)
{
    Project project;
    const auto check = [&] {
        const QarIList_var masses = project.Masses();
        // check runs three times on the same stored list, so it first takes back the type that an
        // earlier run has set.
        masses->UnsetListType();
        EXPECT_EQ(masses->SetListType("Mass"), E_FAIL);
        EXPECT_EQ(masses->SetListType("Length"), S_OK);
        masses->SetSortingExpression("<");
        EXPECT_EQ(masses->Sort(), S_OK);
        masses->AllowDuplicateElements(0);
        // While the wing is closed there is no width to add. Once it is open, the list has to
        // recognise it as an item it holds and refuse it.
        if (const QarIZebParm_var width = project.Width()) {
            EXPECT_EQ(masses->SetItem(0, width->GetImpl(0)), E_FAIL);
        }
        EXPECT_EQ(masses->GetSize(), 2);
    };
    check();
    project.CloseAll();
    // In the first round both items are last values, in the second the width is open and the
    // length isn't.
    for (const char* name : {"plane", "wing"}) {
        project.Open(name);
        check();
    }
}

namespace
{
// A step that the plane's user has undone. What the plane follows from then on goes when he makes it again, and has to
// come back at once.
void UndoOneStep(Project& project)
{
    // Undo has to be on before the list is added, and the step closed, for Undo to have something
    // to take back. Call this after the rule is made and before the deletion in the other
    // document; the plane's Redo comes last.
    project.Get("plane").EnableUndo(1);
    project.AddList("Others");
    project.Get("plane").CloseUndoStep();
    project.Get("plane").Undo();
}
} // namespace

TEST(DeletedListOfAPart, IsKnownAfterARedoWhileItsItemsAreClosed)
{
    Project project;
    project.AddListToWing();
    const QarIZebParm_var span = MakeLength(project.Get("wing"), "Span", 0.003); // in no list of the plane
    const QarIList_var sizes = project.Find("wing", "Sizes");
    sizes->InsertItem(1, span);
    project.AddRule("Sum = Sizes.Sum()");
    UndoOneStep(project);
    // Deleted in the wing, so the plane's undone step can still be made again. The rule goes on
    // with the items of the deleted list: 1mm + 3mm from last values after the redo, then 1mm +
    // 5mm once the wing is open and Span has changed.
    QarDelete(QarISpecObject_var(project.Find("wing", "Sizes")));
    project.SaveAll();
    project.Close("wing");
    project.Get("plane").Redo();
    EXPECT_STREQ(project.Shown().CastToCharPtr(), "4mm");
    project.Open("wing");
    project.Find("wing", "Span")->Valuate(0.005);
    EXPECT_STREQ(project.Shown().CastToCharPtr(), "6mm");
}

TEST(DeletedListOfAPart, HoldsListsOfClosedPartsAfterARedo)
{
    Project project;
    project.AddListToWing();
    // The rule reads a list in the body, which holds a list of the wing, which holds the width:
    // 1mm.
    const QarISpecObject_var outer = project.SumListInBody(project.Find("wing", "Sizes"));
    EXPECT_STREQ(project.Shown().CastToCharPtr(), "1mm");
    UndoOneStep(project);
    QarDelete(outer);
    // The wing is closed only after the deletion, so the inner list is out of reach at the redo
    // and has to be found again when the wing opens.
    project.SaveAll();
    project.Close("wing");
    project.Get("plane").Redo();
    project.Open("wing");
    EXPECT_STREQ(project.Shown().CastToCharPtr(), "1mm");
}

// The rule hears of the deletion, and of the change of the list.
TEST(DeletedListOfAPart, IsFollowedWhileAnItemOfItsListsIsDeletedToo)
{
    Project project("QarPart");
    const QarIZebParm_var masses = project.Masses(), width = project.Width(), length = project.Length();
    for (const QarIZebParm_var& item : {width, length}) QarIList_var(masses)->InsertItem(1, item);
    const QarISpecObject_var outer = project.SumListInBody(masses);
    EXPECT_STREQ(project.Shown().CastToCharPtr(), "3mm");
    // First the list that holds Masses goes, then an item of Masses. The rule still has to follow
    // Masses: 3mm less the width leaves 2mm.
    QarDelete(outer);
    QarDelete(QarISpecObject_var(width));
    EXPECT_STREQ(project.Shown().CastToCharPtr(), "2mm");
}

TEST(ItemOfAPart, LeavesTheListWhenARedoDeletesTheRuleThatKeptItsLastValue)
{
    Project project;
    const QarISpecObject_var rule = project.AddRule("Masses = List(Width, Length)");
    QarDocument& plane = project.Get("plane");
    plane.EnableUndo(1);
    QarDelete(rule);
    plane.CloseUndoStep();
    plane.Undo();
    // Deleted in the body, so the plane's undone step isn't lost. As long as the rule exists it
    // keeps the last value, and the size stays 2. The redo deletes the rule, and the item goes
    // with it.
    QarDelete(QarISpecObject_var(project.Length()));
    EXPECT_EQ(project.Masses()->GetSize(), 2);
    plane.Redo();
    EXPECT_EQ(project.Masses()->GetSize(), 1);
}

TEST(ItemOfAPart, IsKnownToEachProductWhoseListsHoldIt)
{
    Hangar hangar("QarProduct", "QarProduct");
    hangar.AddListToWing();
    const QarIZebParm_var length = hangar.Length();
    const QarIList_var sizes = hangar.Find("wing", "Sizes");
    sizes->SetItem(0, length->GetImpl(0));
    const QarIZebParmFactory_var factory = hangar.Factory();
    const QarIList_var masses = factory->CreateParm(QarParmDictionary::ListType, "Masses");
    hangar.Root()->Append(masses);
    for (int i = 0; i < 2; ++i)
        for (const char* name : {"wing", "body", "plane"}) hangar.Save(name);
    // The body is closed before the rule runs, so Masses can get the length only by way of Sizes,
    // as a last value. Then the wing closes, too, and the plane has to know the 2mm by itself.
    hangar.Close("body");
    QarDelete(hangar.AddRule("Masses = Sizes")); // it has run once
    hangar.Close("wing");
    EXPECT_EQ(ValueOf(QarTake(masses->GetItem(2))), 0.002);
}

// Who reads a law, too, has a turn of its own at the opening.
TEST(ItemWithoutLastValue, IsAwaitedInSilenceByWhoReadsALaw)
{
    ShownBoxes user;
    Project project;
    const QarISpecObject_var set = project.Get("wing").Root();
    project.Masses()->InsertItem(1, set->GetImpl(0));
    project.AddLaw("Value = Place + Length");
    // The law gives 1mm + 2mm, the filter finds two lengths and leaves out the set, and the length
    // comes on top: 3 + 2000 + 2 = 2005mm.
    project.AddFormula("Law.1.Evaluate(1mm) + 1m*Masses.Filter(\"Length\", \"x > 0mm\").Size() + Length");
    project.CloseAll();
    // With the body open the length is there for the law, but the set is missing until the wing
    // opens. The formula has to keep its value meanwhile, without a message.
    project.Open("body");
    for (const char* name : {"plane", "wing"}) {
        project.Open(name);
        EXPECT_EQ(Told(user), "") << name;
        EXPECT_STREQ(project.Shown().CastToCharPtr(), "2005mm") << name;
    }
}
