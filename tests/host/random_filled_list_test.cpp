/*
 * Sends random commands to a document and keeps a small model of the same numbers, lists and
 * rules, which says what the document must hold after each of them. Commands that change something
 * hand Follow() the changed model. It runs the command, computes the numbers, finds from them
 * which rules run, and from those what each list must contain. The steps return a text that tells
 * the differences, empty when there are none. One model is kept for each undo step, so that undo
 * and redo are checked against states which were right before.
 */
#include "DirectSession.h"
#include "DocumentLines.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <algorithm>
#include <map>
#include <sstream>

// Sessions in which rules empty lists and add to them. What these hold follows from three sentences: a rule runs when
// something that it reads has changed, or a list to which it adds was emptied; who empties a list comes first there;
// and each of the others has then added to it once.

namespace
{
// One statement of a rule, kept as parts so that the same data gives both the text for the
// document and the result for the model.
struct Statement {
    enum Kind { Sets, Adds, Empties } kind; // who empties a list then adds to it
    std::string target;
    int factor;
    std::string input;

    // With the factor 3, the input U1 and the target L0, Empties gives "L0.RemoveAll()
    // L0.Append(3*U1)", Adds only the second half, and Sets "L0 = 3*U1".
    std::string Text() const
    {
        const std::string value = std::to_string(factor) + "*" + input;
        if (kind == Sets) return target + " = " + value;
        return (kind == Empties ? target + ".RemoveAll() " : "") + target + ".Append(" + value + ")";
    }
};

// The order of the statements counts, because one that empties a list removes what an earlier one
// of the same rule has added.
struct Rule {
    std::vector<Statement> statements;
    bool isOn = true;

    bool Has(Statement::Kind kind, const std::string& target) const
    {
        return std::ranges::any_of(statements, [&](const Statement& statement) {
            return statement.kind == kind && statement.target == target;
        });
    }
    // The count turns into true when it isn't zero. Inputs of all statements count, those that set
    // a number and those that add to lists.
    bool Reads(const std::string& name) const { return std::ranges::count(statements, name, &Statement::input); }
    // A rule that also empties the list isn't meant here: its items are taken as the emptier's,
    // and would otherwise be expected twice.
    bool OnlyAddsTo(const std::string& list) const
    {
        return Has(Statement::Adds, list) && !Has(Statement::Empties, list);
    }
};

using Items = std::vector<int>;

// The model of the document. Rules stand under the names that the document gave them; a rule that
// was just made stands under the empty name until Follow() learns the real one.
struct Document {
    std::map<std::string, int> numbers;
    std::map<std::string, Items> lists;
    std::map<std::string, Rule> rules;

    // What one run of the rule leaves in the list, if the list was empty before. With U0 = 2,
    // adding 3*U0, then emptying and adding 4*U0, then adding 5*U0 leaves 8 and 10. The numbers
    // must be computed already.
    std::vector<int> ItemsOf(const Rule& rule, const std::string& list) const
    {
        Items items;
        for (const Statement& statement : rule.statements) {
            if (statement.target != list) continue;
            if (statement.kind == Statement::Empties) items.clear();
            items.push_back(statement.factor * numbers.at(statement.input));
        }
        return items;
    }
};

class RandomFilledLists : RandomChoices
{
  public:
    explicit RandomFilledLists(unsigned seed) : RandomChoices(seed)
    {
        for (const char* name : {"U0", "U1", "V0", "V1", "V2"}) {
            Do("parameter " + std::string(name) + " = 1");
            present_.numbers[name] = 1;
        }
        for (const char* name : {"L0", "L1", "L2"}) {
            Do("parameter " + std::string(name) + ": List");
            present_.lists[name] = {};
        }
        // Opening drops the undo steps that the parameters made. From here on, states_[n] is the
        // model for a document with n undo steps.
        Reopen(); // undo begins here
        states_ = {present_};
    }

    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    // Chooses one kind of command by weight, out of 21 in all, so a number is set in 6 of 21
    // steps. An empty result means that nothing is wrong, or that the chosen command had nothing
    // to work on.
    std::string Step()
    {
        static const struct {
            int weight;
            std::string (RandomFilledLists::*command)();
        } kinds[] = {
            {6, &RandomFilledLists::SetNumber}, {6, &RandomFilledLists::AddRule}, {1, &RandomFilledLists::Delete},
            {2, &RandomFilledLists::Switch},    {2, &RandomFilledLists::Update},  {1, &RandomFilledLists::Reopen},
            {3, &RandomFilledLists::TakeBack},
        };
        return (this->*ChooseByWeight(kinds, random_).command)();
    }
    const std::string& Steps() const { return steps_; }

  private:
    static constexpr const char* none = "none";

    // Notes the command before it runs, so that the steps include it even if it never comes back.
    void Do(const std::string& command)
    {
        steps_ += command + "\n";
        session_.Run(command);
    }

