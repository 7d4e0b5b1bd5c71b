#include "QarZebPackageFunctions.h"

#include "QarDTEvaluators.h"
#include "QarDocument.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarIBaseAccess.h"
#include "QarILinkableObject.h"
#include "QarISpecObject.h"
#include "QarIZebFunction.h"
#include "QarIZebLaw.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelation.h"
#include "QarJuxScriptServices.h"
#include "QarJuxVBScript.h"
#include "QarMacroFunctions.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebChildParameter.h"
#include "QarZebContext.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebExprServices.h"
#include "QarZebParmServices.h"
#include "QarZebScriptScreen.h"
#include "QarZebStandardCheckMagnitude.h"
#include "QarZebUnitErrors.h"

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

// Objects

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

// Laws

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

// A parameter of the type that the law expects. Numbers in a text have their unit beside them.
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
    variable->Valuate(given.Value(2)->AsReal());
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

QarZeb::Boolean CheckMagnitudeEvaluateLaw(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    const QarZebArguments given(arguments);
    const FormalParameters formal(given.Object(1));
    if (const QarIZebMKSUnit_var unit = UnitOf(formal.result)) QarIZebMKS_var(result)->SetMKS(unit);
    const QarIZebMKSUnit_var unit = UnitOf(given.Parameter(2)), expected = UnitOf(formal.variable);
    if (!unit || !expected || unit->IsEqual(expected)) return QarZeb::True;
    const QarVar<QarZebAssignMKS> error = QarMake<QarZebAssignMKS>(unit->Name(), expected->Name(), "");
    QarDuvErrorManager::Instance()->ErrorThrow(error);
    return QarZeb::False;
}

// Scripts

// After the text and a word for the mode come pairs: what the script gets, and the name that it has there.
void CallJUXVBEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    if (arguments->Size() % 2 || !QarZebMayStartScript(context)) return;
    const QarZebArguments given(arguments);
    const QarIZebParm_var answer = QarParmDictionary::GetVolatileFactory()->CreateBoolean("", QarZeb::False);
    const bool isCheck = given.Text(2) == "Check";
    std::vector<any> values;
    QarUnicodeString names;
    const auto give = [&](const any& value, const QarUnicodeString& name) {
        names += (values.empty() ? "" : ", ") + name;
        values.push_back(value);
    };
    if (isCheck) give(QarAutomationObjectOf(answer), "returnValue");
    for (int i = 3; i < arguments->Size(); i += 2) {
        const std::optional<any> value = QarArgumentForScript(given.Parameter(i));
        if (!value)
            return QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName,
                                                         "VBNotSupported", {QarAliasOf(given.Object(i))}, context);
        give(*value, given.Text(i + 1));
    }

    const QarVar<QarJuxVBScript> script = QarMake<QarJuxVBScript>();
    script->SetScriptText(given.Text(1));
    script->SetEntryPoint("MySub");
    script->SetArgumentsString(names);
    script->SetArguments(std::move(values));
    script->Run(0);
    if (script->LastError()) script->LastError()->ShowWarning(" of verdan rule machin");
    result->Valuate(QarZeb::Boolean(!isCheck || answer->Value()->AsBoolean()));
}

void AddObjectFunctions()
{
    constexpr auto Method = QarIZebSignature::MethodMode;
    constexpr auto anyUnit = &QarZebStandardCheckMagnitude;
    const QarZebBuiltinArgument feature{"feature", QarParmDictionary::FeatureType},
        owner{"owner", QarParmDictionary::FeatureType}, law{"", QarParmDictionary::FindType("OrvelLaw")},
        number{"", QarParmDictionary::RealType};
    const QarIZebType_var& text = QarParmDictionary::StringType;

    QarZebAddBuiltins(
        "QarPackageMethodObject",
        {{"Id", Method, {feature}, text, &IdEv, ObjectQuality, QarZebNativeBuiltin::Hidden, anyUnit},
         {"AbsoluteId", Method, {feature}, text, &AbsoluteIdEv, ObjectQuality, QarZebNativeBuiltin::NoFlag, anyUnit},
         {"IsOwnedBy",
          Method,
          {feature, owner},
          QarParmDictionary::BooleanType,
          &IsOwnedByEv,
          ObjectQuality,
          QarZebNativeBuiltin::NoFlag,
          anyUnit}});
    QarZebAddBuiltins("QarPackageMethodLaw", {{"Evaluate",
                                               Method,
                                               {law, number},
                                               QarParmDictionary::RealType,
                                               &EvaluateLawEv,
                                               AnyQuality,
                                               QarZebNativeBuiltin::NoFlag,
                                               &CheckMagnitudeEvaluateLaw}});
}

