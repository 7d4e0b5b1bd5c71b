#pragma once

#include "QarIJuxScriptDetector.h"
#include "QarIZebRelationExp.h"

// Whether a text of the language can start a script, as far as one sees without running it.
bool QarCanStartScript(const QarUnicodeString& text);

// Base of script detectors.
class QarJuxScriptDetectorAdapter : public virtual QarIJuxScriptDetector
{
    QAR_CLASS(QarJuxScriptDetectorAdapter, QarBaseUnknown, QarIJuxScriptDetector)
  public:
    // Whether the relation's text can start a script, as far as one sees without running it. Only looks at what is
    // stored, so the relation needn't be restored.
    virtual unsigned char IsOVMContainsUnSafeCalls(const QarIZebRelationExp_var& relation);
};
