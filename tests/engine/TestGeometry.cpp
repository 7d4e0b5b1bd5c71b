#include "TestGeometry.h"

#include "QarIPrtContainer.h"

#include <algorithm>

namespace
{
class TestGeoFactory : public virtual QarGeoFactory
{
    QAR_CLASS(TestGeoFactory, QarBaseUnknown, QarGeoFactory)
  public:
    QarCompositeLaw* CreateCompositeLaw(int pieces, const double* breakPoints, QarMathFunctionX** functions) override
    {
        std::vector<std::unique_ptr<QarMathFunctionX>> copies;
        for (int i = 0; i < pieces; ++i) copies.emplace_back(functions[i]->Duplicate());
        return QarGive(
            QarMake<TestCompositeLaw>(std::vector<double>(breakPoints, breakPoints + pieces + 1), std::move(copies)));
    }
    void RemoveLaw(QarCompositeLaw* law, int) override { law->EndComponent(); }
};

QarGeoFactory_var present;

class TestPart : public virtual QarIPrtContainer
{
    QAR_CLASS(TestPart, QarBaseUnknown, QarIPrtContainer)
  public:
    QarGeoFactory_var GetGeoFactory() override { return present; }
};
QAR_EXTENSION(TestPart, "QarPrtCont");
QAR_CONDITION(TestPart, QarIPrtContainer, [](const QarBaseUnknown_var&) { return static_cast<int>(!!present); });
} // namespace

TestGeometry::TestGeometry() { present = QarMake<TestGeoFactory>(); }
TestGeometry::~TestGeometry() { present = NULL_var; }

void TestCompositeLaw::GetBreakPoints(double*& points, int& count)
{
    count = static_cast<int>(points_.size());
    points = new double[points_.size()];
    std::ranges::copy(points_, points);
}

double TestCompositeLaw::At(double x, double (QarMathFunctionX::*value)(double)) const
{
    const auto next = std::upper_bound(points_.begin() + 1, points_.end() - 1, x);
    const auto piece = next - points_.begin() - 1;
    return (*pieces_[piece].*value)(x - points_[piece]);
}
