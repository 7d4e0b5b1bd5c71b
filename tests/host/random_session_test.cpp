/*
 * Random commands go both to a real session and to a model, ExpectedDocument, and what the two
 * show is compared line by line. RandomSessions writes the commands with names the model knows,
 * and Session tries each on a copy of the model first, skipping what that refuses. New relations
 * are renamed to names chosen beforehand, so a stored list of commands can be run again in an
 * empty session. After a fault, such reruns leave out commands as long as something still fails,
 * and Steps returns the commands of the shortest list found.
 */
#include "DirectSession.h"
#include "DocumentLines.h"
#include "ExpectedDocument.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <algorithm>
#include <memory>
#include <sstream>

// Sessions with lists of parameters, relations that switch others, rules that fill lists, laws, checks and constraints.
// After each command, the document shows what is computed from its texts alone.

namespace
{
// A document, and what is expected of it.
class Session
{
  public:
    // Empty when the document shows what it should.
    std::string Run(const std::string& command, const std::string& newName)
    {
        // The copy takes the trial, so a refused command changes neither the model nor the
        // document, isn't recorded and counts as no fault.
        if (!ExpectedDocument(expected_).Do(command)) return {};
        if (newName.empty()) {
            Do(command);
            expected_.Do(command);
            return Fault();
        }
        // The document names a new relation itself, so its name is found as one that wasn't there
        // before. The rename goes through Run again with an empty newName, which takes the plain
        // path above and so ends. Later commands can then say f7 even when a shortened list makes
        // fewer relations before it.
        const std::set<std::string> former = Names();
        Do(command);
        std::set<std::string> made = Names();
        for (const std::string& name : former) made.erase(name);
        if (made.empty()) return "no relation is made\n";
        expected_.Do(command, *made.begin());
        const std::string fault = Fault();
        return fault.empty() ? Run("rename " + *made.begin() + " = " + newName, "") : fault;
    }
    const ExpectedDocument& Expected() const { return expected_; }
    const std::string& Commands() const { return commands_; }

  private:
    void Do(const std::string& command)
    {
        commands_ += command + "\n";
        session_.Run(command);
        std::istringstream complaints(session_.Complaints());
        // Only complaints about being out of date are kept, until the next call of Fault takes
        // them.
        for (std::string line; std::getline(complaints, line);)
            if (line.find("out of date") != line.npos) outOfDate_ += "  tells    " + line + "\n";
    }
    std::set<std::string> Lines(const std::string& command)
    {
        // This bypasses Do, so questions don't get into the recorded commands. In a set, neither
        // the order of lines nor repeated ones count.
        std::istringstream answer(session_.Run(command));
        std::set<std::string> lines;
        for (std::string line; std::getline(answer, line);) lines.insert(WithoutNumbers(line));
        return lines;
    }
    std::set<std::string> Names()
    {
        std::set<std::string> names;
        // A line such as "f7 (inactive): a1 = 2" gives f7.
        for (const std::string& line : Lines("relations"))
            if (const std::string name = line.substr(0, std::min(line.find(':'), line.find(" (")));
                name.find('(') == name.npos) // else it is an action
                names.insert(name);
        return names;
    }
    std::string Fault()
    {
        // The model's lines must cover all three kinds of answer. A wrong value makes two entries:
        // with 3 shown where 4 is expected, the line with 3 comes under "shows" and the one with 4
        // under "expected".
        std::set<std::string> shown = Lines("print");
        shown.merge(Lines("relations"));
        for (const std::string& name : Names()) shown.merge(Lines("print " + name + "\\Activity"));
        const std::set<std::string> expected = expected_.Lines();
        std::string fault = std::exchange(outOfDate_, ""); // nothing here should wait for an update
        for (const std::string& line : shown)
            if (!expected.contains(line)) fault += "  shows    " + line + "\n";
        for (const std::string& line : expected)
            if (!shown.contains(line)) fault += "  expected " + line + "\n";
        return fault;
    }

