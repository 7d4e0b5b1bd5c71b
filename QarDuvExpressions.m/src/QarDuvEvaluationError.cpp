/*
 * Builds the errors that an evaluation raises, with the line, the name of the relation and the
 * cause in their text. An error keeps these parts separately, and Compose() joins them anew when
 * SetRelation, SetLine or SetCall changes one, so a place can still be filled in after
 * construction. The static Raise functions fetch a text from a message catalog and end in
 * RaiseInContext, which picks the constructor. For an unset value, FindUntoldCause looks for the
 * operand to blame. Where an earlier error has told the cause, the context just notes the error,
 * so the user doesn't get a second text about it.
 */
#include "QarDuvEvaluationError.h"

#include "QarAssertion.h"
#include "QarEnvironment.h"
#include "QarErrorScope.h"
#include "QarFollowing.h"
#include "QarIAlias.h"
#include "QarIAttributesDescription.h"
#include "QarIInstance.h"
#include "QarIJuxReaction.h"
#include "QarIValue.h"
#include "QarIZebRelation.h"
#include "QarJuxDebugServices.h"
#include "QarMsgCatalog.h"
#include "QarZebContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExecutionManager.h"
#include "QarZebExprFactory.h"
#include "QarZebRelationKind.h"
#include "QarZebSourceText.h"
#include "QarZebStream.h"
#include "QarZebTerm.h"

const QarString QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName = "QarDuvEvaluationErrors";
const QarString QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName = "QarDuvEvaluationErrorsVelora";
const QarString QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName = "QarJuxEvaluationErrors";
const QarString QarDuvEvaluationError::KeyBadTypeError = "BadTypeError";
const QarString QarDuvEvaluationError::KeyUnknownError = "UnknownError";
const QarUnicodeString QarDuvEvalUpdateError::_Empty;
// Read once, while the globals are initialised, so a change of the variable during the run has no
// effect. The test is against null and doesn't look at the content.
const int QarNewKD3Advanced = QarGetEnv("QarNewKD3Advanced") != nullptr;

namespace
{
// Falls back to the general key in three cases: there is no relation, its type has no registered
// kind, or the kind names no failure text of its own.
const char* KeyFor(const QarIZebNaming_var& relation)
{
    const QarZebRelationKind* kind = relation ? QarZebRelationKind::Find(relation->Type()) : nullptr;
    return kind && kind->failure ? kind->failure : "MainMessageRelation";
}

// An action goes by the name of the reaction that runs it, and takes that name. The user has changed nothing then.
QarUnicodeString NameOf(const QarIZebNaming_var& relation)
{
    if (!relation) return {};
    const QarIAlias_var action = relation, reaction = QarReactionOf(relation);
    if (!action || !reaction) return relation->Name();
    const QarUnicodeString name = reaction->GetAlias();
    // Has to exist before SetAlias and lives until the return, so the renaming happens within its
    // scope. Composing a message can thus rename an action, but the comparison keeps repeated
    // calls from setting the same alias again.
    const QarFollowing following(QarFollowing::Relations);
    if (action->GetAlias() != name) action->SetAlias(name);
    return name;
}
} // namespace

// Without a context nothing is composed and the text doesn't reach the message. RaiseInContext
// therefore uses the other constructor when it has no context.
QarDuvEvaluationError::QarDuvEvaluationError(const QarZebEvalContext* context, const QarUnicodeString& text)
    : QarDuvError(" ", NULL_var, QarJUXErrorSeverity::Error, " ", " "), text_(text)
{
    if (context) {
        line_ = context->GetLineno();
        relation_ = context->Relation();
        SetSource(relation_);
        // While the base part is being constructed, a call can't reach the Compose() of a derived
        // error. The derived constructors compose again for that reason.
        QarDuvEvaluationError::Compose();
    }
    RecordStep();
}

QarDuvEvaluationError::QarDuvEvaluationError(const QarIZebNaming_var& relation, const QarUnicodeString& text)
    : QarDuvError(" ", relation, QarJUXErrorSeverity::Error, " ", " "), relation_(relation), text_(text)
{
    const QarZebEvalContext* evaluation = QarErrorScope::Evaluation();
    // The line of the running evaluation belongs to this error if the error is about the same
    // relation, or about none in particular. For another relation the line would point into the
    // wrong text, so it is left out.
    const bool isOfEvaluation = evaluation && (!relation || relation == evaluation->Relation());
    if (isOfEvaluation) line_ = evaluation->GetLineno();
    QarDuvEvaluationError::Compose();
}

