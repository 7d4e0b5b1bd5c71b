#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarIHuxKnowledgeSheetSettingAtt);
QAR_INTERFACE(QarosKnowledgeSheetSettingAtt);

// The user's settings of relations. A failure leaves the value.
class QarIHuxKnowledgeSheetSettingAtt : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIHuxKnowledgeSheetSettingAtt)

    virtual HRESULT GetRelationSynchronization(int& value) = 0;
    virtual HRESULT GetRelationUpdate(int& value) = 0;
};

// The same settings, as automation sees them.
class QarosKnowledgeSheetSettingAtt : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarosKnowledgeSheetSettingAtt)
};
