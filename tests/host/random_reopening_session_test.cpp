/*
 * Checks a session against its own past instead of a model: known_ holds what was shown at each
 * count of undo steps, and undo, redo and a second session on a copy of the file must show it
 * again. Step builds a random command from names that the current document has, then runs it with
 * Do in one session or with ChangeBoth in two. Complaints alone are no fault, but a command that
 * makes no undo step must leave the values as they were. RandomFillings adds riskier list edits by
 * overriding Assignment and Deed.
 */
#include "DirectSession.h"
#include "DocumentLines.h"
#include "PrintedFeature.h"
#include "QarDocument.h"
#include "QarIParmPublisher.h"
#include "QarZebOutOfDate.h"
#include "RandomTexts.h"
#include "TestFolder.h"
#include "WhatCanRun.h"

#include <algorithm>
#include <fstream>

// Sessions in which relations, texts and searches switch each other, fill lists and get new texts. Whatever was typed,
// each command can be undone and redone, and a document that is opened from its file shows and does the same as the one
// that was worked on.

namespace
{
class RandomReopenings : protected RandomTexts
{
  public:
    explicit RandomReopenings(unsigned seed) : RandomTexts(seed)
    {
        // The temporary stream is closed at the end of this statement, so the table command below
        // reads a complete file. The columns bear the names of t1 and t2, which are made before
        // the table.
        std::ofstream(folder_.folder / "sizes.txt") << "t1\tt2\n1\t5\n7\t2\n3\t3\n";
        for (int i = 1; i <= 8; ++i) Do("parameter a" + std::to_string(i) + ": Real = " + Constant());
        for (const char* command :
             {"parameter L1: List", "parameter L2: List", "parameter t1: Real = 0", "parameter t2: Real = 0"})
            Do(command);
        Do("table \"" + (folder_.folder / "sizes.txt").native() + "\"");
        for (const char* command : {"set L1 = List(a1, 2)", "set L2 = List(3, a2)"}) Do(command);
        Reopen(); // undo begins here
    }

    // From here on the choices depend on this seed, while the start values stay those of the
    // constructor's seed.
    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    // Empty when all is as it should be.
    std::string Step()
    {
        static const struct {
            int weight;
            std::string (RandomReopenings::*command)();
        } kinds[] = {
            {20, &RandomReopenings::SetNumber}, {3, &RandomReopenings::SetList},     {7, &RandomReopenings::Formula},
            {8, &RandomReopenings::Rule},       {4, &RandomReopenings::Check},       {3, &RandomReopenings::Law},
            {4, &RandomReopenings::Reaction},   {5, &RandomReopenings::Switching},   {7, &RandomReopenings::Switch},
            {9, &RandomReopenings::Modify},     {3, &RandomReopenings::Delete},      {4, &RandomReopenings::Rename},
            {4, &RandomReopenings::Action},     {6, &RandomReopenings::RunAction},   {2, &RandomReopenings::Symmetric},
            {4, &RandomReopenings::ChooseRow},  {4, &RandomReopenings::UndoSeveral}, {3, &RandomReopenings::Update},
            {3, &RandomReopenings::Reopen},
        };
        // In five of six steps the parameters are split into those that AnyInput takes and those
        // for AnyOutput: 4 means a1 to a3 are read and a4 to a8 written. The range 2 to 8 leaves
        // at least one number on each side. 0 lifts the split, so cycles can arise.
        firstOutput_ = Below(6) ? 2 + Below(7) : 0;
        // UndoSeveral and Reopen do their work themselves and return an empty text, since they
        // walk through known_ or start it anew.
        const std::string command = (this->*ChooseByWeight(kinds, random_).command)();
        if (command.empty()) return {};
        // One command in three runs in this session only, and even while something is out of date;
        // ChangeBoth would update first.
        if (Below(3)) {
            ChangeBoth(command);
        } else {
            Do(command);
        }
        return fault_;
    }
    const std::string& Steps() const { return steps_; }

