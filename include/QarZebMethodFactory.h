#pragma once

#include "QarIZebArg.h"
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarIZebSignature.h"
#include "QarZebContext.h"

// Makes the signatures of the language's usual shapes. Their arguments are named a1, a2 and so on, the result rc; other
// code relies on these names. Whoever wants a signature to be found adds it to the method dictionary.
class QarZebMethodFactory : public QarZebContext
{
  public:
    static QarZebMethodFactory myFactory_;

    QarIZebSignature_var CreateFunction(const QarUnicodeString& name, const QarIZebType_var& result, int = 0) const;
    QarIZebSignature_var CreateMethod(const QarUnicodeString& name, const QarIZebType_var& result,
                                      const QarIZebType_var& owner, int = 0) const;
    // A null left type makes an operator with one operand, a2.
    QarIZebSignature_var CreateOperator(const QarUnicodeString& name, const QarIZebType_var& result,
                                        const QarIZebType_var& left, const QarIZebType_var& right) const;
    QarIZebSignature_var CreateComparator(const QarUnicodeString& name, const QarIZebType_var& left,
                                          const QarIZebType_var& right) const;
    // "==" or "<>".
    QarIZebSignature_var CreateComparison(const QarIZebType_var& left, const QarIZebType_var& right,
                                          QarZeb::Boolean equal) const;
    // With `cast`, the value is turned into the target's type where it doesn't fit.
    QarIZebSignature_var CreateAffectation(const QarIZebType_var& target, const QarIZebType_var& source,
                                           QarZeb::Boolean cast) const;
    QarIZebSignature_var CreateAttribute(const QarUnicodeString& name, const QarIZebType_var& type,
                                         const QarIZebType_var& owner) const;
    QarIZebSignature_var CreatePredicateOperator(const QarUnicodeString& name) const;
    QarIZebSignature_var CreateExpressionSignature(const QarUnicodeString& name) const;
    QarIZebArg_var CreateArg(const QarIZebType_var& type, QarIZebArg::Mode mode) const;
    QarIZebArg_var CreateArg(const QarUnicodeString& name, const QarIZebType_var& type, QarIZebArg::Mode mode) const;
    // What a signature gives.
    QarIZebArg_var CreateResult(const QarIZebType_var& type) const;
    // A function with the same arguments and the same evaluator.
    QarIZebSignature_var Copy(const QarIZebSignature_var& signature) const;

    QarIZebParm_var CreateParm(const QarIZebInst_var& value, QarZeb::Boolean constant) const;
    QarIZebParm_var CreateParm(const QarUnicodeString& name, const QarIZebInst_var& value,
                               QarZeb::Boolean constant) const;
    QarIZebParm_var CreateParm(const QarUnicodeString& name, const QarIZebType_var& type) const;
};
