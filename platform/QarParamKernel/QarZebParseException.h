#pragma once

#include "QarDuvError.h"
#include "QarZeb.h"

#include <memory>
#include <vector>

// A part of a text, and what has to stand there instead.
struct QarZebTextChange {
    int position, length;
    QarUnicodeString own;
};

// What the caller of a parser gets: a copy of the first error, for the caller to delete.
struct QarZebParseError {
    QarZebParseError(const QarUnicodeString& text, int line, QarZeb::Boolean) : text(text), line(line) {}
    QarZebParseError* Clone() const { return new QarZebParseError(*this); }

    QarUnicodeString text;
    int line;
    std::vector<QarZebTextChange> changes; // that mend the text, as far as they are known
    QarUnicodeString note;                 // to be told with them
};

// Base of all parse errors.
class QarZebParseException : public QarDuvError
{
    QAR_ERROR(QarZebParseException, QarDuvError)
  public:
    // Takes the record over.
    QarZebParseException(QarZebParseError* error, int severity);
    QarZebParseException(const QarZebParseException& other);

    // Still the exception's; never null.
    QarZebParseError* GetParseError() const { return error_.get(); }

    // Its text in the frame of its line; alone when the line is below 1.
    static QarUnicodeString errmsg(const QarZebParseError& error);
    // For who knows where the text that was parsed comes from.
    using QarDuvError::SetMessage;

    // Sets the record's text; the message is its errmsg.
    void SetText(const QarUnicodeString& text);

  private:
    std::unique_ptr<QarZebParseError> error_;
};