    // The session's file lies in this folder, so it has to be made first and destroyed last.
    const TestFolder folder_;
    DirectSession session_{folder_.Path("box.qar")};
    ExpectedDocument expected_;
    std::string commands_, outOfDate_;
};

struct Command {
    std::string text, newName; // of a relation
};

class RandomSessions : RandomChoices
{
  public:
    explicit RandomSessions(int seed) : RandomChoices(seed) {}

    std::string Step()
    {
        static const struct {
            int weight;
            std::string (RandomSessions::*command)();
        } kinds[] = {
            {20, &RandomSessions::SetNumber}, {8, &RandomSessions::SetList},   {6, &RandomSessions::AddParameter},
            {10, &RandomSessions::Formula},   {5, &RandomSessions::Rule},      {2, &RandomSessions::Check},
            {1, &RandomSessions::Constraint}, {3, &RandomSessions::Law},       {4, &RandomSessions::Switching},
            {5, &RandomSessions::Switch},     {3, &RandomSessions::Modify},    {3, &RandomSessions::Delete},
            {1, &RandomSessions::Rename},     {6, &RandomSessions::Undo},      {3, &RandomSessions::Update},
            {2, &RandomSessions::Reopen},     {8, &RandomSessions::RunAction},
        };
        // Commands that make a relation set this while writing their text. A name left from an
        // earlier step would make the next command look like one of them.
        newName_.clear();
        // The first steps define the actions one by one, as steps_ grows with each, so that
        // RunAction has something to call. After that, when something can be redone, one step in
        // three does so; the table above has no entry for it.
        const bool takesBack = Known().CanRedo() && !Below(3);
        const std::string command = steps_.size() < std::size(actions) ? actions[steps_.size()]
                                    : takesBack                        ? "redo"
                                                : (this->*ChooseByWeight(kinds, random_).command)();
        constexpr std::size_t most = 12; // relations
        // A command dropped here isn't kept in steps_, though the number in its new name is used
        // up. The limit concerns only commands that make a relation.
        if (command.empty() || (!newName_.empty() && Known().Relations().size() == most)) return {};
        steps_.push_back({command, newName_});
        const std::string fault = session_->Run(command, newName_);
        return fault.empty() ? fault : Shorten(fault);
    }
    // Empty until Shorten fills it after a fault. It includes the renames that Session adds, which
    // steps_ doesn't list.
    const std::string& Steps() const { return commands_; }

  private:
    // RunAction writes calls with these names and arguments, so change both together.
    static constexpr const char* actions[] = {
        "action Replace(l : #In List, x : #In Real) = l[1] = x",
        "action Add(l : #In List, x : #In Real) = l.Append(x)",
        "action Remove(l : #In List) = l.RemoveItem(1)",
        "action Move(l : #In List) = l.ReorderItem(1, 2)",
        "action Clear(l : #In List) = l.RemoveAll()",
    };

    // One counter serves all kinds and never goes back, so no name is given twice, even after a
    // deletion or an undo. It starts at 1, which leaves a0 and L0 free for Name to use as unknown
    // ones.
    std::string NewName(char kind) { return kind + std::to_string(++number_); }
    const ExpectedDocument& Known() const { return session_->Expected(); }

    // Texts

