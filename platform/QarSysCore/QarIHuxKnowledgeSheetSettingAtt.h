#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarIHuxKnowledgeSheetSettingAtt);
QAR_INTERFACE(QarosKnowledgeSheetSettingAtt);

// The user's settings of relations and design tables. A failure leaves the value.
class QarIHuxKnowledgeSheetSettingAtt : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIHuxKnowledgeSheetSettingAtt)

    virtual HRESULT GetRelationSynchronization(int& value) = 0;
    virtual HRESULT GetRelationUpdate(int& value) = 0;
    // Whether a new sheet keeps its cells in the document.
    virtual HRESULT GetCopyMode(int& value) = 0;
    // A sheet file has changed: 0 the design table follows, 1 the user is asked, 2 nothing happens.
    virtual HRESULT GetSynchronization(int& value) = 0;
};

// The same settings, as automation sees them.
class QarosKnowledgeSheetSettingAtt : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarosKnowledgeSheetSettingAtt)
};
