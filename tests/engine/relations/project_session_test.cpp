/*
 * Runs short scripts against real documents and checks the values, texts and messages they leave.
 * Each script gets a ProjectSession of its own; Run() takes a line, splits it into steps, and Do()
 * reads each step and calls the method for its verb. The methods share a map from the names in the
 * script to the open documents, which are made when a step first needs them. A step can also be
 * left with a listener, which runs it from within a change notification, in the middle of another
 * step. After a whole line the undo steps of all open documents are closed.
 */
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarIList.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebChildParameter.h"
#include "QarZebValueServices.h"
#include "ShownBoxes.h"
#include "TestFolder.h"

#include <algorithm>
#include <deque>
#include <map>
#include <sstream>

// Small sessions over several documents, as their users and a host make them. Each line names a document, which is a
// product if its name begins so, else a part; what is done there; a name; and a text or value:
//
//     part length Width 5mm              also "list L"
//     product formula Total L.Sum()      also "rule" and "modify"; a text may name all parameters
//     product insert L Width             by a host
//     part delete Width                  also "set Width 7mm", "rename Width Height"
//     part undo                          also "redo", "drop", "update", "save", "close", "open"
//     part copy backup                   saves one, which "backup open" opens
//     product at Total part undo         when that has another value next, a listener does the rest of the line
//     product off Total part undo        the same when what computes it is switched off
//     product has Total 5mm              what must hold; "nothing" for no value
//     product says R ?Width + Width
//     product told has no value          what the user was shown since the last such line has this part
//
// What " & " joins is one step for undo.

namespace
{
std::string Plain(const QarUnicodeString& text) { return text.CastToCharPtr(); }

class ProjectSession
{
  public:
    ProjectSession() = default;
    // Listeners point back to their session, so a copy would leave them with the wrong one.
    ProjectSession(const ProjectSession&) = delete;
    // Runs before the members go, so listeners_ still exists if removing a document sends a
    // notification.
    ~ProjectSession()
    {
        for (const auto& [name, document] : documents_)
            if (document) QarDocumentServices::Remove(document);
    }

    void Run(const std::string& line)
    {
        SCOPED_TRACE(line);
        constexpr std::string_view sign = " & ";
        // For "part set Width 9mm & part drop" the first round takes the part before the sign, and
        // begin moves behind it; the second finds no further sign, takes the rest and sets begin
        // to npos, which ends the loop.
        for (std::size_t begin = 0, end; begin != line.npos; begin = end == line.npos ? end : end + sign.size()) {
            end = line.find(sign, begin);
            Do(line.substr(begin, end - begin));
        }
        // Also closes those that the line doesn't name: a change in a part can alter a product.
        // Steps run by a listener belong to the line that set it off.
        for (const auto& [name, document] : documents_)
            if (document) document->CloseUndoStep();
    }

  private:
    struct Step {
        std::string document, verb, name, text;
    };
    struct Listener {
        ProjectSession* session;
        std::string step; // empty once it is done
    };

    static Step Read(const std::string& line)
    {
        Step step;
        std::istringstream words(line);
        // Words that are missing stay empty, as in "part undo". After the name the rest of the
        // line is kept whole, blanks included, so a text can be a formula or, for a listener, a
        // complete step.
        words >> step.document >> step.verb >> step.name >> std::ws;
        std::getline(words, step.text);
        return step;
    }

    void Do(const std::string& line)
    {
        // Several verbs share a method, which then looks at step.verb again to tell them apart.
        static const std::map<std::string, void (ProjectSession::*)(const Step&)> verbs = {
            {"length", &ProjectSession::MakeParameter},
            {"list", &ProjectSession::MakeParameter},
            {"formula", &ProjectSession::Relate},
            {"rule", &ProjectSession::Relate},
            {"modify", &ProjectSession::Modify},
            {"set", &ProjectSession::Set},
            {"insert", &ProjectSession::Insert},
            {"delete", &ProjectSession::Delete},
            {"rename", &ProjectSession::Rename},
            {"copy", &ProjectSession::SaveCopy},
            {"undo", &ProjectSession::TakeBack},
            {"redo", &ProjectSession::TakeBack},
            {"drop", &ProjectSession::TakeBack},
            {"update", &ProjectSession::TakeBack},
            {"save", &ProjectSession::Save},
            {"close", &ProjectSession::Close},
            {"open", &ProjectSession::Open},
            {"at", &ProjectSession::Listen},
            {"off", &ProjectSession::Listen},
            {"has", &ProjectSession::CheckValue},
            {"says", &ProjectSession::CheckText},
            {"told", &ProjectSession::CheckShown},
        };
        const Step step = Read(line);
        const auto verb = verbs.find(step.verb);
        // Leaves only this step; the remaining steps and lines of the session still run.
        ASSERT_NE(verb, verbs.end());
        (this->*verb->second)(step);
    }

