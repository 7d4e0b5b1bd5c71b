#pragma once

#include "QarUuid.h"
#include "QarVisitorAdapter.h"

// Finds an object by the UUIDs of its fathers and its own, from the top down. At each level it only searches the
// publisher that has the next UUID of the path. The object is also found when it lies higher up than the path tells.
// Serves one search:
//
//     QarUuidPathVisitor2 search(path);
//     document->GetLiteralsRoot()->VisitChildren(&search, 0);
//     if (search.GetResult()) ...
class QarUuidPathVisitor2 : public QarVisitorAdapter
{
    QAR_CLASS(QarUuidPathVisitor2, QarVisitorAdapter)
  public:
    // Without the publisher in which the search begins.
    explicit QarUuidPathVisitor2(const QarOmxArray<QarUuid>& path);

    HRESULT Visit(QarBaseUnknown* object) override;
    // Null until it is found.
    QarBaseUnknown_var GetResult() const { return result_; }

  private:
    QarOmxArray<QarUuid> path_;
    QarUuid target_; // none for an empty path
    int next_ = 1;   // position in the path of the father to be found
    QarBaseUnknown_var result_;
};
