/*
 * Random commands build and change a document of parameters, formulas, rules and checks, and its
 * shown values are compared with values worked out separately. RandomSearches picks a command,
 * runs it through a DirectSession and notes it in steps_. Once nothing is out of date, the
 * document's lines go to FewestFailures, which reads the relations back from their texts,
 * recomputes them until they settle and reports each result that differs. The generator writes
 * just the forms that the patterns and the sum reader there understand, so a new form of text
 * needs changes on both sides.
 */
#include "DirectSession.h"
#include "DocumentLines.h"
#include "QarDocument.h"
#include "QarZebOutOfDate.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <regex>

// Sessions whose texts count the checks that fail, while checks read these numbers. Whatever was typed, undone or
// reopened, an updated document shows what follows from its texts alone.

namespace
{
// The generator writes these strings and Number recognises them by comparing a whole term. None of
// them may hold " + " or " = ", where sums and relations are split; the " == " inside doesn't
// match either.
constexpr const char *failedChecks = R"(Relations.Query("OrvelCheck", "x.Result == false").Size())",
                     *allChecks = R"(Relations.Query("OrvelCheck", "").Size())",
                     *idleFormulas = R"(Relations.Query("OrvelFormula", "x.Activity == false").Size())";

// What a document should show. A check may depend on its own count, so that its failure would explain itself. Only
// those fail that have another reason: begin with none, and go on until nothing changes. As more failures only raise
// the numbers, and checks only limit them, that has one end.
class FewestFailures
{
  public:
    FewestFailures(const Lines& values, const Lines& relations)
    {
        // The colon must follow the number at once, so a line with "(inactive)" in between fits
        // neither of the first two patterns and isn't recomputed. From "Rule.1: if n1 + a1 > 2 {
        // n3 = a2 + 1 } else { n3 = 0 }" the second takes "n1 + a1", "2", "n3" and "a2 + 1".
        static const std::regex check(R"((Check\.\d+): (.*) < (.*))"),
            program(R"(\w+\.\d+: (?:if ([^{]*) > ([^{]*) \{ )?(n\d) = (.*?)(?: \} else .*)?)"),
            idle(R"(Formula.* \(inactive\).*)");
        for (const std::string& line : values) {
            const std::size_t end = line.find(" = ");
            values_[line.substr(0, end)] = NumberOf(line.substr(end + 3));
        }
        for (const std::string& line : relations) {
            std::smatch part;
            if (std::regex_match(line, part, check))
                relations_.push_back({part[1].str() + "\\Result", part[2], part[3], ""});
            else if (std::regex_match(line, part, program))
                relations_.push_back({part[3], part[1], part[2], part[4]});
            // Inactive checks count here too, while only formulas, not rules, can count as idle.
            checks_ += line.starts_with("Check");
            idleFormulas_ += std::regex_match(line, idle);
        }
        // Other values stay as the document shows them, among them the inputs and the outputs that
        // nothing computes.
        for (const Relation& relation : relations_)
            if (relation.IsCheck()) values_[relation.result] = 1;
        // Programs settle before checks are judged, since || skips the second call while the first
        // still changes something. A check judged on a half-computed sum could fail for a reason
        // that later vanishes, and then keep itself failing through an output that counts
        // failures.
        while (Compute(false) || Compute(true)) {
        }
    }

    // A line for each result that isn't as expected.
    std::string Faults(const Lines& shown) const
    {
        std::string faults;
        for (const Relation& relation : relations_) {
            const std::string value = ValueIn(shown, relation.result);
            const double expected = values_.at(relation.result);
            // Exact comparison will do, as the results are sums of small whole numbers and counts.
            if (NumberOf(value) != expected)
                faults += relation.result + " is " + value + " instead of " + std::to_string(expected) + "\n";
        }
        return faults;
    }

  private:
    // One that is on: a check that the left sum is below the right one, or what computes a sum, perhaps only if the
    // left one is above the right one.
    struct Relation {
        std::string result, left, right, sum;

        bool IsCheck() const { return sum.empty(); }
    };

