/*
 * Gives access to the result, warning and severity of a check by name. Reading hands on the
 * check's own parameters, except for a result that counts as fulfilled; writing goes through the
 * setters of the check. Result has no writer, so WriteAttribute refuses it.
 */
#include "QarIZebCheck.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarStatusOf.h"
#include "QarZebAttributeAccess.h"
#include "QarZebFoundObjects.h"
#include "QarosRelation.h"

// What a check tells: its own parameters, which whoever reads them can follow.
class QarZebCheckAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebCheckAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

// Makes one function per getter, since the table takes plain function pointers that get just the
// instance.
template <QarIZebParm_var (QarIZebCheck::*get)()>
static QarIZebParm_var Read(const QarIInstance_var& instance)
{
    const QarIZebCheck_var check = instance;
    return check ? ((*check).*get)() : NULL_var;
}

static QarIZebParm_var ReadResult(const QarIInstance_var& instance)
{
    const QarIZebParm_var result = Read<&QarIZebCheck::GetResultParameter>(instance);
    if (!result || !QarZebFoundObjects::CountsAsFulfilled(instance)) return result;
    // The check's own result parameter keeps its value; the reader gets a separate one that is
    // true.
    return QarParmDictionary::GetVolatileFactory()->CreateBoolean("", QarZeb::True);
}

static HRESULT WriteWarning(const QarIInstance_var& instance, const QarIValue_var& value)
{
    const QarIZebCheck_var check = instance;
    return check ? QarWithText(value, [&](const QarUnicodeString& text) { check->SetWarningMessage(text); }) : E_FAIL;
}

static HRESULT WriteSeverity(const QarIInstance_var& instance, const QarIValue_var& value)
{
    const QarosCheck_var check = instance;
    int severity = 0, present = 0;
    const HRESULT status = check ? value->AsInteger(severity) : E_FAIL;
    if (FAILED(status)) return status;
    // If the present severity can't be read, the new one is written anyway. Writing 2 over 2 gives
    // S_FALSE, which WriteAttribute turns into S_OK.
    const bool isPresent = SUCCEEDED(check->get_Severity(present)) && present == severity;
    return isPresent ? S_FALSE : QarRethrow(check->put_Severity(severity));
}

QarZebAttributeAccess::Attributes QarZebCheckAttributeAccess::GetAttributes() const
{
    using Check = QarIZebCheck;
    static constexpr Attribute attributes[] = {
        {"Result", ReadResult},
        {"Warning", Read<&Check::GetWarningMessageParameter>, WriteWarning},
        {"Severity", Read<&Check::GetSeverityParameter>, WriteSeverity},
    };
    return attributes;
}
