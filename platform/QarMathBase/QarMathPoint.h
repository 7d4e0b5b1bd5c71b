#pragma once

// A place in space, in metres.
class QarMathPoint
{
  public:
    QarMathPoint(double x, double y, double z) : x_(x), y_(y), z_(z) {}

    double GetX() const { return x_; }
    double GetY() const { return y_; }
    double GetZ() const { return z_; }

  private:
    double x_, y_, z_;
};
