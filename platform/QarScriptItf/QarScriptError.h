#pragma once

#include "QarError.h"
#include "any.h"

#include <initializer_list>
#include <span>
#include <vector>

// Why a script failed, and in which line. The line is 0 until the script's interpreter fills it in.
class QarScriptError : public QarError
{
    QAR_ERROR(QarScriptError, QarError)
  public:
    // A text of the catalog "QarScriptError".
    explicit QarScriptError(const char* key = "", std::initializer_list<QarUnicodeString> parameters = {});
    // The reason that another object gave.
    explicit QarScriptError(const QarUnicodeString& reason) : QarScriptError() { text_ = reason; }

    [[noreturn]] static void Fail(const char* key, std::initializer_list<QarUnicodeString> parameters = {},
                                  int line = 0);
    // For the reason that another object gave.
    [[noreturn]] static void FailForReason(const QarUnicodeString& reason);
    // For a name that isn't there, or not so. What is there goes into a text of its own, unless it is nothing.
    [[noreturn]] static void FailName(const char* key, const QarUnicodeString& name, const char* keyOfOthers,
                                      const std::vector<QarUnicodeString>& others);
    // For a function that got so many arguments, and takes from `least` to `most`.
    [[noreturn]] static void FailCount(const QarUnicodeString& name, int count, int least, int most, int line = 0);
    // For a value that doesn't become what is needed, such as "ANumber".
    [[noreturn]] static void FailValue(const any& value, const char* needed);
    // For the status that a member of an object gave.
    [[noreturn]] static void FailMember(const QarUnicodeString& name, HRESULT status,
                                        std::span<const any> arguments = {});
    // As the user may find them in the script.
    static QarUnicodeString ShowArguments(std::span<const any> arguments);

    // 1 is the first line of the complete text.
    int GetErrorLine() const { return line_; }
    void SetErrorLine(int line) { line_ = line; }
    // By which scripts tell apart what has failed. 0 is none.
    int GetNumber() const { return number_; }
    // Name of the program that was run.
    const QarUnicodeString& GetProgram() const { return program_; }
    void SetProgram(const QarUnicodeString& name) { program_ = name; }

  private:
    int line_ = 0, number_ = 0;
    QarUnicodeString program_;
};
