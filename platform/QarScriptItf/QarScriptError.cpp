#include "QarScriptError.h"

#include "QarBaseDispatch.h"
#include "QarMsgCatalog.h"

#include <algorithm>
#include <vector>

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

void QarScriptError::FailCount(const QarUnicodeString& name, int count, int least, int most, int line)
{
    const auto number = [](int value) { return QarUnicodeString::BuildFromNum(value, "%d"); };
    Fail("ArgumentCount", {name, number(count), least == most ? number(least) : number(least) + "-" + number(most)},
         line);
}

static QarUnicodeString Shown(const any& argument)
{
    if (argument->vt == VT_DISPATCH) return QarGetNlsString("QarScriptError", "AnObject");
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

void QarScriptError::FailMember(const QarUnicodeString& name, HRESULT status, std::span<const any> arguments)
{
    switch (status) {
    case DISP_E_MEMBERNOTFOUND:
        Fail("NoSuchMember", {name});
    case DISP_E_BADPARAMCOUNT:
        Fail("MemberArgumentCount", {name, QarUnicodeString::BuildFromNum(arguments.size(), "%d")});
    case DISP_E_TYPEMISMATCH:
        Fail("TypeMismatch");
    case DISP_E_OVERFLOW:
        Fail("Overflow");
    case DISP_E_EXCEPTION:
        if (const QarVar<QarError> reason = QarTake(QarGetLastError(status)))
            throw ThrowSmartPtr(QarMake<QarScriptError>(reason->GetNLSDiagnostic()));
        [[fallthrough]];
    default:
        throw ThrowSmartPtr(QarMake<QarScriptError>(FailedCall(name, status, arguments)));
    }
}
