#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

QAR_INTERFACE(QarosLanguageSheetSettingAtt);

// Which libraries of functions the user wants: none, or with mode 1 all (flag) or those of the text.
class QarosLanguageSheetSettingAtt : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarosLanguageSheetSettingAtt)

    virtual HRESULT get_LibraryMode(int& mode) = 0;
    virtual HRESULT get_LibraryFlag(short& flag) = 0;
    virtual HRESULT get_LibraryText(BSTR& text) = 0;
};
