#pragma once

#include "QarIZebArg.h"
#include "QarIZebEvaluator.h"
#include "QarIZebFvar.h"
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarIZebSignature.h"
#include "QarIZebTerm.h"
#include "QarZebContext.h"

class QarZebTerm;

// Makes the nodes of expression trees, their variables, arguments, signatures and evaluators, and the parameters that
// carry values through an evaluation. It also has the switches of traces and checks.
class QarZebExprFactory : public QarZebContext
{
  public:
    // The newest factory is the one in use; never null.
    QarZebExprFactory() { ExprFactory = this; }
    static QarZebExprFactory* ExprFactory;

    QarIZebArg_var CreateArg(const QarIZebType_var& type, const QarUnicodeString& name, QarIZebArg::Mode mode) const;
    QarIZebSignature_var CreateSignature(const QarIZebType_var& kind, const QarUnicodeString& name) const;

    QarIZebTerm_var CreateFctExpr(const QarIZebSignature_var& signature, const QarIZebType_var& kind, int spread) const;
    QarIZebTerm_var CreateStatement(const QarIZebSignature_var& signature, const QarIZebType_var& kind) const;
    QarIZebTerm_var CreateClause(const QarIZebSignature_var& signature, const QarIZebType_var& kind) const;
    QarIZebTerm_var CreateComposedInstr(const QarIZebSignature_var& signature, const QarIZebType_var& kind) const;
    QarIZebTerm_var CreateAttribute(const QarIZebSignature_var& signature) const;
    QarIZebTerm_var CreateProcedure(const QarIZebSignature_var& signature, const QarIZebTerm_var& body,
                                    const QarIZebType_var& kind) const;
    QarIZebTerm_var CreateProcedure(const QarIZebSignature_var& signature, const QarIZebType_var& kind) const;

    QarIZebFvar_var CreateFormalVar(const QarIZebArg_var& argument, int flags, const QarUnicodeString& name) const;
    QarIZebFvar_var CreateFormalVar(const QarIZebType_var& type, const QarUnicodeString& name,
                                    QarZeb::Boolean flag) const;
    QarIZebFvar_var CreateConstant(const QarIZebInst_var& value, const QarUnicodeString& name,
                                   QarZeb::Boolean flag) const;
    QarIZebEvaluator_var CreateEvaluator(QarZebTerm* root) const;

    // The parameter for values of a type. Mode 2 reads and writes an attribute.
    QarIZebParm_var CreateParm(const QarIZebType_var& type, const QarUnicodeString& name, int mode) const;
    // Null for null.
    QarIZebParm_var CreateConstantParm(const QarIZebInst_var& value, const QarUnicodeString& name,
                                       QarZeb::Boolean flag) const;
    QarIZebParm_var CreatePointer(const QarBaseUnknown_var& object, const QarUnicodeString& name) const;
    QarIZebParm_var CreateValuePointer(const QarIZebParm_var& parameter, const QarUnicodeString& name) const;

    // 1 writes each node that is evaluated, 2 each relation.
    void EvaluationTrace(int level) { evaluationTrace_ = level; }
    int EvaluationTrace() const { return evaluationTrace_; }
    static bool IsTracingNodes() { return ExprFactory->evaluationTrace_ == 1; }
    void ParseTrace(QarZeb::Boolean on) { parseTrace_ = on; }
    QarZeb::Boolean ParseTrace() const { return parseTrace_; }
    // Setting these has no effect.
    void StaticCheck(QarZeb::Boolean on) { staticCheck_ = on; }
    QarZeb::Boolean StaticCheck() const { return QarZeb::False; }
    void DynamicCheck(QarZeb::Boolean on) { dynamicCheck_ = on; }
    QarZeb::Boolean DynamicCheck() const { return QarZeb::False; }

  private:
    QarZeb::Boolean staticCheck_ = QarZeb::True, dynamicCheck_ = QarZeb::True;
    int evaluationTrace_ = 0;
    QarZeb::Boolean parseTrace_ = QarZeb::False;
};
