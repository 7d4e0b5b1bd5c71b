/*
 * Puts margins in front of lines and sends traces to standard output or to a capturing text.
 * Pieces pass through operator<<, which adds blanks at a line start, and myendl sets that state
 * again.
 */
#include "QarZebStream.h"

#include "QarZebNumbersDisplay.h"

#include <cstdio>
#include <string>

QarZebStream& QarZebStream::operator<<(const QarUnicodeString& text)
{
    // An empty text leaves the line start pending, so the blanks still come before the first real
    // text.
    if (!text.GetLengthInChar()) return *this;
    if (std::exchange(isAtLineStart_, false) && margin_ > 0) Write(QarUnicodeString(std::string(margin_, ' ').c_str()));
    Write(text);
    return *this;
}

QarZebStream& QarZebStream::operator<<(int number) { return *this << QarNumberText(number); }
QarZebStream& QarZebStream::operator<<(double number) { return *this << QarZebNumbersDisplay::Text(number); }

QarZebStream& myendl(QarZebStream& stream)
{
    // Goes past operator<<, so an empty line gets no blanks.
    stream.Write("\n");
    stream.isAtLineStart_ = true;
    return stream;
}

namespace
{
class TraceStream : public QarZebStream
{
  public:
    QarUnicodeString* captured = nullptr;

  protected:
    void Write(const QarUnicodeString& text) override
    {
        if (captured)
            *captured += text;
        else
            std::fputs(text.CastToCharPtr(), stdout);
    }
};

TraceStream& Traces()
{
    // Built on first use, so Capture works even before out is bound.
    static auto* stream = new TraceStream; // objects in static storage still trace after `main`
    return *stream;
}
} // namespace

QarZebStream& QarZebOStream::out = Traces();

void QarZebOStream::Capture(QarUnicodeString* text) { Traces().captured = text; }
