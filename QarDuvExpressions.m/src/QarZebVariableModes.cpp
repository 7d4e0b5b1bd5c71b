#include "QarZebVariableModes.h"

#include "QarZebContext.h"
#include "QarZebFillsList.h"
#include "QarZebSignature.h"

#include <algorithm>
#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

// Goes without recursion, since a long sum is as deep as it has terms.
class QarZebVariableModes::Walk
{
  public:
    explicit Walk(QarZebVariableModes& modes) : modes_(modes)
    {
        path_.reserve(8);
        modes_.uses_.reserve(8);
        values_.reserve(8);
    }
    // Also finds out what is computed from some variables, which are followed: so many at a time.
    static constexpr std::size_t mostFollowed = 64;
    Walk(QarZebVariableModes& modes, std::span<const Followed> followed) : Walk(modes)
    {
        for (const auto& [variable, readers] : followed) {
            const int place = PlaceOf(*variable), number = static_cast<int>(followed_.size());
            followed_.push_back(place);
            readFrom_.emplace(place, number);
            for (const QarBaseUnknown* reader : readers) readFrom_.emplace(PlaceOf(*reader), number);
        }
    }

    void Through(const QarZebFctExpr& root)
    {
        Enter(root, root.Type()->IsaKindOf(QarZebContext::ClauseType));
        while (!path_.empty()) {
            Place& place = path_.back();
            if (place.passed < place.node->SubExpressions()->Size())
                Pass(place);
            else
                Leave();
        }
        EndStatement();
    }
    bool HasGoneOn(std::size_t number) const { return values_[followed_[number]].from & Only(number); }
    bool HasWritten(const QarBaseUnknown& variable) { return values_[PlaceOf(variable)].written == Surely; }

  private:
    // A set of followed variables, with a bit for each.
    using Set = std::uint64_t;
    static Set Only(std::size_t number) { return Set(1) << number; }

    // On which of the ways that lead to where the walk is the tree writes a variable: on none, on some, on all.
    enum Written : char { Never, Perhaps, Surely };
    struct Value {
        Written written = Never;
        Set from = 0; // computed from what these had before the tree ran
        bool operator==(const Value&) const = default;
    };
    struct Change {
        int variable;
        Value value;
    };

    // A node whose operands are being passed.
    struct Place {
        const QarZebFctExpr* node;
        bool isBlock;
        bool hasBranches = false;
        int branchStart = -1; // number of changes before the node, if it is a branch; else -1
        int passed = 0;
    };
    // What the branches of a node have written so far. Those of a condition are its blocks and what follows "else",
    // that of a loop is its block.
    struct Branches {
        int count = 0;
        std::vector<Change> written{};
    };

    void Pass(Place& place)
    {
        const QarZebFctExpr& node = *place.node;
        const int i = place.passed++;
        if (place.isBlock) EndStatement();
        const QarIZebTerm_var operand = (*node.SubExpressions())[i + 1];
        if (!followed_.empty() && i == 0 && node.Prototype()->Has(QarZebTrait::ChangesObject) &&
            !operand->SubExpressions())
            return changedByStatement_.push_back(PlaceOf(*operand->Identity()));
        if (!followed_.empty() && i == 2 && QarZebFillsListBySize(node)) return;
        if (!operand->SubExpressions()) return Join(*operand->Identity(), node.OperandMode(i));
        const QarZebFctExpr* call = operand->Node().AsCall();
        if (!call) return;
        const bool isBlock = call->Type()->IsaKindOf(QarZebContext::ClauseType);
        const bool isBranch = !place.isBlock && (isBlock || place.hasBranches);
        if (isBranch && !std::exchange(place.hasBranches, true)) branches_.emplace_back();
        Enter(*call, isBlock);
        if (isBranch) StartBranch();
    }

    void Enter(const QarZebFctExpr& node, bool isBlock)
    {
        path_.push_back({&node, isBlock});
        blocks_ += isBlock;
    }

    void Leave()
    {
        const Place place = path_.back();
        path_.pop_back();
        blocks_ -= place.isBlock;
        if (place.hasBranches) JoinBranches(place.node->SubExpressions()->Size());
        if (place.branchStart >= 0) EndBranch(place.branchStart);
    }

    // Variables

    int PlaceOf(const QarBaseUnknown& variable)
    {
        int place = modes_.variables_.Find(&variable);
        if (place < 0) {
            place = modes_.variables_.Size();
            modes_.variables_.Add(&variable);
            modes_.uses_.push_back({&variable, modes_.start_});
            values_.push_back({modes_.start_ == QarIZebArg::Out ? Surely : Never});
        }
        return place;
    }

