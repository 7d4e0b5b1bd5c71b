#pragma once

#include "QarIDocId.h"

// Names a file by its path.
class QarFileId : public virtual QarIDocId
{
    QAR_CLASS(QarFileId, QarBaseUnknown, QarIDocId)
  public:
    explicit QarFileId(const QarUnicodeString& path) : path_(path) {}

    QarBaseUnknown_var GetEnvironment() override;
    QarUnicodeString GetPath() override { return path_; }

    // The absolute path with "/" and without links.
    static QarUnicodeString RealPath(QarUnicodeString path);
    // The same, but the file itself may be a link.
    static QarUnicodeString PathInRealFolder(const QarUnicodeString& path);
    // The path or, when no file is there, that of the file of the same name beside the document.
    static QarUnicodeString Locate(const QarUnicodeString& path, QarIDocId* document)
    {
        return document ? Locate(path, document->GetPath()) : path;
    }
    static QarUnicodeString Locate(const QarUnicodeString& path, const QarUnicodeString& document);

  private:
    QarUnicodeString path_;
};
