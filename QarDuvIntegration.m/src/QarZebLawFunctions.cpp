#include "QarDuvEvaluationError.h"
#include "QarIZebFunction.h"
#include "QarIZebLaw.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelation.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebOperatorUnits.h"
#include "QarZebPackageFunctions.h"

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

// The parameters that stand for the variable and the result. Those of a law that isn't a relation aren't known.
struct FormalParameters {
    explicit FormalParameters(const QarIZebLaw_var& law)
    {
        const QarIZebRelation_var relation = law;
        if (!relation) return;
        const Arguments &outputs = *relation->OutParameters(), &inputs = *relation->InParameters();
        for (const QarBaseUnknown_var& parameter : QarFormalParametersOf(law)) {
            const bool isOutput = outputs.Locate(parameter);
            if (!isOutput && !inputs.Locate(parameter)) continue;
            QarIZebParm_var& place = isOutput ? result : variable;
            if (!place) place = parameter;
        }
    }

    QarIZebParm_var variable, result;
};

// A parameter of the type that the law expects. The numbers of the calling text don't have it, only a unit beside them.
QarIZebParm_var MakeLike(const QarIZebParm_var& formal)
{
    return QarParmDictionary::GetVolatileFactory()->CreateParm(formal ? formal->Type() : QarParmDictionary::RealType,
                                                               "");
}

void EvaluateLawEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(arguments, context, "Evaluate")) return;
    const QarZebArguments given(arguments);
    const QarIZebFunction_var law = given.Object(1);
    if (!law) return;
    const FormalParameters formal(law);
    const QarIZebParm_var variable = MakeLike(formal.variable), value = MakeLike(formal.result);
    variable->Valuate(given.Real(2));
    const QarZebEvalContextImpl own(law, QarZebEvalContext::SourceExpression);
    Arguments variableAndResult = {variable, value};
    law->Run(&variableAndResult, NULL_var, &own);
    if (value->IsSet()) result->Valuate(value->Value()->AsReal());
}

QarIZebMKSUnit_var UnitOf(const QarIZebParm_var& parameter)
{
    const QarIZebMKS_var measured = parameter;
    return measured ? measured->GetMKS() : QarIZebMKSUnit_var();
}

QarZeb::Boolean CheckMagnitudeEvaluateLaw(Arguments* arguments, const QarIZebParm_var& result,
                                          const QarZebEvalContext* context)
{
    const QarZebArguments given(arguments);
    const FormalParameters formal(given.Object(1));
    if (const QarIZebMKSUnit_var unit = UnitOf(formal.result)) QarIZebMKS_var(result)->SetMKS(unit);
    const QarIZebMKSUnit_var unit = UnitOf(given.Parameter(2)), expected = UnitOf(formal.variable);
    return !unit || !expected || QarZebCheckUnit(given.Parameter(2), expected, QarZebUnitAdvice::Counting, context);
}
} // namespace

void QarZebAddLawFunctions()
{
    constexpr auto Method = QarIZebSignature::MethodMode;
    constexpr auto NoFlag = QarZebTrait::NoFlag;
    constexpr auto check = &CheckMagnitudeEvaluateLaw;
    const QarIZebType_var& real = QarParmDictionary::RealType;
    const QarZebBuiltinArgument law{"", QarParmDictionary::FindType("OrvelLaw")}, number{"", real};

    QarZebAddBuiltins("QarPackageMethodLaw",
                      {{"Evaluate", Method, {law, number}, real, &EvaluateLawEv, AnyQuality, NoFlag, check}});
}
