#pragma once

#include "QarIZebParm.h"

#include <optional>
#include <stdexcept>
#include <vector>

// Parameters as the user writes them: NAME=VALUE, NAME:TYPE=VALUE or, without value, NAME:TYPE.
//
// Blanks around the three don't count. Back quotes keep what stands between them for the name, quotes for a text. What
// can't be read throws UnreadableParameter.

// Makes the parameter that a text describes. The type may be one that the engine's libraries bring; where none is
// given, the value tells it.
QarIZebParm_var ReadParameter(const QarUnicodeString& text);

// Such a text in its parts, as they are written.
struct Declaration {
    QarUnicodeString name;
    std::optional<QarUnicodeString> type, value;
};
Declaration ReadDeclaration(const QarUnicodeString& text);

// A number, true, false or a text in quotes, as a parameter without name. Null for anything else.
QarIZebParm_var ReadConstant(const QarUnicodeString& text);
// At those outside quotes and back quotes. An empty text has no parts.
std::vector<QarUnicodeString> SplitAtCommas(std::u16string_view text);

// The two sides of the first "=". Throws when there is none.
struct Assignment {
    QarUnicodeString name, value;
};
Assignment ReadAssignment(const QarUnicodeString& text);
QarUnicodeString ReadName(const QarUnicodeString& text);

// "NAME(ARGUMENTS)". Null for anything else.
struct Call {
    QarUnicodeString name, arguments;
};
std::optional<Call> ReadCall(std::u16string_view text);

// A value of that type, as parameters take it.
QarUnicodeString ReadValue(const QarIZebType_var& type, const QarUnicodeString& text);

// Says that there is no such type, and names the one that is meant, or usual ones.
std::string TellUnknownType(const QarUnicodeString& name);

// The first of these signs outside back quotes; npos for none.
std::size_t FindSign(std::u16string_view signs, std::u16string_view text);

// A name inside a message. Of many, the first ones and how many more there are.
std::string InQuotes(const QarUnicodeString& name);
std::string InQuotes(const QarListValQarUnicodeString& names);
// The first name, and the second one or how many more there are.
std::string InBrief(const std::vector<QarUnicodeString>& names);
// As commands take it: in back quotes where it has signs that mean something to them.
QarUnicodeString InCommand(const QarUnicodeString& name);
// As it stands before the text of a program: in back quotes where its end could pass for a comment in such a text,
// which would hide the true one.
QarUnicodeString BeforeProgram(const QarUnicodeString& name);
// "NAME = STATEMENTS" of a script, with ":" between those. A space does in all other texts.
QarUnicodeString StatementsInOneLine(const QarUnicodeString& script);
// A command as a shell takes it for one argument, and as messages show it: in one line. ReadCommand takes it, too, so
// that it can be typed as it is shown.
std::string AsArgument(QarUnicodeString command);
QarUnicodeString ReadCommand(const QarUnicodeString& text);
// In quotes only where a shell needs them.
std::string AsWord(const QarUnicodeString& text);

// The end of the first word in the text, up to a blank or up to any other sign.
std::size_t EndOfWord(std::u16string_view text);
std::size_t LengthOfWord(std::u16string_view text);
// Behind the bracket with which the text begins; npos when nothing closes it.
std::size_t EndOfBracket(std::u16string_view text);
// Without the blanks, and without the quotes around it.
QarUnicodeString Trimmed(std::u16string_view text);
QarUnicodeString Unquoted(const QarUnicodeString& value);

// "NAME = VALUE", and the second half alone.
QarUnicodeString ShowParameter(const QarIZebParm_var& parameter);
QarUnicodeString ShowValue(const QarIZebParm_var& parameter);

class UnreadableParameter : public std::runtime_error
{
    using std::runtime_error::runtime_error;
};
// Only the value is to blame.
struct UnreadableValue : UnreadableParameter {
    UnreadableValue(const std::string& ofReason, const QarUnicodeString& wayOut)
        : UnreadableParameter((ofReason.c_str() + wayOut).CastToCharPtr()), reason(ofReason)
    {
    }

    std::string reason;
    QarUnicodeString written, own; // the value, and how it has to be written; empty when nobody can tell that
    bool fits = false;             // what is written so
    std::string otherwise;         // what to write for a text, where it may be one
};
