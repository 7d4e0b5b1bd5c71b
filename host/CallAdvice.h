#pragma once

#include "QarZebParsedBody.h"

#include <memory>
#include <string>
#include <vector>

// What to write instead in a call without a document, in which only the text computes. Empty where that can't be told.

// For arguments that are no values but formulas, which may name the others.
class ArgumentAdvice
{
  public:
    // They stay the caller's.
    explicit ArgumentAdvice(const std::vector<std::string>& arguments);
    ArgumentAdvice(const ArgumentAdvice&) = delete;
    ~ArgumentAdvice();

    // As the end of a message.
    std::string On(const QarUnicodeString& argument);

  private:
    class Document;

    const std::vector<std::string>& arguments_;
    std::unique_ptr<const Document> document_; // once somebody asks
};

// For a text over these parameters that can't be read: a parameter that takes its value, or a rule that chooses one.
std::string AdviceOnText(const QarZebParsedBody& text, const QarListValQarBaseUnknown_var& parameters);
