#pragma once

#include "QarUnicodeString.h"

// What one step has written into the report of a debug session. The end closes exactly what the begin opened, whatever
// has happened to the switches of the debugger meanwhile.
class QarZebReportEntry
{
  public:
    // Nests what follows.
    void Indent(QarUnicodeString& trace);
    // A heading and a hidden block, which a click on the image in front shows.
    void OpenBlock(QarUnicodeString& trace, const QarUnicodeString& heading);
    // The footer stands below the block.
    void Close(QarUnicodeString& trace, const QarUnicodeString& footer = "") const;

    bool HasBlock() const { return hasBlock_; }

  private:
    bool isIndented_ = false;
    bool hasTab_ = false; // the outermost levels are not indented
    bool hasBlock_ = false;
};