// A null relation is refused and leaves the error as it was. Otherwise the source and the message
// both change, as the name of the relation and the key of its main text depend on it.
HRESULT QarDuvEvaluationError::SetRelation(const QarIZebNaming_var& relation)
{
    if (!relation) return E_FAIL;
    relation_ = relation;
    SetSource(relation);
    Compose();
    return S_OK;
}

void QarDuvEvaluationError::SetLine(int line)
{
    line_ = line;
    Compose();
}

void QarDuvEvaluationError::SetCall(const QarUnicodeString& method, int line)
{
    if (!placeInMethod_.GetLengthInChar())
        placeInMethod_ =
            QarGetNlsString(QarDuvEvaluationErrors_CatalogName, "LineOfMethod", {QarNumberText(line_), method});
    // Has to come after the place was stored, which needs the old line_. It also composes the
    // message with both.
    SetLine(line);
}

QarUnicodeString QarDuvEvaluationError::LineText() const
{
    if (line_ < 0) return {};
    return QarGetNlsString(QarDuvEvaluationErrorsVelora_CatalogName, "LineNumber", {QarNumberText(line_)});
}

void QarDuvEvaluationError::Compose()
{
    // A missing name leaves a blank.
    const QarUnicodeString main =
        QarGetNlsString(QarDuvEvaluationErrors_CatalogName, KeyFor(relation_), {NameOf(relation_)}).Strip(3, ' ');
    const QarUnicodeString summary = LineText() + main;
    // An empty main text leaves the earlier summary in place, so a bare line number doesn't become
    // the summary.
    if (main.GetLengthInChar()) SetSummary(summary);
    SetMessage(summary + "\n" + placeInMethod_ + text_);
    if (QarZebExprFactory::IsTracingNodes()) QarZebOStream::out << "=> Evaluation Error: " << ToString() << myendl;
}

// A debug session shows the error as a step.
void QarDuvEvaluationError::RecordStep() const
{
    // Does nothing unless steps of this level are being registered and the debug services record
    // errors, which spares the copy below in normal runs.
    if (!QarZebExecutionManager::NeedToRegister(QarZebExecutionManager::StepLevel1) ||
        !QarJuxDebugServices::AreErrorsRecorded())
        return;
    // The step is opened and closed at once, since an error has no duration. It gets a copy,
    // because the errors raised here are temporaries that are gone when the session shows them.
    QarZebExecutionManager::UnregisterExecutionStep(
        QarZebExecutionManager::RegisterExecutionStep(NULL_var, QarMake<QarDuvEvaluationError>(*this)));
}

// Values that aren't set

namespace
{
bool IsUnset(const QarIZebParm_var& value) { return value && !value->IsSet(); }

// A sum has no value because one of its terms has none. Null when an error says already why it has none.
QarIZebTerm_var FindUntoldCause(const QarIZebTerm_var& term)
{
    // A stack of the terms still to look at. A term without unset operands is itself the cause;
    // otherwise its unset operands take its place. In (a + b) * c with b unset, the search goes
    // from the product to the sum and ends at b.
    std::vector<QarIZebTerm_var> possible = {term};
    while (!possible.empty()) {
        const QarIZebTerm_var next = possible.back();
        possible.pop_back();
        // Drops this branch, but the others on the stack are still searched. With two unset
        // operands of which one has told its error, the other one is returned.
        if (next->Node().HasToldError()) continue;
        const std::size_t others = possible.size();
        if (const auto* operands = next->SubExpressions())
            std::ranges::copy_if(*operands, std::back_inserter(possible),
                                 [](const QarIZebTerm_var& operand) { return IsUnset(operand->Result()); });
        if (possible.size() == others) return next;
        // The last entry is taken first, so the new operands are reversed to be searched from left
        // to right. For a and b the stack ends in b, a, and a is looked at next.
        std::reverse(possible.begin() + static_cast<std::ptrdiff_t>(others), possible.end());
    }
    return NULL_var;
}
} // namespace

