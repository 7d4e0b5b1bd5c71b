#include "DrivingText.h"
#include "LifeCycleObject.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarDuvList.h"
#include "QarFiles.h"
#include "QarIDesignTable.h"
#include "QarIList.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebChildParameter.h"
#include "QarZebRelation.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"
#include "SumRelation.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <functional>

// What a relation reads is deleted in another document, and comes back.

namespace
{
// A document that can be closed meanwhile.
struct Place {
    Place(const char* type, const QarUnicodeString& path) : file(path), document(QarDocumentServices::New(type))
    {
        document->EnableUndo(1);
    }
    Place(const Place&) = delete;
    ~Place() { Close(); }

    void Save() const { EXPECT_EQ(QarDocumentServices::SaveAs(document, file), S_OK); }
    void Open()
    {
        document = QarDocumentServices::Open(file);
        document->EnableUndo(1);
    }
    void Close()
    {
        if (document) QarDocumentServices::Remove(std::exchange(document, nullptr));
    }
    QarIZebParm_var Find(const char* name) const { return QarZebFindChild(document->Root(), name, IID_QarIZebParm); }

    const QarUnicodeString file;
    QarDocument* document;
};

// The wing has a Width of 10mm, which a relation of the plane reads.
struct Plane {
    explicit Plane(const char* type) : plane(type, folder.Path("plane"))
    {
        MakeLength(*wing.document, "Width", 0.01);
        MakeLength(*plane.document, "Span", 0);
        MakeLength(*plane.document, "Depth", 0.001);
    }

    QarIZebRelation_var Add(QarIZebRelation_var (*make)(const Plane& plane)) const
    {
        const QarIZebRelation_var relation = make(*this);
        plane.document->GetLiteralsRoot()->Append(relation);
        return relation;
    }
    void EndStep() const
    {
        for (const Place* place : {&wing, &plane})
            if (place->document) place->document->CloseUndoStep();
    }
    // Small letters are steps in the wing, capitals the same in the plane.
    void Take(char step)
    {
        Place& place = std::islower(step) ? wing : plane;
        switch (std::tolower(step)) {
        case 'd': {
            const QarISpecObject_var input = place.Find("Width");
            input->Remove(input);
            break;
        }
        case 'w':
            place.Find("Width")->Valuate(0.03);
            break;
        case 'x':
            place.Find("Width")->Valuate(0.03);
            QarDelete(place.Find("Width"));
            break;
        case 'v': {
            const QarIZebParm_var depth = place.Find("Depth");
            depth->Valuate(depth->Value()->AsReal() + 0.001);
            break;
        }
        case 'u':
            EXPECT_TRUE(place.document->Undo());
            break;
        case 'r':
            EXPECT_TRUE(place.document->Redo());
            break;
        case 's':
            place.Save();
            break;
        case 'c':
            place.Close();
            break;
        case 'o':
            place.Open();
        }
        EndStep();
    }

    const TestFolder folder;
    Place wing{"QarPart", folder.Path("wing")}, plane;
};

const struct {
    const char* name;
    QarIZebRelation_var (*make)(const Plane& plane);
    const char *narrow, *wide; // the result for 10mm and 30mm
} readers[] = {
    {"formula",
     [](const Plane& plane) -> QarIZebRelation_var {
         const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
         QarListValQarBaseUnknown_var candidates{plane.wing.Find("Width")};
         return factory->CreateFormula("", "", "", plane.plane.Find("Span"), &candidates, "2 * Width",
                                       plane.plane.document->GetLiteralsRoot(), QarZeb::True);
     },
     "20mm", "60mm"},
    {"rule",
     [](const Plane& plane) -> QarIZebRelation_var {
         const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
         QarListValQarBaseUnknown_var candidates{plane.wing.Find("Width"), plane.plane.Find("Span")};
         return factory->CreateProgram("", "", "", &candidates, "if Width > 1mm { Span = Width + Width + 1mm }",
                                       plane.plane.document->GetLiteralsRoot(), QarZeb::True);
     },
     "21mm", "61mm"},
    {"check",
     [](const Plane& plane) -> QarIZebRelation_var {
         const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
         QarListValQarBaseUnknown_var candidates{plane.wing.Find("Width")};
         return factory->CreateCheck("", "", "", &candidates, "Width < 20mm", plane.plane.document->GetLiteralsRoot(),
                                     QarZeb::True);
     },
     "true", "false"},
    {"called law",
     [](const Plane& plane) -> QarIZebRelation_var {
         const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
         const QarIParmPublisher_var root = plane.plane.document->GetLiteralsRoot();
         const QarIZebParm_var place = plane.plane.Find("Depth"), load = MakeLength(*plane.plane.document, "Load", 0);
         QarListValQarBaseUnknown_var formal{place, load}, candidates{place, load, plane.wing.Find("Width")};
         const QarIZebRelation_var law =
             factory->CreateLaw("", "", "", &candidates, &formal, "Load = Depth + 2 * Width", root, QarZeb::True);
         root->Append(law);
         QarIZebParm_var called;
         QarZebRelation::ParameterFromSpec(law, called);
         candidates = {called};
         return factory->CreateFormula("", "", "", plane.plane.Find("Span"), &candidates, "Law.1.Evaluate(0mm)", root,
                                       QarZeb::True);
     },
     "20mm", "60mm"},
};

struct Seen {
    explicit Seen(const Plane& plane)
    {
        QarListValQarISpecObject_var relations;
        plane.plane.document->GetLiteralsRoot()->GetDirectChildren(QarIZebRelation::ClassName(), relations);
        const QarIZebRelationExp_var relation = relations[1];
        const QarIZebCheck_var check = relation;
        result = (check ? check->GetResultParameter() : plane.plane.Find("Span"))->Show();
        text = relation->Body(QarZeb::False, plane.plane.document->GetLiteralsRoot());
        children = QarISpecAttrAccess_var(relation)->GetListSize(QARZEB_SPECKEY_relcomp);
    }
    QarUnicodeString result, text;
    int children;
};
} // namespace

