#pragma once

#include "QarZebParser.h"
#include "QarZebRelationFeat.h"

#include <functional>

// The text of a relation. One that was active is so again with its new text, any other is only tried out. The first
// text of a relation activates it.
class QarZebParserRelation : public QarZebParser
{
  public:
    QarZebParserRelation(const QarIZebRelationExp_var& relation, const QarIParmPublisher_var& publisher, bool records);
    // Over numbered parameters.
    explicit QarZebParserRelation(const QarIZebRelationExp_var& relation);

    QarZeb::Boolean Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var* candidates) override;
    QarZeb::Boolean Take(const QarZebParsedBody& text) override;
    QarListValQarBaseUnknown_var* BeginningList() override { return relation_->Parameters(); }

  protected:
    // Gives the relation the text. False when that can't be read.
    using Reading = std::function<bool()>;
    // Reads it unless it is the present one and that is valid.
    virtual QarZeb::Boolean Edit(const QarUnicodeString& text, bool isPresent, const Reading& read);

    const QarIZebRelationExp_var relation_;

  private:
    bool IsEquation() const { return QarZebIsSetOfEquations(relation_->Type()); }
    void Apply(const QarUnicodeString& text, const Reading& read);
    void CheckText();
    bool StaysInOneContainer() const;
    void WarnOfLoop() const;

    QarZebNumberedText* const numbered_ = nullptr; // the relation's
    const bool records_ = false;
    bool isEmpty_ = false;
};
