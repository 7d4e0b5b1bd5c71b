#pragma once

#include "QarUnicodeString.h"
#include "any.h"

#include <memory>
#include <span>
#include <vector>

// An object that a program gives its scripts by name.
struct QarScriptPublished {
    QarUnicodeString name;
    any object;
};

// A text of the script dialect, read once. QarScriptWords takes it apart, QarScriptParser turns it into the
// QarScriptInstructions that a QarScriptRun carries out. It never changes, so all programs with the same text share it.
class QarScriptCode
{
  public:
    // Calls, blocks and parentheses inside each other; more are an error.
    static constexpr int deepest = 200;

    struct Subroutine;
    struct Text;

    // Throws a QarScriptError with its line.
    explicit QarScriptCode(const QarUnicodeString& text);
    QarScriptCode(const QarScriptCode&) = delete;
    ~QarScriptCode();
    // Without reading it again if it ran lately: each script object loads a program of its own, most often with the
    // same text again.
    static std::shared_ptr<const QarScriptCode> Recall(const QarUnicodeString& text);

    // For a text that comes from a file or the user: letters in another encoding than UTF-8 would be damaged wherever
    // the script writes them. Throws a QarScriptError with their line; in comments they harm nothing.
    static void CheckEncoding(const QarUnicodeString& text);

    // Letter case is ignored. Null when there is none.
    const Subroutine* Find(const QarUnicodeString& name) const;
    // "main", or else the first one. Null for a text without any.
    const Subroutine* Main() const;

    // Throws a QarScriptError with the line of the subroutine for a wrong number of arguments.
    static void CheckCount(const Subroutine& subroutine, int count);
    // To the end; throws a QarScriptError with the line of the statement that failed. Runs share nothing, so a script
    // may be started inside itself. Each begins with copies of the arguments and of what is published: the script may
    // make the caller drop them. `awaited`: the arguments, from 0, that are variables of the caller. He keeps their
    // values, and the user is told when the script sets one.
    void Run(const Subroutine& subroutine, std::span<const any> arguments,
             const std::vector<QarScriptPublished>& published, const std::vector<int>& awaited = {}) const;

  private:
    const std::unique_ptr<const Text> text_;
};
