#pragma once

#include "QarIAttributesDescription.h"
#include "QarIZebFvar.h"

class QarZebMajordome;

// The operands of a call that is being resolved: two terms, each of which may be missing, then the items of a list. The
// method dictionary asks it about variables that have no type yet. Operands count from 1.
class QarZebSignatureFromExprTree
{
  public:
    // The list may be null. It and the majordome stay the caller's.
    QarZebSignatureFromExprTree(const QarIZebTerm_var& first, const QarIZebTerm_var& second,
                                const QarListValQarBaseUnknown_var* others, QarZebMajordome* majordome)
        : first_(first), second_(second), others_(others), majordome_(majordome)
    {
    }
    virtual ~QarZebSignatureFromExprTree() = default;

    // Null when the operand is no variable.
    virtual QarIZebFvar_var GetFvar(int i);
    virtual QarZeb::Boolean CanBeValuatedBy(int i, const QarIZebType_var& type);
    // Whether the variable may still get that type.
    virtual QarZeb::Boolean IsSupporting(int i, const QarIZebType_var& type);
    virtual void SetExpectedType(const QarIZebFvar_var& variable, const QarIZebType_var& type);
    // The type that knows the attribute. The caller deletes the information.
    virtual QarIAttributesDescription_var FindAttributesDescription(int i, const QarUnicodeString& attribute,
                                                                    QarAttributeInfos*& information);
    // The type that both operands of a comparison or assignment share. `narrowing` not 0, as in a comparison: it is
    // enough that the first one fits the type of the second.
    virtual QarZeb::Boolean CompatibleType(int narrowing, QarIZebType_var& common);

  protected:
    QarZebSignatureFromExprTree() = default;

  private:
    QarIZebTerm_var GetTerm(int i) const;
    QarIZebType_var TypeOf(int i);

    QarIZebTerm_var first_, second_;
    const QarListValQarBaseUnknown_var* others_ = nullptr;
    QarZebMajordome* majordome_ = nullptr;
};