// Raising

QarUnicodeString QarDuvEvaluationError::BadTypeText(const QarIZebType_var& given, const QarIZebType_var& declared)
{
    // The order matters to the catalog text: the type that was given comes first, the declared one
    // second.
    return QarGetNlsString(QarDuvEvaluationErrorsVelora_CatalogName, KeyBadTypeError,
                           {given->Name(), declared->Name()});
}

void QarDuvEvaluationError::RaiseInContext(const QarUnicodeString& text, const QarZebEvalContext* context)
{
    // Without a context the relation is null too, and the constructor takes the line from the
    // innermost evaluation if one is running.
    if (context)
        QarDuvEvaluationError(context, text).Throw();
    else
        QarDuvEvaluationError(QarIZebNaming_var(), text).Throw();
}

void QarDuvEvaluationError::RaiseInContext(const QarString& catalog, const QarString& key,
                                           std::initializer_list<QarUnicodeString> parameters,
                                           const QarZebEvalContext* context)
{
    RaiseInContext(QarGetNlsString(catalog, key, parameters), context);
}

void QarDuvEvaluationError::RaiseEvaluationError(const QarString& catalog, const QarString& key,
                                                 const QarUnicodeString* parameters, const QarZebEvalContext* context)
{
    RaiseInContext(QarMsgCatalog::BuildMessage(catalog, key, parameters, -1, ""), context);
}

void QarDuvEvaluationError::RaiseEndlessText(const QarZebEvalContext* context)
{
    RaiseInContext(QarDuvEvaluationErrors_CatalogName, "EndlessText", {}, context);
}

void QarDuvEvaluationError::RaiseMethodOnNullObject(const QarUnicodeString& method, const QarIZebParm_var& object,
                                                    const QarZebEvalContext* context)
{
    const QarIZebTerm_var operand = QarZebOperandWith(object, context);
    // The object is null because something in its operand failed and has said so. Noting the error
    // marks this evaluation as failed without a second message.
    if (operand && !FindUntoldCause(operand)) return context->NoteError();
    RaiseInContext(QarJuxEvaluationErrors_CatalogName, "MethodOnNullObject", {method, QarZebNameOf(object, context)},
                   context);
}

void QarDuvEvaluationError::RaiseAttributeOfNullObject(const QarUnicodeString& attribute,
                                                       QarZebEvalContext::AttributeAccess access,
                                                       const QarZebEvalContext* context)
{
    const bool isRead = access == QarZebEvalContext::AttributeRead;
    RaiseEvaluationError(QarJuxEvaluationErrors_CatalogName,
                         isRead ? "ReadAttributeOnNullObject" : "WriteAttributeOnNullObject", &attribute, context);
}

void QarDuvEvaluationError::RaiseRefusedAttribute(const QarUnicodeString& attribute, const QarBaseUnknown_var& object,
                                                  const QarUnicodeString& objectName, const QarZebEvalContext* context)
{
    const auto* simple = static_cast<const QarZebEvalContextSimple*>(context);
    // Without this the user would get a general refusal on top of the precise reason.
    if (simple && simple->HasToldError()) return; // the object has said why
    const QarIAttributesDescription_var description = object;
    const std::unique_ptr<QarAttributeInfos> known(description ? description->FindByName(attribute) : nullptr);
    const char* key = "ReadOnlyAttribute";
    // An attribute described as writable was refused for another reason. If the object gives a
    // value for it, the new value was at fault; if it gives none, the object doesn't have the
    // attribute. In the remaining cases the key stays "ReadOnlyAttribute".
    if (known && known->IsWritable()) {
        const QarIInstance_var instance = object;
        key = QarTake(instance->GetValue(attribute)) ? "RefusedAttributeValue" : "InexistingAttribute";
    }
    RaiseInContext(QarDuvEvaluationErrors_CatalogName, key, {attribute, objectName}, context);
}