    // Keeps the digits and makes blanks of the rest, so "List(3, 12)" gives 3 and 12, and "List()"
    // gives nothing. This needs whole numbers without sign or exponent. Inputs and factors are
    // from 1 to 9 and at most three rules follow each other, so an item is at most 9*9*9*9*9 =
    // 59049.
    static Items Shown(const std::string& list)
    {
        std::string text = ValueIn(ValuesOf(CurrentDocument()), list);
        for (char& letter : text)
            if (!std::isdigit(letter)) letter = ' ';
        std::istringstream numbers(text);
        return Items(std::istream_iterator<int>(numbers), {});
    }
    // A number is compared as a list of one item, so that one comparison serves both.
    static std::string Fault(const Document& expected)
    {
        std::string fault;
        const auto compare = [&](const std::string& name, const Items& items) {
            const Items shown = Shown(name);
            if (shown == items) return;
            fault += name + " holds";
            for (const int item : shown) fault += " " + std::to_string(item);
            fault += " instead of";
            for (const int item : items) fault += " " + std::to_string(item);
            fault += "\n";
        };
        for (const auto& [name, number] : expected.numbers) compare(name, {number});
        for (const auto& [name, items] : expected.lists) compare(name, items);
        return fault;
    }

    // What changes, and what must follow

    // `begun`: a rule that comes on. A new one has no name yet.
    std::string Follow(const std::string& command, Document changed, std::string begun = none)
    {
        // The former numbers tell later which inputs have changed, and the step count tells
        // whether the command did anything. Both must be taken before it runs.
        const Document former = present_;
        const std::size_t steps = CurrentDocument().UndoSteps();
        Do(command);
        if (CurrentDocument().UndoSteps() == steps) return {}; // the same value
        const std::string complaints = session_.Complaints();
        // Moves the new rule from the empty key to its real name. NewName() finds it as the one
        // that present_ doesn't have, so present_ must not be replaced before.
        if (auto rule = changed.rules.extract("")) {
            rule.key() = begun = NewName();
            changed.rules.insert(std::move(rule));
        }
        // The order matters: which rules run follows from the computed numbers, and what the lists
        // hold follows from both.
        ComputeNumbers(changed);
        const std::vector<const Rule*> running = FindRunning(former, changed, begun);
        if (!complaints.empty()) return "complains: " + complaints;
        for (auto& [name, items] : changed.lists) items = Expected(changed, running, name, items);
        // Drops the states to which redo led, as a new change ends them. After two undos from step
        // 5, steps is 3: states 0 to 3 stay and the new one becomes number 4.
        states_.resize(steps + 1);
        states_.push_back(changed);
        present_ = changed;
        return Fault(present_);
    }
    // The name ends at the colon, or at " (" where a remark stands between them.
    std::string NewName() const
    {
        for (const std::string& line : RelationsOf(CurrentDocument())) {
            const std::string name = line.substr(0, std::min(line.find(':'), line.find(" (")));
            if (!present_.rules.contains(name)) return name;
        }
        return none;
    }
    // The map is sorted by name and not by what depends on what, so one round may use a number
    // that is computed later in it. Each round settles at least one more rule, so as many rounds
    // as there are rules are enough. A rule that is off leaves its number as it was.
    static void ComputeNumbers(Document& document)
    {
        for (std::size_t round = 0; round <= document.rules.size(); ++round)
            for (const auto& [name, rule] : document.rules)
                for (const Statement& statement : rule.statements)
                    if (rule.isOn && statement.kind == Statement::Sets)
                        document.numbers[statement.target] = statement.factor * document.numbers[statement.input];
    }
    // A rule runs when it is on and has either just come on or reads a number whose value differs
    // now. The pointers lead into the rules of `now`, and Expected() compares addresses, so it
    // must get the same document.
    static std::vector<const Rule*> FindRunning(const Document& former, const Document& now, const std::string& begun)
    {
        std::vector<const Rule*> running;
        for (const auto& [name, rule] : now.rules) {
            const auto isRead = [&](const auto& number) {
                return rule.Reads(number.first) && former.numbers.at(number.first) != number.second;
            };
            if (rule.isOn && (name == begun || std::ranges::any_of(now.numbers, isRead))) running.push_back(&rule);
        }
        return running;
    }
    // In which order the others add to a list is open here: the document tells.
    static Items Expected(const Document& now, const std::vector<const Rule*>& running, const std::string& list,
                          const Items& former)
    {
        // There is at most one such rule, because AddRule() gives no list a second one.
        const auto emptier =
            std::ranges::find_if(running, [&](const Rule* rule) { return rule->Has(Statement::Empties, list); });
        const bool isEmptied = emptier != running.end();
        Items expected = isEmptied ? now.ItemsOf(**emptier, list) : former, others;
        // After the list was emptied, each active rule that adds to it must do so again, even if
        // none of its inputs changed. Otherwise only the running ones add, behind what was there.
        // Say one rule empties L0 and adds 3*U0, another adds 2*U1, and U0 goes from 1 to 2 while
        // U1 is 1: 6 comes first, then 2, although the second rule reads nothing new.
        for (const auto& [name, rule] : now.rules)
            if (rule.isOn && rule.OnlyAddsTo(list) && (isEmptied || std::ranges::count(running, &rule)))
                std::ranges::copy(now.ItemsOf(rule, list), std::back_inserter(others));
        // What is shown behind the expected beginning. The minimum keeps the start inside a list
        // that is too short.
        const Items shown = Shown(list);
        const Items last(shown.begin() + std::min(expected.size(), shown.size()), shown.end());
        // If the right items are there in some order, that order is accepted. If not, the items
        // are expected in the model's order, and Fault() then reports the list.
        std::ranges::copy(std::ranges::is_permutation(last, others) ? last : others, std::back_inserter(expected));
        return expected;
    }

