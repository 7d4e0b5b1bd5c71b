#include "QarZebParser.h"

#include "QarAssertion.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebExpressionFeat.h"
#include "QarZebParsedBody.h"
#include "QarZebParserLaw.h"

QarZeb::Boolean QarZebParser::Take(const QarZebParsedBody& text)
{
    QarListValQarBaseUnknown_var candidates = text.parameters;
    return Validate(text.text, &candidates);
}

void QarZebParser::NoteNames(const QarIZebRelationExp_var& relation)
{
    if (const auto* own = QarCast<QarZebRelationFeat>(relation)) shown_ = own->ShownNames(publisher_);
}

bool QarZebParser::IsPresent(const QarIZebRelationExp_var& relation, const QarUnicodeString& text,
                             const QarListValQarBaseUnknown_var* candidates) const
{
    const auto* own = QarCast<QarZebRelationFeat>(relation);
    return text == body_ && (!own || own->HasText(candidates, text, publisher_, shown_));
}

// Texts of expressions

QarZebParserExpression::QarZebParserExpression(const QarIZebExpression_var& expression)
    : QarZebParser(NULL_var, expression ? expression->Body() : QarUnicodeString(),
                   expression ? expression->CanBeEvaluated() : QarZeb::False),
      expression_(expression)
{
    if (const auto* own = QarCast<QarZebExpressionFeat>(expression)) declaration_ = own->GetParam();
}

QarZeb::Boolean QarZebParserExpression::Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var*)
{
    if (!expression_) return QarZeb::False;
    body_ = text;
    expression_->SetBody(declaration_, text);
    valid_ = expression_->CanBeEvaluated();
    if (const QarIZebEvaluator_var evaluator = expression_; evaluator && valid_) {
        QarIZebMKSUnit_var unit;
        evaluator->CheckMagnitude(unit, nullptr);
    }
    return valid_;
}

// Texts without relation

namespace
{
class TextParser : public QarZebParser
{
  public:
    TextParser(const QarZebRelationKind& kind, const QarUnicodeString& text, const QarIParmPublisher_var& publisher,
               const QarListValQarBaseUnknown_var* candidates, const QarIZebType_var& result)
        : QarZebParser(publisher, text, QarZeb::False), kind_(kind), result_(result)
    {
        if (candidates) candidates_ = *candidates;
        Validate(text, &candidates_);
    }

    QarZeb::Boolean Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var* candidates) override
    {
        body_ = text;
        return valid_ = kind_.Test(candidates, result_, body_, publisher_, QarZeb::True);
    }
    QarListValQarBaseUnknown_var* BeginningList() override { return &candidates_; }

  private:
    const QarZebRelationKind& kind_;
    QarIZebType_var result_;
    QarListValQarBaseUnknown_var candidates_;
};
} // namespace

// One for each

std::unique_ptr<QarZebParser> QarZebParser::Create(const QarIZebRelationExp_var& relation,
                                                   const QarIParmPublisher_var& publisher, int record)
{
    QAR_ASSERT(!!relation);
    if (QarZebExprServices::IsKind(relation->Type(), QarZebContext::LawType))
        return std::make_unique<QarZebParserLaw>(relation, publisher, record != 0);
    return std::make_unique<QarZebParserRelation>(relation, publisher, record != 0);
}

std::unique_ptr<QarZebParser> QarZebParser::CreateNumbered(const QarIZebRelationExp_var& relation)
{
    QAR_ASSERT(!!relation);
    return std::make_unique<QarZebParserRelation>(relation);
}

std::unique_ptr<QarZebParserExpression> QarZebParser::Create(const QarIZebExpression_var& expression)
{
    return std::make_unique<QarZebParserExpression>(expression);
}

std::unique_ptr<QarZebParser> QarZebParser::Create(const QarIZebType_var& kind, const QarUnicodeString& text,
                                                   const QarIParmPublisher_var& publisher,
                                                   const QarListValQarBaseUnknown_var* candidates,
                                                   const QarIZebType_var& result)
{
    // A pattern has no kind of its own, but the text of a rule.
    const QarZebRelationKind* known = QarZebRelationKind::Find(kind);
    return std::make_unique<TextParser>(known ? *known : QarZebRelationKind::Of(QarZebContext::RelationExpPgType), text,
                                        publisher, candidates, result);
}