    // What there is

    QarDocument& DocumentOf(const Step& step)
    {
        // A reference into the map, so that a new document is stored under its name. A closed
        // document is null as well: a step that names one without opening it gets a new, empty
        // document and not the saved one.
        QarDocument*& document = documents_[step.document];
        if (!document) {
            document = QarDocumentServices::New(step.document.starts_with("product") ? "QarProduct" : "QarPart");
            document->EnableUndo(1);
        }
        return *document;
    }
    QarIParmPublisher_var Root(const Step& step) { return DocumentOf(step).GetLiteralsRoot(); }
    // In any document, its own first. Null when there is none.
    QarIZebParm_var FindParameter(const Step& step, const std::string& name)
    {
        QarIZebParm_var found = QarZebFindChildParameter(Root(step), name.c_str());
        // The map is sorted, so if several other documents have the name, the first by document
        // name wins: "other" before "part" before "product".
        for (const auto& [other, document] : documents_)
            if (!found && document) found = QarZebFindChildParameter(document->GetLiteralsRoot(), name.c_str());
        return found;
    }
    // Looks only in the step's own document, unlike FindParameter(). A parameter goes before a
    // relation of the same name.
    QarISpecObject_var Find(const Step& step)
    {
        if (const QarISpecObject_var parameter = QarZebFindChildParameter(Root(step), step.name.c_str()))
            return parameter;
        return QarZebFindChild(Root(step), step.name.c_str(), IID_QarIZebRelation);
    }
    // What a text may refer to: the parameters directly under the root of each open document. This
    // is how a formula in a product can name the Width of a part.
    QarListValQarBaseUnknown_var Parameters()
    {
        QarListValQarBaseUnknown_var all;
        for (const auto& [name, document] : documents_) {
            if (!document) continue;
            QarListValQarISpecObject_var parameters;
            document->GetLiteralsRoot()->GetDirectChildren(QarIZebParm::ClassName(), parameters);
            for (const QarISpecObject_var& parameter : parameters) all.Append(parameter);
        }
        return all;
    }

    // Steps

