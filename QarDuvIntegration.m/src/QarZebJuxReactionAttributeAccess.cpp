#include "QarIJuxReaction.h"
#include "QarZebArgInstance.h"
#include "QarZebAttributeAccess.h"
#include "QarZebReactionChange.h"
#include "QarZebRelation.h"

#include <memory>

// What a reaction runs, and when.
class QarZebJuxReactionAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebJuxReactionAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

namespace
{
QarIZebParm_var ReadType(const QarIInstance_var& object)
{
    const QarIJuxReaction_var reaction = object;
    int type = 0;
    return reaction && SUCCEEDED(reaction->GetReactionType(type)) ? QarAttributeValue(type) : NULL_var;
}

HRESULT WriteType(const QarIInstance_var& object, const QarIValue_var& value)
{
    const QarIJuxReaction_var reaction = object;
    int type = 0;
    const HRESULT status = reaction ? value->AsInteger(type) : E_FAIL;
    return FAILED(status) ? status : reaction->SetReactionType(type);
}

// Lists, of which only the first text counts

template <HRESULT (QarIJuxReaction::*get)(QarUnicodeString&)>
QarIZebParm_var ReadText(const QarIInstance_var& object)
{
    const QarIJuxReaction_var reaction = object;
    QarUnicodeString text;
    if (!reaction || FAILED(((*reaction).*get)(text))) return NULL_var;
    return QarAttributeValue(QarListValQarBaseUnknown_var{QarAttributeValue(text)});
}

template <HRESULT (QarIJuxReaction::*set)(const QarUnicodeString&)>
HRESULT WriteText(const QarIInstance_var& object, const QarIValue_var& value)
{
    const QarIJuxReaction_var reaction = object;
    const QarIList_var texts = QarListIn(value);
    if (!reaction || !texts) return E_FAIL;
    for (int i = 1; i <= texts->GetSize(); ++i) {
        QarUnicodeString text;
        if (SUCCEEDED(QarTextOfItem(QarTake(texts->GetItem(i)), text))) return ((*reaction).*set)(text);
    }
    return E_FAIL;
}

// Its action

QarIZebParm_var ReadAction(const QarIInstance_var& object)
{
    const QarIJuxReaction_var reaction = object;
    QarISpecObject_var action;
    return reaction && SUCCEEDED(reaction->GetAction(action)) ? QarAttributeValue(QarBaseUnknown_var(action))
                                                              : NULL_var;
}

HRESULT WriteAction(const QarIInstance_var& object, const QarIValue_var& value)
{
    const QarIJuxReaction_var reaction = object;
    QarBaseUnknown_var given;
    QarISpecObject_var former;
    if (!reaction || FAILED(value->AsObject(given)) || FAILED(reaction->GetAction(former))) return E_FAIL;
    const QarISpecObject_var action = given;
    if (former == action) return S_OK;
    return action ? reaction->SetAction(action) : E_FAIL;
}

// Its sources: parameters as arguments, and other objects

QarBaseUnknown_var ItemOf(const QarBaseUnknown_var& source, const QarIInstance_var& reaction)
{
    const QarIZebParm_var parameter = source;
    if (!parameter) return source;
    return QarMake<QarZebArgInstance>(reaction, parameter, QarIZebArg::Undefined, QarZebArgInstance::PathOf(parameter));
}

// Null for what a document can't keep.
QarBaseUnknown_var SourceOf(const QarBaseUnknown_var& item)
{
    const auto* argument = item ? QarCast<QarZebArgInstance>(item->GetImpl(0)) : nullptr;
    const QarIZebParm_var parameter = argument ? argument->parameter : QarIZebParm_var(item);
    if (!parameter) return QarISpecObject_var(item);
    QarBaseUnknown_var stored;
    QarZebRelation::UnderlyingSpec(parameter, stored);
    return stored;
}

QarIZebParm_var ReadSources(const QarIInstance_var& object)
{
    const QarIJuxReaction_var reaction = object;
    QarListValQarBaseUnknown_var* sources = nullptr;
    if (!reaction || FAILED(reaction->GetSourceList(sources)) || !sources) return NULL_var;
    const std::unique_ptr<const QarListValQarBaseUnknown_var> owned(sources);
    QarListValQarBaseUnknown_var items;
    for (const QarBaseUnknown_var& source : *sources) items.Append(ItemOf(source, object));
    return QarAttributeValue(items);
}

HRESULT WriteSources(const QarIInstance_var& object, const QarIValue_var& value)
{
    const QarIJuxReaction_var reaction = object;
    const QarIList_var items = QarListIn(value);
    if (!reaction || !items) return E_FAIL;
    QarListValQarBaseUnknown_var sources;
    for (int i = 1; i <= items->GetSize(); ++i) {
        const QarBaseUnknown_var source = SourceOf(QarTake(items->GetItem(i)));
        if (!source) return E_FAIL;
        sources.Append(source);
    }
    return reaction->SetSourceList(sources);
}

template <HRESULT (*write)(const QarIInstance_var&, const QarIValue_var&)>
HRESULT Change(const QarIInstance_var& object, const QarIValue_var& value)
{
    const HRESULT status = write(object, value);
    if (status == S_OK) QarZebFollowReactionChange(object);
    return status;
}
} // namespace

QarZebAttributeAccess::Attributes QarZebJuxReactionAttributeAccess::GetAttributes() const
{
    using Reaction = QarIJuxReaction;
    static constexpr Attribute attributes[] = {
        {"EventsToReact", ReadText<&Reaction::GetEventToReact>, Change<WriteText<&Reaction::SetEventToReact>>, true},
        {"ReactionType", ReadType, Change<WriteType>, true},
        {"TypeSource", ReadText<&Reaction::GetTypeSource>, WriteText<&Reaction::SetTypeSource>, true},
        {"ReactionAction", ReadAction, Change<WriteAction>, true},
        {"SourceList", ReadSources, Change<WriteSources>, true},
    };
    return attributes;
}
