#pragma once

#include "QarISpecObject.h"
#include "QarZebMajordomeParm.h"

// For generated formulas, which also name the inputs that they were made for: features or parameters. Those hide other
// parameters of the same name. One that is no parameter has a null entry among the parameters of the signature.
class QarZebMajordomeGenerative : public QarZebMajordomeParm
{
  public:
    // As the base, with the inputs and a name for each.

    QarZebMajordomeGenerative(const QarListValQarBaseUnknown_var* candidates, QarZeb::Boolean byName,
                              const QarIParmPublisher_var& publisher, const QarListValQarBaseUnknown_var* inputs,
                              const QarListValQarUnicodeString& names, int = 1);
    QarZebMajordomeGenerative(const QarListValQarBaseUnknown_var* candidates, QarZeb::Boolean byName,
                              const QarIParmPublisher_var& publisher, const QarListValQarISpecObject_var& inputs,
                              const QarListValQarUnicodeString& names);

  protected:
    int UseName(const QarUnicodeString& name) override;

  private:
    QarListValQarBaseUnknown_var inputs_;
    QarZebNameIndex names_;
};
