#pragma once

#include "QarUnicodeString.h"

// One box, question or notice.
struct QarShown {
    QarUnicodeString kind; // "Error", "Warning", "Information", "Question", "QuestionCancel" and the like
    QarUnicodeString title, text;
    QarUnicodeString ok = {}, cancel = {}; // titles of the buttons, if set

    // The text behind its title, unless it begins with that already, as those of failed relations do.
    QarUnicodeString TitleAndText() const;
};

// Everything that the user sees, and every wait and clock, ends here. Without another handler the process runs in
// batch: what it shows goes to standard error, and nobody answers. What relations tell waits until the host calls
// QarZebValueServices::ShowDelayedMessages.
class QarUserHandler
{
  public:
    enum Answer { Yes = 3, No = 4 }; // also OK and Cancel; anything else: closed

    // Never null.
    static QarUserHandler& Get();
    // Gives the former one back; null sets the batch handler. They stay the caller's.
    static QarUserHandler* Set(QarUserHandler* handler);

    virtual ~QarUserHandler() = default;
    virtual int Show(const QarShown& shown);
    virtual void Sleep(int milliseconds);
    // Real time in milliseconds; may wrap.
    virtual int Clock();
};
