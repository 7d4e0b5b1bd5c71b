/*
 * Leads what is shown, slept or timed to the handler that was set, or else to a built-in one that
 * prints to standard error and answers No. For printing, title and text are joined, then put in
 * one line or indented, and a question is followed by its answer. The pointer to the current
 * handler is shared by the whole process and owns nothing.
 */
#include "QarUserHandler.h"

#include "QarLineEnds.h"
#include "QarPrintable.h"

#include <chrono>
#include <cstdio>
#include <thread>

static QarUserHandler* current = nullptr;

QarUnicodeString QarShown::TitleAndText() const
{
    // Title "Error" and text "Error: no file" give the text alone; with the text "no file" the
    // result is the same.
    if (text.Units().starts_with(title.Units())) return text;
    return text.GetLengthInChar() ? title + ": " + text : title;
}

QarUserHandler& QarUserHandler::Get()
{
    static QarUserHandler batch;
    return current ? *current : batch;
}

QarUserHandler* QarUserHandler::Set(QarUserHandler* handler) { return std::exchange(current, handler); }

// Scripts and rules report in as many lines as they like; all else stands in one.
static QarUnicodeString Printed(const QarShown& shown)
{
    if (shown.kind != "Information") return QarInOneLine(shown.TitleAndText());
    const QarUnicodeString withoutEmptyEnds = QarReplaceLineEnds(shown.text, "\n").Strip(1, '\n');
    return QarIndented(QarShown{shown.kind, shown.title, withoutEmptyEnds}.TitleAndText());
}

// What stands behind a question, since nobody answers it.
static QarUnicodeString AnswerBehind(const QarShown& shown)
{
    if (!shown.kind.Units().starts_with(u"Question")) return {};
    // Show returns No, which stands for the cancel button, so that button's title is printed as
    // the answer.
    return " " + (shown.cancel.GetLengthInChar() ? shown.cancel : QarUnicodeString("No"));
}

int QarUserHandler::Show(const QarShown& shown)
{
    std::fprintf(stderr, "%s\n", QarPrintable(Printed(shown) + AnswerBehind(shown)).CastToCharPtr());
    return No;
}

void QarUserHandler::Sleep(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

int QarUserHandler::Clock()
{
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    // Beyond 2,147,483,647 ms, about 24.8 days, the count no longer fits and turns negative.
    return static_cast<int>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
}
