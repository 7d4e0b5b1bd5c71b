#pragma once

#include "QarUnicodeString.h"

// A stream of text in lines. Each line begins with as many blanks as the margin says.
class QarZebStream
{
  public:
    virtual ~QarZebStream() = default;

    QarZebStream& operator<<(const QarUnicodeString& text);
    QarZebStream& operator<<(const char* text) { return *this << QarUnicodeString(text); }
    QarZebStream& operator<<(int number);
    QarZebStream& operator<<(double number);
    QarZebStream& operator<<(QarZebStream& (*manipulator)(QarZebStream&)) { return manipulator(*this); }

    // For the lines that follow: 2 before a nested part, -2 after it.
    void AddMargin(int blanks) { margin_ += blanks; }
    void SetMargin(int blanks) { margin_ = blanks; }

  protected:
    virtual void Write(const QarUnicodeString& text) = 0;

  private:
    friend QarZebStream& myendl(QarZebStream& stream);

    int margin_ = 0;
    bool isAtLineStart_ = true;
};

// Ends the line.
QarZebStream& myendl(QarZebStream& stream);

// Collects a text.
class QarZebOstrStream : public QarZebStream
{
  public:
    QarUnicodeString GetText() const { return text_; }

  protected:
    void Write(const QarUnicodeString& text) override { text_ += text; }

  private:
    QarUnicodeString text_;
};

// Where all traces go: standard output, unless a test captures them.
class QarZebOStream
{
  public:
    static QarZebStream& out;
    // Null ends it.
    static void Capture(QarUnicodeString* text);
};
