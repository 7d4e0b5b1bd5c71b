/*
 * Predicts what a document of parameters, formulas, rules, checks and laws shows after a command,
 * by computing it in a small model. Do keeps a copy of state_, hands the command to Change and
 * puts the copy back when that returns false. Follow orders the relations by who feeds, empties or
 * switches whom, and runs those whose recorded inputs differ from the present ones. Text reads the
 * text of a relation and computes as it goes, without a tree in between. Lines gives the result as
 * the user would see it, and Faults checks a given state against its own relations.
 */
#include "ExpectedDocument.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <functional>
#include <sstream>
#include <utility>

namespace
{
// NamesIn would take these for parameters. Methods such as Size or Append need no entry, since
// they follow a dot.
constexpr const char* words[] = {"if", "else", "max", "List", "true", "false"};

// The position counts in the text that was read and holds only until that text changes. A list
// that is emptied counts as filled, too.
struct Name {
    std::size_t position;
    std::string text;
    bool isAssigned, isEmptied, isFilled;
};

// Gives start itself when no word begins there. The backslash is part of a word, so "f1\Activity"
// is one name.
std::size_t EndOfWord(const std::string& text, std::size_t start)
{
    const auto isPart = [](char c) { return std::isalnum(c) || c == '_' || c == '\\'; };
    while (start < text.size() && isPart(text[start])) ++start;
    return start;
}

// Those of parameters and relations, as "a1", "f1\Activity" or "v1" in "v1.Evaluate(2)".
const std::vector<Name>& NamesIn(const std::string& text)
{
    // Each text is split only once. The references given out stay valid while further texts are
    // added, as a std::map doesn't move its elements.
    static std::map<std::string, std::vector<Name>> read;
    const auto [known, isNew] = read.try_emplace(text);
    std::vector<Name>& names = known->second;
    if (!isNew) return names;
    // Where no word begins, end equals i, and i + 1 keeps the loop going.
    for (std::size_t i = 0, end = 0; i < text.size(); i = std::max(end, i + 1)) {
        end = EndOfWord(text, i);
        const std::string word = text.substr(i, end - i);
        const bool isMethod = i > 0 && text[i - 1] == '.';
        // Of "v1.Evaluate(2e3)" only v1 is left: Evaluate follows a dot, and 2e3 doesn't begin
        // with a letter.
        if (word.empty() || !std::isalpha(word[0]) || isMethod || std::ranges::count(words, word)) continue;
        const std::string_view rest = std::string_view(text).substr(end);
        const bool isEmptied = rest.starts_with(".RemoveAll(");
        names.push_back({i, word, rest.starts_with(" = "), isEmptied, isEmptied || rest.starts_with(".Append(")});
    }
    return names;
}

std::string Replace(std::string text, const std::function<std::string(const std::string&)>& next)
{
    const std::vector<Name>& names = NamesIn(text); // of the text as it was
    // From the last name to the first, so that the positions still to come hold even if a new name
    // has another length.
    for (auto name = names.rbegin(); name != names.rend(); ++name)
        text.replace(name->position, name->text.size(), next(name->text));
    return text;
}

// Splits at the first separator only. Without one, the whole text comes first and the second part
// is empty.
std::pair<std::string, std::string> Split(const std::string& text, const std::string& separator)
{
    const std::size_t end = text.find(separator);
    if (end == text.npos) return {text, ""};
    return {text.substr(0, end), text.substr(end + separator.size())};
}

std::string Shown(double number)
{
    if (std::isnan(number)) return "<unset>";
    std::ostringstream text;
    // 8/3 becomes "2.66666667". Numbers that differ only further back count as the same wherever
    // shown values are compared.
    text.precision(9);
    text << number;
    return text.str();
}

double NumberIn(const std::string& shown)
{
    if (shown == "true" || shown == "false") return shown == "true";
    double number = ExpectedDocument::unset;
    std::istringstream(shown) >> number;
    // A failed extraction stores 0, so the first character decides whether the number counts. The
    // text must not be empty.
    return std::isdigit(shown.front()) ? number : ExpectedDocument::unset;
}

// "List(1, a1)" gives "1" and "a1", "List()" gives nothing. The word before the parenthesis
// doesn't matter, so heads and calls of actions are read in the same way.
std::vector<std::string> ItemsIn(const std::string& list)
{
    std::vector<std::string> items;
    const std::size_t start = list.find('(') + 1;
    std::istringstream rest(list.substr(start, list.rfind(')') - start));
    for (std::string item; std::getline(rest >> std::ws, item, ',');) items.push_back(item);
    return items;
}

// Without a backslash rfind gives npos, and npos + 1 is 0, so the whole name remains.
std::string LastPart(const std::string& name) { return name.substr(name.rfind('\\') + 1); }
} // namespace

// None by rounding alone: 8/3 + 5 isn't below 5/3 + 6.
static double Difference(double left, double right)
{
    // The tolerance grows with the numbers: at 1000 a gap of 0.000001 is none, but next to 0
    // itself every gap counts. An unset side gives NaN, which passes none of the comparisons.
    const bool isRounding = std::abs(left - right) <= 1e-8 * std::max(std::abs(left), std::abs(right));
    return isRounding ? 0 : left - right;
}

// Reads and computes at once. What is reckoned with an unset number is unset, too; functions and lists need a value.
class ExpectedDocument::Text
{
  public:
    // The arguments hold the variable of a law that is being evaluated. What the statements assign
    // goes straight into the state of the document given.
    Text(ExpectedDocument& document, const Relation& relation, std::map<std::string, double> arguments = {})
        : document_(document), relation_(relation), arguments_(std::move(arguments)), rest_(relation.text)
    {
    }

