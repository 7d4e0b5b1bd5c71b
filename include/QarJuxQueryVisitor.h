#pragma once

#include "QarIType.h"
#include "QarIZebEvaluator.h"
#include "QarIZebType.h"
#include "QarVisitorAdapter.h"

#include <unordered_set>

// Collects the visited objects that are of a type and satisfy a condition, each once.
class QarJuxQueryVisitor : public QarVisitorAdapter
{
    QAR_CLASS(QarJuxQueryVisitor, QarVisitorAdapter)
  public:
    // The condition is a function of the object; null takes all. Context and list are the caller's and outlive the
    // search.
    QarJuxQueryVisitor(const QarIType_var& type, const QarIZebEvaluator_var& condition,
                       const QarZebEvalContext* context, QarListValQarBaseUnknown_var* found);

    // E_FAIL without type.
    HRESULT Visit(QarBaseUnknown* object) override;
    // Evaluating the condition may change what the context holds. Its errors pass through.
    QarZeb::Boolean MatchObject(QarBaseUnknown* object) const;

  private:
    bool IsOfType(const QarBaseUnknown_var& object) const;
    bool FulfillsCondition(const QarBaseUnknown_var& object) const;

    QarIType_var type_;
    QarIZebType_var valueType_; // the same one
    QarIZebEvaluator_var condition_;
    const QarZebEvalContext* context_;
    QarListValQarBaseUnknown_var* found_;
    std::unordered_set<const QarBaseUnknown*> identities_; // of what is in the list
};
