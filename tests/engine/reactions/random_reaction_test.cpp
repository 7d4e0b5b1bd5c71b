/*
 * Lets a set of reactions loose on numbers that are tied together by formulas, with choices drawn
 * from a seeded generator so that a series can be repeated. Each Step carries out one change from
 * outside; the reactions it starts call Run, which picks further changes and so may start others
 * before it returns. Run and Undo note a breach in fault_, and Step hands it on.
 */
#include "KnownReaction.h"
#include "QarIInstance.h"
#include "QarIJuxActivable.h"
#include "QarIParmRestore.h"
#include "QarIValue.h"
#include "RandomSeries.h"

#include <gtest/gtest.h>

#include <set>
#include <sstream>

// Hundreds of reactions that write, switch, restore and delete each other at random. Whatever they do, it comes to an
// end, and none runs that is off, gone or running already.
namespace
{
class RandomReactions
{
  public:
    explicit RandomReactions(int seed) : random_(seed)
    {
        for (int i = 0; i < 60; ++i) parameters_.push_back(document_.AddReal(("p" + std::to_string(i)).c_str(), 0));
        // p0 to p5 follow p10 to p15: writing 4 to p10 makes p0 5.
        for (int i = 0; i < 6; ++i)
            document_.AddFormula(parameters_[i], ("p" + std::to_string(i + 10) + " + 1").c_str());
        // Starts reactions in the midst of the relations.
        named_ = document_.AddFormula(parameters_[6], "p1 + p16");
        // With p11 = 4, p16 = 3 and p17 = 2, p1 becomes 5, p6 becomes 8 and the formula is renamed
        // to F10.
        document_.AddRule("Formula.7.Name = \"F\" + ToString(p6 + p17)", {named_});
        while (reactions_.size() < 200) Add();
        document_.Get().EnableUndo(0); // forgets how they were made
        document_.Get().EnableUndo(1);
    }

    // Gives an empty text if all went well. fault_ is never cleared, so a fault shows in later
    // steps too.
    std::string Step()
    {
        static const struct {
            int weight;
            const char* name;
            void (RandomReactions::*run)();
        } steps[] = {
            {10, "write", &RandomReactions::Write},       {5, "change attribute", &RandomReactions::ChangeAttribute},
            {2, "switch on", &RandomReactions::SwitchOn}, {2, "delete", &RandomReactions::Delete},
            {2, "undo", &RandomReactions::Undo},
        };
        const auto& step = ChooseByWeight(steps, random_);
        steps_ << step.name << "\n";
        (this->*step.run)();
        document_.Get().CloseUndoStep();
        if (!running_.empty()) return "still running";
        return fault_;
    }
    std::string Steps() const { return steps_.str(); }

  private:
    // Gives 0 to count - 1; count must not be 0.
    int Choose(std::size_t count) { return std::uniform_int_distribution(0, static_cast<int>(count) - 1)(random_); }
    const QarIZebParm_var& AnyParameter() { return parameters_[Choose(parameters_.size())]; }
    const QarISpecObject_var& AnyReaction() { return reactions_[Choose(reactions_.size())]; }

    void Add()
    {
        // The action keeps the index and not a reference, since the vector moves its elements as
        // it grows.
        const std::size_t number = reactions_.size();
        const char* const events[] = {"ValueChange", "ValueChange", "AttributeModification:Width",
                                      "AttributeModification:Name"};
        reactions_.emplace_back();
        reactions_[number] =
            AddReaction(document_, events[Choose(std::size(events))], {AnyParameter(), AnyParameter(), named_},
                        [this, number](const auto&) { Run(number); });
    }

    void Run(std::size_t number)
    {
        const QarISpecObject_var reaction = reactions_[number];
        // Stays 0 if the reaction no longer offers the interface, so a deleted one is caught as
        // well as one that is off.
        int isActive = 0;
        if (const QarIJuxActivable_var activity = reaction) activity->IsActivated(isActive);
        if (!isActive) fault_ = "one ran that is off or gone\n";
        if (!running_.insert(number).second) fault_ = "one ran inside itself\n";
        static const struct {
            int weight;
            void (RandomReactions::*run)();
        } actions[] = {
            {30, &RandomReactions::Write},   {6, &RandomReactions::ChangeAttribute}, {2, &RandomReactions::SwitchOff},
            {2, &RandomReactions::SwitchOn}, {3, &RandomReactions::Restore},         {1, &RandomReactions::Delete},
        };
        // None to three actions. Each may start other reactions, which then run inside this one.
        for (int i = Choose(4); i > 0; --i) (this->*ChooseByWeight(actions, random_).run)();
        running_.erase(number);
        ++runs_;
    }

    void Write() { AnyParameter()->Valuate(double(Choose(1000))); }
    void ChangeAttribute() { QarIInstance_var(AnyParameter())->AdviseAttributeChanged("Width", NULL_var); }
    void SwitchOff() { Switch(0); }
    void SwitchOn() { Switch(1); }
    void Switch(int on)
    {
        if (const QarIJuxActivable_var reaction = AnyReaction()) reaction->SetActivationStatus(on);
    }
    void Restore()
    {
        if (const QarIParmRestore_var reaction = AnyReaction()) reaction->Restore();
    }
    void Delete()
    {
        // The copy of the handle keeps the object while it is removed. A reaction deleted before
        // stays in its slot and is told by IsNull.
        const QarISpecObject_var reaction = AnyReaction();
        if (reaction && !reaction->IsNull()) reaction->Remove(reaction);
    }
    void Undo()
    {
        // runs_ only grows, when a Run ends, so a difference comes from the undo.
        const int former = runs_;
        document_.Get().Undo();
        if (runs_ != former) fault_ = "an undo started a reaction\n";
    }

    std::mt19937 random_;
    // Declared before the handles below, so it is destroyed after them.
    KnownDocument document_;
    std::vector<QarIZebParm_var> parameters_;
    QarISpecObject_var named_;
    std::vector<QarISpecObject_var> reactions_;
    std::set<std::size_t> running_;
    std::string fault_;
    std::ostringstream steps_;
    int runs_ = 0;
};
} // namespace

TEST(RandomReactions, ComeToAnEnd) { RunRandomSeries<RandomReactions>({2, 15}, {50, 200}); }
