/*
 * Runs numeric operations through their plain lambdas, looks up table rows by id, and declares
 * functions and operators to the system. A row's evaluator calls the row's computation with a
 * QarZebOperationCall. For rows built from a lambda this leads to RunOnNumbers, which computes
 * first and asks the row's refusal only when the outcome is NaN. QarZebAddFunction turns a row
 * into a signature and hands it to QarZebAddSignature, which enters it in both dictionaries.
 */
#include "QarZebOperation.h"

#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebMethodDictionary.h"
#include "QarZebMethodFactory.h"
#include "QarZebRaiseExc.h"
#include "QarZebSignature.h"

#include <cmath>

void QarZebComputation::RunOnNumbers(const QarZebOperationCall& call)
{
    const QarZebOperation& operation = call.operation;
    const QarZebInst::Kind kind = QarZebInst::KindOf(*operation.result);
    // An operation of one number gets that number twice, so the test for missing values and the
    // call below serve both kinds.
    const QarIZebInst_var first = call.Value(1), second = operation.arguments[1].type ? call.Value(2) : first;
    if (!first || !second) {
        if (kind == QarZebInst::Kind::Boolean) call.result.Valuate(QarZeb::False);
        return;
    }
    const double value = operation.compute.plainly->compute(first->AsReal(), second->AsReal());
    // A refusal has reported the error and may have set a result of its own, which must not be
    // overwritten. A NaN that nobody refuses, as from a NaN operand, is passed on as the value.
    const bool isRefused = std::isnan(value) && operation.compute.refuse && operation.compute.refuse(call);
    if (!isRefused) QarZebExprServices::Valuate(call.result, kind, value);
}

static void Fail(const QarZebOperationCall&) { QarZebRaiseExc::RaiseAssertFailed(); }

const QarZebOperation& QarZebOperation::Find(int id, std::initializer_list<std::span<const QarZebOperation>> tables)
{
    // Static, because callers get a reference to it.
    static constexpr QarZebOperation unknown = {-1, "", {}, nullptr, &Fail};
    for (const auto& table : tables)
        for (const QarZebOperation& operation : table)
            if (operation.id == id) return operation;
    return unknown;
}

void QarZebAddSignature(const QarUnicodeString& package, const QarIZebSignature_var& signature)
{
    QarZebMethodDictionary::GetMethodDictionary()->AddMethod(signature);
    QarGlobalFunctions::GetTypeDictionary()->AddSignatureToPackage(signature, package);
}

void QarZebAddFunction(const QarUnicodeString& package, const QarZebOperation& function,
                       const QarIZebEvaluator_var& evaluator, QarZebQuality quality)
{
    const QarZebMethodFactory& factory = QarZebMethodFactory::myFactory_;
    const QarIZebSignature_var signature = function.owner
                                               ? factory.CreateMethod(function.name, *function.result, *function.owner)
                                               : factory.CreateFunction(function.name, *function.result);
    for (const auto& [type, name] : function.arguments)
        if (type) signature->AddArgument(QarParmDictionary::CreateArg(name, *type, QarIZebArg::In));
    if (quality != AnyQuality) signature->SetFunctionQuality(quality);
    signature->SetRankOfOptionalArguments(function.firstOptional);
    QarCast<QarZebSignature>(signature)->SetEvaluator(evaluator);
    QarZebAddSignature(package, signature);
}