namespace
{
std::size_t CountWarnings()
{
    return std::ranges::count(QarZebValueServices::DelayedMessages(), "Deleted parameter", &QarDelayedMessage::title);
}
} // namespace

// Relations of parts get a copy meanwhile, those of products keep their proxy.
TEST(DeletedInputs, ComeBackWithTheirDocument)
{
    static const struct {
        const char* steps;
        bool isBack;
    } cases[] = {
        {"d", false},     {"du", true},      {"dur", false},    {"duru", true},    {"dco", true},    {"dc", false},
        {"dsco", false},  {"dSCOu", true},   {"dSCuO", true},   {"dSCcoO", true},  {"dSCOco", true}, {"dcSCOo", true},
        {"dcSCoO", true}, {"dSCuOr", false}, {"dSCuOru", true}, {"VdUu", true},    {"VdU", false},   {"VdUR", false},
        {"VdURu", true},  {"VduU", true},    {"VduUR", true},   {"VdscoU", false}, {"SCdO", false},  {"SCdOu", true},
        {"dVU", false},   {"dVUR", false},   {"dVURu", true},
    };
    for (const auto& [name, make, narrow, wide] : readers)
        for (const bool isPart : {true, false})
            for (const auto& [steps, isBack] : cases) {
                SCOPED_TRACE(std::string(name) + (isPart ? " of a part " : " of a product ") + steps);
                Plane plane(isPart ? "QarPart" : "QarProduct");
                plane.Add(make);
                plane.EndStep();
                plane.wing.Save();
                plane.plane.Save();
                const Seen before(plane);
                ASSERT_EQ(before.result, narrow);
                const std::size_t warnings = CountWarnings();
                for (const char* step = steps; *step; ++step) plane.Take(*step);
                const Seen after(plane);
                EXPECT_EQ(after.result, narrow);
                const bool usesCopy =
                    std::string(after.text.CastToCharPtr()).find("DeletedInput_Width") != std::string::npos;
                EXPECT_EQ(usesCopy, !isBack && isPart) << after.text.CastToCharPtr();
                EXPECT_EQ(after.text == before.text, !usesCopy) << after.text.CastToCharPtr();
                EXPECT_EQ(after.children - before.children, !isBack && isPart);
                EXPECT_EQ(CountWarnings() - warnings, 1);
                if (!isBack) continue;
                plane.wing.Find("Width")->Valuate(0.03);
                EXPECT_EQ(Seen(plane).result, wide);
                plane.wing.document->DropUndoStep();
                EXPECT_EQ(Seen(plane).result, narrow);
            }
}

// It hears of it when both documents are open again, and keeps that in its file.
TEST(DeletedInputs, AreToldOnceToAProductThatWasClosed)
{
    static const struct {
        const char* steps;
        std::size_t warnings;
    } cases[] = {
        {"SCdscoO", 1},      {"SCdscOo", 1}, {"SCdOSCO", 1}, {"SCdscoOSCO", 1}, {"SCdscOoSCO", 1},     {"SCdscO", 0},
        {"dCO", 2},          {"dscoCO", 2},  {"dscCoO", 2},  {"dscCOo", 2},     {"SCdscOoSCcOoco", 1}, {"SCdcoO", 0},
        {"SCdcOo", 0},       {"SCduO", 0},   {"SCdurO", 1},  {"SCdOud", 2},     {"SCdOurSCO", 1},      {"SCdOSCurO", 1},
        {"SCdOSCuOSCrO", 2}, {"dSCcO", 1},   {"dscSCOo", 1}, {"dscSCoO", 1},
    };
    for (const auto& [name, make, narrow, wide] : readers)
        for (const auto& [steps, expected] : cases) {
            SCOPED_TRACE(std::string(name) + " " + steps);
            Plane plane("QarProduct");
            plane.Add(make);
            plane.EndStep();
            for (const char step : {'s', 'S'}) plane.Take(step);
            const std::size_t warnings = CountWarnings();
            for (const char* step = steps; *step; ++step) {
                plane.Take(*step);
                if (plane.plane.document) plane.plane.document->Update();
            }
            EXPECT_EQ(CountWarnings() - warnings, expected);
            EXPECT_EQ(Seen(plane).result, narrow);
        }
}

