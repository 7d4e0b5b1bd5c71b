#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

QAR_INTERFACE(QarIHuxLanguageSheetSettingAtt);

// The user's settings of the language.
class QarIHuxLanguageSheetSettingAtt : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIHuxLanguageSheetSettingAtt)

    // First folder with knowledge resources; may refer to the environment.
    virtual HRESULT GetKnowledgeBuildPath(QarUnicodeString& path) = 0;
};
