/*
 * Declares the factory that implements the kernel's function interface with the means of the
 * engine. A caller typically creates a signature, creates arguments for it, and may pass the
 * function from GetAssignMKSFunction as the check. Creating methods return null handles while the
 * engine isn't initialized, so results have to be tested before use.
 */
#pragma once

#include "QarIZebFunctionFactory.h"

// The engine's half of the kernel's volatile factory through which other libraries declare functions.
class QarZebFunctionFactory : public virtual QarIZebFunctionFactory
{
    QAR_CLASS(QarZebFunctionFactory, QarBaseUnknown, QarIZebFunctionFactory)
  public:
    QarIZebSignature_var CreateFunction(const QarUnicodeString& name, const QarUnicodeString& returnType,
                                        QarZebEvaluationFunction evaluation, QarZebMagnitudeFunction check,
                                        QarIZebSignature::Mode notation) override;
    // Unlike the overload above, it enters the signature in the method dictionary itself.
    QarIZebSignature_var CreateFunction(const QarUnicodeString& name, const QarIZebType_var& returnType,
                                        QarZebEvaluationFunction evaluation, QarZebMagnitudeFunction check,
                                        QarIZebSignature::Mode notation) override;
    // Looks the type up by name and gives null if there is none.
    QarIZebArg_var CreateArg(const QarUnicodeString& name, const QarUnicodeString& typeName,
                             QarIZebArg::Mode mode) override;
    QarIZebArg_var CreateArg(const QarUnicodeString& name, const QarIZebType_var& type, QarIZebArg::Mode mode) override;
    void AddToCurrentRelationSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher) override;
    void AddToCurrentParameterSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher) override;
    void InitMethods() override;
    void AddConstant(const QarIZebParm_var& constant) override;
    QarIZebInst_var ParseAndEval(const QarUnicodeString& text, const QarIZebMagnitude_var& magnitude) override;
    QarZebMagnitudeFunction GetAssignMKSFunction() override;
    QarIZebSignature_var CreateSignature(const QarUnicodeString& name) override;
    QarZebEvalContext* CreateEvalContext() override;
    // The kind selects parameters (0), relations (1), optimizations (2) or the rule base (3).
    QarBaseUnknown_var GetKnowledgeSet(int kind, const QarBaseUnknown_var& object, int root) override;
};