    bool HasFailed() const { return hasFailed_; }
    bool HasAnyFailed() const { return hasAnyFailed_; }
    double Number()
    {
        const double left = Sum();
        // "<=" has to be tried before "<", which would match its first character and leave the "="
        // behind. A comparison gives 1 or 0, and 0 also when a side is unset.
        if (Takes("<=")) return Difference(left, Sum()) <= 0;
        if (Takes(">=")) return Difference(left, Sum()) >= 0;
        if (Takes("<")) return Difference(left, Sum()) < 0;
        if (Takes(">")) return Difference(left, Sum()) > 0;
        return left;
    }
    // Only ")" ends the loop, so the text must have one.
    std::vector<Item> List()
    {
        std::vector<Item> items;
        Takes("List(");
        while (!Takes(")")) {
            items.push_back(NextItem());
            Takes(",");
        }
        return items;
    }
    // One that fails leaves a number without value, and a list as it is. The others follow all the same, unless a
    // condition fails.
    void Statements()
    {
        // The "}" of a block is taken here, which is why Block takes only the "{".
        while (!rest_.empty() && !Takes("}")) {
            if (Takes("if")) {
                hasFailed_ = false;
                const double condition = Number();
                // Clearing the rest ends this loop and those of the enclosing blocks. In a branch
                // that is left out the condition is merely read past.
                if (isReached_ && (hasFailed_ || std::isnan(condition))) return rest_.clear();
                // Both branches are read, since only reading gets past their text; isReached_
                // keeps the one left out from writing.
                Block(condition == 1);
                if (Takes("else")) Block(condition == 0);
                continue;
            }
            const std::string name = document_.Meant(Word(), relation_);
            if (document_.state_.values[name].isList) {
                Edit(name);
            } else {
                Takes("=");
                hasFailed_ = false;
                const double number = Number();
                if (isReached_) document_.state_.values[name].number = hasFailed_ ? unset : number;
            }
        }
    }

  private:
    // Skips spaces even when the word doesn't follow, and Takes("") does just that. It compares
    // the beginning of the rest, not a whole word.
    bool Takes(const std::string& word)
    {
        rest_.erase(0, rest_.find_first_not_of(' '));
        if (!rest_.starts_with(word)) return false;
        rest_.erase(0, word.size());
        return true;
    }
    std::string Word()
    {
        Takes("");
        const std::size_t end = EndOfWord(rest_, 0);
        const std::string word = rest_.substr(0, end);
        rest_.erase(0, end);
        return word;
    }
    // In a rule, or in an action that does nothing else.
    void Edit(const std::string& list)
    {
        // A list that a relation computes can't be edited. This concerns only the one statement:
        // unlike Fail, it leaves hasAnyFailed_ alone.
        hasFailed_ = document_.DriverOf(list) != nullptr;
        const bool isLeftAlone = document_.LeavesAlone(relation_, list);
        // The edits go into a copy, which is stored at the end only if nothing failed. The
        // statement is read in any case, so that the next one is found.
        Value edited = document_.state_.values[list];
        std::vector<Item>& items = edited.items;
        const std::size_t size = items.size();
        if (Takes(".RemoveAll()")) {
            // Emptying an empty list changes nothing and isn't counted.
            if (!size) return;
            ++edited.settings;
            items.clear();
        } else if (Takes(".Append(")) {
            items.push_back(NextItem());
            Takes(")");
        } else if (Takes(".RemoveItem(1)")) {
            // The cast gives both sides of the condition the type void, as Fail returns nothing.
            size > 0 ? void(items.erase(items.begin())) : Fail();
        } else if (Takes(".ReorderItem(1, 2)")) {
            size > 1 ? std::swap(items[0], items[1]) : Fail();
        } else {
            Takes("[1] =");
            // An empty list gets a first item here, and a longer one keeps its length.
            items.resize(std::max<std::size_t>(size, 1));
            items[0] = {"", Number()};
        }
        // A relation without a name stands for a command or an action. Only its edits are counted,
        // and InputsOf shows the count to the relations that follow the list.
        edited.edits += relation_.name.empty();
        if (isReached_ && !hasFailed_ && !isLeftAlone) document_.state_.values[list] = edited;
    }
    void Block(bool isReached)
    {
        Takes("{");
        // Inside a block that is left out, an inner one stays left out whatever its own condition
        // gives.
        const bool former = std::exchange(isReached_, isReached_ && isReached);
        Statements();
        isReached_ = former;
    }
    // A failure in a branch that is left out doesn't count for the whole run.
    void Fail()
    {
        hasFailed_ = true;
        hasAnyFailed_ |= isReached_;
    }
    // For places that can't go on with an unset number. It returns the number all the same, so
    // that reading continues.
    double Needed(double number)
    {
        if (std::isnan(number)) Fail();
        return number;
    }
    double Sum()
    {
        double sum = Product();
        while (Takes("+")) sum += Product();
        return sum;
    }
    double Product()
    {
        double product = Factor();
        while (true)
            if (Takes("*")) {
                product *= Factor();
            } else if (Takes("/")) {
                const double divisor = Factor();
                // A divisor of 0 fails. An unset one is NaN, which counts as true here, so the
                // product becomes unset without a failure.
                product /= divisor ? divisor : Needed(unset);
            } else {
                return product;
            }
    }
    double Factor()
    {
        if (Takes("max(")) {
            const double one = Needed(Number());
            Takes(",");
            const double other = Needed(Number());
            Takes(")");
            return std::max(one, other);
        }
        if (std::isdigit(rest_.front())) {
            std::size_t length = 0;
            // stod also tells how much it has read: of "2e3 + a1" the first three characters.
            const double number = std::stod(rest_, &length);
            rest_.erase(0, length);
            return number;
        }
        const std::string word = Word();
        if (word == "true" || word == "false") return word == "true";
        if (Takes(".Evaluate(")) {
            const double argument = Needed(Number());
            Takes(")");
            const Relation& relation = *document_.FindRelation(word);
            // The law gets a reader of its own that knows the argument. With the text "x1 * 2" and
            // the variable x1, v1.Evaluate(3) gives 6, whatever the parameter x1 holds. A failure
            // in the law fails the caller, too.
            Text law(document_, relation, {{relation.variable, argument}});
            const double number = law.Number();
            return law.HasFailed() ? Needed(unset) : number;
        }
        // The argument hides a parameter of the same name.
        if (const auto argument = arguments_.find(word); argument != arguments_.end()) return argument->second;
        // Throws for an unknown name, so KnowsNames has to be asked before a text is run.
        const Value& value = document_.state_.values.at(document_.Meant(word, relation_));
        if (Takes(".Size()")) return static_cast<double>(value.items.size());
        if (Takes(".Sum()")) {
            // An empty list has no sum, and neither has one with an unset item.
            double sum = Needed(value.items.empty() ? unset : 0);
            for (const Item& item : value.items) sum += Needed(NumberOf(item));
            return sum;
        }
        if (Takes("[")) {
            const std::size_t position = static_cast<std::size_t>(Number());
            Takes("]");
            // Positions start at 1, so [1] is items[0]. One beyond the end fails.
            return position > value.items.size() ? Needed(unset) : NumberOf(value.items[position - 1]);
        }
        // An unset number isn't a failure by itself: a formula that reads it just becomes unset.
        return value.number;
    }
    // A named item has no number of its own but follows its parameter, which must exist. Therefore
    // DeleteParameter takes such items out of the lists.
    double NumberOf(const Item& item) const
    {
        return item.name.empty() ? item.number : document_.state_.values.at(item.name).number;
    }
    // A name alone stands for the parameter itself.
    Item NextItem()
    {
        Takes("");
        // Kept to read the item again when the word is only its beginning. In "List(a1, a1 + 1)"
        // the first item refers to a1, the second is a plain number.
        const std::string before = rest_, word = std::isalpha(rest_.front()) ? Word() : "";
        Item item{"", unset};
        if (!word.empty() && (rest_.starts_with(",") || rest_.starts_with(")"))) {
            item.name = document_.Meant(word, relation_);
        } else {
            rest_ = before;
            item.number = Number();
        }
        Needed(NumberOf(item));
        return item;
    }