    // Commands

    std::string SetNumber()
    {
        Document changed = present_;
        // No rule sets U0 or U1, so setting them never collides with a computed value.
        const std::string name = Any(std::vector{"U0", "U1"});
        changed.numbers[name] = 1 + Below(9);
        return Follow("set " + name + " = " + std::to_string(changed.numbers[name]), changed);
    }
    // A rule reads only numbers that stand before those that it sets, and sets none that another one does.
    std::string AddRule()
    {
        if (present_.rules.size() >= 7) return {};
        static const std::vector<std::string> numbers = {"U0", "U1", "V0", "V1", "V2"};
        // Rules that are switched off count too, or switching one on could give a number or a list
        // a second master.
        const auto isSet = [&](Statement::Kind kind, const std::string& target) {
            return std::ranges::any_of(present_.rules, [&](const auto& rule) { return rule.second.Has(kind, target); });
        };
        Rule rule;
        // 2 to 4 mean V0 to V2, and 5 to 7 mean that the rule sets no number.
        const int place = 2 + Below(6); // of the number that it may set
        const bool setsNumber = place < 5 && !isSet(Statement::Sets, numbers[place]);
        // A rule that sets V1 reads only U0, U1 and V0, in its list statements too. So no circle
        // can arise, and no rule reads what it sets itself.
        const auto anyInput = [&] { return numbers[Below(setsNumber ? place : 5)]; };
        if (setsNumber) rule.statements.push_back({Statement::Sets, numbers[place], 1 + Below(9), anyInput()});
        for (int i = 1 + Below(3); i > 0; --i) {
            const std::string list = "L" + std::to_string(Below(3));
            const bool empties = Below(2) && !isSet(Statement::Empties, list) && !rule.Has(Statement::Empties, list);
            rule.statements.push_back({empties ? Statement::Empties : Statement::Adds, list, 1 + Below(9), anyInput()});
        }
        std::string text;
        for (const Statement& statement : rule.statements) text += " " + statement.Text();
        Document changed = present_;
        changed.rules[""] = rule;
        return Follow("rule" + text, changed, "");
    }
    std::string AnyRule()
    {
        std::vector<std::string> names;
        for (const auto& [name, rule] : present_.rules) names.push_back(name);
        return names.empty() ? "" : Any(names);
    }
    std::string Delete()
    {
        const std::string name = AnyRule();
        Document changed = present_;
        // Without rules the name is empty, nothing is erased and no command runs. What the rule
        // had computed or added stays in the model, as it must in the document.
        return changed.rules.erase(name) ? Follow("delete " + name, changed) : "";
    }
    std::string Switch()
    {
        const std::string name = AnyRule();
        if (name.empty()) return {};
        Document changed = present_;
        // The name is passed on in both directions; for a rule that goes off it has no effect, as
        // FindRunning() takes only rules that are on.
        const bool isOn = changed.rules[name].isOn = !present_.rules[name].isOn;
        return Follow("set " + name + "\\Activity = " + (isOn ? "true" : "false"), changed, name);
    }
    // Everything has followed already, so an update must change nothing. A rule that ran once more
    // would show by its added items.
    std::string Update()
    {
        Do("update");
        return Fault(present_);
    }
    std::string Reopen()
    {
        Do("reopen");
        states_ = {present_};
        return Fault(present_);
    }
    // Goes back one to four steps, as far as there are any, then perhaps forward again, but not
    // beyond where it began. Each state on the way is checked. The later states stay in states_
    // until Follow() cuts them off.
    std::string TakeBack()
    {
        std::string fault;
        const std::size_t last = CurrentDocument().UndoSteps();
        std::size_t step = last;
        for (int count = 1 + Below(4); step && count; --count, --step) {
            Do("undo");
            fault += Fault(states_[step - 1]);
        }
        for (; step < last && Below(3); ++step) {
            Do("redo");
            fault += Fault(states_[step + 1]);
        }
        present_ = states_[step];
        return fault;
    }

    const TestFolder folder_;
    // Stands after the folder, so it is made when the folder exists and ends before the folder
    // does.
    DirectSession session_{folder_.Path("box.qar")};
    Document present_;
    std::vector<Document> states_; // to which undo and redo lead
    std::string steps_;
};
} // namespace

TEST(RandomFilledLists, HoldWhatTheirRulesPutThere)
{
    // Made before the series and destroyed after it, so that it outlives each session.
    const Engine engine;
    RunRandomSeries<RandomFilledLists>({20, 30}, {200, 100});
}