  protected:
    // Most texts compute later ones from earlier ones: few relations may depend on each other in a cycle.
    std::string AnyInput()
    {
        return AnyNumber([this](int number) { return !firstOutput_ || number < firstOutput_; });
    }
    std::string AnyList() { return Any(std::vector{"L1", "L2"}); }
    virtual std::string Assignment()
    {
        const Relation relation = AnyRelation();
        switch (relation.name.empty() ? 1 + Below(5) : Below(7)) {
        case 0:
        case 5:
            return relation.Activity() + " = " + (Below(2) ? Any(std::vector{"true", "false"}) : Condition());
        case 1:
            return Below(3) ? AnyList() + ".Append(" + Input() + ")" : AnyList() + " = " + List();
        case 2:
            // Without a reaction the next case takes over, and that one gives way to a plain
            // number half the time.
            if (const Relation reaction = AnyRelation("Reaction"); !reaction.name.empty())
                return reaction.InText() + ".SourceList = List(" + AnySource(true) + ")";
            [[fallthrough]];
        case 3:
            if (Below(2)) return Configuration("`") + " = " + std::to_string(Below(4));
            [[fallthrough]];
        default:
            return AnyOutput() + " = " + Number();
        }
    }
    // What an action does.
    virtual std::string Deed() { return Program(); }

  private:
    // State adds this ending and Do finds such lines by it, so both have to use the same text.
    static constexpr const char* isOld = " is out of date";

    // What there is

    // All that a user sees, and what waits for an update.
    static Lines State()
    {
        Lines state = Values();
        for (const QarIZebParm_var parameter : QarZebFindOutOfDate(CurrentDocument()))
            state.insert(WithoutNumbers(parameter->Pathname(CurrentDocument().GetLiteralsRoot()).CastToCharPtr()) +
                         isOld);
        return state;
    }
    // Reads CurrentDocument() and not session_, as State does, so a result that is to be compared
    // later must be taken before another document is opened.
    static Lines Values()
    {
        Lines state = ValuesOf(CurrentDocument());
        state.merge(RelationsOf(CurrentDocument()));
        for (const QarISpecObject_var& feature : FindPrinted(CurrentDocument().GetLiteralsRoot()))
            state.insert(WithoutNumbers(PrintedLine(feature).CastToCharPtr()));
        return state;
    }
    struct Relation {
        std::string name, text;

        // The kind is told by the start of the name, which Rename leaves alone.
        bool Is(const char* kind) const { return name.starts_with(kind); }
        std::string InText() const { return "`" + name + "`"; }
        // Of a law, texts leave out the name.
        std::string Activity() const { return Is("Law") ? "`" + name + "\\Activity`" : InText() + ".Activity"; }
    };
    // A line such as "X (y): z" gives the name X and the text z. Without " (" the colon ends the
    // name, as npos is larger than any position.
    std::vector<Relation> Relations() const
    {
        std::vector<Relation> relations;
        for (const std::string& line : RelationsOf(CurrentDocument()))
            relations.push_back(
                {line.substr(0, std::min(line.find(':'), line.find(" ("))), line.substr(line.find(": ") + 2)});
        return relations;
    }
    // Reads the document anew at each call, so relations that were renamed, deleted or brought
    // back are seen as they are now. The empty kind fits all. When none fits, the result has an
    // empty name.
    Relation AnyRelation(const char* kind = "")
    {
        std::vector<Relation> relations = Relations();
        std::erase_if(relations, [&](const Relation& relation) { return !relation.Is(kind); });
        return relations.empty() ? Relation{} : Any(relations);
    }
    // Such as a3, or a3x when it was renamed.
    std::string AnyNumber(auto isWanted)
    {
        std::vector<std::string> names;
        // The character after the a is the number, also in a3x.
        for (const std::string& line : ValuesOf(CurrentDocument()))
            if (line[0] == 'a' && isWanted(line[1] - '0')) names.push_back(line.substr(0, line.find(' ')));
        // When no name fits, a1 is taken even if it was deleted. The command may fail then, which
        // is a case worth having: it must change nothing.
        return names.empty() ? "a1" : Any(names);
    }
    std::string AnyOutput()
    {
        return AnyNumber([this](int number) { return number >= firstOutput_; });
    }

    // Texts

