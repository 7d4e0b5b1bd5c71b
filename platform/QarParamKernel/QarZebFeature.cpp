/*
 * Takes the type from the start-up of the feature and keeps nothing between calls.
 */
#include "QarZebFeature.h"

#include "QarISpecObject.h"
#include "QarParmDictionary.h"

QarIZebType_var QarZebFeature::GetType()
{
    const QarISpecObject_var feature = GetImpl(0);
    if (!feature) return NULL_var;
    const QarIZebType_var type = feature->GetStartUp();
    return type ? type : QarParmDictionary::FeatureType;
}
