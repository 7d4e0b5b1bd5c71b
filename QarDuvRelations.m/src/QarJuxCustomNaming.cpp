#include "QarIAlias.h"
#include "QarIJuxCustomNaming.h"
#include "QarISpecObject.h"
#include "QarIZebLaw.h"
#include "QarIZebLocalSet.h"
#include "QarIZebParameterSet.h"
#include "QarIZebRelationSet.h"
#include "QarIZebSheet.h"
#include "QarMsgCatalog.h"
#include "QarZebSpecKeys.h"

// The sets of a document as a whole don't show in paths.
class QarJuxSetsCustomNaming : public virtual QarIJuxCustomNaming
{
    QAR_CLASS(QarJuxSetsCustomNaming, QarBaseUnknown, QarIJuxCustomNaming)
  public:
    bool IsVolatile() override { return IsOfWholeDocument(); }
    bool UsesCustomFather() override { return false; }
    bool HasCustomName() override { return QarIZebParameterSet_var(this) || QarIZebRelationSet_var(this); }
    QarUnicodeString GetCustomName() override;
    QarBaseUnknown_var GetCustomFather() override { return NULL_var; }

  private:
    QarISpecObject_var Feature() const { return GetImpl(0); }
    bool IsOfWholeDocument() { return QarIZebParameterSet_var(this) && !QarIZebLocalSet_var(this); }
};
QAR_EXTENSION(QarJuxSetsCustomNaming, "ParameterSet", "RelationSet", "QarJUXRuleBase", "OptOptimizationSet");

QarUnicodeString QarJuxSetsCustomNaming::GetCustomName()
{
    if (IsOfWholeDocument()) return QarGetNlsString("QarMethodName", "Parameters");
    const QarISpecObject_var set = Feature();
    const bool isDefault = set && QarIZebRelationSet_var(this) && set->GetName() == QARZEB_SPEC_RelationSet &&
                           !QarIZebRelationSet_var(set->GetFather());
    return isDefault ? QarUnicodeString() : QarAliasOf(set);
}

class QarJuxCustomNaming : public virtual QarIJuxCustomNaming
{
    QAR_CLASS(QarJuxCustomNaming, QarBaseUnknown, QarIJuxCustomNaming)
  public:
    bool IsVolatile() override { return !!QarIZebLaw_var(this); }
    bool UsesCustomFather() override { return false; }
    bool HasCustomName() override { return !IsVolatile(); }
    QarUnicodeString GetCustomName() override
    {
        return QarIZebSheet_var(this) ? QarGetNlsString("LiteralsNLS", "DTSheet") : QarUnicodeString();
    }
    QarBaseUnknown_var GetCustomFather() override { return NULL_var; }
};
QAR_EXTENSION(QarJuxCustomNaming, "DTSheet", "ZebLaw");
