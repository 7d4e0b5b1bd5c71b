#pragma once

#include "QarZebEvalContext.h"

class QarDocument;

// Documents come from other people, and their texts can start scripts. Those of a loaded document only run if the
// user's setting or answer allows it; what is typed into a new one always may.

// Whether the feature's texts, or the script that the feature is, may run scripts. May ask the user.
void IsScriptExecutionAllowed(const QarBaseUnknown_var& feature, unsigned char& allowed);

// The same for a text that is evaluated: asked wherever it starts a script. All that take part have to be allowed: the
// relation, what borrows its context, and the script when it lies in another document. Null for no script feature. A
// context without relation starts nothing.
bool QarZebMayStartScript(const QarZebEvalContext* context, const QarBaseUnknown_var& script = NULL_var);

// Names a feature while its text runs in the context of its caller, as those of actions and methods do.
class QarZebBorrowedContext
{
  public:
    QarZebBorrowedContext(const QarZebEvalContext* context, const QarBaseUnknown_var& feature);
    QarZebBorrowedContext(const QarZebBorrowedContext&) = delete;
    ~QarZebBorrowedContext();

  private:
    friend bool QarZebMayStartScript(const QarZebEvalContext* context, const QarBaseUnknown_var& script);

    static inline const QarZebBorrowedContext* innermost_ = nullptr;
    const QarZebEvalContext* const context_;
    const QarBaseUnknown_var feature_;
    const QarZebBorrowedContext* const former_;
};

// From now on, the document's texts are those of somebody else: they count as loaded under the present setting.
void QarZebScreenDocument(QarDocument& document);
