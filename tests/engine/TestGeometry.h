#pragma once

#include "QarGeoFactory.h"

#include <memory>
#include <vector>

// Evaluates the piece in which x lies.
class TestCompositeLaw : public virtual QarCompositeLaw
{
    QAR_CLASS(TestCompositeLaw, QarBaseUnknown, QarCompositeLaw)
  public:
    TestCompositeLaw(std::vector<double> points, std::vector<std::unique_ptr<QarMathFunctionX>> pieces)
        : points_(std::move(points)), pieces_(std::move(pieces))
    {
    }

    void GetBreakPoints(double*& points, int& count) override;
    const std::vector<double>& BreakPoints() const { return points_; }
    // The value, or one of the derivatives.
    double At(double x, double (QarMathFunctionX::*value)(double) = &QarMathFunctionX::Eval) const;

  private:
    std::vector<double> points_;
    std::vector<std::unique_ptr<QarMathFunctionX>> pieces_;
};

// As long as it lives, the parts of this process have geometry.
class TestGeometry
{
  public:
    TestGeometry();
    TestGeometry(const TestGeometry&) = delete;
    ~TestGeometry();
};
