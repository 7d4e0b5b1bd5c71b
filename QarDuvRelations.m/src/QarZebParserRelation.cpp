#include "QarZebParserRelation.h"

#include "QarErrorScope.h"
#include "QarIParmValuator.h"
#include "QarJuxServices.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarSwitchGuard.h"
#include "QarUndoHistory.h"
#include "QarZebContext.h"
#include "QarZebParseErrors.h"
#include "QarZebParsedBody.h"
#include "QarZebRelation.h"
#include "QarZebRelationJournal.h"
#include "QarZebSwitches.h"

#include <string_view>

// What is wrong with the present text matters to nobody who gives another one.
static QarZeb::Boolean IsValid(const QarIZebRelationExp_var& relation)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    return relation->CanBeEvaluated();
}

QarZebParserRelation::QarZebParserRelation(const QarIZebRelationExp_var& relation,
                                           const QarIParmPublisher_var& publisher, bool records)
    : QarZebParser(publisher, relation->Body(QarZeb::True, publisher), ::IsValid(relation)),
      relation_(relation),
      records_(records),
      isEmpty_(!body_.GetLengthInChar())
{
    NoteNames(relation);
}

QarZebParserRelation::QarZebParserRelation(const QarIZebRelationExp_var& relation)
    : QarZebParser(QarZebRelation_var(relation)->Root(), QarCast<QarZebRelationFeat>(relation)->Numbered().GetBody(),
                   ::IsValid(relation)),
      relation_(relation),
      numbered_(&QarCast<QarZebRelationFeat>(relation)->Numbered())
{
}

// Whether a number is what the text compares with. One without comparison doesn't parse anyway. A name in back quotes
// may have comparisons, too.
static bool HasNumberAtRight(const QarUnicodeString& constraint)
{
    const int afterNames = constraint.SearchSubString("`", constraint.GetLengthInChar(), 2) + 1;
    for (const char* comparison : {"==", "<=", ">=", "<>", "<", ">"}) {
        const int position = constraint.SearchSubString(comparison, afterNames);
        if (position <= 0) continue;
        const QarUnicodeString right =
            constraint.SubString(position + static_cast<int>(std::string_view(comparison).size()), -1);
        double value = 0;
        return QarJuxServices::IsNumerical(right.Strip(4, '\r').Strip(4, '\n').Strip(1, ' '), value);
    }
    return true;
}

QarZeb::Boolean QarZebParserRelation::Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var* candidates)
{
    // Numbers go on to mean the same parameters.
    const bool isPresent = numbered_ ? text == body_ : IsPresent(relation_, text, candidates);
    return Edit(text, isPresent, [&]() -> bool {
        if (numbered_) return numbered_->SetBody(text);
        return relation_->Modify(candidates, text, publisher_, QarZeb::True);
    });
}

QarZeb::Boolean QarZebParserRelation::Take(const QarZebParsedBody& text)
{
    auto* own = QarCast<QarZebRelationFeat>(relation_);
    return Edit(text.text, own && own->HasText(text), [&] { return own->TakeText(text); });
}

QarZeb::Boolean QarZebParserRelation::Edit(const QarUnicodeString& text, bool isPresent, const Reading& read)
{
    constexpr const char* catalog = "QarQufOptimizeDlg";

    if (relation_->IsNull()) return valid_ = QarZeb::False;               // deleted meanwhile
    const bool isEdited = !numbered_ && !QarJuxServices::IsParseForced(); // else an error tells it
    const bool isConstraint = QarZebExprServices::IsKind(relation_->Type(), QarZebContext::OptConstraintType);
    if (isEdited && isConstraint && !HasNumberAtRight(text)) {
        QarShowError(QarGetNlsString(catalog, "RightNumerical"), QarGetNlsString(catalog, "RightNumericalHd"), "Error");
        return valid_ = QarZeb::False;
    }
    if (!isPresent || !valid_) Apply(text, read);
    WarnOfLoop();
    return valid_;
}

void QarZebParserRelation::Apply(const QarUnicodeString& text, const Reading& read)
{
    const QarErrorScope errors(QarErrorScope::HandOn); // an evaluation that fails ends nothing here
    const bool isForced = QarJuxServices::IsParseForced();
    if (!isForced) body_ = text;
    const QarZebRelation_var relation = relation_;
    const bool wasActive = relation->IsActivated();
    const auto present = [&] { return relation_->Body(QarZeb::False, publisher_); };
    QarUnicodeString taken;
    const unsigned exchanges = QarUndoHistory::Exchanges();
    relation->Rework([&] {
        valid_ = read();
        taken = present();
    });
    if (!valid_ && !isForced) return;
    if (isEmpty_ && !relation_->IsNull()) relation->Activate();
    if (!relation_->IsNull()) {
        const bool isSettled = wasActive || isEmpty_ || isForced || relation->IsSwitchedByOthers();
        if (!isSettled) relation->MaySwitchOn(); // tells why not
        const QarSwitchGuard evaluation(QarRelEvaluation, QarRelEvaluation.isOn() && relation->IsActivated());
        CheckText();
    }
    // Whoever heard of it may have deleted the relation, or taken the text back.
    if (relation_->IsNull() || (exchanges != QarUndoHistory::Exchanges() && present() != taken)) {
        valid_ = QarZeb::False;
        return;
    }
    const bool becomesSynchronous = !QarZebVersion12 && !IsEquation() && relation->HasFeaturesInside();
    if (becomesSynchronous) relation_->SetSynchronous(QarZeb::True);
    if (!isForced && !StaysInOneContainer()) {
        valid_ = QarZeb::False;
        QarZebMeasureInProduct("", 0).Throw();
    }
    if (!valid_) return;
    NoteNames(relation_);
    if (records_) QarZebRecordEdit(relation_, text, isEmpty_, aggregationContext_ ? aggregationContext_ : publisher_);
    isEmpty_ = false;
}

// Tells what may be wrong; the relation has its text all the same.
void QarZebParserRelation::CheckText()
{
    if (!valid_ || IsEquation() || QarJuxServices::IsParseForced()) return;
    relation_->CheckMagnitude();
    QarCast<QarZebRelationFeat>(relation_)->TellOfLastValues();
}

// A relation can't measure across the parts of a product.
bool QarZebParserRelation::StaysInOneContainer() const
{
    QarIContainer_var first;
    for (const QarIZebParm_var parameter : *relation_->Parameters()) {
        QarBaseUnknown_var object;
        if (QarZebRelation::UnderlyingSpec(parameter, object)) continue;
        const QarISpecObject_var feature = object;
        const QarIContainer_var container = feature ? feature->GetFeatContainer() : QarIContainer_var();
        if (!first) first = container;
        if (container && container != first) return false;
    }
    return true;
}

// A dimension that the geometry computes may depend on what the relation does to it.
void QarZebParserRelation::WarnOfLoop() const
{
    constexpr const char* catalog = "QarZebEquationEditor";

    if (!relation_->OutParameters()->Size()) return;
    for (const QarIZebParm_var input : *relation_->InParameters()) {
        const QarISpecObject_var feature = input, father = feature ? feature->GetFather() : QarISpecObject_var();
        if (!father || !father->FindInterface(IID("QarIDimCst")) || input->Relation() != father) continue;
        return QarShowWarning(
            QarGetNlsString(catalog, "QarZebEquationEditor.LoopWarning_.Text", {input->Pathname(NULL_var)}),
            QarGetNlsString(catalog, "QarZebEquationEditor.LoopWarning_.Title"), "Warning");
    }
}