    std::string Name(char kind)
    {
        const std::vector<std::string> names = Known().Parameters(kind);
        return names.empty() ? kind + std::string("0") : Any(names); // which nobody knows
    }
    std::string Constant() { return std::to_string(Below(9)); }
    std::string Number(int depth = 2)
    {
        // The depth falls with each nested call, and at 0 only a name or a constant can come, so
        // the text ends. A choice of 7 while there is no law falls through to the quotient.
        const int choice = Below(depth ? 11 : 4);
        if (choice < 3) return Name('a');
        if (choice < 4) return Constant();
        if (choice < 5) return Number(depth - 1) + " + " + Number(depth - 1);
        // Depth 0 gives a single term; a sum after "2*" would need brackets.
        if (choice < 6) return "2*" + Number(0);
        if (choice < 7) return "max(" + Number(depth - 1) + ", " + Number(depth - 1) + ")";
        if (choice < 8)
            if (const std::string law = AnyRelation("Law"); !law.empty())
                return law + ".Evaluate(" + Number(depth - 1) + ")";
        if (choice < 9) return Constant() + "/" + Name('a'); // which may be 0
        return Name('L') + Any(std::vector{".Sum()", ".Size()", "[1]"});
    }
    std::string Condition()
    {
        const std::string check = AnyRelation("Check");
        if (!Below(4) && !check.empty()) return check + "\\Result";
        return Number() + Any(std::vector{" < ", " > "}) + Number(1);
    }
    std::string List()
    {
        std::string items;
        // Counts from the drawn number down to 0, so a list has one to four items and is never
        // written empty.
        for (int i = Below(4); i >= 0; --i) items += (items.empty() ? "" : ", ") + Number(0);
        return "List(" + items + ")";
    }
    std::string Assignment()
    {
        if (Below(2)) return Name('L') + ".Append(" + Number(1) + ")";
        return Name('a') + " = " + Number();
    }
    std::string Filling()
    {
        const std::string list = Name('L');
        // Whatever the list held before, it ends with one item, so running this twice leaves the
        // same length.
        return list + ".RemoveAll() " + list + ".Append(" + Number(1) + ")";
    }
    std::string Program()
    {
        // Of 64 programs, on average 16 append and then assign, 12 refill a list, 18 are a single
        // assignment, 9 have an if alone and 9 an else as well.
        if (!Below(4)) return Name('L') + ".Append(" + Number(1) + ") " + Assignment();
        if (!Below(4)) return Filling();
        if (Below(2)) return Assignment();
        const std::string text = "if " + Condition() + " { " + Assignment() + " }";
        return Below(2) ? text : text + " else { " + Assignment() + " }";
    }

    // Commands; an empty one is none

    std::string AddParameter()
    {
        // With 15 parameters one more is still added, so this command leads to 16 at most.
        if (Known().Parameters('a').size() + Known().Parameters('L').size() > 15) return {};
        return Below(3) ? "parameter " + NewName('a') + ": Real = " + Constant()
                        : "parameter " + NewName('L') + ": List";
    }
    std::string SetNumber() { return "set " + Name('a') + " = " + Constant(); }
    std::string SetList() { return "set " + Name('L') + " = " + List(); }
    std::string RunAction()
    {
        const std::string list = Name('L'), number = Constant();
        return "run " + Any(std::vector{"Replace(" + list + ", " + number + ")", "Add(" + list + ", " + number + ")",
                                        "Remove(" + list + ")", "Move(" + list + ")", "Clear(" + list + ")"});
    }
    std::string Formula()
    {
        newName_ = NewName('f');
        return Below(5) ? "formula " + Name('a') + " = " + Number() : "formula " + Name('L') + " = " + List();
    }
    std::string Rule()
    {
        newName_ = NewName('r');
        return "rule " + Program();
    }
    std::string Check()
    {
        newName_ = NewName('c');
        return "check " + Condition();
    }
    std::string Constraint()
    {
        newName_ = NewName('k');
        return "constraint " + Limit();
    }
    std::string Limit() { return Name('a') + Any(std::vector{" <= ", " >= "}) + Constant(); }
    std::string Law()
    {
        newName_ = NewName('v');
        const std::string variable = Name('a'), result = Name('a');
        // The name is already set here, but Step looks at the empty command first. Otherwise the
        // text is like "law a1, a2 = a2 = a1 + 3", where the first = ends the head and the second
        // belongs to the law.
        if (variable == result) return {};
        return "law " + variable + ", " + result + " = " + result + " = " + variable + " + " + Number();
    }
    // Of the kind; empty when there is none.
    std::string AnyRelation(const std::string& kind)
    {
        std::vector<std::string> names;
        for (const auto& relation : Known().Relations())
            if (relation.kind == kind) names.push_back(relation.name);
        return names.empty() ? "" : Any(names);
    }
    // Null when there is no relation and also when the chosen one has a space in its name, so
    // callers must test it. They use the result while writing a text, before a command can change
    // the relations.
    const ExpectedDocument::Relation* AnyRelation()
    {
        if (Known().Relations().empty()) return nullptr;
        const auto& relation = Known().Relations()[Below(static_cast<int>(Known().Relations().size()))];
        return relation.name.find(' ') == std::string::npos ? &relation : nullptr; // which is written in quotes
    }
    std::string Switching()
    {
        const auto* relation = AnyRelation();
        if (!relation || relation->kind == "Law") return {}; // texts leave out the name of a law
        newName_ = NewName('s');
        return "formula " + relation->name + "\\Activity = " + Condition();
    }
    std::string Switch()
    {
        const auto* relation = AnyRelation();
        return relation ? "set " + relation->name + "\\Activity = " + Any(std::vector{"true", "false"}) : "";
    }
    std::string Modify()
    {
        const auto* relation = AnyRelation();
        if (!relation) return {};
        return "modify " + relation->name + " = " + TextFor(*relation);
    }
    std::string TextFor(const ExpectedDocument::Relation& relation)
    {
        // The new text must fit what the relation computes. A backslash in the output, as in
        // c5\Result or f7\Activity, calls for a condition. Otherwise the first letter tells lists
        // from numbers, so a list's name has to start with L, which NewName and Rename keep to.
        if (relation.kind == "Rule") return Program();
        if (relation.kind == "Constraint") return Limit();
        if (relation.kind == "Law") return relation.output + " = " + relation.variable + " + " + Number();
        const bool isCondition = relation.output.find('\\') != std::string::npos; // a result, or an activity
        return isCondition ? Condition() : relation.output[0] == 'L' ? List() : Number();
    }
    std::string Delete()
    {
        const auto* relation = AnyRelation();
        // When a relation is found, half of the deletions take it, a quarter a number and a
        // quarter a list. Without one, a parameter is taken.
        return "delete " + (relation && Below(2) ? relation->name : Name(Below(2) ? 'a' : 'L'));
    }
    std::string Rename()
    {
        const char kind = Any(std::string("aL"));
        return "rename " + Name(kind) + " = " + NewName(kind);
    }
    std::string Undo() { return "undo"; }
    std::string Update() { return "update"; }
    std::string Reopen() { return "reopen"; }

