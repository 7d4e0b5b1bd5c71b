/*
 * Plays random sessions with a document that has numbers, lists, relations, a reaction and a table
 * read from a text file, while listeners act in the middle of its changes. Step() runs one random
 * change, and EndStep() then reads all values and relations, checks that they agree, and notes the
 * state for later undos. Listeners run inside a command through Hear(); those that change
 * something set hasActed_, and undo and redo then aren't compared with noted states. Each command
 * allows only a few acts. Faults gather in one text, which stays empty while all is right.
 */
#include "DirectSession.h"
#include "DocumentInspection.h"
#include "DocumentLines.h"
#include "DocumentNames.h"
#include "ExpectedDocument.h"
#include "PrintedFeature.h"
#include "QarCallbackManager.h"
#include "QarDocument.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarIRelationEvents.h"
#include "QarSpecUpdate.h"
#include "QarZebOutOfDate.h"
#include "RandomTexts.h"
#include "TestFolder.h"
#include "WhatCanRun.h"

#include <algorithm>
#include <deque>
#include <fstream>
#include <regex>
#include <sstream>

// Sessions in which a host listens, and acts while the document follows a change: it sets other inputs, deletes what is
// there, takes steps back, and looks at everything. Whatever it does, relations have done in the end what their texts
// say for the values that there are then, and a document that is taken back, opened again or built in another order
// shows the same.

namespace
{
std::string Plain(const QarUnicodeString& text) { return text.CastToCharPtr(); }

class RandomListeners : RandomTexts
{
  public:
    // The sheet must be written before the table command reads it, and the columns must exist
    // before the table can give them values. EndStep() notes the state with which the undo steps
    // of the first change are compared.
    explicit RandomListeners(unsigned seed) : RandomTexts(seed)
    {
        WriteSheet();
        for (int i = 0; i < 6; ++i) AddParameter();
        for (const std::string& name : lists) Do("parameter " + name + ": List");
        for (const std::string& name : columns) Do("parameter " + name + ": Real = 0");
        Do("parameter most: Real = 9");
        Do(tableCommand_);
        // Keeps most at or above a1: when a1 becomes 12 while most is 9, most must become 12.
        // EndStep() relies on this.
        Do("reaction a1 = if a1 > most { most = a1 }");
        EndStep();
    }
    // Each listener holds a pointer to this object, which a copy would leave pointing at the old
    // one.
    RandomListeners(const RandomListeners&) = delete;
    // The session is destroyed first and may still call listeners while its objects go. With no
    // acts left, Hear() returns at once, before it touches a document that is on its way out.
    ~RandomListeners() { actsLeft_ = 0; }

    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    // Empty when all is as it should be.
    std::string Step()
    {
        static const struct {
            int weight;
            void (RandomListeners::*change)();
        } changes[] = {
            {20, &RandomListeners::SetNumber}, {10, &RandomListeners::AddFormula}, {5, &RandomListeners::AddRule},
            {3, &RandomListeners::AddCheck},   {4, &RandomListeners::SetList},     {12, &RandomListeners::Listen},
            {4, &RandomListeners::Switch},     {4, &RandomListeners::Modify},      {3, &RandomListeners::Delete},
            {6, &RandomListeners::Undo},       {5, &RandomListeners::Redo},        {3, &RandomListeners::Update},
            {3, &RandomListeners::Reopen},     {4, &RandomListeners::ChooseRow},   {3, &RandomListeners::ChangeSheet},
            {3, &RandomListeners::BuildAnew},  {4, &RandomListeners::LookAround},  {2, &RandomListeners::AddParameter},
        };
        // Deletions may have taken the last number, and nearly all changes choose one from
        // numbers_, so then the step can only add one.
        numbers_.empty() ? AddParameter() : (this->*ChooseByWeight(changes, random_).change)();
        EndStep();
        return fault_;
    }
    const std::string& Steps() const { return steps_; }

  private:
    // What a listener does, and to what.
    struct Act {
        const char* verb;
        void (RandomListeners::*run)(const Act& act);
        std::string name = {};
        int value = 0;
    };
    // The document gets the address of this object as the data of a callback, so it must neither
    // move nor go while the document lives.
    struct Listener {
        RandomListeners* host;
        std::string event; // as the steps tell it
        Act act;
    };
    using Sheet = std::vector<std::vector<int>>;
    struct Known {
        Lines state;            // empty for those before the first step
        std::size_t sheets = 0; // how many the file had been when the table followed it
    };