// A host's listener may hear of the change before the relation, or after it.
TEST(DeletedInputs, LeaveTheValueWithWhichTheyGo)
{
    const auto removeChanged = [](const QarIZebParm_var& parameter) {
        AddCallback(
            nullptr, parameter, QarIParmEvents_var(parameter)->GetChangeValueNotification(),
            +[](const char*, void* changed, QarNotification*, void*, int) {
                QarDelete(static_cast<QarBaseUnknown*>(changed));
            });
    };
    for (const auto& [name, make, narrow, wide] : readers)
        for (const auto& [type, isFirst] :
             {std::pair("QarPart", true), std::pair("QarPart", false), std::pair("QarProduct", false)}) {
            SCOPED_TRACE(std::string(name) + " of a " + type + (isFirst ? " before" : " after"));
            Plane plane(type);
            const QarIZebParm_var width = plane.wing.Find("Width");
            if (isFirst) removeChanged(width);
            plane.Add(make);
            if (!isFirst) removeChanged(width);
            EXPECT_EQ(Seen(plane).result, narrow);
            width->Valuate(0.03);
            EXPECT_EQ(Seen(plane).result, wide);
        }
}

TEST(DeletedInputs, LeaveTheirLastValue)
{
    for (const char* type : {"QarPart", "QarProduct"})
        for (const char* steps : {"wd", "wdur", "CwduOr", "wCduOr", "CwOd", "CwdO", "xur", "xuCrO", "wdVU", "VwdU"}) {
            SCOPED_TRACE(std::string(type) + " " + steps);
            Plane plane(type);
            plane.Add([](const Plane& of) -> QarIZebRelation_var {
                const QarIZebRelationFactory_var factory = of.plane.document->Containers().front();
                QarListValQarBaseUnknown_var candidates{of.wing.Find("Width"), of.plane.Find("Depth")};
                return factory->CreateFormula("", "", "", of.plane.Find("Span"), &candidates, "Width + Depth",
                                              of.plane.document->GetLiteralsRoot(), QarZeb::True);
            });
            plane.EndStep();
            plane.wing.Save();
            plane.plane.Save();
            for (const char* step = steps; *step; ++step) plane.Take(*step);
            plane.Take('V');
            EXPECT_EQ(Seen(plane).result, "32mm");
        }
}

// The Width follows another document until it goes.
TEST(DeletedInputs, LeaveTheValueWithWhichARedoDeletesThem)
{
    for (const auto& [name, make, narrow, wide] : readers)
        for (const char* type : {"QarPart", "QarProduct"}) {
            SCOPED_TRACE(std::string(name) + " of a " + type);
            Plane plane(type);
            const Place other("QarPart", plane.folder.Path("other"));
            const QarIZebParm_var source = MakeLength(*other.document, "Source", 0.01);
            Drive(*plane.wing.document, plane.wing.Find("Width"), "%1", false, {source});
            plane.Add(make);
            plane.EndStep();
            for (const char step : {'d', 'u'}) plane.Take(step);
            source->Valuate(0.03);
            plane.EndStep();
            EXPECT_EQ(Seen(plane).result, wide);
            plane.Take('r');
            EXPECT_FALSE(plane.wing.Find("Width"));
            plane.Take('V');
            plane.plane.document->Update();
            EXPECT_EQ(Seen(plane).result, wide);
        }
}

namespace
{
QarIZebParm_var Length(double value) { return QarParmDictionary::GetVolatileFactory()->CreateLength("", value); }

void InsertLength(const QarIList_var& list, double value) { list->InsertItem(1, Length(value)->GetImpl(0)); }

QarISpecObject_var FindObject(const Plane& plane)
{
    QarListValQarISpecObject_var objects;
    plane.wing.document->GetLiteralsRoot()->GetDirectChildren(nullptr, objects);
    for (const QarISpecObject_var& object : objects)
        if (object->GetDisplayName() == "Object") return object;
    return NULL_var;
}

const struct {
    const char* name;
    void (*add)(const Plane& plane);
    const char *body, *result, *changed;
    void (*change)(const QarISpecObject_var& object);
} objects[] = {
    {"list",
     [](const Plane& plane) {
         const QarIZebParmFactory_var factory = plane.wing.document->Containers().front();
         const QarIList_var list = factory->CreateList("Object");
         QarIZebParm_var(list)->Rename("Object");
         plane.wing.document->GetLiteralsRoot()->Append(list);
         InsertLength(list, 0.02);
     },
     "Span = Object.Sum()", "20mm", "50mm",
     [](const QarISpecObject_var& object) { InsertLength(QarIList_var(object), 0.03); }},
    {"relation",
     [](const Plane& plane) {
         const QarIZebRelation_var sum = MakeSum(*plane.wing.document, "Object", {plane.wing.Find("Width")},
                                                 MakeLength(*plane.wing.document, "Sum", 0));
         QarISpecObject_var(sum)->SetDisplayName("Object");
     },
     "if Object.Activity { Span = 30mm } else { Span = 20mm }", "20mm", "30mm",
     [](const QarISpecObject_var& object) { QarIZebRelation_var(object)->Activate(); }},
};
} // namespace

