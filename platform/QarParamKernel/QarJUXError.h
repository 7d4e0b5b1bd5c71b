#pragma once

#include "QarError.h"

// Base of everything that the error manager hears of: something happened to an object.
class QarJUXEvent : public QarError
{
    QAR_ERROR(QarJUXEvent, QarError)
  public:
    explicit QarJUXEvent(const QarBaseUnknown_var& source = NULL_var) : source_(source) {}

    // The object concerned, or null.
    QarBaseUnknown_var GetSource() const { return source_; }

  protected:
    void SetSource(const QarBaseUnknown_var& source) { source_ = source; }

  private:
    QarBaseUnknown_var source_;
};

namespace QarJUXErrorSeverity
{
enum Severity { Silent = 0, Warning = 1, Error = 2 };
}

// An error with a text for the user. The error manager records it or shows it.
class QarJUXError : public QarJUXEvent
{
    QAR_ERROR(QarJUXError, QarJUXEvent)
  public:
    QarJUXError(const QarUnicodeString& text, const QarUnicodeString& summary, int severity)
        : QarJUXError(text, NULL_var, summary, severity)
    {
    }

    // The message; may have several lines, or be empty. Whoever shows it asks GetNLSMessage.
    virtual QarUnicodeString ToString() const { return text_; }
    // The message without the details.
    QarUnicodeString GetSummary() const { return summary_; }
    void SetSummary(const QarUnicodeString& summary) { summary_ = summary; }
    int GetSeverity() const { return severity_; }
    // A new error of the same class, for the caller.
    QarJUXError* Clone() const { return CloneSelf(); }
    QarUnicodeString GetNLSMessage() const override;
    // Whether an evaluation raises it, perhaps in each turn of a loop: scopes keep equal ones once.
    virtual bool IsOfEvaluation() const { return false; }

  protected:
    QarJUXError(const QarUnicodeString& text, const QarBaseUnknown_var& source, const QarUnicodeString& summary,
                int severity)
        : QarJUXEvent(source), summary_(summary), severity_(severity)
    {
        SetMessage(text);
    }

    // For classes that compose their text after construction. Drops the blanks at its end, which an empty last
    // parameter leaves.
    void SetMessage(const QarUnicodeString& text) { text_ = text.Strip(3, ' '); }

  private:
    QarUnicodeString summary_;
    int severity_;
};