    std::string Configuration(const std::string& quote)
    {
        // The table can be deleted, and then t1 is used. Texts want the name in backquotes,
        // commands take it bare.
        const Relation table = AnyRelation("Design");
        return table.name.empty() ? "t1" : quote + table.name + "\\Configuration" + quote;
    }
    std::string Input() override
    {
        switch (Below(10)) {
        case 0:
            return Constant();
        case 1:
            return Any(std::vector<std::string>{"t1", "t2", Configuration("`")});
        case 2:
            return AnyList() + Any(std::vector{".Sum()", ".Size()"});
        case 3:
            return Search() + ".Size()";
        case 4:
            if (const Relation law = AnyRelation("Law"); !law.name.empty())
                return law.InText() + ".Evaluate(" + AnyInput() + ")";
            [[fallthrough]];
        default:
            return AnyInput();
        }
    }
    // Lets one relation depend on the result or activity of another, so that switching one can
    // switch or fail the next. Actions are left out of the comparison of activities.
    std::string Condition()
    {
        const Relation relation = AnyRelation(), check = AnyRelation("Check");
        if (!Below(5) && !check.name.empty()) return "`" + check.name + "\\Result`";
        if (!Below(4) && !relation.name.empty() && !relation.Is("Go"))
            return relation.Activity() + " == " + Any(std::vector{"true", "false"});
        return Comparison();
    }
    // What is found depends on results and activities that the text doesn't name, so the list can
    // change though none of the text's own parameters did.
    std::string Search()
    {
        return Any(std::vector{R"(Relations.Query("OrvelCheck", "x.Result == false"))",
                               R"(Relations.Query("OrvelFormula", "x.Activity == false"))",
                               R"(Relations.Query("OrvelRule", "x.Activity"))"});
    }
    std::string List()
    {
        if (!Below(4)) return Search();
        const Relation relation = AnyRelation();
        return "List(" + (Below(4) || relation.name.empty() ? AnyInput() : relation.InText()) + ", " + Number() + ")";
    }
    // Inside a text the activity needs backquotes, in the reaction command it has none.
    std::string AnySource(bool isInText)
    {
        const Relation relation = AnyRelation();
        if (Below(3) || relation.name.empty()) return AnyInput();
        return isInText ? "`" + relation.name + "\\Activity`" : relation.name + "\\Activity";
    }
    std::string Program()
    {
        switch (Below(4)) {
        case 0:
            return Assignment();
        case 1:
            return Assignment() + " " + Assignment();
        case 2:
            return "if " + Condition() + " { " + Assignment() + " }";
        default:
            return "if " + Condition() + " { " + Assignment() + " } else { " + Assignment() + " }";
        }
    }

    // Commands; an empty one is none