    void MakeParameter(const Step& step)
    {
        const QarIZebParmFactory_var factory = DocumentOf(step).Containers().front();
        // Any verb but "list" means a length; Relate() uses that when it needs an output.
        const auto& type = step.verb == "list" ? QarParmDictionary::ListType : QarParmDictionary::LengthType;
        const QarIZebParm_var parameter = factory->CreateParm(type, step.name.c_str());
        Root(step)->Append(parameter);
        // Without a text the parameter is left as it was made, as in "list L".
        if (!step.text.empty()) parameter->Valuate(QarUnicodeString(step.text.c_str()));
    }
    void Relate(const Step& step)
    {
        const QarIZebRelationFactory_var factory = DocumentOf(step).Containers().front();
        const QarIParmPublisher_var root = Root(step);
        // Collected before a missing output is made, so this list doesn't contain an output that
        // the formula brings along.
        QarListValQarBaseUnknown_var parameters = Parameters();
        const QarUnicodeString name = step.name.c_str(), text = step.text.c_str();
        if (step.verb == "formula") {
            // The output made here is a length. A formula for a list needs the list first, which
            // is why "part list L" comes before "part formula L List(Width, Height)". An output
            // found in any open document is used, the step's own document first.
            if (!FindParameter(step, step.name)) MakeParameter({step.document, "length", step.name, ""});
            const QarIZebParm_var output = FindParameter(step, step.name);
            root->Append(factory->CreateFormula("", "", "", output, &parameters, text, root, QarZeb::True));
        } else {
            // Only a program gets the name of the step. A formula is made with an empty one and is
            // found through its output, see RelationAt().
            root->Append(factory->CreateProgram(name, "", "", &parameters, text, root, QarZeb::True));
        }
    }
    // A formula has the name of what it computes.
    QarIZebRelationExp_var RelationAt(const Step& step)
    {
        const QarISpecObject_var found = Find(step);
        const QarIZebParm_var parameter = found;
        // A parameter stands for the relation that computes it; anything else found is a rule with
        // that name.
        return parameter ? QarIZebRelationExp_var(parameter->Relation()) : QarIZebRelationExp_var(found);
    }
    void Modify(const Step& step)
    {
        QarListValQarBaseUnknown_var parameters = Parameters();
        const QarIZebRelationExp_var relation = RelationAt(step);
        ASSERT_TRUE(relation);
        const bool isTaken = relation->Modify(&parameters, step.text.c_str(), Root(step), QarZeb::True);
        // The answer of Modify() must agree with the text that can be read afterwards. If a
        // listener undoes the change from 2*A to 3*B on the way, the body reads 2*A, so Modify()
        // must have returned false.
        EXPECT_EQ(isTaken, Plain(relation->Body(QarZeb::True, Root(step))) == step.text);
        if (isTaken) relation->Activate();
    }
    void Set(const Step& step) { FindParameter(step, step.name)->Valuate(QarUnicodeString(step.text.c_str())); }
    void Insert(const Step& step)
    {
        const QarIList_var list = FindParameter(step, step.name);
        const QarIZebParm_var item = FindParameter(step, step.text);
        // Positions start at 1, so one more than the size appends: the first item of an empty list
        // goes to 1. The list gets the parameter itself and so follows its later values.
        EXPECT_EQ(list->InsertItem(list->GetSize() + 1, item), S_OK);
    }
    void Delete(const Step& step)
    {
        const QarISpecObject_var feature = Find(step);
        ASSERT_TRUE(feature);
        feature->Remove(feature);
    }
    void Rename(const Step& step) { FindParameter(step, step.name)->Rename(step.text.c_str()); }
    void TakeBack(const Step& step)
    {
        QarDocument& document = DocumentOf(step);
        // Drops the step that is still open, so it has to share a line with the change, as in
        // "part set Width 9mm & part drop". On a line of its own it would come after Run() had
        // closed that step.
        if (step.verb == "drop") return document.DropUndoStep();
        if (step.verb == "update") return void(document.Update());
        // Having nothing to undo or redo is a failure of the session.
        EXPECT_TRUE(step.verb == "undo" ? document.Undo() : document.Redo());
    }
    void Save(const Step& step)
    {
        // The file has the document's name in the script, which is where Open() looks for it.
        EXPECT_EQ(QarDocumentServices::SaveAs(&DocumentOf(step), folder_.Path(step.document.c_str())), S_OK);
    }
    void SaveCopy(const Step& step)
    {
        EXPECT_EQ(QarDocumentServices::SaveCopy(&DocumentOf(step), folder_.Path(step.name.c_str())), S_OK);
    }
    // Doesn't save: changes since the last "save" are gone when the document is opened again. One
    // session relies on this, with U saved as 1mm, set to 2mm and back at 1mm after reopening. The
    // map has null before the removal starts, so a step run during it finds the document closed.
    void Close(const Step& step) { QarDocumentServices::Remove(std::exchange(documents_[step.document], nullptr)); }
    void Open(const Step& step)
    {
        QarDocument*& document = documents_[step.document];
        // Goes to the map directly, as DocumentOf() would make a new document in the empty place.
        ASSERT_FALSE(document);
        document = QarDocumentServices::Open(folder_.Path(step.document.c_str()));
        document->EnableUndo(1);
    }
    void Listen(const Step& step)
    {
        const QarIParmEvents_var parameter =
            step.verb == "off" ? RelationAt(step)->ActivityFacet() : FindParameter(step, step.name);
        listeners_.push_back({this, step.text});
        // The callback keeps a pointer to this element. A deque leaves its elements where they are
        // when more are appended; a vector could move them.
        AddCallback(nullptr, parameter, parameter->GetChangeValueNotification(), &Hear, &listeners_.back());
    }
    static void Hear(const char*, void*, QarNotification*, void* data, int)
    {
        auto& [session, step] = *static_cast<Listener*>(data);
        // Emptied before the step runs, because the step can itself cause the same notification,
        // and an undo would otherwise be run again. Calls Do() and not Run(), so no undo step is
        // closed in the middle of the change.
        if (const std::string next = std::exchange(step, ""); !next.empty()) session->Do(next);
    }