void AddSheetFunctions()
{
    constexpr auto Method = QarIZebSignature::MethodMode;
    constexpr auto Any = AnyQuality;
    constexpr auto NoFlag = QarZebNativeBuiltin::NoFlag, Repeats = QarZebNativeBuiltin::RepeatsLast;
    constexpr auto measure = &CheckMagnitudeMinMax, compare = &CheckMagnitudeCloserInfSup;
    const QarIZebType_var &integer = QarParmDictionary::IntegerType, &real = QarParmDictionary::RealType,
                          &text = QarParmDictionary::StringType, &boolean = QarParmDictionary::BooleanType,
                          &nothing = QarParmDictionary::VoidType, &atom = QarZebContext::AtomType;
    const QarZebBuiltinArgument sheet{"", QarParmDictionary::FindType("DTSheetType")}, row{"rowIndex", integer},
        column{"columnIndex", integer}, name{"columnName", text}, value{"value", atom}, number{"value", real},
        comparison{"sortType", text}, least{"minValue", atom}, greatest{"maxValue", atom}, line{"indexRow", integer},
        place{"indexColumn", integer}, content{"cellValue", atom};

    QarZebAddBuiltins(
        "QarPackageMethodDT",
        {
            {"CellAsReal", Method, {sheet, row, column}, real, &GetCellNumericalEv},
            {"CellAsBoolean", Method, {sheet, row, column}, boolean, &GetCellBooleanEv},
            {"CellAsString", Method, {sheet, row, column}, text, &GetCellStringEv},
            {"LocateInColumn", Method, {sheet, column, value}, integer, &LocateValueInColumnEv},
            {"MaxInColumn", Method, {sheet, column}, real, &ColumnMaxEv, Any, NoFlag, measure},
            {"MinInColumn", Method, {sheet, column}, real, &ColumnMinEv, Any, NoFlag, measure},
            {"CloserValueSupInColumn", Method, {sheet, column, number}, real, &ColumnCloserSupEv, Any, NoFlag, compare},
            {"CloserValueInfInColumn", Method, {sheet, column, number}, real, &ColumnCloserInfEv, Any, NoFlag, compare},
            {"CloserInfConfig", Method, {sheet, name, greatest}, integer, &CloserInfConfigEv, Any, Repeats},
            {"CloserSupConfig", Method, {sheet, name, least}, integer, &CloserSupConfigEv, Any, Repeats},
            {"CloserConfig", Method, {sheet, name, comparison, least}, integer, &CloserConfigEv, Any, Repeats},
            {"SetCell", Method, {sheet, line, place, content}, nothing, &SetCellEv},
            {"LocateInRow", Method, {sheet, row, value}, integer, &LocateValueInRowEv},
        });
}

void AddScriptFunctions()
{
    constexpr auto Function = QarIZebSignature::FunctionMode, Method = QarIZebSignature::MethodMode;
    constexpr auto Repeats = QarZebNativeBuiltin::RepeatsLast;
    const QarIZebType_var &text = QarParmDictionary::StringType, &nothing = QarParmDictionary::VoidType;
    const QarZebBuiltinArgument given{"valueOrFeature", QarZebContext::ObjectType};

    QarZebAddBuiltins("QarPackageMethodString", {{"CallJUXVB",
                                                  Function,
                                                  {{"VBBody", text}, {"Parameters", QarZebContext::ObjectType}},
                                                  QarParmDictionary::BooleanType,
                                                  &CallJUXVBEv,
                                                  DialogQuality,
                                                  Repeats | QarZebNativeBuiltin::Hidden}});
    QarZebAddBuiltins(
        "QarPackageMethodMessage",
        {{"LaunchMacroFromFile", Function, {{"file", text}}, nothing, &LaunchMacroEv, DialogQuality},
         {"LaunchMacroFromDoc", Function, {{"name", text}}, nothing, &LaunchMacroFromDocEv, DialogQuality},
         {"Run",
          Method,
          {{"macro", QarParmDictionary::FindType("VBScript")}, given},
          nothing,
          &_RunWithArgs_,
          DialogQuality,
          Repeats},
         {"Run",
          Method,
          {{"action", QarParmDictionary::FindType("OrvelAction")}, given},
          nothing,
          &_RunWithArgs_,
          DialogQuality,
          Repeats}});
}

void AddEvents()
{
    const struct {
        const char* name;
        QarListValQarUnicodeString arguments, types;
    } events[] = {
        {"Instantiation", {"feature"}, {"Feature"}},
        {"Update", {"MechanicalFeature"}, {"Feature"}},
        {"FileContentModification", {"DesignTable"}, {"DesignTableType"}},
        {"DragAndDrop",
         {"DroppedFeature", "Target", "X", "Y", "Z"},
         {"Feature", "Feature", "Length", "Length", "Length"}},
    };
    for (const auto& [name, arguments, types] : events) QarZebExprServices::CreateEventW(name, arguments, types);
}
} // namespace

void QarZebAddPackageFunctions()
{
    AddObjectFunctions();
    AddSheetFunctions();
    AddScriptFunctions();
    AddEvents();
}
