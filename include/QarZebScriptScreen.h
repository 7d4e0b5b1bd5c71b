#pragma once

#include "QarSequence.h"
#include "QarZebEvalContext.h"

#include <utility>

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

// Whether the text of that relation or script may be changed now. Where texts may run scripts unasked, relations of
// other documents only write them if they may run scripts themselves.
bool QarZebMayWriteText(const QarBaseUnknown_var& written);

// Names the feature whose text runs in the context of its caller, as those of actions and methods do.
class QarZebBorrowedContext
{
  public:
    QarZebBorrowedContext(const QarZebEvalContext* context, const QarBaseUnknown_var& feature)
        : context_(context), feature_(feature), former_(std::exchange(innermost_, this))
    {
    }
    QarZebBorrowedContext(const QarZebBorrowedContext&) = delete;
    ~QarZebBorrowedContext() { innermost_ = former_; }

  private:
    friend bool QarZebMayStartScript(const QarZebEvalContext* context, const QarBaseUnknown_var& script);
    friend bool QarZebMayWriteText(const QarBaseUnknown_var& written);

    static inline const QarZebBorrowedContext* innermost_ = nullptr;
    const QarZebEvalContext* const context_;
    const QarBaseUnknown_var feature_;
    const QarZebBorrowedContext* const former_;
};

// From now on, the document's texts count as loaded under the user's present setting.
void QarZebScreenDocument(QarDocument& document);
// The same for the document of these objects, as other libraries load them in their own ways. Makes records of those
// whose texts can start scripts, so that the user sees them before they try.
void QarZebScreenObjects(const _SEQUENCE_QarBaseUnknown_ptr& objects);
