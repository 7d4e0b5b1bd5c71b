#include "QarZebParserAction.h"

#include "QarAssertion.h"
#include "QarErrorScope.h"
#include "QarIJuxAction.h"
#include "QarISpecAttrAccess.h"
#include "QarJuxServices.h"
#include "QarZebParsedBody.h"
#include "QarZebRelationFeat.h"
#include "QarZebSpecKeys.h"

#include <utility>

QarZebParserAction::QarZebParserAction(const QarIZebRelationExp_var& relation, const QarIParmPublisher_var& publisher)
    : QarZebParser(publisher, relation->Body(QarZeb::True, publisher), QarZeb::False),
      relation_(relation),
      signature_(QarISpecAttrAccess_var(relation)->GetString(QARZEB_SPECKEY_signature))
{
    QAR_ASSERT(bool(QarIJuxAction_var(relation)));
    const QarErrorScope errors(QarErrorScope::Forget); // whoever gives another text doesn't care about this one
    valid_ = relation->CanBeEvaluated();
    NoteNames(relation);
}

void QarZebParserAction::SetSignature(const QarUnicodeString& signature)
{
    if (signature == signature_) return;
    signature_ = signature;
    isSignatureChanged_ = true;
}

QarZeb::Boolean QarZebParserAction::Validate(const QarUnicodeString& text, QarListValQarBaseUnknown_var* candidates)
{
    return Edit(text, IsPresent(relation_, text, candidates), [&] {
        return QarIJuxAction_var(relation_)->ModifyAction(candidates, signature_, text, publisher_, QarZeb::True) != 0;
    });
}

QarZeb::Boolean QarZebParserAction::Take(const QarZebParsedBody& text)
{
    auto* own = QarCast<QarZebRelationFeat>(relation_);
    return Edit(text.text, own && own->HasText(text), [&] { return own->TakeText(text); });
}

QarZeb::Boolean QarZebParserAction::Edit(const QarUnicodeString& text, bool isPresent,
                                         const std::function<bool()>& read)
{
    if (relation_->IsNull()) return valid_ = QarZeb::False; // deleted meanwhile
    const bool isForced = QarJuxServices::IsParseForced();
    const bool isSignatureChanged = std::exchange(isSignatureChanged_, false);
    if (isPresent && valid_ && !isSignatureChanged && !isForced) return valid_;

    const QarErrorScope errors(QarErrorScope::HandOn); // wrong units don't make it invalid
    body_ = text;
    valid_ = read();
    if (valid_) NoteNames(relation_);
    if (valid_ && !isForced) relation_->CheckMagnitude();
    return valid_;
}
