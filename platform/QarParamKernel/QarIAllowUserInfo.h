#pragma once

#include "QarKnowledgeInterfaces.h"

// Comment and links of a parameter or knowledge object.
class QarIAllowUserInfo : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIAllowUserInfo)

    virtual QarUnicodeString GetComment() = 0;
    virtual void SetComment(const QarUnicodeString& comment) = 0;
    // New lists in the same order, or null.
    virtual QarListValQarUnicodeString* GetURLs() = 0;
    virtual QarListValQarUnicodeString* GetNameOfURLs() = 0;
    virtual QarUnicodeString GetNameOfURL(const QarUnicodeString& url) = 0;
    virtual QarUnicodeString GetURL(const QarUnicodeString& name) = 0;
    // Positions from 1; 0 appends.
    virtual void SetURL(const QarUnicodeString& url, const QarUnicodeString& name, int position) = 0;
    virtual void RemoveURL(int& position) = 0;
    virtual void RemoveURL(const QarUnicodeString& url) = 0;
    virtual void RemoveURLByName(const QarUnicodeString& name) = 0;
};
