/*
 * Turns a drop on a path of displayed elements into a message to the dropped feature. The features
 * on the path become the targets; depending on QarZebVersion8, either a "DragAndDrop" event with
 * plain arguments or a QarDropFeatureEvent is sent. Nothing is sent without a dropped feature or a
 * target.
 */
#include "QarDropFeature.h"

#include "QarCallbackManager.h"
#include "QarDropFeatureEvent.h"
#include "QarGraphicElementIntersection.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebSwitches.h"

static QarListValQarISpecObject_var FeaturesOn(QarPathElement& path)
{
    QarListValQarISpecObject_var features;
    // The walk starts at the top, so the list runs from the outermost feature inwards. Elements
    // that aren't features are left out.
    path.InitToTopObject();
    while (const QarBaseUnknown* element = path.NextChildElement())
        if (const QarISpecObject_var feature = element) features.Append(feature);
    return features;
}

static void TellReactions(const QarISpecObject_var& dropped, const QarISpecObject_var& target,
                          const QarMathPoint* point)
{
    // An unknown place is sent as 0, 0, 0, just like a drop at the origin.
    const QarMathPoint place = point ? *point : QarMathPoint(0, 0, 0);
    QarListValQarBaseUnknown_var arguments = {dropped, target};
    for (const double coordinate : {place.GetX(), place.GetY(), place.GetZ()})
        arguments.Append(QarParmDictionary::GetVolatileFactory()->CreateLength("", coordinate));
    QarZebExprServices::SendEvent(dropped, "DragAndDrop", arguments);
}

void QarDropFeature::Drop(const QarISpecObject_var& dropped, QarPathElement* path)
{
    const QarListValQarISpecObject_var targets = dropped && path ? FeaturesOn(*path) : QarListValQarISpecObject_var();
    if (!targets.Size()) return;
    const auto* intersection =
        QarCast<QarGraphicElementIntersection>(path->FindElement(QarGraphicElementIntersection::ClassName()));
    const QarMathPoint* point = intersection ? &intersection->GetPoint() : nullptr;
    // Lists count from 1, so this passes on the outermost target alone.
    if (QarZebVersion8) return TellReactions(dropped, targets[1], point);
    const auto event = QarMake<QarDropFeatureEvent>(dropped, targets, point); // scripts may keep it
    dropped->GetCallbackManager()->DispatchCallbacks(*event, dropped);
}
