/*
 * Turns a document into sorted lines of text, one for each parameter or relation, so that two
 * states can be compared as sets. Parameters are named after the relation that owns them, and
 * numbers of copies are cut off.
 */
#include "DocumentLines.h"

#include "ParameterText.h"
#include "QarIParmPublisher.h"
#include "QarIZebRelation.h"
#include "WhatCanRun.h"

#include <regex>

std::string WithoutNumbers(const std::string& line)
{
    // "DeletedInput_a.1" and "DeletedInput_a.1.2" both become "DeletedInput_a".
    static const std::regex numbered(R"((DeletedInput_(Design table|Symmetric relation|\w+))(\.\d+x*)+)");
    return std::regex_replace(line, numbered, "$1");
}

// Empty for a parameter that belongs to something else, such as a list.
static std::string FullName(const QarIZebParm_var& parameter, const QarISpecObject_var& root)
{
    const std::string name = parameter->Name().CastToCharPtr(), last = name.substr(name.rfind('\\') + 1);
    QarISpecObject_var owner = QarISpecObject_var(parameter)->GetFather();
    if (owner == root) return last;
    while (owner && !QarIZebRelation_var(owner)) owner = owner->GetFather();
    // The search upwards stops at the nearest relation, however deep the parameter lies below it.
    return owner ? owner->GetDisplayName().CastToCharPtr() + ("\\" + last) : "";
}

Lines ValuesOf(QarDocument& document)
{
    QarListValQarISpecObject_var parameters;
    document.GetLiteralsRoot()->GetAllChildren(QarIZebParm::ClassName(), parameters);
    Lines values;
    for (const QarIZebParm_var parameter : parameters) {
        const std::string name = FullName(parameter, document.GetLiteralsRoot());
        if (!name.empty()) values.insert(WithoutNumbers(name + " = " + ShowValue(parameter).CastToCharPtr()));
    }
    return values;
}

Lines RelationsOf(QarDocument& document)
{
    Lines relations;
    for (const QarISpecObject_var& feature : WhatCanRun(document).Features())
        relations.insert(WithoutNumbers(ShowWhatRuns(feature, document.GetLiteralsRoot()).CastToCharPtr()));
    return relations;
}

std::string ValueIn(const Lines& values, const std::string& name)
{
    const std::string beginning = name + " = ";
    // In a sorted set, the first line that isn't below "a = " is the one that begins so, if there
    // is any. The " = " keeps "a1" from being taken for "a".
    const auto line = values.lower_bound(beginning);
    return line != values.end() && line->starts_with(beginning) ? line->substr(beginning.size()) : "";
}

std::string Difference(const Lines& before, const Lines& now)
{
    std::string difference;
    for (const std::string& line : before)
        if (!now.contains(line)) difference += "- " + line + "\n";
    for (const std::string& line : now)
        if (!before.contains(line)) difference += "+ " + line + "\n";
    return difference;
}