TEST(DeletedInputs, AreObjectsToo)
{
    for (const auto& [name, add, body, result, changed, change] : objects)
        for (const char* steps : {"du", "duru", "dco", "dSCuO", "VdUu", "dVUu", "dVURu", "VdURu"}) {
            SCOPED_TRACE(std::string(name) + " " + steps);
            Plane plane("QarPart");
            add(plane);
            const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
            QarIZebParm_var object;
            QarZebRelation::ParameterFromSpec(FindObject(plane), object);
            QarListValQarBaseUnknown_var candidates{object, plane.plane.Find("Span")};
            plane.plane.document->GetLiteralsRoot()->Append(factory->CreateProgram(
                "", "", "", &candidates, body, plane.plane.document->GetLiteralsRoot(), QarZeb::True));
            plane.plane.document->Update();
            plane.EndStep();
            plane.wing.Save();
            plane.plane.Save();
            const Seen before(plane);
            ASSERT_EQ(before.result, result);
            for (const char* step = steps; *step; ++step)
                if (*step != 'd') {
                    plane.Take(*step);
                } else {
                    const QarISpecObject_var deleted = FindObject(plane);
                    deleted->Remove(deleted);
                    plane.EndStep();
                    EXPECT_NE(Seen(plane).text, before.text);
                }
            plane.plane.document->Update();
            const Seen after(plane);
            EXPECT_EQ(after.result, result);
            EXPECT_EQ(after.text, before.text) << after.text.CastToCharPtr();
            EXPECT_EQ(after.children, before.children);
            change(FindObject(plane));
            plane.plane.document->Update();
            EXPECT_EQ(Seen(plane).result, changed);
        }
}

static int CountFeatures(const QarDocument& document)
{
    int count = 0;
    document.Containers().front()->ForEach([&](const QarSpecObject&) { ++count; });
    return count;
}

static QarISpecObject_var MakeSizes(QarDocument& place, int count)
{
    const QarIZebParm_var list = QarIZebParmFactory_var(place.Containers().front())->CreateList("Sizes");
    place.GetLiteralsRoot()->Append(list);
    for (int i = 0; i < count; ++i) InsertLength(list, 0.001);
    return list;
}

static QarISpecObject_var AddSum(const Plane& plane, const QarIZebParm_var& list, const QarUnicodeString& text)
{
    QarDocument& place = *plane.plane.document;
    const QarIZebRelationFactory_var factory = place.Containers().front();
    QarListValQarBaseUnknown_var candidates{list};
    const QarISpecObject_var formula = factory->CreateFormula("", "", "", MakeLength(place, "Sum", 0), &candidates,
                                                              text, place.GetLiteralsRoot(), QarZeb::True);
    place.GetLiteralsRoot()->Append(formula);
    return formula;
}
static QarISpecObject_var AddSum(const Plane& plane, const QarIZebParm_var& list)
{
    return AddSum(plane, list, list->Name() + ".Sum()");
}

static QarIList_var ListReadBy(const QarIZebRelation_var& relation) { return (*relation->InParameters())[1]; }

TEST(DeletedInputs, MayBeEmptyLists)
{
    for (const char* type : {"QarPart", "QarProduct"})
        for (const char* steps : {"", "d", "dur", "SCdO", "SCdurO", "dSCO"}) {
            SCOPED_TRACE(std::string(type) + " " + steps);
            Plane plane(type);
            const QarIZebParmFactory_var factory = plane.wing.document->Containers().front();
            const QarIZebParm_var list = factory->CreateParm(QarParmDictionary::ListType, "Object");
            plane.wing.document->GetLiteralsRoot()->Append(list);
            Drive(*plane.plane.document, plane.plane.Find("Span"), "%1.Size()*1mm + %2", false,
                  {list, plane.plane.Find("Depth")});
            plane.EndStep();
            for (const char step : {'s', 'S'}) plane.Take(step);
            for (const char* step = steps; *step; ++step) {
                if (*step == 'd') QarDelete(FindObject(plane));
                plane.Take(*step == 'd' ? ' ' : *step);
            }
            plane.Take('V');
            EXPECT_EQ(Seen(plane).result, "2mm");
        }
}

// Another reader still knows the deleted list, but nobody what it held.
TEST(DeletedInputs, ArentTakenForEmptyListsOnceTheirDocumentWasClosed)
{
    Plane plane("QarPart");
    objects[0].add(plane);
    const Place other("QarPart", plane.folder.Path("other"));
    const QarIZebParm_var list = QarISpecObject_var(FindObject(plane));
    Drive(*other.document, MakeLength(*other.document, "Count", 0), "%1.Size()*1mm", false, {list});
    Drive(*plane.plane.document, plane.plane.Find("Span"), "%1.Size()*10mm + %2", false,
          {list, plane.plane.Find("Depth")});
    plane.EndStep();
    for (const char step : {'s', 'S', 'C'}) plane.Take(step);
    QarDelete(FindObject(plane));
    for (const char step : {'s', 'c', 'o', 'O', 'V'}) plane.Take(step);
    EXPECT_NE(Seen(plane).result, "2mm");
}

TEST(DeletedInputs, LeaveOneCopyOfAListToAllThatReadIt)
{
    constexpr int readers = 20, items = 100;
    for (const bool isElsewhere : {false, true}) {
        SCOPED_TRACE(isElsewhere);
        const Plane plane("QarPart");
        const QarISpecObject_var list = MakeSizes(*(isElsewhere ? plane.wing : plane.plane).document, items);
        std::vector<QarISpecObject_var> formulas;
        const int before = CountFeatures(*plane.plane.document);
        for (int i = 0; i < readers; ++i) formulas.push_back(AddSum(plane, list));
        const int made = CountFeatures(*plane.plane.document) - before;
        list->Remove(list);
        EXPECT_LT(CountFeatures(*plane.plane.document), before + made + 2 * items);
        for (const QarISpecObject_var& formula : formulas) formula->Remove(formula);
        EXPECT_LT(CountFeatures(*plane.plane.document), before + items);
    }
}