    static inline const std::vector<std::string> lists = {"L1", "L2"}, columns = {"t1", "t2"};
    static constexpr const char* table = "Design table.1";
    static constexpr int rowCount = 3;

    void Note(const std::string& step) { steps_ += step + "\n"; }
    // For commands that belong to the told steps. Run() does the same without a note, for looks
    // that the reader of a failure needn't repeat.
    void Do(const std::string& command)
    {
        Note(command);
        Run(command);
    }

    void Run(const std::string& command)
    {
        actsLeft_ = 6; // or two listeners could go on for ever
        session_.Run(command);
    }

    // What there is

    static QarISpecObject_var Root() { return CurrentDocument().GetLiteralsRoot(); }
    static QarISpecObject_var Find(const std::string& name) { return DocumentNames(Root()).Find(name.c_str()); }
    static std::vector<QarIZebParm_var> Parameters()
    {
        QarListValQarISpecObject_var found;
        CurrentDocument().GetLiteralsRoot()->GetAllChildren(QarIZebParm::ClassName(), found);
        return {found.begin(), found.end()};
    }
    static Lines Values() { return ValuesOf(CurrentDocument()); }
    static Lines Relations() { return RelationsOf(CurrentDocument()); }
    // All that two documents are compared by: the values together with the relations and their
    // texts.
    static Lines State()
    {
        Lines state = Values();
        state.merge(Relations());
        return state;
    }
    // "Rule.1: ..." and "Rule.1 (inactive): ..." both give Rule.1, as the nearer of the two marks
    // ends the name.
    static std::string NameIn(const std::string& relation)
    {
        return relation.substr(0, std::min(relation.find(':'), relation.find(" (")));
    }
    std::string AnyRelation()
    {
        const Lines relations = Relations();
        return relations.empty() ? "" : NameIn(Any(relations));
    }
    // Texts

    std::string Input() override
    {
        switch (Below(8)) {
        case 0:
            return Constant();
        case 1:
            return Any(columns);
        case 2:
            return Any(lists) + Any(std::vector{".Sum()", ".Size()"});
        default:
            return Any(numbers_);
        }
    }
    std::string List() { return "List(" + Any(numbers_) + ", " + Number() + ")"; }
    // Both branches set the same parameter, so whichever way the condition goes, the rule has
    // computed it.
    std::string Program()
    {
        const std::string output = Any(numbers_) + " = ";
        return Below(2) ? output + Number()
                        : "if " + Comparison() + " { " + output + Number() + " } else { " + output + Number() + " }";
    }

    // Steps

    void AddParameter()
    {
        // Up to nine numbers. The counter never goes back, so a new parameter can't get the name
        // of a deleted one that undo might bring back.
        if (numbers_.size() > 8) return;
        numbers_.push_back("a" + std::to_string(++lastNumber_));
        Do("parameter " + numbers_.back() + ": Real = " + Constant());
    }
    void SetNumber() { Do("set " + Any(numbers_) + " = " + Constant()); }
    void SetList() { Do("set " + Any(lists) + " = " + List()); }
    void AddFormula()
    {
        // The limits on relations here and in the next two methods keep the session small enough
        // to look at everything after each step.
        if (Relations().size() > 12) return;
        Do(Below(5) ? "formula " + Any(numbers_) + " = " + Number() : "formula " + Any(lists) + " = " + List());
    }
    void AddRule()
    {
        if (Relations().size() < 12) Do("rule " + Program());
    }
    void AddCheck()
    {
        if (Relations().size() < 12) Do("check " + Comparison());
    }
    void Switch()
    {
        const std::string name = AnyRelation();
        if (!name.starts_with("Reaction")) // else its text may not hold
            Do("set " + name + "\\Activity = " + Any(std::vector{"true", "false"}));
    }
    void Modify()
    {
        // The start of the name tells which kind of text the relation takes. The table and the
        // reaction match none of these and stay as they are.
        const std::string name = AnyRelation();
        if (name.starts_with("Rule")) Do("modify " + name + " = " + Program());
        if (name.starts_with("Check")) Do("modify " + name + " = " + Comparison());
        if (name.starts_with("Formula")) Do("modify " + name + " = " + Number());
    }
    void Delete() { Do("delete " + AnyName()); }
    // A relation in two of three cases, and a number in the others or when there is no relation.
    std::string AnyName()
    {
        const std::string relation = AnyRelation();
        return relation.empty() || !Below(3) ? Any(numbers_) : relation;
    }
    void Update() { Do("update"); }
    void Reopen()
    {
        // The flag is cleared first, so that afterwards it tells only whether a listener has taken
        // something back during the synchronization. The table may then be behind its sheet,
        // opening would change it, and the comparison below would mean nothing.
        isOld_ = false;
        Do(std::string("synchronize ") + table); // opening does it, too
        if (isOld_) return;
        const Lines saved = State();
        Note("reopen");
        // Calls the session directly, because Run() would allow acts again. Closing may notify
        // listeners, and none may change the document between the saved state and its comparison.
        actsLeft_ = 0;
        session_.Run("reopen");
        // Only now, as the old document held the addresses of these listeners until it was closed.
        listeners_.clear();
        Compare("to save and open", saved);
        // Opening ends undo and redo, so the noted states no longer belong to any step.
        known_.clear();
        future_.clear();
    }

