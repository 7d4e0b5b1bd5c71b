/*
 * Keeps the one debug session of the process: an optional controller, the steps now open and the
 * level of details. Start ends any earlier session and opens a new one; from then on steps are
 * registered and unregistered, and the controller hears of each, until Flush closes what is left.
 * A sessionLevel_ of 0 means that no session runs, and registering then gives null.
 */
#include "QarZebExecutionManager.h"

#include <algorithm>
#include <memory>
#include <vector>

struct QarZebExecutionManager::Session {
    QarVar<QarZebExecutionController> controller;
    // Owns the steps, in the order of opening. A new step's depth is the number already open: with
    // two open, the third gets depth 2.
    std::vector<std::unique_ptr<QarZebExecutionStep>> steps; // the open ones
    int levelOfDetails = StepLevel3;
};

QarZebExecutionManager::Session& QarZebExecutionManager::TheSession()
{
    // Never deleted, so steps that close while the program exits still find it.
    static auto* session = new Session;
    return *session;
}

QarZebExecutionStep* QarZebExecutionManager::RegisterExecutionStep(const QarIZebType_var& type,
                                                                   const QarBaseUnknown_var& source)
{
    if (!sessionLevel_) return nullptr;
    Session& session = TheSession();
    const QarVar<QarZebExecutionController> controller = session.controller; // may end the session
    if (controller && !controller->ValidExecutionStep(type, source)) return nullptr;
    const int depth = static_cast<int>(session.steps.size());
    auto* step = new QarZebExecutionStep(type, source, depth);
    session.steps.emplace_back(step);
    if (controller) controller->RegisterExecutionStep(step);
    return step;
}

bool QarZebExecutionManager::IsOpen(const QarZebExecutionStep* step)
{
    // Compares addresses without reading the step, so it can be asked about one that Flush has
    // deleted.
    return std::ranges::any_of(TheSession().steps, [step](const auto& open) { return open.get() == step; });
}

void QarZebExecutionManager::UnregisterExecutionStep(QarZebExecutionStep* step)
{
    auto& steps = TheSession().steps;
    const auto isStep = [step](const auto& open) { return open.get() == step; };
    const auto open = std::ranges::find_if(steps, isStep);
    // Also covers null from a refused registration and steps that Flush has already closed.
    if (open == steps.end()) return;
    // Takes the step out of the list before the controller is told, yet keeps it alive until this
    // method returns.
    const std::unique_ptr<QarZebExecutionStep> closed = std::move(*open);
    steps.erase(open);
    const QarVar<QarZebExecutionController> controller = TheSession().controller;
    if (controller) controller->UnregisterExecutionStep(step);
}

void QarZebExecutionManagerInternal::Start(int level, QarZebExecutionController* controller)
{
    Flush();
    QarZebExecutionManager::TheSession().controller = controller;
    QarZebExecutionManager::sessionLevel_ = LevelOfDetails();
    // 0 keeps the level of the last session. This follows the line above because SetLevelOfDetails
    // changes sessionLevel_ only when it isn't 0.
    if (level) SetLevelOfDetails(level);
}

void QarZebExecutionManagerInternal::Flush()
{
    QarZebExecutionManager::Session& session = QarZebExecutionManager::TheSession();
    // Comes first, so that a controller called below can't register new steps.
    QarZebExecutionManager::sessionLevel_ = 0;
    auto steps = std::exchange(session.steps, {});
    const auto controller = std::exchange(session.controller, NULL_var);
    // Innermost first; each step is deleted only after the controller has heard of it.
    for (; !steps.empty(); steps.pop_back())
        if (controller) controller->UnregisterExecutionStep(steps.back().get());
}

QarVar<QarZebExecutionController> QarZebExecutionManagerInternal::Controller()
{
    return QarZebExecutionManager::TheSession().controller;
}

int QarZebExecutionManagerInternal::LevelOfDetails() { return QarZebExecutionManager::TheSession().levelOfDetails; }

void QarZebExecutionManagerInternal::SetLevelOfDetails(int level)
{
    int& levelOfDetails = QarZebExecutionManager::TheSession().levelOfDetails;
    levelOfDetails = std::clamp<int>(level, QarZebExecutionManager::StepLevel1, QarZebExecutionManager::StepLevel3);
    // Outside a session the level is only remembered for the next Start.
    if (QarZebExecutionManager::sessionLevel_) QarZebExecutionManager::sessionLevel_ = levelOfDetails;
}