TEST(DeletedInputs, LeaveAListThatIsEditedForOneReaderAlone)
{
    const std::pair<const char*, std::function<HRESULT(QarIList&)>> edits[] = {
        {"", [](QarIList& list) { return list.RemoveAll(); }},
        {"1mm 1mm ", [](QarIList& list) { return list.RemoveItem(1); }},
        {"50mm 7mm 1mm ", [](QarIList& list) { return list.SetItem(2, Length(0.007)->GetImpl(0)); }},
        {"50mm 7mm 1mm 1mm ", [](QarIList& list) { return list.InsertItem(2, Length(0.007)->GetImpl(0)); }},
        {"1mm 1mm 50mm ", [](QarIList& list) { return list.Reorder(1, 3); }},
        {"1mm 1mm 50mm ", [](QarIList& list) { return list.SetSortingExpression("<"), list.Sort(); }},
    };
    const auto itemsOf = [](const QarIList_var& list) {
        std::string items;
        for (int i = 1; i <= list->GetSize(); ++i)
            items += std::string(QarIZebParm_var(QarTake(list->GetItem(i)))->Show().CastToCharPtr()) + " ";
        return items;
    };
    for (const auto& [items, edit] : edits) {
        const Plane plane("QarPart");
        const QarISpecObject_var list = MakeSizes(*plane.plane.document, 2);
        InsertLength(QarIList_var(list), 0.05);
        const QarIZebRelation_var first = AddSum(plane, list), second = AddSum(plane, list);
        list->Remove(list);
        plane.EndStep();
        EXPECT_EQ(edit(*ListReadBy(first)), S_OK);
        plane.EndStep();
        EXPECT_EQ(itemsOf(ListReadBy(first)), items);
        EXPECT_EQ(itemsOf(ListReadBy(second)), "50mm 1mm 1mm ");
        plane.plane.document->Undo();
        EXPECT_EQ(itemsOf(ListReadBy(first)), "50mm 1mm 1mm ");
        EXPECT_EQ(itemsOf(ListReadBy(second)), "50mm 1mm 1mm ");
        plane.plane.document->Redo();
        EXPECT_EQ(itemsOf(ListReadBy(first)), items);
        QarISpecObject_var(second)->Remove(second);
        EXPECT_EQ(itemsOf(ListReadBy(first)), items);
    }
}

// A host's listener deletes the first reader before the second one hears of the deletion.
TEST(DeletedInputs, LeaveTheItemsOfAListWhenTheirFirstReaderGoesMeanwhile)
{
    const Plane plane("QarPart");
    const QarISpecObject_var list = MakeSizes(*plane.plane.document, 2);
    QarISpecObject_var first = AddSum(plane, list);
    const auto deleteFirst = [](const char*, void*, QarNotification*, void* data, int) {
        QarDelete(*static_cast<QarISpecObject_var*>(data));
    };
    AddCallback(nullptr, list, "OnDelete", QarEventMethod(+deleteFirst), &first);
    const QarISpecObject_var second = AddSum(plane, list);
    list->Remove(list);
    EXPECT_TRUE(first->IsNull());
    EXPECT_EQ(ListReadBy(second)->GetSize(), 2);
}

TEST(DeletedInputs, LeaveAListThatCanBeCopiedToAnotherPart)
{
    const Plane plane("QarPart");
    const QarISpecObject_var list = MakeSizes(*plane.plane.document, 2);
    const QarIZebParm_var depth = plane.plane.Find("Depth");
    QarIList_var(list)->SetItem(0, depth);
    const QarISpecObject_var formula = AddSum(plane, list);
    list->Remove(list);
    const QarISpecObject_var left = ListReadBy(formula);
    const QarIList_var copy = left->Instanciate("", plane.wing.document->Containers().front());
    formula->Remove(formula);
    ASSERT_EQ(copy->GetSize(), 3);
    EXPECT_EQ(QarTake(copy->GetItem(3)), depth);
}

// The list holds the Width of the wing, which is set and undone there, or another list that does.
TEST(DeletedInputs, LeaveAListThatFollowsItsItems)
{
    for (const char* text : {"Sizes.Sum()", "Outer.GetItem(1).Sum()"})
        for (const auto& [steps, sum] : {std::pair("w", "30mm"), {"wu", "10mm"}, {"wur", "30mm"}}) {
            SCOPED_TRACE(std::string(text) + " " + steps);
            Plane plane("QarProduct");
            const QarIZebParm_var width = plane.wing.Find("Width"), sizes = MakeSizes(*plane.plane.document, 0),
                                  outer = MakeSizes(*plane.plane.document, 0);
            QarIList_var(sizes)->SetItem(0, width);
            outer->Rename("Outer");
            QarIList_var(outer)->SetItem(0, sizes);
            const QarISpecObject_var read = *text == 'O' ? outer : sizes;
            AddSum(plane, read, text);
            read->Remove(read);
            plane.EndStep();
            for (const char* step = steps; *step; ++step) plane.Take(*step);
            EXPECT_EQ(plane.plane.Find("Sum")->Show(), sum);
        }
}