    std::string UnlessMany(const std::string& command) { return Relations().size() < 12 ? command : ""; }
    std::string SetNumber() { return "set " + AnyInput() + " = " + Constant(); }
    std::string SetList() { return "set " + AnyList() + " = " + List(); }
    std::string Formula()
    {
        return UnlessMany(Below(5) ? "formula " + AnyOutput() + " = " + Number()
                                   : "formula " + AnyList() + " = " + List());
    }
    std::string Rule() { return UnlessMany("rule " + Program()); }
    std::string Check() { return UnlessMany("check " + Condition()); }
    std::string Law()
    {
        const std::string variable = AnyInput(), result = AnyOutput();
        // The two can be the same when firstOutput_ is 0, and a law needs two different ones.
        if (variable == result) return {};
        return UnlessMany("law " + variable + ", " + result + " = " + result + " = " + variable + " + " + Input());
    }
    std::string Reaction() { return UnlessMany("reaction " + AnySource(false) + " = " + Program()); }
    // The number goes up even if UnlessMany then drops the command, so no name comes twice, not
    // even after an undo.
    std::string Action() { return UnlessMany("action Go" + std::to_string(++lastAction_) + "() = " + Deed()); }
    std::string RunAction()
    {
        const Relation action = AnyRelation("Go");
        // The listed name may end in brackets, so it is cut there before they are added.
        return action.name.empty() ? "" : "run " + action.name.substr(0, action.name.find('(')) + "()";
    }
    std::string Symmetric() { return UnlessMany("symmetric " + AnyOutput() + " = 2*" + AnyInput() + " + 1"); }
    // Makes a formula whose condition switches a relation. Modify later knows it by its left side.
    std::string Switching()
    {
        const Relation relation = AnyRelation();
        return relation.name.empty() ? "" : UnlessMany("formula " + relation.name + "\\Activity = " + Condition());
    }
    std::string Switch()
    {
        const Relation relation = AnyRelation();
        return relation.name.empty() ? ""
                                     : "set " + relation.name + "\\Activity = " + Any(std::vector{"true", "false"});
    }
    // The new text has to suit the kind. A law gets one more term: "a5 = a2 + 1" becomes "a5 = a2
    // + 1 + a3". For a formula the left side decides: an activity takes a condition, L1 or L2 a
    // list, and others a number. For a table, or when there is no relation, no command is made.
    std::string Modify()
    {
        const Relation relation = AnyRelation();
        const std::string start = "modify " + relation.name + " = ";
        if (relation.Is("Rule") || relation.Is("Reaction") || relation.Is("Go")) return start + Program();
        if (relation.Is("Check")) return start + Condition();
        if (relation.Is("Law")) return start + relation.text + " + " + Input();
        if (!relation.Is("Formula")) return {};
        return start + (relation.text.substr(0, relation.text.find(" = ")).ends_with("Activity") ? Condition()
                        : relation.text[0] == 'L'                                                ? List()
                                                                                                 : Number());
    }
    std::string Delete() { return "delete " + (Below(3) ? AnyRelation().name : AnyInput()); }
    // Turns a3 into a3x and later a3xx. AnyNumber and Is look only at the start of a name, so they
    // still find it.
    std::string Rename()
    {
        const Relation relation = AnyRelation();
        const std::string name = Below(2) || relation.name.empty() ? AnyInput() : relation.name;
        return "rename " + name + " = " + name + "x";
    }
    // Draws 0 to 3, one value more than the table has rows.
    std::string ChooseRow() { return "set " + Configuration("") + " = " + std::to_string(Below(4)); }
    // At step 7, with 2 drawn from Below(5), it goes back three steps to 4 and then forward to one
    // of 4 to 7. What stays undone is lost with the next command that makes a step. At step 0 both
    // calls do nothing.
    std::string UndoSeveral()
    {
        const std::size_t last = CurrentDocument().UndoSteps(),
                          first = last - std::min<std::size_t>(last, 1 + Below(5));
        GoTo(first);
        GoTo(first + Below(static_cast<int>(last - first) + 1));
        return {};
    }
    std::string Update() { return "update"; }
    std::string Reopen()
    {
        Do("update");
        // Goes past Do, as the count of undo steps starts anew with the opened document, and
        // known_ with it.
        Note("reopen");
        session_.Run("reopen");
        known_ = {State()};
        return {};
    }

    // What must hold

    void Note(const std::string& command) { steps_ += command + "\n"; }
    void Do(const std::string& command)
    {
        Note(command);
        const std::size_t steps = CurrentDocument().UndoSteps();
        session_.Run(command);
        if (CurrentDocument().UndoSteps() > steps) {
            // The index in known_ is the count of undo steps. If 5 steps are known and two are
            // undone, a new command keeps the states 0 to 3 and adds its own as 4, so those that
            // could be redone are dropped.
            known_.resize(steps + 1);
            known_.push_back(State());
            return;
        }
        // Without a step, as after a command that failed, the values must be the known ones. Only
        // what is out of date may differ, so such lines are left out on both sides.
        std::erase_if(known_[steps], [](const std::string& line) { return line.ends_with(isOld); });
        const std::string difference = Difference(known_[steps], Values());
        if (!difference.empty()) fault_ += "undo can't take back\n" + difference;
        known_[steps] = State(); // an update that finds the same values is no step
    }
    // By undo or redo.
    void GoTo(std::size_t step)
    {
        // Do would take a redo for a new step and overwrite the very state that it has to match,
        // so the commands run directly. Each round makes one step and compares it, and the first
        // fault ends the walk.
        while (fault_.empty() && CurrentDocument().UndoSteps() != step) {
            const std::size_t former = CurrentDocument().UndoSteps();
            const std::string command = step < former ? "undo" : "redo";
            Note(command);
            session_.Run(command);
            // Also ends the loop, which would otherwise repeat a command that has no effect.
            if (CurrentDocument().UndoSteps() == former) fault_ += "there is no " + command + "\n";
            // Has to come before known_ is read at this index.
            if (CurrentDocument().UndoSteps() >= known_.size()) fault_ += "a command has made several steps\n";
            if (!fault_.empty()) return;
            Compare(command, known_[CurrentDocument().UndoSteps()]);
        }
    }
    void Compare(const std::string& what, const Lines& expected)
    {
        const std::string difference = Difference(expected, State());
        if (!difference.empty()) fault_ += what + " changes\n" + difference;
    }
    // Whether relations contradict each other, as a check that fails when a search finds no failed ones. Nobody expects
    // where their values end.
    static bool IsEndless(const DirectSession& session)
    {
        const std::string complaints = session.Complaints();
        return complaints.find("change again and again") != std::string::npos ||
               complaints.find("depends on itself") != std::string::npos;
    }
    // In this document, and in one that is opened from its file. What is out of date is updated first.
    void ChangeBoth(const std::string& wanted)
    {
        // If something waits for an update, this is run in place of the wanted command, which is
        // dropped.
        const bool isUpdate = QarZebFindOutOfDate(CurrentDocument()).Size();
        const std::string command = isUpdate ? "update" : wanted;
        // Saved and copied before the command, so that the copy holds the document without it.
        session_.Run("save");
        std::filesystem::copy_file(folder_.folder / "box.qar", folder_.folder / "copy.qar",
                                   std::filesystem::copy_options::overwrite_existing);
        const std::size_t steps = CurrentDocument().UndoSteps();
        const Lines before = known_[steps];
        Do(command);
        // This and the complaints are taken before GoTo runs more commands and before the second
        // document is opened.
        const Lines after = State();
        const bool isEndless = IsEndless(session_);
        if (CurrentDocument().UndoSteps() > steps) {
            // Takes the new step back and makes it again; GoTo compares the state at both ends.
            GoTo(steps);
            GoTo(steps + 1);
        }
        DirectSession opened(folder_.Path("copy.qar"));
        // If values were out of date, the opened document is compared only after its update.
        if (!isUpdate) Compare("to open the document before it", before);
        opened.Run(command);
        if (isEndless != IsEndless(opened)) fault_ += "only one of the documents can be updated\n";
        if (!isEndless) Compare("to do it in the opened document", after);
    }

