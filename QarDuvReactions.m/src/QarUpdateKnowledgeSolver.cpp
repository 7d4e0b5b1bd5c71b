/*
 * Tells the subscribers of a feature about a solver update; a null feature is passed over.
 */
#include "QarUpdateKnowledgeSolver.h"

#include "QarCallbackManager.h"

void QarUpdateKnowledgeSolver::Send(QarISpecObject_var feature)
{
    QarCallbackManager* events = feature ? feature->GetCallbackManager() : nullptr;
    if (!events) return;
    QarUpdateKnowledgeSolverEvent event;
    events->DispatchCallbacks(event, feature);
}
