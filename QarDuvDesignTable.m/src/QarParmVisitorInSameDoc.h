#pragma once

#include "QarIParmPublisher.h"
#include "QarVisitorAdapter.h"

// Collects the parameters below a root, without those of other files, copies of such, and those of products below it
// and of relations.
class QarParmVisitorInSameDoc : public QarVisitorAdapter
{
    QAR_CLASS(QarParmVisitorInSameDoc, QarVisitorAdapter)
  public:
    // The list is the caller's and outlives the visit.
    QarParmVisitorInSameDoc(const QarIParmPublisher_var& root, QarListValQarBaseUnknown_var* found)
        : root_(root), found_(found)
    {
    }

    HRESULT Visit(QarBaseUnknown* object) override;
    HRESULT VisitPublisherForRecursion(const QarIParmPublisher_var& publisher) override;

  private:
    QarIParmPublisher_var root_;
    QarListValQarBaseUnknown_var* found_;
};
