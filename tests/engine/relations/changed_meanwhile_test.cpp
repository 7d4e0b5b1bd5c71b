/*
 * Undoes, drops or redoes a relation's change in the middle of its announcement and checks that
 * text, inputs and value then fit together. Each way to change runs with each answer, on an active
 * and an inactive formula, with the answer given at event 0, then 1, and so on until a run has too
 * few events to reach it. Listener counts the events down, and Part::State() tells what came out.
 */
#include "KnownDocument.h"
#include "QarCallbackManager.h"
#include "QarIParmPublisher.h"
#include "QarZebParser.h"

#include <gtest/gtest.h>

// A host's listener takes back the change of a relation of which it is just told.

namespace
{
struct Part : KnownDocument {
    explicit Part(bool isActive)
    {
        // Three steps are kept apart, the lengths, the formula and the change under test, so an
        // undo takes back the change alone.
        Get().CloseUndoStep();
        formula = AddFormula(y, "2*a");
        editor = QarZebParser::Create(formula, Get().GetLiteralsRoot(), 0);
        if (!isActive) formula->Desactivate();
        Get().CloseUndoStep();
    }
    std::string State()
    {
        std::string state = formula->Body(QarZeb::False, Get().GetLiteralsRoot()).CastToCharPtr();
        for (const QarIZebParm_var input : *formula->InParameters())
            state += (" of " + input->Name() + " is ").CastToCharPtr();
        // Switched on after the text and the inputs are noted, so that y also shows the result of
        // a formula that was off: 3*b with b at 10mm gives 30mm.
        formula->Activate();
        return state + y->Show().CastToCharPtr();
    }

    const QarIZebParm_var a = AddLength("a", 0.001), b = AddLength("b", 0.01), y = AddLength("y", 0);
    QarIZebRelationExp_var formula;
    std::unique_ptr<QarZebParser> editor;
};

const struct {
    const char* what;
    bool (*change)(Part& part);
    const char* changed;
} changes[] = {
    {"Modify",
     [](Part& part) -> bool {
         QarListValQarBaseUnknown_var parameters = part.Parameters();
         return part.formula->Modify(&parameters, "3*b", part.Get().GetLiteralsRoot(), QarZeb::True);
     },
     "3*b of b is 30mm"},
    {"an editor",
     [](Part& part) -> bool {
         QarListValQarBaseUnknown_var parameters = part.Parameters();
         return part.editor->Validate("3*b", &parameters);
     },
     "3*b of b is 30mm"},
    {"Replace",
     [](Part& part) {
         part.formula->Replace(part.a, part.b);
         // The inputs tell whether it worked: Locate gives 0 if b isn't among them.
         return part.formula->InParameters()->Locate(part.b) != 0;
     },
     "2*b of b is 20mm"},
};

const struct {
    const char* what;
    void (*act)(QarDocument& document);
} answers[] = {
    {"undone", [](QarDocument& document) { document.Undo(); }},
    {"dropped", [](QarDocument& document) { document.DropUndoStep(); }},
    {"undone and made again",
     [](QarDocument& document) {
         document.Undo();
         document.Redo();
     }},
};

// Answers one event of the formula, its output and its activity.
struct Listener {
    Listener(Part& heard, void (*answer)(QarDocument& document), int event) : part(heard), act(answer), waits(event)
    {
        for (const QarBaseUnknown_var& publisher : Publishers())
            for (const char* name : {"OnChangeValue", "OnChangeVisu", "OnEvaluate", "QarSpecModify", "QarSpecUpdate"})
                AddCallback(nullptr, publisher, name, QarEventMethod(&Hear), this);
    }
    Listener(const Listener&) = delete;
    ~Listener()
    {
        for (const QarBaseUnknown_var& publisher : Publishers()) RemoveCallbacksOn(nullptr, publisher, nullptr, this);
    }
    QarListValQarBaseUnknown_var Publishers() const { return {part.formula, part.y, part.formula->ActivityFacet()}; }
    static void Hear(const char*, void*, QarNotification*, void* data, int)
    {
        auto& self = *static_cast<Listener*>(data);
        // Counts down before it answers, so events that the undo itself sends can't make it answer
        // again. With a start of 2 the third event is answered and the count goes to -1.
        if (!self.waits--) self.act(self.part.Get());
    }

    Part& part;
    void (*const act)(QarDocument& document);
    int waits;
};
} // namespace

TEST(ChangedMeanwhile, ARelationIsAsBeforeOrWhollyChanged)
{
    for (const auto& [change, make, changed] : changes)
        for (const auto& [answer, act] : answers)
            for (const bool isActive : {true, false})
                for (int event = 0, isOver = false; !isOver; ++event) {
                    SCOPED_TRACE(std::string(change) + (isActive ? "" : " of one that is off") + " is " + answer +
                                 " at event " + std::to_string(event));
                    Part part(isActive);
                    bool isChanged = false;
                    {
                        // Gone before State() is asked, whose Activate() may send events of its
                        // own.
                        const Listener listener(part, act, event);
                        isChanged = make(part);
                        // Not below zero means that the answer was never due: after three events a
                        // start of 3 ends at 0, and this run is the last.
                        isOver = listener.waits >= 0;
                    }
                    // A change that nobody disturbs has to succeed.
                    EXPECT_TRUE(isChanged || !isOver);
                    EXPECT_EQ(part.State(), isChanged ? changed : "2*a of a is 2mm");
                }
}
