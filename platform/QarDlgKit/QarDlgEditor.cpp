#include "QarDlgEditor.h"

void QarDlgEditor::SetLine(const QarUnicodeString& text, int line)
{
    if (line == -1)
        lines_.push_back(text);
    else if (HasLine(line))
        lines_[line - 1] = text;
}

QarUnicodeString QarDlgEditor::GetLine(int line) const { return HasLine(line) ? lines_[line - 1] : QarUnicodeString(); }