    const TestFolder folder_;
    int lastAction_ = 0;
    int firstOutput_ = 0;             // the first parameter that the present text may change
    // The first, empty state gives the constructor's first command an index 0 to work with.
    std::vector<Lines> known_ = {{}}; // the states to which undo and redo lead
    std::string steps_, fault_;
    // Declared after folder_, so the folder is there before the session opens its file and is
    // removed after the session has ended.
    DirectSession session_{folder_.Path("box.qar")};
};

// The same with lists that rules fill while actions edit them, and with texts that fail for some values.
class RandomFillings : public RandomReopenings
{
  public:
    using RandomReopenings::RandomReopenings;

  private:
    // "1/a3" has no value once a3 is 0, so a text can fail halfway, for instance after it has
    // emptied a list.
    std::string Value() { return Any(std::vector{"1/", "2*"}) + AnyInput(); }
    // Half of the statements fill a list. The one that empties it first leaves a single item
    // however often it runs, while a lone Append adds one at each run.
    std::string Assignment() override
    {
        const std::string list = AnyList();
        switch (Below(6)) {
        case 0:
            return list + ".RemoveAll() " + list + ".Append(" + Value() + ")";
        case 1:
        case 2:
            return list + ".Append(" + Value() + ")";
        default:
            return RandomReopenings::Assignment();
        }
    }
    // Only actions get these edits, as Program doesn't call Deed. They name fixed places, which a
    // list that was emptied doesn't have; if an edit fails without an undo step, Do checks that
    // the values stayed. The default leads through Program back to the Assignment above.
    std::string Deed() override
    {
        const std::string list = AnyList();
        switch (Below(6)) {
        case 0:
            return list + "[1] = " + Value();
        case 1:
            return list + ".RemoveItem(1)";
        case 2:
            return list + ".ReorderItem(1, 2)";
        case 3:
            return list + ".InsertItem(" + Value() + ", 1)";
        case 4:
            return list + ".RemoveAll()";
        default:
            return RandomReopenings::Deed();
        }
    }
};
} // namespace

TEST(RandomReopenings, ShowAndDoTheSame)
{
    // Made first, so that it outlives the sessions of the series.
    const Engine engine;
    RunRandomSeries<RandomReopenings>({5, 20}, {200, 100});
}

TEST(RandomFillings, ShowAndDoTheSame)
{
    const Engine engine;
    RunRandomSeries<RandomFillings>({4, 20}, {200, 100});
}
