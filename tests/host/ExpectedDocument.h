#pragma once

#include <limits>
#include <map>
#include <set>
#include <string>
#include <vector>

// What a designer expects of a document of numbers, lists and relations: computed from its texts alone, as plainly as
// possible. It understands the commands of qareval that the random sessions use.
class ExpectedDocument
{
  public:
    static constexpr double unset = std::numeric_limits<double>::quiet_NaN();
    struct Item {
        std::string name; // of a parameter, or empty
        double number;    // else
    };
    struct Value {
        bool isList = false;
        double number = unset;
        std::vector<Item> items = {};
        int settings = 0; // how often a list was set to others, or emptied
        int edits = 0;    // how often its items were changed, but for what rules do
    };
    // An input of a relation, as that has followed it.
    struct Followed {
        std::string name, value;
        bool operator==(const Followed& other) const { return value == other.value; } // it may be renamed
    };
    struct Relation {
        std::string kind, name, output, variable, text; // the variable of a law
        std::vector<Followed> followed = {};            // the inputs of its last run, while it is on
        bool hasFailed = false;                         // in that
    };

    // False when nothing is done, since designers may expect different things, or the command makes no sense. A
    // relation that it adds gets the name.
    bool Do(const std::string& command, const std::string& newName = "new");

    // As a document shows itself: lines such as "Formula.1\Activity = true" for all its values, and those of its
    // formulas, rules and checks, which have the names that they got when they were made.
    static ExpectedDocument Of(const std::set<std::string>& values, const std::set<std::string>& relations);
    // Empty when all relations that are on have done what their texts say for the present values.
    std::string Faults() const;

    // A line for each value and text.
    std::set<std::string> Lines() const;

    bool Has(const std::string& parameter) const { return state_.values.contains(parameter); }
    std::vector<std::string> Parameters(char firstLetter) const;
    const std::vector<Relation>& Relations() const { return state_.relations; }
    const Relation* DriverOf(const std::string& parameter) const;
    bool CanRedo() const { return !future_.empty(); }

  private:
    struct State {
        std::map<std::string, Value> values; // also those that belong to relations, as "f1\Activity"
        std::vector<Relation> relations;
        std::map<std::string, std::string> actions = {}; // their texts, by what stands before
        int edits = 0;                                   // of values, by commands
    };
    class Text;

    bool Change(const std::string& verb, const std::string& operands, const std::string& newName);
    bool Set(const std::string& name, const std::string& text);
    bool RunAction(const std::string& call);
    void SwitchOffLoop(const std::string& list);
    bool Rename(const std::string& name, const std::string& next);
    bool Delete(const std::string& name);
    bool DeleteParameter(const std::string& name);
    bool DeleteRelation(const std::string& name);
    bool DeleteOwned(const std::string& beginning, const Relation& reader);
    bool Add(const Relation& relation);
    bool Modify(const std::string& name, const std::string& text);

    const Relation* FindRelation(const std::string& name) const;
    bool IsOn(const Relation& relation) const { return state_.values.at(relation.name + "\\Activity").number == 1; }
    bool Activate(const std::string& name);
    bool KnowsNames(const Relation& relation) const;
    // Laws, also those that these call.
    std::vector<const Relation*> CalledBy(const Relation& relation) const;
    // The name of the parameter that the relation's text means.
    std::string Meant(const std::string& name, const Relation& relation) const;
    struct Written {
        std::set<std::string> computed, filled, emptied; // lists to which a rule appends, perhaps after it emptied them
    };
    Written Outputs(const Relation& relation) const;
    // A rule that does no more with the list doesn't read it.
    bool OnlyFills(const Relation& relation, const std::string& list) const;
    // The closest way in which the other one reads what the first one writes.
    enum class Tie { None, List, Number };
    Tie TieBetween(const Relation& one, const Relation& other) const;
    // Relations that depend on themselves.
    std::set<std::string> Loops() const;
    // Two compute the same, or there is a loop.
    bool HasConflict() const;
    bool Switches(const Relation& one, const Relation& other) const;
    // Whether the first one empties a list that the other one fills.
    bool MakesRoom(const Relation& one, const Relation& other) const;
    // False when relations go on changing each other.
    bool Follow();
    bool IsDue(const Relation& relation) const;
    // Whether a rule empties a list and fails: an update tries it again, unless others fill the list.
    bool MayTryAgain() const;
    bool Run(const Relation& relation);
    std::string Shown(const std::string& name) const;
    std::vector<Followed> InputsOf(const Relation& relation) const;
    // Whether the relation only has to fill this list, or others, that were emptied, and leaves the rest as they are.
    bool LeavesAlone(const Relation& relation, const std::string& list) const;

    State state_;
    std::vector<State> past_, future_;
};
