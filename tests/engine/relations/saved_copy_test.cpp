/*
 * Saves copies of a document in the middle of a change and checks that they have the right values
 * once opened and updated. Copies hangs a Listener on the features, makes the change and saves a
 * numbered copy at each event heard; ForEach opens these copies in turn. Values puts the
 * parameters of a document into one string for the comparison. The last test looks at how a copy
 * finds another document.
 */
#include "DrivingText.h"
#include "KnownTable.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIZebParmFactory.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

namespace fs = std::filesystem;

// A host saves copies of a document while its relations follow a change, as an autosave does.

namespace
{
struct Part : KnownDocument {
    QarIList_var AddList()
    {
        const QarIList_var list = QarIZebParmFactory_var(Get().Containers().front())->CreateList("List");
        Get().GetLiteralsRoot()->Append(list);
        return list;
    }

    const QarIZebParm_var a = AddLength("a", 0.001), b = AddLength("b", 0), c = AddLength("c", 0),
                          d = AddLength("d", 0);
};

std::string Values(const QarDocument& document)
{
    std::string values;
    QarListValQarBaseUnknown_var parameters;
    document.Containers().front()->ListMembers("QarIZebParm", parameters);
    for (const QarIZebParm_var parameter : parameters)
        values += (parameter->Name() + "=" + parameter->Show() + " ").CastToCharPtr();
    return values;
}

// Calls the function at each event of each feature.
struct Listener {
    Listener(const QarDocument& document, const std::function<void(const std::string& event)>& function)
        : hear(function)
    {
        // Features made after this aren't heard, so the relations have to exist before the
        // listener does.
        document.Containers().front()->ListMembers("QarISpecObject", features);
        for (const QarBaseUnknown_var& feature : features)
            for (const char* event : {"OnChangeValue", "OnChangeVisu", "OnEvaluate", "QarSpecModify", "QarSpecUpdate"})
                AddCallback(nullptr, feature, event, QarEventMethod(&Hear), this);
    }
    ~Listener()
    {
        // The callbacks hold a pointer to this listener, and the features outlive it, so they have
        // to be taken back here.
        for (const QarBaseUnknown_var& feature : features) RemoveCallbacksOn(nullptr, feature, nullptr, this);
    }
    static void Hear(const char* event, void* publisher, QarNotification*, void* data, int)
    {
        const QarISpecObject_var feature = static_cast<QarBaseUnknown*>(publisher);
        static_cast<Listener*>(data)->hear(std::string(event) + " of " + feature->GetDisplayName().CastToCharPtr());
    }

    const std::function<void(const std::string& event)> hear;
    QarListValQarBaseUnknown_var features;
};

// A copy for each event of a change, with what is told about the event.
struct Copies {
    Copies(const Part& part, const std::function<void()>& change)
    {
        // Lives only as long as this constructor, so later updates save nothing. The event is
        // added before the saving, which makes the first file number 1 and puts the description of
        // file i at i - 1.
        const Listener listener(part.Get(), [&](const std::string& event) {
            events.push_back(event);
            EXPECT_EQ(QarDocumentServices::SaveCopy(&part.Get(), Path(events.size())), S_OK);
        });
        change();
    }
    QarUnicodeString Path(std::size_t number) const { return folder.Path(std::to_string(number).c_str()); }
    void ForEach(const std::function<void(QarDocument& copy)>& check) const
    {
        // Without an event there would be no copy, and the loop below would pass without checking
        // a thing.
        EXPECT_FALSE(events.empty());
        for (std::size_t i = 1; i <= events.size(); ++i) {
            SCOPED_TRACE("saved at " + events[i - 1]);
            QarDocument* copy = QarDocumentServices::Open(Path(i));
            ASSERT_TRUE(copy);
            copy->Update();
            check(*copy);
            QarDocumentServices::Remove(copy);
        }
    }

    const TestFolder folder;
    std::vector<std::string> events;
};
} // namespace