    // What must hold

    void CheckValue(const Step& step)
    {
        const QarIZebParm_var parameter = FindParameter(step, step.name);
        ASSERT_TRUE(parameter);
        // Compares the text with its unit, so "5mm" must be given just so.
        EXPECT_EQ(parameter->IsSet() ? Plain(parameter->Content()) : "nothing", step.text);
    }
    void CheckText(const Step& step) { EXPECT_EQ(Plain(RelationAt(step)->Body(QarZeb::True, Root(step))), step.text); }
    void CheckShown(const Step& step)
    {
        // Read() split the message at its first blank; this joins it again. "List(1*Width, Own)"
        // arrives as "List(1*Width," and "Own)".
        const std::string part = step.name + (step.text.empty() ? "" : " ") + step.text;
        // Messages may still be waiting, and must be shown before the text is taken. Taking it
        // also empties it, so the next "told" sees only what came later.
        QarZebValueServices::ShowDelayedMessages();
        const std::string shown = Plain(std::exchange(user_.text, ""));
        EXPECT_NE(shown.find(part), shown.npos) << shown;
    }

    // Declared first and so destroyed last, after the other members.
    const TestFolder folder_;
    ShownBoxes user_;
    std::map<std::string, QarDocument*> documents_; // null while it is closed
    std::deque<Listener> listeners_;
};

// The expected values are chosen so that a wrong way gives another number. In the session with two
// parameters of the same name, the part's Width is 1mm and the renamed one is 2mm: 1 + 10*2 is
// 21mm, while reading the part's own twice would give 11mm, the other twice 22mm, and both
// exchanged 12mm. Where no rule may append again, L holds 5mm and 1mm, so the sum is 6mm and a
// second Own would make it 7mm.
const struct {
    // Says what must hold and is printed with each failure of the session.
    const char* name;
    // One step or joined steps a line; indentation doesn't count. For the list that gets an item
    // back, L holds Width, Height and Width: 5 + 1 + 5 is 11mm, deleting Width leaves 1mm, and the
    // undo must restore both places, so that L[2] is still Height. After the redo the part is
    // closed unsaved, and its file still has Width, hence 11mm again.
    const char* steps;
} sessions[] = {
    {"a product's list keeps its items when the rule that appended them goes", R"(
        part length Width 5mm
        part save
        product list L
        product rule Fill L.Append(Width)
        product formula Total L.Sum()
        product delete Fill
        product save
        product close
        product open
        product has Total 5mm
        part set Width 7mm
        product has Total 7mm)"},
    {"a product follows what its part takes back", R"(
        part length Width 5mm
        part list L
        part insert L Width
        product formula Total L.Sum()
        product has Total 5mm
        part set Width 7mm
        product has Total 7mm
        part undo
        product has Total 5mm
        part redo
        product has Total 7mm
        part set Width 9mm & part drop
        product has Total 7mm)"},
    {"a part goes on with the items of a deleted list", R"(
        other length Width 5mm
        part list L
        part insert L Width
        part length Own 1mm
        part formula Total L.Sum() + Own
        part has Total 6mm
        part delete L
        part set Own 2mm
        part has Total 7mm
        other set Width 6mm
        part has Total 8mm)"},
    {"a product does so, too, when the part was closed at the deletion", R"(
        part length Width 5mm
        part save
        product list L
        product insert L Width
        product length Own 1mm
        product formula Total L.Sum() + Own
        part close
        product delete L
        product set Own 2mm
        part open
        product has Total 7mm
        part set Width 6mm
        product has Total 8mm)"},
    {"a product goes on with a copy of a part's list that is deleted, also by a redo", R"(
        part length Width 5mm
        part list L
        part insert L Width
        product length Own 1mm
        product formula Total L.Sum() + Own
        part delete L
        product set Own 2mm
        product has Total 7mm
        part undo
        part set Width 6mm
        product has Total 8mm
        part undo
        part redo
        part delete L
        part undo
        part redo
        product set Own 3mm
        product has Total 9mm)"},
    {"a deleted list leaves its readers what its formula kept of a deleted parameter", R"(
        part length Width 5mm
        part length Height 1mm
        part list L
        part formula L List(Width, Height)
        part formula Total L.Sum()
        part delete Width
        part delete L
        part has Total 6mm)"},
    {"a list doesn't need the product from whose list it has its items", R"(
        part length Width 5mm
        product list L
        product formula L List(Width)
        product2 list M
        product2 rule Take M = L
        product2 delete Take
        product2 formula Total M.Sum()
        product close
        part set Width 6mm
        product2 has Total 6mm)"},
    {"an undo lets no rule append again", R"(
        other length Width 5mm
        part length Own 1mm
        part list L
        part insert L Width
        part rule Fill L.Append(Own)
        part formula Total L.Sum()
        part delete Own
        part undo
        part has Total 6mm
        other set Width 9mm
        other undo
        part has Total 6mm)"},
    {"a list gets an item back whose deletion is undone elsewhere", R"(
        part length Width 5mm
        part length Height 1mm
        part save
        product list L
        product insert L Width
        product insert L Height
        product insert L Width
        product formula Total L.Sum()
        product formula Second L[2]
        part delete Width
        product has Total 1mm
        part undo
        product has Total 11mm
        product has Second 1mm
        part redo
        product has Total 1mm
        part close
        part open
        product has Total 11mm)"},
    {"but not once it has other contents", R"(
        part length Width 5mm
        product list L
        product insert L Width
        part delete Width
        product rule Fill L = List(1mm)
        product formula Total L.Sum()
        part undo
        product has Total 1mm)"},
    {"redo gives all readers the value that a deleted parameter had", R"(
        part length Width 5mm
        other formula Twice 2*Width
        product formula Double 2*Width
        part set Width 7mm & part delete Width
        other has Twice 14mm
        product has Double 14mm
        part undo
        other has Twice 10mm
        product has Double 10mm
        part redo
        other has Twice 14mm
        product has Double 14mm)"},
    {"the list of a part is told that it only takes the value", R"(
        other length Width 20mm
        part length Own 1mm
        part list L
        part rule Fill L = List(Width, Own)
        part told List(1*Width, Own)
        part modify Fill L = List(1*Width, Own)
        part formula Total L.Sum()
        part has Total 21mm)"},
    {"a text that shows two parameters of the same name keeps them", R"(
        part length Width 1mm
        other length Height 2mm
        part formula Total Width + 10*Height
        other rename Height Width
        part says Total ?Width + 10*Width
        part modify Total ?Width + 10*Width
        part has Total 21mm)"},
    {"a text that a listener takes back is the former one, whole", R"(
        part length A 1mm
        part length B 10mm
        part formula Total 2*A
        part off Total part undo
        part modify Total 3*B
        part says Total 2*A
        part set A 2mm
        part has Total 4mm)"},
    {"a copy that is saved in the middle of a change is right after an update", R"(
        part length Width 5mm
        part formula Twice 2*Width
        part formula Total 1*Twice
        part at Twice part copy backup
        part set Width 7mm
        backup open
        backup update
        backup has Total 14mm)"},
    {"a part that a listener opens is followed", R"(
        part length U 1mm
        part save
        part set U 2mm
        other length V 10mm
        product formula Both U + V
        product has Both 12mm
        product at Both part open
        part close
        other set V 20mm
        product has Both 21mm
        part set U 3mm
        product has Both 23mm)"},
};
} // namespace

TEST(ProjectSessions, LeaveWhatTheTextsSay)
{
    for (const auto& [name, steps] : sessions) {
        SCOPED_TRACE(name);
        // A new session for each script: the former one has removed its documents, so names such
        // as "part" start afresh.
        ProjectSession session;
        std::istringstream lines(steps);
        // std::ws skips the line break at the start of the raw string and the indentation of each
        // line. A failed check doesn't end the session, so one early error can bring further ones
        // after it.
        for (std::string line; std::getline(lines >> std::ws, line);) session.Run(line);
    }
}
