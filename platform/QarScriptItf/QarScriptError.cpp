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

void QarScriptError::FailMember(const QarUnicodeString& name, HRESULT status, std::size_t count)
{
    switch (status) {
    case DISP_E_MEMBERNOTFOUND:
        Fail("NoSuchMember", {name});
    case DISP_E_BADPARAMCOUNT:
        Fail("MemberArgumentCount", {name, QarUnicodeString::BuildFromNum(count, "%d")});
    case DISP_E_TYPEMISMATCH:
        Fail("TypeMismatch");
    case DISP_E_OVERFLOW:
        Fail("Overflow");
    case DISP_E_EXCEPTION:
        if (const QarVar<QarError> reason = QarTake(QarGetLastError(status)))
            throw ThrowSmartPtr(QarMake<QarScriptError>(reason->GetNLSDiagnostic()));
        [[fallthrough]];
    default:
        Fail("MemberFailed", {name, QarUnicodeString::BuildFromNum(status, "%x")});
    }
}