    // Undo and redo

    void Undo()
    {
        const std::size_t steps = CurrentDocument().UndoSteps();
        if (!steps) return;
        const Lines before = State();
        Do("undo");
        // NoteSteps() has left one entry for each number of undo steps, so this is the state
        // before the step that is now taken back.
        const Known& known = known_[steps - 1];
        const bool isKnown = !known.state.empty() && !hasActed_; // checks tell their listeners that they are back
        if (isKnown) Compare("undo", known.state);
        // The undone state had the table at an earlier sheet, so its values may be older than the
        // file until it is synchronized.
        isOld_ |= known.sheets != sheets_.size();
        // Must come before the look, which prints too: its comparison would otherwise blame the
        // look for what the sheet changed.
        if (hasActed_) Run("print"); // nothing can be done again, so it follows the sheet
        LookAround();
        // Undone states pile up with the nearest one last, which is the one that redo must bring.
        // If a listener has acted, NoteSteps() drops them all again.
        future_.push_back(before);
        isTakenBack_ = true;
    }
    // Runs even when nothing is expected, since a redo without anything to do again must do no
    // harm. A complaint is a fault only when a state was there to return to.
    void Redo()
    {
        const bool isExpected = !future_.empty();
        Do("redo");
        if (!isExpected) return;
        if (!session_.Complaints().empty()) fault_ += "redo is lost: " + session_.Complaints();
        if (!hasActed_) Compare("redo", future_.back());
        future_.pop_back();
        isTakenBack_ = true;
    }

    // The table

    void WriteSheet()
    {
        // The first line names the parameters that the columns set, the others are the rows from
        // which Configuration chooses. All sheets are remembered, because undo may lead the table
        // back to an older one.
        std::ofstream file(folder_.folder / "sizes.txt");
        file << "t1\tt2\n";
        sheets_.push_back({});
        for (int row = 0; row < rowCount; ++row) {
            sheets_.back().push_back({Below(9), Below(9)});
            file << sheets_.back()[row][0] << "\t" << sheets_.back()[row][1] << "\n";
        }
    }
    void ChangeSheet()
    {
        WriteSheet();
        const auto date = std::filesystem::file_time_type::clock::now() - std::chrono::hours(1);
        // Gives each sheet its own time, later than that of the one before, as two writes in quick
        // succession could otherwise look like one file. The third sheet gets the time an hour ago
        // plus three seconds, which still lies in the past.
        std::filesystem::last_write_time(folder_.folder / "sizes.txt", date + std::chrono::seconds(sheets_.size()));
        std::string text = "$ sizes.txt becomes";
        for (const auto& row : sheets_.back()) text += " " + std::to_string(row[0]) + "," + std::to_string(row[1]);
        Note(text);
        // Nothing of this new sheet has been taken back yet, so the table must follow it at the
        // next print.
        isOld_ = false;
    }
    void ChooseRow() { Do(std::string("set ") + table + "\\Configuration = " + std::to_string(1 + Below(rowCount))); }
    // What only shows leaves it so while something can be done again.
    bool MayBeBehindSheet() const { return isOld_ || CurrentDocument().CanRedo(); }
    // Returns nothing to complain about when no row is chosen, or when the table is gone or
    // inactive: a remark then stands before the colon, and no line begins with the name and a
    // colon.
    std::string CheckTable(const Lines& values, const Lines& relations) const
    {
        const int row = std::atoi(ValueIn(values, std::string(table) + "\\Configuration").c_str());
        const bool isOn = std::ranges::any_of(
            relations, [](const std::string& line) { return line.starts_with(std::string(table) + ":"); });
        if (!row || !isOn) return {};
        // Rows count from 1 and the vector from 0. Both columns must come from the same sheet; a
        // mixture of two sheets is a fault even when the table may be behind.
        const auto gives = [&](const Sheet& sheet) {
            return ValueIn(values, "t1") == std::to_string(sheet[row - 1][0]) &&
                   ValueIn(values, "t2") == std::to_string(sheet[row - 1][1]);
        };
        const bool isRight = MayBeBehindSheet() ? std::ranges::any_of(sheets_, gives) : gives(sheets_.back());
        return isRight ? "" : "the table doesn't give its row " + std::to_string(row) + "\n";
    }

