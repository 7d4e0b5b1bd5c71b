#pragma once

#include "QarIParmRestore.h"
#include "QarIZebLocalSet.h"
#include "QarIZebParameterSet.h"
#include "QarZebDescendants.h"
#include "QarZebSpecKeys.h"

// A set of parameters and of other such sets below a publisher. The external one holds copies of parameters of other
// documents: it follows them after a load, and in a product all that is updated there waits for it.
class QarZebParameterSet : public QarZebDescendants,
                           public virtual QarIZebParameterSet,
                           public virtual QarIZebLocalSet,
                           public virtual QarIParmRestore
{
    QAR_CLASS(QarZebParameterSet, QarZebDescendants, QarIZebParameterSet, QarIZebLocalSet, QarIDescendants,
              QarIParmPublisher, QarIParmRestore)
  public:
    QarListValQarBaseUnknown_var* ListParameters() override;
    void Append(const QarISpecObject_var& child) override;
    void RemoveChild(const QarISpecObject_var& child) override;
    QarISpecAttrKey_var CompAttrKey() override { return QARZEB_SPECKEY_paramcomp; }
    void Restore() override;
    void LetGo(int closing) override;
};
