#pragma once

#include "QarIJuxInteractiveFunction.h"
#include "QarZebEvaluator.h"
#include "QarZebProgramFeat.h"

class QarJuxAction;

// A method that a user has written: a program that texts call as they call the functions of the language. Its
// declaration has a parameter for what it gives in front of the arguments:
//
//     (ReturnParm : #Out Length, x : #In Length) : Length
//
// A method that the factory has made as a relation runs as an action does, and gives nothing.
class QarJuxInteractiveFunction : public QarZebProgramFeat, public virtual QarIJuxInteractiveFunction
{
    QAR_CLASS(QarJuxInteractiveFunction, QarZebProgramFeat, QarIJuxInteractiveFunction)
  public:
    QarUnicodeString Show() const override { return GetParam(); }
    // Methods have no type of their own.
    QarIZebType_var Type() const override { return QarZebContext::ProgramType; }

    QarIZebSignature_var BuildMethodSignature() override;
    void WriteMethodName(const QarUnicodeString& name) override;
    QarUnicodeString ReadMethodName() override;
    int ReadMethodFlag() override;
    void WriteMethodFlag(int method) override;

    QarIZebSignature_var GetDescription() override;
    QarZeb::Boolean IsRunnable() override;
    // The arguments don't include "ReturnParm". What the program writes there goes to the result, which must not be
    // null.
    void Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
             const QarZebEvalContext* context) const override;

  private:
    // The relation that the factory has made of the method. Null for other methods, which run their own text.
    QarJuxAction* AsRelation() const;
    // False after an evaluation error.
    bool RunProgram(QarListValQarBaseUnknown_var& arguments, const QarZebEvalContext* context) const;

    QarIZebSignature_var signature_; // null until it is built
};

// Runs a method for the signature by which texts call it. The signature may outlive the method, which may come back:
// by an undo, or with its document.
class QarJuxMethodEvaluator : public QarZebEvaluator
{
    QAR_CLASS(QarJuxMethodEvaluator, QarZebEvaluator)
  public:
    QarJuxMethodEvaluator(const QarIZebFunction_var& method, const QarUnicodeString& name);

    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext* context) const override;
    // As for every function with declared arguments.
    QarZeb::Boolean DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context) override;

  private:
    const QarBaseUnknown_var feature_;
    const QarUnicodeString name_;
};
