/*
 * Fills message patterns with argument values, shows them to the user, and registers Trace,
 * Message and Question. Message and Question both start with QarZebBuildMessageText and show
 * nothing if it returns no text. Message then either shows the text at once or, inside a relation
 * that is not being recorded, leaves it to ShowLater. Question waits for the answer and writes it
 * into its result.
 */
#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarIJuxReaction.h"
#include "QarIZebInst.h"
#include "QarIZebRelation.h"
#include "QarJuxRecServices.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarUserHandler.h"
#include "QarZebBuiltins.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebMessageText.h"
#include "QarZebParmServices.h"
#include "QarZebShowArgument.h"
#include "QarZebTextOperations.h"
#include "QarZebTraceFunction.h"
#include "QarZebValueServices.h"

// Position is the place of the pattern in the list, counted from 1; the values follow it. In the
// pattern "|" starts a new line and "#" takes the next value. The pattern "a#|b#" with 1, 2 and 3
// gives "a1" and, on the next line, "b23".
std::optional<QarUnicodeString> QarZebBuildMessageText(QarListValQarBaseUnknown_var* arguments, int position,
                                                       const char* function, const QarZebEvalContext* context)
{
    const int count = arguments->Size();
    // A call with too few arguments ends in the same error as an unset pattern.
    const QarIZebParm_var message = position <= count ? (*arguments)[position] : QarBaseUnknown_var();
    if (!message || !message->IsSet()) {
        const QarUnicodeString error = QarGetNlsString(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName,
                                                       "ArgumentNULL", {QarNumberText(position), function});
        QarDuvEvaluationError(context, error).Throw();
        return std::nullopt;
    }
    const QarUnicodeString text = message->Value()->AsString();
    std::u16string built;
    int next = position + 1;
    // Values go straight into the built text and are not scanned, so a "#" or "|" inside a value
    // is shown as it is. The length is tested after each value.
    const auto canShowNext = [&] {
        built += QarZebShowArgument((*arguments)[next++], context).Units();
        return !QarZebIsTooLong(built, context);
    };
    for (const char16_t character : text.Units()) {
        // A "#" for which no value is left stays in the text.
        if (character == u'|')
            built += u'\n';
        else if (character != u'#' || next > count)
            built += character;
        else if (!canShowNext())
            return std::nullopt;
    }
    // Values without a "#" of their own are added at the end, so none is lost.
    while (next <= count)
        if (!canShowNext()) return std::nullopt;
    return QarUnicodeString(std::u16string_view(built));
}

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

QarUnicodeString Title(const char* key) { return QarGetNlsString("QarDTEvaluators", key); }

// A relation that is updated again and again shows the messages of its last run, when the user can look.
void ShowLater(const QarISpecObject_var& relation, const QarUnicodeString& text, const QarUnicodeString& title,
               const QarUnicodeString& key)
{
    const auto root = QarZebParmServices::GetLocalLiteralsRoot(relation, NULL_var);
    const QarUnicodeString path = QarZebParmServices::GetObjectPathname(relation, root);
    QarZebValueServices::AddDelayedMessage(NULL_var, path, text, title, "I", 1,
                                           QarZebValueServices::KeyInRun(key, relation), relation, 0);
}

void Message(Arguments* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const auto text = QarZebBuildMessageText(arguments, 1, "Message", context);
    if (!text) return;
    // The context may be null. Without a relation there is no later run to wait for.
    const QarISpecObject_var relation = context ? context->Relation() : QarIZebRelation_var();
    if (!relation) return QarShowInformation(*text, Title("Message"), "Info");

    const QarUnicodeString title = QarNameOfText(relation) + " : " + Title("Message");
    if (QarJuxRecServices::GetRecordVersion() >= 1 || QarJuxRecServices::IsRecording()) {
        // Sets the version that the test above looks for.
        QarJuxRecServices::SetRecordVersion(1);
        return QarShowInformation(*text, title, "Info");
    }
    // Uses the pattern before it is filled, so "x = #" keeps its key when the value changes from
    // run to run. The loop identifier is added to tell apart the rounds of a loop. The pattern is
    // known to be set, since the text was built from it.
    const QarUnicodeString key =
        QarIZebParm_var((*arguments)[1])->Value()->AsString() + QarZebExprServices::ComputeLoopIdentifier();
    ShowLater(relation, *text, title, key);
}

void Question(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const auto text = QarZebBuildMessageText(arguments, 1, "Question", context);
    if (!text) return;
    // Asks at once, even in a relation, because the result depends on the answer.
    const int answer = QarAskQuestion(*text, Title("Question"), "Question");
    // Any answer other than Yes counts as false.
    result->Valuate(QarZeb::Boolean(answer == QarUserHandler::Yes));
}
} // namespace

void QarZebAddMessageFunctions()
{
    constexpr auto Function = QarIZebSignature::FunctionMode;
    constexpr auto Dialog = DialogQuality;
    constexpr auto Repeats = QarZebTrait::RepeatsLast, Acts = QarZebTrait::Acts;
    const QarIZebType_var &text = QarParmDictionary::StringType, &integer = QarParmDictionary::IntegerType,
                          &boolean = QarParmDictionary::BooleanType, &none = QarParmDictionary::VoidType;
    const QarZebBuiltinArgument values = {"argument", QarZebContext::AtomType};

    // The pattern comes first in Message and Question, which matches the position 1 that their
    // bodies pass on; in Trace the level precedes it. Repeats lets the last argument occur many
    // times.
    QarZebAddBuiltins(
        "QarPackageMethodMessage",
        {{"Trace", Function, {{"level", integer}, {"message", text}, values}, none, &QarZebTrace, Dialog, Repeats},
         {"Message", Function, {{"message", text}, values}, none, &Message, Dialog, Repeats},
         {"Question", Function, {{"question", text}, values}, boolean, &Question, Dialog, Repeats | Acts}});
}