    // Differs from both 0 and 1, so a check that ends in an error is neither fulfilled nor counted
    // as failed.
    static constexpr double unset = -1;
    static double NumberOf(const std::string& value)
    {
        return value == "true" ? 1 : value == "<unset>" ? unset : std::atof(value.c_str());
    }
    // Whether any result changes.
    bool Compute(bool ofChecks)
    {
        std::map<std::string, double> next = values_;
        for (const Relation& relation : relations_)
            if (relation.IsCheck() == ofChecks) next[relation.result] = Value(relation);
        // Each result was computed from the former values, so the order of the relations doesn't
        // matter. The exchange hands those back, and a difference asks for another round.
        return std::exchange(values_, next) != next;
    }
    double Value(const Relation& relation) const
    {
        const auto sum = [&](const std::string& text) { return Sum(text, relation.result); };
        // Only a division by zero makes the left side infinite. With a2 = 0, "1/a2 < 1" is unset;
        // with a2 = 1 it compares 1 < 1 and fails.
        if (relation.IsCheck())
            return std::isinf(sum(relation.left)) ? unset : sum(relation.left) < sum(relation.right);
        // The else branch isn't read but taken as 0, which is what Program writes. Equal isn't
        // above: "if n1 + a1 > 2" with a sum of 2 gives 0.
        if (!relation.left.empty() && sum(relation.left) <= sum(relation.right)) return 0;
        return sum(relation.sum);
    }
    double Sum(const std::string& text, const std::string& result) const
    {
        const std::size_t end = text.find(" + ");
        const double first = Number(text.substr(0, end), result);
        return end == text.npos ? first : first + Sum(text.substr(end + 3), result);
    }
    double Number(const std::string& term, const std::string& result) const
    {
        if (term == failedChecks) return FailuresBeside(result);
        if (term == allChecks) return checks_;
        if (term == idleFormulas) return idleFormulas_;
        // Comes before the test for a digit, as "1/a2" starts with one too and would be read as 1.
        if (term.starts_with("1/")) return 1 / values_.at(term.substr(2));
        return std::isdigit(term[0]) ? std::atof(term.c_str()) : values_.at(term);
    }
    // A check counts itself as fulfilled.
    double FailuresBeside(const std::string& result) const
    {
        // For a formula or rule, the result is the name of an output, so no check is left out of
        // the count.
        return static_cast<double>(std::ranges::count_if(values_, [&](const auto& value) {
            return value.first.ends_with("\\Result") && value.second == 0 && value.first != result;
        }));
    }

    std::map<std::string, double> values_;
    std::vector<Relation> relations_;
    int checks_ = 0, idleFormulas_ = 0;
};

class RandomSearches : RandomChoices
{
  public:
    explicit RandomSearches(unsigned seed) : RandomChoices(seed)
    {
        for (int i = 1; i <= 3; ++i) Do("parameter a" + std::to_string(i) + ": Real = " + Constant());
        for (int i = 1; i <= outputs; ++i) Do("parameter n" + std::to_string(i) + ": Real = 0");
        Do("check a1 < 2");
        // Both outputs count failures, and the check below limits n1, so from the start there is a
        // check whose own failure would raise its left side.
        for (const char* count : {"n1", "n2"}) Do(std::string("formula ") + count + " = " + failedChecks);
        Do("check n1 + " + Term(3) + " < 2");
    }

    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    // Empty when the document shows what it should.
    std::string Step()
    {
        static const struct {
            int weight;
            std::string (RandomSearches::*command)();
        } kinds[] = {
            {20, &RandomSearches::Set},   {9, &RandomSearches::Formula}, {4, &RandomSearches::Rule},
            {9, &RandomSearches::Check},  {5, &RandomSearches::Modify},  {5, &RandomSearches::Switch},
            {3, &RandomSearches::Delete}, {5, &RandomSearches::Undo},    {3, &RandomSearches::Redo},
            {3, &RandomSearches::Reopen}, {3, &RandomSearches::Update},
        };
        const std::string command = (this->*ChooseByWeight(kinds, random_).command)();
        if (command.empty()) return {};
        Do(command);
        // An outdated document is updated at once in three of four cases; otherwise it stays so
        // for the commands to come. Being out of date is a fault only right after an update, and
        // without one the step gives no verdict.
        if (IsOutOfDate() && Below(4)) Do("update");
        if (IsOutOfDate()) return steps_.ends_with("update\n") ? "still out of date\n" + session_.Complaints() : "";
        const Lines values = ValuesOf(CurrentDocument());
        return FewestFailures(values, RelationsOf(CurrentDocument())).Faults(values);
    }
    const std::string& Steps() const { return steps_; }

  private:
    // Must stay below 10, as the pattern for programs and OutputOf read a single digit.
    static constexpr int outputs = 5;

    static bool IsOutOfDate() { return QarZebFindOutOfDate(CurrentDocument()).Size(); }
    void Do(const std::string& command)
    {
        steps_ += command + "\n";
        session_.Run(command);
    }

    // Texts