    void Join(const QarBaseUnknown& variable, QarIZebArg::Mode mode)
    {
        const int place = PlaceOf(variable);
        Use& use = modes_.uses_[place];
        const Written written = blocks_ ? values_[place].written : Never;
        if (mode & QarIZebArg::In && written == Perhaps) use.mayKeepItsValue = true;
        if (written == Never) use.mode = static_cast<QarIZebArg::Mode>(use.mode | mode);
        if (mode & QarIZebArg::In && !followed_.empty()) readByStatement_ |= WhatIsIn(place);
        if (mode & QarIZebArg::Out) ofStatement_.push_back(place);
    }

    Set WhatIsIn(int place) const
    {
        const auto [written, from] = values_[place];
        Set all = from;
        if (written == Surely) return all;
        for (auto [next, end] = readFrom_.equal_range(place); next != end; ++next) {
            const int number = next->second;
            const Value& followed = values_[followed_[number]];
            if (followed.written != Surely || followed.from & Only(number)) all |= Only(number);
        }
        return all;
    }

    void Write(int variable, Value value)
    {
        if (values_[variable] == value) return;
        changes_.push_back({variable, std::exchange(values_[variable], value)});
    }

    // What a statement writes is only written for what comes after it.
    void EndStatement()
    {
        for (const int variable : ofStatement_) Write(variable, {Surely, readByStatement_});
        for (const int list : changedByStatement_)
            Write(list, {values_[list].written, values_[list].from | readByStatement_});
        ofStatement_.clear();
        changedByStatement_.clear();
        readByStatement_ = 0;
    }

    // Branches

    void StartBranch()
    {
        EndStatement(); // the condition, or the variable of the loop
        path_.back().branchStart = static_cast<int>(changes_.size());
    }

    void EndBranch(int start)
    {
        EndStatement();
        Branches& branches = branches_.back();
        ++branches.count;
        ++ended_;
        lastEnded_.resize(values_.size());
        for (; static_cast<int>(changes_.size()) > start; changes_.pop_back()) {
            const auto [variable, before] = changes_.back();
            const Value value = std::exchange(values_[variable], before);
            const bool isFinal = std::exchange(lastEnded_[variable], ended_) != ended_;
            if (isFinal) branches.written.push_back({variable, value});
        }
    }

    // One of the branches runs for sure if there are two, or if the node has no other operand.
    void JoinBranches(int operands)
    {
        const Branches branches = std::move(branches_.back());
        branches_.pop_back();
        const bool runsOne = branches.count == 2 || operands == 1;
        writers_.resize(values_.size());
        for (const auto& [variable, value] : branches.written) {
            const bool byAll = runsOne && value.written == Surely && ++writers_[variable] == branches.count;
            const auto [written, from] = values_[variable];
            Write(variable, {byAll ? Surely : std::max(written, Perhaps), from | value.from});
        }
        for (const Change& change : branches.written) writers_[change.variable] = 0;
    }

    QarZebVariableModes& modes_;
    std::vector<Place> path_;
    int blocks_ = 0; // around the walk; outside, the order doesn't matter
    std::vector<Branches> branches_;
    std::vector<Value> values_;   // by place of the variable
    std::vector<Change> changes_; // the value before, for each change on the way
    std::vector<int> ofStatement_;
    std::vector<int> writers_;   // among the branches that are being joined
    int ended_ = 0;              // branches
    std::vector<int> lastEnded_; // of those that write the variable

    std::vector<int> followed_;                  // mostly none
    std::unordered_multimap<int, int> readFrom_; // the numbers of those that are read with a variable
    Set readByStatement_ = 0;
    std::vector<int> changedByStatement_; // lists that keep their other items
};

QarZebVariableModes::QarZebVariableModes(const QarZebFctExpr& root, QarIZebArg::Mode mode) : start_(mode)
{
    Walk(*this).Through(root);
}

QarIZebArg::Mode QarZebVariableModes::Of(const QarIZebFvar_var& variable) const
{
    const int place = variables_.Find(variable->Identity());
    return place < 0 ? start_ : uses_[place].mode;
}

std::vector<std::size_t> QarZebVariableModes::FindContinued(const QarZebFctExpr& root,
                                                            std::span<const Followed> variables)
{
    std::vector<std::size_t> continued;
    for (std::size_t first = 0; first < variables.size(); first += Walk::mostFollowed) {
        const auto followed = variables.subspan(first, std::min(Walk::mostFollowed, variables.size() - first));
        QarZebVariableModes modes(QarIZebArg::Undefined);
        Walk walk(modes, followed);
        walk.Through(root);
        for (std::size_t number = 0; number < followed.size(); ++number)
            if (walk.HasGoneOn(number)) continued.push_back(first + number);
    }
    return continued;
}

bool QarZebVariableModes::AlwaysWrites(const QarZebFctExpr& root, const QarBaseUnknown& variable)
{
    QarZebVariableModes modes(QarIZebArg::Undefined);
    Walk walk(modes);
    walk.Through(root);
    return walk.HasWritten(variable);
}