    ExpectedDocument& document_;
    const Relation relation_;
    const std::map<std::string, double> arguments_;
    std::string rest_;
    bool isReached_ = true;  // not in a branch that is left out
    bool hasFailed_ = false; // in the present statement
    bool hasAnyFailed_ = false;
};

// Commands

bool ExpectedDocument::Do(const std::string& command, const std::string& newName)
{
    // The present state moves to the other stack, so that an undo can be redone and the other way
    // round. With nothing to take back the state stays.
    const auto takeBack = [&](std::vector<State>& from, std::vector<State>& to) {
        if (from.empty()) return false;
        to.push_back(std::exchange(state_, from.back()));
        from.pop_back();
        return true;
    };
    if (command == "undo") return takeBack(past_, future_);
    if (command == "redo") return takeBack(future_, past_);
    if (command == "reopen") {
        past_.clear();
        future_.clear();
        return true;
    }
    const State before = state_;
    const std::set<std::string> linesBefore = Lines();
    const auto [verb, operands] = Split(command, " ");
    if (!Change(verb, operands, newName)) {
        state_ = before;
        return false;
    }
    // The visible lines decide whether the command is a step. One that changes none of them adds
    // nothing to undo.
    if (Lines() != linesBefore) {
        past_.push_back(before);
        future_.clear();
    } else if (state_.edits != before.edits) { // a rule has made up for it: is that a step? Nobody undoes it here.
        past_.clear();
        future_.clear();
    }
    return true;
}

// Builds a model from lines that a document shows, such as "a = 1" and "Formula.1 (inactive): a =
// b + 1". The relations have no record of their inputs yet, so those that are on count as due.
ExpectedDocument ExpectedDocument::Of(const std::set<std::string>& values, const std::set<std::string>& relations)
{
    ExpectedDocument document;
    for (const std::string& line : relations) {
        const auto [head, text] = Split(line, ": ");
        // "Formula.1 (inactive)" gives the name "Formula.1" and the kind "Formula".
        const std::string name = Split(head, " (").first, kind = Split(name, ".").first;
        if (kind != "Formula" && kind != "Rule" && kind != "Check") continue;
        const auto [output, body] = kind == "Formula" ? Split(text, " = ") : std::pair(std::string(), text);
        document.state_.relations.push_back({kind, name, kind == "Check" ? name + "\\Result" : output, "", body});
    }
    for (const std::string& line : values) {
        const auto [name, shown] = Split(line, " = ");
        // All values must be in place before the items of lists are read, since Meant looks for
        // the copies among them.
        document.state_.values[name] = {shown.starts_with("List("), NumberIn(shown)};
    }
    for (const std::string& line : values) {
        const auto [list, shown] = Split(line, " = ");
        if (!document.state_.values[list].isList) continue;
        // A copy of a deleted input belongs to the relation that has put it into the list, which may be off by now.
        const auto meant = [&, &list = list](const std::string& item) {
            for (const Relation& relation : document.state_.relations)
                if (const std::string own = document.Meant(item, relation); relation.output == list && own != item)
                    return own;
            return item;
        };
        for (const std::string& item : ItemsIn(shown)) {
            const bool isNumber = std::isdigit(item.front());
            // "5" becomes a number without a name, "a1" a reference whose own number stays unset.
            document.state_.values[list].items.push_back({isNumber ? "" : meant(item), NumberIn(item)});
        }
    }
    return document;
}

