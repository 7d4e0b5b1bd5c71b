#pragma once

// A function of one real variable, as the geometric modeler calls it.
class QarMathFunctionX
{
  public:
    virtual ~QarMathFunctionX() = default;

    virtual double Eval(double t) = 0;
    // By central differences.
    virtual double EvalFirstDeriv(double t);
    virtual double EvalSecondDeriv(double t);

    // Both give a new object.
    virtual QarMathFunctionX* Duplicate() const = 0;
    virtual QarMathFunctionX* Clone() const = 0;
    virtual const char* GetClassName() const = 0;
    virtual int IsOptionSupported(int option) const = 0;
};
