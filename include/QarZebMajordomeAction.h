#pragma once

#include "QarZebMajordomeParm.h"

// For the bodies of actions, which also name the arguments of the action. Those hide parameters of the same name, and
// the i-th of them is called "#Exti_" in the signature and in the renamed text. Where a text names parameters by their
// places, "a1" is the first of them; an argument that is called so is "#Exti_" there.
class QarZebMajordomeAction : public QarZebMajordomeParm
{
  public:
    // As the base; the signature may be null.
    QarZebMajordomeAction(const QarListValQarBaseUnknown_var* candidates, QarZeb::Boolean byName,
                          const QarIParmPublisher_var& publisher, const QarIZebSignature_var& action,
                          const QarListValQarBaseUnknown_var& others = {});
    // Which argument of the action an argument of the text is, from 1. 0 for a parameter.
    static int PlaceOf(const QarIZebArg_var& argument);

    // False for arguments that only come in: setting one would change the caller's parameter.
    bool MaySet(const QarIZebTerm_var& target) override;
    // Without the arguments of the action.
    QarListValQarBaseUnknown_var* DeduceParms() override;

  protected:
    int UseName(const QarUnicodeString& name) override;
    void CompareNames(QarZebSpelling& spelling) override;

  private:
    // From 1; 0 when the name means none.
    int FindArgument(const QarUnicodeString& name) const;

    QarListValQarBaseUnknown_var arguments_;
    QarZebNameIndex names_;
};
