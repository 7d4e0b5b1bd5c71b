/*
 * Turns each row of a table of built-ins into a signature with its arguments and traits, and adds
 * it to the given package.
 */
#include "QarZebBuiltins.h"

#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarParmDictionary.h"
#include "QarZebSignature.h"

void QarZebAddBuiltins(const QarUnicodeString& package, std::initializer_list<QarZebNativeBuiltin> rows)
{
    for (const QarZebNativeBuiltin& row : rows) {
        const QarIZebSignature_var signature =
            QarParmDictionary::CreateFunction(row.name, row.result, row.body, row.check, row.notation);
        for (const QarZebBuiltinArgument& argument : row.arguments)
            signature->AddArgument(QarParmDictionary::CreateArg(argument.name, argument.type, argument.mode));
        // With AnyQuality the signature keeps the quality that it was created with.
        if (row.quality != AnyQuality) signature->SetFunctionQuality(row.quality);
        signature->SetVariableArgNb((row.traits & QarZebTrait::RepeatsLast) != 0);
        signature->SetUserVisibility((row.traits & QarZebTrait::Hidden) == 0);
        QarCast<QarZebSignature>(signature)->SetTraits(row.traits);
        // Comes last, so that the dictionary gets a signature whose arguments and traits are
        // complete.
        QarGlobalFunctions::GetTypeDictionary()->AddSignatureToPackage(signature, package);
    }
}
