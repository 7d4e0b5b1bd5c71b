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
    QarIZebFvar_var variable = FindParameter(name, relative);
    if (!variable) variable = MakeUndeclared(name);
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
            ParseFailed(new QarZebNonExistingUnit(unit, Lineno()), InsteadOfForeign(position_));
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