QarZeb::Boolean QarDuvEvaluationError::TestAndRaiseArgumentUnsetError(int argNumber, int shift,
                                                                      QarListValQarBaseUnknown_var* l,
                                                                      const QarUnicodeString& function,
                                                                      const QarZebEvalContext* context)
{
    // Arguments are counted from 1, and the list must hold at least argNumber of them.
    QAR_ASSERT(l && argNumber > 0 && argNumber <= l->Size());
    const QarIZebParm_var argument = (*l)[argNumber];
    if (argument && argument->IsSet()) return QarZeb::False;
    // With a shift, the first entry of the list isn't counted as an argument in the message: entry
    // 3 is then reported as argument 2.
    const QarUnicodeString parameters[] = {QarNumberText(shift ? argNumber - 1 : argNumber), function};
    RaiseEvaluationError(QarJuxEvaluationErrors_CatalogName, "ArgumentNULL", parameters, context);
    return QarZeb::False;
}

// Unset values

QarDuvEvalUnsetError::QarDuvEvalUnsetError(const QarZebEvalContext* context, const QarUnicodeString& text)
    : QarDuvEvaluationError(context, text)
{
    // With a text, the base constructor has already composed the message. Without one, the general
    // "Unset" text replaces it.
    if (!text.GetLengthInChar()) QarDuvEvalUnsetError::Compose();
}

QarDuvEvalUnsetError::QarDuvEvalUnsetError(const QarIZebNaming_var& relation) : QarDuvEvaluationError(relation, "")
{
    QarDuvEvalUnsetError::Compose();
}

void QarDuvEvalUnsetError::Compose()
{
    if (Text().GetLengthInChar()) return QarDuvEvaluationError::Compose();
    // Replaces the message alone. The summary that the base class composed stays.
    SetMessage(LineText() + PlaceInMethod() + QarGetNlsString(QarDuvEvaluationErrors_CatalogName, "Unset"));
}

// Names the value as the user wrote it. A function that no text calls names itself. Nothing when there is no more to
// tell.
static std::optional<QarUnicodeString> UnsetText(const QarIZebParm_var& unset, const QarUnicodeString& operation,
                                                 const QarZebEvalContext* context)
{
    // Without an operand in the text, the message names the operation instead. An operand whose
    // cause has been told gives no text at all, which Generate takes as a sign to look at the next
    // argument.
    if (const QarIZebTerm_var operand = QarZebOperandWith(unset, context)) {
        const QarIZebTerm_var cause = FindUntoldCause(operand);
        if (!cause) return std::nullopt;
        return QarGetNlsString("QarParamKernel", "UnsetParameter", {QarZebNameOf(*cause, context)});
    }
    return QarMsgCatalog::BuildMessage(QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName,
                                       "UnsetValueInOperation", &operation, 1,
                                       "An unset value has been used in the operation.\nThe result is unpredictable.");
}

// Returns False if there is nothing to report: no context, or no unset argument. A null argument
// doesn't count as unset here. Otherwise the first unset argument with an untold cause gives the
// error.
QarZeb::Boolean QarDuvEvalUnsetError::Generate(QarListValQarBaseUnknown_var* arguments,
                                               const QarZebEvalContext* context, const QarUnicodeString& operation)
{
    if (!context || std::ranges::none_of(*arguments, IsUnset)) return QarZeb::False;
    for (const QarIZebParm_var argument : *arguments) {
        const auto text = IsUnset(argument) ? UnsetText(argument, operation, context) : std::nullopt;
        if (!text) continue;
        QarDuvEvalUnsetError(context, *text).Throw();
        return QarZeb::True;
    }
    context->NoteError(); // that of an argument
    return QarZeb::True;
}

// Updates

QarDuvEvalUpdateError::QarDuvEvalUpdateError(const QarZebEvalContext* context, const QarUnicodeString& text)
    : QarDuvEvaluationError(context, ""), reason_(text)
{
    QarDuvEvalUpdateError::Compose();
}

QarDuvEvalUpdateError::QarDuvEvalUpdateError(const QarIZebNaming_var& relation, const QarUnicodeString& text)
    : QarDuvEvaluationError(relation, ""), reason_(text)
{
    QarDuvEvalUpdateError::Compose();
}

void QarDuvEvalUpdateError::Compose()
{
    SetMessage(LineText() + PlaceInMethod() +
               (reason_.GetLengthInChar()
                    ? QarGetNlsString(QarDuvEvaluationErrorsVelora_CatalogName, "Update2", {reason_})
                    : QarGetNlsString(QarDuvEvaluationErrors_CatalogName, "Update")));
}