// A host has put the Width of the wing into the list. The formula reads it and the Depth of the plane.
TEST(DeletedInputs, LeaveAListWithItemsOfOtherDocuments)
{
    const struct {
        const char *before, *after, *sum;
    } cases[] = {
        {"", "V", "12mm"},    {"", "Vw", "32mm"},    {"", "SCOVw", "32mm"},    {"", "URVw", "32mm"},
        {"sc", "Vo", "12mm"}, {"sc", "oVw", "32mm"}, {"sc", "SCOoVw", "32mm"}, {"scSCO", "Vow", "32mm"},
    };
    for (const char* type : {"QarPart", "QarProduct"})
        for (const auto& [before, after, sum] : cases) {
            SCOPED_TRACE(std::string(type) + " " + before + ", " + after);
            Plane plane(type);
            QarDocument& place = *plane.plane.document;
            const QarIZebParm_var width = plane.wing.Find("Width");
            QarListValQarBaseUnknown_var candidates{MakeSizes(place, 0), plane.plane.Find("Depth")};
            QarIList_var(candidates[1])->InsertItem(1, width);
            const QarIZebRelationFactory_var factory = place.Containers().front();
            const QarIParmPublisher_var root = place.GetLiteralsRoot();
            root->Append(factory->CreateFormula("", "", "", plane.plane.Find("Span"), &candidates,
                                                "Sizes.Sum() + Depth", root, QarZeb::True));
            plane.EndStep();
            for (const char* step = before; *step; ++step) plane.Take(*step);
            QarDelete(plane.plane.Find("Sizes"));
            plane.EndStep();
            for (const char* step = after; *step; ++step) plane.Take(*step);
            EXPECT_STREQ(plane.plane.Find("Span")->Show().CastToCharPtr(), sum);
        }
}

// The formula finds that out while it takes up its inputs again.
TEST(DeletedInputs, LeaveAListOfWhatTheFormulaReadsAndHasChangedMeanwhile)
{
    Plane plane("QarProduct");
    QarDocument& place = *plane.plane.document;
    const QarIZebParm_var width = plane.wing.Find("Width"), sizes = MakeSizes(place, 0);
    Drive(place, sizes, "List(%1)", false, {width});
    Drive(place, plane.plane.Find("Span"), "%1.Sum() + %2", false, {sizes, width});
    QarDelete(sizes);
    for (const char step : {'S', 'C', 'w', 'O'}) plane.Take(step);
    EXPECT_EQ(plane.plane.Find("Span")->Show(), "60mm");
    plane.Take('u');
    EXPECT_EQ(plane.plane.Find("Span")->Show(), "20mm");
}

TEST(DeletedInputs, LeaveAListThatKeepsItemsOfAClosedDocument)
{
    Plane plane("QarProduct");
    const QarISpecObject_var list = MakeSizes(*plane.plane.document, 0);
    const QarIZebParm_var width = plane.wing.Find("Width");
    QarIList_var(list)->SetItem(0, width);
    const QarIZebRelation_var formula = AddSum(plane, list);
    list->Remove(list);
    plane.wing.Save();
    plane.Take('c');
    InsertLength(ListReadBy(formula), 0.001);
    plane.Take('o');
    EXPECT_EQ(plane.plane.Find("Sum")->Show(), "11mm");
}

TEST(DeletedInputs, LeaveItemsThatATextChangesOnlyForItself)
{
    Plane plane("QarPart");
    const QarIZebParm_var list = MakeSizes(*plane.plane.document, 2), span = plane.plane.Find("Span");
    AddSum(plane, list);
    const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
    const QarIParmPublisher_var root = plane.plane.document->GetLiteralsRoot();
    QarListValQarBaseUnknown_var candidates{list, span, plane.plane.Find("Depth")};
    root->Append(factory->CreateProgram("", "", "", &candidates,
                                        "if Depth > 1mm { Sizes.Apply(\"Length\", \"let p (ValuePointer) set p = x "
                                        "p.SetValue(5mm)\") } Span = Sizes.Sum()",
                                        root, QarZeb::True));
    QarDelete(list);
    plane.Take('V');
    EXPECT_EQ(span->Show(), "10mm");
    EXPECT_EQ(plane.plane.Find("Sum")->Show(), "2mm");
}

// A damaged file says that the relation shares the items of a list of the user's.
TEST(DeletedInputs, TakeNoOtherListWithThem)
{
    const Plane plane("QarPart");
    const QarISpecObject_var list = MakeSizes(*plane.plane.document, 2), other = MakeSizes(*plane.plane.document, 3);
    const QarISpecObject_var formula = AddSum(plane, list);
    list->Remove(list);
    const QarISpecAttrAccess_var left = ListReadBy(formula);
    left->SetSpecObject(QarDuvList::Key().shared, other);
    formula->Remove(formula);
    EXPECT_FALSE(other->IsNull());
}

