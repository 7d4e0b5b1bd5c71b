#include "QarZebInnerRuns.h"

#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"

namespace
{
// A copy of the expression for one run. At the end it lets go of the arguments, which may hold the expression itself.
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
    const QarVar<QarZebExpressionFeat> copy_; // held: the text may change itself
};
} // namespace

void QarZebInnerRuns::Run(const QarZebExpressionFeat& expression, int depth, QarListValQarBaseUnknown_var* arguments,
                          const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    Borrowed(CopyFor(depth, expression))->Run(arguments, result, context);
}

QarZebInnerRuns::Copy QarZebInnerRuns::CopyFor(int depth, const QarZebExpressionFeat& expression)
{
    const QarIZebSignature_var signature = const_cast<QarZebExpressionFeat&>(expression).Signature();
    if (copied_ != signature) copies_.clear();
    copied_ = signature;
    const std::size_t place = depth - 2;
    while (copies_.size() <= place) {
        const QarIZebExpression_var copy = expression.CopyBy(QarParmDictionary::GetVolatileFactory());
        copies_.push_back(QarCast<QarZebExpressionFeat>(copy));
    }
    return copies_[place];
}