// Runs each relation that is on in a copy of its own, which should change nothing. With b = 1 and
// "a = b + 1", a document that shows a = 3 is reported with 2 as the right value. Relations whose
// run can't be foretold are passed over.
std::string ExpectedDocument::Faults() const
{
    std::string faults;
    for (const Relation& relation : state_.relations) {
        ExpectedDocument followed = *this;
        if (!IsOn(relation) || !followed.Run(relation)) continue;
        // Lists that are merely filled aren't compared, as a rule that appends may lengthen them
        // with each run.
        for (const std::string& output : Outputs(relation).computed)
            if (followed.Shown(output) != Shown(output))
                faults += relation.name + ": " + relation.text + " leaves " + output + " = " + Shown(output) +
                          " instead of " + followed.Shown(output) + "\n";
    }
    return faults;
}

// False means that the command is refused or that its outcome can't be foretold. The state may be
// half changed by then, and Do restores it. newName is the name for a relation that the command
// creates.
bool ExpectedDocument::Change(const std::string& verb, const std::string& operands, const std::string& newName)
{
    const auto [name, value] = Split(operands, " = ");
    if (verb == "update") return !MayTryAgain() && Follow();
    if (verb == "run") return RunAction(operands);
    if (verb == "action") return state_.actions.emplace(name, value).second;
    if (verb == "set") return Set(name, value);
    if (verb == "rename") return Rename(name, value);
    if (verb == "delete") return Delete(name);
    if (verb == "modify") return Modify(name, value);
    if (verb == "parameter") {
        const bool isList = operands.ends_with(": List");
        // Of "a1: Real = 5" the name is a1 and the value 5.
        const std::string made = operands.substr(0, operands.find(':'));
        return state_.values.emplace(made, Value{isList, isList ? unset : std::stod(value)}).second;
    }
    if (verb == "formula") return Add({"Formula", newName, name, "", value});
    if (verb == "rule") return Add({"Rule", newName, "", "", operands});
    if (verb == "check") return Add({"Check", newName, newName + "\\Result", "", operands});
    if (verb == "constraint") return Add({"Constraint", newName, newName + "\\Result", "", operands});
    const auto [variable, rest] = Split(operands, ", ");
    const auto [output, body] = Split(rest, " = ");
    // With "x1, y1 = y1 = x1 * 2" the variable is x1, the output y1 and the text "x1 * 2". The
    // body names the output once more, and this last Split drops it.
    return verb == "law" && Add({"Law", newName, output, variable, Split(body, " = ").second});
}

// True without any change is an answer as well: a value that fails to compute leaves the parameter
// as it was.
bool ExpectedDocument::Set(const std::string& name, const std::string& text)
{
    const auto found = state_.values.find(name);
    const Relation once{"", "", "", "", text};
    if (found == state_.values.end() || !KnowsNames(once)) return false;
    if (DriverOf(name)) return true; // which is told
    Value value = found->second;
    Text reader(*this, once);
    if (value.isList)
        value.items = reader.List();
    else
        value.number = reader.Number();
    if (reader.HasFailed()) return true;
    const std::string shown = Shown(name);
    const Value former = std::exchange(found->second, value);
    // Values are compared as shown, so a change behind the ninth digit counts as none.
    if (Shown(name) == shown) return true;
    ++found->second.settings;
    ++state_.edits;
    if (value.isList) SwitchOffLoop(name);
    // If SwitchOffLoop has left a loop, the outcome is open.
    if (value.isList && HasConflict()) return false;
    const bool switchesOn = name.ends_with("\\Activity") && value.number;
    if (switchesOn && HasConflict()) {
        // The edits stay counted. Do then finds the same lines but another count, and drops the
        // steps to undo and redo.
        found->second = former; // it is refused
        return true;
    }
    // Switching "f1\Activity" on takes the way of a new relation f1; everything else only has to
    // be followed.
    const bool isSettled = switchesOn ? Activate(name.substr(0, name.rfind('\\'))) : Follow();
    return isSettled;
}

bool ExpectedDocument::RunAction(const std::string& call)
{
    // The actions are sorted by their heads, so the first one not below "act(" is the one named
    // act, if there is any. The comparison of the names tells.
    const auto action = state_.actions.lower_bound(call.substr(0, call.find('(') + 1));
    if (action == state_.actions.end() || Split(action->first, "(").first != Split(call, "(").first) return false;
    const std::vector<std::string> arguments = ItemsIn(action->first), given = ItemsIn(call);
    // With the head "act(x : List)" and the text "x.RemoveAll()", the call "act(l1)" runs
    // "l1.RemoveAll()". The call must give an argument for each name that the text uses.
    const auto meant = [&](const std::string& name) {
        for (std::size_t i = 0; i < arguments.size(); ++i)
            if (Split(arguments[i], " : ").first == name) return given[i];
        return name;
    };
    const Relation once{"", "", "", "", Replace(action->second, meant)};
    if (!KnowsNames(once)) return false;
    ++state_.edits;
    // Statements that fail don't make the command fail, and what the others have done stays.
    Text(*this, once).Statements();
    return Follow();
}

// An item that closes a loop switches off what reads the list. Of several, nobody knows which; the loop stays here.
void ExpectedDocument::SwitchOffLoop(const std::string& list)
{
    const auto reads = [&](const Relation* relation) {
        return std::ranges::any_of(NamesIn(relation->text),
                                   [&](const Name& name) { return Meant(name.text, *relation) == list; });
    };
    std::set<std::string> readers;
    for (const std::string& name : Loops()) {
        // A relation also reads the list when only a law that it calls does.
        const Relation* relation = FindRelation(name);
        if (reads(relation) || std::ranges::any_of(CalledBy(*relation), reads)) readers.insert(name);
    }
    if (readers.size() != 1) return;
    const std::string activity = *readers.begin() + "\\Activity";
    const bool appends = !Outputs(*FindRelation(*readers.begin())).filled.empty();
    // A relation that fills a list stays on, and so does one whose activity is computed. The loop
    // then remains, and Set can't foretell the outcome.
    if (!appends && !DriverOf(activity)) state_.values[activity].number = 0;
}

