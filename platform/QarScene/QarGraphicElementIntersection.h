#pragma once

#include "QarBaseUnknown.h"
#include "QarMathPoint.h"

// The element of a path that tells where something was dropped on its object.
class QarGraphicElementIntersection : public virtual QarBaseUnknown
{
    QAR_CLASS(QarGraphicElementIntersection, QarBaseUnknown)
  public:
    explicit QarGraphicElementIntersection(const QarMathPoint& point) : point_(point) {}

    const QarMathPoint& GetPoint() const { return point_; }

  private:
    const QarMathPoint point_;
};
