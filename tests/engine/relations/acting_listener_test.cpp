/*
 * Runs combinations of a knowledge object, a deed done to it and an answer that a listener gives
 * while the deed is still going on. Try builds a fresh Part, makes the object, listens to its
 * features and redraws, does the deed, and then checks the document by updating it, undoing every
 * step and redoing them. The number of the first event to be answered is raised until a run has no
 * such event, so the answer strikes at different moments of the same deed. The Part holds what
 * makers, deeds and answers share, above all whether the document is closed.
 */
#include "KnownReaction.h"
#include "KnownTable.h"
#include "LifeCycleObject.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarIEquivalentDimensions.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarIRedrawEvent.h"
#include "QarIZebFunction.h"
#include "QarIZebLaw.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarStatusOf.h"
#include "QarZebDesignTable.h"
#include "QarZebRelationSym.h"
#include "RandomSeries.h"
#include "TestFolder.h"
#include "TestSheet.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <optional>

// A host's listener doesn't only look: it deletes, undoes or closes what it is just told of.

namespace
{
// With the parameters a, b and c, and an object that reads a and writes b.
struct Part : KnownDocument {
    QarIZebRelationFactory_var Factory() const { return Get().Containers().front(); }
    QarISpecObject_var Place(const QarISpecObject_var& made) const
    {
        Get().GetLiteralsRoot()->Append(made);
        return made;
    }

    QarDocument* const document = &Get(); // stays known once it is closed
    // Values are in metres, so these are 1mm, 2mm and 3mm.
    const QarIZebParm_var a = AddLength("a", 0.001), b = AddLength("b", 0.002), c = AddLength("c", 0.003);
    QarISpecObject_var object;
    bool isClosed = false;