bool ExpectedDocument::Rename(const std::string& name, const std::string& next)
{
    if (state_.values.contains(next) || FindRelation(next)) return false;
    const auto renamed = [&](const std::string& old) {
        // When f1 becomes g1, "f1\Activity" becomes "g1\Activity", while "f10" stays.
        const bool isMeant = old == name || old.starts_with(name + "\\");
        return isMeant ? next + old.substr(name.size()) : old;
    };
    std::map<std::string, Value> values;
    for (const auto& [old, value] : state_.values) {
        Value& moved = values[renamed(old)] = value;
        for (Item& item : moved.items) item.name = renamed(item.name);
    }
    // Has to be asked while the old names are still in place.
    const bool isKnown = FindRelation(name) || state_.values.contains(name);
    state_.values = values;
    for (Relation& relation : state_.relations) {
        for (std::string* told : {&relation.name, &relation.output, &relation.variable}) *told = renamed(*told);
        relation.text = Replace(relation.text, renamed);
    }
    // A loop of its own, since InputsOf looks into the laws that are called, and their texts must
    // be renamed by then. The old record contains the former names of items, which would look like
    // a change and set the relation off.
    for (Relation& relation : state_.relations)
        if (IsOn(relation)) relation.followed = InputsOf(relation);
    return isKnown;
}

bool ExpectedDocument::Delete(const std::string& name)
{
    for (const Relation& relation : state_.relations)
        if (relation.kind == "Law" && (relation.variable == name || relation.output == name)) return false;
    if (FindRelation(name) ? !DeleteRelation(name) : !state_.values.contains(name) || !DeleteParameter(name))
        return false;
    // A text that still calls a deleted law now names something unknown, and the outcome is open.
    return std::ranges::all_of(state_.relations, [&](const Relation& relation) { return KnowsNames(relation); }) &&
           Follow();
}

bool ExpectedDocument::DeleteRelation(const std::string& name)
{
    std::erase_if(state_.relations, [&](const Relation& relation) { return relation.name == name; });
    // The empty relation names nothing, so all that the deleted one owned goes, its activity
    // included.
    return DeleteOwned(name + "\\", {});
}

// Those whose names begin so, and that the relation doesn't name.
bool ExpectedDocument::DeleteOwned(const std::string& beginning, const Relation& reader)
{
    // Collected first, because DeleteParameter erases from the map that is being walked.
    std::vector<std::string> unused;
    for (const auto& [parameter, value] : state_.values) {
        const auto isIt = [&](const Name& name) { return Meant(name.text, reader) == parameter; };
        if (parameter.starts_with(beginning) && std::ranges::none_of(NamesIn(reader.text), isIt))
            unused.push_back(parameter);
    }
    return std::ranges::all_of(unused, [&](const std::string& parameter) { return DeleteParameter(parameter); });
}

// It leaves its value to the texts that name it; a formula goes with its result.
bool ExpectedDocument::DeleteParameter(const std::string& name)
{
    Value value = state_.values[name];
    for (Item& item : value.items) // what a formula keeps goes with it, and leaves its value, too
        if (const Relation* owner = FindRelation(Split(item.name, "\\").first); owner && owner->kind == "Formula")
            item = {"", state_.values.at(item.name).number};
    // Kept by name and deleted after the loop, since DeleteRelation erases from the vector that
    // the loop walks.
    std::vector<std::string> formulas;
    for (Relation& relation : state_.relations) {
        if (relation.output == name && relation.kind == "Formula") formulas.push_back(relation.name);
        // When a is deleted, "a * 2" in Formula.1 becomes "DeletedInput_a * 2". Meant resolves
        // that to "Formula.1\DeletedInput_a", which gets the last value of a.
        const std::string copy = "DeletedInput_" + LastPart(name);
        const std::string text = Replace(
            relation.text, [&](const std::string& named) { return Meant(named, relation) == name ? copy : named; });
        if (text == relation.text) continue;
        relation.text = text;
        const bool isList = relation.kind == "Formula" && state_.values.at(relation.output).isList;
        if (isList) relation.followed.clear(); // the copy is an item of it
        // Fails when the relation already has a copy of that name, as after deleting two inputs
        // with the same last part.
        if (!state_.values.emplace(relation.name + "\\" + copy, value).second) return false;
    }
    // Not earlier, since the loop above looks up outputs, which may be this very parameter, and
    // Meant must still find it.
    state_.values.erase(name);
    // A list that loses items this way counts one edit, however many they were.
    for (auto& [list, each] : state_.values)
        each.edits += std::erase_if(each.items, [&](const Item& item) { return item.name == name; }) != 0;
    return std::ranges::all_of(formulas, [&](const std::string& formula) { return DeleteRelation(formula); });
}

bool ExpectedDocument::Add(const Relation& relation)
{
    if (!KnowsNames(relation)) return false;
    state_.relations.push_back(relation);
    const std::string activity = relation.name + "\\Activity";
    state_.values[activity].number = 1;
    // "Check.1\Result" begins with the name of the relation, so checks and constraints make their
    // own output. Formulas and laws need a parameter that exists.
    if (relation.output.starts_with(relation.name)) state_.values[relation.output] = {}; // until its first run
    if (relation.kind != "Rule" && !state_.values.contains(relation.output)) return false;
    return Activate(relation.name);
}

// A relation that would close a loop, or compute what another one computes already, isn't refused
// but stays inactive.
bool ExpectedDocument::Activate(const std::string& name)
{
    double& activity = state_.values[name + "\\Activity"].number;
    activity = 1;
    if (HasConflict()) activity = 0;
    return Follow();
}

