/*
 * Offers the attribute Body, the text of a relation in its numbered form. Reading takes it from
 * the numbered form of the implementation, and writing has the new text validated by a parser made
 * for the same form.
 */
#include "QarZebAttributeAccess.h"
#include "QarZebParser.h"
#include "QarZebRelationFeat.h"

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
    auto* own = QarCast<QarZebRelationFeat>(relation);
    // Null comes back for a relation that another class implements, as well as for one that has no
    // expression.
    return own && own->Expression() ? QarAttributeValue(own->Numbered().GetBody(), "Body") : NULL_var;
}

static HRESULT WriteBody(const QarIInstance_var& object, const QarIValue_var& value)
{
    const QarIZebRelationExp_var relation = object;
    QarUnicodeString text;
    const HRESULT status = relation ? value->AsString(text) : E_FAIL;
    if (FAILED(status)) return status;
    // The parser runs inside QarTakeText, whose status becomes that of the write.
    return QarTakeText([&] { return QarZebParser::CreateNumbered(relation)->Validate(text, nullptr); });
}

QarZebAttributeAccess::Attributes QarZebRelationExpAttributeAccess::GetAttributes() const
{
    static constexpr Attribute attributes[] = {{"Body", ReadBody, WriteBody, true}};
    return attributes;
}
