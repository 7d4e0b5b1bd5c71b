#pragma once

#include "QarZebEvalContextSimple.h"
#include "QarZebExpr.h"

// The node being evaluated, until the one before comes back. The functions called for it can ask their context about
// it, and errors count as its own. The context may be null.
class QarZebNodeInContext
{
  public:
    QarZebNodeInContext(const QarZebEvalContextSimple* context, const QarZebExpr& node) : context_(context)
    {
        if (!context_) return;
        outerNode_ = context_->GetNode();
        outerOutput_ = context_->GetOutputFvar();
        context_->SetNode(&node);
        context_->SetOutputFvar(&node.ResultVariable());
    }
    QarZebNodeInContext(const QarZebNodeInContext&) = delete;
    QarZebNodeInContext& operator=(const QarZebNodeInContext&) = delete;
    ~QarZebNodeInContext()
    {
        if (!context_) return;
        context_->SetNode(outerNode_);
        context_->SetOutputFvar(outerOutput_);
    }

  private:
    const QarZebEvalContextSimple* context_;
    const QarZebTerm* outerNode_ = nullptr;
    QarZebFvar* outerOutput_ = nullptr;
};