bool ExpectedDocument::Modify(const std::string& name, const std::string& text)
{
    const auto relation = std::ranges::find(state_.relations, name, &Relation::name);
    if (relation == state_.relations.end() || DriverOf(name + "\\Activity")) return false;
    const auto [output, body] = relation->kind == "Law" ? Split(text, " = ") : std::pair(relation->output, text);
    if (output != relation->output || body == relation->text) return false;
    relation->text = body;
    // The record holds inputs and not the text, so a new text with the same inputs would never
    // run. The callers compute with the text of a law and have to run again, too.
    for (Relation& caller : state_.relations)
        if (&caller == &*relation || std::ranges::count(CalledBy(caller), &*relation)) caller.followed.clear();
    // Copies of deleted inputs go when the new text doesn't name them any more. The relation is
    // switched on even if it was off.
    return KnowsNames(*relation) && DeleteOwned(name + "\\Deleted", *relation) && Activate(name);
}

// What depends on what

const ExpectedDocument::Relation* ExpectedDocument::FindRelation(const std::string& name) const
{
    const auto found = std::ranges::find(state_.relations, name, &Relation::name);
    return found == state_.relations.end() ? nullptr : &*found;
}

// A relation that is off drives nothing, and one that merely appends to a list doesn't drive that
// list.
const ExpectedDocument::Relation* ExpectedDocument::DriverOf(const std::string& parameter) const
{
    for (const Relation& relation : state_.relations)
        if (IsOn(relation) && Outputs(relation).computed.contains(parameter)) return &relation;
    return nullptr;
}

bool ExpectedDocument::KnowsNames(const Relation& relation) const
{
    return std::ranges::all_of(NamesIn(relation.text), [&](const Name& name) {
        // A law that names its own output isn't accepted.
        if (relation.kind == "Law" && name.text == relation.output) return false;
        return FindRelation(name.text) || state_.values.contains(Meant(name.text, relation));
    });
}

std::vector<const ExpectedDocument::Relation*> ExpectedDocument::CalledBy(const Relation& relation) const
{
    std::vector<const Relation*> called;
    // The vector grows while it is walked: 0 stands for the relation itself, i for the law at i -
    // 1. Each is added once, so circles come to an end. When v1 and v2 call each other, v1 gets
    // {v2, v1}, by which Follow recognises the circle.
    for (std::size_t i = 0; i <= called.size(); ++i)
        for (const Name& name : NamesIn(i ? called[i - 1]->text : relation.text))
            if (const Relation* law = FindRelation(name.text); law && !std::ranges::count(called, law))
                called.push_back(law);
    return called;
}

// A parameter of the relation itself goes before one of the document. Without such a parameter the
// name stays as it stands.
std::string ExpectedDocument::Meant(const std::string& name, const Relation& relation) const
{
    const std::string own = relation.name + "\\" + name;
    return state_.values.contains(own) ? own : name;
}

// Goes by the text alone, so an assignment in a branch that isn't reached counts as well.
ExpectedDocument::Written ExpectedDocument::Outputs(const Relation& relation) const
{
    Written outputs;
    if (!relation.output.empty()) outputs.computed.insert(relation.output);
    for (const Name& name : NamesIn(relation.text)) {
        if (name.isAssigned) outputs.computed.insert(Meant(name.text, relation));
        if (name.isEmptied) outputs.emptied.insert(Meant(name.text, relation));
        if (name.isFilled) outputs.filled.insert(Meant(name.text, relation));
    }
    return outputs;
}

// Also true for a list that the text doesn't mention at all.
bool ExpectedDocument::OnlyFills(const Relation& relation, const std::string& list) const
{
    return std::ranges::all_of(NamesIn(relation.text),
                               [&](const Name& name) { return name.isFilled || Meant(name.text, relation) != list; });
}

// Tells how closely the other depends on the one, in this direction only. With "a = b + 1" in the
// one and "c = a * 2" in the other it is Number; if the one appends to a list and the other reads
// its size, it is List.
ExpectedDocument::Tie ExpectedDocument::TieBetween(const Relation& one, const Relation& other) const
{
    const Written outputs = Outputs(one);
    const auto isComputed = [&](const std::string& name) { return outputs.computed.contains(name); };
    Tie tie = Tie::None;
    const auto read = [&](const std::string& name) {
        const Value& value = state_.values.at(name);
        const bool isOwnList = &one == &other && outputs.filled.contains(name); // may hold what it computes
        // Whoever reads a list reads the parameters in it, so a computed one among the items ties
        // as closely as one named in the text.
        const bool holdsComputed = !isOwnList && std::ranges::any_of(value.items, isComputed, &Item::name);
        if ((isComputed(name) && (!value.isList || one.kind == "Formula")) || holdsComputed)
            tie = Tie::Number;
        else if (isComputed(name) || outputs.filled.contains(name))
            tie = std::max(tie, Tie::List);
    };
    for (const Name& name : NamesIn(other.text))
        if (!FindRelation(name.text) && !name.isAssigned && !OnlyFills(other, Meant(name.text, other)))
            read(Meant(name.text, other));
    // A law also runs by itself, with the present value of its variable.
    if (!other.variable.empty()) read(other.variable);
    const bool callsAfterwards = &one == &other && one.kind != "Formula"; // what it has set is what the law reads
    if (callsAfterwards) return tie;
    for (const Relation* law : CalledBy(other))
        for (const Name& name : NamesIn(law->text))
            if (!FindRelation(name.text) && name.text != law->variable) read(Meant(name.text, *law));
    return tie;
}

bool ExpectedDocument::Switches(const Relation& one, const Relation& other) const
{
    return Outputs(one).computed.contains(other.name + "\\Activity");
}

// The one that empties a list has to run before the other that fills it, or its RemoveAll would
// drop the new items. Two that both empty and fill the same list wait for each other, and Follow
// gives up.
bool ExpectedDocument::MakesRoom(const Relation& one, const Relation& other) const
{
    const std::set<std::string> emptied = Outputs(one).emptied, filled = Outputs(other).filled;
    return std::ranges::any_of(filled, [&](const std::string& list) { return emptied.contains(list); });
}

