#include "QarErrorScope.h"
#include "QarGlobalFunctions.h"
#include "QarITypeDictionaryInternal.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebAttributesTypeImpl.h"
#include "QarZebDecodeValue.h"
#include "QarZebEquationContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebFindMeant.h"
#include "QarZebForeignWord.h"
#include "QarZebFormulaMagnitude.h"
#include "QarZebFvar.h"
#include "QarZebLanguageErrors.h"
#include "QarZebMajordome.h"
#include "QarZebMethodFactory.h"
#include "QarZebParseErrors.h"
#include "QarZebRaiseExc.h"
#include "QarZebSignatureFromExprTree.h"
#include "QarZebTerm.h"
#include "QarZebTermFactory.h"
#include "QarZebUnitAdvice.h"
#include "QarZebUsrFactory.h"
#include "QarZebValueServices.h"

#include <cmath>
#include <limits>

// The actions for names, constants, types, local variables and attributes.

namespace
{
using Context = QarZEBExpressionParseContext;

constexpr const char* UnknownType = "Unknown";

const QarZebExprFactory& Nodes() { return *QarZebExprFactory::ExprFactory; }
} // namespace

QarIZebTerm_var Context::MakeExprVariable(const QarZebParseTool& name, QarZeb::Boolean relative)
{
    const QarIZebFvar_var variable = FindParameter(name, relative);
    if (!variable)
        ParseFailed(new QarZebNonExistingVariable(majordome_.GetRealName(name.name, name.position), Lineno()),
                    InsteadOfName(name));
    variable->SetLineno(Lineno());
    return variable;
}

// Constants

QarIZebTerm_var Context::MakeExprReal(double value)
{
    const bool isInteger = std::abs(value) <= std::numeric_limits<int>::max() && value == std::trunc(value);
    const QarIZebTerm_var constant = isInteger ? factory_.CstInteger(static_cast<int>(value)) : factory_.CstReal(value);
    constant->SetLineno(Lineno());
    return constant;
}

QarIZebTerm_var Context::MakeExprBoolean(int value)
{
    const QarIZebTerm_var constant = factory_.CstBoolean(value == 1);
    constant->SetLineno(Lineno());
    return constant;
}

QarIZebTerm_var Context::MakeExprString(const QarUnicodeString& text)
{
    const QarIZebTerm_var constant = factory_.CstString(text);
    constant->SetLineno(Lineno());
    return constant;
}

QarIZebTerm_var Context::MakeExprDim(double value, const QarUnicodeString& unit)
{
    QarIZebFvar_var constant;
    QarIZebType_var type;
    QarIZebUnit_var known;
    if (QarZebEquationContext::GetDictionary()->FindUnit(unit, type, known)) {
        constant = factory_.CstDim(known->ConvertToMKS(value), type);
        constant->SetUnit(known);
    } else {
        QarIZebMagnitude_var magnitude;
        double stored = 0;
        const QarUnicodeString text = QarUnicodeString::BuildFromNum(value, "%.17g") + unit;
        if (FAILED(QarZebDecodeValue(text, stored, magnitude)))
            ParseFailed(new QarZebNonExistingUnit(unit, Lineno()), InsteadOfUnit(unit));
        constant = Nodes().CreateConstant(QarZebUsrFactory::Current()->Bind(magnitude, stored), "", QarZeb::False);
    }
    hasDimension_ = true;
    constant->SetLineno(Lineno());
    return constant;
}

// Types

QarIZebType_var Context::MakeExprType(TypeWord word)
{
    switch (word) {
    case VoidWord:
        return QarParmDictionary::VoidType;
    case BooleanWord:
        return QarParmDictionary::BooleanType;
    case IntegerWord:
        return QarParmDictionary::IntegerType;
    case RealWord:
        return QarParmDictionary::RealType;
    case StringWord:
        return QarParmDictionary::StringType;
    }
    QarZebRaiseExc::RaiseAssertFailed();
}

QarIZebType_var Context::MakeExprType(const QarUnicodeString& name)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods(); // libraries bring types, too
    const QarITypeDictionaryInternal_var types = QarGlobalFunctions::GetTypeDictionary();
    QarIType_var found;
    if (types && SUCCEEDED(types->LookupType(name, found)) && found) return found;

    QarZebDictionary& dictionary = *QarZebEquationContext::GetDictionary();
    if (const QarIZebType_var type = dictionary.FindType(name, "", 1)) return type;
    majordome_.SetInvalid();
    if (!dictionary.FindType(UnknownType, "", 1))
        dictionary.AddType(QarMake<QarZebAttributesTypeImpl>(UnknownType, "", QarZeb::True));
    return dictionary.FindType(UnknownType, "", 1);
}

// Attributes

QarIZebTerm_var Context::MakeExprAttribute(const QarIZebTerm_var& object, const QarUnicodeString& name)
{
    const QarIZebType_var type = object->Node().ValueType();
    const QarZebCall access{name, QarIZebSignature::AttributeMode, ObjectType, {&type, 1}};
    QarZebSignatureFromExprTree operands(object, NULL_var, nullptr, &majordome_);
    const QarIZebSignature_var signature =
        QarZebMethodDictionary::GetMethodDictionary()->FindBestMethod(access, factory_.GetLazzyMode(), &operands);
    if (!signature) {
        QarIZebType_var known, shown;
        TypeOfTerm(&majordome_, object, known, shown);
        ParseFailedWithTrace(
            new QarZebNonExistingAttribute(name, Lineno()),
            QarZebMethodFactory::myFactory_.CreateAttribute(name, ObjectType, type),
            InsteadOfAttribute(object, {name, access.notation, access.result, {shown ? &shown : &known, 1}}));
    }
    return Join(Nodes().CreateAttribute(signature), {object});
}

