#include "QarDuvEvaluationError.h"

#include "QarAssertion.h"
#include "QarEnvironment.h"
#include "QarIAlias.h"
#include "QarIJuxReaction.h"
#include "QarIZebRelation.h"
#include "QarJuxDebugServices.h"
#include "QarMsgCatalog.h"
#include "QarZebContext.h"
#include "QarZebExecutionManager.h"
#include "QarZebExprFactory.h"
#include "QarZebStream.h"

const QarString QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName = "QarDuvEvaluationErrors";
const QarString QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName = "QarDuvEvaluationErrorsVelora";
const QarString QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName = "QarJuxEvaluationErrors";
const QarString QarDuvEvaluationError::KeyBadTypeError = "BadTypeError";
const QarString QarDuvEvaluationError::KeyUnknownError = "UnknownError";
const QarUnicodeString QarDuvEvalUpdateError::_Empty;
const int QarNewKD3Advanced = QarGetEnv("QarNewKD3Advanced") != nullptr;

namespace
{
const char* KeyFor(const QarIZebNaming_var& relation)
{
    const QarIZebType_var type = relation ? relation->Type() : QarIZebType_var();
    if (type && type == QarZebContext::RelationExpFctType) return "MainMessageFormula";
    if (type && type == QarZebContext::RelationExpPgType) return "MainMessageRule";
    if (type && type == QarZebContext::RelationExpCtrType) return "MainMessageCheck";
    return "MainMessageRelation";
}

// An action goes by the name of the reaction that runs it, and takes that name.
QarUnicodeString NameOf(const QarIZebNaming_var& relation)
{
    if (!relation) return {};
    const QarIAlias_var action = relation, reaction = QarReactionOf(relation);
    if (!action || !reaction) return relation->Name();
    action->SetAlias(reaction->GetAlias());
    return reaction->GetAlias();
}
} // namespace

QarDuvEvaluationError::QarDuvEvaluationError(const QarZebEvalContext* context, const QarUnicodeString& text)
    : QarDuvError(" ", NULL_var, QarJUXErrorSeverity::Error, " ", " "), text_(text)
{
    if (context) {
        line_ = context->GetLineno();
        relation_ = context->Relation();
        SetSource(relation_);
        QarDuvEvaluationError::Compose();
    }
    RecordStep();
}

QarDuvEvaluationError::QarDuvEvaluationError(const QarIZebNaming_var& relation, const QarUnicodeString& text)
    : QarDuvError(" ", relation, QarJUXErrorSeverity::Error, " ", " "), relation_(relation), text_(text)
{
    QarDuvEvaluationError::Compose();
}

HRESULT QarDuvEvaluationError::SetRelation(const QarIZebNaming_var& relation)
{
    if (!relation) return E_FAIL;
    relation_ = relation;
    SetSource(relation);
    Compose();
    return S_OK;
}

QarUnicodeString QarDuvEvaluationError::LineText() const
{
    return QarGetNlsString(QarDuvEvaluationErrorsVelora_CatalogName, "LineNumber",
                           {QarUnicodeString::BuildFromNum(line_, "%d")});
}

void QarDuvEvaluationError::Compose()
{
    const QarUnicodeString main =
        QarGetNlsString(QarDuvEvaluationErrors_CatalogName, KeyFor(relation_), {NameOf(relation_)});
    const QarUnicodeString summary = line_ >= 0 ? LineText() + main : main;
    if (main.GetLengthInChar()) SetSummary(summary);
    SetMessage(summary + "\n" + text_);
    if (QarZebExprFactory::IsTracingNodes()) QarZebOStream::out << "=> Evaluation Error: " << ToString() << myendl;
}

// A debug session shows the error as a step.
void QarDuvEvaluationError::RecordStep() const
{
    if (!QarZebExecutionManager::NeedToRegister(QarZebExecutionManager::StepLevel1) ||
        !QarJuxDebugServices::AreErrorsRecorded())
        return;
    QarZebExecutionManager::UnregisterExecutionStep(
        QarZebExecutionManager::RegisterExecutionStep(NULL_var, QarMake<QarDuvEvaluationError>(*this)));
}

// Raising

