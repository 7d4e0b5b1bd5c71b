/*
 * Records knowledge errors in a scope and settles them when it closes: they are forgotten, handed
 * to the scope around, or queued as delayed messages. Open scopes form a chain through outer_,
 * with the process-wide innermost_ at its head. The evaluation of the innermost scope supplies the
 * relation and line for errors that know neither.
 */
#include "QarErrorScope.h"

#include "QarIAlias.h"
#include "QarIZebRelation.h"
#include "QarTellOfFailure.h"
#include "QarZebEvalContext.h"
#include "QarZebParseException.h"
#include "QarZebValueServices.h"

QarErrorScope* QarErrorScope::innermost_ = nullptr;

namespace
{
bool IsBlank(const QarUnicodeString& text) { return text.Strip(4, ' ').GetLengthInChar() == 0; }

// Drops errors that arise here: a scope closes in a destructor, and telling such an error would call this again.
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
    // The code that has a text parsed gets a copy of a parse error, and tells the user itself.
    if (error.GetSeverity() == QarJUXErrorSeverity::Silent || error.IsAKindOf("QarZebParseException")) return;
    const QarUnicodeString text = error.ToString();
    if (IsBlank(text)) return;

    const QarBaseUnknown_var source = error.GetSource();
    // Flag 1 with the text as key makes a repeated message replace its predecessor: the same text
    // sent twice for one source stays in the queue once.
    QarZebValueServices::AddDelayedMessage(NULL_var, NameOf(source), text, error.GetSummary(),
                                           error.GetSeverity() == QarJUXErrorSeverity::Warning ? "W" : "E", 1, text,
                                           source, 0);
}
} // namespace

QarBaseUnknown_var QarErrorScope::Relation()
{
    return Evaluation() ? QarBaseUnknown_var(Evaluation()->Relation()) : NULL_var;
}

QarUnicodeString QarErrorScope::InLine(const QarUnicodeString& text)
{
    const int line = Evaluation() ? Evaluation()->GetLineno() : -1;
    return QarZebParseException::errmsg({text, line, QarZeb::False});
}

void QarErrorScope::Record(const QarJUXError& error)
{
    if (!errors_) errors_ = std::make_unique<QarRecordedErrors>();
    errors_->Add(error);
    // Handing on calls Record again on the outer scope, so its evaluation is told of the error as
    // well.
    if (evaluation_ && error.IsOfEvaluation()) evaluation_->NoteError();
}

void QarErrorScope::Settle(const QarRecordedErrors::List& errors, int code) const
{
    if (code == Forget) return;
    for (const QarVar<QarJUXError>& error : errors)
        QarTellOfFailure([&] {
            // Goes by outer_ and not by innermost_, because ErrorSettle gets here while this scope
            // is still open and innermost_ is the scope itself.
            if (code == HandOn && outer_)
                outer_->Record(*error);
            else
                ShowLater(*error);
        });
}
