#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebExpression.h"
#include "QarIZebRelationExp.h"
#include "QarZebShownNames.h"

#include <memory>

class QarZebParserExpression;
struct QarZebParsedBody;

// What an editor holds for the text that its user changes:
//
//     const auto parser = QarZebParser::Create(relation, root, 0);
//     if (!parser->Validate("2*a + b", &candidates)) ... // the error manager has heard why
class QarZebParser
{
  public:
    // The text of a relation, with names as the publisher sees them. `record` not 0: the journal gets what changes.
    static std::unique_ptr<QarZebParser> Create(const QarIZebRelationExp_var& relation,
                                                const QarIParmPublisher_var& publisher, int record);
    // That text with a1, a2 and so on for its parameters. It can name no others, so there are no candidates.
    // A law may get its formal parameters later.
    static std::unique_ptr<QarZebParser> CreateNumbered(const QarIZebRelationExp_var& relation);
    // The text of an expression. There is nothing to edit without one.
    static std::unique_ptr<QarZebParserExpression> Create(const QarIZebExpression_var& expression);
    // A text that belongs to no relation yet, which is only tested. The kind is that of the relation to be; `result` is
    // the type of what a formula computes.
    static std::unique_ptr<QarZebParser> Create(const QarIZebType_var& kind, const QarUnicodeString& text,
                                                const QarIParmPublisher_var& publisher,
                                                const QarListValQarBaseUnknown_var* candidates,
                                                const QarIZebType_var& result);

    virtual ~QarZebParser() = default;

    // Takes a new text over the candidate parameters, and tells whether it is valid.
    virtual QarZeb::Boolean Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var* candidates) = 0;
    // The same with a text that was read already, of which an editor of relations makes use.
    virtual QarZeb::Boolean Take(const QarZebParsedBody& text);
    // The parameters with which the editor begins; may be null.
    virtual QarListValQarBaseUnknown_var* BeginningList() = 0;

    // The last text given, valid or not.
    const QarUnicodeString& Body() const { return body_; }
    QarZeb::Boolean IsValid() const { return valid_; }

    // In whose relations the journal has a new one; by default those of the publisher.
    void SetAggregationContext(const QarIParmPublisher_var& context) { aggregationContext_ = context; }

  protected:
    QarZebParser(const QarIParmPublisher_var& publisher, const QarUnicodeString& body, QarZeb::Boolean valid)
        : publisher_(publisher), body_(body), valid_(valid)
    {
    }
    // Notes what the names in the relation's text mean now. Its user goes on to see them, also when others get them.
    void NoteNames(const QarIZebRelationExp_var& relation);
    // Whether Validate would read the same again. The relation may be another product's, which tells nothing of names.
    bool IsPresent(const QarIZebRelationExp_var& relation, const QarUnicodeString& text,
                   const QarListValQarBaseUnknown_var* candidates) const;

    QarIParmPublisher_var publisher_, aggregationContext_;
    QarUnicodeString body_;
    QarZeb::Boolean valid_;

  private:
    QarZebShownNames shown_;
};

// Expressions also have a declaration of their arguments, which is taken over with the next text.
class QarZebParserExpression : public QarZebParser
{
  public:
    explicit QarZebParserExpression(const QarIZebExpression_var& expression);

    void SetParam(const QarUnicodeString& declaration) { declaration_ = declaration; }
    QarZeb::Boolean Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var* candidates) override;
    QarListValQarBaseUnknown_var* BeginningList() override { return nullptr; }

  private:
    QarIZebExpression_var expression_;
    QarUnicodeString declaration_;
};
