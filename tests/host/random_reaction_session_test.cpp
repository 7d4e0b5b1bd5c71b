/*
 * Plays random commands into a session and keeps a model of its values, relations, actions and
 * undo states beside it. A method that changes something saves the model with Keep, sends the
 * command with Do and works out the new values with Compute and Give. After each step Check
 * compares the whole printed document with the model. The two stay in line only if Keep comes
 * before state_ is altered, and just for commands that make an undo step.
 */
#include "DirectSession.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <algorithm>
#include <map>
#include <optional>
#include <sstream>

// Sessions with chains of formulas and reactions, which are switched, changed, taken back and opened again. A reaction
// runs when its parameter has another value, and only then: it hands a value on, or counts. Actions change parameters,
// too, and a list that may have them as items.

namespace
{
class RandomReactionSessions : RandomChoices
{
  public:
    explicit RandomReactionSessions(unsigned seed) : RandomChoices(seed)
    {
        for (int i = 0; i < parameterCount; ++i) {
            Do("parameter " + Name(i) + ": Real = " + std::to_string(i));
            state_.values.push_back(i);
        }
        Do("parameter Runs: Integer = 0");
        Do("parameter Actions: List");
        past_.clear();
    }

    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    // Empty when all is as it should be.
    std::string Step()
    {
        static const struct {
            int weight;
            void (RandomReactionSessions::*change)();
        } changes[] = {
            {20, &RandomReactionSessions::SetValue},  {6, &RandomReactionSessions::AddFormula},
            {8, &RandomReactionSessions::AddCopier},  {6, &RandomReactionSessions::AddCounter},
            {4, &RandomReactionSessions::Switch},     {4, &RandomReactionSessions::Modify},
            {3, &RandomReactionSessions::Delete},     {8, &RandomReactionSessions::Undo},
            {5, &RandomReactionSessions::Redo},       {3, &RandomReactionSessions::Reopen},
            {2, &RandomReactionSessions::Update},     {4, &RandomReactionSessions::AddAction},
            {12, &RandomReactionSessions::RunAction},
        };
        fault_.clear();
        (this->*ChooseByWeight(changes, random_).change)();
        Check();
        return fault_;
    }
    const std::string& Steps() const { return steps_; }

  private:
    static constexpr int parameterCount = 8;
    // While it is on, a Formula holds its target to its source. A Copier writes its target only
    // when the source changes, and a Counter then adds 1 to Runs.
    enum Kind { Formula, Copier, Counter };
    struct Relation {
        Kind kind;
        int source, target; // each computes a later parameter
        int added;
        bool isOn = true;

        // With source 2, target 5 and added 3, a formula gives "p2 + 3" and a copier "p5 = p2 +
        // 3", as the formula command names the target itself.
        std::string Body() const
        {
            const std::string sum = Name(source) + " + " + std::to_string(added);
            return kind == Formula ? sum : kind == Copier ? Name(target) + " = " + sum : "Runs = Runs + 1";
        }
    };
    struct Action {
        int source, target, added; // if it runs no other one
        int run, appended;         // other actions, or -1

        // The append comes before the run or the assignment: appended 1, run -1, source 2, target
        // 3 and added 4 give "Actions.Append(a1) p3 = p2 + 4".
        std::string Body() const
        {
            const std::string append = appended < 0 ? "" : "Actions.Append(" + ActionName(appended) + ") ";
            return append + (run < 0 ? Name(target) + " = " + Name(source) + " + " + std::to_string(added)
                                     : ActionName(run) + ".Run()");
        }
    };
    // One undo step is a full copy of this, so all that a command may change has to be in here.
    struct State {
        std::vector<int> values;
        std::map<std::string, Relation> relations;
        std::vector<Action> actions;
        std::vector<int> listed; // actions
        int runs = 0;
    };

