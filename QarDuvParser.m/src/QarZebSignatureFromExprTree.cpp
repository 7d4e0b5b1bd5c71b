/*
 * Answers questions about the operands of a call, which are counted from 1. GetTerm finds an
 * operand and GetFvar gives it as a variable; the questions about variables go on to the majordome
 * and get a negative or empty answer for anything else. CompatibleType compares the types that
 * TypeOf finds for the first two operands.
 */
#include "QarZebSignatureFromExprTree.h"

#include "QarAssertion.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebMajordome.h"
#include "QarZebTerm.h"

QarIZebTerm_var QarZebSignatureFromExprTree::GetTerm(int i) const
{
    // Empty places don't count: when only second_ is set, it is operand 1. With both set, i = 3 is
    // lowered twice and leads to the first of others_.
    for (const QarIZebTerm_var* term : {&first_, &second_})
        if (*term && --i == 0) return *term;
    QAR_ASSERT(others_ && i >= 1 && i <= others_->Size());
    return (*others_)[i];
}

// A term need not be a variable, so the callers test the result before they use it.
QarIZebFvar_var QarZebSignatureFromExprTree::GetFvar(int i) { return GetTerm(i); }

QarZeb::Boolean QarZebSignatureFromExprTree::CanBeValuatedBy(int i, const QarIZebType_var& type)
{
    const QarIZebFvar_var variable = GetFvar(i);
    return variable && QarZebExprServices::CanBeValuatedBy(majordome_->VariableType(variable), type);
}

QarZeb::Boolean QarZebSignatureFromExprTree::IsSupporting(int i, const QarIZebType_var& type)
{
    const QarIZebFvar_var variable = GetFvar(i);
    return variable && majordome_->IsSupporting(variable, type);
}

void QarZebSignatureFromExprTree::SetExpectedType(const QarIZebFvar_var& variable, const QarIZebType_var& type)
{
    if (variable) majordome_->SetExpectedType(variable, type);
}

QarIAttributesDescription_var QarZebSignatureFromExprTree::FindAttributesDescription(int i,
                                                                                     const QarUnicodeString& attribute,
                                                                                     QarAttributeInfos*& information)
{
    // Cleared first, so that the caller finds no old pointer when the operand is no variable.
    information = nullptr;
    const QarIZebFvar_var variable = GetFvar(i);
    return variable ? majordome_->FindAttributesDescription(variable, attribute, information)
                    : QarIAttributesDescription_var();
}

// The type of an operand. A variable without type has that of its object.
QarIZebType_var QarZebSignatureFromExprTree::TypeOf(int i)
{
    const QarIZebTerm_var term = GetTerm(i);
    const QarIZebType_var& value = term->Node().ValueType();
    // Only an undetermined type is looked up further. It also remains the answer when the
    // majordome knows no better one.
    if (!(value == QarZebContext::UndeterminedType)) return value;
    const QarIZebFvar_var variable = term;
    const QarIZebType_var type = variable ? majordome_->VariableType(variable) : QarIZebType_var();
    return type ? type : value;
}

QarZeb::Boolean QarZebSignatureFromExprTree::CompatibleType(int narrowing, QarIZebType_var& common)
{
    common = NULL_var;
    const QarIZebType_var left = TypeOf(1), right = TypeOf(2);
    if (!left || !right) return QarZeb::False;
    const bool isLeftRight = QarZebExprServices::FulfillArgumentType(left, right->BaseType());
    const bool isRightLeft = QarZebExprServices::FulfillArgumentType(right, left->BaseType());
    // It is enough that the right operand fits the left one; the reverse counts only with
    // narrowing. The common type is the base type of the right operand if the left one fits it,
    // else that of the left operand.
    if (isRightLeft || (narrowing && isLeftRight))
        common = isLeftRight ? right->BaseType() : left->BaseType();
    else if (QarZebExprServices::AreCompatibleTypes(left->Name(), right->Name()))
        common = left;
    // Where neither way applies, common is still null and the answer is False.
    return bool(common);
}
