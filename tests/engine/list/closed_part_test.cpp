#include "Hangar.h"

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
        for (const QarIZebParm_var& item : {Width(), Length()}) Masses()->SetItem(0, item->GetImpl(0));
        SaveAll();
    }

    void AddList(const char* name)
    {
        const QarIZebParmFactory_var factory = Factory();
        Root()->Append(factory->CreateParm(QarParmDictionary::ListType, name));
    }
    QarIList_var Masses() { return Find("plane", "Masses"); }
    // Each file knows then where the others are.
    void SaveAll()
    {
        for (int i = 0; i < 2; ++i)
            for (const char* name : {"wing", "body", "plane"}) Save(name);
    }
    void CloseAll()
    {
        SaveAll();
        for (const char* name : {"plane", "wing", "body"}) Close(name);
    }
};
} // namespace

TEST(ClosedPart, GoesOnWithItsLastValuesInAList)
{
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
        ShownBoxes user;
        Project project;
        project.AddRule(rule);
        EXPECT_EQ(Told(user), "");
        EXPECT_STREQ(project.Shown().CastToCharPtr(), sum);
        project.CloseAll();
        for (const char* name : {"plane", "body", "wing"}) {
            project.Open(name);
            EXPECT_EQ(Told(user), "") << name;
            EXPECT_STREQ(project.Shown().CastToCharPtr(), sum) << name;
        }
        project.Width()->Valuate(0.005);
        EXPECT_EQ(Told(user), "");
    }
}

TEST(ClosedPart, MakesNoRuleRunAgain)
{
    Project project;
    project.AddFilledList("Counts.Append(1*Masses.Sum())");
    project.CloseAll();
    const auto open = [&] {
        for (const char* name : {"wing", "plane", "body"}) project.Open(name);
        return project.CountAppended();
    };
    EXPECT_EQ(open(), 1);
    project.SaveAll();
    project.Close("plane");
    project.Length()->Valuate(0.005);
    project.Save("body");
    for (const char* name : {"wing", "body"}) project.Close(name);
    EXPECT_EQ(open(), 2) << "for the new length";
}

// It is the parameter itself again once the part is open.
TEST(ClosedPart, KeepsItsItemsInEditedLists)
{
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
        QarDelete(project.AddRule(edit)); // it has run once
        EXPECT_EQ(Told(user), "");
        EXPECT_STREQ(project.Shown().CastToCharPtr(), sum);
        for (const char* name : {"wing", "body"}) project.Open(name);
        EXPECT_STREQ(project.Shown().CastToCharPtr(), sum);
        const QarIZebParm_var width = project.Width();
        EXPECT_TRUE(project.Masses()->GetIndexOfItem(width->GetImpl(0), 1));
    }
}
