#include "QarZebScriptScreen.h"

#include "QarIZebRelation.h"

// Nothing is screened yet: no text starts a script.
void IsScriptExecutionAllowed(const QarBaseUnknown_var&, unsigned char& allowed) { allowed = 0; }

bool QarZebMayStartScript(const QarZebEvalContext* context, const QarBaseUnknown_var&)
{
    unsigned char allowed = 0;
    if (context && context->Relation()) IsScriptExecutionAllowed(context->Relation(), allowed);
    return allowed;
}

QarZebBorrowedContext::QarZebBorrowedContext(const QarZebEvalContext* context, const QarBaseUnknown_var& feature)
    : context_(context), feature_(feature), former_(innermost_)
{
    innermost_ = this;
}

QarZebBorrowedContext::~QarZebBorrowedContext() { innermost_ = former_; }

void QarZebScreenDocument(QarDocument&) {}
