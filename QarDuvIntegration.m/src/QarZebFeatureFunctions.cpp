#include "QarDocument.h"
#include "QarISpecObject.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebChildParameter.h"
#include "QarZebPackageFunctions.h"
#include "QarZebParmServices.h"
#include "QarZebStandardCheckMagnitude.h"

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

void IdEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    if (const QarISpecObject_var feature = QarZebArguments(arguments).Object(1)) result->Valuate(feature->GetName());
}

// The document's name, and the names of all features from the top down to that one.
void AbsoluteIdEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    const QarISpecObject_var feature = QarZebArguments(arguments).Object(1);
    if (!feature) return;
    QarUnicodeString path = feature->GetName();
    for (QarISpecObject_var father = feature->GetFather(); father; father = father->GetFather())
        path = father->GetName() + "\\" + path;
    if (QarDocument* document = QarZebParmServices::GetDocument(feature)) path = document->StorageName() + "\\" + path;
    result->Valuate(path);
}

void IsOwnedByEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    const QarZebArguments given(arguments);
    const QarISpecObject_var feature = given.Object(1), owner = given.Object(2);
    if (feature && owner) result->Valuate(QarZeb::Boolean(QarZebLiesBelow(feature->GetFather(), owner)));
}
} // namespace

void QarZebAddFeatureFunctions()
{
    constexpr auto Method = QarIZebSignature::MethodMode;
    constexpr auto Object = ObjectQuality;
    constexpr auto NoFlag = QarZebTrait::NoFlag, Hidden = QarZebTrait::Hidden;
    constexpr auto anyUnit = &QarZebStandardCheckMagnitude;
    const QarIZebType_var &text = QarParmDictionary::StringType, &boolean = QarParmDictionary::BooleanType;
    const QarZebBuiltinArgument feature{"feature", QarParmDictionary::FeatureType},
        owner{"owner", QarParmDictionary::FeatureType};

    QarZebAddBuiltins("QarPackageMethodObject",
                      {{"Id", Method, {feature}, text, &IdEv, Object, Hidden, anyUnit},
                       {"AbsoluteId", Method, {feature}, text, &AbsoluteIdEv, Object, NoFlag, anyUnit},
                       {"IsOwnedBy", Method, {feature, owner}, boolean, &IsOwnedByEv, Object, NoFlag, anyUnit}});
}