    static std::string Name(int parameter) { return "p" + std::to_string(parameter); }
    static std::string ActionName(int action) { return "a" + std::to_string(action); }
    std::string Do(const std::string& command)
    {
        steps_ += command + "\n";
        const std::string answer = session_.Run(command);
        if (!session_.Complaints().empty()) fault_ += command + ": " + session_.Complaints();
        return answer;
    }
    // The state before a command that changes something can come back.
    void Keep()
    {
        past_.push_back(state_);
        future_.clear();
    }

    // Steps

    void SetValue()
    {
        const int parameter = Below(parameterCount), value = Below(10);
        // What an active formula computes is not set. A copier's target can be, and keeps the
        // value until the copier runs again.
        if (const Relation* writer = WriterOf(parameter); writer && writer->kind == Formula && writer->isOn) return;
        if (state_.values[parameter] == value) return;
        Keep();
        Do("set " + Name(parameter) + " = " + std::to_string(value));
        Give(parameter, value);
    }
    void AddFormula() { AddWriter(Formula); }
    void AddCopier() { AddWriter(Copier); }
    // A parameter has at most one writer, even a switched-off one, and its source has a lower
    // number: p4 reads one of p0 to p3. So there are no cycles, and a change reaches a parameter
    // by one path only.
    void AddWriter(Kind kind)
    {
        const int target = 1 + Below(parameterCount - 1);
        if (!WriterOf(target)) Add({kind, Below(target), target, Below(5)});
    }
    void AddCounter() { Add({Counter, Below(parameterCount), 0, 0}); }
    void Add(const Relation& relation)
    {
        if (state_.relations.size() > 10) return;
        Keep();
        if (relation.kind == Formula)
            Do("formula " + Name(relation.target) + " = " + relation.Body());
        else
            Do("reaction " + Name(relation.source) + " = " + relation.Body());
        state_.relations[NewName()] = relation;
        // A formula computes at once, while a reaction waits for the next change of its source.
        if (relation.kind == Formula) Compute(relation);
    }
    // Finds the name that the session gave to the newest relation: the first one that the model
    // doesn't have. It must run after the command. Actions, which start with a, are skipped.
    std::string NewName()
    {
        std::istringstream lines(session_.Run("relations"));
        for (std::string line; std::getline(lines, line);)
            if (const std::string name = line.substr(0, line.find_first_of("(: "));
                name[0] != 'a' && !state_.relations.contains(name))
                return name;
        fault_ += "no relation is made\n";
        return "";
    }
    std::string AnyRelation()
    {
        if (state_.relations.empty()) return "";
        return std::next(state_.relations.begin(), Below(static_cast<int>(state_.relations.size())))->first;
    }
    void Switch()
    {
        const std::string name = AnyRelation();
        if (name.empty()) return;
        Keep();
        Relation& relation = state_.relations[name];
        relation.isOn = !relation.isOn;
        Do("set " + name + "\\Activity = " + (relation.isOn ? "true" : "false"));
        // A formula that is switched on catches up with its source; a reaction ignores what
        // changed in the meantime.
        if (relation.isOn && relation.kind == Formula) Compute(relation);
    }
    void Modify()
    {
        const std::string name = AnyRelation();
        if (name.empty() || state_.relations[name].kind == Counter) return;
        Keep();
        Relation& relation = state_.relations[name];
        relation.added += 1 + Below(3);
        // A new text switches a formula on, but leaves a reaction on or off as it was.
        relation.isOn = relation.isOn || relation.kind == Formula;
        Do("modify " + name + " = " + relation.Body());
        if (relation.kind == Formula) Compute(relation);
    }
    void Delete()
    {
        const std::string name = AnyRelation();
        if (name.empty()) return;
        Keep();
        state_.relations.erase(name);
        Do("delete " + name);
    }
    void Undo() { TakeBack("undo", past_, future_); }
    void Redo() { TakeBack("redo", future_, past_); }
    // The present state goes to the other stack, so undo and redo mirror each other. With an empty
    // stack no command is sent.
    void TakeBack(const char* command, std::vector<State>& from, std::vector<State>& to)
    {
        if (from.empty()) return;
        Do(command);
        to.push_back(std::exchange(state_, from.back()));
        from.pop_back();
    }
    void Reopen()
    {
        Do("reopen");
        past_.clear();
        future_.clear();
    }
    void Update() { Do("update"); }
    // With 3 actions this gives -1 to 2, where -1 means none.
    int AnyAction() { return Below(static_cast<int>(state_.actions.size()) + 1) - 1; }
    void AddAction()
    {
        if (state_.actions.size() > 10) return;
        Keep();
        // Both calls of AnyAction see earlier actions only, so a chain of runs always ends.
        const Action action{Below(parameterCount), Below(parameterCount), Below(5), AnyAction(), AnyAction()};
        Do("action " + ActionName(static_cast<int>(state_.actions.size())) + "() = " + action.Body());
        state_.actions.push_back(action);
    }
    // Follows the chain to predict the outcome before the command is sent. If a2 appends a0 and
    // runs a1, and a1 is "p4 = p1 + 2", the list gets a0 and p4 the value of p1 plus 2. Only the
    // last action assigns, so its source still has the value from the start.
    void RunAction()
    {
        const int started = AnyAction();
        if (started < 0) return;
        std::vector<int> listed = state_.listed;
        const Action* action = nullptr;
        for (int next = started; next >= 0; next = action->run) {
            action = &state_.actions[next];
            if (action->appended >= 0) listed.push_back(action->appended);
        }
        const int target = action->target, value = state_.values[action->source] + action->added;
        if (const Relation* writer = WriterOf(target); writer && writer->kind == Formula && writer->isOn) return;
        // A run with its appends and reactions is one undo step, or none when nothing changes.
        if (listed != state_.listed || value != state_.values[target]) Keep();
        Do("run " + ActionName(started) + "()");
        state_.listed = listed;
        Give(target, value);
    }

