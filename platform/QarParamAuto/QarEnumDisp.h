#pragma once

#include "IEnumVARIANT.h"

#include <vector>

// Goes through the objects that it was given, whatever becomes of the collection meanwhile.
class QarEnumDisp : public virtual IEnumVARIANT
{
    QAR_CLASS(QarEnumDisp, QarBaseUnknown, IEnumVARIANT)
  public:
    // Objects that don't answer the interface count as null. `start`: how many are skipped at first.
    QarEnumDisp(IUnknown** objects, const IID& interface, int count, int start);

    HRESULT Next(unsigned count, VARIANT* items, unsigned* fetched) override;
    HRESULT Skip(unsigned count) override;
    HRESULT Reset() override;
    HRESULT Clone(IEnumVARIANT*& copy) override;

  private:
    std::vector<QarBaseDispatch_var> objects_;
    std::size_t next_;
};