// A loop through nothing but lists is allowed: a rule may append to what it reads.
std::set<std::string> ExpectedDocument::Loops() const
{
    std::vector<const Relation*> on;
    for (const Relation& relation : state_.relations)
        if (IsOn(relation)) on.push_back(&relation);
    // The ties form a square: i / count is where a way begins, i % count where it ends. With three
    // relations, entry 5 leads from 1 to 2.
    const std::size_t count = on.size();
    std::vector<Tie> ties(count * count); // the closest one on any way from the one to the other
    for (std::size_t i = 0; i < ties.size(); ++i) ties[i] = TieBetween(*on[i / count], *on[i % count]);
    std::set<std::string> loops;
    for (const int round : {1, 2}) // the second finds ways that pass a relation twice
        for (std::size_t over = 0; over < count; ++over)
            for (std::size_t i = 0; i < ties.size(); ++i) {
                const Tie first = ties[i / count * count + over], second = ties[over * count + i % count];
                // The way over a third relation is as close as its closest part, so a single
                // Number in a circle of lists makes it a loop.
                if (first != Tie::None && second != Tie::None) ties[i] = std::max({ties[i], first, second});
                const bool isLoop = i / count == i % count && ties[i] == Tie::Number;
                if (isLoop && round == 2) loops.insert(on[i / count]->name);
            }
    return loops;
}

// Two relations that are on must not compute the same parameter. Filling the same list is no
// conflict here.
bool ExpectedDocument::HasConflict() const
{
    std::set<std::string> computed;
    for (const Relation& relation : state_.relations)
        if (IsOn(relation))
            for (const std::string& output : Outputs(relation).computed)
                if (!computed.insert(output).second) return true;
    return !Loops().empty();
}

// Computing

// Each relation runs once if what it reads has changed, after all that feed or switch it.
bool ExpectedDocument::Follow()
{
    // Such a law, calling itself directly or through others, would be evaluated without end.
    const auto callsItself = [&](const Relation& law) { return std::ranges::count(CalledBy(law), &law) != 0; };
    if (std::ranges::any_of(state_.relations, callsItself)) return false;
    std::set<std::string> lengthened;
    // These pointers stay valid, because Run changes values but neither adds nor removes
    // relations.
    std::vector<Relation*> left;
    for (Relation& relation : state_.relations) left.push_back(&relation);
    // One that is off may still be switched on by another that has yet to run, so those that
    // depend on it have to wait.
    const auto mayComeOn = [&](const Relation* relation) {
        return std::ranges::any_of(left,
                                   [&](const Relation* other) { return IsOn(*other) && Switches(*other, *relation); });
    };
    // The relation waits for the other if it reads what that writes, fills what that empties, or
    // is switched by it. Being switched doesn't count when the other also reads from the relation,
    // as both would wait for ever.
    const auto isBehind = [&](const Relation* relation, const Relation* other) {
        return TieBetween(*other, *relation) != Tie::None || MakesRoom(*other, *relation) ||
               (Switches(*other, *relation) && TieBetween(*relation, *other) == Tie::None);
    };
    const auto isFirst = [&](const Relation* relation) {
        return std::ranges::none_of(left, [&](const Relation* other) {
            return other != relation && (IsOn(*other) || mayComeOn(other)) && isBehind(relation, other);
        });
    };
    // Those that are off don't count when they would lead back to what switches them.
    const auto isFirstOfThoseOn = [&](const Relation* relation) {
        return std::ranges::none_of(left, [&](const Relation* other) {
            return other != relation && IsOn(*other) && isBehind(relation, other);
        });
    };
    while (!left.empty()) {
        // If several could be next, the earliest in the document goes first.
        auto next = std::ranges::find_if(left, isFirst);
        if (next == left.end()) next = std::ranges::find_if(left, isFirstOfThoseOn);
        // What is left waits in a circle, so no order can be foretold.
        if (next == left.end()) return false;
        Relation& relation = **next;
        left.erase(next);
        if (!IsOn(relation)) {
            // Without a record it is due as soon as it comes on again.
            relation.followed.clear();
        } else if (IsDue(relation)) {
            if (!Run(relation)) return false;
            // Recorded after the run, so that what the relation itself has written doesn't make it
            // due again.
            relation.followed = InputsOf(relation);
            const Written outputs = Outputs(relation);
            for (const std::string& list : outputs.filled)
                if (!outputs.emptied.contains(list) && !lengthened.insert(list).second)
                    return false; // whose items come first?
        }
    }
    // The runs may have changed activities and items, so conflicts are looked for once more. A
    // relation that is due again shows that one pass wasn't enough.
    return !HasConflict() &&
           std::ranges::none_of(state_.relations, [&](const Relation& relation) { return IsDue(relation); });
}

bool ExpectedDocument::MayTryAgain() const
{
    return std::ranges::any_of(state_.relations, [&](const Relation& relation) {
        if (!IsOn(relation) || Outputs(relation).emptied.empty()) return false;
        // The trial runs on a copy and leaves this document alone. If a statement of a rule that
        // empties a list fails there, Change doesn't foretell an update.
        ExpectedDocument other = *this;
        Text text(other, relation);
        text.Statements();
        return text.HasAnyFailed();
    });
}

bool ExpectedDocument::IsDue(const Relation& relation) const
{
    // InputsOf gives at least one entry, so a relation that is on and has no record is due. One
    // that is off is due as long as it still has a record.
    return relation.followed != (IsOn(relation) ? InputsOf(relation) : std::vector<Followed>());
}

