/*
 * Turns the failures of a script into exceptions with a text for the user and a number for the
 * script. The constructor looks the key up twice, in the catalog "QarScriptError" for the text and
 * in NumberOf() for the number. The static Fail functions prepare the parameters, add what is
 * known about the cause and throw a smart pointer, so none of them returns. Values and arguments
 * pass through Shown(), which makes them readable.
 */
#include "QarScriptError.h"

#include "QarBaseDispatch.h"
#include "QarMsgCatalog.h"

#include <algorithm>

// What a damaged text has in place of a word can be as long as the text.
static QarUnicodeString Shortened(const QarUnicodeString& word)
{
    constexpr int longest = 60;
    // 60 characters stay whole; 61 become 60 and three points.
    return word.GetLengthInChar() > longest ? word.SubString(0, longest) + "..." : word;
}

// The numbers that scripts expect. Whatever an object gives as a reason has that of its failure.
static int NumberOf(std::string_view key)
{
    constexpr int failure = 440;
    // A key that is missing here gives 440 without notice, so a new key with a number of its own
    // needs an entry, spelled as in the call of Fail().
    constexpr std::pair<std::string_view, int> numbers[] = {
        {"Overflow", 6},         {"EmptyArray", 9},      {"NoSuchPlace", 9},       {"PositionCount", 9},
        {"DivisionByZero", 11},  {"OperandRounded", 11}, {"TypeMismatch", 13},     {"ValueRefused", 13},
        {"TextsAdded", 13},      {"UnitInNumbers", 13},  {"NoSuchSub", 35},        {"NoObjectInVariable", 424},
        {"ObjectRequired", 424}, {"SetRefused", 424},    {"NoSuchMember", 438},    {"MemberNotChanged", 438},
        {"MemberNotRead", 438},  {"ArgumentCount", 450}, {"ArgumentsRefused", 13},
    };
    const auto* found = std::ranges::find(numbers, key, &std::pair<std::string_view, int>::first);
    return found == std::end(numbers) ? failure : found->second;
}

QarScriptError::QarScriptError(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    number_ = NumberOf(key);
    std::vector<QarUnicodeString> words;
    std::ranges::transform(parameters, std::back_inserter(words), &Shortened);
    text_ = QarMsgCatalog::BuildMessage("QarScriptError", key, words.data(), static_cast<int>(words.size()), "");
}

void QarScriptError::Fail(const char* key, std::initializer_list<QarUnicodeString> parameters, int line)
{
    const auto error = QarMake<QarScriptError>(key, parameters);
    error->SetErrorLine(line);
    throw ThrowSmartPtr(error);
}

void QarScriptError::FailForReason(const QarUnicodeString& reason)
{
    throw ThrowSmartPtr(QarMake<QarScriptError>(reason));
}

void QarScriptError::FailName(const char* key, const QarUnicodeString& name, const char* keyOfOthers,
                              const std::vector<QarUnicodeString>& others)
{
    QarUnicodeString list;
    for (const QarUnicodeString& other : others) list += (list.GetLengthInChar() ? ", " : "") + other;
    const auto error = QarMake<QarScriptError>(key, std::initializer_list{name});
    // As a parameter of the constructor, the list would be cut after 60 characters.
    if (!others.empty()) error->text_ += " " + QarGetNlsString("QarScriptError", keyOfOthers, {list});
    throw ThrowSmartPtr(error);
}

void QarScriptError::FailCount(const QarUnicodeString& name, int count, int least, int most, int line)
{
    QarUnicodeString wanted = QarNumberText(least);
    // From 1 to 3 arguments give `1-3`, exactly 2 give `2`.
    if (most != least) wanted += "-" + QarNumberText(most);
    Fail("ArgumentCount", {name, QarNumberText(count), wanted}, line);
}

static QarUnicodeString Shown(const any& argument)
{
    if (argument->vt == VT_EMPTY) return "Empty";
    if (argument->vt == VT_NULL) return "Null";
    if (argument->vt == VT_ARRAY) return QarGetNlsString("QarScriptError", "AnArray");
    // An object is caught before the conversion below, which would ask it for its default value.
    if (argument->vt == VT_DISPATCH)
        return argument->pdispVal ? QarGetNlsString("QarScriptError", "AnObject") : QarUnicodeString("Nothing");
    any converted;
    QarUnicodeString text;
    // The flag gives True and False in words instead of -1 and 0. If the conversion fails, text
    // stays empty.
    if (SUCCEEDED(VariantChangeType(converted.Out(), &*argument, VARIANT_ALPHABOOL, VT_BSTR)))
        text.BuildFromBSTR(converted->bstrVal);
    // The quotes tell the text "5" from the number 5.
    return argument->vt == VT_BSTR ? "\"" + Shortened(text) + "\"" : text;
}

// The status alone wouldn't lead the user to a mistyped name.
static QarUnicodeString FailedCall(const QarUnicodeString& name, HRESULT status, std::span<const any> arguments)
{
    const QarUnicodeString failed =
        QarGetNlsString("QarScriptError", "MemberFailed", {name, QarUnicodeString::BuildFromNum(status, "%x")});
    if (arguments.empty()) return failed;
    return failed + " " +
           QarGetNlsString("QarScriptError", "MemberArguments", {QarScriptError::ShowArguments(arguments)});
}

QarUnicodeString QarScriptError::ShowArguments(std::span<const any> arguments)
{
    QarUnicodeString list;
    // The address tells the first argument, which has no comma before it.
    for (const any& argument : arguments) list += (&argument == arguments.data() ? "" : ", ") + Shown(argument);
    return list;
}

void QarScriptError::FailValue(const any& value, const char* needed)
{
    Fail("ValueRefused", {QarGetNlsString("QarScriptError", needed), Shown(value)});
}

void QarScriptError::FailMember(const QarUnicodeString& name, HRESULT status, std::span<const any> arguments)
{
    // The cases need no break, since the Fail functions don't return. An exception without a
    // recorded error falls through to the text with the status.
    switch (status) {
    case DISP_E_TYPEMISMATCH:
        Fail("ArgumentsRefused", {name, ShowArguments(arguments)});
    case DISP_E_OVERFLOW:
        Fail("Overflow");
    case DISP_E_EXCEPTION:
        if (const QarVar<QarError> reason = QarTake(QarGetLastError(status))) FailForReason(reason->GetNLSDiagnostic());
        [[fallthrough]];
    default:
        FailForReason(FailedCall(name, status, arguments));
    }
}
