#include "QarErrorScope.h"

#include "QarIAlias.h"
#include "QarZebValueServices.h"

// Never destroyed: objects in static storage may still evaluate something after `main`.
QarErrorScope::Errors& QarErrorScope::errors_ = *new Errors;
QarErrorScope* QarErrorScope::innermost_ = nullptr;

namespace
{
bool IsBlank(const QarUnicodeString& text) { return text.Strip(4, ' ').GetLengthInChar() == 0; }

// Of whatever goes wrong in here nobody hears: a scope closes in a destructor, and the error could cause itself.
QarUnicodeString NameOf(const QarBaseUnknown_var& object)
{
    const QarErrorScope quiet(QarErrorScope::Forget);
    try {
        return QarAliasOf(object);
    } catch (const QarError::ThrowSmartPtr&) {
        return {};
    }
}

void ShowLater(const QarJUXError& error)
{
    // Whoever parses gets a copy of a parse error and tells of it.
    if (error.GetSeverity() == QarJUXErrorSeverity::Silent || error.IsAKindOf("QarZebParseException")) return;
    const QarUnicodeString text = error.ToString();
    if (IsBlank(text)) return;

    const QarBaseUnknown_var source = error.GetSource();
    QarZebValueServices::AddDelayedMessage(NULL_var, NameOf(source), text, error.GetSummary(),
                                           error.GetSeverity() == QarJUXErrorSeverity::Warning ? "W" : "E", 1, text,
                                           source ? reinterpret_cast<std::int64_t>(source->Identity()) : 0, 0);
}
} // namespace

void QarErrorScope::Settle(std::size_t end, int code)
{
    if (code == HandOn && outer_) {
        start_ = end;
        return;
    }
    const auto first = errors_.begin() + start_, last = errors_.begin() + end;
    const Errors settled(first, last);
    errors_.erase(first, last);
    if (code == Forget) return;
    for (const QarVar<QarJUXError>& error : settled) ShowLater(*error);
}