QarUnicodeString QarDuvEvaluationError::BadTypeText(const QarIZebType_var& given, const QarIZebType_var& declared)
{
    return QarGetNlsString(QarDuvEvaluationErrorsVelora_CatalogName, KeyBadTypeError,
                           {given->Name(), declared->Name()});
}

void QarDuvEvaluationError::RaiseInContext(const QarUnicodeString& text, const QarZebEvalContext* context)
{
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
    const QarUnicodeString text = QarMsgCatalog::BuildMessage(catalog, key, parameters, -1, "");
    QarDuvEvaluationError(QarIZebNaming_var(context ? context->Relation() : QarIZebRelation_var()), text).Throw();
}

void QarDuvEvaluationError::RaiseMethodOnNullObject(const QarUnicodeString& method, const QarIZebParm_var& object,
                                                    const QarZebEvalContext* context)
{
    const QarUnicodeString parameters[] = {method, object ? object->Name() : "??"};
    RaiseEvaluationError(QarJuxEvaluationErrors_CatalogName, "MethodOnNullObject", parameters, context);
}

void QarDuvEvaluationError::RaiseAttributeOfNullObject(const QarUnicodeString& attribute,
                                                       QarZebEvalContext::AttributeAccess access,
                                                       const QarZebEvalContext* context)
{
    const bool isRead = access == QarZebEvalContext::AttributeRead;
    RaiseEvaluationError(QarJuxEvaluationErrors_CatalogName,
                         isRead ? "ReadAttributeOnNullObject" : "WriteAttributeOnNullObject", &attribute, context);
}

QarZeb::Boolean QarDuvEvaluationError::TestAndRaiseArgumentUnsetError(int argNumber, int shift,
                                                                      QarListValQarBaseUnknown_var* l,
                                                                      const QarUnicodeString& function,
                                                                      const QarZebEvalContext* context)
{
    QAR_ASSERT(l && argNumber > 0 && argNumber <= l->Size());
    const QarIZebParm_var argument = (*l)[argNumber];
    if (argument && argument->IsSet()) return QarZeb::False;
    const QarUnicodeString parameters[] = {QarUnicodeString::BuildFromNum(shift ? argNumber - 1 : argNumber, "%d"),
                                           function};
    RaiseEvaluationError(QarJuxEvaluationErrors_CatalogName, "ArgumentNULL", parameters, context);
    return QarZeb::False;
}

// Unset values

QarDuvEvalUnsetError::QarDuvEvalUnsetError(const QarZebEvalContext* context) : QarDuvEvaluationError(context, "")
{
    QarDuvEvalUnsetError::Compose();
}

QarDuvEvalUnsetError::QarDuvEvalUnsetError(const QarIZebNaming_var& relation) : QarDuvEvaluationError(relation, "")
{
    QarDuvEvalUnsetError::Compose();
}

void QarDuvEvalUnsetError::Compose()
{
    const QarUnicodeString text = QarGetNlsString(QarDuvEvaluationErrors_CatalogName, "Unset");
    SetMessage(Line() > 0 ? LineText() + text : text);
}

QarZeb::Boolean QarDuvEvalUnsetError::Generate(QarListValQarBaseUnknown_var* arguments,
                                               const QarZebEvalContext* context, const QarUnicodeString& operation)
{
    const auto isUnset = [](const QarIZebParm_var& argument) { return argument && !argument->IsSet(); };
    if (!context || std::ranges::none_of(*arguments, isUnset)) return QarZeb::False;
    if (!operation.GetLengthInChar()) {
        QarDuvEvalUnsetError(QarIZebNaming_var(context->Relation())).Throw();
        return QarZeb::True;
    }
    const QarUnicodeString text =
        QarMsgCatalog::BuildMessage(QarDuvEvaluationErrorsVelora_CatalogName, "UnsetValueInOperation", &operation, 1,
                                    "An unset value has been used in the operation.\nThe result is unpredictable.");
    QarDuvEvaluationError(context, text).Throw();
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
    SetMessage(reason_.GetLengthInChar()
                   ? QarGetNlsString(QarDuvEvaluationErrorsVelora_CatalogName, "Update2", {reason_})
                   : QarGetNlsString(QarDuvEvaluationErrors_CatalogName, "Update"));
}
