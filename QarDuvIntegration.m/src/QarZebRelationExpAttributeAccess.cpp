#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarZebAttributeAccess.h"
#include "QarZebParseException.h"
#include "QarZebRelationFeat.h"
#include "QarZebScriptScreen.h"

// The text of a relation, with a1, a2 and so on for its parameters.
class QarZebRelationExpAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebRelationExpAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

static QarIZebParm_var ReadBody(const QarIInstance_var& object)
{
    const QarIZebRelationExp_var relation = object;
    const auto* own = QarCast<QarZebRelationFeat>(relation);
    return own && own->Expression() ? QarAttributeValue(own->GetNumberedBody()) : NULL_var;
}

// Scopes never show them, so the text that writes this one tells what is wrong with it.
static void TellMistakes()
{
    const QarZebEvalContext* writer = QarErrorScope::Evaluation();
    if (!writer) return;
    for (const QarJUXError* mistake : QarDuvErrorManager::Instance()->ErrorList(QarZebParseException::ClassName()))
        QarDuvEvaluationError::RaiseInContext(mistake->ToString(), writer);
}

static HRESULT WriteBody(const QarIInstance_var& object, const QarIValue_var& value)
{
    const QarIZebRelationExp_var relation = object;
    auto* own = QarCast<QarZebRelationFeat>(relation);
    QarUnicodeString text;
    const HRESULT status = own && QarZebMayWriteText(object) ? value->AsString(text) : E_FAIL;
    if (FAILED(status)) return status;
    const QarErrorScope errors(QarErrorScope::HandOn, QarErrorScope::Evaluation());
    if (own->SetNumberedBody(text)) return S_OK;
    TellMistakes();
    return E_FAIL;
}

QarZebAttributeAccess::Attributes QarZebRelationExpAttributeAccess::GetAttributes() const
{
    static constexpr Attribute attributes[] = {{"Body", ReadBody, WriteBody}};
    return attributes;
}
