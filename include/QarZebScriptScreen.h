#pragma once

#include "QarSequence.h"
#include "QarZebEvalContext.h"

class QarDocument;

// Documents come from other people, and their texts can start scripts. Those of a loaded document only run if the
// user's setting or answer allows it; what is typed into a new one always may.

// Whether the feature's texts, or the script that the feature is, may run scripts. May ask the user. Nothing runs for
// what lies in no document, as a relation that has deleted itself.
void IsScriptExecutionAllowed(const QarBaseUnknown_var& feature, unsigned char& allowed);

// The same for a text that is evaluated: asked wherever it starts a script. All that take part have to be allowed: the
// relation, what a QarZebBorrowedContext names, and the script when it lies in another document. Null for no script
// feature. A context without relation starts nothing.
bool QarZebMayStartScript(const QarZebEvalContext* context, const QarBaseUnknown_var& script = NULL_var);

// Names who else takes part while a text runs in a context.
class QarZebBorrowedContext
{
  public:
    // The text is that of a feature which has no context of its own, as those of actions and methods.
    QarZebBorrowedContext(const QarZebEvalContext* context, const QarBaseUnknown_var& feature);
    // The text has a context of its own, but another one calls it and waits for its result.
    QarZebBorrowedContext(const QarZebEvalContext* context, const QarZebEvalContext* caller);
    QarZebBorrowedContext(const QarZebBorrowedContext&) = delete;
    ~QarZebBorrowedContext() { innermost_ = former_; }

  private:
    friend bool QarZebMayStartScript(const QarZebEvalContext* context, const QarBaseUnknown_var& script);

    static inline const QarZebBorrowedContext* innermost_ = nullptr;
    const QarZebEvalContext* const context_;
    const QarBaseUnknown_var feature_;
    const QarZebEvalContext* caller_ = nullptr;
    const QarZebBorrowedContext* const former_;
};

// From now on, the document's texts are those of somebody else: they count as loaded under the present setting. Does
// nothing when that lets all scripts run.
void QarZebScreenDocument(QarDocument& document);
// Makes records of those objects of a loaded document whose texts can start scripts, so that the user sees them before
// they try.
void QarZebScreenObjects(const _SEQUENCE_QarBaseUnknown_ptr& objects);
