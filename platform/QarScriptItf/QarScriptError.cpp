#include "QarScriptError.h"

#include "QarBaseDispatch.h"
#include "QarMsgCatalog.h"

#include <algorithm>

// What a damaged text has in place of a word can be as long as the text.
static QarUnicodeString Shortened(const QarUnicodeString& word)
{
    constexpr int longest = 60;
    return word.GetLengthInChar() > longest ? word.SubString(0, longest) + "..." : word;
}

QarScriptError::QarScriptError(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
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
    if (!others.empty()) error->text_ += " " + QarGetNlsString("QarScriptError", keyOfOthers, {list});
    throw ThrowSmartPtr(error);
}

void QarScriptError::FailCount(const QarUnicodeString& name, int count, int least, int most, int line)
{
    QarUnicodeString wanted = QarNumberText(least);
    if (most != least) wanted += "-" + QarNumberText(most);
    Fail("ArgumentCount", {name, QarNumberText(count), wanted}, line);
}

static QarUnicodeString Shown(const any& argument)
{
    if (argument->vt == VT_EMPTY) return "Empty";
    if (argument->vt == VT_NULL) return "Null";
    if (argument->vt == VT_ARRAY) return QarGetNlsString("QarScriptError", "AnArray");
    if (argument->vt == VT_DISPATCH)
        return argument->pdispVal ? QarGetNlsString("QarScriptError", "AnObject") : QarUnicodeString("Nothing");
    any converted;
    QarUnicodeString text;
    if (SUCCEEDED(VariantChangeType(converted.Out(), &*argument, VARIANT_ALPHABOOL, VT_BSTR)))
        text.BuildFromBSTR(converted->bstrVal);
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
    for (const any& argument : arguments) list += (&argument == arguments.data() ? "" : ", ") + Shown(argument);
    return list;
}

void QarScriptError::FailValue(const any& value, const char* needed)
{
    Fail("ValueRefused", {QarGetNlsString("QarScriptError", needed), Shown(value)});
}

void QarScriptError::FailMember(const QarUnicodeString& name, HRESULT status, std::span<const any> arguments)
{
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
