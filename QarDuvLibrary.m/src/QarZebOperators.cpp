#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarParmDictionary.h"
#include "QarZebBuiltins.h"
#include "QarZebEvaluatorBase.h"
#include "QarZebMethodDictionary.h"
#include "QarZebMethodFactory.h"
#include "QarZebSignature.h"

namespace
{
using Id = QarZebEvaluatorBase::Id;

struct OperatorRow {
    const char* name;
    QarIZebType_var left; // null: one operand
    QarIZebType_var right;
    QarIZebType_var result;
    Id operation;
    QarZebQuality quality = PureQuality;
};

void Add(const QarIZebSignature_var& signature)
{
    QarZebMethodDictionary::GetMethodDictionary()->AddMethod(signature);
    QarGlobalFunctions::GetTypeDictionary()->AddSignatureToPackage(signature, "QarPackageMethodOperators");
}

void Add(std::initializer_list<OperatorRow> rows)
{
    for (const OperatorRow& row : rows) {
        const QarIZebSignature_var signature =
            QarZebMethodFactory::myFactory_.CreateOperator(row.name, row.result, row.left, row.right);
        QarCast<QarZebSignature>(signature)->SetEvaluator(QarMake<QarZebEvaluatorBase>(row.operation));
        if (row.quality != AnyQuality) signature->SetFunctionQuality(row.quality);
        Add(signature);
    }
}

void AddComparisons(const QarIZebType_var& left, const QarIZebType_var& right)
{
    for (const QarZeb::Boolean equal : {QarZeb::True, QarZeb::False})
        Add(QarZebMethodFactory::myFactory_.CreateComparison(left, right, equal));
}

void AddAssignment(const QarIZebType_var& target, const QarIZebType_var& source)
{
    Add(QarZebMethodFactory::myFactory_.CreateAffectation(target, source, QarZeb::False));
}
} // namespace

void QarZebAddOperators()
{
    const QarIZebType_var &real = QarParmDictionary::RealType, &integer = QarParmDictionary::IntegerType,
                          &boolean = QarParmDictionary::BooleanType, &text = QarParmDictionary::StringType,
                          &enumeration = QarZebContext::EnumType;
    Add({
        {"+", text, text, text, Id::JoinTexts, AnyQuality},
        {"+", text, real, text, Id::JoinTextAndReal, AnyQuality},
        {"+", real, real, real, Id::AddReals},
        {"-", real, real, real, Id::SubtractReals},
        {"-", NULL_var, real, real, Id::NegateReal},
        {"*", real, real, real, Id::MultiplyReals},
        {"**", real, real, real, Id::Power},
        {"/", real, real, real, Id::Divide},
        {"+", integer, integer, integer, Id::AddIntegers},
        {"-", integer, integer, integer, Id::SubtractIntegers},
        {"-", NULL_var, integer, integer, Id::NegateInteger},
        {"*", integer, integer, integer, Id::MultiplyIntegers},
        {"<", real, real, boolean, Id::LessReals},
        {">", real, real, boolean, Id::GreaterReals},
        {"<=", real, real, boolean, Id::NotGreaterReals},
        {">=", real, real, boolean, Id::NotLessReals},
        {"<", integer, integer, boolean, Id::LessIntegers},
        {">", integer, integer, boolean, Id::GreaterIntegers},
        {"<=", integer, integer, boolean, Id::NotGreaterIntegers},
        {">=", integer, integer, boolean, Id::NotLessIntegers},
    });
    AddComparisons(real, real);
    AddComparisons(text, text);
    AddComparisons(enumeration, text);
    AddComparisons(boolean, boolean);
    AddAssignment(text, text);
    AddAssignment(real, real);
    AddAssignment(boolean, boolean);
    AddAssignment(enumeration, text);
    AddComparisons(text, enumeration);
    AddAssignment(text, enumeration);
}
