#include "QarZebVariableModes.h"

#include "QarZebContext.h"
#include "QarZebSignature.h"

#include <algorithm>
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
    // Also finds out what the variable goes into.
    Walk(QarZebVariableModes& modes, const QarBaseUnknown& followed, const std::vector<const QarBaseUnknown*>& readers)
        : Walk(modes)
    {
        followed_ = PlaceOf(followed);
        for (const QarBaseUnknown* reader : readers) readers_.push_back(PlaceOf(*reader));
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
    bool HasGoneOn() const { return values_[followed_].isFromFollowed; }

  private:
    // Whether a variable has a value of the tree: from no way to where the walk is, from some, from all.
    enum Written : char { Never, Perhaps, Surely };
    struct Value {
        Written written = Never;
        bool isFromFollowed = false; // computed from what that one had before the tree ran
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
        int branchStart = -1; // what was written before the branch that it is; -1: it is none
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
        if (followed_ >= 0 && i == 0 && node.Prototype()->ChangesObject() && !operand->SubExpressions())
            return changedByStatement_.push_back(PlaceOf(*operand->Identity()));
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
        if (mode & QarIZebArg::In && followed_ >= 0) readsFollowed_ |= IsFromFollowed(place);
        if (mode & QarIZebArg::Out) ofStatement_.push_back(place);
    }

    bool IsFromFollowed(int place) const
    {
        const auto [written, isFromFollowed] = values_[place];
        if (isFromFollowed || written == Surely) return isFromFollowed;
        return place == followed_ || (std::ranges::count(readers_, place) && IsFromFollowed(followed_));
    }

    void Set(int variable, Value value)
    {
        if (values_[variable] == value) return;
        changes_.push_back({variable, std::exchange(values_[variable], value)});
    }

    // What a statement writes is only written for what comes after it.
    void EndStatement()
    {
        for (const int variable : ofStatement_) Set(variable, {Surely, readsFollowed_});
        for (const int list : changedByStatement_)
            Set(list, {values_[list].written, values_[list].isFromFollowed || readsFollowed_});
        ofStatement_.clear();
        changedByStatement_.clear();
        readsFollowed_ = false;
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

    // One of them runs for sure if there are two, or nothing else.
    void JoinBranches(int operands)
    {
        const Branches branches = std::move(branches_.back());
        branches_.pop_back();
        const bool runsOne = branches.count == 2 || operands == 1;
        writers_.resize(values_.size());
        for (const auto& [variable, value] : branches.written) {
            const bool byAll = runsOne && value.written == Surely && ++writers_[variable] == branches.count;
            const auto [written, isFromFollowed] = values_[variable];
            Set(variable, {byAll ? Surely : std::max(written, Perhaps), isFromFollowed || value.isFromFollowed});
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

    int followed_ = -1; // none
    std::vector<int> readers_;
    bool readsFollowed_ = false;          // in the present statement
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

bool QarZebVariableModes::GoesOn(const QarZebFctExpr& root, const QarBaseUnknown& variable,
                                 const std::vector<const QarBaseUnknown*>& readers)
{
    QarZebVariableModes modes(QarIZebArg::Undefined);
    Walk walk(modes, variable, readers);
    walk.Through(root);
    return walk.HasGoneOn();
}
