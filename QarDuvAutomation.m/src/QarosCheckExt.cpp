/*
 * Lets scripts read and change the severity of a check and ask whether the check holds. The object
 * behind the extension is looked up again in each call, and the script gets E_FAIL if it is gone.
 * The severity lives in a parameter of the check, so writing it means giving that parameter a
 * value.
 */
#include "QarErrorScope.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarJournalCall.h"
#include "QarStatusOf.h"
#include "QarZebDrivers.h"
#include "QarosRelationExt.h"

// Checks as scripts see them.
class QarosCheckExt : public QarosRelationExt, public virtual QarosCheck
{
    QAR_CLASS(QarosCheckExt, QarosRelationExt, QarosCheck)
  public:
    HRESULT get_Severity(int& severity) override;
    // Fails for a number that isn't a severity.
    HRESULT put_Severity(int severity) override;
    HRESULT get_Diagnosis(short& satisfied) override;

  private:
    QarIZebParm_var Severity() const
    {
        const QarIZebCheck_var check = GetImpl(0);
        return check ? check->GetSeverityParameter() : NULL_var;
    }
};
QAR_EXTENSION(QarosCheckExt, "RelationExpCtr");

HRESULT QarosCheckExt::get_Severity(int& severity)
{
    return QarStatusOf([&] {
        const QarIZebParm_var parameter = Severity();
        if (!parameter || !parameter->IsSet()) return E_FAIL;
        severity = parameter->Value()->AsInteger();
        return S_OK;
    });
}

HRESULT QarosCheckExt::put_Severity(int severity)
{
    return QarStatusOf([&] {
        const QarIZebParm_var parameter = Severity();
        if (!parameter) return E_FAIL;
        QarZebRequireSettable(parameter);
        QarJournalCall call(QarosCheck::ClassName(), this, "put_Severity", severity);
        const QarErrorScope errors(QarErrorScope::Forget); // the status tells that it was refused
        // The outcome of Valuate is found by reading the value back: the number counts as taken
        // only if get_Severity now gives the same one. If 7 is put and 1 comes back, the script
        // gets E_FAIL.
        parameter->Valuate(severity);
        int taken = 0;
        return SUCCEEDED(get_Severity(taken)) && taken == severity ? call.End(S_OK) : E_FAIL;
    });
}

HRESULT QarosCheckExt::get_Diagnosis(short& satisfied)
{
    return QarStatusOf([&] {
        const QarIZebRelation_var check = Relation();
        if (!check) return E_FAIL;
        satisfied = check->Evaluate() ? VARIANT_TRUE : VARIANT_FALSE;
        return S_OK;
    });
}
