/*
 * Run counts its depth with a guard: the outermost run uses the program itself, and deeper ones
 * borrow a copy that CopyFor picks by depth. Borrowed clears the copy's layers however the run
 * ends.
 */
#include "QarZebProgramRuns.h"

#include "QarIZebParmFactory.h"
#include "QarNesting.h"
#include "QarParmDictionary.h"

namespace
{
// What a copy runs on may hold the program itself.
class Borrowed
{
  public:
    explicit Borrowed(const QarVar<QarZebExpressionFeat>& copy) : copy_(copy) {}
    Borrowed(const Borrowed&) = delete;
    ~Borrowed()
    {
        if (copy_->CanBeEvaluated()) copy_->DeleteLayers();
    }

    QarZebExpressionFeat* operator->() const { return copy_; }

  private:
    const QarVar<QarZebExpressionFeat> copy_; // held: the program may change its own text
};
} // namespace

void QarZebProgramRuns::Run(QarZebExpressionFeat& program, QarListValQarBaseUnknown_var& arguments,
                            const QarZebEvalContext* context)
{
    const QarNesting nesting(depth_);
    // The qualified name avoids virtual dispatch, which could lead back here from an override.
    if (depth_ == 1) return program.QarZebExpressionFeat::Run(&arguments, NULL_var, context);
    Borrowed(CopyFor(depth_, program))->Run(&arguments, NULL_var, context);
}

QarZebProgramRuns::Copy QarZebProgramRuns::CopyFor(int depth, QarZebExpressionFeat& program)
{
    const QarIZebSignature_var signature = program.Signature();
    // Copies of an older text are useless once the signature object differs.
    if (copied_ != signature) copies_.clear();
    copied_ = signature;
    // Depth 2 takes copies_[0], depth 3 takes copies_[1]; missing ones are made on the way.
    const std::size_t place = depth - 2;
    while (copies_.size() <= place) {
        const QarIZebExpression_var copy = program.CopyBy(QarParmDictionary::GetVolatileFactory());
        copies_.push_back(QarCast<QarZebExpressionFeat>(copy));
    }
    return copies_[place];
}
