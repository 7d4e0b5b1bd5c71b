#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarSequence.h"

QAR_INTERFACE(QarIExternalSourceControl);

// The source of an object that data management keeps. Flags say what is asked, or done: 4 projected into a local file,
// 16 its last version, 68 editable. Answers are 0 for yes, 1 for no, anything else is a failure.
class QarIExternalSourceControl : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIExternalSourceControl)

    virtual HRESULT GetOptimizationState(int& state) = 0;
    virtual HRESULT GetOptimizationFlag(int& flag) = 0;
    virtual HRESULT GetCopyModeFlag(int& flag) = 0;
    virtual HRESULT IsSynchronized(unsigned short flag) = 0;
    virtual HRESULT Synchronize(unsigned short flag) = 0;
    virtual HRESULT GetLinkableName_B(_SEQUENCE_octet& name) = 0;
    virtual HRESULT SetSourceFromName_B(const _SEQUENCE_octet& name) = 0;
    virtual HRESULT GetSourceControlName_B(_SEQUENCE_octet& name) = 0;
    virtual HRESULT SetSourceControlName_B(const _SEQUENCE_octet& name) = 0;
};