    // Listeners

    void Listen()
    {
        static const struct {
            int weight;
            Act act;
        } acts[] = {
            {10, {"sets", &RandomListeners::SetInside}},
            {3, {"deletes", &RandomListeners::DeleteInside}},
            {2, {"undoes", &RandomListeners::UndoInside}},
            {6, {"looks", &RandomListeners::LookInside}},
        };
        Act act = ChooseByWeight(acts, random_).act;
        // Setting needs a parameter, while the other acts take a relation as well.
        act.name = act.run == &RandomListeners::SetInside ? Any(numbers_) : AnyName();
        act.value = Below(9);
        const std::string name = AnyName();
        const QarISpecObject_var feature = Find(name);
        if (!feature) return;
        // The same object is asked for two kinds of events. A parameter answers to the first and a
        // relation to the second, and what answers to neither gets no listener.
        const QarIParmEvents_var parameter = feature;
        const QarIRelationEvents_var relation = feature;
        const bool isDeletion = !Below(4);
        if (!parameter && !relation) return;
        // The names of the events come from the object itself: one in four listeners waits for its
        // deletion, the others for a new value of a parameter or an evaluation of a relation.
        const char* event =
            parameter    ? isDeletion ? parameter->GetDeleteNotification() : parameter->GetChangeValueNotification()
               : isDeletion ? relation->GetDeleteNotification()
                         : relation->GetEvaluateNotification();
        listeners_.push_back({this, name + (isDeletion ? " goes" : " changes"), act});
        Note("(when " + listeners_.back().event + ", a listener " + act.verb + " " + act.name + " " +
             std::to_string(act.value) + ")");
        // Registered only after the listener is in its final place in listeners_, whose address
        // goes with it.
        AddCallback(nullptr, feature, event, &Hear, &listeners_.back());
    }
    static void Hear(const char*, void*, QarNotification*, void* data, int)
    {
        const Listener listener = *static_cast<Listener*>(data);
        RandomListeners& host = *listener.host;
        // An act may change something that calls this function again before the act returns. The
        // count goes down first, so that nested calls see it, and the chain ends after six acts.
        if (!host.actsLeft_) return;
        --host.actsLeft_;
        host.Note("  " + listener.event + ": " + listener.act.verb + " " + listener.act.name);
        (host.*listener.act.run)(listener.act);
    }
    void SetInside(const Act& act)
    {
        const QarIZebParm_var number = Find(act.name);
        // Find() may give nothing, since the parameter may be deleted since the listener was made,
        // or something that is no parameter. A read-only one refuses values and is left alone.
        if (!number || number->IsReadOnly()) return;
        // Set before the value, because other listeners may run inside the next call.
        hasActed_ = true;
        number->Valuate(double(act.value));
    }
    void DeleteInside(const Act& act)
    {
        const QarISpecObject_var feature = Find(act.name);
        if (!feature) return;
        hasActed_ = true;
        // An object is removed through its father, here in the middle of the change that the
        // document is following.
        feature->GetFather()->Remove(feature);
    }
    void UndoInside(const Act&)
    {
        // What is undone may include the table's last synchronization, so from now on the values
        // of any earlier sheet are accepted, until a synchronization or a new sheet clears the
        // flag.
        hasActed_ = isOld_ = true;
        CurrentDocument().Undo();
    }
    // Calls everything that only shows or asks, in the middle of a change, when parts of the
    // document may be out of date. The answers don't matter here; what counts is that no
    // parameter's content differs afterwards. It doesn't set hasActed_, so undo and redo are still
    // compared.
    void LookInside(const Act&)
    {
        const auto contents = [] {
            std::vector<std::string> contents;
            for (const QarIZebParm_var& parameter : Parameters()) contents.push_back(Plain(parameter->Content()));
            return contents;
        };
        // Compared by place, so a parameter that came or went would show as well.
        const auto before = contents();
        for (const QarISpecObject_var& feature : FindPrinted(Root())) PrintedLine(feature);
        const DocumentInspection inspection(Root());
        for (const QarIZebParm_var& parameter : Parameters()) {
            inspection.How(parameter);
            inspection.WhatIf(parameter);
        }
        for (const QarISpecObject_var& feature : WhatCanRun(CurrentDocument()).Features()) {
            ShowWhatRuns(feature, Root());
            if (const QarIZebRelation_var relation = feature) relation->IsUpdated();
        }
        QarZebFindOutOfDate(CurrentDocument());
        if (contents() != before) fault_ += "a listener's look changes values\n";
    }

