#pragma once

#include "QarDialog.h"

// A notice: a text with buttons.
class QarDlgNotify : public QarDialog
{
    QAR_CLASS(QarDlgNotify, QarDialog)
  public:
    enum Style : unsigned { Warning = 0x8100200, Information = 0x4100200, Question = 0x8800000 };

    QarDlgNotify(QarDialog* father, const QarUnicodeString& name, unsigned style)
        : QarDialog(father, name, style), style_(style)
    {
    }

    void SetTitle(const QarUnicodeString& title) { title_ = title; }
    void SetText(const QarUnicodeString& text) { text_ = text; }
    void SetButtonTitles(const QarUnicodeString& ok, const QarUnicodeString& cancel)
    {
        ok_ = ok;
        cancel_ = cancel;
    }
    // 2 shows the notice and doesn't wait for an answer: the buttons send their notifications.
    void SetVisibility(int visibility);
    // Shows that text and waits for an answer: QarUserHandler::Yes only for the OK button, No also for a box that was
    // closed.
    int ShowBlocked(const QarUnicodeString& text);

  private:
    int Show() const;

    unsigned style_;
    QarUnicodeString title_, text_, ok_, cancel_;
};