// False for a law that fails, and a rule that fills what is computed: designers may expect different things.
bool ExpectedDocument::Run(const Relation& relation)
{
    Text text(*this, relation);
    if (relation.kind == "Rule") {
        text.Statements();
        // The relation given may belong to another document, as in Faults, so the one to mark is
        // found by its name.
        for (Relation& each : state_.relations)
            if (each.name == relation.name) each.hasFailed = text.HasAnyFailed();
        const std::set<std::string> filled = Outputs(relation).filled;
        return std::ranges::none_of(filled, [&](const std::string& list) { return DriverOf(list); });
    }
    // A law that runs here takes its variable from the parameter of that name, as no argument is
    // given.
    const std::string former = Shown(relation.output);
    Value& output = state_.values[relation.output];
    if (output.isList)
        output.items = text.List();
    else
        output.number = text.Number();
    // Has to come before the next step, which makes the result of a failed check unset instead of
    // false.
    if (relation.output.ends_with("\\Result")) output.number = output.number == 1; // an unset one isn't true
    if (text.HasFailed()) {
        output.number = unset;
        output.items.clear();
    }
    // A result that looks the same isn't counted, so relations that follow a list aren't set off
    // by it.
    output.settings += Shown(relation.output) != former;
    return !text.HasFailed() || relation.kind != "Law";
}

// All that it reads, itself and by the laws that it calls. A list that was filled anew has changed, also when it holds
// the same again.
std::vector<ExpectedDocument::Followed> ExpectedDocument::InputsOf(const Relation& relation) const
{
    // Tells a relation that reads nothing from one that has no record.
    std::vector<Followed> followed{{"", "on"}};
    const auto read = [&](const Relation& reader) {
        for (const Name& name : NamesIn(reader.text)) {
            // In a law that is called the variable stands for the argument, so its parameter isn't
            // an input. In a law that runs by itself it is one.
            const bool isVariable = &reader != &relation && name.text == reader.variable;
            if (name.isAssigned || isVariable || FindRelation(name.text)) continue;
            const std::string meant = Meant(name.text, reader);
            const Value& value = state_.values.at(meant);
            const bool onlyFills = value.isList && OnlyFills(reader, meant);
            std::string& shown = followed.emplace_back(meant).value;
            if (value.isList) shown += " set " + std::to_string(value.settings);
            // A relation that merely appends follows only the setting of the list as a whole. One
            // that empties it first follows single edits, too, and then fills it anew.
            if (onlyFills && !Outputs(reader).emptied.contains(meant)) continue;
            shown += " edited " + std::to_string(value.edits);
            if (onlyFills) continue;
            // For "a1 + 1" with a1 = 2 and no edits, the entry of a1 is " edited 0 2". With a1 = 3
            // it differs, and the formula is due.
            shown += " " + ::Shown(value.number);
            for (const Item& item : value.items)
                shown +=
                    "," + item.name + ::Shown(item.name.empty() ? item.number : state_.values.at(item.name).number);
        }
    };
    read(relation);
    for (const Relation* law : CalledBy(relation)) read(*law);
    return followed;
}

bool ExpectedDocument::LeavesAlone(const Relation& relation, const std::string& list) const
{
    // Say a rule empties and fills l1 and l2, and the user edits l1. Then only l1 has changed, so
    // the statements for l1 take effect and those for l2 don't. A change in anything that the rule
    // really reads makes all of them count.
    if (relation.followed.empty() || relation.hasFailed) return false; // it may owe them something
    const auto isObject = [&](const Name& name) { return FindRelation(name.text) != nullptr; };
    if (std::ranges::any_of(NamesIn(relation.text), isObject)) return false; // which may have changed, too
    const std::set<std::string> filled = Outputs(relation).filled;
    const auto isFilled = [&](const std::string& name) { return filled.contains(name) && OnlyFills(relation, name); };
    std::set<std::string> changed;
    const std::vector<Followed> inputs = InputsOf(relation);
    // Inputs are compared place by place, in the order in which the texts name them. Those beyond
    // the end of the old record count as changed.
    for (std::size_t i = 0; i < inputs.size(); ++i)
        if (i >= relation.followed.size() || relation.followed[i] != inputs[i]) changed.insert(inputs[i].name);
    return !changed.empty() && !changed.contains(list) && isFilled(list) && std::ranges::all_of(changed, isFilled);
}

// What the user sees

std::string ExpectedDocument::Shown(const std::string& name) const
{
    const Value& value = state_.values.at(name);
    // Names with a backslash belong to relations and show a truth value. NaN has to be ruled out
    // first, since as a condition it counts as true.
    if (name.find('\\') != name.npos) return std::isnan(value.number) ? "<unset>" : value.number ? "true" : "false";
    if (!value.isList) return ::Shown(value.number);
    std::string items;
    // An item that refers to a parameter shows its name and not its value, and without the
    // relation that owns it.
    for (const Item& item : value.items)
        items += (items.empty() ? "" : ", ") + (item.name.empty() ? ::Shown(item.number) : LastPart(item.name));
    return "List(" + items + ")";
}

std::set<std::string> ExpectedDocument::Lines() const
{
    std::set<std::string> lines;
    for (const auto& [name, value] : state_.values)
        if (!name.ends_with("\\Result") && name.find("\\Deleted") == name.npos)
            lines.insert(name + " = " + Shown(name));
    for (const auto& [action, text] : state_.actions) lines.insert(action + ": " + text);
    for (const Relation& relation : state_.relations) {
        // This includes constraints, whose output has the same form. The result appears under the
        // name of the relation, as in "Check.1 = true".
        const bool isOn = IsOn(relation), isCheck = relation.output == relation.name + "\\Result";
        if (isCheck) lines.insert(relation.name + " = " + (isOn ? Shown(relation.output) : "inactive"));
        const bool showsOutput = relation.kind == "Formula" || relation.kind == "Law";
        lines.insert(relation.name + (isOn ? ": " : " (inactive): ") + (showsOutput ? relation.output + " = " : "") +
                     relation.text);
    }
    return lines;
}

std::vector<std::string> ExpectedDocument::Parameters(char firstLetter) const
{
    std::vector<std::string> names;
    // Parameters that belong to relations, such as "f1\Activity", are left out.
    for (const auto& [name, value] : state_.values)
        if (name[0] == firstLetter && name.find('\\') == name.npos) names.push_back(name);
    return names;
}