    std::string Constant() { return std::to_string(Below(4)); }
    // Of the inputs, and of the outputs before that one.
    std::string Term(int output)
    {
        // An output draws only on outputs with lower numbers, so sums can't form a loop except
        // through the counts. For n1 there is none lower, and the smaller draw leaves out the
        // default case. Limits pass 6, which allows n1 to n5.
        switch (Below(output > 1 ? 10 : 6)) {
        case 0:
        case 1:
            return "a" + std::to_string(1 + Below(3));
        case 2:
        case 3:
            return failedChecks;
        case 4:
            return Any(std::vector{allChecks, idleFormulas});
        case 5:
            return Constant();
        default:
            return "n" + std::to_string(1 + Below(output - 1));
        }
    }
    std::string Sum(int output) { return Below(2) ? Term(output) : Term(output) + " + " + Term(output); }
    // Some fail by an error.
    std::string Limit()
    {
        if (!Below(9)) return "1/a" + std::to_string(1 + Below(3)) + " < 1";
        const std::string sum =
            Below(3) ? "n" + std::to_string(1 + Below(outputs)) + " + " + Term(outputs + 1) : Sum(outputs + 1);
        return sum + " < " + std::to_string(1 + Below(5));
    }
    std::string Program(int output)
    {
        const std::string start = "n" + std::to_string(output) + " = ";
        if (Below(2)) return start + Sum(output);
        return "if " + Sum(output) + " > " + Constant() + " { " + start + Sum(output) + " } else { " + start + "0 }";
    }

    // Commands; an empty one is none

    std::vector<std::string> Relations(const std::string& kind = "")
    {
        std::vector<std::string> found;
        for (const std::string& line : RelationsOf(CurrentDocument()))
            if (line.starts_with(kind)) found.push_back(line);
        return found;
    }
    static std::string NameOf(const std::string& relation)
    {
        // Both "Check.1: a1 < 2" and "Check.1 (inactive): a1 < 2" give "Check.1". A mark that
        // isn't found is npos, the largest value, so the other one wins.
        return relation.substr(0, std::min(relation.find(':'), relation.find(" (")));
    }
    static int OutputOf(const std::string& relation) { return relation[relation.find(" = ") - 1] - '0'; }
    // One that nothing computes, or 0.
    int FreeOutput()
    {
        // There is one try, so the more outputs are taken, the more often a step does nothing.
        // Inactive relations keep their output taken, or switching one on could give it two
        // sources.
        const int output = 1 + Below(outputs);
        const auto computesIt = [&](const std::string& relation) {
            return !relation.starts_with("Check") && OutputOf(relation) == output;
        };
        return std::ranges::any_of(Relations(), computesIt) ? 0 : output;
    }
    std::string Set() { return "set a" + std::to_string(1 + Below(3)) + " = " + Constant(); }
    std::string Formula()
    {
        const int output = FreeOutput();
        return output ? "formula n" + std::to_string(output) + " = " + Sum(output) : "";
    }
    std::string Rule()
    {
        const int output = FreeOutput();
        return output ? "rule " + Program(output) : "";
    }
    std::string Check() { return Relations("Check").size() < 6 ? "check " + Limit() : ""; }
    std::string Modify()
    {
        if (Relations().empty()) return {};
        const std::string relation = Any(Relations()), start = "modify " + NameOf(relation) + " = ";
        if (relation.starts_with("Check")) return start + Limit();
        const int output = OutputOf(relation);
        // A rule's text names its output, while a formula's new text is just the right side.
        // Either way the output stays the same, so FreeOutput's rule holds.
        return start + (relation.starts_with("Rule") ? Program(output) : Sum(output));
    }
    std::string Switch()
    {
        if (Relations().empty()) return {};
        return "set " + NameOf(Any(Relations())) + "\\Activity = " + Any(std::vector{"true", "false"});
    }
    // The last relation is never deleted.
    std::string Delete() { return Relations().size() < 2 ? "" : "delete " + NameOf(Any(Relations())); }
    std::string Undo() { return "undo"; }
    std::string Redo() { return "redo"; }
    std::string Reopen() { return "reopen"; }
    std::string Update() { return "update"; }

    // Declared before the session, so the folder exists when the session gets its path and goes
    // only after the session has ended.
    const TestFolder folder_;
    std::string steps_;
    DirectSession session_{folder_.Path("box.qar")};
};
} // namespace

TEST(RandomSearches, ShowWhatTheirTextsSay)
{
    const Engine engine;
    RunRandomSeries<RandomSearches>({6, 30}, {300, 100});
}
