/*
 * Walks a term tree and stops at the first called function that fails the test for mathematical
 * ones; operators and terms without a prototype pass.
 */
#include "QarZebOnlyComputes.h"

#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarZebTreeWalk.h"

bool QarZebOnlyComputes(const QarIZebSignature_var& function)
{
    QarListValQarBaseUnknown_var mathematical;
    QarGlobalFunctions::GetTypeDictionary()->ListSignatures("QarPackageMethodMath", mathematical);
    // Being in the package isn't enough: a function without arguments or with a result that isn't
    // real fails too.
    return mathematical.Locate(function) && function->PrototypeSize() && function->ReturnedArg()->Type()->IsaReal();
}

bool QarZebOnlyComputes(const QarZebTerm& tree)
{
    for (QarZebTreeWalk walk(tree); QarZebTerm* term = walk.Next();) {
        const QarZebFctExpr* call = term->AsCall();
        const QarIZebSignature_var called = call ? call->Prototype() : QarIZebSignature_var();
        if (called && called->Notation() != QarIZebSignature::OperatorMode && !QarZebOnlyComputes(called)) return false;
    }
    return true;
}