    // Without a handle, which would keep the relation alive. Null for others.
    template <class Class>
    Class* ObjectAs() const
    {
        // The handle ends with this call, so the pointer is good only while something else holds
        // the relation. Callers ask again after each call that may send events, since an answer
        // may have deleted the object.
        const QarIZebRelation_var relation = object;
        return QarCast<Class>(relation);
    }
    // Gives its path.
    QarUnicodeString WriteSheet(const char* name, const char* content)
    {
        // The folder is made at the first sheet. Whether it exists later tells that the part has
        // had a sheet on disk.
        if (!folder) folder.emplace();
        WriteFile(folder->Path(name), content);
        return folder->Path(name);
    }
    std::optional<TestFolder> folder;
};

const struct {
    const char* what;
    // Gives the feature that the deeds act on. It needn't be a relation: for a list or a script
    // the deeds that want a relation or a table find null and do nothing.
    QarISpecObject_var (*make)(Part& part);
} objects[] = {
    {"a formula", [](Part& part) -> QarISpecObject_var { return part.AddFormula(part.b, "2*a"); }},
    {"a rule", [](Part& part) -> QarISpecObject_var { return part.AddRule("b = 2*a"); }},
    {"a check", [](Part& part) -> QarISpecObject_var { return part.AddCheck("b < 2*a"); }},
    {"a constraint", [](Part& part) -> QarISpecObject_var { return part.AddConstraint("b < 2*a", 0.1); }},
    {"an action", [](Part& part) -> QarISpecObject_var { return part.AddAction("x : #In Length", "b = x + a a = b"); }},
    {"a law",
     [](Part& part) {
         QarListValQarBaseUnknown_var parameters = {part.a, part.b}, formal = parameters;
         return part.Place(part.Factory()->CreateLaw("", "", "", &parameters, &formal, "b = 2*a",
                                                     part.Get().GetLiteralsRoot(), QarZeb::True));
     }},
    {"a table",
     [](Part& part) -> QarISpecObject_var {
         const KnownTable table(part, {{"c (mm)", "b (mm)"}, {"1", "11"}, {"2", "12"}});
         // Both columns are bound, so the table writes b and c, and a isn't read: row 1 gives c =
         // 1mm and b = 11mm.
         table.Bind();
         table->SetCurrentConfiguration(1);
         return table.Relation();
     }},
    {"a table on a file",
     [](Part& part) {
         const QarUnicodeString file = part.WriteSheet("sizes.txt", "c (mm)\tb (mm)\n1\t11\n2\t12\n");
         const QarIDesignTable_var table = part.Factory()->CreateDesignTable("", "", file, 1, 0);
         const QarISpecObject_var made = part.Place(table);
         const QarListValQarBaseUnknown_var parameters = part.Parameters();
         // Columns are tied to the parameters of the same name, here c and b, before a row is
         // chosen.
         table->AutomaticAssociations(part.Get().GetLiteralsRoot(), NULL_var, &parameters);
         table->SetCurrentConfiguration(1);
         return made;
     }},
    {"a table with a range in a cell",
     [](Part& part) -> QarISpecObject_var {
         const KnownTable table(part, {{"c (mm)", "b (mm)"}, {"1", "11"}, {"[2;3]", "[12;13]"}});
         table.Bind();
         table->SetCurrentConfiguration(1);
         return table.Relation();
     }},
    {"equivalent dimensions",
     [](Part& part) {
         const QarISpecObject_var made =
             part.Place(QarStartUps::Find("EquivalentDimensions")->Instanciate("", part.Get().Containers().front()));
         QarIParmRestore_var(made)->Restore();
         QarIEquivalentDimensions_var(made)->SetEqDimType(QarParmDictionary::LengthType);
         const QarIZebRelation_var relation = made;
         // Both are outputs that share one value, so this object has no use for a.
         for (const QarIZebParm_var& parameter : {part.b, part.c}) relation->Add(parameter, QarIZebArg::Out);
         relation->Activate();
         return made;
     }},
    {"a symmetric relation",
     [](Part& part) {
         return part.Place(
             QarZebRelationSym::Create("tie", "", "", part.a, part.b, 2, 0, part.Get().Containers().front()));
     }},
    {"a list",
     [](Part& part) {
         const QarIList_var list = QarIZebParmFactory_var(part.Factory())->CreateList("List");
         const QarISpecObject_var made = part.Place(list);
         list->InsertItem(1, part.a);
         // The list holds a alone, so b becomes 1mm + 1*1mm = 2mm. The formula reads the list as
         // well as its item.
         part.AddFormula(part.b, "a + List.Size()*1mm");
         return made;
     }},
    {"a reaction",
     [](Part& part) {
         return AddReaction(part, "ValueChange", {part.a},
                            [b = part.b](const QarListValQarBaseUnknown_var&) { b->Valuate(0.5); });
     }},
    {"a script",
     [](Part& part) {
         const QarISpecObject_var script = part.AddScript("Widen", "p", "p = 0.5");
         // The script does nothing by itself. The rule runs it with b as p, so a change of a
         // reaches the script through a call.
         part.AddRule("if a > 0mm { Widen.Run(b) }");
         return script;
     }},
    {"a set of relations",
     [](Part& part) {
         const QarIParmPublisher_var set = part.Factory()->CreateRelationSet("Set");
         const QarISpecObject_var made = part.Place(set);
         // The formula and the check were put at the root first and move into the set here, so the
         // deeds meet them as children of the object.
         set->Append(part.AddFormula(part.b, "2*a"));
         set->Append(part.AddCheck("b < 2*a"));
         return made;
     }},
    {"a set of parameters",
     [](Part& part) {
         const QarIParmPublisher_var set = part.Factory()->CreateParameterSet("Set");
         const QarISpecObject_var made = part.Place(set);
         part.AddFormula(part.b, "2*a");
         // Moves the output of the formula into the set, so that what happens to the set also
         // concerns a parameter that a relation is writing.
         set->Append(part.b);
         return made;
     }},
};

struct Deed {
    const char* what;
    void (*act)(Part& part);
};
const Deed deeds[] = {
    {"deleting it", [](Part& part) { QarDelete(part.object); }},
    {"deleting its input", [](Part& part) { QarDelete(part.a); }},
    {"changing its input", [](Part& part) { part.a->Valuate(0.1); }},
    {"switching it",
     [](Part& part) {
         // Off, then on. The relation is looked up in both rounds, because switching it off may
         // already have led to its deletion.
         for (const int isOn : {0, 1})
             if (auto* relation = part.ObjectAs<QarZebRelation>())
                 QarStatusOf([&] { return relation->SetActivationStatus(isOn); }); // which may end in an error
     }},
    {"evaluating it",
     [](Part& part) {
         if (auto* relation = part.ObjectAs<QarZebRelation>())
             QarStatusOf([&] { return relation->Evaluate() ? S_OK : S_FALSE; });
     }},
    {"running it",
     [](Part& part) {
         const QarIZebFunction_var function = part.object;
         // Laws are functions too, but are left out here. The others get c as their one argument,
         // which suits the script's p.
         if (!function || QarIZebLaw_var(part.object)) return;
         QarListValQarBaseUnknown_var arguments = {part.c};
         function->Run(&arguments, NULL_var, nullptr);
     }},
    {"giving it another text",
     [](Part& part) {
         const QarIZebRelationExp_var relation = part.object;
         if (!relation) return;
         QarListValQarBaseUnknown_var parameters = part.Parameters();
         // Gives b another factor, so that the relation is parsed again and then has to be
         // activated again.
         relation->Modify(&parameters, "b = 7*a", part.Get().GetLiteralsRoot(), QarZeb::True);
         relation->Activate();
     }},
    {"replacing its input",
     [](Part& part) {
         if (const QarIZebRelation_var relation = part.object) relation->Replace(part.a, part.c);
     }},
    {"binding it anew",
     [](Part& part) {
         // Looked up twice, since taking away the association may delete the table before it is to
         // be bound again.
         if (auto* table = part.ObjectAs<QarZebDesignTable>()) table->RemoveAssociation("b");
         if (auto* table = part.ObjectAs<QarZebDesignTable>()) table->AddAssociation("b", part.b);
     }},
    {"choosing its row",
     [](Part& part) {
         if (auto* table = part.ObjectAs<QarZebDesignTable>()) table->SetCurrentConfiguration(2);
     }},
    {"adding a row to it",
     [](Part& part) {
         if (auto* table = part.ObjectAs<QarZebDesignTable>()) table->AddRowWithParmValues(1);
     }},
    {"following its file",
     [](Part& part) {
         // The new sheet has a column for a and none for b, so the table must give up one
         // association as well as read new rows. Tables without a folder are asked to follow with
         // nothing changed.
         if (part.folder) part.WriteSheet("sizes.txt", "c (mm)\ta (mm)\n3\t13\n4\t14\n");
         if (auto* table = part.ObjectAs<QarZebDesignTable>()) table->ManageSheetModifications(QarZeb::False);
     }},
    {"giving it another file",
     [](Part& part) {
         auto* table = part.ObjectAs<QarZebDesignTable>();
         // Makes the folder if need be, so a table that came without a file gets its first one
         // here.
         if (table) table->ChangeDTFile(part.WriteSheet("others.txt", "b (mm)\tc (mm)\n5\t15\n6\t16\n"));
     }},
    {"taking it back", [](Part& part) { part.document->Undo(); }},
    {"making it again",
     [](Part& part) {
         part.document->Undo();
         // The answer may have closed the document during the undo, and then there is nothing to
         // redo.
         if (!part.isClosed) part.document->Redo();
     }},
};
// What the listener does from within an event. An answer may be given several times in one run, so
// it has to cope with what it has done before: setting the input, for example, first asks whether
// the parameter still exists.
const Deed answers[] = {
    {"its output is deleted", [](Part& part) { QarDelete(part.b); }},
    {"its input is deleted", [](Part& part) { QarDelete(part.a); }},
    {"it is deleted", [](Part& part) { QarDelete(part.object); }},
    {"it is deleted with its last handle",
     [](Part& part) {
         QarDelete(part.object);
         part.object = NULL_var;
     }},
    {"its input is set", [](Part& part) { part.a->IsNull() ? void() : part.a->Valuate(0.7); }},
    {"a step is undone", [](Part& part) { part.document->Undo(); }},
    {"the step is dropped", [](Part& part) { part.document->DropUndoStep(); }},
    {"the document closes",
     [](Part& part) {
         // Set before the closing starts, because the events sent on the way would otherwise be
         // answered in a document that is going away.
         part.isClosed = true;
         QarDocumentServices::Remove(part.document);
     }},
};

// Hears which objects are shown anew.
class Shown : public virtual QarIRedrawEvent
{
    QAR_CLASS(Shown, QarBaseUnknown, QarIRedrawEvent)
  public:
    void Redraw() override { hear(); }
    void RedrawChildren() override {}
    void RedrawRemoval() override {}