    // As users look
    void LookAround()
    {
        // The commands may call listeners only if they change something, which is what the
        // comparison is to find. How and what-if are asked for each number, but not noted as
        // steps.
        const Lines before = State();
        for (const char* command : {"print", "relations", "changes"}) Do(command);
        for (const std::string& name : numbers_) session_.Run("how " + name);
        for (const std::string& name : numbers_) session_.Run("what-if " + name);
        LookInside({});
        Compare("a look", before);
    }

    static bool HasItemWithoutValue(const std::string& list, const Lines& values)
    {
        // The word boundaries keep a1 from being found in a12. The expression is only built for
        // parameters without a value, as the first condition fails for the others.
        return std::ranges::any_of(values, [&](const std::string& line) {
            const std::string name = line.substr(0, line.find(" = "));
            return line == name + " = <unset>" && std::regex_search(list, std::regex("\\b" + name + "\\b"));
        });
    }
    // It leaves what was there before.
    static bool HasFailedRule(const std::string& name)
    {
        const QarISpecObject_var relation = Find(name);
        return name.starts_with("Rule") && QarSpecUpdate::HasFailed(*QarSpecObject::Of(relation));
    }
    // The same objects, made in another order. Only what no relation computes is set.
    void BuildAnew()
    {
        // A new document reads the newest sheet, so it could rightly differ from one whose table
        // is behind.
        if (MayBeBehindSheet()) return;
        // Taken before the second session starts, because Values() asks for the current document,
        // which is then the other one.
        const Lines values = Values(), relations = Relations();
        const std::string row = ValueIn(values, std::string(table) + "\\Configuration");
        std::vector<std::string> made, computing, given;
        for (const std::string& line : relations) {
            const std::string name = NameIn(line), text = line.substr(line.find(": ") + 2);
            // A relation that lost an input can't be written as a command again, and the result of
            // a failed rule depends on what was there before. In both cases there is nothing to
            // compare.
            if (line.find("DeletedInput") != line.npos || HasFailedRule(name)) return;
            if (line.find(" (inactive)") != line.npos || name.starts_with("Reaction")) continue;
            if (name == table)
                computing.push_back(tableCommand_);
            else
                computing.push_back(char(std::tolower(name[0])) + name.substr(1, name.find('.') - 1) + " " + text);
        }
        for (const std::string& line : values) {
            const std::string name = line.substr(0, line.find(" = "));
            if (name.find('\\') != name.npos) continue;
            const QarIZebParm_var parameter = Find(name);
            const bool isFree = !parameter->Relation(), isList = name[0] == 'L', isSet = parameter->IsSet(),
                       isOfNoRow = row == "0" && std::ranges::count(columns, name);
            if (isList && isFree && HasItemWithoutValue(line, values)) return; // no command puts it in
            // The first value is a random one, because the end must not depend on it: relations
            // compute over it, and the given values replace it. Only columns for which the table
            // has chosen no row start with their present value.
            const std::string value = isOfNoRow ? ValueIn(values, name) : Constant();
            made.push_back("parameter " + name + (isList ? ": List" : isSet ? ": Real = " + value : ": Real"));
            // The line already reads "name = value", so it serves as the command's text.
            if (isFree && isSet) given.push_back("set " + line);
        }
        if (!row.empty() && row != "0") given.push_back("set " + std::string(table) + "\\Configuration = " + row);
        std::string commands;
        DirectSession other(folder_.Path("other.qar"));
        // Set twice: an item of a list may have no value before another list is set.
        for (std::vector<std::string>* part : {&made, &computing, &given, &given}) {
            std::ranges::shuffle(*part, random_);
            for (const std::string& command : *part) {
                commands += "  " + command + "\n";
                other.Run(command);
            }
        }
        // Leaves out parameters that belong to a relation, such as its Activity: relations that
        // were passed over here have none in the new document, and the others may have another
        // number in their names.
        const auto withoutOwned = [](const Lines& lines) {
            Lines own;
            for (const std::string& line : lines)
                if (line.find('\\') == line.npos) own.insert(line);
            return own;
        };
        Note("build anew");
        const Lines again = Values();
        const std::string fault = Difference(withoutOwned(values), withoutOwned(again));
        if (!fault.empty()) fault_ += "built by\n" + commands + "it has\n" + fault;
    }

