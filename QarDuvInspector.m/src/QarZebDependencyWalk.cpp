/*
 * Gives the walk its key for an object: the feature behind a parameter, else the object itself.
 */
#include "QarZebDependencyWalk.h"

#include "QarZebRelation.h"

const QarBaseUnknown* QarZebDependencyWalk::Identity(const QarBaseUnknown_var& object)
{
    const QarIZebParm_var parameter = object;
    const QarISpecObject_var feature = parameter ? QarZebRelation::FeatureBehind(parameter) : QarISpecObject_var();
    return feature ? feature->Identity() : object->Identity();
}
