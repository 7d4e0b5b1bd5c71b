#include "DocumentNames.h"

#include "DocumentTables.h"
#include "ParameterText.h"
#include "QarIJuxReaction.h"
#include "QarIParmPublisher.h"
#include "QarZebChildParameter.h"
#include "QarZebContext.h"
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

// "Check.1\Severity, Check.1\Activity, Check.1\warning": the parameters of a relation, as commands write them.
static std::string TellSettable(const QarISpecObject_var& relation)
{
    const QarUnicodeString place = relation->GetDisplayName() + "\\";
    QarListValQarISpecObject_var parameters;
    QarIParmPublisher_var(relation)->GetDirectChildren(QarIZebParm::ClassName(), parameters);
    QarUnicodeString all;
    for (const QarIZebParm_var parameter : parameters)
        if (!parameter->IsReadOnly()) all += (all.GetLengthInChar() ? ", " : "") + place + parameter->Name();
    // A check has its message only once somebody wants to write it.
    const bool isCheck = QarIZebRelation_var(relation)->Type() == QarZebContext::RelationExpCtrType;
    if (isCheck && all.SearchSubString("\\warning") < 0) all += ", " + place + "warning";
    return all.CastToCharPtr();
}

std::string DocumentNames::TellParametersOfRelation(const QarUnicodeString& name) const
{
    constexpr std::u16string_view signs = u"\\/. "; // that a user may put between the two names
    const std::u16string_view whole = name.Units();
    for (const QarIZebRelation_var relation : relations_.All()) {
        const std::size_t length = relation ? relation->Name().Units().size() : 0;
        const bool goesOn = length && length < whole.size() && signs.find(whole[length]) != signs.npos;
        if (goesOn && whole.starts_with(relation->Name().Units())) return TellSettable(relation);
    }
    return "";
}

Refused DocumentNames::Missing(const std::string& kind, const QarUnicodeString& name, const std::string& wayOut) const
{
    const std::size_t last = name.Units().rfind(u'\\') + 1; // of a path
    const QarUnicodeString place(name.Units().substr(0, last));
    QarZebSpelling spelling(QarUnicodeString(name.Units().substr(last)));
    for (const QarUnicodeString& like : QarZebFindLikeNames(root_, spelling))
        if (FindParameter(place + like) || Find(place + like)) spelling.Compare(like);
    const QarUnicodeString meant = spelling.Found();
    const std::string ofRelation = TellParametersOfRelation(name);
    return Refused("there is no " + kind + " " + InQuotes(name) +
                   (meant.GetLengthInChar() ? std::string("; write: ") + InCommand(place + meant).CastToCharPtr()
                    : !ofRelation.empty()   ? ", but " + ofRelation
                    : last                  ? "; \"relations\" lists all relations"
                                            : wayOut));
}

QarIZebParm_var DocumentNames::FindParameter(const QarUnicodeString& name) const
{
    return QarZebFindByPath(root_, name);
}

QarIZebParm_var DocumentNames::GetParameter(const QarUnicodeString& name, const std::string& wayOut) const
{
    if (const QarIZebParm_var parameter = FindParameter(name)) return parameter;
    if (const QarISpecObject_var other = Find(name))
        throw Refused(InQuotes(name) + " is " + KindOf(other) +
                      ", no parameter: \"relations\" prints its text, \"modify\" changes it");
    throw Missing("parameter", name, wayOut);
}

QarIZebParm_var DocumentNames::GetSettable(const QarUnicodeString& name) const
{
    if (const QarIZebParm_var parameter = FindParameter(name)) return parameter;
    const QarIZebRelation_var relation = relations_.Find(name);
    const std::string ofRelation = relation ? TellSettable(relation) : "";
    if (ofRelation.empty()) return GetParameter(name);
    throw Refused(InQuotes(name) + " has no value of its own, but " + ofRelation);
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
    const QarIZebRelation_var meant = table ? NULL_var : FindTableOn(name, root_);
    if (!table)
        throw Missing("design table", name, meant ? "; write: " + std::string(meant->Name().CastToCharPtr()) : "");
    return table;
}

void DocumentNames::CheckIsFree(const QarUnicodeString& name, const std::string& wayOut) const
{
    QarISpecObject_var feature = Find(name);
    if (!feature) feature = QarZebFindKnowledgeObjectBelow(root_, name); // texts name it, too
    if (!feature) return;
    throw Refused("there is " + KindOf(feature) + " " + InQuotes(name) + " already" +
                  (QarIZebParm_var(feature) ? wayOut : ""));
}