    // What must hold

    void Compare(const std::string& what, const Lines& before)
    {
        const std::string difference = Difference(before, State());
        if (!difference.empty()) fault_ += what + " changes\n" + difference;
    }
    void EndStep()
    {
        Run("print"); // follows the sheet
        const Lines values = Values(), relations = Relations();
        // The expected document is computed from the printed texts alone. A text that names a
        // missing parameter throws there, and is reported with the whole state instead of ending
        // the test.
        try {
            fault_ += ExpectedDocument::Of(values, relations).Faults() + CheckTable(values, relations);
        } catch (const std::out_of_range&) {
            fault_ += "a text names what isn't there:\n" + Difference({}, State());
        }
        // Only the whole parts are compared. The check holds while the reaction still begins with
        // a1; when that parameter is deleted, nothing is watched any more.
        const int most = std::atoi(ValueIn(values, "most").c_str()), watched = std::atoi(ValueIn(values, "a1").c_str());
        const bool isWatched =
            std::ranges::any_of(relations, [](const std::string& line) { return line.starts_with("Reaction.1: a1"); });
        if (isWatched && watched > most) fault_ += "the reaction hasn't run\n";
        NoteSteps();
        // Read anew from the document, because listeners, undo and deletions change which numbers
        // exist. The names a1, a2 and so on are the only ones that begin with an a, so lists,
        // columns and most stay out.
        numbers_.clear();
        for (const std::string& line : values)
            if (line.starts_with('a')) numbers_.push_back(line.substr(0, line.find(' ')));
    }
    // Only another step ends what can be done again.
    void NoteSteps()
    {
        const std::size_t steps = CurrentDocument().UndoSteps();
        // Both flags are read and cleared together, so that the next step starts without them.
        const bool isTakenBack = std::exchange(isTakenBack_, false);
        // known_ still has the size of the last step, one more than its undo steps. With four
        // steps it has 5 entries; a command that adds a fifth makes 6 of it, and redo is over. A
        // command that changed nothing leaves both equal, and redo stays possible.
        if (std::exchange(hasActed_, false) || (!isTakenBack && steps + 1 != known_.size())) future_.clear();
        // Cuts off states that were undone, or makes room. Entries that are skipped, when one
        // command makes two steps, stay empty, and Undo() doesn't compare with them.
        known_.resize(steps + 1);
        known_[steps].state = State();
        // Noted only when the table has surely followed the newest sheet. Otherwise the older
        // count stays, and an undo to this state marks the table as old.
        if (!MayBeBehindSheet()) known_[steps].sheets = sheets_.size();
    }

    const TestFolder folder_;
    std::vector<std::string> numbers_ = {}; // parameters that others may compute
    int lastNumber_ = 0;
    const std::string tableCommand_ = "table \"" + (folder_.folder / "sizes.txt").native() + "\"";
    // A deque, because adding at its end leaves the earlier elements where they are, and the
    // document holds their addresses.
    std::deque<Listener> listeners_; // as long as the document lives
    int actsLeft_ = 0;               // until the next command
    bool hasActed_ = false;          // a listener, in this step
    std::vector<Sheet> sheets_;      // all that the file has been
    bool isTakenBack_ = false;       // by this step
    bool isOld_ = false;             // the table: what it had of the present sheet was taken back
    std::vector<Known> known_;       // the states to which undo leads
    std::vector<Lines> future_;      // and redo, the next one last
    std::string steps_, fault_;
    // The last member, so it is destroyed first, while the listeners and the folder that it uses
    // still exist.
    DirectSession session_{folder_.Path("box.qar")};
};
} // namespace

TEST(RandomListeners, LeaveWhatTheTextsSay)
{
    // Must exist before the first session and outlive the last one.
    const Engine engine;
    RunRandomSeries<RandomListeners>({8, 40}, {200, 200});
}