// The copy of a list can't hold parameters of another document.
TEST(DeletedInputs, ListsLeaveTheValuesOfTheirParameters)
{
    Plane plane("QarPart");
    objects[0].add(plane);
    const QarIList_var sizes = FindObject(plane);
    const QarIZebParm_var width = plane.wing.Find("Width");
    sizes->SetItem(0, width);
    plane.Add([](const Plane& of) -> QarIZebRelation_var {
        const QarIZebRelationFactory_var factory = of.plane.document->Containers().front();
        QarListValQarBaseUnknown_var candidates{FindObject(of), of.plane.Find("Depth")};
        return factory->CreateFormula("", "", "", of.plane.Find("Span"), &candidates, "Object.Sum() + Depth",
                                      of.plane.document->GetLiteralsRoot(), QarZeb::True);
    });
    EXPECT_EQ(Seen(plane).result, "31mm");
    const QarISpecObject_var list = sizes;
    list->Remove(list);
    plane.Take('V');
    EXPECT_EQ(Seen(plane).result, "32mm");
}

TEST(DeletedInputs, MayBeListsThatHoldEachOther)
{
    Plane plane("QarPart");
    objects[0].add(plane);
    const QarIZebParmFactory_var wing = plane.wing.document->Containers().front(),
                                 own = plane.plane.document->Containers().front();
    const QarIList_var sizes = FindObject(plane), others = wing->CreateList("Others"),
                       counts = own->CreateList("Counts");
    plane.wing.document->GetLiteralsRoot()->Append(others);
    plane.plane.document->GetLiteralsRoot()->Append(counts);
    const QarIZebParm_var first = sizes, second = others;
    sizes->SetItem(0, second);
    others->SetItem(0, first);
    const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
    QarListValQarBaseUnknown_var candidates{sizes, counts};
    plane.plane.document->GetLiteralsRoot()->Append(
        factory->CreateProgram("", "", "", &candidates, "Counts.Append(1 * Object.Size())",
                               plane.plane.document->GetLiteralsRoot(), QarZeb::True));
    plane.EndStep();
    for (const char step : {'V', 'U', 'R'}) plane.Take(step);
    EXPECT_EQ(counts->GetSize(), 1);
    const QarISpecObject_var list = sizes;
    list->Remove(list);
    plane.EndStep();
    EXPECT_EQ(counts->GetSize(), 1);
}

TEST(DeletedInputs, LeaveTheirCopyToAnotherText)
{
    Plane plane("QarPart");
    const QarIZebRelationExp_var formula = plane.Add(readers[0].make);
    plane.EndStep();
    plane.Take('d');
    QarListValQarBaseUnknown_var candidates = *formula->InParameters();
    EXPECT_TRUE(formula->Modify(&candidates, Seen(plane).text + " + 1mm", plane.plane.document->GetLiteralsRoot(),
                                QarZeb::True));
    formula->Activate();
    plane.EndStep();
    plane.Take('u');
    plane.wing.Find("Width")->Valuate(0.03);
    EXPECT_EQ(Seen(plane).result, "21mm");
    plane.Take('U');
    EXPECT_EQ(Seen(plane).result, "60mm");
}

// It is missing until that is made again: a copy would hide that.
TEST(DeletedInputs, ArentThoseWhoseCreationIsUndone)
{
    Plane plane("QarPart");
    const QarISpecObject_var width = plane.wing.Find("Width");
    width->Remove(width);
    plane.EndStep();
    MakeLength(*plane.wing.document, "Width", 0.01);
    plane.EndStep();
    plane.Add(readers[0].make);
    plane.EndStep();
    const Seen before(plane);
    plane.Take('u');
    EXPECT_EQ(Seen(plane).children, before.children);
    plane.Take('r');
    plane.wing.Find("Width")->Valuate(0.03);
    EXPECT_EQ(Seen(plane).result, "60mm");
}

// Each sets the Width of the wing to ten times the Depth of the plane.
static const struct {
    const char* name;
    bool isForParts; // a table of a part lets the parameter go, and tells that
    void (*add)(const Plane& plane);
} writers[] = {
    {"rule", true,
     [](const Plane& plane) {
         const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
         const QarIParmPublisher_var root = plane.plane.document->GetLiteralsRoot();
         QarListValQarBaseUnknown_var candidates{plane.wing.Find("Width"), plane.plane.Find("Depth")};
         root->Append(factory->CreateProgram("", "", "", &candidates, "Width = 10 * Depth", root, QarZeb::True));
     }},
    {"design table", false,
     [](const Plane& plane) {
         const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
         const QarIParmPublisher_var root = plane.plane.document->GetLiteralsRoot();
         const QarUnicodeString file = plane.folder.Path("sizes.txt");
         std::ofstream(QarNativePath(file)) << "Width (mm)\n10\n20\n30\n";
         const QarIDesignTable_var table = factory->CreateDesignTable("", "", file, 1, 0);
         root->Append(table);
         const QarListValQarBaseUnknown_var columns{plane.wing.Find("Width")};
         EXPECT_EQ(table->AutomaticAssociations(root, NULL_var, &columns), 1);
         QarIZebRelation_var(table)->Activate();
         QarListValQarBaseUnknown_var candidates{plane.plane.Find("Depth")};
         root->Append(factory->CreateFormula("", "", "", table->ConfigurationParameter(), &candidates,
                                             "int(Depth / 1mm)", root, QarZeb::True));
     }},
    {"equivalent dimensions", true,
     [](const Plane& plane) {
         const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
         const QarIParmPublisher_var root = plane.plane.document->GetLiteralsRoot();
         const QarIZebRelation_var relation = factory->CreateEquivalentDimensions("", "", "");
         root->Append(relation);
         for (const Place* place : {&plane.wing, &plane.plane})
             relation->Add(place->Find(place == &plane.wing ? "Width" : "Span"), QarIZebArg::Out);
         relation->Activate();
         QarListValQarBaseUnknown_var candidates{plane.plane.Find("Depth")};
         root->Append(factory->CreateFormula("", "", "", (*relation->InParameters())[1], &candidates, "10 * Depth",
                                             root, QarZeb::True));
     }},
};

