/*
 * Answers two questions about a parameter, as lines of text: where its value comes from, and what
 * a change of it would reach. How puts together the driver, whatever sets the parameter now and
 * then, and the inputs that a QarSolversMediator finds; WhatIf prints what ReachedFrom gets from
 * such a mediator. Each query makes its own mediator, which has to be prepared for its direction,
 * then asked, then read.
 */
#include "DocumentInspection.h"

#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarIJuxActivable.h"
#include "QarIJuxReaction.h"
#include "QarIJuxVBScript.h"
#include "QarIParmPublisher.h"
#include "QarISpecAttribute.h"
#include "QarIZebCheck.h"
#include "QarSolversMediator.h"
#include "QarZebExprServices.h"
#include "QarZebParmServices.h"
#include "QarZebRelation.h"
#include "QarZebRelationNeighbours.h"
#include "QarZebSpecKeys.h"
#include "WhatCanRun.h"

#include <memory>

namespace
{
constexpr auto DriverOf = &QarJUXInspectorHowAgent::DriverOf;

bool IsActive(const QarIJuxActivable_var& reaction)
{
    // A query that fails counts as inactive, so such a reaction isn't listed.
    int isActive = 0;
    return SUCCEEDED(reaction->IsActivated(isActive)) && isActive;
}

// Actions, and reactions that are active, set parameters without computing them all the time. So do rules that add
// items to a list, or run an action that sets its argument.
QarListValQarISpecObject_var NowAndThenSetBy(const QarISpecObject_var& parameter)
{
    QarListValQarISpecObject_var found;
    for (QarZebRelation* writer : QarZebAllWritersOf(parameter)) {
        // A writer that computes the parameter is left out here, as it isn't one that sets it now
        // and then. An action stays in even if the parameter is its output, because it works only
        // when it is run.
        const bool isAction = !!QarIJuxAction_var(writer), computes = QarZebRelation::IsOutput(*writer, parameter);
        if (computes && !isAction) continue;
        const QarISpecObject_var reaction = QarReactionOf(writer);
        // Where a reaction holds the writer, the reaction's state decides and the reaction is
        // listed in its place. Otherwise an action is always listed, and another relation only
        // while it is activated.
        if (reaction ? IsActive(reaction) : isAction || writer->IsActivated())
            found.Append(reaction ? reaction : QarISpecObject_var(writer));
    }
    return found;
}

// Asked without a list of parameters to watch, it looks only at what the answer needs.
QarVar<QarSolversMediator> MakeMediator(const QarISpecObject_var& root)
{
    return QarMake<QarSolversMediator>(QarZebParmServices::GetDocument(root), nullptr);
}
} // namespace

// The result of a check is told as the check.
static QarUnicodeString Show(const QarIZebParm_var& parameter)
{
    const QarISpecObject_var driver = DriverOf(parameter);
    return PrintedLine(QarIZebCheck_var(driver) ? driver : QarISpecObject_var(parameter));
}

DocumentInspection::Lines DocumentInspection::How(const QarIZebParm_var& parameter) const
{
    Lines lines;
    const QarISpecObject_var driver = DriverOf(parameter);
    if (driver) lines.push_back(ShowWhatRuns(driver, root_));
    for (const QarISpecObject_var& other : NowAndThenSetBy(parameter)) lines.push_back(ShowWhatRuns(other, root_));
    const QarVar<QarSolversMediator> mediator = MakeMediator(root_);
    mediator->PrepareHowOnly();
    mediator->How(parameter);
    QarListValQarBaseUnknown_var inputs;
    mediator->GetHowResults(&inputs);
    for (const QarIZebParm_var input : inputs) {
        // An input that is a feature itself gets a line with its value. Others stand for an object
        // that runs, and the driver is skipped among them because its line is there already.
        const QarISpecObject_var object = QarZebExprServices::ObjectIn(input);
        if (QarISpecObject_var(input))
            lines.push_back(Show(input));
        else if (object != driver && (QarIJuxActivable_var(object) || QarIJuxVBScript_var(object)))
            lines.push_back(ShowWhatRuns(object, root_));
    }
    return lines;
}

QarListValQarBaseUnknown_var DocumentInspection::ReachedFrom(const QarIZebParm_var& parameter) const
{
    const QarVar<QarSolversMediator> mediator = MakeMediator(root_);
    mediator->PrepareWhatIfOnly();
    mediator->WhatIf(parameter);
    QarListValQarBaseUnknown_var reached;
    mediator->GetWhatIfResults(&reached);
    return reached;
}

DocumentInspection::Lines DocumentInspection::WhatIf(const QarIZebParm_var& parameter) const
{
    Lines lines, checks;
    // The parameter itself is left out, should the mediator return it. Checks are gathered apart
    // and appended below, so both groups keep the order in which they were reached.
    for (const QarIZebParm_var other : ReachedFrom(parameter))
        if (other != parameter) (QarIZebCheck_var(DriverOf(other)) ? checks : lines).push_back(Show(other));
    lines.insert(lines.end(), checks.begin(), checks.end());
    return lines;
}