    // Leaves out what isn't needed for a fault: many commands at a time, then fewer.
    std::string Shorten(std::string fault)
    {
        commands_ = session_->Commands();
        // Say ten steps fail because of the third and the tenth. Leaving out all ten, then five at
        // a time, finds no fault. In twos from the end, the fifth to eighth and the first two can
        // go, which leaves the third, fourth, ninth and tenth. One at a time, the ninth and fourth
        // go too, and two steps remain.
        for (std::size_t length = steps_.size(); length > 0; length /= 2)
            for (std::size_t end = steps_.size(); end > 0; end -= std::min(end, length)) {
                // A rerun may have stopped at an earlier fault and left steps_ shorter than this
                // position.
                end = std::min(end, steps_.size());
                std::vector<Command> fewer = steps_;
                fewer.erase(fewer.begin() + static_cast<std::ptrdiff_t>(end - std::min(end, length)),
                            fewer.begin() + static_cast<std::ptrdiff_t>(end));
                const std::string found = Repeat(fewer);
                if (found.empty()) continue;
                // Any fault will do, even another than the first. The commands are copied at once,
                // because the next rerun replaces the session, whether it fails or not.
                fault = found;
                steps_ = fewer;
                commands_ = session_->Commands();
            }
        return fault;
    }
    // Up to the first fault.
    std::string Repeat(std::vector<Command>& steps)
    {
        // The old session ends before the next is made; the assignment alone would have both alive
        // for a moment.
        session_.reset();
        session_ = std::make_unique<Session>();
        for (std::size_t i = 0; i < steps.size(); ++i) {
            const std::string fault = session_->Run(steps[i].text, steps[i].newName);
            if (fault.empty()) continue;
            // This cuts the caller's list as well, as nothing after the first fault is needed to
            // reach it.
            steps.resize(i + 1);
            return fault;
        }
        return {};
    }

    int number_ = 0;
    std::string newName_, commands_;
    std::vector<Command> steps_;
    std::unique_ptr<Session> session_ = std::make_unique<Session>();
};
} // namespace

TEST(RandomSessions, ShowWhatTheirTextsSay)
{
    const Engine engine;
    RunRandomSeries<RandomSessions>({8, 50}, {200, 300});
}
