#pragma once

#include "QarISpecObject.h"
#include "QarZebMajordomeAction.h"

// For texts as users and scripts write them: they may name all that the document holds. What a text doesn't name costs
// nothing, however much that is.
class QarZebMajordomeDocument : public QarZebMajordomeAction
{
  public:
    // As the base. The candidates, which may be null, are those that the text may name beyond the document's, and hide
    // others of their names. Those of the document itself don't.
    explicit QarZebMajordomeDocument(const QarISpecObject_var& root, const QarIZebSignature_var& action = NULL_var,
                                     const QarListValQarBaseUnknown_var* candidates = nullptr,
                                     const QarListValQarBaseUnknown_var& others = {});
    // Call it when the text may name what the document doesn't have yet. Messages about unknown names then don't advise
    // similar names of the document.
    void ExpectUnknownNames() { expectsUnknownNames_ = true; }
    // What the document gave for the names of the text, also of one that didn't parse.
    const QarListValQarBaseUnknown_var& Found() const { return found_; }

  protected:
    QarIZebParm_var FindCandidate(const QarUnicodeString& name) override;
    void CompareNames(QarZebSpelling& spelling) override;

  private:
    QarIZebParm_var FindInDocument(const QarUnicodeString& name) const;

    const QarISpecObject_var root_;
    QarListValQarBaseUnknown_var found_;
    bool expectsUnknownNames_ = false;
};

// The type of a parameter that could take what the text computes there as a formula. Null when it can't be read as one.
// `named` gets the parameters that it names, and `value` its tree.
QarIZebType_var QarZebTypeOfFormula(const QarUnicodeString& text, const QarISpecObject_var& root,
                                    QarListValQarBaseUnknown_var* named = nullptr, QarIZebTerm_var* value = nullptr);
