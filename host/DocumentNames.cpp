#include "DocumentNames.h"

#include "ParameterText.h"
#include "QarIAlias.h"
#include "QarIJuxReaction.h"
#include "QarIParmPublisher.h"
#include "QarZebChildParameter.h"
#include "QarZebParameterPath.h"
#include "QarZebSpelling.h"

static std::string KindOf(const QarISpecObject_var& feature)
{
    return QarIZebParm_var(feature)       ? "a parameter"
           : QarIJuxAction_var(feature)   ? "an action"
           : QarIJuxReaction_var(feature) ? "a reaction"
           : QarIZebRelation_var(feature) ? "a relation"
           : QarIJuxVBScript_var(feature) ? "a script"
                                          : "a set";
}

Refused DocumentNames::Missing(const std::string& kind, const QarUnicodeString& name) const
{
    QarZebSpelling spelling(name);
    QarListValQarISpecObject_var named = relations_.All();
    QarIParmPublisher_var(root_)->GetDirectChildren(QarIZebParm::ClassName(), named);
    for (const QarISpecObject_var& feature : named) spelling.Compare(feature->GetDisplayName());
    for (const QarISpecObject_var& script : scripts_.All()) spelling.Compare(QarAliasOf(script));
    const QarUnicodeString meant = spelling.Found();
    return Refused("there is no " + kind + " " + InQuotes(name) +
                   (meant.GetLengthInChar() ? "; write: " + InCommand(meant) : "").CastToCharPtr());
}

QarIZebParm_var DocumentNames::FindParameter(const QarUnicodeString& name) const
{
    return QarZebFindByPath(root_, name);
}

QarIZebParm_var DocumentNames::GetParameter(const QarUnicodeString& name) const
{
    if (const QarIZebParm_var parameter = FindParameter(name)) return parameter;
    if (const QarISpecObject_var other = Find(name))
        throw Refused(InQuotes(name) + " is " + KindOf(other) +
                      ", no parameter: \"relations\" prints its text, \"modify\" changes it");
    throw Missing("parameter", name);
}

QarISpecObject_var DocumentNames::Find(const QarUnicodeString& name) const
{
    const QarISpecObject_var parameter = FindParameter(name);
    if (parameter && !QarIZebRelation_var(parameter->GetFather())) return parameter;
    const QarISpecObject_var relation = relations_.Find(name);
    return relation ? relation : QarISpecObject_var(scripts_.Find(name));
}

QarISpecObject_var DocumentNames::Get(const QarUnicodeString& name) const
{
    const QarISpecObject_var feature = Find(name);
    if (!feature) throw Missing("parameter, relation or script", name);
    return feature;
}

QarISpecObject_var DocumentNames::GetRelation(const QarUnicodeString& name) const
{
    const QarISpecObject_var relation = relations_.Find(name);
    if (!relation) throw Missing("relation", name);
    return relation;
}

QarIDesignTable_var DocumentNames::GetTable(const QarUnicodeString& name) const
{
    const QarIDesignTable_var table = relations_.Find(name);
    if (!table) throw Missing("design table", name);
    return table;
}

void DocumentNames::CheckIsFree(const QarUnicodeString& name) const
{
    QarISpecObject_var feature = Find(name);
    if (!feature) feature = QarZebFindKnowledgeObjectBelow(root_, name); // texts name it, too
    if (!feature) return;
    throw Refused("there is " + KindOf(feature) + " " + InQuotes(name) + " already");
}