TEST(SavedCopy, IsRightAfterAnUpdateWheneverItWasSaved)
{
    const struct {
        const char* what;
        void (*make)(Part& part);
    } cases[] = {
        {"formulas",
         [](Part& part) {
             // As a goes from 1mm to 10mm, b becomes 20mm, c 40mm and d 90mm. A copy saved on the
             // way may still hold old values, which its update has to bring up to date.
             part.AddFormula(part.b, "2*a");
             part.AddFormula(part.c, "2*b");
             part.AddFormula(part.d, "2*c + a");
         }},
        {"a rule",
         [](Part& part) {
             part.AddRule("b = 2*a c = 3*a");
             part.AddFormula(part.d, "b + c");
         }},
        {"checks",
         [](Part& part) {
             part.AddCheck("a < 5mm");
             part.AddFormula(part.b, "2*a");
             part.AddCheck("b < 5mm");
         }},
        {"a constraint", [](Part& part) { part.AddConstraint("a < 5mm", 0.1); }},
        {"a table",
         [](Part& part) {
             const KnownTable table(part, {{"b (mm)", "c (mm)"}, {"1", "11"}, {"2", "12"}, {"3", "13"}});
             table.Bind();
             // The change leads from row 2 to row 3: b goes from 2mm to 3mm, c from 12mm to 13mm
             // and d from 14mm to 16mm.
             part.AddFormula(table->ConfigurationParameter(), "if a > 5mm then 3 else 2");
             part.AddFormula(part.d, "b + c");
         }},
        {"a list",
         [](Part& part) {
             part.AddFormula(part.AddList(), "List(a, 2*a)");
             part.AddFormula(part.b, "List.Sum()");
         }},
    };
    for (const auto& [what, make] : cases) {
        SCOPED_TRACE(what);
        // The second part has no listener and supplies the expected values. The first has to reach
        // them too, as being saved mustn't disturb it.
        Part part, undisturbed;
        for (Part* each : {&part, &undisturbed}) make(*each);
        const Copies copies(part, [&] { part.a->Valuate(0.01); });
        undisturbed.a->Valuate(0.01);
        for (const Part* each : {&part, &undisturbed}) each->Get().Update();
        const std::string expected = Values(undisturbed.Get());
        EXPECT_EQ(Values(part.Get()), expected);
        copies.ForEach([&](const QarDocument& copy) { EXPECT_EQ(Values(copy), expected); });
    }
}

// It would append the same again. The update tells so, and the rule runs once something that it reads has changed.
TEST(SavedCopy, RepeatsNoRuleThatHadAppendedToAList)
{
    Part part;
    const QarIList_var list = part.AddList();
    part.AddRule("List.Append(2*a) c = 3*a");
    part.AddFormula(part.b, "List.Sum()");
    ASSERT_EQ(list->GetSize(), 1);
    bool isAnyLeft = false;
    const Copies copies(part, [&] { part.a->Valuate(0.01); });
    EXPECT_EQ(part.b->Show() + " " + part.c->Show(), "22mm 30mm");
    copies.ForEach([&](const QarDocument& copy) {
        const std::string values = Values(copy);
        // The list then holds 2mm and 20mm. Running the rule again after its append would add
        // another 20mm and make 42mm. So a copy saved between the append and the end of the rule
        // keeps it as not updated, and c may still be 3mm there.
        EXPECT_NE(values.find("b=22mm"), values.npos) << values;
        QarListValQarBaseUnknown_var relations;
        copy.Containers().front()->ListMembers("QarIZebRelation", relations);
        const bool isLeft = !QarIZebRelation_var(relations[1])->IsUpdated();
        EXPECT_TRUE(isLeft || values.find("c=30mm") != values.npos) << values;
        isAnyLeft |= isLeft;
    });
    // At least one copy has to come from that moment, or the loop has not met the case at all.
    EXPECT_TRUE(isAnyLeft);
}

TEST(SavedCopy, FindsOtherDocumentsHoweverItsPathIsGiven)
{
    const TestFolder test;
    fs::create_directories(test.folder / "deep/real");
    fs::create_directory_symlink(test.folder / "deep/real", test.folder / "link");
    KnownDocument wing, plane;
    const QarIZebParm_var width = wing.AddLength("Width", 0.01);
    Drive(plane.Get(), plane.AddLength("Span", 0), "2*%1", false, {width});
    ASSERT_EQ(QarDocumentServices::SaveAs(&wing.Get(), test.Path("wing")), S_OK);
    const struct CurrentFolder {
        explicit CurrentFolder(const fs::path& folder) { fs::current_path(folder); }
        CurrentFolder(const CurrentFolder&) = delete;
        ~CurrentFolder() { fs::current_path(former); }
        // Initialised before the constructor body changes the folder, so it holds the one to go
        // back to.
        const fs::path former = fs::current_path();
    } here(test.folder);
    // All are relative to the folder of the test. As link leads to deep/real, link/copy lies
    // deeper than its text suggests, and so does the way from it to wing.
    for (const char* path : {"copy", "./near", "deep/real/../other", "link/copy"}) {
        SCOPED_TRACE(path);
        EXPECT_EQ(QarDocumentServices::SaveCopy(&plane.Get(), path), S_OK);
        QarDocument* copy = QarDocumentServices::Open(path);
        ASSERT_TRUE(copy);
        // A new width each time shows that the copy follows the open wing and doesn't just hold a
        // stored value: 20mm at first, hence a span of 40mm.
        width->Valuate(ValueOf(width) + 0.01);
        const QarIZebParm_var span = QarZebFindChild(copy->Root(), "Span", IID_QarIZebParm);
        EXPECT_EQ(ValueOf(span), 2 * ValueOf(width));
        QarDocumentServices::Remove(copy);
    }
}