    // What is expected

    const Relation* WriterOf(int parameter) const
    {
        for (const auto& [name, relation] : state_.relations)
            if (relation.kind != Counter && relation.target == parameter) return &relation;
        return nullptr;
    }
    void Compute(const Relation& relation) { Give(relation.target, state_.values[relation.source] + relation.added); }
    // Passes a value on through the active relations, and stops at once when it is the same. With
    // a copier "p3 = p1 + 2" and a counter at p3, p1 going from 1 to 4 takes p3 from 3 to 6 and
    // adds one run; giving 4 again adds none. The recursion ends because targets have higher
    // numbers than their sources.
    void Give(int parameter, int value)
    {
        if (std::exchange(state_.values[parameter], value) == value) return;
        for (const auto& [name, relation] : state_.relations) {
            if (!relation.isOn || relation.source != parameter) continue;
            if (relation.kind == Counter)
                ++state_.runs;
            else
                Compute(relation);
        }
    }
    // Compares the full text, with parameters in the order of their declaration, so a change that
    // nobody expected is found, too.
    void Check()
    {
        std::string expected;
        for (int i = 0; i < parameterCount; ++i) expected += Name(i) + " = " + std::to_string(state_.values[i]) + "\n";
        expected += "Runs = " + std::to_string(state_.runs) + "\nActions = List(";
        for (std::size_t i = 0; i < state_.listed.size(); ++i)
            expected += (i ? ", " : "") + ActionName(state_.listed[i]);
        expected += ")\n";
        const std::string shown = session_.Run("print");
        if (shown != expected) fault_ += "shows\n" + shown + "instead of\n" + expected;
    }

    // Declared before session_, which needs its path and has to end before the folder does.
    const TestFolder folder_;
    DirectSession session_{folder_.Path("box.qar")};
    State state_;
    std::vector<State> past_, future_;
    std::string steps_, fault_;
};
} // namespace

TEST(RandomReactionSessions, RunReactionsOnceForEachOtherValue)
{
    const Engine engine;
    RunRandomSeries<RandomReactionSessions>({8, 50}, {200, 300});
}
