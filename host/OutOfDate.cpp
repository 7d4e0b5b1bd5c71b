/*
 * Finds the parameters that wait for an update and warns of them in one sentence. Tell names all
 * of them, TellOfNew only those that weren't known at the last call of either. Both then replace
 * the known names, which are compared as printed.
 */
#include "OutOfDate.h"

#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarDocument.h"
#include "QarIZebCheck.h"
#include "QarIZebRelation.h"
#include "QarJUXInspectorHowAgent.h"
#include "QarSpecUpdate.h"
#include "QarUserStop.h"
#include "QarZebOutOfDate.h"
#include "Warn.h"

#include <algorithm>
#include <utility>

namespace
{
void Tell(const std::vector<QarUnicodeString>& names)
{
    // InBrief needs at least one name.
    if (names.empty()) return;
    const bool isOne = names.size() == 1;
    Warn(InBrief(names) + (isOne ? " is" : " are") + " out of date; to compute " + (isOne ? "it" : "them") +
         ", write 'update'");
}
} // namespace

// A check is told in place of its result.
OutOfDate::Names OutOfDate::Find() const
{
    Names names;
    for (const QarIZebParm_var parameter : QarZebFindOutOfDate(document_)) {
        const QarISpecObject_var driver = QarJUXInspectorHowAgent::DriverOf(parameter);
        names.push_back(PrintedName(QarIZebCheck_var(driver) ? driver : QarISpecObject_var(parameter)));
    }
    return names;
}

void OutOfDate::Tell()
{
    const Names names = Find();
    known_ = {names.begin(), names.end()};
    ::Tell(names);
}

void OutOfDate::TellOfNew()
{
    // Nothing is noted before this return, so the next call still finds and tells the new ones.
    if (QarUserStop::IsWanted()) return; // the user hears first what was stopped
    const unsigned marks = QarSpecUpdate::MarkChanges();
    // With the same count of changes as at the last search, the search is spared.
    if (std::exchange(marksWhenFound_, marks) == marks) return;
    const Names names = Find();
    Names others;
    std::ranges::copy_if(names, std::back_inserter(others), [&](const auto& name) { return !known_.contains(name); });
    // All names are kept, not just the new ones. One that has been updated drops out, and is told
    // again when it next gets out of date.
    known_ = {names.begin(), names.end()};
    ::Tell(others);
}
