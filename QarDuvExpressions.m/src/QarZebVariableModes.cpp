#include "QarZebVariableModes.h"

#include "QarZebContext.h"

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
        written_.reserve(8);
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
    }

  private:
    // Whether a variable has a value of the tree: from no way to where the walk is, from some, from all.
    enum Written : char { Never, Perhaps, Surely };
    struct Change {
        int variable;
        Written written;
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

    void Join(const QarBaseUnknown& variable, QarIZebArg::Mode mode)
    {
        int place = modes_.variables_.Find(&variable);
        if (place < 0) {
            place = modes_.variables_.Size();
            modes_.variables_.Add(&variable);
            modes_.uses_.push_back({&variable, modes_.start_});
            written_.push_back(modes_.start_ == QarIZebArg::Out ? Surely : Never);
        }
        Use& use = modes_.uses_[place];
        const Written written = blocks_ ? written_[place] : Never;
        if (mode & QarIZebArg::In && written == Perhaps) use.mayKeepItsValue = true;
        if (written == Never) use.mode = static_cast<QarIZebArg::Mode>(use.mode | mode);
        if (mode & QarIZebArg::Out && written != Surely) ofStatement_.push_back(place);
    }

    void Set(int variable, Written written)
    {
        if (written_[variable] >= written) return;
        changes_.push_back({variable, written_[variable]});
        written_[variable] = written;
    }

    // What a statement writes is only written for what comes after it.
    void EndStatement()
    {
        for (const int variable : ofStatement_) Set(variable, Surely);
        ofStatement_.clear();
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
        for (; static_cast<int>(changes_.size()) > start; changes_.pop_back()) {
            const auto [variable, before] = changes_.back();
            branches.written.push_back({variable, written_[variable]});
            written_[variable] = before;
        }
    }

    // One of them runs for sure if there are two, or nothing else.
    void JoinBranches(int operands)
    {
        const Branches branches = std::move(branches_.back());
        branches_.pop_back();
        const bool runsOne = branches.count == 2 || operands == 1;
        writers_.resize(written_.size());
        for (const auto& [variable, written] : branches.written) {
            const bool byAll = runsOne && written == Surely && ++writers_[variable] == branches.count;
            Set(variable, byAll ? Surely : Perhaps);
        }
        for (const Change& change : branches.written) writers_[change.variable] = 0;
    }

    QarZebVariableModes& modes_;
    std::vector<Place> path_;
    int blocks_ = 0; // around the walk; outside, the order doesn't matter
    std::vector<Branches> branches_;
    std::vector<Written> written_; // by place of the variable
    std::vector<Change> changes_;  // what was written before, for each change on the way
    std::vector<int> ofStatement_;
    std::vector<int> writers_; // among the branches that are being joined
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
