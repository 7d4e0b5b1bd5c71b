#pragma once

#include "QarDialog.h"

// A window with lines of text.
class QarDlgEditor : public QarDialog
{
    QAR_CLASS(QarDlgEditor, QarDialog)
  public:
    using QarDialog::QarDialog;

    // Replaces a line, counted from 1; -1 appends. Elsewhere nothing happens.
    void SetLine(const QarUnicodeString& text, int line);
    // Empty outside.
    QarUnicodeString GetLine(int line) const;
    int GetLineCount() const { return static_cast<int>(lines_.size()); }
    // Scrolls until that line is the first one shown.
    void SetFirstLine(int line) { firstLine_ = line; }
    int GetFirstLine() const { return firstLine_; }

  private:
    bool HasLine(int line) const { return line >= 1 && line <= GetLineCount(); }

    std::vector<QarUnicodeString> lines_;
    int firstLine_ = 1;
};
