/*
 * Decides whether one object may stand in for another in a reaction, and makes the exchange. Both
 * the check and the replacement turn to the reaction's action first, if it can replace, and then
 * to the reaction's own list of sources. Success in either place is enough, and it ends in a
 * restore of the reaction, which makes a new listener that hears the new objects.
 */
#include "QarIInstance.h"
#include "QarIJuxReaction.h"
#include "QarIParmRestore.h"
#include "QarIReplace.h"
#include "QarISpecAttrAccess.h"
#include "QarZebExprServices.h"
#include "QarZebParmFunctions.h"
#include "QarZebReaders.h"
#include "QarZebRecordChange.h"
#include "QarZebRelation.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"

#include <algorithm>

// Through it the suite's commands put another object in the place of a source of a reaction, or of one that its action
// uses.
class QarJuxReactionReplace : public virtual QarIReplace
{
    QAR_CLASS(QarJuxReactionReplace, QarBaseUnknown, QarIReplace)
  public:
    HRESULT IsElementValidForReplace(const QarUnicodeString& role, const QarBaseUnknown_var& element,
                                     QarUnicodeString& message, int& valid, const QarBaseUnknown_var& old) override;
    HRESULT Replace(const QarUnicodeString& role, QarBaseUnknown_var& element, const QarBaseUnknown_var& old) override;

  private:
    // The position among the sources; 0 when it is none.
    int Locate(const QarBaseUnknown_var& object) const
    {
        return QarISpecAttrAccess_var(GetImpl(0))->Locate(QARZEB_SPECKEY_sourceList, object);
    }
    bool ReplaceSource(const QarBaseUnknown_var& element, const QarBaseUnknown_var& old) const;
};
QAR_EXTENSION(QarJuxReactionReplace, "juxReaction");

// Two parameters are alike when the type of the new one is a kind of the old one's. Otherwise the
// old object must give a type, as a parameter or an instance, which the new one has to support. An
// old object that is neither has no type, so nothing is like it.
static bool IsLike(const QarBaseUnknown_var& element, const QarBaseUnknown_var& old)
{
    const QarIZebParm_var parameter = element, oldParameter = old;
    if (parameter && oldParameter) return QarZebExprServices::IsKind(parameter->Type(), oldParameter->Type());
    const QarIInstance_var instance = old;
    const QarIZebType_var type = oldParameter ? oldParameter->Type()
                                 : instance   ? QarIZebType_var(QarTake(instance->Type()))
                                              : QarIZebType_var();
    return type && element && QarZebValueServices::IsSupporting(type, element, 1);
}

HRESULT QarJuxReactionReplace::IsElementValidForReplace(const QarUnicodeString&, const QarBaseUnknown_var& element,
                                                        QarUnicodeString&, int& valid, const QarBaseUnknown_var& old)
{
    valid = 0;
    const QarIJuxReaction_var reaction = GetImpl(0);
    QarISpecObject_var action;
    if (!reaction || FAILED(reaction->GetAction(action))) return E_FAIL;
    QarUnicodeString message;
    const QarIReplace_var byAction = action;
    if (byAction && FAILED(byAction->IsElementValidForReplace("", element, message, valid, old))) return E_FAIL;
    // The action's consent is enough, even if the old object is no source.
    if (valid) return S_OK;
    valid = IsLike(element, old);
    // For an old object that isn't a source, a like element gives E_FAIL and an unlike one S_OK
    // with `valid` at 0.
    return valid && !Locate(old) ? E_FAIL : S_OK;
}

// Whether the action may use the object. Asked before replacing, since a program also accepts that for what it doesn't
// use.
static bool MayUse(const QarISpecObject_var& action, const QarBaseUnknown_var& object)
{
    // An action that is no program can't be asked for its parameters, so its own Replace decides.
    const QarIZebRelation_var program = action;
    if (!program) return true;
    QarIZebParm_var parameter;
    QarZebRelation::ParameterFromSpec(object, parameter);
    const auto isIt = [&](const QarBaseUnknown_var& used) { return QarZebRelation::AreSame(used, parameter); };
    return parameter && (std::ranges::any_of(*program->InParameters(), isIt) ||
                         std::ranges::any_of(*program->OutParameters(), isIt));
}

HRESULT QarJuxReactionReplace::Replace(const QarUnicodeString&, QarBaseUnknown_var& element,
                                       const QarBaseUnknown_var& old)
{
    const QarIJuxReaction_var reaction = GetImpl(0);
    QarISpecObject_var action;
    if (!reaction || FAILED(reaction->GetAction(action))) return E_FAIL;
    const QarIReplace_var byAction = action;
    const bool isInAction = byAction && MayUse(action, old) && SUCCEEDED(byAction->Replace("", element, old));
    // ReplaceSource stands first so that it runs even when the action has taken the element: an
    // object can be both a source and an argument of the action.
    if (!ReplaceSource(element, old) && !isInAction) return E_FAIL;
    QarIParmRestore_var(reaction)->Restore();
    return S_OK;
}

// Replaces the entries of the old source, and no others: those may lead to documents that aren't open.
bool QarJuxReactionReplace::ReplaceSource(const QarBaseUnknown_var& element, const QarBaseUnknown_var& old) const
{
    const QarISpecObject_var reaction = GetImpl(0);
    if (!element || !Locate(old)) return false;
    // Each pass replaces one entry and searches again, so sources A, B, A take two passes to
    // become C, B, C. If the new object is the old one, Locate would find it forever, hence the
    // single pass.
    do
        if (FAILED(QarZeb_ReplaceSpecObject(reaction, QARZEB_SPECKEY_sourceList, element, Locate(old)))) return false;
    while (element != old && Locate(old));
    QarZebTellReaders(reaction);
    QarZebRecordChange(reaction, QarZebChangeKind::Change, "Reaction : change SourceList");
    return true;
}