// Local variables

namespace
{
bool CanBeDeclared(const QarIZebType_var& type)
{
    for (const QarIZebType_var& forbidden :
         {QarZebContext::UndefinedType, QarParmDictionary::VoidType, QarZebContext::ObjectType,
          QarZebContext::UndeterminedType, QarZebContext::AtomType})
        if (type == forbidden) return false;
    return !type->IsaKindOf(QarZebContext::DictionnaryType);
}
} // namespace

void Context::CheckDeclaration(const QarUnicodeString& name, const QarIZebType_var& type, bool hasValue)
{
    const QarIZebFvar_var holder = majordome_.FindHolder(name);
    if (!holder) return;
    const QarIZebType_var& held = holder->Node().ValueType();
    const bool isLocal = majordome_.LocalParams()->Locate(holder);
    if (isLocal && !hasValue && held == type && holder->Name() == name) return;
    const bool canBeSet = isLocal && hasValue && QarZebExprServices::FulfillArgumentType(type, held);
    ParseFailed(
        new QarZebCatalogParseError("QarZebErrors", canBeSet ? "VariableDeclared" : "NameTaken", {name}, Lineno()));
}

QarIZebTerm_var Context::AddParamLocal(const QarUnicodeString& name, const QarZebParseTool& typeName)
{
    QarUnicodeString decoded;
    DecodeParameterName(typeName, decoded);
    const QarIZebType_var type = MakeExprType(decoded);
    if (type->Name() == UnknownType)
        ParseFailed(new QarZebNonExistingType(decoded, Lineno(), 0),
                    QarZebTellInstead(decoded, QarZebFindMeantType(decoded)));
    if (!CanBeDeclared(type)) ParseFailed(new QarZebNonExistingType(decoded, Lineno(), 1));
    CheckDeclaration(name, type, false);

    const QarIZebFvar_var variable = Nodes().CreateFormalVar(type, name, QarZeb::False);
    variable->SetLineno(Lineno());
    majordome_.AddLocalParam(variable);
    // Each run begins anew: with zero, NULL, or no value.
    const bool hasValue = type->IsaReal() || !type->IsaKindOf(AtomType);
    const QarIZebTerm_var start =
        hasValue ? Nodes().CreateConstant(QarZebUsrFactory::Current()->Bind(type), "", QarZeb::True)
                 : Nodes().CreateFormalVar(type, "", QarZeb::False);
    return MakeExprSet(variable, start, QarZeb::True);
}

// A constant of the text, perhaps with a sign.
static bool IsPlainValue(QarZebTerm& value)
{
    const QarZebFctExpr* call = value.AsCall();
    if (call && call->SubExpressions()->Size() == 1 && call->Name() == "-") return IsPlainValue(call->Operand(0));
    return value.AsVariable() && value.AsVariable()->IsConst() && !value.IsNamed();
}

QarIZebTerm_var Context::AddParamLocal(const QarUnicodeString& name, const QarIZebTerm_var& value)
{
    const QarIZebType_var& type = value->Node().ValueType();
    CheckDeclaration(name, type, true);
    if (!IsPlainValue(value->Node())) {
        AddLocalVariableName(name);
        RefuseTypedStart(QarZebValueServices::AsWritten(TypeToKeep(value)->Name()), start_);
    }
    const QarIZebFvar_var variable = Nodes().CreateFormalVar(type, name, QarZeb::False);
    variable->SetLineno(Lineno());
    majordome_.AddLocalParam(variable);
    starts_.emplace_back(variable, start_);
    return MakeExprAffectation(variable, value);
}

void Context::RefuseTypedStart(const QarUnicodeString& type, const QarUnicodeString& value)
{
    QarUnicodeString names, values;
    for (const QarUnicodeString& local : localNames_) {
        const QarUnicodeString name = QarZebValueServices::AsWritten(local);
        names += (names.GetLengthInChar() ? ", " : "") + name;
        values += " " + name + " = " + value;
    }
    ParseFailed(new QarZebNotParsable("", Lineno()),
                QarGetNlsString("QarZebErrors", "DeclarationFirst", {"let " + names + " (" + type + ")" + values}));
}

static bool IsPlainNumber(const QarIZebTerm_var& value)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarZebEvalContextSimple evaluation(QarZebEvalContext::SourceExpression);
    value->CheckMagnitude(&evaluation);
    return QarZebUnitAdvice::Fits(value->Node(), QarParmDictionary::RealType->MKS());
}

// The type that a variable or parameter needs to keep the value with its unit.
QarIZebType_var Context::TypeToKeep(const QarIZebTerm_var& value) const
{
    QarIZebType_var type, shown;
    TypeOfTerm(&majordome_, value, type, shown);
    if (shown) type = shown;
    if (!type->IsaReal()) return CanBeDeclared(type) ? type : QarParmDictionary::RealType;
    if (IsPlainNumber(value)) return type;
    const QarIZebMagnitude_var magnitude = QarZebMeasuredBy(value);
    return magnitude ? QarIZebType_var(magnitude) : type;
}

QarUnicodeString Context::HowToCutOff(const QarIZebTerm_var& value) const
{
    return IsPlainNumber(value) ? QarGetNlsString("QarZebErrors", "Truncation") : QarUnicodeString();
}
