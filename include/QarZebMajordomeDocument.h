#pragma once

#include "QarISpecObject.h"
#include "QarZebMajordomeAction.h"
#include "QarZebParseException.h"

#include <memory>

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
    QarIZebParm_var FindInDocument(const QarUnicodeString& name) override;
    void CompareNames(QarZebSpelling& spelling) override;

  private:
    QarIZebParm_var Find(const QarUnicodeString& name) const;

    const QarISpecObject_var root_;
    QarListValQarBaseUnknown_var found_;
    bool expectsUnknownNames_ = false;
};

// A text that may be a formula over what the document holds, for a parameter that isn't there yet.
struct QarZebUntypedFormula {
    QarZebUntypedFormula(const QarUnicodeString& text, const QarISpecObject_var& root);

    QarIZebType_var type; // of a parameter that could take its value. Null when it can't be read
    QarIZebTerm_var value;
    QarListValQarBaseUnknown_var named;        // the parameters that it names
    std::unique_ptr<QarZebParseError> mistake; // why it can't be read
};
