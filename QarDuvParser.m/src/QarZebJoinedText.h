#pragma once

#include "QarUnicodeString.h"

// What gives a text here that is made of fixed parts and values: "M" + Size + "x" + Length
class QarZebJoinedText
{
  public:
    void Write(const QarUnicodeString& part) { part_ += part; }
    // As it has to stand there.
    void Join(const QarUnicodeString& value)
    {
        own_ = Own() + " + " + value;
        part_ = "";
    }
    QarUnicodeString Own() const
    {
        if (!part_.GetLengthInChar() && own_.GetLengthInChar()) return own_;
        QarUnicodeString written = part_;
        written.ReplaceAll("\\", "\\\\");
        written.ReplaceAll("\"", "\\\"");
        return own_ + (own_.GetLengthInChar() ? " + \"" : "\"") + written + "\"";
    }

  private:
    QarUnicodeString own_, part_; // the part isn't in it yet
};
