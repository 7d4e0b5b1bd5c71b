#pragma once

#include "QarZEBExpressionParseContext.h"
#include "QarZebSignatureFromExprTree.h"

// An operator, function, method, assignment or attribute as the text calls it: finds its signature by the types of its
// operands, and gives them to its node. Whatever doesn't fit ends the parse.
class QarZEBExpressionParseContext::Call
{
  public:
    // The object of a method comes first. `result` is the type that the signature has to give.
    Call(QarZEBExpressionParseContext& context, ParentKind kind, const QarUnicodeString& name,
         QarIZebSignature::Mode notation, const QarIZebType_var& result, const QarListValQarBaseUnknown_var& operands);

    // Null when there is none.
    QarIZebSignature_var Find();
    QarIZebSignature_var Get();
    [[noreturn]] void Refuse();
    // Gives the node its operands and its line.
    QarIZebTerm_var Complete(const QarIZebTerm_var& node);

    const QarIZebType_var& Type(int i) const { return types_[i - 1]; }
    // The type that both operands share, or null. `narrowing` as in QarZebSignatureFromExprTree.
    QarIZebType_var CommonType(int narrowing);
    // For an operand that is a variable without type.
    void SetExpectedType(int i, const QarIZebType_var& type);

  private:
    QarIZebSignature_var Describe() const;

    QarZEBExpressionParseContext& context_;
    ParentKind kind_;
    QarUnicodeString name_;
    QarIZebSignature::Mode notation_;
    const QarIZebType_var& result_;
    QarListValQarBaseUnknown_var operands_;
    std::vector<QarIZebType_var> types_;
    QarZebSignatureFromExprTree view_;
};
