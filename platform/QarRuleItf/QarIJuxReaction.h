#pragma once

#include "QarIAlias.h"
#include "QarIJuxAction.h"
#include "QarISpecObject.h"

// Runs an action when an event happens to its sources. A change takes effect when the reaction gets its place, and then
// with the next Restore of QarIParmRestore. Operations fail only without access to the attributes.
class QarIJuxReaction : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxReaction)

    // 0: reacts to events of the sources, 1: to those of the owner.
    virtual HRESULT SetReactionType(int type) = 0;
    virtual HRESULT SetSourceList(const QarListValQarBaseUnknown_var& sources) = 0;
    virtual HRESULT SetTypeSource(const QarUnicodeString& type) = 0;
    // "ValueChange" of a parameter, "Update (MechanicalFeature: Feature): VoidType", "AttributeModification:" with the
    // attribute's name, or another event's signature, as in "Instantiation (feature: Feature): VoidType". Any other
    // text is taken, too, but never happens.
    virtual HRESULT SetEventToReact(const QarUnicodeString& event) = 0;
    virtual HRESULT SetAction(const QarISpecObject_var& action) = 0;
    virtual HRESULT GetReactionType(int& type) = 0;
    // New list.
    virtual HRESULT GetSourceList(QarListValQarBaseUnknown_var*& sources) = 0;
    virtual HRESULT GetTypeSource(QarUnicodeString& type) = 0;
    virtual HRESULT GetEventToReact(QarUnicodeString& event) = 0;
    virtual HRESULT GetAction(QarISpecObject_var& action) = 0;
};

// The action that belongs to the reaction. Null for one that others may call by its name, as a script of the document.
inline QarISpecObject_var QarOwnActionOf(const QarIJuxReaction_var& reaction)
{
    QarISpecObject_var action;
    if (!reaction || FAILED(reaction->GetAction(action)) || !action) return NULL_var;
    return action->GetFather() == reaction ? action : QarISpecObject_var();
}

// The reaction that runs the relation. Null for what is no action, or runs by itself.
inline QarIJuxReaction_var QarReactionOf(const QarISpecObject_var& relation)
{
    return QarIJuxAction_var(relation) ? relation->GetFather() : QarISpecObject_var();
}

// How the user calls a relation, action or script: an action goes by the name of the reaction that runs it.
inline QarUnicodeString QarNameOfText(const QarISpecObject_var& text)
{
    const QarIJuxReaction_var reaction = QarReactionOf(text);
    return reaction ? QarAliasOf(reaction) : QarAliasOf(text);
}
