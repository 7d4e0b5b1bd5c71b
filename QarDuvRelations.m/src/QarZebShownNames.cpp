/*
 * Gives the arguments of a relation names that tell them apart. The constructor finds names that
 * are shared, hidden by the text's own names or misleading for the publisher, and puts references
 * in their place where it can. The entries of names_ match those of arguments_ by place, and
 * alike_ and referred_ hold such places, so CompareNames has to run again after names change.
 */
#include "QarZebShownNames.h"

#include "QarZebLanguageErrors.h"
#include "QarZebParameterPath.h"
#include "QarZebParmServices.h"
#include "QarZebRelation.h"
#include "QarZebValueServices.h"

#include <algorithm>

QarZebShownNames::QarZebShownNames(std::vector<Argument> arguments, const QarZebOwnNames& own,
                                   const QarIParmPublisher_var& publisher)
    : arguments_(std::move(arguments)), own_(own)
{
    CompareNames();
    for (std::size_t place = 0; place < arguments_.size(); ++place) {
        Argument& argument = arguments_[place];
        const QarISpecObject_var parameter = QarZebBehindLink(argument.parameter);
        // The search needs alike_ in ascending order, as CompareNames fills it. Both it and names_
        // stay as they were during the loop, so of two parameters named Length the second is still
        // seen as alike after the first has its reference.
        const bool isAlike = std::ranges::binary_search(alike_, static_cast<int>(place));
        const bool misleads = !argument.isOfLaw && QarZebMeansAnother(names_.Keys()[place], parameter, publisher);
        if (!isAlike && !misleads) continue;
        const QarUnicodeString reference = QarZebReferenceTo(parameter, publisher);
        // Without a reference the argument keeps its name, and stays in alike_ if it was there.
        if (!reference.GetLengthInChar()) continue;
        argument.name = reference;
        argument.isReference = QarZebLengthOfLead(reference.Units()) > 0;
        referred_.push_back(static_cast<int>(place));
    }
    if (!referred_.empty()) CompareNames();
}

void QarZebShownNames::CompareNames()
{
    QarZebKeyIndex<QarUnicodeString> names;
    std::vector<int> firsts;
    std::vector<bool> areShared(arguments_.size());
    names_.Shorten(0);
    for (const Argument& argument : arguments_) {
        // A reference is entered as an empty name, which keeps the places in step. Find never
        // looks for an empty name.
        names_.Add(argument.isReference ? "" : QarZebValueServices::SuppressBackQuote(argument.name));
        names.Add(argument.name);
        const int first = names.Find(argument.name);
        firsts.push_back(first);
        // Sharing is noted at the first place of a name. For the names A, B, A with two different
        // parameters called A, firsts is 0, 1, 0 and areShared[0] is set, so alike_ becomes 0, 2.
        // One parameter given twice under the same name isn't alike.
        if (!QarZebRelation::AreSame(arguments_[first].parameter, argument.parameter)) areShared[first] = true;
    }
    alike_.clear();
    for (std::size_t place = 0; place < firsts.size(); ++place) {
        const Argument& argument = arguments_[place];
        // A variable or constant of the text itself hides a parameter of the same name.
        const bool isHidden =
            argument.parameter && (own_.variables.Locate(argument.name) || own_.constants.Locate(argument.name));
        if (isHidden || areShared[firsts[place]]) alike_.push_back(static_cast<int>(place));
    }
}

QarListValQarUnicodeString QarZebShownNames::All() const
{
    QarListValQarUnicodeString names;
    for (const Argument& argument : arguments_) names.Append(argument.name);
    return names;
}

QarUnicodeString QarZebShownNames::ReferenceTo(const QarIZebParm_var& parameter) const
{
    // Only arguments renamed by the constructor are searched, so for others the result is empty.
    const auto isIt = [&](int place) { return QarZebRelation::AreSame(arguments_[place].parameter, parameter); };
    const auto found = std::ranges::find_if(referred_, isIt);
    return found == referred_.end() ? QarUnicodeString() : arguments_[*found].name;
}

bool QarZebShownNames::IsSet(const QarIZebParm_var& parameter) const
{
    return std::ranges::any_of(arguments_, [&](const Argument& argument) {
        return argument.mode & QarIZebArg::Out && QarZebRelation::AreSame(argument.parameter, parameter);
    });
}

std::vector<QarZebShownNames::Argument> QarZebShownNames::Find(const QarUnicodeString& name, QarNameForm form) const
{
    const int first = name.GetLengthInChar() ? names_.Find(name, form) : -1;
    if (first < 0) return {};
    std::vector<Argument> found = {arguments_[first]};
    // The form counts for the first match only. Further ones must have exactly the same entry in
    // names_.
    for (const int place : alike_)
        if (place != first && names_.Keys()[place] == names_.Keys()[first]) found.push_back(arguments_[place]);
    return found;
}

void QarZebShownNames::TellAllApart()
{
    for (const int place : alike_)
        if (Argument& argument = arguments_[place]; argument.parameter)
            argument.name = "#" + QarNumberText(place + 1) + "_";
    CompareNames();
    areToldApart_ = true;
}

bool QarZebShownNames::IsOfVariable(const QarUnicodeString& name) const
{
    // Before TellAllApart has run the answer is false for every name.
    return areToldApart_ && own_.variables.Locate(QarZebValueServices::AsWritten(name));
}

void QarZebShownNames::RefuseAlike(const QarUnicodeString& name, int line) const
{
    // The name must be one that Find knows, since the first of its results is used below without a
    // check.
    const std::vector<Argument> alike = Find(name, QarNameForm::Any);
    std::vector<QarIParmPublisher_var> roots;
    for (const Argument& argument : alike)
        roots.push_back(QarZebParmServices::GetRootFather(QarZebRelation::FeatureBehind(argument.parameter)));
    // An argument without a root doesn't count as coming from another document.
    const auto isOther = [&](const QarIParmPublisher_var& root) { return root && !(root == roots.front()); };
    QarUnicodeString withRoot;
    if (roots.front() && std::ranges::any_of(roots, isOther)) {
        const QarUnicodeString path = alike.front().parameter->RelativeName(roots.front());
        const QarUnicodeString advised = "Skeleton\\" + QarZebValueServices::SuppressBackQuote(path);
        // The longer name is advised only if no argument answers to it already. Otherwise withRoot
        // stays empty and the plainer message is chosen.
        const bool isTaken = !Find(advised, QarNameForm::Any).empty(); // documents may have one template
        if (!isTaken) withRoot = QarZebValueServices::AsWritten(advised);
    }
    const char* key = withRoot.GetLengthInChar() ? "NameSharedByDocuments" : "NameShared";
    QarZebCatalogParseError("QarZebErrors", key, {name, withRoot}, line).Throw();
}
