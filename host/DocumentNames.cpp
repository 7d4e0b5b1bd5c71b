#include "DocumentNames.h"

#include "ParameterText.h"
#include "QarIJuxReaction.h"
#include "QarIParmPublisher.h"
#include "QarZebChildParameter.h"
#include "QarZebParameterPath.h"
#include "Refused.h"

static std::string KindOf(const QarISpecObject_var& feature)
{
    return QarIZebParm_var(feature)       ? "a parameter"
           : QarIJuxAction_var(feature)   ? "an action"
           : QarIJuxReaction_var(feature) ? "a reaction"
           : QarIZebRelation_var(feature) ? "a relation"
           : QarIJuxVBScript_var(feature) ? "a script"
                                          : "a set";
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
    throw Refused("there is no parameter " + InQuotes(name));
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
    if (!feature) throw Refused("there is no parameter, relation or script " + InQuotes(name));
    return feature;
}

QarISpecObject_var DocumentNames::GetRelation(const QarUnicodeString& name) const
{
    const QarISpecObject_var relation = relations_.Find(name);
    if (!relation) throw Refused("there is no relation " + InQuotes(name));
    return relation;
}

QarIDesignTable_var DocumentNames::GetTable(const QarUnicodeString& name) const
{
    const QarIDesignTable_var table = relations_.Find(name);
    if (!table) throw Refused("there is no design table " + InQuotes(name));
    return table;
}

void DocumentNames::CheckIsFree(const QarUnicodeString& name) const
{
    QarISpecObject_var feature = Find(name);
    if (!feature) feature = QarZebFindKnowledgeObjectBelow(root_, name); // texts name it, too
    if (!feature) return;
    throw Refused("there is " + KindOf(feature) + " " + InQuotes(name) + " already");
}
