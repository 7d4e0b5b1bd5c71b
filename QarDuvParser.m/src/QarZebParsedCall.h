#pragma once

#include "QarZEBExpressionParseContext.h"
#include "QarZebSignatureFromExprTree.h"

#include <array>
#include <memory_resource>

// An operator, function, method or assignment as the text calls it: finds its signature by the types of its operands,
// and gives them to its node. Whatever doesn't fit ends the parse.
class QarZEBExpressionParseContext::Call
{
  public:
    // The operands are two terms, each of which may be missing, and the items of a list, which stays the caller's. The
    // object of a method comes first.
    Call(QarZEBExpressionParseContext& context, ParentKind kind, const QarUnicodeString& name,
         const QarIZebTerm_var& first, const QarIZebTerm_var& second,
         const QarListValQarBaseUnknown_var* others = nullptr);

    // Null when there is none.
    QarIZebSignature_var Find();
    QarIZebSignature_var Get();
    [[noreturn]] void Refuse();
    // Gives the node its operands and its line.
    QarIZebTerm_var Complete(const QarIZebTerm_var& node);

    const QarIZebType_var& Type(int i) const { return types_[i - 1]; }
    // The type that both operands share, or null. `narrowing` as in QarZebSignatureFromExprTree.
    QarIZebType_var CommonType(int narrowing);
    // Does nothing unless the operand is a variable without type.
    void SetExpectedType(int i, const QarIZebType_var& type);

  private:
    template <class Operation>
    void ForEachOperand(const Operation& operation) const;
    QarIZebSignature::Mode Notation() const;
    const QarIZebType_var& ResultType() const;
    QarIZebSignature_var Describe() const;
    // For functions that take a plain number, or the unit besides: round(L, 2) and mod(A, 360deg).
    QarZebWayOut InsteadOfRounding() const;

    QarZEBExpressionParseContext& context_;
    ParentKind kind_;
    QarUnicodeString name_;
    QarIZebTerm_var first_, second_;
    const QarListValQarBaseUnknown_var* others_;
    QarZebSignatureFromExprTree view_;

    // Room for the types of a few operands; more are allocated.
    std::array<std::byte, 8 * sizeof(QarIZebType_var)> room_;
    std::pmr::monotonic_buffer_resource memory_{room_.data(), room_.size()};
    std::pmr::vector<QarIZebType_var> types_{&memory_};
};
