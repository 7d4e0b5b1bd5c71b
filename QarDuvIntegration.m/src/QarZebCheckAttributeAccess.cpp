#include "QarErrorScope.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarZebAttributeAccess.h"

// What a check tells: its own parameters, which whoever reads them can follow.
class QarZebCheckAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebCheckAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

template <QarIZebParm_var (QarIZebCheck::*get)()>
static QarIZebParm_var Read(const QarIInstance_var& instance)
{
    const QarIZebCheck_var check = instance;
    return check ? ((*check).*get)() : NULL_var;
}

static HRESULT WriteWarning(const QarIInstance_var& instance, const QarIValue_var& value)
{
    const QarIZebCheck_var check = instance;
    return check ? QarWithText(value, [&](const QarUnicodeString& text) { check->SetWarningMessage(text); }) : E_FAIL;
}

static HRESULT WriteSeverity(const QarIInstance_var& instance, const QarIValue_var& value)
{
    const QarIZebCheck_var check = instance;
    int severity = 0;
    const HRESULT status = check ? value->AsInteger(severity) : E_FAIL;
    if (FAILED(status)) return status;
    const QarErrorScope errors(QarErrorScope::Forget); // whoever writes hears that the check refuses it
    check->SetSeverity(severity);
    const QarIZebParm_var taken = check->GetSeverityParameter(); // only takes what there is
    return taken && taken->IsSet() && taken->Value()->AsInteger() == severity ? S_OK : E_FAIL;
}

QarZebAttributeAccess::Attributes QarZebCheckAttributeAccess::GetAttributes() const
{
    using Check = QarIZebCheck;
    static constexpr Attribute attributes[] = {
        {"Result", Read<&Check::GetResultParameter>},
        {"Warning", Read<&Check::GetWarningMessageParameter>, WriteWarning},
        {"Severity", Read<&Check::GetSeverityParameter>, WriteSeverity},
    };
    return attributes;
}