TEST(DeletedInputs, AreOutputsToo)
{
    for (const auto& [name, isForParts, add] : writers)
        for (const bool isPart : {true, false})
            for (const char* steps : {"", "du", "duru", "dco", "dSCuO", "VdUu", "dVUu", "dVURu", "VdURu"}) {
                if (isPart && !isForParts) continue;
                SCOPED_TRACE(std::string(name) + (isPart ? " of a part " : " of a product ") + steps);
                Plane plane(isPart ? "QarPart" : "QarProduct");
                add(plane);
                plane.EndStep();
                plane.wing.Save();
                plane.plane.Save();
                for (const char* step = steps; *step; ++step) plane.Take(*step);
                plane.plane.Find("Depth")->Valuate(0.003);
                EXPECT_STREQ(plane.wing.Find("Width")->Show().CastToCharPtr(), "30mm");
            }
}

TEST(DeletedInputs, AreToldByAProductThatWasClosedAsByAnOpenOne)
{
    for (const auto& [name, isForParts, add] : writers)
        for (const char* steps : {"d", "SCdO", "SCdscoO", "SCdscOo", "SCdOSCO"}) {
            SCOPED_TRACE(std::string(name) + " " + steps);
            Plane plane("QarProduct");
            add(plane);
            plane.EndStep();
            for (const char step : {'s', 'S'}) plane.Take(step);
            const std::size_t warnings = CountWarnings();
            for (const char* step = steps; *step; ++step) plane.Take(*step);
            EXPECT_EQ(CountWarnings() - warnings, 1);
        }
}

TEST(DeletedInputs, LeaveTheListOfAProduct)
{
    static const struct {
        const char *steps, *sum;
    } cases[] = {{"", "31mm"}, {"d", "1mm"}, {"dur", "1mm"}, {"dSCO", "1mm"}};
    for (const auto& [steps, sum] : cases) {
        SCOPED_TRACE(steps);
        Plane plane("QarProduct");
        const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
        const QarIParmPublisher_var root = plane.plane.document->GetLiteralsRoot();
        const QarIZebParm_var sizes = QarIZebParmFactory_var(factory)->CreateParm(QarParmDictionary::ListType, "Sizes");
        root->Append(sizes);
        for (const QarIZebParm_var& item : {plane.wing.Find("Width"), plane.plane.Find("Depth")})
            QarIList_var(sizes)->InsertItem(1, item);
        QarListValQarBaseUnknown_var candidates{sizes};
        root->Append(factory->CreateFormula("", "", "", plane.plane.Find("Span"), &candidates, "Sizes.Sum()", root,
                                            QarZeb::True));
        plane.EndStep();
        plane.wing.Save();
        plane.plane.Save();
        for (const char* step = steps; *step; ++step) plane.Take(*step);
        if (const QarIZebParm_var width = plane.wing.Find("Width")) width->Valuate(0.03);
        EXPECT_STREQ(plane.plane.Find("Span")->Show().CastToCharPtr(), sum);
    }
}

// The formula that computes the Width goes with it, and whoever reads both is told of the formula first.
TEST(DeletedInputs, MayTakeOthersWithThem)
{
    Plane plane("QarPart");
    const QarIZebParm_var width = plane.wing.Find("Width");
    const QarIZebRelation_var driver = MakeSum(*plane.wing.document, "Driver", {}, width);
    const QarIZebParm_var isDriven = driver->ActivityFacet();
    const QarIZebRelationFactory_var factory = plane.plane.document->Containers().front();
    const QarIParmPublisher_var root = plane.plane.document->GetLiteralsRoot();
    QarListValQarBaseUnknown_var candidates{width, isDriven, plane.plane.Find("Depth"), plane.plane.Find("Span")};
    root->Append(factory->CreateProgram("", "", "", &candidates,
                                        "if `Driver\\Activity` == false { Span = Width + Depth }", root, QarZeb::True));
    const QarIZebRelation_var other = MakeSum(*plane.plane.document, "Other", {isDriven}, width);
    plane.EndStep();
    plane.Take('d');
    EXPECT_TRUE(other->IsNull());
    plane.Take('V');
    EXPECT_STREQ(Seen(plane).result.CastToCharPtr(), "12mm") << Seen(plane).text.CastToCharPtr();
    for (const char step : {'u', 'w'}) plane.Take(step);
    EXPECT_STREQ(Seen(plane).result.CastToCharPtr(), "32mm") << Seen(plane).text.CastToCharPtr();
}