    static inline std::function<void()> hear;
};
QAR_EXTENSION(Shown, "Relation", "ListType", "juxReaction");
// The extension is offered only while somebody listens, as calling an empty function would throw.
const auto isHeard = [](const QarBaseUnknown_var&) { return static_cast<int>(Shown::hear != nullptr); };
QAR_CONDITION(Shown, QarIRedrawEvent, isHeard);

// Answers each event from that one on.
struct Answering {
    Part& part;
    const Deed& answer;
    // Events are numbered from 0. Those before first are counted and otherwise ignored.
    int first, heard = 0;

    void ListenToAll()
    {
        QarListValQarBaseUnknown_var features;
        // Callbacks go to the features that exist now, before the deed. Later ones are noticed
        // through events of these or a redraw.
        part.Get().Containers().front()->ListMembers("QarISpecObject", features);
        for (const QarBaseUnknown_var& feature : features)
            for (const char* event : {"OnChangeValue", "OnChangeVisu", "OnDelete", "OnEvaluate", "OnRename",
                                      "QarSpecDelete", "QarSpecModify", "QarSpecUpdate"})
                AddCallback(nullptr, feature, event, QarEventMethod(&Hear), this);
        Shown::hear = [this] { Answer(); };
    }
    // The function is static but holds a pointer to this listener, so it must not outlive it.
    ~Answering() { Shown::hear = nullptr; }
    static void Hear(const char*, void*, QarNotification*, void* data, int) { static_cast<Answering*>(data)->Answer(); }
    void Answer()
    {
        // Counts before it acts, so the events that an answer causes have higher numbers and are
        // answered in turn. With first at 2, events 0 and 1 pass, and 2 and those after it are
        // answered, nested ones included.
        if (heard++ >= first && !part.isClosed) answer.act(part);
    }
};

void ExpectWhole(const QarDocument& document)
{
    document.Containers().front()->ForEach([](const QarSpecObject& feature) {
        // A deleted father would mean that a child was left behind in the tree.
        EXPECT_FALSE(feature.Father() && feature.Father()->IsNull()) << feature.GetName().CastToCharPtr();
    });
}

std::string Values(const Part& part)
{
    std::string values;
    for (const QarIZebParm_var& parameter : {part.a, part.b, part.c})
        values += parameter->IsNull() ? "gone " : (parameter->Show() + " ").CastToCharPtr();
    return values;
}

// False when there are fewer events.
bool Try(QarISpecObject_var (*make)(Part& part), const Deed& deed, const Deed& answer, int event)
{
    Part part;
    // The parameters are one step, the object another, and the deed with its answers comes after.
    // Undoing everything therefore ends before the parameters existed.
    part.Get().CloseUndoStep();
    part.object = make(part);
    part.Get().CloseUndoStep();
    Answering listener{part, answer, event};
    listener.ListenToAll();
    deed.act(part);
    // Too few events, so no answer was given and higher numbers needn't be tried for this
    // combination.
    if (listener.heard <= event) return false;
    // No event reaches this number, so the listener falls silent for the checks below.
    listener.first = std::numeric_limits<int>::max();
    if (part.isClosed) return true;
    ExpectWhole(part.Get());
    if (part.folder) part.Get().Update(); // may follow the file again, which no undo takes back
    const std::string values = Values(part);
    part.Get().Update();
    // What the relations compute must have been settled when the deed returned, so another update
    // changes nothing.
    EXPECT_EQ(Values(part), values);
    // Collects the present state first and then one for each undo, so the oldest is at the back.
    std::vector<std::string> former = {values};
    while (part.Get().Undo()) {
        ExpectWhole(part.Get());
        former.push_back(Values(part));
    }
    EXPECT_EQ(former.back(), "gone gone gone ");
    // Drops the state before the first step, then walks back towards the present: each redo must
    // give the state now at the back. Steps that an answer had undone itself may remain after
    // these, and for them only the tree is checked.
    for (former.pop_back(); !former.empty(); former.pop_back()) {
        EXPECT_TRUE(part.Get().Redo());
        ExpectWhole(part.Get());
        EXPECT_EQ(Values(part), former.back());
    }
    while (part.Get().Redo()) ExpectWhole(part.Get());
    return true;
}
} // namespace

TEST(ActingListener, LeavesAWholeDocumentBehind)
{
    const int stride = AreTestsLong() ? 1 : 4; // else each combination begins at another event
    int combination = 0;
    for (const auto& object : objects)
        for (const Deed& deed : deeds)
            for (const Deed& answer : answers)
                for (int event = combination++ % stride;; event += stride) {
                    SCOPED_TRACE(std::string(object.what) + ": while " + deed.what + ", " + answer.what +
                                 " from event " + std::to_string(event) + " on");
                    if (!Try(object.make, deed, answer, event)) break;
                }
}

TEST(ActingListener, MayDeleteWhatAFormulaThatWaitsForTheUpdateWouldCompute)
{
    Part part;
    // The change of a only leaves the formula outdated, so b is deleted while its new value is
    // still to be computed.
    part.AddFormula(part.b, "2*a")->SetSynchronous(QarZeb::False);
    Shown::hear = [&] {
        Shown::hear = nullptr;
        QarDelete(part.b);
    };
    part.a->Valuate(0.1);
    EXPECT_TRUE(part.b->IsNull());
}
