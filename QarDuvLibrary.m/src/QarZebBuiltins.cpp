#include "QarZebBuiltins.h"

#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarParmDictionary.h"
#include "QarZebMethodDictionary.h"
#include "QarZebMethodFactory.h"
#include "QarZebSignature.h"

namespace
{
void AddArguments(const QarIZebSignature_var& signature, const std::vector<QarZebBuiltinArgument>& arguments)
{
    for (const QarZebBuiltinArgument& argument : arguments)
        signature->AddArgument(QarParmDictionary::CreateArg(argument.name, argument.type, argument.mode));
}

void AddToPackage(const QarIZebSignature_var& signature, const char* package)
{
    QarGlobalFunctions::GetTypeDictionary()->AddSignatureToPackage(signature, package);
}
} // namespace

void QarZebAddBuiltins(const char* package, std::initializer_list<QarZebNativeBuiltin> rows)
{
    for (const QarZebNativeBuiltin& row : rows) {
        const QarIZebSignature_var signature =
            QarParmDictionary::CreateFunction(row.name, row.result, row.body, row.check, row.notation);
        AddArguments(signature, row.arguments);
        if (row.quality != AnyQuality) signature->SetFunctionQuality(row.quality);
        signature->SetVariableArgNb((row.flags & QarZebNativeBuiltin::RepeatsLast) != 0);
        signature->SetUserVisibility((row.flags & QarZebNativeBuiltin::Hidden) == 0);
        if (row.flags & QarZebNativeBuiltin::ChangesObject) QarCast<QarZebSignature>(signature)->SetChangesObject();
        AddToPackage(signature, package);
    }
}

void QarZebAddBuiltins(const char* package, std::initializer_list<QarZebEvaluatedBuiltin> rows)
{
    const QarZebMethodFactory& factory = QarZebMethodFactory::myFactory_;
    for (const QarZebEvaluatedBuiltin& row : rows) {
        const QarIZebSignature_var signature = row.owner ? factory.CreateMethod(row.name, row.result, row.owner)
                                                         : factory.CreateFunction(row.name, row.result);
        AddArguments(signature, row.arguments);
        if (row.quality != AnyQuality) signature->SetFunctionQuality(row.quality);
        signature->SetRankOfOptionalArguments(row.firstOptional);
        QarCast<QarZebSignature>(signature)->SetEvaluator(row.evaluator);
        QarZebMethodDictionary::GetMethodDictionary()->AddMethod(signature);
        AddToPackage(signature, package);
    }
}
