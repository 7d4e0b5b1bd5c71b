#pragma once

#include "QarIZebArg.h"
#include "QarIZebSignature.h"
#include "QarKnowledgeInterfaces.h"
#include "QarZebFunctions.h"

// Lets other libraries declare functions of the language. Given by QarZebGlobalFunctions::GetFunctionFactory. What it
// makes is null while the engine isn't started.
//
// Relations follow what a function changes after the text that calls it. A function that changes parameters and then
// reads others calls QarDocumentServices::RunReadingHook with each of these before, or it gets the former value.
class QarIZebFunctionFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebFunctionFactory)

    // For the caller alone: texts don't find it.
    virtual QarIZebSignature_var CreateFunction(const QarUnicodeString& name, const QarUnicodeString& returnType,
                                                QarZebEvaluationFunction evaluation, QarZebMagnitudeFunction check,
                                                QarIZebSignature::Mode notation) = 0;
    // Texts can call it from now on.
    virtual QarIZebSignature_var CreateFunction(const QarUnicodeString& name, const QarIZebType_var& returnType,
                                                QarZebEvaluationFunction evaluation, QarZebMagnitudeFunction check,
                                                QarIZebSignature::Mode notation) = 0;
    // Null for an unknown type.
    virtual QarIZebArg_var CreateArg(const QarUnicodeString& name, const QarUnicodeString& typeName,
                                     QarIZebArg::Mode mode) = 0;
    virtual QarIZebArg_var CreateArg(const QarUnicodeString& name, const QarIZebType_var& type,
                                     QarIZebArg::Mode mode) = 0;
    virtual void AddToCurrentRelationSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher) = 0;
    virtual void AddToCurrentParameterSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher) = 0;
    // Calls InitMethods of the method dictionary, which takes no time once it is done.
    virtual void InitMethods() = 0;
    virtual void AddConstant(const QarIZebParm_var& constant) = 0;
    // Null when the text gives no value.
    virtual QarIZebInst_var ParseAndEval(const QarUnicodeString& text, const QarIZebMagnitude_var& magnitude) = 0;
    // Standard unit check.
    virtual QarZebMagnitudeFunction GetAssignMKSFunction() = 0;
    virtual QarIZebSignature_var CreateSignature(const QarUnicodeString& name) = 0;
    // Deleted by the caller.
    virtual QarZebEvalContext* CreateEvalContext() = 0;
    // 0 parameter, 1 relation, 2 optimisation set, 3 rule base; root 0 gives the current one.
    virtual QarBaseUnknown_var GetKnowledgeSet(int kind, const QarBaseUnknown_var& object, int root) = 0;
};
