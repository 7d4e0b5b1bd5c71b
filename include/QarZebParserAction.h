#pragma once

#include "QarZebParser.h"

#include <functional>

// The text of an action, with the declaration of its arguments, which is taken over with the next text.
class QarZebParserAction : public QarZebParser
{
  public:
    QarZebParserAction(const QarIZebRelationExp_var& relation, const QarIParmPublisher_var& publisher);

    // As "(x : #In Length) : #Void". It begins with the present one.
    void SetSignature(const QarUnicodeString& signature);
    QarZeb::Boolean Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var* candidates) override;
    // The text may name the arguments that the action has by now.
    QarZeb::Boolean Take(const QarZebParsedBody& text) override;
    QarListValQarBaseUnknown_var* BeginningList() override { return relation_->Parameters(); }

  private:
    QarZeb::Boolean Edit(const QarUnicodeString& text, bool isPresent, const std::function<bool()>& read);

    const QarIZebRelationExp_var relation_;
    QarUnicodeString signature_;
    bool isSignatureChanged_ = false;
};
