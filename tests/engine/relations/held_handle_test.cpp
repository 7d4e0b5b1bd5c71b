#include "KnownTable.h"
#include "LifeCycleObject.h"
#include "QarCallbackManager.h"
#include "QarIList.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarIZebParmFactory.h"
#include "QarZebUsrFactory.h"

#include <gtest/gtest.h>

#include <functional>

// A host's panel holds what it shows while the user deletes it and takes that back.

namespace
{
struct Panel : public virtual QarBaseUnknown {
    QAR_CLASS(Panel, QarBaseUnknown)
  public:
    void Hear(const char*, void*, QarNotification*, void*, int) { ++news; }
    int news = 0;
};

struct Held {
    QarBaseUnknown_var object;
    std::function<void()> use; // by the handle on one of its interfaces
};

const struct {
    const char* what;
    Held (*make)(KnownDocument& document);
} objects[] = {
    {"a parameter",
     [](KnownDocument& document) -> Held {
         const QarIZebParm_var held = document.AddLength("new", 0.003);
         return {held, [held] { held->Valuate(0.05); }};
     }},
    {"the input of a formula",
     [](KnownDocument& document) -> Held {
         const QarIZebParm_var held = document.AddLength("new", 0.003);
         document.AddFormula(document.Find("b"), "2*new");
         return {held, [held] { held->Valuate(0.05); }};
     }},
    {"a list",
     [](KnownDocument& document) -> Held {
         const QarIZebParmFactory_var factory = document.Get().Containers().front();
         const QarIList_var held = factory->CreateList("List");
         document.Get().GetLiteralsRoot()->Append(held);
         document.AddFormula(document.AddReal("size", 0), "List.Size()");
         return {held, [held] {
                     const QarIZebParm_var item = QarZebUsrFactory::Current()->CreateReal("", 7);
                     held->SetItem(0, item);
                 }};
     }},
    {"a formula",
     [](KnownDocument& document) -> Held {
         const QarIZebRelation_var held = document.AddFormula(document.Find("b"), "3*a");
         return {held, [held] { held->Desactivate(); }};
     }},
    {"the text of a rule",
     [](KnownDocument& document) -> Held {
         const QarIZebRelationExp_var held = document.AddRule("b = 3*a");
         return {held, [held] {
                     QarListValQarBaseUnknown_var parameters = *held->Parameters();
                     held->Modify(&parameters, "b = 7*a", held->Root(), QarZeb::True);
                     held->Activate();
                 }};
     }},
    {"a table",
     [](KnownDocument& document) -> Held {
         const KnownTable table(document, {{"b (mm)"}, {"11"}, {"12"}});
         table.Bind();
         const QarIDesignTable_var held = table;
         return {held, [held] { held->SetCurrentConfiguration(2); }};
     }},
    {"the sheet of a table",
     [](KnownDocument& document) -> Held {
         const KnownTable table(document, {{"b (mm)"}, {"11"}, {"12"}});
         table.Bind();
         table->SetCurrentConfiguration(1);
         const QarIZebModelSheet_var held = table.Sheet();
         return {table.Relation(), [held] {
                     QarListValQarUnicodeString cells;
                     cells.Append("21");
                     held->PutRow(cells, 2);
                 }};
     }},
};

// What happens between the moment at which the panel takes its handle and the one at which it uses it.
const struct {
    const char* what;
    void (*act)(QarDocument& document, const LifeCycleObject_var& object);
} lives[] = {
    {"nothing", [](QarDocument&, const LifeCycleObject_var&) {}},
    {"making it is undone and redone",
     [](QarDocument& document, const LifeCycleObject_var&) {
         document.Undo();
         document.Redo();
     }},
    {"deleting it is undone",
     [](QarDocument& document, const LifeCycleObject_var& object) {
         object->remove(0);
         document.Undo();
     }},
    {"that is redone and undone again",
     [](QarDocument& document, const LifeCycleObject_var& object) {
         object->remove(0);
         document.Undo();
         document.Redo();
         document.Undo();
     }},
};

std::string Show(KnownDocument& document)
{
    std::string all;
    for (const QarIZebParm_var parameter : document.Parameters())
        all += std::string((parameter->Name() + "=" + parameter->Show()).CastToCharPtr()) + " ";
    for (const QarIZebRelation_var relation : document.Relations()) all += relation->IsActivated() ? "on " : "off ";
    return all;
}
} // namespace

TEST(HeldHandles, WorkAgainWhenUndoBringsTheirObjectBack)
{
    for (const auto& object : objects) {
        std::string expected;
        for (const auto& life : lives) {
            SCOPED_TRACE(std::string(object.what) + ": " + life.what);
            KnownDocument document;
            document.AddLength("a", 0.001);
            document.AddLength("b", 0.002);
            document.Get().CloseUndoStep();
            const Held held = object.make(document);
            document.Get().CloseUndoStep();
            const QarVar<Panel> panel = QarMake<Panel>();
            const QarIParmEvents_var parameter = held.object;
            if (parameter) AddCallback(panel, held.object, parameter->GetChangeValueNotification(), &Panel::Hear);

            life.act(document.Get(), held.object);
            EXPECT_FALSE(held.object->IsNull());
            const std::string before = Show(document);
            held.use();
            document.Get().Update();
            if (expected.empty()) expected = Show(document);
            EXPECT_NE(before, expected);
            EXPECT_EQ(Show(document), expected);
            EXPECT_EQ(panel->news, parameter ? 1 : 0);
            document.Get().Undo();
            EXPECT_EQ(Show(document), before) << "what the host did is a step like others";
            document.Get().Redo();
            EXPECT_EQ(Show(document), expected);
        }
    }
}
